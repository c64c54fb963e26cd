#include "engine/render/scene_light.h"

#include "engine/render/camera3d.h"
#include "engine/render/draw_world.h"
#include "engine/render/environment.h"
#include "engine/render/far_land.h"
#include "engine/render/lights.h"

#include <algorithm>
#include <iterator>

// Light is counted so that a sun of strength 1 at noon shows a palette colour as the palette has it.
constexpr float SUN = 0.98f, AROUND = 1.25f, LAMP = 0.55f;
// Even a moonless night shows the way: shade is blue-green, never black.
constexpr Vec3 LEAST_LIGHT(0.045f, 0.066f, 0.092f);
// By night the moon stands where the light comes from, and its blue lies over all the land.
constexpr Vec3 MOON(0.11f, 0.16f, 0.27f), MOONLIT_SKY(0.058f, 0.092f, 0.17f);

void fill_light(const Environment& e, const SunLight* sun, FrameBlock& b) {
    const Vec3 sun_way = sun ? glm::normalize(Vec3(sun->world_matrix()[2])) : Vec3(0, -1, 0);
    b.to_sun = Vec4(-sun_way, 0);
    Vec3 sunshine = sun ? light(sun->color) * sun->energy * SUN : Vec3(0);
    const float night = sun && e.sky == SkyKind::procedural ? 1 - smoothstep(0.08f, 0.3f, sunshine.x) : 0;
    sunshine += MOON * night;
    b.sun_light = Vec4(sunshine, 0);
    const bool procedural = e.sky == SkyKind::procedural;
    const SkyLook& sky_look = e.sky_look;
    // The rose of an evening, as the sky is drawn.
    const float evening = clamp((sky_look.horizon_color.r - sky_look.horizon_color.b) * 2, 0.0f, 1.0f) *
        (1 - smoothstep(0.2f, 0.62f, -sun_way.y));
    const Vec3 above = procedural
        ? sky_look.top_color.rgb() * 0.8f + sky_look.horizon_color.rgb() * 0.3f + Vec3(0.34f, 0.02f, 0.12f) * evening
        : light(e.background);
    // The sky lends its tone, not its darkness: shade stays friendly.
    const Vec3 sky_tone = above / std::max({above.x, above.y, above.z, 0.05f});
    // Its colour is an amount of light already: nights are to be seen in.
    const Vec3 plain = e.ambient_color.rgb() * e.ambient_energy * AROUND;
    b.sky_light = Vec4(glm::mix(plain, plain * (sky_tone * 0.6f + 0.55f), e.ambient_sky_share) + LEAST_LIGHT + MOONLIT_SKY * night, 0);
    // The lit ground throws warm light back.
    const Vec3 bounce = Vec3(0.62f, 0.53f, 0.38f) + Vec3(0.50f, 0.42f, 0.27f) * std::max(-sun_way.y, 0.0f) * sunshine;
    b.ground_light = Vec4(glm::mix(plain * 0.7f, plain * bounce, e.ambient_sky_share) + (LEAST_LIGHT + MOONLIT_SKY * night) * 0.6f, 0);
    // Between a colour and an amount of light: so it meets the sky both at noon and at night.
    // Half of the light in it is the sun's.
    const Vec3 shine = sun ? light(sun->color) : Vec3(1);
    const Vec3 tint = (shine / std::max({shine.x, shine.y, shine.z, 0.05f}) + 1.0f) * 0.5f *
        glm::mix(Vec3(1), Vec3(1.1f, 0.8f, 0.95f), evening);
    b.fog_color = Vec4(glm::pow(e.fog_color.rgb(), Vec3(1.4f)) * tint, e.fog ? e.fog_density : 0);
    b.horizon = Vec4(sky_look.horizon_color.rgb() * sky_look.energy, procedural ? e.fog_aerial : 0);
}

// From below it is the haze before the hills; from above the valley shows through that, green here and sandy there.
void fill_land_end(const FarLand* land, FrameBlock& b) {
    constexpr float CLEAREST = 0.9f, HAZE = 0.2f;  // of the fog's density
    const bool has_sky = b.horizon.w > 0;
    const Vec3 far = glm::mix(Vec3(b.fog_color), Vec3(b.horizon), b.horizon.w);
    const float day = clamp(glm::dot(Vec3(b.sun_light), Vec3(0.4f)), 0.12f, 1.0f);
    const Vec3 hills = glm::mix(far, Vec3(0.11f, 0.28f, 0.33f) * day, has_sky ? 0.45f : 0.0f);
    b.hills = b.land_end = Vec4(hills, 0);
    if (!land || !has_sky || b.fog_color.w <= 0 || b.eye.y <= VALLEY_SHOWS_M) return;
    b.hills.w = CLEAREST * smoothstep(VALLEY_SHOWS_M, VALLEY_CLEAR_M, b.eye.y);
    b.land_end.w = b.fog_color.w * HAZE;
    const float clear = b.hills.w * std::exp(-b.tone.w * b.land_end.w);
    const Vec3 light = (Vec3(b.sun_light) * std::max(b.to_sun.y, 0.0f) + Vec3(b.sky_light)) * clear;
    constexpr int WAYS = 8;
    Vec3 all(0), x(0), z(0);
    for (int i = 0; i < WAYS; ++i) {
        const float turn = TAU * static_cast<float>(i) / WAYS;
        const Vec2 way(std::cos(turn), std::sin(turn));
        const Vec3 color = land->color_at(Vec2(b.eye.x, b.eye.z) + way * b.tone.w * 1.2f) / static_cast<float>(WAYS);
        all += color, x += color * way.x * 2.0f, z += color * way.y * 2.0f;
    }
    b.land_end = Vec4(hills * (1 - clear) + all * light, b.land_end.w);
    b.land_end_x = Vec4(x * light, 0);
    b.land_end_z = Vec4(z * light, 0);
}

int fill_lamps(const DrawWorld& world, Camera3D& camera, double now_s, FrameBlock& b) {
    // A sun beside the first is a lamp so far away that all its light comes from one side.
    int at = 0, first = 0;
    for (const Light3D* one : world.lights) {
        const auto* sun = dynamic_cast<const SunLight*>(one);
        if (!sun || !sun->shown() || first++ == 0 || at >= 3) continue;
        const Vec3 way = glm::normalize(Vec3(sun->world_matrix()[2]));
        b.lamp_places[at] = Vec4(camera.world_position() - way * 10000.0f, 0);
        b.lamp_lights[at] = Vec4(light(sun->color) * sun->energy * SUN * 0.8f, 0);
        b.lamp_ways[at++] = Vec4(0, 0, 0, 1);
    }
    const size_t room = std::size(b.lamp_places) - static_cast<size_t>(at);
    for (const auto& [lamp, share] : camera.lamps.choose(world.lights, camera.world_position(), camera.forward(), room, now_s)) {
        const Lamp& l = *lamp;
        const Vec3 way = glm::normalize(Vec3(l.world_matrix()[2]));
        const float edge = std::cos(l.cone), soft = std::max((1 - edge) * 0.35f, 0.01f);
        b.lamp_places[at] = Vec4(l.world_position(), 1 / (l.range_m * l.range_m));
        b.lamp_lights[at] = Vec4(light(l.color) * l.energy * share * LAMP, clamp(l.attenuation * 0.5f, 0.0f, 1.0f));
        b.lamp_ways[at++] = l.cone > 0 ? Vec4(way / soft, -edge / soft) : Vec4(0, 0, 0, 1);
    }
    // Around all they reach, in steps: the map's points lie where they lay in the last picture.
    constexpr float STEP_M = 8;
    Vec2 low(INFINITY), high(-INFINITY);
    for (int i = 0; i < at; ++i) {
        if (b.lamp_places[i].w <= 0) return at;  // shines everywhere
        const Vec2 middle(b.lamp_places[i].x, b.lamp_places[i].z), reach(1 / std::sqrt(b.lamp_places[i].w) + 1);
        low = glm::min(low, middle - reach), high = glm::max(high, middle + reach);
    }
    if (!at) return at;
    low = glm::floor(low / STEP_M) * STEP_M, high = glm::ceil(high / STEP_M) * STEP_M;
    b.lamp_map = Vec4((low + high) * 0.5f, 2 / std::max(high.x - low.x, high.y - low.y), 0);
    return at;
}
