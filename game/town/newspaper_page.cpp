// The town's paper as a page. It is set anew for each look at it, so it follows the hour, the event and the market.
#include "game/town/newspaper_ui.h"

static Json story(const NewspaperCatalog::PaperItem& item) {
    Json json = Json::object();
    json.set("kicker", item.kicker);
    json.set("title", item.title);
    json.set("body", item.body);
    return json;
}

static Json stories(const std::vector<NewspaperCatalog::PaperItem>& items) {
    Json list = Json::list();
    for (const NewspaperCatalog::PaperItem& item : items) list.add(story(item));
    return list;
}

Json NewspaperUI::page_snapshot() {
    const NewspaperCatalog::Edition edition = current();
    Json page = Json::object();
    page.set("id", edition.id);
    page.set("masthead", edition.masthead);
    page.set("subtitle", edition.subtitle);
    page.set("featured", edition.featured.title.empty() ? Json::object() : story(edition.featured));
    page.set("headlines", stories(edition.headlines));
    page.set("world", stories(edition.world));
    page.set("copy",
             page_copy({{"close", "ui.page.close"},
                        {"headlines", "ui.paper.sec.headlines"},
                        {"world", "ui.paper.sec.world"},
                        {"foot", "ui.paper.foot"}}));
    return page;
}
