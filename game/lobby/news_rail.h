// NewsRail: the strip below the Play page: the featured story, what the game offers, what is being built, what has come.
#pragma once

#include "game/ui_kit/widgets.h"

class NewsRail : public RowBox {
public:
    NewsRail();

private:
    ColumnBox* add_card(const char* heading, const Color& color, bool scrolls);
};
