/*
 * Puts a yes-or-no question on the layer of a window and passes on only a yes. show_confirm finds
 * the layer, adds the dialog there and ties it to the window's closing; the constructor lays out
 * the ground, the panel and the answers. Once in the tree, enter() begins to listen for the close
 * key. The ways out all lead to free(), and confirm() alone runs the stored callback after it.
 */
#include "game/ui_kit/confirm_overlay.h"

#include "engine/scene/scene_tree.h"
#include "game/ui_kit/game_ui_state.h"
#include "game/ui_kit/game_window.h"
#include "game/ui_kit/icon_catalog.h"
#include "game/ui_kit/widgets.h"

namespace {

// Both buttons share the width.
Button* add_answer(RowBox& row, const Text& text, ButtonLook look, Callback<void()> pressed) {
    Button* button = add_button(row, text, look, std::move(pressed));
    button->set_min_height(static_cast<float>(UIT::pxi(38)));
    button->set_grow(1);
    return button;
}

class ConfirmOverlay : public Control {
public:
    ConfirmOverlay(ConfirmTexts texts, Callback<void()> on_ok) : Control("ConfirmOverlay"), _on_ok(std::move(on_ok)) {
        fill_parent();
        set_order(40);
        set_pointer_mode(PointerMode::take);
        auto* dim = add<ColorRect>(UIT::black(0.55f));
        dim->fill_parent();
        dim->set_pointer_mode(PointerMode::take);
        dim->clicked.connect(this, [this] { free(); });

        StyleBox glass = UIT::pause_glass(20, 0);
        glass.margin = {UIT::px(22), UIT::px(18)};
        auto* panel = add<Panel>(glass);
        panel->pin({0.5f, 0.5f}, {0, 0}, {static_cast<float>(UIT::pxi(420)), 0});
        auto* rows = panel->add<ColumnBox>(UIT::px(14));

        auto* header = rows->add<RowBox>(UIT::px(10));
        Label* title = add_label(*header, texts.title, 18, UIT::white());
        // The title takes the width that is left and wraps, so a long one does not push the close
        // button out of the row.
        title->set_wrap(true);
        title->set_grow(1);
        add_close_button(*header, [this] { free(); });

        auto* middle = rows->add<RowBox>(UIT::px(14));
        if (texts.item) {
            auto* preview = middle->add<Panel>(UIT::inv_rarity_slot(texts.rarity));
            preview->set_min_size(Vec2(static_cast<float>(UIT::pxi(72))));
            preview->set_align(Align::start, Align::start);
            IconCatalog::add_centered_item_icon(preview, texts.item, Vec2(static_cast<float>(UIT::pxi(56))), 28);
        }
        StyleBox message_box = UIT::friends_empty_box();
        message_box.margin = {UIT::px(12), UIT::px(10)};
        auto* message = middle->add<Panel>(message_box);
        message->set_grow(1);
        add_paragraph(*message, texts.text, 13, UIT::C_TEXT);

        auto* answers = rows->add<RowBox>(UIT::px(10));
        add_answer(*answers, texts.cancel, ButtonLook::wood, [this] { free(); });
        add_answer(*answers, texts.ok, ButtonLook::danger, [this] { confirm(); });

        // Zero before the tween starts, so that the dialog does not flash at full strength before
        // its first step.
        set_opacity(0);
        tween().run(0.15f, Ease::quad_out, [this](float t) { set_opacity(t); });
    }

private:
    // The close key means the dialog and not the window below it, which listens with the same number.
    void enter() override {
        Input* input = tree()->service<Input>();
        const GuiLayer* layer = above<GuiLayer>();
        // Without input or a layer there is no close key, but the buttons and the ground still
        // work.
        if (!input || !layer) return;
        input->listen(
            InputStage::late, this,
            [this](const InputEvent& event) {
            if (!GameUIState::is_close_ui_pressed(event, tree()->service<Gui>())) return false;
            free();
            return true;
            },
            layer->number());
    }

    // The answer may itself open or free what the dialog lies on.
    void confirm() {
        // Moved into a local because free() comes first: after that nothing here may rely on the
        // members.
        Callback<void()> answer = std::move(_on_ok);
        free();
        if (answer) answer();
    }
    Callback<void()> _on_ok;
};

}  // namespace

Node* show_confirm(Node& window, ConfirmTexts texts, Callback<void()> on_ok) {
    // The window may itself be the layer, or lie on one. With neither, the dialog becomes a child
    // of the window.
    GuiLayer* layer = dynamic_cast<GuiLayer*>(&window);
    if (!layer) layer = window.above<GuiLayer>();
    Node& ground = layer ? static_cast<Node&>(*layer) : window;
    auto* dialog = ground.add<ConfirmOverlay>(std::move(texts), std::move(on_ok));
    // Only a GameWindow has the closed signal used here. The cast of a null or other layer gives
    // null, and then nothing is connected.
    if (auto* below = dynamic_cast<GameWindow*>(layer)) below->closed.connect(dialog, [dialog] { dialog->free(); });
    return dialog;
}
