// Numpad: digits on a touched screen for number fields, where the system's own keyboard would cover the window. A service; it
// shows itself while a bound field has the keyboard, and stands where it covers no part of that field's window.
//
//   Numpad::bind(gold_field);
#pragma once

#include "engine/gui/gui_layer.h"
#include "engine/gui/text_field.h"

#include <optional>

class Panel;

// What a field for amounts or a page's holds; what is no number is told.
std::optional<int64_t> typed_amount(const Node* from, const std::string& typed);
// The field says so itself, once it is left or Enter is pressed. Whoever binds it to the Numpad has that everywhere.
void tell_wrong_numbers(TextField& field);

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
