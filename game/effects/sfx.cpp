/*
 * Plays packaged sounds through player nodes that are found by name under their host or made there
 * on first use. One-shot sets pick a file, loudness and pitch by chance; pouring and the prize
 * wheel keep a loop going and leave it alone while the same one is wanted.
 */
#include "game/effects/sfx.h"

#include "base/random.h"
#include "engine/resources/load.h"
#include "engine/resources/packaged.h"

#include <algorithm>
#include <cstring>

namespace {

SoundPtr find_sound(const char* file) {
    const std::string path = std::string("assets/audio/") + file;
    return packaged().exists(path) ? load<Sound>(path) : nullptr;
}

SoundSource* player_under(Node& host, const SfxSet& set) {
    // A child of that name which is no SoundSource yields null, and the caller then plays nothing.
    // An existing player keeps its reach: `farthest` counts only when one is made.
    if (Node* there = host.child(set.player)) return dynamic_cast<SoundSource*>(there);
    if (set.farthest > 0) return host.add<SoundPlayer3D>(SoundReach{.farthest = set.farthest, .unit = 4}, set.player);
    return host.add<SoundPlayer>(set.player);
}

}  // namespace

void play_sfx(Node& host, const SfxSet& set) {
    // Names must fill the array from the front, at least one, because the index is drawn below
    // their count.
    const auto count = std::count_if(set.files.begin(), set.files.end(), [](const char* file) { return file != nullptr; });
    Random& chance = any_chance();
    const SoundPtr sound = find_sound(set.files[static_cast<size_t>(chance.between(0, static_cast<int>(count) - 1))]);
    if (!sound) return;
    if (SoundSource* player = player_under(host, set))
        player->play(sound, {.db = chance.range(set.db_low, set.db_high), .pitch = chance.range(set.pitch_low, set.pitch_high)});
}

void play_pour(Node& host) {
    auto* player = host.child<SoundPlayer>("FuelCanPourSfx");
    if (!player) player = host.add<SoundPlayer>("FuelCanPourSfx");
    if (player->playing()) return;
    if (const SoundPtr sound = find_sound("fuel/pour_loop.wav"))
        player->play(sound, {.db = -6, .pitch = any_chance().range(0.95f, 1.05f), .loop = true});
}

void stop_pour(Node& host) {
    if (auto* player = host.child<SoundPlayer>("FuelCanPourSfx")) player->stop();
}

void SpinSfx::play(const char* file, float db, bool loop) {
    if (const SoundPtr sound = find_sound(file)) _player->play(sound, {.db = db, .loop = loop});
}

void SpinSfx::begin() {
    _reel = nullptr;
    set_speed(10);
}

void SpinSfx::set_speed(float speed) {
    if (speed <= 0.2f) return hush();
    const char* reel = speed >= 8 ? "ui/spin_reel_fast.ogg" : speed >= 4.25f ? "ui/spin_reel_mid.ogg" : "ui/spin_reel_slow.ogg";
    // A change from 10 to 9 stays within the fast reel and must not restart it; 5 switches to the
    // middle one.
    if (_reel && !std::strcmp(_reel, reel)) return;
    _reel = reel;
    play(reel, -7, true);
}

void SpinSfx::finish(bool won, bool jackpot) {
    hush();
    if (!won) return;
    // Without the jackpot file a jackpot falls back to the coins.
    if (jackpot && find_sound("ui/spin_jackpot.ogg")) play("ui/spin_jackpot.ogg", -4, false);
    else play("ui/coins.ogg", -5, false);
}

void SpinSfx::hush() {
    _reel = nullptr;
    _player->stop();
}
