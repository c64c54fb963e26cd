/*
 * Throws damaged requests at a server and checks that a player who didn't send them keeps what she
 * had. Templates are drawn from REQUESTS, given the two plots' numbers, damaged and handed to the
 * server on one of two bare lines: player, signed in as Eve, and stranger, on which no sign-in is
 * sent first. Ana's welcome is the state before; a sync on her own line gives the state after. At
 * the end Eve signs in anew, and her gold and bag are looked at too.
 */
#include "tests/server/town.h"

#include "tests/damage.h"

#include <array>

namespace {

// Requests as they should be; SLOT is the victim's plot, MINE the sender's own.
constexpr std::array REQUESTS{
    R"({"op":"login","username":"Ana","password":"guess"})",
    R"({"op":"resume","token":"00ff","lobby_spectate":true})",
    R"({"op":"check_username","username":"Ana","email":"a@b.cd"})",
    R"({"op":"reset_password","username":"Ana","password":"mine"})",
    R"({"op":"ping"})",
    R"({"op":"sync"})",
    R"({"op":"presence","x":1.5,"y":6,"z":-2,"rot_y":0.1,"appearance":{"skin":"tan"},"slot_id":SLOT})",
    R"({"op":"set_appearance","appearance":{"hair_id":"long","skin":"deep"}})",
    R"({"op":"equip_tool","item_id":"tool_axe"})",
    R"({"op":"unequip_gear","slot":"tool"})",
    R"({"op":"buy_gear","gear_id":"helmet_cap"})",
    R"({"op":"equip_gear","gear_id":"shirt_basic"})",
    R"({"op":"chat_say","channel":"town","msg":"hola"})",
    R"({"op":"chat_say","channel":"whisper","target_username":"Ana","msg":"x"})",
    R"({"op":"friend_accept","target_user_id":1})",
    R"({"op":"friend_remove","target_user_id":1})",
    R"({"op":"friends_list"})",
    R"({"op":"fetch_plot","slot_id":SLOT,"revision":3})",
    R"({"op":"rename_plot","slot_id":SLOT,"plot_name":"Mine"})",
    R"({"op":"request_land","slot_id":SLOT,"plot_name":"Mine"})",
    R"({"op":"action_sow","slot_id":MINE,"seed_type":"seed_wheat","cell_x":12,"cell_y":24})",
    R"({"op":"action_sow","slot_id":SLOT,"seed_type":"seed_wheat","cell_x":12,"cell_y":24})",
    R"({"op":"action_harvest","slot_id":SLOT,"cell_x":11,"cell_y":24})",
    R"({"op":"action_harvest","slot_id":MINE,"cell_x":12,"cell_y":24})",
    R"({"op":"plant_tree","slot_id":MINE,"cell_x":13,"cell_y":23,"item_id":"seed_tree"})",
    R"({"op":"chop_tree","slot_id":SLOT,"cell_x":16,"cell_y":24})",
    R"({"op":"collect_fruit","slot_id":SLOT,"cell_x":10,"cell_y":24})",
    R"({"op":"action_eat","item_id":"crop_wheat"})",
    R"({"op":"action_discard","item_id":"seed_wheat","qty":1})",
    R"({"op":"town_sell","item_id":"crop_wheat","qty":30})",
    R"({"op":"direct_sell","item_id":"crop_wheat","qty":1,"sell_site":"grain_elevator"})",
    R"({"op":"shop_buy","item_id":"seed_wheat","qty":1})",
    R"({"op":"shop_buy","item_id":"dish_apple_pie","qty":1})",
    R"({"op":"shop_buy","item_id":"building_storage_l1","qty":1})",
    R"({"op":"shop_buy","item_id":"tile_soil","qty":3})",
    R"({"op":"shop_order","order_items":[{"item_id":"building_decor_box_01","qty":1},{"item_id":"building_decor_box_01","qty":2}]})",
    R"({"op":"claim_delivery_box","delivery_id":1,"box_index":0})",
    R"({"op":"spin","bet":3,"item_id":"force_jackpot"})",
    R"({"op":"place_building","slot_id":MINE,"cell_x":12,"cell_y":21,"item_id":"building_storage_l1","rotation":1,"story":0})",
    R"({"op":"place_building","slot_id":MINE,"cell_x":12,"cell_y":21,"item_id":"building_decor_box_01","x":1.5,"y":0.1,"z":-3,"rot_y":30})",
    R"({"op":"remove_building","slot_id":SLOT,"cell_x":12,"cell_y":21,"place_uid":1})",
    R"({"op":"toggle_door","slot_id":SLOT,"cell_x":1,"cell_y":1})",
    R"({"op":"place_tile","slot_id":MINE,"cell_x":12,"cell_y":23,"tile_id":"tile_soil","rotation":2})",
    R"({"op":"remove_tile","slot_id":SLOT,"cell_x":12,"cell_y":24,"layer":"ground"})",
    R"({"op":"place_animal","slot_id":MINE,"cell_x":12,"cell_y":23,"item_id":"animal_hen"})",
    R"({"op":"collect_animal","slot_id":SLOT,"cell_x":1,"cell_y":1})",
    R"({"op":"deposit_storage","slot_id":MINE,"item_id":"item_wood","qty":2})",
    R"({"op":"withdraw_storage","slot_id":SLOT,"item_id":"item_wood","qty":2})",
    R"({"op":"buy_plot_expansion","slot_id":SLOT,"item_id":"pack_2"})",
    R"({"op":"buy_plot_fence_style","slot_id":SLOT,"item_id":"wood_01"})",
    R"({"op":"upgrade_facility","slot_id":MINE,"item_id":"silo"})",
    R"({"op":"equip_title","item_id":"sow_10"})",
    R"({"op":"newspaper_read","msg":"edition-1"})",
    R"({"op":"bug_report","msg":"it rains"})",
    R"({"op":"review_submit","stars":5,"msg":"nice"})",
    R"({"op":"client_info","platform":"linux","feature":"web","window_w":800})",
    R"({"op":"admin_cmd","msg":"gold 1000"})",
};

// Looks from the start again after each change, so by must not contain what, or the loop wouldn't
// end; the numbers put in here can't. The search minds case: the plot name Mine stays although
// MINE is replaced.
std::string replaced(std::string text, const std::string& what, const std::string& by) {
    for (size_t at; (at = text.find(what)) != std::string::npos;) text.replace(at, what.size(), by);
    return text;
}

// Counts what is sent and keeps none of it, as a long run would otherwise pile up answers.
struct Deaf : ServerLine {
    void send(const std::shared_ptr<const std::string>&) override { ++heard; }
    void close() override {}
    int64_t heard = 0;
};

}  // namespace

TEST(Hostile, DamagedRequestsHurtNobodyElse) {
    const int rounds = fuzz_rounds(100000);
    auto server = open_town({.settled = true});
    Guest ana(*server), eve(*server, "elsewhere");
    const Json before = ana.join("Ana");
    const int64_t mine = own_plot(eve.join("Eve"))["slot_id"].whole(), theirs = own_plot(before)["slot_id"].whole();

    Deaf stranger, player;
    server->open_line(stranger, "far");
    server->open_line(player, "near");
    server->take(player, R"({"op":"login","username":"Eve","password":"wheat and corn"})");
    // A fixed start makes each run draw the same requests and the same damage, so a failure can be
    // repeated with the same number of rounds.
    Random draws(7);
    for (int i = 0; i < rounds; ++i) {
        const std::string request = REQUESTS[draws.between(0, REQUESTS.size() - 1)];
        // The numbers go in before the damage, for a broken placeholder would no longer be found
        // and the request would name no plot.
        const std::string text = damaged(replaced(replaced(request, "SLOT", std::to_string(theirs)), "MINE", std::to_string(mine)), draws);
        server->take(draws.chance(0.2f) ? stranger : player, text);
        // Every 64th round moves the clock by a millisecond: 100000 rounds make 1563 steps or
        // about 1.6 seconds. The server gets its turns, yet hardly any time passes that could
        // change Ana's belongings by itself.
        if (i % 64 == 0) server->advance(0.001);
        // Her news are dropped now and then to keep them from growing with the rounds.
        if (i % 4096 == 0) ana.heard.clear();
    }
    // About four fifths of the requests go out on this line. If no more than a quarter as many
    // answers came, the server would hardly have dealt with them, and the comparison below would
    // show little.
    EXPECT_GT(player.heard, rounds / 4);
    const Json after = ana.ask(R"({"op":"sync"})", "sync");
    for (const char* member :
         {"gold", "xp", "level", "inventory", "equipped_gear", "appearance", "wardrobe", "friends", "stars", "username"})
        EXPECT_EQ(after[member].str(), before[member].str()) << member;
    EXPECT_EQ(own_plot(after).str(), own_plot(before).str());
    // Both lines were made after the server and so are destroyed before it; closing them keeps it
    // from holding on to lines that are gone.
    server->close_line(stranger);
    server->close_line(player);

    // Nor has the sender come by what nobody can have.
    Guest again(*server, "later");
    const Json own = again.ask(R"({"op":"login","username":"Eve","password":"wheat and corn"})", "welcome");
    ASSERT_EQ(own["username"].text(), "Eve") << own.str();
    EXPECT_GE(own["gold"].whole(), 0);
    for (const Json& line : own["inventory"].items()) EXPECT_GT(line["qty"].whole(), 0) << line.str();
}
