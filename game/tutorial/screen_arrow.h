// ScreenArrow: shows on the screen where a place in the world lies: above it while it can be seen, else on a circle around
// the middle. It points the way to go, and down once one is there. On a layer of its own, which alone is drawn anew while it
// moves.
#pragma once

#include "engine/gui/gui_layer.h"

#include <optional>

class Arrowhead;

class ScreenArrow : public GuiLayer {
public:
    explicit ScreenArrow(int layer);
    // In every frame; none: hidden. Once one is there, it stands above the words over the place: so many metres higher.
    // It keeps clear of panels and buttons, on an upright phone below the guide's card.
    void point_at(const std::optional<Vec3>& place, float words_m, const Rect& card);

private:
    Arrowhead* _head;
};
