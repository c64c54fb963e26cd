/*
 * Covers what a player holds and earns: the personal order of items, the facts shown about an
 * item, the inventory window and the badges for achievements. The order and the item facts are
 * called directly, while the window and the badges run inside a Kit whose clock and input the
 * tests push forward. Bag contents are edited straight in the profile, so a window that is already
 * open needs note_change and a poll before it can follow.
 */
#include "base/files.h"
#include "game/items/achievement_fx.h"
#include "game/items/inventory_ui.h"
#include "game/items/item_inspect.h"
#include "game/items/item_inspector.h"
#include "game/ui_kit/game_toast.h"
#include "session/profile.h"
#include "tests/game_ui_kit/kit.h"
#include "tests/tables.h"

#include <gtest/gtest.h>

namespace {

std::vector<Id> ids(std::initializer_list<const char*> texts) {
    std::vector<Id> list;
    for (const char* text : texts) list.push_back(Id::of(text));
    return list;
}

}  // namespace

TEST(InvOrder, OutlivesTheRunAndAnyFile) {
    UserFolder folder;
    make_folders(folder.path);
    // With no file yet, the order is empty and not an error.
    EXPECT_TRUE(InvLocalOrder::load_ids().empty());
    InvLocalOrder::save_ids(ids({"seed_wheat", "tool_axe"}));
    EXPECT_EQ(InvLocalOrder::load_ids(), ids({"seed_wheat", "tool_axe"}));
    const struct {
        const char* file;
        std::vector<Id> order;
    } cases[] = {{R"({"ids":["a","","a","b"],"more":1})", ids({"a", "b"})}, {R"({"ids":7})", {}}, {"[]", {}}, {"{\"ids\":[", {}}, {"", {}}};
    // Empty and repeated ids are dropped, so a, "", a, b becomes a, b, and an unknown key is
    // ignored. A wrong type, a wrong root, a cut-off text and an empty file each give an empty
    // order.
    for (const auto& c : cases) {
        ASSERT_TRUE(write_file(user_path("inv_order.json"), c.file));
        EXPECT_EQ(InvLocalOrder::load_ids(), c.order) << c.file;
    }
}

TEST(InvOrder, KeepsPlacesWhileThingsComeAndGo) {
    // Known ids keep their places and new ones go to the end: b is already there, so only d is
    // added.
    std::vector<Id> order = InvLocalOrder::absorb(ids({"a", "b", "c"}), ids({"d", "b"}));
    EXPECT_EQ(order, ids({"a", "b", "c", "d"}));
    order = InvLocalOrder::swap_ids(order, Id::of("c"), Id::of("a"));
    EXPECT_EQ(order, ids({"c", "b", "a", "d"}));
    // An empty id as partner leaves the order untouched.
    EXPECT_EQ(InvLocalOrder::swap_ids(order, Id::of("c"), {}), order);
    const ItemLine held[] = {{Id::of("z"), 1}, {Id::of("a"), 2}, {Id::of("y"), 3}, {Id::of("c"), 4}};
    std::vector<Id> sorted;
    // Ids in the saved order come first and follow it, here c then a; b and d are not held and
    // leave no gap. The rest follow by name: y precedes z although the bag has them the other way
    // round.
    for (const ItemLine& line : InvLocalOrder::sort_entries(held, order)) sorted.push_back(line.item_id);
    EXPECT_EQ(sorted, ids({"c", "a", "y", "z"}));
}

TEST(ItemInspect, SaysWhatTheCatalogsKnow) {
    const Tables texts;
    // clang-format off
    const struct { const char* item; const char* about; const char* rarity; int64_t price; ItemUse use; } cases[] = {
        {"seed_banana", "2h 10m", "common", 5, ItemUse::plot},
        {"seed_cocoa", "760", "common", 5, ItemUse::seed},
        {"crop_tomato", "80", "common", 80, ItemUse::eat},
        {"item_wood", "", "common", 0, ItemUse::none},
        {"product_milk", "", "common", 12, ItemUse::eat},
        {"tool_axe", "", "uncommon", 60, ItemUse::tool},
        {"animal_cow", "", "uncommon", 200, ItemUse::none},
        {"building_nobody_knows", "", "uncommon", 12, ItemUse::build},
        {"building_storage_l2", "", "rare", 80, ItemUse::build},
    };
    // clang-format on
    for (const auto& c : cases) {
        const Id item = Id::of(c.item);
        // An empty text is found in any string, so rows with an empty about ask nothing of the
        // description. The building no catalog knows must still get a rarity, a price and a use.
        EXPECT_NE(ItemInspect::description(item).str().find(c.about), std::string::npos)
            << c.item << ": " << ItemInspect::description(item).str();
        EXPECT_STREQ(ItemInspect::rarity(item), c.rarity) << c.item;
        EXPECT_EQ(ItemInspect::sell_price(item), c.price) << c.item;
        EXPECT_EQ(use_of(item), c.use) << c.item;
    }
}

TEST(Inventory, ShowsAllThatIsHeldAndFillsItsSlotsInPlace) {
    Kit kit;
    kit.sign_in();
    std::vector<ItemLine>& bag = kit.net.profile.inventory;
    for (int i = 0; i < 35; ++i) bag.push_back({Id::of("item_" + std::to_string(i)), i + 1});  // more than level 1 has slots
    auto* window = kit.tree.scene()->add<InventoryUI>();
    window->open();
    kit.frame();
    // Counts slots that are visible and carry a tooltip, so the empty places of the grid do not
    // count.
    const auto slots = [&] {
        int filled = 0;
        for (const Control* slot : window->find<ScrollBox>()->find<GridBox>()->controls())
            filled += slot->shown() && !slot->tooltip().empty();
        return filled;
    };
    EXPECT_EQ(slots(), 35);
    const Control* first = window->find<ScrollBox>()->find<GridBox>()->controls()[0];
    bag.pop_back();
    // The bag was changed behind the window's back; the note and the poll pass the news on, and
    // the frame redraws.
    kit.net.note_change();
    kit.net.poll(time_s());
    kit.frame();
    EXPECT_EQ(slots(), 34);
    EXPECT_EQ(first, window->find<ScrollBox>()->find<GridBox>()->controls()[0]) << "no slot is torn down under the pointer";
}

TEST(Inventory, AFingerThatScrollsChoosesNothing) {
    Kit kit;
    kit.sign_in();
    // Ninety items make the grid taller than its view, otherwise there would be nothing to scroll.
    for (int i = 0; i < 90; ++i) kit.net.profile.inventory.push_back({Id::of("item_" + std::to_string(i)), 1});
    auto* window = kit.tree.scene()->add<InventoryUI>();
    window->open();
    kit.pass(1);
    auto* scroll = window->find<ScrollBox>();
    const Control* slot = scroll->find<GridBox>()->controls()[8];
    const Rect at = slot->screen_rect();
    const Vec2 middle{at.x + at.w / 2, at.y + at.h / 2};
    // A frame follows each event, so the gesture is seen as separate steps and not as one jump.
    const auto touch = [&](RawEvent::Kind kind, Vec2 where, bool pressed) {
        kit.input.push({.kind = kind, .pressed = pressed, .finger = 1, .position = where});
        kit.frame();
    };
    const Id before = window->selected();
    touch(RawEvent::Kind::touch, middle, true);
    // Both distances are measured from the start, so the finger is 40 units up at the end and
    // lifts there. The list has to move and the selection has to stay.
    for (const float up : {20, 40}) touch(RawEvent::Kind::touch_move, middle - Vec2(0, up), false);
    touch(RawEvent::Kind::touch, middle - Vec2(0, 40), false);
    EXPECT_GT(scroll->offset().y, 0);
    EXPECT_EQ(window->selected(), before);
    // The wait lets any leftover motion die out before the list is put back, so that middle lies
    // on the same slot again. A touch without movement then does select it.
    kit.pass(5);
    scroll->set_offset({0, 0});
    touch(RawEvent::Kind::touch, middle, true);
    touch(RawEvent::Kind::touch, middle, false);
    EXPECT_EQ(window->selected().text(), slot->name());
}

TEST(Badges, WaitWhileTheTasksAreRead) {
    Kit kit;
    auto* badges = kit.tree.add_service<AchievementUnlockFX>();
    badges->enqueue({.badge = id("first_sprout"), .title = Text::plain("First sprout")});
    kit.pass(0.4f);
    EXPECT_TRUE(badges->shown());
    auto* tasks = kit.tree.scene()->add<Control>();
    // Joining this group is what makes a bare control count as the open task list.
    tasks->join(id("quest_card"));
    kit.pass(0.1f);
    EXPECT_FALSE(badges->shown());
    // These five seconds are longer than the badge stays up, so its time must not run while it is
    // hidden. Afterwards it returns, and three more seconds see it off.
    kit.pass(5);
    tasks->free();
    kit.pass(0.4f);
    EXPECT_TRUE(badges->shown()) << "it was hardly read";
    kit.pass(3);
    EXPECT_FALSE(badges->shown());
}

TEST(Badges, OnAPhoneComeAfterTheMessagesWhichStayWhereTheyAre) {
    Kit kit;
    UIT::set_screen_kind(UIT::ScreenKind::small);
    auto* badges = kit.tree.add_service<AchievementUnlockFX>();
    // The message comes first, so the badge has to wait until it has gone, which is the case about
    // four seconds in.
    kit.toasts.success(Text::plain("Wheat ×2"));
    badges->enqueue({.badge = id("first_sprout"), .title = Text::plain("First sprout")});
    kit.pass(1);
    EXPECT_FALSE(badges->shown());
    const Rect before = kit.toasts.taken();
    kit.pass(3);
    ASSERT_TRUE(badges->shown());
    // A message that arrives while the badge is up takes the same height as the earlier one, and
    // the card must lie below it. The two are compared by the rectangle saved before.
    kit.toasts.success(Text::plain("Wheat ×2"));
    kit.pass(0.2f);
    EXPECT_EQ(kit.toasts.taken().y, before.y);
    EXPECT_GE(badges->find<Control>("Card")->screen_rect().y, before.y + before.h);
    UIT::set_screen_kind(UIT::ScreenKind::wide);
}
