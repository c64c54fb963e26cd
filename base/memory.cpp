#include "base/memory.h"

#include <cstdlib>
#ifdef __GLIBC__
#include <malloc.h>
#include <unistd.h>

#include <atomic>
#include <climits>
#include <cstdio>
#include <mutex>
#include <thread>
#include <utility>

namespace {
// Blocks of this size are pages of their own. To give pages back stops every thread for a moment, on some machines for a
// millisecond, hence only the largest.
constexpr int OWN_PAGES_FROM = 384 << 10;
constexpr int OWN_PAGES = 32000, MOST_HELD = 3000;
std::mutex fresh_lock;
int fresh = 0;
void* held = nullptr;  // each names the next one
}  // namespace

void keep_unused_memory() {
    mallopt(M_TRIM_THRESHOLD, 256 << 20);
    mallopt(M_MMAP_THRESHOLD, OWN_PAGES_FROM);
}
void fetch_memory(int mb) {
    const size_t size = size_t(mb) << 20, page = static_cast<size_t>(sysconf(_SC_PAGESIZE));
    mallopt(M_MMAP_THRESHOLD, INT_MAX);  // where others take theirs from, no pages of its own
    auto* block = static_cast<volatile char*>(std::malloc(size));
    mallopt(M_MMAP_THRESHOLD, OWN_PAGES_FROM);
    if (!block) return;
    std::thread([=] {
        for (size_t at = 0; at < size; at += page) block[at] = 0;
        std::free(const_cast<char*>(block));
    }).detach();
}
void give_back_unused_memory(int grown_mb) {
    static std::atomic<int> left_mb = 0;
    if (grown_mb && memory_mb() < left_mb + grown_mb) return;
    malloc_trim(0);
    left_mb = memory_mb();
}
int memory_mb() {
    long total = 0, resident = 0;
    if (std::FILE* file = std::fopen("/proc/self/statm", "r")) {
        if (std::fscanf(file, "%ld %ld", &total, &resident) != 2) resident = 0;
        std::fclose(file);
    }
    return static_cast<int>(resident * sysconf(_SC_PAGESIZE) / (1 << 20));
}

FreshPages::FreshPages() {
    std::lock_guard guard(fresh_lock);
    if (fresh++) return;
    mallopt(M_MMAP_THRESHOLD, OWN_PAGES);
    // Blocks that are free would be taken first, so they are held meanwhile: until one comes that is pages of its own.
    for (int i = 0; i < MOST_HELD; ++i) {
        void* block = std::malloc(OWN_PAGES);
        if (!block) break;
        *static_cast<void**>(block) = std::exchange(held, block);
        // Pages have more room than was asked for; another library, such as one that looks for faults, gives just that.
        if (const size_t room = malloc_usable_size(block); room == OWN_PAGES || room > OWN_PAGES + 256) break;
    }
}
FreshPages::~FreshPages() {
    std::lock_guard guard(fresh_lock);
    if (--fresh) return;
    while (held) std::free(std::exchange(held, *static_cast<void**>(held)));
    mallopt(M_MMAP_THRESHOLD, OWN_PAGES_FROM);
}
#else
void keep_unused_memory() {}
void fetch_memory(int) {}
void give_back_unused_memory(int) {}
int memory_mb() { return 0; }
FreshPages::FreshPages() = default;
FreshPages::~FreshPages() = default;
#endif
