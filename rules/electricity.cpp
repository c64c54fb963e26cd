/*
 * Shares the station's units among the lamps of a plot. light_up works out level, capacity, use,
 * bill and each lamp's lit flag anew from the switches, the station and the power status; the
 * other functions only read what it left. Run it after such a change, or units_shining and trouble
 * answer from old figures.
 */
#include "rules/electricity.h"

#include "rules/building_catalog.h"
#include "rules/plot_queries.h"

#include <algorithm>

static bool is_lamp(const Building& building) { return BuildingCatalog::def(building.building_id).role == BuildingRole::light; }

// A lamp whose definition states no cost still takes one unit.
int Electricity::units_of(Id lamp) { return std::max(1, BuildingCatalog::def(lamp).power_cost); }

int Electricity::units_shining(const Property& plot) {
    int units = 0;
    for (const Building& building : plot.buildings)
        if (building.lit && is_lamp(building)) units += units_of(building.building_id);
    return units;
}

// Ask only for a lamp that is off: one already lit is in units_shining and would count twice.
const char* Electricity::trouble(const Property& plot, Id lamp) {
    if (plot.power_status == "cut") return "Servicio cortado por deuda - pagá en Ayuntamiento > Electricidad";
    if (!PlotQueries::has_building(plot, BuildingRole::generator)) return "No tienes conexión a la luz - colocá una estación eléctrica";
    if (units_shining(plot) + units_of(lamp) > plot.power_capacity)
        return "Potencia insuficiente - apagá otras luces o subí la estación eléctrica";
    return "";
}

// A lamp that does not fit is passed over, and a smaller one after it may still shine. With 10
// units and switched-on lamps of 6, 5 and 3, the first and third light up; power_used is 14 and
// the estimate 10.
bool Electricity::light_up(Property& plot, bool night) {
    plot.generator_level = PlotQueries::has_building(plot, BuildingRole::generator) ? std::max(1, plot.station_level) : 0;
    plot.power_capacity = plot.generator_level * UNITS_A_LEVEL;
    plot.power_used = 0;
    // A cut leaves the capacity figure as it is but gives out nothing, so every lamp goes dark.
    int left = plot.power_status == "cut" ? 0 : plot.power_capacity;
    bool changed = false;
    for (Building& lamp : plot.buildings) {
        if (!is_lamp(lamp)) continue;
        const int units = units_of(lamp.building_id);
        if (lamp.powered_on || lamp.auto_night) plot.power_used += units;
        const bool shines = (lamp.powered_on || (lamp.auto_night && night)) && units <= left;
        if (shines) left -= units;
        changed = changed || shines != lamp.lit;
        lamp.lit = shines;
    }
    plot.power_bill_est = std::min(plot.power_used, plot.power_capacity) * NIGHT_PRICE;
    return changed;
}
