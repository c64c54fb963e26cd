/*
 * Shows short messages over the game: a few stacked toasts, one event tip, floating gains, a
 * restart notice and the lost line. Calls of toast and the session's notices, save event tips, end
 * in show, which plays the sound and hands the words to push; that renews a matching toast or adds
 * one. While toasts or a tip live, frame places them anew and drops what has run out, then turns
 * itself off. keep_clear decides where toasts stand and which are visible; lie_on_top and lie_over
 * settle their layer and the title of the window beneath.
 */
#include "game/ui_kit/game_toast.h"

#include "base/time.h"
#include "engine/gui/gui.h"
#include "game/common/session_service.h"
#include "game/ui_kit/gains.h"
#include "game/ui_kit/game_ui_state.h"
#include "game/ui_kit/game_window.h"
#include "game/ui_kit/restart_modal.h"
#include "game/ui_kit/toast_spot.h"
#include "game/ui_kit/widgets.h"
#include "session/connection.h"
#include "session/notices.h"
#include "session/profile.h"
#include "session/telemetry.h"
#include "session/world.h"

#include <algorithm>
#include <utility>

namespace {

// look_of picks a row by the number of the ToastKind, so the rows of LOOKS keep the order of that
// enum, and a new kind needs its own row.
struct ToastLook {
    Color text, fill;
    float seconds, font_size;
    void (UiSfx::*sound)();
    const char* report;  // as the server's records call it; "" is not reported
};
// clang-format off
constexpr ToastLook LOOKS[] = {
    {UIT::C_TEXT, {0.1f, 0.14f, 0.12f, 0.92f}, 3.2f, 13, &UiSfx::play_click, ""},
    {UIT::C_ONLINE, {0.08f, 0.16f, 0.11f, 0.94f}, 3.2f, 13, &UiSfx::play_confirm, ""},
    {UIT::C_GOLD, {0.14f, 0.12f, 0.06f, 0.94f}, 3.2f, 13, &UiSfx::play_error, "warn"},
    {{1, 0.82f, 0.82f}, {0.18f, 0.08f, 0.08f, 0.94f}, 3.2f, 13, &UiSfx::play_error, "error"},
    {{1, 0.95f, 0.55f}, {0.12f, 0.14f, 0.28f, 0.96f}, 5.5f, 15, &UiSfx::play_confirm, ""},
};
// clang-format on
constexpr float EVENT_TOP = 78, REFUSAL_READ_S = 2;
constexpr int LAYER = 25, OVER_GUIDE = 30;  // her spotlight leaves only the window bright

// connect_session casts the kind of a notice straight to a ToastKind, so both enums must keep the
// same order. An event_tip is sorted out before that cast, as ToastKind has no such member.
static_assert(static_cast<int>(Notice::Kind::celebrate) == static_cast<int>(ToastKind::celebrate),
              "notices become toasts of the same number");

// Takes off one full stop at most, so "Saved." and "Saved" compare equal. The result points into
// the argument and must not outlive it.
std::string_view without_stop(std::string_view sentence) { return sentence.substr(0, sentence.size() - (sentence.ends_with('.') ? 1 : 0)); }

const ToastLook& look_of(ToastKind kind) { return LOOKS[static_cast<size_t>(kind)]; }

}  // namespace

void toast(const Node* from, ToastKind kind, const Text& text) {
    if (GameToast* toasts = from->tree() ? from->tree()->service<GameToast>() : nullptr) toasts->show(kind, text);
}

GameToast::GameToast() : GuiLayer(LAYER, "GameToast") {
    set_mode(NodeMode::always);
    // Must exist before the Gains below, which keep a reference to it.
    _sounds = add<UiSfx>();
    _stack = add<ColumnBox>(0.0f, "Toasts");
    _gains = add<Gains>(*_sounds);
}

void GameToast::ready() {
    if (GameNet* net = game_net_if_any(this)) connect_session(*net);
}

void GameToast::connect_session(GameNet& net) {
    // Who builds reads in his bar why something is refused.
    const auto builds = [this] {
        const auto* bar = tree()->first<Control>(id("build_bar"));
        return bar && bar->shown_on_screen();
    };
    net.notices.raised.connect(this, [this, builds](const Notice& notice) {
        // Tips take their own way, without a sound or a report. For the rest, the build bar is
        // looked up only when the notice is a refusal.
        if (notice.kind == Notice::Kind::event_tip) event_tip(notice.title, notice.text, notice.good, notice.seconds);
        else show(static_cast<ToastKind>(notice.kind), notice.text, notice.refusal && builds(), notice.tally);
    });
    net.profile.gold_changed.connect(this, [this](int64_t, int64_t delta) { _gains->gold(delta); });
    net.profile.xp_changed.connect(this, [this](int64_t, int64_t delta) { _gains->xp(delta); });
    net.world.restart_announced.connect(this, [this](int64_t at, bool kicked) { show_restart(at, kicked); });
    net.world.restart_cancelled.connect(this, [this] { hide_restart(); });
    net.connection.reconnect_counts_down.connect(this, [this](int seconds) { tell_reconnect(seconds); });
}

// --- toasts ---

void GameToast::show(ToastKind kind, const Text& text, bool readable, const Tally& tally) {
    const ToastLook& look = look_of(kind);
    const std::string shown = text.str();
    (_sounds->*look.sound)();
    // A readable message loses only its toast: the sound has been played, and a warning or error
    // is still reported below.
    if (!readable) push(shown, kind, tally);
    if (GameNet* net = game_net_if_any(this); net && *look.report) net->telemetry.report_ui(look.report, "toast", shown);
}

void GameToast::push(const std::string& text, ToastKind kind, const Tally& tally) {
    if (trimmed(text).empty()) return;
    const ToastLook& look = look_of(kind);
    const double until_s = time_s() + look.seconds;
    const bool refuses = kind == ToastKind::warn || kind == ToastKind::error;
    // A refusal is protected for the first 2 of its 3.2 seconds; most_urgent reads this when there
    // is room for one toast only.
    const double first_until_s = refuses ? time_s() + REFUSAL_READ_S : 0;
    const bool in_lobby = tree() && GameUIState::in_login_scene(*tree());
    // frame turns itself off when nothing is left, so each new toast has to wake it, or it would
    // never run out.
    run_frames();

    // The same again: one toast that adds up, or counts.
    for (size_t i = 0; i < _live.size(); ++i) {
        const bool adds_up = _live[i].tally.add(tally);
        if (!adds_up && _live[i].text != text) continue;
        // Taken out here and put back at the end, with its panel moved likewise, so that _live and
        // the stack keep the same order, oldest first. The renewed toast counts as the newest and
        // is the last to be pushed out.
        Live again = std::move(_live[i]);
        _live.erase(_live.begin() + static_cast<ptrdiff_t>(i));
        again.until_s = until_s;
        again.first_until_s = first_until_s;
        again.of_lobby = in_lobby;
        again.told = false;
        again.said_in = tree() ? GameWindow::uppermost(*tree()) : nullptr;
        again.text = text;
        // The third "No room" reads "No room  ×3". The suffix goes only to the label, while text
        // keeps the bare words, so the next repeat still matches. A tally that adds up shows its
        // new sum instead, and the count stays.
        again.label->set_text(adds_up ? again.tally.text() : Text::plain(text + "  ×" + std::to_string(++again.count)));
        fit(*again.panel, *again.label);
        again.panel->move_before(nullptr);
        _live.push_back(std::move(again));
        return;
    }
    while (_live.size() >= MAX_TOASTS) drop(0);

    _stack->set_gap(UIT::hud_px(8));
    auto* panel = _stack->add<Panel>(StyleBox{.fill = look.fill,
                                              .border = look.text.lightened(0.2f),
                                              .border_width = 1,
                                              .radius = 10,
                                              .shadow = UIT::black(0.35f),
                                              .shadow_size = 6});
    panel->set_pointer_mode(PointerMode::ignore);
    Label* label = add_label(*panel, Text::plain(text), look.font_size * UIT::hud_size(), look.text);
    fit(*panel, *label);
    _live.push_back({panel, label, text, tally, 1, until_s, first_until_s, in_lobby, tree() ? GameWindow::uppermost(*tree()) : nullptr});
    // Only after the toast is in _live, since this goes through that list to place and show it at
    // once, not a frame later.
    keep_clear();
}

// One line, as long as it fits. Above a window there is room for two without margins.
void GameToast::fit(Panel& panel, Label& label) const {
    // Wrapping and the width of an earlier call are undone first, so that min_size below measures
    // the text as a single line.
    label.set_wrap(false);
    label.set_min_width(0);
    const float room = tree() ? toast_text_width(*tree()) : INFINITY;
    // Without a tree the room is infinite and this is false, which also keeps the margin below
    // from asking for the tree.
    const bool wraps = label.min_size().x > room;
    StyleBox box = panel.box();
    box.margin = {UIT::hud_px(12), UIT::hud_px(wraps && toasts_above_window(*tree()) ? 1 : 8)};
    panel.set_box(box);
    if (!wraps) return;
    label.set_wrap(true);
    label.set_min_width(room);
}

void GameToast::take_back(const Text& text) {
    // Compares with the words said last, not with the label, so a toast that shows a count or a
    // sum is found as well.
    const auto said = std::find_if(_live.begin(), _live.end(), [shown = text.str()](const Live& live) { return live.text == shown; });
    if (said != _live.end()) drop(static_cast<size_t>(said - _live.begin()));
}

void GameToast::keep_clear() {
    if (!tree()) return;
    const GameWindow* window = GameWindow::uppermost(*tree());
    const bool above = toasts_above_window(*tree());
    lie_on_top();
    // Room and margins differ above a window, so a change of that refits the toasts that are
    // already there, and does so before the stack is measured for its spot.
    if (std::exchange(_above_window, above) != above)
        for (const Live& live : _live)
            if (live.panel && live.label) fit(*live.panel, *live.label);
    // whole_size includes hidden toasts, so that measure stays the same when the loop below hides
    // some of them.
    const ToastSpot spot = free_toast_spot(*this, _stack->min_size().y, whole_size(), _tip.get());
    _stack->pin(spot.anchor, spot.offset);
    const std::string answer(window ? without_stop(window->answer().str()) : "");
    // The mark stays once set: a toast whose words the window has given as its answer remains
    // hidden after the window closes, until the same is said again.
    for (Live& live : _live) live.told |= !answer.empty() && without_stop(live.text) == answer;
    const Live* alone = spot.for_one ? most_urgent() : nullptr;
    bool any = false;
    for (const Live& live : _live) {
        Panel* panel = live.panel.get();
        if (!panel) continue;
        panel->set_align(spot.side, Align::start);
        // In the title row a toast shows only if the window that is uppermost now was so when it
        // was said. Others are hidden, not dropped, and may return while their time lasts.
        const bool past = spot.in_title_row && live.said_in.get() != window;
        panel->set_shown(!live.told && !past && (!alone || alone == &live));
        any |= panel->shown();
    }
    lie_over(any ? spot.over : nullptr);
}

// The newest; but what was done before a refusal is often told only after it, as with beds that are sown one by one.
const GameToast::Live* GameToast::most_urgent() const {
    // Goes from oldest to newest; a later toast takes over if it is itself a protected refusal, or
    // if the one found so far is not. With an error at second 10 and an info at 10.5, the error
    // stands until 12, then the info. If a window has told them all, the result is null.
    const Live* first = nullptr;
    for (const Live& live : _live)
        if (live.panel && !live.told && (!first || live.first_until_s > time_s() || first->first_until_s <= time_s())) first = &live;
    return first;
}

// What is said is read: not below the dark ground around a window, nor where her spotlight leaves an upright phone dark.
void GameToast::lie_on_top() {
    const GameWindow* window = GameWindow::uppermost(*tree());
    const int least = toasts_above_window(*tree()) ? OVER_GUIDE : LAYER;
    const bool says = !_live.empty() || _line_lost, dark = least == OVER_GUIDE || (window && window->darkens());
    // Over a darkening window of number 40 the layer becomes 41; over one of number 20 it stays at
    // 25, or rises to 30 where toasts stand above the window. With nothing to say it falls back to
    // 25.
    set_number(says && dark ? std::max(least, window->number() + 1) : LAYER);
}

// With those that are hidden now.
Vec2 GameToast::whole_size() const {
    // Widths take the largest and heights add up, with a gap after the last one too: heights of 30
    // and 50 make 96 where hud_px leaves 8 as it is.
    Vec2 size(0);
    for (const Live& live : _live)
        if (const Panel* panel = live.panel.get())
            size = {std::max(size.x, panel->min_size().x), size.y + panel->min_size().y + UIT::hud_px(8)};
    return size;
}

// Words on words are read by nobody.
void GameToast::lie_over(GameWindow* window) {
    const auto show_guide = [](GameWindow& of, bool on) {
        if (auto* line = of.find<Control>("GuideLine")) line->set_opacity(on ? 1 : 0);
    };
    // The window covered before gets its title and guide line back first, or both would stay
    // hidden once the toasts move on. One that is gone reads as null and is skipped.
    if (GameWindow* before = _over.get(); before && before != window) {
        before->show_title(true);
        show_guide(*before, true);
    }
    _over = window;
    if (!window) return;
    window->show_title(false);
    const auto* line = window->find<Control>("GuideLine");
    // The title always gives way, the guide line only where the stack really overlaps it.
    show_guide(*window, !line || line->screen_rect().intersection(_stack->screen_rect()).empty());
}

Rect GameToast::taken() const {
    const Rect toasts = _live.empty() ? Rect() : _stack->screen_rect();
    const Rect tip = _tip && _tip->shown() ? _tip->screen_rect() : Rect();
    // An empty rectangle must not enter the union, as its zeros would stretch it to the screen's
    // corner. Otherwise {700, 80, 200, 40} and {400, 90, 220, 50} give {400, 80, 500, 60}.
    if (toasts.empty() || tip.empty()) return toasts.empty() ? tip : toasts;
    const Vec2 low(std::min(toasts.x, tip.x), std::min(toasts.y, tip.y));
    const Vec2 high(std::max(toasts.x + toasts.w, tip.x + tip.w), std::max(toasts.y + toasts.h, tip.y + tip.h));
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

void GameToast::drop(size_t index) {
    if (Panel* panel = _live[index].panel.get()) panel->free();
    _live.erase(_live.begin() + static_cast<ptrdiff_t>(index));
}

void GameToast::frame(float) {
    if (!_live.empty()) keep_clear();
    const bool in_lobby = GameUIState::in_login_scene(*tree());
    if (Control* tip = _tip.get(); tip && in_lobby) {
        tip->free();  // it is about the valley
    } else if (tip) {
        place_tip(*tip);  // the guide speaks again, he drives backward, or turns the phone
        const GameWindow* window = GameWindow::uppermost(*tree());
        // Only hidden while it touches the window's frame, so it can show again when the window
        // moves or closes.
        tip->set_shown(!window || window->frame_rect().intersection(tip->screen_rect()).empty());
    }
    const double now_s = time_s();
    // Runs backward because drop erases from _live and shifts whatever stands behind that index.
    for (size_t i = _live.size(); i-- > 0;)
        if (now_s >= _live[i].until_s || _live[i].of_lobby != in_lobby) drop(i);  // what was said there is past
    if (_live.empty()) {
        // keep_clear is not called for an empty list, so the title of the covered window and the
        // layer are put back here.
        lie_over(nullptr);
        lie_on_top();
    }
    if (_live.empty() && !_tip) run_frames(false);
}

// --- the tip under the compass ---

void GameToast::event_tip(const Text& title, const Text& body, bool good, float duration) {
    const Node* scene = tree() ? tree()->scene() : nullptr;
    // A tip needs a title and a scene with a SessionHUD outside the lobby; elsewhere it is let go,
    // not kept for later.
    if (trimmed(title.str()).empty() || !scene || GameUIState::in_login_scene(*tree()) || !scene->child("SessionHUD")) return;
    if (_tip) _tip->free();

    auto* tip = add<Panel>(UIT::hud_glass_dark(12), "EventTip");
    _tip = tip;
    tip->join(id("event_tip"));
    tip->set_pointer_mode(PointerMode::ignore);
    auto* lines = tip->add<ColumnBox>(UIT::hud_px(1));
    add_label(*lines, title, 11 * UIT::hud_size(), good ? UIT::C_ONLINE : UIT::C_GOLD)->set_text_align(TextAlign::center);
    if (!trimmed(body.str()).empty()) {
        Label* text = add_paragraph(*lines, body, 10 * UIT::hud_size(), {0.88f, 0.92f, 0.86f, 0.92f});
        text->set_text_align(TextAlign::center);
        text->set_min_width(UIT::hud_px(220));
    }
    // Invisible at first, since it gets its place only when frame calls place_tip.
    tip->set_opacity(0);
    run_frames();
    // Fades in for 0.18 seconds, stays for the duration and fades out in 0.22: 5.9 seconds with
    // the default of 5.5. Once freed, _tip reads as null, which lets frame stop.
    tip->tween()
        .run(0.18f, Ease::linear, [tip](float t) { tip->set_opacity(t); })
        .then()
        .run(
            0.22f, Ease::linear, [tip](float t) { tip->set_opacity(1 - t); }, duration)
        .on_end([tip] { tip->free(); });
}

// As wide as the compass and right below it, or as the picture of what is behind while he drives backward; without either,
// where a compass would be. On an upright phone there are buttons.
void GameToast::place_tip(Control& tip) {
    if (stand_below_hud(tip)) return;
    Control* above = tree()->first<Control>(id("rear_camera"));
    if (!above || !above->shown_on_screen()) above = tree()->first<Control>(id("hud_compass"));
    if (!above && tree()->scene()) above = tree()->scene()->find<Control>("HudCompass");
    if (!above) return tip.pin({0.5f, 0}, {0, UIT::hud_px(EVENT_TOP)});
    const Rect at = above->screen_rect();
    // Centred below the anchor and never narrower than its own text: an anchor at 500, 100 wide,
    // puts a tip of 240 at 430. The left edge is applied last, so it wins when the screen is too
    // narrow for both.
    const float width = std::max(at.w, tip.min_size().x), edge = UIT::hud_px(8);
    const float most_left = tip.gui() ? tip.gui()->size().x - edge - width : INFINITY;  // on an upright phone it hangs at the right
    tip.place({std::max(edge, std::min(at.x + (at.w - width) / 2, most_left)), hud_end_below(*above) + UIT::hud_px(4), width, 0});
}

// --- the server restarts ---

void GameToast::show_restart(int64_t restart_at_unix, bool kicked) {
    _sounds->play_error();
    // A notice that is already closing is not refreshed but replaced by a new one.
    if (_restart && !_restart->leaving()) _restart->refresh(restart_at_unix, kicked);
    else _restart = add<RestartModal>(restart_at_unix, kicked);
}

void GameToast::hide_restart() {
    if (_restart) _restart->free();
}

// --- the line to the server is lost ---

void GameToast::tell_reconnect(int seconds) {
    if (seconds < 0) {
        if (_line_lost) _line_lost->free();
        // Cleared before lie_on_top, which counts a lost line as something to say and would
        // otherwise keep the layer raised.
        _line_lost = nullptr;
        return lie_on_top();
    }
    // The panel is made on the first count and reused for later ones; its place and words are set
    // anew each time, as a window may have opened or closed between.
    if (!_line_lost) {
        auto* panel = add<Panel>(UIT::hud_glass_dark(12), "LineLost");
        panel->set_pointer_mode(PointerMode::ignore);
        _line_text = add_label(*panel, {}, 13 * UIT::hud_size(), UIT::C_GOLD);
        _line_lost = panel;
    }
    // Over the world in the middle; a window is still read, with this at the screen's edge.
    const Gui* gui = tree()->service<Gui>();
    const float below_toasts = gui && UIT::phone_upright(gui->size()) ? 0.4f : 0.25f;
    if (GameWindow::uppermost(*tree())) _line_lost->pin({0.5f, 0}, {0, UIT::hud_px(4)});
    else _line_lost->pin({0.5f, below_toasts});
    // Needs _line_lost to be set already, so that the layer rises above a darkening window even
    // when there are no toasts.
    lie_on_top();
    _line_text->set_text(seconds > 0 ? Text("ui.toast.reconnect_in", {seconds}) : Text("ui.toast.reconnecting"));
}
