/*
 * Ties the members of the request records to their names in the JSON text, one table for each
 * record. Where TB_FIELD is used the two names are the same; TB_NAMED gives a JSON name of its
 * own, so the C++ member can be renamed freely while the quoted name must stay what both sides of
 * the line use. Several members share such a name across records: "msg" is the text of a chat
 * line, a bug report and an admin command, and "item_id" may be a building, a recipe or a texture.
 * Only the op, and with it the record, says which is meant.
 */
#include "records/messages/requests.h"

// 256 << 10 is 262144. It goes with the four members that may run long: voice data, the payload of
// a voice signal, the text of a bug report and the comment of a review. Another member that has to
// carry long text needs TB_UP_TO or TB_NAMED_UP_TO with it too, as plain TB_FIELD and TB_NAMED
// name no size.
static constexpr uint32_t LONG_TEXT = 256 << 10;

// clang-format off
#define TB_POSITION TB_NAMED(position.x, "x"), TB_NAMED(position.y, "y"), TB_NAMED(position.z, "z")
// Expands to three entries, so a record that uses it must have members with just these names.
// Their type is left open: AtCell has plain numbers, SpawnVehicle and DespawnVehicle have
// optionals. StationAt and CraftAt write the entries out, since place_uid stands between the slot
// and the cell there, and ActionSow does so for its seed_type. TB_POSITION works alike but reaches
// into a Vec3, which puts x, y and z directly beside the other members; a record that uses it
// can't have an x, y or z of its own as well.
#define TB_CELL TB_FIELD(slot_id), TB_FIELD(cell_x), TB_FIELD(cell_y)

// The entries follow the order of the members in requests.h. A member added to a struct there
// needs its entry here too, and a new struct needs both a table here and a place in
// TB_EACH_REQUEST. Records that are only parts of others, such as PaintPoint and CargoPacks, have
// tables for the same reason: they are the elements of lists inside a request.
TB_FIELDS(SignIn, TB_FIELD(username), TB_FIELD(password), TB_FIELD(lobby_spectate))
TB_FIELDS(Register, TB_FIELD(username), TB_FIELD(password), TB_FIELD(character_gender), TB_FIELD(appearance),
          TB_FIELD(tos_accepted), TB_FIELD(tos_version), TB_FIELD(email))
TB_FIELDS(Resume, TB_FIELD(token), TB_FIELD(lobby_spectate))
TB_FIELDS(CheckUsername, TB_FIELD(username), TB_FIELD(email))
TB_FIELDS(DiscordLogin, TB_FIELD(token))
TB_FIELDS(CompleteCharacter, TB_FIELD(character_gender), TB_FIELD(appearance))
TB_FIELDS(SetAppearance, TB_FIELD(appearance))
TB_FIELDS(OfGear, TB_FIELD(gear_id))
TB_FIELDS(GearSlotName, TB_FIELD(slot))

TB_FIELDS(Presence, TB_POSITION, TB_FIELD(rot_y), TB_FIELD(in_vehicle), TB_FIELD(sprinting), TB_FIELD(jumping),
          TB_FIELD(falling), TB_FIELD(talking), TB_FIELD(swimming), TB_FIELD(dive_pitch), TB_FIELD(strafe_lean),
          TB_FIELD(action_clip), TB_FIELD(action_seq), TB_FIELD(creator_sing), TB_FIELD(character_gender),
          TB_FIELD(vehicle_id), TB_FIELD(vehicle_steer), TB_FIELD(field_work), TB_FIELD(hitch_id), TB_FIELD(appearance),
          TB_FIELD(equipped_gear), TB_FIELD(slot_id))
TB_FIELDS(ChatSay, TB_NAMED(text, "msg"), TB_FIELD(channel), TB_FIELD(target_username))
TB_FIELDS(VoiceChunk, TB_UP_TO(LONG_TEXT, voice_data))
TB_FIELDS(VoiceSignalTo, TB_FIELD(target_user_id), TB_NAMED(signal_type, "channel"), TB_NAMED_UP_TO(LONG_TEXT, payload, "msg"))
TB_FIELDS(ToUser, TB_FIELD(target_user_id))
TB_FIELDS(ToUsername, TB_FIELD(target_username))
TB_FIELDS(TradeOffer, TB_FIELD(offer_items), TB_FIELD(offer_gold))
TB_FIELDS(Gift, TB_FIELD(target_user_id), TB_FIELD(offer_items), TB_FIELD(offer_gold))

TB_FIELDS(OfItem, TB_FIELD(item_id))
TB_FIELDS(ItemQty, TB_FIELD(item_id), TB_FIELD(qty))
TB_FIELDS(DirectSell, TB_FIELD(item_id), TB_FIELD(qty), TB_FIELD(sell_site))
TB_FIELDS(ShopOrder, TB_FIELD(order_items))
TB_FIELDS(ClaimBox, TB_FIELD(delivery_id), TB_FIELD(box_index))
TB_FIELDS(Spin, TB_FIELD(bet), TB_NAMED(forced, "item_id"))
TB_FIELDS(CeremonyDone, TB_FIELD(ach_ceremony_v))
TB_FIELDS(NewspaperRead, TB_NAMED(edition_id, "msg"))
TB_FIELDS(PetClaim, TB_FIELD(pet_id))
TB_FIELDS(PetSetMode, TB_FIELD(pet_mode))
TB_FIELDS(AddGold, TB_NAMED(amount, "qty"))
TB_FIELDS(AdminCommand, TB_NAMED(command, "msg"))

TB_FIELDS(OfSlot, TB_FIELD(slot_id))
TB_FIELDS(SlotItem, TB_FIELD(slot_id), TB_FIELD(item_id))
TB_FIELDS(RequestLand, TB_FIELD(slot_id), TB_FIELD(plot_name))
TB_FIELDS(RenamePlot, TB_FIELD(slot_id), TB_FIELD(plot_name))
TB_FIELDS(FetchPlot, TB_FIELD(slot_id), TB_FIELD(revision))
TB_FIELDS(AtCell, TB_CELL)
TB_FIELDS(AnimalAt, TB_CELL, TB_FIELD(stack_idx))
TB_FIELDS(ItemAtCell, TB_CELL, TB_FIELD(item_id))
TB_FIELDS(ActionSow, TB_FIELD(slot_id), TB_FIELD(seed_type), TB_FIELD(cell_x), TB_FIELD(cell_y))
TB_FIELDS(ActionHarvest, TB_CELL)
TB_FIELDS(PlaceTile, TB_CELL, TB_FIELD(tile_id), TB_FIELD(rotation))
TB_FIELDS(TileAt, TB_CELL, TB_FIELD(layer))
TB_FIELDS(PlaceBuilding, TB_CELL, TB_NAMED(building_id, "item_id"), TB_FIELD(rotation), TB_FIELD(story), TB_FIELD(x),
          TB_FIELD(y), TB_FIELD(z), TB_FIELD(rot_y))
TB_FIELDS(BuildingAt, TB_CELL, TB_FIELD(place_uid), TB_NAMED(building_id, "item_id"), TB_FIELD(rotation), TB_FIELD(y))
TB_FIELDS(PowerSwitch, TB_CELL, TB_NAMED(on, "qty"), TB_FIELD(place_uid), TB_NAMED(building_id, "item_id"))
TB_FIELDS(StationAt, TB_FIELD(slot_id), TB_FIELD(place_uid), TB_FIELD(cell_x), TB_FIELD(cell_y))
TB_FIELDS(CraftAt, TB_FIELD(slot_id), TB_FIELD(place_uid), TB_FIELD(cell_x), TB_FIELD(cell_y),
          TB_NAMED(recipe_id, "item_id"))
TB_FIELDS(StorageMove, TB_FIELD(slot_id), TB_FIELD(item_id), TB_FIELD(qty))

TB_FIELDS(PaintPoint, TB_FIELD(x), TB_FIELD(z))
TB_FIELDS(PaintGround, TB_FIELD(slot_id), TB_NAMED(texture_id, "item_id"), TB_FIELD(paint_cells))
TB_FIELDS(PaintBuilding, TB_CELL, TB_FIELD(place_uid), TB_NAMED(texture_id, "item_id"))
TB_FIELDS(PaintSpray, TB_FIELD(slot_id), TB_NAMED(texture_id, "item_id"), TB_FIELD(paint_points), TB_FIELD(paint_radius),
          TB_FIELD(paint_shape), TB_FIELD(paint_strength))
TB_FIELDS(ErasePaint, TB_FIELD(slot_id), TB_FIELD(paint_cells), TB_FIELD(paint_points), TB_FIELD(paint_radius))

TB_FIELDS(BuyVehicle, TB_FIELD(vehicle_id), TB_FIELD(paint_id))
TB_FIELDS(SpawnVehicle, TB_FIELD(vehicle_id), TB_POSITION, TB_FIELD(rot_y), TB_FIELD(at_dealer), TB_FIELD(at_plot_park),
          TB_CELL, TB_FIELD(place_uid))
TB_FIELDS(DespawnVehicle, TB_FIELD(at_plot_park), TB_CELL, TB_FIELD(place_uid))
TB_FIELDS(FieldWork, TB_CELL, TB_FIELD(field_mode), TB_FIELD(field_cells))
TB_FIELDS(PlaceImplement, TB_FIELD(slot_id), TB_FIELD(item_id), TB_POSITION, TB_FIELD(rot_y))
TB_FIELDS(VehicleHitch, TB_FIELD(slot_id), TB_FIELD(in_vehicle), TB_POSITION, TB_FIELD(rot_y), TB_FIELD(place_uid))
TB_FIELDS(VehicleUnhitch, TB_FIELD(slot_id), TB_POSITION, TB_FIELD(rot_y))
TB_FIELDS(PlanterSeed, TB_FIELD(seed_type), TB_FIELD(slot_id))
TB_FIELDS(Refuel, TB_FIELD(gold_spent), TB_FIELD(fuel_liters), TB_FIELD(finalize), TB_FIELD(vehicle_id))
TB_FIELDS(FuelCan, TB_NAMED(liters, "qty"), TB_FIELD(finalize), TB_FIELD(vehicle_id))
TB_FIELDS(FuelLevel, TB_FIELD(fuel_liters))
TB_FIELDS(BodyLevel, TB_FIELD(body_hp))
TB_FIELDS(VehicleTow, TB_POSITION, TB_FIELD(rot_y))
TB_FIELDS(CargoPacks, TB_FIELD(item_id), TB_FIELD(packs))
TB_FIELDS(VehicleLoad, TB_FIELD(slot_id), TB_FIELD(loads), TB_FIELD(load_source), TB_FIELD(in_vehicle))
TB_FIELDS(VehicleUnload, TB_FIELD(slot_id), TB_FIELD(in_vehicle))
TB_FIELDS(VehicleSell, TB_FIELD(loads), TB_FIELD(sell_site), TB_FIELD(in_vehicle), TB_FIELD(gold))

TB_FIELDS(CaveDig, TB_FIELD(cave_id), TB_FIELD(dig_cells), TB_POSITION)
TB_FIELDS(AtPoint, TB_POSITION)
TB_FIELDS(CaveRock, TB_FIELD(cave_id), TB_FIELD(rock_anchor), TB_FIELD(rock_path), TB_FIELD(rock_scale), TB_FIELD(x),
          TB_FIELD(y), TB_FIELD(z))

TB_FIELDS(ClientInfo, TB_FIELD(platform), TB_FIELD(os), TB_FIELD(renderer), TB_FIELD(locale), TB_FIELD(client_ver),
          TB_FIELD(window_w), TB_FIELD(window_h), TB_NAMED(kind, "feature"))
TB_FIELDS(ClientPerf, TB_FIELD(fps), TB_FIELD(platform))
TB_FIELDS(ClientScreen, TB_FIELD(screen))
TB_FIELDS(ClientUi, TB_FIELD(ui_kind), TB_FIELD(ui_name), TB_FIELD(detail))
TB_FIELDS(ClientFtue, TB_FIELD(stage), TB_FIELD(duration_ms))
TB_FIELDS(BugReport, TB_NAMED_UP_TO(LONG_TEXT, text, "msg"))
TB_FIELDS(Review, TB_FIELD(stars), TB_NAMED_UP_TO(LONG_TEXT, comment, "msg"))
