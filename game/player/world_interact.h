// WorldInteract: turns the player's interact key, clicks and touch button into deeds in the world. A child of the player.
// It does nothing itself: each feature adds its steps to the key and its clicks, with a number that says where they stand.
#pragma once

#include "engine/input/input.h"
#include "engine/scene/node.h"
#include "game/player/offers.h"

class LocalPlayer;

// The order in which a click into the world is offered.
enum class ClickStep : int { dig = 10, chop = 20, collect = 30, land = 40 };

class WorldInteract : public Node {
public:
    WorldInteract();
    static WorldInteract* of(const Node* node);

    Offers offers;
    // `click` says whether it was meant; then the press is taken. `again` is asked in every frame while the button stays
    // down after that, until it answers false.
    void add_click(ClickStep place, Callback<bool()> click, Callback<bool()> again = {});

    // Where a click goes: to the pointer, and to the middle of the picture for the hand of the touch controls.
    Vec2 aim_point() const;

    // Whether a click was made at a thing itself: by a finger, or by a mouse whose pointer is seen.
    bool points() const;

    // An offer that began what a held click does goes on with it while the hand of the touch controls is held.
    void go_on(ClickStep place);

    // Just after a deed: what the same press would do now is not read yet, and must open no window.
    bool hand_unread() const { return _unread_s > 0; }
    // Or whoever did something has not gone on since: what he presses there is meant for that.
    bool still_at_work() const;

    bool try_primary_interact();
    bool blocked() const;  // by a window, a flight, or somebody who holds the keys (game/common/holds_keys.h)
    std::optional<Offer> nearest_interactable(bool driving) const;  // what the nearest thing of the town would do

private:
    struct Click {
        ClickStep place;
        Callback<bool()> click, again;
    };
    void enter() override;
    void leave_tree() override;
    void frame(float delta_s) override;
    bool key(const InputEvent& event);
    bool strike();
    void press_hand();
    void remember_deed();
    void tell_whose_land();

    LocalPlayer* _player = nullptr;
    std::vector<std::unique_ptr<Click>> _clicks;  // in order
    Click* _held = nullptr;                       // the button is still down after this one
    bool _pointed = false, _by_hand = false;      // who holds it
    float _unread_s = 0;
    Vec3 _worked_at{INFINITY};
};
