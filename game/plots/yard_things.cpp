/*
 * Shows a plot's trees, animals and parked implements, each with its own way of standing. Trees
 * are model copies with a trunk body and are redrawn when their fruit turns; animals are handed to
 * FarmAnimals with a place and a pen to stay in; implements become nodes with a collision box. The
 * pen is worked out from the building around the animal and from what lies in its yard, so
 * keep_to_pens must run again when the yard changes. Trees and implements are rebuilt whole by
 * stand, which first removes what stood under the key.
 */
#include "game/plots/yard_things.h"

#include "engine/render/model_instance.h"
#include "engine/resources/load.h"
#include "game/common/things.h"
#include "rules/animals.h"
#include "rules/building_place.h"
#include "rules/implements.h"
#include "rules/plot_grid.h"
#include "rules/plot_queries.h"
#include "rules/trees.h"

#include <algorithm>

namespace {

// REACH limits how far from the plot's middle an implement is drawn; SIGN_ABOVE_M is the gap
// between a tree's top and its fruit sign.
constexpr float REACH = PBC::plot_half() + 1.5f, SIGN_ABOVE_M = 0.45f;

// Neighbours of one kind don't look all the same way, and each always looks the same way.
float natural_yaw(int cell_x, int cell_y) { return static_cast<float>((cell_x * 73 + cell_y * 151) % 360) * (PI / 180); }

Vec3 on_grass(int cell_x, int cell_y) { return PBC::cell_to_local(cell_x, cell_y) + Vec3(0, PBC::PLOT_SURFACE_Y, 0); }

// An unknown key changes nothing, so stand can call this for a new row too.
void free_standing(std::unordered_map<uint64_t, Node3D*>& standing, uint64_t key) {
    const auto found = standing.find(key);
    if (found == standing.end()) return;
    if (found->second) found->second->free();
    standing.erase(found);
}

// The pen's cells. Where beds or anything else lie in the yard before it, its animals stay inside.
CellRect room_in(const Property& plot, const Building& pen) {
    // The pen's cells take in the house as well, so the yard is what is left when the house is
    // subtracted.
    const CellRect all = BuildingCatalog::pen_cells(pen), house = BuildingCatalog::footprint_cells(pen);
    const auto in_yard = [&](const auto& row) { return all.has(row.cell_x, row.cell_y) && !house.has(row.cell_x, row.cell_y); };
    const auto taken = [&](const Building& other) {
        const CellRect cells = BuildingCatalog::footprint_cells(other);
        // The pen is itself among the plot's buildings; leaving out what overlaps the house keeps
        // it from blocking its own yard. Buildings with a free position don't count.
        return !BuildingCatalog::has_free_position(other) && cells.overlaps(all) && !cells.overlaps(house);
    };
    const bool full = std::any_of(plot.tiles.begin(), plot.tiles.end(), in_yard) ||
        std::any_of(plot.trees.begin(), plot.trees.end(), in_yard) || std::any_of(plot.buildings.begin(), plot.buildings.end(), taken);
    // A single bed, tree or building in the yard is enough to keep the animals in the house.
    return full ? house : all;
}

// From the middle of its outermost cells a little outward, but not into the house's walls, nor into a barn's manger at its back.
Rect pen_around(const Property& plot, const Animal& animal) {
    // The middles of the outer cells are half a cell from the edge, so 0.42 stops 0.08 of a cell
    // short of it.
    constexpr float HALF_CELL = PBC::CELL_SIZE * 0.42f, WALL_M = 0.5f, MANGER_M = 1.15f;
    const Building* pen = PlotQueries::pen_at_cell(plot, animal.cell_x, animal.cell_y, animal.animal_id);
    // An animal without a pen gets an empty rectangle.
    if (!pen) return {};
    const CellRect cells = room_in(plot, *pen);
    const Vec3 first = PBC::cell_to_local(cells.x, cells.y), last = PBC::cell_to_local(cells.x + cells.w - 1, cells.y + cells.h - 1);
    Vec3 low = glm::min(first, last) - HALF_CELL, high = glm::max(first, last) + HALF_CELL;
    const CellRect all = BuildingCatalog::pen_cells(*pen), house = BuildingCatalog::footprint_cells(*pen);
    const float back = BuildingCatalog::accepts_animal(pen->building_id, id("animal_hen")) ? WALL_M : MANGER_M;
    // The pen is longer than the house on the side where the yard lies. With a house of 3 by 3 at
    // (4, 4) and a pen of 5 by 3 at the same corner, 5 > 3 gives x, and as neither start is lower
    // the yard is at high x. The back is then at low x and moves in by 0.5 for hens or 1.15 for
    // others, while both z sides move in by 0.5.
    const bool along_x = all.w > house.w;  // so lies the way from the yard to the back
    const bool yard_low = all.x < house.x || all.y < house.y;
    // These are references into low and high, so the steps below change the corners themselves,
    // whichever way the pen lies.
    float &back_low = along_x ? low.x : low.z, &back_high = along_x ? high.x : high.z;
    float &side_low = along_x ? low.z : low.x, &side_high = along_x ? high.z : high.x;
    side_low += WALL_M;
    side_high -= WALL_M;
    if (yard_low) back_high -= back;
    else back_low += back;
    return {low.x, low.z, high.x - low.x, high.z - low.z};
}

}  // namespace

// --- Trees ---

bool PlantedTrees::can_show(const Tree& tree) const { return PBC::is_valid_cell(tree.cell_x, tree.cell_y); }

bool PlantedTrees::has_files(const Tree& tree) {
    const TreeCatalog::TreeModel model = TreeCatalog::stage_model(tree.stage, tree.tree_kind);
    // Kept in a variable so that both models are asked for each time; joined directly by &&, the
    // second would be asked for only once the first was there. draw may need either, as fruit
    // ripens or is picked.
    const bool full = loaded<Model>(std::string(model.path));
    return loaded<Model>(TreeCatalog::path_without_fruit(model)) && full;
}

void PlantedTrees::stand(const HeldPlot&, const Tree& tree, uint64_t key) {
    take_away(key);
    struct Trunk {
        float radius, height;
    };
    const Trunk trunk = tree.stage == TreeStage::mature ? Trunk{0.22f, 2.2f}
        : tree.stage == TreeStage::young                ? Trunk{0.14f, 1.4f}
                                                        : Trunk{0.08f, 0.8f};
    const Vec3 foot = on_grass(tree.cell_x, tree.cell_y);
    Stands& stands = _standing[key];
    // Cell, model and place have to be filled in before draw, which reads them and sets the copy.
    stands.cell = {tree.cell_x, tree.cell_y};
    stands.model = TreeCatalog::stage_model(tree.stage, tree.tree_kind);
    stands.place = {foot, from_yaw(natural_yaw(tree.cell_x, tree.cell_y)), Vec3(stands.model.scale)};
    draw(stands, _fruit.ripe(stands.cell));
    // The cylinder is placed by its middle, so half the height is added to set its foot on the
    // grass: 1.1 for a mature trunk of 2.2.
    stands.trunk = _bodies.add_body(cylinder_shape(trunk.radius, trunk.height), {.position = foot + Vec3(0, trunk.height / 2, 0)},
                                    {.layer = LAYER_FADES, .thing = cell_thing(ThingKind::tree, _slot_id, tree.cell_x, tree.cell_y)});
    // The sign's height comes from the copy just drawn: a model 3 high at scale 1.2 puts it 3.6 +
    // 0.45 = 4.05 above the foot.
    _fruit.put(tree, foot + Vec3(0, Copies::bounds(*stands.copy.group).high.y * stands.model.scale + SIGN_ABOVE_M, 0));
}

// Swaps only the picture, with or without fruit; trunk and sign stay. The old copy is taken first,
// since its handle is overwritten at the end.
void PlantedTrees::draw(Stands& stands, bool ripe) {
    _copies.take(stands.copy);
    Copies::Group& group = _copies.model(ripe ? std::string(stands.model.path) : TreeCatalog::path_without_fruit(stands.model));
    Copies::give_way(group, ripe ? 6 : 1);
    stands.copy = _copies.put(group, stands.place);
}

void PlantedTrees::lean(Cell cell, const Quat& by) {
    const auto found = _standing.find(row_key(Tree{.cell_x = cell.cell_x, .cell_y = cell.cell_y}));
    if (found == _standing.end()) return;
    // The stored place stays upright, so leans replace each other and don't add up: 5 degrees and
    // then 3 leaves the tree at 3. The lean is applied after the tree's own yaw, so trees turned
    // differently still bend the same way.
    Transform place = found->second.place;
    place.rotation = by * place.rotation;
    _copies.move(found->second.copy, place);
}

void PlantedTrees::take_away(uint64_t key) {
    const auto found = _standing.find(key);
    if (found == _standing.end()) return;
    _copies.take(found->second.copy);
    _bodies.remove_body(found->second.trunk);
    // The fruit is found by the cell kept in the entry, so the entry is erased last.
    _fruit.take(found->second.cell);
    _standing.erase(found);
}

// --- Animals ---

bool KeptAnimals::can_show(const Animal& animal) const {
    // Without a definition the animal is not shown, as has_files reads the model from it
    // unchecked.
    return PBC::is_valid_cell(animal.cell_x, animal.cell_y) && AnimalCatalog::def(animal.animal_id);
}

bool KeptAnimals::has_files(const Animal& animal) { return loaded<Model>(AnimalCatalog::def(animal.animal_id)->model); }

void KeptAnimals::stand(const HeldPlot& plot, const Animal& animal, uint64_t key) {
    constexpr Vec3 BESIDE[] = {{0, 0, 0}, {0.38f, 0, 0.22f}, {-0.32f, 0, -0.28f}};  // several on one cell
    _animals.put(key,
                 {.animal = animal.animal_id,
                  .at = on_grass(animal.cell_x, animal.cell_y) + BESIDE[positive_mod(static_cast<int64_t>(animal.stack_idx), 3)],
                  .yaw = natural_yaw(animal.cell_x + animal.stack_idx % 7, animal.cell_y),
                  .pen = pen_around(plot.record, animal),
                  .last_collect_at = animal.last_collect_at});
}

void keep_to_pens(const Property& plot, FarmAnimals& animals) {
    // Only the limits are renewed; the animals are not put in place again.
    for (const Animal& animal : plot.animals) animals.keep_in(row_key(animal), pen_around(plot, animal));
}

// --- Implements ---

bool ParkedImplements::can_show(const Implement& implement) const {
    // The three numbers are no point; a Vec3 merely lets them be tested for infinity and NaN
    // together.
    return FarmImplementCatalog::has(implement.implement_id) && finite(Vec3(implement.x, implement.z, implement.rot_y));
}

bool ParkedImplements::has_files(const Implement& implement) {
    return loaded<Model>(FarmImplementCatalog::built_in(implement.implement_id)->model);
}

void ParkedImplements::stand(const HeldPlot&, const Implement& implement, uint64_t key) {
    free_standing(_standing, key);
    const FarmImplementCatalog::ImplementDef def = *FarmImplementCatalog::get_def(implement.implement_id);
    const ModelPtr model = load<Model>(def.model);
    const Box3 box = model->bounds();
    auto* node = _under.add<Node3D>(def.implement.text);
    // One recorded beyond the reach is drawn at its limit, while the record stays as it is.
    node->set_position({clamp(implement.x, -REACH, REACH), def.ground_y + PBC::PLOT_SURFACE_Y, clamp(implement.z, -REACH, REACH)});
    node->set_yaw(implement.rot_y);
    node->set_scale(def.ground_scale);
    auto* visual = node->add<ModelInstance>(model, "Visual");
    // Lifts the model by its lowest point, so that it rests on the node's height wherever its
    // origin is.
    visual->set_position({0, -box.low.y, 0});
    // Somewhat smaller than the model, but never too small to bump into: 2 by 1 by 0.3 gives 1.7
    // by 0.65 by 0.4, as 0.255 is raised to the minimum.
    const Vec3 walk = glm::max(box.size() * Vec3(0.85f, 0.65f, 0.85f), Vec3(0.4f, 0.35f, 0.4f));
    const ThingRef thing{static_cast<uint16_t>(ThingKind::implement), static_cast<int16_t>(_slot_id), -1, -1, implement.place_uid};
    visual->add<StaticBody>(BodyLook{.layer = LAYER_IMPLEMENT, .thing = thing}, box_shape(walk), Transform{.position = box.center()},
                            "WalkCollision");
    _standing[key] = node;
}

void ParkedImplements::take_away(uint64_t key) { free_standing(_standing, key); }
