// A page has one thread, and its browser makes the shaders.
#include "engine/render/rehearsal.h"

struct Rehearsal::Work {};
std::unique_ptr<Rehearsal> Rehearsal::begin() { return nullptr; }
Rehearsal::~Rehearsal() = default;
bool Rehearsal::over(const ShaderUse&) { return true; }
void Rehearsal::expect(const ShaderUse&) {}
