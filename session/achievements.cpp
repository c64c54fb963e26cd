/*
 * Keeps the list of badges and the worn title in step with what the server sends, and signals each
 * change to whoever shows them. start hooks up the news, apply_profile takes the state that comes
 * with a profile, and unlocks and progress then alter single rows. Title changes that the server
 * sends pass through set_title, while equip_title only asks and changes nothing here.
 */
#include "session/achievements.h"

#include "records/messages/requests.h"
#include "session/game_net.h"
#include "session/line.h"

#include <algorithm>

void Achievements::start() {
    _net.line.on(Say::achievement_unlocked, [this](const Patch<AchievementUnlocked>& news) { on_unlocked(news); });
    _net.line.on(Say::achievement_progress, [this](const Patch<ProgressBatch>& news) { on_progress(news.value); });
    // Both parts are handed over whether they were sent or not, so this news replaces the whole
    // title, and empty values take it off.
    _net.line.on(Say::title_equipped, [this](const AnswerPatch& news) { set_title(&news.value.title_badge, &news.value.title_label); });
}

void Achievements::apply_profile(AnswerPatch& news) {
    if (news.take(&Answer::achievements, achievements)) achievements_changed(achievements);
    // The number never falls: if ceremony 3 was noted here and the profile still says 2, it stays
    // 3.
    ach_ceremony_v = std::max(ach_ceremony_v, news.value.ach_ceremony_v);
    set_title(news.get(&Answer::title_badge), news.get(&Answer::title_label));
}

void Achievements::set_title(const Id* badge, const std::string* label) {
    // A null pointer means that this part was not told and stays as it is. With neither told, no
    // signal goes out.
    if (!badge && !label) return;
    if (badge) title_badge = *badge;
    if (label) title_label = *label;
    title_changed(title_badge, title_label);
}

void Achievements::on_unlocked(const Patch<AchievementUnlocked>& news) {
    const AchievementUnlocked& said = news.value;
    // The news may carry a title alone, and then the list is left untouched.
    if (said.achievement) {
        const auto row = std::find_if(achievements.begin(), achievements.end(),
                                      [&](const AchievementProgress& a) { return a.id == said.achievement; });
        if (row != achievements.end()) {
            row->unlocked = true;
            // Without a known goal, the progress that was counted so far stays.
            if (row->need > 0) row->progress = row->need;
        } else {
            // A badge that the list lacks is built from the news itself, as already complete.
            // Without a label its id is shown.
            achievements.push_back({.id = said.achievement,
                                    .progress = said.need,
                                    .unlocked = true,
                                    .need = said.need,
                                    .label = news.has(&AchievementUnlocked::label) ? said.label : std::string(said.achievement.text()),
                                    .desc = said.desc,
                                    .title = said.title,
                                    .icon = said.icon});
        }
        achievements_changed(achievements);
    }
    set_title(news.get(&AchievementUnlocked::title_badge), news.get(&AchievementUnlocked::title_label));
    // Comes last, so that listeners find the list and the title already up to date.
    if (said.achievement) achievement_unlocked(said);
}

void Achievements::on_progress(const ProgressBatch& news) {
    bool any = false;
    for (const Patch<AchievementProgress>& told : news.achievements) {
        if (!told.value.id) continue;
        any = true;
        // Only rows already in the list are changed, and only if a progress was sent. Whether a
        // badge is unlocked is not decided here.
        for (AchievementProgress& row : achievements)
            if (row.id == told.value.id) told.take(&AchievementProgress::progress, row.progress);
    }
    if (any) achievements_changed(achievements);
}

void Achievements::reset() {
    achievements.clear();
    ach_ceremony_v = 0;
    title_badge = {};
    title_label.clear();
}

void Achievements::equip_title(Id achievement_id) { _net.line.send(Ask::equip_title, {achievement_id}); }
void Achievements::send_ach_ceremony_done(int version) {
    // Each version is reported once: after 3 was sent, 3 and 2 are ignored and 4 goes out. It is
    // noted before sending, so a repeated call stays quiet.
    if (version < 1 || version <= ach_ceremony_v) return;
    ach_ceremony_v = version;
    _net.line.send(Ask::ach_ceremony_done, {version});
}
