// NewspaperUI: the town's paper, opened at the player's own mailbox. The edition is taken at the opening and marked read
// at the closing. Whoever opened it, its lid say, hears `closed`.
#pragma once

#include "game/ui_kit/game_window.h"
#include "rules/newspaper.h"

class NewspaperUI : public GameWindow {
public:
    NewspaperUI();
    bool open_for(const Visit& visit) override;  // a fresh edition, also while open

private:
    void build(ColumnBox& body) override;
    void on_close() override;
    void remade() override;
    void fill(const NewspaperCatalog::Edition& edition);

    std::string _edition;
    ColumnBox* _sheet = nullptr;
};
