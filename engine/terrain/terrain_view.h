// TerrainView: the ground as a node. Loads the regions in the background, answers heights, draws layers and plants.
// The picture does not collide; whoever needs a solid ground builds it from terrain().
#pragma once

#include "base/signal.h"
#include "engine/render/far_land.h"
#include "engine/render/ground.h"
#include "engine/scene/node3d.h"
#include "engine/terrain/terrain.h"

#include <memory>

constexpr uint32_t LAYER_ROCKS = 1u << 15;  // one of those in which a camera sees them, see Camera3D::solid_layers

class TerrainView : public Node3D {
public:
    explicit TerrainView(std::string name = {});
    ~TerrainView() override;

    void load(const std::string& folder = "terrain_data");  // packaged
    bool loaded() const;                                    // every region of the folder was read or given up
    bool settled() const;                                   // all that the cameras of late can see is there
    int active_regions() const { return terrain().active_regions(); }
    const Terrain& terrain() const { return *_terrain; }
    float height(float x, float z) const { return terrain().height(x, z); }
    // Two views (the game's and a preview's) may show one ground; a job that reads it outlives them.
    std::shared_ptr<Terrain> shared() const { return _terrain; }
    void share(std::shared_ptr<Terrain> terrain);

    void set_layer(int index, const TerrainLayer& layer);
    const TerrainLayer& layer(int index) const { return _layers->layers[index]; }
    void set_cloudy_peaks(std::vector<FarLand::Peak> peaks);  // before it is loaded; clouds circle them, seen from afar
    void set_far_picture(std::string path);                   // likewise; of all the land from above, see FarLand
    void set_detail(float factor);                            // 1; less is coarser sooner
    void set_weak(bool on);                                   // plants end as near as their kinds say for weak machines

    Signal<> all_loaded;

protected:
    void entering() override;
    void left() override;
    void frame(float delta_s) override;

private:
    struct Parts;
    void show_chunk(int at);
    void drop_chunk(int at);
    void sort_plants();
    void plant(int at);
    std::shared_ptr<Terrain> _terrain;
    std::shared_ptr<GroundLayers> _layers;
    std::unique_ptr<Parts> _parts;
};
