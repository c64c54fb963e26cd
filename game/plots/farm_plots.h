// FarmPlots: the hundred farms around the town, kept as the server tells them. Farms near the player are built and
// rebuilt a little each frame, the nearest first; those far away cost nothing. Whoever comes near a farm that
// the server has only summarised has it fetched.
//
//   world->add<FarmPlots>();
//   if (PlotSite* site = FarmPlots::of(this)->site(slot)) ... site->interior() ...
#pragma once

#include "game/common/enters_world.h"
#include "game/plots/plot_site.h"

#include <array>

class GameNet;

class FarmPlots : public Node3D, public EntersWorld {
public:
    static constexpr float INTERIOR_RANGE = 160, FENCE_RANGE = 260;

    FarmPlots();
    static FarmPlots* of(const Node* node);  // of the running scene; nullptr elsewhere

    PlotSite* site(int slot_id) const;
    Vec3 place_of(int slot_id, const Animal& animal) const;  // where it is seen; its cell while nobody shows it
    int things_left() const;                                 // still to be built in range
    int unfinished() const;                                  // farms close to the player that don't show yet what the server told

    void build_anew();  // all of them, from what the server told

    void ground_ready(const Transform& newcomers_place) override;
    bool ready_to_show() override { return unfinished() == 0; }

private:
    void enter() override;
    void ready() override;
    void leave_tree() override;
    void frame(float delta_s) override;
    void apply(int slot_id);
    void apply_all();
    void look_around();  // what is near now?
    void fetch(GameNet& net, int slot_id, bool near, bool came_near);
    void show_locked_land(const GameNet& net, const Vec3& eye);
    void build();

    std::array<PlotSite*, MC::SLOT_COUNT> _sites;
    std::array<uint32_t, MC::SLOT_COUNT> _applied{};  // revisions of the mirror
    int _locked_slot = -1;                            // whose locked land is shown
    std::array<double, MC::SLOT_COUNT> _asked_s;      // when the server was last asked for the whole record
    std::vector<int> _near;                           // with an interior, the nearest first
    float _until_look = 0;
    int _far_fetches = 12;  // left for farms that one only sees from afar
    bool _set_aside = false;
};
