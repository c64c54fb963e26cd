// What somebody has just said, over his head for a few seconds. The newest words take the place of the former, and those
// of neighbours who stand close together lie above each other.
#pragma once

#include "engine/scene/node3d.h"

#include <string_view>

class SceneTree;

inline constexpr size_t LONGEST_BUBBLE = 48;  // signs; the rest is read in the chat
void show_chat_bubble(Node3D& person, std::string_view words);
void keep_chat_bubbles_apart(SceneTree& tree, float delta_s);  // every frame
