/*
 * Shows a list of catalog items as a sideways scrolling row, with a card only for each place in
 * view. Every place has a fixed pitch, so fill can tell from the scroll offset alone which places
 * need a card. It runs after a new list, a scroll or a resize, asks look_of how a new card looks,
 * and passes clicks on through picked. When looks change without any of these, refresh_looks has
 * to be called.
 */
#include "game/build_mode/build_cards.h"

#include "game/thumbnails/thumbnails.h"

#include <algorithm>

namespace {

constexpr float WIDTH = 124, GAP = 10, LETTERS = 12.7f;  // design pixels; no letter is lower than twelve pixels

}  // namespace

float BuildCard::width() { return UIT::hud_px(WIDTH); }

BuildCard::BuildCard(const CatalogItem& item) : Panel(std::string(item.item.text())) {
    set_pointer_shape(PointerShape::hand);
    set_clipping(true);
    auto* rows = add<ColumnBox>(UIT::hud_px(2));
    auto* frame = rows->add<Panel>(
        StyleBox{
            .fill = {0.05f, 0.09f, 0.07f, 0.92f}, .border = UIT::white(0.08f), .border_width = 1, .radius = 12, .margin = UIT::hud_px(5)},
        "ThumbFrame");
    // Lets the pointer through to the card, which takes the hover and the click.
    frame->set_pointer_mode(PointerMode::ignore);
    frame->set_grow(0, 1);
    auto picture = Thumbnails::make(item.kind, item.item, {UIT::hud_px(60), UIT::hud_px(36)});
    picture->set_align(Align::fill, Align::fill);
    frame->add_child(std::move(picture));
    _name = UIT::apply_hud_label(rows->add<Label>(Text(), "NameLabel"), false, LETTERS);
    _amount = UIT::apply_hud_label(rows->add<Label>(Text(), "QtyLabel"), false, LETTERS);
    _name->set_wrap(true);
    _name->set_max_lines(3);
    for (Label* label : {_name, _amount}) label->set_text_align(TextAlign::center);
    hover_changed.connect(this, [this](bool) { restyle(); });
    // Needed here because show_look restyles only on a change, and a first look may equal the
    // default one.
    restyle();
}

void BuildCard::restyle() {
    StyleBox box = UIT::build_catalog_slot(_look.selected || hovered(), _look.owned);
    box.margin = {UIT::hud_px(7), UIT::hud_px(6)};
    set_box(box);
}

void BuildCard::show_look(const CardLook& look) {
    _name->set_text(look.name);
    _amount->set_text(look.amount);
    _amount->set_text_color(look.amount_color);
    set_tooltip(look.tip);
    set_tint(look.tint);
    // Compared before _look is overwritten; afterwards nothing would differ.
    const bool same = look.owned == _look.owned && look.selected == _look.selected;
    _look = look;
    if (!same) restyle();
}

// --- the row ---

BuildCards::BuildCards() : ScrollBox("Cards"), _row(add<Control>("Row")) {
    set_directions(true, false);
    UIT::apply_h_scroll(this);
    scrolled.connect(this, [this](Vec2) { fill(); });
    resized.connect(this, [this] { defer([this] { fill(); }); });
}

float BuildCards::pitch() const { return UIT::hud_px(WIDTH + GAP); }

void BuildCards::show_items(std::vector<CatalogItem> items) {
    // Cards are known by their place, so those of the old list would pass for items of the new
    // one.
    for (const auto& [place, card] : _cards) card->free();
    _cards.clear();
    _items = std::move(items);
    // The row cannot take its width from cards that do not exist. Three items need 3 * 134 - 10 =
    // 392 design pixels; an empty list would give -10, hence the floor at zero.
    _row->set_min_size({std::max(0.0f, pitch() * static_cast<float>(_items.size()) - UIT::hud_px(GAP)), 0});
    set_offset({0, 0});
    fill();
}

// Cards that come into view are made, those that leave it go.
void BuildCards::fill() {
    const Vec2 room = size();
    const float from = offset().x, height = std::max(_row->size().y, 1.0f);
    // In design pixels, offset 300 and room 500 give first 2 and end 6, so cards 2 to 5 exist, the
    // outer ones partly hidden. The floor at zero keeps a negative offset from being cast to
    // size_t.
    const auto place_at = [&](float x) { return static_cast<size_t>(std::max(x / pitch(), 0.0f)); };
    const size_t first = place_at(from), end = std::min(_items.size(), place_at(from + room.x) + 1);
    std::erase_if(_cards, [&](const auto& entry) {
        if (entry.first >= first && entry.first < end) return false;
        entry.second->free();
        return true;
    });
    for (size_t place = first; place < end; ++place) {
        // A place not yet in the map comes back as null, which marks it as one to be made.
        BuildCard*& card = _cards[place];
        if (!card) {
            card = _row->add<BuildCard>(_items[place]);
            card->clicked.connect(this, [this, item = _items[place]] { picked.emit(item); });
            if (look_of) card->show_look(look_of(_items[place]));
        }
        // Cards that stay are placed again too, as the height of the row may have changed.
        card->place({pitch() * static_cast<float>(place), 0, BuildCard::width(), height});
    }
}

void BuildCards::refresh_looks() {
    if (!look_of) return;
    for (const auto& [place, card] : _cards) card->show_look(look_of(_items[place]));
}

void BuildCards::bring_into_view(const CatalogItem& item) {
    const auto found = std::find(_items.begin(), _items.end(), item);
    if (found == _items.end()) return;
    const float at = pitch() * static_cast<float>(found - _items.begin()), room = size().x;
    // Scrolls only if the card is not wholly in view, and then to the middle: place 10 in a room
    // of 500 gives 1340 - 183 = 1157.
    if (at < offset().x || at + pitch() > offset().x + room) set_offset({at - (room - pitch()) / 2, 0});
    fill();
}
