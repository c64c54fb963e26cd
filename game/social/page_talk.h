// PageTalk: what the game does for the page's voices: who is near, who may signal, and the way to players outside of
// browsers. ProximityVoice owns it; outside of a browser it does nothing.
#pragma once

#include "engine/scene/node3d.h"
#include "session/game_net.h"

class PageTalk : public Node {
public:
    PageTalk();
    bool there() const { return _there; }
    void set_talking(bool on);

private:
    void ready() override;
    void leave_tree() override;
    void frame(float delta_s) override;
    void begin(GameNet& net);
    void tell_places(GameNet& net);
    void send(GameNet& net, const std::string& frame);

    bool _there = false, _talking = false;
    float _wait_s = 0;
};

// Where a server tells of its relays: "wss://town/ws" becomes "https://town/api/voice/ice".
std::string relays_address(std::string server);
