/*
 * Raises a 3D town behind the lobby and shows it as a picture that fades in over plain glass.
 * raise_town() does the work in steps spread over many frames: wait for the content, build the
 * world, set the camera, add neighbours, and draw unseen until things have settled. Only then is
 * _raised set, which opens fit() and eye() to use. From there frame() keeps the camera drifting,
 * or, where drawing is done in software, fit() orders one still picture for each new size.
 */
#include "game/lobby/town_backdrop.h"

#include "base/jobs.h"
#include "engine/gui/gui.h"
#include "engine/render/model_instance.h"
#include "engine/render/view3d.h"
#include "engine/scene/scene_tree.h"
#include "engine/terrain/terrain_view.h"
#include "game/lobby/live_views.h"
#include "game/player/figure.h"
#include "game/player/figure_body.h"
#include "game/program_services/pack_loader.h"
#include "game/social/remote_players.h"
#include "game/social/remote_vehicles.h"
#include "game/ui_kit/display_settings.h"
#include "game/water/water_lake.h"
#include "game/water/water_places.h"
#include "game/world/sun.h"
#include "game/world/world_scene.h"

constexpr Color GLASS{0.035f, 0.07f, 0.052f};
constexpr Color WARM{1.12f, 1.0f, 0.86f};  // late sun through the glass
constexpr Vec3 EYE{-2, 9.2f, 21}, AIM{2.2f, 10.6f, -14};
constexpr int EVENING = 18;
constexpr uint32_t PAINTED = layer(18);  // seen by the large picture alone

// Neighbours in the square: where they stand, which way they look, and who they are.
struct Neighbour {
    Vec3 at;
    float yaw_deg;
    Gender gender;
    Appearance look;
};
// clang-format off
const Neighbour NEIGHBOURS[] = {
    {{1.2f, 6, 9.2f}, 62, Gender::female, {.skin = id("warm"), .hair_id = id("long"), .hair_color = id("red")}},
    {{2.5f, 6, 9.6f}, -95, Gender::male, {.skin = id("deep"), .hair_id = id("buzzed"), .hair_color = id("black")}},
    {{-5.6f, 6, 2.6f}, -80, Gender::female, {.skin = id("fair"), .hair_id = id("wave"), .hair_color = id("blonde")}},
};
// clang-format on

static void paint_only(const Node& figure) {
    for (Node* part : figure.children()) {
        if (auto* model = dynamic_cast<ModelInstance*>(part)) {
            // The settings are read, changed in their layers alone and written back, so the rest
            // of them stays. The layers are replaced, not added to: a model left on its old ones
            // would still be seen by the cameras from eye().
            DrawSettings settings = model->settings();
            settings.layers = PAINTED;
            model->set_settings(settings);
        }
        paint_only(*part);
    }
}

TownBackdrop::TownBackdrop(int shot) : Control("TownBackdrop"), _shot(shot), _eye(EYE), _target(AIM) {
    fill_parent();
    _glass = add<ColorRect>(GLASS);
    _glass->set_gradient(Color(0.07f, 0.13f, 0.095f), GLASS);
    _glass->fill_parent();
    _picture = add<Picture>(nullptr, PictureFit::cover, "Town");
    _picture->fill_parent();
    _picture->set_opacity(0);
    _picture->set_tint(WARM);
    // Darker where one reads: at the left, at the right and below.
    const auto shade = [this](const Sides& anchors, float from, float to, bool down) {
        auto* rect = add<ColorRect>(GLASS);
        rect->set_gradient(GLASS.with_alpha(from), GLASS.with_alpha(to), down);
        rect->set_anchors(anchors);
    };
    shade({0, 0, 0.4f, 1}, 0.82f, 0, false);
    shade({0.6f, 0, 1, 1}, 0, 0.6f, false);
    shade({0, 0.66f, 1, 1}, 0, 0.8f, true);
}

void TownBackdrop::ready() {
    start(id("town"), raise_town());
    resized.connect(this, &TownBackdrop::fit);
}

Task TownBackdrop::raise_town() {
    co_await next_frame(2);  // the lobby itself first
    // Without a PackLoader there is no wait. With one, the task asks twice a second and stays here
    // as long as the pack is missing, which leaves the glass alone on screen.
    if (const auto* packs = tree()->service<PackLoader>())
        while (!packs->is_available("world")) co_await seconds(0.5f);
    _town = add<WorldScene>(true);
    add_water(_town->makers);
    _town->add<WaterLake>();
    _town->sun().hold_hour(EVENING);
    load_wardrobe();
    _camera = _town->add<Camera3D>();
    _camera->angle = radians(42);
    _camera->far_m = 320;
    if (_shot != LOBBY_VIEW) {
        const std::vector<LobbyShot> shots = lobby_shots();
        // A number outside the list falls back to shot 0, and so does ALL_SHOTS, being -1. The
        // list must hold at least one shot.
        const LobbyShot& first = shots[_shot >= 0 && _shot < static_cast<int>(shots.size()) ? static_cast<size_t>(_shot) : 0];
        _eye = first.pos;
        _target = first.at;
        _camera->angle = radians(first.fov);
    }
    aim();
    while (!_town->aligned()) co_await next_frame();
    co_await add_neighbours();

    // Drawn small until all that is seen has come: each picture asks for what it lacks.
    _view = add<View3D>(64, 36, _camera, "View");
    // The picture is still at opacity 0 and has no texture yet, so the view must draw without
    // being shown.
    _view->set_when(View3D::When::always);
    // At least 30 frames, so that work has time to be asked for; at most 600, about ten seconds at
    // 60 a second, so that a job that never ends cannot hold the town back.
    for (int frames = 0; frames < 600 && (frames < 30 || !_town->terrain().settled() || waiting_jobs() > 0); ++frames)
        co_await next_frame();
    _view->set_when(View3D::When::shown);
    // paint_only() reaches just the models that hang on a figure at this moment, hence after the
    // wait. A part added later would keep its own layers.
    for (Node* neighbour : _neighbours) paint_only(*neighbour);
    _people = _town->add<Node3D>("People");
    _people->add<RemotePlayers>();
    _people->add<RemoteVehicles>()->town_only = true;

    const auto* settings = tree()->service<DisplaySettings>();
    // Without the settings service the town is taken to be a still picture.
    _still = !settings || settings->draws_in_software();
    // Has to be set before fit(), which otherwise returns at once and leaves the picture without a
    // texture.
    _raised = true;
    fit();
    run_frames(!_still);
    if (_shot == ALL_SHOTS) start(id("glide"), glide());
    _picture->tween().run(0.9f, Ease::sine_in_out, [picture = _picture](float t) { picture->set_opacity(t); }).on_end([glass = _glass] {
        glass->set_shown(false);
    });  // nothing of it is seen any more
}

Task TownBackdrop::add_neighbours() {
    for (const Neighbour& neighbour : NEIGHBOURS) {
        auto* figure = _town->add<PlayerVisual>();
        figure->apply_character_gender(neighbour.gender);
        figure->apply_appearance(neighbour.look);
        figure->set_position(neighbour.at);
        figure->set_turning(false);
        figure->set_yaw(radians(neighbour.yaw_deg));
        figure->set_locomotion({});
        _neighbours.push_back(figure);
        // One figure a frame, so that their making does not fall into a single one.
        co_await next_frame();
    }
}

Camera3D* TownBackdrop::eye(size_t number) {
    // Fills the gap up to the number asked for: eye(2) as the first call makes 0, 1 and 2. The
    // cameras belong to the town, and placing them is left to the caller. Before the town is
    // raised the answer is nullptr.
    while (_raised && _eyes.size() <= number) {
        auto* camera = _town->add<Camera3D>();
        camera->near_m = 0.5f;
        camera->far_m = 220;
        camera->layers = ~PAINTED;
        _eyes.push_back(camera);
    }
    return number < _eyes.size() ? _eyes[number] : nullptr;
}

void TownBackdrop::fit() {
    if (!_raised || !gui()) return;
    // From units of the interface to real pixels: 1280 by 720 at a scale of 1.5 gives a view of
    // 1920 by 1080.
    const IVec2 pixels(size() * gui()->scale());
    if (pixels.x < 2 || pixels.y < 2) return;
    _view->set_size(pixels.x, pixels.y);
    _picture->set_texture(_view->texture(), Vec2(pixels));
    // No frame() runs for a still picture, so a new size needs a drawing of its own.
    if (_still) start(id("still"), draw_still());
}

// Nobody real is frozen in it.
Task TownBackdrop::draw_still() {
    _people->set_visible(false);
    _view->draw_once();
    // The others stay hidden until the drawing is done, then return for the live views.
    co_await frame_drawn(2);
    _people->set_visible(true);
}

void TownBackdrop::aim() {
    // The eye sways 1.6 to each side in about 90 seconds and 0.25 up and down in about 57. As the
    // two differ, the path does not soon repeat. _eye itself is left alone, so the sway never adds
    // up.
    _camera->set_position(_eye + Vec3(1.6f * std::sin(_drift_s * 0.07f), 0.25f * std::sin(_drift_s * 0.11f), 0));
    _camera->look_at(_target);
}

Task TownBackdrop::glide() {
    constexpr float HOLD_S = 7.5f, WAY_S = 2.6f;
    // Starts at 1, as raise_town() has already set shot 0; with five shots the order is 1, 2, 3,
    // 4, 0.
    for (size_t next = 1;; ++next) {
        co_await seconds(HOLD_S);
        const std::vector<LobbyShot> shots = lobby_shots();
        // A copy, as the list dies with this turn of the loop while the tween still runs.
        const LobbyShot to = shots[next % shots.size()];
        _target = to.at;
        // The tween is not awaited, so the next hold starts with it: 7.5 seconds less 2.6 of
        // travel leave 4.9 at rest. WAY_S must stay below HOLD_S, or two tweens would pull at one
        // camera. Start and angle are captured once, since _eye changes with each step.
        tween().run(WAY_S, Ease::sine_in_out, [this, to, from = _eye, angle = _camera->angle](float t) {
            _eye = glm::mix(from, to.pos, t);
            _camera->angle = lerp(angle, radians(to.fov), t);
            aim();
            _view->keep_shown();
        });
    }
}

// A breath of motion, as from a hill on a calm evening.
void TownBackdrop::frame(float delta_s) {
    // The drift clock stands still while hidden, so the camera goes on from where it was, without
    // a jump.
    if (!shown_on_screen()) return;
    _drift_s += delta_s;
    aim();
    _view->keep_shown();
}
