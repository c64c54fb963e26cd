// The notice that the server is about to restart, or that it just sent the player out for it. In the last seconds it
// cannot be put away. While it shows, it has the keys and the pointer, as a window does.
#pragma once

#include "engine/gui/containers.h"
#include "engine/gui/text_controls.h"
#include "game/common/blocks_gameplay.h"

struct InputEvent;

class RestartModal : public Control, public BlocksGameplay {
public:
    static constexpr int64_t DISMISS_AFTER_SEC = 20, GIVES_UP_SEC = 10;  // before the restart, and after one that never came

    RestartModal(int64_t restart_at, bool kicked);
    void refresh(int64_t restart_at, bool kicked);  // unix seconds of the server, 0: not known
    bool blocks_gameplay() const override { return true; }

private:
    void enter() override;
    void leave_tree() override;
    void frame(float delta_s) override;
    void show_now();
    int64_t seconds_left() const;  // below 0: it is past
    bool dismissable() const { return _kicked || _restart_at <= 0 || seconds_left() > DISMISS_AFTER_SEC; }

    int64_t _restart_at;
    bool _kicked;
    Control* _curtain;
    Label* _countdown;
    Button* _button;
};
