#include "game/buildings/windmill_cap.h"

#include "base/json.h"
#include "engine/resources/packaged.h"

namespace {

Vec3 vector_of(const Json& list) {
    const auto number = [&](size_t i) { return static_cast<float>(list[i].number()); };
    return list.is_list() && list.size() >= 3 ? Vec3(number(0), number(1), number(2)) : Vec3(0);
}

}  // namespace

bool WindmillCap::is_cap_path(std::string_view path) { return path.ends_with("Windmill_02.glb"); }

Transform WindmillCap::place() {
    Json table;
    const auto text = packaged().exists(PATH) ? packaged().read(PATH) : std::nullopt;
    if (!text || !parse_json(*text, table) || !table.is_object()) table = Json::object();
    const Vec3 turn = vector_of(table["rot_deg"]);
    Transform place{
        {0, 6.5f, 0}, from_angles({radians(turn.x), radians(turn.y), radians(turn.z)}), Vec3(static_cast<float>(table["scale"].number(1)))};
    if (table.has("pos")) place.position = vector_of(table["pos"]);
    return finite(place.position) && finite(place.scale) ? place : Transform{.position = {0, 6.5f, 0}};
}
