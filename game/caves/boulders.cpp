/*
 * Keeps one node for each boulder that stands, by its anchor. show() brings the nodes in line with
 * the list of broken ones, and strike() counts blows in between. A last blow removes nothing by
 * itself: the rock goes when show() is told that it is broken.
 */
#include "game/caves/boulders.h"

#include "engine/resources/load.h"
#include "game/common/things.h"

#include <algorithm>

constexpr float SMALLER = 0.88f;

void Boulders::show(const std::vector<int32_t>& broken) {
    for (const Mines::Boulder& boulder : Mines::boulders()) {
        const bool stands = std::find(broken.begin(), broken.end(), boulder.anchor) == broken.end();
        const auto there = _standing.find(boulder.anchor);
        // Already as it should be. Skipping it also keeps the blows and the smaller size of a rock
        // that was struck.
        if (stands == (there != _standing.end())) continue;
        if (!stands) {
            there->second.node->free();
            _standing.erase(there);
            continue;
        }
        const ModelPtr model = load<Model>(std::string(boulder.model));
        auto* rock = add<ModelInstance>(model);
        rock->set_transform({boulder.place, from_yaw(boulder.yaw), Vec3(boulder.scale)});
        // One hull around the points of the model's parts. They stay unscaled, as the body is a
        // child of the rock.
        std::vector<Vec3> corners;
        for (int part = 0; part < static_cast<int>(model->parts.size()); ++part)
            if (const MeshPtr& mesh = model->parts[static_cast<size_t>(part)].mesh)
                for (const Vec3& corner : mesh->positions) corners.push_back(corner);
        rock->add<StaticBody>(BodyLook{LAYER_GROUND, Surface::hard, cell_thing(ThingKind::rock, -1, -1, -1, boulder.anchor)},
                              hull_shape(corners));
        // A rock that comes back starts with its full number of hits.
        _standing[boulder.anchor] = {rock};
    }
}

// An anchor without a standing rock gives false.
bool Boulders::strike(int anchor) {
    const auto there = _standing.find(anchor);
    if (there == _standing.end()) return false;
    Standing& rock = there->second;
    if (--rock.hits_left <= 0) return true;
    // Each blow takes 12 percent of the present size: 0.88 after one, about 0.77 after two.
    rock.node->set_scale(rock.node->scale().x * SMALLER);
    return false;
}
