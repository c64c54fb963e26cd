/*
 * Resolves a node to its running session, or to one idle session that all callers without one
 * share.
 */
#include "game/common/session_service.h"

GameNet& game_net(const Node* node) {
    if (GameNet* net = game_net_if_any(node)) return *net;
    static GameNet idle;
    return idle;
}
