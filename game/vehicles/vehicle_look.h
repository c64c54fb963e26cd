// VehicleLook: what one sees of a vehicle: body, wheels, lamps and what it pulls, all tilted together. It knows no rule and
// does nothing by itself: the vehicle tells it how it stands.
#pragma once

#include "engine/render/lights.h"
#include "engine/render/model_instance.h"
#include "game/vehicles/vehicle_rig.h"

#include <optional>

class PlayerVisual;
class WheelDust;

// Of what is driven: a camera at its tail looks through it.
constexpr uint32_t LAYER_DRIVEN_BODY = 1u << 17;

// How the parts stand at one moment.
struct VehiclePose {
    float pitch = 0, roll = 0;      // of the body, radians
    float turned = 0;               // of the steered wheels, radians to the left
    float rolled_m = 0;             // way that the wheels have rolled
    std::array<float, 4> raised{};  // of each wheel over its place at rest
    bool operator==(const VehiclePose&) const = default;
};

// Of its body's model over the ground, with what is tied to its roof. 0 until the model is loaded.
float drawn_height(const VehicleCatalog::VehicleDef& def);

class VehicleLook : public Node3D {
public:
    struct Wheel {
        Vec3 hub{0};  // at rest
        float radius = 0.5f;
        bool steers = false;
        int place = 0;  // 0 to 3: front pair, rear pair
        ModelInstance* model = nullptr;
        int part = -1;  // of the body's own model
        Vec3 middle{0};
        Transform rest;
    };

    explicit VehicleLook(const VehicleRig& rig) : Node3D("Chassis"), _rig(rig) {}

    void build(int variant);  // anew each time
    ModelInstance* body() const { return _body; }
    Box3 bounds() const;                                          // of the body and its wheels, on the chassis
    const std::vector<Wheel>& wheels() const { return _wheels; }  // without a model: as they would stand

    // The pitch at which front and rear wheels stand level, and how high the lowest one then is.
    float rest_pitch() const { return _rest_pitch; }
    float lowest_wheel() const { return _lowest_wheel; }

    void show(const VehiclePose& pose);
    void fill(float share);  // how full it looks, where one sees that; until then its tank is full and its bed empty
    void light(bool on);
    bool lit() const { return _lit; }
    void set_driven(bool on);         // always before the player's eyes; all others fade where they hide him
    void seat(PlayerVisual* driver);  // somebody else, who fades with it; below this node
    const std::vector<VehicleLamp>& lamps() const { return _lamps_at; }  // also where none were fitted
    // "original", or what the workshop sprays.
    void paint(std::string_view paint_id);
    void paint(const Color& color, std::string_view finish);

    void pull(Id implement);  // {}: nothing
    Id pulled() const { return _implement; }
    void spin_rotor(float delta_s);
    Vec3 drop_point() const;  // where it would be left, in the world

private:
    void build_embedded_wheels();
    void build_outer_wheels();
    void measure_wheels();
    void build_lamps();
    void relight();
    void draw_as_one();
    void show_load();

    const VehicleRig& _rig;
    ModelInstance* _body = nullptr;
    std::vector<Wheel> _wheels;
    Node3D* _lamps = nullptr;
    std::vector<VehicleLamp> _lamps_at;
    Lamp* _light = nullptr;
    std::vector<ModelInstance*> _bulbs;
    float _rest_pitch = 0, _lowest_wheel = 0;
    bool _lit = false;
    std::optional<bool> _driven;  // unset: on show
    std::optional<float> _filled;
    Weak<PlayerVisual> _seated;
    VehiclePose _shown;
    Id _implement;
    ModelInstance* _pulled = nullptr;
    float _rotor_turn = 0;
};

// Of a model that carries several bodies, "..._V1" to "..._V4", only one is seen.
void keep_factory_variant(ModelInstance& model, int variant);
