/*
 * Brings a mechanic to a vehicle on foot, lets him work there for WORK_S and sends him off. The
 * constructor picks his side through choose_side(), and the _away and _reach it sets steer the
 * rest: where he starts, where he stops and which way he leaves. frame() leads from running to
 * work to done, where he waits; begin_leave() can break off any of these. He frees himself once he
 * is far enough off, or when the vehicle is gone.
 */
#include "game/vehicles/mechanic_npc.h"

#include "base/flat.h"
#include "base/random.h"
#include "engine/physics/static_body.h"
#include "game/player/figure.h"
#include "game/vehicles/farm_vehicle.h"
#include "game/vehicles/work_chip.h"

#include <span>

namespace {

constexpr float FROM_M = 30, BEFORE_M = 1.5f, BESIDE_M = 1.1f, GONE_M = 40, RUN_M_S = 7.5f;
constexpr float DIAGNOSIS = 0.4f;  // he repairs when no more than this share of his time is left

constexpr const char* FINDS[] = {"ui.mech.diag.motor",      "ui.mech.diag.aceite",    "ui.mech.diag.bateria",
                                 "ui.mech.diag.frenos",     "ui.mech.diag.electrico", "ui.mech.diag.neumaticos",
                                 "ui.mech.diag.suspension", "ui.mech.diag.correa",    "ui.mech.diag.codigos"};
constexpr const char* MENDS[] = {"ui.mech.rep.bujias", "ui.mech.rep.transmision", "ui.mech.rep.radiador",
                                 "ui.mech.rep.frenos", "ui.mech.rep.motor",       "ui.mech.rep.filtros",
                                 "ui.mech.rep.aceite", "ui.mech.rep.tornillos",   "ui.mech.rep.carroceria"};

}  // namespace

MechanicNpc::MechanicNpc(FarmVehicle& vehicle) : Node3D("MechanicNPC"), _vehicle(&vehicle) {
    _figure = add<PlayerVisual>();
    _figure->apply_character_gender(Gender::male);
    _figure->apply_gear({.helmet = id("helmet_cap"), .shirt = id("shirt_coffee"), .pants = id("pants_blue"), .shoes = id("shoes_work")});
    _figure->apply_tool(id("tool_hammer"));
    _chip = add<WorkChip>("MechanicChipLayer");
    choose_side(vehicle);
    const Vec3 place = vehicle.position() + _away * FROM_M;
    set_position(place);
    run_frames();
}

// Ahead, where he comes from. But if what the vehicle hit leaves him no room there, then where he has the most.
void MechanicNpc::choose_side(const FarmVehicle& vehicle) {
    constexpr float CHEST_M = 0.8f, BODY_M = 0.4f;
    const Vec3 &size = vehicle.rig().def.collision_size, chest = vehicle.position() + Vec3(0, CHEST_M, 0);
    const BodyFilter filter{PLAYER_MASK, {vehicle.at<StaticBody>("Collider")}};
    // Lower than any room that can be measured, so a side is chosen even when all are blocked.
    float widest = -INFINITY;
    for (const Vec3& side : {Vec3(0, 0, 1), Vec3(1, 0, 0), Vec3(-1, 0, 0), Vec3(0, 0, -1)}) {
        const Vec3 way = vehicle.rotation() * side;  // along the slope that it stands on
        const float free = FROM_M * PhysicsWorld::of(vehicle).sweep(chest, chest + way * FROM_M, BODY_M, filter).share;
        // Room is what is left beyond the place where he kneels: 12 m free ahead of a vehicle 4 m
        // long gives a reach of 3.5 and a room of 8.5. It is negative if a wall stands closer than
        // that.
        const float reach = side.z != 0 ? BEFORE_M + size.z / 2 : BESIDE_M + size.x / 2, room = free - reach;
        if (room <= widest) continue;
        widest = room;
        _away = flat_way(way);
        _reach = reach;
        // The front comes first in the list and wins with any room at all; otherwise all sides are
        // compared and the widest is kept.
        if (side.z > 0 && room > 0) return;
    }
}

void MechanicNpc::enter() { _figure->reset_facing(-_away); }

void MechanicNpc::begin_leave() {
    if (_phase == Phase::leaves) return;
    _phase = Phase::leaves;
    _chip->hide();
    _figure->clear_action();
}

void MechanicNpc::run(const Vec3& way, float metres) {
    const Vec3 to = position() + way * metres;
    // His height is the vehicle's, not that of the ground under him.
    set_position({to.x, _vehicle->position().y, to.z});
    _figure->set_locomotion({.moving = true, .sprinting = true, .face_dir = way, .move_speed = RUN_M_S});
}

void MechanicNpc::frame(float delta_s) {
    if (!_vehicle) return free();
    Vec3 way = _vehicle->position() - position();
    way.y = 0;
    const float distance = glm::length(way);
    if (_phase == Phase::leaves) {
        run(_away, RUN_M_S * delta_s);
        if (distance > GONE_M) free();
    } else if (_phase == Phase::runs && distance > _reach) {
        // The extra centimetre ends the run just inside _reach: from 3.6 m with a reach of 3.5 he
        // goes 0.11 m at most. Without it rounding could keep him running on the spot.
        run(way / distance, std::min(RUN_M_S * delta_s, distance - _reach + 0.01f));
    } else if (_phase == Phase::runs) {
        _phase = Phase::works;
        _figure->set_locomotion({.face_dir = way, .move_speed = 0});
        _figure->play_action("Farm_Harvest", true);
    } else if (_phase == Phase::works) {
        work(delta_s);
    }
}

void MechanicNpc::work(float delta_s) {
    _left_s -= delta_s;
    _message_s -= delta_s;
    if (_left_s <= 0) {
        _phase = Phase::done;
        _figure->clear_action();
        return _chip->show("ui.mech.done", 1);
    }
    if (_message_s <= 0) next_message();
    _chip->show(_message, 1 - _left_s / WORK_S);
}

// None is said twice before all were said.
void MechanicNpc::next_message() {
    const bool repairs = _left_s <= WORK_S * DIAGNOSIS;
    // At 8 of the 20 s left the finds give way to repairs, and those unsaid are dropped. The
    // message on show still runs out its time first.
    if (repairs != _repairs) _messages.clear();
    _repairs = repairs;
    if (_messages.empty()) {
        const std::span<const char* const> all = repairs ? std::span<const char* const>(MENDS) : FINDS;
        _messages.assign(all.begin(), all.end());
    }
    const auto chosen = _messages.begin() + any_chance().between(0, static_cast<int>(_messages.size()) - 1);
    _message = *chosen;
    _messages.erase(chosen);
    _message_s = any_chance().range(2.0f, 3.4f);
}
