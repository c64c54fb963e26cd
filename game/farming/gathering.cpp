#include "game/farming/gathering.h"

#include "base/flat.h"
#include "engine/input/input.h"
#include "engine/render/camera3d.h"
#include "game/common/session_service.h"
#include "game/player/local_player.h"
#include "game/player/world_interact.h"
#include "game/plots/farm_plots.h"
#include "game/ui_kit/process_timer.h"
#include "rules/animals.h"
#include "rules/crops.h"
#include "rules/plot_grid.h"
#include "rules/plot_queries.h"
#include "rules/trees.h"
#include "session/plots.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

constexpr float ANIMAL_RANGE_M = 3.8f, ARM_REACH_M = 2.6f;
constexpr float ANSWER_S = 3;  // later it was lost
constexpr float COLLECTED_PAUSE_S = 2.5f;

}  // namespace

void Gathering::ready() {
    WorldInteract* interact = WorldInteract::of(this);
    if (!interact) return;
    interact->offers.add_step(OfferStep::fruit, [this] { return fruit_offer(); });
    interact->add_click(ClickStep::collect, [this] { return collect_aimed_animal(); });
    net().refused.connect(this, [this](const std::string&) { _fetched.clear(); });
}

void Gathering::frame(float delta_s) {
    _collected_left = std::max(0.0f, _collected_left - delta_s);
    std::erase_if(_fetched, [delta_s](Fetched& one) { return (one.left_s -= delta_s) <= 0; });
}

void Gathering::fetches(Cell cell, int64_t last_collect_at) { _fetched.push_back({cell, last_collect_at, ANSWER_S}); }

bool Gathering::is_fetched(Cell cell, int64_t last_collect_at) const {
    return std::any_of(_fetched.begin(), _fetched.end(),
                       [&](const Fetched& one) { return one.cell == cell && one.last_collect_at == last_collect_at; });
}

double Gathering::due_s(Cell cell, int64_t last_collect_at, int every_s) const {
    if (is_fetched(cell, last_collect_at)) return every_s;
    return last_collect_at > 0 ? static_cast<double>(last_collect_at + every_s) - net().server_time() : 0;
}

double Gathering::product_due_s(const Animal& animal) const {
    const AnimalCatalog::AnimalDef* def = AnimalCatalog::def(animal.animal_id);
    return def ? due_s({animal.cell_x, animal.cell_y}, animal.last_collect_at, def->cooldown_sec) : 0;
}

// The nearest that has something to give; else the one that soon will.
const Animal* Gathering::animal_near(const OwnGround& here, const Vec3& point) const {
    const FarmPlots* farms = FarmPlots::of(this);
    const Animal* best = nullptr;
    std::pair<double, float> least{INFINITY, 0};
    for (const Animal& animal : net().plots.get_animals(here.slot)) {
        const Vec3 at = farms ? farms->place_of(here.slot, animal) : here.origin + PBC::cell_to_local(animal.cell_x, animal.cell_y);
        const float distance = flat_distance(at, point);
        const std::pair rank{std::ceil(std::max(0.0, product_due_s(animal))), distance};
        if (distance >= ANIMAL_RANGE_M || rank >= least) continue;
        least = rank;
        best = &animal;
    }
    return best;
}

bool Gathering::animal_in_reach(const OwnGround& here) const { return animal_near(here, _player->position()); }

const Animal* Gathering::animal_to_collect(const OwnGround& here, const Vec3& point) const {
    const Animal* chosen = animal_near(here, point);
    if (!chosen && here.on_grid) chosen = net().plots.animal_for_collect_at(here.slot, here.cell.cell_x, here.cell.cell_y);
    if (!chosen) return nullptr;
    // One asks a cell, not an animal: whichever stands nearest, the first that is due there will give.
    const Cell cell{chosen->cell_x, chosen->cell_y};
    const auto turn = [&](const Animal& animal) {
        return std::pair(is_fetched(cell, animal.last_collect_at), PlotQueries::gives_at(animal));
    };
    for (const Animal& other : net().plots.get_animals(here.slot))
        if (Cell{other.cell_x, other.cell_y} == cell && turn(other) < turn(*chosen)) chosen = &other;
    return chosen;
}

Offer Gathering::collect_offer(const OwnGround& here) {
    const auto collect = [this, here] { return collect_near(here, _player->position()); };
    const Animal* animal = animal_to_collect(here, _player->position());
    const AnimalCatalog::AnimalDef* def = animal ? AnimalCatalog::def(animal->animal_id) : nullptr;
    if (!def) return {{"ui.offer.collect"}, collect};
    return fetch(def->product, product_due_s(*animal), collect);
}

bool Gathering::collect_near(const OwnGround& here, const Vec3& point) {
    const Animal* animal = animal_to_collect(here, point);
    if (!animal) return false;
    const Cell cell{animal->cell_x, animal->cell_y};
    if (product_due_s(*animal) <= 0) fetches(cell, animal->last_collect_at);
    _collected_left = COLLECTED_PAUSE_S;
    net().plots.collect_animal(here.slot, cell.cell_x, cell.cell_y);
    return true;
}

bool Gathering::collect_aimed_animal() {
    const GameNet* session = game_net_if_any(this);
    const auto* input = tree()->service<Input>();
    if (!session || !session->is_online() || !input) return false;
    const auto here = own_ground();
    if (!here) return false;
    const Camera3D::Ray ray = _player->camera().ray(WorldInteract::of(this)->aim_point(), input->window_size());
    if (ray.way.y > -1e-4f) return false;
    const float distance = (here->origin.y + PBC::PLOT_SURFACE_Y - ray.from.y) / ray.way.y;
    return distance > 0 && distance < 120 && collect_near(*here, ray.from + ray.way * distance);
}

double Gathering::fruit_due_s(const Tree& tree) const {
    const CropCatalog::FruitTree* fruit = CropCatalog::fruit_def_for_kind(tree.tree_kind);
    return fruit ? due_s({tree.cell_x, tree.cell_y}, tree.last_collect_at, fruit->fruit_cooldown_sec) : 0;
}

// The nearest with ripe fruit in reach; any other answers only whoever stands below it.
const Tree* Gathering::fruit_tree_near(const OwnGround& here) const {
    const Tree* nearest = nullptr;
    float least = ARM_REACH_M;
    for (const Tree& tree : net().plots.get_trees(here.slot)) {
        if (!TreeCatalog::is_fruit_kind(tree.tree_kind) || tree.stage != TreeStage::mature || fruit_due_s(tree) > 0) continue;
        const Vec3 way = here.origin + PBC::cell_to_local(tree.cell_x, tree.cell_y) - _player->position();
        const float distance = flat_length(way);
        if (distance >= least) continue;
        least = distance;
        nearest = &tree;
    }
    if (nearest || !here.on_grid) return nearest;
    const Tree* own = net().plots.get_tree_at(here.slot, here.cell.cell_x, here.cell.cell_y);
    return own && TreeCatalog::is_fruit_kind(own->tree_kind) ? own : nullptr;
}

std::optional<Offer> Gathering::fruit_offer() {
    const auto here = own_ground();
    const Tree* tree = here ? fruit_tree_near(*here) : nullptr;
    if (!tree) return {};
    if (tree->stage != TreeStage::mature) return warning("ui.interact.fruit_growing", false);
    const double left = fruit_due_s(*tree);
    const auto pick = [this, left, slot = here->slot, cell = Cell{tree->cell_x, tree->cell_y}, last = tree->last_collect_at] {
        play("Farm_PickingTree", middle_of(slot, cell));
        if (left <= 0) fetches(cell, last);
        net().plots.collect_fruit(slot, cell.cell_x, cell.cell_y);
        return true;
    };
    if (left <= 0) return Offer{{"ui.offer.pick_fruit"}, pick};
    const std::string time = ProcessTimer::format_duration_sec(static_cast<int64_t>(std::ceil(left)));
    return Offer{.prompt = {"ui.offer.fruit_again", {time}}, .deed = pick, .only_tells = true};
}
