// Client: one whole running game: window, picture, sound, input, interface, services and the current scene.
// The program makes one and turns it until it ends. Scripts make several in one process, without any window.
//
//   std::string error;
//   auto client = Client::start({}, error);
//   while (client->run_frame(seconds_since_the_last)) {}
#pragma once

#include "base/time.h"
#include "engine/audio/audio.h"
#include "engine/gui/gui.h"
#include "engine/input/input.h"
#include "engine/render/renderer.h"
#include "engine/scene/scene_tree.h"
#include "engine/window/window.h"

#include <memory>
#include <string>

class HttpMaker;
class SocketMaker;
class WorldScene;

struct ClientOptions {
    WindowOptions window;
    std::string user_folder;         // "": the player's own
    SocketMaker* sockets = nullptr;  // nullptr: the network; must outlive the client
    HttpMaker* http = nullptr;       // the same for what is asked outside the line
    AudioOutput sound = AudioOutput::device;
    bool draw = true;            // false: everything but the picture; picture() draws one when asked
    bool pages = true;           // some windows are seen as pages where something can draw them
    bool developer_run = false;  // talks to the local server unless told otherwise
    std::string server_url;      // "": the settings' or the usual one
};

class Client {
public:
    // nullptr and a sentence for the player when the game cannot run here.
    static std::unique_ptr<Client> start(const ClientOptions& options, std::string& error);
    ~Client();
    Client(const Client&) = delete;

    // One frame of that length. False once the game has ended.
    bool run_frame(float delta_s);
    // Between frames that lie far apart: what came over the line is heard, so that voices go on.
    void listen();
    // The last picture, if the window does not show it yet. The next frame does so too, but may be far.
    void show_picture();
    void quit() { _ended = true; }
    void set_drawing(bool on) { _options.draw = on; }  // as the option of that name

    // Several clients share the process's language, files and sizes: from now on they are this one's.
    void make_current();

    SceneTree& tree() { return _tree; }
    Window& window() { return *_window; }
    Renderer& renderer() { return *_renderer; }
    Input& input() { return *_input; }
    Gui& gui() { return *_gui; }
    Audio& audio() { return *_audio; }
    const ClientOptions& options() const { return _options; }

    Image picture(bool with_interface = true);  // what the player sees now
    // Of the last frame: what this thread worked without drawing, how long drawing took, what it worked for that.
    float work_ms() const { return _work_ms; }
    float draw_ms() const { return _draw_ms; }
    float draw_work_ms() const { return _draw_work_ms; }
    // From its beginning to its finished picture, but for what the next frame can do meanwhile.
    float frame_ms() const { return _frame_ms + std::max(_waited_ms - _ahead_ms, 0.0f); }

private:
    explicit Client(const ClientOptions& options) : _options(options) {}
    void draw();

    ClientOptions _options;
    std::string _user_folder;  // of this client, while another has its turn
    std::unique_ptr<Window> _window;
    std::unique_ptr<Renderer> _renderer;
    SceneTree _tree;
    Input* _input = nullptr;
    Gui* _gui = nullptr;
    Audio* _audio = nullptr;
    bool _unshown = false;  // a picture is drawn, or being drawn, that the window does not show yet
    float _work_ms = 0, _draw_ms = 0, _draw_work_ms = 0;
    float _frame_ms = 0, _waited_ms = 0;  // for the picture, after the frame
    float _ahead_ms = 0;                  // from a frame's beginning until it needs the window
    int64_t _gave_back_ms = 0;            // unused memory
    Stopwatch _frame_watch;
    bool _ended = false;
};

// features.cpp: the log before all else, the services in their order, the first scene and the world.
void add_log(Client& client);
void add_services(Client& client);
void add_first_scene(Client& client);
// The world with everything that lives in it, for whoever enters it.
std::unique_ptr<WorldScene> make_game_world(Client& client);
