/*
 * Turns keys and touch buttons into hitching, swapping and field work, and asks the server to work
 * the cells a machine drives over. step() queues cells in _to_do as they are entered; once sent,
 * their number waits in _asked until an answer with tile patches takes it off. may_go_on() weighs
 * what is still unanswered against seed and hopper room, and either lets the next cells go, holds
 * them back or ends the work. The field mode DRIVE stands for no work under way. Code that uses
 * the active vehicle needs is_driving() to hold first.
 */
#include "game/vehicles/farm_work.h"

#include "engine/input/input.h"
#include "game/common/openings.h"
#include "game/common/refusals.h"
#include "game/common/session_service.h"
#include "game/player/world_interact.h"
#include "game/program_services/touch_input.h"
#include "game/ui_kit/game_toast.h"
#include "game/vehicles/farm_vehicle.h"
#include "rules/crops.h"
#include "rules/own_player.h"
#include "rules/plot_grid.h"
#include "rules/truck_cargo.h"
#include "session/profile.h"

#include <algorithm>
#include <numeric>

namespace {

constexpr float REACH_M = 6;      // from a machine to an implement
constexpr float PATIENCE_S = 10;  // with a server that says nothing
// In kilograms: what may_go_on() sets aside in the hopper for each harvested cell.
constexpr int64_t MOST_OF_CELL = 4;
constexpr Id DRIVE = id("drive"), SOW = id("sow"), HARVEST = id("harvest");

// Compared with the text of the error itself, so the wording has to match the server's. Only these
// end the work; other refusals leave it running.
constexpr std::string_view REFUSALS[] = {"tolva llena",  "no tienes ese item",   "no llevas implemento",
                                         "invalid cell", "not your active plot", "debes ir en el vehículo"};

}  // namespace

FarmWork::FarmWork() : Node("FarmWork") {
    run_steps();
    run_frames();
}

void FarmWork::enter() {
    auto* input = tree()->service<Input>();
    if (!input) return;
    input->listen(InputStage::late, this, [this](const InputEvent& event) {
        const bool hitch = event.is_press(Key::c), other = event.is_press(Key::y), work = event.is_press(Key::h);
        if (!(hitch || other || work) || !may_press()) return false;
        // In a car C and Y are passed on unused, while H is taken and answered with the refusal in
        // toggle_work().
        if (!is_machine()) {
            if (work) toggle_work();
            return work;
        }
        if (hitch) toggle_hitch();
        else if (other) swap();
        else toggle_work();
        return true;
    });
}

void FarmWork::leave_tree() {
    if (auto* input = tree()->service<Input>()) input->stop_listening(this);
}

void FarmWork::ready() {
    _vehicles = VehicleManager::of(this);
    GameNet* net = game_net_if_any(this);
    if (!net) return;
    net->action_ok.connect(this, [this, net](Id op, const AnswerPatch& news) {
        switch (op.hash) {
        case id("field_work_ok").hash:
            _silent_s = 0;
            // Answers are matched by order alone, the oldest request first. The queue may be
            // empty, since stop() forgets requests whose answers are still to come.
            if (news.has(&Answer::tile_patches) && !_asked.empty()) _asked.pop_front();
            return;
        case id("planter_seed_ok").hash:
            if (_vehicles) _vehicles->show_hitches();
            if (const Id seed = news.value.vehicle_hitch.seed_type) net->profile.set_preferred_seed(seed);
            // Sowing that gets_seed() put off begins here, if the answer came in time. The
            // exchange makes sure one request starts it only once.
            if (std::exchange(_sows_within_s, 0) > 0 && _vehicles->is_driving()) set_to_work(SOW);
            return;
        case id("implement_hitch_ok").hash:
        case id("implement_unhitch_ok").hash:
        case id("implement_place_ok").hash:
            if (_vehicles) _vehicles->show_hitches();
            return;
        default: return;
        }
    });
    // The error itself is told already.
    net->refused.connect(this, [this](const std::string& error) {
        // After any refusal the awaited seed can no longer be counted on, so a later answer must
        // not start the sowing.
        _sows_within_s = 0;
        if (is_among(error, REFUSALS) && _vehicles && _vehicles->field_mode() != DRIVE) stop({});
    });
}

bool FarmWork::may_press() const {
    const WorldInteract* interact = WorldInteract::of(this);
    // The order matters: the active vehicle is looked at only once somebody is known to drive it.
    return _vehicles && _vehicles->is_driving() && !_vehicles->active()->is_broken() && interact && !interact->blocked();
}

bool FarmWork::is_machine() const { return VehicleCatalog::is_farm_machine(_vehicles->active()->vehicle_id()); }

void FarmWork::frame(float delta_s) {
    if (!may_press()) return;
    _sows_within_s = std::max(0.0f, _sows_within_s - delta_s);  // not while he still looks at the list
    auto* touch = tree()->service<TouchInput>();
    if (!touch) return;
    // In a car their keys do nothing, but a button that is seen answers.
    const bool hitch = touch->consume(TouchPress::hitch), other = touch->consume(TouchPress::swap);
    // Both presses were consumed before this choice, so the one not acted on does not linger into
    // a later frame.
    if ((hitch || other) && !is_machine()) toast(this, ToastKind::warn, "ui.veh.machine_only");
    else if (hitch) toggle_hitch();
    else if (other) swap();
    if (touch->consume(TouchPress::field_work)) toggle_work();
}

std::optional<FarmImplementCatalog::ImplementDef> FarmWork::pulled() const {
    return FarmImplementCatalog::get_def(_vehicles->active()->implement());
}

// --- taking on and leaving ---

bool FarmWork::drop_place(int slot, Vec3& local) const {
    const Vec3 place = _vehicles->active()->look().drop_point();
    // The implement lands behind the machine, so its own spot has to be on the plot, not just the
    // machine's.
    if (MC::slot_at_world(place) != slot) {
        toast(this, ToastKind::warn, "ui.veh.plot_inside");
        return false;
    }
    // The server is given places relative to the plot's origin, and implements are listed that way
    // too.
    local = place - game_net(this).plot_origin(slot);
    return true;
}

const Implement* FarmWork::nearest_implement(int slot) const {
    const GameNet& net = game_net(this);
    const Vec3 here = _vehicles->active()->position() - net.plot_origin(slot);
    const Implement* nearest = nullptr;
    float distance = REACH_M;
    // Height is ignored and exactly 6 m is already too far. The result points into the property's
    // list, so it is to be used at once and not kept.
    for (const Implement& there : net.property(slot).implements)
        if (const float away = std::hypot(there.x - here.x, there.z - here.z); away < distance) {
            distance = away;
            nearest = &there;
        }
    return nearest;
}

// Whoever has none yet hears where there are some.
Text FarmWork::where_implements_are(int slot) const {
    const GameNet& net = game_net(this);
    if (!net.property(slot).implements.empty()) return "ui.veh.near_implement";
    const auto& bag = net.me.inventory;
    const bool carries = std::any_of(bag.begin(), bag.end(),
                                     [](const ItemLine& line) { return line.qty > 0 && FarmImplementCatalog::has(line.item_id); });
    return carries ? "ui.veh.put_implement" : "ui.veh.no_implement";
}

void FarmWork::toggle_hitch() {
    GameNet* net = game_net_if_any(this);
    if (!net) return;
    const int slot = net->my_slot();
    const FarmVehicle& machine = *_vehicles->active();
    if (slot < 0) return toast(this, ToastKind::warn, "ui.veh.plot_only");
    // Pulling something always means leaving it, even if the place is refused; no other implement
    // is looked for then. The hitch shown changes only when the server's answer arrives.
    if (Vec3 place; machine.implement()) {
        if (drop_place(slot, place)) net->vehicles.vehicle_unhitch(slot, place, machine.yaw());
        return;
    }
    const Implement* found = nearest_implement(slot);
    if (!found) return toast(this, ToastKind::warn, where_implements_are(slot));
    net->vehicles.vehicle_hitch_op(slot, machine.position() - net->plot_origin(slot), machine.yaw(), found->place_uid);
}

void FarmWork::swap() {
    GameNet* net = game_net_if_any(this);
    if (!net) return;
    const int slot = net->my_slot();
    const FarmVehicle& machine = *_vehicles->active();
    if (slot < 0) return toast(this, ToastKind::warn, "ui.veh.plot_only");
    if (!machine.implement()) return toast(this, ToastKind::warn, "ui.veh.attach_first");
    Vec3 place;
    if (!drop_place(slot, place)) return;
    const Implement* found = nearest_implement(slot);
    if (!found) return toast(this, ToastKind::warn, "ui.veh.near_swap");
    // One request does both: it names the place for the old implement and the uid of the new one.
    net->vehicles.vehicle_hitch_op(slot, place, machine.yaw(), found->place_uid);
    // The work under way belonged to the old implement, so it ends without waiting for the answer.
    _vehicles->set_field_mode(DRIVE);
}

// --- at work ---

void FarmWork::toggle_work() {
    if (!is_machine()) return toast(this, ToastKind::warn, "ui.veh.machine_only");
    const auto implement = pulled();
    if (!implement) return toast(this, ToastKind::warn, "ui.veh.hitch_attach");
    const Id mode = FarmImplementCatalog::mode_name(implement->field_mode);
    // gets_seed() may send a request or open a window, so it is asked last and only when sowing is
    // about to begin. True from it means that the start has to wait.
    if (_vehicles->field_mode() != DRIVE || mode != SOW || !gets_seed()) set_to_work(mode);
}

// The seed chosen last counts, wherever that was; whoever has chosen none is asked.
bool FarmWork::gets_seed() {
    constexpr float ANSWER_S = 3;
    GameNet& net = game_net(this);
    // False lets the start go ahead, and may_go_on() then tells that the line is down.
    if (!net.is_online()) return false;
    const Id loaded = net.vehicles.hitch_for_vehicle(_vehicles->active()->vehicle_id()).seed_type, chosen = net.me.preferred_seed;
    // An earlier choice is void if it is no ground crop, if none is left in the bag, or if the
    // player's level is too low.
    const bool has_chosen = CropCatalog::is_ground_crop_seed(chosen) && net.me.inventory_qty(chosen) > 0 &&
        net.me.level >= CropCatalog::seed_unlock_level(chosen);
    if (loaded && (loaded == chosen || !has_chosen)) return false;
    if (has_chosen && _sows_within_s > 0) return true;  // it is on its way
    if (has_chosen) net.vehicles.planter_set_seed(chosen, net.my_slot());
    else if (!open_window(this, "SeedPicker")) return false;
    _sows_within_s = ANSWER_S;
    return true;
}

// Or ends the work, if it is under way.
void FarmWork::set_to_work(Id mode) {
    const bool on = _vehicles->field_mode() == DRIVE;
    if (on && !may_go_on(mode, 1)) return;
    // With the last cell forgotten, the one the machine already stands on counts as newly entered.
    // _asked is kept, because answers to cells already sent are still to come.
    _last = {};
    _to_do.clear();
    _vehicles->set_field_mode(on ? mode : DRIVE);
    Text label = mode == id("plow") ? "ui.veh.plow_free" : mode == id("clear") ? "ui.veh.clear_spoiled" : "ui.veh.harvest_hopper";
    if (mode == SOW)
        label = {"ui.veh.plant",
                 {CropCatalog::crop_label(game_net(this).vehicles.hitch_for_vehicle(_vehicles->active()->vehicle_id()).seed_type)}};
    toast(this, on ? ToastKind::success : ToastKind::info, {on ? "ui.veh.work_on" : "ui.veh.work_off", {label}});
}

void FarmWork::stop(const Text& why) {
    _to_do.clear();
    _asked.clear();
    _silent_s = 0;
    _vehicles->set_field_mode(DRIVE);
    if (!why.empty()) toast(this, ToastKind::warn, why);
}

// False has two meanings: the work was stopped and the reason told, or the cells merely have to
// wait for an answer, which stays silent and leaves the mode alone.
bool FarmWork::may_go_on(Id mode, size_t cells) {
    const GameNet& net = game_net(this);
    const FarmVehicle& machine = *_vehicles->active();
    const auto stopped = [this](const char* why) {
        stop(why);
        return false;
    };
    if (!net.is_online() || _silent_s > PATIENCE_S) return stopped("ui.veh.work_line");
    if (machine.is_fuel_empty()) return stopped("ui.veh.tank_empty");
    // What was asked for may take the last seed, or the hopper's last room: then its answer comes first.
    const int64_t asked = static_cast<int64_t>(std::accumulate(_asked.begin(), _asked.end(), cells));
    if (mode == SOW) {
        const Id seed = net.vehicles.hitch_for_vehicle(machine.vehicle_id()).seed_type;
        if (!seed) return stopped("ui.veh.seed_pick");
        const int64_t left = net.me.inventory_qty(seed);
        if (_asked.empty() && left == 0) return stopped("ui.veh.seeds_out");
        // With nothing unanswered a single seed is enough even for two cells; step() trims them.
        return _asked.empty() || left >= asked;
    }
    if (mode != HARVEST || _asked.empty()) return true;
    const VehicleUpgrade upgrade = net.vehicles.get_vehicle_upgrade(machine.vehicle_id());
    const int64_t room = TruckCargo::capacity_kg(machine.vehicle_id(), upgrade.cargo_pct) - net.vehicles.vehicle_cargo_weight();
    // Three cells need 12 kg of room. With nothing unanswered this is not checked, so a nearly
    // full hopper still gets its try.
    return room >= asked * MOST_OF_CELL;
}

// The second cell lies to the machine's left.
std::vector<Cell> FarmWork::span(const Cell& cell, int cells) const {
    std::vector<Cell> all{cell};
    if (cells > 1) {
        const Vec3 left = _vehicles->active()->rotation() * Vec3(1, 0, 0);
        // The axis nearer to the machine's left wins: a left of (-0.9, 0.4) adds the cell at
        // cell_x - 1. However many cells are asked for, one neighbour at most is added.
        if (std::fabs(left.x) >= std::fabs(left.z)) all.push_back({cell.cell_x + (left.x >= 0 ? 1 : -1), cell.cell_y});
        else all.push_back({cell.cell_x, cell.cell_y + (left.z >= 0 ? 1 : -1)});
    }
    // At the edge of the plot the neighbour drops out. step() passes only a valid first cell, so
    // the list is not empty.
    std::erase_if(all, [](const Cell& c) { return !PBC::is_valid_cell(c); });
    return all;
}

void FarmWork::step(float delta_s) {
    if (!_vehicles || !_vehicles->is_driving() || _vehicles->field_mode() == DRIVE) {
        _last = {};
        _to_do.clear();
        return;
    }
    GameNet& net = game_net(this);
    const auto implement = FarmImplementCatalog::built_in(_vehicles->active()->implement());
    const int slot = net.my_slot();
    if (!implement || slot < 0) return;
    const Id mode = _vehicles->field_mode();
    // Silence counts only while something is unanswered; driving without new cells is no fault of
    // the server.
    _silent_s = _asked.empty() ? 0 : _silent_s + delta_s;
    const Cell cell = PBC::world_to_cell(net.plot_origin(slot), _vehicles->active()->position());
    // Standing still does not ask twice. Outside the grid _last stays, so coming back into the
    // same cell adds nothing either.
    if (PBC::is_valid_cell(cell) && cell != _last) {
        _last = cell;
        _to_do.push_back(span(cell, implement->work_cells));
    }
    // Checked each step and not just when cells wait, so that the work also ends where no new cell
    // is entered.
    if (!net.is_online() || _silent_s > PATIENCE_S || _vehicles->active()->is_fuel_empty()) return (void)may_go_on(mode, 1);
    // Cells that have to wait stay at the front, so they are worked in the order they were driven
    // over.
    while (!_to_do.empty() && may_go_on(mode, _to_do.front().size())) {
        std::vector<Cell> cells = std::move(_to_do.front());
        _to_do.pop_front();
        if (mode == SOW) {  // the last seed is for one bed
            const Id seed = net.vehicles.hitch_for_vehicle(_vehicles->active()->vehicle_id()).seed_type;
            // may_go_on() has just made sure of at least one seed, so cells[0] below still exists.
            cells.resize(std::min(cells.size(), static_cast<size_t>(net.me.inventory_qty(seed))));
        }
        net.vehicles.vehicle_field_work(slot, cells[0].cell_x, cells[0].cell_y, std::string(mode.text()), cells);
        // The number after trimming is noted, as only these cells will use up seed.
        _asked.push_back(cells.size());
    }
}
