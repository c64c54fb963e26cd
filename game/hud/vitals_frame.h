// VitalsFrame: hunger, stamina and what one carries, in the upper right corner; on a plot of one's own also how full its
// stores are. A smaller sign hangs below it with frame rate and round trip, for those who want to see them.
#pragma once

#include "engine/gui/containers.h"
#include "engine/gui/shapes.h"
#include "engine/gui/text_controls.h"

#include <array>
#include <string>

class GameNet;

class VitalsFrame : public Control {
public:
    VitalsFrame();
    // What only changes with the session's news: load, stores.
    void refresh(const GameNet& net);
    // What changes by itself. Cheap while it shows the same.
    void update(const GameNet& net, float delta_s);
    void set_status_shown(bool on);

private:
    enum Kind : uint8_t { hunger, stamina, load, warehouse, silo, KINDS };
    struct Value {
        Control* stack = nullptr;
        Picture* icon = nullptr;
        Label* label = nullptr;
        int64_t used = -1, room = -1;  // as shown; used below 0: not there
        bool low = false;
    };

    void build_value(Kind kind, const char* icon_key);
    void show(Kind kind, int64_t used, int64_t room, bool low = false);
    void come_home(bool home);
    void read_stores(const GameNet& net);
    void fit();
    void show_status(const GameNet& net);

    Control *_top, *_bottom;
    RowBox* _row;
    Label* _status;
    std::array<Value, KINDS> _values;
    int _own_slot = -1;  // the plot whose stores are shown
    bool _stores_stale = true, _fit_due = true, _status_shown = false;
    int _frames = 0, _fps = 0;
    float _second = 0;
};
