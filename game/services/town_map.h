// TownMap: the hundred plots of the town on four boards around the square, as seen from above with north up.
#pragma once

#include "game/ui_kit/uit.h"
#include "records/plot.h"
#include "rules/map.h"

#include <array>

class GameNet;

// How a plot is shown, on the map and in words.
struct PlotLook {
    Color field, words;
    const char* label;  // nullptr: unknown
};
PlotLook plot_look(SlotState state, bool mine);

class TownMap : public ScrollBox {
public:
    explicit TownMap(float field_size);  // design pixels
    void show(const GameNet& net, int selected);
    void show_middle();
    Button* field(int slot_id) { return _fields[slot_id].button; }
    Signal<int> picked;

private:
    void add_board(Node& parent, int quadrant, const char* title, const char* side);
    void add_square(Node& parent);

    struct Field {
        Button* button = nullptr;
        Color fill, border;  // as it is drawn now
        Text label;
    };
    std::array<Field, MC::SLOT_COUNT> _fields;
    float _size;
};
