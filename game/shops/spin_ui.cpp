#include "game/shops/spin_ui.h"

#include "engine/gui/gui.h"
#include "engine/resources/load.h"
#include "engine/resources/packaged.h"
#include "game/common/session_service.h"
#include "game/effects/sfx.h"
#include "game/shops/spin_prizes.h"
#include "game/ui_kit/game_toast.h"
#include "rules/clothes.h"
#include "session/profile.h"
#include "session/telemetry.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int BETS[] = {1, 3, 5, 10};
constexpr float REEL_LATER_S = 0.25f, ANSWER_S = 10, MACHINE = 400, LOW_MACHINE = 340, BIG_GOLD = 400;
constexpr float CUT[] = {0.3086f, 0.3223f, 0.6904f, 0.7393f};  // where the frame is open
constexpr const char* REFUSALS[] = {"insufficient spins", "invalid bet", "not connected", "sin permisos de admin"};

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

void SpinUI::entering() {
    GameWindow::entering();
    GameNet* net = game_net_if_any(this);
    if (!net || net->action_ok.connected(this)) return;
    net->action_ok.connect(this, [this](Id op, const AnswerPatch& news) {
        if (op == Say::spin_ok) on_answer(news);
    });
    net->refused.connect(this, [this](const std::string& text) {
        if (std::find(std::begin(REFUSALS), std::end(REFUSALS), text) != std::end(REFUSALS)) give_up("ui.spin.refused");
    });
    net->online_changed.connect(this, [this](bool online) {
        if (!online) give_up("ui.spin.no_line");
    });
}

void SpinUI::on_open() { game_net(this).telemetry.report_ui("menu", "spin"); }

// --- building ---

void SpinUI::build(ColumnBox& window) {
    auto* beside = low() ? window.add<RowBox>(UIT::px(16)) : nullptr;
    build_machine(beside ? *static_cast<Node*>(beside) : window);
    ColumnBox& body = beside ? *beside->add<ColumnBox>(UIT::px(12)) : window;
    if (beside) body.set_min_width(UIT::px(300));
    auto* counter = body.add<RowBox>(UIT::px(10));
    _count = add_label(*counter, {}, 16, UIT::C_GOLD);
    _bar = counter->add<ProgressBar>();
    _bar->set_grow(1);
    _bar->set_min_height(UIT::px(14));
    _bar->set_align(Align::fill, Align::center);
    _wait = add_label(body, {}, 13, UIT::C_MUTED);
    auto* buttons = body.add<RowBox>(UIT::px(10), "Foot");
    _bet_button = add_button(*buttons, {}, ButtonLook::wood, [this] { next_bet(); });
    _bet_button->set_grow(1);
    _spin_button = add_button(*buttons, "ui.spin.spin", ButtonLook::gold, [this] { spin(); });
    _spin_button->set_name("SpinBtn");
    _spin_button->set_grow(2);
    for (Button* button : {_bet_button, _spin_button}) button->set_min_height(UIT::px(44));
    _message = add_label(body, {}, 16);
    _message->set_wrap(true);
    _message->set_text_align(TextAlign::center);
    build_admin(body);
    every(0.25f, [this] {
        if (is_open()) show_spins();
    });
}

void SpinUI::build_machine(Node& under) {
    _machine = under.add<Control>("Machine");
    const float size = UIT::px(low() ? LOW_MACHINE : MACHINE);
    _machine->set_min_size(Vec2(size));
    _machine->set_align(Align::center, Align::start);
    const Rect window{size * CUT[0], size * CUT[1], size * (CUT[2] - CUT[0]), size * (CUT[3] - CUT[1])};
    auto* ground = _machine->add<ColorRect>(Color(0.1f, 0.08f, 0.05f));
    ground->place(window);
    Picture* rays = add_art(*_machine, "spin_bg");
    rays->place(window);
    rays->set_opacity(0.18f);
    for (int i = 0; i < 3; ++i) {
        _reels[i] = _machine->add<SpinReel>(i);
        _reels[i]->place({window.x + window.w * static_cast<float>(i) / 3, window.y, window.w / 3, window.h});
        if (i)
            add_art(*_machine, "spin_reel_divider")
                ->place({window.x + window.w * static_cast<float>(i) / 3 - size * 0.006f, window.y, size * 0.012f, window.h});
    }
    add_art(*_machine, "spin_frame_panel")->fill_parent();
    add_art(*_machine, "spin_win_pointer")
        ->place({window.x - size * 0.075f, window.y + window.h / 2 - size * 0.04f, size * 0.08f, size * 0.08f});
    add_art(*_machine, "spin_mascot")->place({0, size * 0.76f, size * 0.24f, size * 0.24f});
}

void SpinUI::build_admin(ColumnBox& column) {
    auto* row = column.add<RowBox>(UIT::px(8));
    _admin = row;
    add_button(*row, Text::plain("SET 19"), ButtonLook::secondary, [this] { game_net(this).profile.send_admin_cmd("spins 19"); });
    for (const char* symbol : {"spins", "jackpot"})
        add_button(*row, Text::plain(std::string("WIN ") + symbol), ButtonLook::secondary, [this, symbol] { spin(symbol); });
}

// --- showing ---

void SpinUI::refresh() {
    const OwnPlayer& me = game_net(this).me;
    _bet_button->set_text({"ui.spin.bet", {bet()}});
    _spin_button->set_disabled(_busy);
    _spin_button->set_text(_busy ? Text::plain("…") : Text("ui.spin.spin"));
    _admin->set_shown(me.is_admin);
    show_spins();
}

void SpinUI::show_spins() {
    GameNet& net = game_net(this);
    const int64_t spins = std::max<int64_t>(0, net.me.spins), cap = net.me.spins_cap > 0 ? net.me.spins_cap : 50;
    _count->set_text(Text::plain(std::to_string(spins) + "/" + std::to_string(cap)));
    _bar->set_value(std::min(1.0f, static_cast<float>(spins) / static_cast<float>(cap)));
    const int64_t at = net.me.spins_regen_at;
    if (spins >= cap || at <= 0) {
        _synced = false;
        return _wait->set_text(spins > cap ? "ui.spin.over_cap" : "ui.spin.full");
    }
    const int64_t left = std::max<int64_t>(0, at - static_cast<int64_t>(net.server_time()));
    if (left > 0) {
        _synced = false;
        return _wait->set_text({"ui.spin.next", {left / 60, left % 60}});
    }
    _wait->set_text("ui.spin.recovering");
    if (!std::exchange(_synced, true)) net.request_sync();
}

void SpinUI::say(Text text, bool prize) {
    if (!_message) return;
    _message->set_text(std::move(text));
    _message->set_text_color(prize ? Color(1, 0.95f, 0.55f) : Color(1, 0.92f, 0.75f));
}

// --- spinning ---

int SpinUI::bet() const { return BETS[_bet]; }

void SpinUI::next_bet() {
    _bet = (_bet + 1) % static_cast<int>(std::size(BETS));
    refresh();
}

void SpinUI::spin(const std::string& force) {
    Profile& me = game_net(this).profile;
    if (_busy) return;
    if (me.spins < bet()) return say("ui.spin.no_spins", false);
    _busy = true;
    say({}, false);
    refresh();
    // What is won is told when the reels rest, not before.
    if (auto* toasts = tree()->service<GameToast>()) toasts->hold_deltas(true);
    me.request_spin(bet(), force);
    after(ANSWER_S, [this, number = ++_number] {
        if (_busy && number == _number && _symbols.empty()) give_up("ui.spin.no_reply");
    });
}

void SpinUI::give_up(Text why) {
    if (!_busy || !_symbols.empty()) return;  // once the answer is there, it is shown
    _busy = false;
    if (auto* toasts = tree() ? tree()->service<GameToast>() : nullptr) toasts->hold_deltas(false);
    say(std::move(why), false);
    refresh_soon();
}

void SpinUI::on_answer(const AnswerPatch& news) {
    if (!inside() || !_symbols.empty()) return;
    _symbols = news.value.reels;
    _rewards = news.value.rewards;
    if (_symbols.size() < 3 || !_reels[0]) return finish();
    _sound->begin();
    for (int i = 0; i < 3; ++i) _reels[i]->spin_to(_symbols[i], REEL_LATER_S * static_cast<float>(i));
    start(id("turning"), [](SpinUI* self) -> Task {
        const auto turning = [&] {
            return std::any_of(self->_reels, self->_reels + 3, [](const SpinReel* reel) { return reel->running(); });
        };
        while (turning()) {
            float fastest = 0;
            for (const SpinReel* reel : self->_reels) fastest = std::max(fastest, reel->speed());
            self->_sound->set_speed(fastest);
            co_await next_frame();
        }
        self->finish();
    }(this));
}

void SpinUI::finish() {
    const std::vector<SpinReward> rewards = std::move(_rewards);
    const bool jackpot = std::find(_symbols.begin(), _symbols.end(), "jackpot") != _symbols.end();
    const ImagePtr symbol = _symbols.empty() ? nullptr : SpinReel::picture_of(_symbols.front());
    _symbols.clear();
    _rewards.clear();
    _busy = false;
    if (auto* toasts = tree()->service<GameToast>()) toasts->hold_deltas(false);

    bool big = jackpot;
    std::string all;
    float delay_s = 0;
    for (const SpinReward& reward : rewards) {
        Text part;
        if (reward.kind == "gold") part = {"ui.spin.reward_gold", {reward.qty}};
        else if (reward.kind == "spins") part = {"ui.spin.reward_spins", {reward.qty}};
        else if (reward.kind == "item") part = Text::plain("+" + std::to_string(reward.qty) + " " + UIT::item_label(reward.id).str());
        else if (reward.kind == "gear") part = {"ui.spin.reward_gear", {ClothingCatalog::display_name(reward.id)}};
        else continue;
        big |= reward.kind == "gear" || (reward.kind == "gold" && reward.qty >= BIG_GOLD);
        all += (all.empty() ? "" : " · ") + part.str();
        _prizes->fly(reward, delay_s);
        delay_s += 0.12f;
    }
    _sound->finish(!all.empty(), jackpot);
    if (all.empty()) say("ui.spin.no_prize", false);
    else {
        say(Text::plain(all), true);
        _prizes->burst(symbol, big);
    }
    if (_machine)
        _machine->tween().run(0.2f, Ease::linear,
                              [machine = _machine, by = big ? 0.04f : 0.015f](float t) { machine->set_scale(1 + by * std::sin(PI * t)); });
    refresh_soon();
}
