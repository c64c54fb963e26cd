/*
 * Simulates short-lived particles on the processor and shows each as one row of the draw world.
 * frame() looks for an eye in reach, then lets simulate() age, move and remove the living and
 * bear() add new ones, and reports the change. place_rows() writes that state into rows, matched
 * to particles by index alone. Birth, forces and placing must agree on the space: the node's own
 * if the style is local, else the world's.
 */
#include "engine/render/particles.h"

#include "engine/render/draw_world.h"

#include <algorithm>
#include <map>

// White, full in the middle, fading to its rim; one for each softness in use.
static std::shared_ptr<const Image> round_picture(float softness) {
    static std::map<int, std::shared_ptr<const Image>> known;
    auto& image = known[static_cast<int>(softness * 100)];
    if (image) return image;
    constexpr int SIDE = 32;
    auto made = std::make_shared<Image>(Image{SIDE, SIDE, {}});
    for (int y = 0; y < SIDE; ++y)
        for (int x = 0; x < SIDE; ++x) {
            // Measured from pixel centres, with 1 at the middle of each side; the corners lie
            // beyond and clamp to 0. At softness 2, half way out gives 1 - 0.25 = 0.75, stored as
            // 191.
            const float away = glm::length(Vec2(x, y) + 0.5f - SIDE / 2.0f) / (SIDE / 2.0f);
            const float opacity = clamp(1 - std::pow(away, softness), 0.0f, 1.0f);
            made->rgba.insert(made->rgba.end(), {255, 255, 255, static_cast<uint8_t>(opacity * 255)});
        }
    return image = made;
}

// Reads a curve of evenly spaced values at a share of 0..1. With three values, 0.75 gives at =
// 1.5, half way from the second to the third. The limit on i keeps i + 1 inside the list at share
// 1.
template <class T> static T over_life(const std::vector<T>& values, float share, auto&& mix) {
    if (values.size() < 2) return values.empty() ? T{} : values[0];
    const float at = share * static_cast<float>(values.size() - 1);
    const size_t i = std::min(static_cast<size_t>(at), values.size() - 2);
    return mix(values[i], values[i + 1], at - static_cast<float>(i));
}

Particles::Particles(ParticleStyle style, std::string name) : Drawn3D(std::move(name)), _style(std::move(style)) {
    static uint64_t seed = 0;
    _random.set_seed(++seed);
    run_frames();
}

// The living keep the speed, life and size drawn at birth; gravity, colors and the size curve are
// read from the style as they go.
void Particles::set_style(ParticleStyle style) {
    _style = std::move(style);
    rows_changed();
}

void Particles::set_count(int count) { _style.count = std::max(count, 0); }

// Clearing _spent lets a burst go off again when this is called with true.
void Particles::set_emitting(bool on) {
    _emitting = on;
    _spent = false;
}

void Particles::restart() {
    _particles.clear();
    _emitting = true;
    _spent = _warm = false;
    _due = 0;
}

float Particles::any(const Range& r) { return _random.range(r.low, r.high); }

void Particles::bear(float age_s) {
    const ParticleStyle& s = _style;
    Particle p{};
    const float turn = _random.range(0, TAU);
    switch (s.birth) {
    case ParticleStyle::Birth::point: break;
    case ParticleStyle::Birth::box: p.position = Vec3(_random.range(-1, 1), _random.range(-1, 1), _random.range(-1, 1)) * s.extent; break;
    case ParticleStyle::Birth::sphere: {
        const float y = _random.range(-1, 1), flat = std::sqrt(1 - y * y);
        p.position = Vec3(std::sin(turn) * flat, y, std::cos(turn) * flat) * (s.extent.x * std::cbrt(_random.unit()));
        break;
    }
    case ParticleStyle::Birth::disc:
    case ParticleStyle::Birth::ring: {
        const float hole = s.birth == ParticleStyle::Birth::ring ? s.inner_radius : 0;
        // Drawn evenly in squared radius, so equal areas get equal numbers: between 3 and 5, a
        // draw of 0.5 gives sqrt(17), about 4.1.
        const float r = std::sqrt(lerp(hole * hole, s.extent.x * s.extent.x, _random.unit()));
        p.position = Vec3(std::sin(turn) * r, 0, std::cos(turn) * r);
        break;
    }
    }
    const Vec3 way = glm::dot(s.direction, s.direction) > 1e-6f ? glm::normalize(s.direction) : Vec3(0, 1, 0);
    // The helper axis changes when the way is nearly upright, since the cross product of parallel
    // vectors is zero and cannot be normalized.
    const Vec3 side = glm::normalize(glm::cross(way, std::fabs(way.y) > 0.9f ? Vec3(1, 0, 0) : Vec3(0, 1, 0)));
    const float tilt = s.spread * std::sqrt(_random.unit()), around = _random.range(0, TAU);
    p.velocity = way * std::cos(tilt) + (side * std::cos(around) + glm::cross(way, side) * std::sin(around)) * std::sin(tilt);
    p.velocity *= any(s.speed);
    // Kept above 0, as place_rows() divides by it.
    p.life = std::max(any(s.life_s), 0.01f);
    p.size = any(s.size);
    p.damping = any(s.damping);
    p.spin = any(s.spin);
    p.angle = s.spin.low != s.spin.high ? turn : 0;
    // Held in world space, these stay behind when the node moves on. A birth that begins_at
    // refuses is not tried again.
    if (!s.local) {
        p.position = to_world(p.position);
        p.velocity = transform_direction(world_matrix(), p.velocity);
        if (s.begins_at && !s.begins_at(p.position)) return;
    }
    p.age = age_s;
    p.position += p.velocity * age_s;
    _particles.push_back(p);
}

void Particles::simulate(float delta_s) {
    const ParticleStyle& s = _style;
    const Vec3 middle = s.local ? Vec3(0) : world_position();
    const bool pulls = s.pull_along != 0 || s.pull_around != 0 || s.pull_outward != 0;
    for (Particle& p : _particles) {
        p.age += delta_s;
        Vec3 push = s.gravity;
        if (pulls) {
            const Vec3 out(p.position.x - middle.x, 0, p.position.z - middle.z);
            const float away = glm::length(out);
            // On the axis itself there is no outward way to divide by. A positive pull_around
            // pushes a particle at +x towards -z.
            if (away > 1e-4f) push += out / away * s.pull_outward + Vec3(out.z, 0, -out.x) / away * s.pull_around;
            push.y += s.pull_along;
        }
        // Held at 0 or above: damping 12 over 0.1 s would give -0.2 and turn the particle round.
        p.velocity = (p.velocity + push * delta_s) * std::max(1 - p.damping * delta_s, 0.0f);
        p.position += p.velocity * delta_s;
        p.angle += p.spin * delta_s;
    }
    std::erase_if(_particles, [](const Particle& p) { return p.age >= p.life; });
    if (!_emitting || _spent) return;
    if (s.burst) {
        for (int i = 0; i < s.count; ++i) bear(0);
        _spent = true;
        return;
    }
    // As many a second as keep the wanted number alive.
    const float life = std::max((s.life_s.low + s.life_s.high) / 2, 0.01f);
    // A count of 28 living 2 to 3 s needs 28 / 2.5 = 11.2 births a second; fractions carry over to
    // the next step. The cap keeps a full emitter from saving up more than one whole set.
    _due = std::min(_due + delta_s * static_cast<float>(s.count) / life, static_cast<float>(s.count));
    for (; _due >= 1 && alive() < s.count; --_due) bear(_random.unit() * delta_s);
}

void Particles::frame(float delta_s) {
    if (!_draw) return;
    bool near = false;
    for (const auto& eye : _draw->eyes) near |= glm::distance(eye.position, world_position()) < _style.far_m;
    if (!near || !shown()) {
        if (!_particles.empty()) _particles.clear(), rows_moved();
        _warm = false;
        return;
    }
    if (!_warm) {
        _warm = true;
        // At most 20 s, some 400 steps, all within this one frame.
        for (float t = 0; t < std::min(_style.warm_up_s, 20.0f); t += 1.0f / 20) simulate(1.0f / 20);
    }
    // Noted before the step: when the last one dies, the rows must be placed once more to hide it,
    // and finished is sent just at that change.
    const bool some = !_particles.empty();
    simulate(std::min(delta_s, 0.1f));
    if (some || !_particles.empty()) rows_moved();
    if (some && _particles.empty() && (_spent || !_emitting)) finished.emit();
}

void Particles::make_rows() {
    Material m;
    m.texture = _style.texture;
    if (_style.texture.empty() && !_style.mesh) m.image = round_picture(_style.softness);
    m.blend = _style.mesh ? Blend::opaque : _style.blend;
    m.unlit = !_style.mesh && !_style.lit;
    m.both_sides = true;
    m.faces_camera = !_style.mesh;
    _material = share_material(m);
}

void Particles::drop_rows() {
    for (int row : _rows) _draw->remove_row(row);
    _rows.clear();
}

void Particles::place_rows() {
    if (!_material) make_rows();
    DrawSettings how;
    how.casts_shadow = how.receives_shadow = false;
    how.detail = 20;  // small, but meant to be seen
    how.sorting_step = 4;
    const MeshPtr mesh = _style.mesh ? _style.mesh : metre_quad();
    while (_rows.size() < _particles.size()) _rows.push_back(_draw->add_row({mesh, {}, _material, {}, false}, how));
    const Mat4 here = _style.local ? world_matrix() : Mat4(1);
    for (size_t i = 0; i < _rows.size(); ++i) {
        // Spare rows are hidden and kept for later births.
        if (i >= _particles.size()) {
            _draw->place_row(_rows[i], Mat4(1), 0, false);
            continue;
        }
        const Particle& p = _particles[i];
        // A newborn's head start can exceed a very short life, hence the clamp.
        const float share = clamp(p.age / p.life, 0.0f, 1.0f);
        float size = p.size * over_life(_style.sizes, share, [](float a, float b, float t) { return lerp(a, b, t); });
        if (_style.along_flight || _style.mesh)  // a drop right before the lens would fill the picture
            for (const auto& eye : _draw->eyes)
                size *= smoothstep(0.5f, 2.5f, glm::distance(eye.position, Vec3(here * Vec4(p.position, 1))));
        const Color color = over_life(_style.colors, share, [](const Color& a, const Color& b, float t) { return a.lerp(b, t); });
        // The middle stays half the picture's height above the line: stays_over 2, size 0.4 and
        // stretch 3 along the flight give 2.6. Only the picture is lifted, not the particle.
        const float lowest = _style.stays_over + size * (_style.along_flight ? _style.stretch : 1) / 2;
        Mat4 m = here * glm::translate(Mat4(1), {p.position.x, std::max(p.position.y, lowest), p.position.z});
        if (_style.mesh) m = m * glm::mat4_cast(from_angles(Vec3(p.angle, p.angle * 0.7f, 0)));
        m = glm::scale(m, _style.along_flight ? Vec3(size, size * _style.stretch, size) : Vec3(size));
        _draw->place_row(_rows[i], m, pack_tint(color), true);
        // Along its flight as the camera sees it: upright is near enough for rain and falls.
        _draw->set_row_turn(_rows[i], _style.along_flight || _style.mesh ? 0 : p.angle);
    }
}
