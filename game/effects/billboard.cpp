/*
 * Shows a list of pictures in turn on one flat face. When the node is ready it drops the paths
 * that cannot be shown, puts up the first picture and lets a timer call for the next.
 */
#include "game/effects/billboard.h"

#include "base/log.h"
#include "engine/resources/packaged.h"

#include <algorithm>

const std::vector<std::string> Billboard::PICTURES{"assets/billboards/ad_kelvane.png", "assets/billboards/ad_server_news.png",
                                                   "assets/billboards/ad_open_slot.png", "assets/billboards/ad_farm_tip.png"};

// The single part has index 0, the one whose material show_next replaces.
static ModelPtr face() {
    auto model = std::make_shared<Model>();
    model->parts.push_back({.name = "Slide", .mesh = std::make_shared<MeshData>(quad_mesh(5, 2.8f))});
    return model;
}

Billboard::Billboard(std::vector<std::string> pictures, float seconds_each)
    : ModelInstance(face(), "Billboard"), _pictures(std::move(pictures)), _seconds(std::max(seconds_each, 1.0f)) {}

void Billboard::ready() {
    // Empty paths go silently, missing files with a warning.
    std::erase_if(_pictures, [](const std::string& path) {
        if (path.empty() || packaged().exists(path)) return path.empty();
        log_warning("billboard_ad: no se pudo cargar %s", path.c_str());
        return true;
    });
    // Returning before the timer starts also keeps show_next from dividing by a size of zero.
    if (_pictures.empty()) {
        set_visible(false);
        return log_warning("billboard_ad: sin slides (revisá slide_paths)");
    }
    show_next();
    every(_seconds, [this] { show_next(); });
}

void Billboard::show_next() {
    // From -1 the first call gives 0; with four pictures 3 is followed by 0.
    _at = (_at + 1) % static_cast<int>(_pictures.size());
    Material picture;
    picture.texture = _pictures[static_cast<size_t>(_at)];
    set_override(0, picture);
}
