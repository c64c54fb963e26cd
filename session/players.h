// The other players in the world, one record each.
#pragma once

#include "base/signal.h"
#include "records/messages/news.h"

#include <map>
#include <string>

class GameNet;

class Players {
public:
    explicit Players(GameNet& net) : _net(net) {}

    // By user id, without the player's own, except while looking on from the lobby.
    std::map<int64_t, RemotePlayer> remote_players;
    std::string name_of(int64_t user_id) const;  // of whoever is in the world, and of friends; "" of all others

    Signal<> remote_players_changed;
    // Told before it, for whoever shows many: whose record came, changed or went; 0 when all may have.
    Signal<int64_t> remote_player_changed;

    // --- For the session itself ---
    void start();
    void apply_list(AnswerPatch& news);
    void patch(Patch<RemotePlayer>& news);
    void reset() { remote_players.clear(); }

private:
    bool accepts(int64_t user_id) const;
    void tell(int64_t user_id);
    GameNet& _net;
};
