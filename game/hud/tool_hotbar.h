// ToolHotbar: the dock at the lower edge with the tools one owns, on the keys 1 to 4, and a small chip that tells what
// one's own plot offers right here. Other pieces of the HUD stack above it by its static measures.
#pragma once

#include "engine/gui/gui_layer.h"
#include "engine/gui/text_controls.h"

#include <array>

class FuelCanUser;
class GameNet;
class Gui;
struct InputEvent;

class ToolHotbar : public GuiLayer {
public:
    static constexpr int SLOT_COUNT = 4;

    ToolHotbar();

    static float dock_bottom_offset(const Gui* gui);
    static void place_dock(Control& dock);  // at the lower edge, where the thumbs are not
    // The height that the dock takes from the lower edge, with or without the chip above it.
    static float clearance_above_bottom(const Gui* gui, bool include_plot_context = false);  // with keys

    // As its key does: takes the tool in hand, or puts it away.
    void activate_slot(int index);

private:
    struct Slot {
        Button* button;
        Control* icon;
        Label* number;
        Id tool;  // empty: nothing in it
        bool shown_once = false;
    };

    void ready() override;
    void enter() override;
    void leave_tree() override;
    void frame(float delta_s) override;
    bool key(const InputEvent& event);

    void build();
    void arrange();
    void build_slot(Node& row, int index);
    Control* add_key_chip(Node& row, const char* letter, const char* text);
    bool answers(std::string_view feature) const;  // by its node's name in the scene
    void refresh();
    void fill_slot(Slot& slot, int index, Id tool);
    void use_fuel_can();
    void look_around();
    Text plot_context() const;

    GameNet* net() const;
    FuelCanUser* fuel_can() const;
    bool holds(Id tool) const;

    Control* _stack = nullptr;
    Control* _dock;
    Control *_chip, *_bag_chip;
    Label *_chip_text, *_version;
    std::array<Slot, SLOT_COUNT> _slots;
    float _look_wait = 0;
    bool _stale = true, _outgrown = false, _can_held = false;
};
