// The text of the shaders and the programs made of it. One text serves all surfaces; what a surface does not
// need is left out by the flags of its program. Light is worked out at the corners where that looks the same.
#pragma once

#include "engine/render/gl.h"

#include <climits>
#include <string>
#include <unordered_map>
#include <utility>

#include "base/id.h"
#include "base/math.h"

// clang-format off
enum ProgramFlag : uint32_t {
    TEXTURED = 1, CUT_OUT = 2, UNLIT = 4, SKINNED = 8, FACING = 16, SHADOWED = 32, LAMPS = 64, FOGGED = 128, NORMAL_MAP = 256,
    THREE_SIDED = 512, GLOSSY = 1024, BLENDED = 2048, CASCADES = 4096, DEPTH_ONLY = 8192, LAYERED = 16384, VERTEX_COLORED = 32768,
    BACK_LIT = 65536, SOFT_SHADOW = 1 << 17, TWO_LAYERS = 1 << 18, CORNER_LAMPS = 1 << 19, MANY_LAMPS = 1 << 20,
    SKY = 1 << 21,            // no surface at all, see Sky
    LAMP_LIGHT = 1 << 22,     // seen from above: what the lamps throw on the ground ...
    LAMP_MAP = 1 << 23,       // ... and the ground that looks it up
};
// clang-format on
// Those that change with the hour and the place.
constexpr uint32_t SCENE_FLAGS = SHADOWED | CASCADES | SOFT_SHADOW | LAMPS | MANY_LAMPS | CORNER_LAMPS | LAMP_MAP | FOGGED;

// What all programs of a picture share, laid out as the shaders read it.
struct FrameBlock {
    Mat4 view_projection;
    Vec4 eye;     // w: seconds
    Vec4 to_sun;  // w: normal offset of the shadow in metres
    Vec4 sun_light, sky_light, ground_light;
    Vec4 fog_color;               // w: density
    Vec4 horizon;                 // what far things fade to; w: how much of it
    Vec4 hills;                   // what stands behind the end of the land, see sky.cpp; w: how clearly a high eye sees the valley
    Vec4 land_end;                // what far things fade into in the end; w: how soon haze hides the valley, a metre
    Vec4 land_end_x, land_end_z;  // added to that toward +x and +z
    Vec4 tone;                    // exposure and tint; w: where the picture ends
    Vec4 camera_right, camera_up;
    Mat4 shadows[4];
    Vec4 shadow_far;      // of each cascade
    Vec4 lamp_places[8];  // w: 1 / range²
    Vec4 lamp_lights[8];  // w: how soon it falls off, 0..1
    Vec4 lamp_ways[8];    // what a direction from the lamp is multiplied by, and added to, for the strength of a cone
    Vec4 counts;          // lamps, cascades
    Vec4 lamp_map;        // its middle, x and z; what a metre from there is in it
};

// All that drivers make a shader of its own for. Each gets a program of its own, too: Mesa changes a program while it makes
// its first shader, and would not find the others again that it keeps on the disk.
struct ShaderUse {
    uint32_t flags = 0;  // of the program
    Id look;
    uint8_t blend = 0;         // 1: mixed, 2: added, 3: as a whole, by a share that may change
    uint8_t depth = 3;         // 1: written, 2: tested
    uint8_t odd = 0;           // of its picture: 1: the width is no power of two, 2: the height
    bool in_window = false;    // not in a picture of our own, where these differ
    bool under_water = false;  // only what lies below u_water_y
    uint64_t key() const {
        return uint64_t(look.hash) << 32 | uint64_t(blend | depth << 2 | odd << 4 | in_window << 6 | under_water << 7) << 24 | flags;
    }
};
void set_blending(int blend);
void set_depth(int depth);

struct Program {
    GLuint name = 0;
    GLint color = -1, emission = -1, surface = -1, texture_scale = -1, shadow_matrix = -1, layer_scales = -1;
    std::unordered_map<uint32_t, GLint> parameters;  // of a named look
    GLint parameter(Id id);
    bool drawn = false;  // drivers finish a program when it first draws
    int64_t drawn_at_ms = 0;
};

// Whether this thread keeps the programs it builds. One that only tries them does not.
inline thread_local bool programs_stay = true;

class Programs {
public:
    ~Programs();
    // A look without a file, or one that does not compile, is drawn as the ordinary one, with a log line.
    Program& get(const ShaderUse& use);
    Program* find(const ShaderUse& use);                    // if it is there already
    void forget_before(int64_t at_ms, int most = INT_MAX);  // those that have not drawn since
    // One that has drawn the same surface in other light, for the moment until the right one is made: when dusk falls
    // and lamps go on, nothing may vanish.
    Program* lit_otherwise(const ShaderUse& use);
    static GLuint build(const std::string& vertex, const std::string& fragment, const char* what);

private:
    std::unordered_map<uint64_t, Program> _programs;
};

// Each program costs some ms to make and some more when it draws for the first time. One by one: a picture has one made,
// and goes without it.
struct NewPrograms {
    bool one_by_one = false, made = false, missing = false;
    template <class Make> GLuint get(GLuint& program, const Make& make) {
        if (program) return program;
        if (!one_by_one) return program = make();
        if (!std::exchange(made, true)) program = make();
        missing = true;
        return 0;
    }
};

// Texts of surface_shader.cpp; the sky shares the first two.
extern const char* const FRAME_BLOCK_TEXT;
extern const char* const TONE_TEXT;
extern const char* const LIGHT_TEXT;
extern const char* const TONED_FRAGMENT;
extern const char* const SURFACE_VERTEX;
extern const char* const SURFACE_FRAGMENT;
