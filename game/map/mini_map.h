// MiniMap: the ground around the player from above, in the lower left corner. It turns along: what lies ahead is up.
// Out of sight while the full map is open.
#pragma once

#include "engine/gui/gui_layer.h"
#include "engine/gui/shapes.h"
#include "engine/gui/text_controls.h"
#include "game/map/valley.h"

class Camera3D;
class Environment;
class MapMarker;
class View3D;

class MiniMap : public GuiLayer {
public:
    MiniMap();
    ~MiniMap() override;

private:
    void ready() override;
    void frame(float delta_s) override;
    void build();
    void arrange();
    void set_size(Vec2 size);  // of the picture
    void look(const valley::Seen& player);
    void show_or_hide();
    void hide_picture();
    bool picture_is_whole();

    std::unique_ptr<Environment> _daylight;  // the same at every hour
    Camera3D* _camera = nullptr;
    View3D* _view = nullptr;
    Control* _box = nullptr;
    Picture* _picture = nullptr;
    int _frames_drawn = -1;  // since it was hidden; below 0: no picture was asked for
    Label *_name = nullptr, *_title = nullptr;
    float _wait_s = 0, _old_s = 0, _still_s = 0;  // until the next look; since the last picture; since the last step
    valley::Seen _drawn_from;
    bool _map_open = false;
};
