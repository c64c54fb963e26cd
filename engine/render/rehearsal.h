// Rehearsal: who draws in software makes the machine code of a shader when it first draws with it. That takes a tenth
// of a second, once; from then on it lies on the disk. Here two more contexts, each on a thread of its own, draw with each
// new shader first, into tiny pictures that nobody sees, and the game's own first time takes a few milliseconds.
#pragma once

#include "engine/render/shaders.h"

#include <memory>

class Rehearsal {
public:
    // Beside the context that is current; nullptr where there is no other thread for it.
    static std::unique_ptr<Rehearsal> begin();
    ~Rehearsal();

    bool over(const ShaderUse& use);    // if not, it comes next
    void expect(const ShaderUse& use);  // will be asked for soon: it comes when nothing else is to do

private:
    struct Work;
    explicit Rehearsal(std::unique_ptr<Work> work);
    std::unique_ptr<Work> _work;
};
