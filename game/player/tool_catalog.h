// What a person can hold in the hand, and how it lies there. The grips are packaged data, made with the models.
#pragma once

#include "base/fields.h"

#include <optional>
#include <string>

// As it is stored, one file for each tool.
struct ToolGrip {
    std::string tool_id, model_path, bone = "RightHand";
    Vec3 offset{0.02f, -0.04f, 0.05f};  // metres, in the bone's space
    Vec3 rotation_deg{-20, 90, 80};
    float target_cm = 55;  // what the longest side is scaled to
};
TB_RECORD(ToolGrip);

class Node3D;

namespace ToolCatalog {

constexpr const char* FITTED = "resources/tools/grip_overrides.json";  // in the packaged data; may be absent
constexpr const char* AXE_MODEL = "assets/models/tools/axe_1.glb";
constexpr const char* HAMMER_MODEL = "assets/models/tools/hammer.glb";
constexpr const char* PICKAXE_MODEL = "assets/models/tools/pickaxe.glb";
constexpr const char* FUEL_CAN_MODEL = "assets/models/farm/Props/Gas_01.glb";

const ToolGrip* def(Id tool);  // nullptr: nothing to hold
bool is_tool(Id item);         // has a place among the tools of the bag; the fuel can has none
// The scale that brings a thing of that length to target_cm. Models of 5 units and more count in centimetres.
float fit_scale(float mesh_max, float target_cm);
float mesh_size_with_scale(const Node3D& root);  // the longest side of what stands below it

}  // namespace ToolCatalog
