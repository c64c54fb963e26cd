/*
 * Translates between characters, keys and key names. Letters and digits are computed from their
 * unbroken runs in Key, and the other keys are looked up in one table from front to back. A name
 * of one character is treated as a sign, so what key_name() gives for a key leads back to that key
 * through key_of_name().
 */
#include "engine/input/raw_event.h"

#include "base/text.h"

#include <string>

namespace {

struct Name {
    Key key;
    const char* name;
};
// One-character names double as signs: key_of_sign() finds '-' through this table, so renaming
// such a row also changes what the character gives. The keypad rows have longer names, so '/'
// means Key::slash and not Key::pad_divide.
constexpr Name NAMES[] = {{Key::enter, "Enter"},
                          {Key::escape, "Escape"},
                          {Key::backspace, "Backspace"},
                          {Key::tab, "Tab"},
                          {Key::space, "Space"},
                          {Key::minus, "-"},
                          {Key::equals, "="},
                          {Key::left_bracket, "["},
                          {Key::right_bracket, "]"},
                          {Key::backslash, "\\"},
                          {Key::semicolon, ";"},
                          {Key::apostrophe, "'"},
                          {Key::grave, "`"},
                          {Key::comma, ","},
                          {Key::period, "."},
                          {Key::slash, "/"},
                          {Key::caps_lock, "CapsLock"},
                          {Key::f1, "F1"},
                          {Key::f2, "F2"},
                          {Key::f3, "F3"},
                          {Key::f4, "F4"},
                          {Key::f5, "F5"},
                          {Key::f6, "F6"},
                          {Key::f7, "F7"},
                          {Key::f8, "F8"},
                          {Key::f9, "F9"},
                          {Key::f10, "F10"},
                          {Key::f11, "F11"},
                          {Key::f12, "F12"},
                          {Key::print_screen, "Print"},
                          {Key::scroll_lock, "ScrollLock"},
                          {Key::pause, "Pause"},
                          {Key::insert, "Insert"},
                          {Key::home, "Home"},
                          {Key::page_up, "PageUp"},
                          {Key::erase, "Delete"},
                          {Key::end, "End"},
                          {Key::page_down, "PageDown"},
                          {Key::right, "Right"},
                          {Key::left, "Left"},
                          {Key::down, "Down"},
                          {Key::up, "Up"},
                          {Key::num_lock, "NumLock"},
                          {Key::pad_divide, "Num/"},
                          {Key::pad_multiply, "Num*"},
                          {Key::pad_minus, "Num-"},
                          {Key::pad_plus, "Num+"},
                          {Key::pad_enter, "NumEnter"},
                          {Key::pad_1, "Num1"},
                          {Key::pad_2, "Num2"},
                          {Key::pad_3, "Num3"},
                          {Key::pad_4, "Num4"},
                          {Key::pad_5, "Num5"},
                          {Key::pad_6, "Num6"},
                          {Key::pad_7, "Num7"},
                          {Key::pad_8, "Num8"},
                          {Key::pad_9, "Num9"},
                          {Key::pad_0, "Num0"},
                          {Key::pad_period, "Num."},
                          {Key::menu, "Menu"},
                          {Key::left_ctrl, "Ctrl"},
                          {Key::left_shift, "Shift"},
                          {Key::left_alt, "Alt"},
                          {Key::left_meta, "Meta"},
                          {Key::right_ctrl, "RightCtrl"},
                          {Key::right_shift, "RightShift"},
                          {Key::right_alt, "RightAlt"},
                          {Key::right_meta, "RightMeta"}};

// Each letter is followed by its own terminator, so every second position starts a complete C
// string; the last one uses the terminator of the literal.
constexpr char LETTERS[] = "A\0B\0C\0D\0E\0F\0G\0H\0I\0J\0K\0L\0M\0N\0O\0P\0Q\0R\0S\0T\0U\0V\0W\0X\0Y\0Z";
// The zeros are written with three octal digits, because a shorter escape would swallow the digit
// after it. "0" comes last, as digit_0 follows digit_9 in Key.
constexpr char DIGITS[] = "1\0002\0003\0004\0005\0006\0007\0008\0009\0000";

// Does not check the range; callers pass offsets that stay within the run.
Key key_at(Key first, uint32_t offset) { return static_cast<Key>(static_cast<uint32_t>(first) + offset); }

}  // namespace

Key key_of_sign(uint32_t c) {
    if (c >= 'a' && c <= 'z') return key_at(Key::a, c - 'a');
    if (c >= 'A' && c <= 'Z') return key_at(Key::a, c - 'A');
    // '3' gives 30 + 2 = 32, digit_3. '0' is handled apart, because its key lies after that of
    // '9'.
    if (c >= '1' && c <= '9') return key_at(Key::digit_1, c - '1');
    switch (c) {
    case '0': return Key::digit_0;
    case ' ': return Key::space;
    case '\r':
    case '\n': return Key::enter;
    case '\t': return Key::tab;
    case '\b': return Key::backspace;
    case 27: return Key::escape;
    case 127: return Key::erase;
    }
    // No name in the table is empty, so reading its second character is fine. The whole code point
    // is compared, so signs beyond one byte match nothing and give Key::none.
    for (const Name& row : NAMES)
        if (row.name[1] == 0 && static_cast<uint8_t>(row.name[0]) == c) return row.key;
    return Key::none;
}

const char* key_name(Key key) {
    // Key::x is 27 and Key::a is 4, so the offset is 2 * 23 = 46, where "X" starts. The pointers
    // returned here are to constants that last as long as the program; nobody frees them.
    if (key >= Key::a && key <= Key::z) return LETTERS + 2 * (static_cast<int>(key) - static_cast<int>(Key::a));
    if (key >= Key::digit_1 && key <= Key::digit_0) return DIGITS + 2 * (static_cast<int>(key) - static_cast<int>(Key::digit_1));
    for (const Name& row : NAMES)
        if (row.key == key) return row.name;
    // Never null, so callers may build a string from it directly.
    return "";
}

Key key_of_name(std::string_view name) {
    // Letters and digits have no rows in NAMES and can only be found this way. It also makes " "
    // mean the same as "Space".
    if (name.size() == 1) return key_of_sign(static_cast<uint8_t>(name[0]));
    // Both sides are lowered, so "pageup" and "PageUp" find the same row.
    const std::string wanted = lower_case(name);
    for (const Name& row : NAMES)
        if (lower_case(row.name) == wanted) return row.key;
    return Key::none;
}
