// SettingsPage: what this device is set to, what the player thinks of the game, and where its logs lie.
#pragma once

#include "game/ui_kit/widgets.h"

class GameNet;
class SettingsRows;
class StarRow;

class SettingsPage : public Panel {
public:
    explicit SettingsPage(GameNet& net);  // outlives it

private:
    void build_review(Node& rows);
    void show_review();
    void send_review();

    GameNet& _net;
    SettingsRows *_picture, *_sound;
    StarRow* _stars;
    Label* _review;
    TextField* _comment;
    int _known_stars = 0;  // as the server last said
};
