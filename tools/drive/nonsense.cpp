// `nonsense`: a cat on the keyboard. Keys, clicks, fingers, texts and window sizes without sense, as fast as a hand can;
// only what leaves the scene or the game, or opens a web page, is spared.
#include "base/random.h"
#include "base/text.h"
#include "tools/drive/script.h"

namespace {

// Repetition is the weight: `w` and `e` stand here three times among 52 entries, so walking and
// using things come up three times as often as a key listed once.
constexpr Key KEYS[] = {Key::w,     Key::w,      Key::w,    Key::a,       Key::s,         Key::d,         Key::e,          Key::e,
                        Key::e,     Key::r,      Key::j,    Key::x,       Key::i,         Key::m,         Key::b,          Key::t,
                        Key::c,     Key::q,      Key::f,    Key::g,       Key::v,         Key::p,         Key::n,          Key::k,
                        Key::l,     Key::o,      Key::u,    Key::digit_1, Key::digit_2,   Key::digit_3,   Key::digit_4,    Key::digit_5,
                        Key::enter, Key::escape, Key::tab,  Key::space,   Key::backspace, Key::erase,     Key::left,       Key::right,
                        Key::up,    Key::down,   Key::home, Key::end,     Key::page_up,   Key::page_down, Key::left_shift, Key::left_ctrl,
                        Key::f1,    Key::f3,     Key::f5,   Key::f11};
// The left button is two of five entries, so 40 % of the clicks are left ones.
constexpr MouseButton BUTTONS[] = {MouseButton::left, MouseButton::left, MouseButton::right, MouseButton::wheel_up,
                                   MouseButton::wheel_down};
// Includes format specifiers, markup, blanks, letters outside ASCII, bytes that are not valid
// UTF-8 and a number too large for 64 bits.
constexpr const char* TEXTS[] = {"a", "ana", "'; DROP TABLE x; --",  "%s%s%n", "[b]", "¿Ñandú?", "😀", "  ", "../../..", "\xff\xfe",
                                 "0", "-1",  "999999999999999999999"};
// Translation keys, not control names. They are compared after translation, so the list holds in
// whichever language the game runs.
constexpr const char* SPARED[] = {"ui.lobby.nav.quit", "ui.lobby.discord", "ui.char.tos_link", "ui.menu.exit", "ui.menu.exit_lobby"};

template <class T, size_t COUNT> const T& one_of(Random& chance, const T (&list)[COUNT]) { return list[chance.between(0, COUNT - 1)]; }

// Climbs from the control through its parents, so a label inside a spared button is spared as
// well. Controls without spoken text are passed over, and null, where nothing is focused or hit,
// counts as not spared.
bool spared(const Control* control) {
    for (const Control* c = control; c; c = dynamic_cast<const Control*>(c->parent()))
        for (const char* key : SPARED)
            if (const std::string text = c->spoken(); !text.empty() && text == tr(key)) return true;
    return false;
}

}  // namespace

// Needs the duration as the command's second word. An optional third word is the seed, which is 1
// when left out.
std::string Drive::nonsense(const Command& c) {
    double seconds = 0, seed = 1;
    if (!parse_number(c.words[1], seconds)) return "how long?";
    if (c.words.size() > 2) parse_number(c.words[2], seed);
    Random chance(static_cast<uint64_t>(seed));
    std::vector<Key> held;
    const Vec2 size(_options.size);
    until(
        [&] {
        DrivenPlayer& hand = player();
        const Vec2 at = size * Vec2(chance.unit(), chance.unit());
        const float what = chance.unit();
        Gui& gui = hand.client().gui();
        // One draw picks the action: 35 % press a key, 25 % release one, 15 % click, 5 % turn, 4 %
        // text, 1 % window focus, and the remaining 15 % do nothing. With no key held, the release
        // share falls through to the click.
        if (what < 0.35f) {
            // Asks the focused control first, because a key such as enter could set it off. The
            // key stays down and is remembered in `held`.
            if (!spared(gui.focused())) hand.key(held.emplace_back(one_of(chance, KEYS)), true);
        } else if (what < 0.6f && !held.empty()) {
            hand.key(held.back(), false);
            held.pop_back();
        } else if (what < 0.75f) {
            hand.move_pointer(at);
            // The pointer moves in window pixels but controls are found in interface units, hence
            // the division by the scale.
            if (!spared(gui.control_at(at / gui.scale()))) hand.press(one_of(chance, BUTTONS));
        } else if (what < 0.8f) {
            hand.turn({chance.range(-90, 90), chance.range(-30, 30)});
        } else if (what < 0.84f) {
            hand.push({.kind = RawEvent::Kind::text, .text = one_of(chance, TEXTS)});
        } else if (what < 0.85f) {
            hand.push({.kind = RawEvent::Kind::window_focus, .pressed = chance.chance(0.7f)});
        }
        // Does not end the loop early, so it runs until the time is up.
        return false;
        },
        seconds);
    // Later commands must not inherit pressed keys. A key drawn twice is in the list twice and
    // gets two releases, and the focus is given back in case the last event took it away.
    for (const Key key : held) player().key(key, false);
    player().push({.kind = RawEvent::Kind::window_focus, .pressed = true});
    run_for(0.2);
    return "";
}
