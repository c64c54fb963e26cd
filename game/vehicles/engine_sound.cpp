/*
 * Plays one engine loop while the vehicle runs and, tick by tick, eases its loudness and pitch
 * towards what revs and pedal ask for.
 */
#include "game/vehicles/engine_sound.h"

#include "engine/resources/load.h"
#include "engine/resources/packaged.h"

static SoundPtr engine_loop(Id vehicle) {
    const std::string folder = "assets/audio/vehicles/", usual = folder + "engine_loop.ogg";
    const std::string_view name = vehicle.text();
    const std::string own = name.starts_with("tractor") ? folder + "tractor_engine_loop.ogg"
        : name.starts_with("harvester")                 ? folder + "harvester_engine_loop.ogg"
                                                        : usual;
    // A vehicle's own loop counts only if it is packaged.
    return load<Sound>(packaged().exists(own) ? own : usual);
}

void VehicleEngineSfx::set_running(bool on) {
    if (on == playing()) return;
    if (!on) {
        SoundSource::stop();
        _db = RESTING_DB;
        _pitch = RESTING_PITCH;
        return;
    }
    play(engine_loop(_vehicle), {.db = _db, .pitch = _pitch, .loop = true});
}

void VehicleEngineSfx::tick(float rpm, float pedal) {
    if (!playing()) return;
    rpm = clamp(rpm, 0.0f, 1.0f);
    // At rpm 0.2 and full pedal the target is -12 + 11 * 0.7 = -4.3 dB: load is heard before the
    // revs rise.
    _db = lerp(_db, -12 + 11 * std::max(rpm, 0.7f * pedal), 0.22f);
    _pitch = lerp(_pitch, 0.85f + 0.9f * rpm, 0.2f);
    set_db(_db);
    set_pitch(_pitch);
}
