/*
 * Unpacks regions of ground and answers which height, slope and layer lie at a place. read_region
 * turns packed bytes into a TerrainRegion, and add copies its heights into one grid for the whole
 * ground, while control words and plants stay with the region. The grid starts out as not a
 * number, and that value is how sample, height and normal recognise ground that was not loaded.
 */
#include "engine/terrain/terrain.h"

#include "base/compress.h"
#include "base/json.h"
#include "base/log.h"
#include "engine/resources/packaged.h"

#include <algorithm>
#include <cstring>
#include <limits>

constexpr float NOT_A_NUMBER = std::numeric_limits<float>::quiet_NaN();

namespace {

// Reads values one after another from the front. A read past the end gives zero and sets short_of,
// so a caller may read many values and ask once afterwards.
struct Bytes {
    std::string_view rest;
    bool short_of = false;
    template <class T> T take() {
        T v{};
        if (rest.size() < sizeof v) {
            short_of = true;
            return v;
        }
        std::memcpy(&v, rest.data(), sizeof v);
        rest.remove_prefix(sizeof v);
        return v;
    }
};

}  // namespace

// "TBR1", the size of what follows unpacked, and that packed by zlib: place, lowest and highest metre,
// heights, control words, plants.
std::string Terrain::read_region(std::string_view bytes, TerrainRegion& out) {
    constexpr uint32_t MOST = 32 << 20, COUNT = REGION_SAMPLES * REGION_SAMPLES;
    if (bytes.size() < 8 || bytes.substr(0, 4) != "TBR1") return "not a region";
    Bytes head{bytes.substr(4)};
    const auto size = head.take<uint32_t>();
    std::string plain;
    // The size is checked before unpacking, so a damaged header cannot ask for more than 32 MB.
    if (size > MOST || !inflate_zlib(head.rest, plain, size) || plain.size() != size) return "damaged";
    Bytes in{plain};
    out.x = in.take<int32_t>();
    out.z = in.take<int32_t>();
    if (out.x < 0 || out.x >= REGIONS || out.z < 0 || out.z >= REGIONS) return "a place outside the world";
    const auto low = in.take<float>(), high = in.take<float>();
    if (!finite(low) || !finite(high) || high < low || high - low > 10000) return "heights out of range";
    out.heights.resize(COUNT);
    for (float& h : out.heights) {
        // With low 0 and high 100, a stored 13107 gives 20 and 65535 gives 100.
        h = low + static_cast<float>(in.take<uint16_t>()) * (high - low) / 65535;
        if (std::fabs(h - 6) < 0.002f) h = 6;  // level ground is exactly level
    }
    out.controls.resize(COUNT);
    for (uint32_t& c : out.controls) c = in.take<uint32_t>();
    const auto plants = in.take<uint32_t>();
    // A plant takes 24 bytes: two of kind, two skipped, twelve of position, four each of yaw and
    // scale. Checking the count here keeps the reserve below within what the bytes can hold.
    if (in.short_of || plants > in.rest.size() / 24) return "cut off";
    out.foliage.clear();
    out.foliage.reserve(plants);
    for (uint32_t i = 0; i < plants; ++i) {
        FoliagePlace p;
        p.kind = in.take<uint16_t>();
        in.take<uint16_t>();
        p.position.x = in.take<float>(), p.position.y = in.take<float>(), p.position.z = in.take<float>();
        p.yaw = in.take<float>(), p.scale = in.take<float>();
        // A plant with unusable numbers is dropped alone and the region stays; a scale that is not
        // a number fails both comparisons.
        if (finite(p.position) && finite(p.yaw) && p.scale > 0 && p.scale < 100) out.foliage.push_back(p);
    }
    return "";
}

std::shared_ptr<std::vector<float>> Terrain::make_room() { return std::make_shared<std::vector<float>>(size_t(GRID) * GRID, NOT_A_NUMBER); }

// Expects x and z within 0..3, as read_region ensures, and a full set of heights. The room is used
// only while there is no grid yet; later ones are ignored.
void Terrain::add(TerrainRegion region, std::shared_ptr<std::vector<float>> room) {
    auto& place = _regions[static_cast<size_t>(region.z * REGIONS + region.x)];
    // A region that replaces another is not counted twice.
    if (!place) ++_active;
    if (!_heights) _heights = room ? std::move(room) : make_room();
    // The grid has one row and one column more than there are samples. The last regions fill them
    // by repeating their edge: for region z 3, row 256 is read from row 255 and lands in grid row
    // 1024.
    const bool last_x = region.x + 1 == REGIONS, last_z = region.z + 1 == REGIONS;
    for (int z = 0; z < REGION_SAMPLES + last_z; ++z) {
        const float* from = &region.heights[size_t(std::min(z, REGION_SAMPLES - 1)) * REGION_SAMPLES];
        float* to = &(*_heights)[size_t(region.z * REGION_SAMPLES + z) * GRID + size_t(region.x) * REGION_SAMPLES];
        std::copy_n(from, REGION_SAMPLES, to);
        if (last_x) to[REGION_SAMPLES] = to[REGION_SAMPLES - 1];
    }
    // The swap gives the memory back, which clear would not. From here on a region's own heights
    // are empty, so ask sample instead.
    std::vector<float>().swap(region.heights);
    place = std::make_unique<TerrainRegion>(std::move(region));
    ++_revision;
}

int Terrain::load_folder(const std::string& folder) {
    load_foliage_kinds(folder);
    for (const std::string& name : packaged().list(folder)) {
        if (name.size() < 5 || name.substr(name.size() - 4) != ".res") continue;
        TerrainRegion region;
        const std::string error = read_region(packaged().read(folder + "/" + name).value_or(""), region);
        if (error.empty()) add(std::move(region));
        else log_warning("[terrain] %s: %s", name.c_str(), error.c_str());
    }
    return _active;
}

void Terrain::load_foliage_kinds(const std::string& folder) {
    Json json;
    if (!parse_json(packaged().read(folder + "/foliage.json").value_or("[]"), json)) log_warning("[terrain] foliage.json is damaged");
    _kinds.clear();
    for (const Json& row : json.items()) {
        auto metres = [&](const char* key, float usual) { return static_cast<float>(row[key].number(usual)); };
        const float near_m = metres("near_m", 0), far_m = metres("far_m", 100);
        // Without values of their own, weak machines get the usual distances.
        _kinds.push_back({row["model"].text(), row["kind"].text(), row["solid"].flag(), near_m, far_m, metres("weak_near_m", near_m),
                          metres("weak_far_m", far_m)});
    }
}

const TerrainRegion* Terrain::region(int x, int z) const {
    return x < 0 || z < 0 || x >= REGIONS || z >= REGIONS ? nullptr : _regions[static_cast<size_t>(z * REGIONS + x)].get();
}

float Terrain::sample(int ix, int iz) const {
    return !_heights || ix < 0 || iz < 0 || ix >= SAMPLES || iz >= SAMPLES ? NOT_A_NUMBER : (*_heights)[size_t(iz) * GRID + ix];
}

uint32_t Terrain::control(int ix, int iz) const {
    // Division rounds towards zero, so -1 / 256 would pick region 0 and then a negative index.
    if (ix < 0 || iz < 0) return 0;
    const TerrainRegion* r = region(ix / REGION_SAMPLES, iz / REGION_SAMPLES);
    // Sample (300, 10) is in region (1, 0), at row 10 and column 44.
    return r ? r->controls[static_cast<size_t>(iz % REGION_SAMPLES * REGION_SAMPLES + ix % REGION_SAMPLES)] : 0;
}

float Terrain::height(float x, float z) const {
    // The last samples lie at 2044 m; beyond them the ground goes on level to the edge.
    if (!(std::fabs(x) <= HALF && std::fabs(z) <= HALF)) return NOT_A_NUMBER;
    // For x = 10, gx is 514.5: halfway between samples 514 and 515.
    const float gx = (x + HALF) / SPACING, gz = (z + HALF) / SPACING;
    const int ix = std::min(static_cast<int>(gx), SAMPLES - 1), iz = std::min(static_cast<int>(gz), SAMPLES - 1);
    const int nx = std::min(ix + 1, SAMPLES - 1), nz = std::min(iz + 1, SAMPLES - 1);
    // If the nearest sample towards -x and -z is unknown, the result is not a number, whatever the
    // neighbours hold.
    const float fx = gx - static_cast<float>(ix), fz = gz - static_cast<float>(iz), own = sample(ix, iz);
    // A neighbour of a region that is not there counts as level with this one.
    auto near = [&](int sx, int sz) {
        const float h = sample(sx, sz);
        return std::isnan(h) ? own : h;
    };
    return lerp(lerp(own, near(nx, iz), fx), lerp(near(ix, nz), near(nx, nz), fx), fz);
}

Vec3 Terrain::normal(float x, float z) const {
    const float here = height(x, z);
    auto at = [&](float dx, float dz) {
        const float h = height(x + dx, z + dz);
        return std::isnan(h) ? here : h;
    };
    // Ground rising 8 m over these 8 m towards +x gives (-8, 8, 0), a normal leaning back by 45
    // degrees. A side without ground counts as high as the place itself.
    const Vec3 n(at(-SPACING, 0) - at(SPACING, 0), 2 * SPACING, at(0, -SPACING) - at(0, SPACING));
    return std::isnan(here) ? Vec3(0, 1, 0) : glm::normalize(n);
}
