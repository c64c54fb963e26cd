// WorldInteract: turns the player's keys, clicks and touch buttons into deeds in the world. A child of the player.
// What the interact key does stands in one list of offers, to which later features add theirs.
#pragma once

#include "engine/input/input.h"
#include "engine/scene/node.h"
#include "game/farming/offers.h"

class HandWork;
class LocalPlayer;

class WorldInteract : public Node {
public:
    WorldInteract();
    static WorldInteract* of(const Node* node);

    Offers offers;
    // Holds the keys back for a mode of its own, such as building; asked at each press.
    void add_block(Callback<bool()> blocks) { _blocks.push_back(std::move(blocks)); }

    bool try_primary_interact();
    bool blocked() const;

private:
    void enter() override;
    void leave_tree() override;
    void frame(float delta_s) override;
    bool key(const InputEvent& event);
    std::optional<Offer> nearest_interactable(std::initializer_list<Id> groups) const;

    LocalPlayer* _player = nullptr;
    HandWork* _hands;
    std::vector<Callback<bool()>> _blocks;
};
