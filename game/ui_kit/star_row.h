// StarRow: one to five stars, given by a press.
#pragma once

#include "game/ui_kit/uit.h"

class StarRow : public RowBox {
public:
    explicit StarRow(float size = 22);
    void set_stars(int stars);  // 0: none yet; without the signal
    int stars() const { return _stars; }
    Signal<int> picked;

private:
    Button* _star[5] = {};
    bool _pictures;
    int _stars = 0;
};
