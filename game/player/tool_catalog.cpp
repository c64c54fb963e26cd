/*
 * Keeps how each tool lies in the hand, in three layers: the table built in here, the packaged
 * grip file of the tool, and over both the table fitted by eye. def() puts them together and hands
 * out pointers into its own static store. The two functions at the end measure a model and give
 * the scale that brings it to the grip's target size.
 */
#include "game/player/tool_catalog.h"

#include "base/fitted.h"
#include "engine/render/model_instance.h"
#include "engine/resources/load.h"
#include "engine/resources/packaged.h"

#include <array>

TB_FIELDS(ToolGrip, TB_FIELD(tool_id), TB_FIELD(model_path), TB_FIELD(bone), TB_FIELD(offset), TB_FIELD(rotation_deg), TB_FIELD(target_cm))

namespace ToolCatalog {
namespace {

struct Tool {
    IdName id;
    const char* grip;  // file of its grip
    const char* model;
    Vec3 offset, rotation_deg;  // while there is no such file
    float target_cm;
};
// clang-format off
constexpr Tool TOOLS[] = {
    {"tool_axe", "assets/tools/axe_grip_velmora.json", AXE_MODEL, {0.08f, 0, 0.12f}, {-90, 180, 10}, 55},
    {"tool_hammer", "assets/tools/hammer_grip.json", HAMMER_MODEL, {0.06f, 0, 0.1f}, {-20, 90, 80}, 45},
    {"tool_pickaxe", "assets/tools/pickaxe_grip.json", PICKAXE_MODEL, {0.08f, 0, 0.12f}, {-90, 180, 10}, 55},
    {"tool_fuel_can", "assets/tools/fuel_can_grip.json", FUEL_CAN_MODEL, {0.06f, 0.02f, 0.1f}, {-70, 90, 10}, 32},
};
// clang-format on
const RegisterIds NAMES(TOOLS, &Tool::id);

// A file that is missing or cannot be read leaves the built-in grip. One without a model path
// still gets the table's model.
ToolGrip made_grip(const Tool& tool) {
    const ToolGrip built_in{tool.id.text, tool.model, "RightHand", tool.offset, tool.rotation_deg, tool.target_cm};
    if (!packaged().exists(tool.grip)) return built_in;
    ToolGrip grip;
    if (!read_json(*load<std::string>(tool.grip), grip)) return built_in;
    if (grip.model_path.empty()) grip.model_path = tool.model;
    return grip;
}

// What was fitted by eye lies over what was worked out with the models.
struct Grips {
    std::array<ToolGrip, std::size(TOOLS)> all;
    FittedTable fitted;
};

}  // namespace

const ToolGrip* def(Id tool) {
    // Read once, at the first call, and left unchanged as the ground on which fitted values are
    // laid.
    static const auto made = [] {
        std::array<ToolGrip, std::size(TOOLS)> all;
        for (size_t i = 0; i < all.size(); ++i) all[i] = made_grip(TOOLS[i]);
        return all;
    }();
    static Grips grips;
    // When the fitted table changes, all grips start again from `made`, so a value taken out of
    // that table does not linger. Pointers given out earlier stay valid, but what they show
    // changes with it.
    if (const FittedTable fitted = fitted_table(FITTED); fitted != grips.fitted) {
        grips = {made, fitted};
        for (size_t i = 0; i < made.size(); ++i)
            if (const Json& own = (*fitted)[TOOLS[i].id.text]; own.is_object()) from_json(own, grips.all[i]);
    }
    // Table and grips share one order, so the index found in the one serves for the other.
    for (size_t i = 0; i < made.size(); ++i)
        if (TOOLS[i].id.id == tool) return &grips.all[i];
    return nullptr;
}

bool is_tool(Id item) { return item != id("tool_fuel_can") && item.text().starts_with("tool_"); }

float fit_scale(float mesh_max, float target_cm) {
    // A thing without a measurable size keeps its scale, as dividing by it would blow it up.
    // Otherwise, for a target of 55 cm, a mesh 0.8 long counts as metres and gets 0.55 / 0.8 =
    // 0.69, while one 110 long counts as centimetres and gets 55 / 110 = 0.5.
    if (mesh_max <= 0.001f) return 1;
    return (mesh_max < 5 ? target_cm / 100 : target_cm) / mesh_max;
}

float mesh_size_with_scale(const Node3D& root) {
    // Turns don't count: a long thing stays as long however it lies.
    struct Measure {
        float longest = 0;
        void walk(const Node& node, Vec3 scale) {
            // Mirrored nodes have a negative scale, which must not make a length negative. The
            // root's own scale counts as well, so a root that was already scaled measures
            // accordingly.
            if (const auto* place = dynamic_cast<const Node3D*>(&node)) scale *= glm::abs(place->scale());
            if (const auto* model = dynamic_cast<const ModelInstance*>(&node); model && model->model())
                for (int i = 0; i < model->part_count(); ++i) {
                    const ModelPart& part = model->model()->parts[i];
                    if (!part.mesh) continue;
                    Vec3 own = scale;
                    // A part's size depends on all parts above it in the model; the climb ends at
                    // a negative parent.
                    for (int p = i; p >= 0; p = model->model()->parts[p].parent) own *= glm::abs(model->part_transform(p).scale);
                    const Vec3 size = part.mesh->bounds.size() * own;
                    longest = std::max({longest, size.x, size.y, size.z});
                }
            for (const Node* child : node.children()) walk(*child, scale);
        }
    } measure;
    measure.walk(root, Vec3(1));
    return measure.longest;
}

}  // namespace ToolCatalog
