// Gains: gold and experience that come or go, gathered for a moment and shown as one: a number that floats up from what
// counts them, and coins that fly into the purse. A part of GameToast, told by the session.
#pragma once

#include "base/signal.h"
#include "engine/gui/control.h"
#include "game/ui_kit/ui_sfx.h"

class GoldCoinFx;
class Label;

class Gains : public Control {
public:
    explicit Gains(UiSfx& sounds);
    void gold(int64_t delta);
    void xp(int64_t delta);

    // Who keeps a surprise for a moment: these changes, and spins won, are told when it ends.
    void hold(bool on, int64_t spins = 0);
    int64_t held_gold() const { return _held ? _gold : 0; }
    int64_t held_spins() const { return _held_spins; }
    Signal<> hold_ended;

private:
    void frame(float delta_s) override;
    void flush();
    void pay(int64_t gold);
    Label* float_label(const Text& text, const Color& color, Id anchor_group, float fallback_x, float stays_s = 0);

    UiSfx& _sounds;
    Control* _numbers;
    GoldCoinFx* _coins;
    int64_t _gold = 0, _xp = 0, _held_spins = 0;
    Weak<Label> _paying;  // the number that still grows
    int64_t _paid = 0;
    float _flush_left = -1;  // below 0: nothing waits
    bool _held = false;
};
