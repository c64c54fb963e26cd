// Microphone: the service that records what the player says, for as many as want to hear it. It is open only while
// somebody uses it and ten seconds longer. Without a device, as in driven clients, it hears what is spoken into it.
//
//   microphone->heard.connect(this, [this](const std::vector<float>& samples) { ... });   // all since the last frame
//   if (!microphone->use()) say_that_there_is_none();                                     // in every frame of need
#pragma once

#include "base/signal.h"
#include "engine/audio/audio.h"

#include <string>
#include <vector>

class Microphone : public Node {
public:
    static constexpr int RATE = 48000;
    static constexpr float REST_S = 10;

    explicit Microphone(AudioOutput kind = AudioOutput::device);
    ~Microphone() override;

    void choose(const std::string& device);  // one of microphone_names(); any other: the system's own choice
    bool use();                              // false: there is none, or it may not be used
    bool open() const { return _open; }
    Signal<const std::vector<float>&> heard;  // one channel

    // AudioOutput::memory
    void set_present(bool on) { _present = on; }
    void speak(SoundPtr words) {
        _words = std::move(words);
        _said = 0;
    }

private:
    void frame(float delta_s) override;
    void record(float delta_s);
    bool try_open();
    void close();

    // The device: microphone_desktop.cpp, microphone_web.cpp
    bool open_device(const std::string& name);  // "": the system's own choice
    bool device_works() const;
    void take_samples();
    void close_device();

    AudioOutput _kind;
    std::string _chosen;
    uint32_t _device = 0;
    float _need_s = 0, _retry_s = 0;
    bool _open = false, _present = true;
    std::vector<float> _samples;
    SoundPtr _words;
    double _said = 0;  // seconds
};
