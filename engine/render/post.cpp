/*
 * Takes a finished scene through a chain of full-screen triangles into a given framebuffer. Shade
 * comes from the scene's depth at half its size, glow from its colours at about a quarter; one
 * blur serves both, going back and forth between two targets so that the result ends in the first.
 * The last step mixes both into the scene's colours and corrects these. The context that draws
 * must also be current when a Post is destroyed.
 */
#include "engine/render/post.h"

#include "engine/render/shaders.h"

// No vertex buffer: gl_VertexID 0, 1, 2 gives v_uv (0,0), (2,0), (0,2), hence the corners (-1,-1),
// (3,-1), (-1,3), and one triangle covers it all.
static const char* const WHOLE = R"(#version 300 es
precision highp float;
out vec2 v_uv;
void main() {
    v_uv = vec2(float((gl_VertexID << 1) & 2), float(gl_VertexID & 2));
    gl_Position = vec4(v_uv * 2.0 - 1.0, 0.0, 1.0);
}
)";
static const char* const HEAD = R"(#version 300 es
precision highp float;
in vec2 v_uv;
out vec4 color;
uniform highp sampler2D u_picture;
uniform sampler2D u_glow, u_corners;
uniform vec4 u_a, u_b;
)";
// Weighed by the brightest channel, so the hue stays: with a threshold of 0.8, a brightest channel
// of 0.9 lets half the colour through.
static const char* const BRIGHT = R"(
void main() {
    vec3 c = texture(u_picture, v_uv).rgb;
    float most = max(c.r, max(c.g, c.b));
    color = vec4(c * smoothstep(u_a.x, 1.0, most) + c * u_a.y * 0.25, 1.0);
}
)";
// Along one axis at a time, u_a.xy being one step. The weights 0.227 + 2 * 0.316 + 2 * 0.0703 make
// about 1, so repeated blurs do not darken.
static const char* const BLUR = R"(
void main() {
    vec4 sum = texture(u_picture, v_uv) * 0.227;
    sum += (texture(u_picture, v_uv + u_a.xy * 1.385) + texture(u_picture, v_uv - u_a.xy * 1.385)) * 0.316;
    sum += (texture(u_picture, v_uv + u_a.xy * 3.231) + texture(u_picture, v_uv - u_a.xy * 3.231)) * 0.0703;
    color = sum;
}
)";
// How much of the surroundings of a pixel stands before it: near corners get little light from around.
static const char* const SHADE = R"(
float depth_at(vec2 uv) { float d = texture(u_picture, uv).r * 2.0 - 1.0; return u_a.y / (d + u_a.x); }
void main() {
    float here = depth_at(v_uv);
    vec2 reach = u_b.x * vec2(u_a.z, u_a.w) / here;
    float angle = fract(52.98 * fract(dot(gl_FragCoord.xy, vec2(0.0671, 0.00584)))) * 6.283;
    float closed = 0.0;
    // Opposite neighbours together: on a plane, however steep, the mean of 1/depth is that of the middle.
    for (int i = 0; i < 6; ++i) {
        float a = angle + float(i) * 2.4, r = sqrt((float(i) + 0.5) / 6.0);
        vec2 to = vec2(cos(a), sin(a)) * r * reach, out_of = abs(v_uv - 0.5) + abs(to);
        if (max(out_of.x, out_of.y) > 0.5) continue;  // nobody knows what lies beyond the picture
        vec2 there = vec2(depth_at(v_uv + to), depth_at(v_uv - to));
        float before = (0.5 / there.x + 0.5 / there.y - 1.0 / here) * here * here / u_b.x;
        // What stands farther off before it, like a fence before the meadow, takes no light from it.
        float gap = (here - min(there.x, there.y)) / u_b.x;
        closed += smoothstep(0.03, 0.3, before) * (1.0 - smoothstep(0.7, 1.4, gap));
    }
    color = vec4(vec3(clamp(1.0 - closed / 6.0 * u_b.y * 0.6, 0.35, 1.0)), 1.0);
}
)";
// Glow joins as c + g - c * g, which stays within 1 if both do: 0.8 and 0.5 give 0.9.
static const char* const FINISH = R"(
void main() {
    vec3 c = texture(u_picture, v_uv).rgb;
    if (u_b.x > 0.0) c *= mix(vec3(0.30, 0.42, 0.44), vec3(1.0), texture(u_corners, v_uv).r);
    vec3 g = texture(u_glow, v_uv).rgb * u_b.y;
    c = c + g - c * g;
    c = (c * u_a.x - 0.5) * u_a.y + 0.5;
    color = vec4(mix(vec3(dot(c, vec3(0.299, 0.587, 0.114))), c, u_a.z), 1.0);
}
)";

static void set(GLuint program, const char* name, const Vec4& v) { glUniform4fv(glGetUniformLocation(program, name), 1, &v.x); }

static void picture(int unit, GLuint texture) {
    glActiveTexture(GL_TEXTURE0 + static_cast<GLenum>(unit));
    glBindTexture(GL_TEXTURE_2D, texture);
}

// When it is first needed: software needs none but the last.
GLuint Post::program(Step step) {
    // A reference to the slot, so the program built below is kept. The texts further down must
    // stand in the order of Step.
    GLuint& known = _programs[step];
    if (known) return known;
    const char* const texts[] = {FINISH, BRIGHT, BLUR, SHADE};
    known = Programs::build(WHOLE, std::string(HEAD) + texts[step], "of the finished picture");
    glUseProgram(known);
    const std::pair<const char*, int> units[] = {{"u_picture", 0}, {"u_glow", 1}, {"u_corners", 2}};
    for (const auto& [name, unit] : units) glUniform1i(glGetUniformLocation(known, name), unit);
    return known;
}

Post::~Post() {
    for (const GLuint p : _programs)
        if (p) glDeleteProgram(p);
    if (_array) glDeleteVertexArrays(1, &_array);
}

void Post::draw(const Target& scene, GLuint frame, IVec2 size, const Environment& e, const Mat4& projection, bool shade, bool glow) {
    if (!_array) glGenVertexArrays(1, &_array);
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_BLEND);
    glDisable(GL_CULL_FACE);
    glBindVertexArray(_array);
    // At least 1, or a tiny scene would give empty targets and a division by zero in the blur
    // steps.
    const IVec2 half = glm::max(IVec2(scene.width(), scene.height()) / 2, IVec2(1));
    // The program is fetched first, since building one changes the current program. `from` must
    // not be the colour of `to`: reading what is being drawn into is undefined.
    auto step = [&](Step which, Target& to, GLuint from, const Vec4& a, const Vec4& b = Vec4(0)) {
        const GLuint program = this->program(which);
        to.bind();
        picture(0, from);
        glUseProgram(program);
        set(program, "u_a", a);
        set(program, "u_b", b);
        glDrawArrays(GL_TRIANGLES, 0, 3);
    };
    shade = shade && scene.depth();
    if (shade) {
        for (Target& t : _corners) t.fit(half.x, half.y, 0);
        // With a perspective projection, distance is [3][2] / (d + [2][2]) for d in -1..1: near 1
        // and far 3 give -3 and -2, so d = -1 yields 1 and d = 1 yields 3. The factors 0.5 are
        // there because -1..1 is 2 wide, but v_uv only 1.
        step(SHADED, _corners[0], scene.depth(), {projection[2][2], projection[3][2], projection[0][0] * 0.5f, projection[1][1] * 0.5f},
             {e.shade_radius_m, e.shade_intensity, 0, 0});
        step(BLURRED, _corners[1], _corners[0].color(), {1.0f / static_cast<float>(half.x), 0, 0, 0});
        step(BLURRED, _corners[0], _corners[1].color(), {0, 1.0f / static_cast<float>(half.y), 0, 0});
    }
    if (glow) {
        const IVec2 small = glm::max(half / 2, IVec2(1));
        for (Target& t : _glow) t.fit(small.x, small.y, 0);
        step(BRIGHT_ONLY, _glow[0], scene.color(), {e.glow_threshold, e.glow_bloom, 0, 0});
        // The second round reads 2.2 times as far apart, which widens the halo without more reads
        // for each pixel.
        for (float wide : {1.0f, 2.2f}) {
            step(BLURRED, _glow[1], _glow[0].color(), {wide / static_cast<float>(small.x), 0, 0, 0});
            step(BLURRED, _glow[0], _glow[1].color(), {0, wide / static_cast<float>(small.y), 0, 0});
        }
    }
    glBindFramebuffer(GL_FRAMEBUFFER, frame);
    glViewport(0, 0, size.x, size.y);
    // What was not made is replaced by the scene's colour, so no leftover texture stays bound; u_b
    // is 0 for it, and it changes nothing.
    picture(1, glow ? _glow[0].color() : scene.color());
    picture(2, shade ? _corners[0].color() : scene.color());
    picture(0, scene.color());
    const GLuint finish = program(FINISHED);
    glUseProgram(finish);
    set(finish, "u_a", {e.brightness, e.contrast, e.saturation, 0});
    set(finish, "u_b", {shade ? 1.0f : 0.0f, glow ? e.glow_intensity * e.glow_strength : 0.0f, 0, 0});
    glDrawArrays(GL_TRIANGLES, 0, 3);
}
