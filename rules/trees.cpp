/*
 * Answers two questions about planted trees: which stage a tree is in at a given time, and which
 * model draws it. Both begin with a lookup by kind that falls back to lumber, the timing in the
 * crop catalog and the models in the table here. The results depend on the arguments and constant
 * tables alone, so the stage has to be worked out first and passed on to the model lookup.
 */
#include "rules/trees.h"

#include "rules/crops.h"
#include "rules/id_table.h"

namespace TreeCatalog {
namespace {

struct Models {
    IdName tree_kind;
    // Indexed by the value of TreeStage, so the order must stay sapling, young, mature.
    TreeModel stages[3];
    TreeModel left;
};

constexpr TreeModel APPLE_SAPLING{"assets/models/farm/Plants/AppleTree_01.glb", 0.45f};
constexpr TreeModel BANANA_SAPLING{"assets/models/farm/Plants/BananaTree_01.glb", 0.5f};
constexpr TreeModel PALM_SAPLING{"assets/models/farm/Plants/PalmTree_01.glb", 0.42f, true};
constexpr TreeModel ACHIOTE_SAPLING{"assets/models/farm/Plants/AchioteTree_01.glb", 0.48f};

// What remains of a felled fruit tree is its sapling at nine tenths of the size: 0.5 becomes 0.45.
// The bears flag is kept, because the model file is the same.
constexpr TreeModel smaller(TreeModel model) { return {model.path, model.scale * 0.9f, model.bears}; }

// clang-format off
constexpr Models MODELS[] = {
    {"lumber",
     {{"assets/models/nature/Plant_01.glb", 0.35f},
      {"assets/models/nature/Tree_05.glb", 0.4f},
      {"assets/models/nature/Tree_05.glb", 0.55f}},
     {"assets/models/nature/Stump_01.glb", 0.3f}},
    {"fruit_apple",
     {APPLE_SAPLING,
      {"assets/models/farm/Plants/AppleTree_02.glb", 0.55f},
      {"assets/models/farm/Plants/AppleTree_04.glb", 0.65f, true}},
     smaller(APPLE_SAPLING)},
    {"fruit_banana",
     {BANANA_SAPLING,
      {"assets/models/farm/Plants/BananaTree_02.glb", 0.62f, true},
      {"assets/models/farm/Plants/BananaTree_02.glb", 0.72f, true}},
     smaller(BANANA_SAPLING)},
    {"fruit_coconut",
     {PALM_SAPLING,
      {"assets/models/farm/Plants/PalmTree_01.glb", 0.58f, true},
      {"assets/models/farm/Plants/PalmTree_01.glb", 0.75f, true}},
     smaller(PALM_SAPLING)},
    {"fruit_achiote",
     {ACHIOTE_SAPLING,
      {"assets/models/farm/Plants/AchioteTree_02.glb", 0.58f},
      {"assets/models/farm/Plants/AchioteTree_03.glb", 0.7f, true}},
     smaller(ACHIOTE_SAPLING)},
};
// clang-format on
constexpr IdTable MODELS_BY_KIND(MODELS, &Models::tree_kind);

struct Times {
    int sapling_sec, mature_sec;  // both from planting
};

Times times_of(Id tree_kind) {
    // Any kind without an entry among the fruit trees, lumber included, gets the lumber times.
    if (const CropCatalog::FruitTree* tree = CropCatalog::fruit_def_for_kind(tree_kind)) return {tree->sapling_sec, tree->mature_sec};
    return {CropCatalog::LUMBER_TREE.sapling_sec, CropCatalog::LUMBER_TREE.mature_sec};
}

}  // namespace

bool is_fruit_kind(Id tree_kind) { return tree_kind && tree_kind != KIND_LUMBER; }

TreeStage stage_for_elapsed(double elapsed_sec, Id tree_kind) {
    const Times times = times_of(tree_kind);
    // The later limit is tested first, since a mature tree has passed both. Each stage begins
    // exactly on its second.
    if (elapsed_sec >= times.mature_sec) return TreeStage::mature;
    return elapsed_sec >= times.sapling_sec ? TreeStage::young : TreeStage::sapling;
}

int64_t stage_deadline_unix(TreeStage stage, int64_t planted_at, Id tree_kind) {
    if (planted_at <= 0) return 0;
    const Times times = times_of(tree_kind);
    if (stage == TreeStage::mature) return planted_at;
    // Both times run from planting, so they are not added up. With 60 and 200 seconds, a tree
    // planted at 1000 stops being a sapling at 1060 and matures at 1200.
    return planted_at + (stage == TreeStage::sapling ? times.sapling_sec : times.mature_sec);
}

int stage_countdown_sec(TreeStage stage, Id tree_kind) {
    const Times times = times_of(tree_kind);
    if (stage == TreeStage::mature) return 0;
    // The length of the whole stage, not what is left of it: with 60 and 200 seconds, 60 for a
    // sapling and 140 for a young tree.
    return stage == TreeStage::sapling ? times.sapling_sec : times.mature_sec - times.sapling_sec;
}

TreeModel stage_model(std::optional<TreeStage> stage, Id tree_kind) {
    const Models* models = MODELS_BY_KIND.find(tree_kind);
    // Unknown kinds are drawn from the first row, which therefore has to remain lumber.
    if (!models) models = &MODELS[0];
    return stage ? models->stages[static_cast<size_t>(*stage)] : models->left;
}

std::string path_without_fruit(const TreeModel& model) {
    std::string path(model.path);
    // Goes before the last dot: "AppleTree_04.glb" becomes "AppleTree_04_picked.glb". The path of
    // a bearing model must have an extension, as insert throws when no dot is found.
    if (model.bears) path.insert(path.rfind('.'), "_picked");
    return path;
}

}  // namespace TreeCatalog
