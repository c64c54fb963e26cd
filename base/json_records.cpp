// Records: written as text, and taken from trees.
#include "base/json.h"

#include "base/json_inside.h"
#include "base/text.h"

#include <cmath>
#include <cstdio>
#include <cstdlib>

namespace {

using namespace json_inside;

// As few digits as give the same float again.
std::string float_text(float value) {
    // Expects a finite value; write_value turns the others into 0 before calling.
    if (value == std::floor(value)) return number_text(value);
    char room[40];
    // Nine digits are enough for any float, so the last round always fits. A third fails as
    // 0.333333 and 0.3333333 and stops at 0.33333334.
    for (int digits : {6, 7, 8, 9}) {
        std::snprintf(room, sizeof room, "%.*g", digits, static_cast<double>(value));
        if (std::strtof(room, nullptr) == value) break;
    }
    return room;
}

// Writes on one line what read_value and take_value can take back. JSON has no infinity and no
// NaN, so numbers that are not finite become 0.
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
        // An index past the list is written as an empty text, so a stray byte never reads outside
        // the names.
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
    // Needs the value to be there: write_record leaves out a field whose maybe is empty before it
    // gets here.
    case FieldKind::maybe: write_value(out, *type.element, type.list->at(value, 0)); return;
    case FieldKind::record:
        // A nested record with its own set writes just the fields marked in it; one without leaves
        // out what equals its defaults.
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
            // In a dictionary this steps over the Id at the front of the entry. List elements go
            // through the same line, so a list's value_offset must be 0.
            write_value(out, *type.element, inside(element, type.value_offset));
        }
        out += named ? '}' : ']';
        return;
    }
    }
}

bool take_value(const Json& json, const ValueType& type, void* to);

// The tree's counterpart to read_object. It has no errors to report: unknown members and values of
// the wrong kind are passed over, and their fields stay as they were.
void take_record(const Json& object, const RecordType& type, void* record, FieldSet* seen) {
    size_t next = 0;
    for (const Json::Member& m : object.members()) {
        const Field* field = type.find(m.first, next);
        if (!field) continue;
        // Works only because find returns a pointer into type.fields. The place after it is handed
        // to the next search as its start, and may be one past the last field.
        const size_t index = field - type.fields.data();
        next = index + 1;
        if (take_value(m.second, *field->type, inside(record, field->offset)) && seen) seen->add(index);
    }
}

// Value is deduced from the argument and decides how many bytes are written, so the argument must
// have exactly the field's type. That is why callers pass cut32, cut_u32 or a cast to uint8_t. The
// argument is worked out even when it does not fit; only the write is held back.
template <class Value> bool put(bool fits, void* to, const Value& value) {
    if (fits) *static_cast<Value*>(to) = value;
    return fits;
}

// True when the value was of the wanted kind and is now in `to`.
bool take_value(const Json& json, const ValueType& type, void* to) {
    const bool number = json.is_number();
    switch (type.kind) {
    case FieldKind::flag: return put(json.kind() == Json::Kind::flag, to, json.flag());
    case FieldKind::int32: return put(number, to, cut32(json.whole()));
    case FieldKind::uint32: return put(number, to, cut_u32(json.whole()));
    case FieldKind::int64: return put(number, to, json.whole());
    case FieldKind::float32: {
        const auto small = static_cast<float>(json.number());
        // Checked after the narrowing, since a finite double can be infinite as a float.
        return put(number && std::isfinite(small), to, small);
    }
    case FieldKind::float64: return put(number, to, json.number());
    case FieldKind::text: return number ? put(true, to, number_text(json.number())) : put(json.is_text(), to, json.text());
    case FieldKind::id: return json.is_text() && put(true, to, Id::of(json.text()));
    case FieldKind::choice: {
        const auto choices = type.choices();
        for (size_t i = 0; json.is_text() && i < choices.size(); ++i)
            if (choices[i] == json.text()) return put(true, to, static_cast<uint8_t>(i));
        return false;
    }
    case FieldKind::vec3: {
        // The parts are fetched before it is known that this is an object; put writes only if it
        // is one and all three are finite.
        const Vec3 v(json["x"].number(), json["y"].number(), json["z"].number());
        return put(json.is_object() && finite(v), to, v);
    }
    case FieldKind::json: return put(true, to, json);
    case FieldKind::record:
        if (!json.is_object()) return false;
        take_record(json, type.record(), to, type.seen_offset ? static_cast<FieldSet*>(inside(to, type.seen_offset)) : nullptr);
        return true;
    case FieldKind::list:
        if (!json.is_list()) return false;
        type.list->clear(to);
        // The result is ignored on purpose: [1,"x",3] in a list of numbers still gives three
        // elements, the middle one as add made it.
        for (const Json& item : json.items()) take_value(item, *type.element, type.list->add(to));
        return true;
    case FieldKind::maybe: {
        // Null is taken and leaves the maybe empty. A wrong kind empties it too but returns false,
        // so the field is not marked as seen.
        const bool taken = !json.is_null() && take_value(json, *type.element, type.list->add(to));
        if (!taken) type.list->clear(to);
        return taken || json.is_null();
    }
    case FieldKind::dictionary:
        if (!json.is_object()) return false;
        type.list->clear(to);
        for (const Json::Member& m : json.members()) {
            const Id key = Id::of(m.first);
            // A key that gives no Id has nothing to be found by, so its entry is left out, as in
            // read_dictionary.
            if (!key) continue;
            void* entry = type.list->add(to);
            *static_cast<Id*>(entry) = key;
            take_value(m.second, *type.element, inside(entry, type.value_offset));
        }
        return true;
    }
    return false;
}

}  // namespace

void read_record(const Json& object, const RecordType& type, void* record, FieldSet* seen) { take_record(object, type, record, seen); }

// With `seen`, marked fields are written even when they equal their defaults. Without it, fields
// equal to type.defaults are left out, so a reader must start from the same defaults to get the
// record back. If every field is left out, the text is "{}".
void write_record(std::string& out, const RecordType& type, const void* record, const FieldSet* seen) {
    out += '{';
    bool first = true;
    for (size_t i = 0; i < type.fields.size(); ++i) {
        if (seen && !seen->has(i)) continue;
        const Field& field = type.fields[i];
        const void* value = json_inside::inside(record, field.offset);
        // Comes before the defaults and holds for marked fields too, because write_value cannot
        // write an empty maybe.
        if (field.type->kind == FieldKind::maybe && field.type->list->count(value) == 0) continue;
        // The defaults are a record of the same type, so one offset serves both.
        if (!seen && type.defaults && same_value(*field.type, value, json_inside::inside(type.defaults, field.offset))) continue;
        if (!first) out += ',';
        first = false;
        write_json_text(out, field.name);
        out += ':';
        write_value(out, *field.type, value);
    }
    out += '}';
}

// Goes through the text, so the tree leaves out and rounds just what write_record does. The bounds
// of parse_json apply as well: a text it refuses gives a default Json, since the result is not
// looked at.
Json record_json(const RecordType& type, const void* record, const FieldSet* seen) {
    std::string text;
    write_record(text, type, record, seen);
    Json json;
    parse_json(text, json);
    return json;
}
