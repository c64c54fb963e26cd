// FittingRoom: the player's figure on a plate that turns, in the clothes that he tries on.
#pragma once

#include "engine/gui/containers.h"
#include "game/shops/boutique.h"

class PlayerVisual;
class PreviewStage;

class FittingRoom : public Panel {
public:
    FittingRoom();
    void enter_as(Gender gender, const Outfit& outfit);
    void try_on(const Outfit& outfit);
    void clear();

private:
    PreviewStage* _stage;
    Weak<PlayerVisual> _figure;
};
