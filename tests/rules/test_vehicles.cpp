#include "base/files.h"
#include "rules/implements.h"
#include "rules/placement.h"
#include "rules/vehicle_upgrades.h"
#include "rules/vehicles.h"

#include <gtest/gtest.h>

#include <algorithm>

TEST(Vehicles, shopAndTable) {
    using namespace VehicleCatalog;
    ASSERT_EQ(all_ids().size(), 19u);
    EXPECT_TRUE(std::is_sorted(all_ids().begin(), all_ids().end(), by_text));
    const Id luxury = id("car_luxury_pickup");
    const auto offers = [&](const std::vector<Id>& ids) { return std::find(ids.begin(), ids.end(), luxury) != ids.end(); };
    EXPECT_FALSE(offers(catalog_ids()));
    EXPECT_EQ(catalog_ids().size(), 18u);
    EXPECT_TRUE(offers(catalog_ids(true)));
    EXPECT_TRUE(offers(catalog_ids(false, {&luxury, 1})));
    EXPECT_EQ(price(id("tool_axe")), 0);
    EXPECT_EQ(display_name(Id::of("car_paper")).str(), "Car Paper");
    EXPECT_TRUE(has_factory_colors(id("car_sm06")));
    EXPECT_FALSE(has_factory_colors(id("car_sm05")));

    for (Id vehicle : all_ids()) {
        const VehicleDef& def = *get_def(vehicle);
        EXPECT_EQ(def.embedded_wheels, def.wheels[0].model == nullptr) << vehicle.text();
        for (size_t i = 0; !def.embedded_wheels && i < 4; ++i) {
            EXPECT_EQ(def.wheels[i].steer, i < 2);
            EXPECT_EQ(def.wheels[i].pos.x < 0, i % 2 == 0) << "left wheels have the negative x";
            EXPECT_EQ(def.wheels[i].pos.z > 0, i < 2) << vehicle.text();
        }
    }
}

TEST(ParkedImplements, noneStandsWithinAnother) {
    const Id tiller = id("implement_rotary_tiller"), harrow = id("implement_disk_harrow");
    Property plot;
    plot.implements.push_back({.implement_id = tiller, .x = 10, .z = 10});  // from -1.3 to 3.8 m across, from -1.3 to 0.4 along
    const struct {
        Vec2 at;
        float turned;
        std::string_view why_not;
    } cases[] = {{{10, 10}, 0, "espacio ocupado"},
                 {{14, 10}, 0, "espacio ocupado"},
                 {{15.2f, 10}, 0, ""},
                 {{11, 12}, 0, ""},
                 {{11, 11}, 0, "espacio ocupado"},
                 {{15.2f, 10}, PI, ""},
                 {{14.4f, 10}, PI / 2, "espacio ocupado"},
                 {{14.8f, 10}, PI / 2, ""},
                 {{40, 10}, 0, "fuera de la parcela"}};
    for (const auto& c : cases)
        EXPECT_EQ(Placement::can_place_implement(plot, c.at, harrow, c.turned).why_not, c.why_not)
            << c.at.x << " " << c.at.y << " " << c.turned;
}

TEST(VehicleUpgrades, steps) {
    using namespace VehicleUpgradeCatalog;
    struct Step {
        int64_t price;
        Kind kind;
        int step;
        int64_t cost;
    };
    for (const Step& c :
         {Step{95000, Kind::engine, 1, 3694}, Step{95000, Kind::engine, 8, 29556}, Step{95000, Kind::cargo, 1, 3167},
          Step{95000, Kind::tank, 1, 2639}, Step{280, Kind::engine, 3, 33}, Step{280, Kind::engine, 0, 0}, Step{280, Kind::engine, 9, 0}})
        EXPECT_EQ(step_cost(c.price, c.kind, c.step), c.cost) << c.price << " step " << c.step;
    const Id tractor = id("tractor_blue");
    EXPECT_EQ(range_cost(tractor, Kind::engine, 10, 25), 44333);
    EXPECT_EQ(range_cost(tractor, Kind::engine, 30, 10), 0);
    EXPECT_EQ(range_cost(tractor, Kind::engine, 0, 7), 3694);
    EXPECT_EQ(clamp_pct(-3), 0);
    EXPECT_EQ(clamp_pct(44), 40);
    EXPECT_EQ(tank_liters(55, 15), 64);
    EXPECT_EQ(tank_liters(90, 40), 126);
    EXPECT_EQ(cargo_kg(350, 15), 403);
    EXPECT_EQ(service_duration(true, true, true, true, true), 68);
    EXPECT_EQ(body_repair_cost(-5), 1500);
    EXPECT_EQ(body_repair_cost(62), 570);
    EXPECT_EQ(body_repair_cost(130), 0);
}

TEST(VehicleUpgrades, paintTexts) {
    using namespace VehicleUpgradeCatalog;
    struct Case {
        const char* paint;
        const char* normal;
        bool valid;
        int price;
    };
    // clang-format off
    const Case cases[] = {
        {"", "original", true, 80},           {"original:red", "original", true, 80},  {"matte:red", "matte:red", true, 270},
        {"carbon:gold", "carbon:gold", true, 730}, {"red", "gloss:red", true, 180},    {"chrome:red", "gloss:red", true, 180},
        {"matte:", "matte:black", false, 0},  {"gloss:teal", "gloss:teal", false, 0},  {"factory:2", "factory:2", true, 0},
        {"factory:9", "factory:4", false, 0}, {"factory:x", "factory:1", false, 0},    {"factory:99999999999999999999", "factory:4", false, 0},
    };
    // clang-format on
    for (const Case& c : cases) {
        EXPECT_EQ(normalize_paint_id(c.paint), c.normal) << c.paint;
        EXPECT_EQ(paint_valid(c.paint), c.valid) << c.paint;
        EXPECT_EQ(paint_job_price(c.paint), c.price) << c.paint;
    }
    EXPECT_EQ(paint_color("gloss:teal"), Color());
    EXPECT_EQ(paint_color("matte:navy"), Color(0.1f, 0.18f, 0.42f));
}

// A folder of packaged data of its own, so that poses are written nowhere else.
class Implements : public testing::Test {
protected:
    void SetUp() override {
        set_data_folder(testing::TempDir() + "tb_implements");
        remove_folder(data_folder());
        make_folders(data_path("resources/vehicles"));
    }
    void TearDown() override {
        remove_folder(data_folder());
        set_data_folder("data");
    }
    static std::string file() { return data_path(ImplementHitchOverrides::PATH); }
};

TEST_F(Implements, fittedPosesLieOverTheTable) {
    using namespace FarmImplementCatalog;
    const Id planter = id("implement_planter");
    EXPECT_EQ(get_def(planter)->offset, Vec3(0, 0.4f, -2.6f));
    EXPECT_FALSE(get_def(id("tool_axe")));

    struct Case {
        const char* entry;
        Vec3 offset;
        float lift;
    };
    // clang-format off
    const Case cases[] = {
        {R"({"offset": [0, 0.5, -3]})", {0, 0.5f, -3}, 0.1f},
        {R"({"offset": [1, 2], "hitch_lift": 0.3})", {0, 0.4f, -2.6f}, 0.3f},
        {R"({"offset": {"x": 1}, "hitch_lift": "high"})", {1, 0, 0}, 0.1f},
        {R"("none")", {0, 0.4f, -2.6f}, 0.1f},
    };
    // clang-format on
    for (const Case& c : cases) {
        ASSERT_TRUE(write_file(file(), R"({"implement_planter": )" + std::string(c.entry) + "}"));
        EXPECT_EQ(get_def(planter)->offset, c.offset) << c.entry;
        EXPECT_FLOAT_EQ(get_def(planter)->hitch_lift, c.lift) << c.entry;
    }
}
