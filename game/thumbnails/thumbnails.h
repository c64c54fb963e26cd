// Thumbnails: every item as a small picture, the same in every window: its model's picture, a paint's own texture or
// colour, a flat icon, or two letters, whichever there is first. What a control shows takes no pointer.
//
//   card->add_child(Thumbnails::make(ThumbKind::building, item, {112, 76}));
//
// A model is drawn when its picture is first seen on the screen, a few a frame, and once for the whole run. A picture
// file beside the model is shown instead.
#pragma once

#include "game/thumbnails/thumb_model.h"

class SceneTree;

namespace Thumbnails {

// Once for each tree: what draws the pictures, and icons of tools, implements and buildings in all windows.
void start(SceneTree& tree);

// Sizes in units of the interface. Never nullptr.
std::unique_ptr<Control> make(ThumbKind kind, Id item, Vec2 size);
std::unique_ptr<Control> make(const ThumbModel& model, Vec2 size);
// `model_last`: for shops whose goods have icons of their own.
std::unique_ptr<Control> make(const ShopEntryIcon& entry, Vec2 size, bool model_last = false);

// For pages: "data:image/png;base64,..." of 96 pixels. "" until it is drawn; `asks` keeps what draws it.
std::string png_address(Node& asks, ThumbKind kind, Id item);

}  // namespace Thumbnails
