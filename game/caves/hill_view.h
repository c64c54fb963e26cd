// HillView: one hill of the mines as it stands in the world: its pictures and its bodies, part by part. It does its work
// in slices; what was dug just now is there at once.
#pragma once

#include "engine/physics/static_body.h"
#include "engine/render/model_instance.h"
#include "game/caves/hill_rock.h"

#include <array>

class HillView : public Node3D {
public:
    explicit HillView(const Mines::Hill& hill);
    ~HillView() override;
    const Mines::Hill& hill() const { return _rock.hill; }
    const HillRock& rock() const { return _rock; }

    // Less than a millisecond of what is left to do; false when there is nothing.
    bool work();
    bool stands() const { return _stands; }  // nobody falls through it any more
    void finish();                           // stands when this returns

    void set_dug(std::span<const int32_t> cells);  // exactly these; seen and felt when `finish` returns, or some frames later
    void look_from(const Vec3& eye);               // coarser from afar

private:
    void furnish();
    void show_part(int part);
    void stand_parts(bool all);
    void make_far_form();

    HillRock _rock;
    Node3D* _near;
    BodyStore* _bodies;
    ModelInstance* _far;
    std::array<MeshInstance*, HillRock::PARTS> _pictures{};
    std::array<int, HillRock::PARTS> _rows;
    struct Coming;  // a part whose body is being made
    std::vector<Coming> _coming;
    std::vector<int32_t> _dug;  // as last told
    bool _prepared = false, _stands = false;
};
