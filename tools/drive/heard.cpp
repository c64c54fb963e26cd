/*
 * Finds spoken words again in what was heard and measures how much came through, how late and how
 * loud on each side. Both sounds are averaged down to one channel at 8000 Hz, and the said one is
 * then walked in pieces of 160 samples. The first good match, searched for widely, gives a shift;
 * later pieces are looked for only near it. The loudness of the sides comes from the heard samples
 * as they were. Those samples can also be written out as a 16 bit stereo WAV file.
 */
#include "tools/drive/heard.h"

#include "base/files.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace {

constexpr int RATE = 8000, PIECE = RATE / 50, HEARD_RATE = 48000;
constexpr float ALOUD = 0.03f, LIKE = 0.8f;

// Averages are enough here: what matters lies below 3 kHz.
template <class At> std::vector<float> slowed(size_t count, int rate, At at) {
    std::vector<float> out;
    const double step = static_cast<double>(rate) / RATE;
    // At 48000 Hz a step is 6 samples; at 44100 it is 5.5125, so groups have 5 or 6. An incomplete
    // group at the end is dropped. For rates below 8000 the group still has one sample, which
    // keeps the division sound.
    for (double from = 0; from + step <= static_cast<double>(count); from += step) {
        float sum = 0;
        const auto first = static_cast<size_t>(from), last = std::max(first + 1, static_cast<size_t>(from + step));
        for (size_t i = first; i < last; ++i) sum += at(i);
        out.push_back(sum / static_cast<float>(last - first));
    }
    return out;
}

// The score does not depend on loudness: 1, 2 against 2, 4 gives 10 / sqrt(5 * 20) = 1. The tiny
// starting values keep silence from dividing by zero.
float alike(const float* a, const float* b, int count) {
    float ab = 0, aa = 1e-9f, bb = 1e-9f;
    for (int i = 0; i < count; ++i) {
        ab += a[i] * b[i];
        aa += a[i] * a[i];
        bb += b[i] * b[i];
    }
    return ab / std::sqrt(aa * bb);
}

float loudness(const float* a, int count) {
    float sum = 0;
    for (int i = 0; i < count; ++i) sum += a[i] * a[i];
    return std::sqrt(sum / static_cast<float>(count));
}

// The place where the piece fits best, among all between the two.
int best_place(const float* piece, int length, const std::vector<float>& in, int from, int to, float& fit) {
    // Stays -1, with a fit of 0, when nothing scores above 0 or the range is empty.
    int best = -1;
    fit = 0;
    for (int at = std::max(from, 0); at < std::min(to, static_cast<int>(in.size()) - length); ++at)
        if (const float now = alike(piece, in.data() + at, length); now > fit) {
            fit = now;
            best = at;
        }
    return best;
}

}  // namespace

HeardWords compare_words(const Sound& said, const std::vector<float>& heard) {
    const std::vector<float> words = slowed(static_cast<size_t>(said.frames()), said.rate, [&](size_t i) {
        return static_cast<float>(said.samples[i * static_cast<size_t>(said.channels)]) / 32768;
    });
    const std::vector<float> ear = slowed(heard.size() / 2, HEARD_RATE, [&](size_t i) { return (heard[2 * i] + heard[2 * i + 1]) / 2; });
    HeardWords result;
    std::vector<float> late;
    int aloud = 0, whole = 0, shift = -1;
    for (int at = 0; at + PIECE <= static_cast<int>(words.size()); at += PIECE) {
        // Pauses in the speech are left out of the count, so they do not lower the share that
        // arrived.
        if (loudness(words.data() + at, PIECE) < ALOUD) continue;
        ++aloud;
        float fit = 0;
        if (shift < 0) {
            // Where it begins: half a second of it, anywhere.
            const int length = std::min(RATE / 2, static_cast<int>(words.size()) - at);
            // Nothing is heard before it is said, so the search starts at the piece's own place.
            // The first shift is thus never negative, and -1 can stand for "not found yet".
            const int place = best_place(words.data() + at, length, ear, at, static_cast<int>(ear.size()), fit);
            if (place < 0 || fit < LIKE) continue;
            shift = place - at;
        }
        // Looks 1000 samples, an eighth of a second, to either side of the expected place.
        const int place = best_place(words.data() + at, PIECE, ear, at + shift - RATE / 8, at + shift + RATE / 8, fit);
        if (fit < LIKE) continue;
        ++whole;
        // Vowels fit at every one of their beats: only a clear difference moves the rest.
        if (alike(words.data() + at, ear.data() + at + shift, PIECE) < LIKE) shift = place - at;
        late.push_back(static_cast<float>(shift) / RATE);
    }
    // Also covers speech without a loud piece, where the share below would divide by zero.
    if (late.empty()) return result;
    result.whole = static_cast<float>(whole) / static_cast<float>(aloud);
    result.latest_s = late.back();
    // This reorders the list, so the last delay had to be read before it.
    std::nth_element(late.begin(), late.begin() + static_cast<std::ptrdiff_t>(late.size() / 2), late.end());
    result.late_s = late[late.size() / 2];
    for (size_t i = 0; i < heard.size(); i += 2) {
        result.left += heard[i] * heard[i];
        result.right += heard[i + 1] * heard[i + 1];
    }
    const float count = static_cast<float>(heard.size()) / 2;
    result.left = std::sqrt(result.left / count);
    result.right = std::sqrt(result.right / count);
    return result;
}

bool write_wav(const std::string& path, const std::vector<float>& heard) {
    // The dots hold room for numbers that put() writes over at fixed places; the header is 44
    // bytes long. They are copied as memory holds them, which suits WAV on a little-endian
    // machine.
    std::string bytes = "RIFF....WAVEfmt ....................data....";
    const auto put = [&](size_t at, uint32_t value, int size) { std::memcpy(bytes.data() + at, &value, static_cast<size_t>(size)); };
    const auto length = static_cast<uint32_t>(heard.size() * 2);
    // Counts what follows the first 8 bytes: 10 heard values are 20 bytes of sound, so 56 stands
    // here.
    put(4, length + 36, 4);
    put(16, 16, 4);
    put(20, 1, 2);
    put(22, 2, 2);
    put(24, HEARD_RATE, 4);
    put(28, HEARD_RATE * 4, 4);
    put(32, 4, 2);
    put(34, 16, 2);
    put(40, length, 4);
    for (const float value : heard) {
        // Clamped first, because a value beyond 1 would not fit into 16 bits.
        const auto sample = static_cast<int16_t>(std::clamp(value, -1.0f, 1.0f) * 32767);
        bytes.append(reinterpret_cast<const char*>(&sample), 2);
    }
    return bool(write_file(path, bytes));
}
