// The course, walked by the game's own player. Beside it lies a bed whose four measures can be changed; nothing is saved.
#include "engine/physics/static_body.h"
#include "engine/render/model_instance.h"
#include "game/player/local_player.h"
#include "game/plots/tile_vis.h"
#include "tools/workshop/course.h"
#include "tools/workshop/page.h"

namespace {

constexpr Vec3 BED{-10, 0, 2};

// Who falls off the edge begins anew.
class Catcher : public Node {
public:
    // Holds the player by reference, so it must not outlive him; show() adds it as his child.
    explicit Catcher(LocalPlayer& player) : _player(player) { run_steps(); }

private:
    void step(float) override {
        if (_player.position().y < Course::RESET_Y) _player.put_at(Course::SPAWN);
    }
    LocalPlayer& _player;
};

// Course and player are made once, the bed anew with every show(). A changed measure is only
// stored by set() and takes shape when show() runs next.
class CoursePage : public Page {
public:
    std::vector<std::string> things() const override { return {"course"}; }
    std::string about() const override {
        return "W A S D, Shift, Space. A right click takes the mouse for looking around, Escape gives it back.";
    }
    bool walks() const override { return true; }
    void show(Stage& stage, const std::string&) override {
        // Only the first time: built again, the player would be back at the start after each
        // change of the bed.
        if (!_player) {
            Course::build(*stage.world);
            _player = stage.world->add<LocalPlayer>();
            _player->ground_ready({Course::SPAWN, from_yaw(0), Vec3(1)});
            _player->add<Catcher>(*_player);
        }
        lay_bed(stage);
    }
    Box3 bounds() const override { return {{-16, 0, -16}, {56, 6, 40}}; }
    std::vector<Setting> settings() const override {
        std::vector<Setting> all;
        // The measure's name is label and field in one, and setting() and set() find it by that
        // name.
        for (const auto& [name, value] : _bed) all.push_back({.label = name, .field = name, .usual = value, .of_stage = true});
        all.push_back({.label = "bodies", .field = "bodies", .values = {Json(true), Json(false)}, .of_stage = true});
        return all;
    }
    Json setting(const std::string& field) const override {
        for (const auto& [name, value] : _bed)
            if (field == name) return rounded(value, 3);
        // Whatever is not one of the bed's measures is answered with this flag.
        return _bodies;
    }
    void set(Stage&, const std::string& field, const Json& value) override {
        // A value that is no number leaves the measure as it was; others are held between 0 and 4.
        for (auto& [name, own] : _bed)
            if (field == name) own = clamp(static_cast<float>(value.number(own)), 0.0f, 4.0f);
        if (field == "bodies") _bodies = value.flag(true);
    }

private:
    // A flat lid that slopes down to a wider base.
    void lay_bed(Stage& stage) {
        if (_cell) _cell->free();
        _cell = stage.world->add<Node3D>("Bed");
        _cell->set_position(BED);
        // Reads the measures by index, so their order in _bed matters. Lid and rim become half
        // widths: a lid of 1.5 with a rim of 0.28 gives 0.75 above and 1.03 at the base. The base
        // stays at least 0.01 below the lid, so the hull never goes flat or upside down: heights
        // 0.4 and 0.6 give a base at 0.39.
        const float lid = _bed[0].second / 2, base = lid + _bed[1].second, high = _bed[2].second,
                    low = std::min(_bed[3].second, high - 0.01f);
        // Corners 0 to 3 are the lid and 4 to 7 the base, in the same order around, so corner i
        // has 4 + i below it. The indices further down rely on this.
        std::vector<Vec3> corners;
        for (const auto& [half, y] : {std::pair{lid, high}, {base, low}})
            for (const Vec2 side : {Vec2(-1, -1), Vec2(1, -1), Vec2(1, 1), Vec2(-1, 1)})
                corners.push_back({side.x * half, y, side.y * half});
        _cell->add<StaticBody>(BodyLook{.layer = LAYER_SOIL, .surface = Surface::soil}, hull_shape(corners));
        // The body to walk on is there already: "bodies" hides only the green shape, and the
        // ground underfoot stays the same.
        if (!_bodies) return;
        MeshData seen;
        seen.positions = corners;
        // Two triangles for each sloping side. The last wraps around: i = 3 has next = 0 and gives
        // 3, 0, 4 and 3, 4, 7.
        for (uint32_t i = 0; i < 4; ++i) {
            const uint32_t next = (i + 1) % 4;
            for (const uint32_t corner : {i, next, 4 + next, i, 4 + next, 4 + i}) seen.indices.push_back(corner);
        }
        // The lid. The underside gets no triangles, so there are 24 + 6 = 30 indices in one
        // surface.
        for (const uint32_t corner : {0u, 1u, 2u, 0u, 2u, 3u}) seen.indices.push_back(corner);
        seen.surfaces = {{0, static_cast<uint32_t>(seen.indices.size())}};
        seen.finish();
        Material green;
        green.color = {0.25f, 0.85f, 0.45f, 0.38f};
        green.blend = Blend::blended;
        green.both_sides = true;
        _cell->add<MeshInstance>(std::move(seen), green);
    }

    LocalPlayer* _player = nullptr;
    Node3D* _cell = nullptr;
    // As the game's own bed has them.
    std::pair<const char*, float> _bed[4] = {{"lid", PBC::horizontal_tile_span() - 0.56f},
                                             {"rim", 0.28f},
                                             {"lid height", TileVis::soil_visual_top_y() - PBC::SOIL_WALK_SINK},
                                             {"base height", PBC::PLOT_SURFACE_Y - 0.02f}};
    bool _bodies = true;
};

}  // namespace

std::unique_ptr<Page> make_course_page() { return std::make_unique<CoursePage>(); }
