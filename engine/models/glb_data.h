// GlbData: the glTF binary format itself, a JSON text that describes a blob of numbers. Both are outside input: every offset,
// count and reference is checked before it is followed; what is wrong throws a Fault.
// A part of read_glb.cpp, the one source that may throw: nothing else includes this.
#pragma once

#include "base/json.h"
#include "base/math.h"
#include "base/text.h"

#include <meshoptimizer.h>

#include <algorithm>
#include <cstring>
#include <map>
#include <vector>

namespace {

constexpr size_t MOST_UNPACKED = size_t(192) << 20;  // bytes of all packed views together
// Limits one mesh over all its surfaces. Three times this, 12582912, is the most rows an accessor
// may have.
constexpr size_t MOST_VERTICES = 4 << 20;

// data points into the blob or into the view's own unpacked bytes. A stride of 0 means that rows
// lie close together, and the accessor then uses the size of its element.
struct View {
    const uint8_t* data = nullptr;
    size_t size = 0, stride = 0;
    std::vector<uint8_t> unpacked;
};

// Borrows its bytes from a view, so it is good for as long as the blob and the views stay where
// they are.
struct Accessor {
    const uint8_t* data = nullptr;  // nullptr: all zero
    size_t count = 0, stride = 0;
    int type = 0, components = 0;
    bool normalized = false;
};

// UINT is given its number again because 5124 is left out; FLOAT then follows as 5126.
enum ComponentType { BYTE = 5120, UBYTE, SHORT, USHORT, UINT = 5125, FLOAT };

// 0 marks an unknown type. read_accessors refuses it, so the loaders below meet just the six types
// of the enum.
size_t type_size(int type) {
    switch (type) {
    case BYTE:
    case UBYTE: return 1;
    case SHORT:
    case USHORT: return 2;
    case UINT:
    case FLOAT: return 4;
    default: return 0;
    }
}

// Copied byte by byte because a row may start at any address; reading through a cast pointer would
// need the alignment of T.
template <class T> T load_as(const uint8_t* p) {
    T v;
    std::memcpy(&v, p, sizeof v);
    return v;
}

float load_float(const uint8_t* p, int type, bool normalized) {
    switch (type) {
    case BYTE: return normalized ? std::max(load_as<int8_t>(p) / 127.0f, -1.0f) : load_as<int8_t>(p);
    case UBYTE: return normalized ? *p / 255.0f : *p;
    case SHORT: return normalized ? std::max(load_as<int16_t>(p) / 32767.0f, -1.0f) : load_as<int16_t>(p);
    case USHORT: return normalized ? load_as<uint16_t>(p) / 65535.0f : load_as<uint16_t>(p);
    case UINT: return static_cast<float>(load_as<uint32_t>(p));
    default: return load_as<float>(p);
    }
}

// For indices and joints, which must not pass through a float. Types other than the three unsigned
// ones give 0.
uint32_t load_whole(const uint8_t* p, int type) {
    return type == UBYTE ? *p : type == USHORT ? load_as<uint16_t>(p) : type == UINT ? load_as<uint32_t>(p) : 0;
}

struct Fault {
    std::string text;
};
[[noreturn]] void fail(const char* text) { throw Fault{text}; }

struct GlbData {
    Json root;
    std::string_view blob;
    std::string embedded;  // what blob shows, when it was written as text
    std::vector<View> views;
    std::vector<Accessor> accessors;

    size_t size_of(const Json& json, const char* key, size_t otherwise = 0) const {
        const int64_t v = json[key].whole(static_cast<int64_t>(otherwise));
        // Tested before the cast: -1 would turn into the largest size_t and upset the sums made
        // with it.
        if (v < 0) fail("a negative size");
        return static_cast<size_t>(v);
    }
    int index_of(const Json& json, const char* key, size_t count) const {
        // An absent key is no error: callers take -1 as "none". A key that is there must name one
        // of the count entries, so 3 is refused when count is 3.
        if (!json.has(key)) return -1;
        const int64_t v = json[key].whole(-1);
        if (v < 0 || v >= static_cast<int64_t>(count)) fail("a reference to something that is not there");
        return static_cast<int>(v);
    }
    Vec3 vec3(const Json& j, Vec3 otherwise) const {
        if (j.size() != 3) return otherwise;
        const Vec3 v(j[0].number(), j[1].number(), j[2].number());
        // A wrong length, an infinity or a NaN falls back as a whole; no single component is
        // mended.
        return finite(v) ? v : otherwise;
    }

    // The same model as one JSON text (.gltf), its data within.
    void read_text(std::string_view text) {
        const JsonResult parsed = parse_json(text, root);
        if (!parsed || !root.is_object()) fail("neither a .glb nor a .gltf file");
        constexpr std::string_view MARK = ";base64,";
        const std::string& uri = root["buffers"][0]["uri"].text();
        const size_t mark = uri.find(MARK);
        if (!uri.starts_with("data:") || mark == std::string::npos) fail("data in another file");
        // blob looks into embedded, which therefore has to be a member and must stay unchanged
        // while views are in use. That embedded is not empty also tells buffer_part that a uri in
        // the first buffer has been dealt with.
        blob = embedded = from_base64(std::string_view(uri).substr(mark + MARK.size()));
    }

    void read_container(std::string_view bytes) {
        if (bytes.starts_with('{')) return read_text(bytes);
        auto word = [&](size_t at) { return load_as<uint32_t>(reinterpret_cast<const uint8_t*>(bytes.data()) + at); };
        // The header takes 12 bytes and the first chunk's own header 8. The size is compared
        // first, since word() checks no bounds itself.
        if (bytes.size() < 20 || word(0) != 0x46546C67) fail("not a .glb file");
        if (word(4) != 2) fail("another version of the format");
        size_t at = 12;
        bool has_json = false;
        while (at + 8 <= bytes.size()) {
            const size_t size = word(at);
            const uint32_t kind = word(at + 4);
            // The loop's condition keeps this subtraction from wrapping. In a file of 100 bytes, a
            // chunk whose header is at 12 may hold at most 80.
            if (size > bytes.size() - at - 8) fail("cut off");
            const std::string_view chunk = bytes.substr(at + 8, size);
            if (kind == 0x4E4F534A && !has_json) {
                const JsonResult parsed = parse_json(chunk, root);
                if (!parsed) throw Fault{"its description is damaged: " + parsed.error};
                has_json = true;
            } else if (kind == 0x004E4942 && blob.empty()) blob = chunk;
            // Chunks of other kinds, and a second description, are stepped over; fewer than 8
            // bytes at the end are ignored.
            at += 8 + size;
        }
        if (!has_json || !root.is_object()) fail("no description in it");
    }

    std::string_view buffer_part(const Json& place) const {
        const size_t offset = size_of(place, "byteOffset"), size = size_of(place, "byteLength");
        if (place["buffer"].whole() != 0 || (embedded.empty() && root["buffers"][0].has("uri"))) fail("data in another file");
        // The offset is tested first so that the subtraction can't wrap, and no sum is made that
        // could overflow. With a blob of 100, offset 90 and size 20, 20 is more than the 10 left
        // and is refused.
        if (offset > blob.size() || size > blob.size() - offset) fail("data outside the file");
        return blob.substr(offset, size);
    }

    void read_views() {
        size_t unpacked = 0;
        for (const Json& json : root["bufferViews"].items()) {
            // One entry for each in the file, packed or not, so that a bufferView index can be
            // used here directly.
            View& view = views.emplace_back();
            const Json& packed = json["extensions"]["EXT_meshopt_compression"];
            if (!packed.is_object()) {
                const std::string_view part = buffer_part(json);
                view.data = reinterpret_cast<const uint8_t*>(part.data());
                view.size = part.size();
                view.stride = size_of(json, "byteStride");
                if (view.stride > 252) fail("a stride out of range");
                continue;
            }
            const std::string_view part = buffer_part(packed);
            const size_t count = size_of(packed, "count"), stride = size_of(packed, "byteStride");
            const std::string &mode = packed["mode"].text(), &filter = packed["filter"].text();
            // The order matters: a stride of 0 is out before the division, and count is bounded
            // before it is multiplied. A stride of 16 allows 12582912 rows. The running total then
            // holds all packed views together to the same limit.
            if (stride == 0 || stride > 256 || count > MOST_UNPACKED / stride || (unpacked += count * stride) > MOST_UNPACKED)
                fail("too large when unpacked");
            view.unpacked.resize(count * stride);
            const auto* from = reinterpret_cast<const unsigned char*>(part.data());
            // Stays -1 when mode and stride fit no decoder, which ends in the same fault as
            // damaged data. The strides are tested here because the decoders assert on wrong ones
            // instead of returning an error.
            int result = -1;
            if (mode == "ATTRIBUTES" && stride % 4 == 0)
                result = meshopt_decodeVertexBuffer(view.unpacked.data(), count, stride, from, part.size());
            else if (mode == "TRIANGLES" && count % 3 == 0 && (stride == 2 || stride == 4))
                result = meshopt_decodeIndexBuffer(view.unpacked.data(), count, stride, from, part.size());
            else if (mode == "INDICES" && (stride == 2 || stride == 4))
                result = meshopt_decodeIndexSequence(view.unpacked.data(), count, stride, from, part.size());
            if (result != 0) fail("packed data is damaged");
            // Filters rewrite the decoded bytes in place, so they come after the result is
            // checked. A known filter with a stride it can't take falls through to the fault.
            if (filter == "OCTAHEDRAL" && (stride == 4 || stride == 8)) meshopt_decodeFilterOct(view.unpacked.data(), count, stride);
            else if (filter == "QUATERNION" && stride == 8) meshopt_decodeFilterQuat(view.unpacked.data(), count, stride);
            else if (filter == "EXPONENTIAL" && stride % 4 == 0) meshopt_decodeFilterExp(view.unpacked.data(), count, stride);
            else if (!filter.empty() && filter != "NONE") fail("packed in an unknown way");
            view.size = view.unpacked.size();
            view.stride = stride;
        }
        // Done when views has stopped growing and each buffer has its final size. Copying the
        // views or resizing a buffer later would leave data pointing at the old bytes.
        for (View& view : views)
            if (!view.unpacked.empty()) view.data = view.unpacked.data();
    }

    void read_accessors() {
        static const std::map<std::string, int, std::less<>> COMPONENTS = {{"SCALAR", 1}, {"VEC2", 2}, {"VEC3", 3}, {"VEC4", 4},
                                                                           {"MAT2", 4},   {"MAT3", 9}, {"MAT4", 16}};
        for (const Json& json : root["accessors"].items()) {
            Accessor& a = accessors.emplace_back();
            a.type = static_cast<int>(json["componentType"].whole());
            a.normalized = json["normalized"].flag();
            a.count = size_of(json, "count");
            const auto kind = COMPONENTS.find(json["type"].text());
            if (kind == COMPONENTS.end() || !type_size(a.type) || a.count > MOST_VERTICES * 3) fail("numbers of an unknown kind");
            if (json.has("sparse")) fail("sparse data, which we do not read");
            a.components = kind->second;
            const size_t element = type_size(a.type) * a.components;
            const int view = index_of(json, "bufferView", views.size());
            // Without a view, data stays nullptr and number() answers 0 for each row; count still
            // holds.
            if (view < 0) continue;
            const size_t offset = size_of(json, "byteOffset");
            a.stride = views[view].stride ? views[view].stride : element;
            // Must come before the range test, where count - 1 would wrap around.
            if (a.count == 0) continue;
            // Only the last row has to fit its element, not a full stride. With 100 bytes, offset
            // 4, and element and stride of 12, (100 - 4 - 12) / 12 is 7, so 8 rows fit and the
            // last one ends at byte 100.
            if (a.stride < element || offset > views[view].size || views[view].size - offset < element ||
                (a.count - 1) > (views[view].size - offset - element) / a.stride)
                fail("numbers outside their data");
            a.data = views[view].data + offset;
        }
    }

    // The accessor a member names, nullptr when absent.
    const Accessor* accessor(const Json& json, const char* key, int components = 0, size_t count = SIZE_MAX) const {
        const int i = index_of(json, key, accessors.size());
        if (i < 0) return nullptr;
        const Accessor& a = accessors[i];
        // components is a minimum, so a colour asked for with 3 may have 4; count must match
        // exactly unless it is left at SIZE_MAX.
        if ((components && a.components < components) || (count != SIZE_MAX && a.count != count)) fail("data of the wrong shape");
        return &a;
    }
    float number(const Accessor& a, size_t row, int column) const {
        // Row and column are not checked here: callers stay below count and below the components
        // they asked accessor() for.
        if (!a.data) return 0;
        const float v = load_float(a.data + row * a.stride + column * type_size(a.type), a.type, a.normalized);
        return finite(v) ? v : 0;
    }
    Vec3 vec3(const Accessor& a, size_t i) const { return {number(a, i, 0), number(a, i, 1), number(a, i, 2)}; }
};

}  // namespace
