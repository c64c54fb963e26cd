// Terrain: the ground's heights, layers and plants, 4096 m around the origin with a sample every 4 m.
// Plain data, no GPU: the server's tests can ask it for heights. TerrainView draws it.
#pragma once

#include "base/math.h"

#include <array>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

struct FoliageKind {
    std::string model;                        // path
    std::string kind;                         // "tree", "bush", "grass" ...
    bool solid = false;                       // a trunk or a rock to bump into
    float near_m = 0, far_m = 100;            // as it begins to fade, and ends
    float weak_near_m = 0, weak_far_m = 100;  // the same on weak machines
};
struct FoliagePlace {
    uint16_t kind;
    Vec3 position;
    float yaw, scale;
};

struct TerrainRegion {
    int x = 0, z = 0;            // 0..3 each, from -x and -z
    std::vector<float> heights;  // 256 x 256, row by row along x; the terrain takes them into its own grid
    std::vector<uint32_t> controls;
    std::vector<FoliagePlace> foliage;
};

class Terrain {
public:
    static constexpr float SPACING = 4, HALF = 2048;
    static constexpr int REGIONS = 4, REGION_SAMPLES = 256, SAMPLES = REGIONS * REGION_SAMPLES;

    // "" or what is wrong with the bytes. A damaged region is left out: there the height is not a number.
    static std::string read_region(std::string_view bytes, TerrainRegion& out);
    // All heights lie in one room; who adds the first may bring it, since to make it takes milliseconds.
    void add(TerrainRegion region, std::shared_ptr<std::vector<float>> room = nullptr);
    static std::shared_ptr<std::vector<float>> make_room();
    void load_foliage_kinds(const std::string& folder);
    // Everything of a folder at once; the count of regions read. TerrainView loads them one by one.
    int load_folder(const std::string& folder);

    int active_regions() const { return _active; }
    const TerrainRegion* region(int x, int z) const;
    const std::vector<FoliageKind>& foliage_kinds() const { return _kinds; }

    // Constant time, bilinear; not a number where no region is.
    float height(float x, float z) const;
    Vec3 normal(float x, float z) const;

    // Samples by their place in the whole grid, 0..1023; not a number and 0 where no region is.
    float sample(int ix, int iz) const;
    uint32_t control(int ix, int iz) const;
    static int base_layer(uint32_t control) { return control >> 27; }
    static int overlay_layer(uint32_t control) { return control >> 22 & 31; }
    static float blend(uint32_t control) { return (control >> 14 & 255) / 255.0f; }
    static bool hole(uint32_t control) { return control & 1; }

    // All samples, row by row along x, GRID of them a row: beyond the last it is repeated, up to the edge.
    static constexpr int GRID = SAMPLES + 1;
    std::shared_ptr<const std::vector<float>> heights() const { return _heights; }

    uint32_t revision() const { return _revision; }  // grows with every region added

private:
    std::array<std::unique_ptr<TerrainRegion>, REGIONS * REGIONS> _regions;
    std::shared_ptr<std::vector<float>> _heights;
    std::vector<FoliageKind> _kinds;
    int _active = 0;
    uint32_t _revision = 0;
};
