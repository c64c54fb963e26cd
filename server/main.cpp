// The local game server: ./serve --help tells its options.
#include "base/files.h"
#include "base/text.h"
#include "server/arguments.h"
#include "server/beginnings.h"
#include "server/network.h"

#include <unistd.h>
#include <cstdio>
#include <cstring>

namespace {

// This is a printf format with one %s, filled by beginnings_help. A percent sign meant as text
// would have to be written twice.
constexpr const char* HELP = R"(The game server of Tillbrook.
  --folder DIR   where the town is kept (made when it is missing)
  --port N       8787
  --host ADDR    127.0.0.1; 0.0.0.0 lets other machines in
  --seed N       of a new town
  --farms N      N plots are lived-in farms
  --players N    N simulated players walk, work and chat
  --admin NAMES  these accounts look after the town, such as ana,ben; all others do not
  --settled      new accounts start on a plot with soil, tools, wheat seeds and a dog
  --with LIST    what they have besides, such as gold=500,land:
%s  --community-login  players can sign in on a page that asks for no more than a name: on this computer only
  --voice-relays LIST  addresses of STUN servers, for browsers that find no way to each other
  --web DIR      the browser's build, served at /
)";

struct Settings {
    ServerOptions town;
    NetworkOptions network;
};

// "" when all arguments are understood.
std::string read_arguments(int count, char** arguments, Settings& to) {
    // The defaults come first, so that the options read below can replace them.
    to.town.folder = user_path("town");
    to.network.web_folder = program_folder() + "web";
    for (int at = 1; at < count;) {
        const std::string name = arguments[at];
        if (name != "--folder" && name != "--host" && name != "--web" && name != "--port" && name != "--voice-relays") {
            // The position is passed along because read_town_option has to move it past what it
            // read; the loop itself does not step. The options handled here take two places, the
            // name and its value.
            const std::string error = read_town_option(count, arguments, at, to.town);
            if (!error.empty()) return error;
            continue;
        }
        const char* value = at + 1 < count ? arguments[at + 1] : nullptr;
        int64_t port = 0;
        // The range is checked before the number is narrowed to 16 bits, where 70000 would
        // otherwise turn into another port. An option in last place has no value and is refused as
        // well.
        if (!value || (name == "--port" && !read_whole(value, 1, 65535, port))) return "no good value for " + name;
        if (name == "--port") to.network.port = static_cast<uint16_t>(port);
        else if (name == "--voice-relays") to.network.voice_relays = value;
        else (name == "--folder" ? to.town.folder : name == "--host" ? to.network.host : to.network.web_folder) = value;
        at += 2;
    }
    return "";
}

// The program of this name as it lies there now, perhaps a newer one. Comes back only when that cannot be started.
std::string begin_anew(char** arguments) {
    // Keeps what follows the last slash: "./bin/serve" gives "serve". Without a slash, rfind gives
    // npos, and adding 1 wraps to 0, so the whole name is used.
    const std::string name = arguments[0], program = program_folder() + name.substr(name.rfind('/') + 1);
    // execv replaces the process without writing out buffered output, which would be lost.
    std::fflush(nullptr);
    ::execv(program.c_str(), arguments);
    return program + " does not start again";
}

}  // namespace

int main(int count, char** arguments) {
    // printf gives a negative number on failure, so the exit code is 0 when the help was printed
    // and 1 when it was not.
    if (count == 2 && !std::strcmp(arguments[1], "--help")) return std::printf(HELP, beginnings_help().c_str()) < 0;
    Settings settings;
    std::string error = read_arguments(count, arguments, settings);
    if (!error.empty()) {
        std::fprintf(stderr, "%s\n", error.c_str());
        std::fprintf(stderr, HELP, beginnings_help().c_str());
        // Arguments that are not understood end with 2, a server that cannot run with 1.
        return 2;
    }
    // Badges are told in words: the tables' Spanish ones.
    for (const char* table : {"locale/achievements.csv", "locale/items.csv", "locale/ui.csv", "locale/errors.csv"})
        translations().add_csv(read_file(data_path(table)).value_or(""));
    settings.town.only_here = only_this_computer(settings.network.host);
    // The page's address is put together after all arguments are read, because the port may be
    // given after the option that asks for the page. The host likewise decides only now whether
    // other computers can reach it.
    if (!settings.town.community_page.empty()) {
        settings.town.community_page = "http://127.0.0.1:" + std::to_string(settings.network.port) + "/community";
        if (!settings.town.only_here) error = "--community-login lets anybody in by a name, so no other computer may reach the server";
    }
    // Kept outside because the server's scope ends with the block below. begin_anew runs after
    // that, not while the server is still open.
    bool restarts = false;
    if (error.empty())
        if (auto server = GameServer::open(settings.town, error)) {
            error = serve(*server, settings.network);
            restarts = server->restarts();
        }
    // When this succeeds it does not return, since the new program takes over the process. Getting
    // past it means that the start failed, and error then says so.
    if (restarts) error = begin_anew(arguments);
    if (!error.empty()) std::fprintf(stderr, "The server cannot run: %s\n", error.c_str());
    return error.empty() ? 0 : 1;
}
