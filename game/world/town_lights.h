// TownLights: what glows by night: windows, signs, clocks and the bulbs of lamps, and the lamps' own light. A picture has
// room for a few lamps (engine/render/lamp_places.h); each of the others lays a soft glow on the ground below it, and as it
// gets its place, one fades into the other. Found by its group, "night_lights".
#pragma once

#include "engine/render/instance_store.h"
#include "engine/render/lights.h"
#include "engine/render/model_instance.h"

class TownLights : public Node3D {
public:
    explicit TownLights(std::string name = "TownLights");

    // Looks for parts that glow; does nothing for models without any.
    void add_model(ModelInstance& model);
    void add_lamp(Lamp& lamp);             // with the energy it has by night
    void add_house(ModelInstance& house);  // its walls keep a little of the warm light in the streets
    void set_night(bool on, bool at_once = false);

private:
    struct Glowing {
        Weak<ModelInstance> model;
        int part, surface;
    };
    struct Lit {
        Weak<Lamp> lamp;
        Color color;
        float energy;
        float glow = -1;  // on the ground; -1: not placed yet
    };
    void frame(float delta_s) override;
    void fade_in(float delta_s);
    void dim(const Lit& lit) const;
    void fade_pools();
    void light(const Glowing& glowing) const;
    void lay_glow(int at);

    std::vector<Glowing> _glowing;
    std::vector<Lit> _lamps;
    std::vector<Weak<ModelInstance>> _houses;
    float _dusk = 0;        // 0..1 as the night comes
    InstanceStore* _pools;  // one place a lamp
    bool _night = false;
};
