// Places: what stands in the world by hand, as data. A file lists things by kind; whoever knows a kind registers
// a maker for it. Loaded for show, a place has looks and no behaviour: lobby views and previews use that.
//
//   {"places": [{"name": "CityHall_032", "kind": "model", "at": [0, 6, -44], "yaw_deg": 180, "settings": {...},
//                "groups": ["shop"], "children": [...]}]}
#pragma once

#include "base/json.h"
#include "engine/scene/node3d.h"

#include <memory>
#include <string>
#include <vector>

struct PlaceRow {
    std::string name, kind, model;
    Transform transform;
    std::string surface;  // "hard", "grass", ...
    Json collider;        // a word or an object, as the maker understands it
    Json settings;
    std::vector<std::string> groups;
    std::vector<PlaceRow> children;
    std::shared_ptr<const Json> whole;  // the row as it stands, for fields of one kind
};

class PlaceMakers {
public:
    // nullptr from a maker leaves the place and its children out.
    using Maker = Callback<std::unique_ptr<Node3D>(const PlaceRow& row, bool for_show)>;
    void add(const std::string& kind, Maker maker);
    // Called with every place, of whatever kind, whose settings hold that word; never for show.
    using Attach = Callback<void(const PlaceRow& row, Node3D& place)>;
    void attach(const std::string& setting, const std::string& word, Attach attach);
    std::unique_ptr<Node3D> make(const PlaceRow& row, bool for_show) const;  // with its children; unknown kinds become plain nodes

private:
    struct Attached {
        std::string setting, word;
        Attach attach;
    };
    std::vector<std::pair<std::string, Maker>> _makers;
    std::vector<Attached> _attached;
};

// The rows of a file of the packaged data, with the files it names under "districts". Faults are logged.
std::vector<PlaceRow> read_places(const std::string& path);
// Every model file that the rows name, each once.
std::vector<std::string> models_of(const std::vector<PlaceRow>& rows);
