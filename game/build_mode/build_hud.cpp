/*
 * Drives the build panel from build mode's state and the player's input. Tab, a finger's build
 * button or the exit button toggle the mode; its signal then reaches follow_mode(), which builds
 * the controls if need be and opens a tab. A tab, a category or typed words refill the cards, and
 * the card settled on goes through choose() to the mode and its brush. Signals from the net and
 * the locale merely mark the texts stale, and frame() renews them at most once per frame. The
 * controls exist from build() on, so what touches them has to wait for _built.
 */
#include "game/build_mode/build_hud.h"

#include "engine/gui/gui.h"
#include "game/common/session_service.h"
#include "game/player/local_player.h"
#include "game/program_services/game_locale.h"
#include "game/ui_kit/display_settings.h"
#include "game/ui_kit/game_toast.h"
#include "game/ui_kit/game_ui_state.h"
#include "records/messages/news.h"
#include "rules/crops.h"
#include "rules/error_texts.h"
#include "rules/own_player.h"
#include "rules/plot_queries.h"
#include "session/notices.h"

#include <algorithm>

namespace {

constexpr float BEHIND_CATALOG = 0.65f;  // of the world's picture, while the whole catalog covers much of it

bool is_foundation_paint(const CatalogItem& item) {
    const PaintCatalog::Paint* paint = item.kind == ThumbKind::paint ? PaintCatalog::def(item.item) : nullptr;
    return paint && paint->foundation;
}

// A negative slot means there is no own plot; it is tested first, so that property() is not asked
// with it.
bool has_foundation(const GameNet* net) {
    return net && net->my_slot() >= 0 && PlotQueries::has_building(net->property(net->my_slot()), BuildingRole::foundation);
}

}  // namespace

BuildHUD::BuildHUD() : GuiLayer(18, "BuildHUD") {
    set_shown(false);
    // Frames run while the panel is hidden, too: frame() is where the touch button that opens it
    // is read.
    run_frames();
}

void BuildHUD::enter() {
    auto* input = tree()->service<Input>();
    if (!input) return;
    // Before the controls: Tab is meant for building wherever the keyboard is.
    input->listen(InputStage::early, this, [this](const InputEvent& event) { return key(event); });
}

void BuildHUD::leave_tree() {
    if (auto* input = tree()->service<Input>()) input->stop_listening(this);
}

// The handlers for locale, resolution and net set flags and leave the work to frame(). A new
// resolution clears _built, and the next shown frame then goes through follow_mode() to build the
// controls anew.
void BuildHUD::ready() {
    if (BuildMode* mode = this->mode()) {
        mode->opened_or_closed.connect(this, [this] { follow_mode(); });
        mode->refused_as_said.connect(this, [this] { point_at_hint(); });
    }
    if (Gui* gui = tree()->service<Gui>())
        gui->resized.connect(this, [this](Vec2) {
            if (_built) fit();
        });
    if (auto* locale = tree()->service<GameLocale>()) locale->locale_changed.connect(this, [this](const std::string&) { _stale = true; });
    if (auto* settings = tree()->service<DisplaySettings>())
        settings->resolution_changed.connect(this, [this](IVec2) { _built = false; });  // sizes are fixed when a control is made
    GameNet* net = game_net_if_any(this);
    if (!net) return;
    net->changed.connect(this, [this] { _stale = true; });
    net->action_ok.connect(this, [this](Id, const AnswerPatch&) { _refusal = {}; });
    // Both signals below write the same _refusal, so the one that arrives later is the one that
    // stays. An accepted action or a new choice clears it.
    const auto refused = [this](Text why) {
        _refusal = std::move(why);
        _stale = true;
    };
    net->refused.connect(this, [refused](const std::string& text) { refused(ErrorI18n::text(text)); });
    net->notices.raised.connect(this, [refused](const Notice& notice) {  // mostly in better words
        if (notice.refusal) refused(notice.text);
    });
}

// --- open and closed ---

bool BuildHUD::try_toggle() {
    // Flips the mode alone; showing or hiding the panel is left to follow_mode(), which the mode's
    // signal calls. Flying holds back opening and closing alike, while blocks_gameplay() holds
    // back opening alone, so an open panel can still be closed under it.
    BuildMode* mode = this->mode();
    // From the chat's text field, too: it closes when the keyboard leaves it.
    Gui* gui = tree()->service<Gui>();
    const GuiLayer* typing = gui && gui->typing() ? gui->focused()->above<GuiLayer>() : nullptr;
    if (mode && mode->is_on_plot() && !shown() && typing && typing->name() == "SocialUI") gui->set_focus(nullptr);
    const LocalPlayer* player = LocalPlayer::of(this);
    if (!mode || !mode->is_on_plot() || (player && player->is_flying()) || (!shown() && GameUIState::blocks_gameplay(*tree())))
        return false;
    mode->toggle();
    return true;
}

bool BuildHUD::key(const InputEvent& event) {
    // While a search is open Escape ends just that and is used up here; without one it passes on
    // untouched.
    if (event.is_press(Key::escape) && _searching) {
        open_search(false);
        return true;
    }
    // The catalog lies over the plot: a click beside it does with the marked thing what the line below promises. Whoever
    // has none of it yet only gets the catalog out of his way.
    const Gui* gui = tree()->service<Gui>();
    if (event.is_press(MouseButton::left) && shown() && _built && !compact() && gui && !gui->pointer_taken() &&
        !GameUIState::blocks_gameplay(*tree())) {
        // Asked before the catalog closes: ending a search refills the cards and may change the
        // choice, and the answer has to be about what was marked at the click. With none of the
        // marked thing in stock the click is used up; with one or more it goes on to the ground.
        const bool acts = builds_beside();
        open_search(false);
        expand_catalog(false);
        return !acts;
    }
    if (!event.is_press(Key::tab)) return false;
    return toggle_or_tell();
}

// Paint needs no stock and neither does an admin; others need at least one piece. An empty list of
// cards means no, whatever is still chosen.
bool BuildHUD::builds_beside() const {
    const GameNet* net = game_net_if_any(this);
    const bool has = _chosen.kind == ThumbKind::paint || (net && (net->me.is_admin || net->me.inventory_qty(_chosen.item) > 0));
    return has && !_cards->items().empty();
}

// Where there is nothing to choose, what was chosen elsewhere is no longer in hand.
bool BuildHUD::has_ghost() const {
    if (!compact()) return builds_beside();
    // Needs a mode; frame() and refresh_layout() check for it before they ask. Moving and removing
    // work without cards, placing does not.
    return mode()->tool() != BuildTool::place || !_cards->items().empty();
}

// Elsewhere than on the own plot, or at the wheel, it says so.
bool BuildHUD::toggle_or_tell() {
    if (try_toggle()) return true;
    const Gui* gui = tree()->service<Gui>();
    const BuildMode* mode = this->mode();
    const LocalPlayer* player = LocalPlayer::of(this);
    if (mode && !mode->is_on_plot() && player && !(gui && gui->typing()) && !GameUIState::blocks_gameplay(*tree()))
        toast(this, ToastKind::info, player->is_driving() ? "ui.build.on_foot" : "err.solo_dentro_de_tu_parcela");
    return false;
}

// Brings the panel in line with the mode, on its signal and again from frame() when the controls
// must be rebuilt. build() comes before open_tab(), which already needs the cards. The layout is
// refreshed on closing as well, since that lifts the limit on the world's picture.
void BuildHUD::follow_mode() {
    BuildMode* mode = this->mode();
    const bool on = mode && mode->is_building();
    if (on && !_built) build();
    _expanded = true;
    _refusal = {};
    set_shown(on);
    // Whoever is to plant his first tree has its seed before him.
    const GameNet* net = game_net_if_any(this);
    // The quest alone is not enough: without a seed in stock the last tab opens as usual.
    const bool plants_tree = net && net->me.active_quest.trigger == "tree_plant" &&
        net->me.inventory_qty(CropCatalog::LUMBER_TREE.seed) > 0;
    if (on) open_tab(plants_tree ? id("seeds") : _tab);
    refresh_layout();
}

// His eyes are at the pointer: a line that lights up there is noticed down here.
void BuildHUD::point_at_hint() {
    if (!_built) return;
    Control* line = says_below() ? static_cast<Control*>(_status) : _hint;
    // The cosine runs through two full turns, so the line dims twice: opacity is 1 at t = 0, 0.3
    // at 0.25, 1 at 0.5, 0.3 at 0.75, and ends at 1 again.
    line->tween().run(0.6f, Ease::linear, [line](float t) { line->set_opacity(0.65f + 0.35f * std::cos(4 * PI * t)); });
}

void BuildHUD::frame(float) {
    auto* touch = tree()->service<TouchInput>();
    // Read before the test for shown(), because this press also opens the hidden panel.
    if (touch && touch->consume(TouchPress::build)) toggle_or_tell();
    BuildMode* mode = this->mode();
    if (!shown() || !mode) return;
    if (!_built) follow_mode();
    // Stories count from 0 and are shown from 1: story 0 reads as 1. Without an upper story the
    // value is -1, which hides the button; build() resets _story_shown to -1 to match its hidden
    // new button.
    if (const int story = mode->highest_story() > 0 ? mode->story() : -1; story != _story_shown) {
        _story_shown = story;
        _story->set_shown(story >= 0);
        _story->set_text({"ui.build.btn.story", {story + 1}});
    }
    // Each exchange stores the new state and compares the old one with it, so one change marks the
    // texts stale once.
    if (std::exchange(_carries, mode->carries()) != mode->carries()) _stale = true;
    if (std::exchange(_points, mode->points()) != mode->points()) _stale = true;
    const auto* card = tree()->first<Control>(id("guide_card"));
    const bool guided = card && card->shown_on_screen() && game_net(this).me.active_quest.trigger == "sow";
    if (std::exchange(_guided, guided) != guided) _stale = true;
    // Set anew each frame, since the stock may change without a new layout: with the last piece
    // placed the ghost goes.
    mode->show_ghost(has_ghost());
    const Text& hint = mode->hint();
    if (std::exchange(_said, hint) != hint) _stale = true;
    const Color warning = UIT::C_HUD_WARN.lerp(UIT::white(), 0.35f);
    // Where the status line below speaks for the mode, the header's hint is emptied, so that the
    // same words do not stand there twice.
    if (const Text line = says_below() ? Text() : hint.empty() ? default_hint() : hint; _hint->text() != line) {
        _hint->set_text(line);
        _stale = true;  // it may need another line
    }
    _hint->set_text_color(mode->warns() ? warning : UIT::C_MUTED);
    _status->set_text_color(says_below() && mode->warns() ? warning : UIT::C_TEXT);
    _leave_key->set_shown(!UIT::small_screen() && !(touch && touch->ui_active));  // there is a button, too
    // However many signals came since the last frame, the texts are renewed once. The flag falls
    // before the call, so a change marked during it is kept for the next frame.
    if (std::exchange(_stale, false)) refresh_texts();
}

// --- the catalog ---

void BuildHUD::open_tab(Id tab) {
    // Words and cards are noted first, because ending the search clears the query and refills the
    // cards. Opening the same tab again carries no words over.
    const std::string sought = tab == _tab ? "" : _query;
    const std::vector<CatalogItem> seen = _cards->items();
    if (tab != _tab) _subcat = "all";
    _tab = tab;
    _expanded = true;
    // Ends the search after _tab and _subcat are set, so that the refill it causes already draws
    // on the new tab.
    if (_searching) open_search(false);
    fill_subcats();
    restyle_tabs();
    rebuild_items();
    mark_found(sought, seen);
}

// Marks what was searched for among the cards of the place now open, without filtering them. Names
// that begin with the typed words go first: for "door", "Door 5" comes before "Wall 5 with
// doorway". Of these it takes the first that was not among the cards seen before, or the very
// first if all were. Without words or finds the choice stays as it is.
void BuildHUD::mark_found(const std::string& sought, const std::vector<CatalogItem>& seen) {
    if (sought.empty()) return;
    auto found = BuildCatalog::search(_tab, _subcat, game_net(this).me.is_admin, sought);
    if (found.empty()) return;
    std::stable_partition(found.begin(), found.end(), [typed = BuildCatalog::plain_letters(sought)](const CatalogItem& item) {
        return BuildCatalog::plain_letters(BuildCatalog::name(item).str()).starts_with(typed);  // a door before its frame
    });
    const auto fresh = std::find_if(found.begin(), found.end(),
                                    [&](const CatalogItem& item) { return std::find(seen.begin(), seen.end(), item) == seen.end(); });
    choose(fresh == found.end() ? found.front() : *fresh);
    _cards->bring_into_view(_chosen);
}

// Sets fields and touches no control, so it works before the first build(). The next opening
// starts from them, and rebuild_items() goes on with the item if its test of the stock holds.
// While the panel is shown, or if the item lies in no tab, nothing changes.
void BuildHUD::lay_ready(Id item) {
    const GameNet* net = game_net_if_any(this);
    const CatalogTab* tab = BuildCatalog::tab_with(item, net && net->me.is_admin);
    if (!tab || shown()) return;
    _tab = tab->id;
    _subcat = "all";
    _chosen = {tab->kind, item};
}

void BuildHUD::choose_subcat(std::string_view subcat) {
    if (subcat == _subcat) return;
    _subcat = subcat;
    // A copy, taken before open_tab() ends the search and clears _query. As the tab stays the
    // same, open_tab() carries no words over itself, hence the mark_found() after it.
    const std::string sought = _query;
    const std::vector<CatalogItem> seen = _cards->items();
    open_tab(_tab);
    mark_found(sought, seen);
}

// Refills the cards from tab, category and query, then settles on one. The order is: the old
// choice if it is to be kept, the seed a quest waits for, the old choice if in stock and nothing
// is typed, the first thing in stock, a building in place of early foundation paint, the first
// card. With cards A, B, C and only C in stock, C is chosen.
void BuildHUD::rebuild_items(bool keep_choice) {
    const GameNet* net = game_net_if_any(this);
    const bool is_admin = net && net->me.is_admin;
    _cards->show_items(BuildCatalog::search(_tab, _subcat, is_admin, _query));
    _more = BuildCatalog::more_under(_tab, _subcat, is_admin, _query);
    if (_cards->items().empty()) {
        // On a tab without anything the tools take things: what was chosen for the ground would have them rub out paint.
        if (_query.empty() && _chosen.kind == ThumbKind::paint) return choose({ThumbKind::tile, PBC::TILE_SOIL});
        refresh_texts();
        return refresh_layout();
    }
    const auto& all = _cards->items();
    if (keep_choice && std::find(all.begin(), all.end(), _chosen) != all.end()) {
        refresh_texts();
        return _cards->bring_into_view(_chosen);
    }
    // What one has is what one wants to place, above all what the guide waits for.
    const auto has = [&](const CatalogItem& item) {
        // Paint has no stock to count and an admin needs none, so both give false here and the
        // choice falls through to the later rules.
        return item.kind != ThumbKind::paint && !is_admin && net && net->me.inventory_qty(item.item) > 0;
    };
    const bool plants_tree = net && net->me.active_quest.trigger == "tree_plant";
    auto wanted = std::find_if(all.begin(), all.end(), [&](const CatalogItem& item) {
        return plants_tree && item.item == CropCatalog::LUMBER_TREE.seed && has(item);
    });
    // Whoever was here before goes on with what he had in hand, unless he searches for something else.
    if (wanted == all.end() && _query.empty() && has(_chosen)) wanted = std::find(all.begin(), all.end(), _chosen);
    if (wanted == all.end()) wanted = std::find_if(all.begin(), all.end(), has);
    // Paint for foundations is of no use before there is one.
    if (wanted == all.end() && is_foundation_paint(all.front()) && !has_foundation(net))
        wanted = std::find_if(all.begin(), all.end(), [](const CatalogItem& item) { return item.kind == ThumbKind::building; });
    choose(wanted == all.end() ? all.front() : *wanted);
    _cards->bring_into_view(_chosen);
}

void BuildHUD::choose(const CatalogItem& item) {
    _chosen = item;
    _refusal = {};
    if (BuildMode* mode = this->mode()) {
        mode->choose(item.kind, item.item);
        const PaintCatalog::Paint* paint = item.kind == ThumbKind::paint ? PaintCatalog::def(item.item) : nullptr;
        // A reference into the mode's own brush, so the change takes effect there. Foundation
        // paint forces its tool; other paint leaves that tool for the spray but keeps a cell brush
        // as it was. Things that are not paint leave the brush alone.
        PaintCatalog::Tool& tool = mode->brush().settings.tool;
        if (paint && paint->foundation) tool = PaintCatalog::Tool::foundation;
        else if (paint && tool == PaintCatalog::Tool::foundation) tool = PaintCatalog::Tool::spray;
    }
    refresh_layout();
    refresh_texts();
}

void BuildHUD::open_search(bool on) {
    if (on == _searching) return;
    // Set before the focus moves: should the field's focus handler call open_search(false)
    // meanwhile, that call ends at the test above.
    _searching = on;
    const float width = UIT::hud_px(180);
    if (on) {
        _before_search = _chosen;
        _field->set_shown(true);
        fit();
        _field->focus();
    } else {
        _field->set_text("");
        _field->unfocus();
        // Has to come before the refill below, which then finds the earlier choice among the full
        // cards and keeps it.
        if (_cards->items().empty()) choose(_before_search);  // not what the first letters fitted
        if (!std::exchange(_query, "").empty()) rebuild_items(true);
    }
    _field->tween().run(on ? 0.14f : 0.1f, Ease::linear, [this, on, width](float t) {
        // A tween overtaken by the opposite one jumps to the present state rather than fight over
        // the width. Closing at t = 0.25 gives 0.75, thus 135 of the 180 design pixels.
        const float open = on == _searching ? (on ? t : 1 - t) : (_searching ? 1.0f : 0.0f);
        _field->set_opacity(open);
        _field->set_min_width(width * open);
        if (open > 0) return;
        _field->set_shown(false);
        fit();
    });
}

// --- the tools ---

void BuildHUD::toggle_tool(BuildTool tool) {
    // Pressing the active tool again returns to placing. The catalog was drawn back when the tool
    // was taken up, so the low bar stays then and the whole catalog does not spring open.
    BuildMode* mode = this->mode();
    if (!mode) return;
    const bool on = mode->tool() != tool;
    if (on) expand_catalog(false);
    mode->set_tool(on ? tool : BuildTool::place);
    _refusal = {};
    refresh_layout();
    refresh_texts();
}

void BuildHUD::turn(bool quarter) {
    BuildMode* mode = this->mode();
    if (!mode) return;
    mode->turn(quarter);
    if (!mode->shapes()) toast(this, ToastKind::info, "ui.build.turn_carried");
}

// A press turns by a small step; held down it goes on by quarters.
Task BuildHUD::turn_on() {
    // The first quarter comes 0.45 s after the start and the next ones 0.6 s apart: at 0.45, 1.05,
    // 1.65. The mode is asked again before each, so the turning ends once there is nothing left to
    // shape.
    co_await seconds(0.45f);
    for (; mode() && mode()->shapes(); co_await seconds(0.6f)) {
        _turned_on = true;
        turn(true);
    }
}

void BuildHUD::next_brush() {
    using PaintCatalog::Tool;
    BuildMode* mode = this->mode();
    const PaintCatalog::Paint* paint = PaintCatalog::def(_chosen.item);
    if (!mode || (paint && paint->foundation)) return;
    Tool& tool = mode->brush().settings.tool;
    // Goes round from spray to cell to cell3 and back. Foundation paint was turned away above,
    // having a single tool.
    tool = tool == Tool::spray ? Tool::cell : tool == Tool::cell ? Tool::cell3 : Tool::spray;
    brush_changed();
}

void BuildHUD::brush_changed() {
    refresh_layout();
    refresh_texts();
}

void BuildHUD::expand_catalog(bool on) {
    _expanded = on;
    if (!on) open_search(false);
    BuildMode* mode = this->mode();
    // Placing is taken up again, because with another tool compact() stays true and the catalog
    // would not open.
    if (on && mode) mode->set_tool(BuildTool::place);
    refresh_layout();
    refresh_texts();
}

bool BuildHUD::compact() const {
    const BuildMode* mode = this->mode();
    return !_expanded || (mode && mode->tool() != BuildTool::place);
}

void BuildHUD::refresh_layout() {
    BuildMode* mode = this->mode();
    const bool on = shown() && _built && mode;
    const bool whole = on && !compact();
    // Stands before the early return, so that a closed panel gives the world's picture its full
    // scale back.
    if (auto* settings = tree()->service<DisplaySettings>()) settings->limit_world_scale(whole ? BEHIND_CATALOG : 1);
    if (!on) return;
    mode->show_ghost(has_ghost());
    _body->set_shown(whole);
    _catalog->set_shown(!whole);
    _search->set_shown(whole);
    if (!whole) _field->set_shown(false);          // at once: while it shrinks, the hint beside it would need more lines
    const bool nothing = _cards->items().empty();  // to choose from: what was chosen elsewhere needs no tools here
    const bool paints = _chosen.kind == ThumbKind::paint && mode->tool() == BuildTool::place && !nothing;
    const bool sprays = paints && mode->brush().settings.tool == PaintCatalog::Tool::spray;
    const bool one_way = is_foundation_paint(_chosen);  // there is no other brush for it
    // Both sets get the same state, whichever is in sight; fit() decides that. Rotate and brush
    // take turns in one place: just one of them is shown.
    for (const Tools& tools : {_column, _bar}) {
        tools.rotate->set_shown(!paints);
        tools.brush->set_shown(paints);
        tools.brush->set_disabled(one_way);
        tools.brush->set_opacity(one_way ? 0.5f : 1);
        tools.move->set_on_silently(mode->tool() == BuildTool::move);
        tools.remove->set_on_silently(mode->tool() == BuildTool::remove);
    }
    _brush_bar->set_shown(sprays);
    // Comes last, because it measures the content and reads which parts were shown or hidden
    // above.
    fit();
}
