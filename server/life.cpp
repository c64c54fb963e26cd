/*
 * Moves the town forward by itself and tells the players what changed. live_moment handles the
 * figures that walk, and live_second runs the slower turns in a set order, both with the seconds
 * passed since the last call, which may be many after a pause. Weather, market and fields work on
 * the shared TownRecord and plots: a change of weather sets every plot due again, and a change of
 * stock raises untold_market, which tell_market later clears. found_town fills the market of a new
 * town, and wake_town prepares homes, crafts and simulated people.
 */
#include "server/life.h"

#include "rules/economy.h"
#include "rules/meals.h"
#include "rules/vitals.h"
#include "rules/world_time.h"
#include "server/barter.h"
#include "server/caves.h"
#include "server/crafts.h"
#include "server/deeds.h"
#include "server/deliveries.h"
#include "server/growth.h"
#include "server/homes.h"
#include "server/keeper.h"
#include "server/market_memory.h"
#include "server/people.h"
#include "server/pets.h"
#include "server/power.h"
#include "server/presence.h"
#include "server/profile.h"
#include "server/settle.h"
#include "server/sign_in.h"
#include "server/spins.h"
#include "server/upkeep.h"
#include "server/vehicles.h"

#include <algorithm>

namespace {

constexpr double EVENT_S = 300, CALM_S[] = {600, 1500};  // how long an event lasts, and the time between two
constexpr double REMEMBER_EVENTS_S = 40 * 3600;          // longer than any crop stands on its field
constexpr int64_t STOCK_FROM = 20, STOCK_TO = 160, MOST_STOCK = 100000;
constexpr double MARKET_S = 120, PLACES_S = 30, VITALS_S = 30, FRESH_S = 60, LAND_S = 3600;
constexpr float HUNGER_PER_S = 1.0f / 60, HUNGER_FLOOR = 5;  // nobody starves while away from the keyboard

// Whether a moment that comes every so often lies in the last seconds.
bool every(double period, double now, double seconds) {
    // Compares how many whole periods had passed before and after the step. With a period of 30
    // and steps of 2 seconds, now = 61 gives 2 against 1 and is true, while now = 63 gives 2
    // against 2 and is false. A long step over several periods still counts once.
    return static_cast<int64_t>(now / period) != static_cast<int64_t>((now - seconds) / period);
}

void turn_weather(Town& town) {
    TownRecord& record = town.record;
    // Zero means that no event was ever planned, so the first one is drawn 600 to 1500 seconds
    // ahead.
    if (record.next_event_at <= 0) record.next_event_at = town.now() + town.chance.range(CALM_S[0], CALM_S[1]);
    bool changed = false;
    // After a pause several may have come and gone.
    while (true) {
        // Each pass ends or starts one event at its planned time, not at the present one, so that
        // past_events is right even for time slept through. With an event planned at 1000, calms
        // of 600 and now = 3000, the events run 1000 to 1300, 1900 to 2200 and 2800 to 3100, and
        // the last is still on when the loop stops.
        if (record.world_event) {
            if (town.now() < record.event_ends_at) break;
            record.world_event = {};
            record.next_event_at = record.event_ends_at + town.chance.range(CALM_S[0], CALM_S[1]);
        } else {
            // A calm town starts no new event, but one that is running still ends above.
            if (town.now() < record.next_event_at || town.calm) break;
            const auto events = WorldTimeCatalog::events();
            record.world_event = events[town.chance.between(0, static_cast<int32_t>(events.size()) - 1)].event;
            record.event_ends_at = record.next_event_at + EVENT_S;
            // The entry is written at the start with its planned end. begin_event shortens it if
            // the event is cut off.
            record.past_events.push_back({record.world_event, record.next_event_at, record.event_ends_at});
        }
        changed = true;
    }
    if (!changed) return;
    std::erase_if(record.past_events, [&](const PastEvent& event) { return event.until < town.now() - REMEMBER_EVENTS_S; });
    // A due time of 0 is past at once, so turn_fields, which live_second calls after the weather,
    // works out every plot again.
    for (Plot& plot : town.plots) plot.due = 0;  // crops now grow at another speed
    town.keep_town();
    tell_world(town);
}

void turn_market(Town& town) {
    // The town eats what it has and stocks up on what it lacks.
    for (ItemLine& line : town.record.market) {
        // The stock drifts towards 90 by a twelfth of the gap, plus or minus up to 4: 150 becomes
        // 141 to 149. Within 11 of 90 the whole-number division gives 0 and chance alone moves it.
        const int64_t wanted = (STOCK_FROM + STOCK_TO) / 2;
        line.qty += (wanted - line.qty) / 12 + town.chance.between(-4, 4);
        line.qty = std::clamp<int64_t>(line.qty, 0, MOST_STOCK);
    }
    town.untold_market = true;
    town.keep_town();
}

// Prices follow the stock, and what a shop shows is what one pays.
void tell_market(Town& town) {
    // Reads and clears the flag in one step, so many changes within a second go out as one
    // message.
    if (!std::exchange(town.untold_market, false)) return;
    AnswerPatch news;
    news.set(&Answer::market_stock, town.record.market);
    town.tell_all(Say::market_stock, news);
}

void turn_fields(Town& town) {
    for (Plot& plot : town.plots)
        if (plot.due <= town.now()) grow(town, plot);
}

void turn_vitals(Town& town, float seconds, bool tell) {
    for (const auto& visitor : town.visitors) {
        if (!visitor->present || !visitor->line) continue;
        Account& me = *visitor->account;
        // Wear is counted in whole periods of play time, before and after adding the seconds. A
        // step that crosses three of them calls wear_down three times, so a long pause is not
        // cheaper than many short steps.
        const auto worn = static_cast<int64_t>(me.play_seconds / WEARS_EVERY_S);
        me.play_seconds += seconds;
        for (auto due = static_cast<int64_t>(me.play_seconds / WEARS_EVERY_S); due > worn; --due) wear_down(town, me);
        // Hunger falls by one point a minute and stops at 5: 5.5 becomes 5 after a minute, not
        // 4.5. Somebody already at 3 stays at 3, because the inner min keeps the floor from
        // lifting him.
        me.hunger = std::max(std::min(me.hunger, HUNGER_FLOOR), me.hunger - HUNGER_PER_S * seconds);
        me.stamina = std::clamp(me.stamina + (visitor->figure.sprinting ? -VitalRules::SPRINT_TIRES : VitalRules::REST_GIVES) * seconds,
                                0.0f, 100.0f);
        // The values change at every call, but saving and telling wait for the slower beat.
        if (!tell) continue;
        town.keep(me);
        reach(town, *visitor, "play_seconds", static_cast<int64_t>(me.play_seconds));
        AnswerPatch news;
        news.set(&Answer::hunger, me.hunger);
        news.set(&Answer::stamina, me.stamina);
        if (regain_spins(town, me)) add_spins(town, me, news);
        visitor->say(Say::vitals_sync, news);
        tell_bought(town, *visitor);
    }
}

}  // namespace

void found_town(Town& town) {
    // The draws come from the world's seed and not from town.chance, so the same seed and the same
    // list of goods give the same opening stock.
    Random draws(static_cast<uint64_t>(town.record.world_seed));
    for (const Id item : TownEconomy::priced_items()) town.record.market.push_back({item, draws.between(STOCK_FROM, STOCK_TO)});
    block_water(town);
    town.keep_town();
}

void wake_town(Town& town) {
    // Whoever was here when the town fell asleep left just now.
    for (const auto& [user, account] : town.accounts)
        if (account->vehicle_out && account->left_at <= 0) account->left_at = town.now();
    build_homes(town, town.options.farms);
    tend_crafts(town);
    wake_people(town, town.options.players);
}

void live_moment(Town& town, double seconds) {
    walk_people(town, seconds);
    tell_vehicles(town);
    tell_pets(town);
}

void live_second(Town& town, double seconds) {
    tend_restart(town);
    turn_out_strangers(town);
    tell_missed(town);
    turn_weather(town);
    tend_barters(town);
    begin_day(town);
    // A 24th of the town's day, so the browsers hear of each new game hour.
    if (every(WorldTimeCatalog::DAY_DURATION_SEC / 24.0, town.now(), seconds)) tell_world(town);
    turn_fields(town);
    turn_lights(town, seconds);
    tend_crafts(town);
    if (every(FRESH_S, town.now(), seconds)) age_goods(town);
    arrive_deliveries(town);
    // The order of the next calls matters: the stock is moved, then told, then remembered, so that
    // paid_of_late later knows the stock the players were shown.
    if (every(MARKET_S, town.now(), seconds)) turn_market(town);
    tell_market(town);
    remember_market(town);
    turn_vitals(town, static_cast<float>(seconds), every(VITALS_S, town.now(), seconds));
    if (every(LAND_S, town.now(), seconds)) free_idle_land(town);
    garage_left_cars(town);
    end_repairs(town);
    bring_boulders_back(town);
    send_lonely_pets_home(town);
    if (every(PLACES_S, town.now(), seconds))
        for (const auto& visitor : town.visitors)
            if (visitor->line) remember_place(town, *visitor);
}

void add_world(const Town& town, AnswerPatch& news) {
    // Hour 0 is a valid held hour, which is why a negative value stands for none.
    const int hour = town.held_hour >= 0 ? town.held_hour : WorldTimeCatalog::game_hour_from_unix(town.now());
    news.set(&Answer::server_time, town.now());
    news.set(&Answer::game_hour, int32_t(hour));
    news.set(&Answer::world_phase, WorldTimeCatalog::phase_from_hour(hour));
    news.set(&Answer::world_event, town.record.world_event);
    news.set(&Answer::past_events, town.record.past_events);
    news.set(&Answer::event_ends_at, static_cast<int64_t>(town.record.event_ends_at));
    // Set even when no restart is planned, as 0. That is how the tell_world in plan_restart makes
    // a cancelled restart known.
    news.set(&Answer::restart_at, std::optional<int64_t>(static_cast<int64_t>(town.restart_at)));
    news.set(&Answer::force_hour, int32_t(town.held_hour));
}

void begin_event(Town& town, Id event) {
    TownRecord& record = town.record;
    // The running event is the last entry, because entries are added as events start. Its end must
    // be cut to the present before world_event is replaced, or the record would claim weather that
    // did not last so long.
    if (record.world_event && !record.past_events.empty()) record.past_events.back().until = town.now();
    record.world_event = event;
    record.event_ends_at = event ? town.now() + EVENT_S : 0;
    // This counts when an event is ended without another. When one begins, turn_weather draws the
    // time anew once it is over.
    record.next_event_at = town.now() + town.chance.range(CALM_S[0], CALM_S[1]);
    if (event) record.past_events.push_back({event, town.now(), record.event_ends_at});
    for (Plot& plot : town.plots) plot.due = 0;
    town.keep_town();
    tell_world(town);
}

void tell_world(Town& town) {
    AnswerPatch news;
    add_world(town, news);
    town.tell_all(Say::world_state, news);
}

void change_market(Town& town, Id item, int64_t by) {
    auto& market = town.record.market;
    auto line = std::find_if(market.begin(), market.end(), [&](const ItemLine& l) { return l.item_id == item; });
    // A good the market does not list yet starts from 0. Taking away more than there is also ends
    // at 0: 5 less 8 leaves 0.
    if (line == market.end()) line = market.insert(market.end(), {item, 0});
    line->qty = std::clamp<int64_t>(line->qty + by, 0, MOST_STOCK);
    town.untold_market = true;
    town.keep_town();
}
