/*
 * Swings the visual of a door or gate about its hinge and finds the doors that belong together.
 * The pose at construction counts as closed, and each later pose is worked out from it and a yaw.
 * set_open() changes the state and starts the swing; enter() puts the leaf where that state wants
 * it. DoorKeys reaches the doors through nearest() and swings_with().
 */
#include "game/buildings/plot_door.h"

#include "engine/physics/static_body.h"
#include "engine/scene/scene_tree.h"
#include "game/common/placing.h"
#include "game/effects/sfx.h"
#include "rules/building_doors.h"

namespace {

constexpr float OPEN_DEG = 95, SWING_S = 0.35f;
constexpr float REACH = 2.8f, REACH_OF_WIDE = 4.6f, PAIR_APART = 2.8f, WIDE_PAIR_APART = 5.6f;

bool is_gate(const BuildingDef& def) { return def.interactive_door && !def.house_door; }

}  // namespace

PlotDoor::PlotDoor(FarmBuilding& building)
    : BuildingPart("PlotDoor"),
      _building(building),
      _leaf(*building.visual()),
      _body(_leaf.child<BodyStore>("BuildingCollision")),
      _closed(_leaf.transform()),
      _open(building.record().powered_on) {
    join(id("plot_door"));
    // A gate already hangs with its edge on the building's origin.
    const BuildingDef& def = building.def();
    const Box3 bounds = building.model_bounds();
    // The hinge lies on the model's low or high x edge, carried into the building's space by the
    // closed pose.
    if (def.house_door && !bounds.empty())
        _hinge.x = (_closed * Transform{{def.door_hinge == DoorHinge::min_x ? bounds.low.x : bounds.high.x, 0, 0}}).position.x;
}

// A swing that was cut short by the farm going out of sight has come to its end.
void PlotDoor::enter() {
    if (_swing) _swing->stop();
    turn(wanted_yaw());
    if (_body) _body->set_solid(true);
}

void PlotDoor::set_open(bool open) {
    if (open == _open) return;
    _open = open;
    // Outside the tree only the state changes; enter() poses the leaf later.
    if (!inside()) return;
    SfxSet sound = open ? SFX_DOOR_OPEN : SFX_DOOR_CLOSE;
    sound.player = "DoorSfx";
    sound.farthest = 30;
    play_sfx(*this, sound);
    if (_swing) _swing->stop();
    // While it swings, the leaf cannot push or trap whoever stands in its way. It is solid again
    // when the swing ends.
    if (_body) _body->set_solid(false);
    _swing = &tween();
    // Starts from the present yaw, so a door reversed halfway turns back from there without a
    // jump.
    _swing->to([this] { return _yaw; }, [this](float yaw) { turn(yaw); }, wanted_yaw(), SWING_S, Ease::cubic_out).on_end([this] {
        if (_body) _body->set_solid(true);
    });
}

float PlotDoor::wanted_yaw() const { return _open ? radians(OPEN_DEG) * _building.def().door_open_sign : 0; }

void PlotDoor::turn(float yaw) {
    _yaw = yaw;
    const Quat swung = from_yaw(yaw);
    // Turns the closed position about the hinge: with the hinge at x = -0.5 and the leaf at 0, a
    // quarter turn leaves the leaf 0.5 m from the hinge, but along z. Working from _closed each
    // time lets no error add up.
    _leaf.set_transform({_hinge + swung * (_closed.position - _hinge), swung * _closed.rotation, _closed.scale});
}

PlotDoor* PlotDoor::nearest(SceneTree& tree, const Vec3& from) {
    PlotDoor* best = nullptr;
    float least = INFINITY;
    for (Node* node : tree.group(id("plot_door"))) {
        auto* door = dynamic_cast<PlotDoor*>(node);
        if (!door) continue;
        const BuildingDef& def = door->_building.def();
        const float away = glm::distance(from, door->_building.world_position());
        // Distance is taken to the building's origin, so wide gates, whose origin is at one edge,
        // are given a longer reach.
        if (away >= least || away > (is_gate(def) && def.target_span_m > 0 ? REACH_OF_WIDE : REACH)) continue;
        least = away;
        best = door;
    }
    return best;
}

// Doors of one plot move together when they fill the same opening, or when they are two gates of
// equal span with opposite hinges that stand close enough.
bool PlotDoor::swings_with(const PlotDoor& other) const {
    const BuildingDef &mine = _building.def(), &its = other._building.def();
    if (_building.slot_id() != other._building.slot_id()) return false;
    if (BuildingCatalog::fill_same_opening(_building.record(), other._building.record())) return true;
    if (!is_gate(mine) || !is_gate(its)) return false;
    if (mine.door_hinge == its.door_hinge || mine.target_span_m != its.target_span_m) return false;
    // Positions within the plot are compared, which holds because both slots were found equal
    // above.
    return glm::distance(_building.position(), other._building.position()) <= (mine.target_span_m > 0 ? WIDE_PAIR_APART : PAIR_APART);
}

void add_door(FarmBuilding& building) {
    if (building.def().interactive_door) building.add<PlotDoor>(building);
}
