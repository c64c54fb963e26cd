/*
 * Runs the microphone test of the settings against a microphone and a loudspeaker that exist in
 * memory. Each case feeds one second of sound, presses the button, reads the verdict from the
 * screen and then listens to the output. Afterwards the same part is tried with no microphone and
 * with its layer hidden halfway.
 */
#include "engine/audio/microphone.h"
#include "engine/audio/sound_player.h"
#include "game/ui_kit/display_settings.h"
#include "game/ui_kit/mic_test.h"
#include "tests/game_ui_kit/kit.h"
#include "tests/tables.h"

#include <gtest/gtest.h>

TEST(MicTest, JudgesTheLoudestMomentAndPlaysItBack) {
    Kit kit;
    const Tables texts;
    auto* audio = kit.tree.add_service<Audio>(AudioOutput::memory);
    auto* microphone = kit.tree.add_service<Microphone>(AudioOutput::memory);
    kit.tree.add_service<DisplaySettings>(nullptr, nullptr);
    auto* layer = kit.tree.scene()->add<GuiLayer>();
    auto* test = layer->add<MicTest>();
    test->set_min_width(400);
    // clang-format off
    const struct { float loudness; const char* verdict; bool played; } cases[] = {
        {0, "Casi no se oyó", false}, {0.01f, "Se oye bajito", true}, {0.1f, "¡Se oye bien!", true},
    };
    // clang-format on
    for (const auto& c : cases) {
        auto words = std::make_shared<Sound>();
        words->rate = 48000;
        // At a rate of 48000 this is one second of tone. A loudness of 0.01 peaks at 327 of 32767,
        // and 0 gives pure silence.
        for (int i = 0; i < 48000; ++i)  // speaks first, then waits
            words->samples.push_back(static_cast<int16_t>(std::sin(static_cast<float>(i) * 0.05f) * c.loudness * 32767));
        microphone->speak(words);
        ASSERT_TRUE(kit.hand.press("MicTestBtn"));
        kit.pass(0.2f);
        EXPECT_TRUE(kit.hand.shows("Grabando"));
        kit.pass(3);
        EXPECT_TRUE(kit.hand.shows(c.verdict)) << kit.hand.screen_text();
        float loudest = 0;
        for (const float v : audio->hear(0.5f)) loudest = std::max(loudest, v);
        EXPECT_EQ(loudest > 0.01f, c.played);
        // Hearing the rest lets the playback run out, which must come before "Listo" is looked
        // for.
        audio->hear(3);
        if (c.played) EXPECT_TRUE(kit.hand.shows("Listo"));
    }
    microphone->set_present(false);
    kit.pass(0.2f);
    kit.hand.press("MicTestBtn");
    kit.pass(0.1f);
    EXPECT_TRUE(kit.hand.shows("No encontramos un micrófono"));
    microphone->set_present(true);
    kit.pass(1.5f);
    kit.hand.press("MicTestBtn");
    kit.pass(1);
    // Hidden one second into a recording, the test must be back at its start when shown again, not
    // at a verdict.
    layer->set_shown(false);  // the page is left
    kit.pass(4);
    layer->set_shown(true);
    kit.pass(0.1f);
    EXPECT_TRUE(kit.hand.shows("Habla ahora") && kit.hand.shows("Probar el micrófono"));
}
