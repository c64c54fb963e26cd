/*
 * Lays visible children out as a row, or as a column on a small screen once the width is more than
 * half a pixel short of what the row needs; measuring and arranging both ask folds, so they agree
 * for the same width.
 */
#include "game/ui_kit/fold_box.h"

#include "game/ui_kit/uit.h"

#include <algorithm>

float FoldBox::content_width() const { return UIT::small_screen() ? Container::content_width() : RowBox::content_width(); }
bool FoldBox::folds(float width) const { return UIT::small_screen() && width < RowBox::content_width() - 0.5f; }

float FoldBox::content_height(float width) const {
    if (!folds(width)) return RowBox::content_height(width);
    // Starts one gap short because the first visible child adds a gap too: heights 30 and 50 with
    // a gap of 4 give 84.
    float height = -_gap;
    for (const Control* c : controls())
        if (c->shown()) height += _gap + least_height_aligned(c, width);
    return std::max(0.0f, height);
}

void FoldBox::arrange(const Rect& room) {
    if (!folds(room.w)) return RowBox::arrange(room);
    float free = room.h - content_height(room.w), growing = 0;
    for (const Control* c : controls())
        if (c->shown()) growing += grow_of(c).y;
    float y = room.y;
    for (Control* c : controls()) {
        if (!c->shown()) continue;
        // Spare height is split by growth: 60 over growths 1 and 2 gives 20 and 40.
        const float share = growing > 0 ? std::max(0.0f, free) * grow_of(c).y / growing : 0;
        const Rect cell{room.x, y, room.w, least_height_aligned(c, room.w) + share};
        put(c, aligned(c, cell));
        y += cell.h + _gap;
    }
}
