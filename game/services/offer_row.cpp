/*
 * Builds one list row out of a picture, a title with figures, chips for needs, a paragraph and a
 * button. The constructor makes all parts but the picture once; show() later rewrites only the
 * texts, so a list can be refreshed without making its rows anew. The button's label and state are
 * left to the row's owner, who reaches it through button().
 */
#include "game/services/offer_row.h"

#include "game/ui_kit/fold_box.h"
#include "game/ui_kit/icon_catalog.h"

OfferRow::OfferRow(std::unique_ptr<Control> picture, std::string name, Callback<void()> pressed) : Panel(UIT::pause_hints_box()) {
    auto* row = _row = add<RowBox>(UIT::px(UIT::small_screen() ? 8 : 12));
    set_picture(std::move(picture));
    auto* texts = row->add<ColumnBox>(UIT::px(4));
    texts->set_grow(1);
    texts->set_align(Align::fill, Align::center);
    auto* head = texts->add<FoldBox>(UIT::px(UIT::small_screen() ? 2 : 10));
    _title = add_label(*head, {}, 15, UIT::C_LOBBY_CREAM);
    _title->set_grow(1);
    _title->set_ellipsis(!UIT::small_screen());  // there the figures go below
    _figures = add_label(*head, {}, 14, UIT::C_HUD_ACCENT);
    _needs = texts->add<ChipRow>(12);
    _needs->set_shown(false);
    _words = add_paragraph(*texts, {}, 13);
    _button = add_button(*row, {}, ButtonLook::secondary, [this, pressed = std::move(pressed)] {
        if (!_button->again()) pressed();  // a double click pays once
    });
    _button->set_name(std::move(name));
    _button->set_min_width(UIT::px(UIT::small_screen() ? 100 : 130));
    _button->set_align(Align::end, Align::center);
}

// Frees the picture before and puts the new one in as first child, left of the texts. Null just
// leaves the row without one.
void OfferRow::set_picture(std::unique_ptr<Control> picture) {
    if (Control* before = _picture.get()) before->free();
    if (!picture) return;
    picture->set_align(Align::center, Align::center);
    _picture = picture.get();
    _row->insert(std::move(picture), _row->first_child());
}

// Arguments left out empty their labels, so nothing stays from the call before.
void OfferRow::show(Text title, Text figures, Text words) {
    _title->set_text(std::move(title));
    _figures->set_text(std::move(figures));
    _words->set_shown(!words.empty());
    _words->set_text(std::move(words));
}

// Needs add up: a second call appends another chip and replaces none.
void OfferRow::add_need(Id item, int64_t qty) {
    _needs->set_shown(true);
    auto* need = _needs->add<RowBox>(UIT::px(4));
    auto* icon = need->add<Control>();
    const Vec2 size(UIT::px(26));
    icon->set_min_size(size);
    icon->set_pointer_mode(PointerMode::ignore);
    IconCatalog::add_centered_item_icon(icon, item, size, 12);
    add_label(*need, Text::plain("×" + std::to_string(qty)), 14, UIT::C_LOBBY_CREAM);
}
