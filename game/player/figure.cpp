/*
 * Holds a visible person together: a body for each gender, a tool, feet that find the ground, and
 * a FigureMotion that is told what the person does and is bound to the body's clips. Gender, gear,
 * look and detail are kept in fields even without a body, and build applies them when the figure
 * first enters the tree and again after a change of gender. step passes time to the motion, while
 * frame lifts the body in water and turns the figure, by turn on land and by dive when it swims.
 */
#include "game/player/figure.h"

#include "engine/physics/walking_body.h"
#include "engine/resources/load.h"
#include "engine/scene/scene_tree.h"
#include "game/common/unknown_ids.h"
#include "game/player/figure_body.h"
#include "game/player/figure_motion.h"
#include "game/player/held_tool.h"
#include "rules/appearance.h"

namespace {

// share makes of these a part of the way still left: at 12 a frame of 1/60 s covers 20 % and one
// twice as long 36 %, the same as two short ones. A rate must stay below 60, or the base of the
// power is no longer positive.
constexpr float TURN_RATE = 12, BANK_RATE = 8, PITCH_RATE = 9;  // per second
constexpr float STRAFE_LEAN_MAX = 0.18f, SWIM_DIVE_PITCH_MAX = 0.62f;
constexpr float SWIM_VISUAL_Y_LIFT = 0.85f, LIFT_S = 0.12f;  // as long as a clip eases into the next
const Vec3 UP(0, 1, 0);

// The share of the way that `rate` a second covers in steps of 1/60 s, for a frame of any length.
float share(float rate, float delta_s) { return 1 - std::pow(1 - rate * STEP_S, delta_s / STEP_S); }

// A quaternion and its negative are the same turn, hence the absolute value. The limit lets about
// 0.002 rad pass, a tenth of a degree.
bool same_turn(const Quat& a, const Quat& b) { return std::fabs(glm::dot(a, b)) > 0.9999995f; }

}  // namespace

PlayerVisual::PlayerVisual(std::string name) : Node3D(std::move(name)), _look(AppearanceCatalog::defaults()) {
    _motion = std::make_unique<FigureMotion>([this](float seconds, int run) {
        // Not a timer of this node: a deed ends also while the figure stands frozen.
        if (tree())
            tree()->root().after(seconds, [self = Weak<PlayerVisual>(this), run] {
                // The timer belongs to the root and may outlive the figure, so it holds it weakly.
                // The number of the run goes back with it to the motion.
                if (self) self->_motion->time_is_up(run);
            });
    });
    _tool = add<HeldTool>();
    run_frames();
    run_steps();
}

PlayerVisual::~PlayerVisual() = default;

// The carrier is looked for at each entry, as the figure may hang elsewhere by now. The body
// outlasts leaving the tree, so a second entry only looks after the feet.
void PlayerVisual::enter() {
    _carrier = above<CarriesFigure>();
    load_wardrobe();
    if (!_body) build();
    else place_feet();
}

// The pointer holds only while the figure is below its carrier.
void PlayerVisual::leave_tree() { _carrier = nullptr; }

void PlayerVisual::build() {
    // What was bound to the old body, namely motion, tool and feet, is bound to the new one
    // further down.
    if (_body) _body->free();
    _body = add_child(FigureBody::make(_gender));
    _body->set_detail(_detail);
    if (_whole) _body->give_way_with(*_whole, _whole_box);
    ClipPlayer& clips = _body->clips();
    clips.add_library("ual1", load<Model>("assets/animations/velmora/ual1/UAL1.glb"));
    clips.add_library("ual2", load<Model>("assets/animations/velmora/ual2/UAL2.glb"));
    _body->set_rate(_tick);
    _motion->bind(&clips);
    _body->pose_now();
    // The new body begins at height 0. If the figure swims, frame raises it again.
    _lift = 0;
    _tool->bind(_body);
    // Takes the wish and not the filtered gear, so that a garment the other gender could not wear
    // comes back.
    apply_gear(_wish);
    place_feet();
}

// --- looks ---

void PlayerVisual::give_way_with(const Node3D& whole, const Box3& box) {
    // Kept for a body that is built later. Only the pointer is held, so the node must live as long
    // as it is in use here.
    _whole = &whole;
    _whole_box = box;
    if (_body) _body->give_way_with(whole, box);
    _tool->give_way_with(whole, box);
}

void PlayerVisual::apply_character_gender(Gender gender) {
    if (gender != Gender::female) gender = Gender::male;
    if (gender == _gender) return;
    _gender = gender;
    // Without a body only the choice of what can be worn changes. The rest follows when build
    // runs.
    if (_body) build();
    else apply_gear(_wish);
}

void PlayerVisual::apply_gear(const EquippedGear& loadout) {
    for (const ClothingCatalog::SlotFit& slot : ClothingCatalog::slots())
        if (const Id gear = loadout.*slot.worn; gear && !ClothingCatalog::get_def(gear))
            warn_unknown("[PlayerVisual] unknown garment", gear.text());
    // The loadout is kept as it was asked for, since what the body can wear of it depends on the
    // gender.
    _wish = loadout;
    _gear = ClothingCatalog::sanitize_loadout(loadout, _gender);
    if (_body) _body->dress(_gear, _look);
}

void PlayerVisual::apply_appearance(const Appearance& patch) {
    const Appearance look = AppearanceCatalog::merge(_look, patch);
    // A value that was asked for but is not in the merged look was not taken over, and that is how
    // unknown ids show themselves.
    for (const AppearanceCatalog::Field& field : AppearanceCatalog::fields())
        if (const Id value = patch.*field.member; value && value != look.*field.member)
            warn_unknown("[PlayerVisual] unknown look", value.text());
    if (look == _look) return;
    _look = look;
    if (_body) _body->dress(_gear, _look);
}

void PlayerVisual::apply_tool(Id tool) {
    _carried = tool;
    // In the water the hands are shown empty, while _carried remembers the tool for the way out.
    _tool->show(_motion->swimming() ? Id{} : tool);
}

Rig* PlayerVisual::rig() const { return _body; }
ModelInstance* PlayerVisual::get_body_mesh() const { return _body ? _body->skin() : nullptr; }

// --- facing ---

void PlayerVisual::set_locomotion(const Locomotion& now) {
    const bool swam = _motion->swimming();
    _motion->follow(now);
    // Only a change between land and water shows or hides the tool again, not each call.
    if (swam != _motion->swimming()) apply_tool(_carried);
}

void PlayerVisual::step(float delta_s) { _motion->step(delta_s); }

void PlayerVisual::frame(float delta_s) {
    if (_body) {
        // Runs evenly: 0.85 m in 0.12 s, so about 0.12 m in a frame of 1/60 s.
        const float lift = move_toward(_lift, _motion->swimming() ? SWIM_VISUAL_Y_LIFT : 0, SWIM_VISUAL_Y_LIFT * delta_s / LIFT_S);
        if (lift != _lift) _body->set_position({0, _lift = lift, 0});
    }
    if (!_turns || (_carrier && _carrier->is_driving())) return;
    if (_motion->swimming()) dive(delta_s);
    else turn(delta_s);
}

Quat PlayerVisual::parent_turn() const {
    const auto* carrier = dynamic_cast<const Node3D*>(parent());
    return carrier ? turn_of(carrier->world_matrix()) : Quat(1, 0, 0, 0);
}

float PlayerVisual::local_yaw(const Vec3& d) const {
    const Vec3 front = parent_turn() * Vec3(0, 0, 1);
    // The parent's heading is taken out, because the yaw is set in the parent's space while d is a
    // direction of the world.
    return angle_difference(std::atan2(front.x, front.z), std::atan2(d.x, d.z));
}

float PlayerVisual::world_yaw() const {
    // The third column of the matrix is the +z axis, the figure's front. Facing +z gives 0, facing
    // +x a quarter turn.
    const Vec3 front(world_matrix()[2]);
    return std::atan2(front.x, front.z);
}

void PlayerVisual::turn(float delta_s) {
    const Locomotion& now = _motion->now();
    Vec3 front(now.face_dir.x, 0, now.face_dir.z);
    // Without a usable direction on the ground the figure faces -z, as a zero vector cannot be
    // normalized.
    front = glm::dot(front, front) > 0.0001f ? glm::normalize(front) : Vec3(0, 0, -1);
    const bool leans = now.moving && !_motion->sitting() && !_motion->dancing();
    _bank = lerp(_bank, leans ? now.strafe_lean * STRAFE_LEAN_MAX : 0, share(BANK_RATE, delta_s));
    // The easing only comes nearer to 0 and does not reach it. Cut off here, the goal comes to
    // rest and same_turn can spare the writing.
    if (std::fabs(_bank) < 0.0005f) _bank = 0;

    const Vec3 right(-front.z, 0, front.x);
    // Only the up axis is tipped toward the right, so the front stays exactly where face_dir
    // points. Without a bank, front +z gives side +x and up +y.
    const Vec3 side = glm::normalize(glm::cross(UP + right * _bank, front));
    const Quat goal = glm::inverse(parent_turn()) * glm::quat_cast(Mat3(side, glm::cross(front, side), front));
    if (!same_turn(rotation(), goal)) set_rotation(glm::normalize(glm::slerp(rotation(), goal, share(TURN_RATE, delta_s))));
}

void PlayerVisual::dive(float delta_s) {
    const Locomotion& now = _motion->now();
    const Vec3 front = rotation() * Vec3(0, 0, 1);
    // Yaw and pitch are read back from the present rotation, so diving goes on from wherever turn
    // left the figure. The clamp keeps a rounding error just above 1 out of asin, which would give
    // no number.
    const float yaw = std::atan2(front.x, front.z), pitch = -std::asin(clamp(front.y, -1.0f, 1.0f));
    const float goal = glm::dot(now.face_dir, now.face_dir) > 0.0001f ? local_yaw(now.face_dir) : yaw;
    // Swimming has no sideways lean, and back on land turn starts from an upright figure.
    _bank = 0;
    set_angles({lerp(pitch, now.dive_pitch * SWIM_DIVE_PITCH_MAX, share(PITCH_RATE, delta_s)),
                lerp_angle(yaw, goal, share(TURN_RATE, delta_s)), 0});
}

void PlayerVisual::reset_facing(const Vec3& face_dir) {
    _motion->face(face_dir);
    _bank = 0;
    // Reads the direction back from the motion instead of using the argument, so that figure and
    // motion agree.
    set_yaw(local_yaw(_motion->now().face_dir));
}

// --- deeds ---

bool PlayerVisual::is_sprint_speed_ready() const { return _motion->sprint_ready(); }
bool PlayerVisual::is_sprint_enter_locked() const { return _motion->sprint_locked(); }
void PlayerVisual::configure_jump(float air_time_s, float clip_s) { _motion->configure_jump(air_time_s, clip_s); }
float PlayerVisual::get_jump_duration() const { return _motion->jump_duration(); }
void PlayerVisual::start_jump() { _motion->start_jump(); }
float PlayerVisual::start_land() { return _motion->start_land(); }
void PlayerVisual::start_sit() { _motion->start_sit(); }
void PlayerVisual::start_drive() { _motion->start_drive(); }
void PlayerVisual::end_sit() { _motion->end_sit(); }
bool PlayerVisual::is_sitting() const { return _motion->sitting(); }
void PlayerVisual::clear_action() { _motion->clear_action(); }
void PlayerVisual::start_creator_dance() { _motion->start_dance(); }
void PlayerVisual::pause_creator_dance() { _motion->pause_dance(); }
void PlayerVisual::resume_creator_dance() { _motion->resume_dance(); }
void PlayerVisual::stop_creator_dance() { _motion->stop_dance(); }
bool PlayerVisual::is_creator_dancing() const { return _motion->dancing(); }

float PlayerVisual::play_action(std::string_view clip, bool loop) {
    const float length = _motion->play_action(clip, loop);
    // Without a body there are no clips yet, so that is no unknown name and nothing is logged.
    if (length <= 0 && _body) warn_unknown("[PlayerVisual] clip no encontrado", clip);
    return length;
}

// --- cost ---

void PlayerVisual::set_anim_tick(int divider) {
    divider = std::max(divider, 0);
    if (divider == _tick) return;
    _tick = divider;
    // With the mode off the node's own frames and steps stop as well, so it neither turns nor
    // lifts until the divider is above 0 again.
    set_mode(divider == 0 ? NodeMode::off : NodeMode::inherit);
    if (_body) _body->set_rate(divider);
}

void PlayerVisual::advance_anim(float delta_s) {
    // At 1 the figure is animated every frame without the owner, so time handed in here would
    // count twice.
    if (_body && _tick > 1) _body->advance(delta_s);
}

void PlayerVisual::set_foot_ik(bool on) {
    if (on == _foot_ik) return;
    _foot_ik = on;
    place_feet();
}

void PlayerVisual::place_feet() {
    const bool on = _foot_ik || above<WalkingBody>();
    // The feet are made when first needed. Once there they are kept and only switched, also to
    // off.
    if (!_body || (!on && !_feet)) return;
    if (!_feet) _feet = add<FootIk>();
    // A change of gender makes another body, and the feet would otherwise still be bound to the
    // freed one.
    if (_feet_of != _body) _feet->bind(_body);
    _feet_of = _body;
    if (_feet->enabled() != on) _feet->set_enabled(on);
}

bool PlayerVisual::wants_foot_ik() const {
    if (_motion->sitting() || _motion->dancing() || _motion->swimming() || _motion->jumping_or_falling()) return false;
    return !_carrier || !(_carrier->is_driving() || _carrier->is_climbing());
}

bool PlayerVisual::moving() const { return _motion->now().moving; }
