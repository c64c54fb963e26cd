// TownLights: what glows by night: windows, signs, clocks and the bulbs of lamps, and the lamps' own light. Found by its
// group, "night_lights".
#pragma once

#include "engine/render/instance_store.h"
#include "engine/render/lights.h"
#include "engine/render/model_instance.h"

class TownLights : public Node {
public:
    explicit TownLights(std::string name = "TownLights") : Node(std::move(name)) { join(id("night_lights")); }

    // Looks for parts that glow; does nothing for models without any.
    void add_model(ModelInstance& model);
    void add_lamp(Lamp& lamp);  // with the energy it has by night
    void set_night(bool on);

private:
    struct Glowing {
        Weak<ModelInstance> model;
        int part, surface;
    };
    struct Lit {
        Weak<Lamp> lamp;
        float energy;
    };
    void light(const Glowing& glowing) const;

    std::vector<Glowing> _glowing;
    std::vector<Lit> _lamps;
    bool _night = false;
};
