/*
 * Draws the land beyond the ground's end, and the clouds about its peaks, without help from the
 * depth buffer. For each picture the corners are uploaded if the land is another one, and the
 * index buffer is written anew if the eye has moved far enough: first the floor, then the mountain
 * cells from far to near. Two draw calls take their ranges from that one buffer. The clouds come
 * last, blended over the land, and their places follow from their number and the time alone.
 */
#include "engine/render/far_land.h"

#include <algorithm>

// Every corner gets the depth 0.99999, just short of the far plane, so only the order of the
// triangles decides what covers what. A mountain corner 2600 m away and above 40 m keeps 0.9 / e
// of its light, about a third; one at 4 m or lower keeps only what hills.w grants.
static const char* const LAND_VERTEX = R"(
layout(location = 0) in vec3 a_position;
layout(location = 1) in vec3 a_normal;
layout(location = 2) in vec3 a_color;
uniform mat4 u_to_picture;
uniform vec3 u_picture;  // 1 for the valley's floor, 0 for mountains; metres of its side; whether it is there
out vec4 v_color;        // w: how much of the picture it shows instead
out vec3 v_light, v_haze, v_end;
out vec2 v_place;
out float v_depth;
void main() {
    vec4 at = u_to_picture * vec4(a_position, 1.0);
    gl_Position = vec4(at.xy, at.w * 0.99999, at.w);
    vec3 far = mix(fog_color.rgb, horizon.rgb, horizon.w);
    // Their feet lie in the haze into which the land fades, their heads stand out of it, the less the farther.
    float away = distance(a_position.xz, eye.xz), clear = exp(-away / 2600.0) * 0.9;
    // That over the floor grows as dark as the foot of the woods behind it: so nobody sees it begin.
    vec3 haze = mix(mix(hills.rgb, far, clamp(away / 4000.0, 0.0, 0.4)), hills.rgb * (1.0 - clamp(away / 8000.0, 0.0, 0.14)), u_picture.x);
    // To a high eye the haze is thin, and the valley lies there in its own colours.
    clear = max(clear * smoothstep(4.0, 40.0, a_position.y) * (1.0 - u_picture.x), hills.w * exp(-away * land_end.w));
    v_color = vec4(a_color, max(u_picture.x, hills.w) * u_picture.z);
    v_light = (sun_light.rgb * light_of_sun(a_normal) + light_around(a_normal)) * clear;
    v_haze = haze * (1.0 - clear);
    v_place = a_position.xz / u_picture.y;
    v_depth = at.w;
    v_end = land_end_at(a_position);
}
)";
// The third argument of texture() is a bias of the level: 0.1 beyond the edge makes it 0.1 * 60 -
// 1 = 5 levels coarser, and 9 is the most.
static const char* const LAND_FRAGMENT = R"(
in vec4 v_color;
in vec3 v_light, v_haze, v_end;
in vec2 v_place;
in float v_depth;
uniform sampler2D u_map;
out vec4 color;
void main() {
    // Beyond its edge the picture goes on ever more blurred.
    vec2 at = vec2(0.5) - v_place, inside = clamp(at, 0.002, 0.998), outside = abs(at - inside);
    vec3 map = texture(u_map, inside, min((outside.x + outside.y) * 60.0 - 1.0, 9.0)).rgb;
    vec3 light = mix(v_color.rgb, map * map, v_color.w) * v_light + v_haze;
    // It begins with the colour with which the ground before it ends.
    light = mix(light, v_end, v_color.w * (1.0 - smoothstep(tone.w, tone.w * 1.5, v_depth)));
    color = vec4(toned(light), 1.0);
}
)";
// The corners come from gl_VertexID, without any buffer: 0 to 3 give (-1,-1), (1,-1), (-1,1),
// (1,1), a strip. The array's length has to match MOST in draw_clouds().
static const char* const CLOUD_VERTEX = R"(
uniform mat4 u_to_picture;
uniform vec4 u_clouds[20];  // place, width
uniform vec3 u_right;
out vec2 v_at;
void main() {
    v_at = vec2(float(gl_VertexID & 1), float(gl_VertexID >> 1)) * 2.0 - 1.0;
    vec4 cloud = u_clouds[gl_InstanceID];
    vec4 at = u_to_picture * vec4(cloud.xyz + u_right * (v_at.x * cloud.w) + vec3(0.0, v_at.y * cloud.w * 0.3, 0.0), 1.0);
    gl_Position = vec4(at.xy, at.w * 0.99999, at.w);
}
)";
static const char* const CLOUD_FRAGMENT = R"(
in vec2 v_at;
out vec4 color;
void main() {
    // Three puffs side by side.
    vec2 p = v_at;
    float a = 1.0 - length(p * vec2(1.5, 1.2)), b = 1.0 - length((p + vec2(0.45, 0.25)) * vec2(1.9, 1.6)), c = 1.0 - length((p - vec2(0.45, -0.2)) * vec2(1.9, 1.7));
    float thick = clamp(max(a, max(b, c)) * 1.6, 0.0, 1.0);
    // Under a dark sky they are dark, too.
    float lit = (0.45 + 0.35 * v_at.y) * smoothstep(0.0, 0.5, dot(horizon.rgb, vec3(0.33)));
    color = vec4(toned(mix(horizon.rgb, sun_light.rgb + sky_light.rgb, lit)), thick * 0.6);
}
)";

// Returns 0 if the program could not be built. The block is looked for first, since a program that
// uses nothing of it may not have it.
static GLuint build(const char* vertex, const char* fragment, const char* what) {
    const std::string head = std::string("#version 300 es\nprecision highp float;\n") + FRAME_BLOCK_TEXT;
    const GLuint made = Programs::build(head + LIGHT_TEXT + vertex, head + TONE_TEXT + LIGHT_TEXT + fragment, what);
    if (made)
        if (const GLuint block = glGetUniformBlockIndex(made, "Frame"); block != GL_INVALID_INDEX) glUniformBlockBinding(made, block, 0);
    return made;
}

// Mixes the colours of the four corners around the place; beyond the picture those of its edge go
// on. `side` has to be 0 or at least 2, as each cell needs a corner on both sides.
Vec3 FarLand::color_at(Vec2 place) const {
    constexpr float WATER_BELOW_M = 4, SAND_BRIGHTENS = 1.3f;
    constexpr Vec3 WATER(0.10f, 0.39f, 0.50f);
    if (!side) return VALLEY_GREEN;
    const Vec2 at = glm::clamp(place / picture_m + 0.5f, 0.0f, 1.0f) * static_cast<float>(side - 1);
    // With 65 corners a side, the far edge gives at = 64; the cell stays 63 and the share becomes
    // 1, so corner 65 is never read.
    const IVec2 cell = glm::min(IVec2(at), IVec2(side - 2));
    const Vec2 share = at - Vec2(cell);
    auto corner = [&](int x, int z) {
        const Corner& own = corners[static_cast<size_t>((cell.y + z) * side + cell.x + x)];
        if (own.position.y < WATER_BELOW_M) return WATER;
        return own.color.x > own.color.y ? own.color * SAND_BRIGHTENS : VALLEY_GREEN;
    };
    return glm::mix(glm::mix(corner(0, 0), corner(1, 0), share.x), glm::mix(corner(0, 1), corner(1, 1), share.x), share.y);
}

FarLandView::~FarLandView() {
    for (const auto& both : _programs)
        for (const GLuint p : both)
            if (p) glDeleteProgram(p);
    glDeleteVertexArrays(1, &_empty);
}

void FarLandView::hold(const std::shared_ptr<const FarLand>& land) {
    // Compares pointers only: a land that is changed in place would not be uploaded again.
    if (land == _land) return;
    _land = land;
    // Far from any eye, so that sort() does not return early and leave the indices of the land
    // before.
    _sorted_at = Vec3(1e9f);
    if (!_empty) glGenVertexArrays(1, &_empty);
    _array.fill();
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(land->corners.size() * sizeof(FarLand::Corner)), land->corners.data(),
                 GL_STATIC_DRAW);
    for (GLuint i = 0; i < 3; ++i) {
        glEnableVertexAttribArray(i);
        glVertexAttribPointer(i, 3, GL_FLOAT, GL_FALSE, sizeof(FarLand::Corner), reinterpret_cast<const void*>(i * sizeof(Vec3)));
    }
}

// There is no depth out there: the farthest are drawn first. Anew after some steps.
void FarLandView::sort(const Vec3& eye, float ends_m) {
    // A cell is taken if its middle lies more than 45 m beyond the ground's end. The eye may go 30
    // m before the next sorting, so the middle is still more than 15 m beyond it by then.
    constexpr float STEPS_M = 30, EDGE_M = 45;
    if (glm::distance(eye, _sorted_at) < STEPS_M && ends_m == _sorted_end) return;
    _sorted_at = eye;
    _sorted_end = ends_m;
    std::vector<std::pair<float, uint32_t>> far;
    for (uint32_t i = 0; i < _land->cells.size(); ++i) {
        const auto& cell = _land->cells[i];
        const Vec3 middle = (_land->corners[cell[0]].position + _land->corners[cell[2]].position) * 0.5f;
        const float away = glm::length(Vec2(middle.x - eye.x, middle.z - eye.z));
        // Negative, so that sorting upwards puts the farthest first.
        if (away > ends_m + EDGE_M) far.emplace_back(-away, i);
    }
    std::sort(far.begin(), far.end());
    std::vector<uint32_t> order;
    order.reserve((_land->floor.size() + far.size()) * 6);
    auto take = [&](const std::array<uint32_t, 4>& c) { order.insert(order.end(), {c[0], c[1], c[2], c[0], c[2], c[3]}); };
    // The floor has to come first: draw() finds the mountains behind floor.size() * 6 indices.
    for (const auto& cell : _land->floor) take(cell);
    for (const auto& [away, i] : far) take(_land->cells[i]);
    _count = static_cast<int>(order.size());
    // The binding of the index buffer belongs to the vertex array, which is why draw() binds
    // _array before it sorts.
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(order.size() * sizeof(uint32_t)), order.data(), GL_DYNAMIC_DRAW);
}

void FarLandView::draw(const std::shared_ptr<const FarLand>& land, const Picture& picture, NewPrograms& news) {
    hold(land);
    _array.bind();
    sort(picture.eye, picture.ends_m);
    const GLuint program = news.get(_programs[0][picture.in_window], [] { return build(LAND_VERTEX, LAND_FRAGMENT, "of far land"); });
    if (!program) return;
    glUseProgram(program);
    glUniformMatrix4fv(glGetUniformLocation(program, "u_to_picture"), 1, GL_FALSE, &picture.to_picture[0][0]);
    glBindTexture(GL_TEXTURE_2D, picture.map);
    const GLint shown = glGetUniformLocation(program, "u_picture");
    const float there = picture.has_map ? 1 : 0;
    const int floor = static_cast<int>(land->floor.size()) * 6;
    if (picture.eye.y > VALLEY_SHOWS_M) {
        glUniform3f(shown, 1, land->picture_m, there);
        glDrawElements(GL_TRIANGLES, floor, GL_UNSIGNED_INT, nullptr);
    }
    glUniform3f(shown, 0, land->picture_m, there);
    // The offset is in bytes: 100 cells of floor are 600 indices, so the mountains begin at byte
    // 2400.
    glDrawElements(GL_TRIANGLES, _count - floor, GL_UNSIGNED_INT,
                   reinterpret_cast<const void*>(static_cast<size_t>(floor) * sizeof(uint32_t)));
    if (!land->peaks.empty()) draw_clouds(picture, news);
}

void FarLandView::draw_clouds(const Picture& picture, NewPrograms& news) {
    constexpr int EACH = 5, MOST = 20;
    Vec4 clouds[MOST];
    int count = 0;
    for (const FarLand::Peak& peak : _land->peaks)
        for (int i = 0; i < EACH && count < MOST; ++i) {
            auto share = [&](int what) {  // 0..1, its own for each cloud
                // The same number gives the same share in each frame, so nothing has to be stored.
                // Steps of 7 keep the clouds apart, as `what` goes from 0 to 5 only.
                const float luck = std::sin(static_cast<float>(count * 7 + what) * 12.9898f) * 43758.547f;
                return luck - std::floor(luck);
            };
            const float speed = lerp(0.004f, 0.012f, share(0)) * (share(1) < 0.5f ? -1.0f : 1.0f);
            // Five clouds stand 72 degrees apart, each moved by up to 0.8, about 46 degrees. At a
            // speed of 0.012 a round takes 524 seconds, at 0.004 three times that.
            const float turn = TAU * static_cast<float>(i) / EACH + 0.8f * share(2) + speed * picture.seconds;
            const float orbit = peak.radius * lerp(0.35f, 0.7f, share(3));
            clouds[count] = Vec4(peak.at.x + std::cos(turn) * orbit, peak.height * lerp(0.85f, 1.15f, share(4)),
                                 peak.at.y + std::sin(turn) * orbit, peak.radius * lerp(0.09f, 0.16f, share(5)));
            ++count;
        }
    const GLuint program = news.get(_programs[1][picture.in_window], [] { return build(CLOUD_VERTEX, CLOUD_FRAGMENT, "of far clouds"); });
    if (!program) return;
    glUseProgram(program);
    glUniformMatrix4fv(glGetUniformLocation(program, "u_to_picture"), 1, GL_FALSE, &picture.to_picture[0][0]);
    glUniform4fv(glGetUniformLocation(program, "u_clouds"), count, &clouds[0].x);
    glUniform3fv(glGetUniformLocation(program, "u_right"), 1, &picture.right.x);
    glBindVertexArray(_empty);
    glEnable(GL_BLEND);
    // Alpha has factors of its own, so a picture that is opaque stays so under the clouds.
    glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glDrawArraysInstanced(GL_TRIANGLE_STRIP, 0, 4, count);
    glDisable(GL_BLEND);
}
