/*
 * Finds out what the pointer means and whether a spot can be seen, mostly by casting rays into the
 * physics world. Build rays are relative to the plot, so origin is added for a cast and left out
 * for cells and records. Several functions share one pattern: they walk the slots of
 * filter.except, store a body to be ignored in the slot and cast again until something counts. The
 * number of slots thus limits how many bodies can be passed. When buildings and animals are
 * picked, is_opened tells which buildings the view leaves out.
 */
#include "game/build_mode/sight.h"

#include "base/flat.h"
#include "engine/gui/gui.h"
#include "engine/physics/physics_world.h"
#include "engine/render/model_instance.h"
#include "game/build_mode/build_pointer.h"
#include "game/build_mode/pick.h"
#include "game/buildings/farm_building.h"
#include "game/common/things.h"
#include "game/player/local_player.h"
#include "game/plots/farm_plots.h"

#include <algorithm>
#include <cmath>
#include <utility>

// The reach of a pointer ray, which also counts as the free way when it hits nothing.
static constexpr float FARTHEST_M = 120;

// The picture leaves it out, since it stands between the view and the player: nobody means what he can't see.
static bool is_opened(const LocalPlayer& player, const FarmBuilding& building) {
    const Node3D* visual = building.visual();
    const auto* part = visual ? dynamic_cast<const ModelInstance*>(visual->first_child()) : nullptr;
    if (!part || !part->settings().gives_way) return false;
    const Camera3D& camera = player.camera();
    const Box3 box = building.model_bounds();
    return is_looked_past(camera.world_position(), camera.open_way(), visual->world_matrix(), box.center(), box.size() / 2.0f);
}

bool Sight::implement_ahead(const LocalPlayer& player, const Vec3& origin, const BuildRay& ray) {
    const Vec3 from = ray.from + origin;
    BodyFilter filter{PICK_MASK | LAYER_IMPLEMENT};
    BodyHit hit;
    // The slot is bound by reference, so writing to it changes the filter for the next cast.
    for (const Node*& passed : filter.except) {  // one looks through the vehicle at one's back
        hit = PhysicsWorld::of(player).ray(from, from + ray.way * FARTHEST_M, filter);
        if (!hit || hit.thing.kind != static_cast<uint16_t>(ThingKind::vehicle)) break;
        // The hit is emptied as its node is stored, so no passed vehicle is left as the result
        // once the slots run out.
        passed = std::exchange(hit, {}).node;
    }
    return hit && hit.thing.kind == static_cast<uint16_t>(ThingKind::implement);
}

static bool is_house(const FarmBuilding& building) { return BuildingCatalog::needs_place_anchor_warning(building.record().building_id); }

// Under whose roof the ray passes without meeting a wall, since it comes in by a window and goes out by another.
static const FarmBuilding* house_looked_through(const LocalPlayer& player, const Property& plot, const Vec3& origin, const BuildRay& ray,
                                                float nearer_than) {
    constexpr float STEP_M = 0.4f, HIGH_M = 6, OVER_ROOF_M = 15;
    const Cell eye = PBC::local_to_cell(ray.from);
    std::vector<CellRect> houses;  // but for the one in which he stands
    for (const Building& building : plot.buildings)
        if (BuildingCatalog::needs_place_anchor_warning(building.building_id))
            if (const CellRect cells = BuildingCatalog::footprint_cells(building); !cells.has(eye.cell_x, eye.cell_y))
                houses.push_back(cells);
    // Samples the ray every 0.4 m. Where a sample lies over a house's cells and no higher than 6
    // m, a second ray falls on it from 15 m above: a sample at 3 m is probed from 18 m down to 3
    // m, and the first building body on that way is taken for its roof.
    for (float along = 0; along < nearer_than; along += STEP_M) {
        const Vec3 at = ray.at(along);
        const Cell cell = PBC::local_to_cell(at);
        if (at.y < 0 || at.y > HIGH_M ||
            std::none_of(houses.begin(), houses.end(), [&](const CellRect& cells) { return cells.has(cell.cell_x, cell.cell_y); }))
            continue;
        const BodyHit roof = PhysicsWorld::of(player).ray(at + origin + Vec3(0, OVER_ROOF_M, 0), at + origin, {BUILDING_MASK});
        const FarmBuilding* house = roof ? roof.node->above<FarmBuilding>() : nullptr;
        if (house && is_house(*house) && !is_opened(player, *house)) return house;
    }
    return nullptr;
}

// A bodiless building that the ray enters before the hit goes first, then the hit or the house
// looked through, and last the first opened building. The result points into plot.buildings, so it
// holds only until that list changes.
const Building* Sight::building_ahead(const LocalPlayer& player, const Property& plot, const Vec3& origin, const BuildRay& ray,
                                      bool house) {
    const Vec3 from = ray.from + origin;
    BodyFilter filter{PICK_MASK};
    BodyHit hit;
    const FarmBuilding *node = nullptr, *before = nullptr;
    for (const Node*& opened : filter.except) {
        hit = PhysicsWorld::of(player).ray(from, from + ray.way * FARTHEST_M, filter);
        node = hit ? hit.node->above<FarmBuilding>() : nullptr;
        if (!node || !is_opened(player, *node)) break;
        if (!before) before = node;
        // If opened buildings use up the slots, hit and node are both empty afterwards, and the
        // free way is the full reach.
        opened = std::exchange(hit, {}).node;
        node = nullptr;
    }
    const float free_way = hit ? glm::distance(from, hit.point) : FARTHEST_M;
    // A hit on this plot stands, unless a house is wanted and something else was hit. If no house
    // is looked through either, node stays what it was.
    if (!node || node->slot_id() != plot.slot_id || (house && !is_house(*node)))
        if (const FarmBuilding* hollow = house_looked_through(player, plot, origin, ray, free_way)) node = hollow;
    if (!node && !free_thing_near(ray, plot)) node = before;  // there is nothing else to be meant
    if (const Building* hollow = bodiless_ahead(ray, plot, free_way)) return hollow;
    if (!node || node->slot_id() != plot.slot_id) return nullptr;
    const auto found = std::find_if(plot.buildings.begin(), plot.buildings.end(),
                                    [&](const Building& b) { return same_record(b, node->record()); });
    return found == plot.buildings.end() ? nullptr : &*found;
}

// By another building than its home, whose walls let one reach it. What gives way hides nothing.
static bool hides_animal(const LocalPlayer& player, const Animal& animal, const Vec3& at) {
    BodyFilter filter{BUILDING_MASK};
    for (const Node*& passed : filter.except) {
        const BodyHit hit = PhysicsWorld::of(player).ray(player.camera().world_position(), at, filter);
        const auto* building = hit ? hit.node->above<FarmBuilding>() : nullptr;
        if (!building) return false;
        // Buildings that could be its home and opened ones are passed; any other hides it.
        if (!BuildingCatalog::accepts_animal(building->record().building_id, animal.animal_id) && !is_opened(player, *building))
            return true;
        passed = hit.node;
    }
    // With the slots used up and the view still not free, it counts as hidden.
    return true;
}

const Animal* Sight::animal_near(const LocalPlayer& player, const Property& plot, const Vec3& origin, const BuildRay& ray) {
    constexpr float REACH_M = 2.2f, MIDDLE_M = 0.4f;
    const FarmPlots* farms = FarmPlots::of(&player);
    const auto ground = ray.ground();
    if (!farms || !ground) return nullptr;
    const Vec3 eye = ray.from + origin, point = *ground + origin;
    const Animal* nearest = nullptr;
    float least = REACH_M;
    for (const Animal& animal : plot.animals) {
        const Vec3 place = farms->place_of(plot.slot_id, animal);
        const float away = glm::distance(xz(place), xz(point));
        // least shrinks with each find, and this cheap test comes first to spare the rays for
        // animals that can't win.
        if (away >= least) continue;
        const Vec3 middle(place.x, point.y + MIDDLE_M, place.z);
        // The spot on the pointer's ray that is as deep as the animal, but not beyond the ground:
        // with the ground at 10 m and the animal at 11 m, 10 is used. Both this spot and the
        // animal itself must be in view, so pointing at a wall does not reach an animal seen
        // beside it.
        const float as_far = std::min(glm::dot(middle - eye, ray.way), glm::distance(eye, point));
        if (hides_animal(player, animal, middle) || hides_animal(player, animal, eye + ray.way * as_far)) continue;
        least = away;
        nearest = &animal;
    }
    return nearest;
}

bool Sight::in_picture(const LocalPlayer& player, const Box3& place) {
    constexpr int A_SIDE = 5;
    const auto* input = player.tree()->service<Input>();
    const Gui* gui = player.tree()->service<Gui>();
    if (!input) return true;
    const Camera3D& camera = player.camera();
    const Vec2 size = input->window_size();
    for (int i = 0; i < A_SIDE * A_SIDE; ++i) {
        // The middles of a 5 by 5 grid, at 0.1, 0.3, 0.5, 0.7 and 0.9 of each side and all at
        // middle height. One that shows is enough.
        const Vec2 share = (Vec2(i % A_SIDE, i / A_SIDE) + 0.5f) / float(A_SIDE);
        const Vec3 point(lerp(place.low.x, place.high.x, share.x), place.center().y, lerp(place.low.z, place.high.z, share.y));
        // Must come before to_screen, since a point behind the camera has no meaningful place on
        // the screen.
        if (camera.behind(point)) continue;
        const Vec2 at = camera.to_screen(point, size);
        if (std::min(at.x, at.y) >= 0 && at.x <= size.x && at.y <= size.y && !BuildPointer::is_covered(gui, at)) return true;
    }
    return false;
}

Sight::Cover Sight::cover_of(const LocalPlayer& player, const Box3& thing) {
    const Vec3 eye = player.camera().world_position(), top(thing.center().x, thing.high.y, thing.center().z);
    const auto before = [&](const Vec3& at) {
        constexpr float SLACK = 0.15f;
        const float length = glm::distance(eye, at);
        const Vec3 way = (at - eye) / length;
        // The check starts level with the player, not at the eye: with the point 10 m away and the
        // player 4 m along, the ray runs from 4 to 9.85. A point nearer than the player is not
        // covered.
        const float from = std::max(0.0f, glm::dot(player.position() - eye, way));
        if (from >= length - SLACK) return Cover::none;
        BodyFilter filter{BUILDING_MASK};
        for (const Node*& gone : filter.except) {  // what is in his hands still has its body
            const BodyHit hit = PhysicsWorld::of(player).ray(eye + way * from, at - way * SLACK, filter);
            const auto* building = hit ? hit.node->above<FarmBuilding>() : nullptr;
            if (!building) return hit ? Cover::small : Cover::none;
            if (building->visible())
                return BuildingCatalog::needs_place_anchor_warning(building->record().building_id) ? Cover::house : Cover::small;
            gone = hit.node;
        }
        return Cover::none;
    };
    // A roof beside others may show only one end.
    constexpr float TO_END = 0.4f;
    const Vec3 right = player.camera().right(), size = thing.size();
    // Measured along the camera's right by the width that the box shows: right (0.6, 0, 0.8) and a
    // box of 10 by 5 give 0.4 * (6 + 4) = 4 m to each side.
    const Vec3 to_end = right * (TO_END * (std::fabs(right.x) * size.x + std::fabs(right.z) * size.z));
    Cover most = Cover::none;
    for (const Vec3& at : {thing.center(), top, top - to_end, top + to_end}) {
        const Cover cover = before(at);
        // One free point settles it. Otherwise the worst cover wins, which relies on the order
        // none, small, house in the enum.
        if (cover == Cover::none) return cover;
        most = std::max(most, cover);
    }
    return most;
}
