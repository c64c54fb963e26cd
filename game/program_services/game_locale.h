// The game's language: loads the tables of texts, picks the language at the start and changes it while running.
// Whatever shows a Text follows by itself; locale_changed is for those that build texts of their own.
#pragma once

#include "base/text.h"
#include "engine/scene/node.h"

#include <array>

class GameLocale : public Node {
public:
    static constexpr std::array<const char*, 3> SUPPORTED = {"es", "en", "pt"};  // in the order of every picker

    // The player's own choice, else the system's language.
    explicit GameLocale(std::string_view system_language = GameLocale::system_language());

    const std::string& current() const { return _current; }
    bool user_set() const { return _user_set; }  // the player has picked one
    void set_locale(std::string_view code, bool save = true);
    Text label_for(std::string_view code) const;

    Signal<std::string> locale_changed;

    // "pt_BR" gives "pt"; what the game does not speak gives "es".
    static const char* normalized(std::string_view code);
    static std::string system_language();

private:
    void load_tables();
    void apply(const char* code);

    std::string _current = "es";
    bool _user_set = false;
};
