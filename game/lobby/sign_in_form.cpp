/*
 * Checks what was typed, turns the server's refusals into texts beside the right field, and keeps
 * track of a remembered password. One attempt runs in order: a mistake_in_ check, which also
 * trims, then sent(), then accepted() or forget_known_password(). The remembered password counts
 * only for the name in the prefs, so typing another name puts it out of use.
 */
#include "game/lobby/sign_in_form.h"

#include "rules/accounts.h"

SignInForm::SignInForm(LoginPrefs& prefs, const std::string& last_name) : _prefs(prefs) {
    username = prefs.username.empty() ? last_name : prefs.username;
    remember = prefs.remember;
}

std::optional<FormMistake> SignInForm::mistake_in_sign_in() {
    username = trimmed(username);
    if (username.empty()) return FormMistake{FormField::username, "ui.lobby.err.user_pass_required"};
    // The password is not trimmed: spaces in it count.
    if (password.empty()) return FormMistake{FormField::password, "ui.lobby.err.user_pass_required"};
    return {};
}

std::optional<FormMistake> SignInForm::mistake_in_registration() {
    username = trimmed(username);
    email = trimmed(email);
    // The first mistake found is the only one told. With a short name and a bad address, the
    // player hears of the name first and of the address once the rest is right.
    if (text_length(username) < AccountRules::SHORTEST_NAME) return FormMistake{FormField::username, "ui.lobby.err.user_min"};
    if (text_length(password) < AccountRules::SHORTEST_PASSWORD) return FormMistake{FormField::password, "ui.lobby.err.pass_min"};
    if (password != password_again) return FormMistake{FormField::password_again, "ui.lobby.err.pass_mismatch"};
    if (!AccountRules::looks_like_email(email)) return FormMistake{FormField::email, "ui.lobby.err.email_invalid"};
    return {};
}

FormMistake SignInForm::refused_name(const std::string& reason) {
    constexpr std::pair<std::string_view, const char*> KNOWN[] = {{"taken", "ui.lobby.err.user_taken"},
                                                                  {"too_short", "ui.lobby.err.user_too_short"},
                                                                  {"too_long", "ui.lobby.err.user_too_long"},
                                                                  {"email_taken", "ui.lobby.err.email_taken"},
                                                                  {"email_invalid", "ui.lobby.err.email_invalid"}};
    // The prefix picks the field even for a reason that is not in the table: an unlisted one that
    // starts with "email" marks the address, any other the name, both with the general text.
    const FormField field = reason.starts_with("email") ? FormField::email : FormField::username;
    for (const auto& [name, key] : KNOWN)
        if (reason == name) return {field, key};
    return {field, "ui.lobby.err.user_validate"};
}

bool SignInForm::fill_in(const std::string& found) {
    // What the player has typed wins over a password that arrives late, and a password never goes
    // to a name other than the remembered one.
    if (found.empty() || !password.empty() || username != _prefs.username) return false;
    password = _known = found;
    return true;
}

const std::string* SignInForm::known_password() const {
    // Points into the form itself: sent(), accepted() and forget_known_password() may change or
    // empty the string behind it.
    return remember && !_known.empty() && username == _prefs.username ? &_known : nullptr;
}

// Whoever types another name or password is let in by that one or not at all.
void SignInForm::sent() {
    // Compared before keep() is handed the new name. With a known password and another one typed,
    // the known one goes here, and known_password() gives nullptr from then on.
    if (username != _prefs.username || password != _known) _known.clear();
    _prefs.keep(username, remember);
}

void SignInForm::accepted() {
    // One assignment feeds both: the form's known password and the stored one.
    if (remember) _prefs.keep_password(_known = password);
    else password.clear();
    password_again.clear();
}

void SignInForm::forget_known_password(bool also_stored) {
    _known.clear();
    password.clear();
    // Without also_stored only the copies in the form go, and the prefs are left as they are.
    if (also_stored) _prefs.keep_password("");
}
