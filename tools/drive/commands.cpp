// The commands of a script, one a line; "# " begins a comment, quotes hold words together.
//
//   join ana                       registers or signs in through the lobby, makes a character, waits for the world
//   wait scene world 60            until that scene (login, world) is running and ready, at most 60 s
//   wait text "Hola" 10            until a visible control shows the text
//   wait gold >= 10 5              until a value holds;  wait 2.5  lets time pass
//   click "Jugar" | click #Name    a visible control, by its text or by its node's name
//   type #Name "some text"         into a text field
//   choose #Languages "English"    a row of a list
//   drag #tool_axe #seed_wheat     one control onto another
//   key E | key W 2.5              press and release, or hold for seconds; key Ctrl+Shift down ... key Ctrl+Shift up
//   mouse 640 360 | press left | scroll -3 | look 90 -10     pointer; turning the view by degrees
//   mouse 0.5 0.95                 as parts of the window
//   press left down | press left up    holds it while the pointer moves
//   touch 1 down 100 500 | touch 1 move 140 500 | touch 1 up
//   touch 1 down #JumpBtn | touch 1 move #MoveStick 0 -1    at a control; so far from its middle to its edge
//   phone 390x844                  as the first line: plays on a touch screen of that size
//   turn                           it on its side, or back
//   call                           the phone rings: the game has neither fingers nor keys any more
//   aim 12 20 | aim 12.5 20 4.1    pointer at a cell of the own plot, and so many metres above its ground
//   go 322 358                     walks or drives to world x, z; fails after 3 s without progress
//   go guide | aim guide           to where the newcomers' guide points
//   take_out car_06                an owned vehicle out of the garage, before the player
//   stand 8 14 0 20                puts the player at x, z at once, looking toward another x, z
//   hour 22 rain | hour town       light and sky of that hour and event; as the town has them
//   picture name.png [world]       saves what the player sees; without windows and the like
//   place square_night             adds the world that the player sees to the sheet out/places.jpg, see tools/pictures
//   place lobby whole              windows and all
//   state                          prints one JSON line
//   costs "on the way"             prints what the frames since the last costs took; run with --draw
//   expect gold == 95              compares a value (== != >= <= > < has); lists have .count and numbers
//   line cut 10 | line slow 200    no line for 10 s; 200 ms each way
//   line late 100 | line lose 20   up to 100 ms more by chance; one voice frame in 20
//   server restart | kill | time +3600 | say {"op": "announce"} | farms 24 | with gold=9000,land | bare | community
//                                  the last four, from now on: so many are lived in, new accounts begin with that, or
//                                  without a plot; one can sign in through the community's page
//   server event rain | server event    calls that event, or ends it
//   server admin ana on | off      looks after the town from now on, or no longer
//   community ana | community no   agrees on the community's page, or refuses
//   ask {"op": "toggle_door", ...}  a request as a window sends it
//   speak words.ogg                into the microphone, while the next commands run; beside the script
//   listen                         from now on what the player hears is kept ...
//   heard words.ogg 95 from left   ... and compared with what was said: so many of 100 pieces arrived whole, or 0; from the
//                                  left, the right or anywhere; the sound itself is in out/heard_NAME.wav
//   second ana2 | first            the next commands go to a second client, or back to the first
//   language en | speed 8          above 4 only some frames are drawn
//   lap ... laps 20                what stands between them, so many times
//   windows en                     changes the language while each window of the game is open, and compares
//   windows fit                    opens each: on a phone none may be wider than the screen, nor the bar of who builds,
//                                  and whatever scrolls keeps some height
//   nonsense 60 7                  presses whatever there is for 60 s, always the same for the same seed
#include "base/jobs.h"
#include "base/text.h"
#include "engine/render/camera3d.h"
#include "engine/render/picture_queue.h"
#include "engine/terrain/terrain_view.h"
#include "game/player/local_player.h"
#include "game/plots/farm_plots.h"
#include "game/program_services/game_locale.h"
#include "game/vehicles/farm_vehicle.h"
#include "game/vehicles/vehicle_manager.h"
#include "game/world/sun.h"
#include "session/line.h"
#include "tools/drive/script.h"

#include <cmath>
#include <cstdio>

// clang-format off
const Drive::Known Drive::COMMANDS[] = {
    {"join", 1, 1, &Drive::join}, {"wait", 1, 4, &Drive::wait}, {"click", 1, 1, &Drive::click}, {"type", 2, 2, &Drive::type}, {"choose", 2, 2, &Drive::choose}, {"drag", 2, 2, &Drive::drag},
    {"key", 1, 2, &Drive::key}, {"mouse", 2, 2, &Drive::mouse}, {"press", 1, 2, &Drive::press}, {"scroll", 1, 1, &Drive::scroll},
    {"look", 2, 2, &Drive::look}, {"aim", 1, 3, &Drive::aim}, {"touch", 2, 5, &Drive::touch}, {"turn", 0, 0, &Drive::turn}, {"call", 0, 0, &Drive::call}, {"go", 1, 2, &Drive::go}, {"stand", 4, 4, &Drive::stand}, {"hour", 1, 2, &Drive::hour}, {"take_out", 1, 1, &Drive::take_out},
    {"picture", 1, 2, &Drive::picture}, {"place", 1, 2, &Drive::place},
    {"state", 0, 0, &Drive::state}, {"costs", 1, 1, &Drive::costs}, {"expect", 3, 3, &Drive::expect}, {"line", 2, 2, &Drive::line}, {"server", 1, 3, &Drive::server},
    {"second", 1, 1, &Drive::second}, {"first", 0, 0, &Drive::first}, {"language", 1, 1, &Drive::language}, {"windows", 1, 1, &Drive::windows}, {"speed", 1, 1, &Drive::speed}, {"lap", 0, 0, &Drive::lap}, {"laps", 1, 1, &Drive::laps},
    {"nonsense", 1, 2, &Drive::nonsense}, {"ask", 1, 1, &Drive::ask}, {"community", 1, 1, &Drive::community},
    {"speak", 1, 1, &Drive::speak}, {"listen", 0, 0, &Drive::listen}, {"heard", 2, 4, &Drive::heard},
    {nullptr, 0, 0, nullptr},
};
// clang-format on

std::string Drive::ask(const Command& c) {
    if (!player().net().line.send_text(c.words[1])) return "the client has no line";
    run_for(0.3);
    return "";
}

std::string Drive::community(const Command& c) {
    const std::string code = _town ? _town->server().community_code() : "";
    if (code.empty()) return "nobody has asked for the page";
    const std::string name = c.words[1] == "no" ? "" : c.words[1];
    _town->server().community_page({}, "code=" + code + "&name=" + name + (name.empty() ? "&answer=no" : "&answer=yes"), "es");
    run_for(0.1);
    return "";
}

std::string Drive::turn(const Command&) {
    if (!player().phone()) return "only a phone can be turned: --phone";
    player().turn_phone();
    run_for(0.05);
    return "";
}

std::string Drive::choose(const Command& c) {
    std::string wrong;
    until([&] { return (wrong = player().choose(c.words[1].substr(c.words[1].starts_with('#')), c.words[2])).empty(); }, 2);
    run_for(0.1);
    return wrong;
}

std::string Drive::call(const Command&) {
    player().push({.kind = RawEvent::Kind::window_focus, .pressed = false});
    _fingers.clear();
    run_for(0.05);
    player().push({.kind = RawEvent::Kind::window_focus, .pressed = true});
    run_for(0.05);
    return "";
}

std::string Drive::stand(const Command& c) {
    double to[4];
    for (size_t i = 0; i < 4; ++i)
        if (!parse_number(c.words[i + 1], to[i])) return "no place";
    LocalPlayer* body = LocalPlayer::of(&player().client().tree().root());
    if (!body) return "there is no player";
    const Vec3 place(to[0], body->world_position().y, to[1]);
    const TerrainView* ground = player().client().tree().scene()->find<TerrainView>();
    const float height = ground ? ground->height(place.x, place.z) : place.y;
    body->put_at({place.x, std::isnan(height) ? place.y : height, place.z});
    body->face(glm::normalize(Vec3(to[2], 0, to[3]) - Vec3(place.x, 0, place.z)));
    run_for(0.5);
    return "";
}

std::string Drive::hour(const Command& c) {
    SceneTree& tree = player().client().tree();
    Sun* sun = tree.scene() ? tree.scene()->find<Sun>() : nullptr;
    if (!sun) return "there is no sun";
    double hour = -1;
    if (c.words[1] != "town" && (!parse_number(c.words[1], hour) || hour < 0 || hour > 23)) return "which hour?";
    sun->hold_hour(-1);
    sun->hold_hour(static_cast<int>(hour), c.words.size() > 2 ? Id{hash_text(c.words[2])} : Id{});
    run_for(0.1);
    return "";
}

std::string Drive::take_out(const Command& c) {
    auto* vehicles = VehicleManager::of(&player().client().tree().root());
    if (!vehicles || !vehicles->spawn_at_player(Id{hash_text(c.words[1])})) return "no such vehicle, or no line";
    return until([&] { return vehicles->active() && vehicles->active()->vehicle_id().text() == c.words[1]; }, 5) ? "" : "it did not come";
}

void Drive::settle() {
    // What was never drawn is fetched when it is first looked at. A lobby's still view of the town asks for nothing more.
    SceneTree& tree = player().client().tree();
    const auto* thumbnails = tree.service<PictureQueue>();
    const auto* ground = tree.scene() && Camera3D::current_of(tree) ? tree.scene()->find<TerrainView>() : nullptr;
    for (int i = 0;
         i < 4 || (i < 300 && (waiting_jobs() > 0 || (thumbnails && thumbnails->waiting() > 0) || (ground && !ground->settled()))); ++i) {
        player().picture();
        frame();
    }
}

std::string Drive::picture(const Command& c) {
    const bool whole = c.words.size() < 3;
    if (!whole && c.words[2] != "world") return "the whole picture or the \"world\"";
    settle();
    return player().save_picture(_options.out + "/" + c.words[1], whole) ? "" : "cannot write it to " + _options.out;
}

std::string Drive::place(const Command& c) {
    const bool whole = c.words.size() > 2;
    if (whole && c.words[2] != "whole") return "a place is drawn alone or \"whole\"";
    const FarmPlots* farms = FarmPlots::of(&player().client().tree().root());
    if (farms && !until([&] { return farms->unfinished() == 0; }, 30)) return "the farms stay unfinished";
    settle();
    _sheet.add(c.words[1], player().whole_picture(whole));
    return "";
}

std::string Drive::state(const Command&) {
    if (!_options.draw) player().picture();  // so that its figures are those of what is there
    std::printf("%s\n", player().state().str().c_str());
    std::fflush(stdout);
    return "";
}

std::string Drive::costs(const Command& c) {
    std::printf("%s: %s\n", c.words[1].c_str(), player().costs().c_str());
    std::fflush(stdout);
    return "";
}

std::string Drive::expect(const Command& c) { return compare(c.words[1], c.words[2], c.words[3]); }

std::string Drive::line(const Command& c) {
    double amount = 0;
    if (!parse_number(c.words[2], amount) || amount < 0) return "how long?";
    if (c.words[1] == "cut") player().line().cut(amount);
    else if (c.words[1] == "slow") player().line().set_delay(amount / 1000);
    else if (c.words[1] == "late") player().line().set_late(amount / 1000);
    else if (c.words[1] == "lose") player().line().lose_voices(static_cast<int>(amount));
    else return "a line can be cut, slow, late or lose voices";
    run_for(0.1);
    return "";
}

std::string Drive::first(const Command&) {
    _current = 0;
    return "";
}

std::string Drive::language(const Command& c) {
    SceneTree& tree = player().client().tree();
    auto* locale = tree.service<GameLocale>();
    // Within a frame: between frames the language belongs to nobody, since several clients share the tables.
    tree.defer(locale, [locale, code = c.words[1]] { locale->set_locale(code); });
    run_for(0.1);
    return locale->current() == c.words[1] ? "" : "the language is " + locale->current();
}

std::string Drive::speed(const Command& c) {
    double factor = 0;
    if (!parse_number(c.words[1], factor) || factor <= 0 || factor > 60) return "up to 60 times as fast";
    _speed = static_cast<float>(factor);
    return "";
}
