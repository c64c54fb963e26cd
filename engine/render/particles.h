// Particles: smoke, rain, dust, sparks: one simulator on the processor for all, one record that describes an emitter.
//
//   ParticleStyle smoke;  smoke.count = 28;  smoke.life_s = {2, 3};  smoke.gravity = {0, 0.4f, 0};
//   add<Particles>(smoke)->set_position(chimney);
#pragma once

#include "base/color.h"
#include "base/random.h"
#include "base/signal.h"
#include "engine/models/model.h"
#include "engine/render/drawn3d.h"

#include <functional>

struct SharedMaterial;

struct Range {
    float low = 0, high = 0;
};

struct ParticleStyle {
    int count = 16;
    Range life_s{1, 1};
    enum class Birth : uint8_t { point, box, sphere, disc, ring } birth = Birth::point;
    Vec3 extent{1};          // half the box; x is the radius of the round ones
    float inner_radius = 0;  // of the ring
    Vec3 direction{0, 1, 0};
    float spread = 0;                                                // radians around the direction
    Range speed{1, 1}, size{0.1f, 0.1f}, damping{0, 0}, spin{0, 0};  // m/s, m, 1/s, radians/s
    Vec3 gravity{0, -9.8f, 0};
    float pull_along = 0, pull_around = 0, pull_outward = 0;  // m/s² about the node's upright axis
    std::vector<Color> colors{{1, 1, 1, 1}};                  // over its life, evenly spaced
    std::vector<float> sizes{1};                              // factor over its life
    bool burst = false;                                       // all at once, then none
    float warm_up_s = 0;                                      // has run that long when first seen
    bool local = false;                                       // moves with the node
    bool lit = false;                                         // by the hour's light; else it shines by itself
    bool along_flight = false;                                // upright and stretched, as rain and falling water look
    float stretch = 1;
    float stays_over = -INFINITY;  // no picture reaches below that height, where water would cut its soft rim off in a line
    Blend blend = Blend::blended;
    float softness = 2;  // the round picture's opacity is 1 - distance^softness
    MeshPtr mesh;        // small meshes instead of pictures
    std::string texture;
    float far_m = 120;                                 // drawn and simulated only nearer than this
    std::function<bool(const Vec3& world)> begins_at;  // none begins where it says no
};

class Particles : public Drawn3D {
public:
    explicit Particles(ParticleStyle style = {}, std::string name = {});

    const ParticleStyle& style() const { return _style; }
    void set_style(ParticleStyle style);  // living ones go on
    void set_count(int count);
    void set_color(const Color& color) { _style.colors = {color}; }  // of the living ones too
    void set_emitting(bool on);                                      // off: the living ones finish
    bool emitting() const { return _emitting; }
    void restart();  // cuts the living ones
    int alive() const { return static_cast<int>(_particles.size()); }
    Signal<> finished;  // the last one of a burst is gone

private:
    struct Particle {
        Vec3 position, velocity;
        float age, life, size, damping, angle, spin;
    };
    void frame(float delta_s) override;
    void make_rows() override;
    void drop_rows() override;
    void place_rows() override;
    void simulate(float delta_s);
    void bear(float age_s);
    float any(const Range& range);

    ParticleStyle _style;
    std::vector<Particle> _particles;
    std::vector<int> _rows;
    std::shared_ptr<const SharedMaterial> _material;
    Random _random;
    float _due = 0;
    bool _emitting = true, _warm = false, _spent = false;
};
