#include "engine/audio/sound.h"

#include <mpg123.h>
#include <vorbis/vorbisfile.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>

namespace {

int16_t sample_of(float v) { return std::isfinite(v) ? static_cast<int16_t>(std::lround(std::clamp(v, -1.0f, 1.0f) * 32767)) : int16_t(0); }

constexpr size_t MOST_SAMPLES = size_t(96) << 20;  // half an hour of speech: beyond it a file is not meant for us

// Every page has a checksum. The decoder would leave damaged ones out without a word.
bool sound_pages(std::string_view bytes) {
    static constexpr auto TABLE = [] {
        std::array<uint32_t, 256> table{};
        for (uint32_t i = 0; i < 256; ++i) {
            table[i] = i << 24;
            for (int bit = 0; bit < 8; ++bit) table[i] = table[i] << 1 ^ (table[i] >> 31 ? 0x04C11DB7u : 0);
        }
        return table;
    }();
    constexpr size_t HEADER = 27, SUM = 22;
    for (size_t at = 0; at < bytes.size();) {
        if (bytes.substr(at, 4) != "OggS" || bytes.size() - at < HEADER) return false;
        size_t length = HEADER + static_cast<uint8_t>(bytes[at + HEADER - 1]);
        if (length > bytes.size() - at) return false;
        for (const char part : bytes.substr(at + HEADER, length - HEADER)) length += static_cast<uint8_t>(part);
        if (length > bytes.size() - at) return false;
        uint32_t sum = 0, told = 0;
        for (size_t i = 0; i < length; ++i) {
            const uint8_t byte = i - SUM < 4 ? 0 : static_cast<uint8_t>(bytes[at + i]);
            sum = sum << 8 ^ TABLE[sum >> 24 ^ byte];
        }
        for (size_t i = 4; i-- > 0;) told = told << 8 | static_cast<uint8_t>(bytes[at + SUM + i]);
        if (sum != told) return false;
        at += length;
    }
    return true;
}

// What is still to be read of a file in memory.
size_t read_some(void* to, size_t size, size_t count, void* from) {
    auto& left = *static_cast<std::string_view*>(from);
    const size_t bytes = std::min(size * count, left.size());
    std::memcpy(to, left.data(), bytes);
    left.remove_prefix(bytes);
    return bytes / size;
}

const char* read_vorbis(std::string_view bytes, Sound& sound) {
    if (!sound_pages(bytes)) return "cut off or damaged";
    OggVorbis_File file;
    if (ov_open_callbacks(&bytes, &file, nullptr, 0, {&read_some, nullptr, nullptr, nullptr}) != 0) return "no Ogg Vorbis";
    const std::unique_ptr<OggVorbis_File, decltype(&ov_clear)> closes(&file, &ov_clear);
    const vorbis_info first = *ov_info(&file, -1);
    if (first.rate < 1000 || first.rate > 192000 || first.channels < 1) return "of a strange rate";
    sound.rate = static_cast<int>(first.rate);
    sound.channels = std::min(first.channels, 2);
    for (;;) {
        float** part = nullptr;
        int stream = 0;
        const long frames = ov_read_float(&file, &part, 4096, &stream);
        if (frames == 0) return nullptr;
        if (frames < 0) return "cut off or damaged";
        if (stream > 0) return "several sounds in one";
        for (long i = 0; i < frames; ++i)
            for (int c = 0; c < sound.channels; ++c) sound.samples.push_back(sample_of(part[c][i]));
        if (sound.samples.size() > MOST_SAMPLES) return "too long";
    }
}

const char* read_mp3(std::string_view bytes, Sound& sound) {
    static const int ready = mpg123_init();
    const std::unique_ptr<mpg123_handle, decltype(&mpg123_delete)> file(mpg123_new(nullptr, nullptr), &mpg123_delete);
    if (ready != MPG123_OK || !file) return "not readable here";
    mpg123_param(file.get(), MPG123_ADD_FLAGS, MPG123_QUIET, 0);
    const auto* data = reinterpret_cast<const unsigned char*>(bytes.data());
    if (mpg123_open_feed(file.get()) != MPG123_OK || mpg123_feed(file.get(), data, bytes.size()) != MPG123_OK) return "no MP3";
    for (int16_t part[8192];;) {
        size_t done = 0;
        const int state = mpg123_read(file.get(), reinterpret_cast<unsigned char*>(part), sizeof part, &done);
        if (state == MPG123_NEW_FORMAT) {
            long rate = 0;
            int encoding = 0;
            mpg123_getformat(file.get(), &rate, &sound.channels, &encoding);
            if (!sound.samples.empty() || encoding != MPG123_ENC_SIGNED_16) return "of a strange kind";
            sound.rate = static_cast<int>(rate);
        }
        sound.samples.insert(sound.samples.end(), part, part + done / sizeof *part);
        if (sound.samples.size() > MOST_SAMPLES) return "too long";
        if (state == MPG123_NEED_MORE || state == MPG123_DONE) return nullptr;
        if (state != MPG123_OK && state != MPG123_NEW_FORMAT) return "cut off or damaged";
    }
}

bool looks_like_mp3(std::string_view bytes) {
    return bytes.substr(0, 3) == "ID3" || (bytes.size() > 2 && bytes[0] == '\xFF' && (bytes[1] & 0xE6) == 0xE2);  // a frame of layer III
}

template <class T> T load_as(const char* from) {
    T value;
    std::memcpy(&value, from, sizeof value);
    return value;
}

int16_t sample(const char* from, int format, int bits) {
    constexpr int FLOATS = 3;
    if (format == FLOATS) return sample_of(load_as<float>(from));
    if (bits == 8) return static_cast<int16_t>((static_cast<uint8_t>(*from) - 128) * 256);
    return load_as<int16_t>(from + bits / 8 - 2);  // the two upper bytes
}

const char* read_wav(std::string_view bytes, Sound& sound) {
    int format = 0, channels = 0, bits = 0;
    for (size_t at = 12; at + 8 <= bytes.size();) {
        const std::string_view name = bytes.substr(at, 4);
        const size_t length = std::min<size_t>(load_as<uint32_t>(&bytes[at + 4]), bytes.size() - at - 8);
        const char* body = bytes.data() + at + 8;
        if (name == "fmt " && length >= 16) {
            format = load_as<uint16_t>(body);
            channels = load_as<uint16_t>(body + 2);
            sound.rate = static_cast<int>(std::min(load_as<uint32_t>(body + 4), 1000000u));
            bits = load_as<uint16_t>(body + 14);
            if (format == 0xFFFE && length >= 26) format = load_as<uint16_t>(body + 24);
        } else if (name == "data") {
            const bool whole = format == 1 && (bits == 8 || bits == 16 || bits == 24 || bits == 32), floats = format == 3 && bits == 32;
            if (!(whole || floats) || channels < 1 || channels > 8 || sound.rate < 1000 || sound.rate > 192000)
                return "a WAV of an unknown kind";
            const size_t step = static_cast<size_t>(bits / 8), frame = step * static_cast<size_t>(channels);
            sound.channels = std::min(channels, 2);
            if (length / step > MOST_SAMPLES) return "too long";
            for (size_t i = 0; i + frame <= length; i += frame)
                for (int c = 0; c < sound.channels; ++c)
                    sound.samples.push_back(sample(body + i + static_cast<size_t>(c) * step, format, bits));
            return nullptr;
        }
        at += 8 + length + (length & 1);
    }
    return "a WAV without samples";
}

}  // namespace

SoundPtr ResourceKind<Sound>::read(std::string_view bytes, const std::string& path, std::string& error) {
    auto sound = std::make_shared<Sound>();
    sound->path = path;
    const char* fault = "neither Ogg Vorbis, MP3 nor WAV";
    if (bytes.size() < (size_t(1) << 30)) {
        if (bytes.substr(0, 4) == "OggS") fault = read_vorbis(bytes, *sound);
        else if (looks_like_mp3(bytes)) fault = read_mp3(bytes, *sound);
        else if (bytes.size() > 12 && bytes.substr(0, 4) == "RIFF" && bytes.substr(8, 4) == "WAVE") fault = read_wav(bytes, *sound);
    }
    if (!fault && sound->samples.empty()) fault = "empty";
    if (!fault) {
        sound->samples.shrink_to_fit();
        return sound;
    }
    error = fault;
    return nullptr;
}

SoundPtr ResourceKind<Sound>::stand_in(const std::string& path) {
    auto silence = std::make_shared<Sound>();
    silence->path = path;
    return silence;
}
