/*
 * Sells upgrades, paint and body repairs for the vehicle being driven, and hands the paid work to
 * the WorkshopJob. The player's choice lives in _wanted, _finish and _color; refresh() compares it
 * with what the vehicle owns and redraws chips, preview, prices and buttons from that. A purchase
 * goes through ask(), which notes it in _asked before the request is sent; the server's answer
 * then leads to start_job() or refused(). _waiting blocks further purchases meanwhile, but is
 * lifted after a timeout, while _asked stays for a late answer.
 */
#include "game/services/auto_service_ui.h"

#include "base/duration.h"
#include "base/flat.h"
#include "game/common/refusals.h"
#include "game/common/session_service.h"
#include "game/services/service_window.h"
#include "game/ui_kit/game_toast.h"
#include "game/ui_kit/preview_stage.h"
#include "game/ui_kit/widgets.h"
#include "game/vehicles/farm_vehicle.h"
#include "game/vehicles/vehicle_manager.h"
#include "rules/own_player.h"

using namespace VehicleUpgradeCatalog;

namespace {

constexpr float PATIENCE_S = 10;  // with a server that says nothing

// A refusal arrives as bare text without naming its request, so this list picks out those that end
// a purchase made here. An error missing from it leaves _asked standing, and the buttons come back
// only with the timeout.
constexpr std::string_view REFUSALS[] = {"already repaired",   "debes ir en el vehículo", "insufficient gold",      "invalid factory paint",
                                         "invalid upgrade",    "no vehicle spawned",      "not connected",          "nothing to upgrade",
                                         "solo en el pueblo",  "unknown paint",           "upgrade only increases", "upgrade load failed",
                                         "upgrade save failed"};

StyleBox swatch(const Color& color, bool chosen) {
    return {.fill = color,
            .border = chosen ? UIT::white() : UIT::white(0.25f),
            .border_width = Sides(UIT::px(chosen ? 3 : 1)),
            .radius = UIT::px(8)};
}

}  // namespace

AutoServiceUI::AutoServiceUI()
    : GameWindow("AutoServiceUI",
                 {.title = "ui.autosvc.title", .icon = "dealership", .width = 920, .height = 600, .close_on_ground = true}) {}

void AutoServiceUI::ready() {
    GameNet* net = game_net_if_any(this);
    if (!net) return;
    net->action_ok.connect(this, [this](Id op, const AnswerPatch&) {
        // The answer must fit the kind of purchase noted: a repair and an upgrade are confirmed by
        // different operations. _waiting is not asked about, so an answer that comes after the
        // timeout still starts the job.
        if (_asked && op == (_asked->body ? id("vehicle_body_repair_ok") : id("vehicle_upgrade_ok"))) start_job();
    });
    // With the line its answer is lost. What was paid for is in the mirror, and seen at once.
    net->told_anew.connect(this, [this](bool signed_in) {
        if (signed_in && _asked) refused();
    });
    net->refused.connect(this, [this](const std::string& error) {
        if (_asked && is_among(error, REFUSALS)) refused();
    });
}

// Null unless the player is driving. The callers ask anew each time instead of keeping the
// pointer, as the driver can get out while the window is open or an answer is due.
FarmVehicle* AutoServiceUI::in_bay() const {
    const auto* manager = VehicleManager::of(this);
    return manager && manager->is_driving() ? manager->active() : nullptr;
}
WorkshopJob* AutoServiceUI::job() const { return tree()->scene()->child<WorkshopJob>("WorkshopJob"); }

bool AutoServiceUI::open_for(const Visit&) {
    const FarmVehicle* vehicle = in_bay();
    if (!vehicle) {
        toast(this, ToastKind::warn, "ui.autosvc.need_vehicle");
        return false;
    }
    // One job at a time: the counter stays shut while the workshop is at work.
    if (!job() || job()->is_servicing()) return false;
    _vehicle = vehicle->vehicle_id();
    // Taking _goes_on out makes the kept choice good for one reopening, and also ends the loop in
    // keep_choice(). For any other vehicle the choice starts from what it owns.
    if (std::exchange(_goes_on, {}) != _vehicle) {
        _wanted = owned();
        const PaintSpec paint = parse_paint(_wanted.paint_id.text());
        // The catalogue's "factory" finish goes by "original" among the chips here. A colour
        // without a paint_def() falls back to black, since _color must name one of the dots.
        _finish = paint.finish == "factory" ? "original" : paint.finish;
        _color = paint_def(paint.color) ? paint.color : "black";
    }
    open();
    return true;
}

void AutoServiceUI::on_close() {
    if (_stage) _stage->pivot().stop_spin();
}

VehicleUpgrade AutoServiceUI::owned() const { return game_net(this).vehicles.get_vehicle_upgrade(_vehicle); }
// Whichever colour the factory gave it is its original one, until it is painted over.
std::string AutoServiceUI::wanted_paint() const {
    const std::string_view worn = owned().paint_id.text();
    // While the vehicle wears a paint that is not the workshop's, "original" yields that same
    // paint, so changes_paint() sees no difference and cost() adds nothing for it.
    return _finish == "original" && !is_workshop_paint(worn) ? normalize_paint_id(worn) : encode_paint(_finish, _color);
}
// How it then looks. Below the workshop's paint lies the colour in which it was bought.
std::string AutoServiceUI::seen_paint() const {
    const std::string paint = wanted_paint();
    const auto bought_in = owned().factory_paint;
    return paint == "original" && bought_in ? std::string(bought_in->text()) : paint;
}
bool AutoServiceUI::changes_paint() const { return wanted_paint() != normalize_paint_id(owned().paint_id.text()); }

int64_t AutoServiceUI::cost() const {
    const VehicleUpgrade now = owned();
    int64_t gold = changes_paint() ? paint_job_price(wanted_paint()) : 0;
    // Only the span not yet owned is priced: with 10 owned and 30 wanted, range_cost() is asked
    // about 10 to 30, not 0 to 30. Paint has no such span and is charged whole when it changes.
    for (const Level& level : _levels) gold += range_cost(_vehicle, level.kind, now.*level.pct, _wanted.*level.pct);
    return gold;
}

WorkshopTasks AutoServiceUI::tasks() const {
    const VehicleUpgrade now = owned();
    // A level counts as work only when it rises. The paint id is the one to be seen, whereas
    // apply() sends the server wanted_paint(), which may just say "original".
    return {.paint = changes_paint(),
            .engine = _wanted.engine_pct > now.engine_pct,
            .cargo = _wanted.cargo_pct > now.cargo_pct,
            .tank = _wanted.tank_pct > now.tank_pct,
            .paint_id = seen_paint()};
}

// --- building ---

void AutoServiceUI::build(ColumnBox& body) {
    RowBox& head = head_row(body);
    _name = add_label(head, {}, 15, UIT::C_MUTED);
    _name->set_grow(1);
    add_hud_icon(head, "gold", 20)->set_align(Align::start, Align::center);
    _gold = add_label(head, {}, 17, UIT::C_GOLD);
    RowBox& sides = columns(body, 16);
    build_vehicle(sides);
    build_options(sides);
}

void AutoServiceUI::build_vehicle(RowBox& columns) {
    auto* left = columns.add<ColumnBox>(UIT::px(8));
    left->set_min_width(UIT::px(low() ? 230 : 320));
    _stage = left->add<PreviewStage>(IVec2(520, 560));
    _stage->set_grow(1, 1);
    if (UIT::small_screen()) _stage->set_min_height(UIT::px(130));
    _stats = add_paragraph(*left, {}, 13, UIT::C_TEXT);
    _body = add_paragraph(*left, {}, 13);
    _repair = add_button(*left, {}, ButtonLook::secondary, [this] { repair(); });
    _repair->set_name("RepairBtn");
    _repair->set_min_height(UIT::px(36));
    // The stage is new, so the model of an earlier one must not be reused; show_vehicle() then
    // builds another.
    _shown = nullptr;
}

void AutoServiceUI::build_options(RowBox& columns) {
    auto* all = columns.add<ColumnBox>(UIT::px(6));
    all->set_grow(1, 1);
    all->set_min_width(UIT::px(230));  // else it stands beside the vehicle on an upright phone, as long as its words are short
    // On a low screen what is chosen scrolls, and what it costs stays in sight.
    auto* scroll = low() ? UIT::apply_v_scroll(all->add<ScrollBox>()) : nullptr;
    if (scroll) scroll->set_grow(1, 1);
    ColumnBox* right = scroll ? scroll->add<ColumnBox>(UIT::px(6)) : all;
    const auto add_chip = [this](Node& row, std::string name, Callback<void()> pressed) {
        Button* chip = add_button(row, {}, ButtonLook::secondary, std::move(pressed));
        // The name is more than a label: show_paints() compares it with _finish and _color, and
        // looks up the paint by it.
        chip->set_name(std::move(name));
        chip->set_focusable(false);
        return chip;
    };
    const auto add_chips = [right]() -> Container* {
        if (UIT::small_screen()) return right->add<FlowBox>(Vec2(UIT::px(4)));
        return right->add<RowBox>(UIT::px(4));
    };
    constexpr const char* SECTIONS[] = {"engine", "cargo", "tank"};
    for (size_t i = 0; i < _levels.size(); ++i) {
        Level& level = _levels[i];
        // The window may be built again, and pointers to the chips of an earlier build must not
        // stay in the list.
        level.chips.clear();
        add_label(*right, Text(std::string("ui.autosvc.sec.") + SECTIONS[i]), 13, UIT::C_MUTED);
        Container* row = add_chips();
        // The chips are stored from 0 upwards without gaps, because show_levels() works out a
        // chip's percentage from its index times STEP_PCT.
        for (int pct = 0; pct <= MAX_PCT; pct += STEP_PCT)
            level.chips.push_back(add_chip(*row, SECTIONS[i] + std::to_string(pct), [this, of = level.pct, pct] {
                _wanted.*of = pct;
                refresh();
            }));
    }
    _finishes.clear();
    add_label(*right, "ui.autosvc.sec.finish", 13, UIT::C_MUTED);
    Container* finish_row = add_chips();
    for (const Finish& finish : finishes()) {
        Button* chip = add_chip(*finish_row, finish.id, [this, id = finish.id] { pick_finish(id); });
        chip->set_text(finish_name(finish.id));
        chip->set_tooltip(finish.id == std::string_view("original") ? Text("ui.autosvc.factory_paint", {finish.extra})
                              : finish.extra > 0                    ? Text("ui.autosvc.finish_extra", {finish.extra})
                                                                    : Text("ui.autosvc.finish_incl"));
        _finishes.push_back(chip);
    }
    _colors.clear();
    _paint_title = add_label(*right, {}, 13, UIT::C_MUTED);
    auto* color_row = right->add<FlowBox>(Vec2(UIT::px(6)));
    for (const auto& paint : paints()) {
        Button* dot = add_chip(*color_row, paint.id, [this, id = paint.id] { pick_color(id); });
        dot->set_min_size(Vec2(UIT::px(34)));
        _colors.push_back(dot);
    }
    // Without a scroll box to take up the spare height, this empty control does, and so pushes the
    // total and the button to the bottom.
    if (!scroll) right->add<Control>()->set_grow(0, 1);
    _total = add_label(*all, {}, 16, UIT::C_TEXT);
    _hint = add_paragraph(*all, {}, 13, UIT::C_WARN);
    _apply = add_button(*all, {}, ButtonLook::primary, [this] { apply(); });
    _apply->set_name("ApplyBtn");
    _apply->set_min_height(UIT::px(42));
}

// --- choosing ---

void AutoServiceUI::pick_finish(const std::string& finish) {
    _finish = finish;
    refresh();
}
void AutoServiceUI::pick_color(const std::string& color) {
    _color = color;
    refresh();
}

// Has to run before cost() and tasks() in refresh(), as it lifts the choice to what is owned: with
// 20 chosen and 30 owned by now, 30 is wanted, so a level is never priced downwards.
void AutoServiceUI::show_levels() {
    const VehicleUpgrade now = owned();
    for (Level& level : _levels) {
        _wanted.*level.pct = std::max(_wanted.*level.pct, now.*level.pct);  // what was bought meanwhile
        for (size_t i = 0; i < level.chips.size(); ++i) {
            const int pct = static_cast<int>(i) * STEP_PCT;
            Button* chip = level.chips[i];
            // The chip of the owned level stays visible, so that a raised choice can be taken
            // back.
            chip->set_shown(pct >= now.*level.pct);
            // With 20 owned, the chip for 20 reads "20%" and the one for 30 reads "+30%". The base
            // text appears only while nothing is owned.
            chip->set_text(pct > now.*level.pct ? Text::pattern("+%d%%", {pct}) : pct ? Text::pattern("%d%%", {pct}) : "ui.autosvc.base");
            UIT::apply_pause_tab(chip, pct == _wanted.*level.pct);
        }
    }
}

void AutoServiceUI::show_paints() {
    for (Button* chip : _finishes) UIT::apply_pause_tab(chip, chip->name() == _finish);
    const bool none = _finish == "original";
    _paint_title->set_text(none ? "ui.autosvc.finish_first" : "ui.autosvc.sec.paint");
    for (Button* dot : _colors) {
        const Color color = paint_def(dot->name())->color;
        // With the original finish no dot is marked, but _color is kept and shows again as soon as
        // another finish is picked.
        const bool chosen = !none && dot->name() == _color;
        dot->set_disabled(none);
        dot->set_opacity(none ? 0.35f : 1);
        dot->set_tooltip({"ui.autosvc.paint_tip", {color_name(dot->name()), paint_def(dot->name())->price}});
        dot->set_box(swatch(color, chosen));
        dot->set_box(ControlState::disabled, swatch(color, false));
        for (const auto state : {ControlState::hover, ControlState::pressed, ControlState::hover_pressed})
            dot->set_box(state, swatch(color.lightened(0.08f), true));
    }
}

// Builds a model only when there is none or it is of another vehicle; otherwise the one on the
// stage is repainted, which keeps each click on a chip cheap.
void AutoServiceUI::show_vehicle() {
    FarmVehicle* model = _shown.get();
    if (!model || model->vehicle_id() != _vehicle) {
        auto made = std::make_unique<FarmVehicle>(FarmVehicle::Use::display, "PreviewCar");
        // Without a model there is nothing to paint, so a failed setup leaves the stage empty and
        // _shown unset, and the next refresh tries again.
        if (!made->setup(_vehicle, seen_paint())) return _stage->clear();
        made->put_at(Vec3(0), 0, 0.0f);
        // The pointer has to be taken before the move, which leaves made empty.
        _shown = model = made.get();
        _stage->show(std::move(made));
    } else if (!_stage->pivot().spinning()) {
        // on_close() stopped the turning; reopening for the same vehicle sets it going again.
        _stage->pivot().start_spin();
    }
    model->apply_paint(seen_paint());
}

void AutoServiceUI::show_repair(int64_t gold) {
    const FarmVehicle* vehicle = in_bay();
    // With nobody at the wheel the body counts as whole.
    const int hp = vehicle ? vehicle->body_hp() : BODY_HP_MAX, price = body_repair_cost(hp);
    const Text damage("ui.autosvc.body_dmg", {hp, price});
    _body->set_text(price <= 0         ? Text("ui.autosvc.body_ok")
                        : price > gold ? Text::pattern("%s %s", {damage, Text("ui.autosvc.hint_broke")})
                                       : damage);
    _repair->set_shown(price > 0);
    set_deed(_repair, {"ui.autosvc.repair_gold", {price}}, price <= gold && !_waiting, false);
}

void AutoServiceUI::refresh() {
    const int64_t gold = game_net(this).me.gold;
    _name->set_text(game_net(this).vehicles.name_of(_vehicle));
    _gold->set_text(Text::plain(grouped(gold)));
    // Comes before the prices below, because it may still raise _wanted.
    show_levels();
    show_paints();
    show_vehicle();
    show_repair(gold);
    const int64_t price = cost();
    _stats->set_text({"ui.autosvc.stats", {_wanted.engine_pct, _wanted.cargo_pct, _wanted.tank_pct}});
    _total->set_text({"ui.autosvc.total", {price, duration_text(static_cast<int64_t>(tasks().seconds()))}});
    // The first reason that holds wins: a running request hides the lack of gold, and with 300
    // gold a price of 500 shows the lack of gold.
    _hint->set_text(_waiting           ? "ui.autosvc.asking"
                        : price > gold ? "ui.autosvc.hint_broke"
                        : price > 0    ? "ui.autosvc.hint_busy"
                                       : "ui.autosvc.hint_pick");
    set_deed(_apply, price > 0 ? Text("ui.autosvc.apply_gold", {price}) : Text("ui.autosvc.apply"),
             price > 0 && price <= gold && !_waiting);
}

// --- buying ---

void AutoServiceUI::apply() {
    const int64_t price = cost();
    GameNet& net = game_net(this);
    FarmVehicle* vehicle = in_bay();
    // Checked again although the button was set by the same rules: gold and vehicle can have
    // changed since the last refresh.
    if (_waiting || price <= 0 || price > net.me.gold || !vehicle) return;
    const WorkshopTasks wanted = tasks();
    // Done before the request leaves, so that it is in force when the answer comes; refused()
    // takes it back.
    if (wanted.paint) vehicle->defer_paint(true);
    ask(wanted);
    // The request carries a paint in any case, so an unchanged one is sent just as it is owned.
    const Id paint = wanted.paint ? Id::of(wanted_paint()) : owned().paint_id;
    net.vehicles.vehicle_upgrade(_vehicle, _wanted.engine_pct, _wanted.cargo_pct, _wanted.tank_pct, paint);
}

void AutoServiceUI::repair() {
    GameNet& net = game_net(this);
    const FarmVehicle* vehicle = in_bay();
    // No vehicle means a price of 0, which the next check turns away.
    const int price = vehicle ? body_repair_cost(vehicle->body_hp()) : 0;
    if (_waiting || price <= 0 || price > net.me.gold) return;
    VehicleManager::of(this)->tell_levels_now();  // the price is the one shown
    ask({.body = true});
    net.vehicles.vehicle_body_repair();
}

void AutoServiceUI::ask(const WorkshopTasks& tasks) {
    _asked = tasks;
    _waiting = true;
    // The number tells this timer from those of earlier requests. If request 1 is refused after 2
    // s and request 2 follows at 3 s, the first timer fires at 10 s, finds number 2 and does
    // nothing; the second fires at 13 s.
    after(PATIENCE_S, [this, number = ++_wait_number] {
        if (!_waiting || number != _wait_number) return;
        _waiting = false;
        // The answer may have been lost, so the state is asked for again. _asked stays set on
        // purpose: a late confirmation must still find its tasks.
        game_net(this).request_sync();
        if (is_open()) refresh();
    });
    refresh_soon();
}

// Undoes what apply() prepared. The vehicle is looked up again and may be gone, in which case only
// the request is forgotten.
void AutoServiceUI::refused() {
    _asked.reset();
    _waiting = false;
    if (FarmVehicle* vehicle = in_bay()) {
        vehicle->defer_paint(false);
        vehicle->apply_upgrades();
    }
    if (is_open()) refresh_soon();
}

void AutoServiceUI::start_job() {
    // Needs _asked to be set, which the action_ok listener has checked. Emptying it here keeps a
    // second confirmation from starting the job twice.
    const WorkshopTasks tasks = *std::exchange(_asked, std::nullopt);
    _waiting = false;
    // Only a repair leaves the rest of the choice unbought and worth keeping; after an upgrade the
    // next opening starts from what is owned.
    _goes_on = tasks.body ? _vehicle : Id{};
    close();
    if (_goes_on) start(id("keeps_choice"), keep_choice());
    if (WorkshopJob* workshop = job()) workshop->begin(tasks);
}

// Whatever was only tried is forgotten once the vehicle drives out, or its driver gets out.
Task AutoServiceUI::keep_choice() {
    constexpr float OUTSIDE_M = 5;
    const FarmVehicle* mended = in_bay();
    // The place where the repair began. If nobody is driving, the zero does no harm: the loop's
    // first pass finds no vehicle either and ends.
    const Vec3 bay = mended ? mended->world_position() : Vec3(0);
    while (_goes_on) {
        const FarmVehicle* vehicle = in_bay();
        // Looked at once per frame: 4 m from the starting place the choice is kept, beyond 5 m it
        // is dropped for good, even if the vehicle comes back.
        if (!vehicle || flat_distance(vehicle->world_position(), bay) > OUTSIDE_M) _goes_on = {};
        co_await next_frame();
    }
}
