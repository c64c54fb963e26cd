// What developers fit by eye: nothing of it is lost, and what is saved is what stood on the stage.
#include "base/files.h"
#include "base/fitted.h"
#include "base/random.h"
#include "rules/vehicles.h"
#include "tests/engine_gui/screen.h"
#include "tools/workshop/surface.h"
#include "tools/workshop/workshop.h"

#include <gtest/gtest.h>
#include <unistd.h>
#include <filesystem>

namespace {

namespace fs = std::filesystem;

// The project's data with tables of this test's own.
struct Project {
    // The process number keeps test runs at the same time out of each other's folders. The present
    // data folder is remembered here, before the constructor replaces it.
    const std::string before = data_folder(), folder = fs::temp_directory_path() / ("tillbrook_workshop_" + std::to_string(::getpid()));
    const std::string home = folder + "/fitted/";

    // Only the resources are copied, because the tests write there; the other entries are links to
    // the real data. The first removal clears what an earlier process with the same number may
    // have left.
    Project() {
        remove_folder(folder);
        fs::create_directories(folder + "/data");
        // A relative link would be resolved from the folder that holds the link, so the targets
        // must be absolute.
        const fs::path real = fs::absolute(before);
        for (const auto& entry : fs::directory_iterator(real))
            if (entry.path().filename() != "resources")
                fs::create_symlink(entry.path(), folder + "/data/" + entry.path().filename().string());
        fs::copy(real / "resources", folder + "/data/resources", fs::copy_options::recursive);
        fs::copy(real / "resources", home, fs::copy_options::recursive);
        set_data_folder(folder + "/data");
        set_user_folder(folder + "/user/");
    }
    ~Project() {
        set_data_folder(before);
        remove_folder(folder);
    }
};

struct Table : Screen {
    Workshop* workshop;

    // The page must be the name of a row in PAGES, since the workshop is set only by a match.
    Table(const std::string& page, const Project& project, const std::string& thing = "") : Screen({1280, 800}) {
        for (const PageRow& row : PAGES)
            if (page == row.name) workshop = tree.root().add<Workshop>(row, project.home);
        EXPECT_TRUE(workshop->open(thing));
        frame();
    }
    // By its middle, across the picture.
    void drag(int handle, Vec2 by) {
        // The screen position is read after a frame with the handle chosen, and the drag starts
        // exactly there. The last frame runs before a caller reads the result.
        workshop->choose(handle);
        frame();
        const Vec2 from = workshop->on_screen(handle);
        hand.drag(from, from + by);
        frame();
    }
    // The record comes from the present, perhaps unsaved, content of the table; column 3 of the
    // handle's world matrix is its position.
    Vec3 place(int handle) const {
        const Handle& at = workshop->handles()[static_cast<size_t>(handle)];
        return Vec3(in_world(at, record_of(workshop->whole(), at))[3]);
    }
    std::string text(const std::string& folder) const { return read_file(folder + workshop->page().table()).value_or(""); }
};

// Each page with a table is opened twice: once to save unchanged, drag and save again, then afresh
// to compare the place read from disk with the one seen before.
TEST(Workshop, WhatIsSavedStandsWhereItStoodOnTheStage) {
    const Project project;
    for (const PageRow& page : PAGES) {
        if (page.make()->table().empty()) continue;
        Vec3 stood;
        std::string before;
        {
            // The inner block ends this workshop before the second one opens, so nothing but the
            // files carries the new place across.
            Table table(page.name, project);
            before = table.text(project.home);
            EXPECT_EQ(table.workshop->save(), "") << page.name;
            EXPECT_EQ(table.text(project.home), before) << page.name << ": nothing was changed";
            if (Json read; !before.empty() && parse_json(before, read))
                EXPECT_EQ(fitted_text(read), before) << "else the first change would rewrite every line";
            const Vec3 first = table.place(0);
            table.drag(0, {40, -30});
            stood = table.place(0);
            EXPECT_GT(glm::distance(stood, first), 0.01f) << page.name;
            EXPECT_EQ(table.workshop->save(), "") << page.name;
        }
        Table table(page.name, project);
        EXPECT_LT(glm::distance(table.place(0), stood), 0.001f) << page.name;
        EXPECT_NE(table.text(project.home), before);
        // A save writes both the fitted table and the packaged copy, and the two must be the same
        // to the byte.
        EXPECT_EQ(table.text(project.home), read_file(data_path("resources/" + table.workshop->page().table())));
    }
}

// The seed is fixed, so a failure comes back with the same deeds in the same order.
TEST(Workshop, TwoHundredDeedsAndAsManyUndos) {
    const Project project;
    Table table("vehicle", project, "car_07");
    const Json before = table.workshop->fitting()->entry("car_07");
    Random chance(7);
    const auto press = [&](Key key, bool ctrl = false) {
        table.hand.key(key, ctrl);
        table.frame();
    };
    for (int i = 0; i < 200; ++i) {
        // Inserting and erasing change the number of handles, so it is asked anew in each round.
        const int count = static_cast<int>(table.workshop->handles().size()), handle = chance.between(0, count - 1);
        table.workshop->choose(handle);
        // Of the values 0 to 5, one inserts, one erases and the other four drag.
        switch (chance.between(0, 5)) {
        case 0: press(Key::insert); break;
        case 1: press(Key::erase); break;
        default: table.drag(handle, {chance.range(-30, 30), chance.range(-30, 30)});
        }
    }
    // If the deeds had changed nothing, the comparison after the undos would prove nothing.
    EXPECT_NE(table.workshop->fitting()->entry("car_07"), before);
    // As many undos as deeds must suffice, so one deed may leave at most one step. Undos beyond
    // the first step must do no harm, since some deeds may change nothing.
    for (int i = 0; i < 200; ++i) press(Key::z, true);
    EXPECT_EQ(table.workshop->fitting()->entry("car_07"), before);
}

TEST(Workshop, AFaultyTableKeepsItsContentAndOneSentenceSaysWhy) {
    const Project project;
    const std::string name = "vehicles/rig_overrides.json", home = project.home + name, packaged = data_path("resources/" + name);
    const std::string sound = *read_file(home);
    const Json entry = Json::object({{"body_lift", 0.5}});
    // Both tables get the same start, a change is made, and `meanwhile` then plays another writer.
    // The content is read after that and before the save, so the comparison shows whether the
    // refused save itself touched the file. A failed ASSERT leaves only this lambda.
    const auto refused = [&](const std::string& there, const char* why, const std::function<void()>& meanwhile) {
        ASSERT_TRUE(write_file(home, there) && write_file(packaged, there));
        Fitting fitting(name, project.home);
        fitting.change("car_07", entry);
        meanwhile();
        const std::string now = *read_file(home), wrong = fitting.save("car_07");
        EXPECT_NE(wrong.find(why), std::string::npos) << wrong;
        EXPECT_EQ(read_file(home), now);
    };
    refused("{\n\"car_06\": {\"body_lift\": 1}\n\"car_07\": {}}", "line 2: a comma is missing", [] {});
    // Here the table is sound when the fitting opens and broken before the save, so the save has
    // to read the file again.
    refused(sound, "line 3: a comma is missing", [&] { write_file(home, "{\n\"car_06\": {},\n\"a\": 1 \"b\": 2}"); });
    // The other writer changed the very entry that is about to be saved, and neither version may
    // silently win.
    refused(sound, "somebody else", [&] { write_file(home, R"({"car_07": {"body_lift": 2}})"); });
    refused(sound, "", [&] {  // the packaged table cannot be written: neither is
        remove_file(packaged);
        // A folder with something in it can be neither opened for writing nor replaced by a file
        // of that name.
        make_folders(packaged + "/full");
    });
    // The folder must go before the packaged table can be written again.
    remove_folder(packaged);

    // What others wrote into other entries meanwhile stays theirs, with all that nobody here knows.
    ASSERT_TRUE(write_file(home, R"({"car_06": {}, "car_07": {}})"));
    Fitting fitting(name, project.home);
    fitting.change("car_07", entry);
    // Only car_06 differs from what the fitting opened with, so saving car_07 is no conflict and
    // must merge into the newer text.
    ASSERT_TRUE(write_file(home, R"({"car_06": {"new": [1, 2]}, "car_07": {}})"));
    EXPECT_EQ(fitting.save("car_07"), "");
    Json now;
    ASSERT_TRUE(parse_json(*read_file(home), now));
    EXPECT_EQ(now["car_06"]["new"].size(), 2u);
    EXPECT_EQ(now["car_07"], entry);
}

TEST(Workshop, ALampLiesOnWhatOnePointsAtAndItsTwinGoesAlong) {
    const Project project;
    Table table("vehicle", project, "car_07");
    const Vec3 left = table.place(0), right = table.place(1);
    // Shift is pressed and not released, so it is held during the whole drag.
    table.input.push({.kind = RawEvent::Kind::key, .letter = Key::left_shift, .place = Key::left_shift, .pressed = true});
    table.drag(0, {40, -25});
    const Vec3 eye = table.workshop->stage().camera->world_position(), moved = table.place(0);
    // The ray runs from the camera through the lamp's new place; the surface it meets must be
    // where the lamp lies.
    const auto spot = surface_at(*table.workshop->page().body(), {eye, glm::normalize(moved - eye)});
    EXPECT_GT(glm::distance(moved, left), 0.05f);
    ASSERT_TRUE(spot);
    EXPECT_LT(glm::distance(moved, *spot), 0.002f);
    // Handles 0 and 1 are a pair mirrored in x: a lamp moved to x = 0.6 puts its twin at x = -0.6.
    EXPECT_LT(glm::distance(table.place(1), moved * Vec3(-1, 1, 1)), 0.002f);
    table.workshop->undo();
    // One undo must bring back both lamps, since one drag moved both.
    EXPECT_LT(glm::distance(table.place(0), left) + glm::distance(table.place(1), right), 0.001f);
}

TEST(Workshop, ColoursAndSizesAreTypedAsNumbersInARow) {
    const Project project;
    Table pot("pot", project);
    const Json before = pot.workshop->fitting()->entry("");
    const auto type = [&](const char* numbers) {
        EXPECT_TRUE(pot.hand.type_into("quad_size", numbers));
        pot.hand.key(Key::enter);
        pot.frame();
    };
    // One word that is no number refuses the whole row; the valid 0.8 before it must not be taken
    // over either.
    type("0.8 red");
    EXPECT_EQ(pot.workshop->fitting()->entry(""), before);
    type("0.8 1.2");
    EXPECT_EQ(pot.workshop->whole()["fire"]["quad_size"].str(), "[0.8,1.2]");
}

TEST(Workshop, ACardTakesTheViewThatOneHas) {
    const Project project;
    Table table("views", project);
    const Vec3 eye = table.place(0), at = table.place(1);
    // Looking through the card and taking that view again is a round trip and must leave both of
    // its points in place.
    table.workshop->look_through();
    table.workshop->take_view();
    EXPECT_LT(glm::distance(table.place(0), eye) + glm::distance(table.place(1), at), 0.001f);
    table.workshop->look_from(1, 0.2f);
    table.workshop->take_view();
    EXPECT_GT(glm::distance(table.place(0), eye), 1);
    // A single undo restores both points, the eye and what it looks at.
    table.workshop->undo();
    EXPECT_LT(glm::distance(table.place(0), eye) + glm::distance(table.place(1), at), 0.001f);
}

// What the tables and the models say together: bulbs shine before their glass, drivers have their feet on the floor.
TEST(Workshop, EveryVehicleIsFitted) {
    const Project project;
    Table table("vehicle", project);
    for (const std::string& vehicle : table.workshop->page().things()) {
        table.workshop->open(vehicle);
        table.frame();
        const ModelInstance& body = *table.workshop->page().body();
        const auto& handles = table.workshop->handles();
        for (int i = 0; i < static_cast<int>(handles.size()); ++i) {
            const Vec3 at = table.place(i);
            if (handles[static_cast<size_t>(i)].list == "headlights") {
                // The ray starts a metre in front of the lamp and runs back along z. The first
                // surface it meets may be up to 8 mm before or behind the lamp.
                const auto glass = surface_at(body, {at + Vec3(0, 0, 1), Vec3(0, 0, -1)});
                EXPECT_TRUE(glass && std::fabs(glass->z - at.z) < 0.008f) << vehicle << ", lamp " << i;
            }
            if (handles[static_cast<size_t>(i)].name != "seat" || !VehicleCatalog::get_def(Id::of(vehicle))->show_driver) continue;
            // The floor is sought 10 cm beside and 45 cm ahead of the seat, straight down. It must
            // lie 0.46 to 0.50 m below: a seat at 1.00 m needs a floor between 0.50 and 0.54 m.
            const auto floor = surface_at(body, {at + Vec3(0.1f, 0, 0.45f), Vec3(0, -1, 0)});
            EXPECT_TRUE(floor && std::fabs(at.y - floor->y - 0.48f) < 0.02f) << vehicle;
        }
    }
}

TEST(Workshop, AnglesAreFoundAgain) {
    Random chance(3);
    for (int i = 0; i < 300; ++i) {
        Vec3 angles(chance.range(-PI, PI), chance.range(-PI, PI), chance.range(-PI, PI));
        // Chance would hardly ever hit a right angle exactly, so every third round sets one, with
        // alternating sign.
        if (i % 3 == 0) angles.x = i % 2 ? PI / 2 : -PI / 2;
        const Quat turn = from_angles(angles), again = from_angles(angles_of(turn));
        // The turns are compared, not the angles, because different angles can give the same turn.
        // A quaternion and its negative are one turn, hence the absolute value.
        EXPECT_GT(std::fabs(glm::dot(turn, again)), 0.99999f) << angles.x << " " << angles.y << " " << angles.z;
    }
}

}  // namespace
