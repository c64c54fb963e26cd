// Speech on its way between players: frames of 20 ms, one byte a sample.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

inline constexpr int VOICE_RATE = 32000, FRAME_SAMPLES = 640;

// G.711 mu-law
uint8_t to_ulaw(int sample);
int from_ulaw(uint8_t byte);

// Frames of 640 bytes, and of 1280 with 16 bits a sample. False for any other size.
bool read_voice_frame(std::string_view bytes, int16_t (&samples)[FRAME_SAMPLES]);

// Makes frames of what the microphone hears: without rumble and hiss, evenly loud, and none while nobody speaks.
class VoiceEncoder {
public:
    void begin();  // nothing from before gets into the first frame
    std::vector<std::string> hear(const std::vector<float>& samples, int rate, float gain);
    float peak() const { return _peak; }  // of the last frame, sent or not

private:
    void resample(float value, float step);
    std::string encode(const float* frame, float gain);

    std::vector<float> _waiting;  // at VOICE_RATE
    float _high_in = 0, _high_out = 0, _low = 0;
    float _sum = 0, _at = 0, _last = 0;
    int _count = 0;
    float _peak = 0;
    float _own_gain = 1;   // stays from one press to the next
    int _frames_left = 0;  // still sent although they are quiet
};
