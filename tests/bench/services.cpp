// links: tb_game_services tb_engine_canvas
// What the windows of one's own land cost: opened once more, as a frame of its own, and a hundred changed plots.
#include "engine/physics/static_body.h"
#include "game/player/local_player.h"
#include "game/services/auto_service_ui.h"
#include "game/services/craft_window.h"
#include "game/services/plot_facilities_ui.h"
#include "game/services/realtor_ui.h"
#include "game/services/storage_ui.h"
#include "game/services/truck_cargo_ui.h"
#include "game/vehicles/vehicle_manager.h"
#include "session/plots.h"
#include "session/profile.h"
#include "tests/game_ui_kit/kit.h"

#include <benchmark/benchmark.h>

namespace {

// Opens the game's windows over a town of 100 plots and times each up to its drawn picture. The
// constructor signs in, puts the player at a wheel and then feeds in the plots as answer patches.
// opening is instantiated per window and registered twice: first replaces the window before each
// pass, again closes and reopens the same one. hundred_changed_plots keeps the map open and raises
// the change signal for every slot before a single frame.
struct Farm : Kit {
    Farm() {
        sign_in();
        drive();
        net.connection.user_id = 7;
        for (int slot = 0; slot < 100; ++slot) tell(slot);
    }
    // At the wheel of a pickup, for windows that are opened from there.
    void drive() {
        auto* world = tree.scene()->add<World3D>();
        world->add<StaticBody>(BodyLook{}, box_shape({200, 2, 200}))->set_position({0, -1, 0});
        world->add<LocalPlayer>();
        auto* vehicles = world->add<VehicleManager>();
        tree.scene()->add<WorkshopJob>();
        // The spawn is filled in before the signal below announces it, and the player and the
        // vehicle manager are already in the world. Mounting comes last, as it needs the vehicle.
        net.vehicles.vehicle_spawn = {.spawned = true, .vehicle_id = id("car_07"), .z = 3, .body_hp = 60};
        net.vehicles.vehicles_changed({});
        vehicles->toggle_mount();
    }
    void tell(int slot) {
        // Every third slot is vacant with owner 0, slot 5 belongs to 1005, and slot 4 to user 7,
        // who is signed in. That makes 34 vacant plots, 65 of others and one of the player's own.
        Property plot{.slot_id = slot,
                      .state = slot % 3 ? SlotState::owned_active : SlotState::vacant,
                      .owner_id = slot == 4 ? 7
                          : slot % 3        ? 1000 + slot
                                            : 0};
        if (slot == 4) {
            // Slot 4 alone gets buildings and stored goods. The pot's place_uid of 5 must match
            // the one in POT, which names the same building.
            plot.buildings = {{.building_id = id("building_storage_l1"), .cell_x = 20, .cell_y = 20},
                              {.building_id = id("building_decor_craft_pot"), .place_uid = 5}};
            for (const char* item : {"item_wood", "product_milk", "product_egg", "product_wool", "crop_apple", "crop_carrot"})
                plot.stored.push_back({Id::of(item), 20});
        }
        // The plot goes in as a whole record inside an answer, through the same apply_changes for
        // all slots.
        AnswerPatch news;
        news.set(&Answer::property, Patch<Property>::whole(std::move(plot)));
        net.plots.apply_changes(news);
    }
};

// From the call to the triangles of its first picture; `anew`: the window is built, too.
template <class Window> void opening(benchmark::State& state, const Visit& visit, bool anew) {
    Farm farm;
    auto* window = farm.tree.scene()->add<Window>();
    // For a reopened window the first opening happens here, untimed, and gives the loop something
    // to close.
    if (!anew) window->open_for(visit);
    for (auto _ : state) {
        state.PauseTiming();
        if (anew) {
            window->free();
            farm.frame();
            // Adding the node is not timed; whatever it builds when first opened is.
            window = farm.tree.scene()->add<Window>();
        } else {
            window->close();
        }
        // A frame while the clock is paused, so that the closing or adding is not left over for
        // the timed one.
        farm.frame();
        state.ResumeTiming();
        window->open_for(visit);
        farm.frame();
        benchmark::DoNotOptimize(farm.gui.draw().size());
    }
}
// Plain names for the instantiations, since the macros below build the benchmark's name from the
// function's, as in map/first.
constexpr auto &map = opening<RealtorUI>, &land = opening<PlotFacilitiesUI>, &store = opening<StorageUI>, &pot = opening<CraftPotUI>,
               &workshop = opening<AutoServiceUI>, &cargo = opening<TruckCargoUI>;
const Visit MAP{.detail = "map"}, LAND{.slot = 4}, STORE{.slot = 4, .detail = "warehouse"};
const Visit POT = StationWindow::visit(4, {.building_id = id("building_decor_craft_pot"), .place_uid = 5});

void hundred_changed_plots(benchmark::State& state) {
    Farm farm;
    farm.tree.scene()->add<RealtorUI>()->open_for({.detail = "map"});
    farm.frame();
    for (auto _ : state) {
        // The plots are handed back just as they are held. What is timed is how the listeners
        // react to the signals, not any change of data.
        for (int slot = 0; slot < 100; ++slot) farm.net.plots.property_changed(farm.net.plots.get_slot_property(slot));
        farm.net.changed();
        farm.frame();
    }
}

}  // namespace

BENCHMARK_CAPTURE(map, first, MAP, true);
BENCHMARK_CAPTURE(map, again, MAP, false);
BENCHMARK_CAPTURE(land, first, LAND, true);
BENCHMARK_CAPTURE(land, again, LAND, false);
BENCHMARK_CAPTURE(store, first, STORE, true);
BENCHMARK_CAPTURE(store, again, STORE, false);
BENCHMARK_CAPTURE(pot, first, POT, true);
BENCHMARK_CAPTURE(pot, again, POT, false);
BENCHMARK_CAPTURE(workshop, first, Visit{}, true);
BENCHMARK_CAPTURE(workshop, again, Visit{}, false);
// The cargo window gets the warehouse visit to slot 4, where tell has put the goods, while the
// player sits in the vehicle that drive set up.
BENCHMARK_CAPTURE(cargo, first, STORE, true);
BENCHMARK_CAPTURE(cargo, again, STORE, false);
BENCHMARK(hundred_changed_plots);
