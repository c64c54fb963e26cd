/*
 * Reads a handle's place out of its JSON record as a Transform, and writes a moved Transform back.
 * An edit goes through record_of and place_of, then put_at with the new place, and with_record
 * lays the result into a copy of the entry. Nothing is kept between calls. twin_of reads both rows
 * through place_of too, so units and defaults count alike for each.
 */
#include "tools/workshop/handle.h"

#include "base/fitted.h"

#include <cmath>

const Json& record_of(const Json& entry, const Handle& handle) {
    if (handle.list.empty()) return entry;
    return handle.row < 0 ? entry[handle.list] : entry[handle.list][static_cast<size_t>(handle.row)];
}

Json with_record(const Json& entry, const Handle& handle, Json record) {
    if (handle.list.empty()) return record;
    Json whole = entry.is_object() ? entry : Json::object();
    if (handle.row < 0) {
        whole.set(handle.list, std::move(record));
        return whole;
    }
    Json list = Json::list();
    const auto& rows = entry[handle.list].items();
    // A row past the end matches nothing: the list is copied as it was and the record is dropped,
    // not appended.
    for (size_t i = 0; i < rows.size(); ++i) list.add(static_cast<int>(i) == handle.row ? std::move(record) : rows[i]);
    whole.set(handle.list, std::move(list));
    return whole;
}

Json without_row(const Json& list, int row) {
    Json left = Json::list();
    for (size_t i = 0; i < list.size(); ++i)
        if (static_cast<int>(i) != row) left.add(list[i]);
    return left;
}

double rounded(double value, int digits) {
    // 1.23456 to 4 digits: 12345.6 rounds to 12346, which gives 1.2346.
    const double parts = std::pow(10.0, digits);
    const double shortest = std::round(value * parts) / parts;
    return shortest == 0 ? 0 : shortest;  // never -0
}

Json vector_json(const Vec3& v, const Json& before) {
    if (before.is_object()) {
        // Begins with a copy, so whatever else the object holds stays.
        Json json = before;
        json.set("x", rounded(v.x, 4));
        json.set("y", rounded(v.y, 4));
        json.set("z", rounded(v.z, 4));
        return json;
    }
    Json list = Json::list();
    for (int i = 0; i < 3; ++i) list.add(rounded(v[i], 4));
    return list;
}

Transform place_of(const Handle& handle, const Json& record) {
    Transform place;
    if (!handle.place.empty()) place.position = fitted_vector(record[handle.place]) * handle.unit;
    if (!handle.turn.empty()) {
        const Vec3 angles = fitted_vector(record[handle.turn]);
        place.rotation = from_angles(handle.radians ? angles : angles * (PI / 180));
    }
    if (!handle.size.empty()) {
        const double size = record[handle.size].number(handle.usual_size);
        // One number serves all three axes; 0.01 with a smallest of 0.05 reads as 0.05.
        place.scale = Vec3(std::max(static_cast<float>(size), handle.smallest));
    }
    return place;
}

Json put_at(const Handle& handle, const Json& record, const Transform& place) {
    // The measure for every field below: one that did not change keeps the digits and form it was
    // written with.
    const Transform before = place_of(handle, record);
    Json put = record.is_object() ? record : Json::object();
    if (!handle.place.empty() && place.position != before.position)
        put.set(handle.place, vector_json(place.position / handle.unit, record[handle.place]));
    // The same turn has many angles: whoever did not turn it finds his own again.
    if (!handle.turn.empty() && std::fabs(glm::dot(place.rotation, before.rotation)) < 1 - 1e-7f) {
        // q and -q are the same turn, hence the absolute value in the test above.
        const Vec3 angles = angles_of(place.rotation) * (handle.radians ? 1.0f : 180 / PI);
        if (glm::length(angles) < 1e-4f && !handle.radians) put.remove(handle.turn);
        else put.set(handle.turn, vector_json(angles, record[handle.turn]));
    }
    if (!handle.size.empty() && place.scale.x != before.scale.x) {
        const double size = rounded(std::max(place.scale.x, handle.smallest), 3);
        // With a usual size of 0.45, a drag to 0.4504 rounds to 0.45 and the field is taken out.
        if (std::fabs(size - handle.usual_size) <= 0.001 && !handle.size_always) put.remove(handle.size);
        else put.set(handle.size, size);
    }
    return put;
}

Transform mirrored(const Transform& place) {
    const Quat& turn = place.rotation;
    // Keeps the turn about x and reverses those about y and z: a yaw of 30 degrees at x = 0.8
    // becomes -30 at x = -0.8.
    return {place.position * Vec3(-1, 1, 1), Quat(turn.w, turn.x, -turn.y, -turn.z), place.scale};
}

// Compares places as they are now, so it has to be asked before one of the two is moved. The row
// itself is skipped, else a thing standing straight at x = 0 would be its own twin. The first
// within 2 mm and about 1.6 degrees wins.
int twin_of(const Json& entry, const Handle& handle) {
    if (!handle.paired || handle.row < 0) return -1;
    const Transform wanted = mirrored(place_of(handle, record_of(entry, handle)));
    Handle other = handle;
    for (other.row = 0; other.row < static_cast<int>(entry[handle.list].size()); ++other.row) {
        const Transform there = place_of(other, record_of(entry, other));
        if (other.row != handle.row && glm::distance(there.position, wanted.position) < 0.002f &&
            std::fabs(glm::dot(there.rotation, wanted.rotation)) > 0.9999f && std::fabs(there.scale.x - wanted.scale.x) < 0.002f)
            return other.row;
    }
    return -1;
}

Mat4 in_world(const Handle& handle, const Json& record) {
    Transform place = place_of(handle, record);
    place.scale = Vec3(1);
    return handle.frame * place.matrix();
}
