/*
 * Finds texts in the player's language, puts values into them and reads the tables they come from.
 * add_csv() turns a file into a table by way of parse_csv(); tr() looks a key up in the one shared
 * Translations, and format_text() fills the placeholders. A Text keeps its key, fallback and
 * arguments and goes this way anew on each str(), so it follows a change of language. Changes to
 * the tables, the language or touch raise the revision.
 */
#include "base/text.h"

#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <utility>

Text::Text(std::string_view key, std::string_view fallback, std::vector<TextArg> args)
    : _key(key), _fallback(fallback), _args(std::move(args)) {}

std::string Text::str() const {
    std::string text = _key.empty() ? _fallback : tr(_key, _fallback);
    // Without arguments the pattern is not formatted at all, so "%%" then stays two signs.
    if (!_args.empty()) text = format_text(text, _args);
    // Comes last, so that the filled-in arguments are raised too.
    return _upper ? upper_case(text) : text;
}

bool Text::depends_on_language() const {
    if (!_key.empty()) return true;
    for (const TextArg& arg : _args)
        if (arg.translated && arg.translated->depends_on_language()) return true;
    return false;
}

bool Text::operator==(const Text& o) const { return _key == o._key && _fallback == o._fallback && _args == o._args && _upper == o._upper; }

TextArg::TextArg(const Text& v) : kind(Kind::translated), translated(std::make_shared<Text>(v)) {}

bool TextArg::operator==(const TextArg& o) const {
    if (kind != o.kind || whole != o.whole || number != o.number || text != o.text) return false;
    // Copies of an argument share one Text, so equal pointers settle it quickly; otherwise the
    // contents are compared.
    return translated == o.translated || (translated && o.translated && *translated == *o.translated);
}

std::string TextArg::str() const {
    switch (kind) {
    case Kind::whole: return std::to_string(whole);
    case Kind::number: return number_text(number);
    case Kind::text: return text;
    case Kind::translated: return translated->str();
    }
    return {};
}

namespace {

// Reads one "%..." at the start of `rest`: its length, or 0 when it is none of ours. "%'d" is of kind '\'', "%'.1f" of ','.
size_t percent_placeholder(std::string_view rest, int& width, bool& zeros, int& decimals, char& kind) {
    // For a lone "%" substr() gives an empty view, where rest[1] would read past the end.
    const bool own = rest.substr(1, 1) == "'";  // written as the player's language does
    size_t i = own ? 2 : 1;
    // The loops for width and decimals stop once the value has reached 100, so it stays below
    // 1000. In "%1000d" the last 0 is then taken for the kind and the whole is no placeholder.
    width = 0;
    zeros = false;
    // -1 means that no decimals were given, which differs from "%.0f".
    decimals = -1;
    if (i < rest.size() && rest[i] == '0') {
        zeros = true;
        ++i;
    }
    while (i < rest.size() && rest[i] >= '0' && rest[i] <= '9' && width < 100) width = width * 10 + (rest[i++] - '0');
    if (i < rest.size() && rest[i] == '.') {
        ++i;
        decimals = 0;
        while (i < rest.size() && rest[i] >= '0' && rest[i] <= '9' && decimals < 100) decimals = decimals * 10 + (rest[i++] - '0');
    }
    if (i >= rest.size()) return 0;
    kind = rest[i];
    if (kind != 'd' && kind != 'f' && (own || kind != 's')) return 0;
    if (own) kind = kind == 'd' ? '\'' : ',';
    return i + 1;
}

// In groups of three, as the player's language writes them.
std::string grouped(int64_t number) {
    const std::string sign = tr("ui.number.thousands", ".");
    std::string text = std::to_string(number);
    // Goes from the right, so places still to come do not shift: 1234567 becomes "1.234.567" with
    // a point as the sign. The limit of 1 for negative numbers keeps "-123456" from becoming
    // "-.123.456".
    for (int at = static_cast<int>(text.size()) - 3; at > (number < 0 ? 1 : 0); at -= 3) text.insert(static_cast<size_t>(at), sign);
    return text;
}

// Returns false, with nothing written, when the placeholder wants a number and the argument is
// none.
bool fill(std::string& out, const TextArg& arg, int width, bool zeros, int decimals, char kind) {
    const bool is_number = arg.kind == TextArg::Kind::whole || arg.kind == TextArg::Kind::number;
    std::string text;
    if (kind == 's') {
        text = arg.str();
    } else if (!is_number) {
        return false;
    } else if (kind == '\'') {
        text = grouped(arg.whole);
    } else {
        // The largest double has 309 digits before the point; with 12 decimals, point and minus it
        // still fits.
        char room[400];
        if (kind == 'd') {
            std::snprintf(room, sizeof room, "%lld", static_cast<long long>(arg.whole));
        } else {
            // Halves go away from zero, as everywhere in the game.
            const int places = decimals < 0 ? 6 : std::min(decimals, 12);
            const double scale = std::pow(10.0, places);
            // printf alone turns 0.125 into "0.12" with two places; this gives "0.13". Numbers too
            // large for the scaling are left as they are.
            double rounded = std::fabs(arg.number) < 1e15 / scale ? std::round(arg.number * scale) / scale : arg.number;
            // Adding 0.0 turns a negative zero into a plain one: -0.04 with one place reads "0.0",
            // not "-0.0".
            std::snprintf(room, sizeof room, "%.*f", places, rounded + 0.0);
        }
        text = room;
        if (const size_t point = text.find('.'); kind == ',' && point < text.size()) text.replace(point, 1, tr("ui.number.decimal", ","));
    }
    // The width counts code points, not bytes, so accented letters do not upset the alignment.
    const size_t length = text_length(text);
    if (static_cast<int>(length) < width) {
        const size_t missing = width - length;
        // Zeros go behind the minus: -5 in "%03d" becomes "-05". Text is filled up with blanks
        // even if zeros were asked for.
        if (zeros && is_number && !text.empty() && text[0] == '-') text.insert(1, missing, '0');
        else text.insert(0, missing, zeros && is_number ? '0' : ' ');
    }
    out += text;
    return true;
}

}  // namespace

// "%" placeholders take the arguments in turn, while "{0}" to "{9}" pick one by index and leave
// that count alone. Inserted text is not searched for placeholders again.
std::string format_text(std::string_view pattern, const std::vector<TextArg>& args) {
    std::string out;
    out.reserve(pattern.size() + 16);
    size_t next = 0;
    for (size_t i = 0; i < pattern.size();) {
        const std::string_view rest = pattern.substr(i);
        if (rest[0] == '%') {
            if (rest.size() > 1 && rest[1] == '%') {
                out += '%';
                i += 2;
                continue;
            }
            int width, decimals;
            bool zeros;
            char kind;
            if (const size_t length = percent_placeholder(rest, width, zeros, decimals, kind)) {
                // A placeholder without a fitting argument stays visible as written. The count
                // moves on even so, and later placeholders keep their own arguments.
                if (next >= args.size() || !fill(out, args[next], width, zeros, decimals, kind)) out += rest.substr(0, length);
                ++next;
                i += length;
                continue;
            }
        } else if (rest[0] == '{' && rest.size() > 2 && rest[1] >= '0' && rest[1] <= '9' && rest[2] == '}') {
            const size_t index = rest[1] - '0';
            if (index < args.size()) out += args[index].str();
            else out += rest.substr(0, 3);
            i += 3;
            continue;
        }
        out += rest[0];
        ++i;
    }
    return out;
}

std::string escape_markup(std::string_view text) {
    std::string out;
    out.reserve(text.size());
    for (char c : text) {
        // "[b]" becomes "[lb]b]"; the closing bracket stays.
        if (c == '[') out += "[lb]";
        else out += c;
    }
    return out;
}

std::string tr(std::string_view key, std::string_view fallback) {
    const std::string* text = translations().find(key);
    // A row that only repeats its key counts as not translated. Then the fallback is used, and
    // without one the key itself.
    if (text && !text->empty() && *text != key) return *text;
    return std::string(fallback.empty() ? key : fallback);
}

std::string tr_format(std::string_view key, const std::vector<TextArg>& args) { return format_text(tr(key), args); }

std::string tr_format(std::string_view key, std::string_view fallback, const std::vector<TextArg>& args) {
    return format_text(tr(key, fallback), args);
}

bool has_translation(std::string_view key) {
    const std::string* text = translations().find(key);
    // The same test as in tr(), so both agree on what counts as translated; change them together.
    return text && !text->empty() && *text != key;
}

Translations& translations() {
    static Translations t;
    return t;
}

namespace {

// In a cell, backslash and n stand for a line break.
std::string unescaped(std::string_view cell) {
    std::string text;
    text.reserve(cell.size());
    for (size_t i = 0; i < cell.size(); ++i) {
        // Only \n and \r are replaced; another backslash, or one at the very end, is kept.
        const char next = cell[i] == '\\' && i + 1 < cell.size() ? cell[i + 1] : 0;
        if (next == 'n' || next == 'r') {
            text += next == 'n' ? '\n' : '\r';
            ++i;
        } else {
            text += cell[i];
        }
    }
    return text;
}

}  // namespace

int Translations::add_csv(std::string_view content) {
    const auto rows = parse_csv(content);
    // The first cell must be exactly "keys". Otherwise nothing is added, and 0 is never the number
    // of a table.
    if (rows.empty() || rows[0].empty() || rows[0][0] != "keys") return 0;
    Table table{++_last_number, {}};
    for (size_t column = 1; column < rows[0].size(); ++column) {
        const std::string_view language = trimmed(rows[0][column]);
        if (language.empty()) continue;
        Rows& texts = table.languages[std::string(language)];
        texts.reserve(rows.size());
        for (size_t r = 1; r < rows.size(); ++r) {
            // Rows from parse_csv() have at least one cell, so [0] is there; further columns may
            // be missing.
            const std::string_view key = trimmed(rows[r][0]);
            // Cells left empty are not stored, so a search goes on to older tables and then to
            // Spanish.
            if (column >= rows[r].size() || key.empty() || key[0] == '#' || rows[r][column].empty()) continue;
            texts[std::string(key)] = unescaped(rows[r][column]);
        }
    }
    _tables.push_back(std::move(table));
    ++_revision;
    return _last_number;
}

void Translations::remove(int number) {
    // An unknown number removes nothing and leaves the revision alone.
    if (std::erase_if(_tables, [&](const Table& t) { return t.number == number; })) ++_revision;
}

void Translations::set_language(std::string_view language) {
    if (_language == language) return;
    _language = language;
    ++_revision;
}

const std::string* Translations::find_in(const std::string& language, std::string_view key) const {
    // The newest table is asked first, so a later one can replace single texts and removing it
    // brings the old ones back.
    for (size_t i = _tables.size(); i-- > 0;) {
        const auto texts = _tables[i].languages.find(language);
        if (texts == _tables[i].languages.end()) continue;
        const auto row = texts->second.find(key);
        // Points into the table itself; do not keep it beyond a change of the tables.
        if (row != texts->second.end()) return &row->second;
    }
    return nullptr;
}

void Translations::set_by_touch(bool on) {
    if (std::exchange(_by_touch, on) != on) ++_revision;
}
// With touch on, "jump.touch" goes before "jump"; keys without such a twin are looked up as usual.
const std::string* Translations::find(std::string_view key) const {
    if (_by_touch)
        if (const std::string* twin = find_own(std::string(key) + ".touch")) return twin;
    return find_own(key);
}
const std::string* Translations::find_own(std::string_view key) const {
    static const std::string SPANISH = "es";
    const std::string* text = find_in(_language, key);
    // Spanish stands in for gaps in other languages. If it is the language already, a second
    // search would find nothing new.
    return text || _language == SPANISH ? text : find_in(SPANISH, key);
}

std::vector<std::vector<std::string>> parse_csv(std::string_view content) {
    std::vector<std::vector<std::string>> rows;
    std::vector<std::string> row;
    std::string cell;
    // `any` tells whether the row has begun, which sets a blank line apart from a row with one
    // empty cell.
    bool quoted = false, any = false;
    // With the byte order mark left in, the first cell would not equal "keys".
    if (content.starts_with("\xEF\xBB\xBF")) content.remove_prefix(3);
    auto end_row = [&] {
        if (!any) return;
        row.push_back(std::move(cell));
        rows.push_back(std::move(row));
        // A moved-from row or cell has no certain content, so both are cleared before they are
        // used again.
        row.clear();
        cell.clear();
        any = false;
    };
    for (size_t i = 0; i < content.size(); ++i) {
        const char c = content[i];
        if (quoted) {
            if (c != '"') cell += c;
            else if (i + 1 < content.size() && content[i + 1] == '"') {
                // Inside quotes, two quote signs stand for one.
                cell += '"';
                ++i;
            } else quoted = false;
        } else if (c == '"' && cell.empty()) {
            // A quote opens only at the start of a cell; later on it is an ordinary sign, as in 5"
            // wide.
            quoted = any = true;
        } else if (c == ',') {
            row.push_back(std::move(cell));
            cell.clear();
            any = true;
        } else if (c == '\n') {
            // A line that ends in \r\n works too, since \r is skipped outside quotes.
            end_row();
        } else if (c != '\r') {
            cell += c;
            any = true;
        }
    }
    // The last line may lack its line break.
    end_row();
    return rows;
}
