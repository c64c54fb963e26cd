/*
 * Names the fields that make up the record of each struct in account.h, the counterpart of the
 * TB_RECORD that follows each of them there. The lists cover every data member of those structs,
 * so a member added in the header has to be added here too if that is to stay true. Methods such
 * as OwnVehicle::position() are left out, since they are worked out from listed fields.
 */
#include "server/account.h"

// OwnVehicle, Bought and FreshGoods come before Account, which holds vectors of all three. The
// order within a list need not be that of the struct: Account declares bought straight after
// vehicles but lists it after left_at.
TB_FIELDS(OwnVehicle, TB_FIELD(vehicle_id), TB_FIELD(fuel_liters), TB_FIELD(body_hp), TB_FIELD(standing), TB_FIELD(spawn_slot),
          TB_FIELD(left_bay), TB_FIELD(bay_x), TB_FIELD(bay_z), TB_FIELD(x), TB_FIELD(y), TB_FIELD(z), TB_FIELD(rot_y), TB_FIELD(in_lot),
          TB_FIELD(lot_uid), TB_FIELD(lot_x), TB_FIELD(lot_y), TB_FIELD(cargo), TB_FIELD(fresh))
TB_FIELDS(Bought, TB_FIELD(item), TB_FIELD(qty), TB_FIELD(until))
TB_FIELDS(FreshGoods, TB_FIELD(item), TB_FIELD(qty), TB_FIELD(age_s))
TB_FIELDS(Account, TB_FIELD(user_id), TB_FIELD(username), TB_FIELD(email), TB_FIELD(community), TB_FIELD(is_admin), TB_FIELD(admin_at_home),
          TB_FIELD(banned_until), TB_FIELD(simulated), TB_FIELD(gold), TB_FIELD(xp), TB_FIELD(level), TB_FIELD(inventory), TB_FIELD(hunger),
          TB_FIELD(stamina), TB_FIELD(gender), TB_FIELD(appearance), TB_FIELD(gear), TB_FIELD(wardrobe), TB_FIELD(vehicles),
          TB_FIELD(garage), TB_FIELD(vehicle_upgrades), TB_FIELD(hitches), TB_FIELD(garaged), TB_FIELD(vehicle_out), TB_FIELD(left_at),
          TB_FIELD(bought), TB_FIELD(fresh), TB_FIELD(fresh_stored), TB_FIELD(fresh_at), TB_FIELD(spoiled), TB_FIELD(deliveries),
          TB_FIELD(spins), TB_FIELD(spin_back_at), TB_FIELD(pet_id), TB_FIELD(pet_mode), TB_FIELD(pet_co_owner_id),
          TB_FIELD(pet_follow_uid), TB_FIELD(character_ready), TB_FIELD(land_since), TB_FIELD(land_revision), TB_FIELD(placed), TB_FIELD(x),
          TB_FIELD(y), TB_FIELD(z), TB_FIELD(rot_y), TB_FIELD(friends), TB_FIELD(friend_requests), TB_FIELD(stars),
          TB_FIELD(newspaper_last_read), TB_FIELD(tutorial_hud_done), TB_FIELD(guide_step), TB_FIELD(guide_progress), TB_FIELD(guide_purse),
          TB_FIELD(guide_paid_at), TB_FIELD(ach_ceremony_v), TB_FIELD(play_seconds), TB_FIELD(deeds), TB_FIELD(badges),
          TB_FIELD(title_badge), TB_FIELD(tasks_day), TB_FIELD(tasks))
TB_FIELDS(Session, TB_FIELD(user_id), TB_FIELD(used_at))
TB_FIELDS(TownRecord, TB_FIELD(world_seed), TB_FIELD(last_user_id), TB_FIELD(last_place_uid), TB_FIELD(last_delivery_id), TB_FIELD(time),
          TB_FIELD(ahead_s), TB_FIELD(world_event), TB_FIELD(event_ends_at), TB_FIELD(next_event_at), TB_FIELD(past_events),
          TB_FIELD(market))
TB_FIELDS(Letter, TB_FIELD(user_id), TB_FIELD(stars), TB_FIELD(text))
