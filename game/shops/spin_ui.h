// SpinUI: the prize wheel. The server decides and gives; here three reels turn towards it, and then the prize flies to
// where it is kept. A new spin waits until the reels rest. Whoever closes the window is told the result at once.
#pragma once

#include "game/shops/spin_reel.h"
#include "game/ui_kit/game_window.h"
#include "game/ui_kit/widgets.h"
#include "records/messages/news.h"

class SpinPrizes;
class SpinSfx;

class SpinUI : public GameWindow {
public:
    SpinUI();
    int bet() const;
    void next_bet();
    void spin(const std::string& force = "");  // force: for administrators who try it

private:
    void entering() override;
    void build(ColumnBox& body) override;
    void refresh() override;
    void on_open() override;
    void on_close() override;
    bool busy() const override { return _busy; }
    void remade() override { fit_machine(); }
    void build_machine(Node& under);
    void build_controls(ColumnBox& column);
    void build_message(Control& under);
    void add_close();
    void fit_machine();
    static void paint(Button* button, const Color& fill, const Color& hover, const Color& border, const Color& ink);
    void show_spins();
    void say(Text text, bool prize);

    void on_answer(const AnswerPatch& news);
    void give_up(Text why);
    void finish();

    int _bet = 0;
    bool _busy = false;    // asked, or the reels turn
    bool _synced = false;  // asked once for a spin that should be back by now
    uint32_t _number = 0;
    std::vector<std::string> _symbols;
    std::vector<SpinReward> _rewards;

    SpinReel* _reels[3] = {};
    std::string _last[3] = {"blank", "blank", "blank"};  // what they show, also on another screen
    SpinSfx* _sound;
    SpinPrizes* _prizes;
    Control* _machine = nullptr;
    Label *_count = nullptr, *_wait = nullptr, *_message = nullptr;
    ProgressBar* _bar = nullptr;
    Button *_bet_button = nullptr, *_spin_button = nullptr;
    Control *_admin = nullptr, *_said = nullptr;
    std::vector<Control*> _wide;  // as wide as each other
    bool _whole = false;          // the machine alone, without a window around it
};
