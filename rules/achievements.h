// Every badge of the game: what it counts, how it is called, where it is filed. The server decides progress and
// unlocking.
#pragma once

#include "base/text.h"
#include "records/quest.h"

#include <span>
#include <vector>

namespace AchievementCatalog {

enum class Category : uint8_t { granja, cultivos, comercio, parcela, vehiculos, bosque, animales, progreso, elite };
constexpr int CATEGORY_COUNT = 9;  // in the order in which they are shown

struct Achievement {
    Id id;
    std::string stat;  // the server's counter
    int64_t need;      // the count that unlocks it
    Category category;
    Text title, label, desc;  // the title is what a player may wear
    std::string icon;         // path in the packaged data
};

// Made at the first call and kept.
std::span<const Achievement> all_defs();
const Achievement* def_for(Id achievement);  // nullptr: no badge
Text category_label(Category);

struct Merged {
    const Achievement* def;
    int64_t progress;  // at least the need once unlocked
    bool unlocked;
    int64_t unlocked_at;  // unix seconds, 0 while locked
};
// All badges with what the server says of them; of two rows for one badge the later counts.
std::vector<Merged> merge_progress(std::span<const AchievementProgress> server_rows);

}  // namespace AchievementCatalog
