// Everything that the server says. Most of it is an Answer: a profile, the answer to an action and many notices carry
// the same members about the signed-in player, each only where it has something to say.
#pragma once

#include "records/past_event.h"
#include "records/messages/op.h"
#include "records/player.h"
#include "records/quest.h"

#include <string>
#include <vector>

// clang-format off
// The crop of one ground tile.
struct TileChange {
    // Starting at -1 keeps a record that names no place apart from one at slot 0, cell 0, 0.
    int32_t slot_id = -1, cell_x = -1, cell_y = -1;
    Id tile_id, crop_type;
    CropStage crop_stage = CropStage::none;
    int64_t planted_at = 0;
};
// Goes with the TB_FIELDS list in news.cpp. A member added to the struct alone is not in that
// list.
TB_RECORD(TileChange);
// Answer holds this as a Patch, unlike TileChange, so a tree's change may come in part. The
// numbers then mean little by themselves: `wood_left` is 0 both for a tree with no wood left and
// for a message that did not speak of it.
struct TreeChange {
    int32_t slot_id = -1, cell_x = -1, cell_y = -1;
    bool remove = false;
    TreeStage stage = TreeStage::sapling;
    Id tree_kind;
    int64_t planted_at = 0;
    int32_t wood_left = 0;
    int64_t last_collect_at = 0;
};
TB_RECORD(TreeChange);
struct SpinReward { std::string kind; int64_t qty = 0; Id id; };
TB_RECORD(SpinReward);

// One wide record serves many ops, from `welcome` and `pong` to all of ACTION_RESULTS, so a new
// member here is open to each of them. A plain Answer cannot show whether the server sent a value
// or the default stands: level 1 and hunger 100 are there without any message. Code that has to
// know must go by AnswerPatch.
struct Answer {
    // Session and server
    int64_t user_id = 0;
    std::string username;
    bool lobby_spectate = false;
    double server_time = 0;                  // unix seconds
    // Starting at -1 leaves 0 free to be a seed.
    int64_t world_seed = -1;
    std::string game_version;
    bool force_update = false;
    std::string server_name;
    int32_t max_players = 0, registered = 0, online = 0;
    Json discord_login;                      // there at all: the server knows that way of signing in

    // The account
    bool is_admin = false;
    int64_t gold = 0, xp = 0;
    int32_t level = 1;
    int64_t spins = 0;
    int32_t spins_cap = 50;
    int64_t next_regen_at = 0;               // when the next spin comes, unix seconds
    int32_t stars = 0;                       // the player's own review
    std::string newspaper_last_read;
    bool tutorial_hud_done = false;
    // True by default, so an answer that leaves it out does not read as a character still to be
    // made.
    bool character_ready = true;
    Gender character_gender = Gender::unknown;
    Appearance appearance;
    EquippedGear equipped_gear;
    // Both are separate fields and nothing here merges them, so a reader has to look at both.
    std::vector<Id> wardrobe, outfits;       // two names of one thing
    std::vector<ItemLine> inventory;
    float hunger = 100, stamina = 100;
    float x = 0, y = 0, z = 0, rot_y = 0;    // where the player stood last
    std::vector<AchievementProgress> achievements;
    int32_t ach_ceremony_v = 0;
    Id title_badge;
    std::string title_label;
    Quest active_quest;
    std::vector<Quest> daily_quests;
    std::vector<Friend> friends;
    std::vector<FriendRequest> friend_requests;

    // Plots. Each record says only what it carries: a stub leaves the interior lists out.
    std::vector<Patch<Property>> properties; // all of the town
    // A member left out of a partial record is no word that it is empty. Whoever applies this must
    // not clear the interior lists because a stub lacks them.
    Patch<Property> property;                // one, whole or in part
    TileChange tile_patch;
    // Carries several changes where `tile_patch` carries one. Each entry names its own slot and
    // cell, so it can be applied without the others.
    std::vector<TileChange> tile_patches;    // of one plot
    Patch<TreeChange> tree_patch;

    // Vehicles and pets
    std::vector<Id> vehicles;                // owned
    VehicleSpawn vehicle_spawn;
    std::vector<ItemLine> vehicle_cargo;
    std::vector<FarmParked> farm_park;
    std::vector<PlotParked> plot_park;
    Hitch vehicle_hitch;
    std::vector<Hitch> vehicle_hitches;
    VehicleUpgrade vehicle_upgrade;
    std::vector<VehicleUpgrade> vehicle_upgrades;
    float fuel_liters = 0;
    std::vector<DealerParked> dealer_parking;
    std::vector<WorldVehicle> world_vehicles;
    std::vector<WorldPet> world_pets;
    Id pet_id;
    // Starts as a real mode and not as an unknown one, so the mode alone does not show that the
    // message speaks of a pet.
    PetMode pet_mode = PetMode::plot;
    int64_t pet_owner_id = 0, pet_co_owner_id = 0, pet_follow_uid = 0;

    // The shared world
    std::vector<RemotePlayer> players;
    std::vector<ItemLine> market_stock;
    int32_t game_hour = 12;
    Id world_phase, world_event;
    std::vector<PastEvent> past_events;      // and the one that goes on
    int64_t event_ends_at = 0;
    // Both forms of "none" have to be tested: an optional that holds 0 still counts as having a
    // value, so has_value() alone would take it for a planned restart.
    std::optional<int64_t> restart_at;  // none, or 0: no restart is planned
    // -1 lies outside the hours of a day, so hour 0 can still be forced.
    int32_t force_hour = -1;

    // Deliveries: all of them, or one told by the members that follow
    std::vector<Delivery> deliveries;
    int64_t delivery_id = 0;
    int32_t slot_id = -1;
    // Two fields of their own, not two names filled together here. Code that reads one does not
    // see what came in the other.
    Id delivery_status, status;
    int64_t deliver_at = 0;
    std::vector<ItemLine> order_items;
    // A message without these figures reads as three boxes with none claimed.
    int32_t box_count = 3, boxes_claimed = 0, box_index = 0;
    int64_t ship_gold = 0, gold_spent = 0;

    // What was done
    std::string msg;                         // a notice, or a word that tells two cases apart
    Id item_id;
    int64_t qty = 0, gold_reward = 0;
    bool finalize = false;                   // the last of several refuelling steps
    int32_t wood_left = 0;
    // The field is called "engine_pct", so a search through messages for the member's name finds
    // nothing.
    int32_t repaired_pct = 0;
    int64_t place_uid = 0;                   // of the craft station
    // Starts as the id "none" and not as an empty Id, so a test for an empty id does not find this
    // default.
    Id fuel_state = id("none");
    int64_t lit_at = 0;
    Id craft_out_id;
    int32_t craft_out_qty = 0;
    int64_t craft_ready_at = 0, craft_started_at = 0;
    std::vector<std::string> reels;          // of the prize wheel, left to right
    std::vector<SpinReward> rewards;
    std::vector<ItemLine> spoiled;           // what `msg` names, for whoever reads another language
    Id garaged;                              // a car that went there while its owner was away
};
TB_RECORD(Answer);
using AnswerPatch = Patch<Answer>;

// Answer repeats the other three members but has no token, so the token has to be kept from here.
struct AuthOk { std::string token; int64_t user_id = 0; std::string username; bool lobby_spectate = false; };
// Serves both `error` and `admin_err`. The default gives the player something to read when the
// refusal comes without words.
struct Refusal { std::string msg = "unknown error"; };
// The default differs from "available", so an answer without a result does not pass the name as
// free.
struct UsernameCheck { std::string result = "error"; };      // "available", or why not
struct PasswordReset { std::string username; };
struct DiscordUrl { std::string url, token; };
// The default is itself a reason: a kick that names none reads as a session replaced by another.
struct Kick { std::string reason = "session_replaced"; };
// Both times come from the server, so their difference does not hang on the player's clock: a
// restart at 1600 with a server time of 1000 leaves 600 seconds.
struct Announcement {
    std::string kind = "info";               // "restart", "restart_cancel" or any other
    std::string text;
    std::optional<int64_t> restart_at;
    double server_time = 0;
};
struct Leave { int64_t user_id = 0; };
struct SlotNews { int32_t slot_id = -1; };
// Nearby, town and whispered chat share this record and nothing in it tells them apart; only the
// op does. A place of 0, 0, 0 may also mean that none was sent.
struct Chat { std::string username = "?", text; int64_t user_id = 0; float x = 0, y = 0, z = 0; };
struct VoiceFrame { int64_t user_id = 0; float x = 0, y = 0, z = 0; std::string voice_data; };  // base64
struct VoiceSignal { int64_t user_id = 0; std::string signal_type, payload; };
// Told from the receiver's side: `offer_items` and `you_confirmed` are his own, the `their_` and
// `they_` members the partner's. The two players therefore need mirrored messages about one trade.
struct TradeNews {
    int64_t user_id = 0, target_user_id = 0;
    std::string username, target_username;
    std::vector<ItemLine> offer_items, their_offer_items;
    int64_t offer_gold = 0, their_offer_gold = 0;
    bool you_confirmed = false, they_confirmed = false;
    std::string reason;                      // why it closed
};
// Only the C++ names speak of achievements. In messages the members go by borrowed names such as
// "detail" for `desc` and "ui_name" for `icon`, listed in news.cpp.
struct AchievementUnlocked {
    Id achievement;
    std::string label, desc, title, icon;
    int64_t need = 0;
    Id title_badge;                          // the title worn from now on
    std::string title_label;
};
// Holds patches, where Answer has whole AchievementProgress records, so an entry may name just
// what has moved and has to be merged into the known list.
struct ProgressBatch { std::vector<Patch<AchievementProgress>> achievements; };
struct PowerBill { std::string text; int64_t debt = 0; };
struct MechanicNews { bool busy = false; float eta_sec = 0; std::string msg; };
// Brings the digs of many caves at once, where CaveDug brings the cells of one. Both lists have
// the same limit of 100000 in news.cpp, so change them together.
struct CaveDigsState { Dictionary<std::vector<int32_t>> cave_digs; };
struct CaveDug { std::string cave_id; std::vector<int32_t> dig_cells; };
// In spite of its name it also tells of a rock that comes back: `cave_rock_break` and
// `cave_rock_respawn` both carry it. The scale starts at 1, so a rock sent without one does not
// shrink to nothing.
struct DeadRock { std::string cave_id; int32_t rock_anchor = -1; std::string rock_path; float rock_scale = 1; };
struct CaveRocksState { std::vector<DeadRock> cave_rocks; };
struct AdminPlayer { std::string username = "?"; int64_t user_id = 0; bool banned = false; };
// Answer has a field `players` too, but of RemotePlayer. The op decides which record is meant, so
// the two must not be read through each other.
struct AdminPlayers { std::vector<AdminPlayer> players; };
struct AdminTeleport { float x = 0, y = 0, z = 0; std::string note; };

// A new record of news goes into this list to get its TB_RECORD; its TB_FIELDS in news.cpp is
// still written by hand. Answer and the change records are absent because each has its TB_RECORD
// right after its struct, and a second entry here would repeat it. The macro stays defined after
// use, so other code can walk the same list.
#define TB_EACH_NEWS(X)                                                                                                \
    X(AuthOk) X(Refusal) X(UsernameCheck) X(PasswordReset) X(DiscordUrl) X(Kick) X(Announcement) X(Leave) X(SlotNews)  \
    X(Chat) X(VoiceFrame) X(VoiceSignal) X(TradeNews) X(AchievementUnlocked) X(ProgressBatch) X(PowerBill)             \
    X(MechanicNews) X(CaveDigsState) X(CaveDug) X(DeadRock) X(CaveRocksState) X(AdminPlayer) X(AdminPlayers)           \
    X(AdminTeleport)
#define TB_DECLARE(T) TB_RECORD(T);
TB_EACH_NEWS(TB_DECLARE)
#undef TB_DECLARE

namespace Say {

// Each constant ties the word in a message to the record it carries, so the type follows from the
// op. The compiler does not compare the string with the constant's name: a misspelt string still
// builds and simply names another message.
inline constexpr Op<AuthOk> auth_ok{"auth_ok"};
inline constexpr Op<Answer> welcome{"welcome"};              // the whole profile, after signing in
inline constexpr Op<Answer> sync{"sync"};                    // the same, when asked for
inline constexpr Op<Refusal> error{"error"};
inline constexpr Op<UsernameCheck> username_check{"username_check"};
inline constexpr Op<PasswordReset> password_reset_ok{"password_reset_ok"};
inline constexpr Op<DiscordUrl> discord_url{"discord_url"};
// Nothing as the record means the word itself is the whole message.
inline constexpr Op<Nothing> discord_pending{"discord_pending"};
inline constexpr Op<Nothing> logout_ok{"logout_ok"};
inline constexpr Op<Kick> session_kicked{"session_kicked"};
inline constexpr Op<Announcement> announce{"announce"};
inline constexpr Op<Answer> pong{"pong"};                    // with the server's figures

inline constexpr Op<RemotePlayer> presence_update{"presence_update"};
// Names the player by id alone, while `presence_update` brings a RemotePlayer; whoever keeps the
// players has to find them by that id.
inline constexpr Op<Leave> presence_leave{"presence_leave"};
inline constexpr Op<Chat> chat_nearby{"chat_nearby"};
inline constexpr Op<Chat> chat_town{"chat_town"};
inline constexpr Op<Chat> chat_whisper{"chat_whisper"};
inline constexpr Op<VoiceFrame> voice_nearby{"voice_nearby"};
inline constexpr Op<VoiceSignal> voice_rtc_signal{"voice_rtc_signal"};
inline constexpr Op<Answer> friends_ok{"friends_ok"};
inline constexpr Op<Answer> friend_ping{"friend_ping"};      // something changed: ask for the lists
inline constexpr Op<TradeNews> trade_invite{"trade_invite"};
inline constexpr Op<TradeNews> trade_invite_sent{"trade_invite_sent"};
inline constexpr Op<TradeNews> trade_update{"trade_update"};
inline constexpr Op<TradeNews> trade_closed{"trade_closed"};
inline constexpr Op<TradeNews> trade_gift_received{"trade_gift_received"};
// The one trade op with an Answer: the others tell of offers, while this one can bring the gold
// and inventory that result.
inline constexpr Op<Answer> trade_done{"trade_done"};

inline constexpr Op<Answer> item_spoil{"item_spoil"};
inline constexpr Op<Answer> eat_ok{"eat_ok"};
inline constexpr Op<Answer> discard_ok{"discard_ok"};
inline constexpr Op<Answer> vitals_sync{"vitals_sync"};
inline constexpr Op<PowerBill> power_bill_notice{"power_bill_notice"};
inline constexpr Op<Answer> level_up{"level_up"};
inline constexpr Op<Answer> milestone_ok{"milestone_ok"};
inline constexpr Op<Answer> quest_ok{"quest_ok"};
inline constexpr Op<Answer> tutorial_hud_ok{"tutorial_hud_ok"};
inline constexpr Op<Answer> spin_ok{"spin_ok"};
inline constexpr Op<Answer> outfit_ok{"outfit_ok"};
inline constexpr Op<Answer> appearance_ok{"appearance_ok"};
inline constexpr Op<Answer> character_ready_ok{"character_ready_ok"};
inline constexpr Op<AchievementUnlocked> achievement_unlocked{"achievement_unlocked"};
// Comes in a batch with partial entries, while `achievement_unlocked` tells of one achievement
// with the texts to show for it.
inline constexpr Op<ProgressBatch> achievement_progress{"achievement_progress"};
inline constexpr Op<Answer> title_equipped{"title_equipped"};
inline constexpr Op<Answer> newspaper_ok{"newspaper_ok"};
inline constexpr Op<Nothing> bug_report_ok{"bug_report_ok"};
inline constexpr Op<Answer> review_ok{"review_ok"};

inline constexpr Op<Answer> property_update{"property_update"};
// Brings only the slot and no plot, so the receiver has to go on with the copy it has.
inline constexpr Op<SlotNews> property_not_modified{"property_not_modified"};
inline constexpr Op<Answer> tick_plot_ok{"tick_plot_ok"};

inline constexpr Op<Answer> order_ok{"order_ok"};
inline constexpr Op<Answer> delivery_ready{"delivery_ready"};
inline constexpr Op<Answer> delivery_status{"delivery_status"};
inline constexpr Op<Nothing> delivery_none{"delivery_none"};
inline constexpr Op<Answer> delivery_claim_ok{"delivery_claim_ok"};

// Some ops share their name with a member of Answer: `market_stock`, `dealer_parking`,
// `world_vehicles`, `world_pets` and `delivery_status`. Inside Say the name is the op; the list or
// status itself is reached through the record.
inline constexpr Op<Answer> market_stock{"market_stock"};
inline constexpr Op<Answer> world_state{"world_state"};
inline constexpr Op<Answer> dealer_parking{"dealer_parking"};
inline constexpr Op<Answer> world_vehicles{"world_vehicles"};
inline constexpr Op<Answer> world_pets{"world_pets"};
inline constexpr Op<Answer> pet_ok{"pet_ok"};
// These two carry MechanicNews, while `vehicle_mechanic_ok` further down is an ordinary Answer
// among the action results. The three cannot share one handler by type.
inline constexpr Op<MechanicNews> vehicle_mechanic_accepted{"vehicle_mechanic_accepted"};
inline constexpr Op<MechanicNews> vehicle_mechanic_cancel{"vehicle_mechanic_cancel"};

// The state ops carry collections and the ops beside them single events: `cave_dig` names one
// cave's cells, and `cave_rock_break` one rock of those that `cave_rocks_state` lists.
inline constexpr Op<CaveDigsState> cave_digs_state{"cave_digs_state"};
inline constexpr Op<CaveDug> cave_dig{"cave_dig"};
inline constexpr Op<CaveRocksState> cave_rocks_state{"cave_rocks_state"};
inline constexpr Op<DeadRock> cave_rock_break{"cave_rock_break"};
inline constexpr Op<DeadRock> cave_rock_respawn{"cave_rock_respawn"};

inline constexpr Op<Answer> admin_ok{"admin_ok"};
inline constexpr Op<Refusal> admin_err{"admin_err"};
inline constexpr Op<AdminPlayers> admin_players{"admin_players"};
inline constexpr Op<AdminTeleport> admin_tp{"admin_tp"};

// Answers to actions. They are all handled alike.
inline constexpr Op<Answer> land_ok{"land_ok"}, rename_ok{"rename_ok"}, upgrade_ok{"upgrade_ok"},
    expansion_ok{"expansion_ok"}, fence_style_ok{"fence_style_ok"};
// An op added to these groups has to be entered in ACTION_RESULTS as well; declaring it does not
// put it there.
inline constexpr Op<Answer> sow_ok{"sow_ok"}, harvest_ok{"harvest_ok"}, place_ok{"place_ok"}, remove_ok{"remove_ok"},
    tile_repair_ok{"tile_repair_ok"};
inline constexpr Op<Answer> building_place_ok{"building_place_ok"}, building_remove_ok{"building_remove_ok"},
    building_repair_ok{"building_repair_ok"}, toggle_door_ok{"toggle_door_ok"}, paint_building_ok{"paint_building_ok"};
inline constexpr Op<Answer> paint_ok{"paint_ok"}, erase_paint_ok{"erase_paint_ok"};
inline constexpr Op<Answer> power_toggle_ok{"power_toggle_ok"}, power_auto_ok{"power_auto_ok"},
    generator_upgrade_ok{"generator_upgrade_ok"}, power_pay_ok{"power_pay_ok"};
inline constexpr Op<Answer> animal_place_ok{"animal_place_ok"}, animal_collect_ok{"animal_collect_ok"},
    animal_remove_ok{"animal_remove_ok"};
inline constexpr Op<Answer> tree_plant_ok{"tree_plant_ok"}, tree_chop_ok{"tree_chop_ok"},
    fruit_collect_ok{"fruit_collect_ok"}, mill_collect_ok{"mill_collect_ok"};
inline constexpr Op<Answer> shop_ok{"shop_ok"}, sell_ok{"sell_ok"}, deposit_ok{"deposit_ok"}, withdraw_ok{"withdraw_ok"},
    debug_ok{"debug_ok"}, cave_mine_ok{"cave_mine_ok"};
inline constexpr Op<Answer> vehicle_ok{"vehicle_ok"}, vehicle_load_ok{"vehicle_load_ok"},
    vehicle_unload_ok{"vehicle_unload_ok"}, vehicle_sell_ok{"vehicle_sell_ok"}, vehicle_refuel_ok{"vehicle_refuel_ok"},
    vehicle_fuel_can_ok{"vehicle_fuel_can_ok"}, vehicle_upgrade_ok{"vehicle_upgrade_ok"},
    vehicle_tow_ok{"vehicle_tow_ok"}, vehicle_body_repair_ok{"vehicle_body_repair_ok"},
    vehicle_mechanic_ok{"vehicle_mechanic_ok"}, field_work_ok{"field_work_ok"};
inline constexpr Op<Answer> implement_place_ok{"implement_place_ok"}, implement_remove_ok{"implement_remove_ok"},
    implement_hitch_ok{"implement_hitch_ok"}, implement_unhitch_ok{"implement_unhitch_ok"},
    planter_seed_ok{"planter_seed_ok"};
inline constexpr Op<Answer> craft_pot_ok{"craft_pot_ok"}, craft_sewing_ok{"craft_sewing_ok"},
    craft_collect_ok{"craft_collect_ok"};

// Holds every op declared from `land_ok` on. One that is declared but left out still compiles, yet
// code that walks this array passes it by. All elements are Op<Answer>, so an action answered with
// another record cannot stand here. The name's ending decides nothing: `eat_ok`, `spin_ok` and
// `order_ok` carry an Answer too, but are not in the array and need handling of their own.
inline constexpr Op<Answer> ACTION_RESULTS[] = {
    land_ok, rename_ok, upgrade_ok, expansion_ok, fence_style_ok,
    sow_ok, harvest_ok, place_ok, remove_ok, tile_repair_ok,
    building_place_ok, building_remove_ok, building_repair_ok, toggle_door_ok, paint_building_ok,
    paint_ok, erase_paint_ok,
    power_toggle_ok, power_auto_ok, generator_upgrade_ok, power_pay_ok,
    animal_place_ok, animal_collect_ok, animal_remove_ok,
    tree_plant_ok, tree_chop_ok, fruit_collect_ok, mill_collect_ok,
    shop_ok, sell_ok, deposit_ok, withdraw_ok, debug_ok, cave_mine_ok,
    vehicle_ok, vehicle_load_ok, vehicle_unload_ok, vehicle_sell_ok, vehicle_refuel_ok, vehicle_fuel_can_ok,
    vehicle_upgrade_ok, vehicle_tow_ok, vehicle_body_repair_ok, vehicle_mechanic_ok, field_work_ok,
    implement_place_ok, implement_remove_ok, implement_hitch_ok, implement_unhitch_ok, planter_seed_ok,
    craft_pot_ok, craft_sewing_ok, craft_collect_ok,
};

}  // namespace Say
