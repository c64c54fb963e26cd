/*
 * Builds the patches from which clients learn about their account, the plots and the town. A patch
 * carries only the fields that were set, so a field left out means "keep what you have" and not
 * "empty". profile puts the whole picture together from the smaller builders, which other answers
 * use on their own. It is more than a reader: it regains spins and hands over garaged vehicles, so
 * calling it changes the account. tell_plot and tell_near spread one plot's news, to everybody or
 * to those close by.
 */
#include "server/profile.h"

#include "base/flat.h"
#include "rules/clothes.h"
#include "rules/lobby_content.h"
#include "server/deeds.h"
#include "server/life.h"
#include "server/pets.h"
#include "server/settle.h"
#include "server/social.h"
#include "server/spins.h"
#include "server/upkeep.h"
#include "server/vehicles.h"

#include <algorithm>

namespace {

// Takes away only the mark that the field is set; the value itself stays in the patch.
template <class Record, class Member> void leave_out(Patch<Record>& patch, Member Record::*member) {
    patch.seen.remove(record_type<Record>().index_of_offset(Patch<Record>::offset_of(member)));
}

// Whole figures, look included, because later presence updates mostly come without it. The asker
// is not in his own list.
void add_people(const Town& town, const Visitor& visitor, AnswerPatch& news) {
    std::vector<RemotePlayer> players;
    for (const auto& other : town.visitors)
        if (other->present && other.get() != &visitor) players.push_back(other->figure);
    news.set(&Answer::players, std::move(players));
}

}  // namespace

// With 100 slots, 10 of them blocked, 60 owned and active and 5 owned and inactive, max_players is
// 90 and registered 65. Visitors count only for `online`.
void add_server_figures(const Town& town, AnswerPatch& news) {
    news.set(&Answer::server_name, std::string("Tillbrook"));
    // A farmer is who has a farm: full is the town when no plot is left, however many people are about.
    const auto plots_in = [&](auto... states) {
        return static_cast<int32_t>(
            std::count_if(town.plots.begin(), town.plots.end(), [&](const Plot& plot) { return ((plot.record.state == states) || ...); }));
    };
    news.set(&Answer::max_players, MC::SLOT_COUNT - plots_in(SlotState::blocked));
    news.set(&Answer::registered, plots_in(SlotState::owned_active, SlotState::owned_inactive));
    // Without a community page the field is not set at all, rather than set to false.
    if (!town.options.community_page.empty()) news.set(&Answer::discord_login, Json(true));
    news.set(&Answer::online,
             static_cast<int32_t>(std::count_if(town.visitors.begin(), town.visitors.end(), [](const auto& v) { return v->in_world(); })));
}

AnswerPatch purse(const Account& me) {
    AnswerPatch news;
    news.set(&Answer::gold, me.gold);
    news.set(&Answer::xp, me.xp);
    news.set(&Answer::level, me.level);
    news.set(&Answer::inventory, me.inventory);
    return news;
}

// The free clothes are added to a copy at each call and never stored, so they follow the account's
// present gender by themselves.
std::vector<Id> clothes_of(const Account& me) {
    std::vector<Id> clothes = me.wardrobe;
    for (const auto& slot : ClothingCatalog::slots())
        for (const Id gear : ClothingCatalog::items_for_slot(slot.slot, me.gender))
            if (ClothingCatalog::is_free_default(gear)) clothes.push_back(gear);
    return clothes;
}

Patch<Property> whole_plot(const Plot& plot) {
    Patch<Property> patch = Patch<Property>::whole(plot.record);
    // Set in the patch only; the town's own record is not touched.
    patch.value.detail_loaded = true;
    // Both sides compute these from what stands there.
    leave_out(patch, &Property::cold_tier);
    leave_out(patch, &Property::crop_stage);
    leave_out(patch, &Property::station_level);
    leave_out(patch, &Property::unpaid_mornings);
    return patch;
}

// Starts from an empty patch, so a field added to Property stays out of this view until it is set
// here. detail_loaded is false to tell the client that the rest is still to be fetched.
Patch<Property> plot_from_afar(const Plot& plot) {
    Patch<Property> patch;
    const Property& from = plot.record;
    patch.set(&Property::slot_id, from.slot_id);
    patch.set(&Property::state, from.state);
    patch.set(&Property::owner_id, from.owner_id);
    patch.set(&Property::display_name, from.display_name);
    patch.set(&Property::detail_loaded, false);
    patch.set(&Property::fence_style, from.fence_style);
    patch.set(&Property::expansion_packs, from.expansion_packs);
    return patch;
}

void tell_plot(Town& town, Patch<Property> part, const Visitor* but) {
    AnswerPatch news;
    news.set(&Answer::property, std::move(part));
    town.tell_all(Say::property_update, news, but);
}

void tell_near(Town& town, Patch<Property> part, const Visitor* but) {
    constexpr float SEEN_M = 200;
    // Must be worked out before `part` is moved from below. The part needs its slot_id set, or the
    // distance is measured from the wrong plot.
    const Vec3 middle = on_plot(part.value.slot_id, 0, 0);
    AnswerPatch news;
    news.set(&Answer::property, std::move(part));
    // Written once and shared by all who hear it, instead of once for each visitor.
    const auto text = std::make_shared<const std::string>(message_text(Say::property_update, news));
    for (const auto& visitor : town.visitors) {
        // Who has not yet said where he is may be looking at it.
        const bool sees = !visitor->present || flat_distance(middle, visitor->figure.position()) <= SEEN_M;
        if (visitor->account && visitor.get() != but && sees) visitor->hear(text);
    }
}

AnswerPatch profile(Town& town, const Visitor& visitor) {
    Account& me = *visitor.account;
    AnswerPatch news = purse(me);
    news.set(&Answer::user_id, me.user_id);
    news.set(&Answer::username, me.username);
    news.set(&Answer::lobby_spectate, visitor.spectating);
    news.set(&Answer::world_seed, town.record.world_seed);
    news.set(&Answer::game_version, LobbyContent::game_version());
    add_server_figures(town, news);

    // Whoever is not in the world yet leaves this news waiting for a later call.
    if (visitor.in_world()) {
        tell_spoiled_while_away(town, me, news);
        if (me.garaged) {
            // Told once: the exchange empties the list as it is handed over, and keep makes sure
            // that it stays empty in the store too.
            news.set(&Answer::garaged, std::exchange(me.garaged, {}));
            town.keep(me);
        }
    }

    news.set(&Answer::is_admin, me.is_admin);
    // Before add_spins, so that the answer already shows what was regained.
    regain_spins(town, me);
    add_spins(town, me, news);
    news.set(&Answer::stars, me.stars);
    news.set(&Answer::newspaper_last_read, me.newspaper_last_read);
    news.set(&Answer::tutorial_hud_done, me.tutorial_hud_done);
    news.set(&Answer::character_ready, me.character_ready);
    news.set(&Answer::character_gender, me.gender);
    news.set(&Answer::appearance, me.appearance);
    news.set(&Answer::equipped_gear, me.gear);
    news.set(&Answer::wardrobe, clothes_of(me));
    news.set(&Answer::hunger, me.hunger);
    news.set(&Answer::stamina, me.stamina);
    // Without a known place no coordinates are sent, since zeros would look like a real place.
    if (me.placed) {
        news.set(&Answer::x, me.x);
        news.set(&Answer::y, me.y);
        news.set(&Answer::z, me.z);
        news.set(&Answer::rot_y, me.rot_y);
    }
    std::vector<Patch<Property>> properties;
    // Only his own land comes in full. The other plots stay small here, however much stands on
    // them.
    for (const Plot& plot : town.plots) properties.push_back(plot.owned_by(me) ? whole_plot(plot) : plot_from_afar(plot));
    news.set(&Answer::properties, std::move(properties));
    news.set(&Answer::deliveries, me.deliveries);
    add_vehicles(town, me, news);
    add_everybodys_vehicles(town, news);
    add_pets(town, me, news);

    add_people(town, visitor, news);
    add_deeds(town, me, news);
    add_friends(town, me, news);
    add_world(town, news);
    news.set(&Answer::market_stock, town.record.market);
    return news;
}
