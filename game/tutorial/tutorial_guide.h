// TutorialGuide: leads a newcomer from the square to his first sale. The server says which step he is at; this shows it:
// a card with what comes next and which key, a pin and an arrow where, and in the window that the step needs the one
// thing to press. One may do anything else meanwhile.
#pragma once

#include "engine/gui/gui_layer.h"
#include "game/tutorial/guide_words.h"

#include <optional>

class GameNet;
class GameWindow;
class Label;
class Panel;
class RichText;
class ScreenArrow;
class Spotlight;
class TutorialPin;

class TutorialGuide : public GuiLayer {
public:
    TutorialGuide();
    std::string say_again();                                   // the player has asked: the card comes forward, and these are her words
    const std::optional<Vec3>& place() const { return _way; }  // where the arrow points; none: nowhere

private:
    void ready() override;
    void frame(float delta_s) override;
    void build();
    void refresh(const GameNet& net);
    void follow(const Quest& quest);
    void help_in(GameWindow* window);
    void tell_arrival(GameNet& net, float delta_s);

    void place_card();
    void show_words();
    bool brief() const;
    bool covers_building() const;
    Panel* _card = nullptr;
    Label* _title = nullptr;
    RichText* _body = nullptr;
    Spotlight* _spotlight;
    ScreenArrow* _arrow;
    Weak<TutorialPin> _pin;
    Quest _quest;  // as it was last told
    GuideWords _words;
    std::optional<Vec3> _place, _way;                       // the step's, where the pin stands; where to go first
    Weak<GameWindow> _window;                               // that has the player's attention
    std::string _prepared;                                  // for what that window was last asked to get ready
    float _arrival_wait_s = 0, _words_m = 0, _shown_s = 0;  // the last: her present words
    bool _leads = false, _stale = true, _builds = false;
    bool _anew = false;                    // the pin looks for the best bed, wherever it was
    bool _waits = false;                   // for something to grow
    bool _there = false, _frames = false;  // the window has what is wanted; she frames what is to be pressed
};
