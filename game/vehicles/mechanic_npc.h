// MechanicNpc: the mechanic who was called to a broken vehicle. He comes running, works at it while a plate above the
// dashboard tells what he finds, and runs off when he is sent away.
#pragma once

#include "engine/scene/node3d.h"

#include <string>
#include <vector>

class FarmVehicle;
class PlayerVisual;
class WorkChip;

class MechanicNpc : public Node3D {
public:
    static constexpr float WAY_S = 8, WORK_S = 20;

    explicit MechanicNpc(FarmVehicle& vehicle);  // who need not outlive him
    void begin_leave();

private:
    enum class Phase : uint8_t { runs, works, done, leaves };
    void enter() override;
    void frame(float delta_s) override;
    void choose_side(const FarmVehicle& vehicle);
    void run(const Vec3& way, float metres);
    void work(float delta_s);
    void next_message();

    Weak<FarmVehicle> _vehicle;
    Vec3 _away{0, 0, 1};  // where he came from
    float _reach = 0;     // from the vehicle's middle to where he kneels
    PlayerVisual* _figure;
    WorkChip* _chip;
    Phase _phase = Phase::runs;
    float _left_s = WORK_S, _message_s = 0;
    bool _repairs = false;
    std::vector<const char*> _messages;  // not yet said
    const char* _message = "";
};
