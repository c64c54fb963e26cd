// PowerPage: the electricity of the player's own plot in figures, with its station's next level and the bill.
#pragma once

#include "game/ui_kit/uit.h"

class GameNet;

class PowerPage : public CenterBox {
public:
    PowerPage();
    void show(const GameNet& net, bool busy);
    Signal<> upgrade_wanted, pay_wanted;

private:
    Label *_title, *_figures, *_hint;
    Button *_upgrade, *_pay;
};
