// What clients and players write to whoever runs the town: "crash", "bug" and "review". Of each kind the newest are
// kept, as many as have room.
#pragma once

#include "server/store.h"

#include <deque>
#include <map>
#include <string>
#include <vector>

class Reports {
public:
    bool load(Store& store);
    void add(std::string_view kind, double now, std::string text);
    void store_changes(Store& store) const;
    void stored();  // they are on the disk

private:
    struct Kept {
        std::string key;
        size_t size;
    };
    struct Kind {
        std::deque<Kept> kept;  // the oldest first
        size_t size = 0;
    };
    struct Change {
        std::string kind, key, text;  // no text: it goes
    };
    void make_room(const std::string& kind);

    std::map<std::string, Kind, std::less<>> _kinds;
    std::vector<Change> _changes;
    int64_t _last = 0;
};
