/*
 * A window over the lobby that asks the player to update: on the web by reloading the page,
 * elsewhere through the download page. When forced, it offers no way to put it off, neither by
 * button nor by escape. The constructor builds it, and ready() sets the focus and listens for the
 * key once the scene tree is there.
 */
#include "game/lobby/update_modal.h"

#include "engine/input/input.h"
#include "engine/scene/scene_tree.h"
#include "game/lobby/lobby_widgets.h"
#include "game/ui_kit/addresses.h"
#include "game/ui_kit/outside.h"

using outside::WEB;

UpdateModal::UpdateModal(const std::string& server_version, bool force) : GuiLayer(21, "UpdateModal"), _force(force) {
    auto* rows = add_lobby_modal(*this, 520);
    add_label(*rows, "ui.lobby.update.badge", 14, UIT::C_LOBBY_GOLD)->set_face(FontFace::bold);
    add_paragraph(*rows, "ui.lobby.update.title", 28, UIT::C_LOBBY_CREAM)->set_face(FontFace::headline);
    add_paragraph(*rows, WEB ? "ui.lobby.update.body_web" : "ui.lobby.update.body_native", 17, UIT::C_TEXT);
    // An unknown server version leaves the line out.
    if (!server_version.empty()) add_paragraph(*rows, {"ui.lobby.update.server", {server_version}}, 16, UIT::C_LOBBY_MUTED);
    auto* buttons = rows->add<RowBox>(UIT::px(12));
    if (!force) add_button(*buttons, "ui.lobby.update.later", ButtonLook::secondary, [this] { free(); });
    // Outside the web the button needs an address to open. Without one there is none, which is why
    // ready() tests _action.
    if (WEB || address_given(TILLBROOK_DOWNLOAD_PAGE))
        _action = add_button(*buttons, WEB ? "ui.lobby.update.reload" : "ui.lobby.update.download", ButtonLook::lobby, [] {
            if (WEB) outside::reload_page();
            else UIT::open_external_url(TILLBROOK_DOWNLOAD_PAGE);
        });
    for (Control* button : buttons->controls()) {
        button->set_grow(1);
        button->set_min_height(UIT::px(50));
        // The cast holds because add_button() alone fills this row; another kind of control must
        // not be added to it.
        static_cast<Button*>(button)->set_font_size(static_cast<float>(UIT::pxi(18)));
    }
}

void UpdateModal::ready() {
    if (_action) _action->focus();
    tree()->service<Input>()->listen(
        InputStage::early, this,
        [this](const InputEvent& event) {
        // Escape does the same as the button for later. When forced, the key is not taken and the
        // window stays.
        if (!event.is_press(Key::escape) || _force) return false;
        free();
        return true;
        },
        number());
}
