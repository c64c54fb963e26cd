// WorldLoading: covers the picture from the moment the world's scene is there until one can play in it, and says how
// far it is. Then it tells everybody that the world is shown, and frees itself.
#pragma once

#include "engine/gui/gui_layer.h"

class EntersWorld;
class LoadingOverlay;
class WorldScene;

class WorldLoading : public GuiLayer {
public:
    explicit WorldLoading(WorldScene& scene);  // the node above it

private:
    void ready() override;
    void frame(float delta_s) override;
    Task work();
    Task first_picture();
    Task whole_picture();
    void mark(const char* phase) const;
    void give_up();
    std::vector<EntersWorld*> everybody() const;

    WorldScene& _scene;
    LoadingOverlay* _overlay;
    int _frames = 0;
    bool _built = false;  // all that one sees at first
};
