// PlayerVisual: the figure of a person: it moves, works, sits, dresses and holds a tool. One for the player, the
// others, drivers, the character creator and the shops. It knows no rule: its owner tells it what the person does.
//
//   auto* figure = body->add<BetweenSteps>()->add<PlayerVisual>();   // where a body carries it
//   figure->apply_character_gender(Gender::female);
//   figure->apply_gear(profile.equipped_gear);
//   figure->apply_tool(profile.equipped_gear.tool);
//   figure->apply_appearance(profile.appearance);
//   figure->set_locomotion({.moving = true, .face_dir = way, .move_speed = 2.8f});   // every step or frame
//
// It gets its body when it enters the world. A new figure stands like a statue; the first set_locomotion brings it
// to life. Its front is +z, and it turns toward face_dir by itself; on a stage that turns it: set_turning(false).
// Ids may come from other players: what the catalogs do not know is not shown.
#pragma once

#include "engine/footing/foot_ik.h"
#include "records/looks.h"

#include <string_view>

class FigureBody;
class FigureMotion;
class HeldTool;
class ModelInstance;

// What the person does now. Speeds in m/s; directions are the world's.
struct Locomotion {
    bool moving = false;     // wants to, over the ground or forward in the water. Not while it only comes to a
                             // stop: the legs then close in time instead of walking on the spot
    bool sprinting = false;  // wants to
    Vec3 face_dir{0};        // (almost) zero: as before
    bool airborne = false;
    float move_speed = -1;  // below 0: as before
    bool swimming = false;
    float dive_pitch = 0;   // 1: nose down, -1: up
    float strafe_lean = 0;  // 1: leans to its right
    bool falling = false;   // not from a jump, and long enough to be seen
    bool climbing = false;  // a ladder
};

// Who carries a figure says when it is not on its own feet. Looked for above the figure.
class CarriesFigure {
public:
    virtual ~CarriesFigure() = default;
    virtual bool is_driving() const { return false; }  // the seat turns the figure then
    virtual bool is_climbing() const { return false; }
};

class PlayerVisual : public Node3D, public HasFeet {
public:
    explicit PlayerVisual(std::string name = "Visual");
    ~PlayerVisual() override;

    // --- looks: cheap when nothing changes ---
    void apply_character_gender(Gender gender);  // keeps what can be worn, the look and the tool
    Gender character_gender() const { return _gender; }
    void apply_gear(const EquippedGear& loadout);               // all but the tool
    const EquippedGear& gear_loadout() const { return _gear; }  // what the body can wear of it
    void apply_appearance(const Appearance& patch);             // an empty id changes nothing
    const Appearance& appearance() const { return _look; }
    void set_detail(float detail) { _detail = detail; }  // above 1 it is drawn more finely than others; before it enters
    void apply_tool(Id tool);                            // {}: empty hands, as while it swims
    // Gives way before the view together with a node above, such as what he sits in, and its box.
    void give_way_with(const Node3D& whole, const Box3& box);

    // --- moving ---
    void set_locomotion(const Locomotion& now);
    void reset_facing(const Vec3& face_dir);  // at once
    void set_turning(bool on) { _turns = on; }
    float world_yaw() const;  // what others are told as rot_y
    // A sprint begins with a push: the controller stands still while locked, and is fast only when ready.
    bool is_sprint_speed_ready() const;
    bool is_sprint_enter_locked() const;

    // --- deeds; lengths in seconds, 0: there is no such clip and nothing happened ---
    void configure_jump(float air_time_s, float clip_s);  // makes the jump's clip last as long as the jump
    float get_jump_duration() const;
    void start_jump();
    float start_land();  // after a jump or fall: how long it gives in the knees
    void start_sit();    // the figure's place is the seat from now on
    void start_drive();
    void end_sit();
    bool is_sitting() const;  // also while driving
    float play_action(std::string_view clip, bool loop = false);
    void clear_action();
    void start_creator_dance();
    void pause_creator_dance();
    void resume_creator_dance();
    void stop_creator_dance();
    bool is_creator_dancing() const;  // also while paused

    // --- cost ---
    // 0: stands still and costs nothing. 1: every frame. More: the owner calls advance_anim with the time gathered.
    void set_anim_tick(int divider);
    void advance_anim(float delta_s);
    // Feet that find the ground. Always on below a WalkingBody.
    void set_foot_ik(bool on);
    bool wants_foot_ik() const override;
    bool moving() const override;

    // The bones, and the clips that footsteps keep time with; the skin, as the part "Body" of a model. Others after a
    // change of gender, none outside the world.
    Rig* rig() const;
    ModelInstance* get_body_mesh() const;

private:
    void enter() override;
    void leave_tree() override;
    void step(float delta_s) override;
    void frame(float delta_s) override;
    void build();
    void place_feet();
    void turn(float delta_s);
    void dive(float delta_s);
    float local_yaw(const Vec3& world_direction) const;
    Quat parent_turn() const;

    Gender _gender = Gender::male;
    EquippedGear _wish, _gear;  // asked for; what the body can wear of it
    Appearance _look;
    FigureBody* _body = nullptr;  // a child, as are the next two
    HeldTool* _tool = nullptr;
    Id _carried;  // the tool, also while it is away
    FootIk* _feet = nullptr;
    const FigureBody* _feet_of = nullptr;  // which they are bound to
    std::unique_ptr<FigureMotion> _motion;
    const CarriesFigure* _carrier = nullptr;  // above this node, so it lives as long as we are there
    const Node3D* _whole = nullptr;
    Box3 _whole_box;
    float _bank = 0, _lift = 0, _detail = 1;
    int _tick = 1;
    bool _turns = true, _foot_ik = false;
};
