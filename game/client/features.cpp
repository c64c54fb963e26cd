// What the program is made of. A feature adds its line here.
#include "base/time.h"
#include "game/admin/admin_noclip.h"
#include "game/admin/admin_photo.h"
#include "game/admin/admin_ui.h"
#include "game/animals/pet_manager.h"
#include "game/animals/pet_wheel.h"
#include "game/animals/wildlife.h"
#include "game/build_mode/build_hud.h"
#include "game/buildings/door_keys.h"
#include "game/caves/cave_yard.h"
#include "game/client/client.h"
#include "game/common/session_service.h"
#include "game/effects/night_fireflies.h"
#include "game/effects/tumbleweeds.h"
#include "game/effects/world_ambience.h"
#include "game/farming/chopping.h"
#include "game/farming/digging.h"
#include "game/farming/growth_countdowns.h"
#include "game/farming/hand_work.h"
#include "game/hud/drive_hud.h"
#include "game/hud/game_menu.h"
#include "game/hud/session_hud.h"
#include "game/hud/tool_hotbar.h"
#include "game/items/achievement_fx.h"
#include "game/items/inventory_ui.h"
#include "game/items/trade_ui.h"
#include "game/lobby/game_scenes.h"
#include "game/map/mini_map.h"
#include "game/map/world_map_view.h"
#include "game/overlay/nui_view.h"
#include "game/player/local_player.h"
#include "game/player/world_interact.h"
#include "game/plots/farm_plots.h"
#include "game/plots/plot_deliveries.h"
#include "game/program_services/frame_diag.h"
#include "game/program_services/game_locale.h"
#include "game/program_services/game_log.h"
#include "game/program_services/pack_loader.h"
#include "game/program_services/touch_input.h"
#include "game/services/auto_service_ui.h"
#include "game/services/craft_window.h"
#include "game/services/plot_facilities_ui.h"
#include "game/services/power_light_ui.h"
#include "game/services/realtor_ui.h"
#include "game/services/station_keys.h"
#include "game/services/storage_ui.h"
#include "game/services/truck_cargo_ui.h"
#include "game/shops/spin_fab.h"
#include "game/shops/spin_ui.h"
#include "game/shops/unified_shop_ui.h"
#include "game/social/proximity_voice.h"
#include "game/social/remote_players.h"
#include "game/social/remote_vehicles.h"
#include "game/social/social_ui.h"
#include "game/thumbnails/thumbnails.h"
#include "game/touch/touch_controls.h"
#include "game/town/benches.h"
#include "game/town/dealer_npc.h"
#include "game/town/leaderboard_ui.h"
#include "game/town/newspaper_ui.h"
#include "game/town/service_point.h"
#include "game/tutorial/tutorial_guide.h"
#include "game/tutorial/tutorial_npc.h"
#include "game/tutorial/tutorial_ui.h"
#include "game/ui_kit/display_settings.h"
#include "game/ui_kit/game_toast.h"
#include "game/ui_kit/numpad.h"
#include "game/ui_kit/review_prompt.h"
#include "game/vehicles/dealership.h"
#include "game/vehicles/farm_work.h"
#include "game/vehicles/fuel_can.h"
#include "game/vehicles/gas_station.h"
#include "game/vehicles/rescue.h"
#include "game/vehicles/vehicle_manager.h"
#include "game/water/water_lake.h"
#include "game/water/water_places.h"
#include "game/world/event_fx.h"
#include "game/world/world_scene.h"
#include "game/world/zone_ambience.h"
#include "rules/lobby_content.h"
#include "session/connection.h"
#include "session/stored.h"

// Both add_log and add_services build their network options here, so the crash address and the
// session are derived from the same three choices.
static GameNetOptions session_options(const ClientOptions& options) {
    return {.sockets = options.sockets, .developer_run = options.developer_run, .server_url = options.server_url};
}

// Has to run before add_services, which fetches the GameLog added here and hands its pointer to
// the session's sign-in handler.
void add_log(Client& client) {
    const ClientOptions& options = client.options();
    // Errors of a game that plays in memory stay in its own folder.
    const std::string crash_url = options.sockets ? "" : Stored::crash_url(session_options(options));
    // With options.sockets set the address is empty; otherwise Stored derives it from the same
    // options the session will use.
    client.tree().add_service<GameLog>(GameLog::Settings{.version = LobbyContent::game_version(), .crash_url = crash_url});
}

// Adds the services that outlast a single world, in an order that matters: the log must already be
// in the tree, and the session's handler is connected before its network starts. The frame loops
// read max_fps from DisplaySettings through an unchecked pointer, so all this must be done before
// the first frame.
void add_services(Client& client) {
    SceneTree& tree = client.tree();
    tree.add_service<GameLocale>();
    tree.add_service<PackLoader>();

    tree.add_service<TouchInput>()->set_touch_screen(client.window().has_touch_screen());

    // The pointer is kept because the handler and the per-frame poll below both work on this one
    // session.
    auto* session = tree.add_service<SessionService>(session_options(client.options()));
    auto* log = tree.service<GameLog>();
    // Connected before net.start, so that no sign-in can come before somebody listens. From then
    // on the log knows the player's id and name; the third value is not needed here.
    session->net.connection.authenticated.connect(
        log, [log](int64_t user_id, const std::string& name, int64_t) { log->set_player(user_id, name); });
    session->net.start();
    // Polled with the running clock of time_s, not with the frame's delta, which is why the float
    // stays unnamed. The lambda holds the bare session pointer, so the service has to live as long
    // as this hook.
    tree.on_phase(Phase::before, [session](float) { session->net.poll(time_s()); });

    tree.add_service<GameToast>();
    tree.add_service<Numpad>();
    tree.add_service<AchievementUnlockFX>();
    // Gets pointers to the client's own window and renderer, so both must outlive the service.
    tree.add_service<DisplaySettings>(&client.window(), &client.renderer());
    Thumbnails::start(tree);
    // Without options.pages the view gets a null host, and make_nui_host is not called at all.
    tree.add_service<NuiView>(client.options().pages ? make_nui_host(tree, client.renderer()) : nullptr);

    Renderer& renderer = client.renderer();
    // The figures are read anew on each call, so FrameDiag sees the current plan time and object
    // count. The renderer is captured by reference and must outlive this service.
    tree.add_service<FrameDiag>([&renderer] { return FrameDiag::DrawCost{renderer.figures().plan_ms, renderer.figures().objects}; });
}

// Hands GameScenes a maker rather than a finished world: the lobby shows first, and
// make_game_world runs only when the maker is called. The client is captured by reference and has
// to outlive the service.
void add_first_scene(Client& client) {
    client.tree().add_service<GameScenes>([&client] { return make_game_world(client); })->show_lobby();
}

// Builds a new world on each call and gives its ownership to the caller. What belongs to the whole
// scene goes under world, what goes with the player under player. Nodes that take part in entering
// the world are asked in tree order, so moving a line may change who is asked first.
std::unique_ptr<WorldScene> make_game_world(Client& client) {
    auto world = make_world_scene();
    // These calls see only world->makers, not the world itself; the nodes that are added by hand
    // follow below.
    add_town_services(world->makers);
    add_water(world->makers);
    add_benches(world->makers);
    add_dealership(world->makers);
    add_dealer(world->makers);
    add_service_bays(world->makers);
    add_gas_stations(world->makers);
    add_guide(world->makers);
    world->add<WorldAmbience>();
    world->add<WaterLake>();
    world->add<Tumbleweeds>(60);
    world->add<FarmPlots>();
    world->add<CaveYard>();
    // The pointer is kept only to hang the player's own features below him; the world owns him
    // and, through him, all of them.
    auto* player = world->add<LocalPlayer>();
    player->add<WorldInteract>();
    player->add<DoorKeys>();
    player->add<HandWork>();
    player->add<StationKeys>();
    player->add<Chopping>();
    player->add<Digging>();
    player->add<GrowthCountdowns>();
    player->add<BuildMode>();
    player->add<Benches>();
    player->add<WorldEventFx>();
    player->add<ZoneAmbience>();
    player->add<NightFireflies>();
    player->add<AdminNoclip>();
    player->add<AdminPhoto>(client.renderer());
    world->add<PlotDeliveries>();
    // Found through driving_of, which returns the first match in its group, so a second manager of
    // vehicles would go unnoticed.
    world->add<VehicleManager>();
    world->add<PetManager>();
    world->add<PetRadialUI>();
    world->add<Wildlife>();
    world->add<RemotePlayers>();
    world->add<RemoteVehicles>();
    world->add<SessionHUD>();
    world->add<ToolHotbar>();
    world->add<BuildHUD>();
    world->add<DriveHUD>();
    world->add<VehicleRescue>();
    world->add<FarmWork>();
    world->add<FuelCanInteract>();
    world->add<SeedPicker>();
    // find_window asks the scene for a child by name, so windows that are opened that way belong
    // under world and not under player. An open_window for a name that is not there just returns
    // false.
    world->add<InventoryUI>();
    world->add<TradeUI>();
    world->add<SocialUI>();
    world->add<ProximityVoice>();
    world->add<UnifiedShopUI>();
    world->add<SpinUI>();
    world->add<SpinFab>();
    world->add<AdminUI>();
    world->add<RealtorUI>();
    world->add<PlotFacilitiesUI>();
    world->add<StorageUI>();
    world->add<TruckCargoUI>();
    world->add<WorkshopJob>();
    world->add<AutoServiceUI>();
    world->add<PowerLightUI>();
    world->add<CraftPotUI>();
    world->add<CraftSewingUI>();
    // Takes its web access from the client's options, unlike its neighbours, which are made
    // without arguments.
    world->add<LeaderboardUI>(client.options().http);
    world->add<NewspaperUI>();
    world->add<WorldMapView>();
    world->add<MiniMap>();
    world->add<GameMenu>();
    world->add<TouchControls>();
    world->add<ReviewPrompt>();
    world->add<TutorialUI>();
    world->add<TutorialGuide>();
    return world;
}
