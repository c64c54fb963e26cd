// CollectionPage: what the player has earned and owns: badges with the titles they give, vehicles and clothes on a stage.
// Badges are many: they come a few a frame.
#pragma once

#include "game/thumbnails/thumb_model.h"
#include "game/ui_kit/widgets.h"

class GameNet;
class PreviewStage;

class CollectionPage : public Panel {
public:
    explicit CollectionPage(GameNet& net);  // outlives it

private:
    class BadgeCard;
    class OwnedCard;
    void ready() override;
    void show_tab(Id tab);
    void refresh();

    void build_badges();
    Task add_badges();
    void refresh_badges();

    void build_owned();
    std::vector<Id> owned() const;
    void refresh_owned();
    void select(Id item);
    Task put_on_stage(ThumbModel model);
    void wear_on_stage(Id gear);

    GameNet& _net;
    Id _tab = id("badges");
    Label *_hint, *_summary = nullptr, *_caption = nullptr;
    TabRow* _tabs;
    ColumnBox* _body;

    std::vector<BadgeCard*> _badges;
    std::vector<std::pair<Label*, GridBox*>> _shelves;  // by category
    std::vector<OwnedCard*> _cards;
    std::vector<Id> _shown;  // what the cards stand for
    PreviewStage* _stage = nullptr;
    Id _selected;
};
