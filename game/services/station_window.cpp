/*
 * Remembers a building by its slot, cell, uid and kind instead of by pointer, and looks it up in
 * the plot's present data on every call of station(). A derived window must therefore expect
 * nullptr at any time, even after open_for() succeeded.
 */
#include "game/services/station_window.h"

#include "game/common/session_service.h"
#include "rules/plot_queries.h"

Visit StationWindow::visit(int slot_id, const Building& building) {
    return {.thing = {.slot = static_cast<int16_t>(slot_id),
                      .cell_x = static_cast<int16_t>(building.cell_x),
                      .cell_y = static_cast<int16_t>(building.cell_y),
                      .uid = building.place_uid},
            .slot = slot_id,
            .detail = std::string(building.building_id.text())};
}

bool StationWindow::open_for(const Visit& visit) {
    const GameNet* net = game_net_if_any(this);
    if (!net || !net->is_online() || !net->is_my_slot(visit.slot)) return false;
    _visit = visit;
    // _visit has to be set first, because station() reads it. A building that is already gone
    // keeps the window shut.
    if (!station()) return false;
    open();
    return true;
}

const Building* StationWindow::station() const {
    const GameNet* net = game_net_if_any(this);
    if (!net || _visit.slot < 0) return nullptr;
    const ThingRef& thing = _visit.thing;
    const Property& plot = net->property(_visit.slot);
    // A uid settles it alone. Without one, cell and kind must both match, so a different kind of
    // building put on the same cell later is not mistaken for the old one.
    if (thing.uid) return PlotQueries::building_by_uid(plot, thing.uid);
    for (const Building& building : plot.buildings)
        if (building.cell_x == thing.cell_x && building.cell_y == thing.cell_y && building.building_id.text() == _visit.detail)
            return &building;
    return nullptr;
}
