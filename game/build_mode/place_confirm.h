// Asks before something large is placed. What holds goods or animals can only be moved while it is empty.
// It stands in the place of the builder's bar, so that he sees the spot that he is asked about, and says what the bar would.
#pragma once

#include "game/ui_kit/game_window.h"

class PlaceConfirm : public GameWindow {
public:
    PlaceConfirm(Id building, Text of_spot, Callback<void()> on_ok);

private:
    void build(ColumnBox& body) override;
    void on_open() override;
    void on_close() override;
    Id _building;
    Text _of_spot;  // such as why only its ground plan is seen; mostly empty
    Callback<void()> _on_ok;
};
