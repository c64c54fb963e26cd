// Records described once. A record is a plain struct; its list of fields serves to read, write, compare,
// merge and fuzz it, without a line of code per record.
//
//   struct Tile { int32_t cell_x = 0; Id tile_id; CropStage crop_stage; };
//   TB_RECORD(Tile);                                         // in the header
//   TB_FIELDS(Tile, TB_FIELD(cell_x), TB_LOOK(tile_id), TB_NAMED(crop_stage, "crop_stage"))   // in one source
//
// TB_LOOK marks what changes how the thing looks. TB_UP_TO says how long a list or a text can honestly be, where that
// is more than usual: a message that goes beyond is refused. Enums get their wire texts by TB_CHOICES. TB_SPARSE_FIELDS
// leaves out what is at its default when it writes: for rows of long lists.
// Field types: bool, int32_t, uint32_t, int64_t, float, double, std::string, Id, Vec3 (an object x, y, z), Json,
// enums, records, Patch<record>, std::vector of these, Dictionary<T> (an object from id to T), and std::optional of
// them: a member that is left out when it is not there.
#pragma once

#include "base/id.h"
#include "base/math.h"

#include <array>
#include <cstddef>
#include <cstring>
#include <initializer_list>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

class Json;
struct RecordType;

// clang-format off
enum class FieldKind : uint8_t {
    flag, int32, uint32, int64, float32, float64, text, id, vec3, json, choice, record, list, dictionary, maybe
};
// clang-format on

// How a std::vector of any element is handled without knowing the element. An optional is a list of at most one.
struct ListType {
    size_t (*count)(const void* list);
    const void* (*at)(const void* list, size_t index);
    void* (*add)(void* list);
    void (*clear)(void* list);
    void (*reserve)(void* list, size_t count);
};

struct ValueType {
    FieldKind kind;
    uint32_t size;
    uint32_t value_offset = 0;                // dictionary entries: where the value lies after the key
    uint32_t seen_offset = 0;                 // Patch: where the set of seen fields lies, else 0
    const RecordType& (*record)() = nullptr;  // record
    const ListType* list = nullptr;           // list, dictionary, maybe
    const ValueType* element = nullptr;
    std::span<const std::string_view> (*choices)() = nullptr;  // choice, stored in one byte
};

struct Field {
    std::string_view name;
    uint32_t offset;
    const ValueType* type;
    bool look = false;
    uint32_t most = 0;  // rows or bytes; 0: as many as usual
};

struct RecordType {
    std::string_view name;
    std::span<const Field> fields;
    const void* defaults = nullptr;  // of rows that are written by the thousand: what equals these is left out
    const Field* find(std::string_view field_name, size_t hint = 0) const;
    int index_of_offset(size_t offset) const;
};

constexpr size_t MOST_FIELDS = 192;
struct FieldSet {
    std::array<uint64_t, MOST_FIELDS / 64> bits{};
    void add(size_t i) { bits[i / 64] |= 1ull << (i % 64); }
    void remove(size_t i) { bits[i / 64] &= ~(1ull << (i % 64)); }
    bool has(size_t i) const { return bits[i / 64] >> (i % 64) & 1; }
    bool any() const { return bits != decltype(bits){}; }
    bool operator==(const FieldSet&) const = default;
};

template <class T> const RecordType& record_type();

// A record of which only some fields were there: "absent" is not "default".
template <class T> struct Patch {
    T value;
    FieldSet seen;

    // All fields count as seen.
    static Patch whole(T value) {
        Patch patch{std::move(value), {}};
        for (size_t i = 0; i < record_type<T>().fields.size(); ++i) patch.seen.add(i);
        return patch;
    }
    template <class M> bool has(M T::*member) const {
        const int index = record_type<T>().index_of_offset(offset_of(member));
        return index >= 0 && seen.has(index);
    }
    template <class M> const M* get(M T::*member) const { return has(member) ? &(value.*member) : nullptr; }
    // Takes the field when it was there.
    template <class M, class To> bool take(M T::*member, To& to) const {
        if (!has(member)) return false;
        to = value.*member;
        return true;
    }
    template <class M> void set(M T::*member, M v) {
        value.*member = std::move(v);
        seen.add(record_type<T>().index_of_offset(offset_of(member)));
    }
    template <class M> static size_t offset_of(M T::*member) {
        ptrdiff_t offset;  // a pointer to a data member is its offset in the ABI of all our compilers
        static_assert(sizeof offset == sizeof member);
        std::memcpy(&offset, &member, sizeof offset);
        return static_cast<size_t>(offset);
    }
};

template <class T> struct Dictionary : std::vector<std::pair<Id, T>> {
    const T* find(Id key) const {
        for (const auto& entry : *this)
            if (entry.first == key) return &entry.second;
        return nullptr;
    }
    T* find(Id key) { return const_cast<T*>(std::as_const(*this).find(key)); }
    T& operator[](Id key) {
        if (T* there = find(key)) return *there;
        this->emplace_back(key, T{});
        return this->back().second;
    }
    bool remove(Id key) {
        return std::erase_if(*this, [&](const auto& entry) { return entry.first == key; }) > 0;
    }
};

namespace fields_detail {

template <class T> struct IsPatch : std::false_type {};
template <class T> struct IsPatch<Patch<T>> : std::true_type { using Value = T; };
template <class T> struct IsVector : std::false_type {};
template <class T> struct IsVector<std::vector<T>> : std::true_type { using Element = T; };
template <class T> struct IsDictionary : std::false_type {};
template <class T> struct IsDictionary<Dictionary<T>> : std::true_type { using Element = T; };

template <class T> struct IsOptional : std::false_type {};
template <class T> struct IsOptional<std::optional<T>> : std::true_type { using Element = T; };

template <class Optional>
// clang-format off
constexpr ListType optional_type = {
    [](const void* o) { return size_t(static_cast<const Optional*>(o)->has_value()); },
    [](const void* o, size_t) -> const void* { return &**static_cast<const Optional*>(o); },
    [](void* o) -> void* { return &static_cast<Optional*>(o)->emplace(); },
    [](void* o) { static_cast<Optional*>(o)->reset(); },
    [](void*, size_t) {},
};
// clang-format on

template <class List>
// clang-format off
constexpr ListType list_type = {
    [](const void* l) { return static_cast<const List*>(l)->size(); },
    [](const void* l, size_t i) -> const void* { return static_cast<const List*>(l)->data() + i; },
    [](void* l) -> void* { static_cast<List*>(l)->emplace_back(); return &static_cast<List*>(l)->back(); },
    [](void* l) { static_cast<List*>(l)->clear(); },
    [](void* l, size_t n) { static_cast<List*>(l)->reserve(n); },
};
// clang-format on

}  // namespace fields_detail

template <class E> std::span<const std::string_view> choice_texts();

template <class T> struct ValueTypeOf { static const ValueType value; };

template <class T> constexpr ValueType make_value_type() {
    using namespace fields_detail;
    constexpr auto size = static_cast<uint32_t>(sizeof(T));
    if constexpr (std::is_same_v<T, bool>) return {FieldKind::flag, size};
    else if constexpr (std::is_same_v<T, int32_t>) return {FieldKind::int32, size};
    else if constexpr (std::is_same_v<T, uint32_t>) return {FieldKind::uint32, size};
    else if constexpr (std::is_same_v<T, int64_t>) return {FieldKind::int64, size};
    else if constexpr (std::is_same_v<T, float>) return {FieldKind::float32, size};
    else if constexpr (std::is_same_v<T, double>) return {FieldKind::float64, size};
    else if constexpr (std::is_same_v<T, std::string>) return {FieldKind::text, size};
    else if constexpr (std::is_same_v<T, Id>) return {FieldKind::id, size};
    else if constexpr (std::is_same_v<T, Vec3>) return {FieldKind::vec3, size};
    else if constexpr (std::is_same_v<T, Json>) return {FieldKind::json, 0};
    else if constexpr (std::is_enum_v<T>) {
        static_assert(sizeof(T) == 1, "enums of records are one byte: enum class X : uint8_t");
        return {.kind = FieldKind::choice, .size = size, .choices = &choice_texts<T>};
    } else if constexpr (IsPatch<T>::value) {
        return {.kind = FieldKind::record,
                .size = size,
                .seen_offset = static_cast<uint32_t>(offsetof(T, seen)),
                .record = &record_type<typename IsPatch<T>::Value>};
    } else if constexpr (IsDictionary<T>::value) {
        using E = typename IsDictionary<T>::Element;
        using Entry = std::pair<Id, E>;
        return {.kind = FieldKind::dictionary,
                .size = size,
                .value_offset = static_cast<uint32_t>(offsetof(Entry, second)),
                .list = &list_type<std::vector<Entry>>,
                .element = &ValueTypeOf<E>::value};
    } else if constexpr (IsOptional<T>::value) {
        return {.kind = FieldKind::maybe,
                .size = size,
                .list = &optional_type<T>,
                .element = &ValueTypeOf<typename IsOptional<T>::Element>::value};
    } else if constexpr (IsVector<T>::value) {
        return {
            .kind = FieldKind::list, .size = size, .list = &list_type<T>, .element = &ValueTypeOf<typename IsVector<T>::Element>::value};
    } else {
        return {.kind = FieldKind::record, .size = size, .record = &record_type<T>};
    }
}

template <class T> constexpr ValueType ValueTypeOf<T>::value = make_value_type<T>();

// clang-format off
#define TB_RECORD(T) template <> const RecordType& record_type<T>()
#define TB_CHOICES(E, ...)                                                \
    template <>                                                           \
    inline std::span<const std::string_view> choice_texts<E>() {          \
        static constexpr std::string_view TEXTS[] = {__VA_ARGS__};        \
        return TEXTS;                                                     \
    }
#define TB_NAMED(member, wire_name) Field{wire_name, offsetof(Self, member), &ValueTypeOf<decltype(Self::member)>::value, false}
#define TB_LOOK_NAMED(member, wire_name) Field{wire_name, offsetof(Self, member), &ValueTypeOf<decltype(Self::member)>::value, true}
#define TB_NAMED_UP_TO(most, member, wire_name) \
    Field{wire_name, offsetof(Self, member), &ValueTypeOf<decltype(Self::member)>::value, false, most}
#define TB_UP_TO(most, member) TB_NAMED_UP_TO(most, member, #member)
#define TB_FIELD(member) TB_NAMED(member, #member)
#define TB_LOOK(member) TB_LOOK_NAMED(member, #member)
#define TB_FIELDS(T, ...)                                                              \
    template <>                                                                        \
    const RecordType& record_type<T>() {                                               \
        using Self = T;                                                                \
        static constexpr Field FIELDS[] = {__VA_ARGS__};                               \
        static_assert(std::size(FIELDS) <= MOST_FIELDS);                               \
        static constexpr RecordType TYPE{#T, FIELDS};                                  \
        return TYPE;                                                                   \
    }
#define TB_SPARSE_FIELDS(T, ...)                                                       \
    template <>                                                                        \
    const RecordType& record_type<T>() {                                               \
        using Self = T;                                                                \
        static const Self DEFAULTS;                                                    \
        static constexpr Field FIELDS[] = {__VA_ARGS__};                               \
        static constexpr RecordType TYPE{#T, FIELDS, &DEFAULTS};                       \
        return TYPE;                                                                   \
    }
// clang-format on

// Walks two values of one type. With look_only, only the fields that change the look count.
bool same_value(const ValueType& type, const void* a, const void* b, bool look_only = false);
void copy_value(const ValueType& type, const void* from, void* to);

template <class T> bool same_record(const T& a, const T& b, bool look_only = false) {
    return same_value(ValueTypeOf<T>::value, &a, &b, look_only);
}
// Writes the seen fields of a patch over a record; says whether anything changed.
bool apply_seen(const RecordType& type, const void* from, const FieldSet& seen, void* to);
template <class T> bool apply_patch(const Patch<T>& patch, T& to) { return apply_seen(record_type<T>(), &patch.value, patch.seen, &to); }
