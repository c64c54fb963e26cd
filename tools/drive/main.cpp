// ./drive SCRIPT: the client that plays by script. The commands stand in tools/drive/commands.cpp.
#include "base/log.h"
#include "base/memory.h"
#include "base/text.h"
#include "server/arguments.h"
#include "tools/drive/script.h"

#include <cstdio>
#include <cstdlib>
#include <cstring>

namespace {

constexpr const char* HELP = R"(./drive SCRIPT [options]
  --size 1280x720            of the pictures
  --phone 390x844            plays on a touch screen of that size; 390x844@2 with so many pixels a unit
  --out FOLDER               where pictures go (out)
  --server ADDRESS           play there, not in a fresh town of this run's own
  --server-options "..."     of that town: --farms N --players N --seed N --bare --with LIST
  --chance N                 repeats what a run drew by chance, as a failed one tells
  --compare FOLDER           fails when a place looks otherwise than the small copy kept there
  --accept FOLDER            keeps small copies there instead
  --draw                     draw every frame, for measuring
  --verbose                  show the game's own log
)";

bool read_town(const std::string& text, ServerOptions& town) {
    // The script's own parser cuts the text into words. The pointers gathered below point into
    // these lines, so the lines must stay unchanged until the last option is read.
    const std::vector<Command> lines = parse_script(text);
    std::vector<const char*> words;
    for (const Command& line : lines)
        for (const std::string& word : line.words) words.push_back(word.c_str());
    // The loop has no step of its own: --bare moves on by one word here, and read_town_option gets
    // the position to move it past what it read. Empty text gives no words and leaves the town as
    // it was.
    for (int at = 0; at < static_cast<int>(words.size());) {
        if (!std::strcmp(words[static_cast<size_t>(at)], "--bare")) {
            town.settled = false;
            ++at;
        } else if (const std::string error = read_town_option(static_cast<int>(words.size()), words.data(), at, town); !error.empty()) {
            std::fprintf(stderr, "%s\n", error.c_str());
            return false;
        }
    }
    return true;
}

}  // namespace

int main(int count, char** arguments) {
    keep_unused_memory();
    fetch_memory(32);
    DriveOptions options;
    bool good = true, verbose = false;
    // Stops at the first option that cannot be read. Options without a value are dealt with first,
    // since everything further down takes the next word.
    for (int i = 1; i < count && good; ++i) {
        const std::string name = arguments[i];
        if (name == "--draw") {
            options.draw = true;
            continue;
        }
        if (name == "--verbose") {
            verbose = true;
            continue;
        }
        // A word without dashes is the script; if there are several, the last one counts.
        if (!name.starts_with("--")) {
            options.script = name;
            continue;
        }
        // Moves i onto the value, so the loop does not read it again as an option: with --size
        // 1280x720 the next round starts after the size. A missing or empty value is an error
        // except for --server-options, whose text may be empty. --compare and --accept share one
        // folder, so the later of them decides.
        const std::string value = i + 1 < count ? arguments[++i] : "";
        if (value.empty() && name != "--server-options") good = false;
        else if (name == "--chance") options.chance = std::strtoull(value.c_str(), nullptr, 10);
        else if (name == "--size") good = read_size(value, options.size);
        else if (name == "--phone") good = read_phone(value, options);
        else if (name == "--out") options.out = value;
        else if (name == "--compare" || name == "--accept") options.kept = value, options.accept = name == "--accept";
        else if (name == "--server") options.server = value;
        else if (name == "--server-options") good = read_town(value, options.town);
        else good = false;
    }
    // Options without a script are refused too. Help goes to the error stream and the program ends
    // with 2, before any drive is made.
    if (!good || options.script.empty()) {
        std::fputs(HELP, stderr);
        return 2;
    }
    // Set before the drive is made, so that --verbose also holds for what is logged while it is
    // built.
    log_to_console(verbose);
    Drive drive(options);
    return drive.run();
}
