/*
 * Turns the text of a settings file into sections of lines and back. load reads the file and hands
 * it to parse, which sorts each line into the section last opened; text writes the sections out
 * again and save stores that. Lookups and changes go through find, so the first match in file
 * order counts for both. Comments are kept as lines without a key, which holds them in place when
 * the file is saved.
 */
#include "base/key_file.h"

#include "base/log.h"
#include "base/text.h"

namespace {

// Texts stand in quotes; line breaks and quotes in them are escaped.
std::string quoted(std::string_view value) {
    // A value must stay on one line, as parse splits at line breaks before it looks at quotes. The
    // backslash is escaped too, or a value ending in one would swallow its closing quote.
    std::string out = "\"";
    for (char c : value) {
        if (c == '"' || c == '\\') out += '\\';
        if (c == '\n') out += "\\n";
        else out += c;
    }
    return out + "\"";
}

// Text without an opening quote is taken as it stands. With one, the closing quote must be the
// last character: "a" passes, "a"b and "a do not.
bool unquoted(std::string_view text, std::string& out) {
    if (text.empty() || text.front() != '"') {
        out = text;
        return true;
    }
    out.clear();
    for (size_t i = 1; i < text.size(); ++i) {
        if (text[i] == '"') return i + 1 == text.size();
        if (text[i] == '\\' && i + 1 < text.size()) {
            ++i;
            // Only n has a meaning of its own; any other escaped character stands for itself.
            out += text[i] == 'n' ? '\n' : text[i];
        } else {
            out += text[i];
        }
    }
    return false;
}

}  // namespace

bool KeyFile::load(const std::string& path) {
    _sections.clear();
    if (!file_exists(path)) return true;
    // Reads with a bound of 1048576 bytes. When nothing comes back, the sections stay empty and
    // the warning follows, as it does for damaged lines.
    const auto content = read_file(path, 1 << 20);
    if (content && parse(*content)) return true;
    log_warning("[settings] %s is damaged; what could not be read has its default", path.c_str());
    return false;
}

bool KeyFile::parse(std::string_view content) {
    _sections.clear();
    // The unnamed section takes lines before the first heading, and makes back() valid from the
    // start.
    _sections.push_back({});
    bool clean = true;
    while (!content.empty()) {
        const size_t end = content.find('\n');
        const std::string_view line = trimmed(content.substr(0, end));
        content.remove_prefix(end == std::string_view::npos ? content.size() : end + 1);
        if (line.empty()) continue;
        // One character cannot be both brackets, so the line has at least two and size - 2 cannot
        // go below 0. A heading that comes twice opens a second section of that name.
        if (line.front() == '[' && line.back() == ']') {
            _sections.push_back({std::string(line.substr(1, line.size() - 2)), {}});
            continue;
        }
        const size_t equals = line.find('=');
        std::string value;
        const bool comment = line.front() == ';' || line.front() == '#';
        const bool whole = line.find('\0') == std::string_view::npos;
        // Splits at the first equals sign, so a=b=c has the key a and the value b=c. A line with
        // no key, a zero byte or broken quotes is dropped and makes the result false, while the
        // lines after it are still read.
        if (!comment && whole && equals != std::string_view::npos && equals > 0 && unquoted(trimmed(line.substr(equals + 1)), value)) {
            _sections.back().lines.push_back({std::string(trimmed(line.substr(0, equals))), value});
        } else {
            if (comment) _sections.back().lines.push_back({"", std::string(line)});
            clean = clean && comment;
        }
    }
    return clean;
}

std::string KeyFile::text() const {
    std::string out;
    for (const Section& section : _sections) {
        if (section.name.empty() && section.lines.empty()) continue;
        if (!out.empty()) out += '\n';
        if (!section.name.empty()) out += "[" + section.name + "]\n\n";
        for (const Line& line : section.lines) {
            double number = 0;
            // Flags and numbers stand bare, other values in quotes: volume=3, but layout="right".
            // unquoted takes both forms.
            const bool plain = line.value == "true" || line.value == "false" || parse_number(line.value, number);
            out += line.key.empty() ? line.value : line.key + "=" + (plain ? line.value : quoted(line.value));
            out += '\n';
        }
    }
    return out;
}

FileResult KeyFile::save(const std::string& path) const { return write_file(path, text()); }

// The pointer leads into _sections and is good only until lines or sections are added or removed.
const std::string* KeyFile::find(std::string_view section, std::string_view key) const {
    for (const Section& s : _sections)
        if (s.name == section)
            for (const Line& line : s.lines)
                if (!line.key.empty() && line.key == key) return &line.value;
    return nullptr;
}

bool KeyFile::has(std::string_view section, std::string_view key) const { return find(section, key); }

std::string KeyFile::get(std::string_view section, std::string_view key, std::string_view otherwise) const {
    const std::string* value = find(section, key);
    return value ? *value : std::string(otherwise);
}

void KeyFile::set(std::string_view section, std::string_view key, std::string_view value) {
    if (const std::string* there = find(section, key)) {
        // The cast is allowed because set is not const and owns the line that find returned.
        const_cast<std::string&>(*there) = value;
        return;
    }
    for (Section& s : _sections) {
        if (s.name != section) continue;
        // A new key goes to the end of the first section of that name; when there is none, a
        // section is added at the end.
        s.lines.push_back({std::string(key), std::string(value)});
        return;
    }
    _sections.push_back({std::string(section), {{std::string(key), std::string(value)}}});
}

void KeyFile::remove(std::string_view section) {
    // Takes every section of that name, with the comments in it.
    std::erase_if(_sections, [&](const Section& s) { return s.name == section; });
}
