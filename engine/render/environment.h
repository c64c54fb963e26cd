// Environment: what surrounds a world: sky, fog, light from everywhere, and how bright and rich the picture is.
// The node that is in the tree gives them to its World3D; change its fields at any time, the next picture has them.
#pragma once

#include "base/color.h"
#include "engine/scene/node3d.h"

#include <memory>

class DrawWorld;
struct Image;

// clang-format off
enum class SkyKind : uint8_t {
    clear,        // nothing: see-through, for thumbnails
    color,        // `background` everywhere
    procedural,   // the sky by day and night from SkyLook
    panorama      // two panoramas mixed
};
// clang-format on

// The parameters of the procedural sky. Its top, horizon and ground are amounts of light, not colours of a palette.
struct SkyLook {
    Color top_color{0.1f, 0.42f, 0.92f}, horizon_color{0.42f, 0.72f, 0.98f}, ground_color{0.22f, 0.3f, 0.28f};
    float sky_curve = 0.28f, energy = 1;
    float star_density = 0, star_brightness = 1, star_twinkle = 1, star_twinkle_amp = 0.3f;
    bool shooting_stars = false;
    Color shooting_color{1, 0.95f, 0.8f};
    float sun_intensity = 1, sun_size = 0.035f;
    Vec2 sun_direction{0.3f, 0.5f};  // turns about the horizon, height: 0..1 each
    Color sun_color{1, 0.96f, 0.88f};
    float sparkle_amount = 0, sparkle_size = 0.004f;
    Color sparkle_color{1, 0.9f, 0.45f};
    float rain_amount = 0, galaxy_amount = 0, clouds = 1, clouds_weight = 0;
    Color cloud_light_color{1, 0.98f, 0.94f};
    bool operator==(const SkyLook&) const = default;
};

struct Panorama {
    std::string texture, texture_b;  // paths of packaged pictures
    float blend = 0;                 // 0: the first, 1: the second
    Vec2 scale{1, 1}, offset{0, 0};
    float rotation_speed = 0.002f, energy = 0.92f;
};

struct EnvironmentLook {
    SkyKind sky = SkyKind::procedural;
    Color background{0.78f, 0.84f, 0.92f};
    SkyLook sky_look;
    Panorama panorama;

    Color ambient_color{1, 1, 1};
    float ambient_energy = 0.36f;
    float ambient_sky_share = 0.72f;  // how much of it has the colours of sky and ground

    bool fog = true;
    Color fog_color{0.82f, 0.88f, 0.94f};
    float fog_density = 0.0018f;  // exponential
    float fog_aerial = 0.3f;      // how far far things take on the sky's colour instead
    float fog_sky = 0.34f;        // fog over the sky itself

    float exposure = 0.92f;
    Color tint{1, 1, 1};  // of all that is seen, as through coloured glass; above 1 as when lightning strikes
    float brightness = 1, contrast = 1, saturation = 1;

    // Only where the renderer's settings allow them.
    bool glow = false;
    float glow_intensity = 0.35f, glow_bloom = 0.15f, glow_strength = 0.9f, glow_threshold = 0.75f;
    bool ambient_shade = false;
    float shade_radius_m = 1.2f, shade_intensity = 1.6f;
};

class Environment : public Node3D, public EnvironmentLook {
public:
    explicit Environment(std::string name = {}) : Node3D(std::move(name)) {}
    ~Environment() override;

    static const Environment* of(const Node3D& thing);  // that of its world; nullptr: none

    EnvironmentLook& look() { return *this; }  // all of it, to be copied

protected:
    void entering() override;
    void left() override;

private:
    DrawWorld* _draw = nullptr;
};
