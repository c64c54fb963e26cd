// The session (session/game_net.h) as a service of the running game: in the tree before any scene, turned once a
// frame before everything else.
//
//   GameNet& net = game_net(this);
//   net.plots.action_sow(...);
#pragma once

#include "engine/scene/scene_tree.h"
#include "session/game_net.h"

class SessionService : public Node {
public:
    explicit SessionService(const GameNetOptions& options) : Node("GameNet"), net(options) {}
    GameNet net;
};

// nullptr outside the tree and where no session runs (previews, tests).
inline GameNet* game_net_if_any(const Node* node) {
    SessionService* service = node->tree() ? node->tree()->service<SessionService>() : nullptr;
    return service ? &service->net : nullptr;
}
// Where none runs, one that was never started: it knows nobody and reaches nobody.
GameNet& game_net(const Node* node);
