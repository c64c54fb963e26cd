// DeliveryBanner: where the ordered things are: on the road, with the time left, or in boxes by the mailbox.
// It also asks the server for news of them when some are due.
#pragma once

#include "engine/gui/containers.h"
#include "engine/gui/text_controls.h"

class GameNet;

class DeliveryBanner : public Panel {
public:
    DeliveryBanner();
    void update(GameNet& net, float delta_s);  // every frame

private:
    void show(const Text& main, const Text& sub);
    void ask_for_news(GameNet& net, float delta_s);

    Label *_main, *_sub;
    float _poll_left = 0;
};
