/*
 * Runs one spin of the prize wheel at a time, from the press of the button to the prize that is
 * told. spin() sends the bet and sets _busy; the answer comes through action_ok to on_answer(),
 * which keeps it in _symbols and _rewards and turns the reels, and finish() empties both and lets
 * the next spin begin. While _symbols is empty give_up() may end the wait, on a refusal, a lost
 * line or no reply; after that only finish() does. The toasts' gains are held over the same span,
 * so that they do not tell the result early.
 */
#include "game/shops/spin_ui.h"

#include "engine/gui/gui.h"
#include "engine/resources/load.h"
#include "engine/resources/packaged.h"
#include "game/common/session_service.h"
#include "game/effects/sfx.h"
#include "game/shops/spin_prizes.h"
#include "game/ui_kit/gains.h"
#include "game/ui_kit/game_toast.h"
#include "rules/clothes.h"
#include "rules/error_texts.h"
#include "rules/spins.h"
#include "session/profile.h"
#include "session/telemetry.h"

#include <algorithm>
#include <cmath>

namespace {

// The reels start 0.25 s apart, so the third follows the first by 0.5 s. ANSWER_S is how many
// seconds spin() waits for a reply; the machine sizes are lengths before UIT::px(), and gold from
// BIG_GOLD up makes a prize big.
constexpr float REEL_LATER_S = 0.25f, ANSWER_S = 10, MACHINE = 400, LOW_MACHINE = 340, BIG_GOLD = 400;
// Left, top, right and bottom as shares of the machine: at a size of 500 the opening runs from 154
// to 345 across.
constexpr float CUT[] = {0.3086f, 0.3223f, 0.6904f, 0.7393f};  // where the frame is open
constexpr Color DARK_RED{0.42f, 0.06f, 0.06f};
// Compared letter for letter with the text of a refusal. One that is not listed here does not end
// the wait.
constexpr const char* REFUSALS[] = {"insufficient spins", "invalid bet", "not connected", "sin permisos de admin"};

// Art that is not packaged gives a picture without an image instead of a load. The pointer passes
// through, since the frame covers the whole machine with the reels below it.
Picture* add_art(Control& under, const std::string& name) {
    const std::string path = "assets/ui/spin/" + name + ".png";
    auto* picture = under.add<Picture>(packaged().exists(path) ? load<Image>(path) : nullptr, PictureFit::stretch);
    picture->set_pointer_mode(PointerMode::ignore);
    return picture;
}

}  // namespace

SpinUI::SpinUI()
    : GameWindow(
          "SpinUI",
          {.title = "ui.spin.title", .width = 460, .layer = 56, .close_on_ground = true, .own_key = Key::k, .own_touch = TouchPress::spin}),
      _sound(add<SpinSfx>()),
      _prizes(add<SpinPrizes>(number() + 1)) {}

// The window may enter the tree more than once. action_ok is connected first and stands for all
// that follows: if it is connected already, neither the signals nor the timer are set up a second
// time.
void SpinUI::entering() {
    GameWindow::entering();
    GameNet* net = game_net_if_any(this);
    if (!net || net->action_ok.connected(this)) return;
    net->action_ok.connect(this, [this](Id op, const AnswerPatch& news) {
        if (op == Say::spin_ok) on_answer(news);
    });
    // A refusal brings only its text, not what had been asked for, so the text decides whether it
    // concerns a spin.
    net->refused.connect(this, [this](const std::string& text) {
        if (std::find(std::begin(REFUSALS), std::end(REFUSALS), text) != std::end(REFUSALS)) give_up(ErrorI18n::text(text));
    });
    // Four times a second, so that the time to the next spin counts down without any news from the
    // server.
    every(0.25f, [this] {
        if (is_open()) show_spins();
    });
    if (Gui* gui = tree()->service<Gui>())
        gui->resized.connect(this, [this](Vec2) {
            if (is_open()) fit_machine();
        });
    // give_up() ends a wait that has no answer yet. Where the reels already turn it does nothing,
    // and closing brings their result through on_close().
    net->online_changed.connect(this, [this](bool online) {
        if (online) return;
        give_up("ui.spin.no_line");
        close();
    });
}

void SpinUI::on_open() {
    say({}, false);
    fit_machine();
    game_net(this).telemetry.report_ui("menu", "spin");
}

// on_answer() calls this too, for an answer that finds the window closed: the reels are put on
// their symbols without turning, and the prize is told at once.
void SpinUI::on_close() {
    if (_symbols.empty()) return;  // nothing turns; what is asked for is told when it comes
    // The coroutine is stopped first. It calls finish() itself when the reels rest, and one spin
    // must not be finished twice.
    stop(id("turning"));
    for (int i = 0; i < 3; ++i) _reels[i]->rest_on(_last[i]);
    finish();
}

// --- building ---

// The machine is its own frame. Where the screen is small it stands in a window, with its buttons beside or below it.
void SpinUI::build(ColumnBox& window) {
    // Set before anything is built, because build_machine() and fit_machine() go by it.
    _whole = !low() && !UIT::small_screen();
    auto* beside = low() ? window.add<RowBox>(UIT::px(16)) : nullptr;
    build_machine(beside ? *static_cast<Node*>(beside) : window);
    ColumnBox* body = &window;
    if (_whole) {
        title_row().set_shown(false);
        frame_panel().set_box(StyleBox::none());
        auto* plate = _machine->add<CenterBox>();
        // Here the controls lie on the machine itself, on a plate of 68 % of its width and 22 % of
        // its height near the lower edge.
        plate->set_anchors({0.16f, 0.76f, 0.84f, 0.98f});
        body = plate->add<ColumnBox>(UIT::px(5));
        add_close();
    } else if (beside) {
        body = beside->add<ColumnBox>(UIT::px(12));
        body->set_min_width(UIT::px(300));
    }
    build_controls(*body);
    auto* below = (_whole ? window : *body).add<Control>();  // its room stays: a button never moves from under the finger
    below->set_min_height(UIT::px(_whole ? 46 : 56));
    build_message(*below);
}

void SpinUI::build_controls(ColumnBox& column) {
    // Whatever goes through here also lands in _wide, by which fit_machine() gives the controls
    // one common width.
    const auto add_wide = [&](Button* button, float height, float letters) {
        button->set_min_height(UIT::px(height));
        button->set_font_size(static_cast<float>(UIT::pxi(letters)));
        button->set_focusable(false);
        _wide.push_back(button);
        return button;
    };
    // The pointers of an earlier build must go, or fit_machine() would still write to those
    // controls.
    _wide.clear();
    _bet_button = add_wide(add_button(column, {}, ButtonLook::gold, [this] { next_bet(); }), 44, 20);
    paint(_bet_button, {0.98f, 0.78f, 0.18f}, {1, 0.84f, 0.22f}, {0.45f, 0.28f, 0.08f}, {0.22f, 0.12f, 0.04f});
    _bar = column.add<ProgressBar>();
    _bar->set_box({.fill = {0.18f, 0.14f, 0.1f, 0.96f}, .border = UIT::C_GOLD, .border_width = 2, .radius = 999, .margin = 4});
    _bar->set_fill({.fill = {0.35f, 0.78f, 0.42f}, .radius = 999});
    _bar->set_min_height(UIT::px(30));
    _wide.push_back(_bar);
    _count = add_label(*_bar, {}, 17, UIT::white());
    _count->fill_parent();
    _count->set_face(FontFace::bold);
    _count->set_text_align(TextAlign::center);
    _count->set_outline(UIT::black(0.7f), 1.5f);
    _wait = add_label(column, {}, 13, {1, 0.96f, 0.82f});
    _wait->set_text_align(TextAlign::center);
    _wait->set_outline(UIT::black(0.6f), 1.5f);
    _spin_button = add_wide(add_button(column, "ui.spin.spin", ButtonLook::danger, [this] { spin(); }), 54, 26);
    _spin_button->set_name("SpinBtn");
}

// Also while it is disabled: it turns, and is not out of order.
void SpinUI::paint(Button* button, const Color& fill, const Color& hover, const Color& border, const Color& ink) {
    StyleBox box{.fill = fill,
                 .border = border,
                 .border_width = 3,
                 .radius = 14,
                 .shadow = UIT::black(0.4f),
                 .shadow_size = 4,
                 .shadow_offset = {0, 2},
                 .margin = 10};
    // Both loops use the same box; only its fill is changed in between.
    for (const ControlState state : {ControlState::normal, ControlState::pressed, ControlState::disabled}) button->set_box(state, box);
    box.fill = hover;
    for (const ControlState state : {ControlState::hover, ControlState::hover_pressed}) button->set_box(state, box);
    for (const ControlState state :
         {ControlState::normal, ControlState::hover, ControlState::pressed, ControlState::hover_pressed, ControlState::disabled})
        button->set_text_color(state, ink);
    button->set_text_shadow(UIT::black(0), {0, 0});
}

// What was won stands below the machine, in the place of the keepers' buttons.
void SpinUI::build_message(Control& under) {
    // The message and the administrators' row share the same room, and refresh() shows at most one
    // of them.
    _said = under.add<Panel>(StyleBox{.fill = {0.08f, 0.07f, 0.05f, 0.92f},
                                      .border = UIT::C_GOLD,
                                      .border_width = 2,
                                      .radius = 10,
                                      .margin = {UIT::px(8), UIT::px(4)}},
                             "Said");
    _message = add_label(*_said, {}, 16);
    _message->set_wrap(true);
    _message->set_text_align(TextAlign::center);
    auto* row = under.add<RowBox>(UIT::px(6));
    _admin = row;
    const auto add = [&](const char* text, const char* tooltip, Callback<void()> pressed) {
        add_button(*row, Text::plain(text), ButtonLook::secondary, std::move(pressed))->set_tooltip(tooltip);
    };
    add("SET 19", "ui.spin.admin_set", [this] { game_net(this).profile.send_admin_cmd("spins 19"); });
    // These go through the ordinary spin(), so the bet and the check of the spins left apply to
    // them as well.
    add("WIN spins", "ui.spin.admin_spins", [this] { spin("spins"); });
    add("WIN jackpot", "ui.spin.admin_jackpot", [this] { spin("jackpot"); });
}

// The order of adding matters: first the window with the reels, then the frame whose opening
// leaves them visible, then the pointer and the mascot on top.
void SpinUI::build_machine(Node& under) {
    _machine = under.add<Control>("Machine");
    _machine->set_pointer_mode(PointerMode::take);
    _machine->set_align(Align::center, Align::start);
    auto* window = _machine->add<ColorRect>(Color(0.94f, 0.9f, 0.82f));
    window->set_anchors({CUT[0], CUT[1], CUT[2], CUT[3]});
    Picture* rays = add_art(*window, "spin_bg");
    rays->fill_parent();
    rays->set_opacity(0.18f);
    auto* reels = window->add<RowBox>(UIT::px(3));
    reels->fill_parent(Sides(UIT::px(2)));
    for (int i = 0; i < 3; ++i) {
        if (i) reels->add<ColorRect>(Color(0.72f, 0.55f, 0.2f, 0.95f))->set_min_width(UIT::px(3));
        auto* column = reels->add<Panel>(StyleBox{.fill = {0.98f, 0.95f, 0.88f, 0.98f},
                                                  .border = {0.55f, 0.38f, 0.2f},
                                                  .border_width = 2,
                                                  .radius = 8,
                                                  .margin = Sides(UIT::px(3))});
        column->set_grow(1);
        _reels[i] = column->add<SpinReel>(i);
        // _last holds the answer from the moment it arrives. Reels that are built anew in the
        // middle of a spin therefore stand on its outcome, and the coroutine in on_answer() finds
        // nothing left to wait for.
        _reels[i]->rest_on(_last[i]);
    }
    add_art(*_machine, "spin_frame_panel")->fill_parent();
    // The height at which the winning row stands: (0.3223 + 0.7393) / 2 = 0.5308. The pointer is
    // hung there on the left edge of the opening, 34 outside and 8 inside.
    const float middle = (CUT[1] + CUT[3]) / 2;
    add_art(*_machine, "spin_win_pointer")
        ->set_anchors({CUT[0], middle, CUT[0], middle}, {-UIT::px(34), -UIT::px(22), UIT::px(8), UIT::px(22)});
    add_art(*_machine, "spin_mascot")->set_anchors({0.02f, 0.78f, 0.22f, 0.98f});
    // Only the machine that stands alone bears its own name, as build() hid the title row for it.
    if (!_whole) return;
    Label* name = add_label(*_machine, "ui.spin.title", 24, {1, 0.95f, 0.85f});
    name->set_face(FontFace::bold);
    name->set_anchors({0.12f, 0.165f, 0.88f, 0.255f});
    name->set_text_align(TextAlign::center);
    name->set_outline({0.35f, 0.1f, 0.06f, 0.9f}, 2);
}

void SpinUI::add_close() {
    // The local variable hides the method of the same name, hence this->close() in the callback.
    Button* close = add_close_button(*_machine, [this] { this->close(); });
    close->set_anchors({0.87f, 0.02f, 0.87f, 0.02f}, {0, 0, UIT::px(48), UIT::px(48)});
    paint(close, {0.82f, 0.14f, 0.14f}, {0.92f, 0.2f, 0.16f}, UIT::C_GOLD, UIT::white());
    close->set_font_size(static_cast<float>(UIT::pxi(18)));
}

// As large as the screen allows, with room below for what was won.
void SpinUI::fit_machine() {
    const Gui* gui = tree()->service<Gui>();
    // Also reached before anything has been built, when there is no machine to fit.
    if (!gui || !_machine) return;
    const Vec2 screen = gui->size() / UIT::ui_scale();
    // Counted in units before scaling. A screen of 1280 x 720 gives min(1256, 644) = 644; one 500
    // high would give 424 and is raised to 520.
    const float size = _whole ? std::clamp(std::min(screen.x - 24, screen.y - 76), 520.0f, 740.0f) : low() ? LOW_MACHINE : MACHINE;
    _machine->set_min_size(Vec2(UIT::px(size)));
    if (!_whole) return _said->fill_parent();
    set_size(size, 0);
    const float width = UIT::px(0.42f * size);
    // One width for the bet, the bar and the spin button, 270 at a size of 644, which stays within
    // the plate's 68 %.
    for (Control* control : _wide) control->set_min_width(width);
    _said->pin({0.5f, 0}, {}, {width, UIT::px(44)});
    _admin->pin({0.5f, 0});
}

// --- showing ---

void SpinUI::refresh() {
    const OwnPlayer& me = game_net(this).me;
    _bet_button->set_text({"ui.spin.bet", {bet()}});
    _spin_button->set_disabled(_busy);
    _spin_button->set_text(_busy ? Text::plain("…") : Text("ui.spin.spin"));
    if (_busy) paint(_spin_button, {0.55f, 0.1f, 0.1f}, {0.7f, 0.12f, 0.12f}, DARK_RED, UIT::white());
    else paint(_spin_button, {0.82f, 0.14f, 0.14f}, {0.92f, 0.2f, 0.16f}, DARK_RED, UIT::white());
    // This comes before the line for _admin, which reads whether the message is shown.
    _said->set_shown(!_message->text().empty());
    _admin->set_shown(me.is_admin && !_said->shown());
    show_spins();
}

void SpinUI::show_spins() {
    GameNet& net = game_net(this);
    auto* toasts = tree()->service<GameToast>();
    // Spins that were won but not yet told are taken off, or the count would give the prize away
    // while the reels turn: 12 spins with 5 held show as 7. Without a cap from the server 50 is
    // used.
    const int64_t spins = std::max<int64_t>(0, net.me.spins - (toasts ? toasts->gains().held_spins() : 0)),
                  cap = net.me.spins_cap > 0 ? net.me.spins_cap : 50;
    _count->set_text(Text::plain(std::to_string(spins) + "/" + std::to_string(cap)));
    // There may be more spins than the cap; the bar then stays full while the label shows the true
    // count.
    _bar->set_value(std::min(1.0f, static_cast<float>(spins) / static_cast<float>(cap)));
    const int64_t at = net.me.spins_regen_at;
    if (spins >= cap || at <= 0) {
        _synced = false;
        return _wait->set_text(spins > cap ? "ui.spin.over_cap" : "ui.spin.full");
    }
    // Seconds by the server's clock, not the device's. 125 left are shown as 2 and 5, minutes and
    // seconds.
    const int64_t left = std::max<int64_t>(0, at - static_cast<int64_t>(net.server_time()));
    if (left > 0) {
        _synced = false;
        return _wait->set_text({"ui.spin.next", {left / 60, left % 60}});
    }
    _wait->set_text("ui.spin.recovering");
    // The spin is due, but only the server can grant it. std::exchange lets the first call through
    // and none after it; without that this would ask four times a second. The branches above set
    // _synced back.
    if (!std::exchange(_synced, true)) net.request_sync();
}

void SpinUI::say(Text text, bool prize) {
    // There is no label before the first build, and the text is then dropped.
    if (!_message) return;
    _message->set_text(std::move(text));
    _message->set_text_color(prize ? Color(1, 0.95f, 0.55f) : Color(1, 0.92f, 0.75f));
    refresh_soon();
}

// --- spinning ---

int SpinUI::bet() const { return Spins::BETS[_bet]; }

// Allowed while the reels turn, too: the running spin was sent with the bet of its own moment.
void SpinUI::next_bet() {
    _bet = (_bet + 1) % static_cast<int>(std::size(Spins::BETS));
    refresh();
}

void SpinUI::spin(const std::string& force) {
    Profile& me = game_net(this).profile;
    if (_busy) return;
    if (me.spins < bet()) return say(force.empty() ? "ui.spin.no_spins" : "ui.spin.no_spins_admin", false);
    // Set before the request goes out, so that a second press finds the spin already under way.
    _busy = true;
    say({}, false);
    refresh();
    // What is won is told when the reels rest, not before.
    if (auto* toasts = tree()->service<GameToast>()) toasts->gains().hold(true);
    me.request_spin(bet(), force);
    // The number ties this timer to its own request. If spin 1 is refused after one second and
    // spin 2 is asked for soon after, the timer of spin 1 finds number 2 and leaves it alone.
    after(ANSWER_S, [this, number = ++_number] {
        if (_busy && number == _number && _symbols.empty()) give_up("ui.spin.no_reply");
    });
}

void SpinUI::give_up(Text why) {
    if (!_busy || !_symbols.empty()) return;  // once the answer is there, it is shown
    _busy = false;
    if (auto* toasts = tree() ? tree()->service<GameToast>() : nullptr) toasts->gains().hold(false);
    say(std::move(why), false);
    refresh_soon();
}

void SpinUI::on_answer(const AnswerPatch& news) {
    // An answer that comes while another is still being shown is dropped; _symbols marks that
    // span.
    if (!inside() || !_symbols.empty()) return;
    _symbols = news.value.reels;
    _rewards = news.value.rewards;
    // With fewer than three symbols, or before the reels were ever built, nothing can turn. The
    // rewards are told all the same.
    if (_symbols.size() < 3 || !_reels[0]) return finish();
    _busy = true;  // also when it had been given up
    // All spins among the rewards are added up and held back: 5 and 10 make 15, which show_spins()
    // subtracts until finish() lets go.
    int64_t spins = 0;
    for (const SpinReward& reward : _rewards)
        if (reward.kind == "spins") spins += reward.qty;
    if (auto* toasts = tree()->service<GameToast>()) toasts->gains().hold(true, spins);
    say({}, false);
    // Stored before the window is looked at, since on_close() and build_machine() both take the
    // symbols from here.
    for (int i = 0; i < 3; ++i) _last[i] = _symbols[i];
    if (!is_open()) return on_close();
    _sound->begin();
    for (int i = 0; i < 3; ++i) _reels[i]->spin_to(_last[i], REEL_LATER_S * static_cast<float>(i));
    // The window is handed over as a parameter and not captured: the lambda is gone after this
    // statement, while the coroutine lives on and keeps its parameters.
    start(id("turning"), [](SpinUI* self) -> Task {
        const auto turning = [&] {
            return std::any_of(self->_reels, self->_reels + 3, [](const SpinReel* reel) { return reel->running(); });
        };
        while (turning()) {
            float fastest = 0;
            for (const SpinReel* reel : self->_reels) fastest = std::max(fastest, reel->speed());
            // The sound follows the fastest reel, so it does not fade with the first one while the
            // others still run.
            self->_sound->set_speed(fastest);
            co_await next_frame();
        }
        self->finish();
    }(this));
}

void SpinUI::finish() {
    // Taken out before anything is announced, so that the window is already idle, and its button
    // free, when the messages refresh it.
    const std::vector<SpinReward> rewards = std::move(_rewards);
    const bool jackpot = std::find(_symbols.begin(), _symbols.end(), "jackpot") != _symbols.end();
    // Read before _symbols is cleared below. The first reel's symbol is the one that bursts.
    const ImagePtr symbol = _symbols.empty() ? nullptr : SpinReel::picture_of(_symbols.front());
    _symbols.clear();
    _rewards.clear();
    _busy = false;
    if (auto* toasts = tree()->service<GameToast>()) toasts->gains().hold(false);

    bool big = jackpot;
    std::string all;
    float delay_s = 0;
    // Every reward of a known kind adds to the text and flies off 0.12 s after the one before: at
    // 0, 0.12 and 0.24 s for three. Another kind is passed over, and if nothing else was won the
    // result reads as no prize.
    for (const SpinReward& reward : rewards) {
        Text part;
        if (reward.kind == "gold") part = {"ui.spin.reward_gold", {reward.qty}};
        else if (reward.kind == "spins") part = {"ui.spin.reward_spins", {reward.qty}};
        else if (reward.kind == "item") part = Text::plain("+" + std::to_string(reward.qty) + " " + UIT::item_label(reward.id).str());
        else if (reward.kind == "gear") part = {"ui.spin.reward_gear", {ClothingCatalog::display_name(reward.id)}};
        else continue;
        // Gear is big, and so is gold from 400 in a single reward: two of 200 are not. Items and
        // spins count as big only with a jackpot.
        big |= reward.kind == "gear" || (reward.kind == "gold" && reward.qty >= BIG_GOLD);
        all += (all.empty() ? "" : " · ") + part.str();
        _prizes->fly(reward, delay_s);
        delay_s += 0.12f;
    }
    _sound->finish(!all.empty(), jackpot);
    const Text result = all.empty() ? Text("ui.spin.no_prize") : Text::plain(all);
    say(result, !all.empty());
    if (!all.empty()) _prizes->burst(symbol, big);
    // The message inside a closed window is not seen, so a toast carries it.
    if (!is_open())
        toast(this, all.empty() ? ToastKind::info : ToastKind::success, Text::pattern("%s: %s", {Text("ui.spin.title"), result}));
    // Half a sine wave: the machine swells to 1.04 or 1.015 of its size at the middle of the 0.2 s
    // and ends at 1 again.
    if (_machine)
        _machine->tween().run(0.2f, Ease::linear,
                              [machine = _machine, by = big ? 0.04f : 0.015f](float t) { machine->set_scale(1 + by * std::sin(PI * t)); });
    refresh_soon();
}
