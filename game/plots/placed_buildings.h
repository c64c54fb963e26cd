// Buildings as nodes, small plants of the garden as rows.
#pragma once

#include "game/buildings/farm_building.h"
#include "game/plots/copies.h"
#include "game/plots/plot_things.h"

// Shows one plot's placed buildings, either as a FarmBuilding node or as copies of a plant and its
// earth. What stands for a row is kept under its key, so that the row can later be taken away by
// key alone.
class PlacedBuildings : public ThingsOf<Building> {
public:
    PlacedBuildings(int slot_id, Node3D& under, Copies& copies);

    FarmBuilding* find(uint64_t key) const;

private:
    struct Stands {
        FarmBuilding* node = nullptr;
        Copy plant, earth;
    };
    bool can_show(const Building& building) const override { return can_stand(building); }
    bool has_files(const Building& building) override { return FarmBuilding::models_loaded(building.building_id); }
    void stand(const HeldPlot& plot, const Building& building, uint64_t key) override;
    void take_away(uint64_t key) override;
    Copy put_plant(const Building& building, const Standing& at);

    int _slot_id;
    // Both are held by reference and must outlive this object.
    Node3D& _under;
    Copies& _copies;
    std::unordered_map<uint64_t, Stands> _standing;
};
