// WalkingBody: an upright capsule that walks, for people and animals. The caller gives it a velocity, gravity
// included; slide() moves it along whatever stands in the way and tells what it met.
//
//   void step(float delta_s) override {
//       velocity.y = on_floor() ? 0 : velocity.y - 26 * delta_s;
//       if (on_floor() && wish != Vec3(0)) step_up(wish, 0.55f);
//       slide(delta_s);
//   }
//
// Its origin is at the feet. The place may be set between two slides; overlaps up to about half its width
// resolve themselves. It never turns: its figure does. Hang the figure under a BetweenSteps node.
#pragma once

#include "engine/physics/static_body.h"

class WalkingBody : public Node3D {
public:
    static constexpr float WALL_BELOW = 0.55f;  // a contact whose normal has less y than this is a wall

    WalkingBody(float radius, float height, std::string name = {});
    ~WalkingBody() override;

    // --- settings, good from the next slide or question on ---
    uint32_t mask = PLAYER_MASK;          // what it collides with; 0: nothing
    float steepest = radians(58);         // the steepest floor
    float snap = 0.55f;                   // stays on a floor that falls away by up to this
    bool knows_floor = true;              // off while swimming: every contact is a wall
    float margin = 0.004f;                // kept free around the body, below its feet too
    void set_look(const BodyLook& look);  // how others find it; layer 0: not at all
    const BodyLook& look() const { return _look; }
    float radius() const { return _radius; }
    float height() const { return _height; }

    // --- motion ---
    Vec3 velocity{0};  // after a slide: what is left of it. On a floor its y is 0
    void slide(float delta_s = STEP_S_DEFAULT);

    // All of these tell of the last slide.
    bool on_floor() const { return _on_floor; }
    const BodyHit& floor() const { return _floor; }
    const std::vector<BodyHit>& contacts() const { return _contacts; }
    bool met_wall() const;

    // What it would meet first, starting `offset` away from its place. An overlap at the start counts, with share 0.
    BodyHit would_meet(const Vec3& offset, const Vec3& way) const;
    // Lifts the body onto something low ahead that one can stand on, and ends its fall. The next slide carries it
    // forward. With `only_on` only surfaces of that kind count. Says whether it stepped.
    bool step_up(const Vec3& direction, float highest, float reach = 0.2f);
    bool step_up(const Vec3& direction, float highest, Surface only_on, float reach = 0.2f);

protected:
    void entering() override;
    void left() override;
    void moved() override;

private:
    static constexpr float STEP_S_DEFAULT = 1.0f / 60;
    struct Slide;
    ShapePtr feet_capsule() const;
    bool try_step(const Vec3& direction, float highest, float reach, const Surface* only_on);

    float _radius, _height;
    BodyLook _look;
    BodyRow* _row = nullptr;
    bool _on_floor = false, _floor_edge = false;
    BodyHit _floor;
    std::vector<BodyHit> _contacts;
};

// A place for looks below something that moves in the fixed steps: drawn between its last two places, so that
// it glides at any frame rate. A leap of more than 2 m in one step is shown at once.
class BetweenSteps : public Node3D {
public:
    // turns: what carries it turns, too
    explicit BetweenSteps(std::string name = {}, bool turns = false);
    void jump();             // show the next place at once, after a teleport
    void set_held(bool on);  // somebody else places it, until told otherwise

private:
    void enter() override { jump(); }
    void step(float) override;
    void frame(float) override;

    Vec3 _before{0}, _now{0};
    Quat _turn_before{1, 0, 0, 0}, _turn_now{1, 0, 0, 0};
    bool _turns, _fresh = true, _held = false;
};
