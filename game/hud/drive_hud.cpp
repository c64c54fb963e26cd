/*
 * Shows the dashboard while a vehicle is driven, and holds the window in which the planter's seed
 * is chosen. frame reads the active vehicle anew each time and writes it into controls that build
 * has made; build runs again when the player changes between touch and other input, replacing them
 * all. The harvest tally comes from server answers instead and is dropped when the run ends.
 * SeedPicker changes nothing itself: it passes the wish to the session and closes.
 */
#include "game/hud/drive_hud.h"

#include "engine/gui/gui.h"
#include "game/common/session_service.h"
#include "game/hud/hud_looks.h"
#include "game/hud/rear_cam.h"
#include "game/hud/tool_hotbar.h"
#include "game/program_services/touch_input.h"
#include "game/services/workshop_job.h"
#include "game/ui_kit/game_toast.h"
#include "game/ui_kit/icon_catalog.h"
#include "game/ui_kit/widgets.h"
#include "game/vehicles/farm_vehicle.h"
#include "game/vehicles/vehicle_manager.h"
#include "rules/crops.h"
#include "rules/item_lines.h"
#include "rules/map.h"
#include "rules/own_player.h"
#include "rules/truck_cargo.h"
#include "rules/vehicle_upgrades.h"
#include "session/plots.h"

#include <algorithm>

namespace {

constexpr Color GREEN{0.42f, 0.78f, 0.42f}, HEALTHY{0.35f, 0.78f, 0.42f}, HEAVY{0.95f, 0.72f, 0.28f}, LOADED{0.35f, 0.62f, 0.95f};
constexpr Color HARVEST{0.72f, 0.95f, 0.68f};
constexpr float BAR_W = 84, SMALL_BAR_W = 50;

Control* separator(Node& row) { return row.add<Separator>(Color(1, 1, 1, 0.14f), 2.0f, true); }

}  // namespace

DriveHUD::DriveHUD() : GuiLayer(16, "DriveHUD"), _rear(add<RearCam>()) {
    set_shown(false);
    run_frames(true, 50);  // after the camera
}

void DriveHUD::ready() {
    build();
    if (Gui* gui = tree()->service<Gui>()) gui->resized.connect(this, [this](Vec2) { arrange(); });
    if (auto* touch = tree()->service<TouchInput>())
        touch->hands_changed.connect(this, [this, touch] {
            // Size, bar widths and hidden lines depend on the kind of input, so a change needs a
            // new panel; otherwise moving the old one is enough.
            if (touch->ui_active != _by_thumbs) build();
            else arrange();
        });
    if (GameNet* net = game_net_if_any(this))
        net->action_ok.connect(this, [this](Id op, const AnswerPatch& news) {
            // Answers may arrive when nobody is harvesting from a vehicle; frame clears the tally
            // again in that case.
            if (op == id("field_work_ok")) count_harvest(news);
        });
}

// The gauge returned points into the current panel and remembers its bar's colour. build assigns
// new gauges, so neither outlives the controls they belong to.
DriveHUD::Gauge DriveHUD::add_gauge(Node& row, const char* icon) {
    Gauge gauge;
    // An empty name leaves the picture out, as the gear gauge does.
    if (*icon) add_hud_icon(row, icon, (_by_thumbs ? 15 : 20) * UIT::hud_size())->set_align(Align::center, Align::center);
    auto* stack = row.add<ColumnBox>(UIT::hud_px(3));
    stack->set_align(Align::start, Align::center);
    gauge.text = hud::add_text(*stack, 12);
    gauge.bar = stack->add<ProgressBar>();
    gauge.bar->set_min_size({UIT::hud_px(_by_thumbs && UIT::small_screen() ? SMALL_BAR_W : BAR_W), UIT::hud_px(5)});
    return gauge;
}

// Frees the former panel with its children, so every label, bar and row pointer has to be assigned
// again here before the next frame writes to it.
void DriveHUD::build() {
    if (_panel) _panel->free();
    const auto* touch = tree()->service<TouchInput>();
    _by_thumbs = touch && touch->ui_active;
    const bool small = _by_thumbs && UIT::small_screen();  // there are sticks and buttons around it
    auto* panel = add<Panel>(UIT::hud_hotbar_dock(), "DrivePanel");
    panel->join(id("dashboard"));
    panel->set_align(Align::center, Align::end);
    _panel = panel;
    auto* rows = panel->add<ColumnBox>(UIT::hud_px(5));
    _name = hud::add_text(*rows, 11, hud::LIGHT);
    _name->set_text_align(TextAlign::center);
    _name->set_shown(!small);
    auto* row = rows->add<RowBox>(UIT::hud_px(small ? 5 : 12));
    row->set_align(Align::center, Align::center);

    auto* speed = row->add<ColumnBox>(0);
    speed->set_align(Align::center, Align::center);
    speed->set_min_size({UIT::hud_px(46), 0});
    _speed = hud::add_text(*speed, 26, hud::LIGHT, Text::plain("0"));
    _speed->set_text_align(TextAlign::center);
    hud::add_text(*speed, 10, hud::CREAM, Text::plain("km/h"))->set_text_align(TextAlign::center);
    separator(*row);
    _gear = add_gauge(*row, "");
    _gear.text->set_font_size(UIT::hud_px(18));
    _gear.text->set_text_align(TextAlign::center);
    _gear.bar->set_min_size({UIT::hud_px(48), UIT::hud_px(5)});
    separator(*row);
    _fuel = add_gauge(*row, "fuel");
    separator(*row);
    auto* stack = row->add<ColumnBox>(UIT::hud_px(4));
    stack->set_align(Align::start, Align::center);
    auto* cargo = stack->add<RowBox>(UIT::hud_px(6));
    _cargo = add_gauge(*cargo, "box");
    _cargo_row = cargo;
    _body = add_gauge(*stack->add<RowBox>(UIT::hud_px(6)), "car");

    _mode = hud::add_text(*rows, 11, UIT::C_HUD_ACCENT, "ui.drive.driving");
    _harvest_line = hud::add_text(*rows, 11, HARVEST);
    for (Label* line : {_mode, _harvest_line}) line->set_text_align(TextAlign::center);
    _mode->set_shown(!small);
    _harvest_line->set_shown(false);
    auto* rescue = rows->add<RowBox>(UIT::hud_px(8));
    rescue->set_align(Align::center, Align::center);
    // Both buttons share this: it takes the signal to raise as a pointer to member and finds the
    // manager at the press, so a missing one makes the press do nothing.
    const auto ask = [this](Signal<> VehicleManager::*wish) {
        if (VehicleManager* manager = VehicleManager::of(this)) (manager->*wish)();
    };
    add_button(*rescue, "ui.drive.tow", ButtonLook::primary, [ask] { ask(&VehicleManager::tow_wanted); });
    add_button(*rescue, "ui.drive.mechanic", ButtonLook::primary, [ask] { ask(&VehicleManager::mechanic_wanted); });
    _rescue = rescue;
    _rescue->set_shown(false);
    // No real count is -1, so frame_lines sees a change and gives the new panel its frame. It
    // reads _rescue and _harvest_line, which therefore have to exist by now.
    _lines = -1;
    frame_lines();
    arrange();
}

// The frame's picture is stretched over the panel, its tab and rim with it: more lines need more room between them.
void DriveHUD::frame_lines() {
    // The rescue buttons count as two lines and the harvest as one, so the sum runs from 0 to 3.
    const int lines = (_rescue->shown() ? 2 : 0) + (_harvest_line->shown() ? 1 : 0);
    // The new count is stored even if the method stops here. On a small touch screen the panel
    // keeps the box that it was built with.
    if (std::exchange(_lines, lines) == lines || (_by_thumbs && UIT::small_screen())) return;
    const float more = static_cast<float>(lines);
    // Without extra lines the margins are 8 above and 12 below; with all three they are 17 and 18.
    const Sides margin{UIT::hud_px(28), UIT::hud_px(8 + 3 * more), UIT::hud_px(28), UIT::hud_px(12 + 2 * more)};
    if (const auto frame = UIT::chrome_fill("hud_hotbar_frame.png", margin)) _panel->set_box(*frame);
}

// Where the tools are while one walks.
void DriveHUD::arrange() { ToolHotbar::place_dock(*_panel); }

void DriveHUD::show(Gauge& gauge, Text text, float share, const Color& fill) {
    gauge.text->set_text(std::move(text));
    // The bar stops at full while the text keeps the true figures: a load of 600 in a room of 500
    // fills the bar and still reads 600/500.
    gauge.bar->set_value(clamp(share, 0.0f, 1.0f));
    // The bar gets a new fill only when the colour changes, not in each frame.
    if (fill == gauge.fill) return;
    gauge.fill = fill;
    gauge.bar->set_fill({.fill = fill, .radius = 999});
}

void DriveHUD::frame(float) {
    const VehicleManager* manager = VehicleManager::of(this);
    const FarmVehicle* vehicle = manager && manager->is_driving() ? manager->active() : nullptr;
    // This has to come before set_shown: shown still holds the last frame's state, which is how
    // the moment of getting in is recognised.
    if (vehicle && !shown()) tell_loading(*vehicle);
    set_shown(vehicle != nullptr);
    _rear->update(vehicle);
    if (!vehicle) {
        _harvest.clear();
        return;
    }
    _name->set_text(game_net(this).vehicles.name_of(vehicle->vehicle_id()).upper());
    show_engine(*vehicle);
    // The buttons go once the mechanic is called, and are not shown in touch mode at all.
    _rescue->set_shown(vehicle->is_broken() && !manager->mechanic_called && !_by_thumbs);
    show_cargo(*vehicle);
    _mode->set_text(mode_line(*manager, *vehicle));
    // A run ends with the harvest mode, so the next one starts counting from nothing.
    if (manager->field_mode() != id("harvest")) _harvest.clear();
    show_harvest();
    // Comes last, since it counts the lines that the steps above have shown or hidden.
    frame_lines();
}

void DriveHUD::show_engine(const FarmVehicle& vehicle) {
    const float speed = vehicle.speed_kmh();
    _speed->set_text(Text::plain(std::to_string(std::lround(speed))));
    // Gear 0 reads R even at a standstill. N needs both a speed below 1 and a gear of at most 1,
    // so a vehicle standing in second gear shows 2.
    const Text gear = Text::plain(vehicle.gear() == 0 ? "R" : speed < 1 && vehicle.gear() <= 1 ? "N" : std::to_string(vehicle.gear()));
    show(_gear, gear, vehicle.rpm_ratio(), vehicle.rpm_ratio() < 0.8f ? GREEN : UIT::C_DANGER);

    const int tank = static_cast<int>(vehicle.fuel_max());
    // Litres are cut, not rounded: 49.9 of 50 reads 49. Within 0.05 of full the whole tank is
    // shown, so 49.96 reads 50. The small addition keeps a value such as 29.99995 from dropping to
    // 29, and min keeps the sum within the tank.
    const int liters = vehicle.fuel() >= vehicle.fuel_max() - 0.05f ? tank : std::min(static_cast<int>(vehicle.fuel() + 0.0001f), tank);
    const float fuel = vehicle.fuel_ratio();
    // A bound belongs to the worse colour: exactly a quarter is already C_WARN.
    show(_fuel, Text::pattern("%d / %d L", {liters, tank}), fuel, fuel > 0.25f ? UIT::C_GOLD : fuel > 0.1f ? UIT::C_WARN : UIT::C_DANGER);

    // body_hp is taken as a share of 100: 46 is still HEALTHY, 45 is C_WARN and 20 C_DANGER.
    const float body = static_cast<float>(vehicle.body_hp()) / 100;
    show(_body, {"ui.drive.damage", {vehicle.body_hp()}}, body, body > 0.45f ? HEALTHY : body > 0.2f ? UIT::C_WARN : UIT::C_DANGER);
}

void DriveHUD::show_cargo(const FarmVehicle& vehicle) {
    constexpr int TRUCK_KG = 500;
    const GameNet* net = game_net_if_any(this);
    const int room = TruckCargo::capacity_kg(vehicle.vehicle_id(),
                                             net ? net->vehicles.get_vehicle_upgrade(vehicle.vehicle_id()).cargo_pct : 0);
    const int64_t load = net ? net->vehicles.vehicle_cargo_weight() : 0;
    // A vehicle with little room shows its cargo only when it carries some: 300 kg of room and no
    // load hides the row, 20 kg of load brings it back. From 500 kg of room it is there even when
    // empty.
    _cargo_row->set_shown(net && (load > 0 || room >= TRUCK_KG));
    if (!_cargo_row->shown()) return;
    // The room is raised to at least 1 so that a vehicle without any does not divide by zero.
    const float share = static_cast<float>(load) / static_cast<float>(std::max(room, 1));
    show(_cargo, Text::pattern("%d/%d kg", {load, room}), share, share >= 0.95f ? UIT::C_WARN : share >= 0.75f ? HEAVY : LOADED);
}

// Whoever gets in at home with his harvest in the bag means to carry it off; it is loaded from a store.
void DriveHUD::tell_loading(const FarmVehicle& vehicle) {
    const GameNet* net = game_net_if_any(this);
    // The hint is given once in the life of this object, and not to somebody who has cargo aboard
    // already.
    if (_told_loading || !net || net->vehicles.vehicle_cargo_weight() > 0) return;
    const int slot = MC::slot_at_world(vehicle.position());
    if (!net->is_my_slot(slot) || !(net->plots.has_silo(slot) || net->plots.has_warehouse(slot))) return;
    const auto& bag = net->me.inventory;
    // The flag is set only when the bag does hold something to sell, so getting in with an empty
    // bag does not use up the hint.
    _told_loading = std::any_of(bag.begin(), bag.end(),
                                [](const ItemLine& line) { return line.qty > 0 && CropCatalog::harvest_item_sell_gold(line.item_id) > 0; });
    if (_told_loading) toast(this, ToastKind::info, "ui.drive.load_hint");
}

// The first match wins, so what stops the vehicle is told before what it is doing: a breakdown
// goes before the workshop, the workshop before an empty tank, and the tank before the field mode.
Text DriveHUD::mode_line(const VehicleManager& manager, const FarmVehicle& vehicle) const {
    if (vehicle.is_broken() && manager.mechanic_called) return "ui.drive.mechanic_comes";
    if (vehicle.is_broken()) return {"ui.drive.broken", {VehicleUpgradeCatalog::TOW_COST, VehicleUpgradeCatalog::MECHANIC_COST}};
    if (const auto* workshop = tree()->scene()->child<WorkshopJob>("WorkshopJob"); workshop && workshop->is_servicing())
        return "ui.drive.in_workshop";
    if (vehicle.is_fuel_empty()) return "ui.drive.empty";
    const Id mode = manager.field_mode();
    const GameNet* net = game_net_if_any(this);
    // Without a session the hitch is empty, and the lines below fall back to those that name no
    // seed or implement.
    const Hitch hitch = net ? net->vehicles.hitch_for_vehicle(vehicle.vehicle_id()) : Hitch{};
    if (mode == id("plow")) return "ui.drive.mode.till";
    if (mode == id("clear")) return "ui.drive.mode.clear";
    if (mode == id("harvest")) return "ui.drive.mode.harvest";
    if (mode == id("sow")) {
        // The seed is named only when an implement is hitched and a seed chosen; otherwise the
        // plain sowing line is shown.
        if (hitch.implement_id && hitch.seed_type) return {"ui.drive.mode.sow_on", {UIT::item_label(hitch.seed_type)}};
        return "ui.drive.mode.sow";
    }
    if (!VehicleCatalog::is_farm_machine(vehicle.vehicle_id())) return "ui.drive.driving";
    if (!hitch.implement_id) return "ui.drive.mode.drive_hitch_only";
    return hitch.implement_id == id("implement_planter") ? "ui.drive.mode.drive_hitch" : "ui.drive.mode.drive_work";
}

// --- what this run has brought in ---

void DriveHUD::count_harvest(const AnswerPatch& news) {
    const Answer& said = news.value;
    // Other field work is answered by the same signal, so the message has to be told apart.
    // Answers without an item or quantity add nothing.
    if (said.msg == "harvest" && said.item_id && said.qty > 0) add_items(_harvest, said.item_id, said.qty);
}

void DriveHUD::show_harvest() {
    _harvest_line->set_shown(!_harvest.empty());
    if (_harvest.empty()) return;
    std::string line;
    // Items are joined with a dot: 12 of one kind and 3 of another read as the first label +12 ·
    // the second label +3.
    for (const ItemLine& item : _harvest)
        line += (line.empty() ? "" : " · ") + UIT::item_label(item.item_id).str() + " +" + std::to_string(item.qty);
    _harvest_line->set_text(Text::plain(line));
}

// --- seeds for the planter ---

SeedPicker::SeedPicker()
    : GameWindow(
          "SeedPicker",
          {.title = "ui.drive.seed_title", .width = 680, .close_on_ground = true, .own_key = Key::b, .own_touch = TouchPress::seed}) {}

// Takes from the bag the ground crop seeds of which at least one is left; without a session the
// list is empty.
std::vector<ItemLine> SeedPicker::seeds() const {
    std::vector<ItemLine> seeds;
    if (const GameNet* net = game_net_if_any(this))
        for (const ItemLine& line : net->me.inventory)
            if (line.qty > 0 && CropCatalog::is_ground_crop_seed(line.item_id)) seeds.push_back(line);
    return seeds;
}

// False means that nobody is driving. A refusal with a toast gives true as well, so true does not
// tell that the window is open.
bool SeedPicker::open_for(const Visit&) {
    const VehicleManager* manager = VehicleManager::of(this);
    if (!manager || !manager->is_driving()) return false;
    // active may be followed here because is_driving has been asked above.
    if (manager->active()->implement() != id("implement_planter")) {
        const bool machine = VehicleCatalog::is_farm_machine(manager->active()->vehicle_id());
        toast(this, ToastKind::warn, machine ? "err.engancha_la_sembradora_primero" : "ui.veh.machine_only");
        return true;
    }
    if (seeds().empty()) {
        toast(this, ToastKind::warn, "ui.drive.no_seeds");
        return true;
    }
    open();
    return true;
}

void SeedPicker::build(ColumnBox& body) {
    add_paragraph(body, "ui.drive.seed_hint")->set_text_align(TextAlign::center);
    _rows = body.add<GridBox>(UIT::small_screen() ? 1 : 3, Vec2(UIT::px(6)));
}

void SeedPicker::refresh() {
    const VehicleManager* manager = VehicleManager::of(this);
    // The driver may have got out while the window was open; without a vehicle there is no planter
    // to choose for.
    if (!manager || !manager->is_driving()) return close();
    // The rows are made anew each time, so quantities and the tick follow the bag and the hitch as
    // they are now.
    _rows->free_children();
    GameNet& net = game_net(this);
    const Id now = net.vehicles.hitch_for_vehicle(manager->active()->vehicle_id()).seed_type;
    for (const ItemLine& line : seeds()) {
        const bool chosen = line.item_id == now;
        const Text text = Text::pattern(chosen ? "%s  ×%d ✓" : "%s  ×%d", {UIT::item_label(line.item_id), line.qty});
        // The session tells of the new seed when the server has agreed.
        Button* row = add_button(*_rows, text, chosen ? ButtonLook::primary : ButtonLook::secondary, [this, seed = line.item_id] {
            // The press comes later than this refresh, so the session is looked up again and only
            // the seed's id is kept by value.
            GameNet& session = game_net(this);
            session.vehicles.planter_set_seed(seed, session.my_slot());
            close();
        });
        row->set_icon(IconCatalog::item_texture(line.item_id.text()), UIT::px(28));
        row->set_grow(1);
    }
}
