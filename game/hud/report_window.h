// ReportWindow: the letter to the makers. What was written stays until the server has it.
#pragma once

#include "game/ui_kit/game_window.h"

class ReportWindow : public GameWindow {
public:
    ReportWindow();

    bool send(const std::string& text);  // false: nothing to send, or no line
    bool waiting() const { return _waiting; }
    int arrived() const { return _arrived; }  // so many letters were taken

private:
    void build(ColumnBox& body) override;
    void entering() override;
    void on_open() override;
    void remade() override { wait(_waiting); }
    void wait(bool on);
    Task give_up();

    TextField* _text = nullptr;
    Button* _send = nullptr;
    bool _waiting = false;  // for the server's word
    int _arrived = 0;
};
