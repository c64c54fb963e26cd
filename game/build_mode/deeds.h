// Deeds: what the player places and takes away, from the request to the server's answer. Until that comes each thing is
// shown see-through where it was clicked, and all further building reckons with it: ten clicks on a slow line make the
// same wall as on a fast one. What the player has in hand counts as taken away, although nothing was asked yet.
#pragma once

#include "engine/scene/node3d.h"
#include "game/build_mode/pick.h"
#include "game/build_mode/spots.h"
#include "game/buildings/farm_building.h"
#include "game/plots/placement_ghost.h"

#include <deque>

class Deeds : public Node3D {
public:
    Deeds();

    // Onto the spot where the choice fits; a building on that story. What is in hand leaves its old place for it. False:
    // a choice of that kind is not placed.
    bool place(const BuildChoice& what, const BuildSpot& spot, int story);
    bool take_away(const BuildPick& pick);  // false: nothing was picked

    void set_slot(int slot_id);  // -1: no plot; forgets everything
    void take_in_hand(std::optional<Building> building);
    const std::optional<Building>& in_hand() const { return _in_hand; }

    // The plot and the bag as they will be when all is answered.
    const Property& plot();
    PlayerView player();
    bool waiting() const { return !_deeds.empty(); }

private:
    struct Deed {
        Id answer;  // the op that confirms it
        std::optional<Building> placed, removed;
        std::optional<Tile> tile_placed, tile_removed;
        std::optional<Animal> animal_placed, animal_removed;
        Id used;                   // one of these leaves the bag
        Callback<void()> refused;  // the server said no
    };
    struct Waiting {
        Deed deed;
        Weak<PlacementGhost> ghost;
        double asked_s;
    };
    void enter() override;
    void frame(float delta_s) override;
    void place_building(const BuildChoice& what, const BuildSpot& spot, int story);
    void put_back(const Building& building);
    void remove_building(const Building& building, Callback<void()> refused = {});
    // Right after the request went out. The ghost stands where the spot says; none without a kind.
    void remember(Deed deed, std::optional<ThumbKind> kind = {}, const BuildSpot& spot = {});
    void answered(Id op);
    void refused();
    void forget_all();
    void end(size_t first, size_t count);
    void reckon();
    void hide_what_is_gone();

    int _slot = -1;
    std::deque<Waiting> _deeds;
    std::optional<Building> _in_hand;
    bool _stale = true;
    uint32_t _revision = 0;  // of the plot that was reckoned with
    Property _plot;
    std::vector<ItemLine> _bag;
    std::vector<Weak<FarmBuilding>> _hidden;
};
