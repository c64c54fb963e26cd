/*
 * Shows how far loading has come, with two numbers: a target that the owner sets, and a shown
 * value that follows it. The setters mostly change the target and the download's figures; frame()
 * then moves the value and draw_values() puts it on the controls that the constructor built.
 * Downloads also pass through set_download_stats(), which measures their speed from one report to
 * the next. show_loading() starts the frames, and frame() stops them once the overlay is hidden.
 */
#include "game/ui_kit/loading_overlay.h"

#include "base/time.h"
#include "engine/resources/load.h"
#include "game/ui_kit/widgets.h"

#include <cmath>

namespace {

constexpr const char* LOGO = "assets/branding/tillbrook_logo.png";
constexpr float BUBBLE_PX = 340, LOGO_PX = 200;

std::string printed(const char* format, double number) {
    char text[48];
    std::snprintf(text, sizeof text, format, number);
    return text;
}

Label* add_line(ColumnBox& column, float size, const Color& color, float width) {
    Label* label = add_paragraph(column, {}, size * UIT::hud_size(), color);
    label->set_text_align(TextAlign::center);
    label->set_min_width(static_cast<float>(UIT::hud_pxi(width)));
    label->set_align(Align::center, Align::start);
    return label;
}

}  // namespace

// Counts in steps of 1024 and treats a negative count as 0. Rounding comes after the unit is
// chosen, so 1048575 bytes are still "1024 KB" and one byte more is "1 MB".
std::string byte_text(int64_t bytes) {
    constexpr double KB = 1024, MB = KB * KB;
    const auto count = static_cast<double>(std::max<int64_t>(0, bytes));
    return count >= MB ? printed("%.0f MB", count / MB) : count >= KB ? printed("%.0f KB", count / KB) : printed("%.0f B", count);
}

// Rounds up to whole seconds before it picks the units: 59.2 becomes 60 and reads "1m 0s", never
// "60s". From an hour on the seconds are dropped, so 3725 gives "1h 2m".
std::string time_left_text(double seconds) {
    const auto s = static_cast<long>(std::ceil(std::max(0.0, seconds)));
    if (s >= 3600) return std::to_string(s / 3600) + "h " + std::to_string(s % 3600 / 60) + "m";
    if (s >= 60) return std::to_string(s / 60) + "m " + std::to_string(s % 60) + "s";
    return std::to_string(s) + "s";
}

LoadingOverlay::LoadingOverlay(std::string name) : Control(std::move(name)), _msg_base("ui.loading.generic") {
    set_shown(false);
    set_pointer_mode(PointerMode::take);
    set_order(200);
    fill_parent();
    add<ColorRect>(Color(0.04f, 0.063f, 0.055f))->fill_parent();

    auto* middle = add<CenterBox>();
    middle->fill_parent();
    auto* column = middle->add<ColumnBox>(static_cast<float>(UIT::pxi(20)));
    auto* glass = column->add<Control>("Bubble");
    glass->set_min_size(Vec2(static_cast<float>(UIT::pxi(BUBBLE_PX))));
    glass->set_align(Align::center, Align::start);
    _bubble = glass->add<Picture>();
    _bubble->fill_parent();
    auto* logo = glass->add<Picture>(load<Image>(LOGO));
    logo->pin({0.5f, 0.5f}, {0, 0}, Vec2(static_cast<float>(UIT::pxi(LOGO_PX))));

    _message = add_line(*column, 14, {0.96f, 0.94f, 0.88f, 0.92f}, 340);
    _percent = add_line(*column, 18, UIT::C_LOBBY_GOLD, 0);
    _stats = add_line(*column, 12, {0.78f, 0.82f, 0.76f, 0.88f}, 360);
    _stats->set_shown(false);
#ifdef __EMSCRIPTEN__
    // The page rests while its tab is hidden, and the download with it.
    add_line(*column, 13, {1, 0.72f, 0.42f, 0.95f}, 360)->set_text("ui.loading.tab_warn");
#endif
    draw_values();
}

void LoadingOverlay::show_loading(Text message) {
    set_message(std::move(message));
    _target = 1;
    _value = _t = 0;
    clear_download_stats();
    draw_values();
    set_shown(true);
    // Needed at each showing, because frame() switches the frames off when it finds the overlay
    // hidden.
    run_frames();
}

void LoadingOverlay::set_message(Text message) {
    _msg_base = std::move(message);
    // No count of dots equals -1, so the next draw_values() cannot return early and writes the new
    // message.
    _dots = -1;
}

void LoadingOverlay::bump_target(float percent) { _target = std::max(_target, percent); }

void LoadingOverlay::set_progress(float percent) {
    // Stops at 99, so that a step reported as finished does not yet read 100%; complete() sets
    // that.
    _target = clamp(percent, 0.0f, 99.0f);
    // A lower target takes effect at once, while a higher one is approached over the next frames.
    _value = std::min(_value, _target);
    clear_download_stats();
}

void LoadingOverlay::set_download_progress(int64_t loaded, int64_t total) {
    if (total <= 0) return;
    // Divided as double, because a float cannot hold large byte counts exactly.
    _target = clamp(100 * static_cast<float>(static_cast<double>(std::max<int64_t>(0, loaded)) / static_cast<double>(total)), 0.0f, 99.0f);
    // Falling back by more than 8 points, as when another download begins, jumps: from 60 to a
    // target of 50 at once. From 55 it glides down instead.
    if (_value > _target + 8) _value = _target;
    set_download_stats(loaded, total);
}

void LoadingOverlay::set_download_stats(int64_t loaded, int64_t total) {
    if (total <= 0) return;
    const double now = time_s(), passed = now - _dl_last_t;
    // The first report only sets the point to measure from; a speed needs two.
    if (_dl_last_t <= 0) {
        _dl_last_loaded = loaded;
        _dl_last_t = now;
    } else if (loaded > _dl_last_loaded && passed >= 0.016) {
        // Reports less than 16 ms after the last measured one give no rate of their own. The
        // starting point stays where it was, so their bytes count in the next measurement.
        const double rate = static_cast<double>(loaded - _dl_last_loaded) / passed;
        // Takes 45% of each change, which calms the display: after 1000 bytes a second, a rate of
        // 2000 gives 1450. The first rate is taken as it is.
        _dl_speed = _dl_speed > 0 ? _dl_speed + 0.45 * (rate - _dl_speed) : rate;
        _dl_last_loaded = loaded;
        _dl_last_t = now;
    }
    _dl_loaded = loaded;
    _dl_total = total;
    _stats->set_text(Text::plain(download_text()));
    _stats->set_shown(true);
}

// Forgets the speed and the starting point but keeps the amounts. Without this the next rate would
// be spread over the pause as well; now the next report starts measuring afresh.
void LoadingOverlay::pause_download_speed() {
    _dl_speed = _dl_last_t = 0;
    _dl_last_loaded = 0;
    if (_dl_total > 0) _stats->set_text(Text::plain(download_text()));
}

void LoadingOverlay::clear_download_stats() {
    _dl_loaded = _dl_total = 0;
    pause_download_speed();
    _stats->set_text({});
    _stats->set_shown(false);
}

std::string LoadingOverlay::download_text() const {
    if (_dl_total <= 0) return "";
    constexpr const char* DOT = "  ·  ";
    std::string text = byte_text(_dl_loaded) + " / " + byte_text(_dl_total);
    // Up to 1 KB a second neither speed nor time left is shown, which also keeps a speed of 0 out
    // of the division below. With 47 MB left at 1.25 MB a second, 37.6 seconds become "38s".
    if (_dl_speed <= 1024) return text;
    text += DOT + byte_text(static_cast<int64_t>(_dl_speed)) + "/s";
    const int64_t left = _dl_total - _dl_loaded;
    if (left > 0) text += DOT + tr_format("ui.loading.eta_left", {time_left_text(static_cast<double>(left) / _dl_speed)});
    return text;
}

void LoadingOverlay::complete() {
    // Sets both numbers, so 100% stands there at once without waiting for a frame. The overlay
    // stays shown.
    _target = _value = 100;
    clear_download_stats();
    draw_values();
}

void LoadingOverlay::frame(float delta_s) {
    if (!shown()) return run_frames(false);
    _t += delta_s;
    // At least 80 points a second, and faster when far behind: 50 points away it moves at 300 a
    // second, and below about 13 points the 80 take over.
    _value = move_toward(_value, _target, std::max(80.0f, 6 * std::fabs(_target - _value)) * delta_s);
    draw_values();
}

void LoadingOverlay::draw_values() {
    // Even at 0% the glass is filled to 4%.
    const float fill = std::max(0.04f, clamp(_value / 100, 0.0f, 1.0f));
    _bubble->set_texture(0, Vec2(static_cast<float>(UIT::pxi(BUBBLE_PX))), CanvasLook::bubble, {fill, _t, 0, 0});
    _percent->set_text(Text::plain(std::to_string(std::lround(_value)) + "%"));
    // A sentence that has its end, such as "Ready!", waits for nothing.
    std::string message = _msg_base.str();
    // The ellipsis is one character but several bytes, so its length comes from the string and is
    // not written as 1.
    constexpr std::string_view OWN_DOTS = "…";
    if (message.ends_with(OWN_DOTS)) message.resize(message.size() - OWN_DOTS.size());
    const bool ended = !message.empty() && (message.back() == '!' || message.back() == '.' || message.back() == '?');
    // As wide with three dots as with none, so that a text in the middle stands still.
    const int dots = ended ? 0 : static_cast<int>(_t * 2) % 4;
    // Half a second passes between two counts of dots, so most frames leave the label alone.
    if (dots == _dots) return;
    _dots = dots;
    message += std::string(static_cast<size_t>(dots), '.');
    for (int i = dots; i < 3; ++i) message += "\u00a0";
    _message->set_text(Text::plain(std::move(message)));
}
