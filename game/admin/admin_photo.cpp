/*
 * Puts a photo mode on top of the admin flight: it borrows the flight's camera, gives it an
 * environment with thin fog, and turns key presses into hiding things or keeping a frame.
 * set_photo_mode() starts and stops it, and end() undoes what was changed on the camera, the
 * windows and the other players. A picture travels from take_photo() through the renderer to
 * keep(), then through a background job that packs and writes it, and ends in a toast. _on tells
 * the shared helpers whether the mode is running or being taken down.
 */
#include "game/admin/admin_photo.h"

#include "base/files.h"
#include "base/jobs.h"
#include "base/log.h"
#include "base/time.h"
#include "engine/gui/gui.h"
#include "engine/render/camera3d.h"
#include "engine/render/environment.h"
#include "engine/render/renderer.h"
#include "engine/render/signs.h"
#include "game/admin/admin_noclip.h"
#include "game/common/session_service.h"
#include "game/player/local_player.h"
#include "game/social/remote_players.h"
#include "game/social/remote_vehicles.h"
#include "game/ui_kit/game_toast.h"
#include "game/ui_kit/game_ui_state.h"
#include "game/ui_kit/outside.h"
#include "game/ui_kit/widgets.h"
#include "game/world/world_environment.h"
#include "game/world/world_scene.h"
#include "session/profile.h"

namespace {

constexpr float PHOTO_FOG = 0.00006f, MOST_FOG_SKY = 0.12f, LEAST_EXPOSURE = 0.98f, PHOTO_NEAR_M = 0.25f;
constexpr const char* PHOTO_DIR = "screenshots";

// The date and time, so that two of one second share it.
std::string photo_name() {
    const LocalTime now = local_time(unix_time());
    std::string time = time_text(now);
    // Windows file names can't hold a colon.
    std::replace(time.begin(), time.end(), ':', '-');
    return "tb_" + date_text(now) + "_" + time + ".png";
}

}  // namespace

AdminPhoto::AdminPhoto(Renderer& renderer) : Node3D("AdminPhoto"), _renderer(renderer) { join(id("pointer_claim")); }
// Defined here because the header only declares Environment, and unique_ptr needs the whole type
// to delete it.
AdminPhoto::~AdminPhoto() = default;

AdminPhoto* AdminPhoto::of(const Node* node) {
    const LocalPlayer* player = LocalPlayer::of(node);
    return player ? player->child<AdminPhoto>("AdminPhoto") : nullptr;
}

void AdminPhoto::enter() {
    GameNet* net = game_net_if_any(this);
    if (net && !net->profile.admin_status_changed.connected(this))
        net->profile.admin_status_changed.connect(this, [this](bool is_admin) {
            if (!is_admin) set_photo_mode(false);
        });
}

void AdminPhoto::leave_tree() {
    if (_on) end();
}

void AdminPhoto::set_photo_mode(bool on) {
    GameNet* net = game_net_if_any(this);
    AdminNoclip* flight = AdminNoclip::of(this);
    // Only switching on asks for a connection and the admin right. Switching off must work without
    // them, since losing the right is one of the things that ends the mode.
    if (on == _on || !flight || (on && (!net || !net->me.is_admin))) return;
    if (!on) {
        end();
        // Whoever was already flying before the photos stays in the air, as a ghost again.
        if (!_flew_before) flight->set_noclip(false);
        GameUIState::restore_mouse_mode(*tree());
        return;
    }
    _on = true;
    _flew_before = flight->is_noclip_active();
    net->profile.send_admin_cmd("event clear");
    net->profile.send_admin_cmd("time 11");
    // Chosen before takeoff, because begin() applies the stored view. If the flight is already on,
    // this call switches at once and set_noclip(true) does nothing.
    flight->set_view(AdminNoclip::View::behind);
    flight->set_noclip(true);
    if (!_air) _air = std::make_unique<Environment>();
    // Has to come after set_noclip(true): the eye is made by the first flight.
    flight->eye()->environment = _air.get();
    flight->eye()->near_m = PHOTO_NEAR_M;
    if (auto* input = tree()->service<Input>())
        input->listen(
            InputStage::early, this, [this](const InputEvent& event) { return this->input(event); }, 1);
    run_frames(true, 41);  // what the sun and the weather have set
    // Fills the new air at once, so that it isn't first drawn empty.
    frame(0);
    show_hint();
    GameUIState::restore_mouse_mode(*tree());
    toast(this, ToastKind::info, "ui.admin.photo.on");
}

void AdminPhoto::end() {
    // Cleared first: hide_hud() and hide_players() below then restore things without bringing back
    // the hint or the view from behind.
    _on = false;
    run_frames(false);
    if (auto* input = tree()->service<Input>()) input->stop_listening(this);
    hide_hud(false);
    hide_players(false);
    if (_hint) _hint->set_shown(false);
    AdminNoclip* flight = AdminNoclip::of(this);
    if (!flight) return;
    flight->set_view(AdminNoclip::View::ghost);
    if (Camera3D* eye = flight->eye()) {
        // The eye stays with the flight and is used again, so it must not keep a pointer to the
        // environment this node owns.
        eye->environment = nullptr;
        // A fresh camera supplies the default near distance, so no second copy of that number is
        // needed.
        eye->near_m = Camera3D().near_m;
    }
}

// The sky as it is, and clear air before it.
void AdminPhoto::frame(float) {
    const WorldScene* scene = WorldScene::of(this);
    if (!scene) return;
    EnvironmentLook& air = _air->look();
    // The whole look is copied anew each frame and then changed, so sun and weather still come
    // through while the world's own look stays as it is. A fog_sky of 0.3 becomes 0.12, but 0.05
    // stays.
    air = scene->environment().env().look();
    air.fog_density = PHOTO_FOG;
    air.fog_sky = std::min(air.fog_sky, MOST_FOG_SKY);
    air.exposure = std::max(air.exposure, LEAST_EXPOSURE);
}

void AdminPhoto::show_hint() {
    if (!_hint) {
        _hint = add<GuiLayer>(120, "AdminPhotoHint");
        _words = add_label(*_hint, {}, 18, {1.0f, 0.95f, 0.8f, 0.92f});
        _words->set_text_align(TextAlign::center);
        _words->set_pointer_mode(PointerMode::ignore);
        _words->set_outline(UIT::black(0.6f), 3);
        _words->set_anchors({0, 1, 1, 1}, {0, -52, 0, -12});
    }
    _words->set_text({"ui.admin.photo.keys",
                      {Text(_hud_hidden ? "ui.admin.photo.hud_off" : "ui.admin.photo.hud_on"),
                       Text(_players_hidden ? "ui.admin.photo.people_off" : "ui.admin.photo.people_on")}});
    _hint->set_shown(_on);
}

bool AdminPhoto::input(const InputEvent& event) {
    const Gui* gui = tree()->service<Gui>();
    // Letters typed into a text field must not take photos or hide people. Whatever isn't handled
    // here, such as mouse motion, returns false and is left to other listeners like the flight's
    // turn().
    if (gui && gui->typing()) return false;
    if (event.is_press(Key::escape)) set_photo_mode(false);
    else if (event.is_press(Key::p) || event.is_press(MouseButton::left)) take_photo();
    else if (event.is_press(Key::h)) hide_hud(!_hud_hidden);
    else if (event.is_press(Key::j)) hide_players(!_players_hidden);
    else return false;
    return true;
}

// Every window and every sign in the world, whatever else shows and hides them meanwhile.
void AdminPhoto::hide_hud(bool on) {
    _hud_hidden = on;
    if (_on) show_hint();
    // The hint and the toasts stay on the list so that keys and results can still be read;
    // take_photo() hides those two for its frame. The empty list lifts the restriction.
    if (Gui* gui = tree()->service<Gui>())
        gui->draw_only(on ? std::vector<const GuiLayer*>{_hint, tree()->service<GameToast>()} : std::vector<const GuiLayer*>{});
    const AdminNoclip* flight = AdminNoclip::of(this);
    if (Camera3D* eye = flight ? flight->eye() : nullptr) eye->layers = on ? ~(Sprite3D::LAYER | UIT::VIS_LAYER_WORLD_PROMPT) : ~0u;
}

void AdminPhoto::hide_players(bool on) {
    _players_hidden = on;
    if (_on) show_hint();
    const Node* scene = tree()->scene();
    for (Node3D* people : {static_cast<Node3D*>(scene ? scene->find<RemotePlayers>() : nullptr),
                           static_cast<Node3D*>(scene ? scene->find<RemoteVehicles>() : nullptr)})
        if (people) people->set_visible(!on);
    // Without other people the own figure goes, too. While end() runs, _on is false and the view
    // is left for end() to set.
    if (AdminNoclip* flight = AdminNoclip::of(this); flight && _on)
        flight->set_view(on ? AdminNoclip::View::eyes : AdminNoclip::View::behind);
}

// The next frame goes without hint and toasts; the pointer is no part of any.
void AdminPhoto::take_photo() {
    // One picture at a time: the flag holds until keep() gets the frame.
    if (_taking) return;
    _taking = true;
    GuiLayer* toasts = tree()->service<GameToast>();
    _hint->set_shown(false);
    if (toasts) toasts->set_shown(false);
    // The frame comes later, when this node may be gone. Weak references cover that, and the
    // toasts return even if nobody is left to keep the picture.
    _renderer.keep_next_frame([me = Weak<AdminPhoto>(this), toasts = Weak<GuiLayer>(toasts)](Image picture) {
        if (toasts) toasts->set_shown(true);
        if (me) me->keep(std::move(picture));
    });
}

void AdminPhoto::keep(Image picture) {
    _taking = false;
    // The mode may have been left while the frame was on its way.
    if (_on) _hint->set_shown(true);
    if (picture.rgba.empty()) return toast(this, ToastKind::warn, "ui.admin.photo.fail");
    // Shared by the job and its ending, so the packing touches nothing of the node. A non-empty
    // error is the sign of failure for both.
    struct Photo {
        Image picture;
        std::string name, folder, bytes, error;
    };
    const auto photo = std::make_shared<Photo>(Photo{std::move(picture), photo_name(), user_path(PHOTO_DIR), {}, {}});
    // Packing takes longer than a frame lasts.
    const JobPtr packing = start_job([photo] {
        photo->bytes = png_bytes(photo->picture);
        if (outside::WEB) return;
        if (!make_folders(photo->folder)) photo->error = photo->folder;
        else photo->error = write_file(photo->folder + "/" + photo->name, photo->bytes).error;
    });
    packing->on_done([me = Weak<AdminPhoto>(this), photo] {
        // Comes before the check of the node, so that a picture in the web build is handed over
        // even if the node has gone.
        if (outside::WEB && !outside::hand_over(photo->name, "image/png", photo->bytes)) photo->error = photo->name;
        if (!me) return;
        if (!photo->error.empty()) return toast(me.get(), ToastKind::warn, "ui.admin.photo.save_fail");
        const std::string path = outside::WEB ? photo->name : photo->folder + "/" + photo->name;
        log_info("[Admin] Foto → %s", path.c_str());
        toast(me.get(), ToastKind::info, {"ui.admin.photo.saved", {Text::plain(path)}});
    });
}
