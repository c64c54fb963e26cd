/*
 * Checks how boxes of a delivery stand at a gate, are opened and answered, and how a truck brings
 * them. Gate logs a player in through a town held in memory, then order() and opened() put server
 * messages straight on the session's line, while run() moves clocks and frames. An order given
 * before enter() was waiting already, one given after it comes by truck. The tests ask for boxes
 * with open() and count what is left in the tree.
 */
#include "base/files.h"
#include "base/time.h"
#include "engine/scene/scene_tree.h"
#include "game/common/session_service.h"
#include "game/plots/delivery_box.h"
#include "game/plots/delivery_show.h"
#include "game/plots/plot_deliveries.h"
#include "game/plots/plot_mailbox.h"
#include "game/vehicles/farm_vehicle.h"
#include "rules/map.h"
#include "server/memory_town.h"
#include "session/connection.h"
#include "session/line.h"

#include <gtest/gtest.h>

#include <unistd.h>
#include <filesystem>

namespace {

// A gate with its letterbox, and a line on which only the test speaks once the player is in.
struct Gate {
    std::string error;
    // The session below borrows this town's sockets, so the town has to be made before it and
    // outlive it; the order of these members sees to both.
    std::unique_ptr<MemoryTown> town = MemoryTown::open({}, error);
    SceneTree tree;
    GameNet& net = tree.add_service<SessionService>(GameNetOptions{.sockets = &town->sockets()})->net;

    Gate() {
        set_user_folder("/tmp/tillbrook_gate_test_" + std::to_string(::getpid()) + "/");
        make_folders(user_folder());
        net.start();
        net.connection.register_user("ana", "secret-ana", Gender::male, {}, true);
        // Logging in gets at most 1000 steps of 0.05, which is 50 seconds of town time. The town
        // moves on nowhere else, so it sends nothing new into a test later.
        for (int i = 0; i < 1000 && !net.is_online(); ++i) {
            town->advance(0.05);
            net.poll(time_s());
        }
    }
    ~Gate() { std::filesystem::remove_all(user_folder()); }
    void enter() {
        auto world = std::make_unique<World3D>();
        world->add<PlotMailbox>(7);
        world->add<PlotDeliveries>();
        tree.set_scene(std::move(world));
        run(1);
    }
    void run(float seconds) {
        // Steps of a tenth of a second: run(0.6f) makes six. The clocks go first, so that a frame
        // already sees the new time.
        for (int i = 0; i < seconds * 10; ++i) {
            advance_clocks(0.1);
            tree.run_frame(0.1f);
        }
    }
    void order(int number, int claimed, const char* status = "ready") {
        net.line.dispatch(R"({"op":"delivery_status","deliveries":[{"delivery_id":)" + std::to_string(number) +
                          R"(,"slot_id":7,"status":")" + status + R"(","box_count":3,"boxes_claimed":)" + std::to_string(claimed) + "}]}");
    }
    // Answers a claim and gives the box time to go. `index` counts from 0, so index 0 reports one
    // box claimed, and index 2 reports three and closes the order as "done".
    void opened(int number, int index) {
        net.line.dispatch(R"({"op":"delivery_claim_ok","delivery_id":)" + std::to_string(number) +
                          R"(,"slot_id":7,"box_count":3,"box_index":)" + std::to_string(index) + R"(,"boxes_claimed":)" +
                          std::to_string(index + 1) + R"(,"delivery_status":")" + (index == 2 ? "done" : "ready") + "\"}");
        run(0.6f);
    }
    std::vector<DeliveryBox*> boxes() {
        std::vector<DeliveryBox*> all;
        for (Node* node : tree.group(id("delivery_box"))) all.push_back(dynamic_cast<DeliveryBox*>(node));
        return all;
    }
    // False means the request was not taken. The box has to hang directly under its show, as the
    // cast is not checked.
    static bool open(DeliveryBox* box) { return dynamic_cast<DeliveryShow*>(box->parent())->open(*box); }
};

}  // namespace

TEST(PlotDeliveries, boxes_open_in_any_order_and_again_after_a_refusal) {
    hold_clocks(1'798'000'000);
    Gate gate;
    gate.order(5, 0);
    gate.enter();
    ASSERT_EQ(gate.boxes().size(), 3u) << "what waited already needs no truck";
    DeliveryBox* first = gate.boxes()[0];
    EXPECT_TRUE(gate.open(gate.boxes()[2]));
    EXPECT_FALSE(gate.open(gate.boxes()[2])) << "it is being opened";
    EXPECT_TRUE(gate.open(first));
    // Two requests are out, and one answer settles one of them. It names index 0, yet `first` is
    // still standing afterwards: the index does not say which node goes.
    gate.opened(5, 0);
    ASSERT_EQ(gate.boxes().size(), 2u);
    EXPECT_EQ(gate.boxes()[0], first);
    // A refusal has to free the box that was asked for, or the player could never try it again.
    gate.net.line.dispatch(R"({"op":"error","msg":"inventario lleno"})");
    EXPECT_TRUE(gate.open(first));
    // With the world out of the tree, its nodes miss the refusal that follows. Once back, the box
    // must not go on waiting for an answer that has come and gone.
    auto world = gate.tree.take_scene();  // back in the lobby the session speaks on
    gate.net.line.dispatch(R"({"op":"error","msg":"inventario lleno"})");
    gate.order(5, 1);
    gate.tree.set_scene(std::move(world));
    EXPECT_TRUE(gate.open(first));
    // Six seconds of silence are enough for a request to lapse, so that a lost answer doesn't lock
    // the box.
    gate.run(6);  // nobody answers
    EXPECT_TRUE(gate.open(first));
    gate.opened(5, 1);
    EXPECT_TRUE(gate.open(gate.boxes()[0]));
    gate.opened(5, 2);
    EXPECT_TRUE(gate.boxes().empty());
}

TEST(PlotDeliveries, no_box_is_empty) {
    hold_clocks(1'798'000'000);
    Gate gate;
    // The message speaks of three boxes, but a single light path is all there is to pack, so one
    // box stands.
    gate.net.line.dispatch(R"({"op":"delivery_status","deliveries":[{"delivery_id":8,"slot_id":7,"status":"ready","box_count":3,
        "order_items":[{"item_id":"building_light_path","qty":1}]}]})");
    gate.enter();
    EXPECT_EQ(gate.boxes().size(), 1u);
}

TEST(PlotDeliveries, a_truck_brings_what_arrives_while_one_plays) {
    hold_clocks(1'798'000'000);
    Gate gate;
    gate.enter();
    // An order still "pending" must not send the truck out.
    gate.order(6, 0, "pending");
    gate.run(1);
    EXPECT_FALSE(gate.tree.scene()->find("Truck"));
    // Now it is ready, with one of three boxes claimed. After 8 seconds the truck is there and
    // nothing is unloaded; after 20 the 3 - 1 = 2 boxes stand; after 29 the truck has gone.
    gate.order(6, 1);
    gate.run(8);
    EXPECT_TRUE(gate.tree.scene()->find("Truck"));
    EXPECT_TRUE(gate.boxes().empty());
    gate.run(12);
    EXPECT_EQ(gate.boxes().size(), 2u) << "one was fetched before";
    gate.run(9);
    EXPECT_FALSE(gate.tree.scene()->find("Truck"));
}

TEST(PlotDeliveries, the_truck_drives_through_no_vehicle_and_always_delivers) {
    struct Case {
        const char* name;
        std::vector<Vec2> parked;  // from the place where it stops, across the street
        // Whether the truck can drive on past the gate to the far end. Boxes are due in either
        // case.
        bool passes;
    };
    const Case cases[] = {{"one in its way", {{15, 0}}, true},
                          {"one where it stops", {{0, 0.5f}}, true},
                          {"one to each side of the other", {{22, -2.5f}, {-6, 2}}, true},
                          {"the street closed before the gate", {{20, -3.5f}, {20, 0}, {20, 3.5f}}, false},
                          {"and behind it", {{-14, -3.5f}, {-14, 0}, {-14, 3.5f}}, false}};
    for (const Case& street : cases) {
        SCOPED_TRACE(street.name);
        hold_clocks(1'798'000'000);
        Gate gate;
        gate.enter();
        // The middle of the street, half a cell pitch from the plot's own middle. The parked
        // places above are counted from here, x along the street and y across it.
        const Vec3 stop(0, 0, MC::slot_to_world(7).z + MC::CELL_PITCH / 2);
        std::vector<FarmVehicle*> parked;
        for (const Vec2& at : street.parked) {
            parked.push_back(gate.tree.scene()->add<FarmVehicle>());
            ASSERT_TRUE(parked.back()->setup(id("car_07")));
            parked.back()->set_position(stop + Vec3(at.x, 0, at.y));
            // A quarter turn lays the car's length along the street, which is why the overlap
            // check below pairs its size.z with x.
            parked.back()->set_yaw(PI / 2);
        }
        gate.order(6, 0);
        float farthest = INFINITY;
        bool came = false;
        // At most 700 steps of 0.1, or 70 seconds. The loop ends sooner once a truck that has been
        // seen is gone.
        for (int i = 0; i < 700; ++i) {
            gate.run(0.1f);
            const auto* truck = dynamic_cast<const Node3D*>(gate.tree.scene()->find("Truck"));
            if (!truck && came) break;
            if (!truck) continue;
            came = true;
            const Vec3 at = truck->world_position();
            farthest = std::min(farthest, at.x);
            for (const FarmVehicle* car : parked) {
                const Vec3 size = car->rig().def.collision_size, off = glm::abs(at - car->position());
                // Two boxes are apart if they are apart on one axis. The truck counts as 2.4 to
                // each end and 1 to each side: with a car of length 4, the middles must be more
                // than 2.4 + 2 = 4.4 apart along x, or clear of each other across the street.
                ASSERT_TRUE(off.x > 2.4f + size.z / 2 || off.z > 1 + size.x / 2) << at.x << " " << at.z - stop.z;
            }
        }
        EXPECT_FALSE(gate.tree.scene()->find("Truck")) << "it goes home";
        EXPECT_EQ(gate.boxes().size(), 3u);
        // The truck drives towards negative x. It gets beyond -50 just where the street lets it
        // through; where cars close it, the smallest x stays above that, though the three boxes
        // were still delivered.
        EXPECT_EQ(farthest < -50, street.passes) << farthest;
    }
}
