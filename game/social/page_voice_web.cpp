/*
 * Joins page_voice to the page's script object tbVoiceRtc. Calls go out through the EM_JS
 * functions, which do nothing or report a failure when that object is not there. Signals and sound
 * come back through two exported functions, which pass them to g_signalled and g_framed. There is
 * one pair of these for the whole program: a second begin replaces the first.
 */
#include "game/social/page_voice.h"

#include <emscripten.h>

static page_voice::Signalled g_signalled;
static page_voice::Framed g_framed;

// Ids cross as double, the page's own kind of number, which is exact for whole numbers up to 2^53.
// `kind` and `payload` are freed by `pass` right after the call, so whoever needs them longer must
// copy them.
extern "C" EMSCRIPTEN_KEEPALIVE void tillbrook_voice_signal(double to, const char* kind, const char* payload) {
    if (g_signalled) g_signalled(static_cast<int64_t>(to), kind, payload);
}
extern "C" EMSCRIPTEN_KEEPALIVE void tillbrook_voice_frame(const char* frame) {
    // Frames that still come after end find no receiver and are dropped.
    if (g_framed) g_framed(frame);
}

// Texts reach the page as values, never as script.
// clang-format off
EM_JS(int, tb_voice_begin, (double user, const char* relays), {
    const voice = globalThis.tbVoiceRtc;
    if (!voice) return 0;
    const pass = (call, ...texts) => {
        const rooms = texts.map((text) => stringToNewUTF8(String(text)));
        call(...rooms);
        rooms.forEach((room) => _free(room));
    };
    voice.setup(user, (to, kind, payload) => pass((...rooms) => _tillbrook_voice_signal(Number(to), ...rooms), kind, payload), UTF8ToString(relays));
    voice.setPcmCallback((frame) => pass((room) => _tillbrook_voice_frame(room), frame));
    return 1;
});
EM_JS(void, tb_voice_volume, (double volume), { if (globalThis.tbVoiceRtc) tbVoiceRtc.setVolume(volume); });
EM_JS(void, tb_voice_talk, (int on), { if (globalThis.tbVoiceRtc) tbVoiceRtc.setPtt(!!on); });
// Without the script there is no microphone either, so this counts as refused.
EM_JS(int, tb_voice_refused, (), { return !globalThis.tbVoiceRtc || tbVoiceRtc.refused() ? 1 : 0; });
EM_JS(void, tb_voice_ask_again, (), { if (globalThis.tbVoiceRtc) tbVoiceRtc.askAgain(); });
EM_JS(void, tb_voice_place, (double x, double y, double z, double rightX, double rightZ, const char* others), {
    const voice = globalThis.tbVoiceRtc;
    if (!voice) return;
    voice.setLocalPos(x, y, z, rightX, rightZ);
    voice.setRemotes(UTF8ToString(others));
});
EM_JS(void, tb_voice_signal, (double from, const char* kind, const char* payload), {
    if (globalThis.tbVoiceRtc) tbVoiceRtc.handleSignal(from, UTF8ToString(kind), UTF8ToString(payload));
});
// clang-format on

namespace page_voice {

bool begin(int64_t user, const std::string& relays_address, Signalled signalled, Framed framed) {
    // Both are set before the script is, so that whatever it sends during its setup already finds
    // a receiver.
    g_signalled = std::move(signalled);
    g_framed = std::move(framed);
    return tb_voice_begin(static_cast<double>(user), relays_address.c_str()) != 0;
}
void end() {
    // Talking stops first, then the receivers go. The script itself stays set up and may go on
    // calling.
    tb_voice_talk(0);
    g_signalled = nullptr;
    g_framed = nullptr;
}
void set_volume(float volume) { tb_voice_volume(static_cast<double>(volume)); }
void set_talking(bool on) { tb_voice_talk(on); }
bool refused() { return tb_voice_refused() != 0; }
void ask_again() { tb_voice_ask_again(); }
void place(const Vec3& head, const Vec3& right, const std::string& others) {
    // Of `right` only x and z go over, its part along the ground.
    tb_voice_place(head.x, head.y, head.z, right.x, right.z, others.c_str());
}
void handle_signal(int64_t from, const std::string& kind, const std::string& payload) {
    // The pointers hold just for this call; UTF8ToString makes the page's own copies within it.
    tb_voice_signal(static_cast<double>(from), kind.c_str(), payload.c_str());
}

}  // namespace page_voice
