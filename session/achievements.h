// The player's badges as the server reports them, and the title that the player wears.
#pragma once

#include "base/signal.h"
#include "records/messages/news.h"

#include <string>
#include <vector>

class GameNet;

class Achievements {
public:
    explicit Achievements(GameNet& net) : _net(net) {}

    // Read freely; only the session writes.
    std::vector<AchievementProgress> achievements;
    int ach_ceremony_v = 0;  // the newest unlocking ceremony that was shown to this account
    Id title_badge;          // the achievement whose title is worn
    std::string title_label;

    void equip_title(Id achievement_id);
    void send_ach_ceremony_done(int version);

    Signal<const std::vector<AchievementProgress>&> achievements_changed;
    Signal<const AchievementUnlocked&> achievement_unlocked;
    Signal<Id, const std::string&> title_changed;
    Signal<> catch_up;  // the world stands: show what was unlocked meanwhile

    // --- For the session itself ---
    void start();
    void apply_profile(AnswerPatch& news);
    void reset();

private:
    void on_unlocked(const Patch<AchievementUnlocked>& news);
    void on_progress(const ProgressBatch& news);
    void set_title(const Id* badge, const std::string* label);
    GameNet& _net;
};
