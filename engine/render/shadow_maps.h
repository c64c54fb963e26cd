// The sun's shadow maps, side by side in one texture. With a GPU several cascades are drawn for every picture.
// In software there are two: a sharp one around what lies before the eye, drawn for every second picture, and a wide
// one that is drawn now and then and gives far houses their shadow. Nobody sees a shadow come a sixtieth of a second late.
#pragma once

#include "engine/render/errands.h"
#include "engine/render/gl.h"
#include "engine/render/lights.h"
#include "engine/render/plan.h"
#include "engine/render/shaders.h"

void shape_shadow_map(int width, int height);  // the bound texture

class ShadowMaps {
public:
    ~ShadowMaps();
    struct Picture {
        const DrawWorld* world;
        const PlanView* view;
        const SunLight* sun;  // nullptr: no shadows
        bool software, main_view;
        bool busy;           // this frame has drawn something else already
        int cascades, size;  // 0: as the machine allows
    };
    void choose(const Picture& picture);
    std::span<const PlanShadow> to_draw() const { return {_drawn, static_cast<size_t>(_drawn_count)}; }
    // Triangles that maps drawn earlier would have cost: the rest of the picture leaves them room, or its detail
    // would change with every other picture.
    int kept_triangles() const { return _kept_triangles; }
    void planned(int triangles);
    void forget() { _near.world = _far.world = nullptr; }  // something was missing in them
    void fill(FrameBlock& block) const;
    uint32_t flags() const;
    // For what was chosen. Where others can do it, some frames later: false until then. Who draws without asking has it at once.
    bool make_room(Errands* errands);
    // Calls work(i) for each of to_draw(), with its part of the map bound; binds the map for reading afterwards.
    template <class Work> void draw(Work&& work) {
        for (int i = 0; i < _drawn_count; ++i) {
            begin(_tiles_drawn[i], i == 0);
            work(i);
        }
        finish();
    }

private:
    struct Kept {
        PlanShadow place;
        Vec3 eye{0}, way{0};
        const DrawWorld* world = nullptr;
        int64_t at_ms = 0;
        bool used = true;
    };
    static bool fits(const Kept& kept, const Picture& picture, float most_m);
    void begin(int tile, bool first);
    void finish();

    PlanShadow _places[4], _drawn[4];
    int _tiles_drawn[4] = {}, _drawn_count = 0, _count = 0, _tiles = 2, _size = 0;
    IVec2 _room{0};
    struct Coming {
        IVec2 size;
        GLuint map = 0;
        Errands::Over over;
    };
    std::shared_ptr<Coming> _coming;
    Kept _near, _far;
    Vec3 _way{0};
    float _bias = 0.04f, _normal_bias = 1.2f;
    int _triangles = 0, _kept_triangles = 0;  // of the sharp one
    bool _software = false, _wide = false;
    GLuint _map = 0, _frame = 0;
};
