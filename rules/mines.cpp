/*
 * Builds the hills and boulders of the yard from a fixed table and fixed seeds, then answers
 * questions about their shape. A hill is several faceted domes joined together, with halls and
 * tunnels cut out; no cell is stored, since rock follows from signed distances that are negative
 * inside a shape. Hills and boulders are built on first use, the boulders from the finished hills.
 * A dig runs from a place in the world through contains() and diggable() to cell numbers. A random
 * draw added, dropped or moved changes whatever the same generator makes after it.
 */
#include "rules/mines.h"

#include "base/random.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace Mines {
namespace {

// How a hill is made. Places are metres from its middle.
struct HallPlan {
    Vec2 at;
    float radius, high;
};
struct TunnelPlan {
    int from;  // a hall
    Vec2 to;
    float half_width, high;
};
struct HillPlan {
    std::string_view cave_id;
    Vec2 from_yard;
    uint64_t seed;
    bool bare;  // no boulders: a truck drives up
    std::array<HallPlan, 2> halls;
    std::array<TunnelPlan, 2> tunnels;
};
// make_boulders() looks up `bare` here by a hill's index, so make_hills() has to keep the order of
// this table.
constexpr HillPlan PLANS[] = {
    {"Cave_04",
     {16, 50},
     404,
     false,
     {{{{-7.5f, 0}, 6, 5}, {{8, 1}, 5.5f, 4.5f}}},
     {{{0, {-11, -24}, 1.7f, 3}, {1, {25, -5}, 1.5f, 2.8f}}}},
    {"Cave_05",
     {-42, 31},
     505,
     false,
     {{{{0.5f, -7.5f}, 5.8f, 5}, {{0, 8}, 5.6f, 4.6f}}},
     {{{0, {24, -13}, 1.7f, 3}, {1, {25, 11}, 1.5f, 2.8f}}}},
    {"Cave_07",
     {-42, -31},
     707,
     true,
     {{{{3.5f, 3}, 7.6f, 7}, {{-8, -8.5f}, 4.6f, 4.2f}}},
     {{{0, {23, 16}, 4, 5.4f}, {1, {7, -25}, 1.6f, 2.8f}}}},
    {"Cave_08",
     {16, -50},
     808,
     false,
     {{{{-7.5f, 1}, 6, 5}, {{8, -1}, 5.5f, 4.5f}}},
     {{{0, {-12, 24}, 1.7f, 3}, {1, {25, 6}, 1.5f, 2.8f}}}},
};
// The highest rock stands in the middle, a lower one over each hall.
constexpr float HIGHEST_M = 13.2f, HIGHEST_RADIUS = 13.5f, OVER_HALL_M = 7.2f, OVER_HALL_HIGH_M = 4.6f;
// Each plane uses up random draws, and face_at() counts faces in steps of ROCK_PLANES. Another
// number here therefore changes the shapes and the meaning of face numbers.
constexpr int ROCK_PLANES = 17, HALL_PLANES = 18;

// Directions spread over the upper half of a ball: of some by chance the one farthest from those taken.
// Nothing but sums, products and roots, which every machine rounds alike.
Vec3 next_direction(Random& chance, const Dome& taken) {
    // While no plane is taken, each candidate scores 2, so the first one wins; the other eleven
    // are still drawn.
    Vec3 best{0, 1, 0};
    float widest = -2;
    for (int found = 0; found < 12;) {
        // One after the other: within a call compilers draw in orders of their own.
        const float z = chance.range(-1, 1), y = chance.range(0, 1), x = chance.range(-1, 1);
        const Vec3 point(x, y, z);
        const float length = std::sqrt(point.x * point.x + point.y * point.y + point.z * point.z);
        // Points outside the ball are dropped, otherwise directions toward the corners of the box
        // would come up more often. Points near the middle would make the division inexact.
        if (length > 1 || length < 0.2f) continue;
        ++found;
        const Vec3 way = point / length;
        float nearest = 2;
        // One minus the cosine: 0 for the same direction, 1 at a right angle, 2 for the opposite
        // one.
        for (const Plane& plane : taken) nearest = std::min(nearest, 1 - glm::dot(plane.out, way));
        if (nearest <= widest) continue;
        widest = nearest;
        best = way;
    }
    return best;
}

// Planes that touch half an egg, some a little nearer than others.
Dome dome(Random& chance, int count, const Vec3& middle, float radius, float high, float rough) {
    Dome planes;
    for (int i = 0; i < count; ++i) {
        const Vec3 way = next_direction(chance, planes), egg = way * Vec3(radius, high, radius);
        // The distance from the egg's middle at which a plane facing `way` just touches it: `high`
        // straight up, `radius` level, something between on a slant. The dot product below then
        // shifts the plane from the egg's middle to the hill's own origin.
        const float touch = std::sqrt(egg.x * egg.x + egg.y * egg.y + egg.z * egg.z) * (1 + chance.range(-rough, rough));
        planes.push_back({way, touch + glm::dot(way, middle)});
    }
    return planes;
}

// The largest distance to a plane decides: one plane with the point in front of it is enough to
// put the point outside. Beside an edge or corner the result is less than the true distance.
float beyond(const Dome& dome, const Vec3& point) {
    float most = -1000;
    for (const Plane& plane : dome)
        most = std::max(most, plane.out.x * point.x + plane.out.y * point.y + plane.out.z * point.z - plane.away);
    return most;
}

// An arch with cut corners.
float beyond(const Tunnel& tunnel, const Vec3& point) {
    const Vec2 on = Vec2(point.x, point.z) - tunnel.from;
    const float along = on.x * tunnel.way.x + on.y * tunnel.way.y;
    const float aside = std::fabs(on.x * tunnel.way.y - on.y * tunnel.way.x);
    // A 45 degree cut between wall and roof; the factor turns the sum into metres. With a half
    // width of 1.7 and a height of 3, the roof is flat up to 0.94 m aside and the wall ends at
    // 2.24 m. Nothing bounds the tunnel from below.
    const float corner = (aside + point.y - tunnel.half_width * 0.55f - tunnel.high) * 0.70710678f;
    return std::max({aside - tunnel.half_width, point.y - tunnel.high, corner, -along, along - tunnel.length});
}

std::vector<Hill> make_hills() {
    std::vector<Hill> hills;
    const Vec3 middle(SIDE / 2, 0, SIDE / 2);
    for (const HillPlan& plan : PLANS) {
        Random chance(plan.seed);
        Hill& hill = hills.emplace_back();
        hill.cave_id = plan.cave_id;
        // The plan gives the hill's middle, the grid starts at its corner: {16, 50} less 24 each
        // way puts the corner 8 m below the yard's x and 26 m above its z.
        hill.corner = YARD + Vec3(plan.from_yard.x, 0, plan.from_yard.y) - middle;
        hill.rocks.push_back(dome(chance, ROCK_PLANES, middle, HIGHEST_RADIUS, HIGHEST_M, 0.1f));
        for (const HallPlan& hall : plan.halls) {
            const Vec3 at = middle + Vec3(hall.at.x, 0, hall.at.y);
            // The rock is made larger than its hall so that a cover remains. A hall of radius 6
            // and height 5 gets rock of 13.2 and 9.6, and is itself cut with 5.58 and 4.5, each
            // before roughness.
            hill.rocks.push_back(dome(chance, ROCK_PLANES, at, hall.radius + OVER_HALL_M, hall.high + OVER_HALL_HIGH_M, 0.1f));
            hill.halls.push_back(dome(chance, HALL_PLANES, at, hall.radius * 0.93f, hall.high * 0.9f, 0.08f));
        }
        for (const TunnelPlan& tunnel : plan.tunnels) {
            const Vec2 from = plan.halls[static_cast<size_t>(tunnel.from)].at, way = tunnel.to - from;
            const float length = std::sqrt(way.x * way.x + way.y * way.y);
            hill.tunnels.push_back({from + Vec2(middle.x, middle.z), way / length, length, tunnel.half_width, tunnel.high});
        }
    }
    return hills;
}

// The same models in the same order for everybody; big ones are drawn smaller.
struct BoulderModel {
    std::string_view path;
    float smallest, largest;
};
constexpr BoulderModel MODELS[] = {
    {"assets/models/nature/Rock_02.glb", 0.55f, 1},
    {"assets/models/nature/Rock_03.glb", 0.55f, 1},
    {"assets/models/nature/Rock_04.glb", 0.55f, 1},
    {"assets/On_build/decoration/vegetation/BigRock_01.glb", 0.35f, 0.55f},
    {"assets/On_build/decoration/vegetation/BigRock_03.glb", 0.35f, 0.55f},
};
constexpr int PER_HILL = 8;
constexpr float RING_M = 27, FROM_ROCK_M = 0.8f, TO_ROCK_M = 5, MOUTH_FREE_M = 2.2f, APART_M = 3;

// A boulder stands before the rock, not in it, not in a way into the hill and not in another boulder.
bool free_for_boulder(const Hill& hill, const Vec3& place, const std::vector<Boulder>& others) {
    const Vec3 own = place - hill.corner;
    // Measured half a metre above the foot, because the faces lean and the rock's edge differs
    // with height.
    const float from_rock = outside_by(hill, own + Vec3(0, 0.5f, 0));
    if (from_rock < FROM_ROCK_M || from_rock > TO_ROCK_M) return false;
    for (const Tunnel& tunnel : hill.tunnels) {
        // A copy with 2.2 m more on either side and 8 m more beyond the mouth, so that the way up
        // to it stays open as well.
        Tunnel wider = tunnel;
        wider.half_width += MOUTH_FREE_M;
        wider.length += 8;
        if (beyond(wider, own) < 0) return false;
    }
    return std::none_of(others.begin(), others.end(), [&](const Boulder& other) { return glm::distance(other.place, place) < APART_M; });
}

// One generator serves all the hills, and anchors count on across them. A change to one hill's
// shape can therefore move and renumber the boulders of those after it. A hill whose tries run out
// simply gets fewer than PER_HILL.
std::vector<Boulder> make_boulders() {
    std::vector<Boulder> boulders;
    Random chance(42);
    for (size_t h = 0; h < hills().size(); ++h) {
        if (PLANS[h].bare) continue;
        const Hill& hill = hills()[h];
        const Vec3 middle = hill.corner + Vec3(SIDE / 2, 0, SIDE / 2);
        for (int placed = 0, tries = 0; placed < PER_HILL && tries < 400 * PER_HILL; ++tries) {
            const float z = chance.range(-RING_M, RING_M), x = chance.range(-RING_M, RING_M);
            const Vec3 place = middle + Vec3(x, 0, z);
            if (!free_for_boulder(hill, place, boulders)) continue;
            const BoulderModel& model = MODELS[chance.between(0, 4)];
            const float scale = chance.range(model.smallest, model.largest);
            boulders.push_back({static_cast<int>(boulders.size()) + 1, model.path, scale, chance.range(0, 2 * PI), place});
            ++placed;
        }
    }
    return boulders;
}

}  // namespace

// Built once and never changed, so spans and pointers into it stay valid while the program runs.
std::span<const Hill> hills() {
    static const std::vector<Hill> HILLS = make_hills();
    return HILLS;
}

const Hill* hill(std::string_view cave_id) {
    for (const Hill& hill : hills())
        if (hill.cave_id == cave_id) return &hill;
    return nullptr;
}

// The hill is the union of its rocks, so the smallest distance counts. Halls and tunnels are
// ignored: a point in a hall is still inside.
float outside_by(const Hill& hill, const Vec3& point) {
    float least = 1000;
    for (const Dome& rock : hill.rocks) least = std::min(least, beyond(rock, point));
    return least;
}

// Faces are numbered through all rocks in order: 0 to 16 for the first, 17 to 33 for the second,
// 34 to 50 for the third. In each rock the plane farthest out is picked, then the rock that
// outside_by() would choose; on a tie the earlier one stays.
int face_at(const Hill& hill, const Vec3& point) {
    int face = 0, count = 0;
    float least = 1000;
    for (const Dome& rock : hill.rocks) {
        float most = -1000;
        int there = 0;
        for (const Plane& plane : rock) {
            const float away = glm::dot(plane.out, point) - plane.away;
            if (away > most) most = away, there = count;
            ++count;
        }
        if (most < least) least = most, face = there;
    }
    return face;
}

// Cutting a hole out of rock is taking the smaller of the two distances, which is why beyond() can
// be used here without a change of sign.
float rock_around(const Hill& hill, const Vec3& point) {
    float rock = -outside_by(hill, point);
    for (const Dome& hall : hill.halls) rock = std::min(rock, beyond(hall, point));
    for (const Tunnel& tunnel : hill.tunnels) rock = std::min(rock, beyond(tunnel, point));
    return rock;
}

// The metre of slack below the ground still accepts hits on the floor that come out slightly under
// zero.
bool contains(const Hill& hill, const Vec3& world_point) {
    const Vec3 own = world_point - hill.corner;
    return own.y > -1 && outside_by(hill, own) < 0;
}

// Judged by the cell's middle and by the hill's first shape alone, so a cell that was already dug
// still passes. The range check comes first because cell_middle() would turn a bad number into
// some place.
bool diggable(const Hill& hill, int cell) {
    if (cell < 0 || cell >= CELLS) return false;
    const Vec3 middle = cell_middle(cell);
    return rock_around(hill, middle) > 0 && outside_by(hill, middle) < -SHELL_M;
}

// The box around the hit is clipped to the grid, then narrowed to an upright cylinder. A hit at x
// and z 10.5 tries 9 to 12 each way; 12 fails, as its middle is 2 m off, which leaves 3 by 3
// columns. Numbers come out ascending, and the list is empty for a hit outside the hill.
std::vector<int32_t> cells_of_blow(const Hill& hill, const Vec3& world_point) {
    constexpr float WIDE = 1.5f, UP = 1.5f;
    std::vector<int32_t> cells;
    if (!contains(hill, world_point)) return cells;
    const Vec3 hit = world_point - hill.corner;
    const auto low = [](float at, float reach) { return std::max(0, static_cast<int>(std::floor(at - reach))); };
    const auto high = [](float at, float reach, int end) { return std::min(end - 1, static_cast<int>(std::floor(at + reach))); };
    for (int y = low(hit.y, UP); y <= high(hit.y, UP, HIGH); ++y)
        for (int z = low(hit.z, WIDE); z <= high(hit.z, WIDE, SIDE); ++z)
            for (int x = low(hit.x, WIDE); x <= high(hit.x, WIDE, SIDE); ++x) {
                const int cell = cell_number(x, y, z);
                const Vec3 from = cell_middle(cell) - hit;
                if (from.x * from.x + from.z * from.z <= WIDE * WIDE && std::fabs(from.y) <= UP && diggable(hill, cell))
                    cells.push_back(cell);
            }
    return cells;
}

std::span<const Boulder> boulders() {
    static const std::vector<Boulder> BOULDERS = make_boulders();
    return BOULDERS;
}

const Boulder* boulder(int anchor) {
    for (const Boulder& boulder : boulders())
        if (boulder.anchor == anchor) return &boulder;
    return nullptr;
}

}  // namespace Mines
