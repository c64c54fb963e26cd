// LobbyFlow: the way from the first screen to the door of the world, as a state machine that knows no control: signing
// in, registering in two steps, finishing a character, looking on as a spectator, and when the world may be loaded.
// Views show its state and call what the player does; `changed` tells them to look again. Sentences to the player go
// through the session's notices.
//
// While the lobby is open a known account looks on: it is online, but not in the world. Entering makes its session a
// full one. Whatever fails on the way ends where the player can go on, with all that was typed and chosen.
#pragma once

#include "game/lobby/sign_in_form.h"
#include "session/game_net.h"

enum class RegisterStep : uint8_t { none, checking, character };

class LobbyFlow : public Tracked {
public:
    LobbyFlow(GameNet& net, LoginPrefs& prefs);  // both outlive it
    void poll(double delta_s);                   // once a frame

    // --- written by the views ---
    SignInForm form;
    Gender gender = Gender::male;
    Appearance look;
    bool terms_accepted = false;

    // --- what shows ---
    RegisterStep step() const { return _step; }
    bool signing_up() const { return _signing_up; }
    bool finishing_character() const { return _finishing; }  // of an account that has none yet
    bool has_session() const;
    bool busy() const { return _waiting != Waiting::nothing; }
    bool may_log_out() const;
    Text status() const;
    void wait_outside(Text why);  // the player does something elsewhere; empty: no longer

    // --- what the player does ---
    void press_play();  // the large button: enter, or sign in
    void press_sign_in();
    void press_register();  // opens the registration, then sends it
    void press_have_account();
    void forgot_password();
    void confirm_character();
    void back_from_character();
    void log_out();

    // --- the world ---
    Signal<> entry_begun;      // the session is a full one: load the world
    Signal<> entry_cancelled;  // and show none
    void entry_failed();       // told by whoever loads it

    Signal<> changed;
    Signal<FormField> mistaken;                      // what is missing or wrong there has been said
    Signal<const Text&> greeted;                     // after the first sign-in
    Signal<const std::string&, bool> update_wanted;  // the server's version; whether it insists

private:
    enum class Waiting : uint8_t { nothing, sign_in, name_check, registration, completion, session, world };

    const Connection& connection() const { return _net.connection; }
    Connection& connection() { return _net.connection; }
    bool looks_on() const;
    bool refuse_old_client();
    void refuse(const FormMistake& mistake);
    void enter();
    void begin_entry();
    void wait_for(Waiting what);
    void stop_waiting();
    void open_creator(bool finishing);
    void line_lost();
    void look_on_if_due(double delta_s);
    void greet();
    void end_session();

    void on_authenticated();
    void on_username_checked(bool available, const std::string& reason);
    void on_error(const std::string& text);

    GameNet& _net;
    RegisterStep _step = RegisterStep::none;
    Waiting _waiting = Waiting::nothing;
    bool _signing_up = false, _finishing = false, _greeted = false;
    bool _enters_then = false;        // after signing in
    bool _may_be_registered = false;  // the line broke before the answer came
    double _answer_left = 0, _ping_left = 0;
    Text _outside;
    Text _unsaid;    // an error that the session has not told the player itself
    Text _sent_out;  // why: whoever was away from the screen reads it, too

    bool _asked_to_look_on = false, _stay_signed_out = false, _town_restarts = false;
    double _retry_left = 0;
    int _tries = 0;
};
