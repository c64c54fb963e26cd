/*
 * Records from the microphone for a fixed time, then judges and plays back what was heard. The
 * time left, _left_s, is the state that everything hangs on: start_test() sets it, hear() takes
 * samples only while it is above 0, and frame() counts it down and calls judge() at the end.
 * judge() either reports near silence or hands the samples to play_back(). frame() also watches
 * whether the page can be seen, and fills the list of devices or stops the test when that changes.
 */
#include "game/ui_kit/mic_test.h"

#include "engine/audio/microphone.h"
#include "engine/audio/sound_player.h"
#include "engine/scene/scene_tree.h"
#include "game/ui_kit/display_settings.h"
#include "game/ui_kit/outside.h"
#include "game/ui_kit/settings_rows.h"

#include <algorithm>
#include <cmath>

namespace {

// SILENT and LOW are compared with the loudest sample after the gain, on a scale from 0 to 1.
constexpr float LENGTH_S = 3, GAIN = 4, SILENT = 0.02f, LOW = 0.08f, METER_FADE = 0.92f;
constexpr size_t SHORTEST = 100;  // samples

}  // namespace

MicTest::MicTest() : ColumnBox(UIT::px(10), "MicTest") {
    // Frames run outside a recording too, since frame() is what notices the page being opened or
    // left.
    run_frames();
    _devices = UIT::apply_option(add<DropDown>("Microphones"));
    _devices->set_font_size(UIT::px(SettingsRows::TEXT));
    _devices->set_min_height(UIT::px(SettingsRows::ROW));
    _button = add_button(*this, "ui.settings.test_mic", ButtonLook::secondary, [this] { start_test(); });
    _button->set_name("MicTestBtn");
    _button->set_font_size(UIT::px(SettingsRows::TEXT));
    _button->set_min_height(UIT::px(SettingsRows::ROW));
    _status = add_paragraph(*this, "ui.settings.mic_level", SettingsRows::HINT, UIT::C_LOBBY_MUTED);
    _meter = add<ProgressBar>("MicMeter");
    _meter->set_min_height(UIT::px(12));
}

void MicTest::ready() {
    _devices->chosen.connect(this, [this](int) {
        if (auto* settings = tree()->service<DisplaySettings>()) settings->set_mic_device(_devices->selected_value());
    });
    if (auto* microphone = tree()->service<Microphone>())
        microphone->heard.connect(this, [this](const std::vector<float>& samples) {
            // Samples that arrive while no test runs are dropped here.
            if (_left_s > 0) hear(samples);
        });
}

void MicTest::fill_devices() {
    const auto* settings = tree() ? tree()->service<DisplaySettings>() : nullptr;
    if (!settings) return;
    _devices->clear_choices();
    // A saved device that is not in the list leaves this at 0, the first entry. That entry is
    // shown as the default one but keeps its own name as its value.
    int index = 0, chosen = 0;
    for (const std::string& name : settings->get_mic_device_list()) {
        if (name == settings->mic_device) chosen = index;
        _devices->add_choice(index++ ? Text::plain(name) : Text("ui.settings.mic.default"), -1, name);
    }
    _devices->select(chosen);
}

void MicTest::start_test() {
    if (outside::WEB) return _status->set_text("ui.settings.mic.web_webrtc");
    if (_left_s > 0) return;
    // An earlier playback has to end first, or the microphone could pick it up.
    if (_playing) _playing->free();
    auto* microphone = tree()->service<Microphone>();
    // Tried before anything is reset, so a failure leaves the button usable and the last figures
    // in place.
    if (!microphone || !microphone->use()) return _status->set_text("ui.settings.mic.open_fail");
    _recorded.clear();
    _level = _loudest = 0;
    _left_s = LENGTH_S;
    _button->set_disabled(true);
    _button->set_text("ui.settings.mic.recording");
    _status->set_text("ui.settings.mic.speak_now");
    _meter->set_value(0);
}

void MicTest::stop_test() {
    if (_playing) _playing->free();
    rest();
    _meter->set_value(0);
}

void MicTest::rest() {
    _left_s = 0;
    _button->set_disabled(false);
    _button->set_text("ui.settings.test_mic");
}

void MicTest::hear(const std::vector<float>& samples) {
    const auto* settings = tree()->service<DisplaySettings>();
    const float gain = GAIN * (settings ? std::max(settings->mic_gain, 0.05f) : 1);
    float loudest = 0;
    for (const float in : samples) {
        // Lets changes through and makes a constant offset die away: a steady 0.1 comes out as
        // 0.1, then 0.0995, and shrinks on. Both fields carry over from block to block, so the
        // filter does not start anew at every block's edge.
        _high_out = in - _high_in + 0.995f * _high_out;
        _high_in = in;
        // Clamped before it is scaled, so the 16-bit sample stays within 32767 either way.
        const float level = clamp(_high_out * gain, -1.0f, 1.0f);
        loudest = std::max(loudest, std::fabs(level));
        _recorded.push_back(static_cast<int16_t>(level * 32767));
    }
    // Rises at once and sinks by 8% a block: after 0.5, a silent block shows 0.46. The loudest
    // value below does not fade, as the verdict needs it.
    _level = std::max(_level * METER_FADE, loudest);
    _loudest = std::max(_loudest, loudest);
    _meter->set_value(_level);
    _button->set_text({"ui.settings.mic.recording_n", {std::max(1, static_cast<int>(std::ceil(_left_s)))}});
}

void MicTest::frame(float delta_s) {
    const bool seen = shown_on_screen();
    // Comes before the countdown: leaving the page sets the time left to 0, so a broken-off test
    // returns below and is never judged or played.
    if (seen != _seen) {
        _seen = seen;
        if (seen) fill_devices();
        else stop_test();
    }
    if (_left_s <= 0) return;
    if ((_left_s -= delta_s) <= 0) judge();
}

void MicTest::judge() {
    // Done first, so the button works again whatever the verdict. A loudest value of 0.01 ends as
    // almost silent, 0.05 is called low but still played, and 0.3 is fine.
    rest();
    if (_loudest < SILENT) {
        _status->set_text({"ui.settings.mic.almost_silent_peak", {static_cast<double>(_loudest) * 100}});
        _meter->set_value(0);
        return;
    }
    _status->set_text(_loudest < LOW ? "ui.settings.mic.low_signal_play" : "ui.settings.mic.ok_play");
    play_back();
}

void MicTest::play_back() {
    if (_recorded.size() < SHORTEST) return _status->set_text("ui.settings.mic.too_short");
    auto sound = std::make_shared<Sound>();
    sound->rate = Microphone::RATE;
    sound->samples = std::move(_recorded);
    // A vector that was moved from has no promised content, so it is emptied explicitly.
    _recorded.clear();
    SoundPlayer* player = play_once(*this, std::move(sound), {.bus = id("Voice"), .db = 2});
    _playing = player;
    player->finished.connect(this, [this] {
        _status->set_text({"ui.settings.mic.ok_peak", {static_cast<double>(_loudest) * 100}});
        _meter->set_value(0);
    });
}
