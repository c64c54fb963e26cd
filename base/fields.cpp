/*
 * Compares, copies and patches values known only by their address and ValueType. same_value and
 * copy_value switch on the kind and call themselves for the fields of records and for the elements
 * of lists, optionals and dictionaries, which they reach through the functions in ListType.
 * apply_seen joins the two: it copies a field only where it was seen and differs.
 */
#include "base/fields.h"

#include "base/json_inside.h"

// With 5 fields and hint 3 the order is 3, 4, 0, 1, 2, so a wrong hint costs time but never a
// match. A hint past the end starts at 0.
const Field* RecordType::find(std::string_view field_name, size_t hint) const {
    // Members mostly come in the order of the list, so the search begins where the last one ended.
    for (size_t n = 0, i = hint < fields.size() ? hint : 0; n < fields.size(); ++n) {
        if (fields[i].name == field_name) return &fields[i];
        if (++i == fields.size()) i = 0;
    }
    return nullptr;
}

int RecordType::index_of_offset(size_t offset) const {
    for (size_t i = 0; i < fields.size(); ++i)
        if (fields[i].offset == offset) return static_cast<int>(i);
    return -1;
}

namespace {

template <class T> const T& as(const void* p) { return *static_cast<const T*>(p); }
using json_inside::inside;

}  // namespace

bool same_value(const ValueType& type, const void* a, const void* b, bool look_only) {
    switch (type.kind) {
    case FieldKind::flag: return as<bool>(a) == as<bool>(b);
    case FieldKind::choice: return as<uint8_t>(a) == as<uint8_t>(b);
    case FieldKind::int32:
    case FieldKind::uint32:
    case FieldKind::id: return as<uint32_t>(a) == as<uint32_t>(b);
    case FieldKind::int64: return as<int64_t>(a) == as<int64_t>(b);
    // A NaN equals nothing, itself included, so a record that holds one differs from its own copy.
    case FieldKind::float32: return as<float>(a) == as<float>(b);
    case FieldKind::float64: return as<double>(a) == as<double>(b);
    case FieldKind::text: return as<std::string>(a) == as<std::string>(b);
    case FieldKind::vec3: return as<Vec3>(a) == as<Vec3>(b);
    case FieldKind::json: return as<Json>(a) == as<Json>(b);
    case FieldKind::record: {
        // Two patches differ when different fields were seen, even if all values match and even
        // with look_only. A Patch starts with its value, so the field offsets below hold for it
        // too.
        if (type.seen_offset && !(as<FieldSet>(inside(a, type.seen_offset)) == as<FieldSet>(inside(b, type.seen_offset)))) return false;
        for (const Field& f : type.record().fields)
            if ((f.look || !look_only) && !same_value(*f.type, inside(a, f.offset), inside(b, f.offset), look_only)) return false;
        return true;
    }
    case FieldKind::list:
    case FieldKind::maybe:
    case FieldKind::dictionary: {
        const size_t count = type.list->count(a);
        if (count != type.list->count(b)) return false;
        for (size_t i = 0; i < count; ++i) {
            const void *x = type.list->at(a, i), *y = type.list->at(b, i);
            // Entries are compared by position: the same pairs in another order count as
            // different.
            if (type.kind == FieldKind::dictionary && !(as<Id>(x) == as<Id>(y))) return false;
            if (!same_value(*type.element, inside(x, type.value_offset), inside(y, type.value_offset), look_only)) return false;
        }
        return true;
    }
    }
    return false;
}

void copy_value(const ValueType& type, const void* from, void* to) {
    // Without this a list would clear its own source below.
    if (from == to) return;
    switch (type.kind) {
    case FieldKind::text: *static_cast<std::string*>(to) = as<std::string>(from); return;
    case FieldKind::json: *static_cast<Json*>(to) = as<Json>(from); return;
    case FieldKind::record:
        for (const Field& f : type.record().fields) copy_value(*f.type, inside(from, f.offset), inside(to, f.offset));
        if (type.seen_offset) *static_cast<FieldSet*>(inside(to, type.seen_offset)) = as<FieldSet>(inside(from, type.seen_offset));
        return;
    case FieldKind::list:
    case FieldKind::maybe:
    case FieldKind::dictionary: {
        const size_t count = type.list->count(from);
        type.list->clear(to);
        type.list->reserve(to, count);
        for (size_t i = 0; i < count; ++i) {
            const void* source = type.list->at(from, i);
            void* target = type.list->add(to);
            if (type.kind == FieldKind::dictionary) *static_cast<Id*>(target) = as<Id>(source);
            copy_value(*type.element, inside(source, type.value_offset), inside(target, type.value_offset));
        }
        return;
    }
    // What is left is plain bytes: flags, numbers, ids, choices and vec3.
    default: std::memcpy(to, from, type.size);
    }
}

bool apply_seen(const RecordType& type, const void* from, const FieldSet& seen, void* to) {
    bool changed = false;
    for (size_t i = 0; i < type.fields.size(); ++i) {
        const Field& f = type.fields[i];
        // A bit in seen stands for the field's position in this list. A list that differs is
        // replaced whole, not merged.
        if (!seen.has(i) || same_value(*f.type, inside(from, f.offset), inside(to, f.offset))) continue;
        copy_value(*f.type, inside(from, f.offset), inside(to, f.offset));
        changed = true;
    }
    return changed;
}
