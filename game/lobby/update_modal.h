// UpdateModal: the server runs another version of the game. When it insists, the only way on is the new version.
#pragma once

#include "engine/gui/gui_layer.h"

class Button;

class UpdateModal : public GuiLayer {
public:
    UpdateModal(const std::string& server_version, bool force);
    bool forced() const { return _force; }

private:
    void ready() override;
    bool _force;
    Button* _action = nullptr;
};
