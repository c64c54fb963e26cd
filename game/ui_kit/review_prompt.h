// ReviewPrompt: asks for one to five stars after half an hour of play, once. A node of the world scene. "Later" puts
// it off for a week; a rating given anywhere ends it.
#pragma once

#include "game/ui_kit/game_window.h"

class StarRow;

class ReviewPrompt : public GameWindow {
public:
    static constexpr double NEED_SEC = 1800, SNOOZE_SEC = 7 * 24 * 60 * 60, SAVE_EVERY = 30;

    ReviewPrompt();
    void close_by_key() override { later(); }

private:
    void build(ColumnBox& body) override;
    void entering() override;
    void on_open() override;
    void frame(float delta_s) override;
    bool is_busy();
    void tell(const Text& status);
    void send();
    void later();
    void end_for_good();
    void save() const;

    StarRow* _stars = nullptr;
    TextField* _comment = nullptr;
    Label* _status = nullptr;
    double _play_sec = 0, _since_save = 0;
    int64_t _snooze_until = 0;
    ConnectionId _hears = 0;
    Vec3 _at{0};         // where the player was in the last frame
    float _rests_s = 0;  // since he did anything
    bool _done = false;
};
