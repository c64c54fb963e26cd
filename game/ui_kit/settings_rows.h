// SettingsRows: what this device is set to, as the pause menu and the lobby show it. They keep nothing: every value is
// DisplaySettings' or GameLocale's own, and each change is heard and seen at once.
//
//   page->add<SettingsRows>(SettingsRows::Group::sound);
#pragma once

#include "game/ui_kit/widgets.h"

class DisplaySettings;
struct DisplayRecord;

class SettingsRows : public ColumnBox {
public:
    static constexpr float ROW = 44, TEXT = 16, HINT = 14;  // what all settings keep to
    enum class Group : uint8_t { picture, sound };
    explicit SettingsRows(Group group);

    void refresh();  // whenever it comes to be seen: values may have changed elsewhere

private:
    struct Amount {
        float DisplayRecord::*value;
        float whole;  // shown as 100%
        Slider* slider;
        Label* percent;
    };
    struct Switch {
        bool DisplayRecord::*value;
        CheckBox* box;
    };
    void ready() override;
    void build_picture();
    void build_sound();
    Label* add_section(Text title);
    DropDown* add_list(const char* name);
    void add_amount(const char* title, float low, float high, float DisplayRecord::*value, void (DisplaySettings::*set)(float, bool),
                    float whole = 1);
    void add_switch(const char* title, const char* hint, bool DisplayRecord::*value, void (DisplaySettings::*set)(bool, bool));
    Button* add_action(Node& row, const char* text, void (DisplaySettings::*deed)());
    DisplaySettings* settings() const;

    DropDown *_languages = nullptr, *_sizes = nullptr, *_frame_rates = nullptr;
    Label *_size_title = nullptr, *_size_hint = nullptr;
    std::vector<Amount> _amounts;
    std::vector<Switch> _switches;
};
