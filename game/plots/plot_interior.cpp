#include "game/plots/plot_interior.h"

#include "base/time.h"
#include "game/plots/ground_paint.h"
#include "game/plots/placed_buildings.h"
#include "game/plots/tiles.h"
#include "game/plots/yard_things.h"

PlotInterior::PlotInterior(int slot_id) : Node3D("PlotInterior") {
    auto* copies = add<Copies>("Copies");
    auto* bodies = add<BodyStore>("Bodies");
    _animals = add<FarmAnimals>(slot_id);
    auto buildings = std::make_unique<PlacedBuildings>(slot_id, *this, *copies);
    _buildings = buildings.get();
    _sorts[0].things = std::make_unique<PaintedCells>(*copies);
    _sorts[1].things = std::make_unique<PaintStamps>(*copies);
    _sorts[2].things = std::make_unique<TileThings>(slot_id, *copies, *bodies);
    _sorts[3].things = std::move(buildings);
    auto trees = std::make_unique<PlantedTrees>(slot_id, *copies, *bodies);
    _trees = trees.get();
    _sorts[4].things = std::move(trees);
    _sorts[5].things = std::make_unique<KeptAnimals>(*_animals);
    _sorts[6].things = std::make_unique<ParkedImplements>(slot_id, *this);
}

PlotInterior::~PlotInterior() = default;

void PlotInterior::shake_tree(Cell cell) {
    constexpr float LONG_S = 0.45f, LEANS = 0.055f, SWINGS = 3;
    tween().run(LONG_S, Ease::linear, [this, cell](float t) { _trees->lean(cell, (1 - t) * LEANS * std::sin(t * SWINGS * TAU)); });
}

void PlotInterior::want(const PlotPtr& plot) {
    _plot = plot;
    for (Sort& sort : _sorts) {
        const uint32_t revision = sort.things->revision(*plot);
        if (sort.revision == revision) continue;
        sort.revision = revision;
        _rows.clear();
        sort.things->list(*plot, _rows);
        sort.difference.want(_rows);
    }
}

bool PlotInterior::work(const Stopwatch& watch, double until_ms) {
    if (!_plot) return true;
    for (Sort& sort : _sorts) {
        work(sort, watch, until_ms);
        if (watch.ms() >= until_ms) break;
    }
    if (left() == 0) _plot = nullptr;
    return complete();
}

void PlotInterior::work(Sort& sort, const Stopwatch& watch, double until_ms) {
    size_t waiting = 0;
    while (const Difference::Step* next = sort.difference.next()) {
        const Difference::Step step = *next;
        if (step.row < 0) {
            sort.things->take_away(step.key);
        } else if (!sort.things->ready(*_plot, step.row)) {
            sort.difference.put_off();
            if (++waiting >= sort.difference.left()) return;
            continue;
        } else {
            sort.things->build(*_plot, step.row, step.key);
        }
        sort.difference.did();
        if (watch.ms() >= until_ms) return;
    }
}

int PlotInterior::left() const {
    size_t left = 0;
    for (const Sort& sort : _sorts) left += sort.difference.left();
    return static_cast<int>(left);
}

FarmBuilding* PlotInterior::building(const Building& record) const { return _buildings->find(row_key(record)); }

std::optional<Vec3> PlotInterior::place_of(const Animal& record) const { return _animals->place_of(row_key(record)); }
