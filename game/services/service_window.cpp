/*
 * Carries one request to the server from the press of a button to the words that tell how it went.
 * ask() notes the answer it waits for and sends the request; the handlers connected in entering(),
 * or the timer of ask(), then close the wait through end_wait(). All of them write to one status
 * line, where news hides the hint until the news is empty.
 */
#include "game/services/service_window.h"

#include "game/common/session_service.h"
#include "game/ui_kit/widgets.h"
#include "records/messages/news.h"
#include "rules/error_texts.h"

#include <utility>

void set_deed(Button* button, Text text, bool possible, bool main) {
    UIT::apply_btn(button, possible && main);
    button->set_text_color(ControlState::disabled, UIT::C_TEXT.with_alpha(0.7f));
    button->set_text(std::move(text));
    button->set_disabled(!possible);
}

void ServiceWindow::entering() {
    GameWindow::entering();
    GameNet* net = game_net_if_any(this);
    if (!net || net->action_ok.connected(this)) return;
    net->action_ok.connect(this, [this](Id op, const AnswerPatch&) {
        if (!waiting() || op != _waits_for) return;
        // Taken out before the wait ends and run last, so a follow-up that calls ask() finds the
        // window free and does not have its own _then overwritten.
        Callback<void()> then = std::exchange(_then, {});
        end_wait(_done, UIT::C_ONLINE);
        if (then && is_open()) then();
    });
    net->refused.connect(this, [this, net](const std::string& text) {
        if (!text.empty() && net->is_online()) end_wait(ErrorI18n::text(text), UIT::C_WARN);
    });
    net->online_changed.connect(this, [this](bool online) {
        if (online) say({}, UIT::C_MUTED);  // what was said of the lost line is past
        else if (waiting()) end_wait(ErrorI18n::text("not connected"), UIT::C_WARN);
    });
}

Label* ServiceWindow::add_status(Node& parent) {
    _status = add_paragraph(parent, {}, 14, UIT::C_HUD_GOLD);
    _status->set_text_align(TextAlign::center);
    _status->set_min_height(UIT::px(20));
    _status->set_name("Status");
    show_status();
    return _status;
}

void ServiceWindow::set_hint(Text hint) {
    _hint = std::move(hint);
    show_status();
}

void ServiceWindow::say(Text news, const Color& color) {
    _news = std::move(news);
    _color = color;
    show_status();
}

void ServiceWindow::show_status() {
    if (!_status) return;
    _status->set_text(_news.empty() ? _hint : _news);
    _status->set_text_color(_news.empty() ? UIT::C_MUTED : _color);
}

void ServiceWindow::ask(Text meanwhile, Id answer, Text done, const Callback<void()>& request, Callback<void()> then) {
    constexpr float ANSWER_S = 5;
    if (waiting()) return;
    _waits_for = answer;
    _done = std::move(done);
    _then = std::move(then);
    say(std::move(meanwhile));
    // The number tells this timer from later ones: if request 1 is answered and request 2 begins
    // within the five seconds, timer 1 finds 1 != 2 and leaves request 2 alone.
    after(ANSWER_S, [this, number = ++_wait_number] {
        if (!waiting() || number != _wait_number) return;
        end_wait("ui.service.no_reply", UIT::C_WARN);
        game_net(this).request_sync();  // shows what really happened
    });
    request();  // may be refused at once
    refresh_soon();
}

// The wait is cleared even when the window is closed, or a reopened window would still count as
// waiting and ask() would do nothing. Only the words are dropped then.
void ServiceWindow::end_wait(Text news, const Color& color) {
    _waits_for = {};
    if (!is_open()) return;
    say(std::move(news), color);
    refresh_soon();
}
