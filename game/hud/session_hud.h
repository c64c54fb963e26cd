// SessionHUD: what stands over the world while playing. The badge and the next task in the upper left corner, the
// compass in the middle, needs and deliveries on the right, and above the tools what the interact key would do.
// Whatever the session tells only marks it; it is brought up to date once a frame, in place.
//
// Others find it by its name in the scene. The tools are in tool_hotbar.h.
#pragma once

#include "engine/gui/gui_layer.h"

#include <string>

class ColumnBox;
class DeliveryBanner;
class GameNet;
class HintPill;
class PlayerBadge;
class QuestBubble;
class QuestCard;
class VitalsFrame;
class WorldBar;
struct InputEvent;

class SessionHUD : public GuiLayer {
public:
    SessionHUD();

    std::string get_hints_text() const;  // "" when there is nothing to do here
    void toggle_quest_modal();
    void open_quest_modal();

private:
    void ready() override;
    void enter() override;
    void leave_tree() override;
    void frame(float delta_s) override;

    void build();
    void arrange();
    bool thumbs() const;
    bool guided() const;  // newcomers are
    void follow(GameNet& net);
    void refresh(GameNet& net);
    void place_card(bool builds);
    void place_deliveries();
    void turn_compass();
    void stay_above_dashboard();
    bool key(const InputEvent& event);

    PlayerBadge* _badge;
    QuestBubble* _bubble;
    ColumnBox* _right;
    QuestCard* _card;
    WorldBar* _world;
    VitalsFrame* _vitals;
    DeliveryBanner* _deliveries;
    HintPill* _hint;
    float _dashboard = 0;  // from the screen's lower edge to its top; 0: there is none
    float _needs_end = 0;  // on an upright phone
    bool _stale = true, _built_for_thumbs = false, _builds = false;
};
