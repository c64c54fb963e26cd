// What one wears and how one looks.
#include "rules/appearance.h"
#include "rules/clothes.h"
#include "rules/item_lines.h"
#include "server/checks.h"
#include "server/profile.h"

#include <algorithm>

namespace {

// The common answer to all changes of clothes and tools. It carries the gold too, so buy_gear
// needs no message of its own.
void say_outfit(Visitor& me) {
    AnswerPatch news;
    news.set(&Answer::gold, me.account->gold);
    news.set(&Answer::equipped_gear, me.account->gear);
    news.set(&Answer::wardrobe, clothes_of(*me.account));
    me.say(Say::outfit_ok, news);
}

bool owns(const Account& me, Id gear) {
    // Free defaults belong to everybody without standing in the wardrobe, so they can be put on
    // but not bought.
    return ClothingCatalog::is_free_default(gear) || std::find(me.wardrobe.begin(), me.wardrobe.end(), gear) != me.wardrobe.end();
}

const ClothingCatalog::SlotFit& fit_of(const ClothingCatalog::GearDef& gear) {
    // The slot's number is used as an index, so the table must keep the order of the enum.
    return ClothingCatalog::slots()[static_cast<size_t>(gear.slot)];
}

Refused wear(Town& town, Visitor& visitor, const ClothingCatalog::GearDef& gear) {
    Account& me = *visitor.account;
    // The slot tells which member of the gear to write. The whole outfit is then sanitized for the
    // gender, so what is worn in the end may differ from what was asked for.
    me.gear.*fit_of(gear).worn = gear.gear;
    me.gear = ClothingCatalog::sanitize_loadout(me.gear, me.gender);
    town.keep(me);
    say_outfit(visitor);
    return "";
}

Refused buy_gear(Town& town, Visitor& visitor, const OfGear& asked) {
    Account& me = *visitor.account;
    const auto* gear = ClothingCatalog::get_def(asked.gear_id);
    if (!gear) return "unknown item";
    if (owns(me, asked.gear_id)) return "already owned";
    if (Refused no = can_pay(me, gear->price)) return no;
    me.gold -= gear->price;
    me.wardrobe.push_back(asked.gear_id);
    // wear also saves the account and answers, and the gold and wardrobe changed above rely on it
    // for both.
    return wear(town, visitor, *gear);
}

Refused equip_gear(Town& town, Visitor& visitor, const OfGear& asked) {
    Account& me = *visitor.account;
    const auto* gear = ClothingCatalog::get_def(asked.gear_id);
    if (!gear) return "gear_id required";
    if (!owns(me, asked.gear_id)) return "item not owned";
    return wear(town, visitor, *gear);
}

Refused unequip_gear(Town& town, Visitor& visitor, const GearSlotName& asked) {
    Account& me = *visitor.account;
    // The tool is named here by hand, and the other slots are found by their names in the table. A
    // name that fits neither leaves the pointer null and is refused.
    Id EquippedGear::*worn = asked.slot == "tool" ? &EquippedGear::tool : nullptr;
    for (const auto& slot : ClothingCatalog::slots())
        if (asked.slot == slot.name) worn = slot.worn;
    if (!worn) return "invalid gear slot";
    me.gear.*worn = {};
    town.keep(me);
    say_outfit(visitor);
    return "";
}

Refused equip_tool(Town& town, Visitor& visitor, const OfItem& asked) {
    Account& me = *visitor.account;
    if (!asked.item_id.text().starts_with("tool_")) return "unknown tool";
    // At least one must be in the inventory. Holding it takes nothing out of there: just its id is
    // noted.
    if (item_qty(me.inventory, asked.item_id) <= 0) return "no tienes esa herramienta";
    me.gear.tool = asked.item_id;
    town.keep(me);
    say_outfit(visitor);
    return "";
}

Refused unequip_tool(Town& town, Visitor& visitor, const Nothing&) { return unequip_gear(town, visitor, {"tool"}); }

Refused set_appearance(Town& town, Visitor& visitor, const SetAppearance& asked) {
    Account& me = *visitor.account;
    // The wishes are laid over the present look and sanitized before the price is worked out, so
    // one pays for the difference between the old look and the one that is really stored.
    const Appearance look = AppearanceCatalog::sanitize(AppearanceCatalog::merge(me.appearance, asked.appearance.value));
    const int cost = AppearanceCatalog::change_cost(me.appearance, look);
    if (Refused no = can_pay(me, cost)) return no;
    me.gold -= cost;
    me.appearance = look;
    town.keep(me);
    AnswerPatch news;
    news.set(&Answer::gold, me.gold);
    news.set(&Answer::appearance, me.appearance);
    visitor.say(Say::appearance_ok, news);
    return "";
}

Refused complete_character(Town& town, Visitor& visitor, const CompleteCharacter& asked) {
    Account& me = *visitor.account;
    // This runs once per account. It sets the look without a price, so without this check it would
    // be a free way round set_appearance.
    if (me.character_ready) return "character already ready";
    // Whatever is not female is stored as male, so no other value reaches the account.
    me.gender = asked.character_gender == Gender::female ? Gender::female : Gender::male;
    me.appearance = AppearanceCatalog::sanitize(asked.appearance);
    // The gender may just have changed, so the gear already worn has to be fitted to it again.
    me.gear = ClothingCatalog::sanitize_loadout(me.gear, me.gender);
    me.character_ready = true;
    town.keep(me);
    AnswerPatch news;
    news.set(&Answer::character_gender, me.gender);
    news.set(&Answer::appearance, me.appearance);
    visitor.say(Say::character_ready_ok, news);
    // Sent after character_ready is set and saved, so the profile is drawn from the finished
    // account.
    visitor.say(Say::welcome, profile(town, visitor));
    return "";
}

}  // namespace

void add_looks(Requests& requests) {
    requests.on(Ask::buy_gear, &buy_gear);
    requests.on(Ask::equip_gear, &equip_gear);
    requests.on(Ask::unequip_gear, &unequip_gear);
    requests.on(Ask::equip_tool, &equip_tool);
    requests.on(Ask::unequip_tool, &unequip_tool);
    requests.on(Ask::set_appearance, &set_appearance);
    requests.on(Ask::complete_character, &complete_character);
}
