// What is said into microphones goes to all who stand near, and nowhere else.
#include "base/text.h"
#include "server/requests.h"

namespace {

constexpr float HEARING_M = 28;
constexpr size_t FRAME = 640, WIDE_FRAME = 1280;  // bytes
constexpr int MOST_FRAMES = 60;                   // at once, and in a second

bool hears(const Visitor& listener, const Visitor& speaker) {
    const Vec3 between = listener.figure.position() - speaker.figure.position();
    return &listener != &speaker && listener.line && listener.present && dot(between, between) <= HEARING_M * HEARING_M;
}

// Never answered: an error would come fifty times a second.
Refused speak(Town& town, Visitor& me, const VoiceChunk& asked) {
    const size_t size = from_base64(asked.voice_data).size();
    if (!me.present || (size != FRAME && size != WIDE_FRAME) || !me.voice.allows(town.now(), MOST_FRAMES, 1.0 / MOST_FRAMES)) return "";
    const RemotePlayer& at = me.figure;
    const auto text = std::make_shared<const std::string>(
        message_text(Say::voice_nearby, VoiceFrame{at.user_id, at.x, at.y, at.z, asked.voice_data}));
    for (const auto& listener : town.visitors)
        if (hears(*listener, me)) listener->hear(text, true);
    return "";
}

// Two pages arrange how they talk directly. It shows them each other's addresses, so only those near may.
Refused signal(Town& town, Visitor& me, const VoiceSignalTo& asked) {
    constexpr size_t LONGEST = 32 << 10;
    Visitor* to = town.visitor(asked.target_user_id);
    if (!me.present || !to || !to->line || !hears(*to, me) || asked.payload.size() > LONGEST || asked.signal_type.size() > 16) return "";
    if (me.voice.allows(town.now(), MOST_FRAMES, 1.0 / MOST_FRAMES))
        to->say(Say::voice_rtc_signal, VoiceSignal{me.figure.user_id, asked.signal_type, asked.payload});
    return "";
}

}  // namespace

void add_voice(Requests& requests) {
    requests.on(Ask::voice_chunk, &speak);
    requests.on(Ask::voice_rtc_signal, &signal);
}
