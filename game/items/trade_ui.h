// TradeUI: barter with somebody who stands beside the player, and gifts. The server runs the trade; what is shown is its
// word, but for the own side's last change, which holds until its echo has come.
#pragma once

#include "game/common/has_page.h"
#include "game/ui_kit/game_window.h"
#include "records/messages/news.h"

class NumberField;

class TradeUI : public GameWindow, public HasPage {
public:
    enum class Mode : uint8_t { none, pick, invite, trade, gift };
    TradeUI();

    bool try_open_near_player();  // true: the key was used, if only to say that nobody is near
    Mode mode() const { return _mode; }

    // --- what one does here; buttons and pages call the same ---
    void invite();
    void accept();
    void offer(Id item, int64_t change);  // so many more, or fewer, within what is held
    void set_gold(int64_t gold);
    void confirm();
    void send_gift();
    void close_by_key() override;  // takes leave of the other side
    void close_by_button() override { close_by_key(); }

    const char* page_name() const override { return "trade"; }
    Json page_snapshot() override;
    void page_deed(const PageDeed& deed) override;

private:
    void entering() override;
    void ready() override;
    const RemotePlayer* nearest_player(float within_m) const;
    bool open_by_key() override { return try_open_near_player(); }
    void build(ColumnBox& body) override;
    void refresh() override;
    void on_close() override;
    void show_mode(Mode mode);
    void end(const Text& why);
    Task ask_after(Weak<GameWindow> tour);

    void on_event(Id op, const TradeNews& news);
    void on_update(const TradeNews& news);
    void on_refusal(const std::string& text);
    void take_back_asked();

    void build_pick(ColumnBox& body);
    void build_invitation(ColumnBox& body);
    void build_trade(ColumnBox& body);
    void build_gift(ColumnBox& body);
    void build_gold(ColumnBox& column);
    void push_offer();
    void send_offer();
    bool has_seen() const;
    bool may_confirm() const;
    bool must_look_again();

    Mode _mode = Mode::none, _built = Mode::none;
    int64_t _partner = 0;
    std::string _name;
    std::string _gift_for;  // whose gift is on its way
    Text _asked;            // what was said on inviting, until the server has sent it on
    bool _asks_later = false;
    std::vector<ItemLine> _mine, _theirs;
    int64_t _my_gold = 0, _their_gold = 0;
    bool _gold_held = false;  // more was typed than there is, or no number
    bool _i_confirmed = false, _they_confirmed = false;
    bool _agrees = false;   // once the server knows the sum just typed, and if the other side is still the same
    bool _unsent = false;   // the own side has changed since it was last sent
    int _echoes_due = 0;    // sent and not answered
    double _theirs_at = 0;  // when the other side last changed
    double _sent_at = 0;

    ColumnBox* _content = nullptr;
    ColumnBox *_my_list = nullptr, *_their_list = nullptr, *_bag = nullptr;
    Label *_my_title = nullptr, *_their_title = nullptr, *_status = nullptr;
    NumberField* _gold = nullptr;
    Button* _confirm = nullptr;
};
