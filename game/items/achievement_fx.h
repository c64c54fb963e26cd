// AchievementUnlockFX: a card for each badge that the player earns, one after the other, when no window is open. On entering
// the world it also shows once what was earned while nobody looked. A service; a click ends the card that shows.
#pragma once

#include "engine/gui/gui_layer.h"
#include "engine/input/input.h"
#include "records/messages/news.h"

#include <deque>
#include <set>

class ColorRect;
class Label;
class Panel;
class Picture;

class AchievementUnlockFX : public GuiLayer {
public:
    AchievementUnlockFX();

    struct Card {
        Id badge;
        Text title, about;
        std::string icon;       // packaged path
        bool catch_up = false;  // shorter, and says how many follow
        bool force = false;     // shown whatever was seen before
    };
    void enqueue(Card card);
    void set_user(int64_t user_id);
    void debug_show_sample();

private:
    void enter() override;
    void build(bool small);
    void earned(const AchievementUnlocked& news);
    void catch_up();
    bool must_wait() const;
    Task play();
    void load_seen();
    void save_seen();
    void ceremony_done();

    std::deque<Card> _queue;
    std::set<std::string, std::less<>> _seen;  // sorted, as the file keeps them
    std::set<Id, bool (*)(Id, Id)> _queued{by_text};
    int64_t _user = 0;
    int _ceremony = 0;  // the newest that this player has had
    bool _seen_changed = false, _skip = false;
    float _made_for = 0;           // size of the interface
    ColorRect* _ground = nullptr;  // dims what lies behind
    Panel* _panel = nullptr;
    Picture* _icon = nullptr;
    Label *_title = nullptr, *_about = nullptr, *_hint = nullptr;
};
