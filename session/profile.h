// The signed-in player (rules/own_player.h), with the requests about purse, bag, looks, needs and tasks, and what is told
// of them. Who only reads asks GameNet::me.
#pragma once

#include "base/signal.h"
#include "base/text.h"
#include "records/messages/news.h"
#include "rules/own_player.h"
#include "rules/player_view.h"

#include <optional>
#include <span>
#include <string>
#include <vector>

class GameNet;

class Profile : public OwnPlayer {
public:
    explicit Profile(GameNet& net) : _net(net) {}

    // Beside what an OwnPlayer is. Read freely; only the session writes.
    std::optional<Vec3> saved_spawn;  // where the player stood when last in the world
    float saved_rot_y = 0;            // radians

    PlayerView view() const;  // for the rules

    void set_preferred_seed(Id seed_id);  // kept on this device
    void request_eat(Id item_id);
    void request_discard(Id item_id, int64_t qty = 1);
    Id treat;              // when that is thrown away next, it was for the dog,
    Signal<> treat_given;  // which this tells in place of the notice
    void shop_buy(Id item_id, int64_t qty = 1);
    void town_sell(Id item_id, int64_t qty = 1);
    void direct_sell(Id item_id, int64_t qty, const std::string& sell_site = "");
    void request_spin(int bet = 1, const std::string& force_symbol = "");
    void equip_tool(Id item_id);
    void unequip_tool();
    void buy_gear(Id gear_id);
    void equip_gear(Id gear_id);
    void unequip_gear(const std::string& slot);
    void set_appearance(const Appearance& patch);  // empty ids change nothing
    void complete_character(Gender gender, const Appearance& look = {});
    void tutorial_hud_done_op();
    void tutorial_arrive();
    void tutorial_board();
    void debug_add_gold(int64_t amount = 1000);
    void send_admin_cmd(const std::string& command);

    // The first balances of a session arrive silently; each later change is told with its difference.
    Signal<int64_t, int64_t> gold_changed, xp_changed, spins_changed;
    Signal<int, int64_t> level_up;  // new level, gold earned
    Signal<const EquippedGear&> gear_changed;
    Signal<const Appearance&> appearance_changed;
    Signal<float, float> vitals_changed;  // hunger, stamina
    Signal<bool> admin_status_changed;
    Signal<const Quest&> quest_changed;
    Signal<const std::vector<Quest>&> daily_quests_changed;
    Signal<const Text&> tutorial_bridge;  // what the guide says after the tour of the HUD
    Signal<const std::vector<AdminPlayer>&> admin_players_updated;
    Signal<const Vec3&, const std::string&> admin_tp_requested;

    // --- For the session itself ---
    void start();
    void apply_account(AnswerPatch& news);                  // of a whole profile: purse, bag, clothes
    void apply_person(AnswerPatch& news, bool is_welcome);  // looks, place, needs
    void apply_balance(const AnswerPatch& news);            // gold, xp, level
    void apply_inventory(AnswerPatch& news);
    void apply_spins(const AnswerPatch& news);
    void apply_quests(AnswerPatch& news);
    void apply_gear(AnswerPatch& news);
    void set_gold(int64_t value) { set_stat(gold, value, gold_changed); }
    void reset();

private:
    void hear_of_body();  // what it eats, carries and needs
    void hear_of_progress();
    void hear_of_looks();
    void hear_of_keepers();
    void apply_gold(const AnswerPatch& news);
    void apply_vitals(const AnswerPatch& news);
    void tell_reward(const Text& label, int64_t reward);
    void set_stat(int64_t& stat, int64_t value, Signal<int64_t, int64_t>& changed);

    GameNet& _net;
    Id _eats;  // what he asked for last
    bool _stat_fx_armed = false;
};
