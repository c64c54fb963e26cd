/*
 * Stands in for the page's voices outside of a browser: begin fails, refused holds, and the rest
 * does nothing.
 */
#include "game/social/page_voice.h"

namespace page_voice {

bool begin(int64_t, const std::string&, Signalled, Framed) { return false; }
void end() {}
void set_volume(float) {}
void set_talking(bool) {}
bool refused() { return true; }
void ask_again() {}
void place(const Vec3&, const Vec3&, const std::string&) {}
void handle_signal(int64_t, const std::string&, const std::string&) {}

}  // namespace page_voice
