// Loads every model, picture, sound and place that the catalogs and the features name, and says what is missing,
// damaged, too heavy, wrongly sized or without a part that code looks for. Runs with the tests.
#include "base/json.h"
#include "engine/audio/sound.h"
#include "engine/models/model.h"
#include "engine/resources/packaged.h"
#include "tools/check_content/land.h"
#include "tools/check_content/wanted.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <map>
#include <set>
#include <sstream>

namespace {

// `wanted` counts what was asked for and `there` what was found, even if it turns out damaged.
// `triangles` is the highest number of any one model, not a sum.
struct Family {
    int wanted = 0, there = 0, triangles = 0;
};
// The checks fill this and main prints it at the end; a family comes into being with zeros when it
// is first named.
std::map<std::string, Family> families;
int faults = 0;

void fault(const std::string& path, const std::string& what) {
    ++faults;
    std::printf("%s: %s\n", path.c_str(), what.c_str());
}

std::string in_metres(Vec3 size) {
    char text[64];
    std::snprintf(text, sizeof text, "%.2f x %.2f x %.2f m", size.x, size.y, size.z);
    return text;
}

// A name may be that of a part or of an animation clip; either satisfies the wish.
bool has_part(const Model& model, const std::string& name) {
    if (model.find(name) >= 0) return true;
    for (const auto& clip : model.clips)
        if (clip->name == name) return true;
    return false;
}

// Whether a triangle reaches into a box: cut by one side after the other, does anything stay?
bool reaches_into(const Box3& box, std::array<Vec3, 3> triangle) {
    std::vector<Vec3> shape(triangle.begin(), triangle.end());
    for (int side = 0; side < 6 && !shape.empty(); ++side) {
        // Sides 0 to 5 give the axes x, x, y, y, z, z, with the low side first and the high side
        // second.
        const int axis = side / 2;
        // The sign turns both sides into one question: a point is inside if sign * p - edge <= 0.
        // For a low side at -1, x = -3 gives 2, outside, and x = 0 gives -1, inside.
        const float sign = side % 2 ? 1.0f : -1.0f, edge = side % 2 ? box.high[axis] : -box.low[axis];
        std::vector<Vec3> kept;
        for (size_t i = 0; i < shape.size(); ++i) {
            const Vec3 a = shape[i], b = shape[(i + 1) % shape.size()];
            const float out_a = sign * a[axis] - edge, out_b = sign * b[axis] - edge;
            if (out_a <= 0) kept.push_back(a);
            // Where an edge crosses the side, the crossing becomes a new corner. With -1 at a and
            // 3 at b it lies a quarter of the way from a to b.
            if ((out_a < 0) != (out_b < 0) && out_a != out_b) kept.push_back(a + (b - a) * (out_a / (out_a - out_b)));
        }
        shape = std::move(kept);
    }
    // Points exactly on a side are kept, so a triangle that merely touches the box counts as
    // reaching in.
    return !shape.empty();
}

// What stands in a room that must be free, as a text; "" for nothing.
std::string in_the_way(const Model& model, const WantedModel& wanted) {
    const Box3 bounds = model.bounds();
    // The room is given relative to the middle of the model's underside, in metres after scaling,
    // so the corners are brought there first.
    const Vec3 foot(bounds.center().x, bounds.low.y, bounds.center().z);
    for (const ModelPart& part : model.parts)
        for (size_t i = 0; part.mesh && i + 2 < part.mesh->indices.size(); i += 3) {
            std::array<Vec3, 3> corners;
            for (int c = 0; c < 3; ++c)
                corners[c] = (part.mesh->positions[part.mesh->indices[i + c]] + part.transform.position - foot) * wanted.scale;
            if (!reaches_into(wanted.room, corners)) continue;
            char text[96];
            std::snprintf(text, sizeof text, "something stands in its room near (%.2f, %.2f, %.2f)", corners[0].x, corners[0].y,
                          corners[0].z);
            return text;
        }
    return {};
}

// A size with x = 0 asks only that the picture exists and can be read; otherwise both width and
// height must match exactly.
void check_picture(const std::string& path, IVec2 size) {
    const auto bytes = packaged().read(path);
    if (!bytes) return fault(path, "missing");
    std::string error;
    const auto picture = read_image(*bytes, error);
    if (!picture) return fault(path, "damaged: " + error);
    if (size.x && (picture->width != size.x || picture->height != size.y))
        fault(path,
              std::to_string(picture->width) + " x " + std::to_string(picture->height) + " pixels instead of " + std::to_string(size.x) +
                  " x " + std::to_string(size.y));
}

// A missing or damaged file ends the check, as nothing more can be measured. Later faults do not
// exclude each other: one model may be too heavy, lack a part and have the wrong size.
void check(const WantedModel& wanted) {
    Family& family = families[wanted.family];
    ++family.wanted;
    const auto bytes = packaged().read(wanted.path);
    if (!bytes) return fault(wanted.path, "missing");
    ++family.there;
    // A model that is sold needs a picture beside it under the same name: a/b.glb asks for
    // a/b.png.
    if (wanted.sold) check_picture(wanted.path.substr(0, wanted.path.rfind('.')) + ".png", {192, 192});
    const ModelResult read = read_glb(*bytes, wanted.path);
    if (!read.model) return fault(wanted.path, "damaged: " + read.error);
    const Model& model = *read.model;
    int triangles = 0, meshes = 0;
    for (const ModelPart& part : model.parts)
        if (part.mesh && !part.name.ends_with("_V2") && !part.name.ends_with("_V3") && !part.name.ends_with("_V4"))  // one body is seen
            triangles += part.mesh->triangles(), ++meshes;
    family.triangles = std::max(family.triangles, triangles);
    if (wanted.triangles && triangles > wanted.triangles)
        fault(wanted.path, std::to_string(triangles) + " triangles, at most " + std::to_string(wanted.triangles));
    // The largest part is looked at only if exactly one mesh was counted.
    if (wanted.one_mesh && (meshes != 1 || model.largest_part()->mesh->surfaces.size() != 1))
        fault(wanted.path, "must be one mesh with one material");
    // The names are separated by blanks, and each one that is lacking is a fault of its own.
    std::istringstream parts(wanted.parts);
    for (std::string part; parts >> part;)
        if (!has_part(model, part)) fault(wanted.path, "lacks " + part);
    if (!wanted.room.empty())
        if (const std::string what = in_the_way(model, wanted); !what.empty()) fault(wanted.path, what);
    // A negative scale mirrors a model but does not make its size negative.
    const Vec3 size = model.bounds().size() * glm::abs(wanted.scale);
    for (int axis = 0; axis < 3 && wanted.fit != Fit::any; ++axis) {
        const float asked = wanted.size[axis];
        // An asked size of 0 leaves that axis free. An upper limit allows 5 mm more; otherwise 4
        // percent either way is good, so 2 m accepts 1.92 to 2.08 m.
        const bool good = asked == 0 ||
            (wanted.fit == Fit::at_most ? size[axis] <= asked + 0.005f : std::fabs(size[axis] - asked) <= 0.04f * asked);
        // One bad axis is enough, since the message names all three.
        if (!good)
            return fault(wanted.path,
                         in_metres(size) + (wanted.fit == Fit::at_most ? ", at most " : " instead of ") + in_metres(wanted.size));
    }
}

void check(const WantedPicture& wanted) {
    Family& family = families[wanted.family];
    ++family.wanted;
    // This adds 1 or 0; the missing picture itself is reported by the call below.
    family.there += packaged().exists(wanted.path);
    check_picture(wanted.path, wanted.size);
}

void check_sound(const std::string& path) {
    Family& family = families["sounds"];
    ++family.wanted;
    const auto bytes = packaged().read(path);
    if (!bytes) return fault(path, "missing");
    ++family.there;
    std::string error;
    if (!ResourceKind<Sound>::read(*bytes, path, error)) fault(path, "damaged: " + error);
}

void check_places() {
    Json town;
    const auto text = packaged().read("world/town.json");
    if (!text || !parse_json(*text, town)) return fault("world/town.json", "missing or damaged");
    for (const std::string& path : wanted_places()) {
        Family& family = families["places of the town"];
        ++family.wanted;
        // The pointer walks down the tree, one name of the path at a time, and turns null at the
        // first name not found, which ends the loop.
        const Json* at = &town["places"];
        std::istringstream names(path);
        for (std::string name; at && std::getline(names, name, '/');) {
            // The top level is a plain list, while further down the rows are under "children". For
            // "a/b", a is sought in the list and b among the children of a.
            const auto& rows = (at->is_list() ? *at : (*at)["children"]).items();
            const auto row = std::find_if(rows.begin(), rows.end(), [&](const Json& r) { return r["name"].text() == name; });
            at = row == rows.end() ? nullptr : &*row;
        }
        if (at) ++family.there;
        else fault("world/town.json", "lacks " + path);
    }
}

}  // namespace

int main(int count, char** arguments) {
    const bool all = count > 1 && std::string_view(arguments[1]) == "--all";  // also how many plants of each model grow
    std::set<std::string> seen;                                               // several rows of a catalog may show one file at other scales
    for (const WantedModel& wanted : wanted_models())
        if (seen.insert(wanted.path + std::to_string(wanted.scale.x)).second) check(wanted);
    for (const WantedPicture& wanted : wanted_pictures())
        if (seen.insert(wanted.path).second) check(wanted);
    for (const std::string& path : wanted_sounds()) check_sound(path);
    check_places();
    check_land(all, &fault);
    std::printf("\n");
    for (const auto& [name, family] : families) {
        std::printf("%-36s %4d of %4d", name.c_str(), family.there, family.wanted);
        if (family.triangles) std::printf(", up to %d triangles", family.triangles);
        std::printf("\n");
    }
    std::printf("%d faults\n", faults);
    // Any fault makes the program fail, and with it the test run that starts it.
    return faults ? 1 : 0;
}
