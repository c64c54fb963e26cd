// Control: a piece of a window. It has a rectangle, may be seen, pointed at and given the keyboard, and holds
// other controls. Controls are nodes: made with add<>, owned by their parent, gone with free().
//
//   auto* panel = layer->add<Panel>("Settings");
//   panel->set_box(UIT::pause_glass());
//   panel->pin({0.5f, 0.5f}, {0, 0}, {420, 300});            // in the middle of the parent
//   auto* rows = panel->add<ColumnBox>();
//   rows->add<Label>("ui.settings.title")->set_font_size(UIT::pxi(20));
//   rows->add<Button>("ui.close")->pressed.connect(panel, [panel] { panel->free(); });
//
// Where a control stands is its parent's business. A plain Control is a free area: its children place themselves
// by anchors. Containers (containers.h) place theirs, asking each for its least size, its shares of free room and
// its alignment. Sizes can be read at any time: a question that needs a layout makes one.
//
// Units are those of the interface; Gui::scale() gives the pixels.
#pragma once

#include "base/text.h"
#include "engine/gui/pointer_event.h"
#include "engine/input/input.h"
#include "engine/scene/node.h"

#include <array>

class Gui;
class GuiLayer;
class Painter;

enum class Align : uint8_t { fill, start, center, end };  // within the room a container gives

class Control : public Node {
public:
    explicit Control(std::string name = {});
    ~Control() override;

    // --- place in a free area ---
    // Anchors are fractions of the parent, offsets are added to them.
    void set_anchors(const Sides& fractions, const Sides& offsets = {});
    void fill_parent(const Sides& margin = {});
    // Keeps its own point at the parent's same point: {0,0} upper left, {1,0} upper right, {0.5,0.5} middle.
    // As large as `size`, and never smaller than its content needs.
    void pin(Vec2 point, Vec2 offset = {0, 0}, Vec2 size = {0, 0});
    void place(const Rect& rect);
    void move_to(Vec2 position);  // in the parent; the size stays

    // --- place in a container ---
    void set_min_size(Vec2 size);
    void set_min_width(float width) { set_min_size({width, _least.y}); }
    void set_min_height(float height) { set_min_size({_least.x, height}); }
    void set_grow(float x, float y = 0);  // its shares of free room; 0 takes none
    void set_align(Align x, Align y);

    // --- where it is ---
    Vec2 size() const;
    Vec2 position() const;     // in the parent
    Rect rect() const;         // in the parent
    Rect screen_rect() const;  // on screen, in units of the interface, scales included
    Vec2 screen_scale() const;
    Vec2 min_size() const;  // known right after building

    // --- look ---
    void set_shown(bool on);  // hidden ones take no room in containers
    bool shown() const { return _shown; }
    bool shown_on_screen() const;  // and so are all above it
    void set_opacity(float opacity);
    float opacity() const { return _opacity; }
    void set_tint(const Color& tint);  // for itself and all below; components above 1 brighten
    const Color& tint() const { return _tint; }
    void set_scale(Vec2 scale);  // drawn only; the layout does not change
    void set_scale(float scale) { set_scale(Vec2(scale)); }
    Vec2 scale() const { return _scale; }
    void set_pivot(Vec2 fraction);  // the point that stays while scaling; the middle at first
    void set_clipping(bool on);     // nothing below is seen outside this rectangle
    void set_order(int order);      // among its siblings, higher ones on top
    int order() const { return _order; }
    void set_box(const StyleBox& box) { set_box(ControlState::normal, box); }
    void set_box(ControlState state, const StyleBox& box);
    const StyleBox& box(ControlState state = ControlState::normal) const;
    bool has_box(ControlState state) const { return _boxes && (*_boxes)[static_cast<size_t>(state)]; }  // of its own

    // --- pointer and keyboard ---
    void set_pointer_mode(PointerMode mode) { _pointer_mode = mode; }
    PointerMode pointer_mode() const { return _pointer_mode; }
    void set_pointer_shape(PointerShape shape) { _pointer_shape = shape; }
    PointerShape pointer_shape() const { return _pointer_shape; }
    void set_tooltip(Text text) { _tooltip = std::move(text); }
    const Text& tooltip() const { return _tooltip; }
    void set_disabled(bool on);
    bool disabled() const { return _disabled; }
    // Sees the pointer's events before the control's own ways; true: taken.
    void set_pointer_handler(Callback<bool(const PointerEvent&)> handler) { hands().handler = std::move(handler); }
    // The item is asked for when a drag begins here. Whoever accepts it gets it where it is let go.
    void set_drag(Callback<DragItem()> begin) { hands().drag = std::move(begin); }
    void set_drop(Callback<bool(const DragItem&)> accepts, Callback<void(const DragItem&)> dropped);
    void set_focusable(bool on) { _focusable = on; }
    bool focusable() const { return _focusable; }
    void focus();  // takes the keyboard; when not yet on screen, as soon as it is
    void unfocus();
    bool focused() const { return _focused; }
    bool hovered() const { return _hovered; }

    Signal<> resized;            // after a layout in which its size changed
    Signal<bool> shown_changed;  // of this control's own setting
    Signal<bool> focus_changed;
    Signal<bool> hover_changed;
    Signal<> clicked;  // left button or finger pressed and let go on it; any control that takes or passes

    Gui* gui() const { return _gui; }  // nullptr while outside the tree
    GuiLayer* layer() const { return _layer; }
    Control* parent_control() const { return _parent_control; }
    const std::vector<Control*>& controls() const { return _controls; }  // children, in tree order

    // What a script and a reader of the screen see: a label's text, a field's content.
    virtual std::string spoken() const { return {}; }

protected:
    // --- for new kinds of control; sizes without the normal box's margins ---
    virtual float content_width() const { return 0; }                     // the least
    virtual float content_height(float width) const { return 0; }         // at that width
    virtual void arrange(const Rect& room);                               // gives children their rectangles with put()
    virtual void draw(Painter& painter) {}                                // from the own upper left corner; under the children
    virtual void draw_over(Painter& painter) {}                           // over the children
    virtual bool on_pointer(const PointerEvent& event) { return false; }  // true: taken, whatever the mode
    virtual bool on_key(const InputEvent& event) { return false; }        // with focus, or when no child took it
    virtual void on_text(const std::string& text) {}                      // only where types() is true
    virtual void on_composing(const std::string& text) {}
    virtual void on_focus(bool has_it) {}
    virtual bool types() const { return false; }                          // text goes here: letters are no commands
    virtual KeyboardKind keyboard() const { return KeyboardKind::none; }  // what a phone opens for it
    virtual bool is_pressed() const { return false; }                     // by a finger, so that it must not be too small
    virtual bool is_container() const { return false; }                   // its least size depends on its children
    virtual bool keeps_drag(Vec2 motion) const { return false; }          // a finger moving so does not scroll what is around it
    virtual bool focus_on_press() const { return false; }                 // a mere press gives it the keyboard
    virtual bool shows_box() const { return true; }
    virtual ControlState state() const;
    virtual const StyleBox& default_box(ControlState state) const;
    virtual void language_changed() {}

    void put(Control* child, const Rect& rect);
    // The room a child gets when it is aligned in a cell.
    static Rect aligned(const Control* child, const Rect& cell);
    static float least_width(const Control* child);  // all margins and set sizes included
    static float least_height(const Control* child, float width);
    void layout_changed();                   // the content wants another size, or lies otherwise
    void redraw();                           // looks different, same size
    Vec2 own_size() const { return _size; }  // as of the last layout; for arrange() and draw()
    static Vec2 grow_of(const Control* child) { return child->_grow; }

    void entering() override;
    void left() override;
    void child_changed(Node* child, bool added) override;

private:
    friend class Gui;
    friend class GuiLayer;
    struct Hands {
        Callback<bool(const PointerEvent&)> handler;
        Callback<DragItem()> drag;
        Callback<bool(const DragItem&)> accepts;
        Callback<void(const DragItem&)> dropped;
    };
    Hands& hands() { return _hands ? *_hands : *(_hands = std::make_unique<Hands>()); }

    void place_in(Vec2 parent_size);  // by anchors
    void settle();
    void mark_upward(bool sizes);
    void check_language(uint32_t revision);
    void lie_on(GuiLayer* layer);
    std::vector<Control*> drawn_order() const;
    Vec2 to_parent(Vec2 own) const;  // through scale and position
    Vec2 from_parent(Vec2 outer) const;

    Gui* _gui = nullptr;
    GuiLayer* _layer = nullptr;
    Control* _parent_control = nullptr;
    std::vector<Control*> _controls;
    std::unique_ptr<Hands> _hands;
    std::unique_ptr<std::array<std::unique_ptr<StyleBox>, CONTROL_STATES>> _boxes;

    Sides _anchors, _offsets;
    Vec2 _growth{0}, _least{0}, _grow{0}, _pivot{0.5f};
    Vec2 _position{0}, _size{0}, _scale{1};
    Color _tint;
    float _opacity = 1;
    mutable float _min_width = 0, _min_height = 0, _min_height_for = -1;
    int _order = 0;
    uint32_t _language;  // of the translations its texts were last read from
    Text _tooltip;

    Align _align_x = Align::fill, _align_y = Align::fill;
    PointerMode _pointer_mode = PointerMode::ignore;
    PointerShape _pointer_shape = PointerShape::arrow;
    bool _shown = true, _clipping = false, _disabled = false, _focusable = false, _focused = false, _hovered = false;
    bool _wants_focus = false, _children_ordered = false;
    mutable bool _min_stale = true;
    bool _arrange_stale = true, _below_stale = true;
};
