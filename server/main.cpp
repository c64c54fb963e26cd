// The local game server: ./serve --help tells its options.
#include "base/files.h"
#include "base/text.h"
#include "server/network.h"

#include <cstdio>
#include <cstring>

namespace {

constexpr const char* HELP = R"(The game server of Tillbrook.
  --folder DIR   where the town is kept (made when it is missing)
  --port N       8787
  --host ADDR    127.0.0.1; 0.0.0.0 lets other machines in
  --seed N       of a new town
  --farms N      N plots are lived-in farms
  --players N    N simulated players walk, work and chat
  --settled      new accounts start on a plot with soil, tools and wheat seeds
  --web DIR      the browser's build, served at /
)";

struct Settings {
    ServerOptions town;
    NetworkOptions network;
};

bool whole(const char* text, int64_t low, int64_t high, int64_t& to) {
    double number;
    if (!text || !parse_number(text, number) || number != static_cast<double>(static_cast<int64_t>(number)) ||
        number < static_cast<double>(low) || number > static_cast<double>(high)) return false;
    to = static_cast<int64_t>(number);
    return true;
}

// "" when all arguments are understood.
std::string read_arguments(int count, char** arguments, Settings& to) {
    to.town.folder = user_path("town");
    to.network.web_folder = program_folder() + "web";
    for (int i = 1; i < count; ++i) {
        const std::string name = arguments[i];
        if (name == "--settled") { to.town.settled = true; continue; }
        const char* value = i + 1 < count ? arguments[++i] : nullptr;
        int64_t number = 0;
        bool fits = value != nullptr;
        if (name == "--folder" && fits) to.town.folder = value;
        else if (name == "--host" && fits) to.network.host = value;
        else if (name == "--web" && fits) to.network.web_folder = value;
        else if (name == "--port" && (fits = whole(value, 1, 65535, number))) to.network.port = static_cast<uint16_t>(number);
        else if (name == "--seed" && (fits = whole(value, 1, INT64_C(1) << 50, number))) to.town.seed = number;
        else if (name == "--farms" && (fits = whole(value, 0, 100, number))) to.town.farms = static_cast<int>(number);
        else if (name == "--players" && (fits = whole(value, 0, 1000, number))) to.town.players = static_cast<int>(number);
        else return (fits ? "unknown option: " : "no good value for ") + name;
    }
    return "";
}

}  // namespace

int main(int count, char** arguments) {
    if (count == 2 && !std::strcmp(arguments[1], "--help")) return std::fputs(HELP, stdout) < 0;
    Settings settings;
    std::string error = read_arguments(count, arguments, settings);
    if (!error.empty()) {
        std::fprintf(stderr, "%s\n%s", error.c_str(), HELP);
        return 2;
    }
    if (auto server = GameServer::open(settings.town, error)) error = serve(*server, settings.network);
    if (!error.empty()) std::fprintf(stderr, "The server cannot run: %s\n", error.c_str());
    return error.empty() ? 0 : 1;
}
