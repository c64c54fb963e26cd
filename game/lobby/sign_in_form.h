// What is typed to sign in or to register, what is missing or wrong in it, and the password that this device remembers.
// LobbyFlow owns it, sends it, and says what the server made of it; views write its texts.
#pragma once

#include "base/text.h"
#include "game/lobby/login_prefs.h"

#include <optional>

enum class FormField : uint8_t { username, email, password, password_again, terms };

struct FormMistake {
    FormField field;
    Text why;
};

struct LoginForm {
    std::string username, email, password, password_again;
    bool remember = false;
};

class SignInForm : public LoginForm {
public:
    SignInForm(LoginPrefs& prefs, const std::string& last_name);  // the prefs outlive it
    using LoginForm::operator=;

    // Spaces around names go before they are looked at.
    std::optional<FormMistake> mistake_in_sign_in();
    std::optional<FormMistake> mistake_in_registration();
    static FormMistake refused_name(const std::string& reason);  // or address: what the server has against it

    // --- The remembered password ---
    bool fill_in(const std::string& password);     // as the keyring has it; false: the player was faster
    const std::string* known_password() const;     // signs the typed name in by itself; nullptr: none does
    void sent();                                   // by the player's own hand
    void accepted();                               // what was sent
    void forget_known_password(bool also_stored);  // it was refused

private:
    LoginPrefs& _prefs;
    std::string _known;  // of the remembered name, known to be right
};
