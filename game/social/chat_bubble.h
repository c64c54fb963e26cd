// What somebody has just said, over his head for a few seconds. The newest words take the place of the former.
#pragma once

#include "engine/scene/node3d.h"

#include <string_view>

void show_chat_bubble(Node3D& person, std::string_view words);
