/*
 * Sets up a world with an environment, a sun and a camera, then lights it, aims the camera and
 * puts dressed figures into it. For the town, world, environment and sun come from a WorldScene
 * that the tree takes over; otherwise they are added below the tree's root. The members are plain
 * pointers into that scene and own nothing, so a Stage is of use no longer than its scene lives.
 */
#include "tools/stage/stage.h"

#include "engine/render/model_instance.h"
#include "engine/scene/scene_tree.h"
#include "game/player/figure.h"
#include "game/world/sun.h"
#include "game/world/world_environment.h"
#include "game/world/world_scene.h"

#include <algorithm>

Stage::Stage(SceneTree& tree, Ground ground) {
    if (ground == Ground::town) {
        auto town = std::make_unique<WorldScene>(true);
        world = town.get();
        environment = &town->environment();
        sun = &town->sun();
        // Comes last in this branch, because town is null once it has been moved from.
        tree.set_scene(std::move(town));
    } else {
        world = tree.root().add<World3D>("World");
        environment = world->add<WorldEnvironment>();
        sun = world->add<Sun>(*environment);
    }
    camera = world->add<Camera3D>("Camera");
    if (ground == Ground::meadow) {
        Material look;
        look.color = Color::hex(0x5d9443).lightened(0.1f);
        world->add<MeshInstance>(plane_mesh(400, 400, 40, 40), look, "Grass");
    }
    camera->angle = radians(40);
    camera->make_current();
    // Needs sun, which either branch above has set by now.
    light("noon");
}

void Stage::light(std::string_view name) {
    constexpr struct {
        std::string_view name;
        int hour;
        IdName event;
    } LIGHTS[] = {{"noon", 12, ""},  {"afternoon", 17, ""}, {"dusk", 18, ""},
                  {"night", 22, ""}, {"rain", 12, "rain"},  {"festival", 22, "festival"}};
    const auto* found = std::find_if(std::begin(LIGHTS), std::end(LIGHTS), [&](const auto& light) { return light.name == name; });
    const auto& chosen = found == std::end(LIGHTS) ? LIGHTS[0] : *found;
    sun->hold_hour(-1);  // or it would fade there
    // An empty event text becomes a default Id: "dusk" holds hour 18 without an event, "rain"
    // holds hour 12 with one.
    sun->hold_hour(chosen.hour, *chosen.event.text ? Id(chosen.event) : Id{});
}

bool Stage::night() const { return sun->night(); }

PlayerVisual* Stage::person(Gender gender, const Vec3& place, float yaw) {
    auto* figure = world->add<PlayerVisual>();
    figure->apply_character_gender(gender);
    figure->apply_gear(gender == Gender::female
                           ? EquippedGear{.shirt = id("shirt_basic"), .pants = id("pants_basic"), .shoes = id("shoes_basic")}
                           : EquippedGear{.shirt = id("shirt_plaid"), .pants = id("pants_blue"), .shoes = id("shoes_work")});
    figure->set_turning(false);
    figure->set_position(place);
    figure->set_yaw(yaw);
    return figure;
}

void Stage::look(const Vec3& eye, const Vec3& at) {
    camera->set_position(eye);
    camera->look_at(at);
}
