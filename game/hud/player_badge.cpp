/*
 * Shows one's own name, avatar, level, experience, gold and spins on a framed picture, or a small
 * glass panel with a notice while offline. The constructor builds both forms once, and refresh()
 * picks the visible one and writes the net's figures into it. Everything on the badge is anchored
 * in fractions of the frame, so it keeps its place at any scale. Gold and spins depend on the
 * toast service as well as on the net, because what the toasts still hold is left out.
 */
#include "game/hud/player_badge.h"

#include "engine/resources/load.h"
#include "engine/resources/packaged.h"
#include "engine/scene/scene_tree.h"
#include "game/hud/hud_looks.h"
#include "game/ui_kit/gains.h"
#include "game/ui_kit/game_toast.h"
#include "game/ui_kit/widgets.h"
#include "rules/own_player.h"
#include "rules/progression.h"
#include "session/game_net.h"

#include <algorithm>

namespace {

constexpr const char* FRAME = "hud_player_badge_frame.png";
constexpr float WIDTH = 312;

// Where the frame's picture has room for things, in fractions of it.
constexpr Sides AVATAR{0.06f, 0.16f, 0.325f, 0.84f}, TOP_ROW{0.35f, 0.09f, 0.935f, 0.31f}, LEVEL{0.352f, 0.335f, 0.468f, 0.525f},
    EXP_BAR{0.485f, 0.375f, 0.895f, 0.485f}, GOLD{0.355f, 0.665f, 0.605f, 0.875f}, SPINS{0.63f, 0.665f, 0.855f, 0.875f};

// Anchors a centring box at the given place but returns the row inside it. Whoever needs the box
// itself goes through the row's parent, as the spins do.
RowBox* add_slot(Control& badge, const Sides& place, const char* name) {
    auto* slot = badge.add<CenterBox>(name);
    slot->set_anchors(place);
    return slot->add<RowBox>(UIT::hud_px(4));
}

}  // namespace

PlayerBadge::PlayerBadge() : ColumnBox(0, "HudLeftStats") {
    StyleBox glass = UIT::hud_glass_dark(12);
    glass.margin = {UIT::hud_px(12), UIT::hud_px(7)};
    _offline = add<Panel>(glass, "Offline");
    hud::add_text(*_offline, 13, UIT::C_MUTED, "ui.menu.no_session");
    _badge = add<Control>("HudPlayerBadge");
    build_badge();
}

void PlayerBadge::build_badge() {
    const ImagePtr frame = UIT::chrome_texture(FRAME);
    const float width = UIT::hud_px(WIDTH);
    // The height follows the picture's proportions, since the fractions above are measured on it:
    // a frame of 600 by 200 makes the badge a third as high as it is wide. Without a picture a
    // fixed height serves.
    _badge->set_min_size({width, frame ? width * static_cast<float>(frame->height) / static_cast<float>(frame->width) : UIT::hud_px(110)});
    hud::add_frame(*_badge, FRAME);

    _avatar = _badge->add<Picture>(nullptr, PictureFit::inside, "Avatar");
    _avatar->set_anchors(AVATAR);

    auto* top = _badge->add<RowBox>(UIT::hud_px(5), "TopRow");
    top->set_anchors(TOP_ROW);
    _name = hud::add_text(*top, 14);
    _name->set_ellipsis(true);
    _name->set_grow(1);
    hud::add_icon(*top, 14, UIT::hud_icon_texture("star"));
    _score = hud::add_text(*top, 12);
    _score->join(id("xp_hud_anchor"));

    _level = hud::add_text(*_badge, 12, {0.92f, 0.94f, 0.9f});
    _level->set_name("LevelLbl");
    _level->set_anchors(LEVEL);
    _level->set_text_align(TextAlign::center);

    auto* slot = _badge->add<Control>("ExpBarSlot");
    slot->set_anchors(EXP_BAR);
    _bar = slot->add<ProgressBar>("ExpBar");
    // Both vertical anchors lie on the middle line, so the offsets alone make the height: 4 up and
    // 4 down give 8 units, however high the slot is.
    _bar->set_anchors({0, 0.5f, 1, 0.5f}, {UIT::hud_px(3), -UIT::hud_px(4), -UIT::hud_px(3), UIT::hud_px(4)});
    _bar->set_box(StyleBox::none());
    // A radius far beyond the bar's height gives it fully round ends.
    _bar->set_fill({.fill = {0.98f, 0.78f, 0.28f}, .radius = 999});

    auto* purse = add_slot(*_badge, GOLD, "GoldSlot");
    add_hud_icon(*purse, "gold", 14);
    _gold = hud::add_text(*purse, 12);
    _gold->join(id("gold_hud_anchor"));

    auto* wheel = add_slot(*_badge, SPINS, "SpinsSlot");
    // Without the packaged icon the slot holds the number alone.
    if (packaged().exists("assets/ui/spin/spin_icon.png")) hud::add_icon(*wheel, 14, load<Image>("assets/ui/spin/spin_icon.png"));
    _spins = hud::add_text(*wheel, 12, {0.55f, 0.95f, 0.58f});
    // The box around the row takes the press, so the whole slot answers and not just the icon and
    // the number.
    Control* press = wheel->parent_control();
    press->set_pointer_mode(PointerMode::take);
    press->set_pointer_shape(PointerShape::hand);
    press->clicked.connect(this, [this] { spins_pressed.emit(); });
}

void PlayerBadge::refresh(const GameNet& net) {
    _offline->set_shown(!net.is_online());
    _badge->set_shown(net.is_online());
    // Offline the figures are left as they were; their badge is hidden.
    if (!net.is_online()) return;

    const OwnPlayer& me = net.me;
    // Null stands both for the other gender and for a missing texture, and either way the next
    // line takes the common avatar.
    ImagePtr avatar = me.character_gender == Gender::female ? UIT::hud_icon_texture("avatar_farmer_female") : nullptr;
    _avatar->set_image(avatar ? avatar : UIT::hud_icon_texture("avatar_farmer"));
    const int64_t in_level = ProgressionCatalog::xp_in_level(me.level, me.xp);
    // At least 1, because the bar's value is divided by it. With 30 of 120 the bar stands at 0.25.
    const int64_t span = std::max<int64_t>(1, ProgressionCatalog::xp_span_for_level(me.level));
    _name->set_text(Text::plain(net.username()));
    _score->set_text(Text::pattern("%d/%d", {in_level, span}));
    _level->set_text(Text("shop.stat.lv", {me.level}));
    _bar->set_value(static_cast<float>(in_level) / static_cast<float>(span));
    auto* toasts = tree()->service<GameToast>();
    // With 1050 gold owned and 50 still held by the toasts, the badge counts 1000. Without the
    // service the full sum is shown.
    _gold->set_text(Text::plain(grouped(me.gold - (toasts ? toasts->gains().held_gold() : 0))));
    _spins->set_text(Text::pattern("%d/%d", {me.spins - (toasts ? toasts->gains().held_spins() : 0), std::max(1, me.spins_cap)}));
}
