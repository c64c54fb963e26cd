/*
 * Runs a game client in a hidden window, steps it frame by frame, feeds it input and reads back
 * pictures, sound and costs. Named controls are tried in a shown web page first and then in the
 * game's own interface; pointer, stick and steering become raw events through `push`. Walking and
 * steering make one correction per call and remember their progress in `_nearest`, `_driven_at`
 * and `_thumb_down`, so they belong in a loop that calls them once a frame with that frame's time.
 */
#include "tools/drive/player.h"

#include "base/files.h"
#include "base/jobs.h"
#include "base/text.h"
#include "base/time.h"
#include "engine/audio/microphone.h"
#include "engine/render/camera3d.h"
#include "game/overlay/nui_view.h"
#include "game/player/local_player.h"
#include "game/player/orbit_camera.h"
#include "game/program_services/touch_input.h"
#include "game/tutorial/tutorial_guide.h"
#include "game/ui_kit/display_settings.h"
#include "game/ui_kit/outside.h"
#include "rules/map.h"
#include "rules/own_player.h"
#include "session/connection.h"
#include "session/presence.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>

DrivenPlayer::DrivenPlayer(const PlayerSettings& settings) : _settings(settings), _line(settings.server) {}

std::unique_ptr<DrivenPlayer> DrivenPlayer::start(const PlayerSettings& settings, std::string& error) {
    // Exists before the client does, because the options take the address of its `_line`. That is
    // also why the object lives on the heap and is handed on by pointer: the line must not move
    // while the client uses it.
    std::unique_ptr<DrivenPlayer> player(new DrivenPlayer(settings));
    ClientOptions options;
    options.window.hidden = true;
    options.window.size = settings.size;
    options.window.phone = settings.phone;
    options.window.scale = settings.scale;
    options.window.vsync = false;
    options.user_folder = settings.user_folder;
    options.sockets = &player->_line;
    options.http = settings.http;
    options.sound = AudioOutput::memory;
    options.draw = settings.draw;
    options.pages = outside::WEB || std::getenv("TILLBROOK_PAGE_HAND");  // only where a script has a hand in them
    options.developer_run = true;
    options.server_url = settings.server_url;
    player->_client = Client::start(options, error);
    if (!player->_client) return nullptr;
    // The hand works on the client's interface, so it can be made only after the client has
    // started.
    player->_hand = std::make_unique<GuiScript>(player->_client->gui());
    player->_hand->set_by_finger(settings.phone);
    return player;
}

bool DrivenPlayer::run_frame(float delta_s) {
    const double before = program_work_ms();
    const bool goes_on = _client->run_frame(delta_s);
    // Without drawing, the tree is told here that the picture is done, in place of the drawing
    // that did not take place.
    if (!_client->options().draw) _client->tree().picture_drawn();
    // Between two frames the server has its turn here, which must not hide what a player would wait for.
    _client->show_picture();
    // Trims rarely and in bulk: at 100000 entries all but the last 300 go, which bounds the memory
    // of a long run without moving the vector's contents in each frame.
    if (_costs.size() >= MOST_COSTS) _costs.erase(_costs.begin(), _costs.end() - LAST_COSTS);
    // The last figure is the growth of the whole program's work time during this frame.
    _costs.push_back({_client->frame_ms(), _client->work_ms(), _settings.draw ? _client->renderer().figures().plan_ms : 0.0f,
                      _client->draw_work_ms(), static_cast<float>(program_work_ms() - before)});
    // Sound is fetched in each frame, listening or not, and kept only after `listen` was called.
    const std::vector<float> sounds = _client->audio().hear(delta_s);
    if (_listens) _heard.insert(_heard.end(), sounds.begin(), sounds.end());
    return goes_on;
}

// Sends the words as a JSON list and parses the reply. Callers take a text reply as the page's
// final word, even an empty one, which means done; null sends them on to the game's interface.
Json DrivenPlayer::in_page(std::initializer_list<Json> call) {
    const auto* view = _client->tree().service<NuiView>();
    Json answer, asked = Json::list();
    if (!view || !view->shown()) return {};
    for (const Json& word : call) asked.add(word);
    parse_json(view->host()->hand(asked.str()), answer);
    return answer;
}

std::string DrivenPlayer::click(const std::string& name) {
    if (const Json done = in_page({"press", name}); done.is_text()) return done.text();
    return _hand->press(name) ? "" : _hand->why();
}

std::string DrivenPlayer::type_into(const std::string& name, const std::string& text) {
    if (const Json done = in_page({"type", name, text}); done.is_text()) return done.text();
    return _hand->type_into(name, text) ? "" : _hand->why();
}

std::string DrivenPlayer::drag(const std::string& what, const std::string& onto) {
    if (const Json done = in_page({"drag", what, onto}); done.is_text()) return done.text();
    return _hand->drag(what, onto) ? "" : _hand->why();
}

std::string DrivenPlayer::choose(const std::string& list, const std::string& row) {
    if (const Json done = in_page({"choose", list, row}); done.is_text()) return done.text();
    return _hand->choose(list, row) ? "" : _hand->why();
}

bool DrivenPlayer::shows(const std::string& text) {
    if (_hand->shows(text)) return true;
    const Json said = in_page({"texts"});
    // A part of a page's text is enough for a match. With no page shown the answer is null and
    // there is nothing to go through.
    return std::any_of(said.items().begin(), said.items().end(),
                       [&](const Json& one) { return one.text().find(text) != std::string::npos; });
}

void DrivenPlayer::speak(SoundPtr words) {
    _client->tree().service<Microphone>()->speak(std::move(words));
    spoke_at = time_s();
}

// Starts over: what was heard before is thrown away, and `listens_since` marks the time of the
// first sample kept.
void DrivenPlayer::listen() {
    _listens = true;
    _heard.clear();
    listens_since = time_s();
}

bool DrivenPlayer::pose(PlayerPose& pose) {
    const PresenceSource* source = net().presence.source;
    return source && source->player_pose(pose);
}

std::string DrivenPlayer::scene() {
    switch (net().scene()) {
    case Scene::login: return "login";
    case Scene::world: return "world";
    case Scene::none: break;
    }
    return "";
}

// The world needs more than its scene: the player must have a pose and the `WorldLoading` node
// must be gone. Other scenes need just a scene in the tree.
bool DrivenPlayer::scene_ready(const std::string& name) {
    if (scene() != name) return false;
    if (name != "world") return _client->tree().scene() != nullptr;
    PlayerPose ignored;
    return pose(ignored) && !_client->tree().root().find("WorldLoading");
}

std::optional<Vec3> DrivenPlayer::guide_place() {
    const Node* running = _client->tree().scene();
    const auto* guide = running ? running->child<TutorialGuide>("TutorialGuide") : nullptr;
    return guide ? guide->place() : std::nullopt;
}

Image DrivenPlayer::picture(bool with_interface) {
    Renderer& renderer = _client->renderer();
    // A copy, since the settings are changed for this one picture and must be put back afterwards.
    const RenderSettings usual = renderer.settings();
    RenderSettings still = usual;
    if (!_settings.draw) still.triangle_budget = 65000;  // whose pace nobody measures
    renderer.set_settings(still);
    // Must come before the picture and be released with -1 after it, or the running game would
    // stay at that moment.
    renderer.hold_moment(100);  // however long the way here took, clouds and waves are the same
    Image image = _client->picture(with_interface);
    renderer.hold_moment(-1);
    renderer.set_settings(usual);
    return image;
}

// Drawing is what asks for missing textures, so each round draws, then collects jobs until none
// wait. Further rounds catch what became visible only through the one before; the last picture is
// the result.
Image DrivenPlayer::whole_picture(bool with_interface) {
    // What nobody has drawn yet loads its textures now.
    for (int i = 0; i < 3; ++i) {
        picture(with_interface);
        do collect_jobs();
        while (waiting_jobs() > 0);
    }
    return picture(with_interface);
}

bool DrivenPlayer::save_picture(const std::string& path, bool with_interface) {
    return bool(write_file(path, png_bytes(whole_picture(with_interface))));
}

void DrivenPlayer::key(Key key, bool pressed) {
    // A press that the page took stops here. A release goes on to the game as well, so a key
    // pressed before the page had the focus does not stay down.
    if (in_page({"key", key_name(key), pressed}).is_text() && pressed) return;  // the page has the focus
    push({.kind = RawEvent::Kind::key, .letter = key, .place = key, .pressed = pressed});
}

void DrivenPlayer::move_pointer(Vec2 to) {
    // Carries the way from the last position too, so `_pointer` has to be updated after the event
    // is built.
    push({.kind = RawEvent::Kind::mouse_move, .position = to, .motion = to - _pointer});
    _pointer = to;
}

void DrivenPlayer::press(MouseButton button) {
    // Relies on the wheel directions standing behind the ordinary buttons in the enum. A wheel
    // step has no release.
    const bool wheel = button >= MouseButton::wheel_up;
    push({.kind = RawEvent::Kind::mouse_button, .pressed = true, .button = button, .position = _pointer});
    if (!wheel) push({.kind = RawEvent::Kind::mouse_button, .pressed = false, .button = button, .position = _pointer});
}

void DrivenPlayer::hold(MouseButton button, bool down) {
    push({.kind = RawEvent::Kind::mouse_button, .pressed = down, .button = button, .position = _pointer});
}

void DrivenPlayer::turn(Vec2 degrees_wanted) {
    const auto* settings = _client->tree().service<DisplaySettings>();
    // Turns degrees back into the mouse motion that causes them: twice the sensitivity needs half
    // the pixels. Up is negative on the screen, hence the sign.
    const Vec2 pixels = Vec2(degrees_wanted.x, -degrees_wanted.y) /
        (OrbitCamera::DEGREES_PER_PIXEL * (settings ? settings->mouse_sensitivity : 1.0f));
    // While the pointer is free the right button holds the view.
    const bool free = !_client->input().mouse_captured();
    const Vec2 middle = Vec2(_client->window().size()) * Vec2(0.5f, 0.3f);
    const auto hold = [&](bool pressed) {
        if (free) push({.kind = RawEvent::Kind::mouse_button, .pressed = pressed, .button = MouseButton::right, .position = middle});
    };
    hold(true);
    push({.kind = RawEvent::Kind::mouse_move, .position = free ? middle : _pointer, .motion = pixels});
    hold(false);
}

// Check `stuck_s` right after the call: once it exceeds `GIVES_UP_S`, `_nearest` is reset, and the
// next walking step begins anew and sets the count back to 0. Without a camera or pose, time
// counts as stuck.
bool DrivenPlayer::walk_toward(Vec2 to, float& stuck_s, float delta_s, float near_m) {
    PlayerPose at;
    Camera3D* camera = Camera3D::current_of(_client->tree());
    if (!camera || !pose(at)) {
        stuck_s += delta_s;
        return false;
    }
    const Vec2 way = to - Vec2(at.position.x, at.position.z);
    const float distance = glm::length(way);
    if (at.in_vehicle) return steer_toward(at, way, stuck_s, delta_s);
    const bool there = distance < near_m;
    if (phone()) {
        const Vec3 ahead = camera->forward(), right = glm::cross(ahead, Vec3(0, 1, 0));
        // Splits the way into the camera's right and forward parts, with forward as negative y on
        // the stick. The push is 0.45 within 1 m, 0.7 within 15 m and full beyond, so that the
        // player does not overshoot.
        const Vec2 on_stick(way.x * right.x + way.y * right.z, -(way.x * ahead.x + way.y * ahead.z));
        push_stick(there ? Vec2(0) : glm::normalize(on_stick) * (distance < 1 ? 0.45f : distance < 15 ? 0.7f : 1.0f));
    } else if (there || _nearest < 0) {
        // Sent on starting and on arriving, not in between, since the key stays down while
        // `_nearest` is 0 or more.
        key(Key::w, !there);
    }
    if (there) {
        _nearest = -1;
        return true;
    }
    // One metre more than the real distance, so the first step counts as progress and clears
    // `stuck_s`.
    if (_nearest < 0) _nearest = distance + 1;
    if (distance < _nearest - 0.05f) {
        _nearest = distance;
        stuck_s = 0;
    } else if ((stuck_s += delta_s) > GIVES_UP_S) {
        _nearest = -1;  // the next way begins anew
    }
    if (phone()) return false;
    // Brings the angle into -180..180, so the shorter way round is taken: 350 minus 10 becomes
    // -20, not 340.
    const float off = std::remainder(MC::compass_deg({way.x, 0, way.y}) - MC::compass_deg(camera->forward()), 360.0f);
    // Far away half of the error is corrected per frame, which settles smoothly: 40 degrees off
    // turns by 20. Within 1.5 m the whole error goes at once.
    if (std::fabs(off) > 0.5f) turn(Vec2(off * (distance < 1.5f ? 1 : 0.5f), 0));
    return false;
}

void DrivenPlayer::push_stick(Vec2 way) {
    constexpr int FINGER = 9;
    Control* stick = _hand->find("MoveStick");
    const bool down = way != Vec2(0) && stick;
    const Rect at = stick ? stick->screen_rect() : Rect();
    const Vec2 middle = Vec2(at.x + at.w / 2, at.y + at.h / 2) * _client->gui().scale(),
               to = middle + way * (at.w / 2 - 4) * _client->gui().scale();
    // The finger must land on the stick's middle before it moves, and it lands once per push. If
    // the stick disappears while the thumb is down, the finger is lifted too.
    if (down && !_thumb_down) push({.kind = RawEvent::Kind::touch, .pressed = true, .finger = FINGER, .position = middle});
    if (down) push({.kind = RawEvent::Kind::touch_move, .finger = FINGER, .position = to});
    if (!down && _thumb_down) push({.kind = RawEvent::Kind::touch, .finger = FINGER, .position = middle});
    _thumb_down = down;
}

void DrivenPlayer::turn_phone() {
    const IVec2 size = _client->window().size();
    _client->window().set_size({size.y, size.x});
}

// Holds the keys as a careful driver would: slowly into corners and toward the end.
bool DrivenPlayer::steer_toward(const PlayerPose& at, Vec2 way, float& stuck_s, float delta_s) {
    constexpr float THERE_M = 3;
    // Speed comes from the distance covered since the last call. The lower bound on the time
    // prevents a division by zero.
    const float distance = glm::length(way), speed = glm::distance(at.position, _driven_at) / std::max(delta_s, 0.001f);
    _driven_at = at.position;
    stuck_s = speed > 0.2f ? 0 : stuck_s + delta_s;
    const Vec3 ahead = from_yaw(at.rot_y) * Vec3(0, 0, 1);
    const float off = std::remainder(MC::compass_deg({way.x, 0, way.y}) - MC::compass_deg(ahead), 360.0f);
    const bool there = distance < THERE_M;
    // Straight ahead at 10 m the wished speed is 2 + 6 = 8; more than 15 degrees off, it is at
    // most 4.
    const float wished = there ? 0 : std::min(std::fabs(off) > 15 ? 4.0f : 40.0f, 2 + distance * 0.6f);
    // Within 2 degrees it does not steer, and up to 2 above the wished speed it neither speeds up
    // nor brakes. These gaps keep the keys from flickering.
    const int turns = there || std::fabs(off) <= 2 ? 0 : off < 0 ? -1 : 1, speeds_up = speed < wished ? 1 : speed > wished + 2 ? -1 : 0;
    if (phone()) {
        push_stick(Vec2(turns, -speeds_up));
        return there && speed < 2.5f;
    }
    // All four keys are sent in each call, pressed or not, so a key that is no longer wanted is
    // released.
    key(Key::a, turns < 0);
    key(Key::d, turns > 0);
    key(Key::w, speeds_up > 0);
    key(Key::s, speeds_up < 0);
    // Being near is not enough: the vehicle must also have slowed below 2.5, or it would roll past
    // the goal.
    return there && speed < 2.5f;
}
