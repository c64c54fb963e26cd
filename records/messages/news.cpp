/*
 * Lists for each record of the server's news which members are fields and under which name.
 * TB_FIELD goes by the member's own name, TB_NAMED gives another one, and the UP_TO forms take a
 * limit along. One name can serve unlike members: "msg" is `text` in Chat, `reason` in Kick and
 * `url` in DiscordUrl, so its meaning depends on the record, and the record on the op. A member
 * added to a struct in news.h needs an entry here to become a field.
 */
#include "records/messages/news.h"

// 256 << 10 is 262144. Two fields take this limit, `voice_data` of VoiceFrame and `payload` of
// VoiceSignal; the cave lists further down name their own limit of 100000.
static constexpr uint32_t LONG_TEXT = 256 << 10;

// clang-format off
#define TB_XYZ TB_FIELD(x), TB_FIELD(y), TB_FIELD(z)

// In this list and those below, the first argument is the struct and the rest are its members, so
// a renamed member has to be renamed here too. Where the field must keep its old name, TB_NAMED
// holds it: `repaired_pct` stays "engine_pct". AchievementUnlocked borrows nearly all its names
// from elsewhere, such as "item_id" for `achievement` and "qty" for `need`. TB_XYZ stands for
// three entries, so Answer, Chat, VoiceFrame and AdminTeleport give a place in the same way.
TB_FIELDS(TileChange, TB_FIELD(slot_id), TB_FIELD(cell_x), TB_FIELD(cell_y), TB_FIELD(tile_id), TB_FIELD(crop_type),
          TB_FIELD(crop_stage), TB_FIELD(planted_at))
TB_FIELDS(TreeChange, TB_FIELD(slot_id), TB_FIELD(cell_x), TB_FIELD(cell_y), TB_FIELD(remove), TB_FIELD(stage),
          TB_FIELD(tree_kind), TB_FIELD(planted_at), TB_FIELD(wood_left), TB_FIELD(last_collect_at))
TB_FIELDS(SpinReward, TB_FIELD(kind), TB_FIELD(qty), TB_FIELD(id))

TB_FIELDS(Answer,
    TB_FIELD(user_id), TB_FIELD(username), TB_FIELD(lobby_spectate), TB_FIELD(server_time), TB_FIELD(world_seed),
    TB_FIELD(game_version), TB_FIELD(force_update), TB_FIELD(server_name), TB_FIELD(max_players), TB_FIELD(registered),
    TB_FIELD(online), TB_FIELD(discord_login),

    TB_FIELD(is_admin), TB_FIELD(gold), TB_FIELD(xp), TB_FIELD(level), TB_FIELD(spins), TB_FIELD(spins_cap),
    TB_FIELD(next_regen_at), TB_FIELD(stars), TB_FIELD(newspaper_last_read), TB_FIELD(tutorial_hud_done),
    TB_FIELD(character_ready), TB_FIELD(character_gender), TB_FIELD(appearance), TB_FIELD(equipped_gear),
    TB_FIELD(wardrobe), TB_FIELD(outfits), TB_FIELD(inventory), TB_FIELD(hunger), TB_FIELD(stamina), TB_XYZ,
    TB_FIELD(rot_y), TB_FIELD(achievements), TB_FIELD(ach_ceremony_v), TB_FIELD(title_badge), TB_FIELD(title_label),
    TB_FIELD(active_quest), TB_FIELD(daily_quests), TB_FIELD(friends), TB_FIELD(friend_requests),

    TB_FIELD(properties), TB_FIELD(property), TB_FIELD(tile_patch), TB_FIELD(tile_patches), TB_FIELD(tree_patch),

    TB_FIELD(vehicles), TB_FIELD(vehicle_spawn), TB_FIELD(vehicle_cargo), TB_FIELD(farm_park), TB_FIELD(plot_park),
    TB_FIELD(vehicle_hitch), TB_FIELD(vehicle_hitches), TB_FIELD(vehicle_upgrade), TB_FIELD(vehicle_upgrades),
    TB_FIELD(fuel_liters), TB_FIELD(dealer_parking), TB_FIELD(world_vehicles), TB_FIELD(world_pets), TB_FIELD(pet_id),
    TB_FIELD(pet_mode), TB_FIELD(pet_owner_id), TB_FIELD(pet_co_owner_id), TB_FIELD(pet_follow_uid),

    TB_FIELD(players), TB_FIELD(market_stock), TB_FIELD(game_hour), TB_FIELD(world_phase), TB_FIELD(world_event), TB_FIELD(past_events),
    TB_FIELD(event_ends_at), TB_FIELD(restart_at), TB_FIELD(force_hour),

    TB_FIELD(deliveries), TB_FIELD(delivery_id), TB_FIELD(slot_id), TB_FIELD(delivery_status), TB_FIELD(status),
    TB_FIELD(deliver_at), TB_FIELD(order_items), TB_FIELD(box_count), TB_FIELD(boxes_claimed), TB_FIELD(box_index),
    TB_FIELD(ship_gold), TB_FIELD(gold_spent),

    TB_FIELD(msg), TB_FIELD(item_id), TB_FIELD(qty), TB_FIELD(gold_reward), TB_FIELD(finalize), TB_FIELD(wood_left),
    TB_NAMED(repaired_pct, "engine_pct"), TB_FIELD(place_uid), TB_FIELD(fuel_state), TB_FIELD(lit_at),
    TB_FIELD(craft_out_id), TB_FIELD(craft_out_qty), TB_FIELD(craft_ready_at), TB_FIELD(craft_started_at),
    TB_FIELD(reels), TB_FIELD(rewards), TB_FIELD(spoiled), TB_FIELD(garaged))

TB_FIELDS(AuthOk, TB_FIELD(token), TB_FIELD(user_id), TB_FIELD(username), TB_FIELD(lobby_spectate))
TB_FIELDS(Refusal, TB_FIELD(msg))
TB_FIELDS(UsernameCheck, TB_NAMED(result, "msg"))
TB_FIELDS(PasswordReset, TB_FIELD(username))
TB_FIELDS(DiscordUrl, TB_NAMED(url, "msg"), TB_FIELD(token))
TB_FIELDS(Kick, TB_NAMED(reason, "msg"))
TB_FIELDS(Announcement, TB_NAMED(kind, "channel"), TB_NAMED(text, "msg"), TB_FIELD(restart_at), TB_FIELD(server_time))
TB_FIELDS(Leave, TB_FIELD(user_id))
TB_FIELDS(SlotNews, TB_FIELD(slot_id))
TB_FIELDS(Chat, TB_FIELD(username), TB_NAMED(text, "msg"), TB_FIELD(user_id), TB_XYZ)
TB_FIELDS(VoiceFrame, TB_FIELD(user_id), TB_XYZ, TB_UP_TO(LONG_TEXT, voice_data))
TB_FIELDS(VoiceSignal, TB_FIELD(user_id), TB_NAMED(signal_type, "channel"), TB_NAMED_UP_TO(LONG_TEXT, payload, "msg"))
TB_FIELDS(TradeNews, TB_FIELD(user_id), TB_FIELD(target_user_id), TB_FIELD(username), TB_FIELD(target_username),
          TB_FIELD(offer_items), TB_FIELD(their_offer_items), TB_FIELD(offer_gold), TB_FIELD(their_offer_gold),
          TB_FIELD(you_confirmed), TB_FIELD(they_confirmed), TB_NAMED(reason, "msg"))
TB_FIELDS(AchievementUnlocked, TB_NAMED(achievement, "item_id"), TB_NAMED(label, "msg"), TB_NAMED(desc, "detail"),
          TB_NAMED(title, "feature"), TB_NAMED(icon, "ui_name"), TB_NAMED(need, "qty"), TB_FIELD(title_badge),
          TB_FIELD(title_label))
TB_FIELDS(ProgressBatch, TB_FIELD(achievements))
TB_FIELDS(PowerBill, TB_NAMED(text, "msg"), TB_NAMED(debt, "qty"))
TB_FIELDS(MechanicNews, TB_FIELD(busy), TB_FIELD(eta_sec), TB_FIELD(msg))
TB_FIELDS(CaveDigsState, TB_UP_TO(100000, cave_digs))
TB_FIELDS(CaveDug, TB_FIELD(cave_id), TB_UP_TO(100000, dig_cells))
TB_FIELDS(DeadRock, TB_FIELD(cave_id), TB_FIELD(rock_anchor), TB_FIELD(rock_path), TB_FIELD(rock_scale))
TB_FIELDS(CaveRocksState, TB_FIELD(cave_rocks))
TB_FIELDS(AdminPlayer, TB_FIELD(username), TB_FIELD(user_id), TB_FIELD(banned))
TB_FIELDS(AdminPlayers, TB_FIELD(players))
TB_FIELDS(AdminTeleport, TB_XYZ, TB_NAMED(note, "msg"))
