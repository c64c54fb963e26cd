// MenuKeysPage: the keys that answer in this world, and on a touch device how one runs.
#pragma once

#include "game/ui_kit/widgets.h"

struct KeyBinding {
    Text key;
    const char* deed;
    bool moves;  // one walks or drives by it
};
std::vector<KeyBinding> key_bindings(const Node* scene);  // of what there is in it

class MenuKeysPage : public ColumnBox {
public:
    MenuKeysPage();
    void refresh();  // the buttons can have been arranged elsewhere

private:
    void ready() override;
    void add_key(GridBox& rows, const Text& key, const char* deed);
    void add_touch_rows();

    DropDown* _presets = nullptr;
};
