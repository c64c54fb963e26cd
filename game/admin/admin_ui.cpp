#include "game/admin/admin_ui.h"

#include "game/common/ground.h"
#include "game/common/session_service.h"
#include "game/items/achievement_fx.h"
#include "game/player/local_player.h"
#include "game/ui_kit/game_toast.h"
#include "game/ui_kit/numpad.h"
#include "game/ui_kit/widgets.h"
#include "rules/map.h"
#include "session/profile.h"
#include "session/world.h"

#include <algorithm>

constexpr float LIST_EVERY_S = 2.5f, ABOVE_GROUND_M = 0.15f;

AdminUI::AdminUI()
    : GameWindow("AdminUI", {.title = "ui.admin.title", .width = 460, .height = 700, .layer = 100, .dimmed = false, .own_key = Key::f10}) {}

void AdminUI::entering() {
    GameWindow::entering();
    GameNet* net = game_net_if_any(this);
    if (!net || net->profile.admin_players_updated.connected(this)) return;
    net->profile.admin_players_updated.connect(this, [this](const std::vector<AdminPlayer>& people) { show_people(people); });
    // Whoever is brought somewhere need not have any right.
    net->profile.admin_tp_requested.connect(this, [this](const Vec3& place, const std::string& note) {
        if (inside()) stand_at(place, Text::plain(note));
    });
    net->profile.admin_status_changed.connect(this, [this](bool is_admin) {
        if (!is_admin) close();
    });
}

// To a player without the right the key is one like any other.
bool AdminUI::open_by_key() { return game_net(this).me.is_admin && open_for({}); }

void AdminUI::on_open() { command("players"); }

void AdminUI::build(ColumnBox& body) {
    auto* scroll = body.add<ScrollBox>();
    UIT::apply_v_scroll(scroll);
    scroll->set_grow(1, 1);
    auto* rows = scroll->add<ColumnBox>(UIT::px(10));
    add_people(*rows);
    add_gifts(*rows);
    add_deeds(*rows, "ui.admin.events",
              {{"event.rain", "event rain"},
               {"event.festival", "event festival"},
               {"event.drought", "event drought"},
               {"event.shortage", "event shortage"},
               {"event.abundance", "event abundance"},
               {"event.clear", "event clear"},
               {"event.auto", "event auto"}});
    add_deeds(*rows, "ui.admin.time",
              {{"time.day", "time day"}, {"time.afternoon", "time afternoon"}, {"time.night", "time night"}, {"time.clear", "time clear"}});
    auto* hour = rows->add<RowBox>(UIT::px(8));
    add_label(*hour, "ui.admin.hour", 14)->set_grow(1);
    _hour = hour->add<NumberField>(0, 23);
    UIT::apply_field(_hour);
    add_button(*hour, "ui.admin.apply_hour", ButtonLook::primary, [this] {
        _hour->count_typed();
        command("time " + std::to_string(_hour->value()));
    });
    add_places(*rows);
    every(LIST_EVERY_S, [this] {
        if (is_open() && game_net(this).is_online()) game_net(this).profile.send_admin_cmd("players");
    });
}

void AdminUI::add_deeds(ColumnBox& rows, const char* title, std::initializer_list<Deed> deeds) {
    add_label(rows, Text(title).upper(), 13, UIT::C_GOLD);
    auto* grid = rows.add<GridBox>(3, Vec2(UIT::px(6)));
    for (const Deed& deed : deeds) {
        const bool hard = std::string_view(deed.command).starts_with("ban") || std::string_view(deed.command).starts_with("kick");
        add_button(*grid, Text(std::string("ui.admin.") + deed.key), hard ? ButtonLook::danger : ButtonLook::secondary,
                   [this, text = std::string(deed.command)] {
            command(text);
        })->set_grow(1);
    }
}

void AdminUI::add_people(ColumnBox& rows) {
    add_label(rows, Text("ui.admin.people").upper(), 13, UIT::C_GOLD);
    _people = rows.add<ListBox>("People");
    UIT::apply_list(_people);
    _people->set_min_height(UIT::px(130));
    _people->chosen.connect(this, [this](int index) {
        if (const Choice* choice = _people->choice(index)) _chosen = choice->value;
    });
    add_deeds(rows, "ui.admin.people_deeds",
              {{"bring", "bring %u"},
               {"tp_to", "tp_to %u"},
               {"unban", "unban %u"},
               {"kick", "kick %u"},
               {"ban_1h", "ban %u 1h"},
               {"ban_1d", "ban %u 1d"},
               {"ban_7d", "ban %u 7d"},
               {"ban_perm", "ban %u perm"}});
}

void AdminUI::add_gifts(ColumnBox& rows) {
    add_label(rows, Text("ui.admin.gifts").upper(), 13, UIT::C_GOLD);
    const auto add_gift = [&](const char* key, const char* word, int64_t low, int64_t high, int64_t value) {
        auto* row = rows.add<RowBox>(UIT::px(6));
        add_label(*row, key, 14)->set_grow(1);
        auto* field = row->add<NumberField>(low, high);
        UIT::apply_field(field);
        field->set_value(value);
        field->set_min_width(UIT::px(100));
        Numpad::bind(field);
        const auto give = [this, field, word = std::string(word)](const char* to) {
            field->count_typed();
            command(word + to + std::to_string(field->value()));
        };
        add_button(*row, "ui.admin.to_me", ButtonLook::secondary, [give] { give(" "); });
        add_button(*row, "ui.admin.to_chosen", ButtonLook::secondary, [give] { give(" %u "); });
        return field;
    };
    _gold = add_gift("ui.admin.gold", "gold", 1, 999'999'999, 1000);
    _level = add_gift("ui.admin.level", "level", 1, 100, 5);
    _xp = add_gift("ui.admin.xp", "xp", 1, 50'000, 500);
}

void AdminUI::add_places(ColumnBox& rows) {
    add_label(rows, Text("ui.admin.places").upper(), 13, UIT::C_GOLD);
    auto* grid = rows.add<GridBox>(3, Vec2(UIT::px(6)));
    add_button(*grid, "ui.admin.town", ButtonLook::secondary, [this] { stand_at({0, 0, 12}, {}); });
    add_button(*grid, "ui.admin.my_plot", ButtonLook::secondary, [this] {
        const GameNet& net = game_net(this);
        const int slot = net.my_slot();
        if (slot < 0) return toast(this, ToastKind::warn, "ui.admin.no_plot");
        // Before the gate, where nothing can be built.
        stand_at(net.plot_origin(slot) + Vec3(0, 0, MC::PLOT_SIZE / 2 + 2), {});
    });
    add_button(*grid, "ui.admin.badges", ButtonLook::secondary, [this] {
        if (auto* cards = tree()->service<AchievementUnlockFX>()) cards->debug_show_sample();
    });
}

void AdminUI::refresh() {
    if (!_hour->focused()) _hour->set_value(game_net(this).world.game_hour);
}

void AdminUI::command(std::string text) {
    const size_t who = text.find("%u");
    if (who != std::string::npos) {
        if (_chosen.empty()) return toast(this, ToastKind::warn, "ui.admin.choose");
        text.replace(who, 2, _chosen);
    }
    GameNet& net = game_net(this);
    if (!net.is_online()) return toast(this, ToastKind::warn, "ui.admin.no_line");
    net.profile.send_admin_cmd(text);
}

void AdminUI::show_people(const std::vector<AdminPlayer>& people) {
    if (!_people) return;
    const std::string& me = game_net(this).username();
    std::vector<Choice> rows;
    int chosen = -1;
    for (const AdminPlayer& person : people) {
        if (person.username == _chosen) chosen = static_cast<int>(rows.size());
        const Text name = Text::plain(clean_utf8(person.username));
        rows.push_back({.text = person.username == me ? Text("ui.admin.you", {name}) : name,
                        .id = static_cast<int>(rows.size()),
                        .value = person.username});
    }
    if (chosen < 0) _chosen.clear();
    _people->set_choices(std::move(rows));
    _people->select(chosen);
}

// On the ground of that place, whatever height was told; a place beyond the land moves nobody.
void AdminUI::stand_at(const Vec3& place, const Text& note) {
    LocalPlayer* me = LocalPlayer::of(this);
    const float height = height_at_raw(find_terrain(this), place.x, place.z);
    if (!me || std::isnan(height)) return;
    if (me->is_sitting()) me->stand_up();
    me->put_at({place.x, height + ABOVE_GROUND_M, place.z});
    if (!note.empty()) toast(this, ToastKind::info, note);
}
