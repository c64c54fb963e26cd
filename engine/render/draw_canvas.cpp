/*
 * Draws the interface over whatever frame is bound: triangles in pixels, batch after batch, each
 * with its own clip, texture and blending. canvas_program() builds a shader when a look is first
 * used, and draw_canvas() uploads a list only when its revision says so. A TextureId in a batch
 * names either a texture from create(), which write() fills and destroy() gives up, or the picture
 * of a view. draw_look_ahead() sends tiny lists through the same path, one look at a time.
 */
#include "engine/render/renderer_parts.h"

#include <algorithm>

// u_size.xy is 2 / width and 2 / height: in a picture 800 wide, x = 400 becomes 400 * 2 / 800 - 1
// = 0, the middle, and y = 0 becomes 1, the top. u_size.zw can turn a texture upside down: -1 and
// 1 make v into 1 - v.
static const char* const VERTEX = R"(#version 300 es
precision highp float;
layout(location = 0) in vec2 a_position;
layout(location = 1) in vec2 a_uv;
layout(location = 2) in vec4 a_color;
uniform vec4 u_size;
out vec2 v_uv;
out vec4 v_color;
void main() {
    v_uv = vec2(a_uv.x, a_uv.y * u_size.z + u_size.w);
    v_color = a_color;
    gl_Position = vec4(a_position.x * u_size.x - 1.0, 1.0 - a_position.y * u_size.y, 0.0, 1.0);
}
)";

// One program for each look: software drawing would compute all branches of a common one for every pixel.
static const char* const FRAGMENT_HEAD = R"(#version 300 es
precision highp float;
in vec2 v_uv;
in vec4 v_color;
uniform sampler2D u_texture;
uniform vec4 u_parameters;
out vec4 color;
void main() {
)";
// clang-format off
static const char* const LOOKS[] = {
    "color = texture(u_texture, v_uv) * v_color;",
    "color = vec4(v_color.rgb, v_color.a * texture(u_texture, v_uv).r);",
    // The round glass with a moving liquid.
    R"(
    vec2 p = v_uv * 2.0 - 1.0;
    float r = length(p), seconds = u_parameters.y, edge = fwidth(r) * 1.5;
    float level = 1.0 - u_parameters.x * 2.0;
    float wave = sin(p.x * 5.0 + seconds * 2.1) * 0.035 + sin(p.x * 9.0 - seconds * 3.3) * 0.018;
    float back = sin(p.x * 4.0 - seconds * 1.7 + 1.0) * 0.045;
    float fluid = smoothstep(-0.01, 0.01, p.y - level - wave), behind = smoothstep(-0.01, 0.01, p.y - level - back);
    vec3 glass = mix(vec3(0.05, 0.14, 0.12), vec3(0.10, 0.24, 0.20), 0.5 - p.y * 0.5);
    vec3 deep = mix(vec3(0.20, 0.60, 0.45), vec3(0.55, 0.92, 0.72), 0.5 - p.y * 0.5);
    vec3 c = mix(mix(glass, deep * 0.7, behind), deep, fluid);
    vec2 rise = vec2(p.x * 6.0, p.y * 6.0 + seconds * 1.2);
    vec2 cell = floor(rise);
    float luck = fract(sin(dot(cell, vec2(12.9, 78.2))) * 43758.5);
    c += fluid * 0.18 * smoothstep(0.16, 0.10, length(fract(rise) - 0.5)) * step(0.72, luck);
    c += 0.35 * smoothstep(0.32, 0.0, length((p - vec2(-0.38, -0.48)) * vec2(1.0, 1.5)));
    c = mix(c, vec3(0.75, 0.95, 0.85), smoothstep(0.88, 0.96, r) * 0.7);
    color = vec4(c, 1.0 - smoothstep(1.0 - edge, 1.0, r)) * v_color;
)",
    // Part of a map, turned with the heading.
    R"(
    float s = sin(u_parameters.z), k = cos(u_parameters.z);
    vec2 p = (v_uv - 0.5) * 2.0 * u_parameters.w;
    color = texture(u_texture, u_parameters.xy + vec2(p.x * k - p.y * s, p.x * s + p.y * k)) * v_color;)",
    "color = v_color;",            // no texture at all: most of a window's ground
};
// clang-format on

const Renderer::Parts::CanvasProgram& Renderer::Parts::canvas_program(const CanvasBatch& batch) {
    // The look is the index, so LOOKS has to keep the order of CanvasLook. The last entry has no
    // CanvasLook of its own: it serves pictures without a texture.
    const size_t look = batch.look == CanvasLook::picture && !batch.texture ? std::size(LOOKS) - 1 : static_cast<size_t>(batch.look);
    CanvasProgram& program = canvas_programs[look];
    if (!program.name) {
        program.name = Programs::build(VERTEX, (std::string(FRAGMENT_HEAD) + LOOKS[look] + "}").c_str(), "of the interface");
        program.size = glGetUniformLocation(program.name, "u_size");
        program.parameters = glGetUniformLocation(program.name, "u_parameters");
        glUseProgram(program.name);
        glUniform1i(glGetUniformLocation(program.name, "u_texture"), 0);
    }
    return program;
}

// An id that is not known, such as that of a texture already destroyed, gives white, so a picture
// shows its plain vertex colours.
GLuint Renderer::Parts::canvas_texture(TextureId id) const {
    if (const auto known = canvas_textures.find(id); known != canvas_textures.end()) return known->second.name;
    if (const auto view = views.find(id); view != views.end()) return view->second->target().color();
    return textures.white();
}

void Renderer::Parts::draw_canvas(const CanvasList& list, IVec2 size) {
    if (list.batches.empty()) return;
    // Buffers are kept by the list's address, so another list at the same address finds them too;
    // then only the revision tells that its vertices are new. Revision 0 is uploaded every time.
    CanvasBuffers& b = canvas_buffers[&list];
    b.drawn_at = frame_number;
    if (!b.array) {
        b.array.fill();
        const std::pair<int, size_t> parts[] = {
            {2, offsetof(CanvasVertex, x)}, {2, offsetof(CanvasVertex, u)}, {4, offsetof(CanvasVertex, color)}};
        for (GLuint i = 0; i < 3; ++i) {
            glEnableVertexAttribArray(i);
            glVertexAttribPointer(i, parts[i].first, i == 2 ? GL_UNSIGNED_BYTE : GL_FLOAT, i == 2, sizeof(CanvasVertex),
                                  reinterpret_cast<void*>(parts[i].second));
        }
    }
    b.array.bind();
    if (list.revision == 0 || list.revision != b.revision) {
        b.revision = list.revision;
        b.array.fill();
        glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(list.vertices.size() * sizeof(CanvasVertex)), list.vertices.data(),
                     GL_STREAM_DRAW);
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(list.indices.size() * 4), list.indices.data(), GL_STREAM_DRAW);
    }
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
    glEnable(GL_BLEND);
    glEnable(GL_SCISSOR_TEST);
    glActiveTexture(GL_TEXTURE0);
    const CanvasProgram* current = nullptr;
    bool was_view = false;
    for (const CanvasBatch& batch : list.batches) {
        const Rect seen = batch.clip.intersection({0, 0, static_cast<float>(size.x), static_cast<float>(size.y)});
        // A batch that reaches beyond the indices is skipped whole: drawing it would read past the
        // buffer.
        if (seen.empty() || batch.count == 0 || size_t(batch.first) + batch.count > list.indices.size()) continue;
        const int left = static_cast<int>(std::floor(seen.x)), top = static_cast<int>(std::floor(seen.y));
        const int right = static_cast<int>(std::ceil(seen.x + seen.w)), low = static_cast<int>(std::ceil(seen.y + seen.h));
        // Rounded outwards, so pixels cut by the clip's edge are kept: from 10.4 and 5.2 wide
        // gives 10 to 16. GL counts rows from below: in a picture 600 high, rows 20 to 50 start at
        // 600 - 50 = 550.
        glScissor(left, size.y - low, right - left, low - top);
        glBindTexture(GL_TEXTURE_2D, batch.texture ? canvas_texture(batch.texture) : textures.white());
        // What was drawn into a view has its lowest row first, unlike loaded pictures.
        const bool view = views.count(batch.texture) > 0;
        // The size is a uniform of each program, which may still hold that of another picture, so
        // it goes along with every change.
        if (const CanvasProgram& wanted = canvas_program(batch); &wanted != current || view != was_view) {
            current = &wanted;
            was_view = view;
            glUseProgram(wanted.name);
            glUniform4f(wanted.size, 2.0f / static_cast<float>(size.x), 2.0f / static_cast<float>(size.y), view ? -1 : 1, view ? 1 : 0);
        }
        glUniform4fv(current->parameters, 1, &batch.parameters.x);
        // Colour 0.8 with alpha 0.5 over 0.4 gives 0.6, or 0.8 when additive. Alpha adds up on its
        // own, 0.5 over 0.5 to 0.75, so that a picture that began transparent ends with the right
        // coverage.
        glBlendFuncSeparate(GL_SRC_ALPHA, batch.additive ? GL_ONE : GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
        glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(batch.count), GL_UNSIGNED_INT, reinterpret_cast<void*>(size_t(batch.first) * 4));
    }
    // Left on, the scissor would also cut the next glClear().
    glDisable(GL_SCISSOR_TEST);
    glDisable(GL_BLEND);
}

// The interface cannot wait for its shaders: one is made in each of the first frames, before a window needs it.
void Renderer::draw_look_ahead(size_t which, IVec2 size) {
    static constexpr struct {
        int side;  // of its texture, which may be odd; 0: it has none
        bool alpha_only;
        CanvasLook look;
        bool additive, view = false;
    } LOOKS[] = {{3, false, CanvasLook::picture, false}, {4, false, CanvasLook::picture, false},      {4, false, CanvasLook::picture, true},
                 {0, false, CanvasLook::picture, false}, {4, true, CanvasLook::glyph, false},         {0, false, CanvasLook::bubble, false},
                 {3, false, CanvasLook::map, false},     {3, false, CanvasLook::picture, false, true}};
    if (which >= std::size(LOOKS)) return;
    const auto& wanted = LOOKS[which];
    TextureId texture = 0;
    // A view's target is made for this one draw under an id of its own, since draw_canvas() turns
    // v only for ids it finds in `views`.
    if (wanted.view) {
        auto& view = _parts->views[texture = ++_parts->last_texture];
        view = std::make_unique<Parts::ViewTarget>();
        view->target().fit(wanted.side, wanted.side, 0);
    } else if (wanted.side) texture = create(wanted.side, wanted.side, wanted.alpha_only);
    CanvasList list;
    list.vertices.resize(3);
    list.indices = {0, 1, 2};
    CanvasBatch& batch = list.batches.emplace_back(CanvasBatch{texture, wanted.look, wanted.additive});
    // Clip and count are just enough for draw_canvas() not to skip the batch. Its three corners
    // are alike, so no pixel changes.
    batch.clip = {0, 0, 1, 1};
    batch.count = 3;
    _parts->draw_canvas(list, size);
    _parts->views.erase(texture);
    destroy(texture);
}

// --- the pictures of the interface ---

TextureId Renderer::create(int width, int height, bool alpha_only, bool smooth) {
    // Sizes outside 1 to 8192 are clamped without a word, so the texture can be smaller than asked
    // for.
    GpuTexture t{0, clamp(width, 1, 8192), clamp(height, 1, 8192), alpha_only};
    glGenTextures(1, &t.name);
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, t.name);
    Target::smooth();
    if (!smooth)
        for (GLenum f : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER}) glTexParameteri(GL_TEXTURE_2D, f, GL_NEAREST);
    glTexImage2D(GL_TEXTURE_2D, 0, alpha_only ? GL_R8 : GL_RGBA8, t.width, t.height, 0, alpha_only ? GL_RED : GL_RGBA, GL_UNSIGNED_BYTE,
                 nullptr);
    // Cleared where the pixels are worked out: many cores do it, and a large page is no burden for this one.
    GLint before = 0;
    // New storage has undefined contents, so it is cleared through a frame of its own; the one
    // bound before comes back, so that a caller in the middle of a picture goes on drawing into
    // it.
    GLuint frame = 0;
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &before);
    glGenFramebuffers(1, &frame);
    glBindFramebuffer(GL_FRAMEBUFFER, frame);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, t.name, 0);
    // glClear() heeds the scissor, which would leave part of the page undefined.
    glDisable(GL_SCISSOR_TEST);
    glClearColor(0, 0, 0, 0);
    glClear(GL_COLOR_BUFFER_BIT);
    glBindFramebuffer(GL_FRAMEBUFFER, static_cast<GLuint>(before));
    glDeleteFramebuffers(1, &frame);
    // Raised before use, as a batch takes 0 for no texture.
    _parts->canvas_textures[++_parts->last_texture] = t;
    return _parts->last_texture;
}

void Renderer::write(TextureId id, int x, int y, int width, int height, const void* pixels) {
    const auto known = _parts->canvas_textures.find(id);
    if (known == _parts->canvas_textures.end() || x < 0 || y < 0 || width < 1 || height < 1) return;
    const GpuTexture& t = known->second;
    if (x + width > t.width || y + height > t.height) return;
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, t.name);
    // Rows lie close together. By default GL expects each to start at a multiple of four bytes,
    // which rows of 3 pixels at a byte each would not.
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glTexSubImage2D(GL_TEXTURE_2D, 0, x, y, width, height, t.alpha_only ? GL_RED : GL_RGBA, GL_UNSIGNED_BYTE, pixels);
}

void Renderer::destroy(TextureId id) {
    const auto known = _parts->canvas_textures.find(id);
    if (known == _parts->canvas_textures.end()) return;
    glDeleteTextures(1, &known->second.name);
    _parts->canvas_textures.erase(known);
}

TextureId Renderer::upload(const Image& image, bool smooth) {
    // An image beyond 8192 on a side gets a smaller texture; write() then refuses it, and the
    // texture stays transparent.
    const TextureId id = create(image.width, image.height, false, smooth);
    write(id, 0, 0, image.width, image.height, image.rgba.data());
    return id;
}
