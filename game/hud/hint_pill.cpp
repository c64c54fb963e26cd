/*
 * Shows in a small panel what the player can do at the moment and with which key, in up to two
 * lines. update() counts down to look_now(), which asks WorldInteract for its current offer; the
 * first line takes that, the second an offer with a key of its own. show() fills a line, and fit()
 * wraps the longer text if the panel is wider than room() allows, measured from the place given to
 * stand_at().
 */
#include "game/hud/hint_pill.h"

#include "engine/gui/gui.h"
#include "game/common/arranges_thumbs.h"
#include "game/common/session_service.h"
#include "game/hud/hud_looks.h"
#include "game/player/world_interact.h"
#include "game/program_services/touch_input.h"

constexpr float LOOK_EVERY_S = 0.12f;

HintPill::HintPill() : Panel("HudHint") {
    join(id("hint_pill"));
    join(id("covers_world"));
    // A press on the pill counts as the interact button. look_now() lets the pill take presses
    // only while the touch controls are active.
    clicked.connect(this, [this] { tree()->service<TouchInput>()->press(TouchPress::interact); });
    StyleBox box = UIT::hud_glass(12);
    box.margin = {UIT::hud_px(12), UIT::hud_px(6)};
    set_box(box);
    auto* row = add<RowBox>(UIT::hud_px(8));
    _first = add_line(*row);
    _second = add_line(*row);
    set_shown(false);
}

HintPill::Line HintPill::add_line(Control& row) {
    auto* key = row.add<Panel>(UIT::hud_kbd());
    key->set_pointer_mode(PointerMode::ignore);
    key->set_align(Align::start, Align::center);
    Label* letter = hud::add_text(*key, 12, UIT::C_HUD_ACCENT);
    return {key, letter, hud::add_text(row, 14)};
}

// A text that begins with a key of its own, "[F] ...", gets that key's sign before it.
void HintPill::show(const Line& line, const Text& prompt, bool by_interact_key) {
    const std::string words = prompt.str();
    // For "[F] Refuel" end is 2, so the sign gets "F" and the text "Refuel". Without both the
    // bracket at the start and a "] " the words stay whole and the sign reads "E".
    const size_t end = words.starts_with('[') ? words.find("] ") : std::string::npos;
    const bool own_key = end != std::string::npos;
    line.letter->set_text(Text::plain(own_key ? words.substr(1, end - 1) : "E"));
    line.key->set_shown(own_key || by_interact_key);
    line.text->set_text(own_key ? Text::plain(words.substr(end + 2)) : prompt);
    line.text->set_shown(!words.empty());
}

void HintPill::update(float delta_s) {
    _wait -= delta_s;
    if (_wait <= 0) look_now();
}

void HintPill::look_now() {
    _wait = LOOK_EVERY_S;
    const GameNet* net = game_net_if_any(this);
    const WorldInteract* interact = WorldInteract::of(this);
    // The menu still tells what there was to do when it opened. Between buttons that are moved about there is no room for it.
    const auto* thumbs = tree()->first<ArrangesThumbs>(id("touch_controls"));
    if ((interact && interact->blocked()) || (thumbs && thumbs->edits_layout())) return set_shown(false);
    std::optional<Offer> offer;
    if (net && net->is_online() && interact) offer = interact->offers.now();
    // An offer with a key of its own gives up the first line if there is one for the interact key.
    if (offer && offer->prompt.str().starts_with('['))
        if (auto beside = interact->offers.by_interact_key()) offer = std::move(beside);
    const TouchInput* touch = tree()->service<TouchInput>();
    set_pointer_mode(touch && touch->ui_active ? PointerMode::take : PointerMode::ignore);
    _hint = offer && !offer->on_button ? std::move(offer->prompt) : Text();
    const bool own_key = _hint.str().starts_with('[');
    // The empty hint is tested first, since offer may hold nothing then.
    _by_key = !_hint.empty() && !own_key && !offer->only_tells && !(touch && touch->ui_active);
    set_shown(!_hint.empty());
    if (_hint.empty()) return;
    show(_first, _hint, _by_key);
    // interact can't be null here: a hint that isn't empty came from its offers.
    const auto other = interact->offers.by_own_key(_hint);
    show(_second, other ? other->prompt : Text(), false);
    fit();
}

void HintPill::stand_at(Vec2 anchor, Vec2 offset) {
    _anchor = anchor;
    _offset = offset;
    pin(anchor, offset);
}

// As wide as that the buttons beside it leave it whole.
float HintPill::room() const {
    const Gui* gui = tree()->service<Gui>();
    const Node* thumbs = tree()->first<Node>(id("touch_controls"));
    if (!gui) return INFINITY;
    const float gap = UIT::hud_px(6), lines = UIT::hud_px(60);
    const Vec2 foot = _anchor * gui->size() + _offset;
    float before = foot.x - gap, behind = gui->size().x - foot.x - gap;
    if (thumbs)
        for (const Node* node : thumbs->children()) {
            const auto* button = dynamic_cast<const Control*>(node);
            if (!button || !button->shown_on_screen()) continue;
            const Rect at = button->screen_rect();
            // Only buttons level with the strip of height lines above foot narrow the room.
            if (at.y >= foot.y || at.y + at.h <= foot.y - lines) continue;
            if (at.x + at.w / 2 > foot.x) behind = std::min(behind, at.x - foot.x - gap);
            else before = std::min(before, foot.x - at.x - at.w - gap);
        }
    // The pill is taken to lie with the share _anchor.x of its width before foot. With 300 free
    // before, 200 behind and an anchor of 0.5 the limits are 600 and 400, so 400 holds. At 0 or 1
    // one side has no share, and the test also avoids a division by zero.
    return std::min(_anchor.x > 0 ? before / _anchor.x : INFINITY, _anchor.x < 1 ? behind / (1 - _anchor.x) : INFINITY);
}

// The longer of its texts goes on in a second line.
void HintPill::fit() {
    const float room = this->room();
    std::string words = _first.text->spoken() + _second.text->spoken();
    if (words == _fitted && room == _fitted_room) return;
    _fitted = std::move(words);
    _fitted_room = room;
    // Wrapping from the last time has to go first, or min_size() would measure the narrowed text.
    for (const Line& line : {_first, _second}) {
        line.text->set_wrap(false);
        line.text->set_min_width(0);
    }
    const float over = min_size().x - room;
    if (over <= 0) return;
    const auto width = [](const Line& line) { return line.text->shown() ? line.text->min_size().x : 0; };
    Label* longer = width(_first) < width(_second) ? _second.text : _first.text;
    // With a room of 300, a panel of 360 and a text of 280, over is 60 and the text keeps 220. The
    // lower bound stops it from shrinking to a sliver.
    const float left = std::max(longer->min_size().x - over, UIT::hud_px(60));
    longer->set_wrap(true);
    longer->set_min_width(left);
}
