/*
 * Lists the pages that can be opened, from one macro table expanded twice: first to declare the
 * function that makes each page, then to fill PAGES with its name, its description and that
 * function's address. It also holds the usual way to begin an entry, which a page may override.
 */
#include "tools/workshop/page.h"

#define TB_PAGES(PAGE)                                                                \
    PAGE(vehicle, "lamps, wheels, seat and height of the 19 vehicles")                \
    PAGE(implement, "how the five implements hang on their machines")                 \
    PAGE(lamp, "the lights of lamp posts and beacons")                                \
    PAGE(mill, "the sails on the windmill's tower")                                   \
    PAGE(pot, "logs, charcoal, fire and liquid of the cooking pot")                   \
    PAGE(hand, "how tools lie in the hand, in six poses")                             \
    PAGE(views, "where the lobby's windows look into the town")                       \
    PAGE(figure, "clips, tools, garments and looks on both bodies; nothing is saved") \
    PAGE(course, "ramps, steps, gaps, drops, soil and floors, walked by the game's own player")

// The name is pasted in, so "vehicle" declares make_vehicle_page(). A new row therefore needs a
// function of that name outside any anonymous namespace, or linking fails.
#define TB_DECLARE(name, about) std::unique_ptr<Page> make_##name##_page();
TB_PAGES(TB_DECLARE)
#undef TB_DECLARE
#define TB_ROW(name, about) {#name, about, &make_##name##_page},
const std::vector<PageRow> PAGES{TB_PAGES(TB_ROW)};

// The list that is worked on is written, and nothing else.
Json Page::begun(const Json& entry, const Json& whole, const Handle& handle) const {
    // The list is copied whole: whoever moves row 2 of four would otherwise leave an entry without
    // the other three.
    if (handle.list.empty() || entry.has(handle.list)) return entry;
    Json begun = entry.is_object() ? entry : Json::object();
    begun.set(handle.list, whole[handle.list]);
    return begun;
}
