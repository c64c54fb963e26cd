// One driven client: the real game without a window, and the hands, eyes and feet that a script lends it.
// Everything goes through the same events as a person's.
#pragma once

#include "base/json.h"
#include "engine/gui/gui_script.h"
#include "game/client/client.h"
#include "game/common/session_service.h"
#include "records/player_pose.h"
#include "tools/drive/faulty_line.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

struct PlayerSettings {
    std::string name;  // of its folder and in messages
    std::string user_folder, server_url;
    IVec2 size{1280, 720};
    bool phone = false;
    float scale = 1;
    bool draw = false;  // every frame, not only for pictures
    HttpMaker* http = nullptr;
    std::function<SocketMaker*()> server;
};

class DrivenPlayer {
public:
    // nullptr and a sentence when the client cannot start.
    static std::unique_ptr<DrivenPlayer> start(const PlayerSettings& settings, std::string& error);

    bool run_frame(float delta_s);  // false: the game has ended
    Client& client() { return *_client; }
    GameNet& net() { return *game_net_if_any(&_client->tree().root()); }
    GuiScript& hand() { return *_hand; }

    // The hand finds its words in pages, too. "": done; else what stood in its way.
    std::string click(const std::string& name);
    std::string type_into(const std::string& name, const std::string& text);
    std::string drag(const std::string& what, const std::string& onto);
    std::string choose(const std::string& list, const std::string& row);
    bool shows(const std::string& text);
    FaultyLine& line() { return _line; }

    // --- eyes ---
    Json state();  // what `state` prints
    // A value of the state or a mirrored one by its name: "gold", "inventory.seed_wheat", "world_phase".
    bool value(std::string_view name, Json& out);
    std::string scene();  // "login", "world", "" while it loads
    bool scene_ready(const std::string& name);
    // What the frames since the last call cost, in one line.
    std::string costs();
    Image picture(bool with_interface = true);        // what it sees now, some of it perhaps still loading
    Image whole_picture(bool with_interface = true);  // with everything in it
    bool save_picture(const std::string& path, bool with_interface = true);

    // --- mouth and ears ---
    void speak(SoundPtr words);  // into the microphone
    void listen();               // keeps what it hears from now on
    const std::vector<float>& heard() const { return _heard; }
    double spoke_at = 0, listens_since = 0;

    // --- hands ---
    void push(RawEvent event) { _client->input().push(std::move(event)); }
    void key(Key key, bool pressed);
    void move_pointer(Vec2 to);
    void press(MouseButton button);
    void hold(MouseButton button, bool down);
    void turn(Vec2 degrees);  // right and up
    // One frame's part of walking there; true when done. `stuck_s` counts the time without progress.
    bool walk_toward(Vec2 xz, float& stuck_s, float delta_s, float near_m = 0.35f);
    static constexpr float GIVES_UP_S = 3;  // without coming nearer
    // A thumb on the stick that walks, pushed so far; 0: lifted.
    void push_stick(Vec2 way);
    void turn_phone();
    bool phone() const { return _settings.phone; }
    bool steer_toward(const PlayerPose& at, Vec2 way, float& stuck_s, float delta_s);
    bool pose(PlayerPose& pose);
    std::optional<Vec3> guide_place();  // where the newcomers' guide points; none: nowhere

private:
    explicit DrivenPlayer(const PlayerSettings& settings);
    bool first_value(std::string_view name, Json& out);
    void tell_costs(Json& out) const;
    Json in_page(std::initializer_list<Json> call);  // null: no page shows what is meant

    PlayerSettings _settings;
    FaultyLine _line;
    std::unique_ptr<Client> _client;
    std::unique_ptr<GuiScript> _hand;
    struct Cost {
        float frame_ms, work_ms, plan_ms, draw_work_ms, cores_ms;
    };
    std::vector<float> _heard;
    bool _listens = false;
    static constexpr size_t LAST_COSTS = 300, MOST_COSTS = 100000;  // of 5 s, and of a long way
    std::vector<Cost> _costs;                                       // since they were last asked for
    Vec2 _pointer{0};
    Vec3 _driven_at{0};
    bool _thumb_down = false;
    float _nearest = -1;  // to where it walks; below 0: it stands
};

// A mirrored field by its name; false when there is none.
bool mirrored_value(GameNet& net, std::string_view name, Json& out);
