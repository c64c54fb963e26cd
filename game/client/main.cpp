#include "base/log.h"
#include "base/memory.h"
#include "base/time.h"
#include "game/client/client.h"
#include "game/ui_kit/display_settings.h"

#include <algorithm>
#include <chrono>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <thread>

namespace {
volatile std::sig_atomic_t g_asked_to_end = 0;
}

// Leaves the processor to others when the player wants fewer frames than the computer could draw. A little early: the
// screen's own beat does the rest.
static void rest_until_next_frame(Client& client, int64_t began_us) {
    const auto* settings = client.tree().service<DisplaySettings>();
    const int64_t frame_us = 950000 / std::max(1, settings->max_fps());
    constexpr int64_t LISTEN_US = 20000;
    for (;;) {
        const int64_t left_us = began_us + frame_us - time_us();
        if (left_us <= 0) return;
        client.show_picture();
        std::this_thread::sleep_for(std::chrono::microseconds(std::min(left_us, LISTEN_US)));
        if (left_us > LISTEN_US) client.listen();  // nobody looks, but voices go on
    }
}

int main() {
    keep_unused_memory();
    fetch_memory(32);
    for (const int asks : {
             SIGTERM, SIGINT,
#ifdef SIGHUP
             SIGHUP,  // the terminal was closed
#endif
         })
        std::signal(asks, [](int) { g_asked_to_end = 1; });

    ClientOptions options;
    const char* developer = std::getenv("TILLBROOK_DEVELOPER");  // set by ./play: the server of this computer
    options.developer_run = developer && *developer;
    std::string error;
    auto client = Client::start(options, error);
    if (!client) {
        std::fprintf(stderr, "%s\n", error.c_str());
        return 1;
    }
    int64_t last_us = time_us();
    while (!g_asked_to_end) {
        const int64_t now_us = time_us();
        const float delta_s = static_cast<float>(now_us - last_us) / 1e6f;
        last_us = now_us;
        if (!client->run_frame(delta_s)) break;
        rest_until_next_frame(*client, now_us);
    }
    return 0;
}
