// The record, its file, sound and keys. Window and frame rate: display_modes.cpp.
#include "game/ui_kit/display_settings.h"

#include "base/settings.h"
#include "engine/audio/microphone.h"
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

// Some pages once kept a scale that nobody had chosen.
struct OldPage {
    bool web_scale_fixed_0934 = false;
};

}  // namespace

TB_FIELDS(OldPage, TB_FIELD(web_scale_fixed_0934))
TB_FIELDS(DisplayRecord, TB_FIELD(width), TB_FIELD(height), TB_FIELD(ui_scale), TB_FIELD(web_scale), TB_NAMED(master_volume, "volume"),
          TB_FIELD(sfx_volume), TB_FIELD(voice_volume), TB_FIELD(mic_gain), TB_FIELD(mic_device), TB_FIELD(mouse_sensitivity),
          TB_FIELD(show_fps), TB_FIELD(camera_auto_follow), TB_FIELD(performance_mode), TB_FIELD(fps_limit), TB_FIELD(fullscreen),
          TB_FIELD(fullscreen_user_set), TB_FIELD(resolution_user_set))

DisplaySettings::DisplaySettings(Window* window, Renderer* renderer) : Node("DisplaySettings"), _window(window), _renderer(renderer) {
    set_mode(NodeMode::always);
}

// Before the first scene, which is built at this size from the start.
void DisplaySettings::ready() {
    // The buses are asked for first, because apply() sets their volumes.
    ensure_buses();
    DisplayRecord saved;
    // Set before loading, so that it is only the starting value and a saved choice can replace it.
    saved.performance_mode = is_thin_client();
    load_settings(PATH, saved);
    apply(saved);
    describe_device();
    watch_platform();
    if (Input* input = tree()->service<Input>())
        input->listen(InputStage::early, this, [this](const InputEvent& event) { return take_event(event); });
}

// The setters run with save off: save_all writes the whole record, and a write halfway would put
// fields not yet taken over into the file. The one write comes at the end, and with sizes from
// outside only if the scale was restored.
void DisplaySettings::apply(const DisplayRecord& saved) {
    OldPage old;
    if (WEB) load_settings(PATH, old);
    web_scale = clamp(saved.web_scale, 0.5f, 1.0f);
    // Only a marked page whose scale is 0.75 is put back to 1. The tolerance allows for rounding,
    // and other scales stay as they were chosen.
    const bool restored = old.web_scale_fixed_0934 && std::fabs(web_scale - 0.75f) < 0.001f;
    if (restored) web_scale = 1;
    set_master_volume(saved.master_volume, false);
    set_sfx_volume(saved.sfx_volume, false);
    set_voice_volume(saved.voice_volume, false);
    set_mic_gain(saved.mic_gain, false);
    set_mic_device(saved.mic_device, false);
    set_mouse_sensitivity(saved.mouse_sensitivity, false);
    set_show_fps(saved.show_fps, false);
    set_camera_auto_follow(saved.camera_auto_follow, false);
    // Set directly, since set_performance_mode on the next line works out the frame cap from it.
    fps_limit = allowed_fps_limit(saved.fps_limit);
    set_performance_mode(saved.performance_mode, false);

    if (sized_from_outside()) {
        apply_web_scale();
        if (restored) save_all();
        return;
    }
    // A saved size counts only if the user chose it and both sides are positive. Otherwise the
    // recommended size is taken, and the game starts fullscreen.
    const bool size_known = saved.resolution_user_set && saved.width > 0 && saved.height > 0;
    const IVec2 size{std::min(saved.width, 16384), std::min(saved.height, 16384)};
    apply_resolution(size_known ? size : recommend_resolution(), false);
    const bool whole_screen = !saved.resolution_user_set || saved.fullscreen;
    set_window_fullscreen(whole_screen);
    // The mode is passed on explicitly, so the record holds what was decided here and not what the
    // window reports at this moment.
    save_all({.resolution = saved.resolution_user_set, .fullscreen = whole_screen, .fullscreen_user_set = saved.fullscreen_user_set});
}

// Brings the record up to date and writes all of it. What `chosen` leaves open keeps its earlier
// value, so saving a volume does not make the present size a chosen one. forget_resolution goes
// before both the new choice and the old.
void DisplaySettings::save_all(const Chosen& chosen) {
    const bool was_fullscreen = fullscreen;
    resolution_user_set = !chosen.forget_resolution && (chosen.resolution || resolution_user_set);
    fullscreen = WEB || chosen.fullscreen.value_or(is_fullscreen());
    // If the caller names no mode and the window is not fullscreen, an earlier fullscreen wish is
    // still kept as long as no size was chosen. After such a choice the windowed state is
    // recorded.
    if (!WEB && !chosen.fullscreen && !fullscreen) fullscreen = !resolution_user_set && was_fullscreen;
    fullscreen_user_set = chosen.fullscreen_user_set.value_or(fullscreen_user_set);
    width = current_size.x;
    height = current_size.y;
    save_settings<DisplayRecord>(PATH, *this);
}

// --- sound ---

Audio* DisplaySettings::audio() const { return tree() ? tree()->service<Audio>() : nullptr; }

void DisplaySettings::ensure_buses() {
    if (Audio* sound = audio())
        for (const Id name : {id("SFX"), id("Voice")}) sound->bus(name);
}

// Without an audio service nothing is set here, but the callers have already kept the value in the
// record.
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
    // Any audible volume ends the mute, while setting 0 leaves it as it is. This must come before
    // apply_mute, which passes the flag on to the bus.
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
    // Gain may go up to 2, twice the input, where the volumes end at 1. No bus is involved: others
    // learn of it through audio_changed.
    mic_gain = clamp(v, 0.0f, 2.0f);
    sound_set(save);
}
void DisplaySettings::set_mic_device(const std::string& device, bool save) {
    // An empty name becomes "Default", the same word that heads get_mic_device_list, so the list
    // can find it.
    mic_device = device.empty() ? "Default" : device;
    if (Microphone* microphone = tree() ? tree()->service<Microphone>() : nullptr) microphone->choose(mic_device);
    sound_set(save);
}
// The signal is sent even without saving, so the sound settings loaded at the start are announced
// as well.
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
    // set_master_volume sends audio_changed itself, so the signal goes out once in either case.
    // The raised volume is not saved here.
    if (master_volume <= 0.001f) set_master_volume(1, false);
    else audio_changed.emit();
    play_sfx_test();
}

void DisplaySettings::play_sfx_test() {
    ensure_buses();
    // Outside the tree, or if the sound is not packaged, nothing is played.
    if (tree() && packaged().exists(TEST_SOUND)) play_once(*this, load<Sound>(TEST_SOUND), {.db = -2});
}

// --- mouse, frame counter, camera ---

void DisplaySettings::set_mouse_sensitivity(float v, bool save) {
    mouse_sensitivity = clamp(v, 0.2f, 2.5f);
    if (save) save_all();
}

// `value` is the record's own field, changed before the signal so that listeners read the new
// state. An unchanged value sends nothing and writes no file.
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
    // Browsers let a page play sound only after the user has acted, so each press is used for it,
    // whatever else it does.
    if (event.pressed && (event.kind == Kind::key || event.kind == Kind::mouse_button || event.kind == Kind::touch))
        outside::unlock_audio();
    // Not reported as taken: the same click still goes on to whatever lies under it.
    if (event.kind == Kind::mouse_button && event.pressed) capture_pointer();
    if (event.is_press(Key::f11) || (event.alt && event.is_press(Key::enter))) {
        if (!WEB) toggle_fullscreen();  // there the page's own key does it
        return true;
    }
    const Gui* gui = tree()->service<Gui>();
    // While someone types, N is a letter and must reach the text field.
    if (!event.is_press(Key::n) || (gui && gui->typing())) return false;
    toggle_audio_mute();
    return true;
}

// A click into the world gives the mouse back to the camera.
void DisplaySettings::capture_pointer() {
    Input* input = tree()->service<Input>();
    // Without a player in the tree, as in a menu, the pointer stays free. Input needs no check,
    // because this runs only from the listener that Input itself calls.
    if (input->mouse_captured() || !tree()->has_group(id("player"))) return;
    // An open window may need the pointer, so the mouse is captured only if that is the mode that
    // fits the present state.
    if (GameUIState::fitting_mouse_mode(*tree()) == MouseMode::captured) input->set_mouse_mode(MouseMode::captured);
}
