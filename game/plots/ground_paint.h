// Paint on the ground: whole cells and sprayed stamps. Textures are fixed to the plot, so that neighbours go on without
// a seam.
#pragma once

#include "game/plots/copies.h"
#include "game/plots/plot_things.h"

class PaintedCells : public ThingsOf<Paint> {
public:
    explicit PaintedCells(Copies& copies) : ThingsOf(&Property::paints, &HeldPlot::paints), _copies(copies) {}

private:
    bool can_show(const Paint& paint) const override;
    void stand(const HeldPlot& plot, const Paint& paint, uint64_t key) override;
    void take_away(uint64_t key) override;

    Copies& _copies;
    std::unordered_map<uint64_t, Copy> _standing;
};

class PaintStamps : public ThingsOf<PaintStamp> {
public:
    explicit PaintStamps(Copies& copies) : ThingsOf(&Property::paint_stamps, &HeldPlot::paint_stamps), _copies(copies) {}

private:
    bool can_show(const PaintStamp& stamp) const override;
    uint64_t key_of(const PaintStamp& stamp, size_t place) const override;
    void stand(const HeldPlot& plot, const PaintStamp& stamp, uint64_t key) override;
    void take_away(uint64_t key) override;

    Copies& _copies;
    std::unordered_map<uint64_t, Copy> _standing;
};
