// The name of a thing of the game ("seed_wheat", "building_barn_l1") in four bytes.
// An Id is the hash of its text; the text stays known, so that ids are saved, sent and sorted as text.
#pragma once

#include <compare>
#include <cstdint>
#include <functional>
#include <string_view>

struct Id {
    uint32_t hash = 0;  // 0: none, the id of the empty text

    constexpr bool operator==(const Id&) const = default;
    constexpr explicit operator bool() const { return hash != 0; }

    // The id of any text. Texts from outside are remembered up to a bound; beyond it, and for a text
    // whose hash belongs to another, the answer is the empty id.
    static Id of(std::string_view text);

    // The text that made this id, "" when nobody ever named it. Lives as long as the program.
    std::string_view text() const;
    const char* c_str() const;
};

constexpr uint32_t hash_text(std::string_view text) {
    if (text.empty()) return 0;
    uint32_t hash = 2166136261u;
    for (char c : text) hash = (hash ^ static_cast<uint8_t>(c)) * 16777619u;
    return hash ? hash : 1;
}

// Works in tables and in `switch (x.hash) { case id("seed_wheat").hash: ... }`.
consteval Id id(std::string_view text) { return Id{hash_text(text)}; }

// An id beside its text, for rows of catalogs: `{"seed_wheat", ...}`.
struct IdName {
    Id id;
    const char* text = "";
    constexpr IdName() = default;
    consteval IdName(const char* t) : id{hash_text(t)}, text(t) {}
    constexpr operator Id() const { return id; }
    constexpr bool operator==(const IdName& other) const { return id == other.id; }
};

// Makes a catalog's texts known before main begins: `static const RegisterIds names(ROWS, &Row::id);`
// A clash of two registered texts ends the program at its start, so it never leaves our hands.
void register_id(const char* text);
struct RegisterIds {
    template <class Rows, class Row> RegisterIds(const Rows& rows, IdName Row::*name) {
        for (const Row& row : rows) register_id((row.*name).text);
    }
    template <class Names> explicit RegisterIds(const Names& names) {
        for (const IdName& name : names) register_id(name.text);
    }
};

inline bool by_text(Id a, Id b) { return a.text() < b.text(); }

template <> struct std::hash<Id> {
    size_t operator()(Id id) const noexcept { return id.hash * 0x9E3779B97F4A7C15ull >> 16; }
};
