#include "tools/drive/player.h"

#include "base/files.h"
#include "base/jobs.h"
#include "base/text.h"
#include "base/time.h"
#include "engine/audio/microphone.h"
#include "engine/physics/physics_world.h"
#include "engine/render/camera3d.h"
#include "engine/render/signs.h"
#include "game/animals/pet_manager.h"
#include "game/animals/wildlife.h"
#include "game/common/blocks_gameplay.h"
#include "game/overlay/nui_view.h"
#include "game/player/local_player.h"
#include "game/player/orbit_camera.h"
#include "game/plots/farm_plots.h"
#include "game/program_services/touch_input.h"
#include "game/tutorial/tutorial_guide.h"
#include "game/ui_kit/display_settings.h"
#include "game/ui_kit/outside.h"
#include "game/world/event_fx.h"
#include "game/world/zone_ambience.h"
#include "rules/map.h"
#include "rules/own_player.h"
#include "session/connection.h"
#include "session/presence.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>

namespace {

constexpr size_t COSTS = 300, MOST_COSTS = 100000;  // of the last 5 s, and of a long way

int memory_mb() {
    int64_t pages = 0;
    if (std::FILE* file = std::fopen("/proc/self/statm", "r")) {
        long total = 0, resident = 0;
        if (std::fscanf(file, "%ld %ld", &total, &resident) == 2) pages = resident;
        std::fclose(file);
    }
    return static_cast<int>(pages * 4096 / (1 << 20));
}

Json spread(std::vector<float> values) {
    Json out = Json::object();
    std::sort(values.begin(), values.end());
    auto at = [&](double share) {
        return values.empty()
            ? 0.0
            : round_half_away(values[static_cast<size_t>(share * static_cast<double>(values.size() - 1))] * 100.0) / 100.0;
    };
    // The browser's clock is coarse: there only the mean tells short times apart.
    double sum = 0;
    for (const float value : values) sum += value;
    out.set("mean",
            values.empty() ? 0.0 : static_cast<double>(round_half_away(sum * 1000.0 / static_cast<double>(values.size()))) / 1000.0);
    out.set("median", at(0.5));
    out.set("p99", at(0.99));
    out.set("max", at(1));
    return out;
}

double rounded(double v) { return static_cast<double>(round_half_away(v * 100)) / 100; }

// What stands written in the world where the player looks, unless it lies behind something solid.
void collect_signs(const Camera3D& camera, Vec2 picture, const Node& node, Json& signs) {
    for (Node* child : node.children()) {
        if (const auto* sign = dynamic_cast<const Label3D*>(child); sign && sign->shown() && !sign->text().empty()) {
            const Vec3 at = sign->world_position();
            const Vec2 pixel = camera.to_screen(at, picture);
            const bool inside = pixel.x >= 0 && pixel.y >= 0 && pixel.x < picture.x && pixel.y < picture.y;
            if (inside && !camera.behind(at) && !PhysicsWorld::of(camera).ray(camera.world_position(), at, {CAMERA_MASK}))
                signs.add(sign->text().str());
        }
        collect_signs(camera, picture, *child, signs);
    }
}

}  // namespace

DrivenPlayer::DrivenPlayer(const PlayerSettings& settings) : _settings(settings), _line(settings.server) {}

std::unique_ptr<DrivenPlayer> DrivenPlayer::start(const PlayerSettings& settings, std::string& error) {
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
    player->_hand = std::make_unique<GuiScript>(player->_client->gui());
    player->_hand->set_by_finger(settings.phone);
    return player;
}

bool DrivenPlayer::run_frame(float delta_s) {
    const Stopwatch watch;
    const double before = program_work_ms();
    const bool goes_on = _client->run_frame(delta_s);
    if (!_settings.draw) _client->tree().picture_drawn();
    const auto frame_ms = static_cast<float>(watch.ms());
    // Between two frames the server has its turn here, which must not hide what a player would wait for.
    const Stopwatch rest;
    _client->show_picture();
    const float waited_ms = std::max(static_cast<float>(rest.ms()) - _client->ahead_ms(), 0.0f);
    if (_costs.size() >= MOST_COSTS) _costs.erase(_costs.begin(), _costs.end() - COSTS);
    _costs.push_back({frame_ms + waited_ms, _client->work_ms(), _settings.draw ? _client->renderer().figures().plan_ms : 0.0f,
                      _client->draw_work_ms(), static_cast<float>(program_work_ms() - before)});
    const std::vector<float> sounds = _client->audio().hear(delta_s);
    if (_listens) _heard.insert(_heard.end(), sounds.begin(), sounds.end());
    return goes_on;
}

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
    return std::any_of(said.items().begin(), said.items().end(),
                       [&](const Json& one) { return one.text().find(text) != std::string::npos; });
}

void DrivenPlayer::speak(SoundPtr words) {
    _client->tree().service<Microphone>()->speak(std::move(words));
    spoke_at = time_s();
}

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

Json DrivenPlayer::state() {
    GameNet& n = net();
    Json out = Json::object();
    out.set("scene", scene());
    PlayerPose at;
    if (pose(at)) {
        Json& place = out.set("position", Json::object());
        for (int i = 0; i < 3; ++i) place.set(std::string(1, "xyz"[i]), rounded(at.position[i]));
        out.set("yaw", rounded(degrees(at.rot_y)));
    }
    if (const LocalPlayer* body = LocalPlayer::of(&_client->tree().root())) {
        out.set("does",
                body->is_underwater()     ? "dives"
                    : body->is_swimming() ? "swims"
                    : body->is_climbing() ? "climbs"
                    : body->feet().moving ? "walks"
                                          : "stands");
        out.set("oxygen", rounded(body->water().oxygen()));
        if (const auto* weather = body->child<WorldEventFx>("WorldEventFx")) out.set("falls", weather->falls());
        if (const auto* air = body->child<ZoneAmbience>("ZoneAmbience")) out.set("sand", rounded(air->sand_weight()));
        out.set("flies", body->is_flying());
        out.set("stands", body->on_floor() && body->look().layer != 0);  // on something, and solid to others
    }
    const bool waits = n.connection.is_reconnecting() && n.connection.reconnect_in() > 0;
    out.set("connection",
            n.is_online()                                                        ? "online"
                : waits                                                          ? "waiting"
                : n.connection.is_connecting() || n.connection.is_reconnecting() ? "connecting"
                                                                                 : "offline");
    out.set("gold", n.me.gold);
    out.set("xp", n.me.xp);
    out.set("level", n.me.level);
    Json& bag = out.set("inventory", Json::object());
    for (const ItemLine& line : n.me.inventory) bag.set(line.item_id.text(), line.qty);
    out.set("my_plot", n.my_slot());
    if (const auto* touch = _client->tree().service<TouchInput>()) {
        Json& thumbs = out.set("thumbs", Json::object());
        thumbs.set("shown", touch->ui_active);
        thumbs.set("walks", rounded(glm::length(touch->move_vector)));
        thumbs.set("brakes", touch->jump_held);
    }
    Node* running = _client->tree().scene();
    if (const auto* wildlife = running ? running->child<Wildlife>("Wildlife") : nullptr) {
        const Wildlife::Beast* nearest = nullptr;
        for (const Wildlife::Beast& beast : wildlife->beasts())
            if (!nearest || glm::distance(beast.place.at, at.position) < glm::distance(nearest->place.at, at.position)) nearest = &beast;
        Json& wild = out.set("wild", Json::object());
        wild.set("all", wildlife->beasts().size());
        wild.set("seen", wildlife->seen_count());
        if (nearest) wild.set("x", rounded(nearest->place.at.x)), wild.set("z", rounded(nearest->place.at.z));
    }
    Json dogs = Json::object();  // by their owners
    if (const PetManager* manager = PetManager::of(_client->tree().scene()))
        for (const auto& [owner, pet] : manager->pets()) {
            Json& dog = dogs.set(std::to_string(owner), Json::object());
            dog.set("x", rounded(pet->position().x));
            dog.set("z", rounded(pet->position().z));
            dog.set("does", pet->doing());
            if (pet == manager->local_pet())
                out.set("dog", pet->doing()), out.set("dog_away", rounded(glm::distance(pet->position(), at.position)));
        }
    out.set("dogs", std::move(dogs));

    if (const auto place = guide_place()) {
        Json& guide = out.set("guide", Json::object());
        guide.set("step", n.me.active_quest.trigger);
        guide.set("x", rounded(place->x));
        guide.set("z", rounded(place->z));
    }

    Json windows = Json::list(), texts = Json::list();
    _client->gui().lay_out();
    const auto look = [&](auto&& self, Node* node) -> void {
        if (const auto* layer = dynamic_cast<GuiLayer*>(node); layer && !layer->shown()) return;
        if (auto* window = dynamic_cast<BlocksGameplay*>(node); window && window->blocks_gameplay()) windows.add(node->name());
        if (auto* control = dynamic_cast<Control*>(node)) {
            if (!control->shown()) return;
            if (std::string text = control->spoken(); !text.empty()) texts.add(std::move(text));
        }
        for (Node* child : node->children()) self(self, child);
    };
    look(look, &_client->tree().root());
    const Json page_texts = in_page({"texts"}), page_windows = in_page({"windows"});
    for (const Json& text : page_texts.items()) texts.add(text);
    for (const Json& window : page_windows.items()) windows.add(window);
    out.set("windows", std::move(windows));
    out.set("texts", std::move(texts));

    std::vector<float> frames, works, plans;
    double sum_ms = 0;
    const auto last = std::span<const Cost>(_costs).last(std::min(_costs.size(), COSTS));
    for (const Cost& cost : last) {
        frames.push_back(cost.frame_ms);
        works.push_back(cost.work_ms);
        plans.push_back(cost.plan_ms);
        sum_ms += cost.frame_ms;
    }
    // Frames that nobody drew say nothing about those.
    out.set("fps", _settings.draw && sum_ms > 0 ? Json(rounded(1000.0 * static_cast<double>(last.size()) / sum_ms)) : Json());
    out.set("frame_ms", _settings.draw ? spread(std::move(frames)) : Json());
    out.set("work_ms", spread(std::move(works)));
    out.set("plan_ms", spread(std::move(plans)));
    out.set("memory_mb", memory_mb());
    const RenderFigures& figures = _client->renderer().figures();
    out.set("draw_calls", figures.draw_calls);
    out.set("triangles", figures.triangles + figures.shadow_triangles);
    return out;
}

// What stands before the first point of a name: "inventory" of "inventory.seed_wheat".
bool DrivenPlayer::first_value(std::string_view name, Json& out) {
    if (mirrored_value(net(), name, out)) return true;
    SceneTree& tree = _client->tree();
    if (name == "language") return out = translations().language(), true;
    if (name == "signs") {
        out = Json::list();
        if (const Camera3D* camera = Camera3D::current_of(tree)) collect_signs(*camera, Vec2(_settings.size), tree.root(), out);
        return true;
    }
    if (name == "farms_unfinished") {
        const FarmPlots* farms = FarmPlots::of(&tree.root());
        if (farms) out = farms->unfinished();
        return farms;
    }
    if (!_settings.draw && (name == "draw_calls" || name == "triangles")) _client->picture();
    const Json all = state();
    out = all[name];
    return all.has(name);
}

bool DrivenPlayer::value(std::string_view name, Json& out) {
    size_t dot = name.find('.');
    const bool bag = name.substr(0, dot) == "inventory";
    bool of_list = false;
    if (!first_value(name.substr(0, dot), out)) return false;
    while (dot != std::string_view::npos) {
        name.remove_prefix(dot + 1);
        dot = name.find('.');
        const std::string_view part = name.substr(0, dot);
        double index = 0;
        Json next;
        const bool row = std::exchange(of_list, out.is_list());
        if (out.is_list() && part == "count") next = out.size();
        else if (out.is_list() && parse_number(part, index) && index >= 0 && index < static_cast<double>(out.size()))
            next = out[static_cast<size_t>(index)];
        else if (out.has(part)) next = out[part];
        else if (bag && !Id{hash_text(part)}.text().empty()) next = 0;                        // an item of which there is none
        else if (row && out.is_object() && record_type<Building>().find(part)) next = false;  // it says only what is not as usual
        else return false;
        out = std::move(next);
    }
    return true;
}

std::string DrivenPlayer::costs() {
    const std::pair<const char*, float Cost::*> rows[] = {
        {"frame", &Cost::frame_ms}, {"work", &Cost::work_ms}, {"drawing", &Cost::draw_work_ms}, {"all cores", &Cost::cores_ms}};
    double sum_ms = 0;
    for (const Cost& cost : _costs) sum_ms += cost.frame_ms;
    char head[100];
    std::snprintf(head, sizeof head, "%zu frames in %.1f s, ms (median, 99 of 100, longest):", _costs.size(), sum_ms / 1000);
    std::string out = head;
    for (const auto& [name, value] : rows) {
        std::vector<float> all;
        for (const Cost& cost : _costs) all.push_back(cost.*value);
        const Json s = spread(std::move(all));
        char text[100];
        std::snprintf(text, sizeof text, "  %s %.1f %.1f %.1f", name, s["median"].number(), s["p99"].number(), s["max"].number());
        out += text;
    }
    _costs.clear();
    return out + "  memory " + std::to_string(memory_mb()) + " MB";
}

Image DrivenPlayer::picture(bool with_interface) {
    Renderer& renderer = _client->renderer();
    renderer.hold_moment(100);  // however long the way here took, clouds and waves are the same
    Image image = _client->picture(with_interface);
    renderer.hold_moment(-1);
    return image;
}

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
    if (in_page({"key", key_name(key), pressed}).is_text() && pressed) return;  // the page has the focus
    push({.kind = RawEvent::Kind::key, .letter = key, .place = key, .pressed = pressed});
}

void DrivenPlayer::move_pointer(Vec2 to) {
    push({.kind = RawEvent::Kind::mouse_move, .position = to, .motion = to - _pointer});
    _pointer = to;
}

void DrivenPlayer::press(MouseButton button) {
    const bool wheel = button >= MouseButton::wheel_up;
    push({.kind = RawEvent::Kind::mouse_button, .pressed = true, .button = button, .position = _pointer});
    if (!wheel) push({.kind = RawEvent::Kind::mouse_button, .pressed = false, .button = button, .position = _pointer});
}

void DrivenPlayer::hold(MouseButton button, bool down) {
    push({.kind = RawEvent::Kind::mouse_button, .pressed = down, .button = button, .position = _pointer});
}

void DrivenPlayer::turn(Vec2 degrees_wanted) {
    const auto* settings = _client->tree().service<DisplaySettings>();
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
        const Vec2 on_stick(way.x * right.x + way.y * right.z, -(way.x * ahead.x + way.y * ahead.z));
        push_stick(there ? Vec2(0) : glm::normalize(on_stick) * (distance < 1 ? 0.45f : distance < 15 ? 0.7f : 1.0f));
    } else if (there || _nearest < 0) {
        key(Key::w, !there);
    }
    if (there) {
        _nearest = -1;
        return true;
    }
    if (_nearest < 0) _nearest = distance + 1;
    if (distance < _nearest - 0.05f) {
        _nearest = distance;
        stuck_s = 0;
    } else {
        stuck_s += delta_s;
    }
    if (phone()) return false;
    const float off = std::remainder(MC::compass_deg({way.x, 0, way.y}) - MC::compass_deg(camera->forward()), 360.0f);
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
    const float distance = glm::length(way), speed = glm::distance(at.position, _driven_at) / std::max(delta_s, 0.001f);
    _driven_at = at.position;
    stuck_s = speed > 0.2f ? 0 : stuck_s + delta_s;
    const Vec3 ahead = from_yaw(at.rot_y) * Vec3(0, 0, 1);
    const float off = std::remainder(MC::compass_deg({way.x, 0, way.y}) - MC::compass_deg(ahead), 360.0f);
    const bool there = distance < THERE_M;
    const float wished = there ? 0 : std::min(std::fabs(off) > 15 ? 4.0f : 40.0f, 2 + distance * 0.6f);
    const int turns = there || std::fabs(off) <= 2 ? 0 : off < 0 ? -1 : 1, speeds_up = speed < wished ? 1 : speed > wished + 2 ? -1 : 0;
    if (phone()) {
        push_stick(Vec2(turns, -speeds_up));
        return there && speed < 2.5f;
    }
    key(Key::a, turns < 0);
    key(Key::d, turns > 0);
    key(Key::w, speeds_up > 0);
    key(Key::s, speeds_up < 0);
    return there && speed < 2.5f;
}
