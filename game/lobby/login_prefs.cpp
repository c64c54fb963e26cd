/*
 * Loads the sign-in preferences on construction and saves them when keep() or dismiss_welcome()
 * changes them, while passwords go to the store under the account's name.
 */
#include "game/lobby/login_prefs.h"

#include "base/settings.h"

TB_FIELDS(LoginFile, TB_FIELD(username), TB_FIELD(remember), TB_FIELD(welcome_dismissed))

LoginPrefs::LoginPrefs(std::unique_ptr<PasswordStore> passwords) : _passwords(std::move(passwords)) {
    load_settings<LoginFile>(FILE, *this);
}

void LoginPrefs::read_password(Callback<void(const std::string&)> found) {
    if (remember && !username.empty()) _passwords->read(username, std::move(found));
}

void LoginPrefs::keep(const std::string& name, bool remember_it) {
    if (name == username && remember_it == remember) return;
    // Has to come before the new name is set, for the old password is removed under the old name.
    if (remember) _passwords->write(username, "");
    username = name;
    remember = remember_it;
    save();
}

void LoginPrefs::keep_password(const std::string& password) {
    if (remember) _passwords->write(username, password);
}

void LoginPrefs::dismiss_welcome() {
    welcome_dismissed = true;
    save();
}

void LoginPrefs::save() const { save_settings<LoginFile>(FILE, *this); }
