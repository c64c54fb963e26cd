#include "engine/render/plan.h"

#include "engine/render/camera3d.h"

#include <glm/gtc/packing.hpp>

#include <algorithm>
#include <cstring>
#include <utility>

namespace {

struct Frustum {
    Vec4 planes[6];
    explicit Frustum(const Mat4& m) {
        auto row = [&](int i) { return Vec4(m[0][i], m[1][i], m[2][i], m[3][i]); };
        const Vec4 w = row(3);
        for (int i = 0; i < 3; ++i) {
            planes[i * 2] = w + row(i);
            planes[i * 2 + 1] = w - row(i);
        }
        for (Vec4& p : planes) p /= glm::length(Vec3(p));
    }
};

// Density thresholds fall into quarter octaves, found by the bits of the float.
constexpr int BUCKETS = 256;
int bucket_of(float v) {
    uint32_t bits;
    std::memcpy(&bits, &v, 4);
    const int b = static_cast<int>(bits >> 21) - ((127 - 32) << 2);  // 2^-32 and up
    return clamp(b, 0, BUCKETS - 1);
}
float bucket_start(int b) {
    const uint32_t bits = static_cast<uint32_t>(b + ((127 - 32) << 2)) << 21;
    float v;
    std::memcpy(&v, &bits, 4);
    return v;
}

// Even at full density a thing is not worth drawing below this many pixels of area.
constexpr float LEAST_PIXELS = 5, USUAL_DENSITY = 0.05f;
constexpr float POSE_REACH = 1.5f;  // metres

// What stands nearer to the eye than the first, in metres, keeps its detail until others have a twelfth of theirs;
// from the second on it is one of them.
constexpr float NEAR_M = 9, NOT_NEAR_M = 18, NEAR_KEPT = 12;
float kept_at(float metres) { return metres >= NOT_NEAR_M ? 1 : lerp(NEAR_KEPT, 1.0f, smoothstep(NEAR_M, NOT_NEAR_M, metres)); }

// Detail that has given way comes back only when there is clearly room, or it would flicker at the border. Whoever stands
// still sees every stone that appears: there it takes more. A picture that draws a shadow anew has less left for all else
// than the next: what comes back must have had room in several.
constexpr float CLEARLY = 1.4f, CLEARLY_STILL = 2.5f, ELSEWHERE_M = 3;
constexpr int ROOMY_PICTURES = 12;

// 0..63, the finer the nearer.
uint8_t step_away(float metres) { return static_cast<uint8_t>(std::min(std::sqrt(std::max(metres, 0.0f)) * 3, 63.0f)); }

float vanishing(float share) { return LEAST_PIXELS * USUAL_DENSITY / share; }

constexpr float LEAST_SHOWN = 0.32f;  // of what stands before what is looked at
constexpr float UNSEEN = 0.02f;

// How much room what gives way leaves around the ball in its box: to the eye, and to the line of sight. In radii of both, it
// hides what is looked at up to `hides`, and nothing of it from `free` on.
struct Around {
    float at_eye_m, beside_m, hides, free;
};
constexpr Around AROUND_CORNERS{AT_EYE_M, OPEN_ROOM_M, 0.85f, 1.2f};  // these hide something beyond the ball, too
constexpr Around AROUND_CROWN{AT_EYE_M, 0.2f, 0.75f, 1};
constexpr Around AROUND_PERSON{1.1f, 0.05f, 0.75f, 1};  // who sits or stands beside somebody hides little of him

// From where the box is seen that gives way.
Mat4 place_of_box(const DrawWorld::Shape& shape, const InstanceData& place) {
    return shape.before_from ? shape.before_from->world_matrix()
                             : glm::transpose(Mat4(place.rows[0], place.rows[1], place.rows[2], Vec4(0, 0, 0, 1)));
}

float shown_before(const PlanView& view, const DrawWorld::Shape& shape, const InstanceData& place) {
    const Mat4 there = place_of_box(shape, place);
    const Vec3 center = shape.before.center(), half = shape.before.size() * 0.5f;
    const Around& around = shape.slender ? AROUND_PERSON : shape.round ? AROUND_CROWN : AROUND_CORNERS;
    // Before a wall the view comes close to whom it follows: what stands wholly beyond him still hides nothing.
    const float nearest = glm::dot(transform_point(there, center) - view.eye, view.forward) -
        glm::length(glm::transpose(Mat3(there)) * view.forward * half);
    const float by_eye = view.open_m > 0 && nearest > view.open_m
        ? 1
        : smoothstep(0.75f, 1.15f, radii_off_sight(view.eye, Vec3(0), there, center, half, around.at_eye_m));
    if (view.aims_at && shape.before.contains(transform_point(glm::inverse(there), *view.aims_at))) return by_eye;
    const float off = radii_off_sight(view.eye, view.open_way, there, center, half, around.beside_m);
    float beside = smoothstep(around.hides, around.free, off);
    if (beside < 1) beside = std::max(beside, rim_before(view.eye, view.open_way, there, center, half));
    return std::min(lerp(LEAST_SHOWN, 1.0f, beside), by_eye);
}

}  // namespace

PlanView view_of(const Camera3D& camera, Vec2 size) {
    PlanView v;
    v.width_by_height = size.x / size.y;
    v.view = camera.view_matrix();
    v.projection = camera.projection_matrix(v.width_by_height);
    v.eye = camera.world_position();
    v.forward = camera.forward();
    v.near_m = camera.near_m;
    v.far_m = camera.far_m;
    v.open_m = camera.open_m;
    v.open_way = camera.open_way();
    v.aims_at = camera.aims_at;
    v.layers = camera.layers;
    v.solid_layers = camera.solid_layers;
    v.parallel = camera.height_m > 0;
    v.pixels_at_1m = v.parallel ? size.y / camera.height_m : size.y * 0.5f / std::tan(camera.angle * 0.5f);
    return v;
}

int Plan::draw_calls() const {
    size_t n = opaque.size() + see_through.size();
    for (const auto& s : shadows) n += s.size();
    return static_cast<int>(n);
}

namespace {

// One picture's planning, step by step. What several steps need stands here, what outlasts the picture in its plan.
struct Planning {
    DrawWorld& world;
    const PlanView& view;
    std::span<const PlanShadow> shadows;
    const PlanSettings& settings;
    Plan& plan;
    const size_t kind_count = world.kinds().size(), passes = 1 + shadows.size();
    struct Sum {
        int saved[BUCKETS] = {};  // how many triangles fall away when the density sinks below each bucket
        int total = 0;
        float highest_density(float wished, int budget) const;
    } sum, apart;
    float apart_density = 0;

    void clear_plan();
    void gather();
    void gather_shadows(Plan::Seen seen, const DrawWorld::Shape& shape, const Vec4& sphere);
    void add(const Plan::Seen& seen, const DrawWorld::Shape& shape);
    float density_for(int triangles, const Plan::Seen& seen) const;
    void choose_density();
    void choose_levels();
    void sort_by_distance();
    void make_calls(uint8_t before_ground);
    void fill_calls();
    void add_see_through();
    void fill(InstanceData& to, const Plan::Seen& seen);
    float water_around(const Plan::Seen& seen) const;
    uint64_t order_behind(uint32_t kind, uint32_t row) const;

    bool is_apart(const Plan::Seen& seen) const { return seen.pass && shadows[seen.pass - 1].apart; }
    const DrawWorld::Shape& shape_of(uint32_t row) const { return world.shapes()[world.infos()[row].shape]; }
};

void Planning::clear_plan() {
    plan.instances.clear();
    plan.skins.clear();
    plan.opaque.clear();
    plan.see_through.clear();
    for (auto& s : plan.shadows) s.clear();
    plan.seen.clear();
    plan.behind.clear();
    plan.waters.clear();
    plan.objects = plan.triangles = plan.shadow_triangles = 0;
}

// The density below which so many triangles are too many for it.
float Planning::density_for(int triangles, const Plan::Seen& seen) const {
    const float density = static_cast<float>(triangles) / seen.share;
    return density > settings.density ? density : density / seen.kept;
}

float Planning::Sum::highest_density(float wished, int budget) const {
    float density = wished;
    int triangles = total;
    for (int b = BUCKETS - 1; b >= 0 && (triangles > budget || bucket_start(b) > wished); --b) {
        triangles -= saved[b];
        density = std::min(density, bucket_start(b));
    }
    return density;
}

void Planning::add(const Plan::Seen& seen, const DrawWorld::Shape& shape) {
    plan.seen.push_back(seen);
    Sum& in = is_apart(seen) ? apart : sum;
    const std::vector<DrawWorld::Level>& levels = shape.levels;
    for (size_t l = 0; l < seen.levels; ++l) {
        const auto triangles = static_cast<int>(levels[l].triangles);
        const bool last = l + 1 == seen.levels;
        const int next = last ? 0 : static_cast<int>(levels[l + 1].triangles);
        const float limit = last ? vanishing(seen.share) : density_for(triangles, seen);
        if (l == 0) in.total += triangles;
        in.saved[bucket_of(limit)] += triangles - next;
    }
}

// Which rows are in the picture, and which throw a shadow into it.
void Planning::gather() {
    const auto& spheres = world.spheres();
    const auto& infos = world.infos();
    const auto& shapes = world.shapes();
    const auto& all_settings = world.settings();
    const Frustum frustum(view.projection * view.view);
    const float height_scale = view.pixels_at_1m * 2;
    const auto row_count = static_cast<uint32_t>(spheres.size());
    for (uint32_t i = 0; i < row_count; ++i) {
        const Vec4 s = spheres[i];
        if (s.w < 0) continue;
        const Vec3 center(s);
        float depth = INFINITY;  // below 0: outside
        for (const Vec4& p : frustum.planes) {
            depth = std::min(depth, glm::dot(Vec3(p), center) + p.w + s.w);
            if (depth <= -POSE_REACH) break;  // most are: two planes in three need not be asked
        }
        // A figure's parts are known by their place at rest; a pose carries them off.
        const bool inside = depth > 0 || (depth > -POSE_REACH && shapes[infos[i].shape].skinned);
        if (!inside && shadows.empty()) continue;
        const DrawSettings& how = all_settings[infos[i].settings];
        const Vec3 way = center - view.eye;
        const float distance = std::sqrt(glm::dot(way, way));
        if ((how.layers & view.layers) == 0 || (how.far_m > 0 && distance > how.far_m) || distance < how.near_m) continue;
        const DrawWorld::Shape& shape = shapes[infos[i].shape];
        const float pixels = view.parallel ? s.w * height_scale : s.w * height_scale / std::max(distance - s.w * 0.5f, view.near_m);
        const float share = pixels * pixels * how.detail * (shape.skinned ? FIGURE_SHARE : 1.0f) + 1e-6f;
        const bool shrinks = how.fade_m > 0 && how.far_m > 0 && distance > how.far_m - how.fade_m;
        const float scale = shrinks ? (how.far_m - distance) / how.fade_m : 1;
        const Plan::Seen seen{
            i, share, 0, 0, step_away(distance - s.w), shape.levels_for(pixels), shrinks, scale, 1, kept_at(distance - s.w)};
        if (inside) {
            Plan::Seen shown = seen;
            const float reach = shape.before_from ? glm::length(shape.before.size()) : 0;  // a far wheel belongs to a near vehicle
            if (how.gives_way && !(how.layers & view.solid_layers) && distance < view.open_m + s.w + reach + AT_EYE_M)
                shown.shown = shown_before(view, shape, world.instances()[i]);
            if (shown.shown > UNSEEN) add(shown, shape);
        }
        if (how.casts_shadow && !shape.blended) gather_shadows(seen, shape, s);
    }
}

void Planning::gather_shadows(Plan::Seen seen, const DrawWorld::Shape& shape, const Vec4& sphere) {
    // A shadow shows little of its caster's detail, and small things far off cast none.
    seen.share *= 0.2f;
    seen.kept = 1;
    if (seen.share < 30) return;
    for (size_t c = 0; c < shadows.size(); ++c) {
        const Vec3 p = transform_point(shadows[c].matrix, Vec3(sphere));
        const float r = sphere.w / shadows[c].radius;
        if (std::fabs(p.x) > 1 + r || std::fabs(p.y) > 1 + r || p.z > 1 + r) continue;
        seen.pass = static_cast<uint8_t>(1 + c);
        add(seen, shape);
    }
}

// The highest that the budget allows.
void Planning::choose_density() {
    apart_density = apart.highest_density(settings.density, settings.apart_budget);
    const float density = sum.highest_density(settings.density, settings.triangle_budget);
    const float moved = glm::distance(view.eye, plan.eye);
    const bool still = moved < 0.01f && glm::dot(view.forward, plan.forward) > 0.99999f;
    const float clearly = std::min(plan.density * (still ? CLEARLY_STILL : CLEARLY), settings.density);
    const bool roomy = sum.highest_density(settings.density, settings.triangle_budget / 4 * 3) >= clearly;
    plan.room = roomy ? std::min(plan.room, density) : INFINITY;
    plan.roomy = roomy ? plan.roomy + 1 : 0;
    if (plan.density == 0 || density < plan.density || moved > ELSEWHERE_M) {
        plan.density = density;
    } else if (plan.roomy >= ROOMY_PICTURES) {
        plan.density = std::exchange(plan.room, INFINITY);
        plan.roomy = 0;
    }
    plan.eye = view.eye;
    plan.forward = view.forward;
}

// And how often each kind is drawn in each pass.
void Planning::choose_levels() {
    plan.counts.assign(kind_count * passes, 0);
    plan.nearest.assign(kind_count, 255);
    for (Plan::Seen& seen : plan.seen) {
        const DrawWorld::Shape& shape = shape_of(seen.row);
        const float density = is_apart(seen) ? apart_density : plan.density;
        const size_t last = seen.levels;
        size_t level = 0;
        while (level + 1 < last && density_for(static_cast<int>(shape.levels[level].triangles), seen) > density) ++level;
        if (last == 0 || vanishing(seen.share) > density) {
            seen.level = 255;
            continue;
        }
        seen.level = static_cast<uint8_t>(level);
        uint32_t* counts = &plan.counts[seen.pass * kind_count];
        for (uint32_t kind : shape.levels[level].kinds) {
            if (world.kinds()[kind].water) plan.waters.push_back(seen.row);
            if (seen.shown < 1) continue;
            ++counts[kind];
            if (seen.pass == 0) plan.nearest[kind] = std::min(plan.nearest[kind], seen.away);
        }
        (seen.pass ? plan.shadow_triangles : plan.triangles) += static_cast<int>(shape.levels[level].triangles);
        plan.objects += seen.pass == 0;
    }
}

// What is near is drawn first: it hides much of the rest, which then costs little.
void Planning::sort_by_distance() {
    uint32_t places[65] = {};
    for (const Plan::Seen& seen : plan.seen) ++places[seen.away + 1];
    for (int i = 1; i < 65; ++i) places[i] += places[i - 1];
    plan.by_distance.resize(plan.seen.size());
    for (uint32_t i = 0; i < plan.seen.size(); ++i) plan.by_distance[places[plan.seen[i].away]++] = i;
}

// Calls in their order, and where the instances of each begin.
void Planning::make_calls(uint8_t before_ground) {
    const auto& kinds = world.kinds();
    const auto rank = [&](uint32_t kind) { return kinds[kind].ground ? 1 : plan.nearest[kind] > before_ground ? 2 : 0; };
    plan.starts.assign(kind_count * passes, 0);
    uint32_t next = 0;
    for (size_t pass = 0; pass < passes; ++pass) {
        auto& calls = pass ? plan.shadows[pass - 1] : plan.opaque;
        for (uint32_t kind : world.sorted_kinds()) {
            const uint32_t count = plan.counts[pass * kind_count + kind];
            if (!count) continue;
            plan.starts[pass * kind_count + kind] = next;
            calls.push_back({kind, next, count});
            next += count;
        }
    }
    std::sort(plan.opaque.begin(), plan.opaque.end(), [&](const DrawCall& a, const DrawCall& b) {
        const uint64_t pa = kinds[a.kind].order >> 56, pb = kinds[b.kind].order >> 56;
        if (pa != pb) return pa < pb;
        if (const int ra = rank(a.kind), rb = rank(b.kind); ra != rb) return ra < rb;
        // In a few bands: within one, calls that have a program or texture in common follow each other.
        if (const int na = plan.nearest[a.kind] / 16, nb = plan.nearest[b.kind] / 16; na != nb) return na < nb;
        return kinds[a.kind].order < kinds[b.kind].order;
    });
    plan.instances.resize(next);
}

void Planning::fill(InstanceData& to, const Plan::Seen& seen) {
    to = world.instances()[seen.row];
    if (seen.shrinks)
        for (Vec4& row : to.rows) row = Vec4(Vec3(row) * seen.scale, row.w);
    if (to.skin < 0) return;
    int& place = plan.skin_places[static_cast<size_t>(to.skin)];
    if (place < 0) {
        const DrawWorld::SkinRange& range = world.skin(static_cast<int>(to.skin));
        place = static_cast<int>(plan.skins.size() / 3);
        const auto* from = world.skin_rows().data() + size_t(range.first) * 3;
        plan.skins.insert(plan.skins.end(), from, from + size_t(range.count) * 3);
    }
    to.skin = static_cast<float>(place);
}

// Far ones first; priorities above all.
uint64_t Planning::order_behind(uint32_t kind, uint32_t row) const {
    const DrawSettings& how = world.settings()[world.infos()[row].settings];
    float depth = glm::dot(Vec3(world.spheres()[row]) - view.eye, view.forward) - how.sorting_offset;
    if (how.sorting_step > 0) depth = std::round(depth / how.sorting_step) * how.sorting_step;
    const auto near = static_cast<uint32_t>(4e9f * (1 - clamp(depth / view.far_m, 0.0f, 1.0f)));
    return (world.kinds()[kind].order >> 56) << 56 | uint64_t(near) << 20 | (kind & 0xFFFFF);
}

// How high the water is in which that stands, seen from above; INFINITY: in none.
float Planning::water_around(const Plan::Seen& seen) const {
    if (plan.waters.empty()) return INFINITY;
    const DrawWorld::Shape& shape = shape_of(seen.row);
    const Vec3 foot = transform_point(place_of_box(shape, world.instances()[seen.row]),
                                      {shape.before.center().x, shape.before.low.y, shape.before.center().z});
    for (const uint32_t row : plan.waters) {
        const Box3 surface = transform_box(place_of_box(shape_of(row), world.instances()[row]), shape_of(row).before);
        const float y = surface.high.y;
        if (foot.y < y && view.eye.y > y && surface.contains({foot.x, y, foot.z})) return y;
    }
    return INFINITY;
}

// The instances of all calls. What one sees through waits for its order.
void Planning::fill_calls() {
    const auto& kinds = world.kinds();
    if (plan.skin_places.size() < world.infos().size()) plan.skin_places.resize(world.infos().size());
    std::fill(plan.skin_places.begin(), plan.skin_places.end(), -1);
    for (const uint32_t i : plan.by_distance) {
        const Plan::Seen& seen = plan.seen[i];
        if (seen.level == 255) continue;
        const float water_y = !seen.pass && seen.shown < 1 ? water_around(seen) : INFINITY;
        for (uint32_t kind : shape_of(seen.row).levels[seen.level].kinds) {
            if (water_y < INFINITY && !kinds[kind].blended) plan.behind.push_back({kind, kind, i, water_y});
            if (!kinds[kind].blended && seen.shown == 1) fill(plan.instances[plan.starts[seen.pass * kind_count + kind]++], seen);
            else if (!seen.pass) plan.behind.push_back({order_behind(kind, seen.row), kind, i});
        }
    }
}

void Planning::add_see_through() {
    std::sort(plan.behind.begin(), plan.behind.end(), [](const auto& a, const auto& b) { return a.order < b.order; });
    for (const Plan::Behind& b : plan.behind) {
        InstanceData& place = plan.instances.emplace_back();
        fill(place, plan.seen[b.seen]);
        float shown = plan.seen[b.seen].shown;
        if (shown < 1 && world.kinds()[b.kind].blended) {  // glass stays thinner than the wall around it
            place.tint = glm::packHalf4x16(glm::unpackHalf4x16(place.tint) * Vec4(1, 1, 1, shown));
            shown = 1;
        }
        DrawCall* last = plan.see_through.empty() ? nullptr : &plan.see_through.back();
        if (last && last->kind == b.kind && last->shown == shown && last->water_y == b.water_y) ++last->count;
        else plan.see_through.push_back({b.kind, static_cast<uint32_t>(plan.instances.size() - 1), 1, shown, b.water_y});
    }
}

}  // namespace

void plan_picture(DrawWorld& world, const PlanView& view, std::span<const PlanShadow> shadows, const PlanSettings& settings, Plan& plan) {
    world.refresh();
    Planning planning{world, view, shadows, settings, plan};
    planning.clear_plan();
    planning.gather();
    planning.choose_density();
    planning.choose_levels();
    planning.sort_by_distance();
    planning.make_calls(step_away(settings.ground_behind_m));
    planning.fill_calls();
    planning.add_see_through();
}
