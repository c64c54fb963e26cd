/*
 * Keeps the drawn things of a world as parallel arrays indexed by row: a bounding sphere, the
 * numbers of a shape and of settings, and the instance data. Changed nodes queue through due(),
 * and refresh() lets them remake and place their rows, so it must run before the arrays are read.
 * A row holds one use of a shape, and a shape one use of a kind for each surface it draws. Equal
 * ones are shared, and the last use to go frees the slot. Freed numbers are handed out again, so
 * none may be kept after its removal.
 */
#include "engine/render/draw_world.h"

#include "base/log.h"
#include "base/time.h"

#include <glm/gtc/packing.hpp>

#include <algorithm>

// Four half floats of 16 bits, red lowest; unlike bytes they keep values above 1.
uint64_t pack_tint(const Color& c) { return glm::packHalf4x16(Vec4(c.r, c.g, c.b, c.a)); }

// The order of the values counts. Different inputs may collide, so those who look up by it compare
// the real fields as well.
static size_t mix(size_t h, uint64_t v) { return (h ^ v) * 0x9E3779B97F4A7C15ull + (h >> 29); }

// A node stands in the list once, however often it changes before the next refresh().
void DrawWorld::due(Drawn3D* node, Drawn3D::Due what) {
    if (node->_due == Drawn3D::Due::nothing) {
        node->_due_index = static_cast<int>(_due.size());
        _due.push_back(node);
    }
    // The larger demand wins: a move after a change of mesh must not turn make back into place.
    node->_due = std::max(node->_due, what);
}

void DrawWorld::forget(Drawn3D* node) {
    if (node->_due == Drawn3D::Due::nothing) return;
    // The slot is emptied, not erased, since other nodes remember their index in this list.
    _due[node->_due_index] = nullptr;
    node->_due = Drawn3D::Due::nothing;
}

void DrawWorld::refresh() {
    for (size_t i = 0; i < _due.size(); ++i) {  // nodes may add themselves once more
        Drawn3D* node = _due[i];
        if (!node) continue;
        // Reset before the calls below, so that a node which changes again meanwhile is appended
        // and handled later in this same loop.
        const Drawn3D::Due what = std::exchange(node->_due, Drawn3D::Due::nothing);
        if (what == Drawn3D::Due::make) {
            node->drop_rows();
            node->make_rows();
        }
        // Runs after make too, because new rows start hidden.
        node->place_rows();
    }
    _due.clear();
}

// --- kinds, shapes, settings: few, shared, counted ---

static void forget_index(std::unordered_multimap<size_t, uint32_t>& by_key, size_t key, uint32_t index) {
    // Several indices can share a key, so only the pair with this index goes.
    const auto [from, to] = by_key.equal_range(key);
    for (auto it = from; it != to; ++it)
        if (it->second == index) {
            by_key.erase(it);
            return;
        }
}

// Finds or makes the kind and takes one use of it, which drop_kind() gives back. Surfaces of one
// mesh differ by their first index.
uint32_t DrawWorld::kind_of(const MeshPtr& mesh, const Surface3D& surface, const MaterialPtr& material, bool skinned, bool receives,
                            bool casts) {
    size_t key = mix(mix(mesh->key, surface.first_index), material->number);
    key = mix(key, skinned * 4 + receives * 2 + casts);
    const auto [from, to] = _kind_by_key.equal_range(key);
    for (auto it = from; it != to; ++it) {
        Kind& kind = _kinds[it->second];
        if (kind.mesh == mesh && kind.material == material && kind.first_index == surface.first_index && kind.skinned == skinned &&
            kind.receives_shadow == receives && kind.casts_shadow == casts) {
            ++kind.uses;
            return it->second;
        }
    }
    uint32_t index;
    if (_free_kinds.empty()) {
        index = static_cast<uint32_t>(_kinds.size());
        _kinds.emplace_back();
    } else {
        index = _free_kinds.back();
        _free_kinds.pop_back();
    }
    const Material& m = material->value;
    Kind& kind = _kinds[index];
    // Filled by position, so this list must follow the field order of Kind. The 0 is the order,
    // set below; the 1 is the caller's use.
    kind = {mesh,
            material,
            surface.first_index,
            surface.index_count,
            0,
            key,
            1,
            m.blend == Blend::blended || m.blend == Blend::additive,
            skinned,
            receives,
            casts,
            m.shader == id("ground") || m.shader == id("ground_mixed"),
            m.shader == id("stylized_water") && m.blend == Blend::blended};
    // Priority, then what is costly to change: program, textures, mesh.
    const uint64_t look = mix(std::hash<std::string>()(m.texture), m.shader.hash + (m.unlit * 2 + skinned) * 7919u) & 0xFFFF;
    // From the top: 8 bits priority, 1 bit cut-out, 16 bits look from bit 36, 18 bits material, 18
    // bits mesh. Priority 0 gives 128 in the top byte and -127 gives 1, so negative ones sort
    // first. Cut-outs follow solid things of the same priority.
    kind.order = uint64_t(clamp(m.priority, -127, 127) + 128) << 56 | uint64_t(m.blend == Blend::cut_out) << 55 | look << 36 |
        uint64_t(material->number & 0x3FFFF) << 18 | (mesh->key & 0x3FFFF);
    _kind_by_key.emplace(key, index);
    _kinds_changed = true;
    return index;
}

void DrawWorld::drop_kind(uint32_t index) {
    Kind& kind = _kinds[index];
    if (--kind.uses > 0) return;
    // Must come before the wipe, which clears the hash it needs.
    forget_index(_kind_by_key, kind.hash, index);
    kind = {};
    _free_kinds.push_back(index);
    _kinds_changed = true;
}

constexpr float PERSON_M = 0.7f;  // no person is wider

// Some of its corners are asked: the rest lies between them.
static bool is_round(const DrawWorld::Look& look) {
    constexpr float CORNER = 1.33f;  // of a ball 1, of a post 1.4, of a box 1.7
    constexpr size_t ASKED = 256;
    if (!look.gives_way_with.empty() || !look.mesh || look.mesh->positions.empty()) return false;
    const std::vector<Vec3>& corners = look.mesh->positions;
    // The lower limit keeps a flat mesh from dividing by zero.
    const Vec3 center = look.mesh->bounds.center(), half = glm::max(look.mesh->bounds.size() * 0.5f, Vec3(1e-4f));
    // At most 256 are asked: 1000 corners give a step of 1000 / 256 + 1 = 4, thus 250.
    for (size_t i = 0; i < corners.size(); i += corners.size() / ASKED + 1)
        if (glm::length((corners[i] - center) / half) > CORNER) return false;
    return true;
}

// Finds or makes the shape for a look and takes one use of it. The whole key is compared, not just
// its hash. The box enters it in millimetres, so boxes that round alike share a shape.
uint32_t DrawWorld::shape_of(const Look& look, const DrawSettings& settings) {
    std::vector<uint64_t> key = {look.mesh->key, look.whole ? look.whole->number : 0,
                                 uint64_t(look.skinned * 4 + settings.receives_shadow * 2 + settings.casts_shadow)};
    for (const MaterialPtr& m : look.surfaces) key.push_back(m ? m->number : 0);
    if (look.whole_node) key.push_back(reinterpret_cast<uintptr_t>(look.whole_node));
    if (const Box3& with = look.gives_way_with; !with.empty())
        for (int i = 0; i < 3; ++i)
            key.push_back(uint64_t(std::lround(with.low[i] * 1000)) << 32 ^ uint64_t(std::lround(with.high[i] * 1000)));
    size_t hash = 0;
    for (uint64_t v : key) hash = mix(hash, v);
    const auto [from, to] = _shape_by_key.equal_range(hash);
    for (auto it = from; it != to; ++it)
        if (_shapes[it->second].key == key) {
            ++_shapes[it->second].uses;
            return it->second;
        }

    uint32_t index;
    if (_free_shapes.empty()) {
        index = static_cast<uint32_t>(_shapes.size());
        _shapes.emplace_back();
    } else {
        index = _free_shapes.back();
        _free_shapes.pop_back();
    }
    Shape shape;
    shape.key = std::move(key);
    shape.hash = hash;
    shape.uses = 1;
    shape.skinned = look.skinned;
    shape.center = look.mesh->bounds.center();
    shape.before = look.gives_way_with.empty() ? look.mesh->bounds : look.gives_way_with;
    shape.before_from = look.whole_node;
    shape.round = is_round(look);
    const Vec3 wide = shape.before.size();
    // Height does not count: a box of 0.6 by 1.8 by 0.5 is slender.
    shape.slender = look.whole_node && std::max(wide.x, wide.z) < PERSON_M;
    // Half the diagonal encloses the box; skinned meshes get half as much again, since bones can
    // carry corners outside it. A box of 1 by 2 by 2 has a diagonal of 3: radius 1.5, or 2.25
    // skinned.
    shape.radius = glm::length(look.mesh->bounds.size()) * (look.skinned ? 0.75f : 0.5f);
    // Shoes go where their wearer goes: the parts of a figure are seen, and left out, together.
    if (look.skinned) shape.radius = std::max(shape.radius, 1.23f);
    // Level 0 is the mesh itself, then the coarser ones. Empty ones are skipped, so a level's
    // index can differ from its place in coarser.
    for (size_t l = 0; l <= look.coarser.size(); ++l) {
        const MeshPtr& mesh = l ? look.coarser[l - 1] : look.mesh;
        if (!mesh || mesh->indices.empty()) continue;
        Level level;
        level.up_to_px = mesh->up_to_px;
        for (size_t s = 0; s < mesh->surfaces.size(); ++s) {
            const Surface3D& surface = mesh->surfaces[s];
            if (surface.index_count == 0) continue;
            // The first that exists wins: one material for the whole, the look's own for this
            // surface, the mesh's, the plain one.
            MaterialPtr material = look.whole;
            if (!material && s < look.surfaces.size()) material = look.surfaces[s];
            if (!material && surface.material >= 0 && surface.material < static_cast<int>(mesh->materials.size()))
                material = share_material(mesh->materials[surface.material]);
            if (!material) material = plain_material();
            const uint32_t kind = kind_of(mesh, surface, material, look.skinned, settings.receives_shadow, settings.casts_shadow);
            level.kinds.push_back(kind);
            level.triangles += surface.index_count / 3;
            shape.blended |= _kinds[kind].blended;
        }
        shape.levels.push_back(std::move(level));
    }
    _shapes[index] = std::move(shape);
    _shape_by_key.emplace(hash, index);
    return index;
}

void DrawWorld::drop_shape(uint32_t index) {
    if (--_shapes[index].uses > 0) return;
    // Gives back the uses that shape_of() took, one for each entry, even where a kind appears
    // twice.
    for (const Level& level : _shapes[index].levels)
        for (uint32_t kind : level.kinds) drop_kind(kind);
    forget_index(_shape_by_key, _shapes[index].hash, index);
    _shapes[index] = {};
    _free_shapes.push_back(index);
}

// Entries are never removed, so an index stays good and needs no count. The search is linear,
// which suits few distinct settings.
uint32_t DrawWorld::settings_of(const DrawSettings& settings) {
    for (size_t i = 0; i < _settings.size(); ++i)
        if (_settings[i] == settings) return static_cast<uint32_t>(i);
    _settings.push_back(settings);
    return static_cast<uint32_t>(_settings.size() - 1);
}

const std::vector<uint32_t>& DrawWorld::sorted_kinds() {
    // Sorted anew only after a kind was made or freed; another use of a known kind changes nothing
    // here. Freed slots have no uses and are passed over.
    if (_kinds_changed) {
        _kinds_changed = false;
        _sorted.clear();
        for (uint32_t i = 0; i < _kinds.size(); ++i)
            if (_kinds[i].uses > 0 && !_kinds[i].blended) _sorted.push_back(i);
        std::sort(_sorted.begin(), _sorted.end(), [this](uint32_t a, uint32_t b) { return _kinds[a].order < _kinds[b].order; });
    }
    return _sorted;
}

// --- rows ---

static constexpr size_t FEW_ROWS = 4000, MANY_ROWS = 100000;

int DrawWorld::add_row(const Look& look, const DrawSettings& settings) {
    // Shapes are told apart by this key, so two meshes without one could end up sharing a shape.
    if (!look.mesh->key) log_error("[picture] a mesh made in code is drawn without finish()");
    int row;
    if (_free_rows.empty()) {
        row = static_cast<int>(_spheres.size());
        // The forest has tens of thousands. To move them halts a frame; room that is never filled takes no memory.
        if (_spheres.size() == _spheres.capacity()) {
            // Room grows from 64 to 192, 448 and so on; from 4000 rows on it jumps to at least
            // 100000. The three arrays are reserved together as they share the row index.
            const size_t most = _spheres.size() < FEW_ROWS ? 2 * _spheres.size() + 64 : std::max(MANY_ROWS, 2 * _spheres.size());
            _spheres.reserve(most);
            _infos.reserve(most);
            _instances.reserve(most);
        }
        // Hidden until place_row() gives it a real radius.
        _spheres.emplace_back(0, 0, 0, -1);
        _infos.emplace_back();
        _instances.emplace_back();
    } else {
        row = _free_rows.back();
        _free_rows.pop_back();
    }
    _infos[row] = {shape_of(look, settings), settings_of(settings)};
    _instances[row] = {};
    // Below 0 means no skin; 0 would be a valid one.
    _instances[row].skin = -1;
    return row;
}

void DrawWorld::remove_row(int row) {
    drop_shape(_infos[row].shape);
    // Hides the row at once, as it stays in the arrays until add_row() takes it again.
    _spheres[row].w = -1;
    _free_rows.push_back(row);
}

void DrawWorld::place_row(int row, const Mat4& m, uint64_t tint, bool shown) {
    if (!shown) {
        _spheres[row].w = -1;
        return;
    }
    InstanceData& data = _instances[row];
    // glm stores columns, so this turns them into rows. The fourth row is left out.
    for (int i = 0; i < 3; ++i) data.rows[i] = {m[0][i], m[1][i], m[2][i], m[3][i]};
    data.tint = tint;
    const Shape& shape = _shapes[_infos[row].shape];
    // The longest axis counts: a scale of 1, 2, 1 doubles the radius. Squares are compared, so one
    // root is enough.
    const float size = std::sqrt(
        std::max({glm::dot(Vec3(m[0]), Vec3(m[0])), glm::dot(Vec3(m[1]), Vec3(m[1])), glm::dot(Vec3(m[2]), Vec3(m[2]))}));
    _spheres[row] = Vec4(transform_point(m, shape.center), shape.radius * size);
}

void DrawWorld::set_row_skin(int row, int skin) { _instances[row].skin = static_cast<float>(skin); }

// --- skins: stretches of one table, reused by length ---

int DrawWorld::add_skin(size_t matrices) {
    SkinRange range{0, static_cast<uint32_t>(matrices)};
    // Only a stretch of exactly the same length is reused. It keeps its old matrices until
    // set_skin() writes new ones.
    if (const auto free = _free_skin_rows.find(range.count); free != _free_skin_rows.end()) {
        range.first = free->second;
        _free_skin_rows.erase(free);
    } else {
        // Counted in matrices, not in rows of the table: after 100 matrices first is 100, and its
        // data begins at row 300.
        range.first = static_cast<uint32_t>(_skin_rows.size() / 3);
        _skin_rows.resize(_skin_rows.size() + matrices * 3);
    }
    if (_free_skins.empty()) {
        _skins.push_back(range);
        return static_cast<int>(_skins.size()) - 1;
    }
    const int skin = _free_skins.back();
    _free_skins.pop_back();
    _skins[skin] = range;
    return skin;
}

void DrawWorld::set_skin(int skin, std::span<const Mat4> matrices) {
    const SkinRange& range = _skins[skin];
    Vec4* to = &_skin_rows[size_t(range.first) * 3];
    // Surplus matrices are ignored; if too few come, the rest keep their former values.
    for (size_t i = 0; i < std::min<size_t>(matrices.size(), range.count); ++i) {
        const Mat4& m = matrices[i];
        for (int r = 0; r < 3; ++r) *to++ = {m[0][r], m[1][r], m[2][r], m[3][r]};
    }
}

// Gives back the stretch and the number separately, as a later skin may take one without the
// other. To be called once for each skin.
void DrawWorld::remove_skin(int skin) {
    _free_skin_rows.emplace(_skins[skin].count, _skins[skin].first);
    _free_skins.push_back(skin);
}

void DrawWorld::seen_from(const Vec3& eye, float far_m) {
    const int64_t now = time_ms();
    // Drops eyes older than two seconds and those within 30 m of the new one, so a moving camera
    // replaces its own entry.
    std::erase_if(eyes, [&](const Eye& e) { return now - e.at_ms > 2000 || glm::distance(e.position, eye) < 30; });
    // With 16 still left after that, the new eye is not noted.
    if (eyes.size() < 16) eyes.push_back({eye, far_m, now});
}
