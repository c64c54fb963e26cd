#include "base/log.h"
#include "base/time.h"
#include "game/client/client.h"

#include <csignal>
#include <cstdio>
#include <cstdlib>
#ifdef __GLIBC__
#include <malloc.h>
#endif

namespace {
volatile std::sig_atomic_t g_asked_to_end = 0;
}

int main() {
#ifdef __GLIBC__
    // Software drawing gives large blocks back and takes them again in every frame; keeping them halves its time.
    mallopt(M_TRIM_THRESHOLD, 256 << 20);
#endif
    std::signal(SIGTERM, [](int) { g_asked_to_end = 1; });
    std::signal(SIGINT, [](int) { g_asked_to_end = 1; });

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
    }
    return 0;
}
