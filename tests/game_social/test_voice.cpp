/*
 * Tests the way of a voice from samples to frames, and the push-to-talk that starts it. The codec
 * and encoder tests work on plain numbers; the Talker tests run a scene with a microphone service
 * that uses the memory output, and press the key or the touch button.
 */
#include "engine/audio/microphone.h"
#include "game/player/local_player.h"
#include "game/social/proximity_voice.h"
#include "tests/game_ui_kit/kit.h"
#include "tests/tables.h"

#include <gtest/gtest.h>

TEST(VoiceFrames, AreWhatOthersSpeak) {
    const struct {
        int sample;
        uint8_t byte;
    } cases[] = {{0, 255}, {32767, 128}, {-32767, 0}, {-32768, 0}, {1000, 206}, {-1000, 78}};
    for (const auto& c : cases) {
        EXPECT_EQ(to_ulaw(c.sample), c.byte) << c.sample;
        // The allowed error grows with loudness, as the steps of this coding do: 1000 may be off
        // by 62 + 8 = 70, while 0 may be off by 8.
        EXPECT_NEAR(from_ulaw(c.byte), c.sample, std::abs(c.sample) / 16 + 8);
    }
    int16_t samples[FRAME_SAMPLES];
    // 1280 bytes are 640 samples of two bytes. Both bytes are 1, so each sample is 256 + 1 = 257
    // in either byte order. An odd length such as 641 fits no frame.
    EXPECT_TRUE(read_voice_frame(std::string(1280, '\x01'), samples));
    EXPECT_EQ(samples[639], 257);
    EXPECT_FALSE(read_voice_frame(std::string(641, 'a'), samples));
}

TEST(VoiceEncoder, SendsWordsWithTheirShortStops) {
    for (const int rate : {16000, 44100, 48000}) {
        VoiceEncoder encoder;
        size_t frames = 0;
        // The encoder is kept between calls, so the order of the checks below matters: each one
        // goes on from the sound before it.
        const auto hear = [&](float seconds, float loudness) {
            std::vector<float> samples;
            for (int i = 0; i < static_cast<int>(seconds * static_cast<float>(rate)); ++i)
                samples.push_back(std::sin(static_cast<float>(i) * 300 * TAU / static_cast<float>(rate)) * loudness);
            const size_t before = frames;
            for (const std::string& frame : encoder.hear(samples, rate, 1.5f)) frames += frame.size() == 640;
            return frames - before;
        };
        EXPECT_EQ(hear(1, 0), 0) << rate;
        EXPECT_NEAR(static_cast<double>(hear(1, 0.2f)), 50, 1) << rate;
        EXPECT_NEAR(static_cast<double>(hear(0.2f, 0)), 10, 1) << rate;  // within a word
        EXPECT_NEAR(static_cast<double>(hear(0.2f, 0.2f)), 10, 1) << rate;
        // Sending goes on for about 15 frames of 20 ms, or 0.3 s, after the last sound. That is
        // why the stop of 0.2 s above was sent whole.
        EXPECT_NEAR(static_cast<double>(hear(2, 0)), 15, 1) << rate;  // afterwards
    }
}

namespace {

struct Talker : testing::Test, Kit {
    const Tables texts;
    Microphone& microphone = *tree.add_service<Microphone>(AudioOutput::memory);
    ProximityVoice* voice;

    Talker() {
        voice = tree.scene()->add<ProximityVoice>();
        pass(0.1f);
    }
    void hold(Key key, bool on) { input.push({.letter = key, .place = key, .pressed = on}); }
};

}  // namespace

TEST_F(Talker, TalksWhileAnyoneHoldsAButton) {
    hold(Key::v, true);
    voice->set_touch_ptt(true);
    pass(0.1f);
    EXPECT_TRUE(voice->talking() && hand.shows("Te oyen"));
    hold(Key::v, false);
    pass(0.1f);
    EXPECT_TRUE(voice->talking());
    voice->set_touch_ptt(false);
    // No frame runs in between: letting go of the last button ends the talk at once.
    EXPECT_FALSE(voice->talking());

    hold(Key::v, true);
    pass(0.1f);
    // No release of the key follows, so the change of focus itself has to end the talk.
    input.push({.kind = RawEvent::Kind::window_focus});  // the window is left with the key down
    pass(0.1f);
    EXPECT_FALSE(voice->talking() || hand.shows("Te oyen"));
}

TEST_F(Talker, SaysWhenNobodyCanHear) {
    microphone.set_present(false);
    hold(Key::v, true);
    pass(0.2f);
    EXPECT_FALSE(voice->talking());
    EXPECT_TRUE(hand.shows("No te podemos oír"));
}
