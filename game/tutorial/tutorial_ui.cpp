/*
 * Leads through a row of cards and lights up one part of the screen for each. It works with layer
 * numbers: the dark sheet lies at 28, what is explained is lifted to 29, cards and ring lie at 30.
 * on_open lifts the HUD, explain the touch controls, and on_close puts both back. _page decides
 * what is shown: turn changes it and calls refresh, which sets the texts, calls explain and lays
 * out; frame repeats only the layout, and only while the window is open.
 */
#include "game/tutorial/tutorial_ui.h"

#include "engine/gui/gui.h"
#include "engine/gui/rich_text.h"
#include "game/common/session_service.h"
#include "game/program_services/touch_input.h"
#include "game/ui_kit/icon_catalog.h"
#include "game/ui_kit/widgets.h"
#include "session/profile.h"
#include "session/telemetry.h"

#include <algorithm>

namespace {

// What each card frames in the HUD; "": nothing.
constexpr const char* FRAMED[] = {"", "HudLeftStats", "HudRightVitals", "HudCompass", "HudQuestBubble", "", "", ""};
// ... and among the touch controls.
constexpr const char* THUMBS[] = {"", "", "", "", "", "MoveStick", "InteractBtn", ""};
// _page indexes both tables, so a new card needs an entry in each, at the same position, and texts
// under its own number.
constexpr int CARDS = static_cast<int>(std::size(FRAMED));
constexpr int DARK_LAYER = 28, HUD_LAYER = 29, CARD_LAYER = 30;
constexpr float WIDTH = 520, MARGIN = 16, TOP = 64, BELOW = 18, AROUND = 10;  // as large as the HUD
constexpr Color DARK{0.02f, 0.04f, 0.03f, 0.62f}, GOLD{0.95f, 0.85f, 0.35f};

}  // namespace

// Members are initialised in the order in which the class declares them: _ring is made inside
// _ring_layer and must stay declared after it.
TutorialUI::TutorialUI()
    : GameWindow("TutorialUI", {.width = WIDTH, .layer = CARD_LAYER, .dimmed = false}),
      _dark(add<GuiLayer>(DARK_LAYER, "Dark")),
      _ring_layer(add<GuiLayer>(CARD_LAYER, "Ring")),
      _ring(_ring_layer->add<Panel>(StyleBox{.fill = {1, 1, 1, 0.04f},
                                             .border = GOLD,
                                             .border_width = 3,
                                             .radius = 12,
                                             .shadow = {0.95f, 0.8f, 0.2f, 0.55f},
                                             .shadow_size = 18})) {
    _ring->set_pointer_mode(PointerMode::ignore);
    _ring->set_shown(false);
    auto* dark = _dark->add<ColorRect>(DARK);
    dark->fill_parent();
    // The sheet takes the clicks meant for what lies beneath it; each one turns to the next card.
    dark->set_pointer_mode(PointerMode::take);
    dark->clicked.connect(this, [this] { turn(1); });
    _dark->set_shown(false);
    _ring_layer->set_shown(false);
}

GuiLayer* TutorialUI::hud() const { return tree()->scene()->child<GuiLayer>("SessionHUD"); }

void TutorialUI::explain(std::string_view thumb) {
    auto* touch = tree()->service<TouchInput>();
    auto* controls = tree()->first<GuiLayer>(id("touch_controls"));
    // Nothing to do without touch controls, or when that thumb is explained already. An empty name
    // passes even if the touch controls have been switched off since, so their layer still gets
    // its number back.
    if (!touch || !controls || (!thumb.empty() && !touch->ui_active) || touch->explained == thumb) return;
    // Remembered only on the way from none to one. Going from MoveStick straight to InteractBtn,
    // the layer already has number 29, and saving that would lose its real one.
    if (touch->explained.empty()) _thumbs_number = controls->number();
    controls->set_number(thumb.empty() ? _thumbs_number : HUD_LAYER);
    touch->explained = thumb;
}

void TutorialUI::on_open() {
    _page = 0;
    _opened_in = tree()->frame_number();
    _dark->set_shown(true);
    _ring_layer->set_shown(true);
    if (GuiLayer* above = hud()) {
        _hud_number = above->number();
        above->set_number(HUD_LAYER);
    }
    if (Input* input = tree()->service<Input>())
        _keys = input->listen(
            InputStage::late, this, [this](const InputEvent& event) { return key(event); }, number());
    game_net(this).telemetry.report_ui("menu", "tutorial");
    run_frames();
}

// Takes back what on_open did, and explain too: whoever leaves at the sixth or seventh card may
// have the touch controls still lifted.
void TutorialUI::on_close() {
    explain({});
    _dark->set_shown(false);
    _ring_layer->set_shown(false);
    if (GuiLayer* above = hud()) above->set_number(_hud_number);
    if (Input* input = tree()->service<Input>()) input->stop_listening(_keys);
    run_frames(false);
}

void TutorialUI::build(ColumnBox& body) {
    auto* head = body.add<RowBox>(UIT::hud_px(12));
    if (ImagePtr face = IconCatalog::npc_portrait_texture())
        head->add<Picture>(std::move(face))->set_min_size({UIT::hud_px(64), UIT::hud_px(104)});
    auto* words = head->add<ColumnBox>(UIT::hud_px(4));
    words->set_grow(1);
    words->set_align(Align::fill, Align::center);
    UIT::apply_hud_label(words->add<Label>("ui.tour.badge"), true, 10);
    _title = UIT::apply_hud_label(words->add<Label>(), false, 18);
    _title->set_text_color(UIT::C_GOLD);
    _title->set_face(FontFace::bold);
    _title->set_wrap(true);
    add_close_button(*head, [this] { close(); })->set_align(Align::end, Align::start);

    _words = UIT::apply_hud_label(body.add<RichText>(), false, 14);
    _words->set_min_height(UIT::hud_px(96));
    auto* row = body.add<RowBox>(UIT::hud_px(10));
    _previous = add_button(*row, "ui.tour.prev", ButtonLook::secondary, [this] { turn(-1); });
    _previous->set_name("TourPrev");
    _number = UIT::apply_hud_label(row->add<Label>(), true, 12);
    _number->set_grow(1);
    _number->set_text_align(TextAlign::center);
    _next = add_button(*row, "ui.tour.next", ButtonLook::primary, [this] { turn(1); });
    _next->set_name("TourNext");
    for (Button* button : {_previous, _next}) {
        button->set_min_size({UIT::hud_px(130), UIT::hud_px(36)});
        button->set_focusable(false);  // E and Enter turn one card, not two
    }
}

void TutorialUI::refresh() {
    // Page 2 reads "ui.tour.s2.title" and "ui.tour.s2.body" but shows "3 / 8": the keys count from
    // 0, the player from 1.
    const std::string card = std::string("ui.tour.") + 's' + std::to_string(_page);
    // Whoever asks her again has his land: she leads him to none.
    const std::string body = card + ".body", home = body + ".home";
    _title->set_text(Text(card + ".title"));
    _words->set_marked(Text(game_net(this).my_slot() >= 0 && has_translation(home) ? home : body));
    _number->set_text(Text::plain(std::to_string(_page + 1) + " / " + std::to_string(CARDS)));
    _previous->set_disabled(_page == 0);
    _next->set_text(_page == CARDS - 1 ? "ui.tour.start" : "ui.tour.next");
    // No top that lay_out works out is negative, so this makes it place the panel anew for the new
    // card.
    _top = -1;
    // Must come before lay_out, since target reads from the touch service which control is
    // explained.
    explain(THUMBS[_page]);
    lay_out();
}

void TutorialUI::turn(int by) {
    if (!is_open()) return;
    // From page 7 one step on gives 8, which ends the tour. _page keeps its 7 until on_open sets
    // it back to 0.
    if (_page + by >= CARDS) {
        close();
        return game_net(this).profile.tutorial_hud_done_op();
    }
    // Back from the first card stays on the first.
    _page = std::max(_page + by, 0);
    refresh();
    frame_panel().tween().run(0.12f, Ease::cubic_out, [frame = &frame_panel()](float t) { frame->set_scale(0.96f + 0.04f * t); });
}

bool TutorialUI::key(const InputEvent& event) {
    // E can both open the tour and turn a card, so a press from the frame in which it opened is
    // left alone.
    if (_opened_in == tree()->frame_number()) return false;
    const bool on = event.is_press(Key::right) || event.is_press(Key::d) || event.is_press(Key::e);
    if (!on && !event.is_press(Key::left) && !event.is_press(Key::a)) return false;
    turn(on ? 1 : -1);
    return true;
}

// A thumb that is being explained goes before the table for the HUD. The result is empty when the
// card frames nothing, or when its control is missing or hidden; then no ring is shown.
Rect TutorialUI::target() const {
    const auto* touch = tree()->service<TouchInput>();
    const bool thumb = touch && !touch->explained.empty();
    const GuiLayer* above = thumb ? tree()->first<GuiLayer>(id("touch_controls")) : hud();
    const std::string_view name = thumb ? touch->explained : FRAMED[_page];
    const auto* control = above && !name.empty() ? above->find<Control>(name) : nullptr;
    return control && control->shown_on_screen() ? control->screen_rect() : Rect();
}

// What is framed may change its size at any time.
void TutorialUI::frame(float) { lay_out(); }

void TutorialUI::lay_out() {
    const Gui* gui = tree()->service<Gui>();
    if (!gui) return;
    const Rect place = target();
    const float around = UIT::hud_px(AROUND), margin = UIT::hud_px(MARGIN);
    if (!(place == _ringed)) {
        _ringed = place;
        _ring->set_shown(!place.empty());
        _ring->place({place.x - around, place.y - around, place.w + 2 * around, place.h + 2 * around});
    }
    const float height = frame_panel().size().y;
    const float width = std::min(UIT::hud_px(WIDTH), gui->size().x - 2 * margin);
    // Whether something reaches into the right-hand column where the card usually stands. On a
    // screen 1280 wide, with a margin of 16 and a card of 520, that column begins at 744.
    const auto in_column = [&](const Rect& at) { return at.x + at.w > gui->size().x - margin - width; };
    // Below all that any card frames up there: whoever clicks through them finds the button where it was.
    float top = UIT::hud_px(TOP);
    for (const char* name : FRAMED) {
        const auto* control = hud() && *name ? hud()->find<Control>(name) : nullptr;
        if (!control || !control->shown_on_screen() || !in_column(control->screen_rect())) continue;
        top = std::max(top, control->screen_rect().y + control->size().y + UIT::hud_px(BELOW));
    }
    // What is said of the one stick names the other.
    const auto* other = THUMBS[_page] == std::string_view("MoveStick") && !place.empty()
        ? tree()->first<GuiLayer>(id("touch_controls"))->find<Control>("LookStick")
        : nullptr;
    // On this card FRAMED has nothing, so a place that is not empty comes from the touch controls;
    // that is why the line above can use their layer unasked.
    const bool names_other = other && in_column(other->screen_rect());
    // Reads top anew at each call: the first answers for the usual height, the second for the
    // height the next line may have chosen.
    const auto hides = [&] {
        return !place.empty() && place.y < top + height && place.y + place.h > top && (names_other || in_column(place));
    };
    // With no room at the left, or none below, the card goes above what is framed. For a place at
    // y 500, a card 200 high, 10 around and a margin of 16 that gives 274, and never less than the
    // margin.
    if (hides() && (place.x <= margin + width || top + height > gui->size().y)) top = std::max(place.y - around - margin - height, margin);
    // At the right, unless what is framed lies there beside it.
    const bool covers = hides();
    // This runs each frame; the panel is pinned again only when its height or its side has
    // changed.
    if (top == _top && covers == _at_left) return;
    _top = top;
    _at_left = covers;
    const bool fills = width < UIT::hud_px(WIDTH);  // its buttons may then need even more
    const float side = fills ? 0.5f : covers ? 0.0f : 1.0f;
    // The offset follows the side: plus one margin at the left, none in the middle, minus one at
    // the right.
    frame_panel().pin({side, 0}, {(1 - 2 * side) * margin, top}, {width, 0});
}
