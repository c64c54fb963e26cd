/*
 * Holds the player in the workshop for a set time and then puts the finished work on the vehicle.
 * begin stores the tasks, blocks play and starts the sounds, frame counts down, and end undoes the
 * blocking and applies the results, so whatever begin switches on has to be switched off in end.
 * The vehicle is looked up afresh whenever it is needed and may be missing; the countdown runs on
 * regardless.
 */
#include "game/services/workshop_job.h"

#include "base/duration.h"
#include "base/random.h"
#include "engine/input/input.h"
#include "engine/resources/load.h"
#include "engine/resources/packaged.h"
#include "game/ui_kit/game_toast.h"
#include "game/ui_kit/game_ui_state.h"
#include "game/vehicles/farm_vehicle.h"
#include "game/vehicles/vehicle_manager.h"
#include "game/vehicles/work_chip.h"

// A sound that is not packaged is skipped silently.
static void play_sound(SoundPlayer& player, const char* name, const PlaySound& how) {
    const std::string path = std::string("assets/audio/auto_service/") + name;
    if (packaged().exists(path)) player.play(load<Sound>(path), how);
}

WorkshopJob::WorkshopJob() : Node("WorkshopJob") {
    _chip = add<WorkChip>("ServiceChip");
    _work = add<SoundPlayer>("Work");
    _hits = add<SoundPlayer>("Hits");
}

FarmVehicle* WorkshopJob::vehicle() const {
    const auto* manager = VehicleManager::of(this);
    return manager ? manager->active() : nullptr;
}

// Nobody drives off or opens a window while the mechanics are at it.
void WorkshopJob::enter() {
    auto* input = tree()->service<Input>();
    if (!input) return;
    input->listen(InputStage::early, this, [this](const InputEvent& event) {
        // Releases pass through, so a key held down when the work began can still be let go.
        if (!is_servicing() || !event.pressed) return false;
        if (event.is_press(Key::f)) toast(this, ToastKind::info, "ui.autosvc.hint_busy");  // who wants to get out
        return event.kind == InputEvent::Kind::key || event.kind == InputEvent::Kind::mouse_button;
    });
}

void WorkshopJob::leave_tree() {
    if (auto* input = tree()->service<Input>()) input->stop_listening(this);
}

// As long as no key does anything, the screen names none.
void WorkshopJob::name_keys(bool on) const {
    for (Node* node : tree()->group(id("names_keys")))
        if (auto* words = dynamic_cast<Control*>(node)) words->set_opacity(on ? 1 : 0);
}

void WorkshopJob::begin(const WorkshopTasks& tasks) {
    _tasks = tasks;
    // At least one second, even for tasks that take none: _total_s is a divisor in frame.
    _left_s = _total_s = std::max(1.0f, static_cast<float>(tasks.seconds()));
    _next_hit_s = 0.35f;
    join(id("blocks_gameplay"));
    name_keys(false);
    GameUIState::restore_mouse_mode(*tree());
    _chip->show(tasks.body ? "ui.autosvc.fixing" : "ui.autosvc.in_shop", 0);
    if (FarmVehicle* in_bay = vehicle(); in_bay && tasks.paint) in_bay->begin_paint_service(tasks.paint_id, _total_s);
    // Asks for the real duration, not the raised one, so instant work gets no looping sound.
    if (tasks.seconds() > 0)
        play_sound(*_work, tasks.paint ? "paint_spray.ogg" : "engine_work.ogg", {.db = tasks.paint ? -4.0f : -10.0f, .loop = true});
    hit();
    run_frames();
}

void WorkshopJob::frame(float delta_s) {
    _left_s = std::max(_left_s - delta_s, 0.0f);
    // Rounded up, so 2.1 seconds left read as 3 and 0 appears only at the end.
    _chip->show({"ui.autosvc.in_shop_t", {duration_text(static_cast<int64_t>(std::ceil(_left_s)))}}, 1 - _left_s / _total_s);
    // Body work alone is not in this list: it gets the single blow from begin and no more.
    if (_tasks.engine || _tasks.cargo || _tasks.tank) {
        _next_hit_s -= delta_s;
        if (_next_hit_s <= 0) {
            _next_hit_s = any_chance().range(0.7f, 1.4f);
            hit();
        }
    }
    if (_left_s <= 0) end();
}

void WorkshopJob::hit() {
    if (!(_tasks.engine || _tasks.cargo || _tasks.tank || _tasks.body)) return;
    const char* metal = any_chance().chance(0.5f) ? "tools_metal_a.ogg" : "tools_metal_b.ogg";
    // Cargo or tank work takes the hydraulic sound even when engine or body work is done too.
    play_sound(*_hits, _tasks.cargo || _tasks.tank ? "hydraulic.ogg" : metal, varied({.db = -6}, 0.92f, 1.08f));
}

void WorkshopJob::end() {
    // The frames stop first, so the countdown cannot end the same job twice.
    run_frames(false);
    leave(id("blocks_gameplay"));
    name_keys(true);
    _chip->hide();
    _work->stop();
    play_sound(*_hits, "done.ogg", {.db = -4});
    if (FarmVehicle* in_bay = vehicle()) {
        if (_tasks.paint) in_bay->finish_paint_service();
        in_bay->apply_upgrades();
        if (_tasks.body) in_bay->set_body_hp(VehicleUpgradeCatalog::BODY_HP_MAX, false);
    }
    toast(this, ToastKind::success, _tasks.body ? "ui.autosvc.toast_body" : "ui.autosvc.toast_upg");
    GameUIState::restore_mouse_mode(*tree());
}
