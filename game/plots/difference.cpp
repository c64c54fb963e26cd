/*
 * Each new list stamps its keys with a new round number, so keys without that stamp are known to
 * have gone. The steps are then made afresh from what stands against what is wanted.
 */
#include "game/plots/difference.h"

void Difference::want(std::span<const WantedRow> rows) {
    ++_round;
    _steps.clear();
    size_t different = 0;
    for (const WantedRow& row : rows) {
        Thing& thing = _things[row.key];
        different += thing.round != _round;
        thing.round = _round;
        thing.wanted = row.revision;
        thing.row = row.row;
    }
    // With as many distinct keys in the list as in the table, nothing went and the search can be
    // left out.
    if (different < _things.size()) {
        for (auto it = _things.begin(); it != _things.end();) {
            const Thing& thing = it->second;
            if (thing.round == _round) {
                ++it;
            } else if (thing.standing) {
                _steps.push_back({it->first, -1});
                ++it;
            } else {
                it = _things.erase(it);  // wanted for a while, but never built
            }
        }
    }
    for (const WantedRow& row : rows) {
        const Thing& thing = _things.find(row.key)->second;
        // Of two rows with one key only the later still matches the stored place, so the key gets
        // one step at most.
        if (thing.row == row.row && thing.standing != thing.wanted) _steps.push_back({row.key, row.row});
    }
}

void Difference::did() {
    const Step step = _steps.front();
    _steps.pop_front();
    if (step.row < 0) _things.erase(step.key);
    else _things[step.key].standing = _things[step.key].wanted;
}

void Difference::put_off() {
    _steps.push_back(_steps.front());
    _steps.pop_front();
}
