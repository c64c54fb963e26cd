/*
 * Checks how one offer is chosen from several steps, and how long crops and trees say they still
 * need. Steps are functions asked anew each time, so the tests change captured flags and see the
 * choice change. An offer can be absent, refuse when taken, end the search, give way to others or
 * only tell something. The countdowns are worked out from planting time, the given clock and the
 * weather.
 */
#include "game/farming/growth_countdowns.h"
#include "game/player/offers.h"
#include "tests/tables.h"

#include <gtest/gtest.h>

// Each deed leaves a letter in done, so the string shows which were tried and in what order.
TEST(Offers, theFirstThatAppliesAndDoesNotRefuse) {
    Offers offers;
    std::string done;
    bool refuses = true, ends = false;
    offers.add_step(OfferStep::town, [&]() -> std::optional<Offer> {
        return Offer{"town", [&] {
                         done += "t";
                         return true;
                     }};
    });
    // Added after town and yet asked before it: the order comes from OfferStep, not from the order
    // of adding. It refuses at first, so taking gives "bt": the bench is tried, then town does it.
    offers.add_step(OfferStep::bench, [&]() -> std::optional<Offer> {
        return Offer{"bench",
                     [&] {
            done += "b";
            return !refuses;
                     },
                     ends};
    });
    // A step with nothing to offer is passed over.
    offers.add_step(OfferStep::stand_up, [&]() -> std::optional<Offer> { return {}; });
    EXPECT_EQ(offers.now()->prompt.key(), "bench");
    EXPECT_TRUE(offers.take());
    EXPECT_EQ(done, "bt");
    refuses = false;
    EXPECT_TRUE(offers.take());
    EXPECT_EQ(done, "btb");
    // A refusal that ends the search: town would still accept, but is no longer asked, and nothing
    // is taken.
    refuses = ends = true;
    EXPECT_FALSE(offers.take());

    // Bare ground of one's own has nothing to offer, a bed without seeds little: neither keeps one from a neighbour there.
    refuses = ends = false;
    offers.add_step(OfferStep::mailbox,
                    [&]() -> std::optional<Offer> { return Offer{.prompt = "no seeds", .deed = [] { return true; }, .gives_way = true}; });
    // An offer with an empty prompt and a deed that would succeed; it must not win over the bench
    // either.
    offers.add_step(OfferStep::delivery_box, [&]() -> std::optional<Offer> { return Offer{{}, [] { return true; }}; });
    EXPECT_EQ(offers.now()->prompt.key(), "bench");
    done.clear();
    EXPECT_TRUE(offers.take());
    EXPECT_EQ(done, "b");

    // Nor does what is not ready yet, wherever it stands.
    offers.add_step(OfferStep::stand_up, [&]() -> std::optional<Offer> {
        return Offer{.prompt = "in 3 s",
                     .deed =
                         [&] {
            done += "w";
            return true;
                     },
                     .only_tells = true};
    });
    // The wait is passed over both in showing and in taking, so done gets a "b" and no "w".
    EXPECT_EQ(offers.now()->prompt.key(), "bench");
    EXPECT_TRUE(offers.take());
    EXPECT_EQ(done, "bb");
}

// When one offer gives way to a notice about another key, both must be reachable: now() has the
// notice, by_interact_key() the felling that the interact key still does. Given the prompt of the
// felling, by_own_key() finds the notice to show beside it.
TEST(Offers, whatGivesWayToAnotherKeyIsToldBesideIt) {
    Offers offers;
    offers.add_step(OfferStep::own_plot,
                    [] { return std::optional(Offer{.prompt = "fell", .deed = [] { return true; }, .gives_way = true}); });
    EXPECT_EQ(offers.now()->prompt.key(), "fell");
    offers.add_step(OfferStep::vehicle, [] { return std::optional(Offer{.prompt = Text::plain("[F] Get in"), .only_tells = true}); });
    const auto first = offers.now(), by_key = offers.by_interact_key();
    EXPECT_EQ(first->prompt.str(), "[F] Get in");
    ASSERT_TRUE(by_key);
    EXPECT_EQ(by_key->prompt.key(), "fell");
    EXPECT_TRUE(offers.by_own_key(by_key->prompt)->prompt == first->prompt);
}

// Wheat needs 90 s, and rain makes it grow 1.5 times as fast. Rain that is over has left its gain:
// 30 s count as 45, so 45 remain. Rain that ends on the way counts up to its end: 20 s give 30,
// the other 60 run at the usual pace, 80 in all. At 1080 there are 10 s left, which rain makes
// 6.7, shown as 7. A clock before the planting counts as the planting itself, not as a longer
// wait.
TEST(GrowthCountdowns, followTheServersClockAndTheWeather) {
    const Tables texts;
    const Tile wheat{.tile_id = id("tile_soil"), .crop_type = id("seed_wheat"), .crop_stage = CropStage::growing, .planted_at = 1000};
    // clang-format off
    const struct { double now; std::vector<PastEvent> events; bool greenhouse; const char* wanted; } cases[] = {
        {1000, {}, false, "1m 30s"},
        {900, {}, false, "1m 30s"},                                    // a clock that is behind
        {1030, {}, false, "1m 00s"},
        {1030, {{id("rain"), 0, INFINITY}}, false, "30s"},             // (90 - 30 x 1.5) / 1.5
        {1080, {{id("rain"), 1080, 1400}}, false, "7s"},               // it has just begun: nothing is ripe for that
        {1030, {{id("rain"), 1000, 1030}}, false, "45s"},              // it has ended, and helped
        {1000, {{id("rain"), 1000, 1020}}, false, "1m 20s"},           // it will end before
        {1000, {}, true, "1m 08s"},
        {1091, {}, false, "¡Listo!"},
    };
    // clang-format on
    for (const auto& c : cases) EXPECT_EQ(crop_countdown(wheat, c.now, c.events, c.greenhouse).str(), c.wanted) << c.now;
    // Once the stage says ready there is no countdown to show, whatever the clock says.
    Tile ready = wheat;
    ready.crop_stage = CropStage::ready;
    EXPECT_TRUE(crop_countdown(ready, 2000, {}, false).empty());

    // Lumber needs 180 s here: after 61 there are 119 left, and after 181 it has grown, though its
    // stage still says sapling.
    const Tree lumber{.stage = TreeStage::sapling, .tree_kind = id("lumber"), .planted_at = 1000};
    EXPECT_EQ(tree_countdown(lumber, 1061).str(), "1m 59s");
    EXPECT_EQ(tree_countdown(lumber, 1181).str(), "¡Ya creció!");
}
