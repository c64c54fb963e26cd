// What came of spoken words at the other end: piece by piece of 20 ms, how many arrived whole, from which side, how late.
#pragma once

#include "engine/audio/sound.h"

#include <vector>

struct HeardWords {
    float whole = 0;            // share of the pieces that were said aloud
    float left = 0, right = 0;  // loudness while something was heard
    float late_s = 0;           // from the said file's beginning to the heard one's, in the middle of all pieces
    float latest_s = 0;         // of the last pieces
};
// `heard`: left and right in turn, at 48000 Hz.
HeardWords compare_words(const Sound& said, const std::vector<float>& heard);
bool write_wav(const std::string& path, const std::vector<float>& heard);
