// SettingsPage: language, window and sound of this device. It keeps nothing: every value is DisplaySettings' or
// GameLocale's own.
#pragma once

#include "game/ui_kit/widgets.h"

class DisplaySettings;

class SettingsPage : public Panel {
public:
    SettingsPage();

private:
    struct Volume {
        float DisplaySettings::*value;
        Slider* slider;
        Label* percent;
    };
    void ready() override;
    void build_window(Node& rows);
    void build_sound(Node& rows);
    void add_volume(Node& rows, const char* title, float DisplaySettings::*value, void (DisplaySettings::*set)(float, bool));
    Button* add_action(Node& rows, const char* text, void (DisplaySettings::*deed)());
    void refresh();
    DisplaySettings* settings() const;

    DropDown *_languages, *_sizes;
    Label *_size_title, *_size_hint;
    std::vector<Volume> _volumes;
};
