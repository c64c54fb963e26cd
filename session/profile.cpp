/*
 * Keeps the signed-in player's state in step with the server and sends the player's wishes to it.
 * start() puts handlers on the line; they pass each answer to the apply_ methods, which take the
 * fields that came and fire the signals. The requests further down leave purse and bag alone:
 * those change when an answer arrives. Gold, xp and spins all go through set_stat, which stays
 * silent until apply_account has stored the first balances of a session, and reset() makes it
 * silent again.
 */
#include "session/profile.h"

#include "rules/animals.h"
#include "rules/appearance.h"
#include "rules/building_catalog.h"
#include "rules/clothes.h"
#include "rules/crops.h"
#include "rules/economy.h"
#include "rules/error_texts.h"
#include "rules/items.h"
#include "rules/progression.h"
#include "rules/quest_texts.h"
#include "session/game_net.h"
#include "session/line.h"
#include "session/notices.h"
#include "session/presence.h"
#include "session/stored.h"
#include "session/world.h"

#include <algorithm>

namespace {

// A reward's name is a key of our own tables, or one of the server's sentences.
Text reward_label(const std::string& msg) { return msg.starts_with("quest.") || msg.starts_with("ui.") ? Text(msg) : ErrorI18n::text(msg); }

}  // namespace

void Profile::start() {
    preferred_seed = Stored::preferred_seed();
    appearance = AppearanceCatalog::defaults();
    hear_of_body();
    hear_of_progress();
    hear_of_looks();
    hear_of_keepers();
}

void Profile::hear_of_body() {
    Line& line = _net.line;
    line.on(Say::item_spoil, [this](AnswerPatch& news) {
        _net.apply_action_result(Say::item_spoil.name, news);  // what a vehicle carries spoils, too
        _net.notices.for_spoiled(news.value);
    });
    line.on(Say::vitals_sync, [this](const AnswerPatch& news) {
        apply_vitals(news);
        apply_spins(news);
    });
    // The answer is applied before the notice is built, because the toast shows hunger and stamina
    // as they are after the meal. The name of the food comes from _eats, which request_eat set.
    line.on(Say::eat_ok, [this](AnswerPatch& news) {
        apply_inventory(news);
        apply_vitals(news);
        _net.action_ok(Say::eat_ok, news);
        _net.notices.success({"ui.toast.ate", {item_name(_eats), round_half_away(hunger), round_half_away(stamina)}});
    });
    line.on(Say::discard_ok, [this](AnswerPatch& news) {
        apply_inventory(news);
        // Gear is told as changed only when the answer carried it; an ordinary discard fires no
        // signal here.
        if (news.take(&Answer::equipped_gear, equipped_gear)) gear_changed(equipped_gear);
        _net.action_ok(Say::discard_ok, news);
        // The exchange clears treat whichever item was discarded, so it waits for one answer only.
        // With treat 7, an answer for item 7 fires treat_given and skips the notice; an answer for
        // item 9 forgets the treat and shows the usual notice.
        if (treat && std::exchange(treat, Id{}) == news.value.item_id) return treat_given();
        // An answer without an amount counts as one piece.
        const int64_t qty = news.has(&Answer::qty) ? news.value.qty : 1;
        _net.notices.tally({"ui.toast.discarded", {item_name(news.value.item_id)}, {qty}}, Notice::Kind::warn);
    });
}

void Profile::hear_of_progress() {
    Line& line = _net.line;
    line.on(Say::level_up, [this](const AnswerPatch& news) {
        // Xp, level and gold are stored before level_up fires, so whoever hears it already reads
        // the new values here.
        if (const int64_t* value = news.get(&Answer::xp)) set_stat(xp, *value, xp_changed);
        news.take(&Answer::level, level);
        apply_gold(news);
        // The reward is only told, never added: the purse changes through the gold field of the
        // same answer, and adding it here would count it twice.
        const int64_t reward = news.value.gold_reward;
        level_up(level, reward);
        const Text hint = ErrorI18n::text(news.value.msg);
        const Text headline("ui.toast.level_up", {level, reward});
        _net.notices.celebrate(hint.empty() ? headline : Text::pattern("%s\n%s", {headline, hint}));
    });
    line.on(Say::milestone_ok, [this](const AnswerPatch& news) {
        apply_gold(news);
        tell_reward(ErrorI18n::text(news.value.msg), news.value.gold_reward);
    });
    line.on(Say::quest_ok, [this](AnswerPatch& news) {
        apply_balance(news);
        apply_quests(news);
        // The label may be a key of our own tables, so it goes through reward_label; the milestone
        // above always asks ErrorI18n.
        tell_reward(reward_label(news.value.msg), news.value.gold_reward);
    });
    line.on(Say::tutorial_hud_ok, [this](AnswerPatch& news) {
        // The answer itself means that the tour is over, so a missing flag counts as true.
        tutorial_hud_done = news.has(&Answer::tutorial_hud_done) ? news.value.tutorial_hud_done : true;
        apply_quests(news);
        // Quests were applied just before, so this looks at the new active quest. When it is
        // already completed, the guide has nothing to say.
        if (active_quest.completed) return;
        const Text line = QuestCatalog::localized_npc_line(active_quest);
        tutorial_bridge(line.empty() ? Text("quest.tutorial.land.npc_line") : line);
    });
    line.on(Say::spin_ok, [this](AnswerPatch& news) {
        _net.world.sync_clock(news.value.server_time);
        apply_gold(news);
        apply_spins(news);
        apply_inventory(news);
        news.take(&Answer::wardrobe, wardrobe);
        _net.action_ok(Say::spin_ok, news);
    });
}

void Profile::hear_of_looks() {
    Line& line = _net.line;
    line.on(Say::outfit_ok, [this](AnswerPatch& news) {
        // Copied now, because apply_gear overwrites equipped_gear and the notice about the tool
        // needs the one held before.
        const Id previous_tool = equipped_gear.tool;
        apply_gold(news);
        apply_gear(news);
        gear_changed(equipped_gear);
        _net.notices.for_tool_change(previous_tool);
        _net.action_ok(Say::outfit_ok, news);
        _net.presence.force_presence_now();
        gear_changed(equipped_gear);
    });
    line.on(Say::appearance_ok, [this](const AnswerPatch& news) {
        // Gold and looks change together: an answer without looks touches neither and fires no
        // appearance signal.
        if (news.has(&Answer::appearance)) {
            apply_gold(news);
            appearance = news.value.appearance;
            appearance_changed(appearance);
        }
        _net.action_ok(Say::appearance_ok, news);
        _net.presence.force_presence_now();
    });
    line.on(Say::character_ready_ok, [this](const AnswerPatch& news) {
        character_ready = true;
        // Unknown means that the answer named no gender, and the one already held stays.
        if (news.value.character_gender != Gender::unknown) character_gender = news.value.character_gender;
        if (news.take(&Answer::appearance, appearance)) appearance_changed(appearance);
        _net.action_ok(Say::character_ready_ok, news);
    });
}

void Profile::hear_of_keepers() {
    Line& line = _net.line;
    line.on(Say::review_ok, [this](const AnswerPatch& news) {
        news.take(&Answer::stars, my_review_stars);
        _net.notices.success("ui.toast.thanks");
    });
    line.on(Say::admin_ok, [this](const AnswerPatch& news) {
        apply_gold(news);
        apply_spins(news);
        if (!news.value.msg.empty()) _net.notices.success(ErrorI18n::text(news.value.msg));
        _net.action_ok(Say::admin_ok, news);
    });
    line.on(Say::admin_err, [this](const Patch<Refusal>& news) {
        _net.notices.warn(news.has(&Refusal::msg) ? ErrorI18n::text(news.value.msg) : Text("ui.toast.admin_failed"));
    });
    line.on(Say::admin_players, [this](const Patch<AdminPlayers>& news) { admin_players_updated(news.value.players); });
    line.on(Say::admin_tp, [this](const Patch<AdminTeleport>& news) {
        admin_tp_requested({news.value.x, news.value.y, news.value.z}, news.value.note);
    });
}

void Profile::tell_reward(const Text& label, int64_t reward) {
    if (!label.empty()) _net.notices.success({"ui.toast.gold_reward", {label, reward}});
}

// --- What messages change ---

void Profile::set_stat(int64_t& stat, int64_t value, Signal<int64_t, int64_t>& changed) {
    // The value is an absolute balance, not an amount to add. Hearing the same one again fires
    // nothing.
    if (value == stat) return;
    const int64_t difference = value - stat;
    stat = value;
    // Stored first and told after, so listeners can read the new balance. Gold going from 100 to
    // 130 fires (130, 30), and going back fires (100, -30). Before _stat_fx_armed is set the value
    // is still stored, only silently.
    if (_stat_fx_armed) changed(value, difference);
}

void Profile::apply_gold(const AnswerPatch& news) {
    if (const int64_t* value = news.get(&Answer::gold)) set_gold(*value);
}

void Profile::apply_vitals(const AnswerPatch& news) {
    news.take(&Answer::hunger, hunger);
    news.take(&Answer::stamina, stamina);
    // Fires on each call, even when the patch held neither value.
    vitals_changed(hunger, stamina);
}

void Profile::apply_balance(const AnswerPatch& news) {
    apply_gold(news);
    if (const int64_t* value = news.get(&Answer::xp)) set_stat(xp, *value, xp_changed);
    news.take(&Answer::level, level);
}

void Profile::apply_inventory(AnswerPatch& news) { news.take(&Answer::inventory, inventory); }

void Profile::apply_spins(const AnswerPatch& news) {
    const int64_t* count = news.get(&Answer::spins);
    if (count) set_stat(spins, *count, spins_changed);
    news.take(&Answer::spins_cap, spins_cap);
    // Without a new time the old one stays, unless the count came and has reached the cap: then
    // nothing is left to wait for and the time is cleared. With a cap of 50, a count of 50 clears
    // it and 49 does not. The cap is taken first so that the new one is compared, and it counts as
    // at least 1, so that 0 spins with a cap of 0 do not pass for full.
    if (!news.take(&Answer::next_regen_at, spins_regen_at) && count && spins >= std::max(1, spins_cap)) spins_regen_at = 0;
}

void Profile::apply_quests(AnswerPatch& news) {
    if (news.take(&Answer::active_quest, active_quest)) quest_changed(active_quest);
    if (news.take(&Answer::daily_quests, daily_quests)) daily_quests_changed(daily_quests);
}

void Profile::apply_gear(AnswerPatch& news) {
    news.take(&Answer::equipped_gear, equipped_gear);
    // The clothes may come in either of two fields; outfits is looked at only when wardrobe is not
    // there.
    if (!news.take(&Answer::wardrobe, wardrobe)) news.take(&Answer::outfits, wardrobe);
}

void Profile::apply_account(AnswerPatch& news) {
    // Read straight from the record rather than with take: a whole profile is expected here, and a
    // missing field would count as its default. The same holds for tutorial_hud_done below.
    if (news.value.is_admin != is_admin) {
        is_admin = news.value.is_admin;
        admin_status_changed(is_admin);
    }
    apply_gold(news);
    apply_spins(news);
    if (const int64_t* value = news.get(&Answer::xp)) set_stat(xp, *value, xp_changed);
    news.take(&Answer::level, level);
    // Must come after the balances above. Set earlier, the first login would tell the whole purse
    // as a gain; from here on every difference is told.
    _stat_fx_armed = true;
    news.take(&Answer::stars, my_review_stars);
    tutorial_hud_done = news.value.tutorial_hud_done;
    apply_inventory(news);
    apply_gear(news);
}

void Profile::apply_person(AnswerPatch& news, bool is_welcome) {
    if (news.value.character_gender != Gender::unknown) character_gender = news.value.character_gender;
    news.take(&Answer::character_ready, character_ready);
    if (news.take(&Answer::appearance, appearance)) appearance_changed(appearance);
    // The place is taken only from a welcome and only when all three coordinates came, so that no
    // half position is stored. Otherwise the former saved_spawn stays.
    if (is_welcome && news.has(&Answer::x) && news.has(&Answer::y) && news.has(&Answer::z)) {
        saved_spawn = Vec3(news.value.x, news.value.y, news.value.z);
        saved_rot_y = news.value.rot_y;
    }
    apply_vitals(news);
}

// Sets the members directly and fires no signal, so whoever shows them must look again. The
// preferred seed outlives the session, because it belongs to this device.
void Profile::reset() {
    _stat_fx_armed = false;
    const Id seed = preferred_seed;
    is_admin = tutorial_hud_done = false;
    gold = xp = spins = spins_regen_at = 0;
    level = 1;
    spins_cap = 50;
    inventory.clear();
    wardrobe.clear();
    my_review_stars = 0;
    character_gender = Gender::male;
    character_ready = true;
    appearance = AppearanceCatalog::defaults();
    equipped_gear = {};
    saved_spawn.reset();
    saved_rot_y = 0;
    hunger = stamina = 100;
    active_quest = {};
    daily_quests.clear();
    preferred_seed = seed;
}

// --- Questions ---

PlayerView Profile::view() const { return {.user_id = _net.user_id(), .is_admin = is_admin, .inventory = inventory}; }

// --- Requests ---

void Profile::set_preferred_seed(Id seed_id) {
    // Choosing the same seed again writes no file and notes no change.
    if (seed_id == preferred_seed) return;
    preferred_seed = seed_id;
    Stored::save_preferred_seed(seed_id);
    _net.note_change();
}
void Profile::request_eat(Id item_id) {
    _eats = item_id;
    _net.line.send(Ask::action_eat, {item_id});
}
void Profile::request_discard(Id item_id, int64_t qty) {
    // An empty id or an amount below 1 is dropped without a word.
    if (item_id && qty > 0) _net.line.send(Ask::action_discard, {item_id, qty});
}
void Profile::shop_buy(Id item_id, int64_t qty) { _net.line.send(Ask::shop_buy, {item_id, qty}); }
void Profile::town_sell(Id item_id, int64_t qty) { _net.line.send(Ask::town_sell, {item_id, qty}); }
void Profile::direct_sell(Id item_id, int64_t qty, const std::string& sell_site) {
    _net.line.send(Ask::direct_sell, {item_id, qty, sell_site});
}
void Profile::request_spin(int bet, const std::string& force_symbol) {
    // Only an admin may ask for a result, and only for these two: "jackpot" goes out as
    // "force_jackpot". Anything else is sent as an ordinary spin with no symbol.
    const bool forced = is_admin && (force_symbol == "spins" || force_symbol == "jackpot");
    _net.line.send(Ask::spin, {bet, forced ? std::optional("force_" + force_symbol) : std::nullopt});
}
void Profile::equip_tool(Id item_id) { _net.line.send(Ask::equip_tool, {item_id}); }
void Profile::unequip_tool() { _net.line.send(Ask::unequip_tool); }
void Profile::buy_gear(Id gear_id) { _net.line.send(Ask::buy_gear, {gear_id}); }
void Profile::equip_gear(Id gear_id) { _net.line.send(Ask::equip_gear, {gear_id}); }
void Profile::unequip_gear(const std::string& slot) { _net.line.send(Ask::unequip_gear, {slot}); }

void Profile::set_appearance(const Appearance& patch) {
    SetAppearance ask;
    // Only the ids that are filled in enter the request, so a look with one field set asks for
    // that one change and leaves the rest as it is.
    for (const AppearanceCatalog::Field& field : AppearanceCatalog::fields())
        if (patch.*field.member) ask.appearance.set(field.member, patch.*field.member);
    _net.line.send(Ask::set_appearance, ask);
}
void Profile::complete_character(Gender gender, const Appearance& look) {
    // Anything but female goes out as male, unknown included, and the look is sanitized before it
    // is sent.
    _net.line.send(Ask::complete_character, {gender == Gender::female ? Gender::female : Gender::male, AppearanceCatalog::sanitize(look)});
}
void Profile::tutorial_hud_done_op() { _net.line.send(Ask::tutorial_hud_done); }
void Profile::tutorial_arrive() { _net.line.send(Ask::tutorial_arrive); }
void Profile::tutorial_board() { _net.line.send(Ask::tutorial_board); }
void Profile::debug_add_gold(int64_t amount) {
    if (is_admin) _net.line.send(Ask::debug_add_gold, {amount});
}
void Profile::send_admin_cmd(const std::string& command) {
    // Trimmed before the test, so a command of blanks counts as empty and is not sent.
    const std::string line(trimmed(command));
    if (_net.is_online() && is_admin && !line.empty()) _net.line.send(Ask::admin_cmd, {line});
}
