/*
 * Plays a script of commands on game clients, beside a town in this process or a server at a given
 * address. run() parses the script, begin() readies the folder, the chance, the clocks, the town
 * and the first player, and then run_command() finds each command in a table and calls its method.
 * A method answers an empty text when its line held; other words are printed and end the run.
 * Commands that need time to pass go through until(), which calls frame() again and again, and
 * there the clocks, the town and the players move on by the same step.
 */
#include "tools/drive/script.h"

#include "base/files.h"
#include "base/jobs.h"
#include "base/log.h"
#include "base/random.h"
#include "base/text.h"
#include "base/time.h"
#include "game/common/driving.h"
#include "game/vehicles/farm_vehicle.h"

#include <unistd.h>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <thread>

namespace {
constexpr float FRAME_S = 1.0f / 60;
constexpr int SELDOM = 45;  // one picture in so many frames, for whoever plays fast
#ifdef __EMSCRIPTEN__
constexpr bool BACKGROUND = false;  // the frames themselves load
#else
constexpr bool BACKGROUND = true;
#endif
constexpr double START_OF_TIME = 1'798'000'000;  // every run begins on the same day
}

// "1280x720" splits at the x into 1280 and 720; each side must lie within 64 and 8192. The size is
// written before that range is checked, so it counts only when the answer is true.
bool read_size(const std::string& text, IVec2& size) {
    const size_t x = text.find('x');
    double w = 0, h = 0;
    if (x == std::string::npos || !parse_number(text.substr(0, x), w) || !parse_number(text.substr(x + 1), h)) return false;
    size = {static_cast<int>(w), static_cast<int>(h)};
    return w >= 64 && h >= 64 && w <= 8192 && h <= 8192;
}

// In "390x844@2" the text before the @ becomes the size and the 2 the scale, which must lie within
// 1 and 4. Without an @ the whole text is the size and the scale is 1.
bool read_phone(const std::string& text, DriveOptions& options) {
    const size_t at = text.find('@');
    double scale = 1;
    options.phone = true;
    if (at != std::string::npos && (!parse_number(text.substr(at + 1), scale) || scale < 1 || scale > 4)) return false;
    options.scale = static_cast<float>(scale);
    return read_size(text.substr(0, at), options.size);
}

Drive::Drive(const DriveOptions& options) : _options(options) {
    // mkdtemp writes the name it found over the six X, so this must be an array of our own. When
    // it fails, _folder stays empty and begin() refuses to go on.
    char folder[] = "/tmp/tillbrook-drive-XXXXXX";
    if (mkdtemp(folder)) _folder = folder;
}

// The players go first, because their connections may come from the town's sockets, and the folder
// goes last, because both keep their files in it.
Drive::~Drive() {
    _players.clear();
    _town.reset();
    if (!_folder.empty()) remove_folder(_folder);
}

// With a server address there is no town: the answer is "" and _town stays null, which is why
// others test it first. The folder is the same at each call, so a town opened later starts from
// what the one before left there.
std::string Drive::open_town() {
    if (!_options.server.empty()) return "";
    std::string error;
    ServerOptions town = _options.town;
    town.folder = _folder + "/town";
    make_folders(town.folder);
    _town = MemoryTown::open(town, error);
    return error;
}

std::string Drive::add_player(const std::string& name) {
    PlayerSettings settings;
    settings.name = name;
    // Numbered by how many there are already, "player0" and then "player1", so that two clients
    // never share their files.
    settings.user_folder = _folder + "/player" + std::to_string(_players.size()) + "/";
    settings.size = _options.size;
    settings.phone = _options.phone;
    settings.scale = _options.scale;
    settings.draw = _options.draw;
    static SocketMaker network;
    // A function and not a fixed pointer, because _town is replaced at a restart and is null after
    // "server kill". The maker for a real server is static, so it outlives the players that hold
    // its address.
    settings.server = [this]() -> SocketMaker* { return !_options.server.empty() ? &network : _town ? &_town->sockets() : nullptr; };
    if (_town) settings.http = &_http;
    settings.server_url = _options.server.empty() ? "ws://127.0.0.1:8787/ws" : _options.server;
    std::string error;
    auto player = DrivenPlayer::start(settings, error);
    if (!player) return error;
    _players.push_back(std::move(player));
    _current = _players.size() - 1;
    return "";
}

// The world leaves out what is more than four steps behind, so higher speeds only wait less.
float Drive::frame_s() const { return FRAME_S * std::min(_speed, 4.0f); }

// Time is turned by hand, so it runs as fast as the machine allows. Only while something loads in the background or
// a real server is spoken to does it keep to the real clock.
void Drive::frame() {
    const Stopwatch watch;
    const float delta_s = frame_s();
    const bool real = !_options.server.empty();
    if (!real) advance_clocks(delta_s);
    if (_town) _town->advance(delta_s);
    // The old town is kept until it has been restarting for more than a second of the game. It is
    // dropped before open_town(), or two towns would be open on one folder for a moment.
    if (_town && _town->server().restarts()) _town_rests_s += delta_s;
    if (_town_rests_s > 1) {  // as long as a new one takes to start
        _town_rests_s = 0;
        _town.reset();
        if (const std::string error = open_town(); !error.empty()) std::fprintf(stderr, "the town does not come back: %s\n", error.c_str());
    }
    // Up to speed 4 each frame is drawn, if drawing is asked for at all. Above that _left_out
    // counts up, and the 45th frame is drawn and starts the count again.
    const bool draws = _options.draw && (_speed <= 4 || ++_left_out >= SELDOM);
    if (draws) _left_out = 0;
    for (size_t i = 0; i < _players.size(); ++i) {
        _players[i]->client().set_drawing(draws);
        // The other players still get this frame; until() sees _ended afterwards and stops, and
        // run() reports it.
        if (!_players[i]->run_frame(delta_s)) _ended = true;
    }
    player().client().make_current();  // whose words the script reads now
    if (!real && (waiting_jobs() == 0 || !BACKGROUND) && !_options.draw) return;
    // At speed 1 a frame lasts 16.7 ms, so after 5 ms of work about 11.7 ms are left to sleep.
    const double rest_s = delta_s / _speed - watch.ms() / 1000;
    if (rest_s > 0) std::this_thread::sleep_for(std::chrono::duration<double>(rest_s));
}

// The condition is asked before the time, so one that holds already costs no frame, and it is
// asked once more after the last frame. The seconds are those of the game: 0.1 s at speed 1 is six
// frames, however long they really take.
bool Drive::until(const std::function<bool()>& done, double seconds) {
    for (double passed = 0;; passed += frame_s()) {
        if (done()) return true;
        if (passed >= seconds || _ended) return false;
        frame();
    }
}

// Keeps the place of this command itself. When laps() goes back to it, the loop in run() still
// adds one, so the round begins with the command after it and the count is not cleared again.
std::string Drive::lap(const Command&) {
    _lap_from = _at;
    _laps = 0;
    return "";
}

// With "laps 3" the count is 1 and then 2, both below 3, so it goes back twice; at 3 it goes on,
// and the commands between have run three times.
std::string Drive::laps(const Command& c) {
    double wanted = 0;
    if (!parse_number(c.words[1], wanted)) return "how many?";
    if (static_cast<double>(++_laps) < wanted) _at = _lap_from;
    return "";
}

void Drive::run_for(double seconds) {
    until([] { return false; }, seconds);
}

std::string Drive::begin() {
    if (_folder.empty()) return "there is no room for this run's files in /tmp";
    make_folders(_options.out);
    // A chance of 0 is replaced by a drawn one and kept, so that run() can print the number that
    // repeats a failed run. The seed is set before the town and the player are made, so that it
    // covers their start too.
    if (!_options.chance) _options.chance = any_chance().next();
    any_chance().set_seed(_options.chance);
    // Held before the town opens, so that it starts at this time; frame() turns the clocks by hand
    // in the same case only.
    if (_options.server.empty()) hold_clocks(START_OF_TIME);
    std::string wrong = open_town();
    if (wrong.empty()) wrong = add_player("first");
    if (wrong.empty()) run_for(0.1);
    return wrong;
}

// Answers 2 when the run cannot begin, 1 when a line fails or the places differ from the kept
// ones, otherwise 0. The first line that fails ends it.
int Drive::run() {
    const auto text = read_file(_options.script);
    if (!text) {
        std::fprintf(stderr, "cannot read %s\n", _options.script.c_str());
        return 2;
    }
    const std::vector<Command> commands = parse_script(*text);
    // A script that is played on a phone says so first.
    const bool phone = !commands.empty() && commands[0].words[0] == "phone" && commands[0].words.size() == 2;
    // Read before begin(), since add_player() takes size and scale from the options. If they name
    // a phone already, that one stays and the script's first line is only skipped.
    std::string wrong = phone && !_options.phone && !read_phone(commands[0].words[1], _options) ? "no such phone" : begin();
    if (!wrong.empty()) {
        std::fprintf(stderr, "cannot begin: %s\n", wrong.c_str());
        return 2;
    }
    // The index is a member because laps() moves it.
    for (_at = phone ? 1 : 0; _at < commands.size(); ++_at) {
        const Command& command = commands[_at];
        wrong = run_command(command);
        if (wrong.empty() && _ended) wrong = "the game has ended";
        if (wrong.empty()) continue;
        std::fprintf(stderr, "%s:%d: %s\n  %s\n", _options.script.c_str(), command.line, command.whole.c_str(), wrong.c_str());
        const std::string picture = _options.out + "/failed.png";
        if (player().save_picture(picture)) std::fprintf(stderr, "  picture: %s\n", picture.c_str());
        std::fprintf(stderr, "  with the same chance again: --chance %llu\n", static_cast<unsigned long long>(_options.chance));
        std::fprintf(stderr, "  on the screen:\n%s\n", player().hand().screen_text().c_str());
        return 1;
    }
    wrong = end_sheet();
    if (!wrong.empty()) std::fprintf(stderr, "%s\n", wrong.c_str());
    return wrong.empty() ? 0 : 1;
}

// The whole sheet is saved first, so it is there to look at even when the comparison fails.
// Without a folder of kept copies nothing is compared.
std::string Drive::end_sheet() {
    if (_sheet.empty()) return "";
    const std::string path = _options.out + "/places.jpg";
    if (const std::string wrong = _sheet.save(path); !wrong.empty()) return wrong;
    if (_options.kept.empty()) return "";
    if (_options.accept) return _sheet.accept(_options.kept);
    const std::string wrong = _sheet.compare(_options.kept);
    return wrong.empty() ? "" : wrong + "all of them: " + path + "\nIf they are meant to look so: tools/pictures accept";
}

// Whoever drives goes on from one way into the next, but stops before he does anything else: how long that takes, such
// as a picture, is not always the same.
void Drive::roll_out(const Command& next) {
    const bool goes = next.words[0] == "go";
    const auto stands = [&] {
        const auto* vehicle = static_cast<const FarmVehicle*>(driven_vehicle(player().client().tree()));
        return !vehicle || vehicle->speed_kmh() < 0.1f;
    };
    // exchange stores whether this command is a way and hands back whether the last one was. In
    // "go, go, click" only the click waits, for at most 4 s, and it goes on even if the vehicle
    // still rolls.
    if (std::exchange(_goes, goes) && !goes) until(stands, 4);
}

std::string Drive::run_command(const Command& command) {
    // The table ends with an entry without a name. least and most leave out the command's own
    // word: with 1 and 3, a line has two to four words. So a method may read words up to
    // words[least] unasked.
    for (const Known* known = COMMANDS; known->name; ++known) {
        if (command.words[0] != known->name) continue;
        if (command.open_quote) return "a quote stays open";
        if (command.words.size() <= known->least) return "something is missing";
        if (command.words.size() > known->most + 1) return "too many words: a text of several needs quotes";
        player().client().make_current();
        roll_out(command);
        return (this->*known->run)(command);
    }
    return "no such command";
}

std::string Drive::wait(const Command& c) {
    const std::string& what = c.words[1];
    double seconds = 10;
    if (c.words.size() == 2) {
        if (!parse_number(what, seconds)) return "for what, or how long?";
        run_for(seconds);
        return "";
    }
    const bool value = what != "scene" && what != "text";
    // "wait gold >= 100 5" has a name, a comparison and a value, so its seconds are the fifth
    // word; "wait scene" and "wait text" take one word fewer. Without seconds it is 10.
    const size_t least = value ? 4 : 3;
    if (c.words.size() < least) return "something is missing";
    if (c.words.size() > least + 1 || (c.words.size() > least && !parse_number(c.words[least], seconds))) return "how long?";
    if (what == "scene")
        return until([&] { return player().scene_ready(c.words[2]); }, seconds) ? "" : "the scene is \"" + player().scene() + "\"";
    if (what == "text") return until([&] { return player().shows(c.words[2]); }, seconds) ? "" : "it does not show";
    std::string found;
    // The answer of until() is not needed: found holds what the last comparison said, which is
    // empty once it held.
    until([&] { return (found = compare(what, c.words[2], c.words[3])).empty(); }, seconds);
    return found;
}

std::string Drive::compare(const std::string& name, const std::string& how, const std::string& wanted) {
    static constexpr std::string_view KNOWN[] = {"==", "!=", ">=", "<=", ">", "<", "has"};
    if (std::find(std::begin(KNOWN), std::end(KNOWN), how) == std::end(KNOWN)) return "no such comparison: " + how;
    Json there;
    // "inventory.seed_wheat+stored.count": numbers added up.
    for (size_t from = 0; from <= name.size();) {
        const size_t end = std::min(name.find('+', from), name.size());
        const std::string one = name.substr(from, end - from);
        Json value;
        if (!player().value(one, value)) return "there is no \"" + one + "\"";
        // The first part is taken as it is, so a single name may be a text or a list; from the
        // second on, both sides count as numbers.
        there = from == 0 ? value : Json(there.number() + value.number());
        from = end + 1;
    }
    double number = 0;
    bool holds = false;
    // Compared as numbers only if both sides are; otherwise as texts, where just ==, != and has
    // can hold.
    if (there.is_number() && parse_number(wanted, number)) {
        const double v = there.number();
        holds = how == "==" ? v == number
            : how == "!="   ? v != number
            : how == ">="   ? v >= number
            : how == "<="   ? v <= number
            : how == ">"    ? v > number
                            : how == "<" && v < number;
    } else {
        const std::string text = there.is_text() ? there.text() : there.str();
        holds = how == "==" ? text == wanted : how == "!=" ? text != wanted : how == "has" && text.find(wanted) != std::string::npos;
    }
    return holds ? "" : name + " is " + there.str();
}

std::string Drive::server(const Command& c) {
    const std::string& what = c.words[1];
    if (what == "say") {
        if (c.words.size() < 3) return "say what?";
        player().line().say(c.words[2]);
        // Frames must run for the words to leave; the 0.1 s after that give the answer time to
        // arrive.
        if (!until([&] { return player().line().all_said(); }, 2)) return "nobody hears it: the client has no line";
        run_for(0.1);
        return "";
    }
    if (what == "event") {
        if (!_town) return "the server does not run";
        const std::string event = c.words.size() > 2 ? c.words[2] : "";
        if (!_town->server().call_event(event.empty() ? Id() : Id{hash_text(event)})) return "no such event";
        run_for(0.2);
        return "";
    }
    if (what == "admin") {
        if (c.words.size() < 4 || (c.words[3] != "on" && c.words[3] != "off")) return "who, and on or off?";
        if (!_town || !_town->server().set_keeper(c.words[2], c.words[3] == "on")) return "nobody is called " + c.words[2];
        run_for(0.2);
        return "";
    }
    if (c.words.size() > 3) return "too many words";
    const bool timed = what == "time", farms = what == "farms", with = what == "with", bare = what == "bare",
               community = what == "community";
    if (!timed && !farms && !with && !bare && !community && what != "kill" && what != "restart") return "the server cannot " + what;
    if (!_options.server.empty()) return "that server is not one of ours";
    // Only these two need a running town. The others open a new one, so "server restart" also
    // works after "server kill".
    if (!_town && (timed || what == "kill")) return "the server does not run";
    double amount = 0;
    if ((timed || farms) && (c.words.size() < 3 || !parse_number(c.words[2], amount) || amount < 0))
        return timed ? "how long?" : "how many?";
    if (timed) {
        // Moves only the town, in one step; the frames after it let the clients hear of the
        // change.
        _town->advance(amount);
        run_for(0.2);
        return "";
    }
    // These change the kept options, so they also hold for each town opened later in this run.
    if (with) _options.town.with = c.words.size() > 2 ? c.words[2] : "";
    if (bare) _options.town.settled = false;
    if (community) _options.town.community_page = "http://127.0.0.1/community";
    if (farms) _options.town.farms = static_cast<int>(amount);
    for (const auto& player : _players) player->line().cut(0);
    _town.reset();
    return what == "kill" ? "" : open_town();
}

// The first use starts a client, which add_player() makes the current one, so that join() acts on
// it. Later uses only switch to it, and must give the same name.
std::string Drive::second(const Command& c) {
    const std::string& name = c.words[1];
    if (_players.size() > 1) {
        if (name != _second) return "the second client is " + _second;
        _current = 1;
        return "";
    }
    _second = name;
    const std::string error = add_player(name);
    return error.empty() ? join(c) : error;
}
