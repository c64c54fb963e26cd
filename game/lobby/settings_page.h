// SettingsPage: what this device is set to, and what the player thinks of the game.
#pragma once

#include "game/ui_kit/widgets.h"

class SettingsRows;

class SettingsPage : public Panel {
public:
    SettingsPage();

private:
    SettingsRows *_picture, *_sound;
};
