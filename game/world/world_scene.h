// WorldScene: the land and the town in the middle of it, as the scene in which the game is played: ground, solid
// bodies, hand-placed things, sun and sky. Farms, people and vehicles are hung below it by their own features:
//
//   auto scene = make_world_scene();
//   scene->add<FarmPlots>();
//   tree.set_scene(std::move(scene));
//
// It builds itself over some frames, under its loading screen. Nodes that take part in that are EntersWorld
// (game/common/enters_world.h); how high the ground lies, game/common/ground.h tells.
#pragma once

#include "base/signal.h"
#include "base/text.h"
#include "base/time.h"
#include "engine/resources/places.h"
#include "engine/scene/node3d.h"
#include "game/common/performance_listener.h"

#include <memory>

class Sun;
class TerrainView;
class TownLights;
class WorldEnvironment;

class WorldScene : public World3D, public PerformanceListener {
public:
    // For show: looks alone, for views of the town from elsewhere: no bodies, no loading screen.
    explicit WorldScene(bool for_show = false);
    ~WorldScene() override;

    // The scene that a node is in; nullptr elsewhere.
    static WorldScene* of(const Node* node);

    TerrainView& terrain() const { return *_terrain; }
    Sun& sun() const { return *_sun; }
    WorldEnvironment& environment() const { return *_environment; }
    Node3D& layout() const { return *_layout; }  // "ManualLayout", with what stands by hand
    const Transform& newcomers_place() const { return _newcomers_place; }

    // Features add makers for kinds of places of theirs before the scene enters the tree.
    PlaceMakers makers;

    bool aligned() const { return _aligned; }  // the ground is solid, the town stands
    float progress() const;                    // 0..1 on the way to that
    bool loading() const;                      // the loading screen still covers everything
    Signal<> world_aligned;                    // once; who comes later asks aligned()
    Signal<> world_shown;                      // the player may play
    // Without ground there is no world: what to tell the player, "" while all is well. The scene is of no more use then.
    const Text& failure() const { return _failure; }

    void set_performance_mode(bool on) override;

protected:
    void enter() override;
    void ready() override;

private:
    Task start_up();
    Task stand_town(std::vector<PlaceRow> rows, Node3D* under, bool at_once = false);
    void enter_mark(const char* phase) const;

    bool _for_show, _aligned = false;
    TerrainView* _terrain;
    WorldEnvironment* _environment;
    Sun* _sun;
    Node3D* _layout;
    TownLights* _lights;
    Text _failure;
    Stopwatch _town_watch;  // since it last went on being built
    Transform _newcomers_place{{0, 6, 17}, from_yaw(PI)};
    float _ground_share = 0, _models_share = 0, _town_share = 0;
};

std::unique_ptr<WorldScene> make_world_scene();
