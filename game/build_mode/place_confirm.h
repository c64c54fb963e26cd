// Asks before something large is placed. What holds goods or animals can only be moved while it is empty.
#pragma once

#include "game/ui_kit/game_window.h"

class PlaceConfirm : public GameWindow {
public:
    PlaceConfirm(Id building, Callback<void()> on_ok);

private:
    void build(ColumnBox& body) override;
    Id _building;
    Callback<void()> _on_ok;
};
