// A page has one thread that draws.
#include "engine/render/errands.h"

struct Errands::Work {};
std::unique_ptr<Errands> Errands::begin() { return nullptr; }
Errands::~Errands() = default;
Errands::Over Errands::run(Callback<void()>) { return nullptr; }
void Errands::help() {}
