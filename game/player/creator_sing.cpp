/*
 * Makes a dancing figure and its song follow one state word, so that both begin, pause and end
 * together. apply first steers the PlayerVisual and then hands the word to sing, together with a
 * sound player that the first "play" adds to the body and later calls find by its name.
 */
#include "game/player/creator_sing.h"

#include "engine/audio/sound_player.h"
#include "engine/resources/load.h"
#include "engine/resources/packaged.h"
#include "game/player/figure.h"

namespace {

constexpr const char* SONG = "assets/audio/modo_dios.mp3";

void sing(SoundPlayer3D& song, std::string_view state, Callback<void()> on_finished) {
    if (state != "play" && state != "pause") return song.SoundSource::stop();
    if (song.playing()) return song.set_paused(state == "pause");
    if (state == "pause" || !packaged().exists(SONG)) return;
    // While a listener from an earlier play still waits, a new one is dropped, so the end is told
    // once.
    if (on_finished && !song.finished.connected(&song)) song.finished.connect_once(&song, std::move(on_finished));
    song.play(load<Sound>(SONG), {.db = 2});
}

}  // namespace

void CreatorSingFx::apply(Node3D* body, std::string_view state, Callback<void()> on_finished) {
    if (!body) return;
    if (auto* figure = body->find<PlayerVisual>()) {
        if (state == "play") figure->is_creator_dancing() ? figure->resume_creator_dance() : figure->start_creator_dance();
        else if (state == "pause") figure->pause_creator_dance();
        else figure->stop_creator_dance();
    }
    auto* song = body->child<SoundPlayer3D>("CreatorSingAudio");
    if (!song) {
        // With no sound player yet there is nothing to pause or stop, so none is made.
        if (state != "play") return;
        song = body->add<SoundPlayer3D>(SoundReach{.farthest = MAX_DIST, .unit = 10}, "CreatorSingAudio");
        song->set_position({0, 1.4f, 0});
    }
    sing(*song, state, std::move(on_finished));
}
