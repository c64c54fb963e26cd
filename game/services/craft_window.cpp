/*
 * Runs the windows of the sewing table and the cooking pot, which share the recipe list, its
 * refresh and the request to make something. CraftWindow redraws itself at short intervals while
 * its frames run, reading the station and the inventory afresh each time. A recipe's button leads
 * to make(), which sends the request for the station at hand. The pot adds a fire that must burn
 * before anything can be cooked.
 */
#include "game/services/craft_window.h"

#include "base/time.h"
#include "game/common/session_service.h"
#include "game/services/offer_row.h"
#include "game/ui_kit/fold_box.h"
#include "game/ui_kit/icon_catalog.h"
#include "rules/crafting.h"
#include "rules/own_player.h"
#include "session/plots.h"

#include <algorithm>

namespace {

constexpr float LOOK_EVERY_S = 0.5f;
constexpr Id WOOD = id("item_wood");

std::unique_ptr<Control> icon_of(Id item, float size) {
    auto icon = std::make_unique<Control>();
    icon->set_min_size(Vec2(UIT::px(size)));
    IconCatalog::add_centered_item_icon(icon.get(), item, Vec2(UIT::px(size)), 16);
    return icon;
}

}  // namespace

// --- any station ---

int64_t CraftWindow::now_s() const {
    const GameNet* net = game_net_if_any(this);
    // The server's clock is preferred, because the time left on a fire is measured against it; the
    // local one only stands in without a session.
    return static_cast<int64_t>(net ? net->server_time() : unix_time());
}

void CraftWindow::on_open() {
    // The station's own opening comes first, before frame() starts counting.
    StationWindow::on_open();
    run_frames();
}

void CraftWindow::frame(float delta_s) {
    // The fire burns down and work ends by the clock, so the window looks again twice a second.
    // The countdown restarts at the full interval: a frame of 2 s brings one refresh, not four.
    if ((_look_in_s -= delta_s) > 0) return;
    _look_in_s = LOOK_EVERY_S;
    refresh_soon();
}

void CraftWindow::build_recipes(ColumnBox& body) {
    _recipes.clear();
    auto* scroll = body.add<ScrollBox>();
    UIT::apply_v_scroll(scroll);
    scroll->set_grow(1, 1);
    auto* rows = scroll->add<ColumnBox>(UIT::px(8));
    for (const Crafting::Recipe& recipe : Crafting::recipes(_station)) {
        // The button keeps a reference to the recipe, so Crafting::recipes() has to hand out
        // entries that outlive the row.
        auto* row = rows->add<OfferRow>(icon_of(recipe.product, 52), recipe.id.text, [this, &recipe] { make(recipe.id); });
        for (const Crafting::Need& need : recipe.ingredients()) row->add_need(need.item, need.qty);
        // Pushed in the order of the recipes, since refresh() pairs rows and recipes by index.
        _recipes.push_back(row);
    }
}

void CraftWindow::refresh() {
    const GameNet* net = game_net_if_any(this);
    if (!net) return;
    const Building* now = station();
    if (!now) return close();  // it was taken away
    const bool busy = Crafting::works(*now), pot = _station == CraftStation::pot;
    for (size_t i = 0; i < _recipes.size(); ++i) {
        const Crafting::Recipe& recipe = Crafting::recipes(_station)[i];
        std::string pattern;
        std::vector<TextArg> args;
        bool has_all = true;
        for (const Crafting::Need& need : recipe.ingredients()) {
            const int64_t held = net->me.inventory_qty(need.item);
            has_all = has_all && held >= need.qty;
            // The pattern grows along with its arguments, three for each ingredient: two
            // ingredients give "%s %d/%d · %s %d/%d" and six arguments. Held comes before needed,
            // so 3/2 means one to spare.
            pattern += pattern.empty() ? "%s %d/%d" : " · %s %d/%d";
            args.insert(args.end(), {UIT::item_label(need.item), held, need.qty});
        }
        // A recipe that yields 1 to 3 in 20 s reads "×1–3 · 20 s"; one that yields a single piece
        // shows the time alone.
        const Text yield = recipe.most > 1 ? Text::pattern("×%d–%d · %d s", {recipe.least, recipe.most, recipe.seconds})
                                           : Text::pattern("%d s", {recipe.seconds});
        OfferRow& row = *_recipes[i];
        row.show(UIT::item_label(recipe.product), yield, Text::pattern(pattern, std::move(args)));
        row.words().set_text_color(has_all ? UIT::C_HUD_ACCENT : UIT::C_MUTED);
        const Text deed = busy ? Text(pot ? "ui.craft.pot.wait" : "ui.craft.sewing.wait")
                               : Text(pot ? "ui.craft.pot.cook" : "ui.craft.sewing.cook");
        // The button needs an idle station, all ingredients, no request under way, and whatever
        // the station itself demands, such as the pot's fire.
        set_deed(row.button(), deed, !busy && has_all && ready_to_work() && !waiting());
    }
}

// The window closes when the work has begun; a refusal is read in it.
void CraftWindow::make(Id recipe) {
    const Building* at = station();
    if (!at) return;
    const bool pot = _station == CraftStation::pot;
    // The building is copied, so the request does not hang on a pointer into data that may change
    // before it is sent.
    const auto request = [this, recipe, pot, now = *at] {
        Plots& plots = game_net(this).plots;
        if (pot) plots.craft_pot_cook(slot(), now.place_uid, recipe, now.cell_x, now.cell_y);
        else plots.craft_sewing(slot(), now.place_uid, recipe, now.cell_x, now.cell_y);
    };
    // The last argument closes the window on success; light() passes none, so the pot stays open
    // for cooking once the fire burns.
    ask("ui.craft.beginning", pot ? id("craft_pot_ok") : id("craft_sewing_ok"), {}, request, [this] { close(); });
}

// --- the sewing table ---

CraftSewingUI::CraftSewingUI()
    : CraftWindow("CraftSewingUI",
                  {.title = "ui.craft.sewing.title", .icon = "wardrobe", .width = 600, .height = 385, .close_on_ground = true},
                  CraftStation::sewing) {}

void CraftSewingUI::build(ColumnBox& body) {
    add_paragraph(body, "ui.craft.sewing.sub", 14);
    build_recipes(body);
    add_status(body);
}

// --- the cooking pot ---

CraftPotUI::CraftPotUI()
    : CraftWindow("CraftPotUI", {.title = "ui.craft.pot.title", .icon = "meals", .width = 660, .height = 780, .close_on_ground = true},
                  CraftStation::pot) {}

void CraftPotUI::build(ColumnBox& body) {
    add_paragraph(body, "ui.craft.pot.sub", 14);
    auto* card = body.add<Panel>(UIT::pause_hints_box())->add<FoldBox>(UIT::px(12));
    auto* fire = card->add<RowBox>(UIT::px(12));
    fire->set_grow(1);
    fire->add_child(icon_of(WOOD, 52))->set_align(Align::start, Align::center);
    auto* words = fire->add<ColumnBox>(UIT::px(6));
    words->set_min_width(UIT::px(200));
    words->set_grow(1);
    words->set_align(Align::fill, Align::center);
    _fire = add_paragraph(*words, {}, 15, UIT::C_LOBBY_CREAM);
    _left = words->add<ProgressBar>();
    _left->set_box({.fill = {0.2f, 0.1f, 0.05f}, .radius = 6});
    _left->set_fill({.fill = {0.98f, 0.55f, 0.2f}, .radius = 6});
    _wood = add_paragraph(*words, {}, 13);
    _light = add_button(*card, {}, ButtonLook::primary, [this] { light(); });
    _light->set_name("Light");
    _light->set_align(Align::end, Align::center);
    add_label(body, "ui.craft.pot.recipes", 15, UIT::C_GOLD);
    build_recipes(body);
    add_status(body);
}

// Without a fire, or once the pot is gone, every recipe's button stays off.
bool CraftPotUI::ready_to_work() const {
    const Building* pot = station();
    return pot && Crafting::fire_left_s(*pot, now_s()) > 0;
}

void CraftPotUI::refresh() {
    // The shared part may close the window because the station was taken away, so the pot is
    // looked up again below and may be null.
    CraftWindow::refresh();
    const GameNet* net = game_net_if_any(this);
    const Building* pot = station();
    if (!net || !pot) return;
    const int64_t left = Crafting::fire_left_s(*pot, now_s()), wood = net->me.inventory_qty(WOOD);
    const Text fire = left <= 0         ? "ui.craft.pot.no_fire"
        : pot->fuel_state == id("logs") ? "ui.craft.pot.fire_logs"
                                        : "ui.craft.pot.fire_coal";
    // Whole minutes, rounded down but never below 1: 150 s reads "~2 min", and 40 s reads "~1 min"
    // instead of 0.
    _fire->set_text(left <= 0 ? fire : Text::pattern("%s  ·  ~%d min", {fire, std::max<int64_t>(1, left / 60)}));
    _left->set_shown(left > 0);
    // The share of a full fire that is left. At zero or below the bar is hidden, so the value does
    // not matter then.
    _left->set_value(static_cast<float>(left) / static_cast<float>(Crafting::FIRE_S));
    _wood->set_text({"ui.craft.pot.cost_have", {Crafting::WOOD_FOR_FIRE, wood}});
    // A burning fire takes no more wood: the button stays off until it has gone out.
    if (left > 0) set_deed(_light, "ui.craft.pot.lit", false);
    else set_deed(_light, {"ui.craft.pot.wood_n", {Crafting::WOOD_FOR_FIRE}}, wood >= Crafting::WOOD_FOR_FIRE && !waiting());
}

void CraftPotUI::light() {
    const Building* pot = station();
    if (!pot) return;
    // Waits for the same confirmation as cooking does, which is why waiting() holds back both
    // kinds of button.
    ask("ui.craft.pot.lighting", id("craft_pot_ok"), {},
        [this, now = *pot] { game_net(this).plots.craft_pot_fuel(slot(), now.place_uid, now.cell_x, now.cell_y); });
}
