// Where the lobby's windows look into the town: the eye, and what it looks at. The picture below is what players get.
#include "engine/render/view3d.h"
#include "game/lobby/live_views.h"
#include "game/world/world_scene.h"
#include "tools/workshop/gizmo.h"
#include "tools/workshop/page.h"

namespace {

// Each thing is one row of the list of shots. show() copies that row into _shot and sets a camera
// by it, which the view uses for the preview. Camera and view are made once and moved for each
// further shot.
class ViewsPage : public Page {
public:
    std::string table() const override { return "lobby/lobby_camera_shots.json"; }
    std::vector<std::string> things() const override {
        std::vector<std::string> all;
        for (const LobbyShot& shot : lobby_shots()) all.push_back(shot.label_key);
        return all;
    }
    // The same for every shot: they are rows of one list, and the handles find theirs by _row.
    std::string key(const std::string&) const override { return ""; }
    bool in_town() const override { return true; }
    std::string about() const override {
        return "\"Look so\" shows what the card shows. Turn and move until you like it, then \"Take view\".";
    }

    void show(Stage& stage, const std::string& thing) override {
        const std::vector<LobbyShot> shots = lobby_shots();
        // A name that matches no shot opens the first; if several match, the last of them wins.
        // The list must not be empty, since a row is read from it either way.
        _row = 0;
        for (size_t i = 0; i < shots.size(); ++i)
            if (shots[i].label_key == thing) _row = static_cast<int>(i);
        _shot = shots[static_cast<size_t>(_row)];
        if (!_eye) {
            _eye = stage.world->add<Camera3D>("ShotEye");
            // Every layer but the gizmo's, so the handles do not show up in the preview.
            _eye->layers = ~Gizmo::LAYER;
            _view = stage.world->add<View3D>(static_cast<int>(LiveViews::PICTURE.x * 2), static_cast<int>(LiveViews::PICTURE.y * 2), _eye);
        }
        _eye->angle = radians(_shot.fov);
        // The place is set before look_at(), because the direction depends on where the eye
        // stands.
        _eye->set_position(_shot.pos);
        _eye->look_at(_shot.at);
    }
    View3D* preview() const override { return _view; }
    const Camera3D* eye() const override { return _eye; }
    // Holds both the eye and its target with 3 to spare on each side: (0, 5, 0) and (10, 1, 4)
    // give a box from (-3, -2, -3) to (13, 8, 7).
    Box3 bounds() const override { return {glm::min(_shot.pos, _shot.at) - Vec3(3), glm::max(_shot.pos, _shot.at) + Vec3(3)}; }
    std::vector<Handle> handles(const Json&) const override {
        return {{.name = "eye", .list = "shots", .row = _row}, {.name = "looks at", .list = "shots", .row = _row, .place = "at"}};
    }
    std::vector<Setting> settings() const override { return {{.label = "angle", .field = "fov", .usual = 50, .of_record = true}}; }

private:
    LobbyShot _shot;
    Camera3D* _eye = nullptr;
    View3D* _view = nullptr;
    int _row = 0;
};

}  // namespace

std::unique_ptr<Page> make_views_page() { return std::make_unique<ViewsPage>(); }
