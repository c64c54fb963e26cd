/*
 * Shows a part of its content and moves that part by wheel, keys, bars or a fling. arrange() finds
 * the sizes of view and content and which bars take room; after that, scrolling only changes the
 * offset. The ways of scrolling shown here end in set_offset(), which holds the offset within its
 * limits, places the children anew and reports the change. The bars have no state of their own
 * beyond which one is hovered or dragged: bar_of() works them out from view, content and offset
 * whenever they are drawn or touched.
 */
#include "engine/gui/containers.h"
#include "engine/gui/painter.h"

#include <algorithm>

namespace {
constexpr float WHEEL_STEP = 48, SHORTEST_GRABBER = 18, STOPPED = 20;
constexpr float SLOWS = 2.2f;  // a flung list: it goes on by the way of half a second at its first speed
}

ScrollBox::ScrollBox(std::string name) : Container(std::move(name)) {
    set_clipping(true);
    set_pointer_mode(PointerMode::pass);
}

void ScrollBox::set_directions(bool x, bool y) {
    _across = x;
    _down = y;
    layout_changed();
}

void ScrollBox::set_bar(const ScrollBarLook& look) {
    _look = look;
    layout_changed();
}

// In a direction that scrolls nothing is demanded, since the content may be larger than the view.
// The other direction asks for the bar's room from the start, whether or not the bar will be
// needed.
float ScrollBox::content_width() const { return _across ? 0 : Container::content_width() + (_down ? _look.thickness + _look.gap : 0); }
float ScrollBox::content_height(float width) const {
    return _down ? 0 : Container::content_height(width) + (_across ? _look.thickness + _look.gap : 0);
}

void ScrollBox::arrange(const Rect& room) {
    const float bar = _look.thickness + _look.gap;
    // Asked before view and content are measured anew: afterwards, content that has grown would
    // make a view at its end look as if it had been scrolled up.
    const bool at_end = _offset.y >= _content.y - _view.h - 1;
    _view = room;
    // For a box that goes only down, 200 wide with 12 for the bar: content too high at 200 narrows
    // the view to 188, and the second round measures its height at that width, where wrapped text
    // may be higher.
    for (int round = 0; round < 2; ++round) {
        _content.x = _across ? std::max(_view.w, Container::content_width()) : _view.w;
        _content.y = std::max(_view.h, _down ? Container::content_height(_content.x) : 0.0f);
        // A bar takes room from the other direction, which may need one in turn.
        if (_down && _content.y > _view.h + 0.5f) _view.w = room.w - bar;
        if (_across && _content.x > _view.w + 0.5f) _view.h = room.h - bar;
    }
    _content.x = _across ? std::max(_view.w, Container::content_width()) : _view.w;
    _content.y = std::max(_view.h, _down ? Container::content_height(_content.x) : 0.0f);
    // Set too far on purpose; the next line brings it back to the last place that can be shown.
    if (_follow_end && at_end) _offset.y = _content.y;
    _offset = glm::clamp(_offset, Vec2(0), glm::max(Vec2(0), _content - Vec2(_view.w, _view.h)));
    place_content();
}

void ScrollBox::place_content() {
    // Each shown child gets the same room, the whole content, moved back by the offset.
    for (Control* c : controls())
        if (c->shown()) put(c, {_view.x - _offset.x, _view.y - _offset.y, _content.x, _content.y});
}

Vec2 ScrollBox::offset() const {
    size();
    return _offset;
}

Vec2 ScrollBox::most_offset() const {
    size();
    return glm::max(Vec2(0), _content - Vec2(_view.w, _view.h));
}

void ScrollBox::set_offset(Vec2 wanted) {
    const Vec2 to = glm::clamp(wanted, Vec2(0), most_offset());
    // What changes nothing ends here, so scrolled() is told of real moves only.
    if (to == _offset) return;
    _offset = to;
    place_content();
    redraw();
    scrolled(_offset);
}

void ScrollBox::bring_into_view(const Control* child, float margin) {
    if (!child || !child->is_below(this)) return;
    const Rect shown = screen_rect(), wanted = child->screen_rect();
    const Vec2 scale = screen_scale();
    const auto way = [&](float from, float size, float view_from, float view_size) {
        // The smallest move that helps: with a view from 0 to 100 and a margin of 5, a child from
        // 90 to 120 gives before 85 and after 25, so it moves by 25. For a child larger than the
        // view the smaller value is before, and its beginning is shown rather than its end.
        const float before = from - margin - view_from, after = from + size + margin - (view_from + view_size);
        return before < 0 ? before : after > 0 ? std::min(after, before) : 0;
    };
    // The ways were measured on the screen; dividing by the scale turns them into the box's own
    // units.
    set_offset(_offset +
               Vec2(way(wanted.x, wanted.w, shown.x, _view.w * scale.x), way(wanted.y, wanted.h, shown.y, _view.h * scale.y)) / scale);
}

bool ScrollBox::can_scroll(Vec2 by) const {
    const Vec2 most = most_offset();
    return (by.x < 0 && _offset.x > 0) || (by.x > 0 && _offset.x < most.x) || (by.y < 0 && _offset.y > 0) ||
        (by.y > 0 && _offset.y < most.y);
}

void ScrollBox::fling(Vec2 speed) {
    _speed = speed;
    // Too slow a speed starts nothing, and a speed of zero stops a fling that is under way.
    run_frames(glm::length(speed) > STOPPED);
}

void ScrollBox::frame(float delta_s) {
    scroll_by(_speed * delta_s);
    // An exponential slows alike at any frame rate: two frames of 10 ms give the same factor as
    // one of 20 ms. From 1000 a second it falls below STOPPED after about 1.8 seconds.
    _speed *= std::exp(-SLOWS * delta_s);
    // At the end of the content it stops at once instead of running on unseen.
    if (glm::length(_speed) < STOPPED || !can_scroll(_speed)) run_frames(false);
}

// --- bars ---

ScrollBox::Bar ScrollBox::bar_of(int axis) const {
    Bar bar;
    const float view = axis ? _view.h : _view.w, content = axis ? _content.y : _content.x;
    bar.needed = content > view + 0.5f && (axis ? _down : _across);
    // Past this line content is larger than view, so the divisions below never meet a zero.
    if (!bar.needed) return bar;
    const Vec2 size = own_size();
    const Sides rim = _look.track.inner();
    bar.track = axis ? Rect{size.x - _look.thickness, _view.y, _look.thickness, _view.h}
                     : Rect{_view.x, size.y - _look.thickness, _view.w, _look.thickness};
    const Rect room{bar.track.x + rim.left, bar.track.y + rim.top, bar.track.w - rim.x(), bar.track.h - rim.y()};
    // The grabber has the share of the track that the view has of the content, but stays large
    // enough to hold. With a view of 200, content of 800 and a length of 200 it is 50 long; at
    // offset 300 of 600 it stands at 75.
    const float length = axis ? room.h : room.w, grabber = std::min(length, std::max(SHORTEST_GRABBER, length * view / content));
    const float at = (length - grabber) * (axis ? _offset.y : _offset.x) / (content - view);
    bar.grabber = axis ? Rect{room.x, room.y + at, room.w, grabber} : Rect{room.x + at, room.y, grabber, room.h};
    return bar;
}

void ScrollBox::draw_over(Painter& painter) {
    for (int axis = 0; axis < 2; ++axis) {
        const Bar bar = bar_of(axis);
        if (!bar.needed) continue;
        painter.box(_look.track, bar.track, _look.opacity);
        painter.box(_hovered_bar == axis || _dragged_bar == axis ? _look.grabber_hover : _look.grabber, bar.grabber, _look.opacity);
    }
}

bool ScrollBox::drag_bar(const PointerEvent& event) {
    // Used as a yes or no, the axis must be 0 or 1 here; callers make sure that a bar is held.
    const float at = _dragged_bar ? event.at.y : event.at.x;
    const Bar bar = bar_of(_dragged_bar);
    const float length = _dragged_bar ? bar.track.h - bar.grabber.h : bar.track.w - bar.grabber.w;
    const float from = _dragged_bar ? bar.track.y : bar.track.x;
    if (length <= 0) return true;
    // The share of the way the grabber has gone, with the spot where it was seized kept under the
    // pointer. Beyond the ends it leaves 0 to 1, and set_offset() holds it back.
    const float part = (at - _grabbed_at - from) / length;
    set_offset(_dragged_bar ? Vec2(_offset.x, part * most_offset().y) : Vec2(part * most_offset().x, _offset.y));
    return true;
}

bool ScrollBox::on_pointer(const PointerEvent& event) {
    switch (event.kind) {
    case PointerEvent::Kind::wheel: {
        // A wheel turned down moves a view that only goes across, too: by some of what stands there side by side.
        const bool across = _across && !_down && event.steps.x == 0;
        // At least WHEEL_STEP, or a quarter of the box: 200 a step when it is 800 wide.
        const Vec2 by = across ? Vec2(event.steps.y * std::max(WHEEL_STEP, own_size().x / 4), 0) : event.steps * WHEEL_STEP;
        // At the end of the way the wheel is not taken, so that something else may use it.
        if (!can_scroll(by)) return false;
        scroll_by(by);
        return true;
    }
    case PointerEvent::Kind::press:
        // Any press stops a fling, also one that is not on a bar.
        fling({0, 0});
        for (int axis = 0; axis < 2; ++axis) {
            const Bar bar = bar_of(axis);
            if (!bar.needed || !bar.track.contains(event.at)) continue;
            _dragged_bar = axis;
            const Rect& g = bar.grabber;
            // Beside the grabber: it jumps under the pointer.
            _grabbed_at = g.contains(event.at) ? (axis ? event.at.y - g.y : event.at.x - g.x) : (axis ? g.h : g.w) / 2;
            return drag_bar(event);
        }
        return false;
    case PointerEvent::Kind::move: {
        if (_dragged_bar >= 0) return drag_bar(event);
        int over = -1;
        for (int axis = 0; axis < 2; ++axis)
            if (bar_of(axis).track.contains(event.at)) over = axis;
        // Drawn again only when the pointer enters or leaves a bar, not at each move.
        if (over != _hovered_bar) redraw();
        _hovered_bar = over;
        return false;
    }
    default:
        if (_dragged_bar < 0) return false;
        _dragged_bar = -1;
        redraw();
        return true;
    }
}

bool ScrollBox::on_key(const InputEvent& event) {
    if (event.kind != RawEvent::Kind::key || !event.pressed) return false;
    Vec2 by(0);
    switch (event.place) {
    // A tenth of the view stays in sight, so that the reader finds the line again.
    case Key::page_up: by.y = -_view.h * 0.9f; break;
    case Key::page_down: by.y = _view.h * 0.9f; break;
    // Further than the offset can be, for home and for end; the limits in set_offset() make it
    // exact.
    case Key::home: by.y = -_content.y; break;
    case Key::end: by.y = _content.y; break;
    default: return false;
    }
    if (!can_scroll(by)) return false;
    scroll_by(by);
    return true;
}
