// Paint on the ground: whole cells and sprayed stamps. Textures are fixed to the world, so that neighbours go on without
// a seam; where painted cells end, grass grows over their edge.
#pragma once

#include "game/plots/copies.h"
#include "game/plots/plot_things.h"
#include "rules/plot_grid.h"

class PaintedCells : public ThingsOf<Paint> {
public:
    explicit PaintedCells(Copies& copies) : ThingsOf(&Property::paints, &HeldPlot::paints), _copies(copies) {}

private:
    bool can_show(const Paint& paint) const override;
    bool has_files(const Paint& paint) override;
    void stand(const HeldPlot& plot, const Paint& paint, uint64_t key) override;
    void take_away(uint64_t key) override;

    // With the rim around the build cells.
    static constexpr int SIDE = PBC::GRID_CELLS + 2;
    struct Painted {
        Id texture;
        Copy copy;
    };
    Painted* at(int x, int y) { return x < 0 || y < 0 || x >= SIDE || y >= SIDE ? nullptr : &_cells[y * SIDE + x]; }
    void change(int x, int y, Id texture);
    void draw(int x, int y);

    Copies& _copies;
    std::array<Painted, SIDE * SIDE> _cells;
    std::unordered_map<uint64_t, Cell> _standing;
};

class PaintStamps : public ThingsOf<PaintStamp> {
public:
    explicit PaintStamps(Copies& copies) : ThingsOf(&Property::paint_stamps, &HeldPlot::paint_stamps), _copies(copies) {}

private:
    bool can_show(const PaintStamp& stamp) const override;
    uint64_t key_of(const PaintStamp& stamp, size_t place) const override;
    bool has_files(const PaintStamp& stamp) override;
    void stand(const HeldPlot& plot, const PaintStamp& stamp, uint64_t key) override;
    void take_away(uint64_t key) override;

    Copies& _copies;
    std::unordered_map<uint64_t, Copy> _standing;
};
