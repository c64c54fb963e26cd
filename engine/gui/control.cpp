/*
 * Keeps the rectangles, least sizes and looks of a tree of controls, and puts layout work off
 * until it is due. A change that matters to the layout marks the controls above as stale and tells
 * Gui. settle() then works downwards: arrange() hands out rectangles through put(), which marks
 * each resized child so that the pass goes on into it. Least sizes come from the content upwards
 * and stay cached until layout_changed(). Changes of mere looks only mark the layer's picture.
 */
#include "engine/gui/control.h"

#include "engine/gui/default_look.h"
#include "engine/gui/gui.h"
#include "engine/scene/scene_tree.h"

#include <algorithm>

// Starts at the present revision, so entering() calls language_changed() only if the translations
// changed between building and entering.
Control::Control(std::string name) : Node(std::move(name)), _language(translations().revision()) {}
Control::~Control() = default;

// --- family ---

void Control::entering() {
    Node::entering();
    if (_parent_control) {
        _gui = _parent_control->_gui;
        _layer = _parent_control->_layer;
        leave(id("gui_roots"));
    } else {
        // Only a control without a parent control finds Gui by itself and joins the group; the
        // others take Gui and layer from their parent, which therefore has to have them already.
        _gui = tree()->service<Gui>();
        join(id("gui_roots"));
        if (_gui) _gui->_roots_stale = true;
    }
    if (!_gui) return;
    check_language(translations().revision());
    _arrange_stale = _below_stale = true;
    mark_upward(false);  // somebody may have asked for a size while half of the family was inside
    if (_wants_focus)
        defer([this] {
            // Asked again because unfocus() may have withdrawn the wish before the deferred call
            // runs.
            if (_wants_focus) focus();
        });
}

void Control::left() {
    if (_gui) {
        // Gui has to hear of it before the pointer to it is cleared below.
        _gui->control_left(this);
        if (!_parent_control) _gui->_roots_stale = true;
    }
    _gui = nullptr;
    _layer = nullptr;
    _hovered = _focused = false;
    Node::left();
}

void Control::child_changed(Node* child, bool added) {
    auto* control = dynamic_cast<Control*>(child);
    if (!control) return;
    if (!added) {
        std::erase(_controls, control);
        control->_parent_control = nullptr;
    } else {
        // Mostly it is the last one; else it stands before the nearest control after it.
        Node* next = child->next_sibling();
        while (next && !dynamic_cast<Control*>(next)) next = next->next_sibling();
        // Keeps _controls in tree order although plain nodes may stand between: with children A,
        // node, C, a control added after A skips the node and goes in before C.
        auto before = next ? std::find(_controls.begin(), _controls.end(), next) : _controls.end();
        _controls.insert(before, control);
        control->_parent_control = this;
        _children_ordered |= control->_order != 0;
    }
    layout_changed();
}

std::vector<Control*> Control::drawn_order() const {
    std::vector<Control*> sorted = _controls;
    // Stable, so siblings of equal order stay in tree order. The sorting is done on a copy, as
    // _controls itself has to keep that order.
    std::stable_sort(sorted.begin(), sorted.end(), [](const Control* a, const Control* b) { return a->_order < b->_order; });
    return sorted;
}

// --- place ---

void Control::set_anchors(const Sides& fractions, const Sides& offsets) {
    if (_anchors == fractions && _offsets == offsets) return;
    _anchors = fractions;
    _offsets = offsets;
    // Anchors have no part in least sizes, so those above need arranging but no new measuring.
    mark_upward(false);
}

void Control::fill_parent(const Sides& margin) {
    _growth = {0, 0};
    // The far offsets are negative because they count from the parent's far edges: a right margin
    // of 10 in a parent 200 wide ends at 200 - 10 = 190.
    set_anchors({0, 0, 1, 1}, {margin.left, margin.top, -margin.right, -margin.bottom});
}

void Control::pin(Vec2 point, Vec2 offset, Vec2 size) {
    _growth = point;
    // Point 0.5 and width 420 give offsets -210 and 210; in a parent 1000 wide the control reaches
    // from 290 to 710.
    const Vec2 from = offset - size * point, to = from + size;
    set_anchors({point.x, point.y, point.x, point.y}, {from.x, from.y, to.x, to.y});
}

void Control::place(const Rect& rect) {
    _growth = {0, 0};
    set_anchors({}, {rect.x, rect.y, rect.x + rect.w, rect.y + rect.h});
}

void Control::move_to(Vec2 to) {
    // position() lays out first, so the step is measured from where the control really stands.
    // Moving all four offsets alike keeps the size.
    const Vec2 by = to - position();
    set_anchors(_anchors, {_offsets.left + by.x, _offsets.top + by.y, _offsets.right + by.x, _offsets.bottom + by.y});
}

void Control::place_in(Vec2 room) {
    Rect r{_anchors.left * room.x + _offsets.left, _anchors.top * room.y + _offsets.top, 0, 0};
    r.w = _anchors.right * room.x + _offsets.right - r.x;
    r.h = _anchors.bottom * room.y + _offsets.bottom - r.y;
    // The width is settled first, since the least height depends on it.
    const float width = std::max(r.w, least_width(this)), height = std::max(r.h, least_height(this, width));
    // Growth tells which point stays when the content needs more than the anchors give: 100 wide
    // but needing 140, 0.5 moves the left edge by 20 and keeps the middle, 0 keeps the left edge,
    // 1 the right.
    r.x -= (width - r.w) * _growth.x;
    r.y -= (height - r.h) * _growth.y;
    r.w = width;
    r.h = height;
    if (r == Rect{_position.x, _position.y, _size.x, _size.y}) return;
    // The parent's put() also marks the parent, so that its settle() comes down here. A topmost
    // control does this for itself.
    if (_parent_control) _parent_control->put(this, r);
    else put(this, r);
}

void Control::set_min_size(Vec2 size) {
    if (_least == size) return;
    _least = size;
    layout_changed();
}

void Control::set_grow(float x, float y) {
    if (_grow == Vec2(x, y)) return;
    _grow = {x, y};
    layout_changed();
}

void Control::set_align(Align x, Align y) {
    _align_x = x;
    _align_y = y;
    layout_changed();
}

// --- layout ---

float Control::least_width(const Control* c) {
    if (c->_min_stale) {
        c->_min_width = std::max({c->_least.x, c->is_pressed() ? least_sizes().pressed : 0, c->content_width() + c->box().inner().x()});
        // A height measured for the old content must not be found again, even at the same width.
        c->_min_height_for = -1;
        c->_min_stale = false;
    }
    return c->_min_width;
}

float Control::least_height(const Control* c, float width) {
    // Not for its result: it drops the cached height if the content has changed.
    least_width(c);
    if (c->_min_height_for != width) {
        const Sides inner = c->box().inner();
        // Margins come off before the content is asked and are added to its answer: at width 200
        // with 16 of side margins it is asked for 184. Only the last width asked for is
        // remembered.
        c->_min_height = std::max(
            {c->_least.y, c->is_pressed() ? least_sizes().pressed : 0, c->content_height(std::max(0.0f, width - inner.x())) + inner.y()});
        c->_min_height_for = width;
    }
    return c->_min_height;
}

Rect Control::aligned(const Control* c, const Rect& cell) {
    const auto along = [](Align align, float from, float room, float least, float& size) {
        // Fill takes the room even when it is below the least size; the others take their least
        // size, cut to the room. Room 100 and least 40 start at 30 for center, 60 for end.
        size = align == Align::fill ? room : std::min(room, least);
        return align == Align::center ? from + (room - size) / 2 : align == Align::end ? from + room - size : from;
    };
    Rect r;
    r.x = along(c->_align_x, cell.x, cell.w, least_width(c), r.w);
    // Needs r.w, which the line above has just set.
    r.y = along(c->_align_y, cell.y, cell.h, least_height(c, r.w), r.h);
    return r;
}

void Control::arrange(const Rect&) {
    // Hidden children keep their old rectangle; showing one calls layout_changed(), which brings
    // it back here.
    for (Control* c : _controls)
        if (c->_shown) c->place_in(_size);
}

void Control::put(Control* child, const Rect& rect) {
    const Vec2 position(rect.x, rect.y), size(rect.w, rect.h);
    if (child->_position == position && child->_size == size) return;
    child->_position = position;
    // A mere move needs no new layout below, because children lie relative to their parent.
    if (child->_size != size) {
        child->_size = size;
        child->_arrange_stale = true;
        _below_stale = true;
        // Only noted here, as a listener called in the middle of a layout could change what is
        // being laid out.
        if (_gui && child->resized.has_listeners()) _gui->_resized.push_back(child);
    }
    child->redraw();
}

void Control::settle() {
    // A hidden control keeps its marks, so the work is made up for once it is shown.
    if (!_shown || !_gui) return;
    if (_arrange_stale) {
        _arrange_stale = false;
        const Sides inner = is_container() ? box().inner() : Sides();
        arrange({inner.left, inner.top, std::max(0.0f, _size.x - inner.x()), std::max(0.0f, _size.y - inner.y())});
        ++_gui->_figures.arranged;
    }
    // Tested after arrange(), because put() may have set it just now.
    if (_below_stale) {
        _below_stale = false;
        for (Control* c : _controls) c->settle();
    }
}

// Tells those above that this control must be asked again; a free area's size does not follow its children.
void Control::mark_upward(bool sizes) {
    for (Control* c = _parent_control; c; c = c->_parent_control) {
        // Whoever bears these marks has already passed them on to those above, so the walk can end
        // early.
        if (c->_below_stale && c->_arrange_stale && (!sizes || c->_min_stale)) return;
        c->_below_stale = c->_arrange_stale = true;
        if (sizes && c->is_container()) c->_min_stale = true;
        else sizes = false;
    }
    // Reached only when the walk gets to the top; an early return means Gui was told before.
    if (_gui) _gui->_layout_stale = true;
}

void Control::layout_changed() {
    // mark_upward() begins at the parent, so the control marks itself here.
    _min_stale = _arrange_stale = true;
    mark_upward(true);
    redraw();
}

void Control::lie_on(GuiLayer* layer) {
    _layer = layer;
    for (Control* c : _controls) c->lie_on(layer);
}

void Control::redraw() {
    if (_layer) _layer->_picture_stale = true;
}

// --- where it is ---

Vec2 Control::size() const {
    if (_gui) _gui->lay_out();
    return _size;
}
Vec2 Control::position() const {
    if (_gui) _gui->lay_out();
    return _position;
}
Rect Control::rect() const {
    if (_gui) _gui->lay_out();
    return {_position.x, _position.y, _size.x, _size.y};
}
Vec2 Control::min_size() const {
    // Needs no Gui and no layout. Before the first layout _size is 0, and the height is the one at
    // the least width.
    const float width = least_width(this);
    return {width, least_height(this, std::max(width, _size.x))};
}

Vec2 Control::to_parent(Vec2 own) const {
    const Vec2 pivot = _pivot * _size;
    // With size 100, pivot 0.5 and scale 2, own 0 lands at position - 50 and own 100 at position +
    // 150.
    return _position + pivot + (own - pivot) * _scale;
}
Vec2 Control::from_parent(Vec2 outer) const {
    const Vec2 pivot = _pivot * _size;
    // A scale of 0 would divide by zero on the way back.
    const Vec2 scale(_scale.x == 0 ? 1e-6f : _scale.x, _scale.y == 0 ? 1e-6f : _scale.y);
    return (outer - _position - pivot) / scale + pivot;
}

Rect Control::screen_rect() const {
    if (_gui) _gui->lay_out();
    Vec2 from(0), to = _size;
    for (const Control* c = this; c; c = c->_parent_control) {
        from = c->to_parent(from);
        to = c->to_parent(to);
    }
    // A negative scale swaps the corners, so the smaller one is taken as the origin.
    return {std::min(from.x, to.x), std::min(from.y, to.y), std::fabs(to.x - from.x), std::fabs(to.y - from.y)};
}

Vec2 Control::screen_scale() const {
    Vec2 scale(1);
    for (const Control* c = this; c; c = c->_parent_control) scale *= c->_scale;
    return scale;
}

// --- look ---

void Control::set_shown(bool on) {
    if (_shown == on) return;
    _shown = on;
    // Siblings in a container share the room anew.
    layout_changed();
    if (!on && _gui) _gui->forget_hidden();
    if (on && _wants_focus) focus();
    shown_changed(on);
}

bool Control::shown_on_screen() const {
    for (const Control* c = this; c; c = c->_parent_control)
        if (!c->_shown) return false;
    return _gui && (!_layer || _layer->shown());
}

void Control::set_opacity(float opacity) {
    // Clamped before comparing, so setting 1.5 on a fully opaque control changes nothing.
    opacity = clamp(opacity, 0.0f, 1.0f);
    if (_opacity == opacity) return;
    _opacity = opacity;
    redraw();
}

void Control::set_tint(const Color& tint) {
    if (_tint == tint) return;
    _tint = tint;
    redraw();
}

void Control::set_scale(Vec2 scale) {
    if (_scale == scale) return;
    _scale = scale;
    redraw();
}

void Control::set_pivot(Vec2 fraction) {
    _pivot = fraction;
    redraw();
}

void Control::set_clipping(bool on) {
    _clipping = on;
    redraw();
}

void Control::set_order(int order) {
    _order = order;
    // Siblings are sorted by their parent, topmost controls by Gui.
    if (_parent_control) _parent_control->_children_ordered = true;
    else if (_gui) _gui->_roots_stale = true;
    redraw();
}

void Control::set_box(ControlState state, const StyleBox& box) {
    if (!_boxes) _boxes = std::make_unique<std::array<std::unique_ptr<StyleBox>, CONTROL_STATES>>();
    auto& own = (*_boxes)[static_cast<size_t>(state)];
    if (own && *own == box) return;
    // Read before the box is replaced. Only the normal box's margins count in least sizes, so
    // another state's box never needs a layout.
    const Sides before = state == ControlState::normal ? this->box().inner() : Sides();
    own = std::make_unique<StyleBox>(box);
    if (state == ControlState::normal && !(before == box.inner())) layout_changed();
    else redraw();
}

const StyleBox& Control::box(ControlState state) const {
    if (_boxes) {
        const auto& own = (*_boxes)[static_cast<size_t>(state)];
        if (own) return *own;
        // Hovering and holding at once looks like holding unless told otherwise.
        if (state == ControlState::hover_pressed && (*_boxes)[static_cast<size_t>(ControlState::pressed)])
            return *(*_boxes)[static_cast<size_t>(ControlState::pressed)];
    }
    // An own normal box does not stand in for other states; default_box() decides about those.
    return default_box(state);
}

const StyleBox& Control::default_box(ControlState) const { return default_look().nothing; }
ControlState Control::state() const { return _disabled ? ControlState::disabled : ControlState::normal; }

// --- hands ---

void Control::set_drop(Callback<bool(const DragItem&)> accepts, Callback<void(const DragItem&)> dropped) {
    hands().accepts = std::move(accepts);
    hands().dropped = std::move(dropped);
}

void Control::set_disabled(bool on) {
    if (_disabled == on) return;
    _disabled = on;
    if (on && _gui) _gui->forget_hidden();
    redraw();
}

void Control::focus() {
    _wants_focus = !shown_on_screen();
    // Being shown on screen implies a Gui, so the pointer is valid here. Otherwise the wish stays
    // for entering() or set_shown().
    if (!_wants_focus) _gui->set_focus(this);
}

void Control::unfocus() {
    _wants_focus = false;
    // Only the holder gives the keyboard back, so another control's focus is left alone.
    if (_focused && _gui) _gui->set_focus(nullptr);
}

void Control::check_language(uint32_t revision) {
    if (_language == revision) return;
    // Stored first, so that a check from within language_changed() does not call it again.
    _language = revision;
    language_changed();
}
