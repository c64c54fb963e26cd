// Labels and buttons: controls that show a Text and change with the language.
#pragma once

#include "engine/gui/control.h"

#include <optional>

// A text laid out for the room at hand, made anew only when text, look or room differ.
class FittedText {
public:
    const TextBlock& whole(const Text& text, const TextLook& look, const TextFit& fit = {}) const;  // as wide as it likes
    const TextBlock& within(float width, const Text& text, const TextLook& look, const TextFit& fit) const;
    void forget() {
        _known = false;
        _width = -1;
    }

private:
    mutable TextBlock _whole, _narrow;
    mutable float _width = -1;
    mutable bool _known = false;
};

// What all that show letters share. Colours of states that were not set follow the default look.
class TextControl : public Control {
public:
    using Control::Control;
    void set_font_size(float size);  // pass UIT::pxi(...)
    void set_face(FontFace face);
    void set_text_color(const Color& color) { set_text_color(ControlState::normal, color); }
    void set_text_color(ControlState state, const Color& color);
    void set_outline(const Color& color, float width);
    void set_text_shadow(const Color& color, Vec2 offset = {1, 1});
    const TextLook& text_look() const { return _look; }

protected:
    virtual void text_changed();  // the letters or their look are others
    Color text_color(ControlState state) const;
    TextLook look_now() const;  // with the colour of the present state
    void language_changed() override { text_changed(); }
    TextLook _look;
    FittedText _fitted;

private:
    std::optional<Color> _colors[CONTROL_STATES];
};

class Label : public TextControl {
public:
    explicit Label(Text text = {}, std::string name = {});
    void set_text(Text text);  // the same text again costs nothing
    const Text& text() const { return _text; }
    void set_wrap(bool on);      // at words; its height follows its width
    void set_ellipsis(bool on);  // takes what room there is and ends in "…"
    void set_cut(bool on);       // takes what room there is and is cut off
    void set_max_lines(int lines);
    void set_text_align(TextAlign x, Align y = Align::center);  // y: start, center or end

    std::string spoken() const override { return _text.str(); }

protected:
    float content_width() const override;
    float content_height(float width) const override;
    void draw(Painter& painter) override;

private:
    Text _text;
    TextFit _fit;
    Align _text_align_y = Align::center;
    bool _cut = false;
};

class ButtonGroup;

class Button : public TextControl {
public:
    explicit Button(Text text = {}, std::string name = {});
    ~Button() override;
    void set_text(Text text);
    const Text& text() const { return _text; }
    void set_icon(ImagePtr icon, float greatest_width = 0);  // 0: as wide as it is
    void set_icon_tint(const Color& tint) {
        _icon_tint = tint;
        redraw();
    }
    void set_flat(bool on) {
        _flat = on;
        redraw();
    }  // no box until pointed at
    void set_text_align(TextAlign align) {
        _text_align = align;
        redraw();
    }
    void set_cut(bool on) {
        _cut = on;
        layout_changed();
    }  // takes no width for its text, ends in "…"
    void set_toggle(bool on) { _toggle = on; }
    void set_on(bool on);  // tells `toggled` when it changes
    void set_on_silently(bool on);
    bool on() const { return _on; }
    void set_group(ButtonGroup* group);    // one of the group is on
    void press();                          // as by hand; nothing when disabled
    bool again() const { return _again; }  // while `pressed` is told: by the second of two quick clicks or taps

    Signal<> pressed;
    Signal<bool> toggled;
    Signal<> held_down, let_go;  // let_go also comes when it is hidden while held

    std::string spoken() const override { return _text.str(); }

protected:
    float content_width() const override;
    float content_height(float width) const override;
    void draw(Painter& painter) override;
    bool on_pointer(const PointerEvent& event) override;
    bool on_key(const InputEvent& event) override;
    ControlState state() const override;
    void arrange(const Rect& room) override;
    bool shows_box() const override { return !_flat || (state() != ControlState::normal && !disabled()); }
    const StyleBox& default_box(ControlState state) const override;
    bool is_container() const override { return true; }  // controls inside a button are shown on it
    bool is_pressed() const override { return true; }

    Vec2 icon_size() const;

private:
    friend class ButtonGroup;
    void note_again();
    Text _text;
    ImagePtr _icon;
    float _icon_width = 0;
    Color _icon_tint;
    TextAlign _text_align = TextAlign::center;
    ButtonGroup* _group = nullptr;
    int64_t _last_press_ms = INT64_MIN / 2;
    bool _flat = false, _cut = false, _toggle = false, _on = false, _down = false, _inside = false, _again = false;
};

// Of these buttons exactly one is on, once one was chosen. Lives at least as long as its window's buttons do,
// mostly as a member beside them.
class ButtonGroup {
public:
    ButtonGroup() = default;
    ButtonGroup(const ButtonGroup&) = delete;
    ~ButtonGroup();
    Button* chosen() const;

private:
    friend class Button;
    std::vector<Button*> _buttons;
};

class CheckBox : public Button {
public:
    explicit CheckBox(Text text = {}, std::string name = {});
    void set_marks(ImagePtr off, ImagePtr on, float width = 0);  // own pictures instead of the plain ones

protected:
    float content_width() const override;
    float content_height(float width) const override;
    void draw(Painter& painter) override;
    const StyleBox& default_box(ControlState state) const override;

private:
    float mark_width() const;
    ImagePtr _off_mark, _on_mark;
    float _mark_width = 0;
};
