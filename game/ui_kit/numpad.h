// Numpad: digits on the screen for number fields, for whoever has no keyboard. A service; it shows itself while a bound
// field has the keyboard, and stands where it covers no part of that field's window.
//
//   Numpad::bind(gold_field);
#pragma once

#include "engine/gui/gui_layer.h"
#include "engine/gui/text_field.h"

class Panel;

class Numpad : public GuiLayer {
public:
    Numpad();
    static void bind(TextField* field);

private:
    void enter() override;
    void press(const std::string& key);
    void show_for(TextField* field);
    void hide();
    void stand_beside(const Control& field);

    Weak<TextField> _field;
    Panel* _panel = nullptr;
};
