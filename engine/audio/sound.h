// Sound: the samples of one sound file, shared and unchanging. Played by SoundPlayer and SoundPlayer3D.
//
//   SoundPtr click = load<Sound>("assets/audio/ui/click.ogg");
//
// Ogg Vorbis, MP3 and WAV. A missing or damaged file is named in the log and gives silence that is over at once.
#pragma once

#include "engine/resources/load.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

class LiveSound;

struct Sound {
    std::string path;
    int rate = 44100;                 // frames a second
    int channels = 1;                 // 1 or 2
    std::vector<int16_t> samples;     // channels interleaved
    std::shared_ptr<LiveSound> live;  // instead of them: what comes while it plays, until it is stopped

    int64_t frames() const { return static_cast<int64_t>(samples.size()) / channels; }
    float length_s() const { return static_cast<float>(frames()) / static_cast<float>(rate); }
};
using SoundPtr = std::shared_ptr<const Sound>;

template <> struct ResourceKind<Sound> {
    static SoundPtr read(std::string_view bytes, const std::string& path, std::string& error);
    static SoundPtr stand_in(const std::string& path);
};
