// PlayPanel: the form through which one comes into the game, and how the server fares. It shows what LobbyFlow knows.
#pragma once

#include "game/lobby/lobby_flow.h"
#include "game/ui_kit/widgets.h"

class CommunitySignIn;

class PlayPanel : public Panel {
public:
    explicit PlayPanel(LobbyFlow& flow, bool low = false);  // the flow outlives it; low: a phone that lies on its side
    void take_keyboard();                                   // to where the player will write or press next

private:
    struct Row {
        Control* all;  // with its caption
        TextField* field;
    };

    void ready() override;
    void build_server(Node& rows, bool low);
    void build_form(Node& rows, bool low);
    void build_buttons(Node& rows, bool low);
    Row add_row(Node& rows, const char* name, const char* caption, const char* placeholder, std::string LoginForm::*value, bool secret);
    void next_field(const TextField* after);
    void mark_mistake(FormField where);
    void refresh_soon();
    void refresh();
    void refresh_server();

    LobbyFlow& _flow;
    Label *_server, *_registered, *_online, *_ping, *_status;
    Panel* _figures;
    ColumnBox* _fields;
    Row _user, _email, _password, _again;
    std::vector<std::pair<TextField*, std::string LoginForm::*>> _bound;
    TextField* _mistaken = nullptr;  // until it is changed, or the other form comes
    bool _signed_up = false;         // the form that was there last
    Button *_show, *_remember, *_sign_in, *_register, *_forgot, *_log_out, *_play;
    RowBox* _actions;
    CommunitySignIn* _community;
    bool _refresh_due = false, _was_signing_up = false, _had_session = false;
};
