// From texts into records and trees.
#include "base/json.h"

#include "base/json_inside.h"
#include "base/text.h"

#include <simdjson.h>
#include <cmath>
#include <memory>

namespace {

using namespace json_inside;
namespace sj = simdjson::ondemand;
// The outermost value has depth 0 and depth 64 still passes. The readers call themselves for each
// level, so this bounds the stack a text can use, and it holds for our own texts too.
constexpr int MOST_DEPTH = 64;
constexpr size_t MOST_VALUES = 500000;  // of a free-form text, or rows in all lists of a record
// Bounds for a list or text whose field names none (most is 0).
constexpr uint32_t USUAL_ROWS = 4096, USUAL_BYTES = 4096;

// One parser is kept: its buffers grow to the largest message and stay.
struct Reader {
    sj::parser parser;
    std::string padded;
    simdjson::error_code error = simdjson::SUCCESS;
    bool too_deep = false, too_much = false, our_own = false;
    size_t values = 0;

    // Must come before any other use of the reader. simdjson reads some bytes past the end, hence
    // the padding, and the document points into `padded`, so the next start on this thread ends
    // every earlier document and every view taken from it.
    bool start(std::string_view text, sj::document& document, bool own = false) {
        too_deep = too_much = false;
        our_own = own;
        values = 0;
        padded.reserve(text.size() + simdjson::SIMDJSON_PADDING);
        padded.assign(text);
        error = parser.iterate(padded.data(), padded.size(), padded.capacity()).get(document);
        return !error;
    }
    // True means the caller got no value. Only damage is kept in `error`, and the first damage
    // stays, so a text where a number was wanted returns true here and yet leaves refused() false.
    bool failed(simdjson::error_code code) {
        if (!code) return false;
        // A value of another kind is the reader's matter, not a damaged text.
        if (code != simdjson::INCORRECT_TYPE && code != simdjson::NUMBER_OUT_OF_RANGE && !error) error = code;
        return true;
    }
    // One more value, and whether that is still within bounds. Many small ones would need far more room than their text.
    bool allows_more() {
        // The 500000th value passes and the next one sets too_much, which stays set until the next
        // start. Values of our own texts are counted but never refused.
        too_much |= ++values > MOST_VALUES && !our_own;
        return !too_much;
    }
    bool allows(size_t length, uint32_t most, uint32_t usual) {
        // With most 0 and usual 4096, a length of 4096 passes and 4097 is refused.
        too_much |= length > (most ? most : usual) && !our_own;
        return !too_much;
    }
    // Readers return false both for a value of the wrong kind and for a text that cannot be read
    // on. Loops ask here after each value to tell the two apart: the first they step over, the
    // second ends them.
    bool refused() const { return error || too_deep || too_much; }
    std::string message() const {
        // An empty message means success, which is what the callers hand on as their result.
        return too_deep ? "nested too deeply" : too_much ? "more than it can honestly hold" : error ? simdjson::error_message(error) : "";
    }
};
// One reader for each thread, made at its first use, so no lock is needed. Two documents cannot be
// read side by side on one thread, as both would use the same buffer.
Reader& reader() {
    thread_local std::unique_ptr<Reader> r = std::make_unique<Reader>();
    return *r;
}

// Looks at the kind first, so that a text or list is left as another kind and not taken for a
// damaged number.
template <class Value> bool read_number(Reader& r, Value& value, sj::number& number) {
    sj::json_type type;
    if (r.failed(value.type().get(type)) || type != sj::json_type::number) return false;
    return !r.failed(value.get_number().get(number)) && std::isfinite(number.as_double());
}
// is_uint64 holds only for numbers too large for int64_t, so these go to its maximum. Fractions
// lose what follows the point: 3.7 gives 3, -3.7 gives -3.
int64_t whole_of(const sj::number& n) {
    return n.is_int64() ? n.get_int64() : n.is_uint64() ? std::numeric_limits<int64_t>::max() : cut(n.get_double());
}

bool read_object(Reader& r, sj::object object, const RecordType& type, void* record, FieldSet* seen, int depth);

// True when the value was of the wanted kind and is now in `to`.
bool read_value(Reader& r, sj::value value, const ValueType& type, void* to, int depth, uint32_t most = 0);

// Stricter than read_value: a tree has no wanted kinds, so whatever cannot be read ends the whole
// tree, and false goes up through all levels.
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
            // type() judges by the first character alone, so "nul1" arrives here as null. failed()
            // would let INCORRECT_TYPE pass as another kind, so the error is set by hand; flags
            // below do the same.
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
        // Whole numbers beyond int64_t become doubles here and may lose their last digits, while a
        // record's int64 field gets the maximum instead.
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
            // The child is added empty and then filled in place. The reference stays good because
            // nothing is added to this list until the child is done.
            if (!read_tree(r, v, out.add(Json()), depth + 1)) return false;
        }
        return true;
    }
    case sj::json_type::object: {
        sj::object object;
        if (r.failed(value.get_object().get(object))) return false;
        // Members gather here and become an object in one step, after the last was read. The
        // nested call fills the value of the last member, which stays where it is until the next
        // emplace_back.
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

// Clears the list only once the value is known to be an array, so another kind leaves the old
// rows. Rows count twice: against the bound of this list and against the bound of the whole text.
// Lists inside the rows get the usual bound, since `most` is not passed on.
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

// Here `most` goes to the values, and the number of entries has the usual bound of 4096. An entry
// begins with its Id and holds its value at value_offset; write_value and take_value count on the
// same layout.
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
        // A key that gives no Id is left out, though it has been counted. Its value is not read;
        // the loop passes over it.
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
    // Lists, dictionaries and records add one to the depth for what they hold. A maybe adds none,
    // since it is no nesting in the text.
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
            // Comes here for fractions, numbers too large and other kinds. In an int32 field 3.7
            // becomes 3 and 5000000000 becomes 2147483647; in a uint32 field -1 becomes 0. Texts
            // return false and leave the field alone.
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
        // A double such as 1e39 is finite but has no finite float, so the field keeps what it had.
        const auto small = static_cast<float>(number);
        if (!std::isfinite(small)) return false;
        *static_cast<float*>(to) = small;
        return true;
    }
    case FieldKind::text: {
        std::string_view text;
        const auto code = value.get_string().get(text);
        if (!code) {
            // A text over its bound is not cut short: too_much ends the reading of the whole
            // record.
            if (!r.allows(text.size(), most, USUAL_BYTES)) return false;
            static_cast<std::string*>(to)->assign(text);
            return true;
        }
        sj::number n;  // a number may stand for a text
        // Only another kind may still be a number. Any other code is damage in the text itself;
        // failed() notes it and the result is false.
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
        // The place in the list is what gets stored, in one byte, so a list may have at most 256
        // names, and changing their order changes what stored bytes mean. An unknown name leaves
        // the field as it was.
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
        // Axes that are missing are 0: {"y":2} gives (0, 2, 0). The vector reaches `to` only after
        // the last member, so a bad part leaves the old one whole.
        Vec3 v(0);
        for (auto member : object) {
            std::string_view key;
            double number;
            if (r.failed(member.unescaped_key().get(key))) return false;
            // A key of any other length becomes 0, which lies below 'x' and is passed over. The
            // letters follow each other, so 'y' - 'x' is index 1.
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
        // Offset 0 means that the record keeps no set of its own, so a FieldSet cannot be the
        // first member of a record.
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
        // The value is read straight into the added element and cleared again when it fails. So a
        // wrong kind empties a maybe, where other fields keep what they had.
        if (read_value(r, value, *type.element, type.list->add(to), depth, most)) return true;
        type.list->clear(to);
        return false;
    }
    return false;
}

// Looks for each key from the field after the last one found, going round at the end. A text in
// the order of the fields needs one comparison a key; an unknown key is compared with all of them
// and passed over. A key that comes twice is read twice, into the same field.
bool read_object(Reader& r, sj::object object, const RecordType& type, void* record, FieldSet* seen, int depth) {
    const size_t count = type.fields.size();
    size_t next = 0;
    for (auto member : object) {
        sj::raw_json_string key;
        if (r.failed(member.key().get(key))) return false;
        size_t index = count;
        for (size_t n = 0, i = next; n < count; ++n) {
            // Compares the key as it stands in the text, escapes and all, so a key written with
            // escapes matches no field.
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
        // read_value stands first because it must run even when nobody asks for `seen`. A field is
        // marked only when its value was taken, not when its key merely appeared.
        if (read_value(r, value, *field.type, inside(record, field.offset), depth + 1, field.most) && seen) seen->add(index);
        if (r.refused()) return false;
    }
    return true;
}

}  // namespace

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
        // The inner call starts the same reader again, so `document` must not be touched after it.
        // "1,2" becomes "[1,2]", which has two elements and is refused below.
        JsonResult result = parse_json(wrapping, wrapped);
        if (result && wrapped.size() != 1) result.error = "not one value";
        if (result) out = wrapped[size_t(0)];
        return result;
    }
    // Read into a tree of its own, so that `out` is unchanged when anything fails.
    Json tree;
    // A false without a message is possible, since failed() keeps no error for another kind.
    if (!read_tree(r, value, tree, 0)) return {r.message().empty() ? "not JSON" : r.message()};
    // Past the last value the location is out of bounds; any other answer means text is left, as
    // in "{} {}".
    if (document.current_location().error() != simdjson::OUT_OF_BOUNDS) return {"something follows the value"};
    out = std::move(tree);
    return {};
}

// Success means the text could be read, not that every field was found or of its kind; `seen`
// tells that. After a failure the fields read so far stay in the record.
JsonResult read_record(std::string_view text, const RecordType& type, void* record, FieldSet* seen, bool our_own) {
    Reader& r = reader();
    sj::document document;
    if (!r.start(text, document, our_own)) return {r.message()};
    sj::object object;
    // Returned directly, as failed() would not keep the INCORRECT_TYPE of a list or a lone value.
    if (const auto code = document.get_object().get(object)) return {simdjson::error_message(code)};
    read_object(r, object, type, record, seen, 0);
    return {r.message()};
}

// Gives "" when the text is damaged, the member is missing or it is no text. The result is a copy
// because the view points into the parser's buffer, which the next reading overwrites.
std::string json_member_text(std::string_view object_text, std::string_view key) {
    Reader& r = reader();
    sj::document document;
    sj::object object;
    if (!r.start(object_text, document) || document.get_object().get(object)) return {};
    std::string_view text;
    if (object.find_field_unordered(key).get_string().get(text)) return {};
    return std::string(text);
}
