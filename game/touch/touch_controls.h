// TouchControls: the sticks and buttons that a phone's player has instead of keys. They write the service TouchInput,
// which the game reads beside keyboard and mouse; only talking and the chat are called directly.
//
// Shown while the player uses a finger, gone with the next key or move of the mouse. Where each control lies is decided
// by touch_plan.h, what the player has moved himself by the file touch_layout.cfg; TouchEditor lets him do so.
#pragma once

#include "engine/gui/gui_layer.h"
#include "game/common/arranges_thumbs.h"
#include "game/touch/touch_places.h"

class TouchButton;
class TouchEditor;
class TouchInput;
class TouchStick;
class VehicleManager;

class TouchControls : public GuiLayer, public ArrangesThumbs {
public:
    TouchControls();

    void force_show_for_debug(bool on);  // also where nobody has touched anything
    void apply_preset(std::string_view id, bool save = true) override;
    std::string preset_id() const override { return thumb_preset_text(_places.preset()); }
    void start_layout_edit() override;
    bool edits_layout() const override { return _editor; }
    void end_layout_edit();

    // --- for the editor ---
    Control& control(Thumb thumb) { return *_controls[static_cast<size_t>(thumb)]; }
    TouchPlaces& places() { return _places; }
    void arrange();  // everything to its place on the screen as it is now

private:
    void enter() override;
    void ready() override;
    void leave_tree() override;
    void frame(float delta_s) override;

    void build();
    void connect_button(size_t row);
    void show_or_hide();
    void place_all();
    void rest();  // a window is open, or one builds
    void follow_vehicle();
    void look(float delta_s);
    void talk(TouchButton& button);
    bool finger_down(const TouchButton& button) const;
    TouchButton& button(Thumb thumb);

    TouchInput* _touch = nullptr;
    std::array<Control*, THUMBS> _controls{};
    std::array<bool, THUMBS> _useful{};  // the feature that hears it is there
    TouchStick *_move = nullptr, *_look = nullptr;
    TouchEditor* _editor = nullptr;
    TouchPlaces _places;
    float _talked_s = 0;  // since the finger came down
    bool _forced = false, _forced_for_edit = false, _driving = false, _broken = false, _machine = false, _talking = false;
};
