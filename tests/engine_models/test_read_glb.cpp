/*
 * Reads real model and picture files and checks the results by properties that must hold, such as
 * heights, triangle counts and matching names, then damages the same files to see that reading
 * ends in a result or an error. The basic shapes and the coarser forms made for distant views are
 * tested beside them. Random damage comes from fixed seeds, so a failing round can be repeated.
 */
#include "base/files.h"
#include "base/json.h"
#include "base/random.h"
#include "base/text.h"
#include "engine/models/model.h"
#include "tests/damage.h"

#include <gtest/gtest.h>

#include <cstring>

// A file that cannot be read gives an empty text, and the reader then fails on that.
static std::string bytes_of(const std::string& path) { return read_file(data_path(path)).value_or(""); }

// On failure the test is marked failed and an empty model comes back, so callers must check for
// parts before they index them.
static Model read(const std::string& path) {
    const ModelResult result = read_glb(bytes_of(path), path);
    EXPECT_EQ(result.error, "") << path;
    return result.model ? *result.model : Model{};
}

TEST(read_glb, packed_crop_with_detail_levels) {
    const Model wheat = read("assets/models/crops/WheatPlant_03.glb");
    ASSERT_EQ(wheat.parts.size(), 1u);
    const ModelPart& part = wheat.parts[0];
    EXPECT_EQ(part.name, "WheatPlant_03");
    ASSERT_FALSE(part.coarser.empty());
    EXPECT_LT(part.coarser[0]->triangles(), part.mesh->triangles());
    EXPECT_EQ(part.mesh->colors.size(), part.mesh->positions.size());
    // Stands on the ground, upright, as tall as a crop.
    EXPECT_NEAR(wheat.bounds().low.y, 0, 0.1);
    EXPECT_GT(wheat.bounds().high.y, 0.5);
    EXPECT_LT(wheat.bounds().high.y, 3);

    // The same as one text.
    const std::string bytes = bytes_of("assets/models/crops/WheatPlant_03.glb");
    // A GLB file starts with 12 bytes of header, then 4 for the length of the JSON chunk and 4 for
    // its type, so the JSON begins at byte 20. Another 8 bytes of chunk header follow it, which
    // puts the binary data at 28 + length.
    uint32_t length;
    std::memcpy(&length, bytes.data() + 12, 4);
    Json text;
    ASSERT_TRUE(parse_json(std::string_view(bytes).substr(20, length), text));
    // The binary chunk becomes a data URI inside the buffer's own entry, so the text alone holds
    // the whole model.
    Json buffer = text["buffers"][0], buffers = Json::list();
    buffer.set("uri", "data:application/octet-stream;base64," + base64(std::string_view(bytes).substr(28 + length)));
    buffers.add(buffer);
    text.set("buffers", buffers);
    const ModelResult again = read_glb(text.str(), "wheat.gltf");
    ASSERT_TRUE(again.model) << again.error;
    EXPECT_EQ(again.model->parts.at(0).mesh->positions, part.mesh->positions);
}

TEST(read_glb, figure_with_skeleton_and_its_clips) {
    const Model man = read("assets/models/player/men_farm.glb");
    const int body = man.find("Body");
    ASSERT_GE(body, 0);
    ASSERT_EQ(man.parts[body].skin, 0);
    ASSERT_FALSE(man.parts[body].coarser.empty());
    EXPECT_LT(man.parts[body].coarser.back()->triangles(), 700);
    EXPECT_NEAR(man.bounds().high.y, 1.8, 0.2);
    // At rest each bone undoes what the skin says of it, so the figure stands as it was modelled.
    const Skin& skin = man.skins[0];
    std::vector<Mat4> at(man.skeleton.bones.size());
    for (size_t i = 0; i < at.size(); ++i) {
        const Bone& bone = man.skeleton.bones[i];
        // Parents come before their children, so one pass forward finds each parent's matrix
        // ready.
        ASSERT_LT(bone.parent, static_cast<int>(i));
        at[i] = (bone.parent < 0 ? Mat4(1) : at[bone.parent]) * bone.rest.matrix();
    }
    for (size_t i = 0; i < skin.bones.size(); ++i) {
        // A bone's place at rest times its to_bone must be the identity. A point near the top of
        // the figure shows even a small turn, as it lies far from most joints.
        const Vec3 top = transform_point(at[skin.bones[i]] * skin.to_bone[i], Vec3(0.1f, 1.7f, 0));
        EXPECT_NEAR(glm::distance(top, Vec3(0.1f, 1.7f, 0)), 0, 1e-3) << man.skeleton.bones[skin.bones[i]].name;
    }

    const Model clips = read("assets/animations/velmora/ual1/UAL1.glb");
    ASSERT_FALSE(clips.clips.empty());
    for (const auto& clip : clips.clips) {
        EXPECT_GT(clip->length, 0.1f);
        // A track's bone number belongs to the clip file's own skeleton. Only the name links it to
        // the figure, so a name that is missing there would leave the track without a bone.
        for (const BoneTrack& track : clip->tracks) EXPECT_GE(man.skeleton.find(clips.skeleton.bones[track.bone].name), 0);
    }
}

// Whatever is done to a file, reading it ends in a model or in a text.
TEST(read_glb, damaged_files) {
    constexpr size_t HEAD = 20;  // then the file's text, and its numbers after that
    Random random(7);
    for (const char* path : {"assets/models/crops/WheatPlant_03.glb", "assets/models/player/hair/hair_simple.glb",
                             "assets/models/player/men_farm.glb", "assets/animations/velmora/ual2/UAL2.glb"}) {
        const std::string good = bytes_of(path);
        ASSERT_GT(good.size(), 1000u);
        // Cut inside the magic number, after the file header, after the first chunk header, and a
        // little further on.
        for (size_t cut : {0u, 3u, 12u, 20u, 500u}) EXPECT_FALSE(read_glb(std::string_view(good).substr(0, cut), path).model);
        uint32_t length;
        std::memcpy(&length, good.data() + 12, 4);
        for (int round = 0; round < fuzz_rounds(500); ++round) {
            // The second part still starts with its own chunk header, so the random bytes below
            // can strike that as well as the data.
            std::string text = damaged(good.substr(HEAD, length), random), numbers = good.substr(HEAD + length);
            // Chunks are a multiple of four bytes long, and JSON is padded with spaces: 21 bytes
            // become 24.
            text.resize((text.size() + 3) / 4 * 4, ' ');
            for (int i = 0; i < round % 5; ++i) numbers[random.next() % numbers.size()] = static_cast<char>(random.next());
            const uint32_t sizes[] = {static_cast<uint32_t>(HEAD + text.size() + numbers.size()), static_cast<uint32_t>(text.size())};
            std::string bad = good.substr(0, HEAD) + text + numbers;
            // Bytes 8 to 15 hold the total length and the JSON length side by side. Usually they
            // are corrected, so that the damage gets past the length checks and reaches the
            // parser. In every eighth round the old values stay and may contradict the contents.
            if (round % 8) std::memcpy(&bad[8], sizes, sizeof sizes);
            const ModelResult result = read_glb(bad, path);
            // Exactly one of the two: a model without an error, or an error without a model.
            EXPECT_NE(result.model == nullptr, result.error.empty());
        }
    }
}

TEST(shapes, closed_and_seen_from_outside) {
    const std::pair<const char*, MeshData> shapes[] = {{"box", box_mesh({1, 2, 3})},
                                                       {"sphere", sphere_mesh(1)},
                                                       {"cylinder", cylinder_mesh(1, 0.5f, 2)},
                                                       {"cone", cylinder_mesh(1, 0, 2)},
                                                       {"capsule", capsule_mesh(0.5f, 2)}};
    for (const auto& [name, m] : shapes) {
        for (size_t i = 0; i + 2 < m.indices.size(); i += 3) {
            const Vec3 a = m.positions[m.indices[i]], b = m.positions[m.indices[i + 1]], c = m.positions[m.indices[i + 2]];
            const Vec3 n = glm::cross(b - a, c - a);
            // For a convex shape around the origin, the sum of a triangle's corners points outward
            // from the middle. A normal from the winding that points the other way would mean a
            // face seen from inside.
            EXPECT_GT(glm::dot(n, a + b + c), 0) << name << " triangle " << i / 3;
            // The stored normals must agree with the winding, or the light would fall on the wrong
            // side.
            EXPECT_GT(glm::dot(n, m.normals[m.indices[i]]), 0) << name << " triangle " << i / 3;
        }
    }
    EXPECT_EQ(box_mesh({1, 2, 3}).bounds.size(), Vec3(1, 2, 3));
    // The height given for a capsule includes both round ends.
    EXPECT_FLOAT_EQ(capsule_mesh(0.5f, 2).bounds.size().y, 2);
}

TEST(shapes, a_small_surface_beside_a_large_one_keeps_its_triangles) {
    MeshData ball = sphere_mesh(1, 32, 16);
    const auto count = static_cast<uint32_t>(ball.indices.size());
    // The last six indices, two triangles, become a surface of their own beside the rest of the
    // ball. Reducing the whole mesh by one common share could leave nothing of it.
    ball.surfaces = {{0, count - 6, -1}, {count - 6, 6, -1}};
    ball.finish();
    const std::vector<MeshPtr> levels = coarser_levels(ball);
    ASSERT_FALSE(levels.empty());
    for (const MeshPtr& level : levels) EXPECT_LT(level->triangles(), ball.triangles());
    EXPECT_EQ(levels[0]->surfaces.at(1).index_count, 6u);
    EXPECT_TRUE(far_form(ball, 50));
}

TEST(far_form, stands_where_the_whole_stands) {
    for (const char* path : {"assets/models/nature/Tree_02.glb", "assets/models/town/stall_1.glb", "assets/models/town/lamp.glb"}) {
        const Model model = read(path);
        const ModelPart& part = *model.largest_part();
        ASSERT_FALSE(part.coarser.empty()) << path;
        const MeshData& rough = *part.coarser.back();
        EXPECT_LT(rough.triangles(), 100) << path;
        EXPECT_NEAR(rough.bounds.low.y, part.mesh->bounds.low.y, 0.1f) << path << " floats";
        // The foot must agree within a fixed 0.1, as a gap above the ground shows at once; the top
        // may be off by a tenth of the height.
        EXPECT_NEAR(rough.bounds.high.y, part.mesh->bounds.high.y, part.mesh->bounds.size().y * 0.1f) << path;
    }
}

TEST(far_form, a_file_may_bring_its_own) {
    const Model wall = read("assets/models/farm/Buildings/cozy/SM_Walls_Wall1_05.glb");
    const std::vector<MeshPtr>& coarser = wall.largest_part()->coarser;
    ASSERT_EQ(coarser.size(), 2u);
    // The form without an upper limit stands before the one that serves up to 80 pixels.
    EXPECT_EQ(coarser[0]->up_to_px, INFINITY);
    EXPECT_EQ(coarser[1]->up_to_px, 80);
}

// The decoder would write past its tables, wherever it sees the picture begin.
TEST(read_image, endless_code_tables) {
    const std::string good = bytes_of("assets/models/player/human_male_face_1.jpg");
    for (const char* before : {"", "\xFF", "\xFF\xFF\xFF"}) {
        std::string bad = before + good, error;
        EXPECT_TRUE(read_image(bad, error)) << error;
        // FF C4 begins a Huffman table in a JPEG. Two bytes of length and one of table number
        // follow, so at +5 stand the 16 counts of codes per length. All of them become 255, far
        // more codes than a table can hold.
        std::fill_n(bad.begin() + static_cast<ptrdiff_t>(bad.find("\xFF\xC4")) + 5, 16, '\xFF');
        EXPECT_FALSE(read_image(bad, error));
        EXPECT_EQ(error, "damaged code tables");
    }
}

TEST(read_image, damaged_pictures) {
    Random random(11);
    std::string error;
    for (const char* path : {"assets/terrain/textures/grass_real_normal.png", "assets/models/player/human_male_face_1.jpg"}) {
        const std::string good = bytes_of(path);
        const auto image = read_image(good, error);
        ASSERT_TRUE(image) << path << ": " << error;
        EXPECT_EQ(image->rgba.size(), size_t(image->width) * image->height * 4);
        for (int round = 0; round < 150; ++round) {
            // Every fourth round also cuts the file at a random place, possibly down to nothing,
            // which the loop below allows for.
            std::string bad = good.substr(0, round % 4 ? good.size() : random.next() % good.size());
            // Odd rounds strike within the first 64 bytes, where the headers are, and even rounds
            // anywhere.
            for (int i = 0; i < 4 && !bad.empty(); ++i)
                bad[random.next() % std::min<size_t>(bad.size(), round % 2 ? 64 : bad.size())] = static_cast<char>(random.next());
            const auto read = read_image(bad, error);
            // A damaged file may still be readable, but then its size and its pixels must fit
            // together.
            if (read) EXPECT_EQ(read->rgba.size(), size_t(read->width) * read->height * 4);
        }
    }
}
