/*
 * Turns what players do into badges, daily tasks and gold for first times. count_deed raises a
 * counter in the account through reach, which hands out badges; then it pays for a first time,
 * moves the matching task on and finally reports the level, as the rewards may have raised it.
 * Tasks are renewed when the stored day number is out of date, and that is checked at the start of
 * a day, at each counted deed and when a profile is put together. Counters, badges and tasks all
 * live in the account, so they outlast the visit.
 */
#include "server/deeds.h"

#include "rules/achievements.h"
#include "rules/crops.h"
#include "rules/quest_texts.h"
#include "rules/trees.h"
#include "server/bag.h"
#include "server/guide.h"
#include "server/profile.h"
#include "server/requests.h"

#include <algorithm>

namespace {

// `deed` ties it all together: it is the counter's name, the trigger stored in the quest, and the
// end of its quest_id, as in "daily_sow".
struct Task {
    const char* deed;
    int need;
    int gold;
    const char* title;  // Spanish: players read their own language's text of the deed
    const char* hint;
};
// clang-format off
constexpr Task TASKS[] = {
    {"sow", 10, 60, "Siembra del día", "Siembra en tu parcela lo que más te guste."},
    {"harvest", 10, 80, "Cosecha del día", "Cosecha cultivos que ya estén listos."},
    {"tree_chop", 1, 100, "Leña para el invierno", "Tala árboles maduros con el hacha."},
    {"collect_fruit", 1, 70, "Fruta madura", "Recoge fruta de tus árboles."},
};
// clang-format on
constexpr size_t TASKS_A_DAY = 3;
constexpr int TASK_XP = 20;

struct First {
    std::string_view stat;
    const char* text;
    int gold;
};
// Paid when a counter leaves zero, so each stat pays once for an account.
constexpr First FIRSTS[] = {{"harvest", "¡Primera cosecha!", 50},
                            {"land", "¡Primera parcela!", 50},
                            {"building", "¡Primer edificio!", 50},
                            {"animal", "¡Primer animal!", 50},
                            {"animal_collect", "¡Primer producto!", 50}};

// A quest does not hold its gold, so the task is found again by its trigger. Null when a saved
// quest names a deed that TASKS does not have; move_tasks then pays no gold.
const Task* task_of(const Quest& quest) {
    for (const Task& task : TASKS)
        if (quest.trigger == task.deed) return &task;
    return nullptr;
}

// Wood can be planted and felled within minutes; fruit takes hours, so a grown tree must stand there already.
bool can_do(const Task& task, const Account& me, const Plot* plot) {
    if (!plot) return false;
    // The string_view makes this compare the text; two plain char pointers would compare
    // addresses.
    const bool fells = task.deed == std::string_view("tree_chop"), picks = task.deed == std::string_view("collect_fruit");
    if (!fells && !picks) return true;
    const auto& trees = plot->record.trees;
    // For felling, a lumber tree of any age will do; for picking, it must be a fruit tree that is
    // mature.
    const bool stands = std::any_of(trees.begin(), trees.end(), [&](const Tree& tree) {
        return TreeCatalog::is_fruit_kind(tree.tree_kind) == picks && (fells || tree.stage == TreeStage::mature);
    });
    // Without a lumber tree, felling is still possible for those whose level lets them plant one.
    return stands || (fells && me.level >= CropCatalog::seed_unlock_level(id("seed_tree")));
}

// New ones each day, not the same for everybody, and only what land, trees and level allow. Who came without land gets
// today's when the guide lets go of him. False: nothing new.
bool renew_tasks(Town& town, Account& me) {
    // Whole periods since second zero, so the number changes at the same moment for all players.
    const int64_t day = town.now_s() / QuestCatalog::DAILIES_EVERY_S;
    const bool same_day = me.tasks_day == day;
    // On the same day only an empty list is filled, and only once the guide is done. A new day
    // gets past this line even while the guide is at work.
    if (same_day && (!me.tasks.empty() || me.guide_step)) return false;
    std::vector<const Task*> possible;
    for (const Task& task : TASKS)
        if (can_do(task, me, town.own_plot(me))) possible.push_back(&task);
    // Without this, a player who can do none of the tasks would be saved again at each call. On a
    // new day the code goes on instead, so that yesterday's tasks are cleared even if none replace
    // them.
    if (same_day && possible.empty()) return false;
    me.tasks_day = day;
    me.tasks.clear();
    for (size_t i = 0; i < std::min(TASKS_A_DAY, possible.size()); ++i) {
        // Neighbouring entries from a start that moves with player and day. Player 5 on day 20000
        // with 4 possible tasks starts at 20005 % 4 = 1 and gets 1, 2 and 3. No task comes twice,
        // as no more are picked than there are.
        const Task& task = *possible[(static_cast<size_t>(me.user_id + day) + i) % possible.size()];
        me.tasks.push_back({.quest_id = std::string("daily_") + task.deed,
                            .trigger = task.deed,
                            .slot = static_cast<int>(i),
                            .title = task.title,
                            .hint = task.hint,
                            .step = 0,
                            .total_steps = 1,
                            .need = task.need});
    }
    town.keep(me);
    return true;
}

void renew_tasks_of(Town& town, Visitor& who) {
    if (!renew_tasks(town, *who.account)) return;
    AnswerPatch news;
    news.set(&Answer::daily_quests, who.account->tasks);
    who.say(Say::quest_ok, news);
}

void move_tasks(Town& town, Visitor& who, std::string_view deed, int64_t qty) {
    Account& me = *who.account;
    // Renewed first, so that a deed done just after the day has changed counts for the new tasks.
    renew_tasks_of(town, who);
    for (Quest& quest : me.tasks) {
        if (quest.completed || quest.trigger != deed) continue;
        // Stops at the need: 25 sown for a need of 10 shows 10. The minimum is taken in 64 bits,
        // before the value is narrowed.
        quest.progress = static_cast<int32_t>(std::min<int64_t>(quest.need, quest.progress + qty));
        quest.completed = quest.progress >= quest.need;
        AnswerPatch news;
        if (quest.completed) {
            const Task* task = task_of(quest);
            quest.step = 1;
            me.gold += task ? task->gold : 0;
            // Must come before xp and level are read below, or the answer would tell the old ones.
            earn_xp(who, TASK_XP);
            news.set(&Answer::gold_reward, int64_t(task ? task->gold : 0));
            news.set(&Answer::msg, "quest.daily." + quest.trigger + ".title");
        }
        news.set(&Answer::gold, me.gold);
        news.set(&Answer::xp, me.xp);
        news.set(&Answer::level, me.level);
        news.set(&Answer::daily_quests, me.tasks);
        who.say(Say::quest_ok, news);
        return;
    }
}

void earn_badges(Town& town, Visitor& who, std::string_view stat, int64_t count) {
    Account& me = *who.account;
    ProgressBatch batch;
    for (const auto& badge : AchievementCatalog::all_defs()) {
        // Owned badges are left out, so none is earned or announced twice.
        if (badge.stat != stat || me.badges.find(badge.id)) continue;
        Patch<AchievementProgress> row;
        row.set(&AchievementProgress::id, badge.id);
        row.set(&AchievementProgress::progress, std::min(count, badge.need));
        batch.achievements.push_back(std::move(row));
        if (count < badge.need) continue;
        // Being in this map is what makes a badge owned; the value is the moment, which add_deeds
        // tells as unlocked_at.
        me.badges[badge.id] = town.now_s();
        Patch<AchievementUnlocked> news;
        news.set(&AchievementUnlocked::achievement, badge.id);
        news.set(&AchievementUnlocked::label, badge.label.str());
        news.set(&AchievementUnlocked::desc, badge.desc.str());
        news.set(&AchievementUnlocked::title, badge.title.str());
        // Keeps what follows the last slash: "a/b/c.png" becomes "c.png". Without a slash, rfind
        // gives npos, which wraps to 0 when 1 is added, and the whole text stays.
        news.set(&AchievementUnlocked::icon, badge.icon.substr(badge.icon.rfind('/') + 1));
        news.set(&AchievementUnlocked::need, badge.need);
        who.say(Say::achievement_unlocked, news);
    }
    if (!batch.achievements.empty()) who.say(Say::achievement_progress, batch);
}

std::string title_of(const Account& me) {
    const auto* badge = AchievementCatalog::def_for(me.title_badge);
    return badge ? badge->title.str() : "";
}

// An empty item_id passes both checks and takes the title off.
Refused equip_title(Town& town, Visitor& visitor, const OfItem& asked) {
    Account& me = *visitor.account;
    if (asked.item_id && !AchievementCatalog::def_for(asked.item_id)) return "insignia desconocida";
    if (asked.item_id && !me.badges.find(asked.item_id)) return "aún no desbloqueada";
    me.title_badge = asked.item_id;
    town.keep(me);
    AnswerPatch news;
    news.set(&Answer::title_badge, me.title_badge);
    news.set(&Answer::title_label, title_of(me));
    visitor.say(Say::title_equipped, news);
    return "";
}

Refused ceremony_done(Town& town, Visitor& visitor, const CeremonyDone& asked) {
    // Only ever rises, so a late message with an older number changes nothing.
    visitor.account->ach_ceremony_v = std::max(visitor.account->ach_ceremony_v, asked.ach_ceremony_v);
    town.keep(*visitor.account);
    return "";
}

}  // namespace

void reach(Town& town, Visitor& who, std::string_view stat, int64_t value) {
    int64_t& count = who.account->deeds[Id::of(stat)];
    // Counters do not go down, and a value reached before ends here, with no saving and no look at
    // the badges.
    if (count >= value) return;
    count = value;
    town.keep(*who.account);
    earn_badges(town, who, stat, value);
}

void count_deed(Town& town, Visitor& who, std::string_view stat, int64_t qty) {
    if (qty <= 0) return;
    Account& me = *who.account;
    // Read before reach raises the counter, since the loop below must know whether this was the
    // first time.
    const int64_t before = me.deeds[Id::of(stat)];
    reach(town, who, stat, before + qty);
    for (const First& first : FIRSTS) {
        if (before > 0 || first.stat != stat) continue;
        me.gold += first.gold;
        AnswerPatch news;
        news.set(&Answer::gold, me.gold);
        news.set(&Answer::gold_reward, int64_t(first.gold));
        news.set(&Answer::msg, std::string(first.text));
        who.say(Say::milestone_ok, news);
    }
    move_tasks(town, who, stat, qty);
    reach(town, who, "level", me.level);
}

void begin_day(Town& town) {
    for (const auto& visitor : town.visitors)
        if (visitor->line && visitor->account) renew_tasks_of(town, *visitor);
}

void add_deeds(Town& town, Account& me, AnswerPatch& news) {
    std::vector<AchievementProgress> rows;
    for (const auto& badge : AchievementCatalog::all_defs()) {
        const int64_t* earned = me.badges.find(badge.id);
        const int64_t* count = me.deeds.find(Id::of(badge.stat));
        // An owned badge shows its full need, whatever the counter says. Otherwise the counter is
        // capped: with a need of 100, a count of 40 shows 40 and one of 130 shows 100.
        rows.push_back({.id = badge.id,
                        .progress = earned ? badge.need
                            : count        ? std::min(*count, badge.need)
                                           : 0,
                        .unlocked = earned != nullptr,
                        .unlocked_at = earned ? *earned : 0,
                        .need = badge.need});
    }
    news.set(&Answer::achievements, std::move(rows));
    news.set(&Answer::ach_ceremony_v, me.ach_ceremony_v);
    news.set(&Answer::title_badge, me.title_badge);
    news.set(&Answer::title_label, title_of(me));
    // Comes before the tasks are put in the news, so that the profile carries today's. The result
    // can be ignored, as the list is sent either way.
    renew_tasks(town, me);
    news.set(&Answer::daily_quests, me.tasks);
    news.set(&Answer::active_quest, guide_quest(town, me));
}

void add_achievements(Requests& requests) {
    requests.on(Ask::equip_title, &equip_title);
    requests.on(Ask::ach_ceremony_done, &ceremony_done);
}
