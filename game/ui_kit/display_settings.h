// DisplaySettings: the service that keeps the player's settings of this device: volumes, microphone, mouse, frame
// rate, window, performance mode. It applies them at the start and on every change, and tells whoever cares.
// Read the members freely; change them by the setters, which also save unless told not to.
#pragma once

#include "base/json.h"
#include "base/signal.h"
#include "base/text.h"
#include "engine/input/input.h"
#include "engine/scene/node.h"
#include "engine/window/window.h"
#include "game/ui_kit/uit.h"

#include <array>
#include <optional>

class Audio;
class Renderer;

// As display_settings.json keeps it.
struct DisplayRecord {
    int32_t width = 0, height = 0;  // of the window; 0: never kept
    float ui_scale = 1, web_scale = 1;
    float master_volume = 1, sfx_volume = 1, voice_volume = 1, mic_gain = 1.5f;
    std::string mic_device = "Default";
    float mouse_sensitivity = 1;
    bool show_fps = false, camera_auto_follow = true, performance_mode = true;
    int32_t fps_limit = 0;
    bool fullscreen = false, fullscreen_user_set = false, resolution_user_set = false;
};
TB_RECORD(DisplayRecord);

class DisplaySettings : public Node, public DisplayRecord {
public:
    static constexpr const char* PATH = "display_settings.json";
    static constexpr std::array<IVec2, 5> PRESETS{IVec2(960, 540), IVec2(1280, 720), IVec2(1366, 768), IVec2(1600, 900), IVec2(1920, 1080)};
    static constexpr std::array WEB_SCALES{1.0f, 0.9f, 0.75f, 0.6f};
    static constexpr std::array FPS_LIMITS{0, 60, 120, 144};  // 0: automatic
    static constexpr int BG_FPS = 2;

    // Window and renderer outlive the service; nullptr where there are none.
    DisplaySettings(Window* window, Renderer* renderer);

    IVec2 current_size{1280, 720};
    UIT::ScreenKind screen_kind = UIT::ScreenKind::wide;
    float sign_growth = 1;     // of texts in the world
    bool audio_muted = false;  // by the N key; never saved

    Signal<bool> show_fps_changed, performance_changed, camera_auto_follow_changed;
    Signal<> audio_changed;
    Signal<IVec2> resolution_changed;

    // --- sound ---
    void set_master_volume(float v, bool save = true);
    void set_sfx_volume(float v, bool save = true);
    void set_voice_volume(float v, bool save = true);
    void set_mic_gain(float v, bool save = true);
    void set_mic_device(const std::string& device, bool save = true);
    std::vector<std::string> get_mic_device_list() const;
    void toggle_audio_mute();
    void force_enable_audio();
    void play_sfx_test();

    // --- mouse, frame counter, camera ---
    void set_mouse_sensitivity(float v, bool save = true);
    void set_show_fps(bool on, bool save = true);
    void set_camera_auto_follow(bool on, bool save = true);

    // --- window: sizes on the desktop, scales in the browser ---
    Text section_title() const;
    Text resolution_hint() const;
    std::vector<Text> get_preset_labels() const;
    int preset_index_for(IVec2 size) const;
    void apply_preset_index(int index, bool save = true);
    void apply_resolution(IVec2 size, bool save = true, bool user_set = false);
    IVec2 recommend_resolution() const;
    void use_sizes() const;  // the process's: each client puts its own back when it has its turn
    void toggle_fullscreen();
    bool is_fullscreen() const;

    // --- frame rate, performance ---
    std::vector<Text> get_fps_limit_labels() const;
    int fps_limit_index() const;
    void apply_fps_limit_index(int index, bool save = true);
    void set_fps_limit(int v, bool save = true);
    int recommended_max_fps(float refresh_hz = 0) const;
    int max_fps() const { return _max_fps; }  // for the main loop
    void set_performance_mode(bool on, bool save = true);
    void set_background(bool on);  // nobody looks: two frames a second
    // While a window covers much of the world, its picture may be coarser; 1: as the player chose.
    void limit_world_scale(float most);
    float world_scale() const;  // of the world's picture, as it is now
    bool is_thin_client() const;
    bool draws_in_software() const;  // no GPU: pictures cost as much as everything else
    float thin_camera_far() const;

private:
    // What a save says about the window beside the record; see save_all.
    struct Chosen {
        bool resolution = false, forget_resolution = false;
        std::optional<bool> fullscreen = {}, fullscreen_user_set = {};
    };
    void ready() override;
    void apply(const DisplayRecord& saved);
    void save_all() { save_all(Chosen()); }
    void save_all(const Chosen& chosen);
    void set_switch(bool& value, bool on, Signal<bool>& changed, bool save);

    Audio* audio() const;
    void ensure_buses();
    void set_bus(Id name, float volume);
    void apply_mute();
    void sound_set(bool save);

    bool take_event(const InputEvent& event);
    void capture_pointer();

    void watch_platform();
    Task follow_window();
    Task fall_asleep();
    void describe_device() const;
    void apply_web_scale();
    void know_screen();
    bool sized_from_outside() const { return _window && _window->sized_from_outside(); }
    void set_window_fullscreen(bool on);
    void fill_screen(bool save);
    void take_size(IVec2 size);
    static int allowed_fps_limit(int v);
    void apply_fps_cap();
    void apply_performance_graphics();

    Window* _window;
    Renderer* _renderer;
    int _max_fps = 60;
    bool _background = false;
    float _most_world_scale = 1;
};
