/*
 * Keeps each fitted table in memory and reads its file again only while it may have changed, then
 * turns entries into vectors and turns. A table set by try_fitted goes before the file's. The map
 * of tables has no lock, so calls must not overlap.
 */
#include "base/fitted.h"

#include "base/files.h"
#include "base/time.h"

#include <map>

namespace {

constexpr double TICK_MS = 20;  // two changes within it may bear the same time

struct Known {
    FittedTable table, tried;
    int64_t changed_at = -1;
    Stopwatch read;
    bool settled = false;  // no change can hide behind that time any more
};
std::map<std::string, Known>& known_tables() {
    static std::map<std::string, Known> tables;
    return tables;
}

}  // namespace

FittedTable fitted_table(const std::string& path) {
    const std::string file = data_path(path);
    Known& known = known_tables()[file];
    if (known.tried) return known.tried;
    const int64_t changed_at = file_time(file);
    const bool same = known.table && known.changed_at == changed_at;
    if (same && known.settled) return known.table;
    // First seen at 0 ms, a file is read again at 10 ms and at 25 ms; only that last reading, past
    // the tick, is kept until the time changes.
    known.settled = same && known.read.ms() > TICK_MS;
    if (!same) known.read.restart();
    known.changed_at = changed_at;
    Json read;
    const auto text = changed_at ? read_file(file) : std::nullopt;
    if (!text || !parse_json(*text, read) || !read.is_object()) read = Json::object();
    if (!known.table || read != *known.table) known.table = std::make_shared<const Json>(std::move(read));
    return known.table;
}

void try_fitted(const std::string& path, FittedTable table) { known_tables()[data_path(path)].tried = std::move(table); }

Vec3 fitted_vector(const Json& json, const Vec3& otherwise) {
    Vec3 read = otherwise;
    // A part that is missing or no number becomes 0, not that of `otherwise`: {"x": 2} gives (2,
    // 0, 0).
    if (json.is_list() && json.size() >= 3) read = Vec3(json[0].number(), json[1].number(), json[2].number());
    else if (json.is_object()) read = Vec3(json["x"].number(), json["y"].number(), json["z"].number());
    return finite(read) ? read : otherwise;
}

Quat fitted_turn(const Json& degrees) { return from_angles(fitted_vector(degrees) * (PI / 180)); }

Vec3 angles_of(const Quat& turn) {
    const Mat3 m = glm::mat3_cast(turn);
    const float up = clamp(-m[2].y, -1.0f, 1.0f);
    // Here the cosine shared by the atan2 arguments below is almost 0, so the third angle is fixed
    // at 0 and the second carries the whole turn.
    if (std::fabs(up) > 0.99999f) return {std::copysign(PI / 2, up), std::atan2(-m[0].z, m[0].x), 0};
    return {std::asin(up), std::atan2(m[2].x, m[2].z), std::atan2(m[0].y, m[1].y)};
}
