// The commands that are the player's hands: keys, pointer, fingers, and the way that they steer him.
#include "tools/drive/script.h"

#include <algorithm>
#include <cmath>

std::string Drive::click(const Command& c) {
    // A leading # marks a control's name and is taken off, but in a quoted word it belongs to the
    // text and stays.
    const std::string name = !c.quoted[1] && c.words[1].starts_with('#') ? c.words[1].substr(1) : c.words[1];
    // A person waits a moment for what is about to appear.
    std::string wrong;
    // Each try overwrites the last complaint, so after 2 seconds without success the caller gets
    // the newest reason. An empty one means that the click went through.
    until([&] { return (wrong = player().click(name)).empty(); }, 2);
    if (wrong.empty()) run_for(0.1);
    return wrong;
}

std::string Drive::type(const Command& c) {
    const std::string name = c.words[1].starts_with('#') ? c.words[1].substr(1) : c.words[1];
    std::string wrong;
    // Tries again in the same way as click(), so a field that appears within 2 seconds is still
    // filled.
    until([&] { return (wrong = player().type_into(name, c.words[2])).empty(); }, 2);
    if (wrong.empty()) run_for(0.05);
    return wrong;
}

std::string Drive::drag(const Command& c) {
    // starts_with gives 1 or 0, which here is the number of letters to skip: #Seeds becomes Seeds,
    // and Seeds stays as it is.
    const auto name = [&](size_t word) { return c.words[word].substr(c.words[word].starts_with('#')); };
    std::string wrong;
    until([&] { return (wrong = player().drag(name(1), name(2))).empty(); }, 2);
    if (wrong.empty()) run_for(0.1);
    return wrong;
}

std::string Drive::key(const Command& c) {
    std::vector<Key> keys;
    // Cuts names joined by plus signs. For shift+w the first round takes 5 letters and removes 6;
    // the second takes w, and the smaller count keeps remove_prefix within the one letter that is
    // left.
    for (std::string_view names = c.words[1]; !names.empty();) {
        const std::string_view name = names.substr(0, names.find('+'));
        names.remove_prefix(std::min(names.size(), name.size() + 1));
        keys.push_back(key_of_name(std::string(name)));
        // All names are read before any key goes down, so a wrong one in the middle leaves nothing
        // pressed.
        if (keys.back() == Key::none) return "no such key";
    }
    double seconds = 0.05;
    const std::string how = c.words.size() > 2 ? c.words[2] : "";
    if (how == "down" || how == "up") {
        // After "down" the keys stay pressed when the command ends; a later "up" has to let them
        // go.
        for (const Key key : keys) player().key(key, how == "down");
        run_for(0.05);
        return "";
    }
    if (!how.empty() && !parse_number(how, seconds)) return "how long?";
    // All keys go down before time runs, so they are held together, for 0.05 seconds if the script
    // names no time.
    for (const Key key : keys) player().key(key, true);
    run_for(seconds);
    for (const Key key : keys) player().key(key, false);
    run_for(0.05);
    return "";
}

std::string Drive::mouse(const Command& c) {
    double x = 0, y = 0;
    if (!parse_number(c.words[1], x) || !parse_number(c.words[2], y)) return "no place";
    const Vec2 size(player().client().window().size());
    // Two numbers of at most 1 are shares of the window: 0.5 0.5 in 1280x720 is 640, 360. Anything
    // else is a place in pixels, so 1 1 means the far corner and not the second pixel.
    player().move_pointer(x <= 1 && y <= 1 ? Vec2(x, y) * size : Vec2(x, y));
    run_for(0.05);
    return "";
}

std::string Drive::press(const Command& c) {
    const std::string& name = c.words[1];
    const MouseButton button = name == "left" ? MouseButton::left
        : name == "right"                     ? MouseButton::right
        : name == "middle"                    ? MouseButton::middle
                                              : MouseButton::none;
    if (button == MouseButton::none) return "no such button";
    const std::string how = c.words.size() > 2 ? c.words[2] : "";
    if (!how.empty() && how != "down" && how != "up") return "a button goes down or up";
    // Without a further word the button is pressed as one action; with one it is held or let go,
    // and stays so after the command.
    if (how.empty()) player().press(button);
    else player().hold(button, how == "down");
    run_for(0.1);
    return "";
}

std::string Drive::scroll(const Command& c) {
    double steps = 0;
    // Only whole steps count. The sign chooses the direction: -3 turns the wheel down three times.
    if (!parse_number(c.words[1], steps) || steps != std::round(steps)) return "how many steps?";
    for (int i = 0; i < static_cast<int>(std::fabs(steps)); ++i)
        player().press(steps < 0 ? MouseButton::wheel_down : MouseButton::wheel_up);
    run_for(0.2);
    return "";
}

std::string Drive::look(const Command& c) {
    double right = 0, up = 0;
    if (!parse_number(c.words[1], right) || !parse_number(c.words[2], up)) return "how far?";
    // In small turns, as a hand does it.
    for (int i = 0; i < 10; ++i) {
        // A tenth of the way with a frame after each: 30 to the right becomes ten turns of 3.
        player().turn(Vec2(right, up) * 0.1f);
        frame();
    }
    run_for(0.3);
    return "";
}

std::string Drive::touch(const Command& c) {
    const std::string& what = c.words[2];
    double finger = 0, x = 0, y = 0;
    if (!parse_number(c.words[1], finger)) return "which finger?";
    RawEvent event{.kind = what == "move" ? RawEvent::Kind::touch_move : RawEvent::Kind::touch,
                   .pressed = what == "down",
                   .finger = static_cast<int>(finger)};
    const auto down = _fingers.find(event.finger);
    if (what == "down" || what == "move") {
        const bool named = c.words.size() > 3 && c.words[3].starts_with('#');
        const size_t from = named ? 4 : 3;
        // After a control's name the two numbers may be left out; x and y then stay 0, the
        // control's middle. Without a name they are required.
        if ((!named || c.words.size() > 4) &&
            (c.words.size() < from + 2 || !parse_number(c.words[from], x) || !parse_number(c.words[from + 1], y)))
            return "no place";
        event.position = {x, y};
        if (named) {
            const Control* control = player().hand().find(c.words[3].substr(1));
            if (!control) return player().hand().why();
            const Rect at = control->screen_rect();
            // From -1 to 1 runs across the control. With its left edge at 200 and a width of 100,
            // x = 0.5 gives 200 + 100 * 1.5 / 2 = 275, before the interface's scale is multiplied
            // in.
            event.position = (Vec2(at.x, at.y) + Vec2(at.w, at.h) * (Vec2(x, y) + 1.0f) / 2.0f) * player().client().gui().scale();
        }
    } else if (what != "up") {
        return "a finger goes down, moves or goes up";
    }
    // Must come before the lines below, which read the finger's last place through this iterator.
    if (what != "down" && down == _fingers.end()) return "that finger is not down";
    if (what == "up") {
        // Lifting names no place of its own, so it happens where the finger last was. That is read
        // before erase, which ends the iterator.
        event.position = down->second;
        _fingers.erase(down);
    } else {
        // Motion is measured from the place kept at the last event, so the new place is stored
        // only afterwards.
        if (what == "move") event.motion = event.position - down->second;
        _fingers[event.finger] = event.position;
    }
    player().push(event);
    run_for(0.05);
    return "";
}

std::string Drive::go(const Command& c) {
    double x = 0, z = 0;
    if (c.words[1] == "guide") {
        const auto place = player().guide_place();
        if (!place) return "the guide points nowhere";
        x = place->x, z = place->z;
    } else if (c.words.size() < 3 || !parse_number(c.words[1], x) || !parse_number(c.words[2], z)) {
        return "no place";
    }
    float stuck_s = 0;
    const float near_m = c.words[1] == "guide" ? 1.2f : 0.35f;  // somebody may stand there
    const bool there = until(
        [&] {
        // Being stuck too long ends the wait as well as arriving does, so "there" alone does not
        // mean success; stuck_s is asked again at the end.
        return player().walk_toward({x, z}, stuck_s, frame_s(), near_m) || stuck_s > DrivenPlayer::GIVES_UP_S;
        },
        600);
    // Stick or keys are let go whatever came of the walk, or he would keep walking during the next
    // command.
    if (player().phone()) player().push_stick(Vec2(0));
    else
        for (const Key key : {Key::w, Key::a, Key::s, Key::d}) player().key(key, false);
    run_for(0.2);
    if (there && stuck_s <= DrivenPlayer::GIVES_UP_S) return "";
    return "no progress at " + player().state()["position"].str();
}
