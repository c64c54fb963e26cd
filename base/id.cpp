/*
 * Keeps the texts of ids in a hash table with linear probing, searched by hash alone. Reading
 * takes no lock, adding does. As entries stay put and are never freed, the texts handed out stay
 * valid. One hash holds one text, the first to come, so Id::of and register_id compare the text
 * they get back.
 */
#include "base/id.h"

#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <mutex>

namespace {

// An open table of text pointers that readers walk without a lock. Entries are never removed.
constexpr uint32_t SLOTS = 1u << 18;
// At least half the slots stay empty, so that find always meets one and ends.
constexpr uint32_t MOST_IDS = SLOTS / 2;
constexpr size_t LONGEST_FOREIGN = 128;

struct Entry {
    uint32_t hash;
    uint32_t length;
    char text[1];
};

std::atomic<const Entry*> g_slots[SLOTS];
std::mutex g_writing;
uint32_t g_count = 0;

// The shift leaves the upper 18 bits, one number for each of the 2^18 slots.
uint32_t place_of(uint32_t hash) { return (hash * 0x9E3779B1u) >> 14; }

const Entry* find(uint32_t hash, uint32_t* free_slot = nullptr) {
    for (uint32_t i = place_of(hash);; i = (i + 1) % SLOTS) {
        const Entry* entry = g_slots[i].load(std::memory_order_acquire);
        if (!entry) {
            if (free_slot) *free_slot = i;
            return nullptr;
        }
        if (entry->hash == hash) return entry;
    }
}

const Entry* add(std::string_view text, uint32_t hash) {
    std::lock_guard lock(g_writing);
    uint32_t slot = 0;
    // Another thread may have added the hash since the search without the lock.
    if (const Entry* there = find(hash, &slot)) return there;
    if (g_count >= MOST_IDS) return nullptr;
    ++g_count;
    // The one character in Entry already makes room for the closing zero.
    auto* entry = static_cast<Entry*>(std::malloc(sizeof(Entry) + text.size()));
    entry->hash = hash;
    entry->length = static_cast<uint32_t>(text.size());
    std::memcpy(entry->text, text.data(), text.size());
    entry->text[text.size()] = 0;
    // Stored last, with release: a reader that loads the pointer sees the whole entry.
    g_slots[slot].store(entry, std::memory_order_release);
    return entry;
}

}  // namespace

Id Id::of(std::string_view text) {
    if (text.empty()) return {};
    const uint32_t hash = hash_text(text);
    const Entry* entry = find(hash);
    if (!entry) {
        // Only new texts are bounded; a longer one that was registered is found above.
        if (text.size() > LONGEST_FOREIGN) return {};
        entry = add(text, hash);
    }
    if (!entry || std::string_view(entry->text, entry->length) != text) return {};
    return Id{hash};
}

std::string_view Id::text() const {
    if (!hash) return {};
    const Entry* entry = find(hash);
    return entry ? std::string_view(entry->text, entry->length) : std::string_view();
}

const char* Id::c_str() const {
    if (!hash) return "";
    const Entry* entry = find(hash);
    return entry ? entry->text : "";
}

void register_id(const char* text) {
    if (!*text) return;
    const Entry* entry = add(text, hash_text(text));
    // A text registered twice passes; another text with its hash, or a full table, ends the
    // program.
    if (!entry || std::strcmp(entry->text, text) != 0) {
        std::fprintf(stderr, "ids \"%s\" and \"%s\" have the same hash: rename one\n", text, entry ? entry->text : "(table full)");
        std::abort();
    }
}
