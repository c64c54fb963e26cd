// A small screen without a window: tree, input, controls and a picture of them.
#pragma once

#include "engine/canvas/raster.h"
#include "engine/gui/choices.h"
#include "engine/gui/containers.h"
#include "engine/gui/gui.h"
#include "engine/gui/gui_script.h"
#include "engine/gui/painter.h"
#include "engine/gui/rich_text.h"
#include "engine/gui/shapes.h"
#include "engine/gui/text_controls.h"
#include "engine/gui/text_field.h"
#include "engine/scene/scene_tree.h"

// Made from top to bottom: the raster comes before the gui that is given it, and the hand last, as
// it works on that gui.
struct Screen {
    CanvasRaster raster;
    SceneTree tree;
    Input& input = *tree.add_service<Input>();
    Gui& gui = *tree.add_service<Gui>(raster);
    GuiScript hand{gui};

    explicit Screen(Vec2 size = {800, 600}, float scale = 1) {
        // The size arrives as an event, the way a real window would report it.
        input.push({.kind = RawEvent::Kind::window_size, .position = size, .scale = scale});
    }
    template <class T, class... Args> T* add(Args&&... args) { return tree.root().add<T>(std::forward<Args>(args)...); }
    void frame(float seconds = 1 / 60.0f) { tree.run_frame(seconds); }
    Image picture(const Color& ground = Color::hex(0x2c4a3a)) {
        // The gui reckons in its own units and the picture in pixels: 800 by 600 at scale 2 makes
        // 1600 by 1200.
        const Vec2 size = gui.size() * gui.scale();
        return raster.draw(gui.draw(), int(size.x), int(size.y), ground);
    }
};
