// The name over a person's head, and the green dot beside it of who is talking.
#pragma once

#include "engine/render/signs.h"

namespace VoiceTalkTag {

constexpr float SEEN_M = 18;  // farther away a crowd would be all names
constexpr Color TALK_COLOR{0.45f, 0.95f, 0.58f}, IDLE_COLOR{0.85f, 0.95f, 1.0f};

// Made when first asked for, and moved back to their places each time.
Label3D* ensure_tag(Node3D* person);
Sprite3D* ensure_dot(Node3D* person);  // nullptr: there is no picture of it
// A name is shown as plain text on one line. Who falls silent keeps the tag; hide it where only talkers have one.
// `raised_m`: higher than over a head, for who sits in a vehicle.
void apply(Node3D* person, std::string_view username, bool talking, float raised_m = 0);

}  // namespace VoiceTalkTag
