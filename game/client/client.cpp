#include "game/client/client.h"

#include "base/files.h"
#include "base/jobs.h"
#include "base/memory.h"
#include "base/text.h"
#include "base/time.h"
#include "engine/audio/microphone.h"
#include "engine/resources/load.h"
#include "engine/resources/packaged.h"
#include "game/common/session_service.h"
#include "game/program_services/game_locale.h"
#include "game/program_services/touch_input.h"
#include "game/ui_kit/display_settings.h"
#include "game/ui_kit/uit.h"

std::unique_ptr<Client> Client::start(const ClientOptions& options, std::string& error) {
    std::unique_ptr<Client> client(new Client(options));
    client->_user_folder = options.user_folder.empty() ? user_folder() : options.user_folder;
    client->make_current();

    add_log(*client);
    // While the window opens, others read the largest of what it shows first.
    for (const char* path : {"assets/branding/tillbrook_logo.png", "assets/ui/lobby/welcome/welcome_01_parcela.png"})
        if (packaged().exists(path)) load_later<Image>(path, 9);
    client->_window = Window::open(options.window, error);
    if (!client->_window) return nullptr;
    client->_renderer = std::make_unique<Renderer>();
    if (options.draw) client->_renderer->begin_threads();
    client->_renderer->set_before_window([self = client.get()] {
        self->_ahead_ms = static_cast<float>(self->_frame_watch.ms());
        self->show_picture();
    });

    SceneTree& tree = client->_tree;
    client->_input = tree.add_service<Input>();
    client->_gui = tree.add_service<Gui>(*client->_renderer);
    if (options.draw) client->_gui->prepare();
    client->_audio = tree.add_service<Audio>(options.sound);
    tree.add_service<Microphone>(options.sound);
    client->_input->set_host(client->_window.get());
    client->_window->typing_at = [gui = client->_gui](Vec2 pixel) { return gui->typing_place(pixel); };
    // Later changes come as events; how large it is at first, nobody tells.
    client->_input->push(
        {.kind = RawEvent::Kind::window_size, .position = Vec2(client->_window->size()), .scale = client->_window->pixel_scale()});
    Client* self = client.get();
    tree.on_phase(Phase::before, [self](float) {
        self->_window->poll([self](RawEvent event) { self->_input->push(std::move(event)); });
        collect_jobs();
    });
    tree.on_phase(Phase::picture, [self](float) {
        if (self->_options.draw) self->draw();
    });
    client->_input->quit_asked.connect(client->_input, [self] { self->quit(); });

    add_services(*client);
    add_first_scene(*client);
    return client;
}

Client::~Client() {
    make_current();
    _tree.set_scene(nullptr);
}

// Files, texts and the size of controls are the process's; each client finds its own when it has its turn.
void Client::make_current() {
    if (user_folder() != _user_folder) set_user_folder(_user_folder);
    _user_folder = user_folder();
    if (const auto* locale = _tree.service<GameLocale>()) translations().set_language(locale->current());
    if (const auto* settings = _tree.service<DisplaySettings>()) settings->use_sizes();
    if (const auto* touch = _tree.service<TouchInput>()) translations().set_by_touch(touch->device_wants_touch());
    if (_window) _window->make_current();
}

constexpr int MUCH_MB = 344;  // with less nobody misses what could be given back, and that takes a whole frame

void Client::draw() {
    const Stopwatch watch;
    const double before = thread_work_ms();
    _renderer->draw_frame(_tree, _window->size(), _gui->draw(), true);
    // Every three seconds, but not after a picture that has had much to do: the longer ago, the more it may have had.
    if (const int64_t since = time_ms() - _gave_back_ms; since > 3000 && _renderer->figures().draw_ms < static_cast<float>(since) / 150) {
        if (memory_mb() > MUCH_MB) give_back_unused_memory(6);
        _gave_back_ms = time_ms();
    }
    _unshown = true;
    // In software the other cores are still busy with it: the next frame's work can be done meanwhile.
    if (!_renderer->software()) show_picture();
    _draw_ms = static_cast<float>(watch.ms());
    _draw_work_ms = static_cast<float>(thread_work_ms() - before);
    _tree.picture_drawn();
}

void Client::show_picture() {
    if (!std::exchange(_unshown, false)) return;
    const Stopwatch watch;
    _window->show();
    _waited_ms = static_cast<float>(watch.ms());
}

bool Client::run_frame(float delta_s) {
    make_current();
    const double before = thread_work_ms();
    if (_renderer && _options.draw) _renderer->keep_pace(frame_ms());
    _draw_ms = _draw_work_ms = _ahead_ms = 0;
    _frame_watch.restart();
    _tree.run_frame(delta_s);
    _frame_ms = static_cast<float>(_frame_watch.ms());
    _waited_ms = 0;
    _work_ms = static_cast<float>(thread_work_ms() - before) - _draw_work_ms;
    return !_ended;
}

void Client::listen() {
    make_current();
    if (auto* session = _tree.service<SessionService>()) session->net.poll(time_s());
}

Image Client::picture(bool with_interface) {
    make_current();
    std::span<const CanvasList* const> interface = _gui->draw();
    _renderer->draw_frame(_tree, _window->size(), with_interface ? interface : interface.first(0));
    return _renderer->read_picture(_window->size());
}
