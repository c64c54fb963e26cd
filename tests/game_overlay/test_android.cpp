// The phone's view, made up: it keeps a log of what it is told, by the first word of each command.
#include "base/jobs.h"
#include "game/common/has_page.h"
#include "game/overlay/nui_android_host.h"
#include "tests/game_program_services/fake_http.h"

#include <gtest/gtest.h>

#include <deque>
#include <thread>

namespace {

struct Phone : NuiJs {
    std::string log, script;
    std::deque<std::string> asked;
    bool is_booted = false, is_ready = false;

    void boot() override { log += "boot "; }
    // The three questions, booted, ready and take, are answered without a trace in the log; what
    // remains there is the commands that change the view.
    std::string go(const std::string& message) override {
        const std::string command = message.substr(0, message.find('\n'));
        if (command == "booted") return is_booted ? "1" : "";
        if (command == "ready") return is_ready ? "1" : "";
        if (command == "take") {
            const std::string first = asked.empty() ? "" : asked.front();
            if (!asked.empty()) asked.pop_front();
            return first;
        }
        log += command + " ";
        return "";
    }
    void go_on_ui_thread(const std::string& message) override {
        const size_t end = message.find('\n');
        log += message.substr(0, end) + " ";
        // What follows the first newline is the script. Without a newline end is npos, end + 1
        // wraps round to 0 and the whole message would be kept.
        if (message.starts_with("eval")) script = message.substr(end + 1);
    }
    // Empties the log as it hands it over, so each check sees just the commands since the last
    // one.
    std::string since() { return std::exchange(log, ""); }
};

struct Android : FolderFixture {
    Phone* phone;
    std::unique_ptr<NuiAndroidHost> host;
    // Holds what is awkward inside a script: angle brackets, an escaped quote and the line
    // separator U+2028, which JSON allows but older JavaScript takes for the end of a line.
    std::string json = "{\"name\":\"<b>\\\"\xE2\x80\xA8\"}";
    // Both pages point at the json member above, which therefore has to outlive them.
    NuiHost::Page bag{.path = "ui/nui/inv/index.html", .close_id = "close", .json = &json},
        menu{.path = "ui/nui/pause/index.html", .close_id = "continue", .json = &json};

    Android() {
        for (const char* folder : {"ui/nui/inv", "ui/nui/pause", "assets/ui/icons/hud"}) make_folders(data_path(folder));
        for (const NuiHost::Page* page : {&bag, &menu}) EXPECT_TRUE(write_file(data_path(page->path), "<p>page</p>"));
        EXPECT_TRUE(write_file(data_path("assets/ui/icons/hud/gold.png"), "gold"));
        start("1.0");
    }
    ~Android() { unpacked(); }  // or the pictures of one test reach the folder of the next
    static void unpacked() {
        for (; waiting_jobs() > 0; std::this_thread::yield()) collect_jobs();
    }
    // Acts as a new launch of the app over the same folders. The host owns the phone, so a pointer
    // to the earlier phone is dead after this.
    void start(const char* version) {
        auto made = std::make_unique<Phone>();
        phone = made.get();
        host = std::make_unique<NuiAndroidHost>(std::move(made), version);
    }
};

TEST(Android, ShowsAPageOnceItsScriptCanRun) {
    Android a;
    // open() does not wait: it returns false until the page is ready, and is called again.
    EXPECT_FALSE(a.host->open(a.bag));
    a.phone->is_booted = true;
    EXPECT_FALSE(a.host->open(a.bag));
    // Two calls have booted the view once and sent the page once.
    EXPECT_EQ(a.phone->since(), "boot base html ");

    // Hidden while it loads and shown again, it still gets its link.
    a.host->hide(false);
    EXPECT_FALSE(a.host->open(a.bag));
    a.phone->is_ready = true;
    EXPECT_TRUE(a.host->open(a.bag));
    EXPECT_EQ(a.phone->since(), "hide snap eval show ");
    // The JSON arrives as a quoted string, with its own quotes escaped and U+2028 spelled out.
    EXPECT_NE(a.phone->script.find(R"("{\"name\":\"<b>\\\"\u2028\"}")"), std::string::npos) << a.phone->script;

    a.host->hide(false);
    EXPECT_TRUE(a.host->open(a.bag)) << "nothing is loaded twice";
    EXPECT_EQ(a.phone->since(), "hide snap show ");
    EXPECT_TRUE(a.host->open(a.menu));
    // Another page has to be loaded from the start, but the view is still visible and needs no
    // "show".
    EXPECT_EQ(a.phone->since(), "base html snap eval ");

    a.phone->asked = {"tab:all", "sel:tool_axe"};
    for (const char* next : {"tab:all", "sel:tool_axe", ""}) EXPECT_EQ(a.host->take(), next);
}

TEST(Android, UnpacksPagesOnceForEachVersion) {
    Android a;
    const auto show = [&] {
        a.phone->is_booted = a.phone->is_ready = true;
        a.host->open(a.bag);
        a.unpacked();
    };
    show();
    // Z29sZA== is "gold" in base64, so the picture's bytes came through unchanged.
    EXPECT_EQ(page_picture("assets/ui/icons/hud/gold.png"), "data:image/png;base64,Z29sZA==");
    EXPECT_EQ(page_picture("assets/ui/icons/hud/none.png"), "");
    const std::string copy = user_path("tb_nui/" + a.bag.path);
    // The changed copy serves as a mark: it survives a start with the same version and is
    // overwritten by a start with another.
    EXPECT_TRUE(write_file(copy, "older"));
    a.start("1.0");
    show();
    EXPECT_EQ(read_file(copy), "older");
    a.start("1.1");
    show();
    EXPECT_EQ(read_file(copy), "<p>page</p>");
}

}  // namespace
