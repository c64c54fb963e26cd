/*
 * Measures children and places them in rows, columns, flowing lines or a grid. Each container
 * answers for its least width and then for its least height at a given width, and arrange()
 * repeats the same reckoning with the real room. Rows, columns and grids hand spare room to
 * growing children through share_out(). Hidden children take neither room nor gap, so the counters
 * that index cells advance only on shown ones.
 */
#include "engine/gui/containers.h"

#include "engine/gui/default_look.h"
#include "engine/gui/room.h"

#include <algorithm>
#include <numeric>

namespace {

// Room for each of several things in a row. What grows shares what the others leave, by `grow`, and none gets
// less than its `least`.
void share_out(std::vector<float>& sizes, const std::vector<float>& grow, float room) {
    // `sizes` comes in with the least sizes and goes out with the final ones. With sizes 100, 20,
    // 20, grow 1, 1, 0 and room 200, the last leaves 180, a share of 90. The first needs 100 and
    // keeps it, so the second gets 80.
    std::vector<bool> growing(sizes.size());
    float shares = 0;
    for (size_t i = 0; i < sizes.size(); ++i) {
        growing[i] = grow[i] > 0;
        if (growing[i]) shares += grow[i];
        else room -= sizes[i];
    }
    for (bool again = true; again && shares > 0;) {
        again = false;
        for (size_t i = 0; i < sizes.size(); ++i) {
            if (!growing[i] || sizes[i] <= room * grow[i] / shares) continue;
            growing[i] = false;  // needs more than its share: keeps its least size
            room -= sizes[i];
            shares -= grow[i];
            again = true;
            // Starts over, because the share of the others has shrunk and one that fitted before
            // may not now. Each round drops one, so it ends. If room runs out, all keep their
            // least size and stick out together.
            break;
        }
    }
    for (size_t i = 0; i < sizes.size(); ++i)
        if (growing[i]) sizes[i] = room * grow[i] / shares;
}

}  // namespace

// --- one room for all ---

float Container::content_width() const {
    float width = 0;
    // All children lie in the same room, so the largest counts and nothing is added up.
    for (const Control* c : controls())
        if (c->shown()) width = std::max(width, least_width(c));
    return width;
}
float Container::content_height(float width) const {
    float height = 0;
    for (const Control* c : controls())
        if (c->shown()) height = std::max(height, least_height_aligned(c, width));
    return height;
}
void Container::arrange(const Rect& room) {
    for (Control* c : controls())
        if (c->shown()) put(c, aligned(c, room));
}

// Height is asked for at the width the child really gets: one that is aligned and not stretched
// may be narrower than its cell, and its text then breaks into more lines.
float Container::least_height_aligned(const Control* c, float cell_width) { return least_height(c, aligned(c, {0, 0, cell_width, 0}).w); }

const StyleBox& Panel::default_box(ControlState) const { return default_look().panel; }

void CenterBox::arrange(const Rect& room) {
    for (Control* c : controls()) {
        if (!c->shown()) continue;
        // The width is held to the room but the height is not: a child 140 high in a room of 100
        // stands out by 20 above and below.
        const float width = std::min(room.w, least_width(c)), height = least_height(c, width);
        put(c, {room.x + (room.w - width) / 2, room.y + (room.h - height) / 2, width, height});
    }
}

// --- side by side ---

float RowBox::content_width() const {
    float width = 0;
    int count = 0;
    for (const Control* c : controls())
        if (c->shown()) width += least_width(c), ++count;
    return width + _gap * std::max(0, count - 1);
}

// One entry for each shown child. Used for both measuring and placing, so the height is reckoned
// with the widths the children will get.
std::vector<float> RowBox::widths(float room) const {
    std::vector<float> sizes, grow;
    for (const Control* c : controls()) {
        if (!c->shown()) continue;
        sizes.push_back(least_width(c));
        grow.push_back(grow_of(c).x);
    }
    share_out(sizes, grow, room - _gap * std::max(0, static_cast<int>(sizes.size()) - 1));
    return sizes;
}

float RowBox::content_height(float width) const {
    const std::vector<float> cells = widths(width);
    float height = 0;
    size_t i = 0;
    for (const Control* c : controls())
        if (c->shown()) height = std::max(height, least_height_aligned(c, cells[i++]));
    return height;
}

void RowBox::arrange(const Rect& room) {
    const std::vector<float> cells = widths(room.w);
    const float used = std::accumulate(cells.begin(), cells.end(), 0.0f) + _gap * std::max(0, static_cast<int>(cells.size()) - 1);
    // Has an effect only while room is left over; a growing child normally uses it up.
    float x = room.x + start_in(_content, room.w, used);
    size_t i = 0;
    for (Control* c : controls()) {
        if (!c->shown()) continue;
        put(c, aligned(c, {x, room.y, cells[i], room.h}));
        x += cells[i++] + _gap;
    }
}

// --- below each other ---

float ColumnBox::content_height(float width) const {
    float height = 0;
    int count = 0;
    for (const Control* c : controls())
        if (c->shown()) height += least_height_aligned(c, width), ++count;
    return height + _gap * std::max(0, count - 1);
}

void ColumnBox::arrange(const Rect& room) {
    std::vector<float> cells, grow;
    for (const Control* c : controls()) {
        if (!c->shown()) continue;
        cells.push_back(least_height_aligned(c, room.w));
        grow.push_back(grow_of(c).y);
    }
    const float gaps = _gap * std::max(0, static_cast<int>(cells.size()) - 1);
    share_out(cells, grow, room.h - gaps);
    // The sum starts from the gaps, so it covers cells and gaps together.
    float y = room.y + start_in(_content, room.h, std::accumulate(cells.begin(), cells.end(), gaps));
    size_t i = 0;
    for (Control* c : controls()) {
        if (!c->shown()) continue;
        put(c, aligned(c, {room.x, y, room.w, cells[i]}));
        y += cells[i++] + _gap;
    }
}

// --- going on below ---

// Calls place(child, rect) for each, line by line from 0, 0, and returns the height.
template <class Place> float FlowBox::walk(float width, Place place) const {
    const auto& all = controls();
    float y = 0;
    for (size_t i = 0; i < all.size();) {
        size_t end = i;
        float used = 0, height = 0;
        for (; end < all.size(); ++end) {
            if (!all[end]->shown()) continue;
            const float wide = std::min(width, least_width(all[end])), wanted = used > 0 ? used + _gap.x + wide : wide;
            // The first child of a line is taken whatever its width, so the walk moves on. The
            // 0.01 forgives rounding.
            if (used > 0 && wanted > width + 0.01f) break;
            used = wanted;
            height = std::max(height, least_height(all[end], wide));
        }
        float x = start_in(_content, width, used);
        for (; i < end; ++i) {
            if (!all[i]->shown()) continue;
            const float wide = std::min(width, least_width(all[i]));
            place(all[i], Rect{x, y, wide, height});
            x += wide + _gap.x;
        }
        if (used > 0) y += height + _gap.y;
    }
    // Takes off the gap after the last line; without any line this would be negative.
    return std::max(0.0f, y - _gap.y);
}

float FlowBox::content_height(float width) const {
    // The same walk with nothing placed, so measuring and arranging break lines alike.
    return walk(width, [](const Control*, const Rect&) {});
}
void FlowBox::arrange(const Rect& room) {
    walk(room.w, [&](Control* c, Rect cell) {
        cell.x += room.x;
        cell.y += room.y;
        put(c, aligned(c, cell));
    });
}

// --- grid ---

std::vector<float> GridBox::column_widths(std::vector<float>& grow) const {
    const int columns = std::max(1, _columns);
    std::vector<float> widths(columns, 0.0f);
    grow.assign(columns, 0.0f);
    int i = 0;
    for (const Control* c : controls()) {
        if (!c->shown()) continue;
        const int column = i++ % columns;
        widths[column] = std::max(widths[column], least_width(c));
        grow[column] = std::max(grow[column], grow_of(c).x);
    }
    // Two children in four columns leave two. At least one stays even without children, so the `%
    // widths.size()` and `widths.size() - 1` elsewhere hold.
    widths.resize(std::min(columns, std::max(1, i)));  // columns that nobody uses take no gap
    grow.resize(widths.size());
    return widths;
}

float GridBox::content_width() const {
    std::vector<float> grow;
    const std::vector<float> widths = column_widths(grow);
    return std::accumulate(widths.begin(), widths.end(), _gap.x * (widths.size() - 1));
}

GridBox::Tracks GridBox::tracks(float width) const {
    Tracks t;
    std::vector<float> grow;
    t.widths = column_widths(grow);
    share_out(t.widths, grow, width - _gap.x * (t.widths.size() - 1));
    size_t i = 0;
    for (const Control* c : controls()) {
        if (!c->shown()) continue;
        // The first cell of a row opens its track; the others only raise its height and grow.
        if (i % t.widths.size() == 0) {
            t.heights.push_back(0);
            t.grow.push_back(0);
        }
        // Needs the final widths, so columns are shared out before any height is asked for.
        t.heights.back() = std::max(t.heights.back(), least_height_aligned(c, t.widths[i % t.widths.size()]));
        t.grow.back() = std::max(t.grow.back(), grow_of(c).y);
        ++i;
    }
    return t;
}

float GridBox::content_height(float width) const {
    const Tracks t = tracks(width);
    return std::accumulate(t.heights.begin(), t.heights.end(), _gap.y * std::max(0, static_cast<int>(t.heights.size()) - 1));
}

void GridBox::arrange(const Rect& room) {
    Tracks t = tracks(room.w);
    // tracks() gives least heights; only here, with the real height known, do the rows grow.
    share_out(t.heights, t.grow, room.h - _gap.y * std::max(0, static_cast<int>(t.heights.size()) - 1));
    float x = room.x, y = room.y;
    size_t i = 0;
    for (Control* c : controls()) {
        if (!c->shown()) continue;
        const size_t column = i % t.widths.size(), row = i / t.widths.size();
        put(c, aligned(c, {x, y, t.widths[column], t.heights[row]}));
        x += t.widths[column] + _gap.x;
        if (column + 1 == t.widths.size()) {
            x = room.x;
            y += t.heights[row] + _gap.y;
        }
        ++i;
    }
}
