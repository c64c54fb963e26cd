/*
 * Throws a few coins from around the middle of this control to the purse, or to a fixed spot when
 * no purse is on the screen. burst() settles number and target, then fly() gives each coin a
 * random curve and a tween that moves it through show_at(). Each coin is a child that frees itself
 * on arrival, so the child count is the number still in flight.
 */
#include "game/ui_kit/gold_coin_fx.h"

#include "base/random.h"
#include "engine/gui/gui.h"
#include "engine/scene/scene_tree.h"
#include "game/ui_kit/game_ui_state.h"
#include "game/ui_kit/uit.h"

namespace {

constexpr float SIZE = 28;

// A coin turns as it flies: seen from the side it is thin.
class Coin : public Picture {
public:
    explicit Coin(ImagePtr image) : Picture(std::move(image)) {}

    void begin(Vec2 from, Vec2 bend, Vec2 to, float turn, float spin) {
        _from = from, _bend = bend, _to = to, _turn = turn, _spin = spin;
        set_opacity(0);
        show_at(0, 0.2f);
    }
    // Slow at first; `time` runs from 0 to 1.
    void show_at(float time, float scale) {
        // Cubing makes the slow start: at time 0.5, t is 0.125 and _from still weighs about 0.77.
        // The spin below uses plain time, so the coin turns evenly while its flight speeds up.
        const float t = time * time * time, u = 1 - t;
        const Vec2 middle = _from * (u * u) + _bend * (2 * u * t) + _to * (t * t);
        const float side = UIT::px(SIZE);
        place({middle.x - side / 2, middle.y - side / 2, side, side});
        set_scale(Vec2(scale * std::fabs(std::cos(_turn + _spin * time)), scale));
    }

private:
    Vec2 _from{0}, _bend{0}, _to{0};
    float _turn = 0, _spin = 0;
};

}  // namespace

GoldCoinFx::GoldCoinFx() : Control("GoldCoinFx") {
    fill_parent();
    set_order(10);
}

void GoldCoinFx::burst(int64_t amount) {
    if (amount <= 0 || !tree() || GameUIState::in_login_scene(*tree()) || !UIT::hud_icon_texture("gold")) return;
    // An amount of 1000 gives 8 coins, 1400 or more gives 10. Clamping happens in 64 bits, before
    // the cast could cut off a huge amount. The oldest coins then go until the new ones fit within
    // MAX_LIVE.
    const int count = static_cast<int>(clamp<int64_t>(3 + amount / 200, 3, 10));
    while (child_count() > 0 && child_count() + count > MAX_LIVE) first_child()->free();

    Vec2 target(UIT::px(88), UIT::px(36));
    if (const Control* purse = GameUIState::uppermost(*tree(), id("gold_hud_anchor"))) {
        const Rect at = purse->screen_rect();
        target = {at.x + at.w / 2, at.y + at.h / 2};
    }
    const Vec2 start = size() * 0.5f + Vec2(0, UIT::px(36));
    for (int i = 0; i < count; ++i) fly(start, target, 0.045f * static_cast<float>(i));
}

void GoldCoinFx::fly(Vec2 start, Vec2 target, float delay_s) {
    Random& chance = any_chance();
    const Vec2 from = start + Vec2(chance.range(-96, 96), chance.range(-52, 72));
    const Vec2 way = target - start;
    // The curve is pulled sideways at 38 percent of the way. Normalizing a zero vector would give
    // NaN, hence the length test.
    Vec2 bend = start + way * 0.38f;
    if (glm::length(way) > 1) bend += glm::normalize(Vec2(-way.y, way.x)) * chance.range(-90, 90);
    bend.y += chance.range(-70, 10);

    Coin* coin = add<Coin>(UIT::hud_icon_texture("gold"));
    coin->begin(from, bend, target, chance.range(-0.45f, 0.45f), chance.range(-2.4f, 2.4f));
    // Both first steps wait for the same delay, so a coin stays invisible until its turn. Time
    // rests at 0 while it pops up, and the flight takes over at the scale 1.08 reached there.
    coin->tween()
        .call([coin] { coin->set_opacity(1); }, delay_s)
        .run(
            0.12f, Ease::back_out, [coin](float t) { coin->show_at(0, lerp(0.2f, 1.08f, t)); }, delay_s)
        .then()
        .run(0.52f, Ease::linear, [coin](float t) { coin->show_at(t, lerp(1.08f, 0.38f, t)); })
        .on_end([coin] { coin->free(); });
}
