#include "base/json.h"

#include "base/text.h"

#include <simdjson.h>
#include <algorithm>
#include <cmath>
#include <limits>
#include <memory>
#include <unordered_map>

namespace {

namespace sj = simdjson::ondemand;
constexpr int MOST_DEPTH = 64;
constexpr size_t MOST_VALUES = 500000;  // of a free-form text, or rows in all lists of a record
constexpr uint32_t USUAL_ROWS = 4096, USUAL_BYTES = 4096;

const Json NOTHING;

int64_t cut(double v) {
    if (!(v > -9.2e18)) return std::numeric_limits<int64_t>::min();
    if (!(v < 9.2e18)) return std::numeric_limits<int64_t>::max();
    return static_cast<int64_t>(v);
}
int32_t cut32(int64_t v) { return static_cast<int32_t>(std::clamp<int64_t>(v, INT32_MIN, INT32_MAX)); }
uint32_t cut_u32(int64_t v) { return static_cast<uint32_t>(std::clamp<int64_t>(v, 0, UINT32_MAX)); }

void* inside(void* p, size_t offset) { return static_cast<std::byte*>(p) + offset; }
const void* inside(const void* p, size_t offset) { return static_cast<const std::byte*>(p) + offset; }

// One parser is kept: its buffers grow to the largest message and stay.
struct Reader {
    sj::parser parser;
    std::string padded;
    simdjson::error_code error = simdjson::SUCCESS;
    bool too_deep = false, too_much = false, our_own = false;
    size_t values = 0;

    bool start(std::string_view text, sj::document& document, bool own = false) {
        too_deep = too_much = false;
        our_own = own;
        values = 0;
        padded.reserve(text.size() + simdjson::SIMDJSON_PADDING);
        padded.assign(text);
        error = parser.iterate(padded.data(), padded.size(), padded.capacity()).get(document);
        return !error;
    }
    bool failed(simdjson::error_code code) {
        if (!code) return false;
        // A value of another kind is the reader's matter, not a damaged text.
        if (code != simdjson::INCORRECT_TYPE && code != simdjson::NUMBER_OUT_OF_RANGE && !error) error = code;
        return true;
    }
    // One more value, and whether that is still within bounds. Many small ones would need far more room than their text.
    bool allows_more() {
        too_much |= ++values > MOST_VALUES && !our_own;
        return !too_much;
    }
    bool allows(size_t length, uint32_t most, uint32_t usual) {
        too_much |= length > (most ? most : usual) && !our_own;
        return !too_much;
    }
    bool refused() const { return error || too_deep || too_much; }
    std::string message() const {
        return too_deep ? "nested too deeply" : too_much ? "more than it can honestly hold" : error ? simdjson::error_message(error) : "";
    }
};
Reader& reader() {
    thread_local std::unique_ptr<Reader> r = std::make_unique<Reader>();
    return *r;
}

template <class Value> bool read_number(Reader& r, Value& value, sj::number& number) {
    sj::json_type type;
    if (r.failed(value.type().get(type)) || type != sj::json_type::number) return false;
    return !r.failed(value.get_number().get(number)) && std::isfinite(number.as_double());
}
int64_t whole_of(const sj::number& n) {
    return n.is_int64() ? n.get_int64() : n.is_uint64() ? std::numeric_limits<int64_t>::max() : cut(n.get_double());
}

bool read_object(Reader& r, sj::object object, const RecordType& type, void* record, FieldSet* seen, int depth);

// True when the value was of the wanted kind and is now in `to`.
bool read_value(Reader& r, sj::value value, const ValueType& type, void* to, int depth, uint32_t most = 0);

bool read_tree(Reader& r, sj::value value, Json& out, int depth) {
    if (depth > MOST_DEPTH) {
        r.too_deep = true;
        return false;
    }
    if (!r.allows_more()) return false;
    sj::json_type type;
    if (r.failed(value.type().get(type))) return false;
    switch (type) {
    case sj::json_type::null: {
        bool is_null = false;
        if (r.failed(value.is_null().get(is_null)) || !is_null) {
            r.error = simdjson::N_ATOM_ERROR;
            return false;
        }
        out = Json();
        return true;
    }
    case sj::json_type::boolean: {
        bool flag;
        if (r.failed(value.get_bool().get(flag))) {
            r.error = simdjson::T_ATOM_ERROR;
            return false;
        }
        out = Json(flag);
        return true;
    }
    case sj::json_type::number: {
        sj::number n;
        const auto code = value.get_number().get(n);
        if (code || !std::isfinite(n.as_double())) {
            r.error = code ? code : simdjson::NUMBER_ERROR;
            return false;
        }
        out = n.is_int64() ? Json(n.get_int64()) : Json(n.as_double());
        return true;
    }
    case sj::json_type::string: {
        std::string_view text;
        if (const auto code = value.get_string().get(text)) {
            r.error = code;
            return false;
        }
        out = Json(text);
        return true;
    }
    case sj::json_type::array: {
        sj::array array;
        if (r.failed(value.get_array().get(array))) return false;
        out = Json::list();
        for (auto item : array) {
            sj::value v;
            if (r.failed(item.get(v))) return false;
            if (!read_tree(r, v, out.add(Json()), depth + 1)) return false;
        }
        return true;
    }
    case sj::json_type::object: {
        sj::object object;
        if (r.failed(value.get_object().get(object))) return false;
        std::vector<Json::Member> members;
        for (auto member : object) {
            std::string_view key;
            if (r.failed(member.unescaped_key().get(key))) return false;
            members.emplace_back(std::string(key), Json());
            sj::value v;
            if (r.failed(member.value().get(v))) return false;
            if (!read_tree(r, v, members.back().second, depth + 1)) return false;
        }
        out = Json::object(std::move(members));
        return true;
    }
    }
    return false;
}

bool read_list(Reader& r, sj::value value, const ValueType& type, void* to, int depth, uint32_t most) {
    sj::array array;
    if (r.failed(value.get_array().get(array))) return false;
    type.list->clear(to);
    size_t count = 0;
    for (auto item : array) {
        sj::value v;
        if (r.failed(item.get(v)) || !r.allows(++count, most, USUAL_ROWS) || !r.allows_more()) return false;
        void* element = type.list->add(to);
        // An element of the wrong kind stays at its default, so that the others keep their places.
        read_value(r, v, *type.element, element, depth + 1);
        if (r.refused()) return false;
    }
    return true;
}

bool read_dictionary(Reader& r, sj::value value, const ValueType& type, void* to, int depth, uint32_t most) {
    sj::object object;
    if (r.failed(value.get_object().get(object))) return false;
    type.list->clear(to);
    size_t count = 0;
    for (auto member : object) {
        std::string_view key;
        if (r.failed(member.unescaped_key().get(key))) return false;
        const Id id = Id::of(key);
        sj::value v;
        if (r.failed(member.value().get(v))) return false;
        if (!r.allows(++count, 0, USUAL_ROWS) || !r.allows_more()) return false;
        if (!id) continue;
        void* entry = type.list->add(to);
        *static_cast<Id*>(entry) = id;
        read_value(r, v, *type.element, inside(entry, type.value_offset), depth + 1, most);
        if (r.refused()) return false;
    }
    return true;
}

// `most` is the bound of the text or list, or of those in a dictionary.
bool read_value(Reader& r, sj::value value, const ValueType& type, void* to, int depth, uint32_t most) {
    if (depth > MOST_DEPTH) {
        r.too_deep = true;
        return false;
    }
    switch (type.kind) {
    case FieldKind::flag: return !r.failed(value.get_bool().get(*static_cast<bool*>(to)));
    case FieldKind::int32:
    case FieldKind::uint32:
    case FieldKind::int64: {
        int64_t whole;
        // The quick way for whole numbers, which nearly all are.
        if (value.get_int64().get(whole)) {
            sj::number n;
            if (!read_number(r, value, n)) return false;
            whole = whole_of(n);
        }
        if (type.kind == FieldKind::int32) *static_cast<int32_t*>(to) = cut32(whole);
        else if (type.kind == FieldKind::uint32) *static_cast<uint32_t*>(to) = cut_u32(whole);
        else *static_cast<int64_t*>(to) = whole;
        return true;
    }
    case FieldKind::float32:
    case FieldKind::float64: {
        double number;
        if (value.get_double().get(number)) {
            sj::number n;  // tells a damaged number from another kind of value
            if (!read_number(r, value, n)) return false;
            number = n.as_double();
        }
        if (!std::isfinite(number)) return false;
        if (type.kind == FieldKind::float64) {
            *static_cast<double*>(to) = number;
            return true;
        }
        const auto small = static_cast<float>(number);
        if (!std::isfinite(small)) return false;
        *static_cast<float*>(to) = small;
        return true;
    }
    case FieldKind::text: {
        std::string_view text;
        const auto code = value.get_string().get(text);
        if (!code) {
            if (!r.allows(text.size(), most, USUAL_BYTES)) return false;
            static_cast<std::string*>(to)->assign(text);
            return true;
        }
        sj::number n;  // a number may stand for a text
        if (code != simdjson::INCORRECT_TYPE) return !r.failed(code);
        if (!read_number(r, value, n)) return false;
        *static_cast<std::string*>(to) = n.is_int64() ? std::to_string(n.get_int64()) : number_text(n.as_double());
        return true;
    }
    case FieldKind::id:
    case FieldKind::choice: {
        std::string_view text;
        if (r.failed(value.get_string().get(text))) return false;
        if (type.kind == FieldKind::id) {
            *static_cast<Id*>(to) = Id::of(text);
            return true;
        }
        const auto choices = type.choices();
        for (size_t i = 0; i < choices.size(); ++i) {
            if (choices[i] != text) continue;
            *static_cast<uint8_t*>(to) = static_cast<uint8_t>(i);
            return true;
        }
        return false;
    }
    case FieldKind::vec3: {
        sj::object object;
        if (r.failed(value.get_object().get(object))) return false;
        Vec3 v(0);
        for (auto member : object) {
            std::string_view key;
            double number;
            if (r.failed(member.unescaped_key().get(key))) return false;
            const char axis = key.size() == 1 ? key[0] : 0;
            if (axis < 'x' || axis > 'z') continue;
            sj::value part;
            if (r.failed(member.value().get(part))) return false;
            if (part.get_double().get(number) || !std::isfinite(static_cast<float>(number))) return false;
            v[axis - 'x'] = static_cast<float>(number);
        }
        *static_cast<Vec3*>(to) = v;
        return true;
    }
    case FieldKind::json: return read_tree(r, value, *static_cast<Json*>(to), depth);
    case FieldKind::record: {
        sj::object object;
        if (r.failed(value.get_object().get(object))) return false;
        auto* seen = type.seen_offset ? static_cast<FieldSet*>(inside(to, type.seen_offset)) : nullptr;
        return read_object(r, object, type.record(), to, seen, depth);
    }
    case FieldKind::list: return read_list(r, value, type, to, depth, most);
    case FieldKind::dictionary: return read_dictionary(r, value, type, to, depth, most);
    case FieldKind::maybe:
        if (bool is_null = false; !value.is_null().get(is_null) && is_null) {
            type.list->clear(to);
            return true;
        }
        if (read_value(r, value, *type.element, type.list->add(to), depth, most)) return true;
        type.list->clear(to);
        return false;
    }
    return false;
}

bool read_object(Reader& r, sj::object object, const RecordType& type, void* record, FieldSet* seen, int depth) {
    const size_t count = type.fields.size();
    size_t next = 0;
    for (auto member : object) {
        sj::raw_json_string key;
        if (r.failed(member.key().get(key))) return false;
        size_t index = count;
        for (size_t n = 0, i = next; n < count; ++n) {
            if (key.unsafe_is_equal(type.fields[i].name)) {
                index = i;
                break;
            }
            if (++i == count) i = 0;
        }
        if (index == count) continue;
        next = index + 1 == count ? 0 : index + 1;
        sj::value value;
        if (r.failed(member.value().get(value))) return false;
        const Field& field = type.fields[index];
        if (read_value(r, value, *field.type, inside(record, field.offset), depth + 1, field.most) && seen) seen->add(index);
        if (r.refused()) return false;
    }
    return true;
}

}  // namespace

Json Json::object(std::vector<Member> members) {
    Json json = object();
    // The places of the keys, where looking through all of them would take long.
    std::unordered_map<std::string_view, size_t> places;
    const bool many = members.size() > 16;
    if (many) json._members.reserve(members.size());  // or the keys would move
    for (Member& member : members) {
        if (!many) {
            json.set(member.first, std::move(member.second));
            continue;
        }
        const auto known = places.find(member.first);
        if (known != places.end()) {
            json._members[known->second].second = std::move(member.second);
            continue;
        }
        json._members.push_back(std::move(member));
        places.emplace(json._members.back().first, json._members.size() - 1);
    }
    return json;
}

int64_t Json::whole(int64_t otherwise) const { return _kind == Kind::whole ? _whole : _kind == Kind::number ? cut(_number) : otherwise; }
const Json& Json::operator[](size_t index) const { return index < _items.size() ? _items[index] : NOTHING; }
const Json& Json::operator[](std::string_view key) const {
    for (const Member& m : _members)
        if (m.first == key) return m.second;
    return NOTHING;
}
bool Json::has(std::string_view key) const {
    return std::any_of(_members.begin(), _members.end(), [&](const Member& m) { return m.first == key; });
}
Json& Json::add(Json item) {
    if (_kind == Kind::null) _kind = Kind::list;
    _items.push_back(std::move(item));
    return _items.back();
}
Json& Json::set(std::string_view key, Json value) {
    if (_kind == Kind::null) _kind = Kind::object;
    for (Member& m : _members)
        if (m.first == key) return m.second = std::move(value);
    _members.emplace_back(std::string(key), std::move(value));
    return _members.back().second;
}
bool Json::remove(std::string_view key) {
    return std::erase_if(_members, [&](const Member& m) { return m.first == key; }) > 0;
}

void write_json_text(std::string& out, std::string_view text) {
    out += '"';
    for (const char c : text) {
        if (c == '"' || c == '\\') {
            out += '\\';
            out += c;
        } else if (static_cast<unsigned char>(c) >= 32) {
            out += c;
        } else if (c == '\n') {
            out += "\\n";
        } else if (c == '\t') {
            out += "\\t";
        } else {
            static const char HEX[] = "0123456789abcdef";
            out += "\\u00";
            out += HEX[c >> 4 & 15];
            out += HEX[c & 15];
        }
    }
    out += '"';
}

namespace {

void write_tree(std::string& out, const Json& json, int indent) {
    const bool pretty = indent >= 0;
    auto line = [&](int depth) {
        if (!pretty) return;
        out += '\n';
        out.append(depth, '\t');
    };
    switch (json.kind()) {
    case Json::Kind::null: out += "null"; return;
    case Json::Kind::flag: out += json.flag() ? "true" : "false"; return;
    case Json::Kind::whole: out += std::to_string(json.whole()); return;
    case Json::Kind::number: out += std::isfinite(json.number()) ? number_text(json.number()) : "0"; return;
    case Json::Kind::text: write_json_text(out, json.text()); return;
    case Json::Kind::list:
        out += '[';
        for (size_t i = 0; i < json.size(); ++i) {
            if (i) out += ',';
            line(indent + 1);
            write_tree(out, json[i], pretty ? indent + 1 : -1);
        }
        if (json.size()) line(indent);
        out += ']';
        return;
    case Json::Kind::object: {
        std::vector<const Json::Member*> members;
        for (const Json::Member& m : json.members()) members.push_back(&m);
        if (pretty) std::sort(members.begin(), members.end(), [](auto* a, auto* b) { return a->first < b->first; });
        out += '{';
        for (size_t i = 0; i < members.size(); ++i) {
            if (i) out += ',';
            line(indent + 1);
            write_json_text(out, members[i]->first);
            out += pretty ? ": " : ":";
            write_tree(out, members[i]->second, pretty ? indent + 1 : -1);
        }
        if (!members.empty()) line(indent);
        out += '}';
        return;
    }
    }
}

// As few digits as give the same float again.
std::string float_text(float value) {
    if (value == std::floor(value)) return number_text(value);
    char room[40];
    for (int digits : {6, 7, 8, 9}) {
        std::snprintf(room, sizeof room, "%.*g", digits, static_cast<double>(value));
        if (std::strtof(room, nullptr) == value) break;
    }
    return room;
}

void write_value(std::string& out, const ValueType& type, const void* value) {
    switch (type.kind) {
    case FieldKind::flag: out += *static_cast<const bool*>(value) ? "true" : "false"; return;
    case FieldKind::int32: out += std::to_string(*static_cast<const int32_t*>(value)); return;
    case FieldKind::uint32: out += std::to_string(*static_cast<const uint32_t*>(value)); return;
    case FieldKind::int64: out += std::to_string(*static_cast<const int64_t*>(value)); return;
    case FieldKind::float32: {
        const float v = *static_cast<const float*>(value);
        out += std::isfinite(v) ? float_text(v) : "0";
        return;
    }
    case FieldKind::float64: {
        const double v = *static_cast<const double*>(value);
        out += std::isfinite(v) ? number_text(v) : "0";
        return;
    }
    case FieldKind::text: write_json_text(out, *static_cast<const std::string*>(value)); return;
    case FieldKind::id: write_json_text(out, static_cast<const Id*>(value)->text()); return;
    case FieldKind::choice: {
        const auto choices = type.choices();
        const uint8_t index = *static_cast<const uint8_t*>(value);
        write_json_text(out, index < choices.size() ? choices[index] : "");
        return;
    }
    case FieldKind::vec3: {
        const auto& v = *static_cast<const Vec3*>(value);
        out += '{';
        for (int i = 0; i < 3; ++i) {
            out += i ? ",\"" : "\"";
            out += static_cast<char>('x' + i);
            out += "\":";
            out += number_text(std::isfinite(v[i]) ? v[i] : 0);
        }
        out += '}';
        return;
    }
    case FieldKind::json: write_tree(out, *static_cast<const Json*>(value), -1); return;
    case FieldKind::maybe: write_value(out, *type.element, type.list->at(value, 0)); return;
    case FieldKind::record:
        write_record(out, type.record(), value, type.seen_offset ? static_cast<const FieldSet*>(inside(value, type.seen_offset)) : nullptr);
        return;
    case FieldKind::list:
    case FieldKind::dictionary: {
        const bool named = type.kind == FieldKind::dictionary;
        out += named ? '{' : '[';
        const size_t count = type.list->count(value);
        for (size_t i = 0; i < count; ++i) {
            const void* element = type.list->at(value, i);
            if (i) out += ',';
            if (named) {
                write_json_text(out, static_cast<const Id*>(element)->text());
                out += ':';
            }
            write_value(out, *type.element, inside(element, type.value_offset));
        }
        out += named ? '}' : ']';
        return;
    }
    }
}

void take_value(const Json& json, const ValueType& type, void* to, bool& taken);

void take_record(const Json& object, const RecordType& type, void* record, FieldSet* seen) {
    size_t next = 0;
    for (const Json::Member& m : object.members()) {
        const Field* field = type.find(m.first, next);
        if (!field) continue;
        const size_t index = field - type.fields.data();
        next = index + 1;
        bool taken = false;
        take_value(m.second, *field->type, inside(record, field->offset), taken);
        if (taken && seen) seen->add(index);
    }
}

void take_value(const Json& json, const ValueType& type, void* to, bool& taken) {
    taken = true;
    switch (type.kind) {
    case FieldKind::flag:
        if (json.kind() == Json::Kind::flag) {
            *static_cast<bool*>(to) = json.flag();
            return;
        }
        break;
    case FieldKind::int32:
        if (json.is_number()) {
            *static_cast<int32_t*>(to) = cut32(json.whole());
            return;
        }
        break;
    case FieldKind::uint32:
        if (json.is_number()) {
            *static_cast<uint32_t*>(to) = cut_u32(json.whole());
            return;
        }
        break;
    case FieldKind::int64:
        if (json.is_number()) {
            *static_cast<int64_t*>(to) = json.whole();
            return;
        }
        break;
    case FieldKind::float32: {
        const auto small = static_cast<float>(json.number());
        if (!json.is_number() || !std::isfinite(small)) break;
        *static_cast<float*>(to) = small;
        return;
    }
    case FieldKind::float64:
        if (json.is_number()) {
            *static_cast<double*>(to) = json.number();
            return;
        }
        break;
    case FieldKind::text:
        if (json.is_text()) {
            *static_cast<std::string*>(to) = json.text();
            return;
        }
        if (json.is_number()) {
            *static_cast<std::string*>(to) = number_text(json.number());
            return;
        }
        break;
    case FieldKind::id:
        if (json.is_text()) {
            *static_cast<Id*>(to) = Id::of(json.text());
            return;
        }
        break;
    case FieldKind::choice: {
        const auto choices = type.choices();
        for (size_t i = 0; json.is_text() && i < choices.size(); ++i)
            if (choices[i] == json.text()) {
                *static_cast<uint8_t*>(to) = static_cast<uint8_t>(i);
                return;
            }
        break;
    }
    case FieldKind::vec3:
        if (const Vec3 v(json["x"].number(), json["y"].number(), json["z"].number()); json.is_object() && finite(v)) {
            *static_cast<Vec3*>(to) = v;
            return;
        }
        break;
    case FieldKind::json: *static_cast<Json*>(to) = json; return;
    case FieldKind::record:
        if (!json.is_object()) break;
        take_record(json, type.record(), to, type.seen_offset ? static_cast<FieldSet*>(inside(to, type.seen_offset)) : nullptr);
        return;
    case FieldKind::list:
        if (!json.is_list()) break;
        type.list->clear(to);
        for (const Json& item : json.items()) {
            bool ignored;
            take_value(item, *type.element, type.list->add(to), ignored);
        }
        return;
    case FieldKind::maybe:
        if (!json.is_null()) take_value(json, *type.element, type.list->add(to), taken);
        if (!taken || json.is_null()) type.list->clear(to);
        return;
    case FieldKind::dictionary:
        if (!json.is_object()) break;
        type.list->clear(to);
        for (const Json::Member& m : json.members()) {
            const Id key = Id::of(m.first);
            if (!key) continue;
            void* entry = type.list->add(to);
            *static_cast<Id*>(entry) = key;
            bool ignored;
            take_value(m.second, *type.element, inside(entry, type.value_offset), ignored);
        }
        return;
    }
    taken = false;
}

}  // namespace

std::string Json::str() const {
    std::string out;
    write_tree(out, *this, -1);
    return out;
}
std::string Json::pretty() const {
    std::string out;
    write_tree(out, *this, 0);
    out += '\n';
    return out;
}

JsonResult parse_json(std::string_view text, Json& out) {
    Reader& r = reader();
    sj::document document;
    if (!r.start(text, document)) return {r.message()};
    sj::value value;
    if (document.get_value().get(value)) {
        // A lone number, text or flag: wrap it, since those can only be read as part of something.
        if (text.size() > 4096) return {"not an object or a list"};
        Json wrapped;
        const std::string wrapping = "[" + std::string(text) + "]";
        JsonResult result = parse_json(wrapping, wrapped);
        if (result && wrapped.size() != 1) result.error = "not one value";
        if (result) out = wrapped[size_t(0)];
        return result;
    }
    Json tree;
    if (!read_tree(r, value, tree, 0)) return {r.message().empty() ? "not JSON" : r.message()};
    if (document.current_location().error() != simdjson::OUT_OF_BOUNDS) return {"something follows the value"};
    out = std::move(tree);
    return {};
}

JsonResult read_record(std::string_view text, const RecordType& type, void* record, FieldSet* seen, bool our_own) {
    Reader& r = reader();
    sj::document document;
    if (!r.start(text, document, our_own)) return {r.message()};
    sj::object object;
    if (const auto code = document.get_object().get(object)) return {simdjson::error_message(code)};
    read_object(r, object, type, record, seen, 0);
    return {r.message()};
}

void read_record(const Json& object, const RecordType& type, void* record, FieldSet* seen) { take_record(object, type, record, seen); }

void write_record(std::string& out, const RecordType& type, const void* record, const FieldSet* seen) {
    out += '{';
    bool first = true;
    for (size_t i = 0; i < type.fields.size(); ++i) {
        if (seen && !seen->has(i)) continue;
        const Field& field = type.fields[i];
        const void* value = inside(record, field.offset);
        if (field.type->kind == FieldKind::maybe && field.type->list->count(value) == 0) continue;
        if (!seen && type.defaults && same_value(*field.type, value, inside(type.defaults, field.offset))) continue;
        if (!first) out += ',';
        first = false;
        write_json_text(out, field.name);
        out += ':';
        write_value(out, *field.type, value);
    }
    out += '}';
}

Json record_json(const RecordType& type, const void* record, const FieldSet* seen) {
    std::string text;
    write_record(text, type, record, seen);
    Json json;
    parse_json(text, json);
    return json;
}

std::string json_member_text(std::string_view object_text, std::string_view key) {
    Reader& r = reader();
    sj::document document;
    sj::object object;
    if (!r.start(object_text, document) || document.get_object().get(object)) return {};
    std::string_view text;
    if (object.find_field_unordered(key).get_string().get(text)) return {};
    return std::string(text);
}
