// TextField: one line or several that the player types into. Selection, copy and paste, composed characters, words.
#pragma once

#include "engine/gui/text_controls.h"

class TextField : public TextControl {
public:
    explicit TextField(Text placeholder = {}, std::string name = {});
    void set_placeholder(Text text);
    void set_placeholder_color(const Color& color);
    void set_text(std::string_view text);         // without `changed`; caret at the end
    const std::string& text() const { return _text; }
    void set_secret(bool on);                     // shown as dots, never copied
    bool secret() const { return _secret; }
    void set_greatest_length(int signs);          // in signs, not bytes; 0: none
    void set_several_lines(bool on);
    void set_keyboard(KeyboardKind kind) { _keyboard = kind; }   // KeyboardKind::none: the system's stays closed
    void set_editable(bool on) { _editable = on; }

    void select_all();
    void select(size_t from, size_t to);          // bytes; the caret stands at `to`
    size_t caret() const { return _caret; }
    std::string selected() const;
    void insert(std::string_view text);           // in place of the selection, as typed
    void erase_selection();

    Signal<const std::string&> changed;           // by the player's hand or insert()
    Signal<const std::string&> entered;           // Enter in a field of one line

    std::string spoken() const override;          // dots for a secret

protected:
    float content_width() const override { return 40; }
    float content_height(float width) const override;
    void draw(Painter& painter) override;
    bool on_pointer(const PointerEvent& event) override;
    bool on_key(const InputEvent& event) override;
    void on_text(const std::string& text) override;
    void on_composing(const std::string& text) override;
    bool types() const override { return _editable; }
    ControlState state() const override;
    const StyleBox& default_box(ControlState state) const override;
    void text_changed() override;

private:
    friend class Gui;
    std::string shown_text(size_t* caret = nullptr, size_t* from = nullptr, size_t* to = nullptr) const;
    size_t own_byte(size_t shown_byte) const;
    const TextBlock& block() const;
    void place_caret(size_t at, bool keep_selection);
    void follow_caret();
    void edited();
    size_t step(size_t at, int direction, bool word) const;
    size_t byte_at(Vec2 point) const;
    bool edit_key(const InputEvent& event);
    bool move_key(const InputEvent& event);
    Rect caret_rect() const;

    Text _placeholder;
    std::optional<Color> _placeholder_color;
    std::string _text, _composing;
    size_t _caret = 0, _anchor = 0;               // the selection lies between them
    int _greatest_length = 0;
    KeyboardKind _keyboard = KeyboardKind::text;
    bool _secret = false, _several_lines = false, _editable = true, _selecting = false;
    mutable TextBlock _block;
    mutable bool _block_stale = true;
    mutable float _block_width = -1;
    Vec2 _scroll{0};
    int64_t _caret_since_ms = 0;
};
