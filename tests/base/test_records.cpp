/*
 * Checks how JSON text becomes records and back, and what the parser refuses. Farm and Bed are
 * sample records described by field macros; a Patch around one also notes which members the text
 * really set. The record tests read lenient or damaged input into them, write them out, compare
 * them and apply them as patches. The Json tests work on the free-form tree, with its nesting
 * limit, its order of members and its speed.
 */
#include "base/json.h"
#include "tests/damage.h"

#include <gtest/gtest.h>

#include <ctime>

enum class Stage : uint8_t { none, seedling, ready };
// The texts belong to the enumerators by position, so "" is none and "READY" is ready. An unknown
// text such as "ROTTEN" leaves none.
TB_CHOICES(Stage, "", "SEEDLING", "READY")

struct Bed {
    int32_t cell_x = 0;
    Id crop;
    Stage stage = Stage::none;
    float damp = 0.5f;
};
TB_RECORD(Bed);
// TB_LOOK members still count when same_record is given true as its last argument, while a
// TB_FIELD such as damp is then passed over. crop is called crop_type in the text.
TB_FIELDS(Bed, TB_LOOK(cell_x), TB_LOOK_NAMED(crop, "crop_type"), TB_LOOK(stage), TB_FIELD(damp))

struct Farm {
    std::string name = "sin nombre";
    int64_t gold = 5;
    bool mine = false;
    Vec3 at{0};
    std::vector<Bed> beds;
    std::vector<Patch<Bed>> changes;
    Dictionary<std::string> notes;
    Json rest;
    // Without a value it is left out of the written text, so none and 0 stay distinct.
    std::optional<int32_t> plot;
};
TB_RECORD(Farm);
TB_FIELDS(Farm, TB_FIELD(name), TB_FIELD(gold), TB_FIELD(mine), TB_FIELD(at), TB_LOOK(beds), TB_FIELD(changes), TB_FIELD(notes),
          TB_FIELD(rest), TB_FIELD(plot))

TEST(Records, readsWhatFitsAndKeepsTheRest) {
    Patch<Farm> farm;
    const auto result = read_json(R"({"gold": 12.9, "unknown": {"a": [1, {}]}, "mine": "yes", "name": 7,
        "beds": [{"cell_x": 3, "crop_type": "seed_wheat", "stage": "READY"}, {"stage": "ROTTEN", "damp": 1}, 5],
        "changes": [{"damp": 0.5}], "notes": {"a": "x", "b": null}, "at": {"x": 1, "z": -2}, "rest": {"k": [true, null]}})",
                                  farm);
    // Unknown keys and values that do not fit are no errors; the read succeeds and takes what it
    // can.
    ASSERT_TRUE(result) << result.error;
    // The fraction is cut off, not rounded: 12.9 gives 12.
    EXPECT_EQ(farm.value.gold, 12);
    // "yes" is no bool, so the member keeps its default and is not marked as set. A number for a
    // string is accepted, and 7 becomes "7".
    EXPECT_FALSE(farm.has(&Farm::mine));
    EXPECT_EQ(farm.value.name, "7");
    // The 5 is no object, but it still takes its place in the list.
    ASSERT_EQ(farm.value.beds.size(), 3u);
    EXPECT_EQ(farm.value.beds[0].crop, id("seed_wheat"));
    EXPECT_EQ(farm.value.beds[0].crop.text(), "seed_wheat");
    EXPECT_EQ(farm.value.beds[0].stage, Stage::ready);
    EXPECT_EQ(farm.value.beds[1].stage, Stage::none);
    EXPECT_TRUE(farm.value.changes[0].has(&Bed::damp));
    EXPECT_FALSE(farm.value.changes[0].has(&Bed::cell_x));
    EXPECT_EQ(farm.value.at, Vec3(1, 0, -2));
    EXPECT_EQ(farm.value.rest["k"][size_t(0)], Json(true));

    // What is written reads back the same.
    Farm again;
    ASSERT_TRUE(read_json(write_json(farm.value), again));
    EXPECT_TRUE(same_record(farm.value, again)) << write_json(again);

    Farm target;
    EXPECT_TRUE(apply_patch(farm, target));
    // The result tells whether anything changed, so applying the same patch twice gives true and
    // then false.
    EXPECT_FALSE(apply_patch(farm, target));
    target.beds[1].damp = 0.25f;
    EXPECT_FALSE(same_record(target, farm.value));
    // damp differs, 0.25 against 1, but it is a TB_FIELD and the looser comparison ignores it.
    EXPECT_TRUE(same_record(target, farm.value, true));
}

TEST(Records, anOptionalMemberIsLeftOut) {
    Farm farm;
    EXPECT_EQ(write_json(farm).find("plot"), std::string::npos);
    farm.plot = 0;
    Farm again;
    ASSERT_TRUE(read_json(write_json(farm), again));
    EXPECT_EQ(again.plot, 0);
    EXPECT_FALSE(same_record(Farm{}, again));
    // again held 0 before this. A value that does not fit empties an optional member instead of
    // leaving the old number.
    ASSERT_TRUE(read_json(R"({"plot": "x"})", again));
    EXPECT_EQ(again.plot, std::nullopt);
}

TEST(Records, nullEmptiesOnlyWhatMayBeNone) {
    const Farm old{.gold = 3, .beds = {Bed{}, Bed{}}, .plot = 7};
    constexpr std::string_view NULLS = R"({"beds": null, "gold": null, "plot": null})";
    Json tree;
    ASSERT_TRUE(parse_json(NULLS, tree));
    for (const bool by_tree : {false, true}) {
        // The value starts from old and the set of seen members starts empty, so it shows what
        // this read alone touched. The tree and the text take separate ways in and must agree.
        Patch<Farm> farm{old, {}};
        if (by_tree) read_record(tree, record_type<Farm>(), &farm.value, &farm.seen);
        else ASSERT_TRUE(read_record(NULLS, record_type<Farm>(), &farm.value, &farm.seen));
        EXPECT_EQ(farm.value.beds.size(), 2u);
        EXPECT_FALSE(farm.has(&Farm::beds) || farm.has(&Farm::gold));
        EXPECT_EQ(farm.value.plot, std::nullopt);
        // A null for the optional counts as seen; a patch can thereby carry the wish to empty it.
        EXPECT_TRUE(farm.has(&Farm::plot));
    }
}

TEST(Json, refusesWhatIsNotJson) {
    Json out;
    for (const char* bad : {"", "{", "[1,]", "{\"a\":1}x", "nul", "[1e999]", "{\"a\" 1}"}) EXPECT_FALSE(parse_json(bad, out)) << bad;
    std::string deep(100, '[');
    // The brackets match, so it is the depth of 100 alone that gets this refused.
    EXPECT_FALSE(parse_json(deep + std::string(100, ']'), out));
    ASSERT_TRUE(parse_json(R"({"b": [1, 2.5, "ñ\n"], "a": {}})", out));
    EXPECT_EQ(out.str(), R"({"b":[1,2.5,"ñ\n"],"a":{}})");
    // str() keeps the order of the text, b before a, while pretty() sorts the members by name.
    EXPECT_EQ(out.pretty(), "{\n\t\"a\": {},\n\t\"b\": [\n\t\t1,\n\t\t2.5,\n\t\t\"ñ\\n\"\n\t]\n}\n");
}

TEST(Json, manyMembersAreReadAtOnce) {
    std::string text = "{";
    // 200000 members with 150000 different names: the last 50000 repeat key0 to key49999.
    for (int i = 0; i < 200000; ++i) text += "\"key" + std::to_string(i % 150000) + "\":" + std::to_string(i) + ",";
    text.back() = '}';
    Json out;
    const std::clock_t began = std::clock();  // the work, not the wait for a busy machine
    ASSERT_TRUE(parse_json(text, out));
    // Comparing each new name with all earlier ones would take billions of steps and miss this
    // bound.
    EXPECT_LT(static_cast<double>(std::clock() - began) / CLOCKS_PER_SEC, 1);
    ASSERT_EQ(out.size(), 150000u);
    // key7 comes first as 7 and again as 150007. The later value replaces the first but stays in
    // its place, index 7.
    EXPECT_EQ(out.members()[7], Json::Member("key7", 150007));  // the later one counts
}

TEST(Records, moreThanAHonestTextHoldsIsRefusedWhole) {
    const auto repeated = [](const std::string& part, int times) {
        std::string text;
        for (int i = 0; i < times; ++i) text += (i ? "," : "") + part;
        return text;
    };
    // The pairs enclose the limits: one lies between 4000 and 5000 letters or list items, another
    // between 400000 and 600000 free-form values.
    const struct {
        std::string text;
        bool good;
    } CASES[] = {
        {R"({"name":")" + std::string(4000, 'x') + "\"}", true},         {R"({"name":")" + std::string(5000, 'x') + "\"}", false},
        {R"({"notes":{"a":")" + std::string(5000, 'x') + "\"}}", false}, {R"({"beds":[)" + repeated("{}", 4000) + "]}", true},
        {R"({"beds":[)" + repeated("{}", 5000) + "]}", false},           {R"({"rest":[)" + repeated("1", 400000) + "]}", true},
        {R"({"rest":[)" + repeated("1", 600000) + "]}", false},
    };
    for (const auto& [text, good] : CASES) {
        Farm farm;
        EXPECT_EQ(bool(read_json(text, farm)), good) << text.substr(0, 30) << " " << text.size();
        // The same texts, even those refused above, must pass here: read_own_json does not apply
        // these limits.
        EXPECT_TRUE(read_own_json(text, farm)) << text.substr(0, 30);
    }
}

TEST(Records, damagedTextsAreHarmless) {
    // The values follow the order of Farm's members, so a new member in the middle would shift
    // them.
    const std::string good = write_json(Farm{"x", 1, true, Vec3(1), {Bed{}, Bed{}}, {}, {}, Json("t")});
    // A fixed seed gives the same damage on each run, so a failure can be repeated.
    Random random(7);
    for (int i = fuzz_rounds(20000); i > 0; --i) {
        const std::string text = damaged(good, random);
        Patch<Farm> farm;
        Json tree;
        // The results are ignored on purpose; the test is that neither reader crashes or hangs.
        read_json(text, farm);
        parse_json(text, tree);
    }
}
