// Everything that a client asks of the server. Several requests share a record where they carry the same members.
// Nothing is promised by sending: the server checks every right and every rule itself.
#pragma once

#include "records/messages/op.h"
#include "records/player.h"

#include <optional>
#include <vector>

// clang-format off
// --- Account -------------------------------------------------------------------------------------------------------

struct SignIn {
    // Serves both login and reset_password, so the record alone doesn't tell whether the password
    // is to be compared or to be set; the op does.
    std::string username, password;
    std::optional<bool> lobby_spectate;      // online, but not in the world
};
struct Register {
    std::string username, password;
    Gender character_gender = Gender::male;
    Appearance appearance;
    // Starts as false, so acceptance has to be stated by the sender and never comes from a
    // default.
    bool tos_accepted = false;
    std::string tos_version, email;
};
struct Resume {
    std::string token;
    std::optional<bool> lobby_spectate;
};
// Both are plain strings, so a member with nothing to check is "" and can't be told from one that
// was left out.
struct CheckUsername { std::string username, email; };
struct DiscordLogin { std::optional<std::string> token; };
struct CompleteCharacter {
    Gender character_gender = Gender::male;
    Appearance appearance;
};
// A Patch, where Register and CompleteCharacter carry a whole Appearance. With a whole one, a
// member that the sender didn't touch would look like a wish to put it back to its default.
struct SetAppearance { Patch<Appearance> appearance; };  // only what is to change
struct OfGear { Id gear_id; };
// Taking gear off names the place on the body, while buying it and putting it on name the piece by
// its gear_id.
struct GearSlotName { std::string slot; };               // "helmet", "shirt", "gloves", "pants", "shoes" or "tool"

// --- Presence, talk, friends, trade --------------------------------------------------------------------------------

struct Presence {
    // Goes out as plain "x", "y" and "z" beside the other members, not as an object of its own.
    Vec3 position{0};                        // the vehicle's when driving
    float rot_y = 0;                         // radians
    bool in_vehicle = false, sprinting = false, jumping = false, falling = false, talking = false, swimming = false;
    float dive_pitch = 0, strafe_lean = 0;
    std::string action_clip;                 // the last gesture, and how many there were
    // The count tells a repeated gesture from one that is merely reported again: the same
    // action_clip with action_seq going from 4 to 5 is a new gesture, with 4 again it is the old
    // one.
    int64_t action_seq = 0;
    std::string creator_sing;
    Gender character_gender = Gender::male;
    Id vehicle_id;
    float vehicle_steer = 0;
    bool field_work = false;
    Id hitch_id;
    // Unset means that the look is as before, not that it is the default one, so a receiver has to
    // keep what it already knows.
    std::optional<Appearance> appearance;    // both only when the look changed
    std::optional<EquippedGear> equipped_gear;
    // Optional, where other records have a plain number from -1, since a presence need not concern
    // a plot at all.
    std::optional<int32_t> slot_id;          // a farm machine standing on the player's own plot
};
struct ChatSay {
    // The text is "msg" in JSON. VoiceSignalTo uses "msg" and "channel" as well, for its payload
    // and signal_type, so these names can't be read without knowing the op.
    std::string text, channel;               // "nearby", "town" or "whisper"
    std::optional<std::string> target_username;
};
// Base64 makes 4 characters of 3 bytes, so 3000 bytes of sound take 4000 characters here. That is
// why the table in requests.cpp gives this member LONG_TEXT.
struct VoiceChunk { std::string voice_data; };           // base64
struct VoiceSignalTo {
    int64_t target_user_id = 0;
    std::string signal_type, payload;
};
// For the answers to a friend request, for ending a friendship and for inviting to a trade. The
// request itself goes by name, with ToUsername.
struct ToUser { int64_t target_user_id = 0; };
struct ToUsername { std::string target_username; };
struct TradeOffer {
    // Names no partner: trade_invite did that with its target_user_id, and the later steps of a
    // trade rest on it. Gift has no such step before it and so carries the receiver itself.
    std::vector<ItemLine> offer_items;
    int64_t offer_gold = 0;
};
struct Gift {
    int64_t target_user_id = 0;
    std::vector<ItemLine> offer_items;
    int64_t offer_gold = 0;
};

// --- Goods and progress --------------------------------------------------------------------------------------------

struct OfItem { Id item_id; };
// With only an item_id given, the quantity is 1. DirectSell and StorageMove start at 0 instead, so
// there the sender must always fill it in.
struct ItemQty { Id item_id; int64_t qty = 1; };
struct DirectSell { Id item_id; int64_t qty = 0; std::string sell_site; };
struct ShopOrder { std::vector<ItemLine> order_items; };
// Claims one box of one delivery; three boxes take three messages with the same delivery_id.
struct ClaimBox { int64_t delivery_id = 0; int32_t box_index = 0; };
struct Spin {
    int32_t bet = 1;
    // A text, not an Id, though its JSON name is "item_id".
    std::optional<std::string> forced;       // "force_spins" or "force_jackpot"; for administrators
};
struct CeremonyDone { int32_t ach_ceremony_v = 0; };
struct NewspaperRead { std::string edition_id; };
struct PetClaim { Id pet_id; };
struct PetSetMode { std::string pet_mode; };
// Called "qty" in JSON. The type is signed, so the record itself doesn't keep out a negative
// amount.
struct AddGold { int64_t amount = 0; };
struct AdminCommand { std::string command; };

// --- A plot --------------------------------------------------------------------------------------------------------

struct OfSlot { int32_t slot_id = -1; };
struct SlotItem { int32_t slot_id = -1; Id item_id; };   // a facility, an expansion pack or a fence style
// The name may be left out when asking for land; RenamePlot has it as a plain string, as a rename
// without one would say nothing.
struct RequestLand { int32_t slot_id = -1; std::optional<std::string> plot_name; };
struct RenamePlot { int32_t slot_id = -1; std::string plot_name; };
// A client without a copy of the plot leaves revision unset. Sending 0 would instead claim that it
// has revision 0.
struct FetchPlot { int32_t slot_id = -1; std::optional<int64_t> revision; };  // which the client has already
// Requests are filled by position, as in {3, 10, 12} for slot 3, cell_x 10 and cell_y 12. All
// three have the same type, so changing their order here would still compile and would silently
// swap the values at every such place.
struct AtCell { int32_t slot_id = -1, cell_x = -1, cell_y = -1; };
// Begins like AtCell, so {slot_id, cell_x, cell_y} fills it too and leaves stack_idx unset.
struct AnimalAt { int32_t slot_id = -1, cell_x = -1, cell_y = -1; std::optional<int32_t> stack_idx; };  // which of several
struct ItemAtCell { int32_t slot_id = -1, cell_x = -1, cell_y = -1; Id item_id; };
// The seed stands between the slot and the cell, unlike in ItemAtCell, where the Id comes last.
struct ActionSow { int32_t slot_id = -1; Id seed_type; int32_t cell_x = -1, cell_y = -1; };
// {3} asks for all of plot 3, {3, 10, 12} for a single cell. A -1 wouldn't do for "no cell" here:
// it is a set value, and only an unset one means the whole plot.
struct ActionHarvest { int32_t slot_id = -1; std::optional<int32_t> cell_x, cell_y; };  // without a cell: the whole plot
struct PlaceTile { int32_t slot_id = -1, cell_x = -1, cell_y = -1; Id tile_id; int32_t rotation = 0; };
struct TileAt { int32_t slot_id = -1, cell_x = -1, cell_y = -1; std::string layer; };    // "ground", "wall" or ""
struct PlaceBuilding {
    int32_t slot_id = -1, cell_x = -1, cell_y = -1;
    Id building_id;
    int32_t rotation = 0, story = 0;
    // Mind the unit: rot_y is in degrees here but in radians in Presence and PlaceImplement. A
    // quarter turn is 90 here and about 1.571 there, so a value can't be passed from one to the
    // other as it is. The whole-number rotation above is a separate member.
    std::optional<float> x, y, z, rot_y;     // of a free placement: plot-local metres, degrees
};
struct BuildingAt {
    int32_t slot_id = -1, cell_x = -1, cell_y = -1;
    // One cell can hold several pieces, and the optional members narrow the choice: place_uid
    // names a single piece, the others tell apart pieces that share the cell. remove_building and
    // toggle_door both use this.
    std::optional<int64_t> place_uid;
    std::optional<Id> building_id;
    std::optional<int32_t> rotation;         // of equal walls around a cell
    std::optional<float> y;                  // of equal pieces on each other
};
struct PowerSwitch {
    int32_t slot_id = -1, cell_x = -1, cell_y = -1;
    // Travels as "qty", a number; as a bool it would no longer fit that member. The op says what
    // is switched, the power itself or its night automatic.
    int32_t on = 0;                          // 1 or 0
    std::optional<int64_t> place_uid;
    std::optional<Id> building_id;
};
// place_uid comes second, before the cell, so values laid out for AtCell don't fit by position.
// The cell starts at 0 here, not at -1, and therefore an unfilled one looks like cell 0, 0.
struct StationAt { int32_t slot_id = -1; int64_t place_uid = 0; int32_t cell_x = 0, cell_y = 0; };
struct CraftAt { int32_t slot_id = -1; int64_t place_uid = 0; int32_t cell_x = 0, cell_y = 0; Id recipe_id; };
// The quantity has no direction of its own: the same record puts goods in with deposit_storage and
// takes them out with withdraw_storage.
struct StorageMove { int32_t slot_id = -1; Id item_id; int64_t qty = 0; };

// Has no height, as paint lies on the ground. It is never a message by itself, only an element of
// paint_points.
struct PaintPoint { float x = 0, z = 0; };               // plot-local metres
// All cells of one message get the same texture; painting with two textures takes two messages.
struct PaintGround { int32_t slot_id = -1; Id texture_id; std::vector<Cell> paint_cells; };
// place_uid is a plain number here, not an optional as in BuildingAt, so the piece to paint is
// always named.
struct PaintBuilding { int32_t slot_id = -1, cell_x = -1, cell_y = -1; int64_t place_uid = 0; Id texture_id; };
struct PaintSpray {
    int32_t slot_id = -1;
    Id texture_id;
    std::vector<PaintPoint> paint_points;
    // Radius, shape and strength hold for all points of the message, so a stroke whose brush
    // changes on the way has to be split. The default of 1.1 gives a stamp 2.2 across.
    float paint_radius = 1.1f;
    StampShape paint_shape = StampShape::circle;
    float paint_strength = 1;
};
struct ErasePaint {                          // by cells, or by spraying
    int32_t slot_id = -1;
    // Either paint_cells is set, or paint_points together with paint_radius. The radius has no
    // default here, unlike in PaintSpray, so whoever erases by spraying must send it.
    std::optional<std::vector<Cell>> paint_cells;
    std::optional<std::vector<PaintPoint>> paint_points;
    std::optional<float> paint_radius;
};

// --- Vehicles ------------------------------------------------------------------------------------------------------

struct BuyVehicle { Id vehicle_id; std::optional<Id> paint_id; };
struct SpawnVehicle {
    Id vehicle_id;
    Vec3 position{0};
    float rot_y = 0;
    bool at_dealer = false;
    std::optional<bool> at_plot_park;        // with the parking building that follows
    // These and place_uid say which parking building is meant and go with at_plot_park. They are
    // optional since a vehicle that appears elsewhere has no such building, and a -1 would be a
    // set value.
    std::optional<int32_t> slot_id, cell_x, cell_y;
    std::optional<int64_t> place_uid;
};
struct DespawnVehicle {
    // No vehicle_id is carried: the request is about the vehicle that is out, which the receiver
    // has to know already.
    std::optional<bool> at_plot_park;
    std::optional<int32_t> slot_id, cell_x, cell_y;
    std::optional<int64_t> place_uid;
};
struct FieldWork {
    int32_t slot_id = -1, cell_x = -1, cell_y = -1;
    // One mode holds for the whole message, so plowing some cells and sowing others takes two.
    std::string field_mode;                  // "plow", "clear", "harvest" or "sow"
    std::optional<std::vector<Cell>> field_cells;
};
struct PlaceImplement { int32_t slot_id = -1; Id item_id; Vec3 position{0}; float rot_y = 0; };  // plot-local, radians
struct VehicleHitch {
    int32_t slot_id = -1;
    // Starts as true, while the member of the same name in Presence starts as false. VehicleLoad,
    // VehicleUnload and VehicleSell share this default, so a request made on foot must set it to
    // false itself.
    bool in_vehicle = true;
    Vec3 position{0};
    float rot_y = 0;
    int64_t place_uid = 0;
};
// Carries no place_uid, unlike VehicleHitch: it tells where the implement is to stand, not which
// one it is.
struct VehicleUnhitch { int32_t slot_id = -1; Vec3 position{0}; float rot_y = 0; };
// The seed comes first and the slot second, the reverse of ActionSow.
struct PlanterSeed { Id seed_type; int32_t slot_id = -1; };
// Which vehicle is named only where it is another than the one that is out.
struct Refuel { int64_t gold_spent = 0; float fuel_liters = 0; bool finalize = false; std::optional<Id> vehicle_id; };
// Whole liters, called "qty" in JSON, where Refuel has a fraction under "fuel_liters".
struct FuelCan { int32_t liters = 0; bool finalize = false; std::optional<Id> vehicle_id; };
struct FuelLevel { float fuel_liters = 0; };
struct BodyLevel { int32_t body_hp = 0; };
struct VehicleTow { Vec3 position{0}; float rot_y = 0; };
// One line of a load or a sale. packs starts at 0, so a line with only an item_id moves nothing.
struct CargoPacks { Id item_id; int32_t packs = 0; };
struct VehicleLoad {
    int32_t slot_id = -1;
    std::vector<CargoPacks> loads;
    std::string load_source;                 // "warehouse" or "silo"
    bool in_vehicle = true;
};
// Has no list of loads, so it can't ask for a part of the cargo.
struct VehicleUnload { int32_t slot_id = -1; bool in_vehicle = true; };
struct VehicleSell {
    std::vector<CargoPacks> loads;
    std::string sell_site;
    bool in_vehicle = true;
    std::optional<int64_t> gold;             // what it was worth while the player waited
};

// --- Caves ---------------------------------------------------------------------------------------------------------

struct CaveDig { std::string cave_id; std::vector<int32_t> dig_cells; Vec3 position{0}; };
struct AtPoint { Vec3 position{0}; };
struct CaveRock {
    std::string cave_id;
    int32_t rock_anchor = -1;                // the rock's number within its cave
    std::string rock_path;
    float rock_scale = 1;
    // Separate optionals instead of a Vec3, as the place may be left out. In JSON they have the
    // same names that a position gets elsewhere.
    std::optional<float> x, y, z;            // where it stood
};

// --- How the client fares ------------------------------------------------------------------------------------------

struct ClientInfo {
    std::string platform, os, renderer, locale, client_ver;
    int32_t window_w = 0, window_h = 0;
    // Called "feature" in JSON.
    std::string kind;                        // "web" or "desktop"
};
struct ClientPerf { float fps = 0; std::string platform; };
struct ClientScreen { std::string screen; };
struct ClientUi { std::string ui_kind, ui_name; std::optional<std::string> detail; };
struct ClientFtue { std::string stage; std::optional<int64_t> duration_ms; };
struct BugReport { std::string text; };
// stars is 0 until it is set, and the type sets no upper end, so the range has to be checked by
// the receiver.
struct Review { int32_t stars = 0; std::string comment; };

// Calls X once for each record above. A new request struct has to be added here, as its table in
// requests.cpp defines what the expansion below declares. The backslash must stay the last
// character of each line but the final one, or the macro ends early.
#define TB_EACH_REQUEST(X)                                                                                             \
    X(SignIn) X(Register) X(Resume) X(CheckUsername) X(DiscordLogin) X(CompleteCharacter) X(SetAppearance) X(OfGear)   \
    X(GearSlotName) X(Presence) X(ChatSay) X(VoiceChunk) X(VoiceSignalTo) X(ToUser) X(ToUsername) X(TradeOffer)        \
    X(Gift) X(OfItem) X(ItemQty) X(DirectSell) X(ShopOrder) X(ClaimBox) X(Spin) X(CeremonyDone) X(NewspaperRead)       \
    X(PetClaim) X(PetSetMode) X(AddGold) X(AdminCommand) X(OfSlot) X(SlotItem) X(RequestLand) X(RenamePlot)            \
    X(FetchPlot) X(AtCell) X(AnimalAt) X(ItemAtCell) X(ActionSow) X(ActionHarvest) X(PlaceTile) X(TileAt)               \
    X(PlaceBuilding)                                                                                                   \
    X(BuildingAt) X(PowerSwitch) X(StationAt) X(CraftAt) X(StorageMove) X(PaintPoint) X(PaintGround) X(PaintBuilding)  \
    X(PaintSpray) X(ErasePaint) X(BuyVehicle) X(SpawnVehicle) X(DespawnVehicle) X(FieldWork) X(PlaceImplement)         \
    X(VehicleHitch) X(VehicleUnhitch) X(PlanterSeed) X(Refuel) X(FuelCan) X(FuelLevel) X(BodyLevel) X(VehicleTow)      \
    X(CargoPacks) X(VehicleLoad) X(VehicleUnload) X(VehicleSell) X(CaveDig) X(AtPoint) X(CaveRock)   \
    X(ClientInfo) X(ClientPerf) X(ClientScreen) X(ClientUi) X(ClientFtue) X(BugReport) X(Review)
#define TB_DECLARE(T) TB_RECORD(T);
// Declares the records before anything can use them with the JSON functions: a template
// specialization has to be declared before its first use.
TB_EACH_REQUEST(TB_DECLARE)
#undef TB_DECLARE

namespace Ask {

// Answered by "auth_ok" and "welcome", or by "error".
inline constexpr Op<SignIn> login{"login"};
// Named register_user since register is a reserved word in C++; on the line the op is plain
// "register".
inline constexpr Op<Register> register_user{"register"};
inline constexpr Op<Resume> resume{"resume"};
inline constexpr Op<SignIn> reset_password{"reset_password"};
inline constexpr Op<CheckUsername> check_username{"check_username"};
inline constexpr Op<DiscordLogin> discord_login{"discord_login"};
inline constexpr Op<Nothing> logout{"logout"};
// With Nothing as its record the whole message is {"op":"ping"}.
inline constexpr Op<Nothing> ping{"ping"};
inline constexpr Op<Nothing> sync{"sync"};
inline constexpr Op<CompleteCharacter> complete_character{"complete_character"};
inline constexpr Op<SetAppearance> set_appearance{"set_appearance"};
inline constexpr Op<OfGear> buy_gear{"buy_gear"};
inline constexpr Op<OfGear> equip_gear{"equip_gear"};
inline constexpr Op<GearSlotName> unequip_gear{"unequip_gear"};
inline constexpr Op<OfItem> equip_tool{"equip_tool"};
inline constexpr Op<Nothing> unequip_tool{"unequip_tool"};

inline constexpr Op<Presence> presence{"presence"};
inline constexpr Op<ChatSay> chat_say{"chat_say"};
inline constexpr Op<VoiceChunk> voice_chunk{"voice_chunk"};
inline constexpr Op<VoiceSignalTo> voice_rtc_signal{"voice_rtc_signal"};
inline constexpr Op<ToUsername> friend_request{"friend_request"};
inline constexpr Op<ToUser> friend_accept{"friend_accept"};
inline constexpr Op<ToUser> friend_decline{"friend_decline"};
inline constexpr Op<ToUser> friend_remove{"friend_remove"};
inline constexpr Op<Nothing> friends_list{"friends_list"};
inline constexpr Op<ToUser> trade_invite{"trade_invite"};
// This and the other trade steps without members don't say which trade is meant, so the receiver
// must know it from the sender.
inline constexpr Op<Nothing> trade_accept{"trade_accept"};
inline constexpr Op<Nothing> trade_decline{"trade_decline"};
inline constexpr Op<TradeOffer> trade_set_offer{"trade_set_offer"};
inline constexpr Op<Nothing> trade_confirm{"trade_confirm"};
inline constexpr Op<Nothing> trade_unconfirm{"trade_unconfirm"};
inline constexpr Op<Nothing> trade_cancel{"trade_cancel"};
inline constexpr Op<Gift> trade_gift{"trade_gift"};

inline constexpr Op<OfItem> action_eat{"action_eat"};
inline constexpr Op<ItemQty> action_discard{"action_discard"};
inline constexpr Op<ItemQty> shop_buy{"shop_buy"};
inline constexpr Op<ShopOrder> shop_order{"shop_order"};
inline constexpr Op<Nothing> delivery_poll{"delivery_poll"};
inline constexpr Op<ClaimBox> claim_delivery_box{"claim_delivery_box"};
inline constexpr Op<ItemQty> town_sell{"town_sell"};
inline constexpr Op<DirectSell> direct_sell{"direct_sell"};
inline constexpr Op<Spin> spin{"spin"};
inline constexpr Op<Nothing> tutorial_hud_done{"tutorial_hud_done"};
inline constexpr Op<Nothing> tutorial_arrive{"tutorial_arrive"};
inline constexpr Op<Nothing> tutorial_board{"tutorial_board"};
inline constexpr Op<OfItem> equip_title{"equip_title"};
inline constexpr Op<CeremonyDone> ach_ceremony_done{"ach_ceremony_done"};
inline constexpr Op<NewspaperRead> newspaper_read{"newspaper_read"};
inline constexpr Op<PetClaim> pet_claim{"pet_claim"};
inline constexpr Op<PetSetMode> pet_set_mode{"pet_set_mode"};
inline constexpr Op<ToUsername> pet_share{"pet_share"};
inline constexpr Op<Nothing> pet_unshare{"pet_unshare"};
inline constexpr Op<AddGold> debug_add_gold{"debug_add_gold"};
inline constexpr Op<AdminCommand> admin_cmd{"admin_cmd"};

inline constexpr Op<FetchPlot> fetch_plot{"fetch_plot"};
inline constexpr Op<RequestLand> request_land{"request_land"};
inline constexpr Op<RenamePlot> rename_plot{"rename_plot"};
inline constexpr Op<ActionSow> action_sow{"action_sow"};
inline constexpr Op<ActionHarvest> action_harvest{"action_harvest"};
inline constexpr Op<PlaceTile> place_tile{"place_tile"};
inline constexpr Op<TileAt> remove_tile{"remove_tile"};
inline constexpr Op<TileAt> repair_tile{"repair_tile"};
// Shares its record with plant_tree; item_id is an animal here and a tree there, and only the op
// tells them apart.
inline constexpr Op<ItemAtCell> place_animal{"place_animal"};
inline constexpr Op<AnimalAt> collect_animal{"collect_animal"};
inline constexpr Op<AnimalAt> remove_animal{"remove_animal"};
inline constexpr Op<PlaceBuilding> place_building{"place_building"};
inline constexpr Op<BuildingAt> remove_building{"remove_building"};
inline constexpr Op<AtCell> repair_building{"repair_building"};
inline constexpr Op<BuildingAt> toggle_door{"toggle_door"};
inline constexpr Op<PowerSwitch> power_toggle{"power_toggle"};
inline constexpr Op<PowerSwitch> power_auto_night{"power_auto_night"};
inline constexpr Op<OfSlot> generator_upgrade{"generator_upgrade"};
inline constexpr Op<OfSlot> power_pay_bill{"power_pay_bill"};
inline constexpr Op<SlotItem> upgrade_facility{"upgrade_facility"};
inline constexpr Op<SlotItem> buy_plot_expansion{"buy_plot_expansion"};
inline constexpr Op<SlotItem> buy_plot_fence_style{"buy_plot_fence_style"};
inline constexpr Op<ItemAtCell> plant_tree{"plant_tree"};
inline constexpr Op<AtCell> chop_tree{"chop_tree"};
inline constexpr Op<AtCell> collect_fruit{"collect_fruit"};
inline constexpr Op<AtCell> collect_mill{"collect_mill"};
inline constexpr Op<StationAt> craft_pot_fuel{"craft_pot_fuel"};
inline constexpr Op<CraftAt> craft_pot_cook{"craft_pot_cook"};
inline constexpr Op<CraftAt> craft_sewing{"craft_sewing"};
inline constexpr Op<StationAt> collect_craft{"collect_craft"};
inline constexpr Op<StorageMove> deposit_storage{"deposit_storage"};
inline constexpr Op<StorageMove> withdraw_storage{"withdraw_storage"};
inline constexpr Op<PaintGround> paint_ground{"paint_ground"};
inline constexpr Op<PaintBuilding> paint_building{"paint_building"};
inline constexpr Op<PaintSpray> paint_spray{"paint_spray"};
inline constexpr Op<ErasePaint> erase_paint{"erase_paint"};

inline constexpr Op<BuyVehicle> buy_vehicle{"buy_vehicle"};
inline constexpr Op<SpawnVehicle> spawn_vehicle{"spawn_vehicle"};
inline constexpr Op<DespawnVehicle> despawn_vehicle{"despawn_vehicle"};
inline constexpr Op<FieldWork> vehicle_field_work{"vehicle_field_work"};
inline constexpr Op<PlaceImplement> place_implement{"place_implement"};
inline constexpr Op<VehicleHitch> vehicle_hitch{"vehicle_hitch"};
inline constexpr Op<VehicleUnhitch> vehicle_unhitch{"vehicle_unhitch"};
inline constexpr Op<PlanterSeed> planter_set_seed{"planter_set_seed"};
inline constexpr Op<Refuel> vehicle_refuel{"vehicle_refuel"};
inline constexpr Op<FuelCan> vehicle_fuel_can{"vehicle_fuel_can"};
inline constexpr Op<FuelLevel> vehicle_fuel_sync{"vehicle_fuel_sync"};
inline constexpr Op<BodyLevel> vehicle_hp_sync{"vehicle_hp_sync"};
inline constexpr Op<Nothing> vehicle_body_repair{"vehicle_body_repair"};
inline constexpr Op<VehicleTow> vehicle_tow{"vehicle_tow"};
inline constexpr Op<Nothing> vehicle_mechanic_call{"vehicle_mechanic_call"};
// Its record comes with the included headers, so it isn't listed in TB_EACH_REQUEST.
inline constexpr Op<VehicleUpgrade> vehicle_upgrade{"vehicle_upgrade"};
inline constexpr Op<VehicleLoad> vehicle_load{"vehicle_load"};
inline constexpr Op<VehicleUnload> vehicle_unload{"vehicle_unload"};
inline constexpr Op<VehicleSell> vehicle_sell_cargo{"vehicle_sell_cargo"};

inline constexpr Op<CaveDig> cave_dig{"cave_dig"};
// Sends only a point, with no cave and no rock; cave_rock_break names both.
inline constexpr Op<AtPoint> cave_rock_chip{"cave_rock_chip"};
inline constexpr Op<CaveRock> cave_rock_break{"cave_rock_break"};

inline constexpr Op<ClientInfo> client_info{"client_info"};
inline constexpr Op<ClientPerf> client_perf{"client_perf"};
inline constexpr Op<ClientScreen> client_screen{"client_screen"};
inline constexpr Op<ClientUi> client_ui{"client_ui"};
inline constexpr Op<ClientFtue> client_ftue{"client_ftue"};
inline constexpr Op<BugReport> bug_report{"bug_report"};
inline constexpr Op<Review> review_submit{"review_submit"};

}  // namespace Ask
