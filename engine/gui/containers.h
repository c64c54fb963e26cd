// Containers: controls that place their children. Gaps are `pxi` sizes given by the caller.
// A hidden child takes no room. Children that grow share what the others leave: they end up equally large, or in
// the proportion of their set_grow, and never smaller than their content.
#pragma once

#include "engine/gui/control.h"

class Container : public Control {
public:
    using Control::Control;

protected:
    bool is_container() const override { return true; }
    // As large as its largest child, each in the whole room.
    float content_width() const override;
    float content_height(float width) const override;
    void arrange(const Rect& room) override;

    static float least_height_aligned(const Control* child, float cell_width);
};

// Children one after the other.
class LineBox : public Container {
public:
    void set_gap(float gap) {
        _gap = gap;
        layout_changed();
    }
    void set_content_align(Align align) {
        _content = align;
        layout_changed();
    }  // when nobody grows

protected:
    LineBox(float gap, std::string name) : Container(std::move(name)), _gap(gap) {}
    float _gap;
    Align _content = Align::start;
};

// Children side by side.
class RowBox : public LineBox {
public:
    explicit RowBox(float gap = 4, std::string name = {}) : LineBox(gap, std::move(name)) {}

protected:
    float content_width() const override;
    float content_height(float width) const override;
    void arrange(const Rect& room) override;

private:
    std::vector<float> widths(float room) const;
};

// Children below each other.
class ColumnBox : public LineBox {
public:
    explicit ColumnBox(float gap = 4, std::string name = {}) : LineBox(gap, std::move(name)) {}

protected:
    float content_height(float width) const override;
    void arrange(const Rect& room) override;
};

// Side by side, going on below where the width ends.
class FlowBox : public Container {
public:
    explicit FlowBox(Vec2 gap = {4, 4}, std::string name = {}) : Container(std::move(name)), _gap(gap) {}
    void set_gap(Vec2 gap) {
        _gap = gap;
        layout_changed();
    }
    void set_content_align(Align align) {
        _content = align;
        layout_changed();
    }

protected:
    float content_height(float width) const override;
    void arrange(const Rect& room) override;

private:
    template <class Place> float walk(float width, Place place) const;
    Vec2 _gap;
    Align _content = Align::start;
};

// Rows of `columns` cells; a column is as wide as its widest child, a row as high as its highest.
class GridBox : public Container {
public:
    explicit GridBox(int columns, Vec2 gap = {4, 4}, std::string name = {}) : Container(std::move(name)), _columns(columns), _gap(gap) {}
    void set_columns(int columns) {
        _columns = columns;
        layout_changed();
    }
    int columns() const { return _columns; }
    void set_gap(Vec2 gap) {
        _gap = gap;
        layout_changed();
    }

protected:
    float content_width() const override;
    float content_height(float width) const override;
    void arrange(const Rect& room) override;

private:
    struct Tracks {
        std::vector<float> widths, heights, grow;
    };  // grow: of the rows
    std::vector<float> column_widths(std::vector<float>& grow) const;
    Tracks tracks(float width) const;
    int _columns;
    Vec2 _gap;
};

// Children as small as they can be, in the middle.
class CenterBox : public Container {
public:
    using Container::Container;

protected:
    void arrange(const Rect& room) override;
};

// Room around its children, nothing to see.
class MarginBox : public Container {
public:
    explicit MarginBox(const Sides& margin = {}, std::string name = {}) : Container(std::move(name)) { set_margin(margin); }
    void set_margin(const Sides& margin) { set_box(StyleBox::none(margin)); }
};

// A style box with its children inside its margins. Takes the pointer, so nothing behind it is pressed.
class Panel : public Container {
public:
    explicit Panel(std::string name = {}) : Container(std::move(name)) { set_pointer_mode(PointerMode::take); }
    Panel(const StyleBox& box, std::string name = {}) : Panel(std::move(name)) { set_box(box); }

protected:
    const StyleBox& default_box(ControlState state) const override;
};

// A view onto something larger. Scrolls down at first; across when asked. The wheel, the bar and a finger move it.
//
//   auto* scroll = panel->add<ScrollBox>();
//   auto* cards = scroll->add<GridBox>(4);
//   scroll->bring_into_view(card);
class ScrollBox : public Container {
public:
    explicit ScrollBox(std::string name = {});
    void set_directions(bool x, bool y);
    void set_bar(const ScrollBarLook& look);
    const ScrollBarLook& bar() const { return _look; }
    Vec2 offset() const;           // how far the content is moved; reading it lays out first
    void set_offset(Vec2 offset);  // kept within what there is to see
    Vec2 most_offset() const;
    void bring_into_view(const Control* child, float margin = 0);
    void set_follow_end(bool on) { _follow_end = on; }  // stays at the end while it stands there, as a log does

    Signal<Vec2> scrolled;

    // --- for the hand that drags the content ---
    bool can_scroll(Vec2 by) const;  // there is something to see in that direction
    void scroll_by(Vec2 by) { set_offset(_offset + by); }
    void fling(Vec2 units_a_second);  // goes on and slows down

protected:
    float content_width() const override;
    float content_height(float width) const override;
    void arrange(const Rect& room) override;
    void draw_over(Painter& painter) override;
    bool on_pointer(const PointerEvent& event) override;
    bool on_key(const InputEvent& event) override;
    void frame(float delta_s) override;

private:
    struct Bar {
        Rect track, grabber;
        bool needed = false;
    };
    Bar bar_of(int axis) const;
    void place_content();
    bool drag_bar(const PointerEvent& event);

    ScrollBarLook _look;
    Rect _view;  // where the content shows
    Vec2 _offset{0}, _content{0}, _speed{0};
    float _grabbed_at = 0;                     // where on the grabber
    int _dragged_bar = -1, _hovered_bar = -1;  // 0 across, 1 down
    bool _across = false, _down = true, _follow_end = false;
};
