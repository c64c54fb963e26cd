// What several windows of the lobby are made of.
#pragma once

#include "game/ui_kit/widgets.h"

// A check box with marks that are seen on dark glass.
CheckBox* add_lobby_check(Node& parent, const char* name, const char* text, const Color& color, float size = 16);

// A modal of the lobby on that layer: dark ground, glass panel. Gives the column to fill.
ColumnBox* add_lobby_modal(GuiLayer& layer, float width);

// A white disc to be tinted: a sample of a colour.
ImagePtr white_disc();
