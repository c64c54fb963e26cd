/*
 * Ties the members of the player records to the shared field macros and registers six id texts
 * that records hold or compare without a catalog naming them. Delivery::ready() asks for one of
 * these, "ready". The number in the array type goes with the list: a seventh text does not compile
 * until it is raised.
 */
#include "records/player.h"

#include <array>

// clang-format off
// Texts that are written without any catalog naming them.
static const RegisterIds WRITTEN(std::array<IdName, 6>{"none", "logs", "charcoal", "pending", "ready", "done"});

// A member added to one of these structs needs its entry here as well, since the lists are written
// by hand. RemotePlayer's platform is the one entry with a name of its own, "feature", so a search
// for "platform" will not find that name. Delivery lists both status and delivery_status, but
// ready() reads status alone.
TB_FIELDS(VehicleSpawn, TB_FIELD(spawned), TB_FIELD(vehicle_id), TB_FIELD(spawn_slot), TB_FIELD(x), TB_FIELD(y), TB_FIELD(z),
          TB_FIELD(rot_y), TB_FIELD(fuel_liters), TB_FIELD(body_hp))
TB_FIELDS(Hitch, TB_FIELD(vehicle_id), TB_FIELD(implement_id), TB_FIELD(seed_type), TB_FIELD(field_mode))
TB_FIELDS(VehicleUpgrade, TB_FIELD(vehicle_id), TB_FIELD(engine_pct), TB_FIELD(cargo_pct), TB_FIELD(tank_pct),
          TB_FIELD(paint_id), TB_FIELD(factory_paint))
TB_FIELDS(FarmParked, TB_FIELD(vehicle_id), TB_FIELD(x), TB_FIELD(y), TB_FIELD(z), TB_FIELD(rot_y), TB_FIELD(fuel_liters),
          TB_FIELD(body_hp))
TB_FIELDS(PlotParked, TB_FIELD(vehicle_id), TB_FIELD(slot_id), TB_FIELD(cell_x), TB_FIELD(cell_y), TB_FIELD(place_uid))
TB_FIELDS(DealerParked, TB_FIELD(user_id), TB_FIELD(vehicle_id), TB_FIELD(spawn_slot))
TB_FIELDS(WorldVehicle, TB_FIELD(user_id), TB_FIELD(vehicle_id), TB_FIELD(x), TB_FIELD(y), TB_FIELD(z), TB_FIELD(rot_y),
          TB_FIELD(paint_id), TB_FIELD(implement_id))
TB_FIELDS(WorldPet, TB_FIELD(user_id), TB_FIELD(co_owner_id), TB_FIELD(pet_id), TB_FIELD(pet_mode), TB_FIELD(follow_uid),
          TB_FIELD(slot_id), TB_FIELD(x), TB_FIELD(y), TB_FIELD(z))
TB_FIELDS(Delivery, TB_FIELD(delivery_id), TB_FIELD(slot_id), TB_FIELD(status), TB_FIELD(delivery_status),
          TB_FIELD(deliver_at), TB_FIELD(order_items), TB_FIELD(box_count), TB_FIELD(boxes_claimed), TB_FIELD(ship_gold),
          TB_FIELD(gold_spent))
TB_FIELDS(Friend, TB_FIELD(username), TB_FIELD(user_id), TB_FIELD(online))
TB_FIELDS(FriendRequest, TB_FIELD(from_name), TB_FIELD(from_user_id))
TB_FIELDS(RemotePlayer, TB_FIELD(user_id), TB_FIELD(username), TB_NAMED(platform, "feature"), TB_FIELD(x), TB_FIELD(y),
          TB_FIELD(z), TB_FIELD(rot_y), TB_FIELD(in_vehicle), TB_FIELD(sprinting), TB_FIELD(jumping), TB_FIELD(falling),
          TB_FIELD(talking), TB_FIELD(swimming), TB_FIELD(dive_pitch), TB_FIELD(strafe_lean), TB_FIELD(action_clip),
          TB_FIELD(action_seq), TB_FIELD(creator_sing), TB_FIELD(character_gender), TB_FIELD(vehicle_id),
          TB_FIELD(vehicle_steer), TB_FIELD(field_work), TB_FIELD(hitch_id), TB_FIELD(appearance), TB_FIELD(equipped_gear))
