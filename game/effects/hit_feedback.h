// Gives a blow its weight and its reward a face: a shake, a short freeze, a white flash, chips of wood, and words that
// rise into the air. All may be called with nothing there to shake, freeze or flash.
#pragma once

#include "base/color.h"
#include "base/text.h"
#include "engine/scene/node3d.h"

namespace HitFeedback {

constexpr float TRAUMA = 0.18f, HITSTOP_S = 0.06f, FLASH_S = 0.08f;
void trigger_impact(Node3D* attacker, Node3D* target = nullptr, float trauma = TRAUMA, float hitstop_s = HITSTOP_S,
                    float flash_s = FLASH_S);
void apply_hitstop(Node* figure, float seconds = HITSTOP_S);  // later ones do not lengthen it
void apply_hit_flash(Node* thing, float seconds = FLASH_S);

}  // namespace HitFeedback

namespace FloatingTextFx {

// Lives on when `host` is gone.
void spawn(const Node3D* host, const Vec3& world_point, const Text& text, const Color& color = {0.4f, 1, 0.45f}, float seconds = 0.75f,
           float height = 1.3f);

}  // namespace FloatingTextFx

namespace WoodChipFx {

constexpr float HIT_HEIGHT_M = 1.15f, FALL_HEIGHT_M = 1.45f;  // above the feet
void warmup(Node3D* host);
void spawn(Node3D* host, const Vec3& world_point, bool fall = false);
Vec3 in_front_of(const Vec3& feet, const Vec3& ahead);

}  // namespace WoodChipFx

// Splinters of rock, more of them when a boulder breaks.
namespace StoneChipFx {

void warmup(Node3D* host);
void spawn(Node3D* host, const Vec3& world_point, bool broke = false);

}  // namespace StoneChipFx
