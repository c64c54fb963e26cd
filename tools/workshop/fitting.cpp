/*
 * Edits one JSON table in memory, with undo per key, and writes single entries back to two files,
 * the home copy and the packaged one. _table is the state being worked on and _saved the state
 * last read or written; an entry counts as changed when the two differ. Changes, undo and redo all
 * go through put, which also hands the new table to try_fitted. save merges one entry into what
 * the home file holds at that moment. The second half writes JSON in a readable layout and finds
 * the line in which broken JSON goes wrong.
 */
#include "tools/workshop/fitting.h"

#include "base/files.h"
#include "base/fitted.h"

#include <algorithm>

namespace {

// Lets entry_of return a reference for a missing key, too; it has to outlive the call.
const Json NOTHING = Json::object();

// The result may point into the table, so copy it before the table is changed.
const Json& entry_of(const Json& table, const std::string& key) {
    if (key.empty()) return table;
    const Json& entry = table[key];
    return entry.is_null() ? NOTHING : entry;
}

// An empty object removes its key, since entry_of reads a missing key as an empty object anyway.
// With an empty key the entry replaces the whole table, even when it is empty.
void put_entry(Json& table, const std::string& key, Json entry) {
    const bool says_nothing = entry.is_object() && entry.size() == 0;
    if (key.empty()) table = std::move(entry);
    else if (says_nothing) table.remove(key);
    else table.set(key, std::move(entry));
}

std::string folder_of(const std::string& path) { return path.substr(0, path.rfind('/')); }

}  // namespace

Fitting::Fitting(std::string name, std::string home) : _name(std::move(name)), _home(std::move(home)), _saved(Json::object()) {
    // The home copy wins; the packaged one is read when there is none at home.
    const std::string path = file_exists(home_path()) ? home_path() : data_path(packaged_name());
    if (file_exists(path)) {
        const auto text = read_file(path);
        const std::string fault = text ? json_fault(*text) : "it cannot be read";
        if (fault.empty()) parse_json(*text, _saved);
        if (!fault.empty()) _trouble = path + ", " + fault;
        else if (!_saved.is_object()) _trouble = path + " holds no object";
        // Leaves an empty object to work with, but _trouble stays set and makes save refuse, so
        // the unreadable file is not overwritten.
        if (!_trouble.empty()) _saved = Json::object();
    }
    _table = _saved;
}

// Ends the trial, so that unsaved entries do not stay in use after this object.
Fitting::~Fitting() { try_fitted(packaged_name(), nullptr); }

const Json& Fitting::entry(const std::string& key) const { return entry_of(_table, key); }

void Fitting::put(const std::string& key, Json entry) {
    put_entry(_table, key, std::move(entry));
    try_fitted(packaged_name(), std::make_shared<const Json>(_table));
}

void Fitting::change(const std::string& key, Json entry, bool goes_on) {
    Deeds& deeds = _deeds[key];
    // A drag leaves one deed: its first step stores the old entry, and later steps with goes_on
    // skip this, so one undo goes back to before the drag. With no deed yet, the old entry is
    // stored in any case.
    if (!goes_on || deeds.before.empty()) {
        if (entry == this->entry(key)) return;
        deeds.before.push_back(this->entry(key));
    }
    // After a new deed the undone ones no longer follow from the present entry.
    deeds.undone.clear();
    put(key, std::move(entry));
}

// Undo and redo are this one move with the lists swapped. With before = [A] and B in the table,
// undo puts A into the table and leaves before = [] and undone = [B].
bool Fitting::step(const std::string& key, std::vector<Json>& from, std::vector<Json>& to) {
    if (from.empty()) return false;
    // Must precede put, which overwrites the present entry.
    to.push_back(entry(key));
    put(key, std::move(from.back()));
    from.pop_back();
    return true;
}

bool Fitting::undo(const std::string& key) { return step(key, _deeds[key].before, _deeds[key].undone); }
bool Fitting::redo(const std::string& key) { return step(key, _deeds[key].undone, _deeds[key].before); }

bool Fitting::changed(const std::string& key) const { return entry(key) != entry_of(_saved, key); }

std::vector<std::string> Fitting::changed_keys() const {
    std::vector<std::string> keys;
    // Keys without deeds cannot differ, because entries are edited through change, undo and redo,
    // and these enter the key into _deeds.
    for (const auto& [key, deeds] : _deeds)
        if (changed(key)) keys.push_back(key);
    return keys;
}

std::string Fitting::save(const std::string& key) {
    if (!_trouble.empty()) return _trouble;
    if (!changed(key)) return "";
    // Somebody may have written into it since it was opened.
    Json there = Json::object();
    const auto before = file_exists(home_path()) ? read_file(home_path()) : std::nullopt;
    if (before) {
        if (const std::string fault = json_fault(*before); !fault.empty()) return home_path() + ", " + fault;
        parse_json(*before, there);
        if (!there.is_object()) return home_path() + " holds no object";
        // Only the same entry is contested. If a and b were both 1, b is 2 in the file by now and
        // a is 3 here, saving a writes a = 3 and b = 2.
        if (entry_of(there, key) != entry_of(_saved, key))
            return "somebody else has changed " + (key.empty() ? _name : key) + " meanwhile: open it anew";
    } else {
        there = _saved;
    }
    // Takes this one key over; other unsaved entries stay unsaved.
    put_entry(there, key, entry(key));
    const std::string text = fitted_text(there), packaged = data_path(packaged_name());
    make_folders(folder_of(home_path()));
    make_folders(folder_of(packaged));
    if (const FileResult kept = write_file(home_path(), text); !kept) return kept.error;
    if (const FileResult kept = write_file(packaged, text); !kept) {
        // The two files should not drift apart, so the home file gets its old text back, or is
        // removed if there was none before.
        const FileResult back = before ? write_file(home_path(), *before) : FileResult{remove_file(home_path()) ? "" : "it stays"};
        return kept.error + (back ? "" : "; " + home_path() + " has it already: " + back.error);
    }
    // What others have changed is theirs, unless it was worked on here, too.
    for (const auto& [name, theirs] : there.members())
        if (!key.empty() && !changed(name)) put_entry(_table, name, theirs);
    // Follows the loop, because changed() in there still has to compare with the old _saved.
    _saved = std::move(there);
    // The trial is lifted for the comparison, or the tried table would be compared with itself;
    // afterwards it is set again, with the entries that are still unsaved.
    try_fitted(packaged_name(), nullptr);
    // By its text: 2 and 2.0 are the same to people.
    const bool reads_back = fitted_text(entry_of(*fitted_table(packaged_name()), key)) == fitted_text(entry(key));
    try_fitted(packaged_name(), std::make_shared<const Json>(_table));
    return reads_back ? "" : packaged + " does not read back as it was written";
}

// --- how it is written ---

namespace {

std::string one_line(const Json& json) {
    std::string text;
    if (json.is_list()) {
        // Text that is still empty marks the first item, which gets the bracket instead of a
        // comma.
        for (const Json& item : json.items()) text += (text.empty() ? "[" : ", ") + one_line(item);
        return text.empty() ? "[]" : text + "]";
    }
    if (!json.is_object()) return json.str();
    for (const auto& [key, value] : json.members()) text += (text.empty() ? "{" : ", ") + Json(key).str() + ": " + one_line(value);
    return text.empty() ? "{}" : text + "}";
}

void write_lines(const Json& json, std::string& out, size_t depth, size_t before) {
    constexpr size_t WIDEST = 120;
    const std::string line = one_line(json);
    // A tab counts as 4 columns, and `before` is the width of the key already on the line. At
    // depth 2 after a key of 10, up to 120 - 8 - 10 = 102 characters stay in one line. Depth 0 is
    // excluded, so the outermost table opens up however short it is.
    const bool short_enough = depth > 0 && 4 * depth + before + line.size() <= WIDEST;
    // Empty containers and plain values cannot be broken up, so they stay in one line at any
    // width.
    if (short_enough || json.size() == 0 || !(json.is_list() || json.is_object())) {
        out += line;
        return;
    }
    const std::string indent(depth + 1, '\t');
    out += json.is_list() ? '[' : '{';
    for (size_t i = 0; i < json.size(); ++i) {
        out += (i ? ",\n" : "\n") + indent;
        if (json.is_list()) {
            write_lines(json[i], out, depth + 1, 0);
            continue;
        }
        const std::string key = Json(json.members()[i].first).str() + ": ";
        out += key;
        write_lines(json.members()[i].second, out, depth + 1, key.size());
    }
    out += '\n' + std::string(depth, '\t') + (json.is_list() ? ']' : '}');
}

// Walks over a text and stops at the first thing that is no JSON.
struct Walk {
    std::string_view text;
    size_t at = 0;
    std::string wrong;

    void skip_blanks() {
        while (at < text.size() && (text[at] == ' ' || text[at] == '\t' || text[at] == '\n' || text[at] == '\r')) ++at;
    }
    // Keeps the first reason, and returns false so that callers can pass it straight on.
    bool fail(const char* what) {
        if (wrong.empty()) wrong = what;
        return false;
    }
    bool word() {
        if (at >= text.size() || text[at] != '"') return fail("a quote is missing");
        // A line break ends the search, so an open quote is reported in its own line and not at
        // some later quote. A backslash skips the character after it, which keeps \" from closing
        // the word.
        for (++at; at < text.size() && text[at] != '"' && text[at] != '\n'; ++at)
            if (text[at] == '\\') ++at;
        return at < text.size() && text[at++] == '"' ? true : fail("a quote stays open");
    }
    // Reads objects and lists alike; `keyed` asks for a word and a colon before each value. After
    // a comma another entry must follow, so "[1,]" fails with a missing value.
    bool list(char end, bool keyed) {
        ++at;
        skip_blanks();
        if (at < text.size() && text[at] == end) return ++at, true;
        while (true) {
            skip_blanks();
            if (keyed) {
                if (!word()) return false;
                skip_blanks();
                if (at >= text.size() || text[at++] != ':') return fail("a colon is missing");
            }
            if (!value()) return false;
            const size_t after = at;
            skip_blanks();
            if (at < text.size() && text[at] == ',') {
                ++at;
                continue;
            }
            if (at < text.size() && text[at] == end) return ++at, true;
            const bool more = at < text.size();
            at = after;  // the line that lacks it, not the next
            return fail(more ? "a comma is missing" : "a bracket stays open");
        }
    }
    bool value() {
        skip_blanks();
        if (at >= text.size()) return fail("a value is missing");
        if (text[at] == '{') return list('}', true);
        if (text[at] == '[') return list(']', false);
        if (text[at] == '"') return word();
        // Numbers, true, false and null run up to the next blank or mark, and parse_json judges
        // the piece.
        const size_t end = std::min(text.find_first_of(" \t\r\n,:[]{}\"", at), text.size());
        Json ignored;
        if (end == at || !parse_json(text.substr(at, end - at), ignored)) return fail("a value is missing");
        at = end;
        return true;
    }
};

}  // namespace

std::string fitted_text(const Json& table) {
    std::string text;
    write_lines(table, text, 0, 0);
    return text + "\n";
}

std::string json_fault(std::string_view text) {
    Json read;
    // The parser alone decides whether a text is JSON; Walk merely looks for the place and the
    // reason. Should it find none, the general sentence below is used.
    if (parse_json(text, read)) return "";
    Walk walk{text};
    if (walk.value()) {
        walk.skip_blanks();
        if (walk.at < text.size()) walk.fail("something follows the last bracket");
    }
    // Lines count from 1. A backslash at the very end can carry `at` one past the size, hence the
    // min.
    const auto lines = std::count(text.begin(), text.begin() + static_cast<std::ptrdiff_t>(std::min(walk.at, text.size())), '\n');
    return "line " + std::to_string(lines + 1) + ": " + (walk.wrong.empty() ? "this is no JSON" : walk.wrong);
}
