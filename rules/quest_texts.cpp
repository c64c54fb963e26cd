/*
 * Chooses the wording of a quest and lays it out for the HUD and the quest panel. The localized
 * functions pick a translation key from the quest's kind, state and trigger, and fall back to the
 * server's text where the tables lack that key. The line and panel builders go through them, so a
 * quest reads the same in both places. Only the panel uses markup, and its texts are escaped
 * before the tags go round them.
 */
#include "rules/quest_texts.h"

#include <algorithm>

namespace QuestCatalog {
namespace {

constexpr int MOST_SUMMARY_LINES = 2, MOST_PANEL_DAILIES = 3;

constexpr const char* TITLE_COLOR = "#F5C842";
constexpr const char* PROGRESS_COLOR = "#5CE695";
constexpr const char* HINT_COLOR = "#8ED4FF";
constexpr const char* DAILIES_COLOR = "#FFB347";
constexpr const char* DAILY_COLOR = "#FFE082";
constexpr const char* MUTED_COLOR = "#8FA898";

// A missing translation shows the server's text instead of a bare key.
Text translated_or(const std::string& key, const std::string& server_text) {
    return has_translation(key) ? Text(key) : Text::plain(server_text);
}

bool contains(std::string_view text, std::string_view part) { return text.find(part) != std::string_view::npos; }

// The part is "title", "hint" or "npc_line".
Text quest_text(const Quest& quest, const std::string& part, const std::string& server_text, bool meets_guide) {
    // The order decides: a daily quest with a trigger never reaches the tutorial keys, and a
    // completed tutorial step gets its closing text even if it was about meeting the guide. A step
    // with no trigger that fits none of these keeps the server's text.
    if (quest.daily() && !quest.trigger.empty()) return translated_or("quest.daily." + quest.trigger + "." + part, server_text);
    if (quest.tutorial()) {
        if (quest.completed) return translated_or("quest.tutorial.done." + part, server_text);
        if (meets_guide || quest.trigger == "meet_npc") return translated_or("quest.tutorial.meet." + part, server_text);
        if (!quest.trigger.empty()) return translated_or("quest.tutorial." + quest.trigger + "." + part, server_text);
    }
    return Text::plain(server_text);
}

constexpr std::string_view ARROW = "→";

std::string without_arrows(std::string text) {
    // The search resumes one byte on, just past the ">" that took the arrow's place.
    for (size_t at = 0; (at = text.find(ARROW, at)) != std::string::npos; ++at) text.replace(at, ARROW.size(), ">");
    return text;
}

// Unfinished dailies that have a title, at most so many.
std::vector<const Quest*> open_dailies(std::span<const Quest> dailies, size_t most) {
    std::vector<const Quest*> open;
    for (const Quest& quest : dailies) {
        // Only quests that are shown count towards the limit, so finished or untitled ones at the
        // front do not use up a line.
        if (open.size() == most) break;
        if (!quest.completed && !localized_title(quest).str().empty()) open.push_back(&quest);
    }
    return open;
}

// The markup is built line by line from texts that are none.
std::string colored(const char* color, const std::string& text, bool bold = false) {
    // Escaping comes first and covers the text alone; done after the tags were added, it would
    // spoil them too, and left out, a bracket in a text could be read as a tag.
    const std::string inner = escape_markup(text);
    return "[color=" + std::string(color) + "]" + (bold ? "[b]" + inner + "[/b]" : inner) + "[/color]";
}

void add_line(std::string& text, const std::string& line) {
    // The break goes before a line, not after it, so the text neither begins nor ends with an
    // empty one.
    if (!text.empty()) text += '\n';
    text += line;
}

}  // namespace

// A server title that begins with "Habla" selects the meeting texts for a tutorial step, whatever
// its trigger; for the hint the word "guía" does so.
Text localized_title(const Quest& quest) { return quest_text(quest, "title", quest.title, quest.title.starts_with("Habla")); }

Text localized_hint(const Quest& quest) {
    const Text hint = quest_text(quest, "hint", quest.hint, contains(quest.hint, "guía"));
    const std::string shown = hint.str();
    // The arrow is looked for in the resolved text, as it may come from a translation or from the
    // server. If there is one, the result is finished text and no longer a key.
    return contains(shown, ARROW) ? Text::plain(without_arrows(shown)) : hint;
}

Text localized_npc_line(const Quest& quest) {
    const bool meets_guide = quest.trigger == "meet_npc" || contains(quest.npc_line, "guía");
    if (quest.tutorial() && quest.completed) return translated_or("quest.tutorial.done.npc_line", quest.npc_line);
    if (quest.tutorial() && meets_guide) return translated_or("quest.tutorial.meet.npc_line", quest.npc_line);
    if (quest.trigger.empty()) return Text::plain(quest.npc_line);
    return translated_or("quest.tutorial." + quest.trigger + ".npc_line", quest.npc_line);  // daily quests too
}

Text progress_line(const Quest& quest) {
    const Text title = localized_title(quest);
    // Without a title or a step count there would be only a bare "0/0" or a nameless counter, so
    // the line stays empty.
    if (quest.empty() || quest.completed || quest.total_steps <= 0 || title.str().empty()) return {};
    if (quest.need <= 1) return {"", "%s  ·  %d/%d", {title, quest.step, quest.total_steps}};
    // Step 2 of 5 with 3 of 10 done ends in "2/5  (3/10)"; a need of 1 or less drops the second
    // pair.
    return {"", "%s  ·  %d/%d  (%d/%d)", {title, quest.step, quest.total_steps, quest.progress, quest.need}};
}

Text hint_line(const Quest& quest) { return quest.empty() || quest.completed ? Text() : localized_hint(quest); }

std::string daily_summary(std::span<const Quest> dailies) {
    std::string lines;
    for (const Quest* quest : open_dailies(dailies, MOST_SUMMARY_LINES)) {
        std::string line = localized_title(*quest).str();
        if (quest->need > 1) line += format_text(" %d/%d", {quest->progress, quest->need});
        add_line(lines, line);
    }
    return lines;
}

Text next_dailies(std::span<const Quest> dailies, double server_time) {
    // An empty list gives no countdown either: any_of is false for it, so it has to be tested
    // separately.
    if (dailies.empty() || std::any_of(dailies.begin(), dailies.end(), [](const Quest& quest) { return !quest.completed; })) return {};
    // Seconds left, rounded up to whole minutes. At 80000 s into the day 6400 remain, which makes
    // 107 minutes, shown as (107 + 30) / 60 = 2 hours. From 90 minutes on hours are used, so the
    // hour text never has to say 1.
    const int64_t minutes = (DAILIES_EVERY_S - static_cast<int64_t>(server_time) % DAILIES_EVERY_S + 59) / 60;
    return minutes >= 90 ? Text("quest.ui.next_hours", {(minutes + 30) / 60}) : Text("quest.ui.next_minutes", {minutes});
}

bool is_festival_step(const Quest& quest) {
    // The server's title is matched with its capital letter, the localized one in lower case, so
    // either is enough.
    return contains(quest.title, "Festival") || contains(lower_case(localized_title(quest).str()), "festival");
}

std::string modal_bbcode(const Quest& active, std::span<const Quest> dailies) {
    std::string text;
    if (!active.empty() && !active.completed) {
        add_line(text, colored(TITLE_COLOR, tr("quest.ui.main"), true));
        add_line(text,
                 colored(TITLE_COLOR, localized_title(active).str(), true) + "  " +
                     colored(PROGRESS_COLOR, format_text("%d / %d", {active.step, std::max(1, active.total_steps)})));
        if (active.need > 1) add_line(text, colored(PROGRESS_COLOR, tr_format("quest.ui.progress", {active.progress, active.need})));
        if (const std::string hint = localized_hint(active).str(); !hint.empty()) add_line(text, colored(HINT_COLOR, "> " + hint));
    }
    const auto open = open_dailies(dailies, MOST_PANEL_DAILIES);
    if (!open.empty()) {
        // This break and the one from add_line together leave a blank line between the main quest
        // and the dailies.
        if (!text.empty()) text += '\n';
        add_line(text, colored(DAILIES_COLOR, tr("quest.ui.dailies"), true));
    }
    for (const Quest* quest : open) {
        // A need of 0 is shown as 1, so the counter never reads "0/0".
        add_line(text,
                 colored(DAILY_COLOR, "• " + localized_title(*quest).str()) + "  " +
                     colored(PROGRESS_COLOR, format_text("%d/%d", {quest->progress, std::max(1, quest->need)})));
        if (const std::string hint = localized_hint(*quest).str(); !hint.empty()) add_line(text, colored(HINT_COLOR, "  > " + hint));
    }
    return text.empty() ? colored(MUTED_COLOR, tr("quest.ui.empty")) : text;
}

}  // namespace QuestCatalog
