// OfferRow: one thing in a list: its picture, its name, some words, and the button for what one can do with it.
#pragma once

#include "base/weak.h"
#include "game/ui_kit/widgets.h"

class OfferRow : public Panel {
public:
    OfferRow(std::unique_ptr<Control> picture, std::string name, Callback<void()> pressed);  // the button's name

    void show(Text title, Text figures = {}, Text words = {});
    void set_picture(std::unique_ptr<Control> picture);  // instead of the one before
    void add_need(Id item, int64_t qty);                 // a small picture and how many of it
    Label& figures() { return *_figures; }
    Label& words() { return *_words; }
    Button* button() { return _button; }
    void mark(bool on) { set_tint(on ? Color(1.12f, 1.1f, 1) : Color()); }

private:
    RowBox* _row;
    Weak<Control> _picture;
    Label *_title, *_figures, *_words;
    ChipRow* _needs;
    Button* _button;
};
