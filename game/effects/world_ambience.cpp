/*
 * Mixes a looped wind, four singers placed at random and a single owl, all lowered by one shared
 * offset, _duck. enter() starts loading the sounds; frame() works out _duck first, then lets
 * sing() and hoot() apply it to their players. A singer alternates between waiting and singing
 * with one countdown, which begin_song() and sing() refill in turn. A sound that is not loaded yet
 * holds nothing up: its player stays silent until a later try.
 */
#include "game/effects/world_ambience.h"

#include "engine/resources/packaged.h"
#include "engine/scene/scene_tree.h"
#include "game/common/town_hour.h"
#include "game/ui_kit/game_ui_state.h"

#include <algorithm>

namespace {

constexpr float WIND_DB = -12, OWL_DB = -16, WINDOW_DB = -14;
constexpr float DUCK_DB_PER_S = 32, RETURN_DB_PER_S = 14, PHASE_DB_PER_S = 14, SILENT_DB = -60;
constexpr float SONG_FADE_S = 0.4f, LATEST_START_S = 18;

struct Song {
    float db;
    Vec2 length_s, gap_s, distance_m;
};
constexpr Song BIRDS{-18, {2.5f, 7}, {12, 32}, {14, 60}}, CRICKETS{-20, {2, 5.5f}, {10, 28}, {10, 48}};

// They are long: whoever enters the world must not wait for them.
Loading<Sound> ambient_sound(const char* name) {
    const std::string path = std::string("assets/audio/ambient/") + name + ".ogg";
    return packaged().exists(path) ? load_later<Sound>(path) : Loading<Sound>();
}

}  // namespace

WorldAmbience::WorldAmbience() : Node("WorldAmbience"), _chance(any_chance().next()) {
    _wind = add<SoundPlayer>("WindBed");
    _owl = add<SoundPlayer>("OwlOneShot");
    for (size_t i = 0; i < _singers.size(); ++i)
        _singers[i] = {add<SoundPlayer3D>(SoundReach{.farthest = 90, .unit = 8}), i >= 2, _chance.range(2, 14)};
    _owl_wait = _chance.range(18, 84);
    run_frames();
}

WorldAmbience* WorldAmbience::of(const Node* node) {
    Node* scene = node && node->tree() ? node->tree()->scene() : nullptr;
    return scene ? scene->child<WorldAmbience>("WorldAmbience") : nullptr;
}

void WorldAmbience::enter() {
    _bird_sound = ambient_sound("farm_birds_layer");
    _night_sound = ambient_sound("farm_night");
    _owl_sound = ambient_sound("farm_owl");
    _wind_sound = ambient_sound("farm_wind");
}

void WorldAmbience::duck(float db, float seconds) {
    _impact_db = db;
    _impact_left = seconds;
}

void WorldAmbience::frame(float delta_s) {
    _impact_left = std::max(_impact_left - delta_s, 0.0f);
    const float window = GameUIState::blocks_gameplay(*tree()) ? WINDOW_DB : 0;
    // The lower of the two counts, not their sum: a blow of -4 dB while the window holds -14
    // leaves -14. A positive db given to duck() has no effect.
    const float target = std::min(window, _impact_left > 0 ? _impact_db : 0);
    _duck = move_toward(_duck, target, (target < _duck ? DUCK_DB_PER_S : RETURN_DB_PER_S) * delta_s);

    const bool night = town_hour(this).night();
    if (!_wind->playing() && _wind_sound.ready()) _wind->play(_wind_sound.get(), {.db = WIND_DB, .loop = true});
    _wind->set_db(WIND_DB + _duck);
    for (Singer& singer : _singers) sing(singer, night, delta_s);
    hoot(night, delta_s);
}

// Whose time of day is over fades away and waits, without counting, until it comes back.
void WorldAmbience::sing(Singer& s, bool night, float delta_s) {
    const bool in_time = s.by_night == night;
    s.phase_db = move_toward(s.phase_db, in_time ? 0 : SILENT_DB, PHASE_DB_PER_S * delta_s);
    if (!s.sings) {
        if (!in_time || (s.wait -= delta_s) > 0) return;
        return begin_song(s);
    }
    s.wait -= delta_s;
    s.sung += delta_s;
    const Song& song = s.by_night ? CRICKETS : BIRDS;
    // Out of its hours, a song at full phase level needs 60 / 14, about 4.3 s, to sink to
    // SILENT_DB and is then stopped, even if time is left in it.
    if (s.wait <= 0 || s.phase_db <= SILENT_DB) {
        s.player->stop();
        s.sings = false;
        s.wait = _chance.range(song.gap_s.x, song.gap_s.y);
        return;
    }
    // A song that begins or ends in the middle of a note would click.
    const float seam = clamp(std::min(s.sung, s.wait) / SONG_FADE_S, 0.001f, 1.0f);
    s.player->set_db(s.db + s.phase_db + _duck + decibels(seam));
}

void WorldAmbience::begin_song(Singer& s) {
    const Song& song = s.by_night ? CRICKETS : BIRDS;
    const SoundPtr sound = (s.by_night ? _night_sound : _bird_sound).get();
    // Set before the sound is tested: while that is missing, the next try comes after a song's
    // length instead of at every frame.
    s.wait = _chance.range(song.length_s.x, song.length_s.y);
    if (!sound) return;
    const auto* audio = tree()->service<Audio>();
    const Node3D* ear = audio ? audio->ear() : nullptr;
    // A point on a circle around the ear, 2 to 8 m above it. It is chosen once, so the song stays
    // where it is while the listener walks on.
    const float away = _chance.range(song.distance_m.x, song.distance_m.y), turn = _chance.range(0, TAU);
    s.player->set_position((ear ? ear->world_position() : Vec3(0)) +
                           Vec3(std::sin(turn) * away, _chance.range(2, 8), std::cos(turn) * away));
    s.db = song.db + _chance.range(-2, 1);
    s.sung = 0;
    s.sings = true;
    s.phase_db = 0;
    // Begins at -60 dB, so that nothing is heard at full level before sing() has applied the fade.
    s.player->play(sound,
                   {.db = SILENT_DB,
                    .pitch = _chance.range(0.94f, 1.06f),
                    .loop = true,
                    .from = _chance.range(0, std::min(LATEST_START_S, sound->length_s()))});
}

void WorldAmbience::hoot(bool night, float delta_s) {
    _owl->set_db(OWL_DB + _duck);
    // The order matters: the wait runs only by night, with the sound loaded and the owl silent, so
    // the 45 to 120 s count from the end of a hoot. A hoot under way at dawn is not cut off.
    if (!night || !_owl_sound.ready() || _owl->playing() || (_owl_wait -= delta_s) > 0) return;
    _owl->play(_owl_sound.get(), {.db = OWL_DB + _duck});
    _owl_wait = _chance.range(45, 120);
}
