// RichText: text with marks, for the game's own sentences: [b]bold[/b], [color=#RRGGBB]...[/color],
// [back=#RRGGBB]...[/back] for key caps, [center]...[/center], [lb] for a bracket, line breaks. Whatever is put
// into such a text (names, messages, search words) goes through escape_markup of base/text.h. As high as its text.
//
// A log: a RichText in a ScrollBox with set_follow_end(true).
#pragma once

#include "engine/gui/text_controls.h"

class RichText : public TextControl {
public:
    explicit RichText(Text marked = {}, std::string name = {}) : TextControl(std::move(name)), _text(std::move(marked)) {}
    void set_marked(Text text);
    void set_wrap(bool on);                // on at first
    void set_text_align(TextAlign align);  // of lines without [center]
    void set_selectable(bool on);          // marked with the pointer, copied with Ctrl+C
    std::string selected() const;

    std::string spoken() const override;  // without the marks

protected:
    float content_width() const override;
    float content_height(float width) const override;
    void draw(Painter& painter) override;
    bool on_pointer(const PointerEvent& event) override;
    bool on_key(const InputEvent& event) override;
    bool focus_on_press() const override { return _selectable; }
    void text_changed() override;

private:
    struct Style {
        std::optional<Color> color, back;
        bool bold = false;
        bool operator==(const Style&) const = default;
    };
    struct Run {
        std::string text;
        uint32_t style;
    };
    struct Paragraph {
        std::vector<Run> runs;
        std::optional<TextAlign> align;
        std::string text;  // of all runs
        TextBlock block;
        float top = 0;
    };
    struct HeightAt {
        float width = -1, height = 0;
    };
    struct Place {  // in the selection
        size_t paragraph = 0, byte = 0;
        auto operator<=>(const Place&) const = default;
    };

    void read() const;  // marks into paragraphs
    const std::vector<Paragraph>& laid_out(float width) const;
    float room() const;
    Vec2 start_of(const Paragraph& paragraph) const;
    Place place_at(Vec2 point) const;
    void draw_backs(Painter& painter, const Paragraph& paragraph, Vec2 from) const;
    void draw_selection(Painter& painter, size_t paragraph, Vec2 from) const;

    Text _text;
    TextAlign _align = TextAlign::start;
    bool _wrap = true, _selectable = false, _selecting = false;
    Place _from, _to;
    mutable std::vector<Style> _styles;
    mutable std::vector<Paragraph> _paragraphs;  // empty: not read yet
    mutable float _width = -1;
    mutable HeightAt _height, _height_before;  // a list that grows is measured without and with its scroll bar
};
