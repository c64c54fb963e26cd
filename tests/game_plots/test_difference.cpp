/*
 * Checks that a list of wanted rows, changed again and again while it is being worked off, ends up
 * built exactly as listed. want() takes the new list, next() offers a step, and did() or put_off()
 * answers it. The random test keeps its own map of what stands and compares it with the list; the
 * other test counts steps.
 */
#include "base/random.h"
#include "game/plots/difference.h"

#include <gtest/gtest.h>

#include <map>

namespace {

// A list that is edited at random, and what was built after it.
struct Farm {
    Random draws;
    std::vector<WantedRow> rows;
    std::map<uint64_t, uint32_t> built;
    Difference difference;
    uint32_t revision = 0;

    explicit Farm(uint64_t seed) : draws(seed) {}

    void edit() {
        const int what = draws.between(0, 9);
        const int at = rows.empty() ? 0 : draws.between(0, static_cast<int32_t>(rows.size()) - 1);
        // Of ten draws, four insert, two erase, two raise a revision and two swap rows. With keys
        // from 1 to 60, the same key can well stand in the list twice.
        if (rows.empty() || what < 4) rows.insert(rows.begin() + at, {static_cast<uint64_t>(draws.between(1, 60)), ++revision});
        else if (what < 6) rows.erase(rows.begin() + at);
        else if (what < 8) rows[at].revision = ++revision;
        else std::swap(rows[at], rows[0]);
        // Rows carry their own place in the list, so they are numbered afresh after each edit;
        // work() looks them up by that number.
        for (size_t i = 0; i < rows.size(); ++i) rows[i].row = static_cast<int>(i);
    }
    void work(int steps) {
        for (const Difference::Step* step; steps > 0 && (step = difference.next()); --steps) {
            // One step in ten is put off, as if it couldn't be done yet. It still uses up one of
            // `steps`, so this loop always ends.
            if (draws.chance(0.1f)) {
                difference.put_off();
                continue;
            }
            // A negative row means that the key is to be taken away.
            if (step->row < 0) ASSERT_EQ(built.erase(step->key), 1u) << "takes away what doesn't stand";
            else {
                ASSERT_EQ(rows[step->row].key, step->key);
                // A key that isn't built yet reads as 0 here, and revisions start at 1, so new
                // rows pass.
                ASSERT_NE(built[step->key], rows[step->row].revision) << "builds what stands";
                built[step->key] = rows[step->row].revision;
            }
            difference.did();
        }
    }
    std::map<uint64_t, uint32_t> wanted() const {
        std::map<uint64_t, uint32_t> all;
        // Of rows with the same key the last in the list wins, even if its revision is lower.
        for (const WantedRow& row : rows) all[row.key] = row.revision;
        return all;
    }
};

}  // namespace

// However the list changes, and wherever the work was when it did, the end is what a new start would build.
TEST(Difference, thousands_of_edits_end_as_a_rebuild_would) {
    for (uint64_t seed = 1; seed <= 40; ++seed) {
        Farm farm(seed);
        for (int round = 0; round < 200; ++round) {
            for (int i = farm.draws.between(1, 5); i > 0; --i) farm.edit();
            farm.difference.want(farm.rows);
            farm.work(farm.draws.between(0, 30));
            // Nine rounds in ten leave work undone, so that the next list meets a half-built
            // state.
            if (round % 10 != 9) continue;
            farm.work(10000);
            ASSERT_EQ(farm.difference.next(), nullptr);
            ASSERT_EQ(farm.built, farm.wanted()) << "seed " << seed << ", round " << round;
        }
    }
}

TEST(Difference, one_changed_row_is_one_step) {
    Difference difference;
    std::vector<WantedRow> rows;
    for (int i = 0; i < 784; ++i) rows.push_back({static_cast<uint64_t>(i), 1, i});
    difference.want(rows);
    EXPECT_EQ(difference.left(), 784u);
    while (difference.next()) difference.did();
    // The same list again must ask for nothing, now that it is built.
    difference.want(rows);
    EXPECT_EQ(difference.left(), 0u);
    rows[300].revision = 2;
    difference.want(rows);
    ASSERT_EQ(difference.left(), 1u);
    EXPECT_EQ(difference.next()->row, 300);
}
