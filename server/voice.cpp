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

}  // namespace

void add_voice(Requests& requests) { requests.on(Ask::voice_chunk, &speak); }
