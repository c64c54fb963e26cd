// What windows would otherwise write again and again. Sizes are design pixels; everything is added to the parent.
#pragma once

#include "game/ui_kit/process_timer.h"
#include "game/ui_kit/uit.h"

// A text in the house's look: add_label(rows, "ui.x", 18, UIT::C_GOLD).
Label* add_label(Node& parent, Text text, float size = 14, const Color& color = UIT::C_TEXT);
// The same, broken at words.
Label* add_paragraph(Node& parent, Text text, float size = 13, const Color& color = UIT::C_MUTED);

enum class ButtonLook : uint8_t { secondary, primary, gold, wood, danger, lobby, play };
Button* add_button(Node& parent, Text text, ButtonLook look, Callback<void()> pressed);
Button* add_close_button(Node& parent, Callback<void()> pressed);

// On a phone held upright, what is said of the chosen thing stands below the things. It is as high as it needs to be read
// whole, at least `least`, and leaves so much to what stands `above` and grows.
void fit_words(ScrollBox& words, float least, const Control& above, float left);

// A HUD icon by its key, or its letters where there is no picture.
Control* add_hud_icon(Node& parent, std::string_view key, float size);

// An item with its amount, in a slot of its rarity.
class ItemSlot : public Panel {
public:
    explicit ItemSlot(float size = 64);
    void show_item(Id item, int64_t amount = 1, std::string_view rarity = {}, bool selected = false);

private:
    float _size;
    Control* _icon;
    Label* _amount;
    Id _item;
};

// A small pill: icon and text. Gold, a need, a count.
class Chip : public Panel {
public:
    Chip(std::string_view icon_key, Text text, const Color& color = UIT::C_TEXT);
    void set_text(Text text) { _label->set_text(std::move(text)); }
    void set_color(const Color& color) { _label->set_text_color(color); }
    Label& label() { return *_label; }

private:
    Label* _label;
};

// Rows of chips, going on below where the width ends: chips->add<Chip>("gold", Text::plain(grouped(gold))).
class ChipRow : public FlowBox {
public:
    explicit ChipRow(float gap = 8) : FlowBox({UIT::px(gap), UIT::px(gap * 0.75f)}) {}
};

// Buttons of which one is on, for filters and tabs. Each has an id of the window's choice.
class TabRow : public RowBox {
public:
    explicit TabRow(float gap = 8) : RowBox(UIT::px(gap)) {}
    void add_tab(Id id, Text text, std::string_view icon_key = {});
    void choose(Id id);  // without the signal
    Id chosen() const { return _chosen; }
    Signal<Id> picked;  // by the player's hand

private:
    void restyle();
    std::vector<std::pair<Id, Button*>> _tabs;
    Id _chosen;
};

// A bar with the time left in it. Turns by itself while it can be seen, by the server's clock when there is one.
class TimedBar : public Control {
public:
    explicit TimedBar(float height = 18);
    void run(double duration_sec, int64_t start_unix);
    Signal<> finished;  // once for each run

private:
    void frame(float delta_s) override;
    void show_now();
    ProcessTimer _timer;
    ProgressBar* _bar;
    Label* _label;
    bool _running = false;
};

// "1.234.567": groups of three.
std::string grouped(int64_t number);
