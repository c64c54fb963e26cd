/*
 * Checks how game data is found in a folder and in mounted archives, how loaded objects are shared
 * by path, and how place files turn into nodes. Each test starts with a fresh folder that holds
 * one file, a/x.txt, and makes it the data folder. One test mounts into a PackagedData of its own;
 * another mounts into the shared packaged(), whose files load() then finds.
 */
#include "base/files.h"
#include "engine/resources/load.h"
#include "engine/resources/packaged.h"
#include "engine/resources/places.h"
#include "tests/zip.h"

#include <gtest/gtest.h>

namespace {

struct PackagedTest : testing::Test {
    // old is read when the fixture is built, before SetUp() changes the data folder, so TearDown()
    // can put it back.
    std::string folder = testing::TempDir() + "tb_packaged/", old = data_folder();
    void SetUp() override {
        // Files left by a run that broke off would otherwise change what the tests find.
        remove_folder(folder);
        make_folders(folder + "data/a");
        EXPECT_TRUE(write_file(folder + "data/a/x.txt", "folder"));
        set_data_folder(folder + "data");
    }
    void TearDown() override {
        set_data_folder(old);
        remove_folder(folder);
    }
};

}  // namespace

TEST_F(PackagedTest, archivesAddAndNeverReplace) {
    PackagedData data;
    EXPECT_TRUE(write_file(folder + "p.zip", zip({{"a/x.txt", "archive"}, {"a/y.txt", "new"}})));
    EXPECT_EQ(data.mount(folder + "p.zip"), "");
    // Both places have a/x.txt, and the folder's wins. In the listing below the name still appears
    // once.
    EXPECT_EQ(data.read("a/x.txt"), "folder");
    EXPECT_EQ(data.read("a/y.txt"), "new");
    EXPECT_EQ(data.list("a"), (std::vector<std::string>{"x.txt", "y.txt"}));
    // p.zip does exist one level above the data folder, so it is the path that is refused here.
    EXPECT_FALSE(data.read("../p.zip"));
    for (const char* name : {"../evil", "/etc/x", "a/../../b", "a\\b"}) {
        EXPECT_TRUE(write_file(folder + "bad.zip", zip({{name, "!"}})));
        EXPECT_NE(data.mount(folder + "bad.zip"), "") << name;
    }
    const std::string whole = zip({{"b/z.txt", "zzz"}});
    // Prefixes of 0, 3, 6 and so on bytes, all shorter than the whole, must each give an error
    // text.
    for (size_t cut = 0; cut < whole.size(); cut += 3) {
        EXPECT_TRUE(write_file(folder + "cut.zip", std::string_view(whole).substr(0, cut)));
        EXPECT_NE(data.mount(folder + "cut.zip"), "");
    }
}

TEST_F(PackagedTest, onePathOneObject) {
    auto later = load_later<std::string>("a/x.txt");
    auto now = load<std::string>("a/x.txt");
    EXPECT_EQ(*now, "folder");
    EXPECT_EQ(later.get(), now);
    // A missing file gives an object with empty text, not a null pointer.
    EXPECT_EQ(*load<std::string>("a/none.txt"), "");
    // Without workers the load has to wait for collect_jobs(). That a/x2.txt does not exist makes
    // no difference to its becoming ready.
    set_job_workers(0);
    auto slow = load_later<std::string>("a/x2.txt");
    EXPECT_FALSE(slow.ready());
    collect_jobs();
    EXPECT_TRUE(slow.ready());
    set_job_workers(2);
}

TEST_F(PackagedTest, whatIsForgottenStaysWithItsHolders) {
    const std::weak_ptr<const std::string> loose = load<std::string>("a/x.txt");
    const auto held = load<std::string>("a/x.txt");
    forget_loaded<std::string>("a/x.txt");
    EXPECT_EQ(*held, "folder");
    // Only held still counts, so forgetting has dropped any share the cache had.
    EXPECT_EQ(loose.use_count(), 1);
    // held keeps the old object alive, so its address cannot be used again and a different pointer
    // means a new object.
    EXPECT_NE(load<std::string>("a/x.txt"), held);
}

TEST_F(PackagedTest, whatAnArchiveBringsReplacesItsStandIn) {
    const auto held = load<std::string>("a/x.txt");
    EXPECT_EQ(*load<std::string>("late/song.txt"), "");
    EXPECT_TRUE(write_file(folder + "late.zip", zip({{"late/song.txt", "la"}, {"a/x.txt", "other"}})));
    ASSERT_EQ(packaged().mount(folder + "late.zip"), "");
    // The empty object given for this path before the mount must not be handed out again, while
    // a/x.txt, which the folder already had, keeps its object.
    EXPECT_EQ(*load<std::string>("late/song.txt"), "la");
    EXPECT_EQ(load<std::string>("a/x.txt"), held);
}

TEST_F(PackagedTest, placesFindTheirMakers) {
    // missing.json is never written. It must be passed over without losing the row from
    // square.json.
    EXPECT_TRUE(write_file(folder + "data/town.json", R"({"districts": ["square.json", "missing.json"]})"));
    EXPECT_TRUE(write_file(folder + "data/square.json", R"({"places": [{"name": "Town", "children": [
        {"name": "Lamp|1", "kind": "lamp", "at": [1, 6, 2], "yaw_deg": 90, "scale": 2, "model": "m.glb", "groups": ["lamps"]}]}]})"));
    const auto rows = read_places("town.json");
    ASSERT_EQ(rows.size(), 1u);
    EXPECT_EQ((*rows[0].whole)["name"].text(), "Town");
    // The model belongs to the lamp, so models_of() has to look into the children of a row.
    EXPECT_EQ(models_of(rows), std::vector<std::string>{"m.glb"});
    PlaceMakers makers;
    // A maker may return null, and the node is then left out: the town made for show has no
    // children.
    makers.add("lamp", [](const PlaceRow&, bool for_show) { return for_show ? nullptr : std::make_unique<Node3D>(); });
    auto town = makers.make(rows[0], false);
    auto* lamp = town->child<Node3D>("Lamp|1");
    ASSERT_TRUE(lamp);
    EXPECT_EQ(lamp->position(), Vec3(1, 6, 2));
    EXPECT_TRUE(lamp->in_group(id("lamps")));
    EXPECT_EQ(makers.make(rows[0], true)->child_count(), 0);
}
