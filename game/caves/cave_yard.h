// CaveYard: the mines in the world: four hills of rock that players dig into, and the boulders around them. What stands is
// as the session tells it (session/world.h); whoever digs here sees his own blow at once. Found by `CaveYard::of(node)`.
#pragma once

#include "game/caves/boulders.h"
#include "game/caves/hill_view.h"
#include "game/common/caves.h"
#include "game/common/enters_world.h"

class CaveYard : public Node3D, public Caves, public EntersWorld {
public:
    CaveYard();
    static CaveYard* of(const Node* node);  // nullptr: this world has none

    bool contains_world_point(const Vec3& point) const override;
    // What a blow at that place would take out. Without cells where there is no rock to dig.
    struct Blow {
        HillView* hill = nullptr;
        std::vector<int32_t> cells;
        explicit operator bool() const { return !cells.empty(); }
    };
    Blow blow_at(const Vec3& point) const;
    void dig(const Blow& blow, const Vec3& point);  // here at once, then everywhere

    Boulders& boulders() const { return *_boulders; }

    void ground_ready(const Transform& newcomers_place) override;
    bool ready_to_show() override;

private:
    void enter() override;
    void leave_tree() override;
    void frame(float delta_s) override;
    void as_told();
    void free_the_player();

    std::vector<HillView*> _hills;
    Boulders* _boulders;
    float _look_wait = 0;
};
