// Sound: the samples of one sound file, shared and unchanging. Played by SoundPlayer and SoundPlayer3D.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

struct Sound {
    std::string path;
    int rate = 44100;                 // frames a second
    int channels = 1;                 // 1 or 2
    std::vector<int16_t> samples;     // channels interleaved

    int64_t frames() const { return static_cast<int64_t>(samples.size()) / channels; }
    float length_s() const { return static_cast<float>(frames()) / static_cast<float>(rate); }
};
using SoundPtr = std::shared_ptr<const Sound>;

// Ogg Vorbis and WAV. A damaged file gives an error text and a sound without samples, which plays as silence
// and is over at once.
struct SoundResult {
    std::shared_ptr<Sound> sound;     // never nullptr
    std::string error;
};
SoundResult read_sound(std::string_view bytes, const std::string& path);
