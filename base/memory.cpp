#include "base/memory.h"

#include "base/time.h"

#include <cstdlib>
#ifdef __GLIBC__
#include <malloc.h>

#include <mutex>

namespace {
constexpr int OWN_PAGES_FROM = 128 << 10;  // blocks of this size are pages of their own, as the library has it
std::mutex fresh_lock;
int fresh = 0;
}  // namespace

void keep_unused_memory() { mallopt(M_TRIM_THRESHOLD, 256 << 20); }
void give_back_unused_memory() { malloc_trim(0); }

FreshPages::FreshPages() {
    std::lock_guard guard(fresh_lock);
    if (fresh++) return;
    static int64_t trimmed_ms = 0;
    if (const int64_t now = time_ms(); now - trimmed_ms > 500) {
        malloc_trim(0);  // else it would take what is kept; it takes some ms, and soon after there is little more
        trimmed_ms = now;
    }
    mallopt(M_MMAP_THRESHOLD, 32000);
}
FreshPages::~FreshPages() {
    std::lock_guard guard(fresh_lock);
    if (--fresh == 0) mallopt(M_MMAP_THRESHOLD, OWN_PAGES_FROM);
}
#else
void keep_unused_memory() {}
void give_back_unused_memory() {}
FreshPages::FreshPages() = default;
FreshPages::~FreshPages() = default;
#endif
