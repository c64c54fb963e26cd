// In the browser the page itself records and asks the player for it.
#include "engine/audio/microphone.h"

bool Microphone::open_device(const std::string&) { return false; }
bool Microphone::device_works() const { return false; }
void Microphone::take_samples() {}
void Microphone::close_device() {}
