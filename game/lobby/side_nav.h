// SideNav: logo, the pages of the lobby, the way to the community and the way out. On a small screen only the pages and
// the way out: below each other, or in a row of signs of which the chosen one has its name.
#pragma once

#include "engine/gui/containers.h"

#include <array>

class Button;

enum class MenuTab : uint8_t { play, collection, settings };

class SideNav : public ColumnBox {
public:
    enum class Shape : uint8_t { whole, low, row };
    explicit SideNav(Shape shape = Shape::whole);
    void show_tab(MenuTab tab);  // without the signal
    Signal<MenuTab> picked;

private:
    Button* add_entry(Node& entries, const char* icon, const char* text);
    Shape _shape;
    std::array<Button*, 4> _entries;  // the pages in their order, then the way out
};
