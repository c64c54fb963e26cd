/*
 * Turns the difference between the player's state before and after a server answer into a notice,
 * sent out through `raised`. for_action first pairs the two halves of a building move, then tries
 * PLAIN, then switches on the operation; refusal tries HINTS and then ErrorI18n. The new state
 * must already stand in _net when for_action, for_box or for_tool_change runs, while the caller
 * passes in the old one. What outlives a call is the move counters, the end of the quiet time for
 * waits, and the news held in _missed until the player is in the world.
 */
#include "session/notices.h"

#include "base/duration.h"
#include "base/time.h"
#include "rules/crops.h"
#include "rules/error_texts.h"
#include "rules/item_lines.h"
#include "rules/items.h"
#include "rules/land.h"
#include "rules/plot_expansion.h"
#include "rules/vehicle_upgrades.h"
#include "rules/world_time.h"
#include "session/game_net.h"
#include "session/profile.h"
#include "session/vehicles.h"

#include <algorithm>
#include <cmath>

namespace {

struct Hint {
    // `said` has to equal the server's whole text, so a wording that differs only in its dash or
    // arrow needs a row of its own.
    std::string_view said, key;
};
// Refusals of the server, word for word, for which a better answer exists than a translation.
// clang-format off
constexpr Hint HINTS[] = {
    {"no animal here", "ui.toast.hint.no_animal"},
    {"already own max plots", "ui.toast.hint.max_plots"},
    {"insufficient gold", "ui.toast.hint.no_gold"},
    {"Servicio cortado por deuda - pagá en Ayuntamiento > Electricidad", "ui.toast.hint.power_cut"},
    {"Servicio cortado por deuda — pagá en Ayuntamiento → Electricidad", "ui.toast.hint.power_cut"},
    {"No tienes conexión a la luz - colocá una estación eléctrica", "ui.toast.hint.no_power_link"},
    {"No tienes conexión a la luz — colocá un generador", "ui.toast.hint.no_power_link"},
    {"dealer parking full", "ui.toast.hint.dealer_full"},
    {"equipa tu hacha", "ui.toast.hint.equip_axe"},
    {"necesitas un hacha", "ui.toast.hint.need_axe"},
    {"need pickaxe equipped", "ui.toast.hint.equip_pickaxe"},
    {"no pickaxe", "ui.toast.hint.equip_pickaxe"},
    {"too far to chip rock", "ui.toast.hint.close_to_rock"},
    {"too far to break rock", "ui.toast.hint.close_to_rock"},
    {"too far to dig", "ui.toast.hint.close_to_rock"},
    {"inventario lleno — vacía al volquete", "ui.toast.hint.inv_full_dump"},
    {"inventario lleno", "ui.toast.hint.inv_full"},
    {"almacén lleno", "ui.toast.hint.wh_full"},
    {"construye un almacén primero", "ui.toast.hint.build_wh"},
    {"construye un silo primero", "ui.toast.hint.build_silo"},
    {"construye un corral primero", "ui.toast.hint.build_pen"},
    {"vacía el almacén antes de quitarlo", "ui.toast.hint.empty_wh"},
    {"vacía el silo antes de quitarlo", "ui.toast.hint.empty_silo"},
    {"silo lleno", "ui.toast.hint.silo_full"},
    {"ya tienes un almacén", "ui.toast.hint.one_wh"},
    {"ya hay un almacén en tu parcela", "ui.toast.hint.one_wh"},
    {"ya tienes un silo", "ui.toast.hint.one_silo"},
    {"ya hay un silo en tu parcela", "ui.toast.hint.one_silo"},
    {"solo un almacén por parcela", "ui.toast.hint.wh_exists"},
    {"solo un silo por parcela", "ui.toast.hint.silo_exists"},
    {"inventario lleno — guarda trigo en el silo [E]", "ui.toast.hint.bag_full_silo"},
    {"no sobre tierra de cultivo", "ui.toast.hint.no_on_soil"},
    {"necesita un marco de puerta cerca", "ui.toast.hint.need_door_frame"},
    {"no sobre árbol", "ui.toast.hint.no_on_tree"},
    {"no sobre animal", "ui.toast.hint.no_on_animal"},
    {"necesitas un almacén en la parcela", "ui.toast.hint.need_wh_wood"},
    {"no tienes ese item", "ui.toast.hint.nothing_to_store"},
    {"no tienes hambre", "ui.toast.hint.not_hungry"},
    {"silo dañado — repara con martillo", "ui.toast.hint.silo_damaged"},
    {"almacén dañado — repara con martillo", "ui.toast.hint.wh_damaged"},
    {"equipa el martillo", "ui.toast.hint.equip_hammer"},
    {"ya está en buen estado", "ui.toast.hint.already_good"},
    {"necesitas más madera", "ui.toast.hint.need_more_wood"},
    {"no hay piso o pared aquí", "ui.toast.hint.no_floor_wall"},
    {"corral dañado — repara con martillo", "ui.toast.hint.pen_damaged"},
    {"edificio dañado — repara con martillo", "ui.toast.hint.bldg_damaged"},
    {"molino dañado — repara con martillo", "ui.toast.hint.mill_damaged"},
    {"necesitas un silo con trigo", "ui.toast.hint.need_silo_grain"},
    {"necesitas un silo con trigo o maíz", "ui.toast.hint.need_silo_grain"},
    {"no hay trigo en el silo", "ui.toast.hint.no_grain_silo"},
    {"no hay trigo ni maíz en el silo", "ui.toast.hint.no_grain_silo"},
    {"no hay molino aquí", "ui.toast.hint.no_mill"},
    {"molino listo — vuelve en 2 min (trigo/maíz en el silo)", "ui.toast.hint.mill_ready"},
    {"molino listo — vuelve en 2 min (trigo en el silo)", "ui.toast.hint.mill_ready"},
    {"corral lleno", "ui.toast.hint.pen_full"},
    {"celda llena — probá otra del patio", "ui.toast.hint.cell_full"},
    {"not your active plot", "ui.toast.hint.not_your_plot"},
    {"not your plot", "ui.toast.hint.not_your_plot"},
    {"session expired", "ui.toast.hint.session_expired"},
};
// clang-format on

// Answers whose notice says nothing but that it worked.
struct Plain {
    Id op;
    Notice::Kind kind;
    const char* key;
};
// clang-format off
constexpr Plain PLAIN[] = {
    {id("tree_plant_ok"), Notice::Kind::success, "ui.toast.tree_planted"},
    {id("vehicle_load_ok"), Notice::Kind::success, "ui.toast.truck_loaded"},
    {id("vehicle_unload_ok"), Notice::Kind::success, "ui.toast.truck_unloaded"},
    {id("animal_place_ok"), Notice::Kind::success, "ui.toast.animal_placed"},
    {id("building_place_ok"), Notice::Kind::success, "ui.toast.building_placed"},
    {id("building_remove_ok"), Notice::Kind::success, "ui.toast.building_removed"},
    {id("implement_place_ok"), Notice::Kind::success, "ui.toast.implement_placed"},
    {id("implement_remove_ok"), Notice::Kind::success, "ui.toast.implement_removed"},
    {id("implement_unhitch_ok"), Notice::Kind::info, "ui.toast.implement_unhitched"},
    {id("place_ok"), Notice::Kind::info, "ui.toast.tile_placed"},
    {id("remove_ok"), Notice::Kind::info, "ui.toast.tile_removed"},
};
// clang-format on

using Gains = std::vector<ItemLine>;  // what the bag holds more of than before, in its order

// Only growth is reported: wood going from 5 to 8 gives a line of 3, going from 8 to 5 gives none.
// The quantities are therefore above 0, and callers can take 0 as nothing gained.
Gains gained(const std::vector<ItemLine>& before, const std::vector<ItemLine>& after) {
    Gains gains;
    for (const ItemLine& line : after) {
        const int64_t had = item_qty(before, line.item_id);
        if (line.qty > had) gains.push_back({line.item_id, line.qty - had});
    }
    return gains;
}

// The result points into `gains`, which has to outlive it, and is null when no item id begins with
// `family`. Of several matches the first in bag order wins.
const ItemLine* first_of(const Gains& gains, std::string_view family) {
    for (const ItemLine& line : gains)
        if (line.item_id.text().starts_with(family)) return &line;
    return nullptr;
}

// The server counts in seconds alone, as in "7196s".
std::string readable_wait(std::string_view words) {
    // For "7196s" this is 4, the place of the s: "7196" becomes the number and nothing is left
    // over. Digits without a unit, or with another one as in "12m", go back unchanged.
    const size_t digits = words.find_first_not_of("0123456789");
    double seconds = 0;
    if (digits == std::string_view::npos || words[digits] != 's' || !parse_number(words.substr(0, digits), seconds))
        return std::string(words);
    // The cap comes before the cast, since converting a double too large for int64_t is undefined
    // behaviour. Whatever follows the s is kept behind the duration.
    return duration_text(static_cast<int64_t>(std::min(seconds, 1e9))) + std::string(words.substr(digits + 1));
}

// The single patch wins if it names a crop; otherwise the first of the list speaks for all of
// them. With no list either, the empty id goes on to seed_name, which has a text for it.
Id sown_crop(const Answer& said) {
    return said.tile_patch.crop_type || said.tile_patches.empty() ? said.tile_patch.crop_type : said.tile_patches.front().crop_type;
}

Text seed_name(Id seed) {
    if (!seed) return "ui.toast.sown_something";
    const Text crop = CropCatalog::crop_label(seed);
    const std::string shown = crop.str();
    return shown.empty() || shown == seed.text() ? item_name(seed) : crop;
}

}  // namespace

void Notices::event_tip(Text title, Text body, bool good, float seconds) {
    // The values follow the order of Notice's fields, where the text comes before the title, hence
    // body ahead of title.
    raise({Notice::Kind::event_tip, std::move(body), std::move(title), good, seconds});
}

void Notices::line_lost() {
    // The answers to a move under way may not come any more. A count left over would swallow the
    // notice of the next ordinary removal, or call a new building a moved one.
    _lifted = _put_down = 0;
    warn("ui.toast.conn_lost");
}

void Notices::for_action(Id op, const AnswerPatch& news, const Before& before) {
    // A move is told once, at its end: building_moves() raises _lifted to 1, the removal answer
    // silently turns that into a _put_down of 1, and the placing answer takes it back to 0 with
    // the one notice. Both checks stand before the PLAIN lookup because the table holds the same
    // two operations for ordinary building.
    if (op == id("building_remove_ok") && _lifted > 0) {
        --_lifted;
        ++_put_down;
        return;
    }
    if (op == id("building_place_ok") && _put_down > 0) {
        --_put_down;
        return success("ui.toast.building_moved");
    }
    for (const Plain& plain : PLAIN)
        if (plain.op == op) return raise({plain.kind, Text(plain.key)});

    const Answer& said = news.value;
    const OwnPlayer& me = _net.me;
    const auto plot_label = [this](int slot) { return LandRules::label(_net.property(slot), slot); };
    // At most one of the two is above 0: gold going from 100 to 70 gives spent 30 and earned 0.
    // Only the net change shows.
    const int64_t spent = std::max<int64_t>(0, before.gold - me.gold), earned = std::max<int64_t>(0, me.gold - before.gold);
    const Gains gains = gained(before.inventory, me.inventory);
    const auto gain_of = [&](Id item) { return item_qty(gains, item); };
    // A field the answer carries wins even if it is 0; the fallback counts only when the field is
    // absent.
    const auto or_else = [&](auto member, int64_t otherwise) { return news.has(member) ? static_cast<int64_t>(said.*member) : otherwise; };
    const int64_t paid = or_else(&Answer::gold_spent, spent);
    // At least one second, also when the end does not lie after the start.
    const int64_t cooking_s = std::max<int64_t>(1, said.craft_ready_at - said.craft_started_at);
    // One text with the price, another for what was free.
    const auto priced = [&](int64_t price, const char* with_price, const char* free) {
        if (price > 0) tally({with_price, {}, {price}});
        else success(free);
    };

    // Case labels must be integer constants, so hashes are compared instead of ids. Two operations
    // with the same hash would not compile here, as duplicate labels.
    switch (op.hash) {
    case id("shop_ok").hash:
        if (said.item_id) tally({"ui.toast.buy_item", {item_name(said.item_id)}, {or_else(&Answer::qty, 1), paid}});
        else tally({"ui.toast.buy_ok", {}, {paid}});
        return;
    case id("land_ok").hash:
        // When gold did not drop, there is no price to read from it and the fixed one is shown.
        return success({"ui.toast.land_ok", {plot_label(said.property.value.slot_id), spent > 0 ? spent : LandRules::PRICE}});
    case id("rename_ok").hash: return success({"ui.toast.rename_ok", {plot_label(said.property.value.slot_id)}});
    case id("sow_ok").hash: return success({"ui.toast.sown", {seed_name(sown_crop(said))}});
    case id("harvest_ok").hash: {
        // The order decides the text: spoiled crops first, then wheat with wording of its own,
        // then the first other crop gained, and a plain success when the bag gained no crop.
        if (said.msg == "spoil_clear") return warn("ui.toast.harvest_spoiled");
        if (const int64_t wheat = gain_of(id("crop_wheat"))) return tally({"ui.toast.harvest_wheat", {}, {wheat}});
        if (const ItemLine* crop = first_of(gains, "crop_"))
            return tally({"ui.toast.harvest_crop", {item_name(crop->item_id)}, {crop->qty}});
        return success("ui.toast.harvest_done");
    }
    case id("sell_ok").hash:
        return tally({"ui.toast.sell_ok", {item_name(said.item_id)}, {said.qty, or_else(&Answer::gold_reward, earned)}});
    case id("fruit_collect_ok").hash:
        for (const Id fruit : {id("crop_apple"), id("crop_banana"), id("crop_coconut")})
            if (const int64_t qty = gain_of(fruit)) return tally({"ui.toast.fruit_collect", {item_name(fruit)}, {qty}});
        return success("ui.toast.fruit_collected");
    case id("tree_chop_ok").hash: {
        const int64_t wood = or_else(&Answer::qty, gain_of(id("item_wood")));
        // While wood is left the notice shows both figures but carries no tally; only the chop
        // that leaves none goes through tally.
        if (said.wood_left > 0) return success({"ui.toast.chop_left", {wood, said.wood_left}});
        return tally({"ui.toast.chop_done", {}, {wood}});
    }
    case id("cave_mine_ok").hash:
        return tally(
            {said.msg == "truck" ? "ui.toast.mine_truck" : "ui.toast.mine_ok", {}, {or_else(&Answer::qty, gain_of(id("item_stone")))}});
    case id("deposit_ok").hash:
        return tally({"ui.toast.wh_deposit", {item_name(said.item_id ? said.item_id : id("item_wood"))}, {said.qty}});
    case id("withdraw_ok").hash:
        return tally({"ui.toast.wh_withdraw", {item_name(said.item_id ? said.item_id : id("item_wood"))}, {said.qty}});
    case id("vehicle_sell_ok").hash: return tally({"ui.toast.sawmill_ok", {}, {or_else(&Answer::gold_reward, earned)}});
    case id("vehicle_refuel_ok").hash: {
        // Unlike with or_else, a gold_spent of 0 also gives way to the drop in gold. Answers not
        // marked finalize, and those without a price, stay silent.
        const int64_t price = said.gold_spent > 0 ? said.gold_spent : spent;
        if (said.finalize && price > 0) tally({"ui.toast.fuel_ok", {}, {price}});
        return;
    }
    case id("vehicle_fuel_can_ok").hash:
        if (!said.finalize) return;
        // Without a positive quantity, fewer fuel items in the bag than before show that a can was
        // used. If the bag holds no fewer, the player hears nothing.
        if (said.qty > 0) tally({"ui.toast.fuel_can", {}, {said.qty}});
        else if (me.inventory_qty(id("product_fuel")) < item_qty(before.inventory, id("product_fuel"))) success("ui.toast.fuel_can_used");
        return;
    case id("vehicle_tow_ok").hash: return success({"ui.toast.tow_ok", {spent > 0 ? spent : VehicleUpgradeCatalog::TOW_COST}});
    case id("vehicle_mechanic_ok").hash:
        return success({"ui.toast.mechanic_ok", {spent > 0 ? spent : VehicleUpgradeCatalog::MECHANIC_COST}});
    case id("animal_collect_ok").hash:
    case id("animal_remove_ok").hash: {
        const bool collected = op == id("animal_collect_ok");
        const ItemLine* product = first_of(gains, "product_");
        if (!product) return success(collected ? "ui.toast.animal_collected" : "ui.toast.animal_removed");
        return tally(
            {collected ? "ui.toast.animal_collect" : "ui.toast.animal_removed_qty", {item_name(product->item_id)}, {product->qty}});
    }
    case id("mill_collect_ok").hash:
        return tally({"ui.toast.mill_flour", {}, {std::max<int64_t>(1, or_else(&Answer::qty, gain_of(id("product_flour"))))}});
    case id("craft_pot_ok").hash:
        // One operation covers two outcomes that only the message tells apart: a text beginning
        // with Fuego is about the fire, and any other gets the notice with the dish and its time.
        if (trimmed(said.msg).starts_with("Fuego")) return success("ui.toast.pot_fire");
        return success({"ui.toast.pot_cooking", {item_name(said.craft_out_id), duration_text(cooking_s)}});
    case id("craft_sewing_ok").hash: return success({"ui.toast.sewing_cooking", {item_name(said.craft_out_id), duration_text(cooking_s)}});
    case id("implement_hitch_ok").hash: {
        const Id implement = said.vehicle_hitch.implement_id;
        return success({"ui.toast.implement_hitched", {implement ? item_name(implement) : Text("ui.toast.implement_something")}});
    }
    case id("planter_seed_ok").hash: return success({"ui.toast.planter_seed", {item_name(said.vehicle_hitch.seed_type)}});
    case id("building_repair_ok").hash:
    case id("tile_repair_ok").hash:
        // From 100 up the text of a full repair replaces the number; 99 still shows as a
        // percentage.
        return success(said.repaired_pct >= 100 ? Text("ui.toast.repaired_full") : Text("ui.toast.repaired_pct", {said.repaired_pct}));
    case id("upgrade_ok").hash: return priced(spent, "ui.toast.upgrade_ok", "ui.toast.upgrade_done");
    case id("fence_style_ok").hash: return priced(spent, "ui.toast.fence_ok", "ui.toast.fence_done");
    case id("paint_building_ok").hash: return priced(paid, "ui.toast.paint_ok", "ui.toast.paint_done");
    case id("expansion_ok").hash: {
        // The count comes from the plot held in _net, while the answer only supplies the slot.
        // Called before the plot is updated, this would show the old count.
        const Property& property = _net.property(said.property.value.slot_id);
        return success({"ui.toast.expansion_ok", {PlotExpansion::unlocked_count(property), PlotExpansion::TOTAL_CELLS}});
    }
    case id("debug_ok").hash: return tally({"ui.toast.gold_ok", {}, {earned}});
    default: return;  // the change speaks for itself
    }
}

void Notices::for_order(int64_t gold_spent, int64_t ship_gold, int on_the_way) {
    const Text paid("ui.toast.order_paid", {gold_spent, ship_gold});
    // With 2 or more on the way their number follows the payment text; with 1 or fewer the payment
    // stands alone.
    success(on_the_way > 1 ? Text::pattern("%s%s", {paid, Text("ui.toast.order_more", {on_the_way})}) : paid);
}

void Notices::for_box(const Before& before) {
    const Gains gains = gained(before.inventory, _net.profile.inventory);
    if (gains.empty()) return success("ui.toast.box_opened");
    tally({.key = "ui.toast.box_items", .goods = gains});
}

void Notices::wait_is_read() {
    constexpr double ANSWER_S = 3;
    // Called at second 100, this sets the end to 103: a wait refused at 102 is told without its
    // length, one at 103 with it.
    _wait_read_until_s = time_s() + ANSWER_S;
}

void Notices::refusal(const std::string& server_text) {
    // This comes before the silent return below, so any refusal ends the moves under way. The text
    // does not say which request it belongs to.
    _lifted = _put_down = 0;
    constexpr std::string_view WAIT = "espera ";
    if (server_text == "no tree here" || server_text == "no hay árbol aquí") return;
    // Must be tried before the next check, which accepts the same prefix without looking at the
    // time.
    if (server_text.starts_with(WAIT) && time_s() < _wait_read_until_s) return refuse(Notice::Kind::warn, "ui.toast.not_ready");
    if (server_text.starts_with(WAIT))
        return refuse(Notice::Kind::warn, {"ui.toast.not_ready_wait", {readable_wait(std::string_view(server_text).substr(WAIT.size()))}});
    const auto hint = std::find_if(std::begin(HINTS), std::end(HINTS), [&](const Hint& h) { return h.said == server_text; });
    refuse(Notice::Kind::error, hint != std::end(HINTS) ? Text(hint->key) : ErrorI18n::text(server_text));
}

void Notices::for_tool_change(Id previous_tool) {
    const Id tool = _net.profile.equipped_gear.tool;
    if (tool == previous_tool) return;
    if (tool) success({"ui.toast.equipped", {item_name(tool)}});
    else info("ui.toast.tool_stored");
}

void Notices::for_world_event(Id previous, Id current) {
    if (_net.scene() != Scene::world) return;
    // A change straight from one event to another announces only the new one; an end is told only
    // when nothing follows it.
    if (current) {
        event_tip({"ui.toast.event_active", {WorldTimeCatalog::event_label(current)}}, WorldTimeCatalog::event_desc(current),
                  WorldTimeCatalog::event_is_good(current));
    } else if (previous) {
        event_tip("ui.toast.event_ended", "ui.toast.event_ended_body", true, 4);
    }
}

void Notices::for_power_debt() {
    const int slot_id = _net.my_slot();
    if (slot_id < 0) return;
    const Property& plot = _net.property(slot_id);
    const int64_t debt = std::max<int64_t>(0, plot.power_debt);
    // The status goes before the amount: a plot that is cut or in grace gets its notice even with
    // a debt of 0, while any other status needs a debt above 0.
    const char* key = plot.power_status == "cut" ? "ui.toast.power.cut"
        : plot.power_status == "grace"           ? "ui.toast.power.grace"
        : debt > 0                               ? "ui.toast.power.debt"
                                                 : nullptr;
    if (key) event_tip("ui.toast.power_title", {key, "", {debt}}, false, 6.5f);
}

void Notices::for_power_bill(const PowerBill& bill) {
    const std::string text(trimmed(bill.text));
    if (text.empty()) return;
    Text body = ErrorI18n::text(text);
    // Without a debt the translated text stands. With one it gives way to a text that names the
    // amount, chosen by a word in the server's Spanish message.
    if (bill.debt > 0) {
        const std::string lower = lower_case(text);
        // Searching in lower case lets Corte match as well. If both words occur, the cut wins.
        const bool cut = lower.find("corte") != std::string::npos, grace = lower.find("gracia") != std::string::npos;
        body = Text(cut         ? "ui.toast.power.cut_notice"
                        : grace ? "ui.toast.power.grace_notice"
                                : "ui.toast.power.pending_notice",
                    {bill.debt});
    }
    event_tip("ui.toast.power_title", body, false, 6.5f);
}

void Notices::for_spoiled(const Answer& news) {
    constexpr size_t MOST_NAMED = 4;  // a notice is one line
    if (!news.spoiled.empty())
        return tally({.key = "ui.toast.spoiled", .goods = news.spoiled, .most_named = MOST_NAMED}, Notice::Kind::warn);
    const std::string said(trimmed(news.msg));
    // Without a list the message has to tell. The stem matches estropeado as well as estropeó, and
    // the server's own words are shown.
    if (lower_case(said).find("estrope") != std::string::npos) warn(Text::plain(said));
}

void Notices::for_absence(const Answer& news) {
    // The message and its list are replaced together, so a list never stands beside the message of
    // another answer. The vehicle is kept separately, since it may come in a different one.
    if (!news.msg.empty()) _missed.msg = news.msg, _missed.spoiled = news.spoiled;
    if (news.garaged) _missed.garaged = news.garaged;
    if (_net.scene() != Scene::login) arrived();
}

void Notices::arrived() {
    // Emptying _missed in the same step keeps a second call from telling the same news again.
    const Answer missed = std::exchange(_missed, {});
    for_spoiled(missed);
    if (missed.garaged) info({"ui.toast.garaged", {_net.vehicles.name_of(missed.garaged)}});
}
