// Gui: the service that ties controls, layers, pointer, keyboard and picture together. One for each SceneTree.
//
//   tree.add_service<Input>();
//   Gui* gui = tree.add_service<Gui>(renderer);              // after Input; the renderer lives longer
//   ...
//   renderer.draw_frame(tree, window_size, gui->draw());     // in Phase::picture
//
// It lays out in Phase::layout, and earlier whenever a size is asked for. A still screen rebuilds nothing.
#pragma once

#include "engine/gui/control.h"
#include "engine/gui/gui_layer.h"

class PicturePages;
class ScrollBox;

class Gui : public Node {
public:
    explicit Gui(CanvasTextures& textures);
    ~Gui() override;

    // --- the screen ---
    Vec2 size() const { return _size; }     // in units of the interface
    float scale() const { return _scale; }  // pixels for each unit
    void set_zoom(float zoom);              // on top of the window's own scale: 1, 0.9, 0.75 ...
    const std::vector<const CanvasList*>& draw();
    void prepare();  // before the first picture: what that would take long for
    // From now on the picture has only these; none: all of them again. Their own switches stay as they are.
    void draw_only(std::vector<const GuiLayer*> layers) { _only = std::move(layers); }
    void lay_out();  // now; costs nothing when nothing changed

    // --- who has the keyboard, who has the pointer ---
    Control* focused() const { return _focused.get(); }
    bool typing() const;                                    // letters go into a text field: they are no commands
    void set_focus(Control* control, bool by_key = true);   // nullptr: nobody
    bool focus_shown() const { return _focus_shown; }       // the frame around it: not after a press by the pointer
    bool move_focus(int direction);                         // to the next (1) or previous (-1) control that takes it
    Control* control_at(Vec2 point) const;                  // the topmost that takes or passes the pointer
    InputHost::TypingPlace typing_place(Vec2 pixel) const;  // the text field there, for a host that opens keyboards
    Control* hovered() const { return _hovered.get(); }
    Vec2 pressed_at() const { return _pressed.at; }  // the last press that met something
    bool pointer_taken() const;                      // the mouse is over something that keeps it from the game
    void set_open_shape(PointerShape shape);         // of the pointer where nothing takes it

    Signal<Control*> focus_moved;
    Signal<Vec2> resized;  // the screen, in units of the interface

    Input* input() const { return _input; }

    // Own sheet above all others, for lists that open and tips.
    GuiLayer& popups() { return *_popups; }

    // --- figures ---
    struct Figures {
        int arranged = 0, drawn_layers = 0, batches = 0;
    };  // of the last layout, the last picture, all lists
    const Figures& figures() const { return _figures; }

protected:
    void entering() override;
    void left() override;

private:
    friend class Control;
    friend class GuiLayer;
    // Who a mouse button or a finger went down on; all that follows goes there until it is let go.
    struct Hold {
        int finger;  // -1: the mouse
        MouseButton button;
        Weak<Control> control, hit;  // who hears of it; the innermost one there
        bool taken = true;           // else the game heard of the press, too
        Vec2 start{0}, last{0}, speed{0};
        int64_t moved_us = 0;
        Swipe swipe = Swipe::own;
        Weak<Control> wants_keyboard;  // gets it from a finger that only tapped
        Weak<ScrollBox> scroll;        // moved by this finger
        DragItem item;                 // carried along
    };

    // The last press that met something, and the window or open list that it met.
    struct Pressed {
        Weak<Node> in;
        Vec2 at{0};
        int64_t ms = INT64_MIN / 2;
    };

    // gui.cpp: screen, layout, picture
    void run_layout(float delta_s);
    void collect_roots();
    void check_language();
    void draw_layer(GuiLayer& layer);
    void draw_control(Control& control, Painter& painter);
    static void draw_focus(const Control& control, Painter& painter);
    void told_of_language(Control& control, uint32_t revision);

    // gui_pointer.cpp
    bool take_event(const InputEvent& event);
    bool press(const InputEvent& event, int finger);
    bool is_late(Vec2 point, bool by_finger);
    void note_press(Control* hit, Vec2 point);
    bool move(const InputEvent& event, int finger);
    bool let_go(const InputEvent& event, int finger, bool cancelled);
    bool wheel(const InputEvent& event);
    bool scroll_by_finger(Hold& hold, Vec2 point);
    bool drag_item(Hold& hold, Vec2 point);
    void drop_item(const DragItem& item, Vec2 point);
    bool send(Control& control, PointerEvent event, Vec2 point) const;
    Vec2 to_control(const Control& control, Vec2 point) const;
    Control* topmost(Control& control, Vec2 point) const;  // `point` in the parent's units
    void cancel(Hold& hold);
    void hover(Control* control);
    void control_left(Control* control);  // leaves the tree
    void forget_hidden();                 // what has focus or is held may not be seen any more
    void update_pointer_shape();

    // gui_focus.cpp
    bool key(const InputEvent& event);
    bool focus_key(const InputEvent& event);
    bool move_focus_toward(Vec2 direction);
    void focus_and_show(Control* control);
    static void bring_into_view(const Control* control);
    std::vector<Control*> focusable_controls() const;

    // tooltip.cpp
    void run_tooltip(float delta_s);
    void end_tooltip();

    Input* _input = nullptr;
    GuiLayer *_base = nullptr, *_popups = nullptr;
    std::unique_ptr<PicturePages> _pages;
    std::vector<GuiLayer*> _layers;  // bottom first
    std::vector<const CanvasList*> _lists;
    std::vector<const GuiLayer*> _only;
    std::vector<Weak<Control>> _resized;
    std::vector<Hold> _held;
    Weak<Control> _focused, _hovered, _tip, _tip_of, _carried;
    Pressed _pressed;
    PointerShape _open_shape = PointerShape::arrow;
    Vec2 _size{1280, 720}, _pointer{-1};
    float _scale = 1, _zoom = 1, _rest_s = 0;
    uint32_t _language = 0, _pages_revision = 0, _pictures = 0;
    uint64_t _revision = 0;
    bool _roots_stale = true, _layout_stale = true, _laying_out = false, _focus_shown = false;
    PointerShape _shape = PointerShape::arrow;
    Figures _figures;
};
