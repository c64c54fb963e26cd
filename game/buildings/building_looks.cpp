/*
 * Adjusts the materials of a placed building to its kind, paint, wear and position.
 * dress_building() works out the small offset that keeps neighbours apart, treats plants and worn
 * pieces, and then chooses by kit piece what for_surfaces() does to each surface. The visual node
 * must already have its models as children, as only those are reached.
 */
#include "game/buildings/building_looks.h"

#include "engine/render/model_instance.h"
#include "engine/resources/packaged.h"
#include "game/effects/mesh_tint.h"
#include "rules/building_diy.h"
#include "rules/plot_paints.h"

namespace {

// Metres. Pieces that meet in one plane would flicker, so the shaders get this as an offset.
constexpr float APART = 0.002f;

template <class Change> void for_surfaces(Node3D& visual, const Change& change) {
    for (Node* child : visual.children()) {
        auto* model = dynamic_cast<ModelInstance*>(child);
        for (int part = 0; model && part < model->part_count(); ++part) {
            const MeshPtr& mesh = model->model()->parts[part].mesh;
            for (int s = 0; mesh && s < static_cast<int>(mesh->surfaces.size()); ++s) {
                // Changes a copy and sets it as an override on this instance, so other buildings
                // with the same model keep their look.
                Material look = model->material(part, s);
                change(look);
                model->set_surface_override(part, s, look);
            }
        }
    }
}

float half_length(const Node3D& visual) {
    Box3 bounds;
    for (Node* child : visual.children())
        if (const auto* model = dynamic_cast<ModelInstance*>(child)) bounds.add(model->bounds());
    return bounds.size().x / 2;
}

void paint_foundation(Material& look, Id paint_id) {
    const PaintCatalog::Paint* paint = PaintCatalog::def(paint_id);
    const std::string texture = paint ? paint->albedo() : "";
    // Without a paint, or with one whose texture is not packaged, the foundation keeps its own
    // shader.
    if (texture.empty() || !packaged().exists(texture)) return;
    look.shader = id("diy_foundation_paint");
    look.second_texture = texture;
}

}  // namespace

bool is_plant_decor(Id building_id) { return building_id.text().starts_with("building_decor_veg_"); }

Material plant_look(Id building_id, Material own) {
    if (building_id == id("building_decor_veg_grass_03w")) own.shader = id("grass_03_wind");
    // Cut-out leaves need no sorting by depth, which blended ones do: a pixel is either drawn
    // whole or not at all.
    if (own.blend == Blend::blended) {
        own.blend = Blend::cut_out;
        own.cut = 0.4f;
    }
    return own;
}

void dress_building(Node3D& visual, const Building& record, int story) {
    const Id id_ = record.building_id;
    const KitPiece piece = BuildingCatalog::def(id_).kit_piece;
    // Neighbouring cells differ by one in this sum and so get different offsets: cell (2, 3) gives
    // 5, odd, so 0, and (3, 3) gives 6, so 0.002. For walls the rotation counts too, which sets
    // two walls apart that meet at a corner of one cell.
    const int64_t turns = piece == KitPiece::wall ? record.rotation : 0;
    const bool even = (turns + record.cell_x + record.cell_y) % 2 == 0;
    const float apart = even ? APART : 0;
    if (is_plant_decor(id_)) {
        for_surfaces(visual, [&](Material& look) { look = plant_look(id_, look); });
        for (Node* child : visual.children())
            if (auto* model = dynamic_cast<ModelInstance*>(child)) {
                // The other settings are read and written back, so only the shadow changes.
                DrawSettings settings = model->settings();
                settings.casts_shadow = false;
                model->set_settings(settings);
            }
    }
    if (record.durability < 50) MeshTint::apply_albedo_tint(&visual, MeshTint::wear_tint(record.durability));
    switch (piece) {
    case KitPiece::foundation:
        for_surfaces(visual, [&](Material& look) {
            look.priority = 2;
            paint_foundation(look, record.paint_id);
        });
        break;
    case KitPiece::wall:
        // The half length is measured once, when the lambda is made, over all models together, so
        // each surface of the wall gets the same value.
        for_surfaces(visual, [&, half = half_length(visual)](Material& look) {
            look.priority = 1;
            look.shader = id("diy_wall_parity");
            look.parameters = {{id("zoff"), Vec4(apart)}, {id("half_len"), Vec4(half)}};
        });
        break;
    case KitPiece::floor:
        for_surfaces(visual, [&](Material& look) {
            look.priority = -2;
            // A floor on an upper story or down on the lawn gets the shader with edges; one at
            // story 0 above lawn height gets the one for the top alone.
            const bool on_lawn = record.pos_y <= BuildingCatalog::LAWN_FLOOR_Y;
            look.shader = story > 0 || on_lawn ? id("diy_floor_edge") : id("diy_floor_top_only");
            look.parameters = {{id("yoff"), Vec4(apart)}, {id("side_zoff"), Vec4(-APART)}};
        });
        break;
    case KitPiece::ceiling: for_surfaces(visual, [](Material& look) { look.both_sides = true; }); break;
    default: break;
    }
}
