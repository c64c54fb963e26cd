// SpinReel: one turning reel of the prize wheel. It runs through a fixed profile of speeds, 64 cells in nine and a half
// seconds, and rests exactly on the symbol that the server chose, whatever the frame rate.
#pragma once

#include "engine/gui/shapes.h"

#include <array>
#include <string>

namespace SpinMotion {

constexpr float T_TOTAL = 9.5f, TRAVEL = 64;  // seconds, cells
float velocity(float t_s);                    // cells a second
float distance(float t_s);                    // cells since the start

}  // namespace SpinMotion

class SpinReel : public Control {
public:
    explicit SpinReel(int number = 0);  // reels of other numbers show other symbols on the way
    void rest_on(const std::string& symbol);
    void spin_to(const std::string& symbol, float delay_s);
    bool running() const { return _time_s >= 0; }
    float speed() const { return running() ? SpinMotion::velocity(_time_s) : 0; }
    const std::string& symbol() const { return _to; }

    static ImagePtr picture_of(const std::string& symbol);  // a blank one for what is unknown

private:
    void frame(float delta_s) override;
    void show();

    static constexpr int SEEN = 4;  // three whole cells, and what comes in
    std::array<Picture*, SEEN> _cells;
    std::string _from = "blank", _to = "blank";
    uint32_t _run;                     // the others of the strip differ each time
    float _time_s = -1, _delay_s = 0;  // below 0: at rest
};
