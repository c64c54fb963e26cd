/*
 * Shows a model in the draw world, one row for each part that has geometry. The lists of parts and
 * skins run parallel to those of the model, and each part keeps its own transform, tint,
 * overrides, settings and row number. What goes into the making of a row, such as a material, is
 * reported with rows_changed(); what only moves, tints or hides it, with rows_moved(). make_rows()
 * builds the rows and place_rows() then gives them matrix, tint and visibility. MeshInstance wraps
 * a single mesh as a model of one part.
 */
#include "engine/render/model_instance.h"

#include "engine/render/draw_world.h"

#include <algorithm>

ModelInstance::ModelInstance(ModelPtr model, std::string name) : Drawn3D(std::move(name)) { set_model(std::move(model)); }

void ModelInstance::set_model(ModelPtr model) {
    // Must come before the parts are cleared, since they hold the row numbers. Overrides, tints
    // and settings go with the old parts; the opacity stays.
    if (_draw) drop_rows();
    _model = std::move(model);
    _parts.clear();
    _skins.clear();
    if (_model) {
        _parts.resize(_model->parts.size());
        for (size_t i = 0; i < _parts.size(); ++i) _parts[i].transform = _model->parts[i].transform;
        _skins.resize(_model->skins.size());
    }
    rows_changed();
}

// Runs the work on one part or, with ALL, on each. A number out of range does nothing, so callers
// need no check of their own.
template <class Work> void ModelInstance::for_parts(int part, Work&& work) {
    if (part == ALL)
        for (Part& p : _parts) work(p);
    else if (part >= 0 && part < part_count()) work(_parts[part]);
}

void ModelInstance::show_part(int part, bool on) {
    for_parts(part, [on](Part& p) { p.shown = on; });
    rows_moved();
}

bool ModelInstance::part_shown(int part) const { return part >= 0 && part < part_count() && _parts[part].shown; }

void ModelInstance::set_part_transform(int part, const Transform& t) {
    if (part < 0 || part >= part_count() || _parts[part].transform == t) return;
    _parts[part].transform = t;
    rows_moved();
}

Transform ModelInstance::part_transform(int part) const { return part >= 0 && part < part_count() ? _parts[part].transform : Transform{}; }

// Where a part stands relative to this node. It climbs from part to parent through the transforms
// of this instance, then from the bone of the topmost part up to the root bone. For a wheel under
// a body on a bone that gives bone * body * wheel. Bones count at rest: matrices from
// set_skin_matrices() have no influence here.
Mat4 ModelInstance::part_matrix(int part) const {
    if (part < 0 || part >= part_count()) return Mat4(1);
    Mat4 m = _parts[part].transform.matrix();
    int top = part;
    for (int p = _model->parts[part].parent; p >= 0; p = _model->parts[p].parent) {
        m = _parts[p].transform.matrix() * m;
        top = p;
    }
    for (int b = _model->parts[top].bone; b >= 0; b = _model->skeleton.bones[b].parent) m = _model->skeleton.bones[b].rest.matrix() * m;
    return m;
}

void ModelInstance::set_override(int part, const Material& material) {
    const MaterialPtr shared = share_material(material);
    for_parts(part, [&](Part& p) { p.whole = shared; });
    rows_changed();
}

void ModelInstance::set_surface_override(int part, int surface, const Material& material) {
    if (surface < 0 || surface > 255) return;
    const MaterialPtr shared = share_material(material);
    for_parts(part, [&](Part& p) {
        // Gaps are filled with null, which means no override: setting surface 2 first leaves 0 and
        // 1 as they were.
        if (static_cast<int>(p.surfaces.size()) <= surface) p.surfaces.resize(surface + 1);
        p.surfaces[surface] = shared;
    });
    rows_changed();
}

void ModelInstance::clear_whole_override(int part) {
    for_parts(part, [](Part& p) { p.whole = nullptr; });
    rows_changed();
}

void ModelInstance::clear_overrides(int part) {
    for_parts(part, [](Part& p) {
        p.whole = nullptr;
        p.surfaces.clear();
    });
    rows_changed();
}

// The first that exists wins: override of the whole part, override of the surface, the mesh's own
// material, the plain one. Numbers out of range also end at the plain one, so the reference is
// valid in each case.
const Material& ModelInstance::material(int part, int surface) const {
    if (part < 0 || part >= part_count() || surface < 0) return plain_material()->value;
    const Part& p = _parts[part];
    if (p.whole) return p.whole->value;
    if (surface < static_cast<int>(p.surfaces.size()) && p.surfaces[surface]) return p.surfaces[surface]->value;
    const MeshPtr& mesh = _model->parts[part].mesh;
    if (!mesh || surface >= static_cast<int>(mesh->surfaces.size())) return plain_material()->value;
    const int own = mesh->surfaces[surface].material;
    return own >= 0 && own < static_cast<int>(mesh->materials.size()) ? mesh->materials[own] : plain_material()->value;
}

// Points into the override the part holds; whoever is about to change the override or the model
// has to copy the material first, as set_mesh() does.
const Material* ModelInstance::whole_override(int part) const {
    return part >= 0 && part < part_count() && _parts[part].whole ? &_parts[part].whole->value : nullptr;
}

void ModelInstance::set_tint(const Color& tint, int part) {
    bool see_through = false;
    for_parts(part, [&](Part& p) {
        // Crossing an alpha of 1 needs other materials, since make_rows() blends only what is
        // faded. From 1 to 0.5 the rows change; from 0.5 to 0.3 the new tint is enough.
        see_through |= (p.tint.a < 1) != (tint.a < 1);
        p.tint = tint;
    });
    if (see_through) rows_changed();
    else rows_moved();
}

void ModelInstance::set_opacity(float opacity) {
    opacity = clamp(opacity, 0.0f, 1.0f);
    if (opacity == _opacity) return;
    // The same border as in set_tint(): only going below 1 or back to it changes the materials.
    const bool other_material = (opacity < 1) != (_opacity < 1);
    _opacity = opacity;
    if (other_material) rows_changed();
    else rows_moved();
}

const DrawSettings& ModelInstance::settings(int part) const {
    // Gives callers something to refer to when there is no such part.
    static const DrawSettings usual;
    return part >= 0 && part < part_count() ? _parts[part].settings : usual;
}

void ModelInstance::set_settings(const DrawSettings& settings, int part) {
    for_parts(part, [&](Part& p) { p.settings = settings; });
    rows_changed();
}

// Makes the parts that give way do so with the box of another node, in place of the common box
// make_rows() would work out from this model. Calling it again with the same node and box costs
// nothing.
void ModelInstance::give_way_with(const Node3D& whole, const Box3& box) {
    if (_whole == &whole && _whole_box.low == box.low && _whole_box.high == box.high) return;
    _whole = &whole;
    _whole_box = box;
    rows_changed();
}

void ModelInstance::set_skin_matrices(int skin, std::span<const Mat4> matrices) {
    if (skin < 0 || skin >= static_cast<int>(_skins.size())) return;
    // The first matrices turn the parts of this skin into skinned ones, for which rows have to be
    // made anew. Later ones are only sent to the existing skin row.
    const bool first = _skins[skin].empty();
    _skins[skin].assign(matrices.begin(), matrices.end());
    // Brings the list to one matrix for each bone: with 18 given for 20 bones the last two become
    // the identity, and surplus ones are cut off.
    _skins[skin].resize(_model->skins[skin].bones.size(), Mat4(1));
    if (first) rows_changed();
    else if (_draw && skin < static_cast<int>(_skin_rows.size()) && _skin_rows[skin] >= 0) _draw->set_skin(_skin_rows[skin], _skins[skin]);
}

// In the space of this node, without hidden parts and those that have no mesh; empty if nothing is
// left.
Box3 ModelInstance::bounds() const {
    Box3 all;
    for (int i = 0; i < part_count(); ++i)
        if (_parts[i].shown && _model->parts[i].mesh) all.add(transform_box(part_matrix(i), _model->parts[i].mesh->bounds));
    return all;
}

void ModelInstance::make_rows() {
    // Skins come before the parts, whose rows refer to them by number. One that has no matrices
    // yet keeps -1, and its parts are drawn as if they had no skin.
    _skin_rows.assign(_skins.size(), -1);
    for (size_t s = 0; s < _skins.size(); ++s)
        if (!_skins[s].empty()) {
            _skin_rows[s] = _draw->add_skin(_skins[s].size());
            _draw->set_skin(_skin_rows[s], _skins[s]);
        }
    // Windows and wheels would stay behind: what gives way as a whole does so at once.
    const bool as_one = !_whole && part_count() > 1 &&
        std::all_of(_parts.begin(), _parts.end(), [](const Part& p) { return p.settings.gives_way; });
    const Box3 whole = as_one ? bounds() : Box3{};
    for (int i = 0; i < part_count(); ++i) {
        Part& part = _parts[i];
        const ModelPart& of = _model->parts[i];
        if (!of.mesh || of.mesh->indices.empty()) continue;
        const bool skinned = of.skin >= 0 && _skin_rows[of.skin] >= 0;
        DrawWorld::Look look{of.mesh, of.coarser, part.whole, part.surfaces, skinned};
        std::vector<MaterialPtr> changed;
        // A negative determinant means mirrored: a scale of (-1, 1, 1) gives -1, while (-1, -1, 1)
        // gives 1 and is merely a turn. Remembered so that place_rows() notices when it flips.
        part.mirrored = glm::determinant(Mat3(world_matrix() * part_matrix(i))) < 0;
        // Tint and opacity multiply: 0.8 and 0.5 leave 0.4.
        const bool faded = part.tint.a * _opacity < 1;
        if (faded || part.mirrored) {
            for (size_t s = 0; s < of.mesh->surfaces.size(); ++s) {
                // A copy, since the original may be shared with others. material() has already
                // settled which override wins, which is why the whole override is cleared below.
                // Sharing the changed copy lets instances faded alike use one object.
                Material m = material(i, static_cast<int>(s));
                if (faded && m.blend != Blend::additive) m.blend = Blend::blended;
                if (part.mirrored) m.both_sides = true;  // its outside is wound like an inside
                changed.push_back(share_material(m));
            }
            look.whole = nullptr;
            look.surfaces = changed;
        }
        // The common box is in the space of this node and the row wants it in that of the part,
        // hence the inverse: for a part moved by 2 along x the box shifts by -2.
        if (!whole.empty()) look.gives_way_with = transform_box(glm::inverse(part_matrix(i)), whole);
        // A box set through give_way_with() applies only to parts whose settings let them give
        // way.
        if (_whole && part.settings.gives_way) look.whole_node = _whole, look.gives_way_with = _whole_box;
        part.row = _draw->add_row(look, part.settings);
        if (skinned) _draw->set_row_skin(part.row, _skin_rows[of.skin]);
    }
}

void ModelInstance::drop_rows() {
    // Each number is reset as its row is removed, so a second call removes nothing twice. Rows go
    // before the skins they refer to.
    for (Part& part : _parts)
        if (part.row >= 0) _draw->remove_row(std::exchange(part.row, -1));
    for (int skin : _skin_rows)
        if (skin >= 0) _draw->remove_skin(skin);
    _skin_rows.clear();
}

void ModelInstance::place_rows() {
    const Mat4& here = world_matrix();
    for (int i = 0; i < part_count(); ++i) {
        const Part& part = _parts[i];
        if (part.row < 0) continue;
        const bool visible = shown() && part.shown;
        // Without parent, bone or transform of its own the part's matrix is the identity, so the
        // climb and the product are saved.
        const bool plain = _model->parts[i].parent < 0 && _model->parts[i].bone < 0 && part.transform == Transform{};
        const Mat4 place = plain ? here : here * part_matrix(i);
        // The row was made with materials for the other winding, so a flip, as by a negative scale
        // on a node above, needs new rows.
        if ((glm::determinant(Mat3(place)) < 0) != part.mirrored) rows_changed();
        _draw->place_row(part.row, place, pack_tint(part.tint.with_alpha(part.tint.a * _opacity)), visible);
    }
}

ModelPtr model_of(MeshPtr mesh, std::string part_name) {
    // set_model() takes a null model as nothing to draw.
    if (!mesh) return nullptr;
    auto model = std::make_shared<Model>();
    ModelPart part;
    part.name = std::move(part_name);
    part.mesh = std::move(mesh);
    model->parts.push_back(std::move(part));
    return model;
}

static MeshPtr finished(MeshData mesh) {
    // A key of 0 marks a mesh that has not been finished; GpuMeshes finds geometry by this key.
    if (!mesh.key) mesh.finish();
    return std::make_shared<MeshData>(std::move(mesh));
}

MeshInstance::MeshInstance(MeshPtr mesh, std::string name) : ModelInstance(model_of(std::move(mesh)), std::move(name)) {}

MeshInstance::MeshInstance(MeshData mesh, const Material& material, std::string name)
    : ModelInstance(model_of(finished(std::move(mesh))), std::move(name)) {
    set_override(0, material);
}

void MeshInstance::set_mesh(MeshPtr mesh) {
    // Its material and settings stay: only the geometry is another.
    const Material* own = whole_override(0);
    // Copied, as are the settings, because set_model() clears the part that both refer to. Tint,
    // transform and overrides of single surfaces are not carried over.
    const Material kept = own ? *own : Material{};
    const bool has_own = own != nullptr;
    const DrawSettings how = settings(0);
    set_model(model_of(std::move(mesh)));
    if (has_own) set_override(0, kept);
    set_settings(how, 0);
}
