/*
 * Keeps one site for each slot in line with the mirror of what the server told. Changes arrive in
 * apply(), by signal for one slot or through apply_all(); several times a second look_around()
 * measures distances, applies what was passed over while a site was far, and asks the server for
 * records. build() then works on the sites in _near while the frame has time. _applied ties this
 * together: it takes over a revision only when the site was given its full record, so a farm that
 * was passed over is tried again at a later look.
 */
#include "game/plots/farm_plots.h"

#include "base/time.h"
#include "engine/render/camera3d.h"
#include "engine/scene/scene_tree.h"
#include "game/common/ground.h"
#include "game/common/session_service.h"
#include "game/plots/plot_interior.h"
#include "game/plots/plot_overlays.h"
#include "session/held_plot.h"
#include "session/plot_mirror.h"
#include "session/plots.h"

#include <algorithm>

namespace {

// SEEN_AT_ONCE_M has to stay within INTERIOR_RANGE, as 100 does within 160. A farm farther off is
// not given its record, so unfinished() would go on counting it and ready_to_show() would stay
// false.
constexpr float LOOK_EVERY_S = 0.25f, SEEN_AT_ONCE_M = 100;
constexpr double ANSWER_LIMIT_S = 10, REFRESH_AFTER_S = 5, LONG_AGO_S = -1000;

// Distances count from the player, or from the camera while there is none.
const Node3D* viewer(SceneTree& tree) {
    const auto* player = tree.first<Node3D>(id("player"));
    return player ? player : Camera3D::current_of(tree);
}

}  // namespace

FarmPlots::FarmPlots() : Node3D("FarmPlots") {
    for (int slot = 0; slot < MC::SLOT_COUNT; ++slot) _sites[slot] = add<PlotSite>(slot);
    // So far back that the first request passes both waiting times, even if the clock has just
    // begun at 0.
    _asked_s.fill(LONG_AGO_S);
    join(id("farm_plots"));
    join(id("enters_world"));
    run_frames();
}

FarmPlots* FarmPlots::of(const Node* node) { return node && node->tree() ? node->tree()->first<FarmPlots>(id("farm_plots")) : nullptr; }

PlotSite* FarmPlots::site(int slot_id) const { return PlotMirror::valid(slot_id) ? _sites[slot_id] : nullptr; }

Vec3 FarmPlots::place_of(int slot_id, const Animal& animal) const {
    const PlotSite* there = site(slot_id);
    const PlotInterior* interior = there ? there->interior() : nullptr;
    const std::optional<Vec3> seen = interior ? interior->place_of(animal) : std::nullopt;
    return seen ? *seen : game_net(this).plot_origin(slot_id) + PBC::cell_to_local(animal.cell_x, animal.cell_y);
}

void FarmPlots::ready() {
    GameNet* net = game_net_if_any(this);
    if (!net) return;
    net->plots.property_changed.connect(this, [this](const Property& plot) { apply(plot.slot_id); });
    net->told_anew.connect(this, [this](bool) { apply_all(); });
    apply_all();
}

// Set aside or on its way out, it hears nothing; when it comes back, it catches up.
void FarmPlots::enter() {
    // The flag starts false, so the first entry leaves the work to ready(); only a return after
    // leave_tree() applies everything again.
    if (std::exchange(_set_aside, false)) defer([this] { apply_all(); });
}
void FarmPlots::leave_tree() { _set_aside = true; }

void FarmPlots::ground_ready(const Transform&) {
    const TerrainView* terrain = find_terrain(this);
    const MC::GroundHeight ground = [terrain](Vec2 at) { return height_at(terrain, at.x, at.y); };
    for (PlotSite* site : _sites) {
        const MC::GridPos at = MC::id_to_grid(site->slot_id());
        const Vec3 center = MC::slot_to_world(at.gx, at.gy);
        site->set_position({center.x, plot_height_at(terrain, center.x, center.z), center.z});
        site->set_block_reason(MC::slot_terrain_block_reason(ground, at.gx, at.gy));
    }
    // The sites have moved, so the distances are measured again in the next frame.
    _until_look = 0;
}

// What the server told anew may leave out what it told in full before.
void FarmPlots::apply_all() {
    if (!inside()) return;
    // Farms that are mere summaries again may then be fetched at the next look, without waiting
    // out the rest of the 10 s.
    _asked_s.fill(LONG_AGO_S);
    for (int slot = 0; slot < MC::SLOT_COUNT; ++slot) apply(slot);
    _until_look = 0;
}

void FarmPlots::build_anew() {
    // Clearing the sites alone would not do: with the old revision still in _applied, apply()
    // would take them for up to date and return at once.
    for (PlotSite* site : _sites) site->clear();
    _applied.fill(0);
    _near.clear();
    _until_look = 0;
}

void FarmPlots::apply(int slot_id) {
    if (!inside() || !PlotMirror::valid(slot_id)) return;
    const PlotPtr& plot = game_net(this).plots.plot(slot_id);
    if (_applied[slot_id] == plot->revision) return;
    PlotSite& site = *_sites[slot_id];
    // State and fence are handed on even to a far farm. As _applied stays behind, this happens
    // again at each look within FENCE_RANGE until the full record is applied.
    site.set_state(plot->record.state);
    site.set_fence_style(plot->record.fence_style);
    // A far farm is told once somebody comes near. A summary says nothing of what stands there.
    if (!site.near() || !plot->record.detail_loaded) return;
    _applied[slot_id] = plot->revision;
    site.want(plot);
    // At the end for now, so that build() can begin on it before the next look puts the list in
    // order.
    if (std::find(_near.begin(), _near.end(), slot_id) == _near.end()) _near.push_back(slot_id);
}

void FarmPlots::look_around() {
    const Node3D* from = viewer(*tree());
    if (!from) return;
    GameNet* net = game_net_if_any(this);
    const Vec3 eye = from->world_position();
    struct Around {
        float distance;
        PlotSite* site;
        bool came_near;
    };
    std::vector<Around> around;
    for (PlotSite* site : _sites) {
        const float distance = glm::distance(eye, site->world_position());
        // Read before set_near() changes it: only the step from far to near lets fetch() refresh a
        // full record.
        const bool was_near = site->near();
        site->set_near(distance <= INTERIOR_RANGE);
        site->set_in_sight(distance <= FENCE_RANGE);
        if (distance <= FENCE_RANGE) around.push_back({distance, site, site->near() && !was_near});
    }
    std::sort(around.begin(), around.end(), [](const Around& a, const Around& b) { return a.distance < b.distance; });
    // apply() adds slots to _near itself. Going through the sorted farms therefore fills it with
    // the nearest first, and the search below prevents a second entry.
    _near.clear();
    for (const Around& one : around) {
        const int slot = one.site->slot_id();
        if (net) {
            apply(slot);
            fetch(*net, slot, one.site->near(), one.came_near);
        }
        if (one.site->interior() && std::find(_near.begin(), _near.end(), slot) == _near.end()) _near.push_back(slot);
    }
    if (net) show_locked_land(*net, eye);
}

void FarmPlots::fetch(GameNet& net, int slot_id, bool near, bool came_near) {
    if (!net.is_online() || !net.plots.holds(slot_id)) return;
    const bool summary = !net.property(slot_id).detail_loaded;
    // A full record is asked for again only on coming near, and not within 5 s of the last
    // request. A summary is tried at each look, but at most every 10 s.
    if (!summary && !came_near) return;
    const double now_s = time_s();
    if (now_s - _asked_s[slot_id] < (summary ? ANSWER_LIMIT_S : REFRESH_AFTER_S)) return;
    // Comes after the waiting time, so that looks during the wait don't use up the 12 far
    // requests.
    if (!near && --_far_fetches < 0) return;
    _asked_s[slot_id] = now_s;
    net.plots.fetch_plot(slot_id);
    // Until the answer comes. What stands already is newer than the disk.
    if (summary && near && !_sites[slot_id]->interior()) net.plots.show_cached(slot_id);
}

void FarmPlots::show_locked_land(const GameNet& net, const Vec3& eye) {
    const int mine = net.my_slot();
    // When the own slot changes, the former site is emptied before the new one is filled; site()
    // turns a slot that is not valid into nullptr.
    if (mine != _locked_slot)
        if (PlotSite* lost = this->site(std::exchange(_locked_slot, mine))) lost->locked().sync({}, false);
    if (PlotSite* site = this->site(mine)) site->locked().sync(net.property(mine), MC::slot_at_world(eye) == mine);
}

void FarmPlots::build() {
    for (const int slot : _near) {
        PlotInterior* interior = _sites[slot]->interior();
        // has_time() is asked only after work(), so the nearest unfinished interior gets on a
        // little even in a frame that is already late.
        if (!interior || interior->complete()) continue;
        interior->work(*tree());
        if (!tree()->has_time()) break;
    }
    for (PlotSite* site : _sites)
        if (site->build_fence() && !tree()->has_time()) break;
}

void FarmPlots::frame(float delta_s) {
    if ((_until_look -= delta_s) <= 0) {
        _until_look = LOOK_EVERY_S;
        look_around();
    }
    build();
}

int FarmPlots::things_left() const {
    int left = 0;
    for (const int slot : _near)
        if (const PlotInterior* interior = _sites[slot]->interior()) left += interior->left();
    return left;
}

int FarmPlots::unfinished() const {
    const Node3D* from = viewer(*tree());
    const GameNet* net = game_net_if_any(this);
    // Without a viewer or a connection object there is nothing to wait for, and 0 lets the world
    // be shown.
    if (!from || !net) return 0;
    return static_cast<int>(std::count_if(_sites.begin(), _sites.end(), [&](const PlotSite* site) {
        const int slot = site->slot_id();
        if (!net->plots.holds(slot) || glm::distance(from->world_position(), site->world_position()) > SEEN_AT_ONCE_M) return false;
        const PlotPtr& plot = net->plots.plot(slot);
        return !plot->record.detail_loaded || _applied[slot] != plot->revision || !site->interior() || !site->interior()->complete();
    }));
}
