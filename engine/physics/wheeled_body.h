// WheeledBody: a heavy body on sprung wheels, driven by forces. Each wheel is a ray from its spring's upper end down to
// the ground; the body itself is a box with round edges, high enough above the wheels to pass over kerbs.
//
//   WheeledBody body({.mass = 2200, .size = {2.2f, 1.9f, 4.6f}, .wheels = wheels}, node->transform());
//   body.engine = 12000;  body.step(*node, 1 / 60.0f);  node->set_transform(body.place());
//
// At rest it stands exactly where its wheels were measured: the springs already carry its weight then.
#pragma once

#include "engine/physics/physics_world.h"

struct WheelPlace {
    Vec3 hub;  // on level ground, from the body's origin
    float radius = 0.35f;
    bool steers = false;
};

class WheeledBody {
public:
    struct Build {
        float mass = 2200;
        Vec3 size{2.1f, 1.35f, 4.2f};  // the body's width, height and length
        std::vector<WheelPlace> wheels;
        float clearance = 0.78f;  // lower things do not touch the body
        float gravity = 9.8f * 1.35f;
        // The inner front wheel turns farther than the outer, so that both roll round one middle. Side by side those of a wide,
        // short and slow machine drag each other, and in reverse its engine cannot overcome that; fast cars slide a little anyway.
        bool one_middle = false;
    };
    struct Wheel {
        WheelPlace at;
        float carried = 0;  // how far the spring is pressed at rest
        float raised = 0;   // how far the hub is above its place at rest
        bool grounded = false;
        Vec3 point{0}, normal{0, 1, 0};
        float load = 0;  // newtons
    };

    WheeledBody(Build build, const Transform& place);
    ~WheeledBody();

    // --- what drives it; good until changed ---
    float engine = 0;                           // newtons of all wheels together, forward
    float brake = 0;                            // newton seconds that all wheels take away in a step; none from wheels that are driven
    float drag = 0;                             // m/s² against the way, while a wheel is on the ground
    float steering = 0;                         // radians of the steered wheels; positive turns right
    bool keeps_lane = true;                     // steers no harder than the tyres can hold at this speed
    float front_grip = 2.8f, rear_grip = 2.4f;  // of the load that each wheel carries
    bool locked_rear = false;                   // the handbrake: the tail swings out
    uint32_t mask = VEHICLE_MASK;
    float sinks = 0;  // so deep its wheels go into soil, metres

    void step(const Node3D& node, float delta_s);  // the node's own bodies are passed through

    const Transform& place() const { return _place; }
    void put_at(const Transform& place);                    // and it stands still
    bool fits(const Node3D& node, const Transform& place);  // it would meet nothing there but its ground
    void let_over();                                        // low things that it lies on are not met until it is past them
    Vec3 velocity{0}, spin{0};                              // m/s, radians/s

    const std::vector<Wheel>& wheels() const { return _wheels; }
    bool grounded() const;
    float wheelbase() const { return _wheelbase; }

private:
    struct Touch;
    void press_springs(const Node3D& node, float delta_s);
    void hold_tyres(float delta_s);
    std::vector<Touch> touches() const;
    void meet_things(float delta_s);
    void gather(const Node3D& node, float delta_s);
    Vec3 center() const;
    Vec3 speed_at(const Vec3& from_center) const { return velocity + glm::cross(spin, from_center); }
    Vec3 turned_by(const Vec3& twist) const;  // inverse inertia times that
    void push(const Vec3& impulse, const Vec3& from_center);
    float resistance(const Vec3& direction, const Vec3& from_center) const;

    Build _build;
    Transform _place;
    Vec3 _center, _inertia;  // of mass, from the origin; about the body's own axes
    std::vector<Wheel> _wheels;
    float _wheelbase = 2.5f, _half_track = 0.8f, _bottom = 0.78f;
    float _side_pull = 0;  // of the tyres, m/s²
    std::unique_ptr<class Surroundings> _near;
    std::vector<const struct BodyRow*> _passes;
};
