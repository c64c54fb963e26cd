/*
 * Reads what is typed, sends it as talk or as a command, and logs what is heard. submit() sorts
 * the line and send() passes talk to the session; the line then waits in _unheard until hear()
 * gets its echo or put_back_unheard() returns it to the field. While the box is closed, news take
 * the hint's place for some seconds, and rest() then brings back an open request or the usual
 * hint. Each change of state ends in fit(), which alone decides size and visibility and does
 * nothing visible before build() has made the controls.
 */
#include "game/social/chat_box.h"

#include "engine/gui/gui.h"
#include "game/common/session_service.h"
#include "game/social/chat_bubble.h"
#include "game/ui_kit/game_toast.h"
#include "game/ui_kit/widgets.h"
#include "session/profile.h"
#include "session/social.h"

namespace {

constexpr size_t MOST_LINES = 200;
constexpr float NEWS_S = 8, RESTING_OPACITY = 0.72f;
constexpr float RIGHT = 12, LETTERS = 12;
// In units of the HUD, which hud_px() scales; bottom is the distance from the screen's lower edge.
struct Extent {
    float width, height, bottom;
};
constexpr float NARROWEST = 150, TOOLBAR_HALF = 240;
constexpr Extent CLOSED{284, 108, 30}, OPEN{284, 176, 30}, CLOSED_TOUCH{360, 108, 96}, OPEN_TOUCH{360, 240, 96};

constexpr std::string_view WHITE = "ffffff", KHAKI = "f0e68c", AQUA = "7df9ff", GREY = "a8a8a8", BLUE = "88ccff", GREEN = "73f28f";

}  // namespace

ChatBox::ChatBox() : Panel("ChatPanel") {
    join(id("covers_world"));
    join(id("chat_box"));
    set_clipping(true);
    set_opacity(RESTING_OPACITY);
}

void ChatBox::enter() {
    // The field doubles as the sign that all is built, so entering the tree again adds no second
    // set of controls.
    if (!_field) build();
}

void ChatBox::build() {
    StyleBox box = UIT::hud_glass_dark(14);
    box.margin = {UIT::hud_px(10), UIT::hud_px(8)};
    set_box(box);
    auto* rows = add<ColumnBox>(UIT::hud_px(6));
    _hint = UIT::apply_hud_label(rows->add<Label>("ui.social.chat_hint", "ChatHint"), false, 11);
    _hint->join(id("names_keys"));
    _hint->set_wrap(true);
    _hint->set_grow(1, 1);
    _channels = rows->add<RowBox>(UIT::hud_px(6));
    build_channels();
    _log = rows->add<ScrollBox>("ChatLog");
    UIT::apply_v_scroll(_log);
    _log->set_grow(1, 1);
    _log->set_follow_end(true);
    _log_lines = _log->add<ColumnBox>(UIT::hud_px(2));
    _typing_row = rows->add<RowBox>(UIT::hud_px(6));
    _field = UIT::apply_hud_field(_typing_row->add<TextField>("ui.social.msg_ph", "ChatField"));
    _field->set_grow(1);
    _field->entered.connect(this, [this](const std::string&) { submit(); });
    _send = add_button(*_typing_row, "ui.social.send", ButtonLook::primary, [this] { submit(); });
    _send->set_focusable(false);
    // An earlier fit() could only store its values; here they take effect.
    fit(_touch, _beside);
}

// Beside the keyboard's way of doing it: the buttons leave the keyboard where it is.
void ChatBox::build_channels() {
    const auto add_channel = [this](const char* text, bool town) {
        auto* chip = UIT::apply_pause_tab(_channels->add<Button>(text), town == _to_town);
        chip->set_toggle(true);
        chip->set_group(&_chosen);
        chip->set_focusable(false);
        // Silently, as the handler is for presses and the look was already set above.
        chip->set_on_silently(town == _to_town);
        chip->toggled.connect(this, [this, town, chip](bool on) {
            UIT::apply_pause_tab(chip, on);
            // The chip that goes off reports too, and must not write its own channel back.
            if (on) _to_town = town;
        });
    };
    add_channel("ui.social.ch.nearby", false);
    add_channel("ui.social.ch.town", true);
    // The empty control takes up the spare width and pushes the close button to the right end.
    _channels->add<Control>()->set_grow(1);
    add_close_button(*_channels, [this] { close_asked.emit(); })->set_focusable(false);
}

bool ChatBox::has_keyboard() const {
    const Control* focused = gui() ? gui()->focused() : nullptr;
    return focused && focused->is_below(this);
}

void ChatBox::leave_field() {
    // Without the test this would take the keyboard from a control elsewhere.
    if (has_keyboard()) gui()->set_focus(nullptr);
}

void ChatBox::set_open(bool on) {
    _open = on;
    // Whoever wrote no words to a friend speaks to all the next time.
    if (!on && _field && read_chat_line(_field->text()).kind == Typed::whisper_usage) _field->set_text("");
    set_opacity(on ? 1 : RESTING_OPACITY);
    fit(_touch, _beside);
}

void ChatBox::fit(bool touch, float beside) {
    _touch = touch;
    _beside = beside;
    if (!_field || !gui()) return;
    // Four layouts: open or closed, with touch or with keys.
    const Extent& extent = _open ? (touch ? OPEN_TOUCH : OPEN) : touch ? CLOSED_TOUCH : CLOSED;
    const float side = UIT::hud_px(RIGHT), screen = gui()->size().x;
    // With keys the toolbar stands in the middle: on a small screen the chat gives way to it.
    const float narrowest = UIT::hud_px(NARROWEST);
    // At a scale of 1, closed on touch: beside = 0 leaves no room, 200 leaves 176. With keys a
    // screen 1280 wide leaves 640 - 12 - 240 = 388, so the full 284 fits; one 700 wide leaves 98,
    // and the minimum of 150 wins.
    const float room = touch ? std::max(0.0f, (_open ? screen : beside) - 2 * side)
                             : std::max(narrowest, screen / 2 - side - UIT::hud_px(TOOLBAR_HALF));
    pin({1, 1}, {-side, -UIT::hud_px(extent.bottom)}, {std::min(UIT::hud_px(extent.width), room), UIT::hud_px(extent.height)});
    // On touch a closed box narrower than the minimum is hidden altogether; with keys the box and
    // its field always show.
    const bool in_use = _open || room >= narrowest;
    set_shown(!touch || in_use);
    _hint->set_shown(!_open && !touch);
    _channels->set_shown(_open && touch);
    _log->set_shown(_open);
    _typing_row->set_shown(!touch || in_use);
    _send->set_shown(touch);
    _field->set_placeholder(touch ? "ui.social.msg_ph_short" : _open ? "ui.social.msg_ph_open" : "ui.social.msg_ph");
    _field->set_font_size(UIT::hud_px(touch ? 15 : LETTERS));
    // Old lines are styled again so that they follow the present scale. The cast holds as long as
    // add_line() alone fills this column.
    for (Node* line : _log_lines->children()) UIT::apply_hud_label(static_cast<RichText*>(line), false, LETTERS);
    _field->set_min_height(UIT::hud_px(touch ? 40 : 28));
}

// --- the log ---

RichText* ChatBox::add_line(const std::string& marked) {
    // Takes finished markup: whatever a player wrote must be escaped before, as log() does.
    auto* line = UIT::apply_hud_label(_log_lines->add<RichText>(Text::plain(marked)), false, LETTERS);
    line->set_selectable(true);
    // The 201st line frees the oldest, so a returned line must not be kept beyond the call that
    // added it.
    if (_log_lines->child_count() > static_cast<int>(MOST_LINES)) _log_lines->first_child()->free();
    return line;
}

RichText* ChatBox::log(std::string_view color, const std::string& words) {
    return add_line("[color=#" + std::string(color) + "]" + escape_markup(words) + "[/color]");
}

void ChatBox::hear(const std::string& channel, const std::string& from, const std::string& words, bool own) {
    std::string to;  // of an own whisper
    if (own) {
        // The echo of an own whisper does not name the receiver. He is read from the line still
        // waiting, if its words are the same, and this must happen before that line is cleared.
        if (const ChatLine sent = read_chat_line(_unheard); sent.kind == Typed::whisper && sent.words == words) to = sent.to;
        if (_field->text() == _unheard) _field->set_text("");  // it had been put back too early
        _unheard.clear();
    }
    const std::string said = one_line(from) + ": " + one_line(words);
    // Every channel but a whisper is logged as public talk; only "town" gets a prefix and a colour
    // of its own.
    if (channel != "whisper") {
        const bool town = channel == "town";
        const std::string called = town ? tr("ui.social.prefix.town") + " " + said : said;
        log(town ? KHAKI : WHITE, called);
        // Who plays on reads what no bubble shows whole, but nothing that is meant for him goes for it. On a touch screen it
        // would cover the world.
        const bool cut = text_start(words, LONGEST_BUBBLE).size() < words.size();
        // Public talk takes the hint's place only if the box is closed, nothing personal stands
        // there and no request is open.
        if ((town || cut) && !_open && !own && !_touch && !_for_me && _request.empty()) show_news(Text::plain(called));
        return;
    }
    const std::string whispered = tr("ui.social.prefix.whisper") + " " + said;
    // The receiver is added only where he could be found; otherwise the line stays without an
    // arrow and cannot be pressed.
    RichText* line = log(AQUA, to.empty() ? whispered : whispered + " → " + one_line(to));
    // A press on it answers, or goes on; whoever marks words wants to copy them.
    if (const std::string other = own ? to : from; !other.empty())
        line->clicked.connect(this, [this, line, other] {
            if (line->selected().empty()) address(other);
        });
    // An open box already shows the line in its log.
    if (!_open && !own) tell(Text::plain(whispered));
}

void ChatBox::tell_news(const Text& news) {
    log(GREEN, news.str());
    if (!_open) tell(news);
}

void ChatBox::tell(Text news) {
    if (_touch) return toast(this, ToastKind::info, news);  // the box has no place beside the thumbs
    // Keeps public talk from replacing this until rest() clears it.
    _for_me = true;
    show_news(std::move(news));
}

void ChatBox::show_news(Text news) {
    _hint->set_text(std::move(news));
    _hint->set_text_color(UIT::C_HUD_GOLD);
    // A closed box is dimmed, so news raise it to full opacity; rest() dims it again through
    // set_open().
    set_opacity(1);
    fit(_touch, _beside);
    // Started under a name so that ask() can stop it when a request is settled.
    start(id("news"), rest_after_news());
}

Task ChatBox::rest_after_news() {
    co_await seconds(NEWS_S);
    rest();
}

void ChatBox::ask(const Text& request) {
    // Stored before it is told, so that rest() finds it when the seconds are over and leaves it
    // standing instead of the usual hint.
    _request = request;
    if (!request.empty()) return tell_news(request);
    // An empty request means it was answered: the hint returns at once, and the stopped timer
    // cannot call rest() a second time.
    stop(id("news"));
    rest();
}

void ChatBox::rest() {
    _for_me = false;
    _hint->set_text(_request.empty() ? "ui.social.chat_hint" : _request);
    _hint->set_text_color(_request.empty() ? UIT::C_TEXT : UIT::C_HUD_GOLD);
    set_open(_open);
}

// --- what is typed ---

void ChatBox::put_back_unheard() {
    // Only into an empty field, so nothing typed since is lost. _unheard stays set: if the echo
    // comes after all, hear() takes the text out again.
    if (!_unheard.empty() && _field->text().empty()) _field->set_text(_unheard);
}

void ChatBox::address(const std::string& name) {
    // Read before the field is rewritten: "hello" becomes "/w Ben hello", and a whisper begun to
    // somebody else keeps its words but changes its receiver. The words of an admin command are
    // dropped, so they do not reach a player.
    const ChatLine line = read_chat_line(_field->text());
    focus_field();  // before, as it marks what stands there
    _field->set_text("/w " + one_line(name) + " " + (line.kind == Typed::admin ? "" : line.words));
}

void ChatBox::submit() {
    const std::string typed(trimmed(_field->text()));
    const ChatLine line = read_chat_line(typed);
    // An empty line closes the chat and returns before submitted is emitted.
    if (line.kind == Typed::nothing) {
        _field->set_text("");
        return close_asked.emit();
    }
    GameNet* net = game_net_if_any(this);
    // Stays true where the line is dealt with, usage hints included, and the field is then
    // emptied. If nothing could be sent, the text stays for another try.
    bool done = true;
    switch (line.kind) {
    case Typed::town_usage: log(GREY, tr("ui.social.usage.town")); break;
    case Typed::whisper_usage: log(GREY, tr("ui.social.usage.whisper")); break;
    case Typed::admin: done = command(net, line, typed); break;
    default:
        done = net && send(*net, line);
        // The whole line is kept, prefix included, so that it can be put back as it was typed.
        // There is room for one: the next line sent replaces it.
        if (done) _unheard = typed;
    }
    if (done) _field->set_text("");
    submitted.emit();
}

bool ChatBox::send(GameNet& net, const ChatLine& line) {
    if (line.kind == Typed::whisper) return net.social.send_chat_whisper(line.to, line.words);
    // A line typed for the town goes there whatever chip is chosen; a plain one follows the chip.
    return line.kind == Typed::town || _to_town ? net.social.send_chat_town(line.words) : net.social.send_chat_nearby(line.words);
}

bool ChatBox::command(GameNet* net, const ChatLine& line, const std::string& typed) {
    // Whoever is no admin gets the answer for an unknown command, and true empties his field.
    if (!net || !net->me.is_admin) {
        log(GREY, tr("ui.social.unknown_command"));
        return true;
    }
    // False keeps the command in the field while there is no connection.
    if (!net->is_online()) return false;
    net->profile.send_admin_cmd(line.words);
    // Logged here at once, as a command does not enter _unheard and waits for no echo.
    log(BLUE, "Admin › " + one_line(typed));
    return true;
}
