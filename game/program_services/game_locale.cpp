#include "game/program_services/game_locale.h"

#include "base/files.h"
#include "base/json.h"
#include "base/log.h"
#include "engine/resources/packaged.h"

#ifdef __EMSCRIPTEN__
#include <emscripten.h>
#endif

#include <cstdlib>

namespace {

constexpr const char* SETTINGS_FILE = "locale_settings.json";
constexpr const char* TABLES[] = {"ui", "items", "quests", "npcs", "errors", "achievements"};

bool supported(std::string_view code) {
    for (const char* known : GameLocale::SUPPORTED)
        if (code == known) return true;
    return false;
}

}  // namespace

GameLocale::GameLocale(std::string_view system_language) : Node("GameLocale") {
    load_tables();
    Json settings;
    if (const auto text = read_file(user_path(SETTINGS_FILE)); text && !parse_json(*text, settings)) settings = Json();
    _user_set = settings["user_set"].flag();
    const std::string& chosen = settings["locale"].text();
    apply(normalized(_user_set && supported(chosen) ? std::string_view(chosen) : system_language));
}

void GameLocale::load_tables() {
    for (const char* name : TABLES) {
        const std::string path = std::string("locale/") + name + ".csv";
        const auto csv = packaged().read(path);
        if (!csv || translations().add_csv(*csv) == 0) log_warning("[locale] no texts in %s", path.c_str());
    }
}

void GameLocale::apply(const char* code) {
    _current = code;
    translations().set_language(code);
    locale_changed.emit(_current);
}

void GameLocale::set_locale(std::string_view code, bool save) {
    _user_set = true;
    if (save) {
        Json settings = Json::object();
        settings.set("locale", normalized(code));
        settings.set("user_set", true);
        write_file(user_path(SETTINGS_FILE), settings.str());
    }
    apply(normalized(code));
}

Text GameLocale::label_for(std::string_view code) const { return Text(std::string("ui.settings.language.") + normalized(code)); }

const char* GameLocale::normalized(std::string_view code) {
    while (!code.empty() && code.front() == ' ') code.remove_prefix(1);
    const std::string start = lower_case(code.substr(0, 2));
    return start == "en" ? "en" : start == "pt" ? "pt" : "es";
}

std::string GameLocale::system_language() {
#ifdef __EMSCRIPTEN__
    char language[16] = "";
    EM_ASM({ stringToUTF8(navigator.language || "", $0, 16); }, language);
    return language;
#else
    for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"})
        if (const char* value = std::getenv(name); value && *value) return value;
    return "";
#endif
}
