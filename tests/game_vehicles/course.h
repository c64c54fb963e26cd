// A wide floor, a vehicle on it and somebody at its wheel.
#pragma once

#include "engine/input/input.h"
#include "engine/scene/scene_tree.h"
#include "game/player/local_player.h"
#include "game/vehicles/farm_vehicle.h"

constexpr float STEP = 1 / 60.0f;

// The tree takes over the world in the constructor and the raw pointers point into it, so they
// hold only while the tree keeps that scene.
struct Course {
    SceneTree tree;
    World3D* world = nullptr;
    LocalPlayer* player = nullptr;
    FarmVehicle* vehicle = nullptr;

    explicit Course(Id id) {
        tree.add_service<Input>();
        auto made = std::make_unique<World3D>("World");
        world = made.get();
        tree.set_scene(std::move(made));
        // Centred 1 m down and 2 m thick, so the floor's top lies at y = 0.
        box({0, -1, 0}, {4000, 2, 4000}, {}, Surface::hard);
        player = world->add<LocalPlayer>();
        vehicle = world->add<FarmVehicle>();
        vehicle->setup(id);
        vehicle->put_at({0, 0, 0}, 0);
        vehicle->mount(*player);
    }
    void box(const Vec3& center, const Vec3& size, const Vec3& degrees = Vec3(0), Surface surface = Surface::hard) {
        auto* body = world->add<StaticBody>(BodyLook{LAYER_GROUND, surface}, box_shape(size));
        body->set_transform({center, from_angles(degrees * (PI / 180)), Vec3(1)});
    }
    // Calls the vehicle directly, without running the tree. A step once begun is done whole: STEP
    // * 0.5f gives exactly one step, which is how the tests look at the vehicle step by step.
    void drive(Vec2 input, float seconds, bool handbrake = false) {
        for (float t = 0; t < seconds; t += STEP) vehicle->drive(input, STEP, handbrake);
    }
    float speed() const { return vehicle->speed_kmh() / 3.6f; }
    // Rounding may carry the value just past 1, where asin gives NaN, hence the clamp.
    float lean() const { return degrees(std::asin(clamp((vehicle->rotation() * Vec3(1, 0, 0)).y, -1.0f, 1.0f))); }
    // Positive while the nose points down.
    float dip() const { return degrees(-std::asin(clamp((vehicle->rotation() * Vec3(0, 0, 1)).y, -1.0f, 1.0f))); }
    float upright() const { return (vehicle->rotation() * Vec3(0, 1, 0)).y; }
    // Straight ahead at its top speed.
    void rush() { drive({0, -1}, 20); }
};
