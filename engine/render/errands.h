// Errands: textures are made and filled by a thread of its own, in a context that shares them with the window's. Who draws
// in software copies each picture, into memory that the system first has to find: milliseconds for one.
#pragma once

#include "base/function.h"

#include <atomic>
#include <memory>

class Errands {
public:
    // Beside the context that is current.
    static std::unique_ptr<Errands> begin();
    ~Errands();  // what has not begun is left undone

    using Over = std::shared_ptr<const std::atomic<bool>>;
    // One after another. What was made may be bound here once it is over.
    Over run(Callback<void()> work);
    void help();  // each frame, with the window's context: does what waits where no other context was to be had

private:
    struct Work;
    explicit Errands(std::unique_ptr<Work> work);
    std::unique_ptr<Work> _work;
};

// At once where there is no such thread.
inline Errands::Over run_errand(Errands* errands, Callback<void()> work) {
    if (errands) return errands->run(std::move(work));
    work();
    return std::make_shared<std::atomic<bool>>(true);
}
