// What one does with what one carries.
#include "base/text.h"
#include "rules/item_lines.h"
#include "rules/meals.h"
#include "rules/vitals.h"
#include "server/bag.h"
#include "server/guide.h"
#include "server/requests.h"

#include <algorithm>

namespace {

// Every refusal comes before anything changes, and take_away is the last of them, so a player who
// is sated or holds the wrong item loses nothing.
Refused eat(Town& town, Visitor& visitor, const OfItem& asked) {
    Account& me = *visitor.account;
    if (!asked.item_id) return "sin comida en inventario";
    if (!MealCatalog::is_edible(asked.item_id)) return "no se puede comer eso";
    // The quantity is counted before the meal, so it still includes the piece about to be eaten.
    if (MealCatalog::tutorial_crop_eat_blocked(guide_quest(town, me), asked.item_id, item_qty(me.inventory, asked.item_id)))
        return "guarda al menos 2 para vender en el elevador (tutorial)";
    if (VitalRules::is_sated(me.hunger, me.stamina)) return "no tienes hambre";
    if (!take_away(me, asked.item_id, 1)) return "no tienes ese item";
    // Both values stop at 100 and the surplus is lost: hunger at 90 with a meal worth 25 ends at
    // 100.
    me.hunger = std::min(100.0f, me.hunger + MealCatalog::hunger_restore_hint(asked.item_id));
    me.stamina = std::min(100.0f, me.stamina + MealCatalog::stamina_restore_hint(asked.item_id));
    town.keep(me);
    AnswerPatch news;
    news.set(&Answer::hunger, me.hunger);
    news.set(&Answer::stamina, me.stamina);
    news.set(&Answer::inventory, me.inventory);
    visitor.say(Say::eat_ok, news);
    return "";
}

Refused discard(Town& town, Visitor& visitor, const ItemQty& asked) {
    Account& me = *visitor.account;
    // A quantity of zero or less is turned away here, before it can reach take_away.
    if (!asked.item_id || asked.qty <= 0) return "item/qty inválido";
    if (!take_away(me, asked.item_id, asked.qty)) return "no tienes suficientes";
    town.keep(me);
    AnswerPatch news;
    news.set(&Answer::inventory, me.inventory);
    news.set(&Answer::equipped_gear, me.gear);
    news.set(&Answer::item_id, asked.item_id);
    news.set(&Answer::qty, asked.qty);
    visitor.say(Say::discard_ok, news);
    return "";
}

Refused newspaper_read(Town& town, Visitor& visitor, const NewspaperRead& asked) {
    if (asked.edition_id.empty()) return "edición vacía";
    // Only a start of the id is stored, cut with a limit of 120, so a client cannot fill its
    // account with a long text. The answer carries what was stored, which may be shorter than what
    // was sent.
    visitor.account->newspaper_last_read = text_start(asked.edition_id, 120);
    town.keep(*visitor.account);
    AnswerPatch news;
    news.set(&Answer::newspaper_last_read, visitor.account->newspaper_last_read);
    visitor.say(Say::newspaper_ok, news);
    return "";
}

}  // namespace

void add_goods(Requests& requests) {
    requests.on(Ask::action_eat, &eat);
    requests.on(Ask::action_discard, &discard);
    requests.on(Ask::newspaper_read, &newspaper_read);
}
