// Signing in through the community's chat, as far as a server of one's own can play it: the game gets an address, the
// browser shows a page there, and whoever says his name and agrees is let in on the line that asked.
#pragma once

#include "server/requests.h"

Refused community_login(Town& town, Visitor& visitor, const DiscordLogin& asked);
