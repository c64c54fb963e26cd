// GameWindow: what every window of the game is derived from. It brings the dimmed ground, the frame with title and
// close button, the close key, the pointer, the opening, and one refresh a frame however many signals came.
//
//   class StorageUI : public GameWindow {
//   public:
//       StorageUI() : GameWindow("StorageUI", {.title = "ui.storage.title", .width = 720}) {}
//   private:
//       void build(ColumnBox& body) override;             // once, when it is first opened
//       void refresh() override;                          // fills in what the session knows now
//   };
//   scene->add<StorageUI>();                              // and open_window(this, "StorageUI", {...}) from anywhere
//
// While open it refreshes after all news of the session, once a frame; other signals are added with refresh_on. With an
// own key or touch button in its plan it opens and closes itself.
//
// A window stays in its scene, hidden while closed, unless `once` is set. Sizes of the plan are design pixels.
// Another size of the screen, or another language, makes its controls anew, at once while it is open: build() then runs again.
#pragma once

#include "game/common/blocks_gameplay.h"
#include "game/common/openings.h"
#include "game/common/tutorial_targets.h"
#include "game/program_services/touch_input.h"
#include "game/ui_kit/uit.h"

struct WindowPlan {
    Text title;                                // empty: no title row, build() makes its own
    std::string icon;                          // a HUD key, before the title
    float width = 480, height = 0;             // of the frame; 0: as its content needs, never beyond the screen
    int layer = 22;                            // higher ones lie on top
    bool dimmed = true;                        // what lies behind is darker, and a press there does not reach it
    bool clear_ground = false;                 // it is not darker: what the window asks about stands there
    bool close_on_ground = false;              // such a press closes the window
    bool closable = true;                      // X and the close button
    Key own_key = Key::none;                   // opens it while the game has the keys, and closes it
    TouchPress own_touch = TouchPress::count;  // the same on the touch controls; count: none
    bool once = false;                         // freed when closed
    Vec2 at{0.5f, 0.5f}, offset{0, 0};         // where on the screen: its own point at the same point of the screen
};

class GameWindow : public GuiLayer, public BlocksGameplay, public OpensForVisit, public TutorialTargets {
public:
    GameWindow(std::string name, WindowPlan plan);
    static GameWindow* uppermost(SceneTree& tree);  // of those that are open; nullptr: none is

    void open();  // again while open: only refreshes
    void close();
    bool is_open() const { return _open; }
    void refresh_soon();  // at the end of this frame, once
    void set_title(Text title);
    void set_icon(Id thing);  // whose picture stands before the title, in place of the plan's sign
    void show_title(bool on) {
        if (_title) _title->set_opacity(on ? 1.0f : 0.0f);
    }
    Rect beside_title() const;  // what its row leaves free
    bool clear_ground() const { return _plan.clear_ground; }
    bool darkens() const { return _plan.dimmed && !_plan.clear_ground; }
    // What the guide asks for here, beside the title: it covers nothing. Empty: she is silent.
    void set_guide_line(Text line);
    static constexpr float RADIUS = 24;  // of the frame's corners, in units of the interface
    Rect frame_rect() const { return _frame ? _frame->screen_rect() : Rect(); }

    // Its page is shown in its place (game/common/has_page.h): the frame stays hidden, all else goes on.
    void set_frame_shown(bool on);
    uint64_t revision() const { return _revision; }  // grows whenever there may be something else to see
    // Built for a phone that lies on its side: what else stands below each other has to stand beside each other.
    bool low() const { return _low; }
    uint64_t opening() const { return _listening; }  // grows with each opening of any window

    Signal<> opened, closed;

    virtual Text answer() const { return {}; }  // how the last deed went, where the page says it: no toast repeats it
    bool blocks_gameplay() const override { return _open; }
    void close_by_key() override { close(); }
    virtual void close_by_button() { close(); }      // the X in the corner
    virtual void close_by_ground(Vec2) { close(); }  // a press beside the frame, there on the screen
    bool open_for(const Visit&) override {
        open();
        return true;
    }

protected:
    virtual void build(ColumnBox& body) = 0;
    virtual void refresh() {}
    virtual bool open_by_key() { return open_for({}); }  // own key or touch button; false: not here, not now
    virtual void on_open() {}                            // before the first refresh of this opening
    virtual void on_close() {}
    virtual bool busy() const { return false; }  // a press beside the window does not close it now
    virtual void remade() {}                     // built anew while open; refresh() follows, then scrolled places and typed texts come back

    // Refreshes whenever the signal is told. Connecting twice is fine.
    template <class... Args> void refresh_on(Signal<Args...>& signal) {
        if (!signal.connected(this)) signal.connect(this, [this](Args...) { refresh_soon(); });
    }

    void set_size(float width, float height);  // design pixels, as in the plan
    Panel& frame_panel() { return *_frame; }
    ColumnBox& body() { return *_body; }
    RowBox& title_row() { return *_title_row; }  // only of a window with a title
    // The line under the title, for what the player owns and the like; on a low screen it shares the title's.
    RowBox& head_row(ColumnBox& body);
    // What the window shows side by side. An upright phone may have it below each other; a low screen has no height for that,
    // whatever the language makes of the words in it.
    RowBox& columns(ColumnBox& body, float gap);

    void entering() override;
    void leave_tree() override;

private:
    void make();
    void make_anew();
    void make_title_row(ColumnBox& rows);
    void fit();
    bool lies() const;
    bool key(const InputEvent& event);
    bool own_press();
    bool may_open() const;

    WindowPlan _plan;
    ColorRect* _ground = nullptr;
    Panel* _frame = nullptr;
    ColumnBox* _body = nullptr;
    Label *_title = nullptr, *_guide_words = nullptr;
    Panel* _guide = nullptr;
    Control* _icon = nullptr;
    Id _icon_of;
    RowBox* _title_row = nullptr;
    Text _guide_line;
    ConnectionId _listening = 0, _hearing = 0;  // while open; for its own key
    uint64_t _refreshed_in = 0;                 // the frame
    uint64_t _revision = 0;
    uint32_t _made_in = 0;  // which language
    float _made_at = 0;     // the interface's scale; 0: not made yet
    bool _open = false, _refresh_due = false, _frame_shown = true, _low = false;
};
