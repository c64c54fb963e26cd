// Which model shows an item in its small picture, and how it lies before the camera. Pure tables, no picture yet.
#pragma once

#include "engine/scene/node3d.h"
#include "game/ui_kit/icon_catalog.h"

#include <optional>

struct ThumbModel {
    std::string path, extra_path;  // in the packaged data; the second is drawn with the first
    std::string texture;           // in place of its own: the same shirt in another cloth
    std::optional<Color> dyed;     // all of it, in place of its own colours
    bool gloves = false;           // which no file shows
    Vec3 scale{1};                 // only proportions count: each model fills its picture
    Vec3 turn_deg{0};
    Vec3 eye{0.4f, 0.4f, 0.95f};  // where the camera stands, seen from the model
    float angle_deg = 26;         // of the camera
    Id vehicle;                   // whose wheels belong to it
    int variant = 0;              // of factory colours; 0: as the model is
    std::string paint;            // the workshop's, over them

    bool exists() const;  // its file is there
    // Its picture made beforehand, beside the model; "" where there is none.
    std::string companion() const;
    std::string key() const;  // the same for what looks the same

    // Files asked for by loaded() come in the background.
    bool loaded() const;
    std::unique_ptr<Node3D> stage() const;  // nullptr: the model cannot be read
};

namespace Thumbnails {

// None: the item has no model of its own.
std::optional<ThumbModel> model_of(ThumbKind kind, Id item);
std::optional<ThumbModel> model_of(const ShopEntryIcon& entry);
ThumbModel model_at(std::string path);  // something that is no item, seen as buildings are: a style of fence

}  // namespace Thumbnails
