// The page's program. The browser asks for each frame; while its tab is hidden, two a second keep the game in step
// with the town.
#include "base/files.h"
#include "base/time.h"
#include "game/client/client.h"
#include "game/ui_kit/display_settings.h"

#include <emscripten.h>

#include <algorithm>
#include <cstdlib>
#include <utility>

// clang-format off
// Where the server lies when the page came from this very computer; "" otherwise.
EM_JS(char*, tb_local_server, (), {
    const local = ["localhost", "127.0.0.1", "[::1]"].includes(location.hostname);
    return stringToNewUTF8(local ? "ws://" + location.host + "/ws" : "");
});
EM_JS(void, tb_tell_page, (const char* trouble), { globalThis.tbGameStopped(UTF8ToString(trouble)); });
EM_JS(void, tb_show_game, (), { globalThis.tbGameShows(); });
EM_JS(void, tb_run_frames, (), {
    let frame = 0;
    let timer = 0;
    const next = () => {
        if (document.hidden) timer = setTimeout(turn, 500);
        else frame = requestAnimationFrame(turn);
    };
    const turn = () => { if (_tillbrook_frame()) next(); };
    document.addEventListener("visibilitychange", () => {
        cancelAnimationFrame(frame);
        clearTimeout(timer);
        next();
    });
    next();
    globalThis.tbListen = () => _tillbrook_listen();
});
// clang-format on

static std::unique_ptr<Client> g_client;
static int64_t g_last_us = 0;
static bool g_shown = false;

// While the tab is hidden its sound goes on, and with it what others say.
extern "C" EMSCRIPTEN_KEEPALIVE void tillbrook_listen() {
    if (g_client) g_client->listen();
}

// 0: the game has ended.
extern "C" EMSCRIPTEN_KEEPALIVE int tillbrook_frame() {
    if (!g_client) return 0;
    const int64_t now_us = time_us();
    const auto* settings = g_client->tree().service<DisplaySettings>();
    // The screen's beat comes a little early or late; a frame that is nearly due is drawn.
    if (now_us - g_last_us < 900000 / std::max(1, settings->max_fps())) return 1;
    const float delta_s = static_cast<float>(now_us - g_last_us) / 1e6f;
    g_last_us = now_us;
    const bool goes_on = g_client->run_frame(delta_s);
    if (!std::exchange(g_shown, true)) tb_show_game();
    if (goes_on) return 1;
    g_client.reset();
    keep_user_files();
    tb_tell_page("");
    return 0;
}

int main() {
    ClientOptions options;
    char* server = tb_local_server();
    options.server_url = server;
    options.developer_run = !options.server_url.empty();
    std::free(server);
    std::string error;
    g_client = Client::start(options, error);
    if (!g_client) return tb_tell_page(error.c_str()), 1;
    g_last_us = time_us();
    tb_run_frames();
    return 0;
}
