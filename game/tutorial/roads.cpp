/*
 * Makes a network of roads out of plain lines and finds the point to head for on the way to a
 * goal. The constructor cuts the lines where they meet, giving stretches between shared corners.
 * For a goal, lead_to() works out how far each corner has to go and which corner comes next;
 * best_entry() uses that to choose where to join the roads, and ahead() walks the resulting way.
 * The distances are kept until the goal changes.
 */
#include "game/tutorial/roads.h"

#include "engine/resources/places.h"
#include "rules/map.h"

#include <algorithm>

namespace {

constexpr float JOINT_M = 1;          // what ends so near another road meets it
constexpr float STRAIGHT_M = 20;      // from so near no house stands between
constexpr float BESIDE_THE_ROAD = 5;  // a metre there counts as so many
constexpr float ON_THE_ROAD_M = 5;    // from its middle
constexpr float OTHER_ROAD_M = 45;    // no other road is looked for farther away
constexpr size_t OTHER_ROADS = 6;     // nor more than these

float cross(Vec2 a, Vec2 b) { return a.x * b.y - a.y * b.x; }

// The share of the way from a to b at which it is nearest to the point.
float share_at(Vec2 a, Vec2 b, Vec2 point) {
    // The floor under the divisor keeps a road without length from dividing by zero, and the clamp
    // keeps the answer between the two ends.
    const Vec2 way = b - a;
    return clamp(glm::dot(point - a, way) / std::max(glm::dot(way, way), 1e-6f), 0.0f, 1.0f);
}

struct Straight {
    Vec2 a, b;
    // Both ends are cuts from the start, so a road that meets no other still becomes one stretch.
    std::vector<float> cuts{0, 1};  // where other roads meet it
};

// Records a meeting on both roads, as a share of each. With one road from (0, 0) to (10, 0) and
// the other from (5, -5) to (5, 5), `turn` is 100 and both shares are 50 / 100 = 0.5. Nearly
// parallel roads have a `turn` close to 0 and skip the division.
void meet(Straight& one, Straight& other) {
    const Vec2 way = one.b - one.a, across = other.b - other.a;
    const float turn = cross(way, across);
    if (std::fabs(turn) > 1e-3f) {
        const float here = cross(other.a - one.a, across) / turn, there = cross(other.a - one.a, way) / turn;
        if (here > 0 && here < 1 && there > 0 && there < 1) {
            one.cuts.push_back(here);
            other.cuts.push_back(there);
        }
    }
    // Catches what the crossing test leaves out: an end that lies on the other road or stops just
    // short of it, and parallel roads that join end to end. The same spot may be cut twice; the
    // constructor drops the repeat.
    const auto touch = [](Straight& road, Vec2 end) {
        const float share = share_at(road.a, road.b, end);
        if (glm::distance(glm::mix(road.a, road.b, share), end) < JOINT_M) road.cuts.push_back(share);
    };
    for (const Vec2 end : {other.a, other.b}) touch(one, end);
    for (const Vec2 end : {one.a, one.b}) touch(other, end);
}

}  // namespace

// Between two rows of farms, and around each quarter of the valley.
std::vector<Roads::Line> farm_streets() {
    // The outermost street, at i = QUADRANT_SIZE, lies exactly here, so the streets of a quarter
    // close into a full grid. `side` mirrors that grid into the four quarters.
    constexpr float FAR = MC::RING_INNER + MC::QUADRANT_SIZE * MC::CELL_PITCH;
    std::vector<Roads::Line> lines;
    for (const Vec2 side : {Vec2(1, 1), Vec2(-1, 1), Vec2(1, -1), Vec2(-1, -1)})
        for (int i = 0; i <= MC::QUADRANT_SIZE; ++i) {
            const float at = MC::RING_INNER + static_cast<float>(i) * MC::CELL_PITCH;
            lines.push_back({side * Vec2(at, MC::RING_INNER), side * Vec2(at, FAR)});
            lines.push_back({side * Vec2(MC::RING_INNER, at), side * Vec2(FAR, at)});
        }
    return lines;
}

void add_roads(PlaceMakers& makers) {
    makers.attach("service", "roads", [](const PlaceRow& row, Node3D& place) {
        std::vector<Roads::Line> lines = farm_streets();
        // The lines from the place's settings are added to the farm streets, each as a list of
        // points whose first two numbers are the coordinates.
        for (const Json& line : row.settings["lines"].items()) {
            Roads::Line& points = lines.emplace_back();
            for (const Json& at : line.items())
                points.emplace_back(static_cast<float>(at[size_t(0)].number()), static_cast<float>(at[size_t(1)].number()));
        }
        place.add<Roads>(lines);
    });
}

Roads::Roads(const std::vector<Line>& lines) : Node3D("Roads") {
    join(id("roads"));
    std::vector<Straight> straights;
    // A line of n points gives n - 1 straights; one with fewer than two points gives none.
    for (const Line& line : lines)
        for (size_t i = 0; i + 1 < line.size(); ++i) straights.push_back({line[i], line[i + 1]});
    // Each pair is met once, as meet() cuts both roads. All cuts must be there before the
    // stretches are made below.
    for (size_t i = 0; i < straights.size(); ++i)
        for (size_t j = i + 1; j < straights.size(); ++j) meet(straights[i], straights[j]);
    for (Straight& road : straights) {
        // Sorted cuts make each stretch run between neighbours: {0, 1, 0.5} becomes 0, 0.5, 1 and
        // so two stretches.
        std::sort(road.cuts.begin(), road.cuts.end());
        size_t before = corner_at(road.a);
        for (const float cut : road.cuts) {
            const size_t corner = corner_at(glm::mix(road.a, road.b, cut));
            // Cuts that fall on the same corner would make a stretch from a corner to itself.
            if (corner != before) _stretches.push_back({before, corner});
            before = corner;
        }
    }
}

// Points less than JOINT_M apart share a corner, which is what connects the roads. Corners are
// named by index because the vector grows while stretches are being made.
size_t Roads::corner_at(Vec2 at) {
    for (size_t i = 0; i < _corners.size(); ++i)
        if (glm::distance(_corners[i].at, at) < JOINT_M) return i;
    _corners.push_back({at});
    return _corners.size() - 1;
}

Vec2 Roads::nearest_on(const Stretch& stretch, Vec2 to) const {
    const Vec2 a = _corners[stretch.from].at, b = _corners[stretch.to].at;
    return glm::mix(a, b, share_at(a, b, to));
}

// Needs at least one stretch, which ahead() checks before calling. The way leaves the roads at the
// point nearest to the goal.
void Roads::lead_to(Vec2 goal) {
    if (_goal == goal) return;
    _goal = goal;
    float nearest = INFINITY;
    for (size_t i = 0; i < _stretches.size(); ++i) {
        const Vec2 at = nearest_on(_stretches[i], goal);
        if (glm::distance(at, goal) >= nearest) continue;
        nearest = glm::distance(at, goal);
        _leaves = {i, at};
    }
    for (Corner& corner : _corners) corner.left = INFINITY;
    // The two ends of that last stretch are where the measuring starts. A corner whose next is
    // itself marks the end of the chain that ahead() follows.
    for (const size_t end : {_stretches[_leaves.stretch].from, _stretches[_leaves.stretch].to}) {
        _corners[end].left = glm::distance(_corners[end].at, _leaves.at);
        _corners[end].next = end;
    }
    // Goes over all stretches in both directions until no corner gets a shorter way. The 0.01
    // margin stops rounding from keeping the loop alive, and corners with no connection to the
    // goal stay at infinity.
    for (bool shorter = true; shorter;) {
        shorter = false;
        for (const Stretch& stretch : _stretches)
            for (const auto& [here, there] : {std::pair(stretch.from, stretch.to), std::pair(stretch.to, stretch.from)}) {
                const float left = _corners[there].left + glm::distance(_corners[here].at, _corners[there].at);
                if (left >= _corners[here].left - 0.01f) continue;
                _corners[here].left = left;
                _corners[here].next = there;
                shorter = true;
            }
    }
}

// Weighs the way to the road against the way along it: a road 10 m off with 100 m to go costs 10 *
// 5 + 100 = 150 and beats one 30 m off with 20 m to go, at 170. Entries close to a point in `but`
// are passed over.
Roads::Entry Roads::best_entry(Vec2 from, const std::vector<Vec2>& but) const {
    Entry best;
    for (size_t i = 0; i < _stretches.size(); ++i) {
        const Vec2 at = nearest_on(_stretches[i], from);
        if (std::any_of(but.begin(), but.end(), [&](Vec2 other) { return glm::distance(at, other) < JOINT_M; })) continue;
        const float beside = glm::distance(from, at) * BESIDE_THE_ROAD;
        const auto take = [&](float way, std::optional<size_t> by) {
            if (beside + way < best.way) best = {at, by, beside + way};
        };
        // On the stretch where the way leaves the roads one can go straight there, without passing
        // a corner.
        if (i == _leaves.stretch) take(glm::distance(at, _leaves.at), {});
        for (const size_t end : {_stretches[i].from, _stretches[i].to}) take(glm::distance(at, _corners[end].at) + _corners[end].left, end);
    }
    return best;
}

// Gives the point `metres` along the way, or nothing when there are no roads, the goal is closer
// than STRAIGHT_M, or the way ends sooner. lead_to() must come before best_entry(), which reads
// the distances it leaves in the corners.
std::optional<Vec2> Roads::ahead(Vec2 from, Vec2 to, float metres, const Barred& barred) {
    if (_stretches.empty() || glm::distance(from, to) < STRAIGHT_M) return {};
    lead_to(to);
    // Behind a house another road is reached sooner.
    Entry entry = best_entry(from, {});
    if (barred && glm::distance(from, entry.at) > ON_THE_ROAD_M && barred(from, entry.at)) {
        std::vector<Vec2> behind{entry.at};
        // Tries the next best entries, up to five besides the first. If none is open, or the next
        // lies beyond OTHER_ROAD_M, the first entry stays.
        while (behind.size() < OTHER_ROADS) {
            const Entry other = best_entry(from, behind);
            if (glm::distance(from, other.at) > OTHER_ROAD_M) break;
            if (!barred(from, other.at)) {
                entry = other;
                break;
            }
            behind.push_back(other.at);
        }
    }
    const Vec2 enters = entry.at;
    std::optional<size_t> corner = entry.corner;
    // Whoever leaves a yard comes out to the road before he turns: the short cut lies over the corner of a house.
    if (const float off = glm::distance(from, enters); off > ON_THE_ROAD_M) metres = std::min(metres, off);
    std::vector<Vec2> way{enters};
    while (corner) {
        way.push_back(_corners[*corner].at);
        corner = _corners[*corner].next == *corner ? std::nullopt : std::optional(_corners[*corner].next);
    }
    way.push_back(_leaves.at);
    way.push_back(to);
    Vec2 here = from;
    // Uses up `metres` leg by leg: with 30 to go, a first leg of 12 leaves 18, and on a next leg
    // of 40 the answer lies 18 / 40 = 0.45 of the way along.
    for (const Vec2 next : way) {
        const float length = glm::distance(here, next);
        if (length >= metres) return here + (next - here) * (metres / length);
        metres -= length;
        here = next;
    }
    return {};
}
