#include "game/lobby/login_prefs.h"

#include "base/files.h"
#include "base/json.h"
#include "base/log.h"

LoginPrefs::LoginPrefs(std::unique_ptr<PasswordStore> passwords) : _passwords(std::move(passwords)) {
    Json file;
    if (const auto text = read_file(user_path(FILE), 1u << 20); !text || !parse_json(*text, file)) return;
    username = file["username"].text();
    remember = file["remember"].flag();
    welcome_dismissed = file["welcome_dismissed"].flag();
}

void LoginPrefs::read_password(Callback<void(const std::string&)> found) {
    if (remember && !username.empty()) _passwords->read(username, std::move(found));
}

void LoginPrefs::keep(const std::string& name, bool remember_it) {
    if (name == username && remember_it == remember) return;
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

void LoginPrefs::save() const {
    Json file = Json::object();
    file.set("username", username);
    file.set("remember", remember);
    if (welcome_dismissed) file.set("welcome_dismissed", true);
    if (const FileResult result = write_file(user_path(FILE), file.str()); !result) log_warning("[login] %s", result.error.c_str());
}
