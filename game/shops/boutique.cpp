/*
 * Compares a draft outfit with what the player has on, and turns the differences into price lines
 * for the window and requests for the server. A draft starts from worn(), is changed by with(),
 * and then goes to lines() and steps(). Both take gear changes from step_for() and look changes
 * from change_lines(), so what is charged for and what is asked for stay in agreement. Nothing is
 * kept between calls.
 */
#include "game/shops/boutique.h"

#include "rules/clothes.h"
#include "rules/own_player.h"

namespace {

using ClothingCatalog::SlotFit;

// What changes in one slot, if anything.
std::optional<OutfitStep> step_for(const SlotFit& slot, const Outfit& draft, const OwnPlayer& me) {
    const Id wanted = draft.gear.*slot.worn, now = me.equipped_gear.*slot.worn;
    if (wanted == now) return {};
    // An emptied slot has no id left in the draft, so the step names the piece that comes off.
    if (!wanted) return OutfitStep{OutfitStep::Op::unequip, now, slot.name};
    // A piece that costs nothing counts as owned and is put on without buying.
    const bool owned = me.owns_gear(wanted) || ClothingCatalog::price(wanted) <= 0;
    return OutfitStep{owned ? OutfitStep::Op::equip : OutfitStep::Op::buy, wanted, slot.name};
}

}  // namespace

namespace Boutique {

Outfit worn(const OwnPlayer& me) {
    Outfit outfit{me.equipped_gear, AppearanceCatalog::merge(AppearanceCatalog::defaults(), me.appearance)};
    outfit.gear.tool = {};
    return outfit;
}

Outfit with(const Outfit& draft, const ShopEntry& entry, const OwnPlayer& me) {
    Outfit next = draft;
    if (entry.kind == ShopEntry::Kind::look && entry.field) {
        // Picking the same look again goes back to what is worn, not to nothing: worn red, draft
        // blue, blue picked again gives red.
        const Id now = worn(me).look.*entry.field->member;
        Id& value = next.look.*entry.field->member;
        value = value == entry.value ? now : entry.value;
    }
    if (entry.kind != ShopEntry::Kind::gear) return next;
    for (const SlotFit& slot : ClothingCatalog::slots())
        if (entry.category == Id::of(slot.name)) {
            Id& piece = next.gear.*slot.worn;
            // Gear toggles differently from a look: a second pick empties the slot, even if
            // another piece was worn there before.
            piece = piece == entry.item ? Id() : entry.item;
        }
    return next;
}

bool wears(const Outfit& draft, const ShopEntry& entry) {
    if (entry.kind == ShopEntry::Kind::look) return entry.field && draft.look.*entry.field->member == entry.value;
    // Without the test for an item, an entry that has none would match an empty slot.
    for (const SlotFit& slot : ClothingCatalog::slots())
        if (entry.item && draft.gear.*slot.worn == entry.item) return true;
    return false;
}

std::vector<OutfitLine> lines(const Outfit& draft, const OwnPlayer& me) {
    std::vector<OutfitLine> all;
    for (const SlotFit& slot : ClothingCatalog::slots()) {
        const auto step = step_for(slot, draft, me);
        if (!step) continue;
        const Text name = ClothingCatalog::display_name(step->gear);
        if (step->op == OutfitStep::Op::unequip) all.push_back({{"ui.shop.unequip_name", {name}}});
        else if (step->op == OutfitStep::Op::equip) all.push_back({{"ui.shop.equip_name", {name}}});
        else all.push_back({name, ClothingCatalog::price(step->gear)});
    }
    for (const AppearanceCatalog::ChangeLine& change : AppearanceCatalog::change_lines(worn(me).look, draft.look))
        all.push_back({change.name, change.price});
    return all;
}

// Taking off and putting on owned gear leave the price at 0, so only purchases and priced look
// changes count.
int64_t total(const std::vector<OutfitLine>& lines) {
    int64_t gold = 0;
    for (const OutfitLine& line : lines) gold += line.price;
    return gold;
}

std::vector<OutfitStep> steps(const Outfit& draft, const OwnPlayer& me) {
    std::vector<OutfitStep> all;
    for (const SlotFit& slot : ClothingCatalog::slots())
        if (const auto step = step_for(slot, draft, me)) all.push_back(*step);
    // However many look fields differ, one request carries them, after the gear.
    if (!AppearanceCatalog::change_lines(worn(me).look, draft.look).empty()) all.push_back({OutfitStep::Op::look, {}, ""});
    return all;
}

}  // namespace Boutique
