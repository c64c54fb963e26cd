/*
 * Carries speech both ways between the player and those near him. A held key and the touch button
 * meet in update(), which starts or ends talking; while it lasts, microphone samples go through
 * the encoder and out as frames. Frames from others are decoded in hear() and put into a live
 * sound per user, played from where he stands. frame() does what no signal tells: it notices the
 * released key or a refused microphone, moves the ear and stops speakers who fell silent.
 */
#include "game/social/proximity_voice.h"

#include "base/log.h"
#include "engine/audio/live_sound.h"
#include "engine/audio/microphone.h"
#include "engine/gui/gui.h"
#include "game/common/session_service.h"
#include "game/player/local_player.h"
#include "game/social/avatar.h"
#include "game/social/page_talk.h"
#include "game/social/page_voice.h"
#include "game/social/remote_players.h"
#include "game/social/voice_talk_tag.h"
#include "game/ui_kit/display_settings.h"
#include "game/ui_kit/game_toast.h"
#include "game/ui_kit/outside.h"
#include "game/ui_kit/widgets.h"
#include "session/players.h"
#include "session/presence.h"
#include "session/social.h"

namespace {

constexpr float HEAD_M = 1.55f;
constexpr SoundReach REACH{.farthest = 28, .unit = 8};
// The second is added to the first while the player himself talks outside the browser: 4 - 18
// leaves -14 dB.
constexpr float VOICE_DB = 4, WHILE_TALKING_DB = -18;
constexpr float SILENT_S = 10;  // then a speaker's place in the mixer is free again

// Fifty frames are a second: the log tells the first one, and one a second.
bool is_logged(int64_t number) { return number == 1 || number % 50 == 0; }

}  // namespace

ProximityVoice::ProximityVoice() : Node("ProximityVoice") {
    run_frames();
    _page = add<PageTalk>();
}

void ProximityVoice::enter() {
    if (Input* input = tree()->service<Input>())
        input->listen(InputStage::late, this, [this](const InputEvent& event) { return key(event); });
}

void ProximityVoice::ready() {
    make_badge();
    if (!outside::WEB) log_info("[Voice] pipeline 32kHz/20ms listo — [V] para hablar (mix=%d)", Microphone::RATE);
    if (GameNet* net = game_net_if_any(this))
        net->social.voice_nearby.connect(this, [this](int64_t user, const std::string& frame, const Vec3& place) {
            if (inside()) hear(user, frame, place);
        });
    if (auto* microphone = tree()->service<Microphone>())
        microphone->heard.connect(this, [this](const std::vector<float>& samples) {
            if (_talking && inside()) send(samples);
        });
}

void ProximityVoice::leave_tree() {
    _held = Key::none;
    _touch = false;
    if (_talking) set_talking(false);
    // set_talking() leaves _wanted alone. Were it still true after coming back, update() would
    // take the next press for one already dealt with and return.
    _wanted = false;
    if (Input* input = tree()->service<Input>()) input->stop_listening(this);
}

// --- talking ---

bool ProximityVoice::key(const InputEvent& event) {
    if (!event.is_press(Key::v)) return false;
    // The letter only serves when the event has no place. No release is listened for: frame() asks
    // after this key until it is up.
    _held = event.place != Key::none ? event.place : event.letter;
    update();
    return true;
}

void ProximityVoice::set_touch_ptt(bool on) {
    _touch = on;
    update();
}

void ProximityVoice::update() {
    const bool wanted = _touch || _held != Key::none;
    // Key and button count as one wish, so letting go of one while the other is held changes
    // nothing. A press without a microphone is remembered too: the toast comes once, and the
    // release finds _talking already false and has nothing to end.
    if (wanted == _wanted) return;
    _wanted = wanted;
    if (wanted && !has_microphone()) return toast(this, ToastKind::warn, "ui.voice.mic_permission");
    if (wanted != _talking) set_talking(wanted);
}

// In the browser the page asks for it, and the player may say no while he already talks.
bool ProximityVoice::has_microphone() {
    if (outside::WEB) {
        if (page_voice::refused()) page_voice::ask_again();
        return _page->there();
    }
    auto* microphone = tree()->service<Microphone>();
    return microphone && microphone->use();
}

// Page, encoder, presence and badge change together here, so _talking must not be set anywhere
// else.
void ProximityVoice::set_talking(bool on) {
    _talking = on;
    _page->set_talking(on);
    _encoder.begin();
    _pressed_in = tree()->frame_number();
    if (GameNet* net = game_net_if_any(this)) net->presence.set_voice_talking(on);
    show_talking();
}

void ProximityVoice::show_talking() {
    _badge->set_shown(_talking);
    if (LocalPlayer* me = LocalPlayer::of(this)) {
        if (_talking) VoiceTalkTag::apply(me, game_net(this).username(), true);
        else
            for (const char* name : {"NameTag", "TalkDot"})
                if (auto* sign = me->child<Node3D>(name)) sign->set_visible(false);
    }
    if (!_talking) return;
    // Placed once per start and not moved afterwards. If hud_px() changed nothing, a quest bubble
    // from 80 to 120 would put the badge at max(92, 126) = 126; without a visible bubble the empty
    // rectangle gives 6, and 92 wins.
    const auto* quests = tree()->scene() ? tree()->scene()->find<Control>("HudQuestBubble") : nullptr;
    const float usual = UIT::hud_px(92);
    const Rect above = quests && quests->shown_on_screen() ? quests->screen_rect() : Rect{};
    _badge->child<Control>("SpeakingBadge")->pin({0, 0}, {UIT::hud_px(10), std::max(usual, above.y + above.h + UIT::hud_px(6))});
}

void ProximityVoice::make_badge() {
    _badge = add<GuiLayer>(18, "SpeakingLayer");
    _badge->set_shown(false);
    StyleBox box = UIT::hud_glass_dark(12);
    box.fill = {0.1f, 0.4f, 0.24f, 0.95f};
    box.margin = {UIT::hud_px(10), UIT::hud_px(5)};
    auto* badge = _badge->add<Panel>(box, "SpeakingBadge");
    badge->set_pointer_mode(PointerMode::ignore);
    auto* row = badge->add<RowBox>(UIT::hud_px(6));
    add_hud_icon(*row, "mic", 16 * UIT::hud_size());
    UIT::apply_hud_label(row->add<Label>("ui.voice.speaking"), false, 12)->set_text_color(UIT::white());
}

void ProximityVoice::send(const std::vector<float>& samples) {
    GameNet* net = game_net_if_any(this);
    if (!net || !net->is_online() || _pressed_in == tree()->frame_number()) return;
    const auto* settings = tree()->service<DisplaySettings>();
    // A gain of 0 in the settings becomes 0.05, so this setting cannot mute the player entirely.
    const float gain = settings ? std::max(settings->mic_gain, 0.05f) : 1;
    for (const std::string& frame : _encoder.hear(samples, Microphone::RATE, gain)) {
        net->social.send_voice_chunk(frame);
        if (is_logged(++_sent))
            log_info("[Voice] enviando #%d peak=%.2f bytes=%d (32k/20ms)", static_cast<int>(_sent), _encoder.peak(),
                     static_cast<int>(frame.size()));
    }
}

// --- hearing ---

float ProximityVoice::loudness_db() const { return VOICE_DB + (_talking && !outside::WEB ? WHILE_TALKING_DB : 0); }

void ProximityVoice::hear(int64_t user, const std::string& frame, const Vec3& place) {
    int16_t samples[FRAME_SAMPLES];
    if (!read_voice_frame(frame, samples)) return;
    if (outside::WEB) {  // pages hear each other without the server
        const auto& others = game_net(this).players.remote_players;
        const auto from = others.find(user);
        if (from == others.end() || from->second.platform != "desktop") return;
    }
    Speaker& from = speaker(user);
    from.silent_s = 0;
    // The voice is raised 1.55 m above the place that was told. This is set in world space with
    // each frame, whatever node the sound player hangs on.
    from.player->set_world_position(place + Vec3(0, HEAD_M, 0));
    from.words->put(samples);
    if (is_logged(++_heard))
        log_info("[Voice] recibiendo #%d from=%d q=%d", static_cast<int>(_heard), static_cast<int>(user), from.words->waiting());
}

ProximityVoice::Speaker& ProximityVoice::speaker(int64_t user) {
    Speaker& speaker = _speakers[user];
    // The pointer is weak, so a sound player that went away with its avatar is made again when the
    // next frame comes. Without an avatar it hangs on the RemotePlayers node, and without that on
    // this one.
    if (!speaker.player) {
        auto* others = parent()->child<Node3D>("RemotePlayers");
        const auto* figures = dynamic_cast<const RemotePlayers*>(others);
        Node* at = figures ? figures->avatar(user) : nullptr;
        if (!at) at = others ? static_cast<Node*>(others) : this;
        speaker.player = at->add<SoundPlayer3D>(REACH, "Voice_" + std::to_string(user));
    }
    // True for a new sound player and for one stopped by play_on(). Both start with a new
    // LiveSound, shared by sound and speaker: hear() puts samples in while the sound player takes
    // them out.
    if (!speaker.player->playing()) {
        speaker.words = std::make_shared<LiveSound>(FRAME_SAMPLES);
        auto sound = std::make_shared<Sound>();
        sound->rate = VOICE_RATE;
        sound->live = speaker.words;
        speaker.player->play(std::move(sound), {.bus = id("Voice"), .db = loudness_db()});
    }
    return speaker;
}

void ProximityVoice::frame(float delta_s) {
    // The key itself says whether it is still held: its release may have gone to a window.
    const Input* input = tree()->service<Input>();
    if (_held != Key::none && !(input && input->held(_held) && input->window_focused())) {
        _held = Key::none;
        update();
    }
    if (_talking && outside::WEB && page_voice::refused()) {
        // Ended directly, with _wanted left true: a key that is still down does not start again,
        // and only a new press asks the browser once more.
        set_talking(false);
        toast(this, ToastKind::warn, "ui.voice.mic_permission");
    }
    if (_talking)
        if (auto* microphone = tree()->service<Microphone>()) microphone->use();
    place_ear();
    play_on(delta_s);
}

void ProximityVoice::play_on(float delta_s) {
    for (auto& [user, speaker] : _speakers) {
        if (!speaker.player || !speaker.player->playing()) continue;
        speaker.player->set_db(loudness_db());
        // hear() sets the count back to 0 with each frame. A stopped speaker keeps his entry, and
        // speaker() can start the same sound player again.
        if ((speaker.silent_s += delta_s) > SILENT_S) speaker.player->stop();
    }
}

// One hears with the player's head, turned as the camera looks: what is seen on the left is heard from there.
void ProximityVoice::place_ear() {
    LocalPlayer* me = LocalPlayer::of(this);
    Audio* audio = tree()->service<Audio>();
    if (!me || !audio) return;
    // The ear is a child of the local player and goes with him; for a new player it is made and
    // registered again.
    if (!_ear) {
        _ear = me->add<Node3D>("VoiceListener");
        _ear->set_position({0, HEAD_M, 0});
        audio->set_ear_instead(_ear.get());
    }
    _ear->set_rotation(me->camera().rotation());
}
