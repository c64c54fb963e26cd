/*
 * Lets the player look over the town's plots and buy one, with a second page for the electricity
 * of his own. The chosen slot and the page are the shared state: select() and show_page() change
 * them and call refresh(), which redraws the map and the dock or hands over to the power page.
 * refresh_dock() decides what can be done with the chosen plot and stores it through offer() as
 * _action, and act() carries out just that. So the button, the Enter key and the guide all follow
 * what the dock last offered.
 */
#include "game/services/realtor_ui.h"

#include "engine/gui/gui.h"
#include "game/common/session_service.h"
#include "game/services/power_page.h"
#include "game/services/town_map.h"
#include "game/ui_kit/fold_box.h"
#include "game/ui_kit/widgets.h"
#include "rules/land.h"
#include "rules/own_player.h"
#include "session/players.h"
#include "session/plots.h"
#include "session/telemetry.h"

#include <algorithm>
#include <array>

namespace {

constexpr Id BUY_LAND = id("buy_land");
constexpr IdName MAP = "map", POWER = "power";
const RegisterIds PAGES(std::array<IdName, 2>{MAP, POWER});  // the server reads them as texts
// Shares of the screen's width and height that the window takes; on a low screen LOW_WIDTH
// replaces the first.
constexpr Vec2 OF_SCREEN{0.9f, 0.98f};
constexpr float LOW_WIDTH = 0.96f;  // all ten columns and what is chosen stand beside each other on a phone on its side
constexpr float LEAST_FIELD = 38, DOCK = 136, LOW_DOCK = 260,
                BESIDE_FIELDS = 545;  // design pixels: of one field, and of all above and below them

}  // namespace

RealtorUI::RealtorUI()
    : ServiceWindow("RealtorUI", {.title = "ui.realtor.title", .icon = "realtor", .width = 1100, .layer = 24, .close_on_ground = true}) {}

bool RealtorUI::open_for(const Visit& visit) {
    const bool was_open = is_open();
    // Set before opening, because the toolbar picks its first tab from it while it is built.
    _page = visit.detail == "power" ? POWER : MAP;
    open();
    // A window that is already open gets its opening steps by hand, so that a new visit also
    // returns to the player's own plot and fits the size again.
    if (was_open) on_open();
    show_page(_page);
    if (_slot < 0) _map->show_middle();
    else _map->bring_into_view(_map->field(_slot), UIT::px(60));
    game_net(this).telemetry.report_ui("menu", "realtor", std::string(_page.text()));
    return true;
}

void RealtorUI::on_open() {
    ServiceWindow::on_open();
    GameNet& net = game_net(this);
    // Fewer records than slots means that the town is not fully known yet, so the rest is asked
    // for.
    if (net.plots.slots().size() < size_t(MC::SLOT_COUNT)) net.request_sync();
    // Without a plot of his own the player keeps the slot he chose last.
    if (const int mine = net.my_slot(); mine >= 0) _slot = mine;
    if (const Gui* gui = tree()->service<Gui>()) {
        // Screen pixels become design pixels by the division. A screen of 1920 by 1080 at scale
        // 1.5 gives 1152 by 705.6.
        const Vec2 size = gui->size() * Vec2(low() ? LOW_WIDTH : OF_SCREEN.x, OF_SCREEN.y) / UIT::ui_scale();
        set_size(size.x, size.y);
    }
}

// --- building ---

float RealtorUI::field_size() const {
    const Gui* gui = tree()->service<Gui>();
    const float room = gui ? gui->size().y * OF_SCREEN.y / UIT::ui_scale() - BESIDE_FIELDS : 0;
    return std::max(LEAST_FIELD, room / MC::GRID_SIZE - 4);
}

void RealtorUI::build(ColumnBox& body) {
    RowBox& header = head_row(body);
    _heading = add_label(header, {}, 14, UIT::C_MUTED);
    _heading->set_grow(1);
    _heading->set_shown(!low());
    _gold = &header.add<Chip>("gold", Text(), UIT::C_GOLD)->label();
    build_toolbar(body);
    // Low screens put the dock beside the map, others below it. The cast gives both arms a common
    // type, as RowBox and ColumnBox pointers do not convert to each other.
    Container* page = low() ? static_cast<Container*>(body.add<RowBox>(UIT::px(10))) : body.add<ColumnBox>(UIT::px(10));
    _map_page = page;
    page->set_grow(1, 1);
    _map = page->add<TownMap>(field_size());
    _map->set_grow(1, 1);
    _map->picked.connect(this, [this](int slot) { select(slot); });
    build_dock(*page);
    _power = body.add<PowerPage>();
    _power->set_grow(1, 1);
    Plots& plots = game_net(this).plots;
    _power->upgrade_wanted.connect(this, [this, &plots] {
        // The slot is looked up when the request is sent, not when the page is built, since the
        // player may get his plot in between.
        ask("ui.realtor.asking", id("generator_upgrade_ok"), "ui.realtor.upgraded",
            [&plots] { plots.generator_upgrade(plots.my_plot_slot_id()); });
    });
    _power->pay_wanted.connect(this, [this, &plots] {
        ask("ui.realtor.asking", id("power_pay_ok"), "ui.realtor.paid", [&plots] { plots.power_pay_bill(plots.my_plot_slot_id()); });
    });
    add_status(body);
}

void RealtorUI::build_toolbar(ColumnBox& body) {
    auto* bar = body.add<FoldBox>(UIT::px(14));
    bar->set_min_height(UIT::px(48));  // with all its buttons or without
    auto* left = bar->add<RowBox>(UIT::px(12));
    left->set_grow(1);
    _legend = left->add<FlowBox>(Vec2(UIT::px(12), UIT::px(4)), "Legend");
    _legend->set_grow(1);
    _legend->set_align(Align::fill, Align::center);
    // One chip for each look that a field can have here. Colour and word come from plot_look(),
    // which also names the chosen plot in the dock, so the two agree.
    constexpr struct {
        SlotState state;
        bool mine;
    } KINDS[] = {{SlotState::vacant, false}, {SlotState::vacant, true}, {SlotState::owned_active, false}, {SlotState::blocked, false}};
    for (const auto& [state, mine] : KINDS) {
        const PlotLook look = plot_look(state, mine);
        auto* chip = _legend->add<RowBox>(UIT::px(6));
        auto* dot = chip->add<Panel>(StyleBox{.fill = look.field, .radius = 999});
        dot->set_min_size(Vec2(UIT::px(10)));
        dot->set_align(Align::center, Align::center);
        add_label(*chip, look.label, 13, UIT::C_TEXT);
    }
    _tabs = bar->add<TabRow>();
    _tabs->add_tab(MAP, "ui.realtor.tab_plots", "plot");
    _tabs->add_tab(POWER, "ui.realtor.tab_power", "stamina");
    _tabs->choose(_page);
    _tabs->picked.connect(this, [this](Id page) {
        // Clears an old message on a change of page, but leaves the line alone while an answer is
        // awaited. select() does the same.
        if (!waiting()) say({});
        show_page(page);
    });
    auto* right = bar->add<RowBox>(0);
    right->set_grow(1);
    right->set_content_align(Align::end);
    _find_own = add_button(*right, "ui.realtor.view_mine", ButtonLook::secondary, [this] { show_own_plot(); });
    _find_own->set_name("FindOwn");
}

void RealtorUI::build_dock(Node& page) {
    auto* dock = page.add<Panel>(UIT::pause_hints_box(), "Dock");
    if (!low()) dock->set_min_height(UIT::px(DOCK));  // the map stays where it is
    auto* row = dock->add<FoldBox>(UIT::px(18));
    if (low()) row->set_min_width(UIT::px(LOW_DOCK));  // with something to press or without: the map keeps its place
    auto* words = row->add<ColumnBox>(UIT::px(6));
    words->set_grow(1);
    _dock_title = add_label(*words, {}, 18, UIT::C_LOBBY_CREAM);
    _dock_title->set_ellipsis(true);
    _chips = words->add<ChipRow>();
    _dock_text = add_paragraph(*words, {}, 14);
    auto* deeds = _deeds = row->add<ColumnBox>(UIT::px(18));  // the guide frames the button
    deeds->set_min_width(UIT::px(low() ? LOW_DOCK : 330));
    deeds->set_align(UIT::small_screen() && !low() ? Align::fill : Align::end, Align::center);
    _name = UIT::apply_field(deeds->add<TextField>("ui.realtor.farm_name_ph", "FarmName"));
    _name->set_greatest_length(LandRules::LONGEST_NAME);
    // Enter does what the button does, so act() has to check for itself whether the button is
    // enabled.
    _name->entered.connect(this, [this](const std::string&) { act(); });
    _button = add_button(*deeds, {}, ButtonLook::primary, [this] { act(); });
    _button->set_name("Act");
}

// --- showing ---

void RealtorUI::show_page(Id page) {
    // Any id but POWER leads to the map. On a closed window the choice is only remembered, and the
    // widgets are left alone.
    _page = page == POWER ? POWER : MAP;
    if (!is_open()) return;
    _tabs->choose(_page);
    refresh();
}

void RealtorUI::refresh() {
    const GameNet* net = game_net_if_any(this);
    if (!net) return;
    const bool map = _page == MAP;
    _heading->set_text(!map ? "ui.realtor.power_svc" : net->plots.owns_any_plot() ? "ui.realtor.map_title.owner" : "ui.realtor.map_title");
    _gold->set_text({"ui.realtor.gold", {net->me.gold}});
    _legend->set_shown(map);
    _find_own->set_shown(map && net->plots.owns_any_plot());
    _map_page->set_shown(map);
    _power->set_shown(!map);
    if (!map) {
        // The hint line serves both pages: without this the dock's last hint would stay under the
        // power page.
        set_hint({});
        return _power->show(*net, waiting());
    }
    _map->show(*net, _slot);
    refresh_dock();
}

void RealtorUI::refresh_dock() {
    const GameNet& net = game_net(this);
    // The chips are made anew at each refresh; without this they would pile up.
    _chips->free_children();
    // Nothing chosen yet. A player whom the guide sends to buy land gets its words here, others
    // the general ones.
    if (_slot < 0) {
        const bool guided = guided_to_land();
        _dock_title->set_text(guided ? "ui.realtor.tut_green" : "ui.realtor.pick_plot");
        _dock_text->set_text(guided ? "ui.realtor.tap_green" : "ui.realtor.legend");
        return offer(Action::none, {}, false, guided ? Text("ui.realtor.tut_hint") : Text());
    }
    const SlotState state = net.plots.get_slot_state(_slot);
    const int own = net.my_slot();
    const bool mine = _slot == own, vacant = state == SlotState::vacant;
    const PlotLook look = plot_look(state, mine);
    const Text word = look.label ? Text(look.label) : Text::plain("-");
    const MC::GridPos at = MC::id_to_grid(_slot);
    _dock_title->set_text(Text::pattern("%s · %s", {LandRules::label(net.property(_slot), _slot), word}));
    _dock_text->set_text(Text::pattern("%s · %.0f×%.0f m", {MC::quadrant_name(at.gx, at.gy), MC::PLOT_SIZE, MC::PLOT_SIZE}));
    _chips->add<Chip>("", word, vacant && !mine ? plot_look(state, false).words : look.words);
    if (vacant) _chips->add<Chip>("gold", Text("ui.realtor.gold", {LandRules::PRICE}), UIT::C_GOLD);
    else if (mine) _chips->add<Chip>("plot", Text("ui.realtor.your_farm"), UIT::C_ONLINE);

    // From here on the order decides: his own plot offers nothing, a player who has land elsewhere
    // is only led back to it, and just one without land gets as far as buying.
    if (mine) return offer(Action::none, {}, false, "ui.realtor.yours_go");
    const std::string owner = net.players.name_of(net.property(_slot).owner_id);
    // The button is the same whatever plot was chosen; the hint gives the reason, from vacant
    // through blocked to occupied, with the owner's name if it is known.
    if (own >= 0)
        return offer(Action::show_own, {"ui.realtor.view_plot_n", {own}}, true,
                     vacant                            ? Text("ui.realtor.already")
                         : state == SlotState::blocked ? Text("ui.realtor.cant_buy")
                         : owner.empty()               ? Text("ui.realtor.occupied_farmer")
                                                       : Text("ui.realtor.occupied_by", {Text::plain(owner)}));
    if (!vacant) return offer(Action::none, {}, false, state == SlotState::blocked ? "ui.realtor.blocked" : "ui.realtor.taken");
    // Zero or less means that he can pay. At a price of 500, 350 gold leaves 150 missing and the
    // label says so; 600 gives -100 and the button shows the price.
    const int64_t missing = LandRules::PRICE - net.me.gold;
    offer(Action::buy, missing > 0 ? Text("ui.realtor.need_gold", {missing}) : Text("ui.realtor.buy_for", {LandRules::PRICE}),
          missing <= 0 && !waiting(), "ui.realtor.name_hint");
}

// Each path through refresh_dock() ends here, so _action matches what is on show. The typed name
// lasts as long as buying is offered, also while a request runs, and is wiped as soon as anything
// else is.
void RealtorUI::offer(Action action, Text label, bool enabled, Text hint) {
    _action = action;
    _button->set_shown(action != Action::none);
    _deeds->set_shown(action != Action::none);  // the words get its room
    set_deed(_button, std::move(label), enabled, action == Action::buy);
    _name->set_shown(action == Action::buy);
    if (action != Action::buy) _name->set_text("");
    set_hint(std::move(hint));
}

// The quest may ask for land by its trigger or by its spotlight. Either counts only after the
// first part of the tutorial and while the player owns no plot.
bool RealtorUI::guided_to_land() const {
    const GameNet& net = game_net(this);
    const Quest& quest = net.me.active_quest;
    return (quest.trigger == "land" || quest.spotlight_target == "buy_land") && net.me.tutorial_hud_done && !net.plots.owns_any_plot();
}

// --- deeds ---

void RealtorUI::select(int slot_id) {
    _slot = slot_id;
    if (!waiting()) say({});
    refresh();
}

void RealtorUI::show_own_plot() {
    const int own = game_net(this).my_slot();
    if (own < 0) return;
    select(own);
    // Said after select(), which would clear it.
    if (!waiting()) say("ui.realtor.yours_map");
}

void RealtorUI::act() {
    if (_action == Action::show_own) return show_own_plot();
    if (_action != Action::buy || _slot < 0 || _button->disabled()) return;
    Plots& plots = game_net(this).plots;
    const std::string name(trimmed(_name->text()));
    // The messages need some name, so an empty field borrows the plot's label. The request still
    // carries the field's own text, even if empty.
    const Text label = name.empty() ? LandRules::label(plots.get_slot_property(_slot), _slot) : Text::plain(name);
    // Slot and name are copied into the call, so picking another field meanwhile does not change
    // which plot is asked for.
    ask({"ui.realtor.buying_plot", {label}}, id("land_ok"), {"ui.realtor.bought", {label}},
        [&plots, slot = _slot, name] { plots.request_land(slot, name); });
}

// --- the guide ---

bool RealtorUI::prepare_tutorial_target(Id target, int) {
    if (target != BUY_LAND || !is_open()) return false;
    // The button exists for the guide only on the map page, so that page is brought up first.
    show_page(MAP);
    return true;
}

Control* RealtorUI::tutorial_target(Id target) {
    // Null until a plot that can be bought is chosen, since the same button also serves to show
    // the player's own plot.
    return target == BUY_LAND && is_open() && _page == MAP && _action == Action::buy ? _button : nullptr;
}
