// QuestBubble: what to do next and how, under the player's badge. A press on it, or J, opens QuestCard: all tasks. The
// card is no window: one goes on playing while it is open.
#pragma once

#include "engine/gui/containers.h"
#include "engine/gui/rich_text.h"

class GameNet;
class Picture;

class QuestBubble : public Control {
public:
    QuestBubble();
    void refresh(const GameNet& net);
    void fit(Vec2 room);                             // as wide as that at most, and higher than usual only up to it
    void name_key(bool on) { _key->set_shown(on); }  // whoever plays by touch has none

private:
    Label *_key, *_line, *_how;
    Control *_words, *_lines;
    Picture* _mark;
    Vec2 _usual{0};
};

class QuestCard : public CenterBox {
public:
    QuestCard();
    void refresh(const GameNet& net);
    void open();
    void close();
    bool is_open() const { return _open; }
    void stand_in(const Rect& room);  // in its middle
    float height() const { return _panel->min_size().y; }

private:
    void move(bool opening);

    Panel* _panel;
    Panel* _portrait = nullptr;
    RichText* _body;
    Weak<Tween> _move;
    bool _open = false;
};
