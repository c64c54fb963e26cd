/*
 * Reduces every language code that comes in to one of three and hands it to the shared
 * translations. The constructor loads the tables first, then reads the stored choice and applies a
 * language; set_locale goes through the same apply later. There the translations switch before
 * locale_changed is emitted, so a listener that builds its texts anew already gets the new
 * language.
 */
#include "game/program_services/game_locale.h"

#include "base/log.h"
#include "base/settings.h"
#include "engine/resources/packaged.h"

#ifdef __EMSCRIPTEN__
#include <emscripten.h>
#endif

#include <cstdlib>

namespace {

constexpr const char* SETTINGS_FILE = "locale_settings.json";
struct LanguageFile {
    std::string locale;
    bool user_set = false;
};

constexpr const char* TABLES[] = {"ui", "items", "quests", "npcs", "errors", "achievements"};

bool supported(std::string_view code) {
    for (const char* known : GameLocale::SUPPORTED)
        if (code == known) return true;
    return false;
}

}  // namespace

TB_FIELDS(LanguageFile, TB_FIELD(locale), TB_FIELD(user_set))

GameLocale::GameLocale(std::string_view system_language) : Node("GameLocale") {
    load_tables();
    LanguageFile chosen;
    load_settings(SETTINGS_FILE, chosen);
    _user_set = chosen.user_set;
    // A stored code counts only when the player chose it and it is exactly one of SUPPORTED;
    // otherwise the system's language decides.
    apply(normalized(_user_set && supported(chosen.locale) ? std::string_view(chosen.locale) : system_language));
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
    if (save) save_settings(SETTINGS_FILE, LanguageFile{normalized(code), true});
    apply(normalized(code));
}

Text GameLocale::label_for(std::string_view code) const { return Text(std::string("ui.settings.language.") + normalized(code)); }

const char* GameLocale::normalized(std::string_view code) {
    while (!code.empty() && code.front() == ' ') code.remove_prefix(1);
    // " EN-us" loses its space, is cut to "EN" and gives "en"; an empty code falls through to
    // "es".
    const std::string start = lower_case(code.substr(0, 2));
    return start == "en" ? "en" : start == "pt" ? "pt" : "es";
}

std::string GameLocale::system_language() {
#ifdef __EMSCRIPTEN__
    char language[16] = "";
    // The 16 is the size of the buffer, with the closing zero counted in; change both together.
    EM_ASM({ stringToUTF8(navigator.language || "", $0, 16); }, language);
    return language;
#else
    // The first that is set and not empty wins.
    for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"})
        if (const char* value = std::getenv(name); value && *value) return value;
    return "";
#endif
}
