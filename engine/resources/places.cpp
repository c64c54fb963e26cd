/*
 * Turns packaged JSON files into rows, and rows into trees of nodes. read_places() gathers the
 * rows of a file and of the files below it; PlaceMakers::make() then builds one row and its
 * children. Makers and attachments are looked up at that moment, so they must be registered
 * before. models_of() walks the same rows without building anything.
 */
#include "engine/resources/places.h"

#include "base/log.h"
#include "engine/resources/packaged.h"

#include <algorithm>

namespace {

constexpr int MOST_DEPTH = 32;

// Rows keep the file that they point into.
PlaceRow read_row(const std::shared_ptr<const Json>& file, const Json& json, int depth) {
    PlaceRow row;
    row.name = json["name"].text();
    row.kind = json["kind"].text();
    row.model = json["model"].text();
    const Json& at = json["at"];
    row.transform.position = Vec3(at[size_t(0)].number(), at[size_t(1)].number(), at[size_t(2)].number());
    row.transform.rotation = from_yaw(radians(static_cast<float>(json["yaw_deg"].number())));
    const Json& scale = json["scale"];
    row.transform.scale = scale.is_list() ? Vec3(scale[size_t(0)].number(1), scale[size_t(1)].number(1), scale[size_t(2)].number(1))
                                          : Vec3(static_cast<float>(scale.number(1)));
    row.surface = json["surface"].text();
    row.collider = json["collider"];
    row.settings = json["settings"];
    for (const Json& group : json["groups"].items()) row.groups.push_back(group.text());
    // Top rows have depth 0, so children are read down to depth 32 and whatever lies deeper is
    // left out.
    if (depth < MOST_DEPTH)
        for (const Json& child : json["children"].items()) row.children.push_back(read_row(file, child, depth + 1));
    // Shares ownership of the whole file while pointing at this one row, so the row stays readable
    // after read_into() has let go of the file.
    row.whole = {file, &json};
    return row;
}

void read_into(const std::string& path, std::vector<PlaceRow>& rows, int depth) {
    const auto text = packaged().read(path);
    auto json = std::make_shared<Json>();
    const JsonResult result = text ? parse_json(*text, *json) : JsonResult{"missing"};
    if (!result || !json->is_object()) {
        log_warning("[places] %s: %s", path.c_str(), result ? "not an object" : result.error.c_str());
        return;
    }
    for (const Json& place : (*json)["places"].items()) rows.push_back(read_row(json, place, 0));
    // District names are relative to the file naming them: "maps/town.json" gives "maps/". Without
    // a slash, npos + 1 wraps to 0 and the folder is empty.
    const std::string folder = path.substr(0, path.rfind('/') + 1);
    // Bounds files that name each other in a circle: the first has depth 0, and one at depth 4
    // adds its rows but follows no more districts.
    if (depth < 4)
        for (const Json& file : (*json)["districts"].items()) read_into(folder + file.text(), rows, depth + 1);
}

}  // namespace

void PlaceMakers::add(const std::string& kind, Maker maker) { _makers.emplace_back(kind, std::move(maker)); }

void PlaceMakers::attach(const std::string& setting, const std::string& word, Attach attach) {
    _attached.push_back({setting, word, std::move(attach)});
}

std::unique_ptr<Node3D> PlaceMakers::make(const PlaceRow& row, bool for_show) const {
    const auto known = std::find_if(_makers.begin(), _makers.end(), [&](const auto& m) { return m.first == row.kind; });
    std::unique_ptr<Node3D> node = known == _makers.end() ? std::make_unique<Node3D>() : known->second(row, for_show);
    if (!node) return nullptr;
    // A name that the maker gave wins over the row's.
    if (node->name().empty()) node->set_name(row.name);
    node->set_transform(row.transform);
    for (const std::string& group : row.groups) node->join(Id::of(group));
    for (const PlaceRow& child : row.children)
        if (auto made = make(child, for_show)) node->add_child(std::move(made));
    // After the children, so that an attachment finds the place complete, though not yet added to
    // a parent.
    if (!for_show)
        for (const Attached& attached : _attached)
            if (row.settings[attached.setting].text() == attached.word) attached.attach(row, *node);
    return node;
}

std::vector<PlaceRow> read_places(const std::string& path) {
    std::vector<PlaceRow> rows;
    read_into(path, rows, 0);
    return rows;
}

std::vector<std::string> models_of(const std::vector<PlaceRow>& rows) {
    std::vector<std::string> paths;
    for (const PlaceRow& row : rows) {
        if (!row.model.empty()) paths.push_back(row.model);
        for (std::string& path : models_of(row.children)) paths.push_back(std::move(path));
    }
    std::sort(paths.begin(), paths.end());
    // unique() drops only equal neighbours, hence the sort first.
    paths.erase(std::unique(paths.begin(), paths.end()), paths.end());
    return paths;
}
