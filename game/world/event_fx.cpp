/*
 * Shows the weather and feasts of the hour around its node: rain or confetti, the sound of rain,
 * drops and tint on the lens, lightning and sun rays. Each frame takes the event of the hour,
 * drops it inside a cave, and passes it on to the parts. What falls starts and stops at once,
 * while tint, sound and rays fade through shares kept between frames. Roof and cave are looked up
 * at intervals, and the answers hold until the next look.
 */
#include "game/world/event_fx.h"

#include "base/random.h"
#include "engine/gui/gui_layer.h"
#include "engine/physics/physics_world.h"
#include "engine/render/camera3d.h"
#include "engine/render/lights.h"
#include "engine/resources/packaged.h"
#include "game/common/caves.h"
#include "game/common/farm_water_query.h"
#include "game/common/town_hour.h"
#include "game/ui_kit/display_settings.h"
#include "game/world/event_lens.h"
#include "game/world/lightning.h"
#include "game/world/sun.h"
#include "game/world/sun_rays.h"
#include "game/world/world_environment.h"
#include "game/world/world_scene.h"

namespace {

constexpr const char* RAIN_SOUND = "assets/audio/ambient/farm_rain.ogg";
constexpr float RAIN_DB = -8, FADE_PER_S = 2.4f, LOOK_WAIT = 0.5f, ROOF_M = 25;
constexpr float NEAR_UP = 10, FAR_UP = 24, CONFETTI_UP = 4;  // they reach the ground within their lives
constexpr Color RAIN{1.15f, 1.25f, 1.4f};                    // brighter than the clouds behind it
constexpr Color CONFETTI[] = {{1, 0.85f, 0.35f}, {0.95f, 0.38f, 0.32f}, {0.3f, 0.78f, 0.74f}};
const Id RAINS = id("rain"), FESTIVAL = id("festival");

// What differs between the near and the far rain; streaks() adds what they share.
struct Layer {
    int count;
    float life, speed;
    Vec3 extent;
    float width, opacity;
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
            .colors = {RAIN.with_alpha(l.opacity)},
            .lit = true,
            .along_flight = true,
            .stretch = 26,
            .softness = 2};
}

// Small leaves of paper that tumble all around, lit like everything else.
ParticleStyle confetti(const Color& color) {
    // Made once and shared by the emitters of all colours.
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
            .colors = {color},
            .sizes = {0, 1, 1, 1, 0},
            .mesh = leaf};
}

}  // namespace

WorldEventFx::WorldEventFx() : Node3D("WorldEventFx") {
    join(id("world_event_fx"));
    auto above = [this](const char* name, float height, const ParticleStyle& style) {
        auto* pieces = add<Particles>(style, name);
        pieces->set_position({0, height, 0});
        pieces->set_emitting(false);
        return pieces;
    };
    // Left without a style until enter(), because the width of the drops depends on settings that
    // are found through the tree.
    _near = above("RainNear", NEAR_UP, {});
    _far = above("RainFar", FAR_UP, {});
    for (size_t i = 0; i < _confetti.size(); ++i) _confetti[i] = above("FestivalConfetti", CONFETTI_UP, confetti(CONFETTI[i]));
    _sound = add<SoundPlayer>("RainSfx");
    _lens = add<GuiLayer>(5, "EventLensLayer")->add<EventLens>();
    _rays = add<SunRays>();
    _lightning = add<Lightning>();
    run_frames();
}

void WorldEventFx::enter() {
    if (packaged().exists(RAIN_SOUND)) load_later<Sound>(RAIN_SOUND);  // long: the first drops must not wait for it
    const auto* settings = tree()->service<DisplaySettings>();
    const bool thin = settings && settings->is_thin_client();
    _near->set_style(streaks({400, 0.55f, 22, {15, 3.5f, 15}, thin ? 0.048f : 0.028f, 0.8f}));
    _far->set_style(streaks({120, 0.85f, 28, {42, 5, 42}, thin ? 0.05f : 0.04f, 0.5f}));
    // After the styles, which bring counts of their own that this call replaces.
    set_performance_mode(settings && settings->performance_mode);
}

void WorldEventFx::set_performance_mode(bool on) {
    // May be called outside the tree, where no settings can be asked and the client counts as not
    // thin.
    const auto* settings = inside() ? tree()->service<DisplaySettings>() : nullptr;
    const bool thin = settings && settings->is_thin_client();
#ifdef __EMSCRIPTEN__
    constexpr int NEAR = 220, FAR = 60;
#else
    constexpr int NEAR = 400, FAR = 120;
#endif
    _near->set_count(!on ? NEAR : thin ? 220 : 120);
    _far->set_count(on ? 50 : FAR);
    // In performance mode the far rain falls on thin clients alone, and the rays need both the
    // mode off and a client that is not thin.
    _far_on = !on || thin;
    _rays_on = !on && !thin;
    for (Particles* leaves : _confetti) leaves->set_count(on ? 13 : 40);
}

// Goes by what is being emitted, so under a roof the answer is empty even while it rains.
const char* WorldEventFx::falls() const { return _near->emitting() ? "rain" : _confetti[0]->emitting() ? "confetti" : ""; }

void WorldEventFx::frame(float delta_s) {
    const TownHour now = town_hour(this);
    // Before let_fall(), which needs to know about the roof.
    look_up(delta_s);
    const Id event = _in_cave ? Id{} : now.event;
    let_fall(event);

    // The look changes only while nothing of it is seen. When rain gives way to a festival, the
    // blend first runs down to 0 in about 0.4 s, then the festival takes over and it rises again.
    if (_blend <= 0) _shown = event;
    const float step = FADE_PER_S * delta_s;
    _blend = move_toward(_blend, event != Id{} && event == _shown ? 1 : 0, step);
    // Has its own share, since the sound follows the rain itself and not the look that is still
    // fading.
    _rain_loud = move_toward(_rain_loud, event == RAINS ? 1 : 0, step);
    sound(event);
    const Camera3D* eye = Camera3D::current_of(*tree());
    // What fell before a dive would go on falling under water.
    const bool dives = eye && farm_water_query::sample_surface_y(this, eye->world_position()) > eye->world_position().y;
    // Hidden rather than stopped, so drops already in the air vanish at once.
    for (Particles* pieces : {_near, _far}) pieces->set_visible(!dives);
    for (Particles* leaves : _confetti) leaves->set_visible(!dives);
    if (dives) _lens->wash_off();
    const float flash = _lightning->flash(event == RAINS, eye, delta_s);
    _lens->show(_shown, _blend, event == RAINS && !_under_roof && !dives, delta_s);
    tint(flash);
    shine(eye, event, delta_s);
}

// Whatever is solid above the head keeps the rain off: a house, a stall, the roof over the petrol pumps.
void WorldEventFx::look_up(float delta_s) {
    // Looking twice a second is enough and saves a ray in each frame; in between, the last answers
    // stand.
    if ((_look_wait -= delta_s) > 0) return;
    _look_wait = LOOK_WAIT;
    const Vec3 head = world_position() + Vec3(0, 1.9f, 0);
    _in_cave = in_cave(*tree(), world_position());
    // Nor does it rain on a diver.
    _under_roof = farm_water_query::sample_surface_y(this, head) > head.y ||
        PhysicsWorld::of(*this).ray(head, head + Vec3(0, ROOF_M, 0), {PLAYER_MASK});
}

void WorldEventFx::let_fall(Id event) {
    const bool rain = event == RAINS && !_under_roof;
    _near->set_emitting(rain);
    _far->set_emitting(rain && _far_on);
    for (Particles* leaves : _confetti) leaves->set_emitting(event == FESTIVAL && !_under_roof);
    // The exchange runs each time, so the flag follows the event, and the lightning gathers just
    // as rain begins. A roof makes no difference, but a cave clears the event, so coming out into
    // the rain gathers it anew.
    if (const bool raining = event == RAINS; raining != std::exchange(_raining, raining) && raining) _lightning->gather();
}

void WorldEventFx::sound(Id event) {
    // Stopped once the fade has reached silence, not when the rain ends.
    if (_rain_loud <= 0) {
        if (_sound->playing()) _sound->stop();
        return;
    }
    // Even steps in decibels: half loud is -44 dB, between -80 and -8.
    const float db = lerp(-80, RAIN_DB, _rain_loud);
    if (_sound->playing()) _sound->set_db(db);
    else if (event == RAINS && packaged().exists(RAIN_SOUND)) _sound->play(load<Sound>(RAIN_SOUND), {.db = db, .loop = true});
}

void WorldEventFx::tint(float flash) {
    const WorldScene* scene = WorldScene::of(this);
    if (!scene) return;
    // At blend 0 this is the plain colour, whatever was shown, so the change of look in frame()
    // does not jump.
    const Color glass = Color().lerp(EventLens::tint_of(_shown), _blend);
    // Blue rises most, which makes the flash cold: at full strength the factors are 2.9, 3.1 and
    // 3.5, and without a flash all are 1.
    scene->environment().set_lens({glass.r * (1 + 1.9f * flash), glass.g * (1 + 2.1f * flash), glass.b * (1 + 2.5f * flash)});
}

void WorldEventFx::shine(const Camera3D* eye, Id event, float delta_s) {
    const WorldScene* scene = WorldScene::of(this);
    // Takes a second from nothing to full, so stepping under a roof does not switch the rays off
    // abruptly.
    _rays_share = move_toward(_rays_share, _rays_on && event != RAINS && !_in_cave && !_under_roof ? 1 : 0, delta_s);
    if (!scene || !eye || _rays_share <= 0) return _rays->hide();
    const SunLight& sun = scene->sun().light();
    const Vec3 to_sun = -glm::normalize(Vec3(sun.world_matrix()[2]));
    // Strongest when looking straight at the sun, and nothing from 90 degrees away. The sun's
    // energy counts from 0.5, where the factor is 0, up to 1, where it is full; 0.75 gives half.
    const float toward = clamp(glm::dot(eye->forward(), to_sun), 0.0f, 1.0f) * clamp((sun.energy - 0.5f) * 2, 0.0f, 1.0f);
    // The last 0.03 are taken off so that the rays end before the view has turned fully aside; the
    // strength stays below 0.55.
    _rays->show(*eye, to_sun, sun.color.lerp({1, 0.94f, 0.78f}, 0.4f) * Color(1, 0.84f, 0.56f),
                0.55f * _rays_share * std::max(toward - 0.03f, 0.0f));
}
