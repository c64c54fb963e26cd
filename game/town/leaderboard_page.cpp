// The ranking as a page.
#include "game/common/session_service.h"
#include "game/town/leaderboard_ui.h"
#include "game/ui_kit/icon_catalog.h"
#include "game/ui_kit/widgets.h"

#include <algorithm>

constexpr size_t PODIUM = 3;

// Builds the page from the table that show_table() kept and the status that tell() set last. ask()
// empties that table, so an old ranking does not stand beside the status of a new question.
Json LeaderboardUI::page_snapshot() {
    const GameNet* net = game_net_if_any(this);
    const std::string me = net ? net->username() : "";
    const std::string gold = page_picture(IconCatalog::hud_png_path("gold"));
    // Amounts below zero are shown as 0.
    const auto amount = [](const Json& number) { return grouped(std::max<int64_t>(0, number.whole())); };
    Json podium = Json::list(), rest = Json::list();
    for (const Json& entry : _shown["entries"].items()) {
        if (!entry.is_object()) continue;
        const auto* badge = AchievementCatalog::def_for(Id::of(entry["title_badge"].text()));
        const std::string name = name_of(entry);
        // The podium is filled by the order of the entries, not by their rank: of five, the first
        // three go there and two into the rest. Entries that are not objects were skipped above
        // and use up no place.
        Json& row = (podium.size() < PODIUM ? podium : rest).add(Json::object());
        row.set("rank", entry["rank"].whole());
        row.set("name", name);
        // Without a known name of one's own no row is marked, not even one whose name is empty.
        row.set("me", !me.empty() && name == me);
        row.set("online", entry["online"].flag());
        row.set("title", title_of(entry, badge).str());
        row.set("badge", badge ? page_picture(badge->icon) : "");
        // A missing level counts as 1, and a lower one is raised to 1.
        row.set("level", Text("shop.stat.lv", {std::max<int64_t>(1, entry["level"].whole(1))}).str());
        row.set("xp", amount(entry["xp"]));
        row.set("time", play_time(entry["play_seconds"].whole()));
        row.set("gold", amount(entry["gold"]));
        row.set("gold_icon", gold);
    }
    Json page = Json::object();
    page.set("sort", sort_name());
    page.set("status", _told.str());
    page.set("eyebrow", server_name(_shown).upper().str());
    page.set("sub", Text("ui.lb.sub", {_shown["online"].whole(), _shown["registered"].whole()}).str());
    // Both lists are moved into the page, so they must be complete by now.
    page.set("podium", std::move(podium));
    page.set("rest", std::move(rest));
    page.set("gold_icon", gold);
    page.set("copy",
             page_copy({{"title", "ui.lb.title"},
                        {"close", "ui.page.close"},
                        {"tab_level", "ui.lb.tab_level"},
                        {"tab_time", "ui.lb.tab_time"},
                        {"you", "ui.lb.you"},
                        {"h_rank", "ui.lb.h.rank"},
                        {"h_player", "ui.lb.player_title"},
                        {"h_level", "ui.lb.h.level"},
                        {"h_xp", "ui.lb.h.xp"},
                        {"h_time", "ui.lb.h.time"},
                        {"h_gold", "ui.lb.h.gold"}}));
    return page;
}

// Takes only the command "sort" with one of the two known orders; anything else changes nothing.
void LeaderboardUI::page_deed(const PageDeed& deed) {
    const Id sort = Id::of(deed.rest);
    if (deed.command != "sort" || (sort != id("level") && sort != id("playtime"))) return;
    // The tabs are set as well, so that the window shows the same order as the page. They may not
    // have been built yet.
    if (_tabs) _tabs->choose(sort);
    set_sort(sort);
}
