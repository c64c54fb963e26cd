#include "rules/error_texts.h"
#include "rules/progression.h"
#include "rules/world_time.h"

#include <gtest/gtest.h>

TEST(Progression, levelCurve) {
    using namespace ProgressionCatalog;
    struct Case {
        int64_t xp;
        int level;
    };
    for (const Case& c : {Case{-10, 1}, Case{79, 1}, Case{80, 2}, Case{220, 3}, Case{2880, 10}, Case{298980, 100}, Case{9999999, 100}})
        EXPECT_EQ(level_from_xp(c.xp), c.level) << c.xp;
    EXPECT_EQ(xp_to_next(100, 298980), 6020);
    EXPECT_EQ(xp_to_next(1, 500), 0);
    EXPECT_EQ(xp_in_level(2, 79), 0);
    EXPECT_EQ(xp_span_for_level(0), 1);
    EXPECT_EQ(xp_span_for_level(2), 140);
    EXPECT_EQ(level_up_gold_reward(1), 75);
    EXPECT_EQ(level_up_gold_reward(10), 600);
    EXPECT_EQ(level_up_gold_reward(11), 650);
    EXPECT_TRUE(level_up_hint(7).empty());
    EXPECT_EQ(level_up_hint(3).str(), "Silo y camión básico disponibles");
    EXPECT_EQ(carry_capacity(0), 50);
    EXPECT_EQ(carry_capacity(100), 2525);
}

TEST(Progression, facilities) {
    using namespace ProgressionCatalog;
    EXPECT_EQ(silo_capacity(8, 0), 9999);
    EXPECT_EQ(warehouse_capacity(8, 5), 10000);
    EXPECT_EQ(barn_upgrade_cost(2), 200);
    EXPECT_EQ(silo_upgrade_cost(8), 3200);
    EXPECT_EQ(storage_upgrade_cost(1), 0);
    EXPECT_EQ(storage_upgrade_cost(9), 0);
    EXPECT_EQ(max_barn_level(1), 1);
    EXPECT_EQ(max_barn_level(14), 8);
    EXPECT_EQ(max_silo_level(1), 2);
    EXPECT_EQ(max_storage_level(13), 8);
    EXPECT_EQ(max_storage_level(99), 8);
}

TEST(WorldTime, hoursPhasesAndEvents) {
    using namespace WorldTimeCatalog;
    struct Hour {
        double unix_sec;
        int hour;
    };
    for (const Hour& c : {Hour{49.9, 0}, Hour{50, 1}, Hour{1199, 23}, Hour{1200, 0}, Hour{-1, 23}})
        EXPECT_EQ(game_hour_from_unix(c.unix_sec), c.hour) << c.unix_sec;
    struct Phase {
        int hour;
        const char* phase;
    };
    for (const Phase& c : {Phase{5, "night"}, Phase{6, "day"}, Phase{13, "day"}, Phase{14, "afternoon"}, Phase{19, "afternoon"},
                           Phase{20, "night"}, Phase{24, "night"}})
        EXPECT_EQ(phase_from_hour(c.hour).text(), c.phase) << c.hour;
    EXPECT_EQ(format_clock(30), "23:00");
    EXPECT_EQ(format_clock(-2), "00:00");

    const Id unheard = Id::of("locusts");
    EXPECT_EQ(event_label(unheard).str(), "locusts");
    EXPECT_TRUE(event_desc(unheard).empty());
    EXPECT_TRUE(event_is_good(unheard));
    EXPECT_EQ(grow_speed_mult(unheard), 1.0);
    EXPECT_TRUE(event_label({}).empty());
    EXPECT_STREQ(event_icon_key(id("price_boom")), "gold");
    EXPECT_STREQ(phase_icon_key(unheard), "day");
    EXPECT_EQ(grow_speed_mult(id("drought")), 0.7);
}

TEST(WorldTime, sunByTheHour) {
    struct Case {
        int hour;
        float angle, energy, green, ambient;
    };
    // clang-format off
    const Case cases[] = {
        {5, 46, 0.103f, 0.62f, 0.164f},        {6, 52, 0.95f, 0.95f, 0.36f},  {12, 41.5f, 1.0775f, 0.9725f, 0.36f},
        {14, 38, 1.05f, 0.88f, 0.36f},         {19, 13, 0.6333f, 0.7467f, 0.36f}, {20, 46, 0.13f, 0.62f, 0.2f},
        {0, 46, 0.118f, 0.62f, 0.184f},
    };
    // clang-format on
    for (const Case& c : cases) {
        const auto sun = WorldTimeCatalog::sun_state(c.hour);
        EXPECT_NEAR(sun.angle, c.angle, 1e-4) << c.hour;
        EXPECT_NEAR(sun.energy, c.energy, 1e-4) << c.hour;
        EXPECT_NEAR(sun.color.g, c.green, 1e-4) << c.hour;
        EXPECT_NEAR(sun.ambient, c.ambient, 1e-4) << c.hour;
    }
}

TEST(ErrorTexts, wholeSentencesOnly) {
    const int table = translations().add_csv(
        "keys,es,en\nerr.admin_only,Solo admins,Admins only\nerr.no_se_pudo_borrar,No se pudo,Not deleted\n"
        "err.no_tienes_conexion_a_la_luz_coloca_una_e_0c8e6c,Sin luz,No power\nerr.timeout_conectando,,No answer\n");
    translations().set_language("en");
    struct Case {
        const char* sent;
        const char* shown;
    };
    // clang-format off
    const Case cases[] = {
        {"admin only", "Admins only"},
        {"Admin only", "Admin only"},
        {"admin only ", "admin only "},
        {"no se pudo borrar: ", "Not deleted"},
        {"no se pudo borrar: ana", "no se pudo borrar: ana"},
        {"No tienes conexión a la luz - colocá una estación eléctrica", "No power"},
        {"timeout conectando a wss://farm.example/ws", "No answer"},
        {"insufficient gold", "insufficient gold"},  // known, but no table has its text
        {"100 %s %n", "100 %s %n"},
        {"", ""},
    };
    // clang-format on
    for (const Case& c : cases) EXPECT_EQ(ErrorI18n::localize(c.sent), c.shown);
    translations().remove(table);
    translations().set_language("es");
}
