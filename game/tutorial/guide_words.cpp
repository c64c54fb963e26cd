/*
 * Chooses the wording for a tutorial step from the quest and from what the player is doing.
 * guide_words() joins a title, a line and an instruction into the card and the spoken text;
 * window_words() gives one short line for a window. Both build translation keys from
 * quest.trigger, so a renamed trigger needs renamed keys.
 */
#include "game/tutorial/guide_words.h"

#include "rules/quest_texts.h"

namespace {

// Being near counts first; `plants` matters only when the pin is out of reach.
Text how_to_plant(const GuideMoment& moment) {
    if (moment.near) return "quest.tutorial.panel.tree_build";
    return moment.plants ? "quest.tutorial.panel.tree_here" : "quest.tutorial.panel.tree_far";
}

Text first_of(const Text& text, const char* otherwise) { return text.str().empty() ? Text(otherwise) : text; }

// First home, then the soil, then the seeds.
Text how_to_sow(const GuideMoment& moment) {
    if (!moment.home) return "quest.tutorial.panel.sow_home";
    if (moment.laid) return moment.builds ? "quest.tutorial.panel.sow_leave" : "quest.tutorial.panel.sow_seed";
    return moment.builds ? "quest.tutorial.panel.sow_lay" : "quest.tutorial.panel.sow";
}

}  // namespace

GuideWords guide_words(const Quest& quest, bool met, const GuideMoment& moment) {
    const Text title = first_of(QuestCatalog::localized_title(quest), met ? "quest.ui.guide" : "quest.tutorial.meet.title");
    // For the trigger "tree_chop" `now` is "quest.tutorial.tree_chop.grown", and its instruction
    // below adds "_hint".
    const std::string step = "quest.tutorial." + quest.trigger, now = step + ".grown";
    const bool fells = quest.trigger == "tree_chop" && moment.armed;
    const Text line = moment.grown
        ? Text(now)
        : first_of(QuestCatalog::localized_npc_line(quest), met ? "quest.ui.follow_arrow" : "quest.tutorial.panel.meet_welcome");
    const bool sows = quest.trigger == "sow", afoot = sows || quest.trigger == "tree_plant";
    // The first case that fits wins, so the order matters: driving hides any sowing or planting
    // advice, and an axe in hand goes before the general hint for what has grown. The quest's own
    // hint is left for when nothing else fits.
    const std::string how = (afoot && moment.drives
                                 ? Text(moment.home ? "err.no_puedes_sembrar_montado" : "quest.tutorial.arrive_plot.hint")
                                 : sows  ? how_to_sow(moment)
                                 : fells ? Text(moment.grown ? "quest.tutorial.panel.tree_fell" : "quest.tutorial.panel.tree_fell_later")
                                 : moment.grown           ? Text(now + "_hint")
                                 : afoot && moment.builds ? how_to_plant(moment)
                                                          : QuestCatalog::localized_hint(quest))
                                .str();
    // The body is rich text, so the line is escaped, while the spoken text stays as it is. With no
    // instruction the line itself is spoken.
    GuideWords words{title.str(), escape_markup(line.str()), how.empty() ? line.str() : how};
    // Steps that need only one thing show no count; progress 2 of 5 adds "  2/5".
    if (quest.need > 1) words.title += format_text("  %d/%d", {quest.progress, quest.need});
    // The instruction is escaped inside the colour tags, so only the tags added here act as
    // markup.
    if (!how.empty()) words.body += "\n[color=#8ED4FF]" + escape_markup(how) + "[/color]";
    return words;
}

// An untouched "buy_axe_tree" step reads as "buy_axe", and "land" and "plot_expand" have other
// keys until `ready`. If the resulting key has no translation, the quest's hint stands in.
Text window_words(const Quest& quest, bool ready) {
    std::string step = quest.trigger;
    if (step == "buy_axe_tree" && quest.progress < 1) step = "buy_axe";
    if (!ready && step == "land") step = "land_map";
    if (!ready && step == "plot_expand") step = "plot_expand_scroll";
    const std::string key = "quest.tutorial.panel." + step;
    return has_translation(key) ? Text(key) : QuestCatalog::localized_hint(quest);
}
