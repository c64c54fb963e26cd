// Trees, animals and parked implements, straight from the record.
#pragma once

#include "engine/physics/static_body.h"
#include "game/animals/farm_animals.h"
#include "game/plots/copies.h"
#include "game/plots/plot_things.h"
#include "game/plots/ripe_fruit.h"
#include "rules/trees.h"

// Each tree is a copy in a shared model group plus a trunk body. The fruit's state is kept by
// RipeFruit, which tells this class when to change between the two models.
class PlantedTrees : public ThingsOf<Tree> {
public:
    PlantedTrees(int slot_id, Copies& copies, BodyStore& bodies, RipeFruit& fruit)
        : ThingsOf(&Property::trees, &HeldPlot::trees), _slot_id(slot_id), _copies(copies), _bodies(bodies), _fruit(fruit) {
        // The callback holds this object's address, so the object must stay where it is and the
        // fruit must not call it once it is gone. A cell where no tree stands is passed over.
        _fruit.turned = [this](Cell cell, bool ripe) {
            if (const auto tree = _standing.find(row_key(Tree{.cell_x = cell.cell_x, .cell_y = cell.cell_y})); tree != _standing.end())
                draw(tree->second, ripe);
        };
    }
    // Turns the tree from its upright place, not from its last lean; a cell without a tree is
    // ignored.
    void lean(Cell cell, const Quat& by);

private:
    struct Stands {
        TreeCatalog::TreeModel model;
        Copy copy;
        // Upright, with yaw and scale; draw and lean both start from it.
        Transform place;
        int trunk = -1;
        Cell cell;
    };
    bool can_show(const Tree& tree) const override;
    bool has_files(const Tree& tree) override;
    void stand(const HeldPlot& plot, const Tree& tree, uint64_t key) override;
    void take_away(uint64_t key) override;
    void draw(Stands& stands, bool ripe);

    int _slot_id;
    Copies& _copies;
    BodyStore& _bodies;
    RipeFruit& _fruit;
    std::unordered_map<uint64_t, Stands> _standing;
};

// Keeps no table of its own: FarmAnimals holds the animals under the same keys, so taking one away
// is just passed on.
class KeptAnimals : public ThingsOf<Animal> {
public:
    explicit KeptAnimals(FarmAnimals& animals) : ThingsOf(&Property::animals, &HeldPlot::animals), _animals(animals) {}

private:
    bool can_show(const Animal& animal) const override;
    bool has_files(const Animal& animal) override;
    void stand(const HeldPlot& plot, const Animal& animal, uint64_t key) override;
    void take_away(uint64_t key) override { _animals.take(key); }

    FarmAnimals& _animals;
};

// As the yard before a pen fills with beds, or is free again.
void keep_to_pens(const Property& plot, FarmAnimals& animals);

// Unlike the trees, each implement is a node of its own below the given one.
class ParkedImplements : public ThingsOf<Implement> {
public:
    ParkedImplements(int slot_id, Node3D& under)
        : ThingsOf(&Property::implements, &HeldPlot::implements), _slot_id(slot_id), _under(under) {}

private:
    bool can_show(const Implement& implement) const override;
    bool has_files(const Implement& implement) override;
    void stand(const HeldPlot& plot, const Implement& implement, uint64_t key) override;
    void take_away(uint64_t key) override;

    int _slot_id;
    Node3D& _under;
    // Nodes are freed through this table and their entries erased with them, so that no pointer
    // outlives its node.
    std::unordered_map<uint64_t, Node3D*> _standing;
};
