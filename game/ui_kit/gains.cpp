/*
 * Sums up changes of gold and experience until none has come for 0.12 seconds, then plays coins
 * and floats the totals up. gold and xp start the wait and the frames; frame counts down and calls
 * flush, which shows the sum as a gain or a payment. While a hold is on, flush leaves the sums as
 * they are, and letting go starts the wait again.
 */
#include "game/ui_kit/gains.h"

#include "game/ui_kit/game_ui_state.h"
#include "game/ui_kit/gold_coin_fx.h"
#include "game/ui_kit/widgets.h"

#include <algorithm>
#include <utility>

static constexpr float GATHER_S = 0.12f;
static constexpr int MOST_NUMBERS = 4;

Gains::Gains(UiSfx& sounds) : Control("Gains"), _sounds(sounds) {
    fill_parent();
    _numbers = add<Control>("Numbers");
    _numbers->fill_parent();
    _coins = add<GoldCoinFx>();
}

void Gains::frame(float delta_s) {
    if (_flush_left >= 0 && (_flush_left -= delta_s) <= 0) flush();
    if (_flush_left < 0) run_frames(false);
}

void Gains::gold(int64_t delta) {
    if (delta == 0) return;
    // Gains and losses cancel out: +100 and -30 within one wait show +70, and a sum of 0 shows
    // nothing.
    _gold += delta;
    _flush_left = GATHER_S;
    run_frames();
}

void Gains::xp(int64_t delta) {
    if (delta <= 0) return;
    _xp += delta;
    _flush_left = GATHER_S;
    run_frames();
}

void Gains::hold(bool on, int64_t spins) {
    // What an earlier frame brought is no part of it.
    if (on && !_held && _flush_left >= 0 && _flush_left < GATHER_S) flush();
    _held_spins = on ? spins : 0;
    // The flush above must come before this, as flush shows nothing while held. A change that no
    // frame has counted down yet still has its full wait, so it stays in the sum and is held.
    const bool ends = std::exchange(_held, on) && !on;
    if (!on && (_gold || _xp)) {
        _flush_left = GATHER_S;
        run_frames();
    }
    // Comes after _held is off, so listeners already read 0 from held_gold.
    if (ends) hold_ended.emit();
}

void Gains::flush() {
    if (_held) return void(_flush_left = -1);
    _flush_left = -1;
    const int64_t gold = std::exchange(_gold, 0), xp = std::exchange(_xp, 0);
    if (gold != 0) _sounds.play_coins();
    if (gold > 0) {
        _coins->burst(gold);
        float_label(Text::pattern("+%'d", {gold}), {0.35f, 0.95f, 0.45f}, id("gold_hud_anchor"), 120);
    }
    if (gold < 0) pay(-gold);
    if (xp > 0) float_label(Text::pattern("+%'d XP", {xp}), {0.45f, 0.82f, 1}, id("xp_hud_anchor"), 90);
}

// What is paid for bit by bit, such as petrol, is one number, which grows below the purse and rises when that ends.
void Gains::pay(int64_t gold) {
    constexpr float GROWS_S = 0.8f;
    // Payments of 3 and then 2 within 0.8 seconds show -3, then a new label with -5; once _paying
    // is cleared, the next starts from 0.
    _paid = (_paying ? _paid : 0) + gold;
    if (_paying) _paying->free();
    Label* label = float_label(Text::pattern("-%'d", {_paid}), {1, 0.35f, 0.35f}, id("gold_hud_anchor"), 120, GROWS_S);
    label->tween().call([this] { _paying = nullptr; }, GROWS_S);
    _paying = label;
}

Label* Gains::float_label(const Text& text, const Color& color, Id anchor_group, float fallback_x, float stays_s) {
    while (_numbers->child_count() >= MOST_NUMBERS) _numbers->first_child()->free();
    Vec2 from(UIT::hud_px(fallback_x), UIT::hud_px(44));
    if (const Control* anchor = GameUIState::uppermost(*tree(), anchor_group)) {
        const Rect at = anchor->screen_rect();
        from = {at.x, at.y + at.h + UIT::hud_px(2)};
    }
    from.y += UIT::hud_px(6) * static_cast<float>(std::min(_numbers->child_count(), 3));

    Label* label = add_label(*_numbers, text, 22 * UIT::hud_size(), color);
    label->set_outline(UIT::black(0.85f), 3);
    label->place({from.x, from.y, 0, 0});
    // It rises from what shows the amount, and says nothing any more once a window comes before that or takes it away.
    const bool among_windows = GameUIState::blocks_gameplay(*tree());
    // Both runs go side by side: the fading starts 0.2 seconds after the rise and ends 1.4 seconds
    // after stays_s, when the label is freed.
    label->tween()
        .run(
            1.2f, Ease::cubic_out,
            [label, from](float t) {
        label->place({from.x, from.y - UIT::hud_px(44) * t, 0, 0});
            },
            stays_s)
        .run(
            1.2f, Ease::quad_in,
            [this, label, among_windows](float t) {
        label->set_opacity(GameUIState::blocks_gameplay(*tree()) == among_windows ? 1 - t : 0);
            },
            stays_s + 0.2f)
        .on_end([label] { label->free(); });
    return label;
}
