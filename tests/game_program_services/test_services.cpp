/*
 * Tests the services that run beside the game: the line about slow frames, touch input, the
 * language, the log file and the crash reports. The clocks are held and move only with the
 * fixture's frames, so pauses of a minute take no time and the same times come out on each run.
 * Services live in the tree and are stopped by freeing them. Settings, logs and waiting reports go
 * through files in the user folder, which is how one service hands its state to the one started
 * after it.
 */
#include "base/log.h"
#include "base/time.h"
#include "engine/scene/node3d.h"
#include "engine/scene/scene_tree.h"
#include "game/program_services/frame_diag.h"
#include "game/program_services/game_locale.h"
#include "game/program_services/game_log.h"
#include "game/program_services/touch_input.h"

#include <gtest/gtest.h>

#include "tests/game_program_services/fake_http.h"

namespace {

struct Services : testing::Test {
    FolderFixture folders;
    SceneTree tree;
    FakeHttp net;

    void SetUp() override { hold_clocks(1800000000); }
    void frame(double after_s = 0.016) {
        // The clocks go first, so that during the frame they already show the time that the frame
        // is said to have taken.
        advance_clocks(after_s);
        tree.run_frame(static_cast<float>(after_s));
    }
    // A missing file and an empty one both read as "", which stands for nothing pending.
    std::string pending() { return read_file(user_path("logs/pending_crashes.json")).value_or(""); }
    GameLog* start_log() { return tree.add_service<GameLog>(GameLog::Settings{"v1.2", "https://farm.example/api/crash", &net}); }
    void stop(Node* service) {
        service->free();
        // The frame lets the tree finish the removal. It takes no time, so no waiting period runs
        // on.
        frame(0);
    }
};

}  // namespace

TEST_F(Services, stallsAreToldOncePerWhile) {
    auto* diag = tree.add_service<FrameDiag>([] { return FrameDiag::DrawCost{4, 830}; });
    frame(0.016);
    // 40 ms is still no stall; the 61.2 ms further down is one and appears as 61200us.
    frame(0.040);
    EXPECT_EQ(diag->last_line, "");
    auto* player = tree.root().add<Node3D>();
    player->set_position({102.5f, 3, -48.25f});
    // The position in the line comes from the node in this group.
    player->join(id("player"));
    frame(0.0612);
    EXPECT_TRUE(diag->last_line.starts_with("[frame-diag] stall=61200us net=0ms phys=0ms")) << diag->last_line;
    EXPECT_TRUE(diag->last_line.ends_with("plan=4ms objs=830 fps=0 pos=(102.5, 3, -48.25)")) << diag->last_line;
    // Emptied by hand, so that a new line can be told from the old one.
    diag->last_line.clear();
    frame(0.1);
    // 0.1 and 0.6 make 0.7 s since the line, which is too soon. The 0.2 s frame after them brings
    // it to 0.9 s, and being a stall itself it is told.
    frame(0.6);
    EXPECT_EQ(diag->last_line, "") << "within 0.8 s of the last line";
    frame(0.2);
    EXPECT_NE(diag->last_line, "");
}

// Automatic sprints from a push of 0.7 on, or at any push once latched. Toggle needs the latch and
// loses it when the stick is nearly at rest: 0.5 keeps it, 0.08 ends it. Hold sprints only while
// the button is down, so a full push alone does nothing.
TEST_F(Services, touchSprint) {
    struct Case {
        SprintMode mode;
        float push;
        bool latched;
        bool sprints;
    };
    // clang-format off
    const Case cases[] = {
        {SprintMode::automatic, 0.69f, false, false}, {SprintMode::automatic, 0.7f, false, true}, {SprintMode::automatic, 0.1f, true, true},
        {SprintMode::toggle, 1, false, false},        {SprintMode::toggle, 0.5f, true, true},     {SprintMode::toggle, 0.08f, true, false},
        {SprintMode::hold, 1, false, false},
    };
    // clang-format on
    for (const Case& c : cases) {
        TouchInput touch;
        touch.set_sprint_mode(c.mode);
        if (c.latched) touch.on_sprint_button_down();
        // Also called where the button was never pressed; a release alone must not latch anything.
        touch.on_sprint_button_up();
        touch.move_vector = {c.push, 0};
        touch.refresh_sprint_from_move();
        EXPECT_EQ(touch.sprint_held, c.sprints) << sprint_mode_text(c.mode) << " " << c.push;
        // A second object reads the mode back, so setting it must have stored it.
        EXPECT_EQ(TouchInput().sprint_mode(), c.mode) << "kept for the next run";
    }
    // Begins in hold mode, which the last case above left stored.
    TouchInput touch;
    touch.on_sprint_button_down();
    EXPECT_TRUE(touch.sprint_held);
    touch.on_sprint_button_up();
    EXPECT_FALSE(touch.sprint_held);
}

TEST_F(Services, touchPressesCountOnce) {
    TouchInput touch;
    touch.press(TouchPress::jump);
    touch.press(TouchPress::rank);
    touch.look_delta = {3, 4};
    EXPECT_TRUE(touch.consume(TouchPress::jump));
    EXPECT_FALSE(touch.consume(TouchPress::jump));
    // Reading the look movement empties it, so one swipe turns the view once.
    EXPECT_EQ(touch.consume_look_delta(), Vec2(3, 4));
    EXPECT_EQ(touch.consume_look_delta(), Vec2(0));
    touch.ui_active = true;
    // Drops the press that nobody fetched, but keeps the flag that the interface is in use.
    touch.clear_all();
    EXPECT_FALSE(touch.consume(TouchPress::rank));
    EXPECT_TRUE(touch.ui_active);

    touch.note_touch_seen();
    EXPECT_FALSE(touch.device_wants_touch()) << "no screen to touch";
    touch.set_touch_screen(true);
    EXPECT_TRUE(touch.device_wants_touch());
}

// A saved language counts only if the player chose it and the game has it. Otherwise the system's
// name is cut down to its language, "pt_BR.UTF-8" to "pt" and "EN-gb" to "en", and an unknown one
// such as "fr_FR" gives Spanish. Broken or oddly shaped settings count as none.
TEST_F(Services, languageOfThePlayerElseOfTheSystem) {
    const std::string file = user_path("locale_settings.json");
    struct Case {
        const char* saved;
        const char* system;
        const char* chosen;
    };
    // clang-format off
    const Case cases[] = {
        {"", "pt_BR.UTF-8", "pt"},
        {"", "fr_FR", "es"},
        {R"({"locale": "en", "user_set": false})", "pt", "pt"},
        {R"({"locale": "en", "user_set": true})", "pt", "en"},
        {R"({"locale": "de", "user_set": true})", "EN-gb", "en"},
        {R"(["en"])", "pt", "pt"},
        {R"({"locale": )", "pt", "pt"},
    };
    // clang-format on
    for (const Case& c : cases) {
        // The two cases without a saved file have to come first, since a file written by a later
        // case stays.
        if (*c.saved) EXPECT_TRUE(write_file(file, c.saved));
        EXPECT_EQ(GameLocale(c.system).current(), c.chosen) << c.saved << " " << c.system;
        EXPECT_EQ(read_file(file).value_or(""), c.saved) << "nothing is written before the player chooses";
    }
}

TEST_F(Services, changingTheLanguage) {
    make_folders(data_path("locale"));
    // The Portuguese column is left empty in both rows, to see what is shown in its place.
    EXPECT_TRUE(write_file(data_path("locale/ui.csv"), "keys,es,en,pt\nui.hello,Hola,Hello,\nui.settings.language.es,Español,Spanish,\n"));
    GameLocale locale("es");
    std::string told;
    locale.locale_changed.connect([&](std::string code) { told += code; });
    const Text hello("ui.hello");
    EXPECT_EQ(hello.str(), "Hola");
    locale.set_locale("EN_us");
    EXPECT_EQ(hello.str(), "Hello");
    EXPECT_EQ(read_file(user_path("locale_settings.json")), R"({"locale":"en","user_set":true})");
    // With false the change is not the player's own choice: it works at once, but the file keeps
    // his English.
    locale.set_locale("pt", false);
    EXPECT_EQ(hello.str(), "Hola") << "what Portuguese lacks is shown in Spanish";
    EXPECT_EQ(read_file(user_path("locale_settings.json")), R"({"locale":"en","user_set":true})");
    // An unknown language is labelled as Spanish is. The name comes out in Spanish because the
    // current Portuguese has no text for it.
    EXPECT_EQ(locale.label_for("fr").str(), "Español");
    EXPECT_EQ(told, "enpt");
    // The texts find their language without being handed this object, so it is set back for
    // whatever runs next.
    locale.set_locale("es", false);
}

TEST_F(Services, theLogHoldsWhatWasWritten) {
    log_to_console(false);
    GameLog* log = start_log();
    log_info("[net] connected");
    log_warning("[net] slow");
    log_error("[net] torn");
    log_info("last words");
    const std::string path = user_path("logs/" + date_text(local_time(unix_time())) + ".log");
    // Read while the log is still running, so each line must have reached the file without waiting
    // for the end.
    const std::string text = read_file(path).value_or("");
    EXPECT_TRUE(text.starts_with("=== Tillbrook v1.2 | 20")) << text;
    // Plain news stand in the file as written. Warnings and errors get a prefix and the name of
    // the function that logged them, here TestBody.
    EXPECT_NE(text.find("\n[net] connected\nSCRIPT ERROR "), std::string::npos) << text;
    EXPECT_NE(text.find(" (TestBody) [net] slow\nSCRIPT ERROR "), std::string::npos) << text;
    EXPECT_TRUE(text.ends_with(" (TestBody) [net] torn\nlast words\n")) << text << "a crash may follow at once";
    stop(log);
    log_to_console(true);
}

TEST_F(Services, aRunThatDiedIsReportedByTheNext) {
    log_to_console(false);
    // The server refuses at first, so the report has to wait in its file.
    net.otherwise.status = 500;
    GameLog* log = start_log();
    EXPECT_TRUE(net.requests.empty());
    log_warning("last words");
    const std::string mark = user_path("logs/.graceful_exit");
    // The mark lies there while the log runs and goes when it is stopped in order. One found at
    // the start therefore means that the last run ended otherwise.
    ASSERT_TRUE(file_exists(mark));
    stop(log);
    EXPECT_FALSE(file_exists(mark));

    // Put there by hand, as a run that died would have left it.
    EXPECT_TRUE(write_file(mark, "1\n"));
    log = start_log();
    ASSERT_EQ(net.requests.size(), 1u);
    EXPECT_NE(net.requests[0].body.find(R"("kind":"native")"), std::string::npos);
    EXPECT_NE(net.requests[0].body.find("last words"), std::string::npos) << "the evidence outlives the new log file";
    EXPECT_NE(pending(), "") << "refused: it waits";
    net.otherwise.status = 200;
    // The first frame takes in the refusal, the 31 s let the pause before the next try run out,
    // and the last frame takes in the 200. Two requests in all show that there was just one more
    // try.
    frame();
    frame(31);
    frame();
    EXPECT_EQ(net.requests.size(), 2u);
    EXPECT_EQ(pending(), "");
    stop(log);
    log_to_console(true);
}

TEST_F(Services, errorsBecomeReportsOncePerMinute) {
    log_to_console(false);
    // Without a line nothing can be delivered, so the number waiting shows what was filed.
    net.otherwise.status = 0;
    GameLog* log = start_log();
    log->set_player(7, "ana");
    log_warning("only a warning");
    frame();
    EXPECT_EQ(log->reports().waiting(), 0u);
    log_error("first");
    frame();
    log_error("ten seconds later");
    // Less than a minute after the first error, so this one makes no report although its text is
    // another.
    frame(10);
    EXPECT_EQ(log->reports().waiting(), 1u);
    EXPECT_NE(net.requests[0].body.find("first"), std::string::npos);
    EXPECT_NE(net.requests[0].body.find(R"("user_id":7,"username":"ana")"), std::string::npos);
    for (int i = 0; i < 25; ++i) {
        log_error("error %d", i);
        // Steps of 61 s get past the limit of one per minute. More than 20 reports come together
        // this way, and the queue keeps the newest 20.
        frame(61);
    }
    EXPECT_EQ(log->reports().waiting(), 20u);
    EXPECT_EQ(pending().find("first"), std::string::npos) << "the oldest give way";
    stop(log);

    log = start_log();
    EXPECT_EQ(log->reports().waiting(), 20u) << "they outlive the run";
    net.otherwise.status = 200;
    // The queue is emptied over several frames; 25 frames of 2 s are enough for 20 reports.
    // Afterwards the file is removed rather than left empty.
    for (int i = 0; i < 25; ++i) frame(2);
    EXPECT_EQ(log->reports().waiting(), 0u);
    EXPECT_FALSE(file_exists(user_path("logs/pending_crashes.json")));
    stop(log);
    log_to_console(true);
}

TEST_F(Services, aReportSentWhileNewerOnesPushItOutLosesNoOther) {
    CrashReports reports(user_path("queue.json"), net);
    reports.url = "https://farm.example/api/crash";
    net.hold = true;
    // Report 0 is sent at once and held. The queue has room for 20, so the 21st report pushes out
    // the very one that is under way.
    for (int i = 0; i < 21; ++i) {
        EXPECT_TRUE(reports.file_report({.message = "report " + std::to_string(i)}));
        advance_clocks(61);
    }
    net.otherwise.status = 200;
    net.hold = false;
    // Finishing report 0 must not strike out whatever is now first in the queue, which is report
    // 1.
    reports.poll();
    ASSERT_EQ(net.requests.size(), 2u);
    // The closing quote tells "report 1" from "report 10" and the others that begin alike.
    EXPECT_NE(net.requests[1].body.find("report 1\""), std::string::npos);
}
