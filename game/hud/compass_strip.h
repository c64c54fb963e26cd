// CompassStrip: a tape of compass points that slides past a mark as one turns, and the place one stands at.
// +z is north and +x is west, as on the map. It is told where one looks and draws that, nothing else.
#pragma once

#include "engine/gui/control.h"

class CompassStrip : public Control {
public:
    CompassStrip();
    // Degrees from north toward east, any number of turns; metres in the world. Costs nothing while it shows the same.
    void set_state(float heading_deg, Vec2 place);

    static constexpr float SPAN_DEG = 160;
    // The quarter that a heading lies in: "N", "E", "S", "O".
    static const char* quarter(float heading_deg);
    // How far right of the mark a point lies, -180 up to 180.
    static float offset_deg(float point_deg, float heading_deg);

private:
    void draw(Painter& painter) override;
    void draw_points(Painter& painter) const;
    void draw_place(Painter& painter) const;

    float _heading = 0;
    IVec2 _place{0};
};
