// ProximityVoice: who holds V is heard by all who stand near, from where he stands. It sends what the microphone hears
// and plays what others say. In the world scene.
#pragma once

#include "engine/audio/sound_player.h"
#include "engine/input/raw_event.h"
#include "game/social/voice_frames.h"

#include <unordered_map>

class GuiLayer;
class PageTalk;
class LiveSound;
struct InputEvent;

class ProximityVoice : public Node {
public:
    ProximityVoice();

    void set_touch_ptt(bool on);  // the touch controls' button
    bool talking() const { return _talking; }

private:
    struct Speaker {
        Weak<SoundPlayer3D> player;
        std::shared_ptr<LiveSound> words;
        float silent_s = 0;
    };
    void enter() override;
    void ready() override;
    void leave_tree() override;
    void frame(float delta_s) override;

    bool key(const InputEvent& event);
    void update();
    void set_talking(bool on);
    bool has_microphone();
    void show_talking();
    void make_badge();
    void send(const std::vector<float>& samples);

    void hear(int64_t user, const std::string& frame, const Vec3& place);
    Speaker& speaker(int64_t user);
    void place_ear();
    void play_on(float delta_s);
    float loudness_db() const;

    VoiceEncoder _encoder;
    int64_t _sent = 0, _heard = 0;  // frames
    Key _held = Key::none;          // by its place on the keyboard
    bool _touch = false, _wanted = false, _talking = false;
    uint64_t _pressed_in = 0;  // the frame: what was said before it is nobody's business
    GuiLayer* _badge = nullptr;
    PageTalk* _page;
    Weak<Node3D> _ear;
    std::unordered_map<int64_t, Speaker> _speakers;
};
