/*
 * Animates winnings over the whole screen with short-lived controls: burst() scatters small
 * pictures from the middle, fly() sends one prize towards a corner. Each call adds its controls
 * and starts their tweens, which move them and free them at the end. So the layer keeps no list of
 * them, and several calls may overlap. Both need the Gui service for the screen's size and do
 * nothing without it.
 */
#include "game/shops/spin_prizes.h"

#include "base/random.h"
#include "engine/gui/gui.h"
#include "engine/resources/load.h"
#include "engine/resources/packaged.h"
#include "engine/scene/scene_tree.h"
#include "game/shops/spin_reel.h"
#include "game/ui_kit/icon_catalog.h"
#include "game/ui_kit/widgets.h"
#include "rules/clothes.h"

#include <cmath>

namespace {

constexpr float ICON = 56, PIECE = 64, BURST_S = 1.4f, FLIGHT_S = 0.75f, FALL = 240;
constexpr Color YELLOW{1, 0.95f, 0.35f};

// Clothes are won by colour and name: they have no picture of their own.
void add_gear_badge(Control& holder, Id gear) {
    const ClothingCatalog::GearDef* def = ClothingCatalog::get_def(gear);
    auto* badge = holder.add<Panel>(StyleBox{.fill = {0.1f, 0.08f, 0.05f, 0.94f},
                                             .border = UIT::C_GOLD,
                                             .border_width = 2,
                                             .radius = UIT::px(12),
                                             .margin = Sides(UIT::px(12))});
    badge->set_pointer_mode(PointerMode::ignore);
    // Larger than the prize that holds it, so it is pinned by its middle and stays centred on the
    // flight path.
    badge->pin({0.5f, 0.5f}, {}, Vec2(UIT::px(120), UIT::px(72)));
    auto* parts = badge->add<RowBox>(UIT::px(10));
    // A gear that the catalog does not know has no `def`; its swatch is then brown.
    auto* color = parts->add<Panel>(StyleBox{.fill = def ? def->color : Color(0.55f, 0.4f, 0.25f), .radius = UIT::px(8)});
    auto* symbol = parts->add<Picture>(SpinReel::picture_of("cosmetic"));
    for (Control* part : {static_cast<Control*>(color), static_cast<Control*>(symbol)}) {
        part->set_min_size(Vec2(UIT::px(40)));
        part->set_align(Align::center, Align::center);
        part->set_pointer_mode(PointerMode::ignore);
    }
    add_label(*parts, ClothingCatalog::display_name(gear), 14, YELLOW);
}

void add_amount(Control& holder, int64_t qty) {
    Label* amount = add_label(holder, Text::pattern("+%'d", {qty}), 16, YELLOW);
    amount->set_face(FontFace::bold);
    amount->set_outline(UIT::black(0.8f), 2);
    amount->pin({0, 0}, {UIT::px(40), -UIT::px(4)});
}

}  // namespace

void SpinPrizes::burst(ImagePtr symbol, bool big) {
    const Gui* gui = tree()->service<Gui>();
    const std::string flake = "assets/ui/spin/spin_confetti_particle.png";
    // Flakes take the place of a missing symbol. If they are not packaged either, there is no
    // burst.
    if (!symbol && packaged().exists(flake)) symbol = load<Image>(flake);
    if (!gui || !symbol) return;
    Random& chance = any_chance();
    for (int i = 0, count = big ? 36 : 22; i < count; ++i) {
        const auto any_way = [&] {
            const float angle = chance.range(0, TAU);
            return Vec2(std::cos(angle), std::sin(angle));
        };
        // Two separate directions are drawn, so a piece may start on one side of the middle and
        // fly off to the other.
        const Vec2 from = gui->size() * 0.5f + any_way() * chance.range(0, UIT::px(36)), speed = any_way() * chance.range(90, 240);
        const float size = UIT::px(PIECE) * chance.range(0.25f, 0.55f);
        auto* piece = add<Picture>(symbol);
        piece->set_pointer_mode(PointerMode::ignore);
        piece->tween()
            .run(
                BURST_S, Ease::linear,
                [piece, from, speed, size](float t) {
            // The tween gives a share of the time, the path needs seconds: halfway, s is 0.7, the
            // fall has added 120 * 0.49 = 58.8 and the opacity is 0.75.
            const float s = t * BURST_S;
            const Vec2 at = from + speed * s + Vec2(0, FALL / 2 * s * s);
            piece->place({at.x - size / 2, at.y - size / 2, size, size});
            piece->set_opacity(1 - t * t);
                })
            .on_end([piece] { piece->free(); });
    }
}

// Gold and spins to the player's badge, things and clothes to the bag.
void SpinPrizes::fly(const SpinReward& reward, float delay_s) {
    const Gui* gui = tree()->service<Gui>();
    if (!gui) return;
    Random& chance = any_chance();
    const bool to_badge = reward.kind == "gold" || reward.kind == "spins";
    const float size = UIT::px(ICON);
    const Vec2 to = to_badge ? Vec2(UIT::px(72), UIT::px(56)) : gui->size() - Vec2(UIT::px(72));
    // A little scatter, so that prizes given together do not start on exactly the same spot.
    const Vec2 from = gui->size() * 0.5f + Vec2(UIT::px(chance.range(-40, 40)), UIT::px(chance.range(-20, 40)));
    auto* prize = add<Control>("Prize");
    prize->set_pointer_mode(PointerMode::ignore);
    prize->set_order(1);  // over the burst
    prize->place({from.x - size / 2, from.y - size / 2, size, size});
    if (reward.kind == "gear") add_gear_badge(*prize, reward.id);
    else {
        if (reward.kind == "item") IconCatalog::add_centered_item_icon(prize, reward.id, Vec2(size), 22);
        else prize->add<Picture>(SpinReel::picture_of(reward.kind == "gold" ? "coin_big" : "spins"))->fill_parent();
        // Gear never gets here and so shows no amount; nor does a quantity of zero.
        if (reward.qty > 0) add_amount(*prize, reward.qty);
    }
    // Unseen until the delay is over, else a prize that waits its turn would lie in the middle of
    // the screen. The tween's first step brings it into sight.
    prize->set_opacity(0);
    prize->tween()
        .run(
            FLIGHT_S, Ease::cubic_in,
            [prize, from, to, size](float t) {
        // move_to() gets the corner, hence half the size is taken off to keep the middle on the
        // line. At an eased t of 0.5 the prize is at 0.75 of its size and still 0.875 opaque.
        prize->move_to(from + (to - from) * t - Vec2(size / 2));
        prize->set_scale(1.15f - 0.8f * t);
        prize->set_opacity(1 - t * t * t);
            },
            delay_s)
        .on_end([prize] { prize->free(); });
}
