/*
 * Checks what the lobby and the newspaper tell the player. The version is read from a JSON file,
 * and the newest patch note must match the version being played. The newspaper builds an edition
 * from a World: the hour, the server time, an event and a pointer to the market's stock. Its id is
 * made of version, event, day and the scarcest goods, so it changes when one of these does.
 */
#include "base/files.h"
#include "rules/lobby_content.h"
#include "rules/newspaper.h"
#include "tests/tables.h"

#include <gtest/gtest.h>

TEST(LobbyContent, versionHoweverItIsWritten) {
    const std::string path = testing::TempDir() + "tb_version.json";
    struct Case {
        const char* content;
        const char* version;
    };
    // clang-format off
    const Case cases[] = {
        {R"({"version": "1.0.17"})", "v1.0.17"}, {R"({"version": " v1.0.17\n"})", "v1.0.17"}, {R"({"version": "vv2"})", "vv2"},
        {R"({"version": 1.5})", "v1.5"},         {R"({"version": " "})", "v0.0.0"},           {"{}", "v0.0.0"},
        {R"(["1.0"])", "v0.0.0"},                {"{", "v0.0.0"},
    };
    // clang-format on
    for (const Case& c : cases) {
        ASSERT_TRUE(write_file(path, c.content));
        // Spaces are trimmed and a v is put in front unless one is there, so "vv2" stays as it is.
        // A number is accepted too. A blank or absent version, a list or broken JSON gives v0.0.0.
        EXPECT_EQ(LobbyContent::read_version(path), c.version) << c.content;
    }
    remove_file(path);
    // With the file gone, the fallback is the same as for unreadable content.
    EXPECT_EQ(LobbyContent::read_version(path), "v0.0.0");
}

TEST(LobbyContent, notesAndSlides) {
    using namespace LobbyContent;
    ASSERT_EQ(patch_notes().size(), 87u);
    EXPECT_EQ(patch_notes().front().ver, game_version()) << "the newest note is about the version that is played";
    // The visible list stops earlier than the full one, which goes on to v0.9.4. Parts of a
    // version count as numbers, so 0.10.10 is the newer of the two.
    EXPECT_STREQ(patch_notes_visible().back().ver, "v0.10.10");
    EXPECT_STREQ(patch_notes().back().ver, "v0.9.4");
    EXPECT_FALSE(note_text(patch_notes().back()).str().empty());
    EXPECT_EQ(hero_slides().size(), 5u);
}

class Newspaper : public testing::Test {
protected:
    const Tables texts;
    void SetUp() override {
        // A stock of 100 brings the normal price, so each test starts without shortages and lowers
        // just what it needs.
        for (Id item : TownEconomy::priced_items()) stock[item] = 100;
    }
    MarketStock stock;
    // The world points to the stock above, so a test's later changes to it are seen at once. The
    // time lies 5 seconds into day 3.
    NewspaperCatalog::World world{.hour = 7, .server_time = 86400 * 3 + 5, .stock = &stock};
};

TEST_F(Newspaper, tellsWhatTheMarketLacks) {
    using namespace NewspaperCatalog;
    const std::string head = LobbyContent::game_version() + "|-|3|";
    EXPECT_EQ(edition_id(world), head + "-");
    EXPECT_EQ(current_edition(world).world[0].title, "Precios normales en el súper");

    stock[id("crop_corn")] = 93;  // pays 1.14: no news
    stock[id("crop_yuca")] = 92;
    stock[id("product_milk")] = 2;
    stock[id("item_salt")] = 0;
    stock[id("crop_garlic")] = 60;
    // At most three goods are named, best paid first. Milk pays 3 − 2 / 50 = 2.96, written as 3.0;
    // yuca at 1.16 is fourth and drops out.
    EXPECT_EQ(edition_id(world), head + "item_salt:3.0|product_milk:3.0|crop_garlic:1.8");
    // With garlic back to normal, yuca moves up into the third place.
    stock[id("crop_garlic")] = 100;
    const Edition edition = current_edition(world);
    ASSERT_EQ(edition.world.size(), 5u);
    EXPECT_EQ(edition.world[0].title, "El pueblo paga ×3 por Sal: no queda nada");
    EXPECT_EQ(edition.world[1].title, "El pueblo paga ×3 por Leche");
    // Titles use the Spanish decimal comma, while the id above keeps the point.
    EXPECT_EQ(edition.world[2].title, "El pueblo paga ×1,2 por Yucas");
    EXPECT_NE(edition.world[1].body.find("«"), std::string::npos) << "milk sells where the sign says so";
    EXPECT_EQ(edition.world[2].body, "Quedan 92: aún paga algo más de lo normal.") << "and so does yuca";
    EXPECT_EQ(edition.world[3].title, "Granjeros en línea: 1");
    EXPECT_EQ(edition.world[4].title, "Día · 07:00");
    EXPECT_EQ(edition.headlines.size(), 3u);
}

TEST_F(Newspaper, idFollowsDayAndEvent) {
    using namespace NewspaperCatalog;
    const std::string today = edition_id(world);
    world.hour = 20;
    // This is the last second of day 3. Neither it nor the later hour may change the id, or the
    // same paper would count as new within a day.
    world.server_time = 86400 * 4 - 1;
    EXPECT_EQ(edition_id(world), today);
    world.server_time = 86400 * 4;
    EXPECT_NE(edition_id(world), today);
    world.event = id("price_boom");
    EXPECT_EQ(edition_id(world), LobbyContent::game_version() + "|price_boom|4|-");
    EXPECT_EQ(current_edition(world).world.back().title, "Suben los precios de venta");
    world.stock = nullptr;
    // All goods then count as scarce: three of them, the farmers online, the time of day and the
    // event make six.
    EXPECT_EQ(current_edition(world).world.size(), 6u) << "an unknown market counts as an empty one";
}
