// TextField: one line or several that the player types into. Selection, copy and paste, composed characters, words.
#pragma once

#include "engine/gui/text_controls.h"

#include <algorithm>

class TextField : public TextControl {
public:
    explicit TextField(Text placeholder = {}, std::string name = {});
    void set_placeholder(Text text);
    void set_placeholder_color(const Color& color);
    void set_text(std::string_view text);  // without `changed`; caret at the end
    const std::string& text() const { return _text; }
    void set_secret(bool on);  // shown as dots, never copied
    bool secret() const { return _secret; }
    void set_greatest_length(int signs);  // in signs, not bytes; 0: none
    void set_several_lines(bool on);
    void set_keyboard(KeyboardKind kind) { _keyboard = kind; }  // KeyboardKind::none: the system's stays closed
    void set_editable(bool on) { _editable = on; }
    void set_clear_button(bool on);  // a small cross that empties it

    void select_all();
    void select(size_t from, size_t to);  // bytes; the caret stands at `to`
    size_t caret() const { return _caret; }
    std::string selected() const;
    virtual void insert(std::string_view text);  // in place of the selection, as typed
    void erase_selection();

    Signal<const std::string&> changed;  // by the player's hand or insert()
    Signal<const std::string&> entered;  // Enter in a field of one line

    std::string spoken() const override;  // dots for a secret

protected:
    float content_width() const override { return 40; }
    float content_height(float width) const override;
    void draw(Painter& painter) override;
    bool on_pointer(const PointerEvent& event) override;
    bool on_key(const InputEvent& event) override;
    void on_text(const std::string& text) override;
    void on_composing(const std::string& text) override;
    void on_focus(bool has_it) override;
    void frame(float delta_s) override;  // the caret blinks while it has the keyboard
    bool types() const override { return _editable; }
    KeyboardKind keyboard() const override {
        return !_editable || _keyboard == KeyboardKind::none ? KeyboardKind::none : _secret ? KeyboardKind::password : _keyboard;
    }
    bool focus_on_press() const override { return true; }
    bool is_pressed() const override { return true; }
    bool keeps_drag(Vec2 motion) const override { return !_several_lines && std::fabs(motion.x) > std::fabs(motion.y); }
    const StyleBox& default_box(ControlState state) const override;
    void text_changed() override;

private:
    // What is shown: dots for a secret, and at the caret what is still being composed. Places in it and in the text.
    std::string shown_text() const;
    size_t to_shown(size_t at) const;
    size_t from_shown(size_t at) const;
    const TextBlock& block() const;
    Vec2 room() const;
    Rect cross() const;  // where the clear button is; empty when there is none

    void move_caret(size_t to, bool keep_selection);
    void edited();
    size_t word_edge(size_t at, int direction) const;
    bool edit_key(const InputEvent& event);
    bool move_key(const InputEvent& event);
    void follow_caret();
    void tell_host();
    std::pair<size_t, size_t> selection() const { return std::minmax(_caret, _anchor); }

    Text _placeholder;
    std::optional<Color> _placeholder_color;
    std::string _text, _composing;
    size_t _caret = 0, _anchor = 0;  // bytes; the selection lies between them
    int _greatest_length = 0;
    KeyboardKind _keyboard = KeyboardKind::text;
    bool _secret = false, _several_lines = false, _editable = true, _selecting = false, _clears = false, _caret_lit = true,
         _clear_button = false;
    mutable TextBlock _block;
    mutable float _block_width = -1;  // below 0: to be made anew
    Vec2 _scroll{0};
    float _blink_s = 0;
};

// A whole number between two bounds. What is typed counts on Enter or when the keyboard goes elsewhere, as it does with any
// letter; the arrow keys count at once, and with `set_counts_at_once` every letter, where a price follows it. Whoever enters
// it has the whole number selected: what he types replaces it.
class NumberField : public TextField {
public:
    NumberField(int64_t low, int64_t high, int64_t step = 1, std::string name = {});
    int64_t value() const { return _value; }
    void set_value(int64_t value);  // without the event
    void set_bounds(int64_t low, int64_t high);
    void count_typed();                           // as Enter does
    void insert(std::string_view text) override;  // a lone 0 gives way to it
    void set_counts_at_once(bool on) { _at_once = on; }

    Signal<int64_t> value_changed;  // by hand

protected:
    bool on_pointer(const PointerEvent& event) override;
    bool on_key(const InputEvent& event) override;
    void on_focus(bool has_it) override;

private:
    void take(int64_t value);
    int64_t typed() const;  // held to the bounds; what counted before, where no number stands
    int64_t _low, _high, _step, _value;
    bool _at_once = false;
};
