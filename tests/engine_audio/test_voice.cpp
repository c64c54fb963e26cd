/*
 * Checks the way of a voice in both directions: pieces that arrive over a line and are played
 * sample by sample, and a microphone that hands what it records to its listeners. For playing, one
 * helper makes an even tone piece by piece and watches the output for jumps and silence while
 * pieces are lost, late or too many. For recording, the microphone is driven by frames of the
 * tree, first from memory and then through SDL's disk driver, which reads a file as if it were a
 * device. In both, use() has to be called now and then, or recording stops.
 */
#include "base/files.h"
#include "base/random.h"
#include "engine/audio/live_sound.h"
#include "engine/audio/microphone.h"
#include "engine/scene/scene_tree.h"

#include <gtest/gtest.h>

#include <unistd.h>

#include <chrono>
#include <cmath>
#include <cstring>
#include <thread>

namespace {

// Samples in one piece: 20 ms at the 32000 samples a second that the tone below reckons with.
constexpr int PIECE = 640;

// Somebody says a long, even tone; what comes out is looked at sample by sample.
struct Speech {
    LiveSound sound{PIECE};
    int said = 0;
    float last = 0, sharpest = 0;
    int aloud = 0, silent = 0;  // samples

    // A piece that does not arrive still moves the tone on, as with a real line: what is lost
    // leaves a hole, and the next piece does not continue where the last one heard broke off.
    void say(int pieces = 1, bool arrives = true) {
        for (int p = 0; p < pieces; ++p, said += PIECE) {
            int16_t piece[PIECE];
            for (int i = 0; i < PIECE; ++i)
                piece[i] = static_cast<int16_t>(std::lround(std::sin(static_cast<float>(said + i) * 210 * TAU / 32000) * 12000));
            if (arrives) sound.put(piece);
        }
    }
    // A sample counts as aloud by its value plus its step from the one before. Where the tone
    // crosses zero the value is almost nothing but the step is largest, so the value alone would
    // report silence in the midst of a tone.
    void hear(int pieces = 1) {
        for (int i = 0; i < pieces * PIECE; ++i) {
            const float now = sound.next();
            sharpest = std::max(sharpest, std::fabs(now - last));
            (std::fabs(now) + std::fabs(now - last) > 0.002f ? aloud : silent)++;
            last = now;
        }
    }
};

}  // namespace

TEST(LiveSound, WaitsForEnoughAndEndsWithTheLastWord) {
    Speech speech;
    // Two pieces are not enough to begin with. The third sets the sound going, and then all three
    // come out in full.
    speech.say(2);
    speech.hear(2);
    EXPECT_EQ(speech.aloud, 0);
    speech.say();
    speech.hear(3);
    EXPECT_NEAR(speech.aloud, 3 * PIECE, 20);
    speech.hear(20);
    speech.aloud = 0;
    speech.say(1);  // nothing follows this one
    // The last piece is expected to be followed by about half a piece of fading, 960 samples in
    // all, and then by silence.
    speech.hear(6);
    EXPECT_NEAR(speech.aloud, 1.5 * PIECE, 150);  // and fades
    speech.say(50);                               // the line had stood still
    speech.hear();
    // Of the 50 pieces that came at once no more than the greatest number may wait, and hearing
    // one leaves one less.
    EXPECT_EQ(speech.sound.waiting(), LiveSound::MOST_WAITING - 1);
    EXPECT_LT(speech.sharpest, 0.03f);  // the tone's own steps are 0.015
}

TEST(LiveSound, LostPiecesLeaveNoClickAndLateOnesFewGaps) {
    Speech lossy;
    for (int i = 0; i < 500; ++i) {
        // One piece in twenty is lost, 25 of the 500. Each hole has to be bridged without a step
        // above twice that of the tone.
        lossy.say(1, i % 20 != 7);
        lossy.hear();
    }
    EXPECT_LT(lossy.sharpest, 0.03f);

    // Up to 100 ms late by chance, in order; time goes in pieces of 1 ms.
    Speech late;
    Random chance{3};
    double arrives = 0;
    int next = 0, gaps = 0;
    float last = 0;
    bool silent = true;
    for (int ms = 0; ms < 20000; ++ms) {
        while (next * 20 <= ms) {
            // Piece n is spoken at n * 20 ms and arrives up to 100 ms later. The maximum keeps the
            // order: none can arrive before the piece ahead of it.
            arrives = std::max(arrives, next * 20.0 + static_cast<double>(chance.range(0, 100)));
            if (arrives > ms) break;
            late.say();
            ++next;
        }
        float loudest = 0;
        // 32 samples are the one millisecond that this round stands for.
        for (int i = 0; i < 32; ++i) {
            const float now = late.sound.next();
            loudest = std::max(loudest, std::fabs(now) + std::fabs(now - last));
            last = now;
        }
        // Counts the change from sound to silence, so a long gap is one gap. The wait before the
        // first piece is none, since silence is the state at the start.
        if (loudest < 0.002f && !silent) ++gaps;
        silent = loudest < 0.002f;
    }
    EXPECT_LE(gaps, 10);  // of 1000 pieces
}

TEST(Microphone, HearsForAllAndRestsAfterwards) {
    SceneTree tree;
    auto* microphone = tree.add_service<Microphone>(AudioOutput::memory);
    size_t one = 0, other = 0;
    microphone->heard.connect([&](const std::vector<float>& samples) { one += samples.size(); });
    microphone->heard.connect([&](const std::vector<float>& samples) { other += samples.size(); });
    // Nobody has asked for the microphone yet, so this frame must bring no samples.
    tree.run_frame(0.1f);
    EXPECT_EQ(one, 0);
    EXPECT_TRUE(microphone->use());
    tree.run_frame(0.5f);  // a slow picture loses nothing
    EXPECT_EQ(one, Microphone::RATE / 2);
    EXPECT_EQ(other, one);
    microphone->set_present(false);  // unplugged, and in again
    // Two seconds without a device, after which asking for it has to fail.
    for (int i = 0; i < 20; ++i) tree.run_frame(0.1f);
    EXPECT_FALSE(microphone->use());
    microphone->set_present(true);
    // The device comes back within 1.2 s without a further call, on the strength of the use() that
    // has just failed.
    for (int i = 0; i < 12; ++i) tree.run_frame(0.1f);
    EXPECT_TRUE(microphone->open());
    // Nobody asks during these 9.5 s, so the microphone must close by itself.
    for (int i = 0; i < 95; ++i) tree.run_frame(0.1f);
    EXPECT_FALSE(microphone->open());
}

// The computer's real way, with a file in the place of the device.
TEST(Microphone, TakesWhatTheDeviceRecords) {
    // The process number keeps test runs that go on at the same time out of each other's file.
    const std::string path = "/tmp/tillbrook_test_microphone_" + std::to_string(getpid());
    std::string said(Microphone::RATE * sizeof(float), 0);
    for (size_t i = 0; i < said.size() / sizeof(float); ++i) {
        const float sample = 0.5f * std::sin(static_cast<float>(i) * 0.05f);
        // Copies the bytes because a string of chars may not simply be written to as floats.
        std::memcpy(&said[i * sizeof(float)], &sample, sizeof sample);
    }
    ASSERT_TRUE(write_file(path, said));
    // Both variables have to be set before the service opens its device.
    setenv("SDL_AUDIODRIVER", "disk", 1);
    setenv("SDL_DISKAUDIOFILEIN", path.c_str(), 1);
    SceneTree tree;
    auto* microphone = tree.add_service<Microphone>();
    std::vector<float> heard;
    microphone->heard.connect([&](const std::vector<float>& samples) { heard.insert(heard.end(), samples.begin(), samples.end()); });
    for (int i = 0; i < 1000 && heard.size() < 4800; ++i) {
        // Asked anew in each round, which keeps the microphone from going to rest. A thousand
        // rounds of at least 10 ms give the device about ten seconds before the test gives up.
        ASSERT_TRUE(microphone->use());
        tree.run_frame(0.01f);
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    ASSERT_GE(heard.size(), 4800u);
    // Compared from the very first sample, so neither a lost beginning nor a gap between two
    // deliveries goes unnoticed.
    for (size_t i = 0; i < 4800; ++i) ASSERT_NEAR(heard[i], 0.5f * std::sin(static_cast<float>(i) * 0.05f), 1e-6f) << i;
    // The environment belongs to the whole process, and tests that run later must not record from
    // this file.
    unsetenv("SDL_AUDIODRIVER");
    unsetenv("SDL_DISKAUDIOFILEIN");
    std::remove(path.c_str());
}
