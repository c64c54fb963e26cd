/*
 * Draws places by trial and refusal: a home for each pack first, then its members around it, all
 * from one generator. One draw more or less therefore shifts the places that come after it. The
 * ground's height also decides which tries are refused, so equal herds need equal heights as well
 * as an equal seed. `allowed` puts the same tests to a single place without drawing.
 */
#include "game/animals/wild_places.h"

#include "base/flat.h"
#include "base/random.h"
#include "rules/animals.h"
#include "rules/map.h"
#include "rules/mines.h"

#include <optional>

namespace WildPlaces {
namespace {

constexpr float LOWEST = MC::H_PLAINS - 1.5f, HIGHEST = MC::H_PLAINS + 55;
constexpr float NEAREST = MC::TOWN_RADIUS + 35, FARTHEST = 1850;
constexpr float PACK_MARGIN = 3, MARGIN = 2.5f, SPREAD = 18;

// In water or among the rocks of the mines. The map's distances decide: every client draws the same places, also before the
// water stands.
bool barred(const Vec3& place) {
    const Vec2 flat(place.x, place.z);
    const auto near = [&](Vec2 middle, float distance) {
        const Vec2 away = flat - middle;
        return std::sqrt(away.x * away.x + away.y * away.y) < distance;
    };
    return near(MC::LAKE_CENTER, MC::LAKE_RADIUS + 12) || near(MC::POND_TOWN_CENTER, MC::POND_TOWN_RADIUS + 6) ||
        near({Mines::YARD.x, Mines::YARD.z}, Mines::YARD_RADIUS) || MC::river_distance(flat) < 1.25f * MC::RIVER_WIDTH;
}

bool on_good_ground(Vec3& place, GroundHeight& height) {
    const float ground = height(place.x, place.z);
    // Both comparisons are false for a NaN, so without `finite` a place with no ground would pass.
    if (!finite(ground) || ground < LOWEST || ground > HIGHEST) return false;
    place.y = ground + 0.02f;
    return true;
}

Vec3 around(Vec2 middle, float angle, float far) {
    // The cosine is taken as the sine a quarter turn further on, so that `same_sine` serves for
    // both. The height stays 0 until `on_good_ground` sets it.
    return {middle.x + same_sine(angle + PI / 2) * far, 0, middle.y + same_sine(angle) * far};
}

std::optional<Vec3> pack_home(Random& draws, GroundHeight& height) {
    // `below` is cumulative: a roll of 0.5 passes 0.22 and 0.45 and stops at 0.65, the ring around
    // the lake. The 2 at the end stops the search for whatever is left.
    constexpr struct {
        float below;
        Vec2 around;
        float from, to;
    } ZONES[] = {{0.22f, {0, 0}, MC::TOWN_RADIUS + 40, MC::RING_INNER - 15},
                 {0.45f, {0, 0}, MC::RING_INNER + 20, MC::RING_OUTER - 20},
                 {0.65f, MC::LAKE_CENTER, MC::LAKE_RADIUS + 35, MC::LAKE_RADIUS + 260},
                 {0.85f, {0, 0}, MC::RING_OUTER + 25, MC::RING_OUTER + 380},
                 {2, {0, 0}, MC::RING_OUTER + 380, 1800}};
    for (int i = 0; i < 35; ++i) {
        const float roll = draws.unit(), angle = draws.unit() * TAU;
        const auto* zone = ZONES;
        while (roll >= zone->below) ++zone;
        Vec3 place = around(zone->around, angle, draws.range(zone->from, zone->to));
        // Measured from the world's origin, also for the zone around the lake, which may reach too
        // near the town or too far out.
        const float far = flat_length(place);
        if (MC::slot_at_world(place, PACK_MARGIN) >= 0 || far < NEAREST || far > FARTHEST) continue;
        if (on_good_ground(place, height) && !barred(place)) return place;
    }
    return {};
}

std::optional<Vec3> member_place(Random& draws, const Vec3& home, GroundHeight& height) {
    for (int i = 0; i < 8; ++i) {
        const float angle = draws.unit() * TAU;
        Vec3 place = around({home.x, home.z}, angle, draws.range(2, SPREAD));
        if (on_good_ground(place, height) && !barred(place) && MC::slot_at_world(place, MARGIN) < 0) return place;
    }
    // `pack_home` has already tested the ground and the water here. Several members may end up on
    // this one point.
    if (MC::slot_at_world(home, MARGIN) >= 0) return {};
    return home;
}

}  // namespace

float same_sine(float radians) {
    double x = static_cast<double>(radians) / 6.283185307179586;
    x -= std::floor(x + 0.5);  // turns, -0.5 to 0.5
    // Folds the angle to within a quarter turn of zero, where the short series is exact enough:
    // 0.4 turns becomes 0.1, which has the same sine.
    if (x > 0.25) x = 0.5 - x;
    if (x < -0.25) x = -0.5 - x;
    x *= 6.283185307179586;
    const double q = x * x;
    return static_cast<float>(x * (1 - q / 6 * (1 - q / 20 * (1 - q / 42 * (1 - q / 72 * (1 - q / 110))))));
}

bool allowed(const Vec3& place, GroundHeight& height) {
    const float far = flat_length(place);
    // A copy, because `on_good_ground` writes the height into what it is given.
    Vec3 on_ground = place;
    return MC::slot_at_world(place, MARGIN) < 0 && far >= NEAREST && far <= FARTHEST && !barred(place) && on_good_ground(on_ground, height);
}

std::vector<WildPlace> draw(int64_t seed, GroundHeight& height) {
    Random draws(static_cast<uint64_t>(seed));
    std::vector<WildPlace> all;
    for (const Id species : WildlifeCatalog::all_ids())
        for (int pack = 0; pack < PACKS; ++pack) {
            const auto home = pack_home(draws, height);
            if (!home) continue;
            for (int i = 0; i < PER_PACK; ++i)
                if (const auto place = member_place(draws, *home, height); place && flat_length(*place) >= NEAREST)
                    all.push_back({species, *home, *place});
        }
    return all;
}

}  // namespace WildPlaces
