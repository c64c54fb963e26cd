// MicTest: which microphone, and how it sounds: records three seconds, shows how loud it is, judges the loudest moment and
// plays it back. It ends when its page is left.
#pragma once

#include "game/ui_kit/widgets.h"

class Microphone;
class SoundPlayer;

class MicTest : public ColumnBox {
public:
    MicTest();

    void start_test();
    void stop_test();
    bool recording() const { return _left_s > 0; }
    const Text& said() const { return _status->text(); }
    float level() const { return _level; }

private:
    void ready() override;
    void fill_devices();  // those that there are now
    void frame(float delta_s) override;
    void hear(const std::vector<float>& samples);
    void judge();
    void play_back();
    void rest();

    DropDown* _devices;
    Button* _button;
    Label* _status;
    ProgressBar* _meter;
    Weak<SoundPlayer> _playing;
    std::vector<int16_t> _recorded;
    bool _seen = false;
    float _left_s = 0;  // above 0: it records
    float _level = 0, _loudest = 0;
    float _high_in = 0, _high_out = 0;
};
