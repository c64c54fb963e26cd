#include "game/world/event_fx.h"

#include "base/random.h"
#include "engine/gui/gui_layer.h"
#include "engine/gui/painter.h"
#include "engine/physics/physics_world.h"
#include "engine/render/lights.h"
#include "engine/resources/packaged.h"
#include "game/common/session_service.h"
#include "game/ui_kit/display_settings.h"
#include "game/world/sun.h"
#include "game/world/world_environment.h"
#include "game/world/world_scene.h"
#include "session/world.h"

#include <algorithm>
#include <array>

namespace {

constexpr const char* RAIN_SOUND = "assets/audio/ambient/farm_rain.ogg";
constexpr float RAIN_DB = -8, FADE_PER_S = 2.4f, ROOF_WAIT = 0.5f, ROOF_M = 25;
constexpr float NEAR_UP = 10, FAR_UP = 24, CONFETTI_UP = 4;  // they reach the ground within their lives
constexpr Color RAIN{0.82f, 0.9f, 1};
constexpr Color CONFETTI[] = {{1, 0.85f, 0.35f}, {0.95f, 0.38f, 0.32f}, {0.3f, 0.78f, 0.74f}};
const Id RAINS = id("rain"), FESTIVAL = id("festival");

struct LensLook {
    IdName event;
    Color tint;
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
const LensLook PLAIN_LENS{"", {0.72f, 0.82f, 0.95f, 0.12f}, 0};

const LensLook& lens_look(Id event) {
    const auto row = std::find_if(std::begin(LENS_LOOKS), std::end(LENS_LOOKS), [&](const LensLook& l) { return l.event == event; });
    return row == std::end(LENS_LOOKS) ? PLAIN_LENS : *row;
}

// Tint and darker edges in one picture: one veil costs half of two.
ImagePtr veil(const LensLook& look) {
    constexpr int WIDE = 96, HIGH = 54;
    auto image = std::make_shared<Image>(Image{WIDE, HIGH, {}});
    image->rgba.reserve(size_t{4} * WIDE * HIGH);
    for (int y = 0; y < HIGH; ++y)
        for (int x = 0; x < WIDE; ++x) {
            const Vec2 from_middle = (Vec2(x, y) + 0.5f) / Vec2(WIDE, HIGH) * 2.0f - 1.0f;
            const float edge = clamp((glm::length(from_middle) - 0.55f) / 0.85f, 0.0f, 1.0f);
            const float dark = look.vignette * edge * edge * (3 - 2 * edge);
            const float opacity = 1 - (1 - look.tint.a) * (1 - dark), light = look.tint.a * (1 - dark) / opacity;
            for (const float part : {look.tint.r * light, look.tint.g * light, look.tint.b * light, opacity})
                image->rgba.push_back(static_cast<uint8_t>(std::lround(part * 255)));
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

// Two strokes, the second brighter.
float flash_after(float s) {
    constexpr Vec2 STROKES[] = {{0, 0}, {0.05f, 0.55f}, {0.12f, 0.12f}, {0.17f, 0.7f}, {0.62f, 0}};
    for (size_t i = 1; i < std::size(STROKES); ++i)
        if (s < STROKES[i].x) return lerp(STROKES[i - 1].y, STROKES[i].y, (s - STROKES[i - 1].x) / (STROKES[i].x - STROKES[i - 1].x));
    return 0;
}

struct Layer {
    int count;
    float life, speed;
    Vec3 extent;
    float width;
};

ParticleStyle streaks(const Layer& l) {
    return {.count = l.count,
            .life_s = {l.life, l.life},
            .birth = ParticleStyle::Birth::box,
            .extent = l.extent,
            .direction = {0.12f, -1, 0.06f},
            .spread = radians(4),  // they are drawn upright
            .speed = {l.speed * 0.9f, l.speed * 1.1f},
            .size = {l.width * 0.85f, l.width * 1.15f},
            .gravity = {0, -18, 0},
            .along_flight = true,
            .stretch = 26,
            .softness = 2};
}

// Small leaves of paper that tumble all around, lit like everything else.
ParticleStyle confetti() {
    static const MeshPtr leaf = std::make_shared<MeshData>(quad_mesh(1, 0.6f));
    return {.count = 40,
            .life_s = {3.5f, 4.5f},
            .birth = ParticleStyle::Birth::box,
            .extent = {6.5f, 2, 6.5f},
            .direction = {0, -1, 0},
            .spread = radians(28),
            .speed = {0.6f, 1.2f},
            .size = {0.1f, 0.16f},
            .damping = {1.2f, 1.6f},
            .spin = {2, 6},
            .gravity = {0, -1.8f, 0},
            .sizes = {0, 1, 1, 1, 0},
            .mesh = leaf};
}

}  // namespace

// The glass before the player's eye. Draws nothing while there is nothing to see.
class EventLens : public Control {
public:
    EventLens() : Control("EventLens"), _drop_picture(drop_picture()) {
        fill_parent();
        set_shown(false);
    }

    void show(Id event, float blend, bool wet, float flash, float delta_s) {
        if (event != _event || !_veil) _veil = veil(lens_look(_event = event));
        const bool drops = run_drops(wet, delta_s);
        const bool visible = blend > 0.005f || flash > 0 || drops;
        const bool changed = drops || blend != _blend || flash != _flash;
        _blend = blend;
        _flash = flash;
        if (visible != shown()) set_shown(visible);
        if (visible && changed) redraw();
    }

private:
    struct Drop {
        Vec2 at;  // share of the picture
        float size = 0, age = 1, life = 0;
    };

    bool run_drops(bool wet, float delta_s) {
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

    void draw(Painter& p) override {
        const Vec2 room = own_size();
        if (_blend > 0.005f) p.image(_veil, {0, 0, room.x, room.y}, Color(1, 1, 1, _blend));
        for (const Drop& drop : _drops) {
            if (drop.age >= drop.life) continue;
            const float seen = std::min({drop.age * 8, (drop.life - drop.age) * 1.5f, 1.0f});
            const Vec2 size(drop.size, drop.size * 1.15f), corner = drop.at * room - size / 2.0f;
            p.image(_drop_picture, {corner.x, corner.y, size.x, size.y}, Color(1, 1, 1, seen));
        }
        if (_flash > 0) p.rect({0, 0, room.x, room.y}, {0.92f, 0.96f, 1, _flash});
    }

    Id _event;
    ImagePtr _veil, _drop_picture;
    std::array<Drop, 16> _drops;
    float _blend = 0, _flash = 0;
};

WorldEventFx::WorldEventFx() : Node3D("WorldEventFx") {
    join(id("world_event_fx"));
    auto above = [this](const char* name, float height, const ParticleStyle& style, const Color& color) {
        auto* pieces = add<Particles>(style, name);
        pieces->set_position({0, height, 0});
        pieces->set_color(color);
        pieces->set_emitting(false);
        return Falling{pieces, color};
    };
    _near = above("RainNear", NEAR_UP, {}, RAIN.with_alpha(0.8f));
    _far = above("RainFar", FAR_UP, {}, RAIN.with_alpha(0.5f));
    for (size_t i = 0; i < _confetti.size(); ++i) _confetti[i] = above("FestivalConfetti", CONFETTI_UP, confetti(), CONFETTI[i]);
    _sound = add<SoundPlayer>("RainSfx");
    _lens = add<GuiLayer>(5, "EventLensLayer")->add<EventLens>();
    run_frames();
}

void WorldEventFx::enter() {
    const auto* settings = tree()->service<DisplaySettings>();
    const bool thin = settings && settings->is_thin_client();
    _near.pieces->set_style(streaks({400, 0.55f, 22, {15, 3.5f, 15}, thin ? 0.048f : 0.028f}));
    _far.pieces->set_style(streaks({120, 0.85f, 28, {42, 5, 42}, thin ? 0.05f : 0.04f}));
    set_performance_mode(settings && settings->performance_mode);
}

void WorldEventFx::set_performance_mode(bool on) {
    const auto* settings = inside() ? tree()->service<DisplaySettings>() : nullptr;
    const bool thin = settings && settings->is_thin_client();
#ifdef __EMSCRIPTEN__
    constexpr int NEAR = 220, FAR = 60;
#else
    constexpr int NEAR = 400, FAR = 120;
#endif
    _near.pieces->set_count(!on ? NEAR : thin ? 220 : 120);
    _far.pieces->set_count(on ? 50 : FAR);
    _far_on = !on || thin;
    for (const Falling& f : _confetti) f.pieces->set_count(on ? 13 : 40);
}

void WorldEventFx::frame(float delta_s) {
    const GameNet* net = game_net_if_any(this);
    const Id event = net ? net->world.world_event : Id{};
    if (event == RAINS || event == FESTIVAL) look_for_roof(delta_s);
    let_fall(event);

    if (_blend <= 0) _shown = event;
    const float step = FADE_PER_S * delta_s;
    _blend = move_toward(_blend, event != Id{} && event == _shown ? 1 : 0, step);
    _rain_loud = move_toward(_rain_loud, event == RAINS ? 1 : 0, step);
    take_light();
    sound(event);
    if (event == RAINS) lightning(delta_s);
    _since_strike += delta_s;
    _lens->show(_shown, _blend, event == RAINS && !_under_roof, flash_after(_since_strike), delta_s);
}

// Whatever is solid above the head keeps the rain off: a house, a stall, the roof over the petrol pumps.
void WorldEventFx::look_for_roof(float delta_s) {
    if ((_roof_wait -= delta_s) > 0) return;
    _roof_wait = ROOF_WAIT;
    const Vec3 head = world_position() + Vec3(0, 1.9f, 0);
    _under_roof = static_cast<bool>(PhysicsWorld::of(*this).ray(head, head + Vec3(0, ROOF_M, 0), {CAMERA_MASK}));
}

void WorldEventFx::let_fall(Id event) {
    const bool rain = event == RAINS && !_under_roof;
    _near.pieces->set_emitting(rain);
    _far.pieces->set_emitting(rain && _far_on);
    for (const Falling& f : _confetti) f.pieces->set_emitting(event == FESTIVAL && !_under_roof);
    if (const bool raining = event == RAINS; raining != std::exchange(_raining, raining) && raining)
        _strike_wait = any_chance().range(5, 14);
}

// The streaks are drawn without light: by night they are as dark as all around.
void WorldEventFx::take_light() {
    const WorldScene* scene = WorldScene::of(this);
    if (!scene) return;
    const Color sky = scene->environment().env().ambient_color;
    for (const Falling& f : {_near, _far}) {
        auto lit = [](float own, float light) { return own * lerp(0.45f, 1, light); };
        f.pieces->set_color({lit(f.color.r, sky.r), lit(f.color.g, sky.g), lit(f.color.b, sky.b), f.color.a});
    }
}

void WorldEventFx::sound(Id event) {
    if (_rain_loud <= 0) {
        if (_sound->playing()) _sound->stop();
        return;
    }
    const float db = lerp(-80, RAIN_DB, _rain_loud);
    if (_sound->playing()) _sound->set_db(db);
    else if (event == RAINS && packaged().exists(RAIN_SOUND)) _sound->play(load<Sound>(RAIN_SOUND), {.db = db, .loop = true});
}

void WorldEventFx::lightning(float delta_s) {
    if ((_strike_wait -= delta_s) > 0) return;
    _strike_wait = any_chance().range(8, 25);
    _since_strike = 0;
}
