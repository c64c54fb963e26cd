// ServiceWindow: a window in which one asks the server for something and reads, on the same page, how it went.
//
//   ask("ui.fac.upgrading", id("upgrade_ok"), "ui.fac.upgraded", [this] { game_net(this).plots.upgrade_facility(_slot, silo); });
//
// One request is under way at a time, so nothing is paid twice: its answer, a refusal, a lost line or the time ends it.
#pragma once

#include "game/ui_kit/game_window.h"

// What a button would do now, or why it does nothing. It has the main look only while it can be pressed.
void set_deed(Button* button, Text text, bool possible, bool main = true);

class ServiceWindow : public GameWindow {
public:
    using GameWindow::GameWindow;
    bool waiting() const { return _waits_for != Id(); }
    const Text& status() const { return _news.empty() ? _hint : _news; }
    Text answer() const override { return status(); }

protected:
    void entering() override;
    void on_open() override { say({}); }

    Label* add_status(Node& parent);
    void set_hint(Text hint);                                   // what stands there when there is no news
    void say(Text news, const Color& color = UIT::C_HUD_GOLD);  // until the next news; empty: back to the hint
    // `then` follows only when it worked.
    void ask(Text meanwhile, Id answer, Text done, const Callback<void()>& request, Callback<void()> then = {});

private:
    void end_wait(Text news, const Color& color);
    void show_status();

    Label* _status = nullptr;
    Text _hint, _news, _done;
    Color _color;
    Id _waits_for;  // the answer that says that it worked
    Callback<void()> _then;
    uint32_t _wait_number = 0;
};
