/*
 * Builds the closing card and lets paper leaves fall across the screen while it is open. The
 * card's button and the E key both end in close(). Each leaf keeps its own place, speed, size and
 * turn; every frame moves them on and asks for a redraw, and drawing derives sway and tumbling
 * from the turn alone.
 */
#include "game/tutorial/tutorial_complete.h"

#include "base/random.h"
#include "engine/gui/painter.h"
#include "engine/gui/rich_text.h"
#include "game/ui_kit/game_toast.h"
#include "game/ui_kit/widgets.h"

namespace {

// Leaves of paper that fall down the whole screen, over and over.
class Confetti : public Control {
public:
    Confetti() : Control("Confetti") {
        fill_parent();
        set_pointer_mode(PointerMode::ignore);
        // With a fixed seed the leaves fall alike each time. They start between 1.6 screens above
        // the top and the top edge itself, so they come in gradually: one at -0.8 with speed 0.2
        // appears after four seconds.
        Random chance(7);
        for (Leaf& leaf : _leaves)
            leaf = {{chance.unit(), chance.unit() * 1.6f - 1.6f}, chance.range(0.16f, 0.34f), chance.range(5, 10), chance.range(0, TAU)};
        run_frames();
    }

private:
    struct Leaf {
        Vec2 at;  // parts of the screen
        float speed, size, turn;
    };
    void frame(float delta_s) override {
        for (Leaf& leaf : _leaves) {
            leaf.at.y += leaf.speed * delta_s;
            leaf.turn += 3 * delta_s;
            // Taking off 1.1 instead of setting a fixed height keeps the overshoot: 1.06 becomes
            // -0.04, just out of sight above.
            if (leaf.at.y > 1.05f) leaf.at.y -= 1.1f;
        }
        redraw();
    }
    void draw(Painter& painter) override {
        constexpr Color COLORS[] = {{1, 0.85f, 0.25f}, {1, 0.6f, 0.5f}, {0.36f, 0.95f, 0.59f}, {1, 0.85f, 0.25f}};
        for (size_t i = 0; i < _leaves.size(); ++i) {
            const Leaf& leaf = _leaves[i];
            const Vec2 at = (leaf.at + Vec2(0.015f * std::sin(leaf.turn), 0)) * size();
            // It tumbles: now one sees its face, now its edge.
            const Vec2 across = Vec2(std::cos(leaf.turn * 0.7f), std::sin(leaf.turn * 0.7f)) * UIT::px(leaf.size),
                       along = Vec2(-across.y, across.x) * (0.25f + 0.6f * std::fabs(std::sin(leaf.turn)));
            // The half-depth swings between 0.25 and 0.85 of the half-width, so a leaf never
            // vanishes edge-on. Gold stands twice among the four colours, so half the leaves are
            // gold.
            painter.polygon({at - across - along, at + across - along, at + across + along, at - across + along}, COLORS[i % 4]);
        }
    }
    std::array<Leaf, 64> _leaves;
};

}  // namespace

void TutorialComplete::build(ColumnBox& body) {
    Label* title = add_label(body, "quest.tutorial.complete.title", 30, UIT::C_GOLD);
    title->set_face(FontFace::bold);
    title->set_text_align(TextAlign::center);
    UIT::apply_label(body.add<RichText>("quest.tutorial.complete.body"), false, 17);
    Button* on = add_button(body, "quest.tutorial.complete.btn", ButtonLook::gold, [this] { close(); });
    on->set_name("CompleteBtn");
    on->set_min_height(UIT::px(52));
}

void TutorialComplete::on_open() {
    add<Confetti>()->move_before(&frame_panel());
    // As on the cards of the guide's tour.
    if (Input* input = tree()->service<Input>())
        input->listen(
            InputStage::late, this,
            [this](const InputEvent& event) {
            // Only a press of E is reported as handled; for any other input the listener returns
            // false.
            if (event.is_press(Key::e)) close();
            return event.is_press(Key::e);
            },
            number());
}
