/*
 * Decides for each picture which of the sun's shadow maps to draw again and which to keep, and
 * holds them as tiles of one depth texture. choose() comes first, since the rest reads the places,
 * tiles and size it sets. Drawing then runs begin() for each chosen tile and finish() once, while
 * fill() and flags() tell the shaders how to read the result. A main view with one cascade has a
 * sharp map in tile 0 and, for long shadow distances, a wide one in tile 1.
 */
#include "engine/render/shadow_maps.h"

#include "base/time.h"
#include "engine/render/shadow_places.h"
#include "engine/render/target.h"

#include <algorithm>

// A radius: 260 m across, so at 1024 texels each covers about 25 cm.
constexpr float WIDE_M = 130;

ShadowMaps::~ShadowMaps() {
    if (!_map) return;
    glDeleteTextures(1, &_map);
    glDeleteFramebuffers(1, &_frame);
}

// A sun direction off by 0.003 is a turn of about 0.17 degrees. A record whose world was set to
// null fits no real world.
bool ShadowMaps::fits(const Kept& kept, const Picture& p, float most_m) {
    return kept.world == p.world && glm::distance(kept.eye, p.view->eye) < most_m &&
        glm::distance(kept.way, glm::normalize(Vec3(p.sun->world_matrix()[2]))) < 0.003f;
}

void ShadowMaps::choose(const Picture& p) {
    _drawn_count = _count = _kept_triangles = 0;
    _wide = false;
    _software = p.software;
    if (!p.sun) return;
    _way = glm::normalize(Vec3(p.sun->world_matrix()[2]));
    _bias = p.sun->shadow_bias;
    _normal_bias = p.sun->shadow_normal_bias;
    _count = p.cascades ? clamp(p.cascades, 1, 4) : p.software || !p.main_view ? 1 : 3;
    _size = p.size ? p.size : p.software ? 1024 : 2048;
    // At least two, so that a single cascade leaves the wide map its tile: 2048 by 1024 texels at
    // size 1024.
    _tiles = std::max(_count, 2);
    // The index in _drawn is not the tile: when the wide map alone is due, _drawn[0] belongs to
    // tile 1.
    auto add = [&](int tile) {
        _tiles_drawn[_drawn_count] = tile;
        _drawn[_drawn_count++] = _places[tile];
    };
    const float distance = std::min(p.sun->shadow_distance_m, p.view->far_m);
    if (_count > 1 || !p.main_view) {
        place_shadows(*p.view, _way, distance, p.sun->splits, _size, {_places, static_cast<size_t>(_count)});
        for (int i = 0; i < _count; ++i) add(i);
        // These tiles are drawn over, so the kept records must not be taken up again.
        _near.world = _far.world = nullptr;
        return;
    }
    const int64_t now = time_ms();
    _wide = distance > 60;
    // A fresh sharp map starts with used false: the next picture reuses it if it fits, and the one
    // after draws anew unless busy.
    const bool near_due = _near.used && !p.busy;
    if (!near_due && fits(_near, p, 2)) {
        _places[0] = _near.place;
        _near.used = true;
        _kept_triangles = _triangles;
    } else {
        place_shadows(*p.view, _way, distance, p.sun->splits, _size, {_places, 1});
        _near = {_places[0], p.view->eye, _way, p.world, now, false};
        add(0);
    }
    if (!_wide) return;
    // The wide one waits for a frame that has nothing else to draw, but not for long.
    const bool room = !_drawn_count && !p.busy;
    // With room it is redrawn after 3 s or 20 m; without, it holds until 3.2 s or 24 m and is then
    // drawn regardless.
    if (room ? fits(_far, p, 20) && now - _far.at_ms < 3000 : fits(_far, p, 24) && now - _far.at_ms < 3200) {
        _places[1] = _far.place;
        return;
    }
    PlanView around = *p.view;
    // Not normalized again, so the shift of up to 58.5 m shrinks as the eye looks down.
    around.forward = Vec3(p.view->forward.x, 0, p.view->forward.z);
    around.eye += around.forward * (WIDE_M * 0.45f);
    place_around(around.eye, _way, WIDE_M, _size, _places[1]);
    _places[1].apart = true;
    _far = {_places[1], p.view->eye, _way, p.world, now, true};
    add(1);
}

void ShadowMaps::planned(int triangles) {
    // Counts that include the wide map would overstate what the kept sharp one saves.
    if (_drawn_count == 1 && _tiles_drawn[0] == 0) _triangles = triangles;
}

void ShadowMaps::fill(FrameBlock& b) const {
    if (!_count) return;
    // Grows with the texel: radius 34 at size 1024 gives 6.6 cm, times a bias of 1.2 plus 2 cm is
    // about 10 cm.
    b.to_sun.w = 0.02f + _normal_bias * _places[0].radius * 2 / static_cast<float>(_size);
    for (int i = 0; i < _count; ++i) {
        b.shadows[i] = _places[i].matrix;
        b.shadow_far[i] = _places[i].far_m;
    }
    if (_count == 1) {
        // From a place in the sharp map (0..1 each way) to that in the wide one: times the first column, plus the
        // second. Its corners are coarse, so it is asked a little nearer to the sun.
        const PlanShadow &sharp = _places[0], &wide = _places[1];
        const float flat = sharp.radius / wide.radius, deep = (sharp.radius + SHADOW_REACH_M) / (wide.radius + SHADOW_REACH_M);
        // Both maps share the sun's axes, so scale and offset suffice. Radii 34 and 130 give 0.26
        // across and 94 / 190 = 0.49 in depth.
        const Vec3 k(flat, flat, deep), from(sharp.matrix[3]), to(wide.matrix[3]);
        Mat4& way = b.shadows[1];
        way[0] = Vec4(k, _wide ? 4.0f : -1.0f);  // where it begins to fade; without it all beyond is lit
        way[1] = Vec4((1.0f + to - k - from * k) * 0.5f, 0);
        way[1].z -= 0.3f / (wide.radius + SHADOW_REACH_M);
    }
    b.counts.y = static_cast<float>(_count);
    b.counts.w = static_cast<float>(_tiles);
}

uint32_t ShadowMaps::flags() const {
    return !_count ? 0 : SHADOWED | (_count > 1 ? uint32_t(CASCADES) : 0) | (_software ? 0 : uint32_t(SOFT_SHADOW));
}

void shape_shadow_map(int width, int height) {
    glTexImage2D(GL_TEXTURE_2D, 0, GL_DEPTH_COMPONENT16, width, height, 0, GL_DEPTH_COMPONENT, GL_UNSIGNED_SHORT, nullptr);
    Target::smooth();
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_FUNC, GL_LEQUAL);
}

bool ShadowMaps::make_room(Errands* errands) {
    const IVec2 size(_size * _tiles, _size);
    if (!_count || size == _room) return true;
    // A caller without errands cannot wait, so an unfinished texture is given up and made anew.
    // The errand holds its own share of the old record.
    if (!_coming || _coming->size != size || (!errands && !*_coming->over)) {
        _coming = std::make_shared<Coming>(Coming{size});
        _coming->over = run_errand(errands, [c = _coming] {
            glGenTextures(1, &c->map);
            glActiveTexture(GL_TEXTURE2);
            glBindTexture(GL_TEXTURE_2D, c->map);
            shape_shadow_map(c->size.x, c->size.y);
        });
    }
    if (!*_coming->over) return false;
    glDeleteTextures(1, &_map);
    _map = std::exchange(_coming, nullptr)->map;
    _room = size;
    // Framebuffers, unlike textures, are not shared between GL contexts, so this stays out of the
    // errand.
    if (!_frame) glGenFramebuffers(1, &_frame);
    glBindFramebuffer(GL_FRAMEBUFFER, _frame);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, _map, 0);
    return true;
}

void ShadowMaps::begin(int tile, bool first) {
    if (first) {
        make_room(nullptr);
        glActiveTexture(GL_TEXTURE2);
        // The map must not be bound for reading while it is drawn into.
        glBindTexture(GL_TEXTURE_2D, 0);
        glBindFramebuffer(GL_FRAMEBUFFER, _frame);
        glEnable(GL_DEPTH_TEST);
        glDepthFunc(GL_LEQUAL);
        glDepthMask(GL_TRUE);
        glEnable(GL_POLYGON_OFFSET_FILL);
        glEnable(GL_SCISSOR_TEST);
    }
    // More would let the sun through walls into the corners of rooms, less stripe them. The only sharp map has coarse
    // texels, but is asked without a blur.
    glPolygonOffset(_software && !_places[tile].apart ? 0.3f : 1.25f, 3 + _bias * 25);
    glViewport(tile * _size, 0, _size, _size);
    // The viewport does not limit glClear; without the scissor, a kept neighbour tile would be
    // wiped.
    glScissor(tile * _size, 0, _size, _size);
    glClear(GL_DEPTH_BUFFER_BIT);
}

void ShadowMaps::finish() {
    if (_drawn_count) {
        glDisable(GL_POLYGON_OFFSET_FILL);
        glDisable(GL_SCISSOR_TEST);
    }
    // Binds the map even if nothing was drawn, as kept tiles are still read.
    if (!_count) return;
    glActiveTexture(GL_TEXTURE2);
    glBindTexture(GL_TEXTURE_2D, _map);
    glActiveTexture(GL_TEXTURE0);  // where pictures go that come while one draws
}
