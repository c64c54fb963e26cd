// Choices: a list of rows, and the drop-down that opens one. Each row has an id and may carry a value of the
// caller's. Choosing by code is silent; only the player's hand tells `chosen`.
#pragma once

#include "engine/gui/containers.h"
#include "engine/gui/default_look.h"
#include "engine/gui/text_controls.h"

#include <algorithm>

struct Choice {
    Text text;
    int id = 0;
    std::string value;
    ImagePtr icon;
    bool disabled = false;
};

// Text colours: `pressed` for the chosen row, `hover` for the one pointed at.
class ListBox : public TextControl {
public:
    explicit ListBox(std::string name = {});
    int add_choice(Text text, int id = -1, std::string value = {}, ImagePtr icon = {});  // id -1: its index. Returns the index
    void set_choices(std::vector<Choice> choices);
    void clear_choices() { set_choices({}); }
    int count() const { return static_cast<int>(_choices.size()); }
    const Choice* choice(int index) const;  // nullptr outside the list
    void select(int index);                 // without the event; -1: none
    bool select_id(int id);
    int selected() const { return _selected; }
    void show_row(int index);        // scrolls it into view
    Rect row_rect(int index) const;  // in this control
    void set_bar(const ScrollBarLook& look) {
        _bar = look;
        redraw();
    }
    void set_one_click(bool on) { _one_click = on; }  // a single click activates, too

    Signal<int> chosen;     // index
    Signal<int> activated;  // double click or Enter

    std::string spoken() const override;  // all rows, the chosen one in brackets

protected:
    float content_width() const override;
    float content_height(float width) const override;
    void draw(Painter& painter) override;
    void draw_over(Painter& painter) override;
    bool on_pointer(const PointerEvent& event) override;
    bool on_key(const InputEvent& event) override;
    bool focus_on_press() const override { return true; }
    bool keeps_drag(Vec2 motion) const override { return std::fabs(motion.y) > std::fabs(motion.x); }
    const StyleBox& default_box(ControlState state) const override;

private:
    float row_height() const { return std::max(least_sizes().pressed, std::ceil(_look.size * 1.9f)); }
    float most_offset() const;
    void choose(int index);
    void scroll_to(float offset);
    int row_at(Vec2 point) const;

    std::vector<Choice> _choices;
    ScrollBarLook _bar;
    int _selected = -1, _pointed = -1;
    float _offset = 0, _press_offset = 0, _press_y = 0;
    int _clicks = 0;  // of the press under way
    bool _pressed = false, _dragged = false, _one_click = false;
};

class DropDown : public TextControl {
public:
    explicit DropDown(std::string name = {});
    int add_choice(Text text, int id = -1, std::string value = {}, ImagePtr icon = {});
    void clear_choices();
    int count() const { return static_cast<int>(_choices.size()); }
    const Choice* choice(int index) const;
    void select(int index);  // without the event
    bool select_id(int id);
    int selected() const { return _selected; }
    int selected_id() const;  // -1: none
    std::string selected_value() const;
    void choose(int index);  // as by hand
    void open();
    void close();
    bool is_open() const { return bool(_ground); }

    Signal<int> chosen;  // index

    std::string spoken() const override;

protected:
    float content_width() const override;
    float content_height(float width) const override;
    void draw(Painter& painter) override;
    bool on_pointer(const PointerEvent& event) override;
    bool on_key(const InputEvent& event) override;
    bool focus_on_press() const override { return true; }
    bool is_pressed() const override { return true; }
    ControlState state() const override;
    const StyleBox& default_box(ControlState state) const override;
    void left() override;

private:
    class Ground;
    std::vector<Choice> _choices;
    int _selected = -1;
    Weak<Control> _ground;  // what fills the screen behind the open list, and holds it
};
