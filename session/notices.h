// Turns what the server answers into short notices for the player. How they look is the toasts' business: they listen
// to `raised`.
#pragma once

#include "base/signal.h"
#include "base/text.h"
#include "records/messages/news.h"
#include "session/tally.h"

#include <string>
#include <vector>

class GameNet;

struct Notice {
    enum class Kind : uint8_t { info, success, warn, error, celebrate, event_tip } kind;
    Text text;
    Text title;            // of an event tip
    bool good = true;      // of an event tip
    float seconds = 5.5f;  // of an event tip
    bool refusal = false;  // of what the player has asked for
    Tally tally{};         // the text's numbers, where they add up
};

class Notices {
public:
    explicit Notices(GameNet& net) : _net(net) {}

    Signal<const Notice&> raised;

    void info(Text text) { raise({Notice::Kind::info, std::move(text)}); }
    void success(Text text) { raise({Notice::Kind::success, std::move(text)}); }
    void warn(Text text) { raise({Notice::Kind::warn, std::move(text)}); }
    void error(Text text) { raise({Notice::Kind::error, std::move(text)}); }
    void celebrate(Text text) { raise({Notice::Kind::celebrate, std::move(text)}); }
    void tally(Tally gained, Notice::Kind kind = Notice::Kind::success) {
        Text text = gained.text();
        raise({.kind = kind, .text = std::move(text), .tally = std::move(gained)});
    }
    void event_tip(Text title, Text body, bool good, float seconds = 5.5f);
    void refusal(const std::string& server_text);  // with a hint where there is one
    void line_lost();
    // What is asked for now stands before the player with its time left: a refusal names no second one.
    void wait_is_read();
    // One building is being removed here to be placed there: the player reads that it moved.
    void building_moves() { ++_lifted; }

    // What the player had before an answer came.
    struct Before {
        int64_t gold = 0;
        std::vector<ItemLine> inventory;
    };
    void for_action(Id op, const AnswerPatch& news, const Before& before);
    void for_box(const Before& before);
    void for_order(int64_t gold_spent, int64_t ship_gold, int on_the_way);
    void for_tool_change(Id previous_tool);
    void for_world_event(Id previous, Id current);
    void for_power_debt();
    void for_power_bill(const PowerBill& bill);
    void for_spoiled(const Answer& news);
    // What went on while the player was away. In the lobby it would be gone before he reads it, so it waits for the world.
    void for_absence(const Answer& news);
    void arrived();

private:
    void raise(const Notice& notice) { raised(notice); }
    void refuse(Notice::Kind kind, Text why) { raise({.kind = kind, .text = std::move(why), .refusal = true}); }
    GameNet& _net;
    Answer _missed;
    double _wait_read_until_s = 0;
    int _lifted = 0, _put_down = 0;  // buildings that move, until the server has answered both halves
};
