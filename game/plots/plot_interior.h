// PlotInterior: what stands on one plot, built from its record: soil and crops, buildings, trees, animals, implements,
// paint. It is told what is wanted whenever the record changes, and works toward it piece by piece when it is given
// time; a newer record joins in at any moment. Only what changed is touched.
//
// Its space is the plot's: the origin is the centre on the ground.
#pragma once

#include "engine/scene/node3d.h"
#include "game/plots/plot_things.h"

#include <array>
#include <optional>

class BodyStore;
class Copies;
class FarmAnimals;
class FarmBuilding;
class PlacedBuildings;
class PlantedTrees;

class PlotInterior : public Node3D {
public:
    explicit PlotInterior(int slot_id);
    ~PlotInterior() override;

    void want(const PlotPtr& plot);
    // Works while the frame has time, one thing at least. True when all stands; things whose files still load wait for
    // another call.
    bool work(const SceneTree& tree);
    bool complete() const { return !_plot; }
    int left() const;  // things still to do

    void shake_tree(Cell cell);                                // as under a blow
    FarmBuilding* building(const Building& record) const;      // nullptr: it has no node
    std::optional<Vec3> place_of(const Animal& record) const;  // where it is seen now; none: it is not shown

private:
    struct Sort {
        std::unique_ptr<PlotThings> things;
        Difference difference;
        uint32_t revision = 0;  // of the list it works toward
    };
    void work(Sort& sort, const SceneTree& tree);

    PlotPtr _plot;  // none while all stands
    PlacedBuildings* _buildings;
    PlantedTrees* _trees;
    FarmAnimals* _animals;
    std::array<Sort, 7> _sorts;  // in the order in which they are built
    std::vector<WantedRow> _rows;
    Weak<Tween> _shake;  // of the tree that was struck last
};
