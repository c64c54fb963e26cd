// The trees that players plant: when they grow out of a stage, and which model shows them in it.
#pragma once

#include "records/plot.h"

#include <optional>
#include <string>
#include <string_view>

namespace TreeCatalog {

inline constexpr Id KIND_LUMBER = id("lumber");
inline constexpr int WOOD = 20;         // of a grown lumber tree
inline constexpr int WOOD_OF_BLOW = 4;  // of the axe

struct TreeModel {
    std::string_view path;  // in the packaged data
    float scale;
    bool bears = false;  // there is a form of it on which nothing can be picked
};

// Any kind but lumber and none. One that no table knows is still timed and drawn as a lumber tree.
bool is_fruit_kind(Id tree_kind);

TreeStage stage_for_elapsed(double elapsed_sec, Id tree_kind = KIND_LUMBER);
// The unix second at which a tree leaves the stage; a mature one never does and answers when it was planted.
// 0 for a tree without a planting time.
int64_t stage_deadline_unix(TreeStage stage, int64_t planted_at, Id tree_kind = KIND_LUMBER);
int stage_countdown_sec(TreeStage stage, Id tree_kind = KIND_LUMBER);

// Without a stage: what is left of a felled tree.
TreeModel stage_model(std::optional<TreeStage> stage, Id tree_kind = KIND_LUMBER);
// The same tree while nothing on it can be picked.
std::string path_without_fruit(const TreeModel& model);

}  // namespace TreeCatalog
