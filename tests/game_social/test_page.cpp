/*
 * Makes the relay address from the server's: wss becomes https and ws becomes http, host and port
 * stay, and the path is replaced, even a doubled slash.
 */
#include "game/social/page_talk.h"

#include <gtest/gtest.h>

TEST(PageTalk, FindsTheRelaysOfItsServer) {
    for (const auto& [server, address] : {std::pair{"wss://town.example/ws", "https://town.example/api/voice/ice"},
                                          {"ws://127.0.0.1:8787/ws", "http://127.0.0.1:8787/api/voice/ice"},
                                          {"wss://town.example//", "https://town.example/api/voice/ice"}})
        EXPECT_EQ(relays_address(server), address);
}
