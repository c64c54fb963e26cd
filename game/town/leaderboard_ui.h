// LeaderboardUI: who leads the town, by level or by time played. The server is asked over HTTP at each opening and for
// each order; nothing is kept but the chosen one.
#pragma once

#include "game/common/has_page.h"
#include "game/ui_kit/game_window.h"
#include "net/http.h"
#include "rules/achievements.h"

#include <memory>

class TabRow;

class LeaderboardUI : public GameWindow, public HasPage {
public:
    explicit LeaderboardUI(HttpMaker* http = nullptr);  // nullptr: the real network
    void set_sort(Id sort);                             // "level" or "playtime"

    // "wss://farm.example/ws" gives "https://farm.example"; "" for what is no address of a server.
    static std::string api_base(std::string server_url);
    static std::string play_time(int64_t seconds);  // "1d 2h", "3h 4m", "5m"

    const char* page_name() const override { return "rank"; }
    Json page_snapshot() override;
    void page_deed(const PageDeed& deed) override;

private:
    const char* sort_name() const { return _sort == id("playtime") ? "playtime" : "level"; }
    static Text server_name(const Json& table);
    static std::string name_of(const Json& entry);
    static Text title_of(const Json& entry, const AchievementCatalog::Achievement* badge);  // what a player wears
    const float* columns() const;
    void build(ColumnBox& body) override;
    void on_open() override { ask(); }
    void on_close() override;
    void remade() override;
    void ask();
    void look();
    void tell(Text status);
    void show_table(const Json& table);
    void add_row(const Json& entry, int place);

    HttpMaker _network;
    HttpMaker* _http;
    std::unique_ptr<HttpCall> _call;
    Id _sort = id("level");
    Json _shown;  // the town's answer, while it is the one to be read
    Text _told;
    TabRow* _tabs = nullptr;
    Label *_server = nullptr, *_figures = nullptr, *_status = nullptr;
    ColumnBox* _rows = nullptr;
    bool _looks = false;  // for an answer
};
