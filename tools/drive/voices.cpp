// Commands of the microphone and the ears.
#include "tools/drive/heard.h"
#include "tools/drive/script.h"

#include "base/files.h"
#include "base/text.h"

#include <algorithm>
#include <cstdio>

namespace {

// Beside the script; nullptr when it is none.
SoundPtr said_in(const std::string& script, const std::string& name) {
    // "scripts/talk.txt" and "hello.wav" give "scripts/hello.wav". Without a slash rfind gives
    // npos, which plus 1 is 0, so the name stands alone.
    const std::string path = script.substr(0, script.rfind('/') + 1) + name;
    const auto bytes = read_file(path);
    std::string error;
    return bytes ? ResourceKind<Sound>::read(*bytes, path, error) : nullptr;
}

}  // namespace

std::string Drive::speak(const Command& c) {
    const SoundPtr words = said_in(_options.script, c.words[1]);
    if (!words) return "no such sound";
    player().speak(words);
    return "";
}

std::string Drive::listen(const Command&) {
    player().listen();
    return "";
}

std::string Drive::heard(const Command& c) {
    const SoundPtr words = said_in(_options.script, c.words[1]);
    double least = 0;
    if (!words || !parse_number(c.words[2], least)) return "which sound, and how many of 100?";
    const std::string name = player().net().username();
    write_wav(_options.out + "/heard_" + name + ".wav", player().heard());
    const HeardWords got = compare_words(*words, player().heard());
    double spoken = 0;
    for (const auto& other : _players) spoken = std::max(spoken, other->spoke_at);
    // How long the player had listened when the latest speech began. Taken off below, so that with
    // 2 s here a late_s of 2.15 is told as 150 ms.
    const double before = spoken - player().listens_since;
    char told[200];
    std::snprintf(told, sizeof told, "%.1f of 100 pieces, left %.3f, right %.3f, %.0f ms late, at the end %.0f ms", got.whole * 100,
                  got.left, got.right, (got.late_s - before) * 1000, (got.latest_s - before) * 1000);
    std::printf("%s heard %s: %s\n", name.c_str(), c.words[1].c_str(), told);
    std::fflush(stdout);
    const std::string side = c.words.size() > 4 ? c.words[4] : "";
    // A side must be louder by more than a tenth: left 0.5 against right 0.4 passes, as 0.44 is
    // less. With no side named, either will do.
    const bool from_there = side == "left" ? got.left > got.right * 1.1f : side != "right" || got.right > got.left * 1.1f;
    // A least of 0 turns the question round: then fewer than 2 of 100 pieces may be heard.
    const bool enough = least > 0 ? got.whole * 100 >= least : got.whole < 0.02;
    return enough && from_there ? "" : told;
}
