/*
 * Fetches the ranking from the game server's web side and shows it as a table. ask() starts a
 * call, a timer lets look() wait for its end, and show_table() makes the rows and keeps the table
 * for the page. _call holds at most one question; dropping it means that a late answer is not
 * shown. tell() passes each status to the window and asks for a refresh of the page.
 */
#include "game/town/leaderboard_ui.h"

#include "base/json.h"
#include "engine/resources/load.h"
#include "engine/resources/packaged.h"
#include "game/common/session_service.h"
#include "game/ui_kit/widgets.h"
#include "session/connection.h"

#include <algorithm>

namespace {

// In bytes: 1 << 20 is 1,048,576. It is handed to the call as the most that an answer may bring.
constexpr size_t LARGEST_TABLE = 1 << 20;
// Design pixels; 0: what is left. An upright phone has no room for the experience, of which the level tells much the same.
constexpr float COLUMNS[] = {44, 0, 72, 92, 92, 92}, UPRIGHT[] = {30, 0, 50, -1, 64, 96};
// The index is the column number, the same as in COLUMNS and UPRIGHT.
constexpr const char* HEADS[] = {"ui.lb.h.rank", "ui.lb.player_title", "ui.lb.h.level", "ui.lb.h.xp", "ui.lb.h.time", "ui.lb.h.gold"};

struct Podium {
    Color ground, number;
};
// For ranks 1, 2 and 3, in this order.
constexpr Podium PODIUM[] = {
    {UIT::C_GOLD.with_alpha(0.14f), UIT::C_GOLD},
    {{0.75f, 0.78f, 0.82f, 0.09f}, {0.82f, 0.86f, 0.9f}},
    {{0.72f, 0.48f, 0.28f, 0.11f}, {0.85f, 0.62f, 0.4f}},
};

// Heads and rows take their widths from the same list, which keeps them in line. A negative width
// leaves the cell out, 0 lets it grow, and others are fixed. Columns from 2 on hold figures and
// are set to the right.
void add_cell(RowBox& row, const float* columns, int column, Text text, const Color& color) {
    if (columns[column] < 0) return;
    Label* cell = add_label(row, std::move(text), 13, color);
    if (columns[column] > 0) cell->set_min_width(UIT::px(columns[column]));
    else cell->set_grow(1);
    if (column > 1) cell->set_text_align(TextAlign::end);
}

std::string amount(const Json& number) { return grouped(std::max<int64_t>(0, number.whole())); }

}  // namespace

// Only the pointer to a given HttpMaker is kept, so it must outlive the window. Without one the
// window uses its own _network.
LeaderboardUI::LeaderboardUI(HttpMaker* http)
    : GameWindow("LeaderboardUI",
                 {.title = "ui.lb.title",
                  .icon = "star",
                  .width = 780,
                  .height = 640,
                  .layer = 19,
                  .close_on_ground = true,
                  .own_key = Key::l,
                  .own_touch = TouchPress::rank}),
      _http(http ? http : &_network) {}

// Derives the web address from that of the socket: wss becomes https, ws becomes http, and "/ws"
// or a slash at the end is cut off. Any other kind of address gives an empty string, which ask()
// reports as a network error.
std::string LeaderboardUI::api_base(std::string url) {
    if (url.starts_with("wss://")) url.replace(0, 3, "https");
    else if (url.starts_with("ws://")) url.replace(0, 2, "http");
    // Before the slash is cut, so that a slash left in front of "/ws" goes as well.
    if (url.ends_with("/ws")) url.resize(url.size() - 3);
    if (url.ends_with("/")) url.pop_back();
    return url.starts_with("https://") || url.starts_with("http://") ? url : "";
}

// Shows the two largest units and drops the rest: 93784 seconds are 1563 minutes or 26 hours, so
// "1d 2h"; 3725 give "1h 2m" and 59 give "0m". Negative times count as 0.
std::string LeaderboardUI::play_time(int64_t seconds) {
    const int64_t minutes = std::max<int64_t>(0, seconds) / 60, hours = minutes / 60;
    if (hours >= 24) return std::to_string(hours / 24) + "d " + std::to_string(hours % 24) + "h";
    return hours > 0 ? std::to_string(hours) + "h " + std::to_string(minutes % 60) + "m" : std::to_string(minutes) + "m";
}

const float* LeaderboardUI::columns() const { return UIT::small_screen() && !low() ? UPRIGHT : COLUMNS; }

void LeaderboardUI::build(ColumnBox& body) {
    auto* head = body.add<RowBox>(UIT::px(12));
    _server = add_label(*head, {}, 14, UIT::C_GOLD);
    _server->set_grow(1);
    _figures = add_label(*head, {}, 13, UIT::C_MUTED);
    _tabs = body.add<TabRow>();
    _tabs->add_tab(id("level"), "ui.lb.tab_level");
    _tabs->add_tab(id("playtime"), "ui.lb.tab_time");
    // Chosen before the signal is connected, so marking the kept order does not itself start a
    // question through set_sort().
    _tabs->choose(_sort);
    _tabs->picked.connect(this, [this](Id sort) { set_sort(sort); });
    StyleBox margins = StyleBox::none({UIT::px(10), 0});
    auto* heads = body.add<RowBox>(UIT::px(8));
    heads->set_box(margins);
    for (int i = 0; i < static_cast<int>(std::size(HEADS)); ++i) add_cell(*heads, columns(), i, HEADS[i], UIT::C_MUTED);
    auto* scroll = body.add<ScrollBox>();
    UIT::apply_v_scroll(scroll);
    scroll->set_grow(1, 1);
    _rows = scroll->add<ColumnBox>(UIT::px(2));
    _status = add_label(body, {}, 13, UIT::C_MUTED);
    // build() can run again for a new body, but the timer must be started only once. It goes on
    // for good; look() returns at once while there is nothing to fetch.
    if (!_looks) every(0.05f, [this] { look(); });
    _looks = true;
}

// A body fresh from build() has no rows, so the table is asked for again.
void LeaderboardUI::remade() { ask(); }

// Drops the question under way; look() then finds no call.
void LeaderboardUI::on_close() { _call.reset(); }

// While the window is closed the order is only remembered.
void LeaderboardUI::set_sort(Id sort) {
    _sort = sort;
    if (is_open()) ask();
}

// A newer question takes the place of the one under way.
void LeaderboardUI::ask() {
    // The old call, the rows and the kept table go together, so neither window nor page mixes two
    // answers, and a failure below leaves an empty table with its reason.
    _call.reset();
    _rows->free_children();
    _shown = {};
    const GameNet* net = game_net_if_any(this);
    const std::string base = api_base(net ? net->connection.server_url : "");
    if (base.empty()) return tell("ui.lb.net_err");
    tell("ui.lb.loading");
    _call = _http->start(
        {.url = base + "/api/leaderboard?sort=" + sort_name() + "&limit=40", .timeout_s = 12, .most_bytes = LARGEST_TABLE});
    // start() may return nothing; then the status "loading" must not stay.
    if (!_call) tell("ui.lb.net_err");
}

void LeaderboardUI::tell(Text status) {
    _told = std::move(status);
    _status->set_text(_told);
    refresh_soon();
}

void LeaderboardUI::look() {
    if (!_call || !_call->done()) return;
    // Taken out of _call first, so that this answer is handled once. The local pointer keeps the
    // call alive while its body is read.
    const std::unique_ptr<HttpCall> call = std::move(_call);
    Json table;
    // Three outcomes: a status other than 200 is shown with its number, a body that is no JSON
    // object is reported as such, and only the rest reaches the table.
    if (call->status() != 200) tell({"ui.lb.http_err", {call->status()}});
    else if (!parse_json(call->body(), table) || !table.is_object()) tell("ui.lb.bad_json");
    else show_table(table);
}

// A name sent by the server is cleaned and used as plain text; without one a text of the game's
// own stands in.
Text LeaderboardUI::server_name(const Json& table) {
    const std::string& name = table["server_name"].text();
    return name.empty() ? Text("ui.lb.server") : Text::plain(clean_utf8(name));
}

std::string LeaderboardUI::name_of(const Json& entry) {
    const std::string& name = entry["username"].text();
    return name.empty() ? "?" : clean_utf8(name);
}

// Known ones in the player's language.
Text LeaderboardUI::title_of(const Json& entry, const AchievementCatalog::Achievement* badge) {
    return badge ? badge->title : Text::plain(clean_utf8(entry["title_label"].text()));
}

void LeaderboardUI::show_table(const Json& table) {
    _server->set_text(server_name(table).upper());
    _figures->set_text({"ui.lb.sub", {table["online"].whole(), table["registered"].whole()}});
    // Counts only the entries that became rows, so the shading alternates without gaps, and 0 at
    // the end means an empty ranking.
    int place = 0;
    for (const Json& entry : table["entries"].items())
        if (entry.is_object()) add_row(entry, place++);
    // Kept before tell(), which asks for the page to be refreshed from it.
    _shown = table;
    tell(place ? "ui.lb.updated" : "ui.lb.empty");
}

void LeaderboardUI::add_row(const Json& entry, int place) {
    const int64_t rank = entry["rank"].whole();
    // Goes by the rank sent, not by the position in the list. The test also keeps the index inside
    // PODIUM: rank 2 takes PODIUM[1], rank 0 or 4 none.
    const Podium* podium = rank >= 1 && rank <= 3 ? &PODIUM[rank - 1] : nullptr;
    StyleBox ground = StyleBox::none({UIT::px(10), UIT::px(5)});
    ground.fill = podium ? podium->ground : place % 2 ? UIT::black(0.14f) : UIT::white(0.035f);
    ground.radius = 6;
    auto* row = _rows->add<RowBox>(UIT::px(8));
    row->set_box(ground);
    add_cell(*row, columns(), 0, Text::plain(std::to_string(rank)), podium ? podium->number : UIT::C_MUTED);

    auto* player = row->add<ColumnBox>(UIT::px(2));
    // Takes the place of column 1 and grows like its head of width 0. add_cell() would not do,
    // since name and title stand one above the other.
    player->set_grow(1);
    auto* names = player->add<RowBox>(UIT::px(6));
    const AchievementCatalog::Achievement* badge = AchievementCatalog::def_for(Id::of(entry["title_badge"].text()));
    // Checked before loading, so a badge whose picture is not packaged leaves only the name.
    if (badge && !badge->icon.empty() && packaged().exists(badge->icon)) {
        auto* picture = names->add<Picture>(load<Image>(badge->icon));
        picture->set_min_size(Vec2(UIT::px(22)));
        picture->set_align(Align::start, Align::center);
    }
    Label* name = add_label(*names, Text::plain(name_of(entry)), 14, UIT::C_TEXT);
    name->set_ellipsis(true);
    name->set_grow(1);
    if (entry["online"].flag()) add_hud_icon(*names, "online_dot", 12)->set_align(Align::start, Align::center);
    const Text worn = title_of(entry, badge);
    if (!worn.empty()) {
        Label* label = add_label(*player, worn, 13, UIT::C_GOLD);
        label->set_ellipsis(true);
    }
    add_cell(*row, columns(), 2, {"shop.stat.lv", {std::max<int64_t>(1, entry["level"].whole(1))}}, UIT::C_GOLD);
    add_cell(*row, columns(), 3, Text::plain(amount(entry["xp"])), UIT::C_MUTED);
    add_cell(*row, columns(), 4, Text::plain(play_time(entry["play_seconds"].whole())), UIT::C_MUTED);
    auto* purse = row->add<RowBox>(UIT::px(4));
    // Made by hand because the icon stands beside the figure. The width is used without the tests
    // of add_cell(), so column 5 must stay positive in both lists.
    purse->set_min_width(UIT::px(columns()[5]));
    Label* gold = add_label(*purse, Text::plain(amount(entry["gold"])), 13, UIT::C_GOLD);
    gold->set_grow(1);
    gold->set_text_align(TextAlign::end);
    add_hud_icon(*purse, "gold", 14)->set_align(Align::start, Align::center);
}
