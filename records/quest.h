// The player's tasks and badges as the server reports them.
#pragma once

#include "base/json.h"

#include <string>

struct Quest {
    std::string quest_id;               // "tutorial" for the first steps
    std::string trigger;                // the deed that moves it on; names its translated texts
    Json slot;                          // only daily quests have one
    std::string title, hint, npc_line;  // the server's own texts, in Spanish
    bool completed = false;
    int32_t step = 0, total_steps = 0;
    int32_t progress = 0, need = 1;  // within the step
    std::string waypoint;            // where the guide's pin stands
    std::string spotlight_ui, spotlight_target;

    bool empty() const { return quest_id.empty() && trigger.empty() && title.empty(); }
    bool daily() const { return !slot.is_null(); }
    bool tutorial() const { return quest_id == "tutorial"; }
};
TB_RECORD(Quest);

struct AchievementProgress {
    Id id;
    int64_t progress = 0;
    bool unlocked = false;
    int64_t unlocked_at = 0;  // unix seconds
    int64_t need = 0;         // these may be missing: the catalog of achievements has them too
    std::string label, desc, title, icon;
};
TB_RECORD(AchievementProgress);
