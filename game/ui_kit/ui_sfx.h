// The short sounds of windows and notices. One at a time: a new one cuts the former.
#pragma once

#include "engine/audio/sound_player.h"

class UiSfx : public Node {
public:
    UiSfx();
    void play_click();
    void play_confirm();
    void play_error();
    void play_coins();

private:
    void play(const char* name, float db);
    SoundPlayer* _player;
};
