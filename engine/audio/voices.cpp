#include "engine/audio/voices.h"

#include "base/random.h"
#include "engine/audio/sound_device.h"
#include "engine/scene/scene_tree.h"

#include <algorithm>

// --- the mixer's orders ---

Voices::Voices() = default;

Voices::~Voices() {
    for (Voice& voice : all)
        if (voice.source) voice.source->_voice = -1;
}

int Voices::start(SoundSource& source, int bus) {
    const auto free = std::find_if(all.begin(), all.end(), [](const Voice& v) { return !v.sound; });
    if (free == all.end()) return -1;
    const int number = static_cast<int>(free - all.begin());
    *free = {&source, source._sound, Vec2(0)};
    MixOrder order{MixOrder::Kind::start, static_cast<uint8_t>(number), static_cast<uint8_t>(bus), source._how.loop};
    order.left = order.right = 0;  // the next look at the ear tells it, still before anything is mixed
    order.pitch = source._how.pitch;
    order.seconds = source._how.from;
    order.sound = free->sound.get();
    tell(order);
    return number;
}

void Voices::let_go(int number) {
    all[number].source = nullptr;
    tell({MixOrder::Kind::stop, static_cast<uint8_t>(number)});
}

void Voices::tell(const MixOrder& order) {
    while (!waiting.empty() && mixer.orders.put(waiting.front())) waiting.pop_front();
    if (!waiting.empty() || !mixer.orders.put(order)) waiting.push_back(order);
}

void Voices::follow_ear(const Node3D* ear) {
    for (size_t i = 0; i < all.size(); ++i) {
        Voice& voice = all[i];
        if (!voice.source) continue;
        const Vec2 heard = voice.source->heard_from(ear) * volume_of(voice.source->_how.db);
        if (std::fabs(heard.x - voice.told.x) + std::fabs(heard.y - voice.told.y) < 1e-4f) continue;
        voice.told = heard;
        MixOrder order{MixOrder::Kind::loudness, static_cast<uint8_t>(i)};
        order.left = heard.x;
        order.right = heard.y;
        tell(order);
    }
    while (!waiting.empty() && mixer.orders.put(waiting.front())) waiting.pop_front();
}

void Voices::hear_of_ends() {
    Mixer::Ended ended;
    while (mixer.ended.take(ended)) {
        SoundSource* source = all[ended.slot].source;
        all[ended.slot] = {};
        if (!source) continue;
        source->_voice = -1;
        source->finished.emit();  // may free the player or begin anew
    }
}

void Voices::pass_silently(float seconds) {
    float nowhere[1024];
    silent_left += std::min(seconds, 1.0f) * static_cast<float>(mixer.rate());
    for (; silent_left >= 512; silent_left -= 512) mixer.mix(nowhere, 512);
}

// --- players ---

Audio* SoundSource::audio() const { return _owner->tree() ? _owner->tree()->service<Audio>() : nullptr; }

void SoundSource::play(SoundPtr sound, const PlaySound& how) {
    stop();
    _sound = std::move(sound);
    _how = how;
    _how.pitch = finite(how.pitch) ? clamp(how.pitch, 0.05f, 20.0f) : 1;
    _how.from = finite(how.from) ? std::max(how.from, 0.0f) : 0;
    _paused = false;
    _waiting = _sound != nullptr;
    if (_owner->inside()) begin_waiting();
}

void SoundSource::begin_waiting() {
    Audio* out = audio();
    if (!std::exchange(_waiting, false) || !out) return;
    _voice = out->voices().start(*this, static_cast<int>(out->bus(_how.bus).number()));
    if (_voice < 0) {
        _owner->defer([this] { finished.emit(); });  // nobody would have made it out among so many
        return;
    }
    out->voices().follow_ear(out->ear());
    if (_paused) set_paused(true);
}

void SoundSource::stop() {
    _waiting = _paused = false;
    if (_voice < 0) return;
    if (Audio* out = audio()) out->voices().let_go(_voice);
    _voice = -1;
}

void SoundSource::set_paused(bool on) {
    _paused = on;
    if (_voice >= 0) audio()->voices().tell({on ? MixOrder::Kind::pause : MixOrder::Kind::resume, static_cast<uint8_t>(_voice)});
}

void SoundSource::set_pitch(float pitch) {
    if (!finite(pitch)) return;
    _how.pitch = clamp(pitch, 0.05f, 20.0f);
    if (_voice < 0) return;
    MixOrder order{MixOrder::Kind::pitch, static_cast<uint8_t>(_voice)};
    order.pitch = _how.pitch;
    audio()->voices().tell(order);
}

void SoundSource::jump_to(float seconds) {
    if (_voice < 0 || !finite(seconds)) return;
    MixOrder order{MixOrder::Kind::jump, static_cast<uint8_t>(_voice)};
    order.seconds = std::max(seconds, 0.0f);
    audio()->voices().tell(order);
}

float SoundSource::position() const { return _voice >= 0 ? audio()->voices().mixer.position(_voice) : 0; }

void SoundPlayer::entering() {
    Node::entering();
    begin_waiting();
}

void SoundPlayer::left() {
    stop();
    Node::left();
}

void SoundPlayer3D::entering() {
    Node3D::entering();
    begin_waiting();
}

void SoundPlayer3D::left() {
    stop();
    Node3D::left();
}

Vec2 SoundPlayer3D::heard_from(const Node3D* ear) const {
    if (!ear) return {0, 0};
    const Vec3 way = world_position() - ear->world_position();
    const float distance = glm::length(way);
    if (!(distance < reach.farthest)) return {0, 0};
    // Soft at the rim, so that nothing is cut off while one walks away.
    const float loudness = std::min(1.0f, reach.unit / std::max(distance, 0.01f)) *
        (1 - smoothstep(reach.farthest * 0.7f, reach.farthest, distance));
    // To the side it comes from, but never in one ear alone; from close by it is all around.
    const Vec3 right = -glm::normalize(Vec3(ear->world_matrix()[0]));
    const float side = glm::dot(way, right) / std::max(distance, 1.0f) * 0.7f, angle = (side + 1) * PI / 4;
    return Vec2(std::cos(angle), std::sin(angle)) * (loudness * std::sqrt(2.0f));
}

namespace {

template <class Player> Player* free_when_over(Player* player, SoundPtr sound, const PlaySound& how) {
    player->finished.connect(static_cast<Node*>(player), [player] { player->free(); });
    player->play(std::move(sound), how);
    if (!player->playing() && player->inside()) player->free();
    return player;
}

}  // namespace

SoundPlayer* play_once(Node& parent, SoundPtr sound, const PlaySound& how) {
    return free_when_over(parent.add<SoundPlayer>(), std::move(sound), how);
}

SoundPlayer3D* play_once_at(Node& parent, const Vec3& place, SoundPtr sound, const SoundReach& reach, const PlaySound& how) {
    auto* player = parent.add<SoundPlayer3D>(reach);
    player->set_world_position(place);
    return free_when_over(player, std::move(sound), how);
}

PlaySound varied(PlaySound how, float lowest, float highest) {
    how.pitch *= any_chance().range(lowest, highest);
    return how;
}
