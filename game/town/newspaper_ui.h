// NewspaperUI: the town's paper, opened at the player's own mailbox. The edition is taken at the opening and marked read
// at the closing. Whoever opened it, its lid say, hears `closed`.
#pragma once

#include "game/common/has_page.h"
#include "game/ui_kit/game_window.h"
#include "rules/newspaper.h"

class NewspaperUI : public GameWindow, public HasPage {
public:
    NewspaperUI();
    bool open_for(const Visit& visit) override;  // a fresh edition, also while open

    const char* page_name() const override { return "paper"; }
    Json page_snapshot() override;
    void page_deed(const PageDeed&) override {}  // one only reads

private:
    void build(ColumnBox& body) override;
    void on_close() override;
    void remade() override;
    NewspaperCatalog::Edition current() const;
    void fill(const NewspaperCatalog::Edition& edition);

    std::string _edition;
    ColumnBox* _sheet = nullptr;
};
