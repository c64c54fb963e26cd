// Soil beds with their crops, floors and walls, all as rows: none is a node of its own.
#pragma once

#include "engine/physics/static_body.h"
#include "game/plots/copies.h"
#include "game/plots/plot_things.h"

#include <array>

class TileThings : public ThingsOf<Tile> {
public:
    TileThings(int slot_id, Copies& copies, BodyStore& bodies);

private:
    struct Stands {
        Tile tile;
        Transform cell;  // its middle, turned as the tile is
        Copy ground;
        std::array<Copy, 4> plants;  // of the crop
        int body = -1;
        uint8_t beside = 0;  // on which sides of a bed others lie
    };
    bool can_show(const Tile& tile) const override;
    bool has_files(const Tile& tile) override;
    bool waits(const Tile& tile) const override;
    void stand(const HeldPlot& plot, const Tile& tile, uint64_t key) override;
    void take_away(uint64_t key) override;
    void sow(Stands& stands);
    void uproot(Stands& stands);
    template <class Do> void for_each_beside(const Tile& tile, Do&& what);
    static uint8_t soil_beside(const HeldPlot& plot, const Tile& tile);
    void lay_bed(Stands& stands, const Tile& tile, uint8_t beside);
    void join(Stands& stands, uint8_t beside);

    int _slot_id;
    Copies& _copies;
    BodyStore& _bodies;
    std::unordered_map<uint64_t, Stands> _standing;
};
