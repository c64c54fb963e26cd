// WorldAmbience: the sounds of places and hours: a steady wind, birds by day, crickets and now and then an owl by night.
// Birds and crickets sing in short spells from somewhere around the listener. A child of the world's scene.
#pragma once

#include "base/random.h"
#include "engine/audio/sound_player.h"

#include <array>

class WorldAmbience : public Node {
public:
    WorldAmbience();
    static WorldAmbience* of(const Node* node);  // of the running scene; nullptr elsewhere

    // Steps back for a moment, so that a blow is heard. A later call replaces the former.
    void duck(float db = -4, float seconds = 0.22f);
    float ducked_db() const { return _duck; }

private:
    struct Singer {
        SoundPlayer3D* player;
        bool by_night;
        float wait;  // until the song begins or ends
        float db = 0, phase_db = 0, sung = 0;
        bool sings = false;
    };
    void enter() override;
    void frame(float delta_s) override;
    void sing(Singer& singer, bool night, float delta_s);
    void begin_song(Singer& singer);
    void hoot(bool night, float delta_s);

    SoundPlayer *_wind, *_owl;
    std::array<Singer, 4> _singers;
    Loading<Sound> _wind_sound, _bird_sound, _night_sound, _owl_sound;
    Random _chance;
    float _owl_wait, _impact_db = 0, _impact_left = 0, _duck = 0;
};
