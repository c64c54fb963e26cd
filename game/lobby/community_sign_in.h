// CommunitySignIn: one button in place of name and password. It asks the server for a page, shows that in the browser, and
// asks every two seconds whether the player has agreed there.
#pragma once

#include "game/lobby/lobby_flow.h"
#include "game/ui_kit/widgets.h"

class CommunitySignIn : public ColumnBox {
public:
    explicit CommunitySignIn(LobbyFlow& flow);  // the flow outlives it

    bool waiting() const { return !_token.empty(); }

private:
    void ready() override;
    void refresh();
    void press();
    void show_page(const std::string& address, const std::string& token);
    Task ask_again();
    void stop();

    LobbyFlow& _flow;
    Button* _button;
    Label* _terms;
    bool _asked = false;  // an address is due, and opened once
    std::string _token;
};
