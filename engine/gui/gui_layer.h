// GuiLayer: a sheet over the whole window that holds controls. Higher numbers lie on top and get the pointer first;
// among equals, and within a layer, the later one in the tree does. A control without a layer above it lies on
// layer 0. A layer may stand anywhere in the tree and goes with its parent.
#pragma once

#include "engine/canvas/canvas.h"
#include "engine/gui/control.h"

class GuiLayer : public Node {
public:
    explicit GuiLayer(int number = 0, std::string name = {}) : Node(std::move(name)), _number(number) {}
    void set_number(int number);
    int number() const { return _number; }
    void set_shown(bool on);
    bool shown() const { return _shown; }
    // While it is shown, the keyboard's focus moves among its own controls and those above, never to what lies below.
    void keep_focus() { _keeps_focus = true; }

protected:
    void entering() override;
    void left() override;

private:
    friend class Gui;
    friend class Control;
    Gui* _gui = nullptr;
    int _number;
    bool _shown = true, _picture_stale = true, _keeps_focus = false;
    std::vector<Control*> _roots;  // in tree order
    CanvasList _list;
};
