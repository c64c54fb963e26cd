/*
 * Buys, sells, orders and spins as a client would, and checks the purse, the stock and the words
 * of each refusal. Goods bought in town carry a mark that keeps the town from buying them back the
 * same day, even from another player. An order has to outlast a restart between paying and
 * unpacking. The wheel is turned on its own to measure what it pays, and then through the server
 * to see what it costs.
 */
#include "tests/server/town.h"

#include "base/files.h"
#include "rules/shop_prices.h"
#include "server/account.h"
#include "server/spins.h"

#include <filesystem>
#include <set>

namespace {

// The item goes into the text unescaped, so it must hold no quotes. The quantity isn't checked
// here, which lets -1 and INT64_MAX reach the server.
std::string buy(const std::string& item, int64_t qty) {
    return R"({"op":"shop_buy","item_id":")" + item + "\",\"qty\":" + std::to_string(qty) + "}";
}
std::string sell(const std::string& item, int64_t qty) {
    return R"({"op":"town_sell","item_id":")" + item + "\",\"qty\":" + std::to_string(qty) + "}";
}

}  // namespace

TEST(Shops, TakeWhatTheyShowAndBuyNothingBack) {
    auto server = open_town({.settled = true, .with = "gold=1000000,level=60"});
    Guest ana(*server);
    // Her gold before any purchase is what the sum below is measured against.
    const Json me = ana.join("Ana");
    // clang-format off
    const struct { std::string request; const char* answer; } cases[] = {
        {buy("seed_wheat", 3), "sin tu posición (mueve un poco)"},
        {R"({"op":"presence","x":500,"y":6,"z":1})", ""},
        {buy("seed_wheat", 3), "solo en el pueblo"},
        {R"({"op":"presence","x":20,"y":6,"z":1})", ""},
        {buy("seed_wheat", -1), "qty required"},            {buy("seed_wheat", INT64_MAX), "qty too high"},
        {buy("building_pet_den", 1), "unknown item"},       {buy("building_parking_lot", 3), "máximo 2 estacionamientos por cuenta"},
        {buy("building_parking_lot", 2), ""},               {buy("building_parking_lot", 1), "máximo 2 estacionamientos por cuenta"},
        {buy("implement_planter", 1), ""},                  {buy("product_fuel", 15), ""},
        {sell("crop_wheat", 30), "vende cereales en el elevador de granos"},
        {sell("product_milk", 20), "no tienes suficientes"},
        {buy("product_milk", 20), ""},                      {sell("product_milk", 20), "el pueblo no recompra hoy lo que te vendió"},
    };
    // clang-format on
    for (const auto& [request, answer] : cases) {
        // The cases run in order, each with the place and stock left by those before. Old news is
        // cleared so that an error can only belong to this request; an empty answer in the table
        // means that none came.
        ana.heard.clear();
        ana.say(request);
        EXPECT_EQ(ana.last("error")["msg"].text(), answer) << request;
    }
    // Two parking lots at 7500 and 15 litres of fuel must be gone from the purse; the planter and
    // the milk bring it below that.
    EXPECT_LT(ana.ask(R"({"op":"sync"})", "sync")["gold"].whole(), me["gold"].whole() - 2 * 7500 - 15 * ShopPrices::FUEL_LITRE);
    // Nor from a friend's hand.
    Guest bea(*server);
    const std::string to_bea = std::to_string(bea.join("Bea")["user_id"].whole());
    // Bea goes to where Ana stands, in town, which both the gift and the later sale need.
    bea.stand(20, 1);
    bea.heard.clear();
    ana.say(R"({"op":"trade_gift","offer_items":[{"item_id":"product_milk","qty":20}],"target_user_id":)" + to_bea + "}");
    ASSERT_FALSE(bea.last("trade_gift_received").is_null()) << ana.last("error").str();
    EXPECT_EQ(bea.ask(sell("product_milk", 20), "sell_ok")["msg"].text(), "el pueblo no recompra hoy lo que te vendió");
    // An hour more than a day, after which the same milk is sold.
    server->advance(25 * 3600);
    EXPECT_EQ(bea.ask(sell("product_milk", 20), "sell_ok")["qty"].whole(), 20);
}

// What a window offers to sell is what the town takes.
TEST(Shops, TellHowMuchTheyTakeOfWhatWasBoughtThere) {
    auto server = open_town({.settled = true, .with = "gold=100000,level=60,things"});
    Guest ana(*server);
    // What she had before buying, which is the part the town will take.
    const int64_t own = qty_of(ana.join("Ana")["inventory"], "crop_wheat");
    ASSERT_GT(own, 0);
    ana.stand(20, 1);
    EXPECT_EQ(qty_of(ana.ask(buy("crop_wheat", 5), "bought_in_town")["bought"], "crop_wheat"), 5);
    const auto sell_loose = [&](int64_t qty) {
        return ana.ask(R"({"op":"direct_sell","sell_site":"grain_elevator","item_id":"crop_wheat","qty":)" + std::to_string(qty) + "}",
                       "sell_ok");
    };
    // With 100 of her own and 5 bought, a sale of 101 would touch the bought ones and is refused
    // whole, while 100 goes through.
    EXPECT_EQ(sell_loose(own + 1)["msg"].text(), "el pueblo no recompra hoy lo que te vendió");
    EXPECT_EQ(sell_loose(own)["qty"].whole(), own);
}

TEST(Shops, AnOrderOutlivesARestartAndIsWhole) {
    const std::string folder = std::filesystem::temp_directory_path() / "tillbrook_test_orders";
    // A run that was broken off may have left its folder behind.
    remove_folder(folder);
    // The same box twice, as two entries: it must arrive as two, not be merged into one or lost.
    const std::string order =
        R"({"op":"shop_order","order_items":[{"item_id":"building_house_01","qty":1},{"item_id":"building_decor_box_01","qty":1},{"item_id":"building_decor_box_01","qty":1}]})";
    int64_t id = 0;
    {
        auto server = open_town({.folder = folder, .settled = true, .with = "gold=100000,level=60"});
        Guest ana(*server);
        ana.join("Ana");
        EXPECT_EQ(ana.ask(R"({"op":"shop_order","order_items":[{"item_id":"building_silo_l1","qty":1}]})", "order_ok")["msg"].text(),
                  "solo casas, decoración y luces por pedido online");
        const Json ordered = ana.ask(order, "order_ok");
        id = ordered["delivery_id"].whole();
        // What was spent and what is left must make up the 100000 she began with.
        EXPECT_EQ(ordered["gold"].whole(), 100000 - ordered["gold_spent"].whole()) << ordered.str();
        EXPECT_EQ(ordered["delivery_status"].text(), "pending");
    }
    // The server before ended with its block, so the order comes from the folder alone.
    auto server = open_town({.folder = folder});
    Guest ana(*server);
    const Json me = ana.ask(R"({"op":"login","username":"Ana","password":"wheat and corn"})", "welcome");
    EXPECT_EQ(me["deliveries"].size(), 1u);
    const std::string open = R"({"op":"claim_delivery_box","box_index":2,"delivery_id":)" + std::to_string(id) + "}";
    EXPECT_EQ(ana.ask(open, "delivery_claim_ok")["msg"].text(), "el envío aún no llegó");
    // Until now the order was on its way; these 180 s bring it, and the news of it comes unasked.
    server->advance(180);
    EXPECT_EQ(ana.last("delivery_ready")["deliveries"][0]["status"].text(), "ready");
    EXPECT_EQ(ana.ask(open, "delivery_claim_ok")["msg"].text(), "solo dentro de tu parcela");
    // Unpacking works only on her own land, and the place told in the welcome lies there.
    ana.stand(me["x"].number(), me["z"].number());
    Json box;
    // Three claims for three boxes. All of them name index 2, and still the whole order is in the
    // stock afterwards; a fourth is refused.
    for (int i = 0; i < 3; ++i) box = ana.ask(open, "delivery_claim_ok");
    EXPECT_EQ(box["delivery_status"].text(), "done") << box.str();
    EXPECT_EQ(qty_of(box["inventory"], "building_house_01"), 1);
    EXPECT_EQ(qty_of(box["inventory"], "building_decor_box_01"), 2);
    EXPECT_EQ(ana.ask(open, "delivery_claim_ok")["msg"].text(), "pedido ya reclamado");
    ana.ask(R"({"op":"delivery_poll"})", "delivery_none");
    remove_folder(folder);
}

TEST(Wheel, PaysASweetAndShowsWhatItPays) {
    Random chance(5);
    Account who;
    who.level = 12;
    constexpr int ROUNDS = 100000;
    double gold = 0, spins = 0;
    for (int i = 0; i < ROUNDS; ++i) {
        const SpinResult result = turn_wheel(chance, who, 1);
        const std::set<std::string> shown(result.reels.begin(), result.reels.end());
        // A set drops repeats, so its size is 1 only if all reels show the same. Such a turn must
        // pay something, and any other must pay nothing.
        ASSERT_EQ(shown.size() == 1, !result.rewards.empty()) << result.reels[0];
        // Prizes are turned into gold to be added up: gear counts 60, goods their unit price times
        // the quantity. Spins are kept apart, since they pay for further turns.
        for (const SpinReward& reward : result.rewards) {
            if (reward.kind == "gold") gold += static_cast<double>(reward.qty);
            else if (reward.kind == "spins") spins += static_cast<double>(reward.qty);
            else gold += reward.kind == "gear" ? 60 : static_cast<double>(ShopPrices::unit_price(reward.id, {}) * reward.qty);
        }
    }
    // Spins that were won are taken off the turns, as nobody had to bring them. With 20000 won,
    // 80000 turns are paid for, and 2400000 gold would make 30 for each.
    const double worth = gold / (ROUNDS - spins);
    EXPECT_GT(worth, 20);
    EXPECT_LT(worth, 40);
}

TEST(Wheel, CostsSpinsThatComeBack) {
    auto server = open_town({.with = "spins=50"});
    Guest ana(*server);
    ana.join("Ana");
    EXPECT_EQ(ana.ask(R"({"op":"spin","bet":2})", "spin_ok")["msg"].text(), "invalid bet");
    EXPECT_EQ(ana.ask(R"({"op":"spin","bet":1,"item_id":"force_jackpot"})", "spin_ok")["msg"].text(), "sin permisos de admin");
    // Still the full 50, so the two refused spins above must have cost nothing.
    int64_t left = 50, won = 0;
    // Each turn costs 10 and may win some back, so the number of turns isn't fixed; it ends with
    // fewer than 10 left.
    while (left >= 10) {
        const Json spun = ana.ask(R"({"op":"spin","bet":10})", "spin_ok");
        won = 0;
        for (const Json& reward : spun["rewards"].items())
            if (reward["kind"].text() == "spins") won += reward["qty"].whole();
        ASSERT_EQ(spun["spins"].whole(), left - 10 + won) << spun.str();
        left = spun["spins"].whole();
    }
    EXPECT_EQ(ana.ask(R"({"op":"spin","bet":10})", "spin_ok")["msg"].text(), "insufficient spins");
    server->advance(1200);
    // Two spins come back within the 1200 s.
    EXPECT_EQ(ana.ask(R"({"op":"sync"})", "sync")["spins"].whole(), left + 2);
}
