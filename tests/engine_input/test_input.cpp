/*
 * Pushes raw events into the Input service of a small scene tree and checks what comes out of its
 * two sides: the state that steps poll, and the events that listeners hear stage by stage. Most
 * listeners append to a string or a counter, so one comparison shows who was asked, in which order
 * and how often. The cases also cover input that goes astray, such as releases lost with the
 * window's focus and fingers that are never lifted.
 */
#include "engine/input/input.h"
#include "engine/scene/scene_tree.h"

#include <gtest/gtest.h>

namespace {

struct Keys {
    SceneTree tree;
    // Declared after the tree because it is initialised from it; the tree owns the service.
    Input& input = *tree.add_service<Input>();
    void key(Key key, bool down, bool repeated = false) {
        input.push({.kind = RawEvent::Kind::key, .letter = key, .place = key, .pressed = down, .repeated = repeated});
    }
    void button(MouseButton button, bool down, Vec2 at = {0, 0}) {
        input.push({.kind = RawEvent::Kind::mouse_button, .pressed = down, .button = button, .position = at});
    }
};

struct Jumper : Node {
    int steps = 0, jumps = 0, held = 0;
    Jumper() { run_steps(); }
    void step(float) override {
        Input* input = tree()->service<Input>();
        ++steps;
        jumps += input->pressed(Key::space);
        held += input->held(Key::space);
    }
};

TEST(Polled, PressedInExactlyOneStep) {
    // Short frames may pass without a step and long ones may hold several, yet one press has to
    // count once in each case.
    for (const float delta_s : {1 / 240.0f, 1 / 60.0f, 1 / 20.0f}) {
        Keys k;
        auto* jumper = k.tree.root().add<Jumper>();
        k.key(Key::space, true);
        for (int i = 0; i < 8; ++i) k.tree.run_frame(delta_s);
        k.key(Key::space, true, true);  // the keyboard repeats what is held
        for (int i = 0; i < 8; ++i) k.tree.run_frame(delta_s);
        EXPECT_EQ(jumper->jumps, 1) << delta_s;
        // The key went down before the first frame, so each step up to here has seen it held.
        EXPECT_EQ(jumper->held, jumper->steps);
        // No frame runs between these three, so the key is up again before a step can look. The
        // press has to be remembered until one does.
        k.key(Key::space, false);
        k.key(Key::space, true);
        k.key(Key::space, false);  // shorter than a step, still a jump
        for (int i = 0; i < 8; ++i) k.tree.run_frame(delta_s);
        EXPECT_EQ(jumper->jumps, 2) << delta_s;
    }
}

TEST(Stages, OnePressDoesOneThing) {
    Keys k;
    std::string heard;
    Node* node = k.tree.root().add<Node>();
    // A listener that returns true takes the event, and those after it do not hear it.
    const auto listen = [&](InputStage stage, Node* owner, const char* name, bool takes, int priority = 0) {
        return k.input.listen(
            stage, owner,
            [&heard, name, takes](const InputEvent& e) {
            if (e.is_press(Key::x)) heard += name;
            return takes && e.is_press(Key::x);
            },
            priority);
    };
    listen(InputStage::late, node, "game ", true);
    listen(InputStage::early, node, "early ", false);
    Node* window = k.tree.root().add<Node>();
    listen(InputStage::late, window, "window ", true);
    k.key(Key::x, true);
    // The early stage goes before the late one although "game" was registered first. Within the
    // late stage the window is the newer, and it takes the press, so "game" is not reached.
    EXPECT_EQ(heard, "early window ") << "the one that came last is asked first";
    EXPECT_TRUE(k.input.held(Key::x));
    k.key(Key::x, false);
    heard.clear();
    // With its higher priority, and as the newest, it comes ahead of "early " and takes the press
    // from it.
    const ConnectionId first = listen(InputStage::early, node, "taken ", true, 10);
    k.key(Key::x, true);
    EXPECT_EQ(heard, "taken ");
    EXPECT_FALSE(k.input.held(Key::x)) << "what was taken is not there to be polled";
    k.key(Key::x, false);
    heard.clear();
    k.input.stop_listening(first);
    // Freeing the node ends its listening too, so the press gets through to "game " again.
    window->free();
    k.key(Key::x, true);
    EXPECT_EQ(heard, "early game ");
}

TEST(Stages, ListenersMayComeAndGoWhileCalled) {
    Keys k;
    Node* node = k.tree.root().add<Node>();
    int opened = 0, inner = 0;
    // Declared ahead of the call because the listener captures it by reference and needs the value
    // that listen returns later.
    ConnectionId id = 0;
    id = k.input.listen(InputStage::late, node, [&](const InputEvent& e) {
        if (!e.is_press(Key::i)) return false;
        // The listener removes itself and adds another in the middle of its own call. It then
        // returns false, so the press travels on, and the new listener still must not get it. The
        // second press is the first one that the new listener hears.
        k.input.stop_listening(id);
        ++opened;
        k.input.listen(InputStage::late, node, [&](const InputEvent& next) {
            inner += next.is_press(Key::i);
            return true;
        });
        return false;
    });
    for (int i = 0; i < 2; ++i) {
        k.key(Key::i, true);
        k.key(Key::i, false);
    }
    EXPECT_EQ(opened, 1);
    EXPECT_EQ(inner, 1) << "the press that opened it is not its own";
}

TEST(Window, LostFocusReleasesEverythingOnce) {
    Keys k;
    int released = 0;
    k.input.listen(InputStage::late, k.tree.root().add<Node>(), [&](const InputEvent& e) {
        released += e.is_release(Key::w) || e.is_release(MouseButton::right);
        return false;
    });
    k.key(Key::w, true);
    k.button(MouseButton::right, true);
    k.input.push({.kind = RawEvent::Kind::window_focus, .pressed = false});
    EXPECT_FALSE(k.input.held(Key::w));
    EXPECT_FALSE(k.input.held(MouseButton::right));
    // The real releases arrive after the focus has gone. Both were already reported then, so the
    // count stays at two.
    k.key(Key::w, false);
    k.button(MouseButton::right, false);
    EXPECT_EQ(released, 2);
}

TEST(Touch, OneFingerActsAsMarkedMouse) {
    Keys k;
    std::string heard;
    k.input.listen(InputStage::late, k.tree.root().add<Node>(), [&](const InputEvent& e) {
        if (e.kind == RawEvent::Kind::mouse_button) heard += std::string(e.from_touch ? "finger" : "mouse") + (e.pressed ? "+ " : "- ");
        return false;
    });
    const auto touch = [&](int finger, bool down) { k.input.push({.kind = RawEvent::Kind::touch, .pressed = down, .finger = finger}); };
    touch(4, true);
    // A second finger beside the first gives no mouse events: only finger 4, the first one down,
    // plays the mouse.
    touch(7, true);
    touch(7, false);
    touch(4, false);
    k.button(MouseButton::left, true);
    EXPECT_EQ(heard, "finger+ finger- mouse+ ");
    EXPECT_TRUE(k.input.touch_seen());
}

TEST(Touch, FingersWhoseLiftingWasLostLetGo) {
    Keys k;
    std::string heard;
    k.input.listen(InputStage::controls, k.tree.root().add<Node>(), [&](const InputEvent& e) {
        if (e.kind == RawEvent::Kind::touch) heard += e.pressed ? "+" : "-";
        if (e.kind == RawEvent::Kind::touch_cancel) heard += "x";
        return true;
    });
    const auto touch = [&](int finger, bool down) { k.input.push({.kind = RawEvent::Kind::touch, .pressed = down, .finger = finger}); };
    touch(1, true);
    touch(2, true);
    k.input.push({.kind = RawEvent::Kind::window_focus, .pressed = false});  // a call
    EXPECT_EQ(heard, "++xx");
    EXPECT_FALSE(k.input.finger_down(1));
    // This finger was cancelled with the focus, so its lifting is swallowed and adds no "-".
    touch(1, false);  // late
    touch(1, true);
    // A press of a finger that still counts as down first cancels the old touch, then starts a new
    // one: "x+".
    touch(1, true);  // its lifting never came
    EXPECT_EQ(heard, "++xx+x+");
    EXPECT_TRUE(k.input.finger_down(1));
}

TEST(Mouse, CapturedAimIsTheMiddle) {
    Keys k;
    k.input.push({.kind = RawEvent::Kind::window_size, .position = {1000, 500}});
    k.input.push({.kind = RawEvent::Kind::mouse_move, .position = {10, 20}});
    EXPECT_EQ(k.input.pointer(), Vec2(10, 20));
    k.input.set_mouse_mode(MouseMode::captured);
    EXPECT_EQ(k.input.pointer(), Vec2(500, 250));
}

TEST(Names, OfKeys) {
    for (int i = 1; i < 256; ++i) {
        const Key key = static_cast<Key>(i);
        // Codes without a name give an empty text, never null, and are passed over.
        if (!*key_name(key)) continue;
        EXPECT_EQ(key_of_name(key_name(key)), key) << key_name(key);
    }
    EXPECT_EQ(key_of_name("f11"), Key::f11);
    EXPECT_EQ(key_of_sign('x'), Key::x);
}

}  // namespace
