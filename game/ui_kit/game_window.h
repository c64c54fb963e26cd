// GameWindow: what every window of the game is derived from. It brings the dimmed ground, the frame with title and
// close button, the close key, the pointer, the opening, and one refresh a frame however many signals came.
//
//   class StorageUI : public GameWindow {
//   public:
//       StorageUI() : GameWindow("StorageUI", {.title = "ui.storage.title", .width = 720}) {}
//   private:
//       void build(ColumnBox& body) override;             // once, when it is first opened
//       void refresh() override;                          // fills in what the session knows now
//       void on_open() override { refresh_on(game_net(this).profile.gold_changed); }
//   };
//   scene->add<StorageUI>()->open();
//
// A window stays in its scene, hidden while closed, unless `once` is set. Sizes of the plan are design pixels.
#pragma once

#include "game/common/blocks_gameplay.h"
#include "game/common/tutorial_targets.h"
#include "game/ui_kit/uit.h"

struct WindowPlan {
    Text title;                     // empty: no title row, build() makes its own
    std::string icon;               // a HUD key, before the title
    float width = 480, height = 0;  // of the frame; 0: as its content needs, never beyond the screen
    int layer = 22;                 // higher ones lie on top
    bool dimmed = true;             // what lies behind is darker, and a press there does not reach it
    bool close_on_ground = false;   // such a press closes the window
    bool closable = true;           // X and the close button
    Key own_key = Key::none;        // also closes it: the key that opened it
    bool once = false;              // freed when closed
};

class GameWindow : public GuiLayer, public BlocksGameplay, public TutorialTargets {
public:
    GameWindow(std::string name, WindowPlan plan);

    void open();  // again while open: only refreshes
    void close();
    bool is_open() const { return _open; }
    void refresh_soon();  // at the end of this frame, once
    void set_title(Text title);

    Signal<> opened, closed;

    bool blocks_gameplay() const override { return _open; }
    void close_by_key() override { close(); }

protected:
    virtual void build(ColumnBox& body) = 0;
    virtual void refresh() {}
    virtual void on_open() {}  // before the first refresh of this opening
    virtual void on_close() {}

    // Refreshes whenever the signal is told. Connecting twice is fine.
    template <class... Args> void refresh_on(Signal<Args...>& signal) {
        if (!signal.connected(this)) signal.connect(this, [this](Args...) { refresh_soon(); });
    }

    Panel& frame_panel() { return *_frame; }
    ColumnBox& body() { return *_body; }

    void leave_tree() override;

private:
    void make();
    void make_title_row(ColumnBox& rows);
    void fit();
    bool key(const InputEvent& event);

    WindowPlan _plan;
    Panel* _frame = nullptr;
    ColumnBox* _body = nullptr;
    Label* _title = nullptr;
    ConnectionId _listening = 0;
    bool _open = false, _refresh_due = false;
};
