/*
 * Plays named clips through one SoundPlayer child; the public calls differ only in clip and
 * volume.
 */
#include "game/ui_kit/ui_sfx.h"

#include "engine/resources/packaged.h"

UiSfx::UiSfx() : Node("UiSfx") { _player = add<SoundPlayer>("UiSfxPlayer"); }

void UiSfx::play(const char* name, float db) {
    const std::string path = std::string("assets/audio/ui/") + name + ".ogg";
    // A clip that is not packaged is passed over in silence.
    if (inside() && packaged().exists(path)) _player->play(load<Sound>(path), varied({.db = db}));
}
void UiSfx::play_click() { play("click", -6); }
void UiSfx::play_confirm() { play("confirm", -5); }
void UiSfx::play_error() { play("error", -4); }
void UiSfx::play_coins() { play("coins", -5); }
