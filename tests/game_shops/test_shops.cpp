/*
 * Checks the shops' lists, the trying on of clothes and the motion of the prize reel, mostly as
 * calculations without an open window. Lists are built from a shop's name and the player's
 * profile, so each test sets level, goods or gender first and builds afterwards. For clothes an
 * outfit is passed along by value: each press makes a new draft, and the price and the steps to
 * send follow from comparing that draft with the profile.
 */
#include "game/shops/boutique.h"
#include "game/shops/shop_card.h"
#include "game/shops/spin_reel.h"
#include "rules/clothes.h"
#include "session/profile.h"
#include "session/vehicles.h"
#include "session/world.h"
#include "tests/game_ui_kit/kit.h"

#include <gtest/gtest.h>

#include <set>

namespace {

// Gives null when the key is missing. The pointer leads into the list, so the list must outlive
// it.
const ShopEntry* find(const std::vector<ShopEntry>& entries, std::string_view key) {
    for (const ShopEntry& entry : entries)
        if (entry.key == key) return &entry;
    return nullptr;
}

}  // namespace

TEST(Shops, EveryCardStandsOnceUnderATabThatIsThere) {
    Kit kit;
    // A high level, since a low one keeps goods off the lists.
    kit.net.profile.level = 60;
    kit.net.profile.inventory = {{id("crop_tomato"), 65}, {id("crop_wheat"), 90}, {id("item_wood"), 40}};
    for (const char* shop : {"food", "clothing", "vehicles", "wholesale", "delivery", "fuel"}) {
        // The order is a plain function pointer, so it has to be handed to the set; by default it
        // would be null.
        std::set<Id, bool (*)(Id, Id)> tabs(by_text);
        for (const ShopTab& tab : ShopConfig::categories(shop)) tabs.insert(tab.id);
        std::set<std::string> keys;
        for (const ShopEntry& entry : ShopConfig::build_items(shop, kit.net)) {
            // Inserting fails for a key that is already there, which is how a double card is
            // found.
            EXPECT_TRUE(keys.insert(entry.key).second) << shop << " " << entry.key;
            EXPECT_TRUE(tabs.count(entry.category)) << shop << " " << entry.key << " in " << entry.category.text();
            // Only gear may come without a price. All else costs something or brings something in.
            EXPECT_TRUE(entry.price > 0 || entry.sell_gold > 0 || entry.kind == ShopEntry::Kind::gear) << shop << " " << entry.key;
        }
        EXPECT_FALSE(keys.empty()) << shop;
    }
    const auto lots = ShopConfig::build_items("wholesale", kit.net);
    ASSERT_TRUE(find(lots, "crop_tomato"));
    // Only full bundles are sold: of 65 tomatoes 60 go into the lot and 5 stay behind.
    EXPECT_EQ(find(lots, "crop_tomato")->qty, 60);
    EXPECT_EQ(lots.size(), 1u) << "grain goes to the elevator, and 40 logs are no bundle";
}

TEST(Shops, WhatIsSoldHasAPicture) {
    // Goods to sell are needed as well, or the wholesale list would be empty and nothing of it
    // looked at.
    Kit kit;
    kit.net.profile.level = 60;
    kit.net.profile.inventory = {{id("crop_tomato"), 65}, {id("crop_wheat"), 90}};
    for (const char* shop : {"food", "clothing", "vehicles", "wholesale", "delivery", "fuel"})
        for (const ShopEntry& entry : ShopConfig::build_items(shop, kit.net))
            EXPECT_FALSE(shop_picture(entry, {100, 80})->find<Label>()) << shop << " shows letters for " << entry.key;
}

TEST(Shops, AnOrderShowsWhatComesLater) {
    Kit kit;
    kit.net.profile.level = 1;
    // Both lists are built at the same level, so only the kind of shop can make the difference:
    // the order list shows locked goods, the food counter leaves them out.
    const auto food = ShopConfig::build_items("food", kit.net), order = ShopConfig::build_items("delivery", kit.net);
    const auto locked = std::find_if(order.begin(), order.end(), [](const ShopEntry& entry) { return entry.locked(); });
    ASSERT_NE(locked, order.end());
    EXPECT_FALSE(find(food, locked->key));
}

TEST(Boutique, TriesOnAndAsksForWhatChanges) {
    Kit kit;
    Profile& me = kit.net.profile;
    me.character_gender = Gender::male;
    me.equipped_gear.shirt = id("shirt_basic");
    const auto shop = ShopConfig::build_items("clothing", kit.net);
    // Gives a copy of the first entry that fits. There has to be one, as the end of the list is
    // not checked for.
    const auto pick = [&](auto fits) { return *std::find_if(shop.begin(), shop.end(), fits); };
    const ShopEntry shirt = pick([](const ShopEntry& e) { return e.category == id("shirt") && e.price > 0; });
    const Outfit worn = Boutique::worn(me);
    const Outfit draft = Boutique::with(worn, shirt, me);
    EXPECT_TRUE(Boutique::wears(draft, shirt));
    // The shirt already worn costs nothing and is not paid back; only the new one counts.
    EXPECT_EQ(Boutique::total(Boutique::lines(draft, me)), shirt.price);
    ASSERT_EQ(Boutique::steps(draft, me).size(), 1u);
    EXPECT_EQ(Boutique::steps(draft, me)[0].op, OutfitStep::Op::buy);
    // Pressing the same shirt again takes it off and does not bring back the basic one. Compared
    // with the profile, where the basic shirt is still worn, that is one step: unequip.
    const Outfit bare = Boutique::with(draft, shirt, me);
    ASSERT_EQ(Boutique::steps(bare, me).size(), 1u);
    EXPECT_EQ(Boutique::steps(bare, me)[0].op, OutfitStep::Op::unequip);

    // It must differ from the colour already worn, otherwise the draft would hold no change to pay
    // for.
    const ShopEntry hair = pick(
        [&](const ShopEntry& e) { return e.field && e.field->name == std::string("hair_color") && worn.look.*e.field->member != e.value; });
    Outfit dyed = Boutique::with(draft, hair, me);
    EXPECT_EQ(Boutique::total(Boutique::lines(dyed, me)), shirt.price + hair.price);
    EXPECT_EQ(Boutique::steps(dyed, me).back().op, OutfitStep::Op::look) << "looks last";
    // A look cannot be taken off as a shirt can, so the second press returns to the one in the
    // profile and only the shirt is left to pay.
    dyed = Boutique::with(dyed, hair, me);
    EXPECT_EQ(Boutique::total(Boutique::lines(dyed, me)), shirt.price) << "the second press gives the own colour back";
}

TEST(Boutique, SellsFacesOnlyToWhomTheyShowOn) {
    Kit kit;
    for (const Gender gender : {Gender::male, Gender::female}) {
        kit.net.profile.character_gender = gender;
        const auto shop = ShopConfig::build_items("clothing", kit.net);
        // Building the list anew for each gender matters: this face is offered to one of them
        // only, the long hair to both.
        EXPECT_EQ(find(shop, "face_face_2") != nullptr, gender == Gender::male);
        EXPECT_TRUE(find(shop, "hair_long"));
    }
}

TEST(SpinReel, SlowsDownAndRestsOnTheChosenCell) {
    using namespace SpinMotion;
    EXPECT_EQ(distance(0), 0);
    EXPECT_EQ(distance(T_TOTAL), TRAVEL);
    // Past the end the distance stays put, so a late frame cannot carry the reel beyond its cell.
    EXPECT_EQ(distance(99), TRAVEL);
    EXPECT_EQ(velocity(T_TOTAL), 0);
    // It must move on in each tenth of a second, with no halt or step back before the end.
    for (float t = 0; t < T_TOTAL; t += 0.1f) EXPECT_GT(distance(t + 0.1f), distance(t)) << t;
}
