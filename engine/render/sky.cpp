/*
 * Draws what lies behind a scene: a procedural sky or a panorama, then hills, woods and far land
 * along the horizon. The clouds and stars live in two maps, one shown and one being filled by
 * renew; they change places after the last row, so a half-drawn map is not looked at. begin picks
 * the programs, sets their uniforms and may already draw the sky into a small target. draw relies
 * on what begin left in _prepared, _horizon and _land, so begin has to run first. prepare spreads
 * the first map and the making of programs over several calls.
 */
#include "engine/render/sky.h"

#include "engine/render/scene_light.h"

// Rows that renew adds to the hidden map in its usual case. With a side of 1024 a map takes 171
// calls: the last starts at row 1020 and reaches past the edge, where the scissor box meets no
// more pixels. A larger number brings new weather sooner but makes each call dearer.
constexpr int STRIP = 6;

// Needs no vertex buffer: the numbers 0, 1 and 2 give the corners (-1,-1), (3,-1) and (-1,3), one
// triangle that covers the whole picture while v_at runs from -1 to 1 across it. The map's shader
// turns v_at into a direction by (2x, 1 - r2, 2y) / (1 + r2): the middle (0,0) becomes straight
// up, and a point at distance 1, such as (1,0), lies level on the horizon.
static const char* const PLAIN_VERTEX = R"(
out vec2 v_at;
void main() {
    v_at = vec2(float((gl_VertexID << 1) & 2), float(gl_VertexID & 2)) * 2.0 - 1.0;
    gl_Position = vec4(v_at, 1.0, 1.0);
}
)";

// Red: cloud, green: light in the cloud, blue: galaxy, alpha: stars. The middle is overhead, the rim the horizon.
static const char* const MAP_TEXT = R"(
in vec2 v_at;
out vec4 mask;
uniform vec4 u_clouds;  // weight, seconds, star density
float chance(vec2 p) { p = fract(p * vec2(0.1031, 0.1030)); p += dot(p, p.yx + 33.33); return fract((p.x + p.y) * p.x * 17.0); }
float noise(vec2 p) {
    vec2 i = floor(p), f = fract(p);
    f = f * f * (3.0 - 2.0 * f);
    return mix(mix(chance(i), chance(i + vec2(1, 0)), f.x), mix(chance(i + vec2(0, 1)), chance(i + vec2(1, 1)), f.x), f.y);
}
// All of them, and the three largest alone, which do for light and for the galaxy.
vec2 puffs(vec2 p, int count) {
    float sum = 0.0, share = 0.5, large = 0.0;
    for (int i = 0; i < count; ++i) {
        sum += noise(p) * share; p = p * 2.03 + 17.1; share *= 0.5;
        if (i == 2) large = sum;
    }
    return vec2(sum, large);
}
void main() {
    vec2 at = v_at;
    float r2 = dot(at, at);
    vec3 way = vec3(2.0 * at.x, 1.0 - r2, 2.0 * at.y) / (1.0 + r2);
    // Clouds hang in a flat layer: far ones are small and close together.
    vec2 p = way.xz / (max(way.y, 0.0) + 0.34) * 1.7 + vec2(u_clouds.y * 0.012, u_clouds.y * 0.005);
    float want = mix(0.50, 0.22, u_clouds.x);
    vec2 puff = puffs(p, 5);
    float cloud = smoothstep(want, want + 0.13, puff.x) * smoothstep(-0.02, 0.16, way.y);
    float lit = clamp(0.55 + (puff.y - puffs(p + vec2(0.10, 0.06), 3).y) * 3.2, 0.0, 1.0);
    float band = exp(-pow(dot(way, normalize(vec3(0.55, 0.35, -0.75))) * 3.2, 2.0));
    float galaxy = band * (0.35 + 0.75 * puffs(way.xz * 5.0 + way.y * 3.0, 3).y);
    // One star in some of the cells.
    vec2 grid = at * u_clouds.z * 0.45, cell = floor(grid);
    float luck = chance(cell + 3.7);
    vec2 middle = vec2(chance(cell + 11.3), chance(cell + 27.9)) * 0.6 + 0.2;
    float size = 0.10 + 0.10 * chance(cell + 5.1);
    float star = luck > 0.8 ? smoothstep(size, 0.0, distance(fract(grid), middle)) * (0.35 + 0.65 * chance(cell + 8.8)) : 0.0;
    mask = vec4(cloud, lit, galaxy, star);
}
)";

// The same triangle, but each corner is also carried back from the far plane into the world.
// u_to_world is built without the eye's place, so the point found is a direction from the eye; the
// fragment shader must normalize it, as its length changes between the corners. Depth is exactly
// 1, the farthest there is, which is why draw needs GL_LEQUAL.
static const char* const SKY_VERTEX = R"(
uniform mat4 u_to_world;
out vec3 v_way;
out vec2 v_at;
void main() {
    v_at = vec2(float((gl_VertexID << 1) & 2), float(gl_VertexID & 2)) * 2.0 - 1.0;
    vec4 far = u_to_world * vec4(v_at, 1.0, 1.0);
    v_way = far.xyz / far.w;
    gl_Position = vec4(v_at, 1.0, 1.0);
}
)";

// The look into the map, way.xz / (1 + up), is the exact inverse of the formula that drew it;
// change one and the other must follow. The glint is taken from mask.a before that is cubed, since
// cubing shrinks the stars it is measured on. Repeated squaring stands for powers: halo is
// near_sun to the 16th, haze is 1 - up to the 32nd, so haze clings to the horizon. A shooting star
// shows in the first second of each six. The haze is left out where fog_color.w is 0.
static const char* const SKY_FRAGMENT = R"(
in vec3 v_way;
in vec2 v_at;
out vec4 color;
uniform sampler2D u_map;
uniform vec4 u_top, u_horizon, u_ground;    // w: curve, energy, fog over the sky
uniform vec4 u_sun, u_sun_at;               // colour and strength, direction and size
uniform vec4 u_cloud_light;                 // w: amount
uniform vec4 u_night;                       // star brightness, twinkle, galaxy, seconds
uniform vec4 u_sparkle;                     // colour, amount
uniform vec4 u_shooting;                    // colour, seconds; below 0: none
uniform vec4 u_fine;                        // size of sparkles, rain
float chance(float x) { return fract(sin(x * 91.7) * 43758.5); }
// Every few seconds one falls across the upper sky.
float shooting_star(vec3 way, float seconds) {
    float turn = floor(seconds / 6.0), t = fract(seconds / 6.0) * 6.0;
    float side = chance(turn) * 6.283;
    vec3 from = normalize(vec3(sin(side), 0.75, cos(side))), to = normalize(from + vec3(cos(side), -0.45, -sin(side)) * 0.5);
    vec3 head = normalize(mix(from, to, t * 1.1)), tail = normalize(mix(from, to, t * 1.1 - 0.16));
    vec3 line = head - tail;
    float along = clamp(dot(way - tail, line) / dot(line, line), 0.0, 1.0);
    return smoothstep(0.0035, 0.0, distance(way, tail + line * along)) * along * along * step(t, 1.0);
}
void main() {
    vec3 way = normalize(v_way);
    float up = max(way.y, 0.0);
    // A warm horizon is the evening's: gold under a blue sky while the sun stands high, then burning on the sun's side
    // and cool on the other, with rose in between instead of grey.
    float warm = clamp((u_horizon.r - u_horizon.b) * 2.0, 0.0, 1.0), late = 1.0 - smoothstep(0.2, 0.62, u_sun_at.y);
    float side = dot(normalize(way.xz + 0.0001), normalize(u_sun_at.xz + 0.0001)) * 0.5 + 0.5;
    vec3 rim = u_horizon.rgb * mix(vec3(1.0), mix(vec3(1.05, 1.35, 2.1), mix(vec3(0.72, 0.60, 1.25), vec3(1.45, 0.92, 0.36), side), late), warm);
    float height = 1.0 - pow(1.0 - up, 1.0 / max(u_top.w, 0.05));
    vec3 sky = mix(rim, u_top.rgb * mix(vec3(1.0), mix(vec3(0.62, 1.2, 1.75), vec3(0.55, 0.72, 1.2), late), warm), height);
    sky += vec3(0.34, 0.0, 0.10) * (warm * late * height * (1.0 - height) * mix(0.6, 1.8, side));
    vec4 mask = texture(u_map, way.xz / (1.0 + up) * 0.5 + 0.5);
    mask.r *= u_cloud_light.w;
    float glint = smoothstep(1.0 - u_fine.x, 1.0, mask.a);
    mask.a *= mask.a * mask.a;  // stars smaller than the map's own grain
    float near_sun = max(dot(way, u_sun_at.xyz), 0.0);
    float clear = 1.0 - mask.r;
    // A disc with a soft rim, and a warm glow around it.
    float disc = smoothstep(1.0 - u_sun_at.w * u_sun_at.w * 0.6, 1.0 - u_sun_at.w * u_sun_at.w * 0.35, near_sun);
    float halo = near_sun * near_sun; halo *= halo; halo *= halo; halo *= halo;
    sky += u_sun.rgb * u_sun.w * (disc * 2.5 * clear + halo * 0.22 + halo * halo * halo * 0.3);
    float twinkle = 1.0 - u_night.y * (0.5 + 0.5 * sin(u_night.w * 2.2 + way.x * 310.0 + way.z * 470.0));
    sky += vec3(0.95, 0.97, 1.0) * (mask.a * u_night.x * twinkle) + vec3(0.16, 0.17, 0.30) * (mask.b * u_night.z);
    sky += u_sparkle.rgb * (glint * u_sparkle.w * twinkle);
    if (u_shooting.w >= 0.0) sky += u_shooting.rgb * shooting_star(way, u_shooting.w);
    // Their shaded sides take the sky's own colour.
    vec3 cloud = mix(mix(u_cloud_light.rgb * 0.5 + u_top.rgb * 0.35 + rim * 0.3, vec3(0.42, 0.24, 0.36), warm * late), mix(u_cloud_light.rgb * 1.5, vec3(1.25, 0.60, 0.40), warm * late), mask.g);
    sky = mix(sky, cloud * mix(vec3(1.0), u_sun.rgb, halo * 0.4), mask.r * 0.9);
    if (u_fine.y > 0.0) {
        float column = floor(v_at.x * 110.0), drop = fract(v_at.y * 1.6 + u_night.w * (1.5 + chance(column)) + chance(column + 3.0));
        sky += vec3(0.05, 0.06, 0.07) * (u_fine.y * smoothstep(0.86, 1.0, drop));
    }
    sky *= u_horizon.w;
    sky = mix(u_ground.rgb, sky, smoothstep(-0.25, 0.0, way.y));
    // Where land ends in the fog, the sky begins with the same colour.
    vec3 far = mix(fog_color.rgb, horizon.rgb, horizon.w);
    far = mix(hills.rgb, far, smoothstep(-0.03, 0.0, way.y));  // whoever stands high looks below the hills
    float haze = 1.0 - up; haze *= haze; haze *= haze; haze *= haze; haze *= haze; haze *= haze;
    sky = mix(sky, far, clamp(max(haze, u_ground.w * 0.35 * (1.0 - up)), 0.0, 1.0) * step(0.0001, fog_color.w));
    color = vec4(toned(sky), 1.0);
}
)";

// Copies the small sky to full size. Its colours went through toned() when they were drawn small,
// so toning them here again would change them; for the same reason this program needs no Frame
// block.
static const char* const ENLARGE = R"(
in vec2 v_at;
out vec4 color;
uniform sampler2D u_map;
void main() { color = texture(u_map, v_at * 0.5 + 0.5); }
)";

// Hills and woods all around, beyond the end of the ground: strips of a ring, so far off that no step brings them nearer.
// At their foot they have the colour into which the land fades.
static const char* const HORIZON_VERTEX = R"(
uniform mat4 u_to_picture;
uniform vec4 u_ring;  // steps around, first strip
out vec3 v_color;
float chance(float x) { return fract(sin(x * 12.99) * 4375.85); }
void main() {
    int strip = gl_InstanceID + int(u_ring.y);
    float step = floor(float(gl_VertexID / 2) + 0.5), turn = step / u_ring.x * 6.2831853;
    float top = float(gl_VertexID & 1), high, share;
    vec3 own;
    if (strip == 0) {
        high = 0.055 + 0.024 * sin(turn * 3.0 + 1.0) + 0.015 * sin(turn * 7.0 + 2.3) + 0.006 * sin(turn * 17.0);
        own = vec3(0.13, 0.31, 0.50), share = 0.50;
    } else if (strip == 1) {
        high = 0.027 + 0.010 * sin(turn * 5.0 + 4.0) + 0.005 * sin(turn * 13.0 + 0.7);
        own = vec3(0.10, 0.30, 0.30), share = 0.58;
    } else {
        step = mod(step, u_ring.x);
        float tree = chance(step);
        high = 0.0095 + 0.0045 * sin(turn * 9.0 + 1.7) + (mod(step, 2.0) < 0.5 ? 0.0065 * tree : 0.002 * tree);
        own = vec3(0.07, 0.22, 0.16), share = 0.66;
    }
    vec3 far = mix(fog_color.rgb, horizon.rgb, horizon.w);
    float day = clamp(dot(sun_light.rgb, vec3(0.4)), 0.12, 1.0);
    v_color = mix(hills.rgb, mix(far, own * day, share), top);
    vec4 at = u_to_picture * vec4(cos(turn), mix(-0.03, high, top), sin(turn), 1.0);
    gl_Position = vec4(at.xy, at.w * 0.99999, at.w);
}
)";
// Steps around the ring for hills and for woods: 4 degrees each for the smooth hills, half a
// degree for single trees. Their sines take whole multiples of the turn, so the end meets the
// beginning. Tree heights come from the step's number, which is wrapped so that step 720 gets the
// height of step 0. Even steps may rise higher than odd ones, which makes the jagged tops; an even
// count keeps that alternation across the seam.
constexpr int HILL_STEPS = 90, WOOD_STEPS = 720;

// Longitude gives the column and height the row: the direction (0,0,1) falls on the middle (0.5,
// 0.5), (1,0,0) on column 0.75, and straight up on row 0. The turn is added before scale and
// offset. Level 0 is asked for outright because atan jumps where the ring closes; a level chosen
// from that jump would draw a seam there. Both pictures are blended first and then squared to
// light.
static const char* const PANORAMA_FRAGMENT = R"(
in vec3 v_way;
out vec4 color;
uniform sampler2D u_map, u_map_b;
uniform vec4 u_place, u_mix;                // scale and offset; blend, energy, turn
void main() {
    vec3 way = normalize(v_way);
    vec2 at = vec2(atan(way.x, way.z) / 6.2831853 + 0.5 + u_mix.z, 0.5 - asin(clamp(way.y, -1.0, 1.0)) / 3.14159265) * u_place.xy + u_place.zw;
    vec3 c = mix(textureLod(u_map, at, 0.0).rgb, textureLod(u_map_b, at, 0.0).rgb, u_mix.x);
    color = vec4(toned(c * c * u_mix.y), 1.0);
}
)";

// Writes to the program in use, so `program` must already be that one. A name that the shader
// lacks gives location -1, which GL ignores without an error: a misspelt name goes unnoticed here.
static void set(GLuint program, const char* name, const Vec4& v) { glUniform4fv(glGetUniformLocation(program, name), 1, &v.x); }

// Keeps one program for each step and kind of target; make gets the step alone, so both kinds are
// built from the same texts. The answer may be 0, and making one changes the program in use, so
// callers test the result and call glUseProgram afterwards.
GLuint Sky::program(Step step, bool in_window) {
    return _news.get(_programs[step][in_window], [=] { return make(step); });
}

// TEXTS is indexed by Step, so its rows must stay in the order of that enum. SMALL and WHOLE share
// their texts and differ in where they are drawn. `lit` tells that the fragment shader reads the
// Frame block and tones its colours.
GLuint Sky::make(Step step) {
    static const struct {
        const char *vertex, *fragment, *name;
        bool lit;
    } TEXTS[] = {{PLAIN_VERTEX, MAP_TEXT, "of the sky's map", false},   {SKY_VERTEX, SKY_FRAGMENT, "of the small sky", true},
                 {SKY_VERTEX, SKY_FRAGMENT, "of the sky", true},        {PLAIN_VERTEX, ENLARGE, "of the enlarged sky", false},
                 {SKY_VERTEX, PANORAMA_FRAGMENT, "of panoramas", true}, {HORIZON_VERTEX, TONED_FRAGMENT, "of the horizon", true}};
    const auto& text = TEXTS[step];
    const std::string head = "#version 300 es\nprecision highp float;\n";
    // The version must come first in a GLSL ES text, so shared parts go between head and shader.
    // The Frame block precedes LIGHT_TEXT, which uses its members. The horizon is the one step
    // whose vertex shader reads them too, for it colours its corners itself.
    const GLuint made = Programs::build(head + (step == HORIZON ? std::string(FRAME_BLOCK_TEXT) + LIGHT_TEXT : "") + text.vertex,
                                        head + (text.lit ? std::string(FRAME_BLOCK_TEXT) + TONE_TEXT + LIGHT_TEXT : "") + text.fragment,
                                        text.name);
    if (!made) return 0;
    // Programs without the block are left out: their block index would be GL_INVALID_INDEX, which
    // glUniformBlockBinding reports as an error. Binding point 0 is where the Frame buffer is
    // expected.
    if (text.lit) glUniformBlockBinding(made, glGetUniformBlockIndex(made, "Frame"), 0);
    // Sampler uniforms go to the program in use. Unit 0 holds the map or first panorama, unit 1
    // the second panorama; begin and draw bind by these numbers.
    glUseProgram(made);
    glUniform1i(glGetUniformLocation(made, "u_map"), 0);
    glUniform1i(glGetUniformLocation(made, "u_map_b"), 1);
    return made;
}

// Needs a current GL context. Each map gets its own framebuffer, so changing maps is a change of
// index. The textures have storage but no defined content yet; _ready stays false until strip has
// filled one. The vertex array stays empty, as the shaders work out their corners from
// gl_VertexID.
Sky::Sky(int side) : _side(side) {
    glGenVertexArrays(1, &_array);
    glGenTextures(2, _maps);
    glGenFramebuffers(2, _frames);
    for (int i = 0; i < 2; ++i) {
        glBindTexture(GL_TEXTURE_2D, _maps[i]);
        Target::smooth();
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, _side, _side, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
        glBindFramebuffer(GL_FRAMEBUFFER, _frames[i]);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, _maps[i], 0);
    }
}

// The context that made these names must still be current. Slots of programs that were not made
// hold 0 and are passed over.
Sky::~Sky() {
    for (const auto& both : _programs)
        for (const GLuint p : both)
            if (p) glDeleteProgram(p);
    glDeleteVertexArrays(1, &_array);
    glDeleteTextures(2, _maps);
    glDeleteFramebuffers(2, _frames);
}

// Of the next map, which is shown once it is whole.
void Sky::strip(int rows) {
    // 1 - _shown is the hidden map. Drawing into the shown one would let new rows appear beside
    // old clouds.
    glBindFramebuffer(GL_FRAMEBUFFER, _frames[1 - _shown]);
    glViewport(0, 0, _side, _side);
    // The triangle and the viewport cover the whole map for each strip, and the scissor box lets
    // just the next rows through. So v_at means the same place in each strip, and strips join
    // without a seam as long as _weather stays unchanged between them.
    glEnable(GL_SCISSOR_TEST);
    glScissor(0, _next_row, _side, rows);
    // The alpha channel holds stars, not opacity; blending would mix the new map with the one
    // drawn here before.
    glDisable(GL_BLEND);
    glDisable(GL_DEPTH_TEST);
    const GLuint program = this->program(MAP);
    glUseProgram(program);
    set(program, "u_clouds", _weather);
    glBindVertexArray(_array);
    glDrawArrays(GL_TRIANGLES, 0, 3);
    // Left on, the box would also cut whatever is drawn or cleared next.
    glDisable(GL_SCISSOR_TEST);
    _next_row += rows;
    // A count of rows that doesn't divide the side is fine: with 6 rows and a side of 1024 the
    // counter ends at 1026 and starts again from 0.
    if (_next_row < _side) return;
    _next_row = 0;
    // The finished map becomes the shown one and the older one the next to be drawn over. _ready
    // stays true from here on, because a whole map is then there to look at.
    _shown = 1 - _shown;
    _ready = true;
}

// Packs what the map's shader reads as u_clouds. A sparkle amount of 0.5 asks for a density of at
// least 60; with neither stars nor sparkles the density is 150. It must not be 0, or the grid of
// star cells would shrink to a single point. Whether those stars are seen is settled in begin, by
// the star brightness.
static Vec4 weather_of(const SkyLook& look, float seconds) {
    // Stars are there by day too, unseen: nothing need be drawn when night falls.
    const float stars = std::max(look.star_density, look.sparkle_amount * 120);
    return {look.clouds_weight, seconds, stars > 0 ? stars : 150, 0};
}

void Sky::renew(const Environment& environment, float seconds, bool at_once) {
    if (environment.sky != SkyKind::procedural) return;
    const Vec4 weather = weather_of(environment.sky_look, seconds);
    // The first map is drawn whole whatever the caller asks. Later, at_once compares cloud weight
    // and star density but leaves out the seconds, which differ at nearly each call and would
    // force a whole map each time.
    const bool whole = !_ready || (at_once && (weather.x != _weather.x || weather.z != _weather.z));
    // Drops the rows already drawn with the old weather; the whole map then starts at row 0.
    if (whole) _next_row = 0;
    // Weather is taken over at the first row alone. Taken in the middle of a map, the clouds would
    // have moved on between two strips and would not meet.
    if (_next_row == 0) _weather = weather;
    // In a game other weather comes with the next map: a whole one at once would hold up software drawing.
    strip(whole ? _side : STRIP);
}

// Meant to be called until it returns true. While no map is ready it draws a quarter of one per
// call, 256 rows of 1024; the call that finishes the map still returns false, and the next ones
// try the real drawing. After 30 calls without success the 31st returns true all the same, so a
// caller that waits for it goes on.
bool Sky::prepare(const Environment& e, GpuTextures& textures, const Picture& picture, GLuint frame) {
    constexpr int MAP_PARTS = 4, MOST_STEPS = 30;  // a program that cannot be made here must not hold up the rest
    _news = {.one_by_one = true};
    bool whole = _ready || e.sky != SkyKind::procedural;
    // Kinds of sky other than the procedural one don't look into the map, so they skip straight to
    // the drawing below.
    if (!whole) {
        if (_next_row == 0) _weather = weather_of(e.sky_look, picture.seconds);
        // Without its program a strip would draw nothing yet still count its rows, and an empty
        // map would pass for a ready one.
        if (program(MAP)) strip(_side / MAP_PARTS);
    } else {
        begin(e, textures, picture);
        // Comes after begin, which may have bound the small target and its smaller viewport.
        glBindFramebuffer(GL_FRAMEBUFFER, frame);
        glViewport(0, 0, picture.size.x, picture.size.y);
        draw(e);
        // Read after both begin and draw, because each of them can ask for programs.
        whole = !_news.missing;
    }
    // Back to the default, so that later frames are not held to one program at a time.
    _news = {};
    return whole || ++_steps > MOST_STEPS;
}

void Sky::draw(const Environment& e) {
    if (!_prepared) return;  // the cleared background
    glEnable(GL_DEPTH_TEST);
    // The sky lies at depth 1, the value depth is usually cleared to. GL_LESS would reject it
    // there; GL_LEQUAL lets it fill just what the scene left open.
    glDepthFunc(GL_LEQUAL);
    glDepthMask(GL_FALSE);
    glDisable(GL_BLEND);
    glDisable(GL_CULL_FACE);
    glUseProgram(_prepared);
    // Bound again although begin did so, since the scene drawn in between may have put other
    // textures on unit 0.
    glActiveTexture(GL_TEXTURE0);
    if (_from_small) glBindTexture(GL_TEXTURE_2D, _small.color());
    else if (e.sky == SkyKind::procedural) glBindTexture(GL_TEXTURE_2D, _maps[_shown]);
    else glBindTexture(GL_TEXTURE_2D, _first_panorama);
    glBindVertexArray(_array);
    glDrawArrays(GL_TRIANGLES, 0, 3);
    if (_horizon) {
        glUseProgram(_horizon);
        // Steps and first strip of each draw: strips 0 and 1, the hills, are two instances with 90
        // steps, and strip 2, the woods, is one with 720. As no depth is written, their order
        // decides what covers what: the farther hills come first and the woods last.
        const std::pair<int, int> rings[] = {{HILL_STEPS, 0}, {WOOD_STEPS, 2}};
        for (const auto& [steps, first] : rings) {
            set(_horizon, "u_ring", {steps, first, 0, 0});
            // Two corners for each step, foot and top, and two more that close the ring: 90 steps
            // make 182 corners.
            glDrawArraysInstanced(GL_TRIANGLE_STRIP, 0, steps * 2 + 2, first ? 1 : 2);
        }
    }
    if (_land) _far.draw(_land, _far_picture, _news);
    // Clearing the depth obeys this mask too, so leaving it off would keep the next frame's clear
    // from working.
    glDepthMask(GL_TRUE);
}

void Sky::begin(const Environment& e, GpuTextures& textures, const Picture& picture) {
    // Cleared first, so that an early return leaves draw with nothing to do instead of last
    // frame's programs.
    _prepared = _horizon = 0;
    // The shared pointer is kept so that the land outlives the call and is still there for draw.
    _land = e.fog ? picture.land : nullptr;
    // The columns of the inverse view are the camera in the world: 3 its place, 0 its right, 1 its
    // up.
    const Mat4 turned = glm::inverse(picture.view);
    const auto* map = _land ? textures.get(_land->picture, nullptr, true) : nullptr;
    _far_picture = {picture.projection * picture.view,
                    Vec3(turned[3]),
                    Vec3(turned[0]),
                    Vec3(turned[1]),
                    picture.ends_m,
                    picture.seconds,
                    picture.in_window,
                    map ? map->name : textures.white(),
                    map && map->ready};
    if (e.sky == SkyKind::clear || e.sky == SkyKind::color) return;
    const float seconds = picture.seconds;
    // Stars and sparkles are too fine to survive a quarter of the size, so either of them calls
    // for the full one.
    _from_small = picture.software && e.sky == SkyKind::procedural && e.sky_look.star_density <= 0 && e.sky_look.sparkle_amount <= 0;
    // The small sky goes into a target of its own, never the window, hence no in_window for it.
    const GLuint program = _from_small ? this->program(SMALL)
                                       : this->program(e.sky == SkyKind::panorama ? PANORAMA : WHOLE, picture.in_window);
    if (!program) return;
    glUseProgram(program);
    // Mat3 drops the camera's place and keeps its turning, so walking does not shift the sky.
    const Mat4 back = glm::inverse(picture.projection * Mat4(Mat3(picture.view)));
    glUniformMatrix4fv(glGetUniformLocation(program, "u_to_world"), 1, GL_FALSE, &back[0][0]);
    if (e.sky == SkyKind::panorama) {
        const Panorama& p = e.panorama;
        const std::string* files[] = {&p.texture, &p.texture_b};
        for (int i = 0; i < 2; ++i) {
            // Without a second picture the first stands on both units, and the blend then changes
            // nothing.
            const auto* t = textures.get(files[i]->empty() ? p.texture : *files[i], nullptr, true);
            glActiveTexture(GL_TEXTURE0 + i);
            const GLuint picture = t ? t->name : textures.white();
            glBindTexture(GL_TEXTURE_2D, picture);
            // draw has no access to the textures and must bind this name again.
            if (i == 0) _first_panorama = picture;
        }
        // The loop ended on unit 1, while later code binds to unit 0. The rotation below is
        // divided by TAU because the shader adds it as a share of a full turn.
        glActiveTexture(GL_TEXTURE0);
        set(program, "u_place", {p.scale.x, p.scale.y, p.offset.x, p.offset.y});
        set(program, "u_mix", {p.blend, p.energy, seconds * p.rotation_speed / TAU, 0});
    } else {
        // Some values switch a part off: star brightness becomes 0 without star density, which
        // hides the stars that the map holds anyway, and -1 seconds means no shooting star. The
        // size of sparkles is kept between 0.05 and 1: a size of 0.002 gives 0.26, so the glint
        // starts where the map's stars exceed 0.74. The lower limit keeps the two edges of the
        // shader's smoothstep apart.
        const SkyLook& l = e.sky_look;
        glActiveTexture(GL_TEXTURE0);
        glBindTexture(GL_TEXTURE_2D, _maps[_shown]);
        set(program, "u_top", Vec4(l.top_color.rgb(), l.sky_curve));
        set(program, "u_horizon", Vec4(l.horizon_color.rgb(), l.energy));
        set(program, "u_ground", Vec4(l.ground_color.rgb(), e.fog_sky));
        set(program, "u_sun", Vec4(light(l.sun_color), l.sun_intensity));
        set(program, "u_sun_at", Vec4(picture.to_sun, l.sun_size * 0.95f));
        set(program, "u_cloud_light", Vec4(light(l.cloud_light_color), l.clouds));
        set(program, "u_night",
            {l.star_density > 0 ? l.star_brightness : 0, l.star_twinkle_amp, l.galaxy_amount, seconds * l.star_twinkle});
        set(program, "u_shooting", Vec4(light(l.shooting_color) * 1.5f, l.shooting_stars ? seconds : -1));
        set(program, "u_fine", {clamp(l.sparkle_size * 130, 0.05f, 1.0f), l.rain_amount, 0, 0});
        set(program, "u_sparkle", Vec4(light(l.sparkle_color), l.sparkle_amount));
    }
    _prepared = program;
    if (e.fog && e.sky == SkyKind::procedural) {
        _horizon = this->program(HORIZON, picture.in_window);
        // The same matrix as the one inverted for the sky, so ring and sky turn together.
        const Mat4 there = picture.projection * Mat4(Mat3(picture.view));
        if (_horizon) glUseProgram(_horizon);
        if (_horizon) glUniformMatrix4fv(glGetUniformLocation(_horizon, "u_to_picture"), 1, GL_FALSE, &there[0][0]);
    }
    if (!_from_small) return;
    // Asking for the horizon has put another program in use, or may have made one.
    glUseProgram(program);
    // A quarter of each side, so a sixteenth of the pixels: 1920 by 1080 becomes 480 by 270. At
    // least 1, as a picture 3 pixels wide would otherwise give a target of width 0.
    if (_small.fit(std::max(picture.size.x / 4, 1), std::max(picture.size.y / 4, 1), 0))
        glBindTexture(GL_TEXTURE_2D, _maps[_shown]);  // a new target took its place
    _small.bind();
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_BLEND);
    glDisable(GL_CULL_FACE);
    glBindVertexArray(_array);
    glDrawArrays(GL_TRIANGLES, 0, 3);
    // The sky itself is done now; draw has merely to enlarge it. The horizon is still drawn at
    // full size over it.
    _prepared = this->program(ENLARGED, picture.in_window);
}
