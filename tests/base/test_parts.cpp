/*
 * Exercises the small base helpers: signals, files, key files, settings, compression, random
 * numbers and jobs. The file and settings tests work on real folders under the temporary
 * directory, which they remove at the end. Settings tie several parts together: a struct described
 * by field macros is saved as JSON or as a key file, and the result is checked by reading the file
 * itself. The user folder and the number of job workers are set for the whole process, so what one
 * test sets is still there for the next unless it is put back.
 */
#include "base/compress.h"
#include "base/files.h"
#include "base/jobs.h"
#include "base/key_file.h"
#include "base/random.h"
#include "base/settings.h"
#include "base/signal.h"

#include <gtest/gtest.h>

#include <atomic>
#include <chrono>
#include <thread>

struct Listener : Tracked {};

TEST(Signal, listenersMayLeaveWhileBeingCalled) {
    auto signal = std::make_unique<Signal<int>>();
    auto first = std::make_unique<Listener>();
    auto second = std::make_unique<Listener>();
    std::vector<int> heard;
    // On the second emit this runs again with second already null, where reset does nothing.
    signal->connect(first.get(), [&](int v) {
        heard.push_back(v);
        second.reset();
    });
    signal->connect(second.get(), [&](int v) { heard.push_back(100 + v); });
    signal->connect_once(first.get(), [&](int v) { heard.push_back(200 + v); });
    signal->emit(1);
    signal->emit(2);
    // emit(1) gives 1, then skips the listener that was just destroyed, then gives 201 from the
    // one-time connection. emit(2) gives 2 alone, because that connection is used up.
    EXPECT_EQ(heard, (std::vector{1, 201, 2}));
    // Connected without an owner, so nothing but the signal's own end removes it. The signal is
    // destroyed inside its own emit, which must then stop: -1 is never pushed and 3 stays last.
    signal->connect([&](int) { signal.reset(); });
    signal->connect([&](int) { heard.push_back(-1); });
    signal->emit(3);
    EXPECT_EQ(heard.back(), 3);
}

TEST(Files, writtenWholeOrNotAtAll) {
    const std::string folder = testing::TempDir() + "tb_files";
    // Clears what a broken-off earlier run may have left, or the exact listing below would fail.
    remove_folder(folder);
    ASSERT_TRUE(make_folders(folder + "/a/b"));
    EXPECT_TRUE(write_file(folder + "/a/x", "one", true));
    EXPECT_TRUE(write_file(folder + "/a/x", "two"));
    EXPECT_EQ(read_file(folder + "/a/x"), "two");
    // A missing parent folder is not made on the way; the write fails instead.
    EXPECT_FALSE(write_file(folder + "/none/x", "z"));
    // Both folders and files are listed, by bare name and in order. A leftover temporary file
    // would show up here too.
    EXPECT_EQ(list_folder(folder + "/a"), (std::vector<std::string>{"b", "x"}));
    EXPECT_FALSE(plain_file_name("../x"));
    EXPECT_FALSE(plain_file_name("a/b"));
    EXPECT_TRUE(plain_file_name("town.pck"));
    EXPECT_TRUE(remove_folder(folder));
}

TEST(Files, writersAtTheSameTimeNeverMixTheirTexts) {
    const std::string folder = testing::TempDir() + "tb_writers", path = folder + "/x";
    // The file has to exist before the threads start, because the reader counts a missing or empty
    // file as torn.
    ASSERT_TRUE(make_folders(folder) && write_file(path, "a"));
    std::atomic<int> failed{0}, writing{2};
    const auto write = [&](char letter) {
        // The length grows with each round, so a mix of an old and a new text could differ in size
        // as well as in letter. Failures are counted in an atomic and checked on the main thread
        // after both joins.
        for (int i = 0; i < 300; ++i) failed += !write_file(path, std::string(20000 + i, letter));
        --writing;
    };
    std::thread one(write, 'a'), other(write, 'b');
    int torn = 0;
    while (writing) {
        const std::string text = read_file(path).value_or("");
        // A whole text consists of one letter repeated. The test for empty comes first, so text[0]
        // is a real letter when it is compared.
        torn += text.empty() || text.find_first_not_of(text[0]) != std::string::npos;
    }
    one.join();
    other.join();
    EXPECT_EQ(torn, 0);
    EXPECT_EQ(failed, 0);
    EXPECT_EQ(list_folder(folder), std::vector<std::string>{"x"});
    remove_folder(folder);
}

TEST(KeyFile, keepsWhatItDoesNotKnow) {
    KeyFile file;
    // False reports the two bad lines, the one without an equals sign and the one with an open
    // quote. The good lines around them are still taken, as the next checks show.
    EXPECT_FALSE(file.parse("; mine\n[touch]\nsize=1.5\nbroken line\nname=\"a \\\"b\\\"\"\nodd=\"open\n[other]\nx=1\n"));
    EXPECT_EQ(file.get("touch", "size"), "1.5");
    EXPECT_EQ(file.get("touch", "name"), "a \"b\"");
    EXPECT_EQ(file.get("touch", "odd", "default"), "default");
    // The line break must be escaped by text(), or the second parse would see a broken line and
    // return false.
    file.set("touch", "on", "a\nb");
    KeyFile again;
    EXPECT_TRUE(again.parse(file.text()));
    EXPECT_EQ(again.get("other", "x"), "1");
    EXPECT_EQ(again.get("touch", "on"), "a\nb");
}

struct StickSection {
    std::string mode = "auto";
    float size = 0.68f;
};
struct StickFile {
    StickSection stick;
};
// The member names become the keys in the file. A nested struct is an inner object in JSON and a
// [stick] section in a key file.
TB_FIELDS(StickSection, TB_FIELD(mode), TB_FIELD(size))
TB_FIELDS(StickFile, TB_FIELD(stick))

TEST(Settings, outliveDamageAndRoundTrips) {
    // The folder ends in a slash because file names are appended to it directly. The former user
    // folder is kept to be put back at the end.
    const std::string folder = testing::TempDir() + "tb_settings/", before = user_folder();
    remove_folder(folder);
    ASSERT_TRUE(make_folders(folder));
    set_user_folder(folder);
    StickFile file;
    EXPECT_FALSE(load_settings("stick.json", file));
    file.stick.mode = "hold";
    EXPECT_TRUE(save_settings("stick.json", file));
    // The float is written in its short form, 0.68, and not with the digits of its nearest binary
    // value.
    EXPECT_EQ(read_file(folder + "stick.json"), R"({"stick":{"mode":"hold","size":0.68}})");
    ASSERT_TRUE(write_file(folder + "stick.json", "{\"stick\""));
    // A text cut off in the middle is refused, and the struct keeps the "hold" it had before.
    EXPECT_FALSE(load_settings("stick.json", file));
    EXPECT_EQ(file.stick.mode, "hold");
    EXPECT_FALSE(save_settings("none/stick.json", file));

    // The same struct now goes through the key file format, chosen by the name's ending. StickFile
    // has no member for [layout].
    ASSERT_TRUE(write_file(folder + "stick.cfg", "[layout]\nside=\"left\"\n[stick]\nsize=2\n"));
    EXPECT_TRUE(load_settings("stick.cfg", file));
    EXPECT_EQ(file.stick.size, 2);
    EXPECT_TRUE(save_settings("stick.cfg", file));
    KeyFile kept;
    kept.load(folder + "stick.cfg");
    // Saving keeps the unknown section already in the file, hence "left". The mode was not in the
    // file; "hold" is still in memory from the JSON part and is written along.
    EXPECT_EQ(kept.get("layout", "side") + kept.get("stick", "mode"), "lefthold");
    set_user_folder(before);
    remove_folder(folder);
}

TEST(Compress, boundsHold) {
    const std::string zeros(1 << 20, 0);
    std::string out;
    // The limit counts unpacked bytes and is inclusive: 1048576 zeros fit a limit of 1048576 and
    // fail with one less.
    EXPECT_TRUE(gunzip(gzip(zeros), out, 1 << 20));
    EXPECT_EQ(out, zeros);
    EXPECT_FALSE(gunzip(gzip(zeros), out, (1 << 20) - 1));
    EXPECT_TRUE(zstd_unpack(zstd_pack(zeros), out, 1 << 20));
    EXPECT_FALSE(zstd_unpack(zstd_pack(zeros), out, 1000));
    EXPECT_FALSE(gunzip("\x1F\x8B garbage", out, 1000));
}

TEST(Random, sameSeedSameDraws) {
    Random a(42), b(42);
    for (int i = 0; i < 100; ++i) ASSERT_EQ(a.next(), b.next());
    // Draws that players share: a change here would show each of them another world.
    EXPECT_EQ(Random(1).next(), Random(1).next());
    for (int i = 0; i < 1000; ++i) {
        const int v = a.between(-2, 2);
        ASSERT_TRUE(v >= -2 && v <= 2);
    }
}

TEST(Jobs, whoCannotWaitTakesOver) {
    for (int workers : {0, 2}) {
        set_job_workers(workers);
        int steps = 0;
        bool told = false;
        // A step returns true when the job is over, so this one is called five times: steps goes
        // from 1 to 5 and the fifth call ends it.
        JobPtr job = start_job_steps([&] { return ++steps == 5; });
        job->on_done([&] { told = true; });
        // With no workers there is no other thread to run the steps, so finish has to run them
        // itself. With two it may have to wait for one of them. Either way all five are done when
        // it returns.
        job->finish();
        EXPECT_EQ(steps, 5);
        for (int i = 0; i < 1000 && !told; ++i) collect_jobs();
        // Without workers the callback must have come by now. With workers the test does not
        // insist on it.
        EXPECT_TRUE(told || workers > 0);
    }
}

// A player may quit while a model is still loading.
TEST(Jobs, areOverBeforeWhatTheyReadFromIsGone) {
    // This style starts the test program afresh for the child process instead of going on from a
    // bare fork, which would be fragile with worker threads about.
    testing::GTEST_FLAG(death_test_style) = "threadsafe";
    struct Made {
        std::atomic<bool> there{true};
        ~Made() { there = false; }
    };
    const auto quit_while_working = [] {
        static std::atomic<bool> begun{false};
        start_job([] {
            static Made made;  // later than all that the program began with
            begun = true;
            for (int i = 0; i < 20; ++i) {
                // Statics are destroyed in reverse order of their construction, so made goes early
                // during exit. If the job still runs then, it sees false and ends the process with
                // 3, which fails the expected code 0.
                if (!made.there) std::_Exit(3);
                std::this_thread::sleep_for(std::chrono::milliseconds(2));
            }
        });
        while (!begun) std::this_thread::yield();
        // begun is set after made is constructed, so exit comes while the job is within its 20
        // sleeps of 2 ms.
        std::exit(0);
    };
    EXPECT_EXIT(quit_while_working(), testing::ExitedWithCode(0), "");
}
