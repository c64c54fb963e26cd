// SideNav: logo, the pages of the lobby, the way to the community and the way out.
#pragma once

#include "engine/gui/containers.h"

#include <array>

class Button;

enum class MenuTab : uint8_t { play, collection, settings };

class SideNav : public ColumnBox {
public:
    SideNav();
    void show_tab(MenuTab tab);  // without the signal
    Signal<MenuTab> picked;

private:
    Button* add_entry(const char* icon, const char* text);
    std::array<Button*, 4> _entries;  // the pages in their order, then the way out
};
