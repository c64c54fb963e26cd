// GameUIState: whether the game's own keys rest because a window has the player's attention, and which pointer fits
// the moment. It keeps nothing: every answer is made from the nodes that are there.
#pragma once

#include "engine/gui/gui.h"

class SceneTree;

namespace GameUIState {

// Asked several times a frame; only windows that are open are looked at.
bool blocks_gameplay(SceneTree& tree);
bool keys_held(SceneTree& tree);  // by somebody who HoldsKeys, such as build mode
bool in_login_scene(SceneTree& tree);

MouseMode fitting_mouse_mode(SceneTree& tree);
void restore_mouse_mode(SceneTree& tree);  // after a window has marked itself closed

// Of those in a group that are on the screen, the one that lies on top; nullptr: there is none.
const Control* uppermost(SceneTree& tree, Id group);

// A fresh press of X while nobody types.
bool is_close_ui_pressed(const InputEvent& event, const Gui* gui = nullptr);

}  // namespace GameUIState
