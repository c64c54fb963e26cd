/*
 * Takes the hour from the first keeper of the light, else from the session, else stays at noon
 * with no event.
 */
#include "game/common/town_hour.h"

#include "engine/scene/scene_tree.h"
#include "game/common/session_service.h"
#include "rules/world_time.h"
#include "session/world.h"

bool TownHour::night() const { return WorldTimeCatalog::is_night(hour); }

TownHour town_hour(const Node* from) {
    if (!from || !from->tree()) return {};
    for (Node* node : from->tree()->group(id("world_sun")))
        if (const auto* sun = dynamic_cast<const KeepsHour*>(node)) return sun->shown_hour();
    const GameNet* net = game_net_if_any(from);
    if (!net) return {};
    // A negative hour becomes 12, but the session's event is still passed on.
    return {net->world.game_hour >= 0 ? net->world.game_hour : 12, net->world.world_event};
}
