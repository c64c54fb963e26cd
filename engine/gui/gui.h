// Gui: the service that ties controls, layers, pointer, keyboard and picture together. One for each SceneTree.
//
//   tree.add_service<Input>();
//   Gui* gui = tree.add_service<Gui>(renderer.canvas_textures());     // after Input
//   ...
//   for (const CanvasList* list : gui->draw()) renderer.draw(*list);    // in Phase::picture, bottom first
//
// It lays out in Phase::layout, and earlier whenever a size is asked for. A still screen rebuilds nothing.
#pragma once

#include "engine/gui/control.h"
#include "engine/gui/gui_layer.h"

class PicturePages;

class Gui : public Node {
public:
    explicit Gui(CanvasTextures& textures);
    ~Gui() override;

    // --- the screen ---
    Vec2 size() const { return _size; }                  // in units of the interface
    float scale() const { return _scale; }               // pixels for each unit
    void set_zoom(float zoom);                           // on top of the window's own scale: 1, 0.9, 0.75 ...
    const std::vector<const CanvasList*>& draw();
    void lay_out();                                      // now; costs nothing when nothing changed

    // --- who has the keyboard, who has the pointer ---
    Control* focused() const { return _focused.get(); }
    bool typing() const;                                 // letters go into a text field: they are no commands
    void set_focus(Control* control);                    // nullptr: nobody
    bool move_focus(int direction);                      // to the next (1) or previous (-1) control that takes it
    Control* control_at(Vec2 point) const;               // the topmost that takes or passes the pointer
    Control* hovered() const { return _hovered.get(); }
    bool pointer_taken() const { return bool(_hovered); }

    Signal<Control*> focus_moved;

    // Own sheet above all others, for lists that open and tips.
    GuiLayer& popups() { return *_popups; }

    // --- figures ---
    struct Figures { int arranged = 0, drawn_layers = 0, batches = 0; };   // of the last layout, the last picture, all lists
    const Figures& figures() const { return _figures; }

protected:
    void entering() override;
    void left() override;

private:
    friend class Control;
    friend class GuiLayer;
    struct Held { int finger; MouseButton button; Weak<Control> control; bool on_scroll; Vec2 start; };

    void collect_roots();
    void control_left(Control* control);
    void forget_hidden();
    void check_language();
    void draw_layer(GuiLayer& layer);
    void draw_control(Control& control, Painter& painter);
    Control* topmost(Control& control, Vec2 point) const;        // `point` in the parent's units
    Vec2 to_control(const Control& control, Vec2 point) const;

    bool take_event(const InputEvent& event);
    bool pointer_press(const InputEvent& event);
    bool pointer_release(const InputEvent& event);
    bool pointer_move(const InputEvent& event);
    bool wheel(const InputEvent& event);
    bool key(const InputEvent& event);
    bool focus_key(const InputEvent& event);
    bool send(Control& control, PointerEvent event, Vec2 point);
    void hover(Control* control);
    void tooltip(float delta_s);
    void show_tooltip(const std::string& text);
    void let_go_all();

    Input* _input = nullptr;
    GuiLayer *_base = nullptr, *_popups = nullptr;
    std::unique_ptr<PicturePages> _pages;
    std::vector<GuiLayer*> _layers;                              // bottom first
    std::vector<const CanvasList*> _lists;
    std::vector<Weak<Control>> _resized;
    std::vector<Held> _held;
    Weak<Control> _focused, _hovered, _tip, _tip_of;
    Vec2 _size{1280, 720}, _pointer{-1};
    float _scale = 1, _zoom = 1, _still_s = 0;
    uint32_t _language = 0;
    uint64_t _revision = 0;
    bool _roots_stale = true, _layout_stale = true, _laying_out = false;
    Figures _figures;
};
