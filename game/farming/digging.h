// Digging: what the pickaxe is for. In hand, one looks over the shoulder, and the cross in the middle says whether a blow
// would take: white for rock that can be dug and for boulders, red for all else. Held down, the button goes on from blow to
// blow. A child of the player.
#pragma once

#include "engine/gui/gui_layer.h"
#include "engine/gui/shapes.h"
#include "engine/scene/node.h"
#include "game/caves/cave_yard.h"
#include "game/player/offers.h"

class LocalPlayer;

class Digging : public Node {
public:
    static constexpr float REACH_M = 7;  // from the feet

    Digging() : Node("Digging") { run_frames(); }

private:
    struct Aim {
        bool level = true;  // not down at one's feet
        Vec3 point{0};
        int boulder = 0;  // its number; 0: none
        CaveYard::Blow rock;
        explicit operator bool() const { return boulder > 0 || rock; }
    };
    void enter() override;
    void frame(float delta_s) override;
    bool aiming() const;
    std::optional<Offer> tell_how() const;
    Aim aim() const;
    Vec3 before_the_feet(const Vec3& point) const;
    bool click();
    bool go_on();
    bool tell_far();
    bool may_go_on(const Aim& aim);
    void hit(const Aim& aim);
    void show_cross(bool on);

    LocalPlayer* _player = nullptr;
    GuiLayer* _cross = nullptr;
    std::array<ColorRect*, 2> _bars{};
    bool _listening = false, _takes = false;  // a blow would take
    bool _told_stone = false;                 // that tunnels give none
    float _wait = 0, _warn_left = 0, _look_wait = 0;
};
