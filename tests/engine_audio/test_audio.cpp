/*
 * Plays made-up tones through an audio service that writes to memory and measures what comes out:
 * loudest value, turns per second and the step between neighbouring samples. The fixture's hear()
 * first draws samples and then runs one frame of the tree, so each check sees both the mixed sound
 * and what the scene made of it. Further tests hand whole, damaged and hand-built sound files
 * straight to the reader. The last two choose an SDL audio driver through the environment, which
 * has to happen before the audio service is made.
 */
#include "base/files.h"
#include "base/log.h"
#include "engine/audio/sound_player.h"
#include "engine/scene/scene_tree.h"

#include <gtest/gtest.h>

namespace {

// A tone that turns 100 times a second, as loud as can be.
std::shared_ptr<Sound> tone(float seconds, int channels = 1, int rate = 44100) {
    auto sound = std::make_shared<Sound>();
    sound->rate = rate;
    sound->channels = channels;
    // The count is cut to whole frames: 2 seconds at 44100 give 88200 of them, and each frame
    // holds one sample per channel.
    for (int i = 0; i < static_cast<int>(seconds * static_cast<float>(rate)); ++i) {
        // The peak of 16384 is half of the 32768 that a 16-bit sample can reach, so an unchanged
        // tone is expected at 0.5 in the checks below.
        const auto v = static_cast<int16_t>(std::lround(std::sin(static_cast<float>(i) * 100 * TAU / static_cast<float>(rate)) * 16384));
        // The first channel carries the tone and the others stay at zero, so a stereo tone shows
        // at once whether left leaks into right.
        for (int c = 0; c < channels; ++c) sound->samples.push_back(c ? int16_t(0) : v);
    }
    return sound;
}

struct Heard {
    float left = 0, right = 0, turns = 0;  // loudest values; how often it turned per second
};

// The members are made in the order they stand here: the tree has to exist before it can give out
// the service and the nodes, and the ear before the constructor hands it over.
struct AudioTest : testing::Test {
    SceneTree tree;
    Audio* audio = tree.add_service<Audio>(AudioOutput::memory);
    World3D* world = tree.root().add<World3D>();
    Node3D* ear = world->add<Node3D>("ear");

    AudioTest() { audio->set_ear(ear); }
    // Draws the given time from the mixer as left and right samples in turn and takes the peaks.
    // It then runs a single frame however long that time was, so the length of a sound is told by
    // the samples drawn and not by frames.
    Heard hear(float seconds) {
        const std::vector<float> out = audio->hear(seconds);
        Heard heard;
        for (size_t i = 0; i < out.size(); i += 2) {
            heard.left = std::max(heard.left, std::fabs(out[i]));
            heard.right = std::max(heard.right, std::fabs(out[i + 1]));
            // Counts a turn where the left side rises through zero; the first pair has no
            // forerunner and is left out. Fifty such places in 0.5 s add 2 each and make 100.
            if (i && out[i - 2] < 0 && out[i] >= 0) heard.turns += 1 / seconds;
        }
        // The frame comes after the mixing, so that an ending or a freed player can be checked as
        // soon as hear() returns.
        tree.run_frame(STEP_S);
        return heard;
    }
};

}  // namespace

TEST_F(AudioTest, volumesPitchAndBuses) {
    auto* player = tree.root().add<SoundPlayer>();
    player->play(tone(2), {.bus = id("SFX"), .loop = true});
    // These short calls throw away the passage after a change. The peak is a maximum, so a remnant
    // of the former, louder level would spoil the next measurement.
    hear(0.05f);
    Heard h = hear(0.5f);
    EXPECT_NEAR(h.left, 0.5f, 0.01f);
    EXPECT_NEAR(h.turns, 100, 3);
    player->set_pitch(2);
    // -6 dB is a factor of about 0.501, which brings 0.5 down to 0.25, while the doubled pitch
    // makes 200 turns out of 100.
    player->set_db(-6);
    hear(0.05f);
    h = hear(0.5f);
    EXPECT_NEAR(h.right, 0.25f, 0.01f);
    EXPECT_NEAR(h.turns, 200, 3);
    // The volumes multiply: 0.25 from the player times 0.5 from its bus gives 0.125.
    audio->bus(id("SFX")).set_volume(0.5f);
    hear(0.05f);
    EXPECT_NEAR(hear(0.1f).left, 0.125f, 0.01f);
    // The player sounds on another bus, so silencing this one must leave its 0.125 alone.
    audio->bus(id("Voice")).set_volume(0);
    EXPECT_GT(hear(0.1f).left, 0.1f);
    // By multiplication alone 0.125 would become 0.000125. The check below asks for exactly 0, so
    // a volume this small has to count as off.
    audio->bus(id("Master")).set_volume(0.001f);
    hear(0.05f);
    EXPECT_EQ(hear(0.1f).left, 0);
    std::vector<Id> names;
    for (const auto& bus : audio->buses()) names.push_back(bus->name());
    // Master stands first although this test asks for it last.
    EXPECT_EQ(names, (std::vector<Id>{id("Master"), id("SFX"), id("Voice")}));
    // Zero volume has no finite level in decibels, so -80 serves as the floor.
    EXPECT_NEAR(decibels(0), -80, 0.01f);
}

TEST_F(AudioTest, soundsEndCutEachOtherAndFreeTheirPlayers) {
    const auto shortly = tone(0.1f);
    int ended = 0;
    auto* player = tree.root().add<SoundPlayer>("Song");
    player->finished.connect(player, [&] { ++ended; });
    player->play(shortly);
    hear(0.05f);
    EXPECT_NEAR(player->position(), 0.05f, 0.01f);
    player->play(shortly);  // cuts the former, which does not "finish"
    // Together with the 0.05 s before, 0.11 s have passed, more than the 0.1 s the first start
    // would have lasted. A count still at 0 shows that its end was dropped and not just delayed.
    hear(0.06f);
    EXPECT_EQ(ended, 0);
    EXPECT_TRUE(player->playing());
    // Now the second start has had 0.12 s and is over.
    hear(0.06f);
    EXPECT_EQ(ended, 1);
    EXPECT_FALSE(player->playing());

    player->play(shortly, {.loop = true});
    // The weak pointer turns false once the player is gone, which is how the test sees that a
    // one-time player frees itself. The looping one outlives several rounds of its sound and
    // reports no end.
    Weak<SoundPlayer> once = play_once(tree.root(), shortly);
    hear(0.5f);
    EXPECT_FALSE(once);
    EXPECT_TRUE(player->playing());
    EXPECT_EQ(ended, 1);
    // Freed in the middle of a loop: what is left of the sound may still run out in the next 0.05
    // s, and after that there must be exact silence.
    player->free();
    hear(0.05f);
    EXPECT_EQ(hear(0.1f).left, 0);
}

TEST_F(AudioTest, pausesJumpsAndWaitsForTheTree) {
    auto player = std::make_unique<SoundPlayer>();
    // The player is not in a tree yet. It already counts as playing, and the sound must still be
    // there when the tree takes it in.
    player->play(tone(1));
    EXPECT_TRUE(player->playing());
    // The tree owns the player from here on, so the test goes on with the plain pointer it gets
    // back.
    SoundPlayer* p = tree.root().add_child(std::move(player));
    EXPECT_GT(hear(0.1f).left, 0.4f);
    p->set_paused(true);
    // Leaves room for the pause to take effect before the place is noted; from then on the place
    // must stand still to the last bit.
    hear(0.05f);
    const float place = p->position();
    EXPECT_EQ(hear(0.2f).left, 0);
    EXPECT_EQ(p->position(), place);
    p->set_paused(false);
    // Of the one second 0.05 s are left. The next 0.04 s are still heard, and 0.05 s more go past
    // the end.
    p->jump_to(0.95f);
    EXPECT_GT(hear(0.04f).left, 0.3f);
    hear(0.05f);
    EXPECT_FALSE(p->playing());
}

TEST_F(AudioTest, distanceAndSide) {
    const auto sound = tone(0.5f);
    auto* song = world->add<SoundPlayer3D>(SoundReach{28, 10});
    // The six cases take 0.15 s each, 0.9 s in all, so a tone of 0.5 s has to loop. The expected
    // levels fit 10 divided by the distance, with full level nearer than 10: at 16 that is 0.5 *
    // 10 / 16 = 0.3125. To the side the sum of the squares is kept: 0.165² + 0.688² is about 0.5,
    // as is 0.5² + 0.5².
    song->play(sound, {.loop = true});
    // clang-format off
    const struct { Vec3 place; float left, right; } cases[] = {
        {{0, 0, 0}, 0.5f, 0.5f},
        {{0, 0, 8}, 0.5f, 0.5f},
        {{0, 0, 16}, 0.3125f, 0.3125f},
        {{-5, 0, 0}, 0.165f, 0.688f},        // the ear looks along z: its right is -x
        {{5, 0, 0}, 0.688f, 0.165f},
        {{0, 29, 0}, 0, 0},
    };
    // clang-format on
    for (const auto& c : cases) {
        // At most one coordinate differs from zero, so the sum is enough to name the case.
        SCOPED_TRACE(c.place.x + c.place.y + c.place.z);
        song->set_position(c.place);
        hear(0.05f);
        const Heard h = hear(0.1f);
        EXPECT_NEAR(h.left, c.left, 0.02f);
        EXPECT_NEAR(h.right, c.right, 0.02f);
    }
    Node3D* head = world->add<Node3D>();
    head->set_position({0, 27, 0});
    // The song still stands at height 29 from the last case. The new ear at 27 is 2 away and hears
    // it in full; once that node is freed, the first ear counts again, and for it the song is out
    // of reach.
    audio->set_ear_instead(head);
    hear(0.05f);
    EXPECT_GT(hear(0.1f).left, 0.4f);
    head->free();
    hear(0.05f);
    EXPECT_EQ(hear(0.1f).left, 0);
}

// No step between two neighbouring samples, whatever is started, stopped, moved or muted.
TEST_F(AudioTest, nothingClicks) {
    auto* player = tree.root().add<SoundPlayer>();
    player->play(tone(1, 2), {.loop = true});
    float last = 0, worst = 0;
    for (int i = 0; i < 60; ++i) {
        // The changes fall between pieces of 11 ms: quieter at 3, 23 and 43, louder at 13, 33 and
        // 53, with a pause from 5 to 7 in each ten and the bus muted from 9 to 19, 29 to 39 and 49
        // to 59.
        if (i % 10 == 3) player->set_db(i % 20 == 3 ? -20.0f : 0.0f);
        if (i % 10 == 5) player->set_paused(true);
        if (i % 10 == 7) player->set_paused(false);
        if (i % 10 == 9) audio->bus(id("SFX")).set_mute(i % 20 == 9);
        if (i == 55) player->stop();
        const std::vector<float> out = audio->hear(0.011f);
        for (size_t k = 0; k < out.size(); k += 2) {
            // The last value is kept from one piece to the next, so a jump at the seam counts too.
            // The tone itself steps by about 0.007 at 44100 samples a second, which leaves little
            // room below the limit of 0.02.
            worst = std::max(worst, std::fabs(out[k] - last));
            last = out[k];
            EXPECT_EQ(out[k + 1], 0);
        }
        tree.run_frame(STEP_S);
    }
    EXPECT_LT(worst, 0.02f);
    EXPECT_EQ(last, 0);
}

TEST_F(AudioTest, damagedFilesAreSilentAndNamed) {
    std::string error;
    const std::string good = read_file(data_path("assets/audio/ui/click.ogg")).value_or("");
    ASSERT_TRUE(ResourceKind<Sound>::read(good, "click.ogg", error));
    // The third one claims far more bytes than it has, in both of its lengths, so a reader that
    // believed them would run past the end. The fourth is a real file that breaks off.
    for (const std::string& bytes : {std::string(), std::string("OggS but no more"),
                                     std::string("RIFF\xff\xff\xff\x7fWAVEdata\xff\xff\xff\xff"), good.substr(0, 200)}) {
        error.clear();
        EXPECT_EQ(ResourceKind<Sound>::read(bytes, "x", error), nullptr);
        EXPECT_NE(error, "");
    }
    // One altered byte must be enough for a refusal, wherever it lies. Ogg makes this possible,
    // since each page carries a checksum over its header and body.
    for (size_t i = 0; i < good.size(); i += 7) {
        std::string bytes = good;
        bytes[i] = static_cast<char>(bytes[i] ^ 0x55);
        EXPECT_EQ(ResourceKind<Sound>::read(bytes, "x", error), nullptr) << "byte " << i;
    }
    std::string log;
    log_to_console(false);
    // The sink writes into a local string, so it has to be removed before the test ends.
    const int sink = add_log_sink([&](const LogLine& line) { log += line.text; });
    const SoundPtr nothing = load<Sound>("assets/audio/no_such.ogg");
    remove_log_sink(sink);
    log_to_console(true);
    EXPECT_NE(log.find("no_such.ogg"), std::string::npos);
    // Playing a sound that could not be loaded must do no harm: nothing is heard, and the player
    // is gone after one frame.
    Weak<SoundPlayer> player = play_once(tree.root(), nothing);
    EXPECT_EQ(hear(0.05f).left, 0);
    EXPECT_FALSE(player);
}

TEST_F(AudioTest, wavOfEveryKind) {
    // Takes the lowest bytes of a number in the order of memory. WAV wants the lowest first, so
    // this holds on little-endian machines.
    auto whole = [](uint32_t v, int bytes) { return std::string(reinterpret_cast<const char*>(&v), static_cast<size_t>(bytes)); };
    // Format 1 means whole numbers and 3 means floats. Each entry is half of full scale in its own
    // way: 8-bit samples have their zero at 128, so 0xc0 is 64 of 128 above it, and 0x3f000000 is
    // the float 0.5. All must come out as 16384.
    const struct {
        int format, bits;
        std::string half;
    } kinds[] = {{1, 8, "\xc0"},
                 {1, 16, whole(0x4000, 2)},
                 {1, 24, whole(0x400000, 3)},
                 {1, 32, whole(0x40000000, 4)},
                 {3, 32, whole(0x3f000000, 4)}};
    for (const auto& k : kinds) {
        SCOPED_TRACE(k.bits);
        std::string samples;
        // Ten samples on two channels make the five frames checked below.
        for (int i = 0; i < 10; ++i) samples += k.half;
        // The bytes per second and the size of a frame are written as 0, so the reader has to work
        // from the channels and the bits.
        const std::string format = whole(static_cast<uint32_t>(k.format), 2) + whole(2, 2) + whole(22050, 4) + whole(0, 4) + whole(0, 2) +
            whole(static_cast<uint32_t>(k.bits), 2);
        // A foreign chunk of odd length stands before the format. RIFF fills such a chunk up to an
        // even length, so the reader has to step over 3 + 1 bytes, or it would miss the next name
        // by one.
        const std::string file = "RIFF" + whole(0, 4) + "WAVE" + "LIST" + whole(3, 4) + "abc" + std::string(1, '\0') + "fmt " +
            whole(16, 4) + format + "data" + whole(static_cast<uint32_t>(samples.size()), 4) + samples;
        std::string error;
        const SoundPtr sound = ResourceKind<Sound>::read(file, "x.wav", error);
        ASSERT_TRUE(sound) << error;
        EXPECT_EQ(sound->frames(), 5);
        EXPECT_EQ(sound->rate, 22050);
        EXPECT_NEAR(sound->samples[3], 16384, 1);
    }
}

TEST_F(AudioTest, mp3) {
    const std::string file = read_file(data_path("assets/audio/modo_dios.mp3")).value_or("");
    std::string error;
    const SoundPtr song = ResourceKind<Sound>::read(file, "song.mp3", error);
    ASSERT_TRUE(song) << error;
    EXPECT_NEAR(song->length_s(), 90.5f, 0.1f);
    int16_t loudest = 0;
    for (const int16_t sample : song->samples) loudest = std::max(loudest, sample);
    EXPECT_GT(loudest, 8000);
    for (size_t i = 0; i < 4000; i += 31) {  // must not crash, may be heard
        // The first 20000 bytes are enough to reach the changed places and keep the 130 decodings
        // short.
        std::string bytes = file.substr(0, 20000);
        bytes[i] = static_cast<char>(bytes[i] ^ 0x55);
        ResourceKind<Sound>::read(bytes, "x", error);
    }
    EXPECT_FALSE(ResourceKind<Sound>::read("ID3 and nothing of the kind", "x", error));
}

// The device is a real thread that mixes while the main thread starts, moves and frees players.
TEST(AudioDevice, playsWhileTheGameGoesOn) {
    // Set before the service exists, for that is what opens the device.
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    SceneTree tree;
    auto* audio = tree.add_service<Audio>();
    const auto sound = tone(0.02f);
    int ended = 0;
    for (int i = 0; i < 200; ++i) {
        SoundPlayer* player = play_once(tree.root(), sound, varied({.bus = id("SFX")}));
        player->finished.connect(player, [&] { ++ended; });
        // Every third player is freed right after its start, perhaps while its sound is being
        // mixed. That leaves 133 of 200 that can finish, and the test asks for just over 50, since
        // real time is not exact.
        if (i % 3 == 0) player->free();
        tree.run_frame(STEP_S);
        struct timespec pause {
            0, 2000000
        };
        // Waits 2 ms in real time. The device's clock does not follow the frames, and a sound of
        // 20 ms needs about ten such rounds to end.
        nanosleep(&pause, nullptr);
    }
    EXPECT_TRUE(audio->has_device());
    EXPECT_GT(ended, 50);
}

// Without a device time goes on all the same.
TEST(AudioDevice, missingOneDelaysNothing) {
    // SDL knows no driver of this name, so no device can be opened.
    setenv("SDL_AUDIODRIVER", "none such", 1);
    SceneTree tree;
    auto* audio = tree.add_service<Audio>();
    Weak<SoundPlayer> player = play_once(tree.root(), tone(0.2f));
    // Taking a frame as a sixtieth of a second, nine are 0.15 s and the sound of 0.2 s still runs;
    // eighteen are 0.3 s and it must be over.
    for (int i = 0; i < 9; ++i) tree.run_frame(STEP_S);
    EXPECT_TRUE(player);
    for (int i = 0; i < 9; ++i) tree.run_frame(STEP_S);
    EXPECT_FALSE(player);
    EXPECT_FALSE(audio->has_device());
    setenv("SDL_AUDIODRIVER", "dummy", 1);  // it is plugged in
    // Nobody asks for the device again. The service has to find it by itself within these frames,
    // a little over two seconds.
    for (int i = 0; i < 130; ++i) tree.run_frame(STEP_S);
    EXPECT_TRUE(audio->has_device());
}
