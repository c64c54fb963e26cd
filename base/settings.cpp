/*
 * Reads a record from a file in the user's folder and writes it back. The name chooses the form:
 * ".cfg" goes through a KeyFile with sections, everything else is one JSON object. Both forms meet
 * in record_json() and read_record(), so the record's description alone decides which fields take
 * part.
 */
#include "base/settings.h"

#include "base/json.h"
#include "base/key_file.h"
#include "base/log.h"
#include "base/text.h"

namespace {

constexpr size_t LARGEST = 1 << 20;

bool has_sections(std::string_view name) { return name.ends_with(".cfg"); }

// "true" and "false" become booleans, "1.5" a number, and whatever parse_number() refuses stays
// text.
Json value_of(const std::string& text) {
    double number = 0;
    if (text == "true" || text == "false") return text == "true";
    if (parse_number(text, number)) return number;
    return text;
}

Json read_sections(const std::string& path, const RecordType& type, const void* record) {
    KeyFile file;
    file.load(path);
    Json found = Json::object();
    // The record as it stands lists the sections and keys to look for, and shows which values are
    // text: there "12" must not become a number. Keys absent from the file are left out.
    const Json known = record_json(type, record);
    for (const auto& [section, fields] : known.members()) {
        Json& there = found.set(section, Json::object());
        for (const auto& [key, value] : fields.members())
            if (file.has(section, key)) there.set(key, value.is_text() ? Json(file.get(section, key)) : value_of(file.get(section, key)));
    }
    return found;
}

FileResult write_sections(const std::string& path, const RecordType& type, const void* record) {
    KeyFile file;
    // The file is loaded before it is changed, so that saving does not drop the keys this record
    // knows nothing of.
    file.load(path);
    const Json known = record_json(type, record);
    for (const auto& [section, fields] : known.members())
        for (const auto& [key, value] : fields.members()) file.set(section, key, value.is_text() ? value.text() : value.str());
    return file.save(path);
}

}  // namespace

bool load_settings(const char* name, const RecordType& type, void* to) {
    const std::string path = user_path(name);
    // A missing file is normal and is not logged, unlike a damaged one.
    if (!file_exists(path)) return false;
    if (has_sections(name)) {
        read_record(read_sections(path, type, to), type, to, nullptr);
        return true;
    }
    const auto text = read_file(path, LARGEST);
    Json file;
    const JsonResult result = text ? parse_json(*text, file) : JsonResult{"it cannot be read"};
    if (result && file.is_object()) {
        read_record(file, type, to, nullptr);
        return true;
    }
    log_warning("[settings] %s is damaged and counts as missing: %s", name, result ? "no object" : result.error.c_str());
    return false;
}

bool save_settings(const char* name, const RecordType& type, const void* from, bool secret) {
    const std::string path = user_path(name);
    std::string text;
    if (!has_sections(name)) write_record(text, type, from);
    const FileResult result = has_sections(name) ? write_sections(path, type, from) : write_file(path, text, secret);
    if (!result) log_warning("[settings] %s was not kept: %s", name, result.error.c_str());
    return bool(result);
}
