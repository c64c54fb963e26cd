// The shader of all surfaces. What one does not need is left out by the defines of its program.
#include "engine/render/shaders.h"

// Whoever fills the buffer must keep this order and the std140 layout; since it holds just vec4
// and mat4, there is no padding, and it takes 976 bytes. Spare fourth components carry numbers of
// their own: fog_color.w is the thickness of fog, tone.w the distance where the picture ends,
// to_sun.w how far a point is moved along its normal before the shadow lookup. Without cascades,
// shadows[1] is no matrix but the scale and offset from the sharp map to the wide one. Each member
// says highp itself, so it does not depend on a stage's default.
const char* const FRAME_BLOCK_TEXT = R"(
layout(std140) uniform Frame {
    highp mat4 view_projection;
    highp vec4 eye, to_sun, sun_light, sky_light, ground_light, fog_color, horizon;
    highp vec4 hills, land_end, land_end_x, land_end_z, tone, camera_right, camera_up;
    highp mat4 shadows[4];
    highp vec4 shadow_far, lamp_places[8], lamp_lights[8], lamp_ways[8], counts, lamp_map;
};
)";

// Colours are squared to light and drawn back at the end: near enough to a screen's curve, and cheap.
const char* const TONE_TEXT = R"(
vec3 toned(vec3 c) {
    c *= tone.rgb;
    c = c * (1.0 + 0.18 * c) / (0.72 + c * (0.62 + 0.18 * c));
    return sqrt(clamp(c, 0.0, 1.0));
}
)";
// What is lit at its corners alone.
const char* const TONED_FRAGMENT = R"(
in vec3 v_color;
out vec4 color;
void main() { color = vec4(toned(v_color), 1.0); }
)";
// Needs the Frame block before it. In fog_at, the end term is the 8th power of away / tone.w: at
// half the distance it is 0.004 and hardly counts, at the full distance fog is 1. A lamp with
// lamp_places.w of 0.01 goes dark at 10 m, since 1 - 100 * 0.01 is 0. `brightest` is taken channel
// by channel, so sum - brightest cannot fall below 0. The others are damped by 1 / sqrt(1 + 8 *
// square): a length of 1 becomes 0.33, and no sum exceeds 0.36. With LAMP_COUNT 0 the result is
// black.
const char* const LIGHT_TEXT = R"(
vec3 light_around(vec3 n) { return mix(ground_light.rgb, sky_light.rgb, n.y * 0.5 + 0.5); }
float light_of_sun(vec3 n) { return max(dot(n, to_sun.xyz), 0.0); }
// Thin before what is near, thicker from afar, and whole where the picture ends.
float fog_at(vec3 world) {
    float away = distance(world, eye.xyz), thick = away * fog_color.w, end = away / tone.w;
    end *= end; end *= end;
    return 1.0 - exp(-thick * thick * 1.4) * max(1.0 - end * end, 0.0);
}
#ifndef LAMP_COUNT
#define LAMP_COUNT 0
#endif
// No lamp makes a noon at its foot: what is too much there turns into warmth.
vec3 warmed(vec3 light) {
    float much = 0.7 * dot(light, light), kept = inversesqrt(sqrt(1.0 + much * much));
    return light * mix(vec3(1.15, 0.92, 0.6), vec3(1.0), kept) * kept;
}
// A fixed count, so that the compiler knows each place; those left over are dark. The brightest counts whole, the others
// ever less the more they give, so that many in one place don't make a noon either. Beams, such as headlights, come on top:
// they are to be seen below street lamps, too.
vec3 lamp_light(vec3 world, vec3 n) {
    vec3 sum = vec3(0.0), brightest = vec3(0.0), beams = vec3(0.0);
    for (int i = 0; i < LAMP_COUNT; ++i) {
        vec3 way = lamp_places[i].xyz - world;
        float square = dot(way, way), near = max(1.0 - square * lamp_places[i].w, 0.0);
        way *= inversesqrt(square + 0.0001);
        near *= near;
        near *= mix(1.0, near, lamp_lights[i].w) * clamp(lamp_ways[i].w - dot(way, lamp_ways[i].xyz), 0.0, 1.0);
        vec3 one = lamp_lights[i].rgb * ((max(dot(n, way), 0.0) * 0.8 + 0.2) * near);
        float beam = lamp_ways[i].w < 0.0 ? 1.0 : 0.0;
        beams += one * beam;
        one -= one * beam;
        sum += one;
        brightest = max(brightest, one);
    }
    vec3 others = sum - brightest;
    return warmed(brightest + others * inversesqrt(1.0 + 8.0 * dot(others, others))) + warmed(beams);
}
vec3 land_end_at(vec3 world) {
    vec2 way = world.xz - eye.xz;
    way *= inversesqrt(dot(way, way) + 1.0);
    return land_end.rgb + land_end_x.rgb * way.x + land_end_z.rgb * way.y;
}
vec3 fog_light(vec3 world, float fog) {
    float end = fog * fog; end *= end;
    return mix(mix(fog_color.rgb, horizon.rgb, horizon.w * fog), land_end_at(world), max(end, hills.w));
}
)";

// LOOK_VERTEX must be replaced or defined before compiling. Order matters: skin, then look, then
// the instance's three rows. Skins hold three texels a joint and 256 joints a row, so matrix 300
// starts at column 132 of row 1. Normals use cross products of the rows, with the sign turned for
// mirrored instances. toward_eye changes z alone, so the picture's outline stays. Casters in front
// of the shadow map's near plane are pressed onto it instead of being cut off. Layer 13 finds its
// scale in vector 3, component 1, which allows 32 layers.
const char* const SURFACE_VERTEX = R"(
layout(location = 0) in vec3 a_position;
layout(location = 1) in vec4 a_normal;
layout(location = 2) in vec4 a_color;
layout(location = 3) in vec2 a_uv;
layout(location = 4) in uvec4 a_joints;
layout(location = 5) in vec4 a_weights;
layout(location = 6) in vec4 i_row0;
layout(location = 7) in vec4 i_row1;
layout(location = 8) in vec4 i_row2;
layout(location = 9) in vec4 i_tint;
layout(location = 10) in vec2 i_extra;

uniform vec4 u_color, u_emission, u_surface, u_texture_scale;
#ifdef DEPTH_ONLY
uniform mat4 u_shadow_matrix;
#endif
#ifdef SKINNED
uniform highp sampler2D u_skins;
void skin_rows(uint joint, float weight, inout vec4 r0, inout vec4 r1, inout vec4 r2) {
    int m = int(i_extra.x) + int(joint);
    ivec2 at = ivec2((m & 255) * 3, m >> 8);
    r0 += texelFetch(u_skins, at, 0) * weight;
    r1 += texelFetch(u_skins, at + ivec2(1, 0), 0) * weight;
    r2 += texelFetch(u_skins, at + ivec2(2, 0), 0) * weight;
}
#endif

#ifndef DEPTH_ONLY
out vec3 v_direct;
out vec3 v_rest;
out vec4 v_fog;
#ifdef SHADOWED
out vec3 v_shadow;
#endif
#if defined(PIXEL_LIT) || defined(CASCADES) || defined(WORLD_WANTED)
out vec3 v_world;
out vec3 v_normal;
out vec3 v_albedo;
#endif
#ifdef BLENDED
out float v_alpha;
#endif
#ifdef LAMP_MAP
out vec2 v_lamp_at;
#endif
#ifdef LAYERED
uniform vec4 u_layer_scales[8];
flat out vec3 v_layers;
out vec2 v_ground[LAYER_COUNT];
#if LAYER_COUNT > 1
out vec3 v_shares;
#endif
#endif
#endif
#if defined(TEXTURED) || defined(LOOK)
out vec2 v_uv;
#endif
#ifdef THREE_SIDED
out vec3 v_object;
out vec3 v_object_normal;
#endif

float toward_eye = 0.0;  // metres by which a look moves the depth alone
LOOK_VERTEX

void main() {
    vec3 position = a_position, normal = a_normal.xyz;
#ifdef SKINNED
    vec4 r0 = vec4(0.0), r1 = vec4(0.0), r2 = vec4(0.0);
    skin_rows(a_joints.x, a_weights.x, r0, r1, r2);
    if (a_weights.y > 0.0) skin_rows(a_joints.y, a_weights.y, r0, r1, r2);
    if (a_weights.z > 0.0) skin_rows(a_joints.z, a_weights.z, r0, r1, r2);
    if (a_weights.w > 0.0) skin_rows(a_joints.w, a_weights.w, r0, r1, r2);
    vec4 p = vec4(position, 1.0);
    position = vec3(dot(r0, p), dot(r1, p), dot(r2, p));
    normal = vec3(dot(r0.xyz, normal), dot(r1.xyz, normal), dot(r2.xyz, normal));
#endif
#ifdef LOOK_MOVES
    move_vertex(position, normal, i_row0, i_row1, i_row2);
#endif
#ifdef FACING
    vec3 origin = vec3(i_row0.w, i_row1.w, i_row2.w);
    vec2 size = vec2(length(vec3(i_row0.x, i_row1.x, i_row2.x)), length(vec3(i_row0.y, i_row1.y, i_row2.y)));
    vec2 turn = vec2(cos(i_extra.y), sin(i_extra.y));
    vec2 corner = vec2(position.x * turn.x - position.y * turn.y, position.x * turn.y + position.y * turn.x) * size;
    vec3 world = origin + camera_right.xyz * corner.x + camera_up.xyz * corner.y;
    vec3 n = vec3(0.0, 1.0, 0.0);
#else
    vec4 at = vec4(position, 1.0);
    vec3 world = vec3(dot(i_row0, at), dot(i_row1, at), dot(i_row2, at));
    // Turned as a surface turns, whatever the scale of each axis.
    vec3 c0 = cross(i_row1.xyz, i_row2.xyz);
    vec3 n = vec3(dot(c0, normal), dot(cross(i_row2.xyz, i_row0.xyz), normal), dot(cross(i_row0.xyz, i_row1.xyz), normal));
    n = normalize(n) * (dot(c0, i_row0.xyz) < 0.0 ? -1.0 : 1.0);
#endif
#if defined(TEXTURED) || defined(LOOK)
    v_uv = a_uv * u_texture_scale.xy;
#endif
#ifdef THREE_SIDED
    v_object = a_position * vec3(length(vec3(i_row0.x, i_row1.x, i_row2.x)), length(vec3(i_row0.y, i_row1.y, i_row2.y)),
                                 length(vec3(i_row0.z, i_row1.z, i_row2.z))) * u_surface.w;
    v_object_normal = a_normal.xyz;
#endif
#ifdef DEPTH_ONLY
    gl_Position = u_shadow_matrix * vec4(world, 1.0);
    gl_Position.z = max(gl_Position.z, -1.0);
#else
    gl_Position = view_projection * vec4(world, 1.0);
#ifdef LOOK_MOVES
    vec4 nearer = view_projection * vec4(world + normalize(eye.xyz - world) * toward_eye, 1.0);
    gl_Position.z = nearer.z / nearer.w * gl_Position.w;
#endif
#if defined(LAMP_LIGHT) || defined(LAMP_MAP)
    vec2 from_above = vec2(world.x - lamp_map.x, lamp_map.y - world.z) * lamp_map.z;
#endif
#ifdef LAMP_LIGHT
    gl_Position = vec4(from_above, 0.0, 1.0);
#endif
#ifdef LAMP_MAP
    v_lamp_at = from_above * 0.5 + 0.5;
#endif
    vec3 albedo = u_color.rgb * u_color.rgb;
#ifdef VERTEX_COLORED
    albedo *= a_color.rgb * a_color.rgb * mix(vec3(1.0), i_tint.rgb * i_tint.rgb, a_color.a);
#else
    albedo *= i_tint.rgb * i_tint.rgb;
#endif
#ifdef BLENDED
    v_alpha = u_color.a * i_tint.a;
#endif
#ifdef UNLIT
    v_direct = vec3(0.0);
    v_rest = albedo + u_emission.rgb;
#else
    v_direct = albedo * sun_light.rgb * light_of_sun(n);
    v_rest = albedo * light_around(n) + u_emission.rgb;
#ifdef CORNER_LAMPS
    v_rest += albedo * lamp_light(world, n);
#endif
#ifdef BACK_LIT
    v_rest += albedo * sun_light.rgb * (max(dot(-n, to_sun.xyz), 0.0) * u_texture_scale.z);
#endif
#endif
    v_fog = vec4(0.0, 0.0, 0.0, 1.0);
#ifdef FOGGED
    float fog = fog_at(world);
    v_fog = vec4(fog_light(world, fog) * fog, 1.0 - fog);
#endif
#ifdef FOLDED
    // Nothing more is multiplied in later, so the fog can join here.
    v_direct *= v_fog.a;
    v_rest = v_rest * v_fog.a + v_fog.rgb;
#endif
#ifdef ONE_LIGHT
    v_rest += v_direct;
#endif
#ifdef SHADOWED
    v_shadow = (shadows[0] * vec4(world + n * to_sun.w, 1.0)).xyz * 0.5 + 0.5;
#endif
#if defined(PIXEL_LIT) || defined(CASCADES) || defined(WORLD_WANTED)
    v_world = world;
    v_normal = n;
    v_albedo = albedo;
#endif
#ifdef LAYERED
    v_layers = vec3(a_joints.xyz);
    for (int i = 0; i < LAYER_COUNT; ++i) v_ground[i] = world.xz * u_layer_scales[int(a_joints[i]) >> 2][int(a_joints[i]) & 3];
#if LAYER_COUNT > 1
    v_shares = a_weights.xyz;
#endif
#endif
#endif
}
)";

// Direct and remaining light stay apart because shadow dims the direct part alone. LAMP_LIGHT
// stores sqrt(light / 2.5) and LAMP_MAP undoes it: 0.9 is kept as 0.6 and read as 0.36 * 2.5.
// Cascades share one map, so x is clamped short of the neighbour's edge. Where two grounds have
// shares of 0.5 and greens of 0.8 and 0.2, weights are 0.74 and 0.56; less the most, plus 0.2,
// that leaves 0.2 and 0.02, so the first gets 91 percent. The largest keeps 0.2, so total is not
// 0. Fog is mixed in before toning unless FOLDED did it at the corners.
const char* const SURFACE_FRAGMENT = R"(
uniform vec4 u_color, u_emission, u_surface, u_texture_scale;
uniform sampler2D u_texture, u_normal_map, u_second;
#ifdef SHADOWED
uniform highp sampler2DShadow u_shadow;
#endif
#ifndef DEPTH_ONLY
in vec3 v_direct;
in vec3 v_rest;
in vec4 v_fog;
#ifdef SHADOWED
in vec3 v_shadow;
#endif
#if defined(PIXEL_LIT) || defined(CASCADES) || defined(WORLD_WANTED)
in vec3 v_world;
in vec3 v_normal;
in vec3 v_albedo;
#endif
#ifdef UNDER_WATER
uniform float u_water_y;
#endif
#ifdef BLENDED
in float v_alpha;
#endif
#ifdef LAMP_MAP
in vec2 v_lamp_at;
uniform sampler2D u_lamp_map;
#endif
#ifdef LAYERED
flat in vec3 v_layers;
in vec2 v_ground[LAYER_COUNT];
#if LAYER_COUNT > 1
in vec3 v_shares;
#endif
uniform highp sampler2DArray u_layers, u_layer_normals;
#endif
out vec4 color;
#endif
#if defined(TEXTURED) || defined(LOOK)
in vec2 v_uv;
#endif
#ifdef THREE_SIDED
in vec3 v_object;
in vec3 v_object_normal;
#endif

#ifdef LOOK
vec2 surface_uv;         // where the textures are looked up
#endif
LOOK_FRAGMENT

#ifdef SHADOWED
float lit_at(vec3 p) {
#ifdef SOFT_SHADOW
    vec2 t = vec2(0.9) / vec2(textureSize(u_shadow, 0));
    return (texture(u_shadow, p + vec3(t.x, t.y * 0.4, 0.0)) + texture(u_shadow, p + vec3(-t.x * 0.4, t.y, 0.0)) +
            texture(u_shadow, p + vec3(-t.x, -t.y * 0.4, 0.0)) + texture(u_shadow, p + vec3(t.x * 0.4, -t.y, 0.0))) * 0.25;
#else
    return texture(u_shadow, p);
#endif
}
float sun_reaches() {
#ifdef CASCADES
    // Cascades lie side by side in one map.
    float away = distance(v_world, eye.xyz), count = counts.y;
    int c = 0;
    if (away > shadow_far.x) c = 1;
    if (away > shadow_far.y && count > 2.0) c = 2;
    if (away > shadow_far.z && count > 3.0) c = 3;
    float last = shadow_far[int(count) - 1];
    if (away > last) return 1.0;
    vec3 p = (shadows[c] * vec4(v_world + normalize(v_normal) * to_sun.w * float(1 + c * c), 1.0)).xyz * 0.5 + 0.5;
    p.x = (clamp(p.x, 0.002, 0.998) + float(c)) / counts.w;
    return mix(lit_at(p), 1.0, smoothstep(last * 0.85, last, away));
#else
    // The sharp map where it reaches, else the wide one, which fades out at its rim. Both look along the light,
    // so that a place in one tells the place in the other.
    vec3 wide = v_shadow * shadows[1][0].xyz + shadows[1][1].xyz;
    vec2 edge = abs(v_shadow.xy - 0.5), far = abs(wide.xy - 0.5);
    bool near = max(edge.x, edge.y) < 0.498;
    vec3 p = near ? v_shadow : wide;
    p.x = p.x * 0.5 + (near ? 0.0 : 0.5);
    return max(lit_at(p), near ? 0.0 : min(max(far.x, far.y) * 10.0 - shadows[1][0].w, 1.0));
#endif
}
#endif

const float BRIGHTEST = 2.5;  // that the map of the lamps' light can tell

void main() {
#ifdef LAMP_LIGHT
    color = vec4(sqrt(lamp_light(v_world, normalize(v_normal)) / BRIGHTEST), 1.0);
    return;
#endif
#ifdef THREE_SIDED
    vec3 side = abs(v_object_normal);
    side /= side.x + side.y + side.z;
    vec4 texel = texture(u_texture, v_object.zy) * side.x + texture(u_texture, v_object.xz) * side.y + texture(u_texture, v_object.xy) * side.z;
#elif defined(TEXTURED) && (!defined(LOOK) || defined(DEPTH_ONLY))
    vec4 texel = texture(u_texture, v_uv);
#else
    vec4 texel = vec4(1.0);
#endif
#if defined(LOOK) && !defined(DEPTH_ONLY)
    surface_uv = v_uv;
    paint(texel);
#else
#define surface_uv v_uv
#endif
#ifdef UNDER_WATER
    if (v_world.y > u_water_y) discard;
#endif
#ifdef CUT_OUT
    if (texel.a < u_surface.z) discard;
#endif
#ifndef DEPTH_ONLY
#ifdef ONE_LIGHT
    vec3 direct = vec3(0.0), rest = v_rest;
#else
    vec3 direct = v_direct, rest = v_rest;
#endif
#ifdef PIXEL_LIT
    vec3 n = normalize(v_normal);
#ifdef NORMAL_MAP
#ifdef LAYERED
    // Textures of the ground lie along the world's axes, their top toward -z.
    vec2 slope = vec2(0.0);
#if LAYER_COUNT > 1
    for (int i = 0; i < LAYER_COUNT; ++i) slope += (texture(u_layer_normals, vec3(v_ground[i], v_layers[i])).xy * 2.0 - 1.0) * v_shares[i];
#else
    slope = texture(u_layer_normals, vec3(v_ground[0], v_layers.x)).xy * 2.0 - 1.0;
#endif
    n = normalize(n + vec3(slope.x, 0.0, -slope.y));
#else
    // The directions in which the texture grows, from how it changes across the picture.
    vec3 dx = dFdx(v_world), dy = dFdy(v_world);
    vec2 ux = dFdx(surface_uv), uy = dFdy(surface_uv);
    vec3 px = cross(dy, n), py = cross(n, dx), t = px * ux.x + py * uy.x, b = px * ux.y + py * uy.y;
    float size = inversesqrt(max(max(dot(t, t), dot(b, b)), 1e-12));
    vec3 bump = texture(u_normal_map, surface_uv).xyz * 2.0 - 1.0;
    n = normalize(t * size * bump.x * u_texture_scale.w - b * size * bump.y * u_texture_scale.w + n * bump.z);
#endif
    direct = v_albedo * sun_light.rgb * light_of_sun(n);
    rest = v_albedo * light_around(n) + u_emission.rgb;
#endif
#ifdef LAMPS
    rest += v_albedo * lamp_light(v_world, n);
#endif
#endif
#ifdef LAMP_MAP
    vec3 lamps = texture(u_lamp_map, v_lamp_at).rgb;
    rest += v_albedo * lamps * lamps * BRIGHTEST;
#endif
#ifdef SHADOWED
    direct *= sun_reaches();
#endif
    vec3 light = direct + rest;
#if defined(TEXTURED) || defined(LOOK) || defined(THREE_SIDED)
    light *= texel.rgb * texel.rgb;
#endif
#ifdef LAYERED
#if LAYER_COUNT > 1
    // Where grounds meet, what is bright in its texture (a stone, a blade of grass) wins: an edge, not a haze.
    vec3 grounds[LAYER_COUNT];
    float weights[LAYER_COUNT], most = 0.0, total = 0.0;
    for (int i = 0; i < LAYER_COUNT; ++i) {
        vec3 t = texture(u_layers, vec3(v_ground[i], v_layers[i])).rgb;
        grounds[i] = t * t;
        weights[i] = v_shares[i] + min(v_shares[i], 0.3) * t.g;
        most = max(most, weights[i]);
    }
    vec3 ground = vec3(0.0);
    for (int i = 0; i < LAYER_COUNT; ++i) {
        float w = max(weights[i] - most + 0.2, 0.0);
        ground += grounds[i] * w;
        total += w;
    }
    light *= ground / total;
#else
    vec3 ground = texture(u_layers, vec3(v_ground[0], v_layers.x)).rgb;
    light *= ground * ground;
#endif
#endif
#if defined(GLOSSY) && defined(PIXEL_LIT)
    vec3 half_way = normalize(to_sun.xyz + normalize(eye.xyz - v_world));
    float sharp = exp2(9.0 * (1.0 - u_surface.x) + 1.0);
    light += sun_light.rgb * (pow(max(dot(n, half_way), 0.0), sharp) * (1.0 - u_surface.x) * mix(0.25, 1.0, u_surface.y)) * mix(vec3(1.0), v_albedo, u_surface.y);
    light += mix(v_albedo, sky_light.rgb, 0.5) * sky_light.rgb * u_surface.y * (1.0 - u_surface.x) * 0.6;
#endif
#ifndef FOLDED
    light = light * v_fog.a + v_fog.rgb;
#endif
    color = vec4(toned(light), 1.0);
#ifdef BLENDED
    color.a = v_alpha * texel.a;
#endif
#endif
}
)";
