/*
 * Lays a plot's grass and walkable slab once, and makes its interior, fence and build overlays
 * only when they are first needed. State changes pass through set_state, where a block reason
 * wins, and refresh_look then carries them to the grass and the fence. The interior is owned by
 * the tree while the player is near and by _away otherwise; _interior points to it in both cases.
 */
#include "game/plots/plot_site.h"

#include "base/text.h"
#include "engine/physics/static_body.h"
#include "engine/render/model_instance.h"
#include "engine/terrain/drifts.h"
#include "game/common/things.h"
#include "game/plots/plot_fence.h"
#include "game/plots/plot_interior.h"
#include "game/plots/plot_overlays.h"
#include "rules/plot_fences.h"
#include "rules/plot_grid.h"

namespace {

// Leaves 0.275 m free on each side of the plot. The slope of the grass starts there and ends 0.6 m
// outside, so it is 0.875 m wide.
constexpr float GRASS_SPAN = MC::PLOT_SIZE - 0.55f;
constexpr const char *GRASS = "assets/terrain/textures/grass_real_albedo.png",
                     *GRASS_NORMAL = "assets/terrain/textures/grass_real_normal.png";

Color grass_tint(SlotState state) {
    switch (state) {
    case SlotState::owned_active: return {0.92f, 1, 0.88f};
    case SlotState::vacant: return {0.90f, 0.94f, 0.86f};
    case SlotState::owned_inactive: return {0.88f, 0.92f, 0.84f};
    case SlotState::blocked: break;
    }
    return {0.55f, 0.58f, 0.60f};
}

// A flat top whose edges slope into the land around it, lit like it and with as large blades of grass. From near it has
// drifts, which end at the fence.
MeshPtr grass_mesh(int steps) {
    constexpr float OUTER = MC::PLOT_SIZE / 2 + 0.6f, INNER = GRASS_SPAN / 2, REPEAT_M = 5, BELOW = -0.05f;
    std::vector<float> along{-OUTER};
    // 8 steps give 9 lines over the flat top and one beyond each end, so 11 by 11 points. 1 step
    // gives 4 by 4, none of them inside the rim, so the coarse mesh has no drifts.
    for (int i = 0; i <= steps; ++i) along.push_back(INNER * (2 * static_cast<float>(i) / static_cast<float>(steps) - 1));
    along.push_back(OUTER);
    const auto side = static_cast<uint32_t>(along.size());
    MeshData grass;
    for (const float z : along)
        for (const float x : along) {
            const float out = std::max(std::fabs(x), std::fabs(z));
            // The 0.01 m around INNER absorbs rounding: points on the rim keep the height of the
            // top, yet already count as rim for the drifts.
            grass.positions.push_back({x, out > INNER + 0.01f ? BELOW : PBC::PLOT_SURFACE_Y, z});
            grass.normals.push_back({0, 1, 0});
            grass.uvs.push_back({x / REPEAT_M, z / REPEAT_M});
            grass.colors.push_back(drift_color(out > INNER - 0.01f ? 0 : drift_at(x * 1.6f, z * 1.6f)));
        }
    for (uint32_t z = 0; z + 1 < side; ++z)
        for (uint32_t x = 0; x + 1 < side; ++x) {
            const uint32_t a = z * side + x, b = a + 1, c = a + side, d = c + 1;
            // Mirrors the diagonal so that in the corner squares it runs from the outer to the
            // inner corner. Three points of such a square lie low; cut the other way, they would
            // make a flat triangle.
            if ((x < side / 2) == (z < side / 2))
                for (const uint32_t i : {a, c, d, a, d, b}) grass.indices.push_back(i);
            else
                for (const uint32_t i : {a, c, b, b, c, d}) grass.indices.push_back(i);
        }
    grass.finish();
    return std::make_shared<MeshData>(std::move(grass));
}

const ModelPtr& grass_model() {
    static const ModelPtr MODEL = [] {
        auto model = std::make_shared<Model>(*model_of(grass_mesh(8)));
        model->parts[0].coarser = {grass_mesh(1)};
        return model;
    }();
    return MODEL;
}

Material grass_material() {
    Material grass;
    grass.color = Color(DRIFT_BRIGHTENS, DRIFT_BRIGHTENS, DRIFT_BRIGHTENS);
    grass.texture = GRASS;
    grass.normal_map = GRASS_NORMAL;
    grass.roughness = 0.92f;
    return grass;
}

std::string site_name(int slot_id) {
    char name[16];
    std::snprintf(name, sizeof name, "Plot_%03d", slot_id);
    return name;
}

}  // namespace

PlotSite::PlotSite(int slot_id) : Node3D(site_name(slot_id)), _slot_id(slot_id) {
    set_position(MC::slot_to_world(slot_id));

    auto* grass = add<ModelInstance>(grass_model(), "GrassTop");
    grass->set_override(0, grass_material());
    DrawSettings settings = grass->settings();
    settings.casts_shadow = false;
    grass->set_settings(settings);
    _grass = grass;

    static const ShapePtr SLAB = box_shape({GRASS_SPAN, PBC::WALK_SLAB_HEIGHT, GRASS_SPAN});
    // The centre lies half the slab's height under the surface, so that its top is level with the
    // grass. The -1s stand for no cell.
    add<StaticBody>(BodyLook{.layer = LAYER_TILE, .surface = Surface::grass, .thing = cell_thing(ThingKind::none, slot_id, -1, -1)}, SLAB,
                    Transform{.position = {0, PBC::PLOT_SURFACE_Y - PBC::WALK_SLAB_HEIGHT / 2, 0}}, "PlotWalk");
    refresh_look();
}

PlotSite::~PlotSite() = default;

void PlotSite::set_state(SlotState state) {
    // While the reason is unknown, a told blocked is believed. Once it is known to be none,
    // blocked becomes vacant.
    if (block_reason() != MC::SlotBlock::none) state = SlotState::blocked;
    else if (_block_reason && state == SlotState::blocked) state = SlotState::vacant;
    if (state == _state) return;
    _state = state;
    refresh_look();
}

void PlotSite::set_block_reason(MC::SlotBlock reason) {
    _block_reason = reason;
    // Puts the present state through the new reason. What it was before a block is not remembered.
    set_state(_state);
}

void PlotSite::refresh_look() {
    _grass->set_visible(_state != SlotState::blocked);
    _grass->set_tint(grass_tint(_state));
    if (_fence) _fence->set_state(_state);
    set_in_sight(_in_sight);
}

void PlotSite::set_in_sight(bool in_sight) {
    _in_sight = in_sight;
    if (_fence) _fence->set_visible(in_sight && _state != SlotState::blocked);
}

bool PlotSite::build_fence() {
    if (!_in_sight || _state == SlotState::blocked) return false;
    const Id style = _fence_style ? _fence_style : PlotFenceCatalog::STYLE_DEFAULT;
    // The old fence stays until the models of the new style are there. False also means not loaded
    // yet, so asking again later can succeed.
    if ((_fence && _fence->style() == style) || !PlotFence::models_loaded(style)) return false;
    if (_fence) _fence->free();
    _fence = add<PlotFence>(_slot_id, style, _state);
    return true;
}

void PlotSite::want(const PlotPtr& plot) {
    // Also made while nobody is near, so that it takes in what is wanted before it enters the
    // tree.
    if (!_interior) {
        auto interior = std::make_unique<PlotInterior>(_slot_id);
        _interior = interior.get();
        if (_near) add_child(std::move(interior));
        else _away = std::move(interior);
    }
    _interior->want(plot);
}

void PlotSite::clear() {
    // In the tree it is freed as a node; away, resetting the pointer below destroys it.
    if (_interior && !_away) _interior->free();
    _away.reset();
    _interior = nullptr;
}

void PlotSite::set_near(bool near) {
    if (_near == near) return;
    _near = near;
    if (!_interior) return;
    // The move empties _away, which is how interior() knows that it is in the tree again.
    if (near) add_child(std::move(_away));
    else _away = _interior->take_out();
}

PlotGridOverlay& PlotSite::grid() {
    // The grid keeps a reference to the locked overlay, so locked() makes that one first.
    if (!_grid) _grid = add<PlotGridOverlay>(locked());
    return *_grid;
}

PlotLockedOverlay& PlotSite::locked() {
    if (!_locked) _locked = add<PlotLockedOverlay>();
    return *_locked;
}
