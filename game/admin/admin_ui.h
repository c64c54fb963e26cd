// AdminUI: how one keeps the town from where one stands: clock, weather, gifts, and sending somebody out. Only for those
// with the right, which the server looks at for every command.
#pragma once

#include "engine/gui/choices.h"
#include "game/ui_kit/game_window.h"
#include "records/messages/news.h"

class Slider;

class AdminUI : public GameWindow {
public:
    AdminUI();

private:
    void entering() override;
    bool open_by_key() override;
    void build(ColumnBox& body) override;
    void refresh() override;
    void on_open() override;

    struct Deed {
        const char* key;
        const char* command;  // the server's; %u stands for the chosen player
    };
    void add_deeds(ColumnBox& rows, const char* title, std::initializer_list<Deed> deeds);
    void add_gifts(ColumnBox& rows);
    void add_places(ColumnBox& rows);
    void add_people(ColumnBox& rows);
    void command(std::string text);
    void show_people(const std::vector<AdminPlayer>& people);
    void stand_at(const Vec3& place, const Text& note);

    std::string _chosen;  // stays when the list comes anew
    ListBox* _people = nullptr;
    NumberField *_gold = nullptr, *_level = nullptr, *_xp = nullptr, *_hour = nullptr;
};
