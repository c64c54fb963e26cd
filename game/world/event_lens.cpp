#include "game/world/event_lens.h"

#include "base/random.h"
#include "engine/gui/painter.h"

#include <algorithm>
#include <utility>

namespace {

struct LensLook {
    IdName event;
    Color tint;  // its alpha is how far the picture goes toward it
    float vignette;
};
// clang-format off
const LensLook LENS_LOOKS[] = {
    {"rain", {0.62f, 0.72f, 0.88f, 0.14f}, 0.35f},
    {"drought", {0.95f, 0.72f, 0.42f, 0.22f}, 0.55f},
    {"festival", {1, 0.88f, 0.55f, 0.16f}, 0.25f},
    {"shortage", {0.82f, 0.55f, 0.52f, 0.18f}, 0.4f},
    {"abundance", {0.62f, 0.92f, 0.68f, 0.14f}, 0.2f},
    {"price_boom", {1, 0.86f, 0.35f, 0.16f}, 0.28f},
};
// clang-format on

const LensLook* lens_look(Id event) {
    const auto row = std::find_if(std::begin(LENS_LOOKS), std::end(LENS_LOOKS), [&](const LensLook& l) { return l.event == event; });
    return row == std::end(LENS_LOOKS) ? nullptr : row;
}

constexpr float CORNER = 0.26f;  // share of the picture's width and height: only what gets darker is drawn ...
constexpr int PIECES = 6;        // ... and of that, in so many pieces each way, only what anybody can see

// Of a place between the window's middle (0, 0) and its corner (1, 1).
float dark_at(Vec2 place) { return smoothstep(glm::length(Vec2(1, 1 - 2 * CORNER)), 1.5f, glm::length(place)); }

// All four corners lie in one picture; between them nothing is dark.
ImagePtr dark_corners() {
    constexpr int SIDE = 64;
    auto image = std::make_shared<Image>(Image{SIDE, SIDE, {}});
    for (int y = 0; y < SIDE; ++y)
        for (int x = 0; x < SIDE; ++x) {
            const Vec2 from_middle = glm::abs((Vec2(x, y) + 0.5f) / (SIDE / 2.0f) - 1.0f);
            const Vec2 in_corner = Vec2(1 - 2 * CORNER) + from_middle * (2 * CORNER);
            image->rgba.insert(image->rgba.end(), {0, 0, 0, static_cast<uint8_t>(dark_at(in_corner) * 255)});
        }
    return image;
}

// A drop of water on glass: bright where the sky shines through its foot, with a dark brow.
ImagePtr drop_picture() {
    constexpr int SIDE = 32;
    auto image = std::make_shared<Image>(Image{SIDE, SIDE, {}});
    for (int y = 0; y < SIDE; ++y)
        for (int x = 0; x < SIDE; ++x) {
            const Vec2 p = (Vec2(x, y) + 0.5f) / (SIDE / 2.0f) - 1.0f;
            const float away = glm::length(p), rim = clamp((1 - away) * 5, 0.0f, 1.0f);
            const float light = clamp(0.62f + 0.42f * p.y, 0.0f, 1.0f);
            const auto grey = static_cast<uint8_t>(light * 235);
            const float opacity = rim * (0.22f + 0.5f * away * away);
            image->rgba.insert(
                image->rgba.end(),
                {grey, static_cast<uint8_t>(light * 243), static_cast<uint8_t>(light * 255), static_cast<uint8_t>(opacity * 255)});
        }
    return image;
}

}  // namespace

EventLens::EventLens() : Control("EventLens") {
    fill_parent();
    set_shown(false);
}

// As a veil of the tint would colour a middle grey, without making it lighter.
Color EventLens::tint_of(Id event) {
    const LensLook* look = lens_look(event);
    if (!look) return {};
    const Vec3 veiled = 1.0f + look->tint.a * (look->tint.rgb() * 2.0f - 1.0f);
    const Vec3 colored = veiled / glm::dot(veiled, Vec3(0.3f, 0.55f, 0.15f)), light = colored * colored;
    return {light.x, light.y, light.z};
}

void EventLens::show(Id event, float blend, bool wet, float delta_s) {
    const LensLook* look = lens_look(event);
    const float dark = look ? look->vignette * blend : 0;
    const bool drops = run_drops(wet, delta_s), visible = dark > 0.005f || drops;
    const bool changed = std::exchange(_dropped, drops) || drops || dark != _dark;
    _dark = dark;
    if (visible != shown()) set_shown(visible);
    if (visible && changed) redraw();
}

void EventLens::wash_off() { _drops.fill({}); }

bool EventLens::run_drops(bool wet, float delta_s) {
    bool any = false;
    Random& chance = any_chance();
    for (Drop& drop : _drops) {
        drop.age += delta_s;
        if (drop.age > 2) drop.at.y += delta_s * 0.09f * (drop.age - 2);  // grown heavy, it runs down
        if (drop.age >= drop.life && wet && chance.chance(delta_s * 0.6f))
            drop = {{chance.unit(), chance.unit()}, chance.range(7, 20), 0, chance.range(2.5f, 4.5f)};
        any |= drop.age < drop.life;
    }
    return any;
}

void EventLens::draw(Painter& p) {
    // The same for each world one enters: what is drawn once keeps its place among the interface's pictures.
    static const ImagePtr CORNERS = dark_corners(), DROP = drop_picture();
    const Vec2 room = own_size(), corner = room * CORNER;
    if (_dark > 0.005f)
        for (const Vec2 side : {Vec2(0, 0), Vec2(1, 0), Vec2(0, 1), Vec2(1, 1)}) {
            const Vec2 at = side * (room - corner), piece = corner / static_cast<float>(PIECES);
            for (int i = 0; i < PIECES * PIECES; ++i) {
                const Vec2 from = Vec2(i % PIECES, i / PIECES) / static_cast<float>(PIECES), to = from + 1.0f / PIECES;
                const Vec2 outermost = Vec2(1 - 2 * CORNER) + glm::mix(1.0f - from, to, side) * (2 * CORNER);
                if (dark_at(outermost) * _dark < 1 / 255.0f) continue;
                const Vec2 picture = (side + from) * 0.5f;
                p.image(CORNERS, {at.x + from.x * corner.x, at.y + from.y * corner.y, piece.x, piece.y}, Color(1, 1, 1, _dark),
                        {picture.x, picture.y, 0.5f / PIECES, 0.5f / PIECES});
            }
        }
    for (const Drop& drop : _drops) {
        if (drop.age >= drop.life) continue;
        const float seen = std::min({drop.age * 8, (drop.life - drop.age) * 1.5f, 1.0f});
        const Vec2 size(drop.size, drop.size * 1.15f), at = drop.at * room - size / 2.0f;
        p.image(DROP, {at.x, at.y, size.x, size.y}, Color(1, 1, 1, seen));
    }
}
