/*
 * Looks, clothes, achievements and quest texts are looked up in their rule catalogs and compared
 * with literal ids, prices, paths and Spanish strings. Unknown ids are fed in on purpose, since
 * much of what is checked is how a catalog falls back. Tests that read the game's own Spanish
 * names create a Tables object first and keep it for their whole body; the quest tests share a
 * fixture that registers a small text table before a test and removes it after. A change to a
 * catalog's order or size shows up here as a changed index or count.
 */
#include "rules/achievements.h"
#include "rules/appearance.h"
#include "rules/clothes.h"
#include "rules/quest_texts.h"
#include "tests/tables.h"

#include <gtest/gtest.h>

TEST(Appearance, cleansAndCombines) {
    using namespace AppearanceCatalog;
    const Appearance standard = defaults();
    EXPECT_EQ(standard.skin, id("tan"));
    EXPECT_EQ(standard.shirt_tint, id("none"));
    // Neither value suits its field: plaid is no skin and tan is no hair. Both fields fall back
    // separately, so the result equals the plain defaults.
    EXPECT_EQ(sanitize({.skin = id("plaid"), .hair_id = id("tan")}), standard);

    const Appearance deep = merge({.skin = id("deep")}, {.hair_id = id("long")});
    EXPECT_EQ(deep.skin, id("deep"));
    EXPECT_EQ(deep.hair_id, id("long"));
    // The valid base value does not come back: with deep below and plaid on top the skin ends as
    // tan, not deep.
    EXPECT_EQ(merge({.skin = id("deep")}, {.skin = id("plaid")}), standard) << "an unknown wish gives the default";
}

TEST(Appearance, changesArePricedByField) {
    const Tables texts;
    using namespace AppearanceCatalog;
    Appearance wished = defaults();
    wished.hair_id = id("long");
    wished.hair_color = id("red");
    // The two changed fields cost 14 together. The old look is passed as an empty Appearance here,
    // not as defaults().
    EXPECT_EQ(change_cost({}, wished), 14);
    ASSERT_EQ(change_lines(defaults(), wished).size(), 2u);
    EXPECT_EQ(change_lines(defaults(), wished)[0].name.str(), "Corte de pelo");
    // The unknown face is cleaned to the default before prices are compared, so nothing counts as
    // changed and nothing is charged.
    EXPECT_EQ(change_cost(defaults(), {.face = id("plaid")}), 0);

    const auto rows = shop_entries();
    ASSERT_EQ(rows.size(), 54u);
    EXPECT_EQ(rows.front().row.text(), "skin_fair");
    EXPECT_EQ(rows.back().row.text(), "pants_tint_black");
    EXPECT_EQ(rows.back().name.str(), "Tinte de pantalón · Negro");
    for (const ShopRow& row : rows) {
        Appearance look = defaults();
        // A row carries a pointer to the Appearance member that it sells, so one loop can write
        // its value into the right field. If sanitizing altered the look, the shop would be
        // selling something that is dropped again later.
        look.*row.field->member = row.value;
        EXPECT_EQ(sanitize(look), look) << row.row.text();
    }
}

TEST(Appearance, everyLookHasItsFiles) {
    using namespace AppearanceCatalog;
    // An id for which no hair exists, despite the variable's name. The lookups below must still
    // return something that can be drawn.
    const Id none = Id::of("mohawk");
    EXPECT_STREQ(hair_path(none), hair_path(id("simple")));
    // The fallback depends on the body: simple hair without a gender given, long hair for the
    // female body. A style such as wave, which has no female path of its own, ends at the long
    // hair too.
    EXPECT_STREQ(hair_path(none, Gender::female), hair_path(id("long"), Gender::female));
    EXPECT_STREQ(hair_path(id("wave"), Gender::female), hair_path(id("long"), Gender::female));
    EXPECT_STREQ(hair_detail_tex(id("long")), "");
    EXPECT_EQ(hair_offset(id("simple")), Vec3(0));
    EXPECT_EQ(hair_offset(id("simple"), Gender::female), Vec3(0, -0.025f, -0.02f));
    EXPECT_EQ(skin_color(none), skin_color(id("tan")));
    EXPECT_EQ(cloth_tint(none), Color(1, 1, 1));
}

TEST(Clothes, eachBodyIsOfferedItsOwn) {
    const Tables texts;
    using namespace ClothingCatalog;
    struct Case {
        GearSlot slot;
        Gender gender;
        // Expected ids in catalog order, each followed by a space because the loop below appends
        // one after every id. An empty string means that the slot offers this body nothing.
        const char* ids;
    };
    // clang-format off
    const Case cases[] = {
        {GearSlot::gloves, Gender::male, ""},
        {GearSlot::gloves, Gender::female, "gloves_cloth gloves_leather gloves_rubber "},
        {GearSlot::shirt, Gender::male, "shirt_coffee shirt_plaid "},
        {GearSlot::shirt, Gender::unknown, "shirt_basic shirt_coffee shirt_plaid "},
        {GearSlot::shoes, Gender::female, "shoes_basic shoes_boots shoes_leather shoes_rubber "},
    };
    // clang-format on
    for (const Case& c : cases) {
        std::string ids;
        // Joining the ids checks order as well as content. For an unknown gender the shirts are
        // shirt_basic plus the two offered to the male body.
        for (Id gear : items_for_slot(c.slot, c.gender)) ids += std::string(gear.text()) + " ";
        EXPECT_EQ(ids, c.ids);
    }
    // Three fates in one outfit: crown is no known gear, shirt_red fits the female body alone, and
    // the axe fits both.
    const EquippedGear worn{.helmet = Id::of("crown"), .shirt = id("shirt_red"), .tool = id("tool_axe")};
    EXPECT_EQ(sanitize_loadout(worn, Gender::female), (EquippedGear{.shirt = id("shirt_red"), .tool = id("tool_axe")}));
    // A piece that does not fit leaves its slot empty; no default shirt takes its place.
    EXPECT_EQ(sanitize_loadout(worn, Gender::male), (EquippedGear{.tool = id("tool_axe")}));
    EXPECT_EQ(display_name(id("helmet_cap")).str(), "Gorra");
    // An id without an entry still gets a readable name, made from its own text with a capital
    // letter.
    EXPECT_EQ(display_name(Id::of("crown")).str(), "Crown");
}

TEST(Achievements, theListAndItsBadges) {
    const Tables texts;
    using namespace AchievementCatalog;
    const auto all = all_defs();
    ASSERT_EQ(all.size(), 185u);
    struct Case {
        // Index in all_defs(). The rows sit where one group meets the next, 38 and 39 or 176 and
        // 177, so an entry inserted earlier shifts them and fails here.
        size_t place;
        const char* id;
        Category category;
        const char* icon;
        const char* desc;
    };
    // clang-format off
    const Case cases[] = {
        {0, "first_sprout", Category::granja, "badge_first_sprout.png", "Cosecha tu primer cultivo."},
        {38, "cave_dig_20", Category::progreso, "badge_cave_dig_20.png", "Excava 20 veces en las cuevas."},
        {39, "crop_wheat_10", Category::cultivos, "badge_wheat_10.png", "Siembra 10 trigo."},
        {90, "crop_sweet_pepper_500", Category::cultivos, "badge_crop_sweet_pepper_500.png", "Siembra 500 pimentones."},
        {176, "crop_coconut_5000", Category::cultivos, "badge_crop_coconut_5000.png", "Planta 5000 cocoteros."},
        {177, "level_75", Category::elite, "badge_premium_level_75.png", "Alcanza el nivel 75."},
        {184, "chop_5k", Category::elite, "badge_premium_chop_5k.png", "Tala 5000 árboles."},
    };
    // clang-format on
    for (const Case& c : cases) {
        const Achievement& badge = all[c.place];
        EXPECT_EQ(badge.id.text(), c.id);
        EXPECT_EQ(badge.category, c.category) << c.id;
        EXPECT_EQ(badge.icon, std::string("assets/ui/icons/achievements/") + c.icon);
        EXPECT_EQ(badge.desc.str(), c.desc);
        // Compares addresses, not contents: def_for must point into the same table that all_defs()
        // shows, so callers can keep the pointer instead of a copy.
        EXPECT_EQ(def_for(Id::of(c.id)), &badge);
    }
    EXPECT_EQ(def_for(id("tool_axe")), nullptr);
    EXPECT_EQ(all[90].stat, "sow_seed_sweet_pepper");
}

TEST(Achievements, progressOfTheServer) {
    using namespace AchievementCatalog;
    // Rows hold id, progress, unlocked and time. They cover an unlocked badge with zero progress,
    // an id that no definition has, and one id sent twice.
    const std::vector<AchievementProgress> rows = {{id("sow_10"), 4, false, 0},
                                                   {Id::of("first_sprout"), 0, true, 77},
                                                   {Id::of("unheard_of"), 5, true, 1},
                                                   {id("sow_10"), 6, false, 0}};
    const auto merged = merge_progress(rows);
    // The result has one entry per definition, in the order of all_defs(). The unknown id
    // therefore adds nothing, and badges that the server left out are present but locked.
    ASSERT_EQ(merged.size(), 185u);
    EXPECT_TRUE(merged[0].unlocked);
    // The row said 0, but an unlocked badge is shown as complete, so its progress is raised to 1.
    EXPECT_EQ(merged[0].progress, 1);
    EXPECT_EQ(merged[0].unlocked_at, 77);
    // Of the two rows for sow_10, 4 and then 6, a single entry with 6 remains.
    EXPECT_EQ(merged[3].progress, 6);
    EXPECT_FALSE(merged[184].unlocked);
}

class QuestTexts : public testing::Test {
protected:
    void SetUp() override {
        // The handle is kept so that TearDown can remove exactly this table; otherwise its texts
        // would still be found by tests that run later in the same process.
        _table = translations().add_csv(
            "keys,es\nquest.tutorial.meet.title,Conoce al guía\nquest.tutorial.done.title,Listo\nquest.tutorial.sow.title,A sembrar\n"
            "quest.ui.empty,Sin misiones activas\nquest.ui.main,Misión principal\nquest.ui.dailies,Diarias\n"
            "quest.ui.next_hours,%d h\nquest.ui.next_minutes,%d min\n"
            "quest.tutorial.sow.npc_line,Siembra aquí\nquest.tutorial.sow.hint,Bolsa → semillas\nquest.daily.sow.title,Siembra del día\n");
    }
    void TearDown() override { translations().remove(_table); }
    int _table = 0;
};

TEST_F(QuestTexts, chosenByTheDeed) {
    using namespace QuestCatalog;
    // A title that starts with "Habla con" picks the meeting text even when the trigger is sow,
    // and the done text once completed. Otherwise the trigger picks the key, under tutorial or,
    // with a slot given, under daily. Without a matching key the server's own title stays, as for
    // fly.
    struct Case {
        Quest quest;
        const char* title;
    };
    // clang-format off
    const Case cases[] = {
        {{.quest_id = "tutorial", .trigger = "sow", .title = "Siembra"}, "A sembrar"},
        {{.quest_id = "tutorial", .trigger = "sow", .title = "Habla con Ana"}, "Conoce al guía"},
        {{.quest_id = "tutorial", .trigger = "sow", .title = "Habla con Ana", .completed = true}, "Listo"},
        {{.quest_id = "tutorial", .trigger = "fly", .title = "Vuela"}, "Vuela"},
        {{.quest_id = "tutorial", .trigger = "fly"}, ""},
        {{.trigger = "sow", .slot = 0, .title = "Del servidor"}, "Siembra del día"},
        {{.slot = 0, .title = "Del servidor"}, "Del servidor"},
        {{.quest_id = "other", .trigger = "sow", .title = "Otra"}, "Otra"},
    };
    // clang-format on
    for (const Case& c : cases) EXPECT_EQ(localized_title(c.quest).str(), c.title);
    // Arrows become ">" both in the server's text, as here, and in the translated hint on the next
    // line.
    EXPECT_EQ(localized_hint({.quest_id = "x", .hint = "Ve → plaza → [E]"}).str(), "Ve > plaza > [E]");
    EXPECT_EQ(localized_hint({.quest_id = "tutorial", .trigger = "sow"}).str(), "Bolsa > semillas");
    // A daily quest has no spoken line of its own in the table, so it borrows the tutorial's line
    // for the same trigger.
    EXPECT_EQ(localized_npc_line({.trigger = "sow", .slot = 1, .npc_line = "Hola"}).str(), "Siembra aquí");
}

TEST_F(QuestTexts, linesOfTheHud) {
    using namespace QuestCatalog;
    Quest quest{.quest_id = "q", .title = "Cosecha", .step = 2, .total_steps = 5};
    EXPECT_EQ(progress_line(quest).str(), "Cosecha  ·  2/5");
    quest.need = 4;
    quest.progress = 1;
    EXPECT_EQ(progress_line(quest).str(), "Cosecha  ·  2/5  (1/4)");
    quest.total_steps = 0;
    // Without a number of steps there is no line at all, even though 1 of 4 is still counted.
    EXPECT_TRUE(progress_line(quest).empty());

    const Quest dailies[] = {{.slot = 0, .title = "A", .need = 1},
                             {.slot = 1, .title = "B", .completed = true},
                             {.slot = 2, .title = "C", .progress = 1, .need = 3},
                             {.slot = 3, .title = "D"}};
    // B is completed and gives no line. A needs just one, so it goes without a count, while C
    // shows 1/3.
    EXPECT_EQ(daily_summary(dailies), "A\nC 1/3");
    EXPECT_EQ(daily_summary({}), "");
}

TEST_F(QuestTexts, newDailiesComeAtTheServersMidnight) {
    const Quest done[] = {{.slot = 0, .completed = true}, {.slot = 1, .completed = true}};
    const Quest open[] = {done[0], {.slot = 1}};
    // A whole number of days of 86400 seconds, so the day turns at midnight UTC, whatever the
    // player's time zone.
    const double midnight = 20000 * 86400.0;
    // Offsets in seconds from midnight. At midnight itself a full day is left; 90 minutes already
    // read as 2 h, 89 still as minutes, and half a second as 1 min, not 0.
    const std::pair<double, const char*> cases[] = {
        {0, "24 h"}, {-4.6 * 3600, "5 h"}, {-90 * 60, "2 h"}, {-89 * 60, "89 min"}, {-0.5, "1 min"}};
    for (const auto& [from_midnight, left] : cases) EXPECT_EQ(QuestCatalog::next_dailies(done, midnight + from_midnight).str(), left);
    // The countdown appears once there are dailies and all of them are done. One open quest, or an
    // empty list, gives no text.
    EXPECT_TRUE(QuestCatalog::next_dailies(open, midnight).empty());
    EXPECT_TRUE(QuestCatalog::next_dailies({}, midnight).empty());
}

TEST_F(QuestTexts, panelShowsForeignTextAsText) {
    using namespace QuestCatalog;
    EXPECT_EQ(modal_bbcode({}, {}), "[color=#8FA898]Sin misiones activas[/color]");
    const Quest active{.quest_id = "q", .title = "[b]x", .hint = "Pulsa [E]", .step = 1};
    const Quest daily[] = {{.trigger = "sow", .slot = 0, .progress = 2, .need = 0}};
    // An opening bracket in foreign text becomes [lb], so "[b]x" is shown literally instead of
    // switching to bold. Missing totals count as one: step 1 without a total reads 1 / 1, and
    // progress 2 with need 0 reads 2/1.
    EXPECT_EQ(modal_bbcode(active, daily),
              "[color=#F5C842][b]Misión principal[/b][/color]\n"
              "[color=#F5C842][b][lb]b]x[/b][/color]  [color=#5CE695]1 / 1[/color]\n"
              "[color=#8ED4FF]> Pulsa [lb]E][/color]\n"
              "\n"
              "[color=#FFB347][b]Diarias[/b][/color]\n"
              "[color=#FFE082]• Siembra del día[/color]  [color=#5CE695]2/1[/color]");
}
