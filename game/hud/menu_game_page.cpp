/*
 * Lays out the menu's page about the running session and fills it from the game net. The
 * constructor makes two columns, people and hints in one, the world's event and the ordering card
 * in the other, and keeps pointers to the widgets that change. refresh() writes into those widgets
 * and builds nothing anew, so it can run as often as needed. A net that is not online is treated
 * like none, and the page then falls back to neutral texts. Ordering leaves the page through a
 * signal and opens the shop's window.
 */
#include "game/hud/menu_game_page.h"

#include "engine/scene/scene_tree.h"
#include "game/common/openings.h"
#include "game/common/session_service.h"
#include "game/hud/session_hud.h"
#include "game/ui_kit/game_toast.h"
#include "rules/own_player.h"
#include "rules/world_time.h"
#include "session/connection.h"
#include "session/players.h"
#include "session/world.h"

namespace {

// Names beyond this number are cut off after sorting.
constexpr size_t MOST_NAMES = 12;
// CALM colours the badge while no event runs, HURRY the time left of an event that is not a good
// one.
constexpr Color CALM{0.82f, 0.74f, 0.52f}, HURRY{0.98f, 0.72f, 0.45f};

Picture* add_picture(Node& parent, float size) {
    auto* picture = parent.add<Picture>();
    picture->set_min_size(Vec2(UIT::px(size)));
    picture->set_align(Align::start, Align::center);
    return picture;
}

// A null image hides the widget and leaves its former picture in it. The test for null has to come
// before the move, which empties the pointer.
void show_picture(Picture& picture, ImagePtr image) {
    picture.set_shown(image != nullptr);
    if (image) picture.set_image(std::move(image));
}

Label* add_heading(Node& parent, const char* text) {
    Label* label = add_paragraph(parent, text, 16, UIT::C_LOBBY_GOLD);
    label->set_face(FontFace::bold);
    return label;
}

}  // namespace

// Leaves out one's own entry and players without a name, and joins the rest with commas. Fourteen
// names give the first twelve and an ellipsis; exactly twelve give no ellipsis.
std::string MenuGamePage::neighbours(const GameNet& net) {
    std::vector<std::string> names;
    for (const auto& [user, player] : net.players.remote_players)
        if (user != net.user_id() && !player.username.empty()) names.push_back(player.username);
    // Gives the list a fixed order whatever order the players are stored in. The comparison goes
    // by bytes, so "Zoe" comes before "anna".
    std::sort(names.begin(), names.end());
    std::string text;
    for (size_t i = 0; i < std::min(names.size(), MOST_NAMES); ++i) text += (i ? ", " : "") + names[i];
    return names.size() > MOST_NAMES ? text + " …" : text;
}

// The female key is returned only when its texture can be had, so a missing picture falls back to
// the other key, as does a null net.
const char* MenuGamePage::avatar(const GameNet* net) {
    const bool woman = net && net->me.character_gender == Gender::female;
    return woman && UIT::hud_icon_texture("avatar_farmer_female") ? "avatar_farmer_female" : "avatar_farmer";
}

MenuGamePage::MenuGamePage() : FoldBox(UIT::px(14), "Game") {
    // The first pass makes the column of people, the second the event with the order card below
    // it.
    for (const bool first : {true, false}) {
        auto* column = add<ColumnBox>(UIT::px(12));
        column->set_grow(1);
        if (first) build_people(*column);
        else build_event(*column);
        if (!first) build_order(*column);
    }
}

void MenuGamePage::build_people(ColumnBox& column) {
    auto* card = column.add<Panel>(UIT::pause_wood_card())->add<ColumnBox>(UIT::px(8));
    auto* user = card->add<RowBox>(UIT::px(10));
    // The row is kept so that avatar and name can be hidden together when there is no session.
    _user = user;
    _avatar = add_picture(*user, 48);
    _name = add_label(*user, {}, 20, UIT::C_HUD_ACCENT);
    _name->set_face(FontFace::bold);
    _name->set_ellipsis(true);
    _name->set_grow(1);
    auto* online = card->add<RowBox>(UIT::px(6));
    _dot = add_hud_icon(*online, "online_dot", 14);
    _dot->set_align(Align::start, Align::center);
    _online = add_paragraph(*online, {}, 15, UIT::C_TEXT);
    _online->set_grow(1);
    _neighbours = add_paragraph(*card, {}, 15);

    // The whole box is kept, heading included, because refresh() hides it when there is nothing to
    // do here.
    _hints = column.add<Panel>(UIT::pause_hints_box());
    auto* hints = _hints->add<ColumnBox>(UIT::px(4));
    add_heading(*hints, "ui.menu.actions_here");
    _hint = add_paragraph(*hints, {}, 16, UIT::C_TEXT);
    add_paragraph(column, "ui.menu.world_keeps_running", 14);
}

void MenuGamePage::build_event(ColumnBox& column) {
    _event = column.add<Panel>(UIT::pause_event_card(true), "EventCard");
    auto* rows = _event->add<ColumnBox>(UIT::px(6));
    auto* top = rows->add<RowBox>(UIT::px(10));
    _hero = add_picture(*top, 52);
    auto* names = top->add<ColumnBox>(UIT::px(2));
    names->set_grow(1);
    _badge = add_paragraph(*names, {}, 13, CALM);
    _title = add_paragraph(*names, {}, 18, UIT::C_LOBBY_CREAM);
    _title->set_face(FontFace::bold);
    _text = add_paragraph(*rows, {}, 15, UIT::C_TEXT);
    auto* clock = rows->add<RowBox>(UIT::px(6));
    _phase = add_picture(*clock, 20);
    _clock = add_label(*clock, {}, 15, UIT::C_TEXT);
    _clock->set_grow(1);
    _left = add_label(*clock, {}, 15, UIT::C_HUD_GOLD);
    _left->set_face(FontFace::bold);
}

void MenuGamePage::build_order(ColumnBox& column) {
    _order = column.add<Panel>(UIT::pause_wood_card(), "OrderCard");
    auto* rows = _order->add<ColumnBox>(UIT::px(8));
    auto* top = rows->add<RowBox>(UIT::px(8));
    add_hud_icon(*top, "market", 24)->set_align(Align::start, Align::center);
    add_heading(*top, "ui.menu.quick_access")->set_grow(1);
    add_button(*rows, "ui.menu.order_online", ButtonLook::primary, [this] { order(); })->set_font_size(static_cast<float>(UIT::pxi(15)));
    add_paragraph(*rows, "ui.menu.order_hint", 14);
}

// Goes through tree(), so the page has to be in the scene tree before this is called.
void MenuGamePage::refresh() {
    const GameNet* net = game_net_if_any(this);
    // From here on a null pointer alone stands for "no session", and the methods below need not
    // ask whether the net is online.
    if (net && !net->is_online()) net = nullptr;
    show_people(net);
    show_event(net);
    const auto* hud = tree()->scene() ? tree()->scene()->child<SessionHUD>("SessionHUD") : nullptr;
    const std::string hint(trimmed(hud ? hud->get_hints_text() : ""));
    _hint->set_text(Text::plain(hint));
    _hints->set_shown(!hint.empty());
    // The card appears only where the shop's window can be found, the same one that order() opens
    // by this name.
    _order->set_shown(find_window(this, "UnifiedShopUI") != nullptr);
}

// Without a net the method returns before name and avatar are written. They keep their old values
// then, which do not show because their row is hidden.
void MenuGamePage::show_people(const GameNet* net) {
    _user->set_shown(net != nullptr);
    _dot->set_shown(net != nullptr);
    _online->set_text(net ? Text("ui.menu.online_count", {net->connection.online_count}) : Text("ui.menu.no_session"));
    const std::string names = net ? neighbours(*net) : "";
    _neighbours->set_text(Text::plain(names));
    _neighbours->set_shown(!names.empty());
    if (!net) return;
    _name->set_text(Text::plain(net->username()));
    show_picture(*_avatar, UIT::hud_icon_texture(avatar(net)));
}

void MenuGamePage::show_event(const GameNet* net) {
    // Without a net the card shows a quiet noon: hour 12, phase "day" and no event.
    const int hour = net ? net->world.game_hour : 12;
    const Id phase = net ? net->world.world_phase : id("day"), event = net ? net->world.world_event : Id();
    // No event counts as good, so the card keeps its friendly look in quiet times; the badge tells
    // the two cases apart by its colour.
    const bool good = !event || WorldTimeCatalog::event_is_good(event);
    const ImagePtr phase_icon = UIT::world_icon_texture(WorldTimeCatalog::phase_icon_key(phase));
    _event->set_box(UIT::pause_event_card(good));
    _clock->set_text(Text::pattern("%s · %s", {WorldTimeCatalog::phase_label(phase), WorldTimeCatalog::format_clock(hour)}));
    show_picture(*_phase, phase_icon);
    // In quiet times the large picture repeats the icon of the phase.
    show_picture(*_hero, event ? UIT::world_icon_texture(WorldTimeCatalog::event_icon_key(event)) : phase_icon);
    _badge->set_text(event ? "ui.menu.event_active" : "ui.menu.event_calm");
    _badge->set_text_color(!event ? CALM : good ? UIT::C_HUD_GOLD : UIT::C_HUD_WARN);
    _title->set_text(event ? WorldTimeCatalog::event_label(event) : Text("ui.menu.no_event"));
    _text->set_text(event ? WorldTimeCatalog::event_desc(event) : Text("ui.menu.no_event_desc"));
    // An end time of 0 means there is no countdown to show. Since event is empty without a net,
    // testing it first also keeps net from being read when null.
    const bool ends = event && net->world.event_ends_at > 0;
    _left->set_shown(ends);
    if (!ends) return;
    // An end that has already passed counts as 0 rather than as a negative time. Below an hour
    // minutes and seconds are shown, so 150 s gives 2 and 30; from 3600 s on it is whole minutes,
    // so 3725 s gives 62.
    const int64_t left = std::max<int64_t>(0, net->world.event_ends_at - static_cast<int64_t>(net->server_time()));
    _left->set_text(left < 3600 ? Text("ui.menu.event_left", {left / 60, left % 60}) : Text("ui.menu.event_left_min", {left / 60}));
    _left->set_text_color(good ? UIT::C_HUD_GOLD : HURRY);
}

// Orders come to the letterbox of one's own plot.
void MenuGamePage::order() {
    // A negative slot means there is no plot to deliver to. The player is told so, left is not
    // emitted and no window opens.
    if (game_net(this).my_slot() < 0) return toast(this, ToastKind::warn, "ui.menu.need_plot");
    // Goes out before the shop opens, so that a listener can make way for the new window first.
    left.emit();
    open_window(this, "UnifiedShopUI", {.detail = "delivery"});
}
