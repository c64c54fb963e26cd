// The page's own voices (game/client/page/voice.js): browsers talk to each other directly, and the page does it. Outside of
// a browser there is none of this: page_voice_desktop.cpp.
#pragma once

#include "base/function.h"
#include "base/math.h"

#include <string>

namespace page_voice {

using Signalled = Callback<void(int64_t to, const std::string& kind, const std::string& payload)>;
using Framed = Callback<void(const std::string& frame)>;  // base64, 640 bytes

// False: the page cannot do it. Again after each sign-in.
bool begin(int64_t user, const std::string& relays_address, Signalled signalled, Framed framed);
void end();  // both are told nothing any more
void set_volume(float volume);
void set_talking(bool on);
bool refused();                                                              // the player, or the page's address, allows no microphone
void ask_again();                                                            // the next time it is needed
void place(const Vec3& head, const Vec3& right, const std::string& others);  // others: a JSON list
void handle_signal(int64_t from, const std::string& kind, const std::string& payload);

}  // namespace page_voice
