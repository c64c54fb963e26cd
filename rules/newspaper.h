// The town's newspaper, written from what the client knows of the world at this moment. The same world gives the
// same edition; its id changes with the day, the version, the world event and the scarce goods.
#pragma once

#include "rules/economy.h"

#include <vector>

namespace NewspaperCatalog {

struct World {
    Id event;
    int hour = 12;
    Id phase = id("day");
    int online = 0;
    int64_t server_time = 0;             // unix seconds
    const MarketStock* stock = nullptr;  // nullptr: counts as an empty market
};

struct PaperItem {
    std::string kicker, title, body;  // the kicker stands small above the title
};

struct Edition {
    std::string id;
    std::string masthead, subtitle;
    PaperItem featured;
    std::vector<PaperItem> headlines;  // the newest patch notes
    std::vector<PaperItem> world;      // the market, the town, the weather, an alert
};

std::string edition_id(const World& world);
// Its texts are of the language in force: make it anew when that changes.
Edition current_edition(const World& world);

}  // namespace NewspaperCatalog
