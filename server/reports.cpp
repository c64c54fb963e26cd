/*
 * Keeps crash, bug and review texts within a fixed room for each kind. Memory holds only keys and
 * sizes; the texts wait in _changes until store_changes writes them. stored may be called only
 * after that write succeeded, as it forgets them.
 */
#include "server/reports.h"

#include <algorithm>
#include <cstdio>

namespace {

constexpr const char* KINDS[] = {"crash", "bug", "review"};
constexpr size_t ROOM = 8 << 20;  // bytes, of each kind

}  // namespace

bool Reports::load(Store& store) {
    bool whole = true;
    for (const char* name : KINDS) {
        Kind& kind = _kinds[name];
        whole &= store.each(name, [&](const std::string& key, const std::string& text) {
            kind.kept.push_back({key, text.size()});
            kind.size += text.size();
        });
        // make_room drops from the front, so the oldest has to stand there.
        std::sort(kind.kept.begin(), kind.kept.end(), [](const Kept& a, const Kept& b) { return a.key < b.key; });
        make_room(name);
    }
    return whole;
}

void Reports::add(std::string_view name, double now, std::string text) {
    // By their time, in which several may come.
    char key[64];
    // At 1700000000.5 the third report gets "1700000000.500-000003". The padding lets keys sort as
    // text in the order of their coming.
    std::snprintf(key, sizeof key, "%.3f-%06lld", now, static_cast<long long>(++_last));
    const std::string kind_name(name);
    Kind& kind = _kinds[kind_name];
    kind.kept.push_back({key, text.size()});
    kind.size += text.size();
    _changes.push_back({kind_name, key, std::move(text)});
    make_room(kind_name);
}

void Reports::make_room(const std::string& name) {
    Kind& kind = _kinds[name];
    // `size` is the sum of what is kept, so above ROOM there is always a front to drop.
    while (kind.size > ROOM) {
        kind.size -= kind.kept.front().size;
        _changes.push_back({name, kind.kept.front().key, ""});
        kind.kept.pop_front();
    }
}

void Reports::store_changes(Store& store) const {
    for (const Change& change : _changes) {
        if (change.text.empty()) store.remove(change.kind, change.key);
        else store.put(change.kind, change.key, change.text);
    }
}

void Reports::stored() { _changes.clear(); }
