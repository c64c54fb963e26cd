// The record, its file, sound and keys. Window and frame rate: display_modes.cpp.
#include "game/ui_kit/display_settings.h"

#include "base/files.h"
#include "engine/audio/sound_player.h"
#include "engine/gui/gui.h"
#include "engine/resources/packaged.h"
#include "engine/scene/scene_tree.h"
#include "game/program_services/touch_input.h"
#include "game/ui_kit/game_toast.h"
#include "game/ui_kit/game_ui_state.h"
#include "game/ui_kit/outside.h"

namespace {

constexpr const char* TEST_SOUND = "assets/audio/footsteps/rpg_footstep_00.ogg";

using outside::WEB;

Json read_settings() {
    Json file;
    const auto text = read_file(user_path(DisplaySettings::PATH));
    if (!text || !parse_json(*text, file) || !file.is_object()) return Json::object();
    return file;
}

float real(const Json& file, const char* key, float otherwise) { return static_cast<float>(file[key].number(otherwise)); }
Json tidy(float value) { return std::round(value * 10000.0) / 10000.0; }  // 0.68, not 0.68000000715
int side(const Json& value) { return static_cast<int>(clamp<int64_t>(value.whole(), 0, 16384)); }

}  // namespace

DisplaySettings::DisplaySettings(Window* window, Renderer* renderer) : Node("DisplaySettings"), _window(window), _renderer(renderer) {
    set_mode(NodeMode::always);
}

// Before the first scene, which is built at this size from the start.
void DisplaySettings::ready() {
    ensure_buses();
    apply_saved(read_settings());
    describe_device();
    watch_platform();
    if (Input* input = tree()->service<Input>())
        input->listen(InputStage::early, this, [this](const InputEvent& event) { return take_event(event); });
}

void DisplaySettings::apply_saved(const Json& file) {
    web_scale = clamp(real(file, "web_scale", 1), 0.5f, 1.0f);
    // Some pages once kept a scale that nobody had chosen.
    const bool restored = file["web_scale_fixed_0934"].flag() && std::fabs(web_scale - 0.75f) < 0.001f;
    if (restored) web_scale = 1;
    set_master_volume(real(file, "volume", 1), false);
    set_sfx_volume(real(file, "sfx_volume", 1), false);
    set_voice_volume(real(file, "voice_volume", 1), false);
    set_mic_gain(real(file, "mic_gain", 1.5f), false);
    set_mic_device(file["mic_device"].is_text() ? file["mic_device"].text() : "Default", false);
    set_mouse_sensitivity(real(file, "mouse_sensitivity", 1), false);
    set_show_fps(file["show_fps"].flag(false), false);
    set_camera_auto_follow(file["camera_auto_follow"].flag(true), false);
    fps_limit = allowed_fps_limit(static_cast<int>(file["fps_limit"].whole(0)));
    set_performance_mode(file["performance_mode"].flag(is_thin_client()), false);

    if (WEB) {
        apply_web_scale();
        if (restored) save_all();
        return;
    }
    const bool size_chosen = file["resolution_user_set"].flag(false);
    const bool fullscreen = !size_chosen || file["fullscreen"].flag(false);
    const bool size_known = size_chosen && file["width"].is_number() && file["height"].is_number();
    apply_resolution(size_known ? IVec2(side(file["width"]), side(file["height"])) : recommend_resolution(), false);
    set_window_fullscreen(fullscreen);
    save_all({.resolution = size_chosen, .fullscreen = fullscreen, .fullscreen_user_set = file["fullscreen_user_set"].flag(false)});
}

void DisplaySettings::save_all(const Chosen& chosen) const {
    const Json before = read_settings();
    const bool size_chosen = !chosen.forget_resolution && (chosen.resolution || before["resolution_user_set"].flag(false));
    bool fullscreen = WEB || chosen.fullscreen.value_or(is_fullscreen());
    if (!WEB && !chosen.fullscreen && !fullscreen) fullscreen = !size_chosen && before["fullscreen"].flag(true);

    Json file = Json::object();
    file.set("width", current_size.x);
    file.set("height", current_size.y);
    file.set("ui_scale", tidy(ui_scale));
    file.set("web_scale", tidy(web_scale));
    file.set("volume", tidy(master_volume));
    file.set("sfx_volume", tidy(sfx_volume));
    file.set("voice_volume", tidy(voice_volume));
    file.set("mic_gain", tidy(mic_gain));
    file.set("mic_device", mic_device);
    file.set("mouse_sensitivity", tidy(mouse_sensitivity));
    file.set("show_fps", show_fps);
    file.set("camera_auto_follow", camera_auto_follow);
    file.set("performance_mode", performance_mode);
    file.set("fps_limit", fps_limit);
    file.set("fullscreen", fullscreen);
    file.set("fullscreen_user_set", chosen.fullscreen_user_set.value_or(before["fullscreen_user_set"].flag(false)));
    file.set("resolution_user_set", size_chosen);
    write_file(user_path(PATH), file.str());
}

// --- sound ---

Audio* DisplaySettings::audio() const { return tree() ? tree()->service<Audio>() : nullptr; }

void DisplaySettings::ensure_buses() {
    if (Audio* sound = audio())
        for (const Id name : {id("SFX"), id("Voice")}) sound->bus(name);
}

void DisplaySettings::set_bus(Id name, float volume) {
    if (Audio* sound = audio()) sound->bus(name).set_volume(volume);
}

// The main bus is muted by the N key alone; at volume 0 it is merely inaudible.
void DisplaySettings::apply_mute() {
    if (Audio* sound = audio()) sound->bus(id("Master")).set_mute(audio_muted);
}

void DisplaySettings::set_master_volume(float v, bool save) {
    master_volume = clamp(v, 0.0f, 1.0f);
    set_bus(id("Master"), master_volume);
    if (master_volume > 0.001f) audio_muted = false;
    apply_mute();
    sound_set(save);
}
void DisplaySettings::set_sfx_volume(float v, bool save) {
    sfx_volume = clamp(v, 0.0f, 1.0f);
    set_bus(id("SFX"), sfx_volume);
    sound_set(save);
}
void DisplaySettings::set_voice_volume(float v, bool save) {
    voice_volume = clamp(v, 0.0f, 1.0f);
    set_bus(id("Voice"), voice_volume);
    sound_set(save);
}
void DisplaySettings::set_mic_gain(float v, bool save) {
    mic_gain = clamp(v, 0.0f, 2.0f);
    sound_set(save);
}
void DisplaySettings::set_mic_device(const std::string& device, bool save) {
    mic_device = device.empty() ? "Default" : device;
    sound_set(save);
}
void DisplaySettings::sound_set(bool save) {
    if (save) save_all();
    audio_changed.emit();
}

std::vector<std::string> DisplaySettings::get_mic_device_list() const {
    std::vector<std::string> names{"Default"};
    for (std::string& name : microphone_names()) names.push_back(std::move(name));
    return names;
}

void DisplaySettings::toggle_audio_mute() {
    audio_muted = !audio_muted;
    apply_mute();
    if (!audio_muted) outside::unlock_audio();
    toast(this, audio_muted ? ToastKind::warn : ToastKind::success, audio_muted ? "ui.audio.off" : "ui.audio.on");
    audio_changed.emit();
}

void DisplaySettings::force_enable_audio() {
    audio_muted = false;
    apply_mute();
    outside::unlock_audio();
    if (master_volume <= 0.001f) set_master_volume(1, false);
    else audio_changed.emit();
    play_sfx_test();
}

void DisplaySettings::play_sfx_test() {
    ensure_buses();
    if (tree() && packaged().exists(TEST_SOUND)) play_once(*this, load<Sound>(TEST_SOUND), {.db = -2});
}

// --- mouse, frame counter, camera ---

void DisplaySettings::set_mouse_sensitivity(float v, bool save) {
    mouse_sensitivity = clamp(v, 0.2f, 2.5f);
    if (save) save_all();
}

void DisplaySettings::set_switch(bool& value, bool on, Signal<bool>& changed, bool save) {
    if (value == on) return;
    value = on;
    changed.emit(on);
    if (save) save_all();
}
void DisplaySettings::set_show_fps(bool on, bool save) { set_switch(show_fps, on, show_fps_changed, save); }
void DisplaySettings::set_camera_auto_follow(bool on, bool save) { set_switch(camera_auto_follow, on, camera_auto_follow_changed, save); }

// --- keys and clicks that mean the whole program ---

bool DisplaySettings::take_event(const InputEvent& event) {
    using Kind = RawEvent::Kind;
    if (event.pressed && (event.kind == Kind::key || event.kind == Kind::mouse_button || event.kind == Kind::touch))
        outside::unlock_audio();
    if (event.kind == Kind::mouse_button && event.pressed) capture_pointer();
    if (event.is_press(Key::f11) || (event.alt && event.is_press(Key::enter))) {
        if (!WEB) toggle_fullscreen();  // there the page's own key does it
        return true;
    }
    const Gui* gui = tree()->service<Gui>();
    if (!event.is_press(Key::n) || (gui && gui->typing())) return false;
    toggle_audio_mute();
    return true;
}

// A click into the world gives the mouse back to the camera.
void DisplaySettings::capture_pointer() {
    Input* input = tree()->service<Input>();
    if (input->mouse_captured() || !tree()->has_group(id("player"))) return;
    if (GameUIState::fitting_mouse_mode(*tree()) == MouseMode::captured) input->set_mouse_mode(MouseMode::captured);
}
