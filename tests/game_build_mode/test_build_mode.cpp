/*
 * Tests how building mode turns a look along a ray into a place for a piece, a seed or an animal,
 * and what it says about blocked stairs, things that can't be removed and searches in the catalog.
 * Most tests fill a plot with build(), aim from an eye through a point and ask find_spot() for the
 * cell, the position, the record to store and whether it fits. What a test has built stays for its
 * later questions, so the order of steps matters; a found record is pushed onto the plot where the
 * next piece depends on it. The last tests need no plot and go through the catalog, its cards and
 * its pictures.
 */
#include "game/build_mode/before_walls.h"
#include "game/build_mode/build_cards.h"
#include "game/build_mode/build_catalog.h"
#include "game/build_mode/pick.h"
#include "game/build_mode/way_up.h"
#include "game/buildings/standing.h"
#include "game/thumbnails/thumbnails.h"
#include "game/ui_kit/widgets.h"
#include "rules/building_doors.h"
#include "rules/building_place.h"
#include "rules/plot_expansion.h"
#include "tests/tables.h"

#include <gtest/gtest.h>

namespace {

// An own plot with all its land, and an administrator's bag.
struct OwnPlot : testing::Test {
    OwnPlot() {
        plot.owner_id = player.user_id = 7;
        player.is_admin = true;
        for (const PlotExpansion::Pack& pack : PlotExpansion::PACKS) plot.expansion_packs.push_back(pack.id);
    }
    // As the pointer does: from the eye through a place.
    static BuildRay ray(const Vec3& eye, const Vec3& through) { return {eye, glm::normalize(through - eye)}; }
    // Asks find_spot() with the feet at height 0 straight below the eye, even if the eye is
    // upstairs. Without turned the rotation is 0 and counts as not chosen, which leaves
    // find_spot() free to turn the piece itself. A given value, even 0, counts as the player's own
    // turn.
    std::optional<BuildSpot> spot(const char* item, const BuildRay& ray, int story = 0, std::optional<int> turned = {}) {
        return find_spot({.kind = ThumbKind::building, .item = Id::of(item), .rotation = turned.value_or(0), .turned = bool(turned)}, ray,
                         {.plot = plot, .player = player, .feet = {ray.from.x, 0, ray.from.z}, .story = story});
    }
    // Puts the piece into the plot without asking whether it fits, so a test can set up what it
    // likes. The list may move in memory as it grows: take pointers into plot.buildings only after
    // the last build().
    void build(const char* item, int x, int y, int story = 0, int rotation = 0) {
        plot.buildings.push_back(Placement::placed_at(plot, x, y, Id::of(item), rotation, story));
    }
    Property plot;
    PlayerView player;
};

// The middle of a cell, raised by height. In these tests 0.12 is the grass, 1.06 the top of a
// foundation and 4.06 the level of the story above it.
Vec3 over(int x, int y, float height) { return PBC::cell_to_local(x, y) + Vec3(0, height, 0); }

}  // namespace

// Whatever the eye's height, the piece stands where the pointer is, on the ground and on every story.
TEST_F(OwnPlot, thePieceStandsUnderThePointer) {
    const char* wall = "building_cozy_wall_1_01";
    const Vec3 eye = over(10, 16, 4.2f);
    const auto bare = spot(wall, ray(eye, over(10, 10, 0.12f)));
    ASSERT_TRUE(bare && bare->fits);
    EXPECT_EQ(bare->cell, (Cell{10, 10}));

    for (int y = 9; y <= 11; ++y)
        for (int x = 9; x <= 11; ++x) build("building_foundation_01", x, y);
    // The same eye now aims at the top of the foundation, and the wall has to come back at that
    // height, 1.06, instead of down on the grass.
    const auto based = spot(wall, ray(eye, over(10, 10, 1.06f)));
    ASSERT_TRUE(based && based->fits) << based->fits.why_not;
    EXPECT_EQ(based->cell, (Cell{10, 10}));
    EXPECT_NEAR(based->position.y, 1.06f, 0.001f);

    build(wall, 10, 10);
    // From 4.2 and 7.0 the ray can come down on the upper level at 4.06. From 2.5 it can't, so it
    // is aimed at the lower wall at 2.4, and the piece must still end up on story 1 in the same
    // cell.
    for (const float height : {2.5f, 4.2f, 7.0f}) {
        const auto upper = spot(wall, ray(over(10, 16, height), over(10, 10, height > 4 ? 4.06f : 2.4f)), 1);
        ASSERT_TRUE(upper) << height;
        EXPECT_EQ(upper->cell, (Cell{10, 10})) << height;
        EXPECT_NEAR(upper->position.y, 4.06f, 0.001f);
        EXPECT_TRUE(upper->fits) << upper->fits.why_not;
    }
    // Aimed at 9 from a height of 4.2 the ray only climbs. The answer is no spot at all, not a
    // spot that doesn't fit.
    EXPECT_FALSE(spot(wall, ray(eye, over(10, 10, 9)))) << "the sky";
}

// Beside the foundations a wall would hang in the air: it goes onto them. Where it would stand on the grass, it does.
TEST_F(OwnPlot, noWallHangsBesideTheFoundations) {
    for (int x = 9; x <= 11; ++x) build("building_foundation_01", x, 10);
    // pointed is the cell on the grass that is aimed at, rotation the player's own turn, and
    // stands the cell in which the wall must come out.
    struct Case {
        Cell pointed;
        int rotation;
        Cell stands;
    };
    // The row covers cells 9 to 11. Cell 8 beside its end becomes 9, and (10, 11) with rotation 1
    // becomes (10, 10). The same cell with rotation 0 stays, as does cell 7, two cells from the
    // row.
    for (const Case& c : {Case{{8, 10}, 3, {9, 10}}, Case{{10, 11}, 1, {10, 10}}, Case{{10, 11}, 0, {10, 11}}, Case{{7, 10}, 3, {7, 10}}}) {
        const Vec3 pointed = over(c.pointed.cell_x, c.pointed.cell_y, 0.12f);
        const auto wall = spot("building_cozy_wall_1_01", ray(pointed + Vec3(-6, 4, 6), pointed), 0, c.rotation);
        ASSERT_TRUE(wall && wall->fits);
        EXPECT_EQ(wall->cell, c.stands) << c.pointed.cell_x << ", " << c.pointed.cell_y;
    }
}

// Round the house without a turn, its outside out: pointed at on the floor, on the foundation's side, on the grass before it,
// and upstairs from below. Wide ones stay on the house.
TEST_F(OwnPlot, aNewWallClosesTheHouse) {
    for (int y = 9; y <= 11; ++y)
        for (int x = 9; x <= 11; ++x) build("building_foundation_01", x, y);
    // In the order of the rotations: 0 looks to +z, 1 to +x, 2 to -z, 3 to -x. So side is the
    // index here and the rotation expected below.
    const Vec3 ways[] = {{0, 0, 1}, {1, 0, 0}, {0, 0, -1}, {-1, 0, 0}};
    for (int side = 0; side < 4; ++side) {
        // From the middle of the three by three cells it is one and a half cells to their outer
        // edge, which is rim. along is the next direction round, at a right angle to way.
        const Vec3 way = ways[side], along = ways[(side + 1) & 3], rim = over(10, 10, 0) + way * (1.5f * PBC::CELL_SIZE);
        const Vec3 eye = rim + way * 8.0f + Vec3(0, 3.4f, 0);
        // One metre inward from the rim lies the border cell on this side: (10, 11) for side 0.
        const Cell cell = PBC::local_to_cell(rim - way);
        for (const Vec3& pointed : {rim - way * 0.6f + Vec3(0, 1.06f, 0), rim + Vec3(0, 0.6f, 0), rim + way * 0.5f + Vec3(0, 0.12f, 0)})
            for (const int turned_before : {0, 1}) {
                // turned stays false, so the rotation is no more than what the last piece left
                // behind. Whether it starts at 0 or at 1, the wall must end up with its outside
                // toward way.
                const auto wall = find_spot({.kind = ThumbKind::building, .item = id("building_cozy_wall_1_01"), .rotation = turned_before},
                                            ray(eye, pointed), {.plot = plot, .player = player});
                ASSERT_TRUE(wall && wall->fits) << side;
                EXPECT_EQ(wall->cell, cell) << side << " at " << pointed.y;
                EXPECT_EQ(wall->record.rotation, side) << "at " << pointed.y;
            }
        // Aimed 3 m aside of the middle, toward a corner, where a wide wall centred on the pointer
        // could reach past the house. It need not fit here; only half_in_air is asked.
        const auto wide = spot("building_cozy_wall_1_02", ray(eye, rim - way * 0.5f + along * 3.0f + Vec3(0, 1.06f, 0)));
        ASSERT_TRUE(wide);
        EXPECT_FALSE(wide->half_in_air) << side;
        // The upper wall asked for next, at 5.5 above the ground, needs this one below it. The
        // walls stay for the following sides, so the house closes as the loop goes round.
        build("building_cozy_wall_1_01", cell.cell_x, cell.cell_y, 0, side);
        const auto upper = spot("building_cozy_wall_1_01", ray(eye, rim + Vec3(0, 5.5f, 0)), 1);
        ASSERT_TRUE(upper && upper->fits) << side;
        EXPECT_EQ(upper->cell, cell);
        EXPECT_EQ(upper->record.rotation, side);
    }
}

// From outside and from the room, with others in line or round the corner. Beside a single wall the floor is meant.
TEST_F(OwnPlot, aWallFillsTheGapThatIsPointedAt) {
    const char* wall = "building_cozy_wall_1_01";
    for (int y = 9; y <= 12; ++y)
        for (int x = 9; x <= 12; ++x) build("building_foundation_01", x, y);
    // On the +z side cells 9 and 11 are closed, and cell 12 has a wall on its +x side. That leaves
    // two kinds of gap: 10 between two walls in line, and 12 between one in line and one round the
    // corner.
    for (const int x : {9, 11}) build(wall, x, 12);
    build(wall, 12, 12, 0, 1);
    for (const int x : {10, 12}) {
        const Vec3 gap = over(x, 12, 2.8f) + Vec3(0, 0, PBC::CELL_SIZE / 2);
        // Measured from the gap along z: 9 m outside the house, or 3 m inside it.
        for (const float eye : {9.0f, -3.0f}) {
            const auto filled = spot(wall, ray(gap + Vec3(0.4f, 0.5f, eye), gap));
            ASSERT_TRUE(filled && filled->fits);
            EXPECT_EQ(filled->cell, (Cell{x, 12})) << "from " << eye;
        }
    }
    // Takes away the wall round the corner, which was built last; the spots found above were never
    // added. Cell 12 now has a neighbour on one side only, so a ray that passes through there to
    // the floor at (12, 10) must not be caught by the gap.
    plot.buildings.pop_back();
    const Vec3 floor = over(12, 10, 1.06f);
    const auto beyond = spot(wall, ray(floor + Vec3(0, 3, 12), floor));
    ASSERT_TRUE(beyond);
    EXPECT_EQ(beyond->cell, (Cell{12, 10}));
}

TEST_F(OwnPlot, stepsSetDownBeforeAHouseReachIt) {
    build("building_foundation_01", 10, 10);
    // The z of the foundation's edge on the side from which the steps come.
    const float edge = over(10, 10, 0).z + PBC::CELL_SIZE / 2;
    for (const float away : {1.0f, 1.8f, 3.5f}) {
        const Vec3 pointed(over(10, 10, 0).x, 0.12f, edge + away);
        const auto steps = spot("building_cozy_stairs_10", ray(pointed + Vec3(0, 4, 3), pointed));
        ASSERT_TRUE(steps);
        // Steps whose middle is 0.8 from the edge touch the foundation. Aimed at 1.0 or 1.8 they
        // are drawn there; at 3.5 they are too far away and stay under the pointer.
        EXPECT_NEAR(steps->position.z, edge + (away > 3 ? away : 0.8f), 0.02f) << away;
    }
}

// Between their rails there is hardly more room than in the door's frame.
TEST_F(OwnPlot, gardenStepsLeadToTheMiddleOfADoorway) {
    build("building_foundation_01", 10, 10);
    build("building_cozy_wall_1_03", 10, 10);
    const Id garden_steps = id("building_decor_stairs_prop_01");
    // The middle of the doorway on the +z side of the cell, at the height of the grass where the
    // garden steps stand.
    const Vec3 door = over(10, 10, 0.12f) + Vec3(0, 0, PBC::CELL_SIZE / 2);
    for (const float aside : {-0.4f, 0.2f, 0.9f}) {
        // Aimed 0.4 to the left or 0.2 to the right, the steps are pulled to the middle of the
        // doorway. At 0.9 they keep the place that was pointed at.
        const float x = door.x + (aside < 0.5f ? 0 : aside);
        const Vec3 pointed = door + Vec3(aside, 0, 1.5f);
        const auto fresh = spot("building_decor_stairs_prop_01", ray(pointed + Vec3(0, 4, 3), pointed));
        ASSERT_TRUE(fresh && fresh->fits);
        EXPECT_NEAR(fresh->position.x, x, 0.02f);
        // A stored piece keeps the coordinates it was put down with, here off the middle.
        // where_it_stands() works out the pull from the pieces around it and must arrive at the
        // same x as find_spot(), or the steps would jump once they are built.
        const Building stored = Placement::placed_free(door + Vec3(aside, 0, 0.8f), garden_steps);
        EXPECT_NEAR(where_it_stands(stored, plot.buildings, plot.tiles).position.x, x, 0.02f);
    }
}

TEST_F(OwnPlot, aFenceGrowsStraightOnAndRoundCorners) {
    const Id fence = id("building_decor_cc_fence_01");
    const Vec3 first = over(10, 10, 0.12f);
    plot.buildings.push_back(Placement::placed_free(first, fence));
    const auto next = [&](const Vec3& pointed, float yaw) {
        return find_spot({.kind = ThumbKind::building, .item = fence, .yaw = yaw}, ray(pointed + Vec3(0, 4, 4), pointed),
                         {.plot = plot, .player = player});
    };
    // Lengths here follow from a fence 3 m long. Straight on, the next middle is 3 m away, so
    // (3.1, 0.4) becomes (3, 0). Round the corner the ends meet 1.5 m from the first middle, and
    // the turned piece reaches 1.5 m on from there, so (1.4, 1.9) becomes (1.5, 1.5). Five metres
    // away nothing pulls.
    const auto straight = next(first + Vec3(3.1f, 0, 0.4f), 0), corner = next(first + Vec3(1.4f, 0, 1.9f), 90),
               away = next(first + Vec3(0, 0, 5), 0);
    ASSERT_TRUE(straight && corner && away);
    EXPECT_LT(glm::distance(straight->position, first + Vec3(3, 0, 0)), 0.01f);
    EXPECT_LT(glm::distance(corner->position, first + Vec3(1.5f, 0, 1.5f)), 0.01f);
    EXPECT_LT(glm::distance(away->position, first + Vec3(0, 0, 5)), 0.05f) << "where the pointer is";
}

TEST_F(OwnPlot, stairsThatBeginAtAWallAreTold) {
    const Id stairs = id("building_cozy_stairs_01");
    build("building_cozy_wall_1_01", 10, 10, 0, 2);
    // Rotation 2 puts the wall on the -z side of its cell, so its z is half a cell below the
    // cell's middle.
    const float wall = over(10, 10, 0).z - PBC::CELL_SIZE / 2;
    for (const float yaw : {0.0f, 180.0f}) {
        // The same flight at the same place, turned round. At 180 its foot is at the wall, where
        // nobody could step onto it; at 0 its upper end is there, which is not what
        // begins_at_wall() asks about.
        const Building placed = Placement::placed_free(Vec3(over(10, 10, 0).x, 0.12f, wall + 2.6f), stairs, yaw);
        EXPECT_EQ(begins_at_wall(placed, plot.buildings), yaw == 180) << yaw;
    }
}

TEST_F(OwnPlot, stairsThatLeadOutOfTheHouseAreTold) {
    for (int y = 10; y <= 12; ++y) build("building_foundation_01", 10, y);
    for (const float off : {0.45f, 2.1f}) {  // the last step, from the house's edge
        // At yaw 0 the flight climbs toward -z and its last step is 2.47 from its middle. Edge +
        // off + 2.47 therefore puts that step off metres inside the house: 0.45 leaves too little
        // floor to walk on to, 2.1 leaves enough.
        const float middle = over(10, 10, 0).z - PBC::CELL_SIZE / 2 + off + 2.47f;
        const Building stairs = Placement::placed_free(Vec3(over(10, 10, 0).x, 1.06f, middle), id("building_cozy_stairs_01"), 0);
        EXPECT_EQ(leads_nowhere(stairs, plot.buildings), off < 1) << off;
    }
}

// One gets up with two cells open above, however the stairs are turned: the lower half needs room for a head, too.
TEST_F(OwnPlot, whatClosesTheStairsIsTold) {
    const Id stairs = id("building_cozy_stairs_01");
    const char *floor = "building_cozy_floor_01", *wall = "building_cozy_wall_1_01", *doorway = "building_cozy_wall_1_03";
    for (int y = 8; y <= 14; ++y)
        for (int x = 8; x <= 14; ++x) build("building_foundation_01", x, y);
    // Each case starts again from these foundations, since it adds its own piece to the plot
    // further down.
    const std::vector<Building> bare = plot.buildings;
    for (int side = 0; side < 4; ++side) {  // to which it leads up
        // Asked from cell (0, 0) the neighbour's cell is the direction itself, counted in cells.
        // It serves as a vector for the flight and as a step for the pieces.
        const Cell up = BuildingCatalog::across(0, 0, side);
        const Vec2 way(static_cast<float>(up.cell_x), static_cast<float>(up.cell_y));
        const float yaw = positive_mod(static_cast<float>(side) * 90 + 180, 360.0f);
        // walk_end belongs to the unturned flight, so it is turned by the same yaw. The check
        // after it guards the sum above: were the yaw wrong, the end would not point more than 2 m
        // toward way, and the cases would test nothing.
        const Vec2 end = BuildingCatalog::rotate_offset_xz_deg(BuildingCatalog::def(stairs).walk_end, yaw);
        ASSERT_GT(glm::dot(end, way), 2) << side;
        // Chosen so that middle + end is the edge of cell (11, 11) on the side to which the flight
        // leads. Its upper half is then in that cell and its lower half in the one behind, which
        // is along = -1.
        const Vec2 middle = Vec2(over(11, 11, 0).x, over(11, 11, 0).z) + way * PBC::CELL_SIZE / 2.0f - end;
        const Building flight = Placement::placed_free({middle.x, 1.06f, middle.y}, stairs, yaw);
        // A floor above closes the flight over either of its two cells, but not one cell further
        // on at either end. A wall closes it across the way off at the top or across the foot, on
        // that story alone; a doorway in the same place, or a wall along the side, leaves it open.
        const struct {
            const char* piece;
            int along, side, story;  // cells from the one below its upper half
            bool closes;
        } cases[] = {
            {floor, 1, 0, 1, false},   {floor, 0, 0, 1, true},        {floor, -1, 0, 1, true},        {floor, -2, 0, 1, false},
            {floor, -1, 0, 0, false},  {wall, 0, side, 1, true},      {doorway, 0, side, 1, false},   {wall, 0, side + 1, 1, false},
            {wall, 0, side, 0, false}, {wall, -1, side + 2, 0, true}, {wall, -1, side + 2, 1, false}, {wall, 1, side, 1, false},
        };
        for (const auto& c : cases) {
            plot.buildings = bare;
            // side + 1 and side + 2 go up to 5, so the rotation is taken & 3: 5 becomes 1.
            const Building piece = Placement::placed_at(plot, 11 + c.along * up.cell_x, 11 + c.along * up.cell_y, Id::of(c.piece),
                                                        c.side & 3, c.story);
            const std::string what = std::string(c.piece) + " " + std::to_string(c.along) + " on " + std::to_string(c.story) + ", " +
                std::to_string(side);
            // The new piece is asked about a flight that is already there, handed over as a list
            // of one.
            EXPECT_EQ(closes_stairs(piece, {&flight, 1}), c.closes) << what;
            plot.buildings.push_back(piece);
            // Now the other way round, with the piece in the plot and the flight asked. The answer
            // is spread over three functions, for the foot, the upper end and the space above, and
            // at least one must speak up exactly where closes_stairs() does.
            const bool told = begins_at_wall(flight, plot.buildings) || leads_nowhere(flight, plot.buildings) ||
                closed_above(flight, plot.buildings);
            EXPECT_EQ(told, c.closes) << what << ", whichever is there first";
        }
    }
}

// As walked in the game: each turns within one cell, though the landing reaches into the next.
TEST_F(OwnPlot, stairsThatTurnNeedTheCellsTheyTurnIn) {
    for (int y = 8; y <= 13; ++y) build("building_foundation_01", 10, y);
    // The +z edge of row 11, against which both flights are set.
    const float edge = over(10, 11, 0).z + PBC::CELL_SIZE / 2;
    // depth is the flight's length along z, and open lists the rows that must have no floor on
    // story 1.
    const struct {
        const char* stairs;
        float depth;
        std::vector<int> open;
    } cases[] = {{"building_cozy_stairs_04", 3, {11}}, {"building_cozy_stairs_03", 2.5f, {11}}};
    for (const auto& c : cases) {
        // Half its depth back from the edge, so that the flight ends there: 1.5 for a depth of 3,
        // 1.25 for 2.5.
        const Building flight = Placement::placed_free({over(10, 11, 0).x, 1.06f, edge - c.depth / 2}, Id::of(c.stairs));
        EXPECT_FALSE(leads_nowhere(flight, plot.buildings)) << c.stairs;
        // Tries a floor over one row after the other without adding it to the plot, so that no
        // row's answer depends on another's. Comparing the whole list catches a row too many as
        // well as one too few.
        std::vector<int> closing;
        for (int y = 8; y <= 13; ++y)
            if (closes_stairs(Placement::placed_at(plot, 10, y, id("building_cozy_floor_01"), 0, 1), {&flight, 1})) closing.push_back(y);
        EXPECT_EQ(closing, c.open) << c.stairs;
    }
}

// From the room below, the upper floor grows where one looks, not where one stands.
TEST_F(OwnPlot, theUpperFloorIsBuiltFromIndoors) {
    for (int y = 9; y <= 12; ++y)
        for (int x = 9; x <= 12; ++x) build("building_foundation_01", x, y);
    // Closes the +z and the +x side; the other two stay open for now.
    for (int i = 9; i <= 12; ++i) {
        build("building_cozy_wall_1_01", i, 12, 0, 0);
        build("building_cozy_wall_1_01", 12, i, 0, 1);
    }
    const Vec3 eye = over(9, 9, 2.6f);
    // Once up to just under the next level, once down at the floor of the room. Both rays pass
    // over or reach cell (11, 11), and the new floor must lie above that cell, not above the eye
    // at (9, 9).
    for (const Vec3& looked_at : {over(11, 11, 4.03f), over(11, 11, 1.06f)}) {
        const auto floor = spot("building_cozy_floor_01", ray(eye, looked_at), 1);
        ASSERT_TRUE(floor);
        EXPECT_EQ(floor->cell, (Cell{11, 11})) << looked_at.y;
    }
    // The view may stand outside, behind a wall that gives way.
    build("building_cozy_wall_1_01", 9, 9, 0, 2);
    // The feet are in the room at (9, 10) while the eye is at (9, 7), on the other side of the
    // wall just built. The feet decide which side the builder is on, so that wall must not catch
    // the ray.
    const BuildPlace in_room{.plot = plot, .player = player, .feet = over(9, 10, 1.1f)};
    const auto from_outside = find_spot({.kind = ThumbKind::building, .item = id("building_cozy_ceiling_01")},
                                        ray(over(9, 7, 3), over(10, 12, 4.06f)), in_room);
    ASSERT_TRUE(from_outside);
    EXPECT_EQ(from_outside->cell, (Cell{10, 12}));
    // Aimed from the room at the height of the lower wall, with story 1 chosen: the new wall goes
    // on top of the one that is seen.
    const auto at_wall = spot("building_cozy_wall_1_01", ray(eye, over(10, 12, 2.6f)), 1);
    ASSERT_TRUE(at_wall);
    EXPECT_EQ(at_wall->cell, (Cell{10, 12}));
    const auto before_wall = spot("building_cozy_wall_1_01", ray(eye, over(10, 12, 2.6f) + Vec3(0, 0, 1.25f)), 0, 3);
    ASSERT_TRUE(before_wall);
    EXPECT_EQ(before_wall->cell, (Cell{10, 12})) << "not in the garden behind it";
    // Cell (12, 11) has a wall on its +x side, (10, 11) has none at any side. Both give a spot in
    // the cell aimed at; the second is neither moved to a better cell nor left out, it just
    // doesn't fit.
    for (const auto& [x, fits] : {std::pair(12, true), std::pair(10, false)}) {
        const auto ceiling = spot("building_cozy_ceiling_01", ray(eye, over(x, 11, 4.06f)));
        ASSERT_TRUE(ceiling);
        EXPECT_EQ(ceiling->cell, (Cell{x, 11}));
        EXPECT_EQ(bool(ceiling->fits), fits) << "only beside a wall, and one sees why";
    }
}

// Just inside an inner doorway, the view beside it, so near the wall that the picture leaves that out. From farther off the
// wall is seen, and what is pointed at lies before it.
TEST_F(OwnPlot, aFloorIsLaidInTheRoomThatOneHasEntered) {
    for (int y = 8; y <= 12; ++y)
        for (int x = 8; x <= 12; ++x) build("building_foundation_01", x, y);
    // A wall across the house along the +z side of row 10, with the doorway in cell 10. Rows 11
    // and 12 are the room that has been entered.
    for (int x = 8; x <= 12; ++x) build(x == 10 ? "building_cozy_wall_1_03" : "building_cozy_wall_1_01", x, 10);
    const float wall = over(10, 10, 0).z + PBC::CELL_SIZE / 2;
    // 0.9 behind the wall, just inside the room. Not const, because the last check moves the feet
    // along the wall.
    Vec3 feet(over(10, 10, 0).x, 1.1f, wall + 0.9f);
    const auto laid = [&](const Vec3& eye, Cell pointed) {
        // Four fifths of the way from the eye to a point 1.5 above the feet. A wall crossed within
        // this stretch is taken as left out of the picture, so the ray may pass through it.
        const Vec3 open_way = (feet + Vec3(0, 1.5f, 0) - eye) * 0.8f;
        const auto spot = find_spot({.kind = ThumbKind::building, .item = id("building_cozy_floor_01")},
                                    ray(eye, over(pointed.cell_x, pointed.cell_y, 1.06f)),
                                    {.plot = plot, .player = player, .feet = feet, .open_way = open_way});
        // No cell of a plot is (-1, -1), so a missing spot shows up as a wrong cell in the
        // comparison instead of needing a check of its own.
        return spot ? spot->cell : Cell{-1, -1};
    };
    // Even from 0.5 before the wall the open way is 0.8 * 1.4 = 1.12 long in z and reaches past
    // it, so cells far to either side in the room can be pointed at.
    for (const float before : {0.05f, 0.5f})
        for (const Cell pointed : {Cell{8, 11}, Cell{10, 12}, Cell{12, 12}})
            EXPECT_EQ(laid({feet.x + 1.6f, 3.3f, wall - before}, pointed), pointed) << before;
    // From 4 m before the wall the open way is 0.8 * 4.9 = 3.92 in z and ends just short of it.
    // The wall is seen, and the floor goes into row 10 on the near side.
    EXPECT_EQ(laid({feet.x, 3.3f, wall - 4}, {12, 11}).cell_y, 10);
    // Each piece is left out as a whole, up to its far end.
    feet.x = over(12, 10, 0).x - PBC::CELL_SIZE / 2;
    // The feet are now at the border of cells 11 and 12, where two wall pieces meet. The open way,
    // 0.8 * 3.1 = 2.48, just gets past the wall at 2.2; the ray to (9, 12) slants off and crosses
    // the wall elsewhere, yet must not be stopped by the piece it began in.
    EXPECT_EQ(laid({feet.x, 4.3f, wall - 2.2f}, {9, 12}), (Cell{9, 12}));
}

// From the upper floor one looks over its open edge at the grass: the wall rises there, not beside the builder.
TEST_F(OwnPlot, anUpperWallStandsWhereOneLooksOut) {
    const char* wall = "building_cozy_wall_1_01";
    for (int x = 9; x <= 11; ++x)
        for (int y = 10; y <= 12; ++y) build("building_foundation_01", x, y);
    for (int x = 9; x <= 11; ++x) build(wall, x, 12);
    // The upper floor covers rows 11 and 12 only, so its open edge on the +z side lies right above
    // the lower walls.
    for (int x = 9; x <= 11; ++x)
        for (int y = 11; y <= 12; ++y) build("building_cozy_floor_01", x, y, 1);
    const Vec3 eye = over(10, 11, 6.5f);
    // How far past that edge the ray reaches the upper floor's level. From 0.1 to 4 m out it must
    // come back to the same cell of the rim, with its outside to +z.
    for (const float beyond : {0.1f, 1.0f, 4.0f}) {
        const Vec3 rim = over(10, 12, 4.06f) + Vec3(0, 0, PBC::CELL_SIZE / 2);
        const auto out = spot(wall, ray(eye, rim + Vec3(0, 0, beyond)), 1);
        ASSERT_TRUE(out && out->fits) << beyond;
        EXPECT_EQ(out->cell, (Cell{10, 12})) << beyond;
        EXPECT_EQ(out->record.rotation, 0) << beyond;
    }
}

// It lies past the house's edge, over the lawn.
TEST_F(OwnPlot, decorStandsOnABalconyWhereOnePoints) {
    for (int y = 10; y <= 11; ++y) build("building_foundation_01", 10, y);
    build("building_cozy_wall_1_01", 10, 11);
    // Row 12 has nothing below it: that cell is the balcony, one cell out from the lower wall.
    for (int y = 10; y <= 12; ++y) build("building_cozy_floor_01", 10, y, 1);
    // Off the cell's middle on purpose, since decor stands where it is pointed at and is not drawn
    // to the grid. The height is that of the floor piece's upper side.
    const Vec3 place = over(10, 12, 4.105f) + Vec3(0.3f, 0, 0.2f);
    for (const float beyond : {4.0f, -4.0f}) {  // the view from outside and from the house
        const auto barrel = spot("building_decor_barrel_01", ray(place + Vec3(0, 3, beyond), place), 1);
        ASSERT_TRUE(barrel && barrel->fits) << beyond;
        EXPECT_LT(glm::distance(barrel->position, place), 0.02f) << beyond;
    }
    // The same cell on the ground, looked at from under the balcony. With story 0 the barrel must
    // stay on the grass rather than be lifted onto the floor above it.
    const Vec3 lawn = over(10, 12, 0.12f);
    const auto below = spot("building_decor_barrel_01", ray(lawn + Vec3(0, 1.5f, 4), lawn), 0);
    ASSERT_TRUE(below && below->fits);
    EXPECT_LT(below->position.y, 0.2f);
}

// Between the room and its balcony, from the lawn below it, from itself and from the room; and along its outer edge.
TEST_F(OwnPlot, aBalconyIsClosedWhereOnePoints) {
    const char* wall = "building_cozy_wall_1_01";
    // The house is rows 11 and 12, and row 13 upstairs is its balcony. The lower wall is complete,
    // but upstairs the wall between room and balcony is missing at x = 10: that is the gap to be
    // closed.
    for (int x = 9; x <= 11; ++x) {
        for (int y = 11; y <= 12; ++y) build("building_foundation_01", x, y);
        build(wall, x, 12);
        if (x != 10) build(wall, x, 12, 1);
        for (int y = 11; y <= 13; ++y) build("building_cozy_floor_01", x, y, 1);
    }
    const float edge = PBC::CELL_SIZE / 2;
    // From the lawn, a look into the gap or at the balcony's floor 0.4 toward the house closes the
    // gap in row 12, while 0.8 toward the outside means the outer edge, row 13. The last two look
    // at the gap from the balcony and from the room, and get the same wall from either side.
    const struct {
        Vec3 feet, eye, at;
        Cell cell;
    } cases[] = {
        {over(10, 13, 0.1f), over(10, 16, 7), over(10, 12, 5.5f) + Vec3(0, 0, edge), {10, 12}},
        {over(10, 13, 0.1f), over(10, 16, 7), over(10, 13, 4.1f) - Vec3(0, 0, 0.4f), {10, 12}},
        {over(10, 13, 0.1f), over(10, 16, 7), over(10, 13, 4.1f) + Vec3(0, 0, 0.8f), {10, 13}},
        {over(10, 13, 4.1f), over(10, 14, 7), over(10, 12, 5.5f) + Vec3(0, 0, edge), {10, 12}},
        {over(10, 11, 4.1f), over(10, 10, 6.5f), over(10, 12, 5.5f) + Vec3(0, 0, edge), {10, 12}},
    };
    for (const auto& c : cases) {
        const auto upper = find_spot({.kind = ThumbKind::building, .item = Id::of(wall)}, ray(c.eye, c.at),
                                     {.plot = plot, .player = player, .feet = c.feet, .story = 1});
        // The distance of c from the start of the array is the number of the case that failed.
        ASSERT_TRUE(upper && upper->fits) << (&c - cases);
        EXPECT_EQ(upper->cell, c.cell) << (&c - cases);
        EXPECT_EQ(upper->record.rotation, 0) << (&c - cases);
        EXPECT_NEAR(upper->position.y, 4.11f, 0.01f) << (&c - cases);
    }
}

TEST_F(OwnPlot, aFoundationAmongOthersShowsNoPaint) {
    for (int x = 9; x <= 11; ++x)
        for (int y = 9; y <= 11; ++y) build("building_foundation_01", x, y);
    // Of the nine only (10, 10) has a neighbour on each of its four sides; the other eight show at
    // least one.
    for (const Building& foundation : plot.buildings)
        EXPECT_EQ(shows_sides(foundation, plot.buildings), foundation.cell_x != 10 || foundation.cell_y != 10);
}

// The upper floor's wall stands on its own side, so that the roof of the lower part stays low and can be aimed at.
TEST_F(OwnPlot, aTallerPartIsClosedTowardTheLowerOne) {
    const char *wall = "building_cozy_wall_1_01", *ceiling = "building_cozy_ceiling_01";
    // Two cells side by side with walls on their long sides. Only cell 10 gets an upper floor
    // below, so cell 11 is the lower part that still needs its roof.
    for (int x = 10; x <= 11; ++x) {
        build("building_foundation_01", x, 10);
        for (const int side : {0, 2}) build(wall, x, 10, 0, side);
    }
    build("building_cozy_floor_01", 10, 10, 1);
    const Vec3 eye = over(14, 16, 6);
    // Aimed at the upper floor 1 m to the +x side of its middle. The wall has to take rotation 1,
    // toward cell 11, though the eye looks from the +z side as well.
    const auto upper = spot(wall, ray(eye, over(10, 10, 4.11f) + Vec3(1, 0, 0)), 1);
    ASSERT_TRUE(upper && upper->fits);
    EXPECT_EQ(upper->cell, (Cell{10, 10}));
    EXPECT_EQ(upper->record.rotation, 1);
    // The roof is asked for with this wall in place. Had it been put into cell 11, it would stand
    // in the way of the ceiling at 4.06.
    plot.buildings.push_back(upper->record);
    const auto roof = spot(ceiling, ray(eye, over(11, 10, 4.06f)));
    ASSERT_TRUE(roof && roof->fits);
    EXPECT_EQ(roof->cell, (Cell{11, 10}));
    EXPECT_NEAR(roof->position.y, 4.06f, 0.01f);
}

// Whoever builds over a floor or a roof above his head looks from there; whoever furnishes the room below stays in it.
TEST_F(OwnPlot, aCeilingDoesNotHideWhatComesOnTop) {
    for (int y = 9; y <= 10; ++y) build("building_foundation_01", 10, y);
    build("building_cozy_wall_1_01", 10, 10);
    // Asks how far the view has to rise above the builder for the piece in hand; 0 leaves it where
    // it is. Unless told otherwise he stands on the foundation in cell (10, 10).
    const auto rises = [&](const char* item, int story, Vec3 feet = over(10, 10, 1.06f)) {
        return height_over_ceiling({.kind = ThumbKind::building, .item = Id::of(item)},
                                   {.plot = plot, .player = player, .feet = feet, .story = story});
    };
    EXPECT_EQ(rises("building_cozy_ceiling_01", 0), 0) << "nothing is above him";
    EXPECT_EQ(rises("building_cozy_wall_1_01", 0, over(10, 11, 0)), 0);
    // The rise is the level to be built on less the height of the feet: from the lawn 4.06 - 0,
    // about 4. From the foundation, as below, it is 4.06 - 1.06 = 3.
    EXPECT_NEAR(rises("building_cozy_wall_1_01", 1, over(10, 11, 0)), 4, 0.2f) << "from the lawn he would not see it";
    // Kept so that the walls added for the next check can be taken away again.
    const std::vector<Building> begun = plot.buildings;
    for (const int side : {1, 3}) build("building_cozy_wall_1_01", 10, 10, 0, side);
    build("building_cozy_wall_1_01", 10, 9, 0, 2);
    EXPECT_NEAR(rises("building_cozy_floor_01", 1), 3, 0.1f) << "from between the walls he would see its edge";
    plot.buildings = begun;
    // Now there is a floor over his head. For work on story 1 the view rises with any of the four
    // pieces; for work in the room, story 0, it stays down.
    build("building_cozy_floor_01", 10, 10, 1);
    for (const char* item : {"building_cozy_floor_01", "building_cozy_wall_1_01", "building_cozy_ceiling_01", "building_decor_chair_01"})
        EXPECT_NEAR(rises(item, 1), 3, 0.1f) << item;
    for (const char* item : {"building_cozy_wall_1_01", "building_decor_chair_01"}) EXPECT_EQ(rises(item, 0), 0) << item;
}

TEST_F(OwnPlot, freeThingsStandOnWhatIsThere) {
    build("building_foundation_01", 10, 10);
    const auto lamp = spot("building_decor_bench_01", ray(over(10, 15, 4), over(10, 10, 1.1f)));
    ASSERT_TRUE(lamp);
    // The foundation's top is at 1.06 and the grass at 0.12, so more than 0.99 means that it
    // stands on the foundation.
    EXPECT_GT(lamp->position.y, 0.99f);
    // Measured in plan only, as the height has been checked already.
    EXPECT_LT(glm::distance(Vec2(lamp->position.x, lamp->position.z), Vec2(over(10, 10, 0).x, over(10, 10, 0).z)), 0.3f);
}

// From below, too, where its top cannot be seen.
TEST_F(OwnPlot, aRoofGoesOnTheHouseThatIsPointedAt) {
    build("building_tropical_floor_01", 9, 9);
    build("building_tropical_house_01", 9, 9);
    // None of these points lies in cell (9, 9), where house and floor are recorded; the roof must
    // take the house's cell, not the one under the pointer.
    for (const Vec3& through : {over(10, 11, 2.5f), over(9, 10, 3), over(11, 11, 0.8f)}) {
        const auto roof = spot("building_tropical_roof_01", ray(over(10, 18, 3), through));
        ASSERT_TRUE(roof && roof->fits);
        EXPECT_EQ(roof->cell, (Cell{9, 9}));
    }
    // Lawn well before the house. Either no spot or one that doesn't fit will do, as long as the
    // roof is not offered there.
    const auto beside = spot("building_tropical_roof_01", ray(over(10, 18, 3), over(10, 14, 0.12f)));
    EXPECT_FALSE(beside && beside->fits);
}

// At its walls, their foot and the stone below them, or through the doorway: not on the lawn behind.
TEST_F(OwnPlot, aCeilingGoesOnTheHouseThatIsPointedAt) {
    build("building_foundation_01", 10, 10);
    for (const int side : {1, 2, 3}) build("building_cozy_wall_1_01", 10, 10, 0, side);
    build("building_cozy_wall_1_03", 10, 10);
    // A hundredth inside the edge, so that the ray is aimed at the wall itself and not at the air
    // before it.
    const Vec3 front = over(10, 10, 0) + Vec3(0, 0, PBC::CELL_SIZE / 2 - 0.01f);
    for (const float eye : {2.5f, 3.5f, 6.0f}) {
        // Goes up in steps of 0.2 from the side of the foundation to the wall's upper end. 0.5
        // aside of the middle, part of these rays go through the opening of the doorway and would
        // land on something behind it.
        for (float height = 0.2f; height < 4; height += 0.2f) {
            const auto roof = spot("building_cozy_ceiling_01", ray(over(10, 13, eye), front + Vec3(0.5f, height, 0)));
            ASSERT_TRUE(roof && roof->fits) << eye << " " << height;
            EXPECT_EQ(roof->cell, (Cell{10, 10})) << eye << " " << height;
        }
    }
    // With its own ceiling the cell is taken, so the same kind of look now means the next cell
    // before the wall.
    build("building_cozy_ceiling_01", 10, 10);
    const auto porch = spot("building_cozy_ceiling_01", ray(over(10, 13, 6), front + Vec3(0, 2, 0)));
    ASSERT_TRUE(porch && porch->fits);
    EXPECT_EQ(porch->cell, (Cell{10, 11})) << "once the house has its own";
}

TEST_F(OwnPlot, stairsLeadUpToThePlatform) {
    build("building_tropical_floor_01", 9, 9);
    // stands is the cell recorded for the stairs. The ray is the same for the four of them, at the
    // middle of the platform, so the rotation alone decides on which side they go: 0 to +z, 1 to
    // +x, 2 to -z, 3 to -x.
    struct {
        int rotation;
        Cell stands;
    } const sides[] = {{0, {10, 12}}, {1, {12, 10}}, {2, {10, 7}}, {3, {7, 10}}};
    for (const auto& [rotation, stands] : sides) {
        const auto stairs = spot("building_tropical_stairs_01", ray(over(10, 18, 3), over(10, 10, 1.57f)), 0, rotation);
        ASSERT_TRUE(stairs && stairs->fits) << rotation;
        EXPECT_EQ(stairs->cell, stands) << rotation;
    }
}

// Both wings meet in the middle, also in the arch over the farm's entrance.
TEST_F(OwnPlot, aGateHangsInItsArch) {
    const Vec3 entrance(0, 0.12f, 37);
    plot.buildings.push_back(Placement::placed_free(entrance, id("building_decor_arch_wide_01")));
    // Looks from inside the farm at a point 0.4 aside of the arch's middle. Both wings are asked
    // for with the same ray, so the piece and not the pointer must decide the side.
    const auto wing = [&](const char* name, bool flipped) {
        return find_spot({.kind = ThumbKind::building, .item = Id::of(name), .flipped = flipped},
                         ray({1, 4, 28}, entrance + Vec3(0.4f, 0, 0)), {.plot = plot, .player = player});
    };
    for (const bool flipped : {false, true}) {
        const auto left = wing("building_decor_arch_wide_03", flipped), right = wing("building_decor_arch_wide_04", flipped);
        ASSERT_TRUE(left && right);
        EXPECT_TRUE(left->fits && right->fits) << left->fits.why_not << right->fits.why_not;
        // The arch stands at x = 0, so the wings' middles lie 2.625 to its left and right.
        // Flipping a wing sends it to the other side, and the two must remain mirror images.
        EXPECT_NEAR(left->position.x, flipped ? 2.625f : -2.625f, 0.001f);
        EXPECT_NEAR(right->position.x, -left->position.x, 0.001f);
    }
}

// What does not fit into a doorway shows there that it doesn't, rather than in the room or the fields behind.
TEST_F(OwnPlot, aDoorwayRefusesWhatDoesNotFit) {
    build("building_house_01", 10, 10);
    // Taken from the ready house as a copy, so the build() calls below can't leave it pointing
    // into a list that has moved.
    const Vec3 bought = BuildingCatalog::house_door_sockets(plot.buildings[0])[0].pos;
    build("building_foundation_01", 20, 5);
    build("building_cozy_wall_1_03", 20, 5);
    // The opening in a single wall piece, without frame or door, at the height of its foundation.
    const Vec3 bare = over(20, 5, 1.06f) + Vec3(0, 0, PBC::CELL_SIZE / 2);
    // The ready house takes its own kind of door and refuses the other door and its frame. The
    // bare opening takes that frame, but not the door without it.
    const struct {
        const char* piece;
        Vec3 doorway;
        bool fits;
    } cases[] = {{"building_cozy_door_05", bought, false},
                 {"building_cozy_door_frame_05", bought, false},
                 {"building_door_01", bought, true},
                 {"building_cozy_door_05", bare, false},
                 {"building_cozy_door_frame_05", bare, true}};
    for (const auto& c : cases)
        for (const float height : {0.3f, 1.2f}) {
            const Vec3 at = c.doorway + Vec3(0, height, 0);
            const auto hung = spot(c.piece, ray(at + Vec3(0.5f, 0.3f, 6), at));
            // A spot must come back even for a refusal, because the piece is shown in the doorway
            // with its reason. Its position is the doorway's foot, whatever height was aimed at.
            ASSERT_TRUE(hung) << c.piece << height;
            EXPECT_EQ(bool(hung->fits), c.fits) << c.piece << height << hung->fits.why_not;
            EXPECT_LT(glm::distance(hung->position, c.doorway), 0.2f) << c.piece << height;
        }
}

// Through an open doorway one sees the room: the frame and its door hang in the doorway all the same, on each story.
TEST_F(OwnPlot, aDoorGoesIntoTheDoorwayThatIsPointedAt) {
    for (int y = 9; y <= 11; ++y)
        for (int x = 9; x <= 11; ++x) build("building_foundation_01", x, y);
    for (const int story : {0, 1}) {
        build("building_cozy_floor_01", 10, 11, story);
        build("building_cozy_wall_1_03", 10, 11, story);
        // The point aimed at is 2.2 up on the ground story and 5.2 on the next, 0.2 aside of the
        // middle, so the ray goes into the opening.
        const Vec3 doorway = over(10, 11, 2.2f + 3 * static_cast<float>(story)) + Vec3(0.2f, 0, PBC::CELL_SIZE / 2);
        // The frame comes first and is added to the plot, as the door hangs in it.
        for (const char* piece : {"building_cozy_door_frame_01", "building_cozy_door_01"}) {
            const auto hung = spot(piece, ray(doorway + Vec3(1, 1.5f, 6), doorway), story);
            ASSERT_TRUE(hung && hung->fits) << piece << story << (hung ? hung->fits.why_not : "");
            EXPECT_LT(glm::distance(hung->position, doorway), 2.5f) << piece << story;
            // pos_z of the record is held against the wall's plane: had the piece gone into the
            // room behind, it would be off by far more than 0.4.
            EXPECT_NEAR(hung->record.pos_z, doorway.z, 0.4f) << piece << story;
            plot.buildings.push_back(hung->record);
        }
    }
}

TEST_F(OwnPlot, whoStandsUpstairsBuildsThere) {
    build("building_foundation_01", 10, 10);
    for (const int story : {0, 1}) build("building_cozy_wall_1_01", 10, 10, story);
    // 0.12 is the grass and 1.1 the foundation, both story 0. 4.1 is the top of the first wall and
    // 7.2 that of the second, where stories 1 and 2 begin.
    for (const auto& [height, story] : {std::pair(0.12f, 0), std::pair(1.1f, 0), std::pair(4.1f, 1), std::pair(7.2f, 2)})
        EXPECT_EQ(story_underfoot(plot, over(10, 10, height)), story) << height;
    // Nothing of the player's is built in that cell, so height alone does not make a story.
    EXPECT_EQ(story_underfoot(plot, over(20, 10, 4)), 0) << "on a barn";
}

// Pointing at a wall means the place before it, on the builder's side: in a room of one's own, before a house, in a ready one.
TEST_F(OwnPlot, furnitureGoesAgainstTheWall) {
    // Unlike spot(), this keeps feet and eye apart: the feet tell on which side of a wall the
    // builder is, the eye may be elsewhere.
    const auto at = [&](const char* item, const Vec3& feet, const Vec3& eye, const Vec3& looked_at) {
        const BuildPlace place{.plot = plot, .player = player, .feet = feet};
        return find_spot({.kind = ThumbKind::building, .item = Id::of(item)}, ray(eye, looked_at), place);
    };
    // A house one cell wide and three long, closed at its two ends only. far_wall and near_wall
    // are the z of those ends.
    for (int y = 10; y <= 12; ++y) build("building_foundation_01", 10, y);
    build("building_cozy_wall_1_01", 10, 12, 0, 0);
    build("building_cozy_wall_1_01", 10, 10, 0, 2);
    const float far_wall = over(10, 12, 0).z + 1.25f, near_wall = over(10, 10, 0).z - 1.25f;
    const char* bench = "building_decor_bench_01";
    // The view may come through the wall at one's back.
    const auto inside = at(bench, over(10, 11, 1), over(10, 9, 3), Vec3(over(10, 12, 2).x, 2.5f, far_wall));
    ASSERT_TRUE(inside && inside->fits);
    EXPECT_LT(inside->position.z, far_wall);
    EXPECT_GT(inside->position.z, far_wall - 1.2f);
    // The near wall again, but with the feet on the lawn: now the bench belongs on the outside, no
    // more than 1.2 from the wall.
    const auto outside = at(bench, over(10, 8, 0), over(10, 7, 3), Vec3(over(10, 10, 2).x, 2.5f, near_wall));
    ASSERT_TRUE(outside && outside->fits);
    EXPECT_LT(outside->position.z, near_wall);
    EXPECT_GT(outside->position.z, near_wall - 1.2f);
    EXPECT_NEAR(outside->record.rot_y, 180, 0.1f) << "its back to the house";
    const auto beside = at(bench, over(10, 11, 1), over(10, 9, 3), Vec3(over(10, 12, 2).x, 1.06f, far_wall - 0.1f));
    ASSERT_TRUE(beside);
    EXPECT_LT(beside->position.z, far_wall - 0.25f) << "pointed at the floor by the wall's foot, not half in it";
    for (const char* wide : {"building_decor_fv_rug_03", "building_decor_table_01"}) {
        const auto close = at(wide, over(10, 11, 1), over(10, 11, 3), Vec3(over(10, 12, 2).x, 1.06f, far_wall - 0.55f));
        ASSERT_TRUE(close && close->fits) << wide;
        // Half the drawn depth is added to the middle, which gives the back edge of the piece as
        // it is seen; that edge must stay on the room's side of the wall.
        EXPECT_LT(close->position.z + drawn_size(BuildingCatalog::def(Id::of(wide))).z / 2, far_wall)
            << wide << " is not seen from outside";
    }
    // Aimed at 0.7, which is the side of the foundation below the wall. The middle 0.8 out is
    // where such steps touch it, as in the test of steps before a house.
    const auto steps = at("building_cozy_stairs_10", over(10, 8, 0), over(10, 7, 3), Vec3(over(10, 10, 2).x, 0.7f, near_wall));
    ASSERT_TRUE(steps && steps->fits);
    EXPECT_NEAR(steps->position.z, near_wall - 0.8f, 0.05f) << "they end at the foundation";
    EXPECT_NEAR(steps->record.rot_y, 180, 0.1f);

    // Indoor stairs end where the upper floor can begin, and fit into a house of three cells.
    for (int x = 11; x <= 12; ++x) {
        // Widens the house to three by three cells, closed on its +z and -z sides, so that a
        // flight has room in the middle column.
        for (int y = 10; y <= 12; ++y) build("building_foundation_01", x, y);
        for (const auto& [y, side] : {std::pair(12, 0), std::pair(10, 2)}) build("building_cozy_wall_1_01", x, y, 0, side);
    }
    // end is where the flight ends, measured along z from its middle.
    for (const auto& [stairs, end] : {std::pair("building_cozy_stairs_01", -2.47f), std::pair("building_cozy_stairs_04", 1.5f)})
        for (const float off : {-3.0f, -0.9f, 0.0f, 0.9f, 3.0f}) {
            const auto up = at(stairs, over(11, 11, 1), over(11, 11, 3), over(11, 11, 1.06f) + Vec3(0.6f, 0, off));
            ASSERT_TRUE(up && up->fits) << stairs << off << up->fits.why_not;
            // The end must lie within 0.5 of a multiple of the cell size, wherever the pointer
            // was. std::remainder gives the distance to the nearest multiple, negative just below
            // it, where fmod would give nearly a whole cell.
            EXPECT_NEAR(std::remainder(up->position.z + end, PBC::CELL_SIZE), 0, 0.5f) << stairs << off;
            EXPECT_NEAR(up->position.x, over(11, 11, 0).x, 0.2f) << stairs << off << ": one cell wide";
        }

    build("building_house_01", 20, 20);
    const Vec2 room = BuildingCatalog::building_local_center_xz(plot.buildings.back());
    // Inside the ready house, a little off the middle of its room; the eye is placed 1.5 above
    // this point for the looks that follow.
    const Vec3 in_it(room.x - 0.8f, 0.4f, room.y - 1);
    for (const Vec3& corner : {Vec3(20, 1, 3), Vec3(-20, 3, 20)})
        EXPECT_TRUE(at("building_decor_md_furn_01", in_it, in_it + Vec3(0, 1.5f, 0), in_it + corner)->fits) << corner.x;
    // Looks straight to -z, level with the eye, so the pointer is on the wall and the bed has to
    // be brought back into the room by its own length.
    const auto bed = at("building_decor_dg_bed_07", in_it, in_it + Vec3(0, 1.5f, 0), in_it + Vec3(0, 0, -8));
    ASSERT_TRUE(bed && bed->fits);
    const float wall = room.y - 1.02f - 2.85f;
    EXPECT_NEAR(bed->position.z, wall + 1.19f, 0.01f) << "its head does not look out of the house";
}

// A stable hides its own ground.
TEST_F(OwnPlot, anAnimalGoesIntoTheStableThatIsPointedAt) {
    build("building_barn_l1", 10, 10);
    // aimed is the building that the view has hit. The ray ends at the height of 3, on the stable
    // and not on its ground.
    const auto into = [&](const char* animal) {
        const BuildPlace place{.plot = plot, .player = player, .aimed = &plot.buildings[0]};
        return find_spot({.kind = ThumbKind::animal, .item = Id::of(animal)}, ray(over(10, 18, 4), over(10, 10, 3)), place);
    };
    const CellRect pen = BuildingCatalog::pen_cells(plot.buildings[0]);
    for (int i = 0; i < 2; ++i) {
        const auto cow = into("animal_cow");
        ASSERT_TRUE(cow && cow->fits) << cow->fits.why_not;
        EXPECT_TRUE(pen.has(cow->cell.cell_x, cow->cell.cell_y));
        // The cow is added so that the next look has to find another cell of the pen.
        plot.animals.push_back({.cell_x = cow->cell.cell_x, .cell_y = cow->cell.cell_y, .animal_id = id("animal_cow")});
    }
    const auto hen = into("animal_hen");
    EXPECT_FALSE(hen && hen->fits) << "no coop";

    // The yards of two meet. What is said, and what glows, is of the one that he sees.
    const CellRect barn = BuildingCatalog::pen_cells(plot.buildings[0]);
    plot.buildings.insert(plot.buildings.begin(), Building{.building_id = id("building_coop_l1"), .cell_x = 10, .cell_y = barn.y - 2});
    const auto seen = [&](const char* animal, int stable) {
        // The pointer is taken anew in each call, from the building's present place in the list.
        const BuildPlace place{.plot = plot, .player = player, .aimed = &plot.buildings[static_cast<size_t>(stable)]};
        return find_spot({.kind = ThumbKind::animal, .item = Id::of(animal)}, ray(over(10, 18, 4), over(10, 10, 3)), place);
    };
    const auto glowing = [&] {
        return living_places({.kind = ThumbKind::animal, .item = id("animal_cow")}, {.plot = plot, .player = player});
    };
    // The ray is the same as for the barn below. Only aimed differs, and the building that is seen
    // decides, even when it means a refusal.
    EXPECT_FALSE(seen("animal_cow", 0)->fits) << "a henhouse, whatever stands behind it";
    // Two cows are in already, so this fills the pen up to eight. Each time the cell offered must
    // be among those that glow, or the player would be shown one place and get another.
    for (size_t cows = 2; cows < 8; ++cows) {
        const auto cow = seen("animal_cow", 1);
        ASSERT_TRUE(cow && cow->fits) << cows << cow->fits.why_not;
        const auto cells = glowing();
        EXPECT_NE(std::find(cells.begin(), cells.end(), cow->cell), cells.end());
        plot.animals.push_back({.cell_x = cow->cell.cell_x, .cell_y = cow->cell.cell_y, .animal_id = id("animal_cow")});
    }
    // The ninth cow is refused with the reason that he reads, and no cell glows any more.
    EXPECT_EQ(seen("animal_cow", 1)->fits.why_not, std::string_view("corral lleno"));
    EXPECT_TRUE(glowing().empty());
}

// Its far edge hides the ground behind it.
TEST_F(OwnPlot, aSeedGoesIntoTheBedThatIsPointedAt) {
    // Two beds, one behind the other as seen from the +z side. Both could take the seed, so a
    // wrong choice would look like a right one but for its row.
    plot.tiles = {{.cell_x = 5, .cell_y = 5, .tile_id = PBC::TILE_SOIL}, {.cell_x = 5, .cell_y = 4, .tile_id = PBC::TILE_SOIL}};
    const BuildPlace place{.plot = plot, .player = player, .feet = over(5, 6, 0)};
    // Near the back of the bed's top, at 0.45 of a cell from its middle. A ray that slants down
    // through this point meets the ground only in row 4, behind the bed.
    const Vec3 far_edge = over(5, 5, 0.36f) - Vec3(0, 0, PBC::CELL_SIZE * 0.45f);
    const auto bed = find_spot({.kind = ThumbKind::seed, .item = id("seed_wheat")}, ray(over(5, 8, 3), far_edge), place);
    ASSERT_TRUE(bed && bed->fits) << bed->fits.why_not;
    EXPECT_EQ(bed->cell.cell_y, 5);
}

// What the server would refuse does not look possible.
TEST_F(OwnPlot, aTreeNeedsACellOfItsOwn) {
    // False both without a spot and with one that doesn't fit, so it tells no more than whether a
    // tree can go there.
    const auto fits = [&](int x, int y) {
        const BuildPlace place{.plot = plot, .player = player, .feet = over(x, y, 0)};
        const auto spot = find_spot({.kind = ThumbKind::seed, .item = id("seed_tree")}, ray(over(x, y + 3, 4), over(x, y, 0.1f)), place);
        return spot && spot->fits;
    };
    plot.tiles = {{.cell_x = 5, .cell_y = 5, .tile_id = PBC::TILE_SOIL}};
    // The silo is recorded at (10, 10), yet (11, 11) must be refused too: its whole ground counts,
    // not the one cell.
    build("building_silo_l1", 10, 10);
    EXPECT_TRUE(fits(7, 7));
    EXPECT_FALSE(fits(5, 5));
    EXPECT_FALSE(fits(11, 11));
    // What glows around him is where a click plants.
    const BuildPlace place{.plot = plot, .player = player, .feet = over(6, 5, 0)};
    const auto glows = living_places({.kind = ThumbKind::seed, .item = id("seed_tree")}, place);
    const auto has = [&](int x, int y) { return std::find(glows.begin(), glows.end(), Cell{x, y}) != glows.end(); };
    EXPECT_TRUE(has(7, 5) && has(6, 6));
    EXPECT_FALSE(has(5, 5)) << "soil";
    EXPECT_FALSE(has(9, 5)) << "out of reach";
}

TEST_F(OwnPlot, aClickTakesWhatIsMeant) {
    const char* wall = "building_cozy_wall_1_01";
    build(wall, 10, 10);
    build(wall, 10, 10, 1);
    plot.tiles = {{.cell_x = 5, .cell_y = 5, .tile_id = PBC::TILE_FLOOR},
                  {.cell_x = 6, .cell_y = 5, .tile_id = PBC::TILE_SOIL, .crop_type = id("seed_wheat")}};
    const Vec3 eye = over(8, 18, 8);
    // The aim is at the grass by the wall, and the building that the view has hit is handed over
    // with it. The lower wall must be taken, not the one on top of it.
    const BuildPick lower = pick_building(ray(eye, over(10, 10, 0.12f)), plot, &plot.buildings[0]);
    ASSERT_TRUE(lower.building());
    EXPECT_LT(lower.building()->pos_y, 3);
    // held_down_by() answers with the reason why a thing can't go; an empty answer means that it
    // can. The upper wall carries nothing, so it may go.
    EXPECT_FALSE(held_down_by(plot, lower).empty()) << "the wall above would be left hanging";
    EXPECT_TRUE(held_down_by(plot, {plot.buildings[1]}).empty());
    // No building and no animal has been hit, which leaves the tiles on the ground.
    const auto tile_at = [&](int x) { return pick_to_delete(ray(eye, over(x, 5, 0.12f)), plot, nullptr, nullptr); };
    ASSERT_TRUE(tile_at(5).tile() && tile_at(6).tile());
    EXPECT_TRUE(held_down_by(plot, tile_at(5)).empty());
    EXPECT_FALSE(held_down_by(plot, tile_at(6)).empty()) << "crops stay";
    const Vec3 far_edge = over(6, 5, 0.44f) - Vec3(0, 0, PBC::CELL_SIZE * 0.45f);
    // The look at the bed's far edge is tried with bare ground behind it and then with another bed
    // there. In both cases the nearer bed, row 5, is meant.
    for (const bool another_behind : {false, true}) {
        if (another_behind) plot.tiles.push_back({.cell_x = 6, .cell_y = 4, .tile_id = PBC::TILE_SOIL});
        const BuildPick bed = pick_to_delete(ray(eye, far_edge), plot, nullptr, nullptr);
        ASSERT_TRUE(bed.tile()) << "the ground behind it is another cell's";
        EXPECT_EQ(bed.tile()->cell_y, 5);
    }
    plot.trees = {{.cell_x = 8, .cell_y = 5}};
    const auto stays_at = [&](int x, float height) { return stays_there(ray(eye, over(x, 5, height)), plot); };
    // The tree is meant both at its height and at its foot, and soil is named as well. A cell with
    // nothing in it, such as (7, 5), gets no message.
    EXPECT_TRUE(stays_at(8, 1) == "ui.build.tree_stays" && stays_at(8, 0.12f) == "ui.build.tree_stays");
    EXPECT_TRUE(stays_at(6, 0.12f) == "ui.build.soil_stays");
    EXPECT_TRUE(stays_at(7, 0.12f).empty());
    plot.animals = {{.cell_x = 5, .cell_y = 5, .animal_id = id("animal_hen")}};
    // The hen stands on the floor tile of cell (5, 5), and the ray goes to that tile. An animal
    // that the view has hit comes before the ground beneath it.
    EXPECT_TRUE(pick_to_delete(ray(eye, over(5, 5, 0.12f)), plot, nullptr, &plot.animals[0]).animal());
}

// One points at its panes, not at its floor.
TEST_F(OwnPlot, aGreenhouseIsTakenByItsPanes) {
    build("building_greenhouse_l1", 10, 10);
    const Vec3 eye = over(10, 18, 3);
    // Three heights on the greenhouse, from just above the ground to near the top of its panes.
    for (const float height : {0.5f, 1.5f, 2.8f}) {
        // The last argument is how far the look is free. With 100 the greenhouse, eight cells
        // away, is found; with 5 something solid comes first and nothing is returned.
        EXPECT_EQ(bodiless_ahead(ray(eye, over(10, 10, height)), plot, 100), &plot.buildings[0]) << height;
        EXPECT_FALSE(bodiless_ahead(ray(eye, over(10, 10, height)), plot, 5)) << "a wall stands before it";
    }
    EXPECT_FALSE(bodiless_ahead(ray(eye, over(15, 10, 1)), plot, 100)) << "beside it";
}

TEST(BuildCatalog, AFewWordsFindAThing) {
    using namespace BuildCatalog;
    // The words of the query may come in any order, in capitals, without accents or cut short:
    // "jar" finds Jardín. Each of them must be found, so "arco" rules out Pared 2, and an empty
    // query lets everything through.
    struct {
        const char *name, *query;
        bool found;
    } const cases[] = {{"Pared 1 con arco", "pared arco", true},
                       {"Pared 1 con arco", "ARCO pared", true},
                       {"Jardín pequeño", "pequeno jar", true},
                       {"Pared 2", "pared arco", false},
                       {"Pared 2", "", true}};
    for (const auto& c : cases) EXPECT_EQ(matches(plain_letters(c.name), plain_letters(c.query)), c.found) << c.name << " / " << c.query;
    // Without the last argument set, pets is the one tab that is empty; the next line shows that
    // it has items when it is set.
    for (const CatalogTab& tab : tabs()) EXPECT_EQ(items(tab.id, "all", false).empty(), tab.id == id("pets")) << tab.label;
    EXPECT_FALSE(items(id("pets"), "all", true).empty());
    EXPECT_EQ(items(id("houses"), "foundation", false).front().kind, ThumbKind::paint);

    const std::vector<CatalogItem> beds = search(id("decor"), "all", false, "cama");
    ASSERT_GT(beds.size(), 1);
    EXPECT_EQ(beds.front().item, id("building_decor_fv_bed_01")) << "not the cold room, which comes before them in the catalog";
    EXPECT_EQ(beds.back().item, id("building_decor_wh_fridge_l"));

    // Searched for where it is not, it is said where it is.
    const auto under = [](Id tab, std::string_view group) {
        for (const BuildingCatalog::Subcat& subcat : subcats(tab))
            if (subcat.id == group) return Text("ui.build.search_group", {subcat.text()});
        return Text();
    };
    // Where the thing is in another tab, that tab is named; where it is in a group of the tab one
    // is in, the group.
    EXPECT_EQ(found_under(id("houses"), "all", false, "escalera tropical"), Text("ui.build.search_tab", {Text("ui.build.tab.stairs")}));
    EXPECT_EQ(found_under(id("houses"), "all", false, "techo tropical"), under(id("houses"), "kit")) << "from another of its groups";
    EXPECT_EQ(found_under(id("houses"), "all", false, "flor"), Text("ui.build.search_tab", {Text("ui.build.tab.decor")}))
        << "one of the ground's paints is called so, too, but most of them are plants";
    EXPECT_EQ(found_under(id("decor"), "all", false, "flor"), under(id("decor"), "garden"));
    for (const auto& [group, query] : {std::pair("kit", "escalera"), std::pair("stairs", "tropical")})
        EXPECT_EQ(found_under(id("houses"), group, false, query), Text("ui.build.search_tab", {Text("ui.build.tab.stairs")}))
            << "not round in a circle: the group of that name has none for the tropical house";
    EXPECT_TRUE(found_under(id("houses"), "all", false, "submarino").empty());
    // Speaks up only for a thing's name in full, and only where the chosen group hides it: within
    // "all" the door is in view already, so nothing is said.
    EXPECT_EQ(named_elsewhere(id("houses"), "walls", false, "puerta cozy 05"), under(id("houses"), "doors"));
    EXPECT_TRUE(named_elsewhere(id("houses"), "all", false, "puerta cozy 05").empty());
    EXPECT_TRUE(named_elsewhere(id("houses"), "walls", false, "libre cozy").empty()) << "nothing is called just so";
    const Text decor("ui.build.tab.decor"), crafting("building.decor_cat.crafting");
    // From another tab the message has to give tab and group, from another group of the same tab
    // the group is enough.
    EXPECT_EQ(more_under(id("kitchen"), "all", false, "nevera"),
              Text("ui.build.search_more_tab", {Text::pattern("%s › %s", {decor, crafting})}));
    EXPECT_EQ(more_under(id("decor"), "kitchen", false, "nevera"), Text("ui.build.search_more", {crafting}));
    EXPECT_TRUE(more_under(id("decor"), "all", false, "nevera").empty()) << "all of them are here";

    // From the bag, too.
    EXPECT_STREQ(tab_with(id("building_generator"))->label, "ui.build.tab.buildings");
    // Whatever is not kept for administrators must be in some tab, or nobody could find it in the
    // catalog.
    for (const Id sold : BuildingCatalog::all_ids())
        if (!BuildingCatalog::def(sold).admin_only) EXPECT_TRUE(tab_with(sold)) << sold.text();
}

// The white and the large wooden house read alike where their last word was cut.
TEST(BuildCatalog, EveryNameFitsOnItsCard) {
    using namespace BuildCatalog;
    const Tables tables;
    // Scale and screen kind hold for the whole program, so they are set back at the end. The
    // checks in between are EXPECTs, which go on after a failure; an ASSERT would leave the test
    // before that.
    const float scale = UIT::ui_scale();
    UIT::set_ui_scale(0.68f);
    for (const UIT::ScreenKind screen : {UIT::ScreenKind::small, UIT::ScreenKind::wide}) {
        UIT::set_screen_kind(screen);
        for (const char* language : {"es", "en", "pt"}) {
            translations().set_language(language);
            for (const CatalogTab& tab : tabs())
                for (const CatalogItem& item : items(tab.id, "all", true)) {
                    BuildCard card(item);
                    const std::string words = name(item).str();
                    // The card's width less what its box takes for its margins is the room that
                    // the name really has.
                    const float room = BuildCard::width() - card.box().inner().x();
                    // Lays the words out as the card's own label would, with its look and breaking
                    // between words. More than three lines is too long for the card.
                    const TextBlock shown = lay_out(words, card.find<Label>("NameLabel")->text_look(),
                                                    {.width = room, .wrap = TextWrap::words});
                    EXPECT_LE(shown.lines.size(), 3) << words;
                }
        }
    }
    UIT::set_screen_kind(UIT::ScreenKind::wide);
    UIT::set_ui_scale(scale);
}

TEST(BuildCatalog, WhatOnePlacesHasAPicture) {
    using namespace BuildCatalog;
    for (const CatalogTab& tab : tabs()) {
        // Goes through "all" and through each group as well, so that a thing listed in a group
        // alone is looked at too. One that is in both is merely checked twice.
        std::vector<CatalogItem> all = items(tab.id, "all", true);
        for (const BuildingCatalog::Subcat& subcat : subcats(tab.id))
            for (const CatalogItem& item : items(tab.id, subcat.id, true)) all.push_back(item);
        // Where there is no picture, letters take its place, and they come as a Label: finding one
        // anywhere in what was made means that the picture is missing.
        for (const CatalogItem& item : all)
            EXPECT_FALSE(Thumbnails::make(item.kind, item.item, {100, 80})->find<Label>()) << "letters for " << item.item.text();
    }
}
