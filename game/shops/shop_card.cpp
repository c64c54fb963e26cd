/*
 * Draws the things of a shop: shop_picture() makes the picture of an entry, and ShopCard sets it
 * among name, price, tag and stock. Entries chosen by colour become a drop or a round patch, the
 * rest a thumbnail. The card builds its parts once, in the constructor. After that show_entry()
 * may be called again and again, for the same entry or another; it remembers what the picture was
 * made from and replaces it only when that changes.
 */
#include "game/shops/shop_card.h"

#include "engine/gui/painter.h"
#include "game/shops/shop_style.h"
#include "game/thumbnails/skin_swatch.h"
#include "game/thumbnails/thumbnails.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace {

// Skin, hair and cloth are chosen by their colour. Multipliers above 1 are as light as it gets.
std::optional<Color> swatch(const ShopEntry& entry) {
    // No colour means that the entry is shown by a thumbnail instead, which goes for gear, items
    // and the looks not named below.
    if (!entry.field) return {};
    const std::string_view field = entry.field->name;
    Color color;
    if (field == "skin") color = skin_swatch(entry.value);
    else if (field == "hair_color") color = AppearanceCatalog::hair_color(entry.value);
    else if (entry.is_dye()) color = cloth_swatch(entry.value, entry.worn, entry.gender, field == "shirt_tint");
    else return {};
    // A multiplier of 1.3 is drawn as 1; the entry itself keeps its value.
    return Color(std::min(color.r, 1.0f), std::min(color.g, 1.0f), std::min(color.b, 1.0f));
}

// A dye is a drop: neither a garment of that colour, nor skin or hair.
class Drop : public Control {
public:
    explicit Drop(const Color& color) : _color(color) { set_pointer_mode(PointerMode::ignore); }

private:
    void draw(Painter& painter) override {
        const Vec2 size = own_size(), middle(size.x / 2, size.y * 0.64f);
        // The sides run from the tip at the top edge and touch the circle, so the angle between
        // the upward direction and the touching point has the cosine radius / distance. At a
        // height of 100 that is 34 / 64, about 58 degrees.
        const float radius = size.y * 0.34f, tip = std::acos(radius / middle.y);  // where its sides leave the round part
        std::vector<Vec2> edge{{middle.x, 0}};
        for (int i = 0; i <= STEPS; ++i) {
            // Starts right of the tip and goes round below to the left side, leaving out twice the
            // angle above: 360 - 116 = 244 degrees. With the tip itself the outline has 30 points.
            const float angle = -PI / 2 + tip + (2 * PI - 2 * tip) * static_cast<float>(i) / STEPS;
            edge.push_back(middle + radius * Vec2(std::cos(angle), std::sin(angle)));
        }
        painter.polygon(edge, _color);
        painter.line(edge, 1, UIT::white(0.25f), true);
    }
    static constexpr int STEPS = 28;
    Color _color;
};

}  // namespace

std::unique_ptr<Control> shop_picture(const ShopEntry& entry, Vec2 size) {
    if (const auto color = swatch(entry)) {
        if (entry.is_dye()) {
            auto drop = std::make_unique<Drop>(*color);
            drop->set_min_size(Vec2(size.y * 0.9f));
            return drop;
        }
        auto patch = std::make_unique<Panel>(
            StyleBox{.fill = *color, .border = UIT::white(0.25f), .border_width = 1, .radius = size.y / 2});
        // The picture takes no pointer input, so that it does not keep a click from the card
        // around it.
        patch->set_pointer_mode(PointerMode::ignore);
        patch->set_min_size(Vec2(size.y * 0.8f));
        return patch;
    }
    using Kind = ShopEntry::Kind;
    // A lot for sale has no kind of its own here and is drawn as an item.
    const char* kind = entry.kind == Kind::gear ? "gear"
        : entry.kind == Kind::look              ? "appearance"
        : entry.kind == Kind::vehicle           ? "vehicle"
                                                : "item";
    ShopEntryIcon icon{.item_id = std::string(entry.item.text()),
                       .id = entry.key,
                       .buy_kind = kind,
                       .category = std::string(entry.category.text()),
                       .appearance_key = entry.field ? entry.field->name : "",
                       .appearance_value = std::string(entry.value.text()),
                       .factory_variant = entry.factory_variant,
                       .paint = entry.paint,
                       .gender = entry.gender};
    // All shirts share one flat icon, which tells none from another.
    return Thumbnails::make(icon, size, icon.buy_kind != "gear");
}

ShopCard::ShopCard(float size) : _size(UIT::px(size)) {
    set_min_size({_size, 0});
    set_grow(1);
    auto* rows = add<ColumnBox>(UIT::px(4));
    auto* top = rows->add<Control>();
    // Narrower than the card by 16 to leave room at the sides; the height follows the card size,
    // so that pictures line up in the grid.
    top->set_min_size({_size - UIT::px(16), _size * 0.68f});
    _picture = top->add<CenterBox>();
    _picture->fill_parent();
    // Made once and laid over the picture; show_entry() merely shows or hides it.
    _lock = top->add<Picture>(IconCatalog::world_texture("lock"));
    _lock->pin({0.5f, 0.5f}, {}, Vec2(_size * 0.3f));
    _tag = add_label(*top, {}, 13, UIT::C_HUD_ACCENT);
    _tag->pin({0, 0});
    _tag->set_box({.fill = UIT::black(0.75f), .radius = 6, .margin = {UIT::px(5), UIT::px(1)}});  // on white shirts, too
    _stock = add_label(*top, {}, 13, UIT::C_TEXT);
    _stock->pin({1, 0});
    _stock->set_outline(UIT::black(0.8f), 1.5f);
    _name = add_label(*rows, {}, 13, UIT::C_TEXT);
    _name->set_wrap(true);
    _name->set_max_lines(3);
    _name->set_text_align(TextAlign::center);
    _name->set_grow(0, 1);
    _price = add_label(*rows, {}, 14, UIT::C_GOLD);
    _price->set_text_align(TextAlign::center);
    clicked.connect(this, [this] { picked.emit(); });
}

void ShopCard::show_entry(const ShopEntry& entry, bool selected, const Color& accent, const Text& tag) {
    // Making a picture is the costly part. A change of selection, tag, stock or price passes this
    // by and only sets texts and colours.
    if (entry.key != _key || entry.item != _item || entry.factory_variant != _variant || entry.paint != _paint || entry.worn != _worn) {
        // The old picture must go first, or both would lie in the same box.
        _picture->free_children();
        _picture->add_child(shop_picture(entry, {_size * 0.82f, _size * 0.64f}));
        set_name(entry.key);
    }
    // Stored after the comparison above, which would otherwise find no difference and keep the old
    // picture.
    _key = entry.key;
    _item = entry.item;
    _variant = entry.factory_variant;
    _paint = entry.paint;
    _worn = entry.worn;
    _category = entry.category;
    set_box(ShopUiStyle::item_card(accent, selected));
    _name->set_text(entry.name);
    _tag->set_text(tag);
    _tag->set_shown(!tag.empty());
    // A negative stock means that none is shown, while 0 is shown as \"×0\". From 3 down the
    // number takes the warning colour.
    _stock->set_text(entry.stock >= 0 ? Text::plain("×" + std::to_string(entry.stock)) : Text());
    _stock->set_text_color(entry.stock <= 3 ? UIT::C_WARN : UIT::C_TEXT);
    const int64_t gold = entry.kind == ShopEntry::Kind::sell ? entry.sell_gold : entry.price;
    // The order decides: a locked entry shows its level even if it has a price, and a price above
    // 0 is shown even for something bought. Only without a price does it matter whether it is
    // bought, which leaves the line empty, or free.
    _price->set_text(entry.locked()       ? Text("ui.shop.unlock_lv", {entry.unlock_level})
                         : gold > 0       ? Text::plain(grouped(gold))
                         : entry.bought() ? Text()
                                          : Text("shop.stat.free"));
    _price->set_text_color(entry.locked() ? UIT::C_MUTED : UIT::C_GOLD);
    _picture->set_opacity(entry.locked() ? 0.5f : 1);
    _lock->set_shown(entry.locked());
}
