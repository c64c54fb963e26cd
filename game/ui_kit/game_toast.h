// GameToast: the service for everything short the game says to the player: toasts at the upper right, one tip under
// the compass, gold and experience that float up, and the notice that the server restarts. It lives through every
// change of scene. What the session answers arrives here by itself.
//
//   toast(this, ToastKind::warn, "ui.shop.no_gold");      // from any node; does nothing where no toasts are
#pragma once

#include "engine/gui/containers.h"
#include "engine/gui/gui_layer.h"
#include "engine/gui/text_controls.h"
#include "game/ui_kit/ui_sfx.h"
#include "session/tally.h"

class Gains;
class GameNet;
class GameWindow;
class RestartModal;

enum class ToastKind : uint8_t { info, success, warn, error, celebrate };

class GameToast : public GuiLayer {
public:
    static constexpr int MAX_TOASTS = 3;

    GameToast();

    // With its sound; warnings and errors are reported, too. What is readable already gets no toast beside that.
    // The numbers of a tally add up when the same is told again.
    void show(ToastKind kind, const Text& text, bool readable = false, const Tally& tally = {});
    void info(const Text& text) { show(ToastKind::info, text); }
    void success(const Text& text) { show(ToastKind::success, text); }
    void warn(const Text& text) { show(ToastKind::warn, text); }
    void error(const Text& text) { show(ToastKind::error, text); }
    void celebrate(const Text& text) { show(ToastKind::celebrate, text); }

    void take_back(const Text& text);  // what turned out otherwise

    void event_tip(const Text& title, const Text& body, bool good = true, float duration = 5.5f);

    Gains& gains() { return *_gains; }

    void show_restart(int64_t restart_at_unix, bool kicked = false);
    void hide_restart();
    // The line is lost: counts down to the next try. 0: it is under way; -1: over, well or not.
    void tell_reconnect(int seconds);
    Rect taken() const;  // where toasts and the tip stand; empty while there are none

    UiSfx& sounds() { return *_sounds; }

private:
    struct Live {
        Weak<Panel> panel;
        Weak<Label> label;
        std::string text;  // as it was said last
        Tally tally;
        int count = 1;
        double until_s = 0;
        double first_until_s = 0;  // a refusal: until then nothing newer takes its place
        bool of_lobby = false;
        Weak<GameWindow> said_in;  // what was open then
        bool told = false;         // a window said it: not again once that is closed
    };
    void ready() override;
    void frame(float delta_s) override;
    void connect_session(GameNet& net);
    void push(const std::string& text, ToastKind kind, const Tally& tally);
    void fit(Panel& panel, Label& label) const;
    void drop(size_t index);
    void keep_clear();
    const Live* most_urgent() const;
    Vec2 whole_size() const;
    void lie_over(GameWindow* window);
    void lie_on_top();
    void place_tip(Control& tip);

    UiSfx* _sounds;
    ColumnBox* _stack;
    Gains* _gains;
    Weak<Control> _tip;
    Weak<GameWindow> _over;
    bool _above_window = false;
    std::vector<Live> _live;  // as they stand, oldest first
    Weak<RestartModal> _restart;
    Weak<Panel> _line_lost;
    Weak<Label> _line_text;
};

void toast(const Node* from, ToastKind kind, const Text& text);
