/*
 * Holds the hills and boulders and keeps them as the world's data says. enter() listens for
 * changes, and as_told() passes digs and broken rocks on; dig() does the same at once for a blow
 * struck here. The hills' rock is built piece by piece in frame(), as far as the frame's time
 * allows, and finish() is called where somebody can't wait for that.
 */
#include "game/caves/cave_yard.h"

#include "engine/render/camera3d.h"
#include "game/common/session_service.h"
#include "game/player/local_player.h"
#include "session/profile.h"
#include "session/world.h"

#include <algorithm>

namespace {
// Looking from the camera a few times a second is enough; SEEN_M is the distance from which nobody
// waits for the hills.
constexpr float LOOK_EVERY_S = 0.3f, SEEN_M = 300;
}  // namespace

CaveYard::CaveYard() : Node3D("CaveYard") {
    join(id("caves"));
    join(id("enters_world"));
    for (const Mines::Hill& hill : Mines::hills()) _hills.push_back(add<HillView>(hill));
    _boulders = add<Boulders>();
    run_frames();
}

// Null for a node that is missing or outside of a tree, and where no yard has joined the group.
CaveYard* CaveYard::of(const Node* node) { return node && node->tree() ? node->tree()->first<CaveYard>(id("caves")) : nullptr; }

void CaveYard::enter() {
    GameNet* net = game_net_if_any(this);
    if (!net) return;
    // Disconnecting first keeps a second entry from being told twice.
    net->world.caves_changed.disconnect(this);
    net->world.caves_changed.connect(this, [this] { as_told(); });
    // The signal tells of later changes; what the world knows already must be fetched.
    as_told();
}

// The connection calls into this object, so it must not outlast its stay in the tree.
void CaveYard::leave_tree() {
    if (GameNet* net = game_net_if_any(this)) net->world.caves_changed.disconnect(this);
}

// Asks for the bounds of a hill, so a place in a tunnel counts as well.
bool CaveYard::contains_world_point(const Vec3& point) const {
    return std::any_of(_hills.begin(), _hills.end(), [&](const HillView* hill) { return Mines::contains(hill->hill(), point); });
}

// The player comes last: a free place can be found only after the digs are up to date.
void CaveYard::as_told() {
    const World& world = game_net(this).world;
    for (HillView* hill : _hills) hill->set_dug(world.get_cave_digs(hill->hill().cave_id));
    _boulders->show(world.get_cave_dead_rocks());
    free_the_player();
}

// Leaves out cells that are hollow already, so the list may be empty though a hill was hit.
// Outside of the standing hills the result has no hill.
CaveYard::Blow CaveYard::blow_at(const Vec3& point) const {
    for (HillView* hill : _hills) {
        if (!hill->stands() || !Mines::contains(hill->hill(), point)) continue;
        std::vector<int32_t> cells = Mines::cells_of_blow(hill->hill(), point);
        std::erase_if(cells, [&](int32_t cell) { return hill->rock().hollow(cell); });
        return {hill, std::move(cells)};
    }
    return {};
}

// Needs a blow that has a hill. The digs are read back after the call and the hill is finished
// here, so the hole doesn't wait for the slices of frame().
void CaveYard::dig(const Blow& blow, const Vec3& point) {
    World& world = game_net(this).world;
    world.cave_dig(blow.hill->hill().cave_id, blow.cells, point);
    blow.hill->set_dug(world.get_cave_digs(blow.hill->hill().cave_id));
    blow.hill->finish();
}

void CaveYard::ground_ready(const Transform&) {
    // Whoever went to sleep in a tunnel wakes up there.
    const GameNet* net = game_net_if_any(this);
    if (!net || !net->profile.saved_spawn) return;
    for (HillView* hill : _hills)
        if (Mines::contains(hill->hill(), *net->profile.saved_spawn)) hill->finish();
}

// Holds things up only for a player within 300 m of the yard while a hill isn't standing yet.
bool CaveYard::ready_to_show() {
    const LocalPlayer* player = LocalPlayer::of(this);
    return !player || glm::distance(player->position(), Mines::YARD) > SEEN_M ||
        std::all_of(_hills.begin(), _hills.end(), [](const HillView* hill) { return hill->stands(); });
}

void CaveYard::frame(float delta_s) {
    const Camera3D* camera = Camera3D::current_of(*tree());
    if (camera && (_look_wait -= delta_s) <= 0) {
        _look_wait = LOOK_EVERY_S;
        for (HillView* hill : _hills) hill->look_from(camera->world_position());
    }
    // The time is asked after a step, so even a full frame gets one step done. The next frame
    // starts again from the first hill, which is passed over once it has no work left.
    for (HillView* hill : _hills)
        while (hill->work())
            if (!tree()->has_time()) return;
}

// A hole that the server closes again, or that somebody slept in, leaves nobody in the rock.
void CaveYard::free_the_player() {
    LocalPlayer* player = LocalPlayer::of(this);
    if (!player || player->is_driving()) return;
    for (HillView* hill : _hills) {
        if (!hill->stands() || !Mines::contains(hill->hill(), player->position())) continue;
        // The rock must be complete before it is searched for room.
        hill->finish();
        // The rock counts from the hill's corner: with the corner at (100, 0, 50), a player at
        // (104, 1, 52) is looked up at (4, 1, 2), and the corner is added again afterwards.
        // Without room the player stays put.
        if (const auto free = hill->rock().nearest_room(player->position() - hill->hill().corner))
            player->put_at(*free + hill->hill().corner);
    }
}
