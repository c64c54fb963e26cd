#include "game/hud/hint_pill.h"

#include "game/common/session_service.h"
#include "game/hud/hud_looks.h"
#include "game/player/world_interact.h"
#include "game/program_services/touch_input.h"

constexpr float LOOK_EVERY_S = 0.12f;

HintPill::HintPill() : Panel("HudHint") {
    join(id("hint_pill"));
    join(id("covers_world"));
    set_pointer_mode(PointerMode::ignore);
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
    // The menu still tells what there was to do when it opened.
    if (interact && interact->blocked()) return set_shown(false);
    std::optional<Offer> offer;
    if (net && net->is_online() && interact) offer = interact->offers.now();
    const TouchInput* touch = tree()->service<TouchInput>();
    _hint = offer ? std::move(offer->prompt) : Text();
    const bool own_key = _hint.str().starts_with('[');
    _by_key = !_hint.empty() && !own_key && !offer->only_tells && !(touch && touch->ui_active);
    set_shown(!_hint.empty());
    if (_hint.empty()) return;
    show(_first, _hint, _by_key);
    const auto other = own_key ? std::nullopt : interact->offers.by_own_key();
    show(_second, other ? other->prompt : Text(), false);
}
