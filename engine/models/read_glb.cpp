// What a glTF file says becomes a model: pictures, materials, meshes, bones, parts and clips.
#include "engine/models/glb_data.h"
#include "engine/models/model.h"

#include <algorithm>
#include <map>
#include <set>

namespace {

constexpr size_t MOST_NODES = 20000;
constexpr int SMALL_LEVEL = 9;  // of a file's own form for what is small on the screen
constexpr float SMALL_PX = 80;

// Meshes are shared and const, so the limit is set on a copy. The key is copied along, as the
// geometry is the same.
MeshPtr for_small(const MeshData& mesh) {
    auto out = std::make_shared<MeshData>(mesh);
    out->up_to_px = SMALL_PX;
    return out;
}

// The two branches meet at about 0.04045. 1 gives 1, so display_channel can go over to its plain
// power there without a jump.
float to_display(float linear) { return linear <= 0.0031308f ? linear * 12.92f : 1.055f * std::pow(linear, 1 / 2.4f) - 0.055f; }
// Light to the value that a screen is given; what is above 1 stays above it.
float display_channel(float linear) { return linear > 1 ? std::pow(linear, 1 / 2.2f) : to_display(std::max(linear, 0.0f)); }

// Holds the state of reading one file. The steps run in the order in which read_glb calls them,
// because each looks up indices in lists that earlier ones filled: materials need images, meshes
// need materials, the skeleton needs nodes, and parts need bones. The lists keep the file's order
// and length, so its indices work unchanged.
struct Reader : GlbData {
    std::string path;
    std::vector<std::shared_ptr<const Image>> images;
    std::vector<std::string> image_paths;
    std::vector<Material> materials;
    std::vector<Vec4> texture_places;  // of each material: scale, offset
    // mesh and skin are indices from the file; bone and part are places in the finished model, -1
    // until read_skeleton and read_parts set them.
    struct Node {
        std::string name;
        Transform transform;
        int parent = -1, mesh = -1, skin = -1, bone = -1, part = -1;
        std::vector<int> children;
    };
    std::vector<Node> nodes;
    std::vector<int> order;  // parents first
    std::vector<MeshPtr> meshes;
    std::shared_ptr<Model> model = std::make_shared<Model>();

    void read_images() {
        for (const Json& json : root["images"].items()) {
            std::shared_ptr<const Image>& image = images.emplace_back();
            // Both lists grow together, even when an image has neither a view nor a uri, because
            // use_texture reads both at the same index.
            std::string& file = image_paths.emplace_back();
            if (const int view = index_of(json, "bufferView", views.size()); view >= 0) {
                std::string error;
                image = read_image({reinterpret_cast<const char*>(views[view].data), views[view].size}, error);
                if (!image) throw Fault{"a picture in it is damaged: " + error};
                file = json["name"].text();
            } else if (const std::string& uri = json["uri"].text(); !uri.empty()) {
                // A file beside the model; never above the packaged data.
                if (uri.find("..") != std::string::npos || uri.find(':') != std::string::npos || uri[0] == '/')
                    fail("a picture with a bad path");
                // The uri is taken from the model's folder: "a/b/c.glb" and "wood.png" give
                // "a/b/wood.png". Without a slash, rfind gives npos, npos + 1 is 0, and the uri
                // stands alone. The colon refused above also rules out pictures written as data:
                // text.
                file = path.substr(0, path.rfind('/') + 1) + uri;
            }
        }
    }

    // Follows two references, from the material to a texture and from there to an image. When
    // either is absent it returns without touching the outputs, so the caller's defaults remain.
    // image and place may be nullptr if they are not wanted.
    void use_texture(const Json& texture, std::string& file, std::shared_ptr<const Image>* image, Vec4* place) {
        const int t = index_of(texture, "index", root["textures"].size());
        if (t < 0) return;
        const Json& json = root["textures"][static_cast<size_t>(t)];
        const int source = index_of(json, "source", images.size());
        if (source < 0) return;
        file = image_paths[source];
        if (image) *image = images[source];
        const Json& move = texture["extensions"]["KHR_texture_transform"];
        if (place && move.is_object()) {
            // x and y hold the scale, z and w the offset; each is taken only when it has two
            // numbers.
            if (move["scale"].size() == 2) place->x = float(move["scale"][0].number()), place->y = float(move["scale"][1].number());
            if (move["offset"].size() == 2) place->z = float(move["offset"][0].number()), place->w = float(move["offset"][1].number());
        }
    }

    void read_materials() {
        for (const Json& json : root["materials"].items()) {
            Material& m = materials.emplace_back();
            // Grows in step with materials, so read_surface can use one index for both.
            Vec4& place = texture_places.emplace_back(1, 1, 0, 0);
            m.name = json["name"].text();
            const Json& base = json["pbrMetallicRoughness"];
            // The three colours go from light to display values; alpha is an opacity and is just
            // clamped. Without four numbers the material stays white.
            if (const Json& c = base["baseColorFactor"]; c.size() == 4)
                m.color = {display_channel(float(c[0].number())), display_channel(float(c[1].number())),
                           display_channel(float(c[2].number())), clamp(float(c[3].number()), 0.0f, 1.0f)};
            // Absent means 1, as glTF has it, and not the 0 that Material starts with.
            m.metallic = clamp(float(base["metallicFactor"].number(1)), 0.0f, 1.0f);
            m.roughness = clamp(float(base["roughnessFactor"].number(1)), 0.0f, 1.0f);
            use_texture(base["baseColorTexture"], m.texture, &m.image, &place);
            use_texture(json["normalTexture"], m.normal_map, nullptr, nullptr);
            m.normal_strength = float(json["normalTexture"]["scale"].number(1));
            const Vec3 e = vec3(json["emissiveFactor"], Vec3(0));
            m.emission = {display_channel(e.x), display_channel(e.y), display_channel(e.z)};
            m.emission_energy = float(json["extensions"]["KHR_materials_emissive_strength"]["emissiveStrength"].number(1));
            const std::string& mode = json["alphaMode"].text();
            // Any other text, the empty one included, counts as opaque.
            m.blend = mode == "BLEND" ? Blend::blended : mode == "MASK" ? Blend::cut_out : Blend::opaque;
            m.cut = float(json["alphaCutoff"].number(0.5));
            m.both_sides = json["doubleSided"].flag();
            m.unlit = json["extensions"].has("KHR_materials_unlit");
            m.grain = json["extras"]["grain"].flag();
        }
    }

    // Appends one surface to a mesh that may already hold others. The corners of the new one start
    // at first, and its indices are moved up by that much.
    void read_surface(const Json& json, MeshData& mesh) {
        if (json["mode"].whole(4) != 4) return;  // lines and points draw nothing
        const Json& at = json["attributes"];
        const Accessor* positions = accessor(at, "POSITION", 3);
        if (!positions || positions->count == 0) return;
        const size_t n = positions->count, first = mesh.positions.size();
        // Counts the vertices of the surfaces before it too, which also keeps the shifted indices
        // well within 32 bits.
        if (first + n > MOST_VERTICES) fail("too many vertices");
        int material = index_of(json, "material", materials.size());

        for (size_t i = 0; i < n; ++i) {
            const Vec3 p = vec3(*positions, i);
            // NaN and infinity have already become 0 in number(), so this comparison can be relied
            // on to catch what is too large.
            if (std::fabs(p.x) + std::fabs(p.y) + std::fabs(p.z) > 1e6f) fail("larger than any world");
            mesh.positions.push_back(p);
        }
        // An array that only some surfaces have is filled up for the others.
        auto fill = [&](auto& array, const Accessor* a, auto otherwise, auto&& value) {
            // Keeps each array either empty or as long as positions. Say 100 vertices without uvs
            // are followed by 50 with them: the array is first filled up to 100, then gets its 50.
            // A third surface of 20 without uvs adds 20 defaults, which makes 170.
            if (!a && array.empty()) return;
            array.resize(first, otherwise);
            if (!a) {
                array.resize(first + n, otherwise);
                return;
            }
            for (size_t i = 0; i < n; ++i) array.push_back(value(*a, i));
        };
        // Quantised normals are seldom of length 1, so they are normalized again; one of no length
        // points up.
        fill(mesh.normals, accessor(at, "NORMAL", 3, n), Vec3(0, 1, 0), [&](const Accessor& a, size_t i) {
            const Vec3 v = vec3(a, i);
            return glm::dot(v, v) > 1e-12f ? glm::normalize(v) : Vec3(0, 1, 0);
        });
        // The texture's place is worked into the uvs, so the material need not carry it. With
        // scale 2 and offset 0.25, a u of 0.5 becomes 1.25.
        const Vec4 place = material >= 0 ? texture_places[material] : Vec4(1, 1, 0, 0);
        fill(mesh.uvs, accessor(at, "TEXCOORD_0", 2, n), Vec2(0),
             [&](const Accessor& a, size_t i) { return Vec2(number(a, i, 0) * place.x + place.z, number(a, i, 1) * place.y + place.w); });
        // Red goes into the lowest byte. A linear 0.5 becomes about 0.735 on a screen and is
        // stored as 188, while an alpha of 0.5 skips the curve and is stored as 128. Three
        // components give an alpha of 255.
        fill(mesh.colors, accessor(at, "COLOR_0", 3, n), 0xFFFFFFFFu, [&](const Accessor& a, size_t i) {
            uint32_t color = 0;
            for (int c = 0; c < 4; ++c) {
                const float v = c < a.components ? clamp(number(a, i, c), 0.0f, 1.0f) : 1.0f;
                color |= uint32_t((c < 3 ? to_display(v) : v) * 255 + 0.5f) << (8 * c);
            }
            return color;
        });
        // Packs four bone places into one number, so none may be above 255. Whether the skin has
        // that many bones is checked later by check_joints, as the skin is named by the node and
        // not by the mesh. Without data all four are 0.
        fill(mesh.joints, accessor(at, "JOINTS_0", 4, n), 0u, [&](const Accessor& a, size_t i) {
            uint32_t joints = 0;
            for (int c = 0; c < 4 && a.data; ++c) {
                const uint32_t j = load_whole(a.data + i * a.stride + c * type_size(a.type), a.type);
                if (j > 255) fail("too many bones");
                joints |= j << (8 * c);
            }
            return joints;
        });
        // Makes the weights add up to 1 after negative ones are raised to 0: four of 0.5 become
        // four of 0.25. If nothing is left, the first bone takes the whole vertex.
        fill(mesh.weights, accessor(at, "WEIGHTS_0", 4, n), Vec4(1, 0, 0, 0), [&](const Accessor& a, size_t i) {
            const Vec4 w = glm::max(Vec4(vec3(a, i), number(a, i, 3)), Vec4(0));
            const float sum = w.x + w.y + w.z + w.w;
            return sum > 1e-6f ? w / sum : Vec4(1, 0, 0, 0);
        });

        // Notes where this surface's indices begin, so it has to come before any are added.
        Surface3D surface{static_cast<uint32_t>(mesh.indices.size()), 0, -1};
        if (const Accessor* indices = accessor(json, "indices")) {
            if (indices->components != 1 || indices->type == FLOAT) fail("indices of an unknown kind");
            // Two indices left over at the end make no triangle and are dropped: 8 indices give 2
            // triangles.
            for (size_t i = 0; i + 2 < indices->count; i += 3)
                for (size_t c = i; c < i + 3; ++c) {
                    const uint32_t v = indices->data ? load_whole(indices->data + c * indices->stride, indices->type) : 0;
                    // Compared with this surface's own count, before the shift. With first 100 and
                    // n 50, corner 49 becomes 149; 50 would land on a vertex of the next surface
                    // or past the end.
                    if (v >= n) fail("a triangle with a corner that is not there");
                    mesh.indices.push_back(static_cast<uint32_t>(first) + v);
                }
        } else {
            // Without indices, each three vertices in a row are a triangle.
            for (uint32_t i = 0; i + 2 < n; i += 3)
                for (uint32_t c = 0; c < 3; ++c) mesh.indices.push_back(static_cast<uint32_t>(first) + i + c);
        }
        surface.index_count = static_cast<uint32_t>(mesh.indices.size()) - surface.first_index;
        // The material is copied into the mesh, and the surface counts within the mesh's list:
        // material 7 of the file becomes 0 if it is the first used here.
        if (material >= 0) {
            surface.material = static_cast<int>(mesh.materials.size());
            mesh.materials.push_back(materials[material]);
        }
        mesh.surfaces.push_back(surface);
    }

    void read_meshes() {
        for (const Json& json : root["meshes"].items()) {
            auto mesh = std::make_shared<MeshData>();
            for (const Json& surface : json["primitives"].items()) read_surface(surface, *mesh);
            if (!mesh->indices.empty()) mesh->finish();
            // A mesh without triangles keeps its place as nullptr, so that the mesh indices of the
            // nodes still fit.
            meshes.push_back(mesh->indices.empty() ? nullptr : mesh);
        }
    }

    // Goes over the nodes several times: first their own values and children, then parents, then
    // the order. Children may stand before their parents in the file, so parents can't be set in
    // the first pass.
    void read_nodes() {
        const auto& items = root["nodes"].items();
        if (items.size() > MOST_NODES) fail("too many nodes");
        nodes.resize(items.size());
        for (size_t i = 0; i < items.size(); ++i) {
            const Json& json = items[i];
            Node& node = nodes[i];
            node.name = json["name"].text();
            node.mesh = index_of(json, "mesh", meshes.size());
            node.skin = index_of(json, "skin", root["skins"].size());
            if (const Json& m = json["matrix"]; m.size() == 16) {
                Mat4 matrix;
                // The 16 numbers come column by column: number 13 is column 3, row 1, the y of the
                // position.
                for (int c = 0; c < 16; ++c) matrix[c / 4][c % 4] = float(m[size_t(c)].number());
                node.transform.position = Vec3(matrix[3]);
                Mat3 turn(matrix);
                // The length of each column is the scale on that axis. The small minimum keeps a
                // flattened axis from dividing by zero.
                for (int c = 0; c < 3; ++c)
                    node.transform.scale[c] = std::max(glm::length(turn[c]), 1e-9f), turn[c] /= node.transform.scale[c];
                // A mirrored matrix can't be written as a rotation. One axis is turned round and
                // the minus sign kept in the scale, so that quat_cast gets a true rotation.
                if (glm::determinant(turn) < 0) node.transform.scale.x *= -1, turn[0] *= -1.0f;
                node.transform.rotation = glm::quat_cast(turn);
            } else {
                node.transform.position = vec3(json["translation"], Vec3(0));
                node.transform.scale = vec3(json["scale"], Vec3(1));
                if (const Json& r = json["rotation"]; r.size() == 4) {
                    // The file puts w last, the constructor takes it first.
                    const Quat q(float(r[3].number()), float(r[0].number()), float(r[1].number()), float(r[2].number()));
                    if (const float length = glm::length(q); length > 1e-6f && finite(length)) node.transform.rotation = q / length;
                }
            }
            for (const Json& child : json["children"].items()) {
                const int64_t c = child.whole(-1);
                if (c < 0 || c >= static_cast<int64_t>(items.size())) fail("a child that is not there");
                node.children.push_back(static_cast<int>(c));
            }
        }
        for (size_t i = 0; i < nodes.size(); ++i)
            for (int c : nodes[i].children) {
                // Also catches a child listed twice. With one parent at most, no node can enter
                // order twice and the loop below comes to an end.
                if (nodes[c].parent >= 0) fail("a node with two parents");
                nodes[c].parent = static_cast<int>(i);
            }
        for (size_t i = 0; i < nodes.size(); ++i)
            if (nodes[i].parent < 0) order.push_back(static_cast<int>(i));
        // order grows while it is walked, starting from the roots, so each node is added after its
        // parent. Hence the index and not an iterator, which push_back could make invalid.
        for (size_t i = 0; i < order.size(); ++i)
            for (int c : nodes[order[i]].children) order.push_back(c);
        // Nodes in a ring all have a parent, so no root leads to them: if 0 and 1 are each other's
        // child, order stays empty against 2 nodes.
        if (order.size() != nodes.size()) fail("nodes that are their own parents");
    }

    // Bones are the nodes that skins or clips name; those between them count too when they move anything.
    void read_skeleton() {
        std::vector<bool> bone(nodes.size());
        for (const Json& skin : root["skins"].items())
            for (const Json& joint : skin["joints"].items()) {
                const int64_t j = joint.whole(-1);
                if (j < 0 || j >= static_cast<int64_t>(nodes.size())) fail("a bone that is not there");
                bone[j] = true;
            }
        for (const Json& clip : root["animations"].items())
            for (const Json& channel : clip["channels"].items())
                if (const int target = index_of(channel["target"], "node", nodes.size()); target >= 0) bone[target] = true;
        // Runs from the children up, so a node marked here still gets its own turn later. The
        // inner walk goes on to the next bone or the root, which makes a moved node above the
        // topmost bone a bone too. A node with the identity transform can be left out, since it
        // changes nothing.
        for (size_t i = order.size(); i-- > 0;) {
            const int parent = nodes[order[i]].parent;
            if (!bone[order[i]]) continue;
            for (int p = parent; p >= 0 && !bone[p]; p = nodes[p].parent)
                if (!(nodes[p].transform == Transform{})) bone[p] = true;
        }
        for (int i : order) {
            if (!bone[i]) continue;
            // The nearest marked ancestor becomes the parent. As order has parents first, its
            // place in the skeleton is already known, and a bone's parent stands before it.
            int parent = nodes[i].parent;
            while (parent >= 0 && !bone[parent]) parent = nodes[parent].parent;
            nodes[i].bone = static_cast<int>(model->skeleton.bones.size());
            model->skeleton.bones.push_back({nodes[i].name, parent < 0 ? -1 : nodes[parent].bone, nodes[i].transform});
        }
        for (const Json& json : root["skins"].items()) {
            Skin& skin = model->skins.emplace_back();
            // The joint was checked and marked in the first loop, so it is in range here and has a
            // bone.
            for (const Json& joint : json["joints"].items()) skin.bones.push_back(nodes[joint.whole()].bone);
            if (skin.bones.size() > 256) fail("too many bones");
            // The identity stays where the file gives no matrices; if it gives them, there must be
            // one for each bone.
            skin.to_bone.assign(skin.bones.size(), Mat4(1));
            if (const Accessor* a = accessor(json, "inverseBindMatrices", 16, skin.bones.size()))
                for (size_t i = 0; i < a->count; ++i)
                    for (int c = 0; c < 16; ++c) skin.to_bone[i][c / 4][c % 4] = number(*a, i, c);
        }
    }

    // All four bytes are checked, even those whose weight is 0. Without a skin the limit is 0 and
    // any joint fails, so callers ask only when there is one.
    void check_joints(const MeshData& mesh, int skin) const {
        const size_t bones = skin < 0 ? 0 : model->skins[skin].bones.size();
        for (uint32_t j : mesh.joints)
            for (int c = 0; c < 4; ++c)
                if ((j >> (8 * c) & 255) >= bones) fail("a vertex on a bone that is not there");
    }

    void read_parts() {
        std::set<std::string_view> names;
        for (const Node& node : nodes) names.insert(node.name);
        std::map<std::string, std::vector<std::pair<int, MeshPtr>>> coarser;
        for (int i : order) {
            Node& node = nodes[i];
            // A bone without a mesh lives on in the skeleton alone and makes no part.
            if (node.bone >= 0 && node.mesh < 0) continue;
            const MeshPtr mesh = node.mesh >= 0 ? meshes[node.mesh] : nullptr;
            // Takes exactly one character after "_LOD": in "tree_LOD1" it is found at 4, and 4 + 5
            // is the length 9. "tree_LOD12" is an ordinary name.
            if (const size_t lod = node.name.rfind("_LOD"); lod != std::string::npos && lod + 5 == node.name.size()) {
                const int level = node.name.back() - '0';
                // Level 0 and characters that are not digits fall outside, and such a node goes on
                // as a part of its own.
                if (level > 0 && level <= 9) {
                    if (mesh) coarser[node.name.substr(0, lod)].emplace_back(level, level == SMALL_LEVEL ? for_small(*mesh) : mesh);
                    continue;
                }
            }
            ModelPart part;
            part.name = node.name;
            part.mesh = mesh;
            if (mesh && node.skin >= 0 && !mesh->joints.empty()) {
                check_joints(*mesh, node.skin);
                part.skin = node.skin;  // skinned vertices stand in the model's space already
            } else if (node.bone >= 0) {
                // The node's transform is already the bone's rest, so the part keeps the identity;
                // with both, it would be moved twice.
                part.bone = node.bone;
            } else {
                part.transform = node.transform;
                // Climbs to the nearest ancestor that became a part or a bone; order has parents
                // first, so both are known by now. When a node is both, the part is taken, which
                // itself hangs on the bone.
                int parent = node.parent;
                while (parent >= 0 && nodes[parent].part < 0 && nodes[parent].bone < 0) parent = nodes[parent].parent;
                if (parent >= 0 && nodes[parent].part >= 0) part.parent = nodes[parent].part;
                else if (parent >= 0) part.bone = nodes[parent].bone;
            }
            node.part = static_cast<int>(model->parts.size());
            model->parts.push_back(std::move(part));
        }
        // Waits until all nodes are seen, because a level may come before or after the part it
        // belongs to.
        for (ModelPart& part : model->parts) {
            if (!part.mesh) continue;
            if (const auto levels = coarser.find(part.name); levels != coarser.end()) {
                // Sorted by number so that coarser runs from fine to rough, whatever the order in
                // the file.
                std::sort(levels->second.begin(), levels->second.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
                for (const auto& [level, mesh] : levels->second) {
                    // The level is drawn with the skin of its part, so its joints are checked
                    // against that one.
                    if (part.skin >= 0) check_joints(*mesh, part.skin);
                    part.coarser.push_back(mesh);
                }
            }
        }
    }

    void read_clips() {
        for (const Json& json : root["animations"].items()) {
            auto clip = std::make_shared<Clip>();
            clip->name = json["name"].text();
            // Position, rotation and scale of a bone come as separate channels and are gathered
            // here into one track; the map also puts the tracks in the order of the bones.
            std::map<int, BoneTrack> tracks;
            for (const Json& channel : json["channels"].items()) {
                const int node = index_of(channel["target"], "node", nodes.size());
                const int sampler = index_of(channel, "sampler", json["samplers"].size());
                if (node < 0 || sampler < 0) continue;
                const Json& s = json["samplers"][static_cast<size_t>(sampler)];
                const std::string &what = channel["target"]["path"].text(), &way = s["interpolation"].text();
                const Accessor* times = accessor(s, "input", 1);
                const Accessor* values = accessor(s, "output", what == "rotation" ? 4 : what == "weights" ? 1 : 3);
                if (!times || !values || times->count == 0 || what == "weights") continue;
                // A cubic spline has three rows for each time, of which the middle one is the
                // value: key 2 is read from row 2 * 3 + 1 = 7.
                const size_t rows = way == "CUBICSPLINE" ? 3 : 1, middle = rows / 2;  // between its two tangents
                if (values->count != times->count * rows) fail("a clip with missing values");
                // read_skeleton marked each node that a channel names, so there is a bone here.
                BoneTrack& track = tracks[nodes[node].bone];
                track.bone = nodes[node].bone;
                auto& when = what == "rotation" ? track.rotation_times : what == "scale" ? track.scale_times : track.position_times;
                // If two channels move the same thing on a bone, the first one wins; adding both
                // would mix their times.
                if (!when.empty()) continue;
                when.reserve(times->count);
                if (what == "rotation") track.rotations.reserve(times->count);
                else (what == "scale" ? track.scales : track.positions).reserve(times->count);
                for (size_t i = 0; i < times->count; ++i) {
                    // Times never go back and never start below 0: 0, 0.5, 0.4 is stored as 0,
                    // 0.5, 0.5.
                    const float t = std::max(number(*times, i, 0), when.empty() ? 0 : when.back());
                    const size_t row = i * rows + middle;
                    when.push_back(t);
                    clip->length = std::max(clip->length, t);
                    if (what == "rotation") {
                        Quat q(number(*values, row, 3), number(*values, row, 0), number(*values, row, 1), number(*values, row, 2));
                        q = glm::length(q) > 1e-6f ? glm::normalize(q) : Quat(1, 0, 0, 0);
                        // q and -q are the same turn. The sign nearer to the previous key is
                        // chosen, so that blending between the two doesn't go the long way round.
                        if (!track.rotations.empty() && glm::dot(track.rotations.back(), q) < 0) q = -q;
                        track.rotations.push_back(q);
                    } else (what == "scale" ? track.scales : track.positions).push_back(vec3(*values, row));
                }
            }
            for (auto& [bone, track] : tracks) clip->tracks.push_back(std::move(track));
            model->clips.push_back(std::move(clip));
        }
    }
};

}  // namespace

// Views and accessors look into bytes, which must stay alive during the call. A Fault from any
// step drops the half-built model and hands its text to the caller.
ModelResult read_glb(std::string_view bytes, const std::string& path) {
    Reader r;
    r.path = r.model->path = path;
    try {
        r.read_container(bytes);
        r.read_views();
        r.read_accessors();
        r.read_images();
        r.read_materials();
        r.read_meshes();
        r.read_nodes();
        r.read_skeleton();
        r.read_parts();
        r.read_clips();
    } catch (const Fault& fault) { return {nullptr, fault.text}; }
    // Completes the detail levels of each part, then thins them out: if 600 triangles are followed
    // by 500, more than two thirds, the 600 are removed and the 500 stay.
    for (ModelPart& part : r.model->parts) {
        if (!part.mesh) continue;
        // Asked anew each time because coarser grows in between: each simpler form is made from
        // the roughest one so far.
        auto last = [&] { return part.coarser.empty() ? part.mesh : part.coarser.back(); };
        if (last()->up_to_px < INFINITY) continue;  // the file brings all that it needs
        // One level from the file still gets up to two more, made from that level and not from the
        // full mesh.
        if (part.coarser.size() < 2)
            for (MeshPtr& level : coarser_levels(*last())) part.coarser.push_back(std::move(level));
        // A full square holds hundreds of small things; people, of several parts each, bear it up to a larger size.
        const bool figure = part.skin >= 0;
        if (MeshPtr far = far_form(*last(), figure ? 130 : SMALL_PX)) part.coarser.push_back(std::move(far));
        // Figures get a second form for a still smaller size, made from the one just added if
        // there was one.
        if (MeshPtr far = figure ? far_form(*last(), 52) : nullptr) part.coarser.push_back(std::move(far));
        // A level that spares hardly anything is not worth its memory.
        for (size_t i = 1; i < part.coarser.size();)
            if (part.coarser[i]->triangles() * 3 > part.coarser[i - 1]->triangles() * 2)
                part.coarser.erase(part.coarser.begin() + static_cast<std::ptrdiff_t>(i - 1));
            else ++i;
    }
    return {r.model, ""};
}
