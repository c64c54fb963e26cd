// The player's tasks in the player's language. The server sends Spanish texts and names the deed that each step
// waits for; the translation tables have the texts of the deeds.
#pragma once

#include "base/text.h"
#include "records/quest.h"

#include <span>

namespace QuestCatalog {

inline constexpr int64_t DAILIES_EVERY_S = 86400;  // new ones at midnight of the server's unix time

// Empty when there is nothing to show.
Text localized_title(const Quest& quest);
Text localized_hint(const Quest& quest);
Text localized_npc_line(const Quest& quest);

// For the HUD: the active quest in one line, and up to two lines about unfinished daily ones.
Text progress_line(const Quest& active);
Text hint_line(const Quest& active);
std::string daily_summary(std::span<const Quest> dailies);
// When the next daily quests come, once all are done; else empty.
Text next_dailies(std::span<const Quest> dailies, double server_time);

bool is_festival_step(const Quest& quest);

// The quest panel as rich text.
std::string modal_bbcode(const Quest& active, std::span<const Quest> dailies);

}  // namespace QuestCatalog
