/*
 * Builds a waterfall from its lip down to the water below: a ribbon along a curve, mist from its
 * middle, spray at its foot and a swarm of fireflies. build() finds the bottom, fits the curve to
 * it and then adds the parts, since all of them read the curve. Entering the world builds it at
 * once; a move queues one rebuild, with the _built flag keeping further moves from queueing more.
 */
#include "game/water/world_waterfall.h"

#include "engine/render/model_instance.h"
#include "engine/render/particles.h"
#include "game/common/farm_water_query.h"
#include "game/effects/night_fireflies.h"
#include "game/water/fall_mesh.h"

#include <algorithm>

namespace {

constexpr float LEAST_HEIGHT = 1;
constexpr DrawSettings LOOKS{.casts_shadow = false, .receives_shadow = false};

ParticleStyle spray(int count, float life, const Color& color) {
    ParticleStyle style;
    style.count = count;
    // Lives differ so that particles do not all end together, and the warm-up lets the fall start
    // already misty: a life of 1.1 s gives 0.66 to 1.1 s and a warm-up of 0.77 s.
    style.life_s = {life * 0.6f, life};
    style.warm_up_s = life * 0.7f;
    style.birth = ParticleStyle::Birth::box;
    // Clear at birth and at death, so that no particle pops in or out.
    style.colors = {color.with_alpha(0), color, color.with_alpha(0)};
    style.local = style.lit = true;
    style.far_m = 160;
    return style;
}

}  // namespace

WorldWaterfallFx::WorldWaterfallFx(WorldWaterfall how, std::string name) : Node3D(std::move(name)), _how(std::move(how)) {}

float WorldWaterfallFx::fall_height() const {
    const auto& points = _how.curve_points;
    // Without a curve, as before the first build, or with a nearly flat one, the answer is 1 m.
    return std::max(points.size() < 2 ? 0 : points.front().y - points.back().y, LEAST_HEIGHT);
}

void WorldWaterfallFx::enter() { build(); }

void WorldWaterfallFx::moved() {
    // Moves before the first build change nothing, as build() reads the position itself. After it,
    // the first move clears the flag and the rest are ignored until the rebuild has run.
    if (!std::exchange(_built, false)) return;
    defer([this] { build(); });
}

void WorldWaterfallFx::build() {
    free_children();
    const Vec3 lip = world_position();
    float bottom = _how.bottom_surface_y;
    if (std::isnan(bottom)) {
        // The water is looked up where the stream lands, not under the lip, which may stand over
        // dry ground. A bottom that was set by hand skips this.
        const Vec3 foot = to_world({0, 0, _how.outward});
        bottom = farm_water_query::sample_surface_y(this, foot);
        if (std::isnan(bottom)) bottom = MC::LAKE_WATER_LEVEL + 0.2f;
    }
    const float h = std::max(lip.y - bottom, LEAST_HEIGHT), out = _how.outward;
    std::vector<Vec3>& points = _how.curve_points;
    // Relative to the lip. For a drop of 10 m and 4 m outward the points lie at heights 0, -1.2,
    // -4.5 and -10 and at 0, 1.4, 3 and 4 m out: flat at first, then steep. The curve is kept, so
    // later builds find it here.
    if (points.size() < 2) points = {{0, 0, 0}, {0, -0.12f * h, 0.35f * out}, {0, -0.45f * h, 0.75f * out}, {0, -h, out}};
    // Holds for a given curve too: its last point is put on the water, whatever height it had.
    points.back().y = -h;

    auto* ribbon = add<MeshInstance>(fall_ribbon(points,
                                                 {.width = _how.width,
                                                  .thickness = _how.thickness * 0.25f,
                                                  .samples = std::max(_how.path_samples, 6),
                                                  .step_m = 0.5f,
                                                  .ahead_m = 0.12f,
                                                  .last_way = {0, -1, 0.2f}}),
                                     water_look(id("decor_waterfall_fall"),
                                                {{id("core_color"), {0.62f, 0.86f, 0.96f, 0.85f}},
                                                 {id("edge_color"), {0.3f, 0.6f, 0.78f, 0.3f}},
                                                 {id("foam_color"), {0.92f, 0.97f, 1, 0.95f}},
                                                 {id("scroll_speed"), only(_how.scroll_speed)},
                                                 {id("core_width"), only(_how.core_width)},
                                                 {id("thickness_bulge"), only(_how.thickness_bulge)}}),
                                     "Ribbon");
    ribbon->set_settings(LOOKS);
    // After the curve is settled, because the spray is placed by its points.
    add_spray();
    NightFireflies::attach_swarm(*this, points.back() + Vec3(0, 1, 0));
    _built = true;
    world_matrix();  // later moves are told again
}

void WorldWaterfallFx::add_spray() {
    const auto& points = _how.curve_points;
    const float thick = _how.thickness;
    if (_how.mist_amount > 0) {
        // A count above 0 is brought into 8 to 64, so 3 becomes 8, while 0 leaves the mist out.
        ParticleStyle mist = spray(clamp(_how.mist_amount, 8, 64), 1.1f, {0.86f, 0.95f, 1, 0.3f});
        mist.extent = {0.35f * _how.width, 0.35f * fall_height(), 0.4f * thick};
        mist.direction = {0, -1, 0.15f};
        mist.spread = radians(12);
        mist.speed = {0.7f, 2};
        mist.gravity = {0, -5, 0};
        mist.size = {0.5f, 1.1f};
        mist.along_flight = true;
        mist.stretch = 2.5f;
        const Vec3& middle = points[points.size() / 2];
        // Measured from the emitter, so it comes out at the foot: with the points above, -10 + 4.5
        // = -5.5 m. The impact below does the same with its 0.1 m.
        mist.stays_over = points.back().y - middle.y;
        add<Particles>(std::move(mist), "Mist")->set_position(middle);
    }
    if (_how.impact_amount > 0) {
        ParticleStyle impact = spray(clamp(_how.impact_amount, 6, 40), 1.4f, {0.92f, 0.98f, 1, 0.8f});
        impact.extent = {0.5f * _how.width, 0.04f, 0.5f * thick};
        impact.direction = {0, 1, 0.35f};
        impact.spread = radians(40);
        impact.speed = {0.6f, 2};
        impact.gravity = {0, -3, 0};
        impact.size = {0.8f, 1.9f};
        impact.softness = 1;
        constexpr float ABOVE = 0.1f;
        impact.stays_over = -ABOVE;
        add<Particles>(std::move(impact), "Impact")->set_position(points.back() + Vec3(0, ABOVE, 0.25f * thick));  // before its foot
    }
}
