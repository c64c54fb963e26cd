/*
 * Shows a dressed figure on a turning stage: enter_as() builds it, and try_on() changes its
 * clothes while it exists.
 */
#include "game/shops/fitting_room.h"

#include "game/player/figure.h"
#include "game/ui_kit/preview_stage.h"
#include "game/ui_kit/uit.h"

FittingRoom::FittingRoom() : Panel(UIT::inv_inspector_panel(), "Fitting"), _stage(add<PreviewStage>(IVec2(520, 800))) {}

void FittingRoom::enter_as(Gender gender, const Outfit& outfit) {
    auto figure = std::make_unique<PlayerVisual>("Model");
    figure->apply_character_gender(gender);
    figure->set_turning(false);  // the stage turns it
    // Taken before the move below: the stage then owns the figure, and the weak handle merely
    // follows it.
    _figure = figure.get();
    try_on(outfit);
    _stage->show(std::move(figure), 1.9f);
}

void FittingRoom::try_on(const Outfit& outfit) {
    PlayerVisual* figure = _figure.get();
    if (!figure) return;
    figure->apply_appearance(outfit.look);
    figure->apply_gear(outfit.gear);
}

void FittingRoom::clear() { _stage->clear(); }
