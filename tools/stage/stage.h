// Stage: where developers look at things as players see them: grass, the game's own light of any hour, and people.
#pragma once

#include "engine/render/camera3d.h"
#include "records/player.h"

class PlayerVisual;
class SceneTree;
class Sun;
class WorldEnvironment;

struct Stage {
    enum class Ground : uint8_t { none, meadow, town };  // town: the game's land, which takes a while to come
    explicit Stage(SceneTree& tree, Ground ground = Ground::meadow);

    World3D* world;
    WorldEnvironment* environment;
    Sun* sun;
    Camera3D* camera;

    // "noon", "afternoon", "dusk", "night", "rain", "festival"; others are noon.
    void light(std::string_view name);
    bool night() const;
    PlayerVisual* person(Gender gender, const Vec3& place, float yaw = 0);  // dressed for work, standing still
    void look(const Vec3& eye, const Vec3& at);
};
