/*
 * Floats a picture button at the lower right that opens the "SpinUI" window. enter() builds it;
 * frame() then decides whether it shows, keeps it above the chat box and makes it bob. The
 * constructor asks for frames, and they have to go on while the layer is hidden, because frame()
 * is also what shows it again.
 */
#include "game/shops/spin_fab.h"

#include "engine/gui/gui.h"
#include "engine/gui/shapes.h"
#include "engine/resources/load.h"
#include "engine/resources/packaged.h"
#include "engine/scene/scene_tree.h"
#include "game/common/openings.h"
#include "game/common/session_service.h"
#include "game/program_services/touch_input.h"
#include "game/ui_kit/game_ui_state.h"
#include "game/ui_kit/widgets.h"

#include <algorithm>
#include <cmath>

constexpr float SIZE = 80, FROM_RIGHT = 16, FROM_BOTTOM = 230, KEY_SIZE = 24, GAP = 10;
constexpr float BOB_PX = 10, BOB_S = 1.5f, BOB_GROWS = 0.08f;  // up and down again

SpinFab::SpinFab() : GuiLayer(10, "SpinFab") { run_frames(); }

void SpinFab::enter() {
    // Entering the tree a second time would otherwise add another button.
    if (_button) return;
    const std::string icon = "assets/ui/spin/spin_icon.png";
    auto* picture = add<Picture>(packaged().exists(icon) ? load<Image>(icon) : nullptr);
    picture->set_pointer_mode(PointerMode::take);
    picture->set_pointer_shape(PointerShape::hand);
    picture->set_tooltip("ui.spin.tooltip");
    picture->clicked.connect(this, [this] { open_window(this, "SpinUI"); });
    _button = picture;
    const auto* touch = tree()->service<TouchInput>();
    // What follows is the badge with the key's letter, of no use on a touch device. _button is
    // already set, so frame() can work without the badge.
    if (touch && touch->device_wants_touch()) return;
    auto* key = picture->add<Panel>(
        StyleBox{.fill = UIT::white(), .border = UIT::black(0.3f), .border_width = 1, .radius = UIT::px(KEY_SIZE / 2)});
    key->set_pointer_mode(PointerMode::ignore);
    key->pin({1, 1}, Vec2(UIT::px(2)), Vec2(UIT::px(KEY_SIZE)));
    Label* letter = add_label(*key, Text::plain("K"), 12, {0.15f, 0.12f, 0.1f});
    letter->set_face(FontFace::bold);
    letter->set_text_align(TextAlign::center);
}

void SpinFab::frame(float delta_s) {
    _time_s += delta_s;
    const GameNet* net = game_net_if_any(this);
    const auto* touch = tree()->service<TouchInput>();
    const bool wanted = net && net->is_online() && !(touch && touch->ui_active) && !GameUIState::blocks_gameplay(*tree()) &&
        !GameUIState::keys_held(*tree());
    set_shown(wanted);
    if (!wanted) return;
    // The chat grows when it opens: the button stands on it.
    float foot = UIT::px(FROM_BOTTOM);
    const auto* chat = tree()->first<Control>(id("chat_box"));
    const Gui* gui = tree()->service<Gui>();
    // Measured from the bottom edge: on a screen 1080 high with the chat's top at 700, at a scale
    // of 1, the foot is max(230, 380 + 10) = 390.
    if (chat && gui && chat->shown_on_screen()) foot = std::max(foot, gui->size().y - chat->screen_rect().y + UIT::px(GAP));
    // Goes from 0 to 1 and back within BOB_S: at 0.75 s the cosine is -1, so `up` is 1 and the
    // button stands 10 higher at 1.08 times its size.
    const float up = 0.5f - 0.5f * std::cos(_time_s * TAU / BOB_S);
    _button->pin({1, 1}, {-UIT::px(FROM_RIGHT), -foot - BOB_PX * up}, Vec2(UIT::px(SIZE)));
    _button->set_scale(1 + BOB_GROWS * up);
}
