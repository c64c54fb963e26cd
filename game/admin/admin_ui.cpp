/*
 * Builds the admin window and turns its buttons into text commands or local calls. Most buttons
 * end in command(), which puts the chosen player's name in place of "%u", checks the connection
 * and sends the text through the profile; flight, photos, travel, pet and song act through the
 * player's other nodes. Answers come back as signals connected in entering(): a new list of
 * people, a request to move this player, or a change of the admin right. The chosen player is kept
 * by name in _chosen, shared by the list and the commands. build() makes the widgets that
 * on_open(), refresh() and the button callbacks rely on.
 */
#include "game/admin/admin_ui.h"

#include "engine/gui/gui.h"
#include "game/admin/admin_noclip.h"
#include "game/admin/admin_photo.h"
#include "game/animals/pet_manager.h"
#include "game/common/session_service.h"
#include "game/items/achievement_fx.h"
#include "game/player/arrival.h"
#include "game/player/creator_sing.h"
#include "game/player/local_player.h"
#include "game/plots/farm_plots.h"
#include "game/ui_kit/game_toast.h"
#include "game/ui_kit/numpad.h"
#include "game/ui_kit/widgets.h"
#include "session/presence.h"
#include "session/profile.h"
#include "session/world.h"

#include <algorithm>

namespace {

constexpr float LIST_EVERY_S = 2.5f;
const Color ADMIN{0.95f, 0.72f, 0.22f};

StyleBox panel_look() {
    StyleBox box = UIT::hud_glass_dark(14);
    box.fill = {0.05f, 0.07f, 0.06f, 0.94f};
    box.border = ADMIN.with_alpha(0.35f);
    box.margin = Sides(UIT::px(14));
    return box;
}

void add_section(ColumnBox& rows, const char* key) {
    auto* row = rows.add<RowBox>(UIT::px(8));
    auto* bar = row->add<ColorRect>(ADMIN);
    bar->set_min_size({3, 14});
    bar->set_align(Align::start, Align::center);
    add_label(*row, Text(key).upper(), 13, ADMIN.with_alpha(0.9f));
}

NumberField* add_number(Node& row, const char* key, int64_t low, int64_t high, int64_t step, int64_t value) {
    add_label(row, key, 13, UIT::C_MUTED)->set_align(Align::start, Align::center);
    auto* field = row.add<NumberField>(low, high, step);
    UIT::apply_field(field);
    field->set_value(value);
    field->set_min_width(UIT::px(72));
    field->set_grow(1);
    Numpad::bind(field);
    return field;
}

// Figures still being typed have to be counted before the value is read, or a button pressed
// straight after typing could send the old number.
std::string typed(NumberField& field) {
    field.count_typed();
    return std::to_string(field.value());
}

}  // namespace

// Layer 100 lies between the flight's veil at 95 and the photo hint at 120.
AdminUI::AdminUI()
    : GameWindow(
          "AdminUI",
          {.title = "ui.admin.title", .width = 440, .height = 700, .layer = 100, .dimmed = false, .at = {0, 0}, .offset = {16, 64}}) {}

void AdminUI::entering() {
    GameWindow::entering();
    // Not a window's own key: it also opens in flight and over other windows.
    if (Input* input = tree()->service<Input>())
        input->listen(
            InputStage::late, this,
            [this](const InputEvent& event) {
            GameNet* net = game_net_if_any(this);
            // For anyone without the right the key counts as unhandled and goes on to other
            // listeners.
            if (!event.is_press(Key::f10) || !net || !net->me.is_admin) return false;
            toggle();
            return true;
            },
            1000);
    GameNet* net = game_net_if_any(this);
    // The three signals below are connected together, so the first one stands for all of them. The
    // key listener above is outside this check because leave_tree() removes it each time.
    if (!net || net->profile.admin_players_updated.connected(this)) return;
    net->profile.admin_players_updated.connect(this, [this](const std::vector<AdminPlayer>& people) { show_people(people); });
    // Whoever is brought somewhere need not have any right.
    net->profile.admin_tp_requested.connect(this, [this](const Vec3& place, const std::string& note) {
        LocalPlayer* me = LocalPlayer::of(this);
        // Only x and z are passed on; the height sent along isn't used. The note appears only if
        // the arrival worked and there is something to say.
        if (me && arrive(*me, place.x, place.z) && !note.empty()) toast(this, ToastKind::info, Text::plain(note));
    });
    net->profile.admin_status_changed.connect(this, [this](bool is_admin) {
        // Gaining the right changes nothing here. Losing it closes the window and stops the song,
        // which would otherwise play on without a button to stop it.
        if (is_admin) return;
        close();
        sing("");
    });
}

void AdminUI::leave_tree() {
    GameWindow::leave_tree();
    if (Input* input = tree()->service<Input>()) input->stop_listening(this);
}

void AdminUI::toggle() {
    // Closing comes before the checks, so an open window can be shut in whatever state the player
    // is.
    if (is_open()) return close();
    const AdminPhoto* photo = AdminPhoto::of(this);
    // Photo mode uses the pointer and keys for itself, so the window can't open over it; the photo
    // button closes the window first for the same reason.
    if (!LocalPlayer::of(this) || (photo && photo->is_photo_mode())) return;
    if (auto* land = tree()->scene()->child<GameWindow>("RealtorUI")) land->close();
    open();
}

void AdminUI::on_open() {
    command("players");
    // Set silently, so that the slider's changed handler doesn't run and mark the hour as one
    // picked by hand. The text beside it therefore has to be set separately.
    _hour->set_value_silently(game_net(this).world.game_hour);
    _hour_text->set_text({"ui.admin.hour", {game_net(this).world.game_hour}});
}

void AdminUI::build(ColumnBox& body) {
    frame_panel().set_box(panel_look());
    if (auto* title = title_row().find<Label>()) title->set_text_color(ADMIN);
    add_paragraph(body, "ui.admin.keys");
    auto* scroll = body.add<ScrollBox>();
    UIT::apply_v_scroll(scroll);
    scroll->set_grow(1, 1);
    auto* rows = scroll->add<ColumnBox>(UIT::px(10));
    add_flight(*rows);
    add_gifts(*rows);
    add_places(*rows);
    add_people(*rows);
    add_section(*rows, "ui.admin.events");
    add_deeds(*rows,
              {{"event.rain", "event rain"},
               {"event.festival", "event festival"},
               {"event.drought", "event drought"},
               {"event.shortage", "event shortage"},
               {"event.abundance", "event abundance"},
               {"event.clear", "event clear"},
               {"event.auto", "event auto"}});
    add_clock(*rows);
    add_news(*rows);
    scroll->every(LIST_EVERY_S, [this] {
        // Sends directly instead of through command(), which would show a warning every 2.5
        // seconds while offline.
        if (is_open() && game_net(this).is_online()) game_net(this).profile.send_admin_cmd("players");
    });
    // A list may have arrived before the list box existed; it was kept in _there and is shown now.
    show_people(_there);
}

Button* AdminUI::add_deed(Node& to, const char* key, Look look, Callback<void()> run) {
    // Indexed by the number of the Look, so the order here has to follow that enum.
    constexpr ButtonLook LOOKS[] = {ButtonLook::secondary, ButtonLook::primary, ButtonLook::gold, ButtonLook::danger};
    // The key is only the tail of the text's name: "photo.enter" looks up "ui.admin.photo.enter".
    Button* button = add_button(to, Text(std::string("ui.admin.") + key), LOOKS[static_cast<size_t>(look)], std::move(run));
    button->set_font_size(static_cast<float>(UIT::pxi(13)));
    button->set_grow(1);
    return button;
}

void AdminUI::add_deeds(ColumnBox& rows, std::initializer_list<Deed> deeds, int columns) {
    auto* grid = rows.add<GridBox>(columns, Vec2(UIT::px(6)));
    // The command is copied into the callback, because the list of deeds is gone by the time the
    // button is pressed.
    for (const Deed& deed : deeds) add_deed(*grid, deed.key, deed.look, [this, text = deed.command] { command(text); });
}

// --- flight, photos, song ---

void AdminUI::add_flight(ColumnBox& rows) {
    _flies = rows.add<CheckBox>("ui.admin.noclip", "Noclip");
    _flies->set_font_size(static_cast<float>(UIT::pxi(14)));
    _flies->toggled.connect(this, [this](bool on) {
        if (AdminNoclip* flight = AdminNoclip::of(this)) flight->set_noclip(on);
    });
    // The flight can also change from elsewhere, as through photo mode or a lost right; the signal
    // then brings the box up to date. refresh() sets it silently, so the change isn't sent back to
    // the flight.
    if (AdminNoclip* flight = AdminNoclip::of(this)) refresh_on(flight->noclip_changed);
    add_section(rows, "ui.admin.photo");
    add_deed(rows, "photo.enter", Look::primary, [this] {
        close();
        if (AdminPhoto* photo = AdminPhoto::of(this)) photo->set_photo_mode(true);
    });
    add_paragraph(rows, "ui.admin.photo.hint");
    add_section(rows, "ui.admin.creator");
    auto* song = rows.add<GridBox>(3, Vec2(UIT::px(6)));
    _play = add_deed(*song, "sing", Look::gold, [this] { sing("play"); });
    _pause = add_deed(*song, "sing.pause", Look::plain, [this] { sing("pause"); });
    _stop = add_deed(*song, "sing.stop", Look::danger, [this] { sing(""); });
}

// The others hear it, too: the state travels with the player's presence.
void AdminUI::sing(std::string state) {
    // The states are "play", "pause" and "" for stopped. A repeated state is dropped, and pausing
    // works only from "play", so a stopped song can't become a paused one.
    if (state == _song || (state == "pause" && _song != "play")) return;
    _song = std::move(state);
    // _song is stored before this call, so that the callback at the song's end finds the current
    // state. That callback goes through sing("") as well, which also tells the others; if the song
    // is already stopped, the check above ends it there.
    CreatorSingFx::apply(LocalPlayer::of(this), _song, [me = Weak<AdminUI>(this)] {
        if (me) me->sing("");
    });
    if (GameNet* net = game_net_if_any(this)) net->presence.set_creator_sing(_song);
    refresh_soon();
}

void AdminUI::refresh() {
    const AdminNoclip* flight = AdminNoclip::of(this);
    _flies->set_on_silently(flight && flight->is_noclip_active());
    // "play" serves for both starting and resuming, so only the button's words change.
    _play->set_text(_song == "pause" ? "ui.admin.sing.resume" : "ui.admin.sing");
    _pause->set_disabled(_song != "play");
    _stop->set_disabled(_song.empty());
}

// --- gifts ---

void AdminUI::add_gifts(ColumnBox& rows) {
    add_section(rows, "ui.admin.gold");
    // The amount is shared with the gift button in the people section; level and xp below are
    // shared in the same way. The callbacks read the fields when pressed, not when the buttons are
    // made.
    _gold = add_number(*rows.add<RowBox>(UIT::px(8)), "ui.admin.amount", 1, 999'999'999, 100, 1000);
    const auto give_gold = [this] { command("gold %u " + typed(*_gold)); };
    auto* gold = rows.add<GridBox>(2, Vec2(UIT::px(6)));
    // Gold for oneself goes through a profile call of its own and needs no chosen player.
    add_deed(*gold, "gold.me", Look::gold, [this] {
        _gold->count_typed();
        game_net(this).profile.debug_add_gold(_gold->value());
    });
    add_deed(*gold, "gold.chosen", Look::gold, give_gold);

    add_section(rows, "ui.admin.levels");
    auto* numbers = rows.add<RowBox>(UIT::px(8));
    _level = add_number(*numbers, "ui.admin.level", 1, 100, 1, 5);
    _xp = add_number(*numbers, "ui.admin.xp", 50, 50'000, 50, 500);
    auto* own = rows.add<GridBox>(2, Vec2(UIT::px(6)));
    add_deed(*own, "level.me", Look::gold, [this] { command("level " + typed(*_level)); });
    add_deed(*own, "xp.me", Look::gold, [this] { command("xp " + typed(*_xp)); });
    add_deed(*own, "level.next", Look::gold,
             [this] { command("level " + std::to_string(std::clamp(game_net(this).me.level + 1, 1, 100))); });
    add_deed(rows, "realign", Look::plain, [this] {
        if (FarmPlots* farms = FarmPlots::of(this)) farms->build_anew();
    });
}

// --- places, badges, dog ---

void AdminUI::add_places(ColumnBox& rows) {
    add_section(rows, "ui.admin.places");
    auto* grid = rows.add<GridBox>(2, Vec2(UIT::px(6)));
    add_deed(*grid, "place.town", Look::plain, [this] { go_to_point("Town", "Center", {0, 0, 12}); });
    add_deed(*grid, "place.mine", Look::plain, [this] { go_home(); });
    add_deed(*grid, "place.dealer", Look::plain, [this] { go_to_point("", "Dealer_CheckPoint", {20.5f, 0, 66.1f}); });
    add_deed(*grid, "place.market", Look::plain, [this] { go_to_point("SuperMarket", "Shop_checkpoint", {-56.4f, 0, 0}); });
    add_section(rows, "ui.admin.fx");
    add_deed(rows, "badges", Look::primary, [this] {
        auto* cards = tree()->service<AchievementUnlockFX>();
        if (cards) cards->debug_show_sample();
        toast(this, cards ? ToastKind::info : ToastKind::warn, cards ? "ui.admin.badges.shown" : "ui.admin.badges.missing");
    });
    add_section(rows, "ui.admin.pet");
    add_deed(rows, "pet.claim", Look::gold, [this] {
        if (PetManager* dogs = PetManager::of(this)) dogs->claim_aslan();
    });
    add_deed(rows, "pet.summon", Look::primary, [this] {
        if (PetManager* dogs = PetManager::of(this)) dogs->summon_here();
    });
}

void AdminUI::go_to_point(std::string_view building, std::string_view point, const Vec3& otherwise) {
    // Without a building the whole scene is searched. If the building or the point in it isn't
    // found, the fixed place is used: the market then means x = -56.4, z = 0.
    const Node* from = building.empty() ? tree()->scene() : tree()->scene()->find(building);
    const auto* place = from ? from->find<Node3D>(point) : nullptr;
    const Vec3 to = place ? place->world_position() : otherwise;
    if (LocalPlayer* me = LocalPlayer::of(this)) arrive(*me, to.x, to.z);
}

void AdminUI::go_home() {
    GameNet& net = game_net(this);
    const int slot = net.my_slot();
    // Being offline is named first: offline with slot 3 says there is no line, online with slot -1
    // says there is no plot.
    if (!net.is_online() || slot < 0) return toast(this, ToastKind::warn, net.is_online() ? "ui.admin.no_plot" : "ui.admin.no_line");
    const Vec3 middle = net.plot_origin(slot);
    LocalPlayer* me = LocalPlayer::of(this);
    if (me && arrive(*me, middle.x, middle.z)) toast(this, ToastKind::info, {"ui.admin.at_plot", {slot}});
}

// --- people ---

void AdminUI::add_people(ColumnBox& rows) {
    add_section(rows, "ui.admin.people");
    _people = rows.add<ListBox>("People");
    UIT::apply_list(_people);
    _people->set_min_height(UIT::px(130));
    _people->chosen.connect(this, [this](int index) {
        // The name is kept rather than the row, because rows shift whenever a new list arrives.
        if (const Choice* choice = _people->choice(index)) _chosen = choice->value;
    });
    add_deeds(rows, {{"refresh", "players"}}, 1);
    auto* gifts = rows.add<GridBox>(2, Vec2(UIT::px(6)));
    for (const Deed& deed : {Deed{"kick", "kick %u", Look::danger}, Deed{"bring", "bring %u"}, Deed{"tp_to", "tp_to %u"}})
        add_deed(*gifts, deed.key, deed.look, [this, text = deed.command] { command(text); });
    add_deed(*gifts, "give.gold", Look::gold, [this] { command("gold %u " + typed(*_gold)); });
    add_deed(*gifts, "give.level", Look::gold, [this] { command("level %u " + typed(*_level)); });
    add_deed(*gifts, "give.xp", Look::gold, [this] { command("xp %u " + typed(*_xp)); });
    for (const char* span : {"1h", "1d", "7d", "perm"}) {
        const std::string key = std::string("ban.") + span;
        // For "7d" and a chosen "anna" the command becomes "ban anna 7d".
        add_deed(*gifts, key.c_str(), Look::danger, [this, text = std::string("ban %u ") + span] { command(text); });
    }
    add_deeds(rows, {{"skip_tutorial", "skip_tutorial %u", Look::primary}, {"unban", "unban %u", Look::primary}}, 1);
}

void AdminUI::show_people(const std::vector<AdminPlayer>& people) {
    // build() passes _there itself, which needs no copying.
    if (&people != &_there) _there = people;
    // The list can come in before the window was ever built; it is kept until then.
    if (!_people) return;
    const std::string& me = game_net(this).username();
    std::vector<Choice> rows;
    int chosen = -1;
    for (const AdminPlayer& person : _there) {
        // The row is added further down, so the present count is the index it will get. The raw
        // name is compared, while the cleaned one is only for showing.
        if (person.username == _chosen) chosen = static_cast<int>(rows.size());
        const Text name = Text::plain(clean_utf8(person.username));
        // Banned comes before the mark for oneself, so a banned own name shows as banned.
        rows.push_back({.text = person.banned       ? Text("ui.admin.banned", {name})
                            : person.username == me ? Text("ui.admin.you", {name})
                                                    : name,
                        .id = static_cast<int>(rows.size()),
                        .value = person.username});
    }
    // The chosen player is no longer listed. Forgetting the name makes the next command ask for a
    // choice instead of naming someone who isn't there.
    if (chosen < 0) _chosen.clear();
    _people->set_choices(std::move(rows));
    // Comes after the new rows, since the index counts in them; -1 stands for no selection.
    _people->select(chosen);
}

// --- clock, news, restarts ---

void AdminUI::add_clock(ColumnBox& rows) {
    add_section(rows, "ui.admin.time");
    add_deeds(rows,
              {{"time.day", "time day"},
               {"time.afternoon", "time afternoon"},
               {"time.night", "time night"},
               {"time.clear", "time clear", Look::primary}});
    // Made before the slider because the slider's handler writes to it. The 12 is a placeholder
    // until on_open() puts in the world's hour.
    _hour_text = add_label(rows, {"ui.admin.hour", {12}}, 13, UIT::C_MUTED);
    _hour = rows.add<Slider>(0, 23, 1, "Hour");
    _hour->set_min_height(UIT::px(18));
    // Moving the slider only changes the words and colours them; the hour is sent by the button
    // below.
    _hour->changed.connect(this, [this](double hour) {
        _hour_text->set_text({"ui.admin.hour", {static_cast<int>(hour)}});
        _hour_text->set_text_color(ADMIN);
    });
    add_deed(rows, "hour.apply", Look::primary, [this] { command("time " + std::to_string(static_cast<int>(_hour->value()))); });
}

void AdminUI::add_news(ColumnBox& rows) {
    add_section(rows, "ui.admin.news");
    auto* words = rows.add<TextField>("ui.admin.news.hint", "Announcement");
    UIT::apply_field(words);
    words->set_greatest_length(300);
    // Shared by the Enter key and the button. Text of nothing but spaces is left in the field and
    // not sent; otherwise the field is emptied, so a second press doesn't repeat the announcement.
    const auto say = [this, words] {
        if (trimmed(words->text()).empty()) return;
        command("say " + words->text());
        words->set_text("");
    };
    words->entered.connect(this, [say](const std::string&) { say(); });
    add_deed(rows, "news.say", Look::primary, say);
    auto* restart = rows.add<RowBox>(UIT::px(8));
    // Up to 1440 minutes, a whole day.
    _minutes = add_number(*restart, "ui.admin.restart.minutes", 0, 1440, 1, 5);
    add_deed(*restart, "restart", Look::danger, [this] { command("restart " + typed(*_minutes)); });
    add_deed(*restart, "restart.cancel", Look::plain, [this] { command("restart cancel"); });
}

void AdminUI::command(std::string text) {
    // "gold %u 1000" with "anna" chosen is sent as "gold anna 1000". With nobody chosen, nothing
    // is sent and a toast asks for a choice.
    const size_t who = text.find("%u");
    if (who != std::string::npos) {
        if (_chosen.empty()) return toast(this, ToastKind::warn, "ui.admin.choose");
        text.replace(who, 2, _chosen);
    }
    GameNet& net = game_net(this);
    if (!net.is_online()) return toast(this, ToastKind::warn, "ui.admin.no_line");
    net.profile.send_admin_cmd(text);
}
