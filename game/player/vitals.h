// Vitals: the player's hunger and stamina. The server alone decides hunger; stamina runs here between its words.
// Says whether one may sprint and how much hunger slows, and eats.
#pragma once

#include "base/signal.h"
#include "engine/scene/node.h"

class Vitals : public Node {
public:
    Vitals() : Node("Vitals") { run_frames(); }

    float hunger = 100, stamina = 100;    // 0..100; read freely
    Signal<float, float> vitals_changed;  // when the server spoke

    bool can_sprint() const { return stamina > 10 && hunger > 8; }
    float move_speed_mult() const { return hunger <= 8 ? 0.55f : hunger <= 25 ? 0.82f : 1.0f; }
    // That food, or the best one held. False when nothing was eaten.
    bool try_eat(Id prefer_item = {});

private:
    void enter() override;
    void frame(float delta_s) override;
    void take_values(float new_hunger, float new_stamina);

    float _eat_wait = 0;
};
