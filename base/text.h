// Texts that a player reads: translated, with arguments, formatted safely.
//
//   Text("ui.shop.title")                        the words stand in content/texts/*.csv, never in the code
//   Text("ui.shop.paid", {item_name(item), 12})  fills the %s and %d of the table's text
//   Text::plain(player.name)                     shown as it is: names, chat, numbers
//   Text::pattern("%s · %s", {day, hour})        texts put together, without words of its own
//
// A control is given a Text, not a string, and shows it anew when the language changes. tools/pack_texts, which the
// tests run, names a key that no table has.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <unordered_map>
#include <vector>

class Text;

struct TextArg {
    enum class Kind : uint8_t { whole, number, text, translated } kind;
    int64_t whole = 0;
    double number = 0;
    std::string text;
    std::shared_ptr<const Text> translated;

    template <class T, class = std::enable_if_t<std::is_integral_v<T>>>
    TextArg(T v) : kind(Kind::whole), whole(static_cast<int64_t>(v)), number(static_cast<double>(v)) {}
    TextArg(double v) : kind(Kind::number), whole(static_cast<int64_t>(v)), number(v) {}
    TextArg(std::string v) : kind(Kind::text), text(std::move(v)) {}
    TextArg(std::string_view v) : kind(Kind::text), text(v) {}
    TextArg(const char* v) : kind(Kind::text), text(v) {}
    TextArg(const Text& v);
    bool operator==(const TextArg&) const;
    std::string str() const;
};

class Text {
public:
    Text() = default;
    Text(const char* key) : _key(key) {}
    Text(std::string_view key) : _key(key) {}
    Text(std::string_view key, std::vector<TextArg> args) : _key(key), _args(std::move(args)) {}
    // For keys that come from a server, which no table may know yet: then its own words show.
    template <class Words, class = std::enable_if_t<std::is_convertible_v<const Words&, std::string_view>>>
    Text(std::string_view key, const Words& words) : _key(key), _fallback(std::string_view(words)) {}
    Text(std::string_view key, std::string_view words, std::vector<TextArg> args);

    static Text plain(std::string text) {
        Text t;
        t._fallback = std::move(text);
        return t;
    }
    static Text pattern(std::string_view pattern, std::vector<TextArg> args) { return Text({}, pattern, std::move(args)); }
    Text upper() const {
        Text t = *this;
        t._upper = true;
        return t;
    }

    bool empty() const { return _key.empty() && _fallback.empty(); }
    bool depends_on_language() const;
    std::string str() const;
    const std::string& key() const { return _key; }
    const std::string& fallback() const { return _fallback; }
    bool operator==(const Text&) const;

private:
    std::string _key, _fallback;
    std::vector<TextArg> _args;
    bool _upper = false;
};

// Fills %s %d %02d %.0f %.1f %% and {0}; %'d groups a number, as in 12.500. A placeholder without a fitting argument
// stays as it stands, surplus arguments are ignored: the pattern may come from a server or a damaged table.
std::string format_text(std::string_view pattern, const std::vector<TextArg>& args);

// Rich text knows [b]...[/b], [color=#RRGGBB]...[/color] and [lb] for a bracket. Whatever is put into it goes
// through here, so that no name, chat line or server text is read as markup.
std::string escape_markup(std::string_view text);

// The active language's text, else the Spanish one, else the fallback, else the key.
std::string tr(std::string_view key, std::string_view fallback = {});
std::string tr_format(std::string_view key, const std::vector<TextArg>& args);
std::string tr_format(std::string_view key, std::string_view fallback, const std::vector<TextArg>& args);
bool has_translation(std::string_view key);

// The translation tables. The language service of the game decides which language is active.
class Translations {
public:
    // A CSV with the header `keys,es,en,pt`; lines that begin with "#" are comments, \n in a cell is a line break.
    // A later table wins. Returns its number, 0 when it is unreadable.
    int add_csv(std::string_view content);
    void remove(int number);
    void set_language(std::string_view language);  // "es", "en", "pt"
    // Who plays by touch has no keys: where a text names one, its twin "KEY.touch" is said instead.
    void set_by_touch(bool on);
    const std::string& language() const { return _language; }
    const std::string* find(std::string_view key) const;  // nullptr: nowhere
    uint32_t revision() const { return _revision; }       // changes with every language and table

private:
    struct Hash {
        using is_transparent = void;
        size_t operator()(std::string_view s) const { return std::hash<std::string_view>()(s); }
    };
    using Rows = std::unordered_map<std::string, std::string, Hash, std::equal_to<>>;
    struct Table {
        int number;
        std::unordered_map<std::string, Rows> languages;
    };
    const std::string* find_in(const std::string& language, std::string_view key) const;
    std::vector<Table> _tables;
    const std::string* find_own(std::string_view key) const;
    std::string _language = "es";
    bool _by_touch = false;
    uint32_t _revision = 1;
    int _last_number = 0;
};
Translations& translations();

// Rows of cells; quotes, line breaks in quotes, either line ending.
std::vector<std::vector<std::string>> parse_csv(std::string_view content);

// With the accents of Spanish and Portuguese.
std::string upper_case(std::string_view utf8);
std::string lower_case(std::string_view utf8);
std::string_view trimmed(std::string_view text);  // without the white space around it
// Replaces broken UTF-8 by the replacement sign.
std::string clean_utf8(std::string_view text);
// One code point, moving `at` on; the replacement sign for broken bytes.
uint32_t next_code_point(std::string_view utf8, size_t& at);
void append_utf8(std::string& out, uint32_t code_point);
size_t text_length(std::string_view utf8);  // in code points
std::string_view text_start(std::string_view utf8, size_t code_points);

// Numbers without the system's language: "." is the point. parse_number takes the whole text or nothing.
bool parse_number(std::string_view text, double& out);
std::string number_text(double value);

std::string base64(std::string_view bytes);
std::string from_base64(std::string_view text);  // "" when it is not base64
