/*
 * Shows the time left over growing crops and trees near the player, with a small stock of labels
 * that is used again and again. Four times a second, frame lets collect gather the texts in sight,
 * cuts them down to the nearest, has leave_room drop those that would overlap, and hands the rest
 * to the labels. The two countdown functions hold the reckoning and depend only on what they are
 * given and the rules. An empty text from them means that no label is wanted.
 */
#include "game/farming/growth_countdowns.h"

#include "base/duration.h"
#include "game/common/session_service.h"
#include "game/player/local_player.h"
#include "game/plots/plot_overlays.h"
#include "game/ui_kit/word_room.h"
#include "game/vehicles/vehicle_manager.h"
#include "rules/crops.h"
#include "rules/growth.h"
#include "rules/plot_grid.h"
#include "rules/trees.h"
#include "rules/world_time.h"
#include "session/world.h"

#include "engine/render/camera3d.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float SEEN_M = 11, REFRESH_S = 0.25f;
constexpr size_t MOST_LABELS = 40;
// The two meet at about 4.6 m: nearer than that a text counts as 0.55 m wide, while at 10 m it
// counts as 1.2 m wide and 0.3 m high.
constexpr float WIDE_M = 0.55f, LEAST_WIDE = 0.12f;  // a text: near by, and for each metre of distance
constexpr float HIGH = 0.25f;                        // as a part of its width
constexpr float CROP_LABEL_Y = 1.15f, YOUNG_LABEL_Y = 2.2f, SAPLING_LABEL_Y = 1.6f;
const LabelStyle STYLE{.size = 26, .color = {0.95f, 0.98f, 0.88f}, .outline = 6, .priority = OVER_GRID, .grows_to = 2.5f};

Text seconds_text(double seconds) { return Text::plain(duration_text(static_cast<int64_t>(std::ceil(seconds)))); }

}  // namespace

Text crop_countdown(const Tile& tile, double now, std::span<const PastEvent> events, bool greenhouse) {
    if (!tile.crop_type || tile.planted_at <= 0) return {};
    if (tile.crop_stage != CropStage::seedling && tile.crop_stage != CropStage::growing) return {};
    // Counted in seconds of growth at normal speed, not yet in seconds of the clock. Events that
    // are over have their effect through grown_s.
    double left = GrowthRules::crop_needs_s(tile.crop_type, greenhouse) -
        GrowthRules::grown_s(events, static_cast<double>(tile.planted_at), now);
    // The time is up, but the tile's stage has not moved on yet.
    if (left <= 0) return "ui.crop.ready";
    for (const PastEvent& event : events) {  // the one that goes on, until its end
        if (event.from > now || event.until <= now) continue;
        const double speed = WorldTimeCatalog::grow_speed_mult(event.event), lasts = event.until - now;
        // With 600 s of growth left and an event of double speed for 200 s more, the event covers
        // 400 and the other 200 follow at normal speed: 400 s in all. With only 300 left, it is
        // done in 150. A speed of zero never divides, as left is above zero here.
        left = left <= lasts * speed ? left / speed : lasts + left - lasts * speed;
    }
    return seconds_text(left);
}

Text tree_countdown(const Tree& tree, double now) {
    if (tree.stage == TreeStage::mature || tree.planted_at <= 0) return {};
    // The end of the young stage is when the tree is mature, so a sapling's countdown runs through
    // both stages.
    const double left = static_cast<double>(TreeCatalog::stage_deadline_unix(TreeStage::young, tree.planted_at, tree.tree_kind)) - now;
    if (left > 0) return seconds_text(left);
    return TreeCatalog::is_fruit_kind(tree.tree_kind) ? Text("ui.tree.ready") : Text("ui.tree.mature");
}

void GrowthCountdowns::collect(const GameNet& net, int slot, const Vec3& eye, std::vector<Wanted>& wanted) const {
    const double now = net.server_time();
    const Vec3 origin = net.plot_origin(slot);
    const Cell middle = PBC::world_to_cell(origin, eye);
    // Rounded up, so that the square of cells covers the whole circle of sight; the exact distance
    // is tested in add. This cheap test comes first because add gets its text ready made, and far
    // tiles should not cost that reckoning.
    const int reach = static_cast<int>(std::ceil(SEEN_M / PBC::CELL_SIZE));
    const bool greenhouse = GrowthRules::has_working_greenhouse(net.property(slot).buildings);
    auto add = [&](Cell cell, float height, Text text) {
        const Vec3 at = origin + PBC::cell_to_local(cell) + Vec3(0, height + PBC::PLOT_SURFACE_Y, 0);
        const float distance = glm::distance(at, eye);
        if (!text.empty() && distance < SEEN_M) wanted.push_back({at, std::move(text), distance});
    };
    const VehicleManager* vehicles = VehicleManager::of(this);
    for (const Tile& tile : net.property(slot).tiles)
        if (tile.layer == TileLayer::ground && std::abs(tile.cell_x - middle.cell_x) <= reach &&
            std::abs(tile.cell_y - middle.cell_y) <= reach &&
            !(vehicles && vehicles->drill_comes_to(origin + PBC::cell_to_local(tile.cell_x, tile.cell_y))))
            add({tile.cell_x, tile.cell_y}, CROP_LABEL_Y, crop_countdown(tile, now, net.world.past_events, greenhouse));
    for (const Tree& tree : net.property(slot).trees) {
        // The height follows the time since planting, not the stage in the record, which may lag
        // behind.
        const bool sapling = TreeCatalog::stage_for_elapsed(now - static_cast<double>(tree.planted_at), tree.tree_kind) ==
            TreeStage::sapling;
        add({tree.cell_x, tree.cell_y}, sapling ? SAPLING_LABEL_Y : YOUNG_LABEL_Y, tree_countdown(tree, now));
    }
}

// Seen over a whole field they would lie on each other: of those, the nearest stays.
void GrowthCountdowns::leave_room(std::vector<Wanted>& wanted) const {
    const Camera3D* camera = Camera3D::current_of(*tree());
    if (!camera) return;
    // Room goes to whoever asks first, so the nearest to the player must come first. The width
    // below is measured from the camera instead, since that is where the texts are seen from.
    std::sort(wanted.begin(), wanted.end(), [](const Wanted& a, const Wanted& b) { return a.distance < b.distance; });
    WordRoom room(*tree(), *camera, {id("standing_words"), id("covers_world"), id("covers_words")});
    std::erase_if(wanted, [&](const Wanted& one) {
        const float wide = std::max(WIDE_M, LEAST_WIDE * glm::distance(one.at, camera->world_position()));
        return !room.take(one.at, {wide, wide * HIGH});
    });
}

void GrowthCountdowns::frame(float delta_s) {
    if ((_wait -= delta_s) > 0) return;
    _wait = REFRESH_S;
    const GameNet* net = game_net_if_any(this);
    const auto* player = dynamic_cast<const LocalPlayer*>(parent());
    _wanted.clear();
    // Without a session, a player or a plot close by, the list stays empty and the labels are all
    // hidden below.
    const int slot = net && player ? MC::slot_at_world(player->position(), SEEN_M) : -1;
    if (slot >= 0) collect(*net, slot, player->position(), _wanted);
    if (_wanted.size() > MOST_LABELS) {
        // Puts the nearest 40 in front without sorting them, which is enough for the cut. It also
        // keeps the stock of labels from growing beyond 40.
        std::nth_element(_wanted.begin(), _wanted.begin() + MOST_LABELS, _wanted.end(),
                         [](const Wanted& a, const Wanted& b) { return a.distance < b.distance; });
        _wanted.resize(MOST_LABELS);
    }
    leave_room(_wanted);
    // Labels are added when short and kept afterwards; those not needed are only hidden.
    while (_labels.size() < _wanted.size()) {
        auto* label = add<Label3D>(Text(), STYLE);
        label->set_independent(true);
        label->join(id("brief_words"));
        _labels.push_back(label);
    }
    for (size_t i = 0; i < _labels.size(); ++i) {
        const bool used = i < _wanted.size();
        _labels[i]->set_visible(used);
        if (!used) continue;
        _labels[i]->set_position(_wanted[i].at);
        // An unchanged text is left alone, as most passes change only the position, if anything.
        // Moving the text out is fine because _wanted is cleared before it is filled again.
        if (!(_labels[i]->text() == _wanted[i].text)) _labels[i]->set_text(std::move(_wanted[i].text));
    }
}
