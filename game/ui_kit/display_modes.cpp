// Window sizes, fullscreen, frame rate, performance mode, and the rest while nobody looks.
#include "engine/gui/gui.h"
#include "engine/render/renderer.h"
#include "engine/render/signs.h"
#include "engine/scene/scene_tree.h"
#include "game/common/performance_listener.h"
#include "game/common/session_service.h"
#include "game/program_services/game_locale.h"
#include "game/ui_kit/display_settings.h"
#include "game/ui_kit/outside.h"
#include "game/ui_kit/uit.h"
#include "session/telemetry.h"

#include <algorithm>

namespace {

using outside::MOBILE;
using outside::WEB;

// Matched by index with WEB_SCALES, so a scale added there needs its name at the same place here.
constexpr const char* WEB_SCALE_NAMES[] = {"ui.settings.web_full", "ui.settings.web_large", "ui.settings.web_medium",
                                           "ui.settings.web_compact"};
constexpr float SMALL_SCREEN = 560;  // the shorter side
constexpr float SIGNS_FIT = 620;     // on this height texts in the world can be read as they are
constexpr float SLEEP_DELAY_S = 2;   // a phone's app may be back at once
constexpr float DRAG_RESTS_S = 0.25f;

// The narrowest phones show everything a little smaller, so that nothing lies over another. Their height does not count:
// a keyboard takes of it.
float fit_of(float width) {
    constexpr float UPRIGHT_ENDS = 500, UPRIGHT = 360, LYING = 800, LEAST = 0.7f;
    // The two reference widths make a step at 500: 320 gives 320/360 = 0.89 and 499 gives 1, but
    // 500 gives 0.625, raised to 0.7. From 560 on it grows again, and from 800 it is 1.
    return clamp(width / (width < UPRIGHT_ENDS ? UPRIGHT : LYING), LEAST, 1.0f);
}

// Bands instead of equality, so a scale that is slightly off still finds an entry: 0.9 gives 1,
// 0.75 gives 2 and 0.69 gives 3.
int index_of(float scale) { return scale >= 0.97f ? 0 : scale >= 0.85f ? 1 : scale >= 0.7f ? 2 : 3; }
int area(IVec2 size) { return size.x * size.y; }
bool fits(IVec2 inner, IVec2 outer) { return inner.x <= outer.x && inner.y <= outer.y; }

}  // namespace

void DisplaySettings::watch_platform() {
    if (WEB) {
        outside::install_fullscreen_key();
        // The page keeps this callback and may call it late, so it holds the node weakly and
        // checks it first.
        outside::tell_when_hidden([self = Weak<DisplaySettings>(this)](bool hidden) {
            if (self) self->set_background(hidden);
        });
    }
    if (sized_from_outside()) {
        // A phone that is turned keeps its sizes: then everything only finds its new place.
        if (Input* input = tree()->service<Input>())
            input->window_resized.connect(this, [this](Vec2) {
                // Kept from before the call, because apply_web_scale ends in know_screen, which
                // overwrites screen_kind.
                const UIT::ScreenKind before = screen_kind;
                apply_web_scale();
                if (screen_kind != before) resolution_changed.emit(current_size);
            });
        // Where the size comes from outside, follow_window must not be connected as well: it would
        // take the window's size as a chosen one and set ui_scale by height instead of by
        // web_scale.
        return;
    }
    // A window that was dragged: everything is made anew for its size, once the hand rests.
    if (Input* input = tree()->service<Input>())
        input->window_resized.connect(this, [this](Vec2) { start(id("dragged"), follow_window()); });
    if (MOBILE && _window) {
        _window->paused.connect(this, [this](bool asleep) {
            // Going to sleep only starts the wait. Coming back within two seconds stops it, and
            // set_background(false) then finds nothing to change.
            if (asleep) return start(id("sleep"), fall_asleep());
            stop(id("sleep"));
            set_background(false);
        });
    }
}

Task DisplaySettings::follow_window() {
    co_await seconds(DRAG_RESTS_S);
    const IVec2 size = _window ? _window->size() : current_size;
    // apply_resolution notes current_size before it resizes the window, so the resize it causes
    // itself ends here. A fullscreen window keeps the size that fill_screen took.
    if (size == current_size || is_fullscreen()) co_return;
    take_size(size);
    resolution_changed.emit(current_size);
}

// What the server learns of this device, once a session.
void DisplaySettings::describe_device() const {
    GameNet* net = game_net_if_any(this);
    if (!net || !_window || !_renderer) return;
    ClientInfo& device = net->telemetry.client;
    device.renderer = _renderer->device();
    device.locale = GameLocale::system_language();
    device.window_w = _window->size().x;
    device.window_h = _window->size().y;
}

Task DisplaySettings::fall_asleep() {
    co_await seconds(SLEEP_DELAY_S);
    set_background(true);
}

// --- sizes ---

Text DisplaySettings::section_title() const { return sized_from_outside() ? "ui.settings.scale_title" : "ui.settings.resolution"; }

Text DisplaySettings::resolution_hint() const {
    if (sized_from_outside()) return "ui.settings.web_res_hint";
    const IVec2 screen = _window ? _window->screen_size() : IVec2(0), best = recommend_resolution();
    return Text("ui.settings.monitor_hint_fs", {screen.x, screen.y, best.x, best.y});
}

std::vector<Text> DisplaySettings::get_preset_labels() const {
    std::vector<Text> labels;
    if (sized_from_outside()) {
        // The share is shown as a whole percentage: 0.75 becomes 75.
        for (size_t i = 0; i < WEB_SCALES.size(); ++i) labels.push_back({WEB_SCALE_NAMES[i], {std::lround(WEB_SCALES[i] * 100)}});
        return labels;
    }
    // Fullscreen is entry 0, so PRESETS[0] is entry 1. preset_index_for and apply_preset_index
    // count the same way, and all three must change together.
    labels.emplace_back("ui.settings.res_fullscreen");
    // This is usually the screen's own size, so no entry is marked when the screen matches no
    // preset.
    const IVec2 best = recommend_resolution();
    for (const IVec2 size : PRESETS) {
        if (size == best) labels.push_back(Text::pattern("%d × %d (%s)", {size.x, size.y, Text("ui.settings.res_recommended")}));
        else labels.push_back(Text::pattern("%d × %d", {size.x, size.y}));
    }
    return labels;
}

int DisplaySettings::preset_index_for(IVec2 size) const {
    if (sized_from_outside()) return index_of(web_scale);
    if (is_fullscreen()) return 0;
    const auto at = std::find(PRESETS.begin(), PRESETS.end(), size);
    // A windowed size outside the list, as after dragging, is shown as entry 2.
    return at == PRESETS.end() ? 2 : static_cast<int>(at - PRESETS.begin()) + 1;
}

// With sizes from outside, the index picks a web scale from 0 on. Otherwise 0 or less fills the
// screen, 1 is PRESETS[0], and an index past the end takes the last preset.
void DisplaySettings::apply_preset_index(int index, bool save) {
    if (!sized_from_outside())
        return index > 0 ? apply_resolution(PRESETS[static_cast<size_t>(std::min(index, int(PRESETS.size())) - 1)], save, true)
                         : fill_screen(save);
    web_scale = WEB_SCALES[static_cast<size_t>(clamp(index, 0, int(WEB_SCALES.size()) - 1))];
    apply_web_scale();
    if (save) save_all({.resolution = true});
    resolution_changed.emit(current_size);
}

// The next start fills it, too: a size chosen before is forgotten.
void DisplaySettings::fill_screen(bool save) {
    set_window_fullscreen(true);
    take_size(recommend_resolution());
    // Forgetting clears resolution_user_set, and from that apply() concludes at the next start
    // that the whole screen is wanted.
    if (save) save_all({.forget_resolution = true, .fullscreen = true, .fullscreen_user_set = false});
    resolution_changed.emit(current_size);
}

// Only records the size and works out the scales; the window itself is resized by
// apply_resolution. The scale follows the height: 1080 gives 0.75, while 720 would give 0.5 and is
// held at 0.68. It must be set before know_screen, which hands it on to the interface.
void DisplaySettings::take_size(IVec2 size) {
    current_size = glm::max(size, IVec2(640, 360));
    ui_scale = clamp(static_cast<float>(current_size.y) / 1440, 0.68f, 0.88f);
    know_screen();
}

// Measured as the interface is: a phone's fine pixels make it no larger.
void DisplaySettings::know_screen() {
    // Window pixels are divided by the pixel scale: 1170 pixels at scale 3 count as 390, which is
    // a small screen.
    const Vec2 size = _window ? Vec2(_window->size()) / _window->pixel_scale() : Vec2(current_size);
    const bool touched = _window && _window->has_touch_screen();
    screen_kind = std::min(size.x, size.y) < SMALL_SCREEN ? UIT::ScreenKind::small
        : touched                                         ? UIT::ScreenKind::touched
                                                          : UIT::ScreenKind::wide;
    // A desktop window without touch stays wide however small it is dragged.
    if (!sized_from_outside() && !touched) screen_kind = UIT::ScreenKind::wide;
    // Signs grow as the height shrinks: a phone lying down with height 390 gets 620/390 = 1.59,
    // while one held upright with height 844 stays at 1. The inner max keeps a height of zero from
    // dividing.
    sign_growth = screen_kind == UIT::ScreenKind::small ? clamp(SIGNS_FIT / std::max(size.y, 1.0f), 1.0f, 1.6f) : 1;
    use_sizes();
}

void DisplaySettings::use_sizes() const {
    UIT::set_ui_scale(ui_scale);
    UIT::set_screen_kind(screen_kind);
    set_sign_growth(sign_growth);
}

// With sizes from outside, `size` is ignored and only the web scale is applied again. Elsewhere
// `user_set` decides whether fullscreen is left: without it a fullscreen window stays as it is,
// and only the recorded size and scales change.
void DisplaySettings::apply_resolution(IVec2 size, bool save, bool user_set) {
    if (sized_from_outside()) {
        apply_web_scale();
        if (save) save_all({.resolution = user_set});
        return resolution_changed.emit(current_size);
    }
    take_size(size);
    // Fullscreen ends first, so that the size is set on a window that is already windowed.
    if (user_set) set_window_fullscreen(false);
    if (_window && (user_set || !is_fullscreen())) _window->set_size(current_size);
    if (save && user_set) save_all({.resolution = true, .fullscreen = false, .fullscreen_user_set = true});
    else if (save) save_all();
    resolution_changed.emit(current_size);
}

// The screen's own size, or the smallest preset on a screen that is smaller still.
IVec2 DisplaySettings::recommend_resolution() const {
    const IVec2 screen = !_window ? IVec2(0) : sized_from_outside() ? _window->size() : _window->screen_size();
    // A side of 8 or less counts as not measured yet, and 1280 × 720 stands in for it.
    if (sized_from_outside()) return screen.x > 8 && screen.y > 8 ? screen : IVec2(1280, 720);
    // No window or no known screen: the last preset is taken.
    if (area(screen) <= 0) return PRESETS.back();
    return fits(PRESETS.front(), screen) ? screen : PRESETS.front();
}

void DisplaySettings::apply_web_scale() {
    if (!sized_from_outside()) return;
    const float width = _window ? static_cast<float>(_window->size().x) / _window->pixel_scale() : 0;
    // Both factors multiply: a web scale of 0.75 on a phone 320 wide gives 0.75 × 0.89 = 0.67. An
    // unmeasured width leaves the chosen scale alone.
    if (Gui* gui = tree()->service<Gui>()) gui->set_zoom(web_scale * (width > 8 ? fit_of(width) : 1));
    ui_scale = clamp(0.75f * web_scale, 0.55f, 0.88f);
    // Kept in window pixels, unlike the width above. While the window has no usable size, the last
    // known one stays.
    if (const IVec2 size = _window ? _window->size() : IVec2(0); size.x > 8 && size.y > 8) current_size = size;
    know_screen();
}

bool DisplaySettings::is_fullscreen() const {
    // On the web the page is asked and not the window. Elsewhere every mode but windowed counts,
    // and without a window the answer is no.
    return WEB ? outside::page_fullscreen() : _window && _window->mode() != WindowMode::windowed;
}

void DisplaySettings::set_window_fullscreen(bool on) {
    if (_window && on != is_fullscreen()) _window->set_mode(on ? WindowMode::fullscreen : WindowMode::windowed);
}

void DisplaySettings::toggle_fullscreen() {
    if (WEB) {
        outside::install_fullscreen_key();
        return outside::toggle_page_fullscreen();
    }
    if (!is_fullscreen()) return fill_screen(true);
    // A window as large as the screen would hide its own frame.
    const IVec2 screen = _window ? _window->screen_size() : IVec2(0);
    // The last preset that fits wins, so the list must run from small to large. The comparison is
    // strict: on a 1920 × 1080 screen a preset of that size is passed over. If none fits, the
    // first one stays.
    IVec2 size = PRESETS.front();
    for (const IVec2 preset : PRESETS)
        if (preset.x < screen.x && preset.y < screen.y) size = preset;
    apply_resolution(size, true, true);
}

// --- frame rate ---

int DisplaySettings::allowed_fps_limit(int v) { return std::find(FPS_LIMITS.begin(), FPS_LIMITS.end(), v) == FPS_LIMITS.end() ? 0 : v; }

std::vector<Text> DisplaySettings::get_fps_limit_labels() const {
    std::vector<Text> labels;
    for (const int limit : FPS_LIMITS) labels.push_back(limit == 0 ? Text("ui.settings.fps_auto") : Text::plain(std::to_string(limit)));
    return labels;
}
int DisplaySettings::fps_limit_index() const {
    const auto at = std::find(FPS_LIMITS.begin(), FPS_LIMITS.end(), fps_limit);
    return at == FPS_LIMITS.end() ? 0 : static_cast<int>(at - FPS_LIMITS.begin());
}
void DisplaySettings::apply_fps_limit_index(int index, bool save) {
    set_fps_limit(FPS_LIMITS[static_cast<size_t>(clamp(index, 0, static_cast<int>(FPS_LIMITS.size()) - 1))], save);
}
void DisplaySettings::set_fps_limit(int v, bool save) {
    // A value that is not in FPS_LIMITS becomes 0, which means automatic.
    fps_limit = allowed_fps_limit(v);
    apply_fps_cap();
    if (save) save_all();
}

// A chosen limit goes before everything, even performance mode. Without one, the web and
// performance mode get 60, and the rest follow the screen: 59.94 Hz rounds to 60, 240 Hz is cut to
// 144 on a desktop and to 120 on a phone. An unknown rate counts as 60 on a desktop and 120 on a
// phone.
int DisplaySettings::recommended_max_fps(float refresh_hz) const {
    const int hz = static_cast<int>(std::lround(refresh_hz));
    if (fps_limit > 0) return fps_limit;
    if (WEB || performance_mode) return 60;
    return MOBILE ? clamp(hz > 0 ? hz : 120, 60, 120) : clamp(hz > 0 ? hz : 60, 60, 144);
}

void DisplaySettings::apply_fps_cap() {
    if (_window) _window->set_vsync(true);
    // The background rate overrides a chosen limit, too. Since it is decided here, any setting
    // changed while in the background keeps the low rate.
    _max_fps = _background ? BG_FPS : recommended_max_fps(_window ? _window->refresh_rate() : 0);
}

void DisplaySettings::set_background(bool on) {
    if (_background == on) return;
    _background = on;
    apply_fps_cap();
}

// --- performance ---

void DisplaySettings::set_performance_mode(bool on, bool save) {
    // Set first, since the frame cap and the graphics both read it. The signal comes last, so
    // listeners find both already changed.
    performance_mode = on;
    apply_fps_cap();
    apply_performance_graphics();
    performance_changed.emit(on);
    if (save) save_all();
}

// Tells the nodes of the listed groups, then sets the renderer. Nodes that are no
// PerformanceListener are passed over, and without a tree or a renderer that half is left out.
void DisplaySettings::apply_performance_graphics() {
    for (const Id group :
         {id("world_sun"), id("world_event_fx"), id("world_environment_root"), id("multimesh_props"), id("world_terrain")}) {
        const std::vector<Node*> members = tree() ? tree()->group(group) : std::vector<Node*>();  // a copy: answers may change the group
        for (Node* node : members)
            if (auto* listener = dynamic_cast<PerformanceListener*>(node)) listener->set_performance_mode(performance_mode);
    }
    if (!_renderer) return;
    // Starts from the renderer's present settings, so that those not named below keep their
    // values.
    RenderSettings settings = _renderer->settings();
    settings.samples = WEB || performance_mode || _renderer->software() ? 0 : 2;
    settings.glow = settings.ambient_shade = !performance_mode && !_renderer->software();
    // The lower of two limits wins: performance mode gives 0.72 on the web and 0.85 elsewhere, but
    // with a world limit of 0.5 the result is 0.5.
    settings.scale = std::min(!performance_mode ? 1 : WEB ? 0.72f : 0.85f, _most_world_scale);
    _renderer->set_settings(settings);
}

void DisplaySettings::limit_world_scale(float most) {
    // exchange stores the new limit and gives back the old one, so asking again for the same limit
    // does not notify all the groups once more.
    if (std::exchange(_most_world_scale, most) != most) apply_performance_graphics();
}

float DisplaySettings::world_scale() const { return _renderer ? _renderer->settings().scale : 1; }

bool DisplaySettings::is_thin_client() const { return WEB || MOBILE; }
bool DisplaySettings::draws_in_software() const { return _renderer && _renderer->software(); }
float DisplaySettings::thin_camera_far() const { return MOBILE ? 400 : 512; }
