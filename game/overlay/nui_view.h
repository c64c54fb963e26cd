// NuiView: the service that shows windows as pages where there is a host for them. It looks which window lies on top, hides
// its frame, keeps its page told, and hands what the page asks for to the window, as a press in the frame's input.
//
// Windows know nothing of it: whatever opens, closes or refuses, this only follows. Where no host is, or a page does not
// come, the native window is seen.
#pragma once

#include "game/overlay/nui_host.h"
#include "game/ui_kit/game_window.h"

#include <vector>

class NuiView : public Node {
public:
    static constexpr double WAIT_S = 1, ASK_EVERY_S = 0.25, ANSWER_S = 1;

    explicit NuiView(std::unique_ptr<NuiHost> host);
    bool available() const { return _host && _host->alive(); }
    NuiHost* host() const { return _host.get(); }
    GameWindow* shown() const { return _shown.get(); }  // whose page is seen now
    int snapshots() const { return _snapshots; }        // made so far

private:
    // One opening of a window, which is seen as a page or natively until it closes.
    struct Opening {
        Weak<GameWindow> window;
        uint64_t number;
        double since_s;
        bool native = false;
    };
    void entering() override;
    void take_deeds();
    void follow();
    void note_openings();
    Opening* topmost();
    void show(Opening& opening);
    void hide();
    void tell();

    std::unique_ptr<NuiHost> _host;
    std::vector<Opening> _open;
    Weak<GameWindow> _shown;
    std::string _told;  // what the page knows
    uint64_t _revision = 0;
    uint32_t _language = 0;
    double _told_s = 0, _acted_s = -ANSWER_S;
    bool _seen = false, _typing = false, _acted = false;
    int _snapshots = 0;
};
