/*
 * Sends a typed letter to the server and waits for its word. send() hands the text to telemetry
 * and wait() locks the button; the arrival signal, a refusal, a change of the line or ten seconds
 * without an answer unlock it. Only the arrival empties the field and closes the window, so a
 * letter that failed can be sent again as it stands.
 */
#include "game/hud/report_window.h"

#include "game/common/session_service.h"
#include "game/ui_kit/addresses.h"
#include "game/ui_kit/game_toast.h"
#include "game/ui_kit/widgets.h"
#include "session/telemetry.h"

constexpr float ANSWER_S = 10;

ReportWindow::ReportWindow() : GameWindow("ReportWindow", {.title = "ui.menu.bug.title", .width = 680, .layer = 24}) {}

void ReportWindow::entering() {
    GameWindow::entering();
    GameNet* net = game_net_if_any(this);
    // This one signal stands for all three: they are connected together, so that entering again
    // does not connect them twice.
    if (!net || net->telemetry.bug_report_arrived.connected(this)) return;
    net->telemetry.bug_report_arrived.connect(this, [this] {
        if (!_waiting) return;
        wait(false);
        ++_arrived;
        if (_text) _text->set_text("");
        close();
    });
    net->refused.connect(this, [this](const std::string&) { wait(false); });
    net->online_changed.connect(this, [this](bool) { wait(false); });
}

void ReportWindow::build(ColumnBox& body) {
    add_paragraph(body, "ui.menu.bug.hint", 15);
    _text = UIT::apply_field(body.add<TextField>("ui.menu.bug.placeholder", "BugText"));
    _text->set_several_lines(true);
    _text->set_font_size(static_cast<float>(UIT::pxi(15)));
    _text->set_min_height(UIT::px(180));
    auto* row = body.add<RowBox>(UIT::px(10));
    if (address_given(TILLBROOK_BUG_REPORT_PAGE))
        add_button(*row, "ui.menu.open_discord", ButtonLook::secondary, [] {
            UIT::open_external_url(TILLBROOK_BUG_REPORT_PAGE);
        })->set_grow(1);
    _send = add_button(*row, "ui.menu.bug.send", ButtonLook::gold, [this] { send(_text->text()); });
    _send->set_grow(1);
}

void ReportWindow::on_open() { _text->focus(); }

bool ReportWindow::send(const std::string& text) {
    if (trimmed(text).empty()) return toast(this, ToastKind::warn, "ui.menu.bug_empty"), false;
    // A letter under way bars a second one, and the wait begins only when telemetry has taken the
    // text.
    if (_waiting || !game_net(this).telemetry.bug_report(text)) return false;
    wait(true);
    start(id("answer"), give_up());
    return true;
}

Task ReportWindow::give_up() {
    co_await seconds(ANSWER_S);
    wait(false);
}

void ReportWindow::wait(bool on) {
    _waiting = on;
    // Before build() there is no button; the state is kept all the same, and remade() applies it
    // later.
    if (!_send) return;
    _send->set_disabled(on);
    _send->set_text(on ? "ui.menu.bug.sending" : "ui.menu.bug.send");
}
