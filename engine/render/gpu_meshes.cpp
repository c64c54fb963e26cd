/*
 * Turns meshes into vertex arrays on the GPU and draws stretches of them many times over. Arrays
 * are found by the key of their mesh: get() builds one at the first request and hands back the
 * same one afterwards. All arrays read their per-instance data from a single buffer that
 * set_instances() fills anew, so it has to run before the draw() calls that name instances by
 * number. tidy() drops arrays whose mesh has died; the weak pointer kept beside each does not hold
 * the mesh.
 */
#include "engine/render/gpu.h"

#include <algorithm>
#include <cmath>
#include <cstddef>

namespace {

// One corner as the GPU reads it, fields side by side: 12 + 4 + 4 + 8 + 4 + 4 = 36 bytes. The
// attribute calls in get() take their offsets from here, so a changed field needs its call changed
// too.
struct Vertex {
    Vec3 position;
    int8_t normal[4];
    uint32_t color;
    Vec2 uv;
    uint32_t joints;
    uint8_t weights[4];
};
static_assert(sizeof(Vertex) == 36);

// Clamped first, since a longer normal would not fit the byte: 1 becomes 127, -1 becomes -127, and
// 3 also 127.
int8_t signed_byte(float v) { return static_cast<int8_t>(std::lround(clamp(v, -1.0f, 1.0f) * 127)); }

void attribute(GLuint place, int size, GLenum type, bool normalized, size_t stride, size_t offset) {
    glEnableVertexAttribArray(place);
    glVertexAttribPointer(place, size, type, normalized, static_cast<GLsizei>(stride), reinterpret_cast<void*>(offset));
}

}  // namespace

// Where it can't, as in a browser, every draw call has to say anew where its instances lie. Software drivers then build a
// second shader for corners, since they stop to tidy up arrays that change that often.
#ifndef __EMSCRIPTEN__
static bool counts_from_any_instance() {
    // Asked once and remembered, so the first call already needs a current context.
    static const bool can = epoxy_has_gl_extension("GL_EXT_base_instance");
    return can;
}
#endif

GpuArray::~GpuArray() {
    if (!_array) return;
    glDeleteVertexArrays(1, &_array);
    glDeleteBuffers(2, _buffers);
}

// Leaves the array and both buffers bound, which the uploads in get() rely on. The array comes
// first because the binding of the index buffer is stored in it.
void GpuArray::fill() {
    if (!_array) {
        glGenVertexArrays(1, &_array);
        glGenBuffers(2, _buffers);
    }
    bind();
    glBindBuffer(GL_ARRAY_BUFFER, _buffers[0]);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, _buffers[1]);
}

GpuMeshes::~GpuMeshes() {
    if (_instances) glDeleteBuffers(1, &_instances);
}

// An attribute pointer remembers the buffer bound at the time, hence the bind before it. The
// buffer's name may be made here before it has any data, so get() works ahead of set_instances().
void GpuMeshes::point_at_instances(uint32_t first) {
    if (!_instances) glGenBuffers(1, &_instances);
    glBindBuffer(GL_ARRAY_BUFFER, _instances);
    const size_t base = size_t(first) * sizeof(InstanceData);
    auto point = [base](GLuint place, int size, GLenum type, size_t offset) {
        glVertexAttribPointer(place, size, type, GL_FALSE, sizeof(InstanceData), reinterpret_cast<void*>(base + offset));
    };
    for (GLuint r = 0; r < 3; ++r) point(6 + r, 4, GL_FLOAT, r * 16);
    point(9, 4, GL_HALF_FLOAT, offsetof(InstanceData, tint));
    point(10, 2, GL_FLOAT, offsetof(InstanceData, skin));
}

const GpuMesh& GpuMeshes::get(const MeshPtr& mesh) {
    // A new key makes an empty entry, which the test below tells from a finished one. The
    // reference stays good while the map grows, but not after tidy() has dropped the entry.
    GpuMesh& gpu = _meshes[mesh->key];
    if (gpu.array) return gpu;
    gpu.source = mesh;
    std::vector<Vertex> vertices(mesh->positions.size());
    for (size_t i = 0; i < vertices.size(); ++i) {
        Vertex& v = vertices[i];
        v.position = mesh->positions[i];
        const Vec3 n = i < mesh->normals.size() ? mesh->normals[i] : Vec3(0, 1, 0);
        v.normal[0] = signed_byte(n.x), v.normal[1] = signed_byte(n.y), v.normal[2] = signed_byte(n.z), v.normal[3] = 0;
        // Colours, uvs, joints and weights are either empty or as long as the positions; only
        // normals may be shorter.
        v.color = mesh->colors.empty() ? 0xFFFFFFFF : mesh->colors[i];
        v.uv = mesh->uvs.empty() ? Vec2(0) : mesh->uvs[i];
        v.joints = mesh->joints.empty() ? 0 : mesh->joints[i];
        const Vec4 w = mesh->weights.empty() ? Vec4(1, 0, 0, 0) : mesh->weights[i];
        // The first weight takes what the others leave, so the four bytes add up to exactly 255 in
        // spite of rounding. Four times 0.25 gives 64, 64, 64 for the last three and 63 for the
        // first.
        int left = 255;
        for (int c = 1; c < 4; ++c)
            v.weights[c] = static_cast<uint8_t>(std::min<int>(static_cast<int>(w[c] * 255 + 0.5f), left)), left -= v.weights[c];
        v.weights[0] = static_cast<uint8_t>(left);
    }
    gpu.array.fill();
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(vertices.size() * sizeof(Vertex)), vertices.data(), GL_STATIC_DRAW);
    attribute(0, 3, GL_FLOAT, false, sizeof(Vertex), offsetof(Vertex, position));
    attribute(1, 4, GL_BYTE, true, sizeof(Vertex), offsetof(Vertex, normal));
    attribute(2, 4, GL_UNSIGNED_BYTE, true, sizeof(Vertex), offsetof(Vertex, color));
    attribute(3, 2, GL_FLOAT, false, sizeof(Vertex), offsetof(Vertex, uv));
    glEnableVertexAttribArray(4);
    // The integer variant, since joints are indices and must not reach the shader as floats.
    glVertexAttribIPointer(4, 4, GL_UNSIGNED_BYTE, sizeof(Vertex), reinterpret_cast<void*>(offsetof(Vertex, joints)));
    attribute(5, 4, GL_UNSIGNED_BYTE, true, sizeof(Vertex), offsetof(Vertex, weights));
    for (GLuint i = 6; i <= 10; ++i) {
        glEnableVertexAttribArray(i);
        glVertexAttribDivisor(i, 1);
    }
    // Binds another array buffer, so it must follow the upload and the pointers of the corners.
    point_at_instances(0);
    // With 65536 corners the highest index is 65535, the last that fits 16 bits.
    if (vertices.size() <= 65536) {
        std::vector<uint16_t> small(mesh->indices.begin(), mesh->indices.end());
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(small.size() * 2), small.data(), GL_STATIC_DRAW);
    } else {
        gpu.index_type = GL_UNSIGNED_INT;
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(mesh->indices.size() * 4), mesh->indices.data(), GL_STATIC_DRAW);
    }
    return gpu;
}

void GpuMeshes::set_instances(const std::vector<InstanceData>& instances) {
    if (!_instances) glGenBuffers(1, &_instances);
    glBindBuffer(GL_ARRAY_BUFFER, _instances);
    const size_t size = instances.size() * sizeof(InstanceData);
    // Grows by half more than is needed, so 1000 bytes make room for 1500, and never shrinks.
    if (size > _room) _room = size + size / 2;
    // Passing no data gives the buffer fresh storage under the same name: the driver need not wait
    // for draws still reading the old, and the pointers in the arrays stay valid.
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(std::max<size_t>(_room, 64)), nullptr, GL_STREAM_DRAW);
    if (size) glBufferSubData(GL_ARRAY_BUFFER, 0, static_cast<GLsizeiptr>(size), instances.data());
}

void GpuMeshes::draw(const GpuMesh& mesh, uint32_t first_index, uint32_t index_count, uint32_t first_instance, uint32_t count) {
    mesh.array.bind();
    // GL wants the start in bytes: index 300 lies at byte 600 with short indices, at 1200 with
    // long ones.
    const size_t bytes = mesh.index_type == GL_UNSIGNED_INT ? 4 : 2;
    const auto from = reinterpret_cast<void*>(first_index * bytes);
#ifndef __EMSCRIPTEN__
    if (counts_from_any_instance()) {
        glDrawElementsInstancedBaseInstanceEXT(GL_TRIANGLES, static_cast<GLsizei>(index_count), mesh.index_type, from,
                                               static_cast<GLsizei>(count), first_instance);
        return;
    }
#endif
    // Changes the array just bound, so it has to come after the bind and before the draw.
    point_at_instances(first_instance);
    glDrawElementsInstanced(GL_TRIANGLES, static_cast<GLsizei>(index_count), mesh.index_type, from, static_cast<GLsizei>(count));
}

void GpuMeshes::tidy() {
    // Only each 16th call walks the map; erasing an entry deletes its GL objects through
    // ~GpuArray.
    if (++_tidy_at % 16 != 0) return;
    std::erase_if(_meshes, [](const auto& entry) { return entry.second.source.expired(); });
}
