/*
 * Flies the local player as a free body: keys move its position in step(), the mouse turns two
 * angles in turn(), and frame() puts a separate camera where the body is shown. Yaw and pitch are
 * the shared state; ahead() makes them into the direction used for moving, looking and landing.
 * begin() takes camera, ear and mouse input over from the player and end() hands them back, so a
 * change to one usually needs its mirror in the other. AdminPhoto steers the same flight through
 * set_view() and eye().
 */
#include "game/admin/admin_noclip.h"

#include "base/time.h"
#include "engine/audio/audio.h"
#include "engine/gui/gui.h"
#include "engine/render/lights.h"
#include "game/common/session_service.h"
#include "game/player/arrival.h"
#include "game/player/local_player.h"
#include "game/ui_kit/display_settings.h"
#include "game/ui_kit/game_ui_state.h"
#include "game/ui_kit/widgets.h"
#include "session/profile.h"

namespace {

// STEEPEST is in radians, about 83 degrees. It stops short of straight up or down, so the view
// keeps a level part for look_at() and for the facing after landing.
constexpr float RADIANS_PER_PIXEL = 0.003f, STEEPEST = 1.45f;
constexpr float PHOTO_PULLBACK = 1.35f, PHOTO_RISE = 0.45f;
const Color VEIL{0.45f, 0.15f, 0.85f, 0.07f}, AURA{0.55f, 0.25f, 1.0f};

std::unique_ptr<GuiLayer> make_veil() {
    auto layer = std::make_unique<GuiLayer>(95, "AdminFX");
    auto* veil = layer->add<ColorRect>(VEIL);
    veil->fill_parent();
    veil->set_pointer_mode(PointerMode::ignore);
    Label* words = add_label(*layer, "ui.admin.mode", 20, {1.0f, 0.85f, 0.25f});
    words->set_pointer_mode(PointerMode::ignore);
    words->set_text_align(TextAlign::center);
    words->set_outline(UIT::black(0.6f), 3);
    words->set_anchors({0, 0, 1, 0}, {0, UIT::hud_px(70), 0, UIT::hud_px(92)});  // below the compass
    return layer;
}

}  // namespace

AdminNoclip::AdminNoclip() : Node3D("AdminNoclip") {}

AdminNoclip* AdminNoclip::of(const Node* node) {
    const LocalPlayer* player = LocalPlayer::of(node);
    return player ? player->child<AdminNoclip>("AdminNoclip") : nullptr;
}

void AdminNoclip::enter() {
    _player = above<LocalPlayer>();
    GameNet* net = game_net_if_any(this);
    // The signal outlives a stay in the tree, so entering again must not connect a second time.
    if (net && !net->profile.admin_status_changed.connected(this))
        net->profile.admin_status_changed.connect(this, [this](bool is_admin) {
            if (!is_admin) set_noclip(false);
        });
}

// The world is set aside or ends: whoever comes back comes down then.
void AdminNoclip::leave_tree() {
    if (_flying) end();
}

void AdminNoclip::set_noclip(bool on) {
    if (on == _flying || !_player || !inside()) return;
    if (on) {
        begin();
    } else {
        // Both are read while the flight still holds the body, before end() hands it back.
        const Vec3 way = ahead(), place = _player->position();
        end();
        come_down(*_player, place);
        _player->face(glm::normalize(Vec3(way.x, 0, way.z)));
    }
    GameUIState::restore_mouse_mode(*tree());
    noclip_changed(on);
}

void AdminNoclip::begin() {
    const Camera3D* before = Camera3D::current_of(*tree());
    const Vec3 way = before ? before->forward() : _player->ahead();
    let_go(*_player);
    _flying = true;
    // The inverse of ahead(): looking along (1, 0, 0) gives a yaw of pi/2, and sin(pi/2) brings
    // back x = 1. So the flight starts out looking where the last camera did.
    _yaw = std::atan2(way.x, way.z);
    // The inner clamp keeps a rounded 1.0000001 from turning asin() into NaN.
    _pitch = clamp(std::asin(clamp(way.y, -1.0f, 1.0f)), -STEEPEST, STEEPEST);
    _player->set_flying(true);
    _player->camera().set_mode(NodeMode::off);
    _player->shown_at().set_visible(true);  // that camera hides it where there is no room
    if (!_eye) {
        _eye = add<Camera3D>("FlightEye");
        _eye->set_independent(true);
    }
    _eye->angle = _player->camera().angle;
    _eye->far_m = _player->camera().far_m;
    _eye->make_current();
    if (auto* audio = tree()->service<Audio>()) audio->set_ear(_eye);
    if (auto* input = tree()->service<Input>())
        input->listen(InputStage::early, this, [this](const InputEvent& event) { return turn(event); });
    run_steps();
    run_frames(true, 40);  // after whoever lets the body glide
    // A view chosen on the ground was only stored; with _flying true it now takes effect.
    set_view(_view);
    frame(0);
}

void AdminNoclip::end() {
    // Cleared first, so that set_view() below puts veil and aura away without touching the figure,
    // which is then shown by hand.
    _flying = false;
    run_steps(false);
    run_frames(false);
    if (auto* input = tree()->service<Input>()) input->stop_listening(this);
    set_view(View::ghost);
    _player->figure().set_visible(true);
    _player->camera().set_mode(NodeMode::inherit);
    if (auto* audio = tree()->service<Audio>()) audio->set_ear(&_player->camera());
    _player->camera().make_current();
    _player->set_flying(false);
}

void AdminNoclip::set_view(View view) {
    _view = view;
    const bool ghost = _flying && view == View::ghost;
    if (ghost && !_veil) {  // made by the first flight
        _veil = add_child(make_veil());
        _aura = add<Lamp>("AdminAura");
        _aura->set_position({0, 1, 0});
        _aura->color = AURA;
        _aura->range_m = 4.5f;
    }
    if (_veil) {
        _veil->set_shown(ghost);
        _aura->set_visible(ghost);
    }
    if (_flying) _player->figure().set_visible(view == View::behind);
}

Vec3 AdminNoclip::ahead() const { return {std::cos(_pitch) * std::sin(_yaw), std::sin(_pitch), std::cos(_pitch) * std::cos(_yaw)}; }

bool AdminNoclip::turn(const InputEvent& event) {
    const auto* input = tree()->service<Input>();
    if (event.kind != RawEvent::Kind::mouse_move || !input->mouse_captured()) return false;
    const auto* settings = tree()->service<DisplaySettings>();
    // At sensitivity 1, 100 pixels turn the view by 0.3 radians, about 17 degrees.
    const Vec2 angle = event.motion * RADIANS_PER_PIXEL * (settings ? settings->mouse_sensitivity : 1.0f);
    _yaw -= angle.x;
    _pitch = clamp(_pitch - angle.y, -STEEPEST, STEEPEST);
    return true;
}

void AdminNoclip::step(float delta_s) {
    // Done before the typing check, so that the body hangs still while someone writes.
    _player->velocity = Vec3(0);
    const auto* input = tree()->service<Input>();
    const auto* gui = tree()->service<Gui>();
    if (!input || (gui && gui->typing())) return;
    const auto held = [&](Key ahead, Key back) { return static_cast<float>(input->held(ahead) - input->held(back)); };
    // The right-hand side, level whatever the pitch: yaw 0 looks along +z and gives (-1, 0, 0).
    const Vec3 aside(-std::cos(_yaw), 0, std::sin(_yaw));
    Vec3 way = ahead() * held(Key::w, Key::s) + aside * held(Key::d, Key::a) + Vec3(0, held(Key::e, Key::q), 0);
    const float length = glm::length(way);
    // Opposite keys cancel to zero, which must not be divided by. For the rest the division evens
    // out the speed: W and D add up to a length of 1.41 and still give 18, not 25.
    if (length * length <= 0.001f) return;
    _player->set_position(_player->position() + way / length * (input->held_shift() ? FLY_SPRINT : FLY_SPEED) * delta_s);
}

void AdminNoclip::frame(float) {
    const Vec3 way = ahead();
    Vec3 place = _player->shown_at().world_position() + Vec3(0, NOCLIP_EYE_Y, 0);
    if (_view == View::behind) place += Vec3(0, PHOTO_RISE, 0) - way * PHOTO_PULLBACK;
    _eye->set_position(place);
    _eye->look_at(place + way);
    // The remainder stays below 2^24, so the float holds whole milliseconds exactly. The energy
    // swings between 1.2 and 2.4 about once a second.
    if (_aura) _aura->energy = 1.8f + 0.6f * std::sin(0.006f * static_cast<float>(time_ms() % 1'000'000));
}
