// What the sign-in form remembers on this device: login_prefs.json, and the password in the system's keyring.
#pragma once

#include "game/lobby/password_store.h"

#include <string>

struct LoginFile {
    std::string username;
    bool remember = false, welcome_dismissed = false;
};

class LoginPrefs : private LoginFile {
public:
    static constexpr const char* FILE = "login_prefs.json";

    explicit LoginPrefs(std::unique_ptr<PasswordStore> passwords = system_password_store());

    using LoginFile::remember, LoginFile::username, LoginFile::welcome_dismissed;  // read freely

    // Answers later, with "" when none is remembered.
    void read_password(Callback<void(const std::string&)> found);
    // Another name than before, or no wish to remember: the earlier name's password goes.
    void keep(const std::string& name, bool remember_it);
    // Of this name, once the server has accepted it; "" when it no longer does.
    void keep_password(const std::string& password);
    void dismiss_welcome();

private:
    void save() const;
    std::unique_ptr<PasswordStore> _passwords;
};
