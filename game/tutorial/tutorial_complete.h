// TutorialComplete: the card that ends the guide's chain, in falling confetti. Made when it is due, gone when closed.
#pragma once

#include "game/ui_kit/game_window.h"

class TutorialComplete : public GameWindow {
public:
    TutorialComplete() : GameWindow("TutorialComplete", {.width = 620, .layer = 31, .once = true}) {}

private:
    void build(ColumnBox& body) override;
    void on_open() override;
};
