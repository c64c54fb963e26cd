/*
 * Brings what stands on a plot step by step to the latest record. want() reads the lists whose
 * revision has changed and hands them to the difference of their sort; work() then carries out
 * removals and builds until nothing is left or the time is used up. _plot is held for as long as
 * steps remain, and complete() reports just that. The order of _sorts is the order of building.
 */
#include "game/plots/plot_interior.h"

#include "base/random.h"
#include "engine/scene/scene_tree.h"
#include "game/plots/ground_paint.h"
#include "game/plots/placed_buildings.h"
#include "game/plots/tiles.h"
#include "game/plots/yard_things.h"

PlotInterior::PlotInterior(int slot_id) : Node3D("PlotInterior") {
    auto* copies = add<Copies>("Copies");
    auto* bodies = add<BodyStore>("Bodies");
    _animals = add<FarmAnimals>(slot_id);
    auto buildings = std::make_unique<PlacedBuildings>(slot_id, *this, *copies);
    // The plain pointer stays good after the move into _sorts: ownership changes hands, the object
    // stays where it is.
    _buildings = buildings.get();
    _sorts[0].things = std::make_unique<PaintedCells>(*copies);
    _sorts[1].things = std::make_unique<PaintStamps>(*copies);
    _sorts[2].things = std::make_unique<TileThings>(slot_id, *copies, *bodies);
    _sorts[3].things = std::move(buildings);
    auto trees = std::make_unique<PlantedTrees>(slot_id, *copies, *bodies, *add<RipeFruit>(slot_id));
    _trees = trees.get();
    _sorts[4].things = std::move(trees);
    _sorts[5].things = std::make_unique<KeptAnimals>(*_animals);
    _sorts[6].things = std::make_unique<ParkedImplements>(slot_id, *this);
}

PlotInterior::~PlotInterior() = default;

// Over, back a little past the middle, and upright. A second blow begins anew.
void PlotInterior::shake_tree(Cell cell) {
    // Two shakes at once would both set the lean of a tree and make it jitter.
    if (_shake) _shake->stop();
    Random& chance = any_chance();
    const float over = chance.range(0.065f, 0.095f), toward = chance.range(0, TAU);
    const Vec3 axis(std::cos(toward), 0, std::sin(toward));
    const auto lean = [this, cell, axis](float from, float to) {
        return [=, this](float t) { _trees->lean(cell, glm::angleAxis(lerp(from, to, t), axis)); };
    };
    Tween& shake = tween();
    // With over = 0.08 the tree goes from 0 to 0.08, back to -0.036 and then to 0, in 0.16 s
    // altogether. Ending on exactly 0 matters, since the last lean is the one that stays.
    shake.run(0.05f, Ease::quad_out, lean(0, over)).then().run(0.06f, Ease::sine_in_out, lean(over, -0.45f * over));
    shake.then().run(0.05f, Ease::sine_out, lean(-0.45f * over, 0));
    _shake = &shake;
}

void PlotInterior::want(const PlotPtr& plot) {
    _plot = plot;
    bool changed = false;
    for (Sort& sort : _sorts) {
        const uint32_t revision = sort.things->revision(*plot);
        // An unchanged list keeps the steps that it still has to do.
        if (sort.revision == revision) continue;
        sort.revision = revision;
        changed = true;
        _rows.clear();
        sort.things->list(*plot, _rows);
        sort.difference.want(_rows);
    }
    if (changed) keep_to_pens(plot->record, *_animals);
}

bool PlotInterior::work(const SceneTree& tree) {
    if (!_plot) return true;
    for (Sort& sort : _sorts) {
        work(sort, tree);
        // Time is checked after a sort, so a call gets at least the first one going even when the
        // frame is already late.
        if (!tree.has_time()) break;
    }
    // Steps put off for want of files still count as left, so the plot is kept for them.
    if (left() == 0) _plot = nullptr;
    return complete();
}

void PlotInterior::work(Sort& sort, const SceneTree& tree) {
    size_t waiting = 0;
    while (const Difference::Step* next = sort.difference.next()) {
        // A copy, because the difference that next points into is changed below.
        const Difference::Step step = *next;
        // A negative row means removal, which needs neither files nor the record.
        if (step.row < 0) {
            sort.things->take_away(step.key);
        } else if (!sort.things->ready(*_plot, step.row)) {
            sort.difference.put_off();
            // Ends the loop once all that is left has been put off. Of three steps A waits (1), B
            // is built and leaves two, C waits (2), and 2 >= 2 returns. Without the count the loop
            // would go round the waiting ones until their files came.
            if (++waiting >= sort.difference.left()) return;
            continue;
        } else {
            sort.things->build(*_plot, step.row, step.key);
        }
        sort.difference.did();
        if (!tree.has_time()) return;
    }
}

int PlotInterior::left() const {
    size_t left = 0;
    for (const Sort& sort : _sorts) left += sort.difference.left();
    return static_cast<int>(left);
}

FarmBuilding* PlotInterior::building(const Building& record) const { return _buildings->find(row_key(record)); }

std::optional<Vec3> PlotInterior::place_of(const Animal& record) const { return _animals->place_of(row_key(record)); }
