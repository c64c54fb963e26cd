// Asks before something large is placed: it can only be moved while it is empty.
#pragma once

#include "game/ui_kit/game_window.h"

class PlaceConfirm : public GameWindow {
public:
    explicit PlaceConfirm(Callback<void()> on_ok);

private:
    void build(ColumnBox& body) override;
    Callback<void()> _on_ok;
};
