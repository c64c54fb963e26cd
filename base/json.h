// JSON as it comes and goes: straight into records (base/fields.h), or as a small tree for what is free-form.
// Whatever arrives is hostile: a text that nests too deeply, holds too many values or longer lists and texts than its
// record allows is refused whole. A member of the wrong kind counts as absent. So does null, but for an optional: there
// it says that there is none.
#pragma once

#include "base/fields.h"

#include <string>
#include <string_view>
#include <vector>

class Json {
public:
    enum class Kind : uint8_t { null, flag, whole, number, text, list, object };
    using Member = std::pair<std::string, Json>;

    Json() = default;
    Json(bool v) : _kind(Kind::flag), _whole(v) {}
    template <class T, class = std::enable_if_t<std::is_integral_v<T> && !std::is_same_v<T, bool>>, class = void>
    Json(T v) : _kind(Kind::whole), _whole(static_cast<int64_t>(v)) {}
    Json(double v) : _kind(Kind::number), _number(v) {}
    Json(std::string v) : _kind(Kind::text), _text(std::move(v)) {}
    Json(std::string_view v) : _kind(Kind::text), _text(v) {}
    Json(const char* v) : _kind(Kind::text), _text(v) {}
    static Json list() {
        Json j;
        j._kind = Kind::list;
        return j;
    }
    static Json object() {
        Json j;
        j._kind = Kind::object;
        return j;
    }
    static Json object(std::vector<Member> members);  // of two with one key, the later counts

    Kind kind() const { return _kind; }
    bool is_null() const { return _kind == Kind::null; }
    bool is_object() const { return _kind == Kind::object; }
    bool is_list() const { return _kind == Kind::list; }
    bool is_text() const { return _kind == Kind::text; }
    bool is_number() const { return _kind == Kind::whole || _kind == Kind::number; }

    // What is there if it is of that kind, else the given value. A number is cut toward zero.
    bool flag(bool otherwise = false) const { return _kind == Kind::flag ? _whole != 0 : otherwise; }
    int64_t whole(int64_t otherwise = 0) const;
    double number(double otherwise = 0) const {
        return _kind == Kind::number ? _number : _kind == Kind::whole ? static_cast<double>(_whole) : otherwise;
    }
    const std::string& text() const { return _text; }  // "" for other kinds

    size_t size() const { return _kind == Kind::object ? _members.size() : _items.size(); }
    const std::vector<Json>& items() const { return _items; }
    const std::vector<Member>& members() const { return _members; }
    const Json& operator[](size_t index) const;  // null when out of range
    const Json& operator[](int index) const { return (*this)[static_cast<size_t>(index)]; }
    const Json& operator[](std::string_view key) const;  // null when absent
    const Json& operator[](const char* key) const { return (*this)[std::string_view(key)]; }
    bool has(std::string_view key) const;

    Json& add(Json item);                         // to a list (a null becomes one)
    Json& set(std::string_view key, Json value);  // in an object (a null becomes one)
    bool remove(std::string_view key);

    bool operator==(const Json&) const = default;
    std::string str() const;     // compact, in the stated order
    std::string pretty() const;  // indented by tabs, keys ascending

private:
    Kind _kind = Kind::null;
    int64_t _whole = 0;
    double _number = 0;
    std::string _text;
    std::vector<Json> _items;
    std::vector<Member> _members;
};

struct JsonResult {
    std::string error;
    explicit operator bool() const { return error.empty(); }
};

// Reads a text whole; false for anything that is not JSON, nests over 64 levels, has more than half a million values or
// holds non-finite numbers.
JsonResult parse_json(std::string_view text, Json& out);

// The record keeps its defaults where the text says nothing. `seen` may be nullptr. What we wrote ourselves may be of
// any length.
JsonResult read_record(std::string_view text, const RecordType& type, void* record, FieldSet* seen, bool our_own = false);
void read_record(const Json& object, const RecordType& type, void* record, FieldSet* seen);
// Members at their default are written too, unless `seen` names those to write.
void write_record(std::string& out, const RecordType& type, const void* record, const FieldSet* seen = nullptr);
Json record_json(const RecordType& type, const void* record, const FieldSet* seen = nullptr);

template <class T> JsonResult read_json(std::string_view text, T& record) { return read_record(text, record_type<T>(), &record, nullptr); }
template <class T> JsonResult read_own_json(std::string_view text, T& record) {
    return read_record(text, record_type<T>(), &record, nullptr, true);
}
template <class T> JsonResult read_json(std::string_view text, Patch<T>& patch) {
    return read_record(text, record_type<T>(), &patch.value, &patch.seen);
}
template <class T> void from_json(const Json& object, T& record) { read_record(object, record_type<T>(), &record, nullptr); }
template <class T> void from_json(const Json& object, Patch<T>& patch) { read_record(object, record_type<T>(), &patch.value, &patch.seen); }
template <class T> std::string write_json(const T& record) {
    std::string out;
    write_record(out, record_type<T>(), &record);
    return out;
}
template <class T> std::string write_json(const Patch<T>& patch) {
    std::string out;
    write_record(out, record_type<T>(), &patch.value, &patch.seen);
    return out;
}
template <class T> Json to_json(const T& record) { return record_json(record_type<T>(), &record); }

void write_json_text(std::string& out, std::string_view text);  // quoted and escaped

// A message whose kind is not known yet: its "op", found without reading the rest. "" when there is none.
std::string json_member_text(std::string_view object, std::string_view key);
