// AdminUI: how one keeps the town from where one stands: flight, photos, song, gifts, places, people, weather, clock, news
// and restarts. F10 opens it for whoever has the right; the server looks at that for every command.
#pragma once

#include "engine/gui/choices.h"
#include "game/ui_kit/game_window.h"
#include "records/messages/news.h"

class Slider;

class AdminUI : public GameWindow {
public:
    AdminUI();

private:
    enum class Look : uint8_t { plain, primary, gold, danger };
    struct Deed {
        const char* key;
        std::string command;  // the server's; %u stands for the chosen player
        Look look = Look::plain;
    };

    void entering() override;
    void leave_tree() override;
    void build(ColumnBox& body) override;
    void refresh() override;
    void on_open() override;
    void toggle();

    void add_flight(ColumnBox& rows);
    void add_gifts(ColumnBox& rows);
    void add_places(ColumnBox& rows);
    void add_people(ColumnBox& rows);
    void add_clock(ColumnBox& rows);
    void add_news(ColumnBox& rows);
    void add_deeds(ColumnBox& rows, std::initializer_list<Deed> deeds, int columns = 2);
    Button* add_deed(Node& to, const char* key, Look look, Callback<void()> run);

    void command(std::string text);
    void show_people(const std::vector<AdminPlayer>& people);
    void go_to_point(std::string_view building, std::string_view point, const Vec3& otherwise);
    void go_home();
    void sing(std::string state);

    std::string _chosen;  // stays when the list comes anew
    std::string _song;    // "", "play" or "pause"
    std::vector<AdminPlayer> _there;
    CheckBox* _flies = nullptr;
    ListBox* _people = nullptr;
    NumberField *_gold = nullptr, *_level = nullptr, *_xp = nullptr, *_minutes = nullptr;
    Button *_play = nullptr, *_pause = nullptr, *_stop = nullptr;
    Slider* _hour = nullptr;
    Label* _hour_text = nullptr;
};
