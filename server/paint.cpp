// Paint on a plot's ground and on its foundations.
#include "rules/building_catalog.h"
#include "rules/paint_strokes.h"
#include "rules/plot_queries.h"
#include "server/bag.h"
#include "server/checks.h"
#include "server/profile.h"

#include <algorithm>

namespace {

constexpr size_t MOST_IN_ONE = 1000;  // cells or points; clients send some dozens
constexpr size_t MOST_STAMPS = 4000;  // on a plot

// Null for unknown paints, for those meant for foundations and for the clearing one, so the
// callers refuse all three alike.
const PaintCatalog::Paint* ground_paint(Id texture) {
    const PaintCatalog::Paint* paint = PaintCatalog::def(texture);
    return paint && !paint->foundation && !paint->clear ? paint : nullptr;
}

bool grows_something(const Property& plot, Cell cell) {
    const Tile* ground = PlotQueries::get_tile_layer(plot, cell.cell_x, cell.cell_y, TileLayer::ground);
    return ground && ground->crop_type;
}

// Works on a copy of the paints and puts it in place after the payment, so a refusal leaves plot
// and gold as they were.
Refused paint_ground(Town& town, Visitor& visitor, Plot& plot, const PaintGround& asked) {
    const PaintCatalog::Paint* paint = ground_paint(asked.texture_id);
    if (!paint) return "unknown paint";
    if (asked.paint_cells.empty() || asked.paint_cells.size() > MOST_IN_ONE) return "no cells";
    std::vector<Paint> paints = plot.record.paints;
    int64_t changed = 0;
    for (const Cell cell : asked.paint_cells) {
        // Cells off the plot or with a crop are passed over and cost nothing; the rest of the
        // request still counts.
        if (!PaintStrokes::is_paint_cell(cell) || grows_something(plot.record, cell)) continue;
        const auto there = std::find_if(paints.begin(), paints.end(), [cell](const Paint& p) { return Cell{p.cell_x, p.cell_y} == cell; });
        if (there == paints.end()) paints.push_back({cell.cell_x, cell.cell_y, paint->id});
        else if (there->texture_id == paint->id) continue;
        else there->texture_id = paint->id;
        // Counts what really changes: of five cells, one with a crop and one already in this
        // paint, three are paid. A cell named twice is found in the copy the second time and paid
        // once.
        ++changed;
    }
    if (Refused no = can_pay(*visitor.account, changed * paint->price)) return no;
    visitor.account->gold -= changed * paint->price;
    plot.record.paints = std::move(paints);
    answer_change(town, visitor, plot, Say::paint_ok, &Property::paints);
    return "";
}

// Too many points give an empty list, the same as none. Otherwise points off the plot are dropped
// one by one and the rest stay.
std::vector<PaintPoint> on_the_plot(const std::vector<PaintPoint>& points) {
    std::vector<PaintPoint> kept;
    if (points.size() > MOST_IN_ONE) return kept;
    std::copy_if(points.begin(), points.end(), std::back_inserter(kept), [](const PaintPoint& p) {
        return PaintStrokes::is_paint_point({p.x, p.z});
    });
    return kept;
}

// Infinite values and NaN are sorted out first, since clamping cannot put a NaN in range.
float kept_radius(float metres) {
    return finite(metres) ? clamp(metres, PaintCatalog::SPRAY_RADIUS_MIN, PaintCatalog::SPRAY_RADIUS_MAX)
                          : PaintCatalog::SPRAY_RADIUS_DEFAULT;
}

Refused paint_spray(Town& town, Visitor& visitor, Plot& plot, const PaintSpray& asked) {
    const PaintCatalog::Paint* paint = ground_paint(asked.texture_id);
    if (!paint) return "unknown paint";
    const std::vector<PaintPoint> points = on_the_plot(asked.paint_points);
    if (points.empty()) return "no points";
    // The price is worked out from the kept points, so what lies off the plot is free.
    const int64_t gold = PaintStrokes::price(paint->id, points);
    if (Refused no = can_pay(*visitor.account, gold)) return no;
    const float strength = finite(asked.paint_strength)
        ? clamp(asked.paint_strength, PaintCatalog::SPRAY_STRENGTH_MIN, PaintCatalog::SPRAY_STRENGTH_MAX)
        : 1.0f;
    const std::vector<PaintStamp> stamps = PaintStrokes::stamps_along(
        points, {.radius = kept_radius(asked.paint_radius), .strength = strength, .shape = asked.paint_shape, .texture_id = paint->id});
    std::vector<PaintStamp> all = plot.record.paint_stamps;
    for (const PaintStamp& stamp : stamps) {
        // Stamps that the new one hides go before the limit is tested, so painting over old paint
        // can make its own room.
        std::erase_if(all, [&](const PaintStamp& lower) { return PaintStrokes::hides(stamp, lower); });
        // The 4000th stamp still fits, the next is refused. The plot has not been touched by then,
        // nor has the gold been taken.
        if (all.size() >= MOST_STAMPS) return "no cabe más pintura";
        all.push_back(stamp);
        all.back().id = ++town.record.last_place_uid;
    }
    // The counter behind the stamps' ids is in the town's record, not in the plot's.
    town.keep_town();
    visitor.account->gold -= gold;
    plot.record.paint_stamps = std::move(all);
    answer_change(town, visitor, plot, Say::paint_ok, &Property::paint_stamps);
    return "";
}

// Takes whatever has its middle under the eraser: painted cells and sprayed stamps alike.
Refused erase_paint(Town& town, Visitor& visitor, Plot& plot, const ErasePaint& asked) {
    const std::vector<PaintPoint> points = on_the_plot(asked.paint_points.value_or(std::vector<PaintPoint>()));
    const std::vector<Cell> cells = asked.paint_cells.value_or(std::vector<Cell>());
    if (cells.size() > MOST_IN_ONE || (cells.empty() && points.empty())) return "no cells";
    const float radius = kept_radius(asked.paint_radius.value_or(PaintCatalog::SPRAY_RADIUS_DEFAULT));
    // One test for both kinds: the middle lies in a named cell, or within the radius of the
    // points. Painted cells are turned into local coordinates for it, which stamps already have.
    const auto touched = [&](Vec2 middle) {
        const Cell cell = PBC::local_to_cell({middle.x, 0, middle.y});
        return std::find(cells.begin(), cells.end(), cell) != cells.end() || PaintStrokes::distance(points, middle) <= radius;
    };
    std::erase_if(plot.record.paints, [&](const Paint& paint) {
        const Vec3 middle = PBC::cell_to_local(paint.cell_x, paint.cell_y);
        return touched({middle.x, middle.z});
    });
    // Erasing costs nothing and gives no gold back, and it is answered as done even if nothing lay
    // there.
    std::erase_if(plot.record.paint_stamps, [&](const PaintStamp& stamp) { return touched({stamp.x, stamp.z}); });
    answer_change(town, visitor, plot, Say::erase_paint_ok, &Property::paints, &Property::paint_stamps);
    return "";
}

Refused paint_building(Town& town, Visitor& visitor, Plot& plot, const PaintBuilding& asked) {
    const PaintCatalog::Paint* paint = PaintCatalog::def(asked.texture_id);
    if (!paint || !paint->foundation) return "unknown paint";
    // A place_uid above 0 decides alone; without one the building's own cell must match exactly.
    // Buildings that cannot be painted are never found.
    const auto found = std::find_if(plot.record.buildings.begin(), plot.record.buildings.end(), [&](const Building& b) {
        return BuildingCatalog::def(b.building_id).paintable &&
            (asked.place_uid > 0 ? b.place_uid == asked.place_uid : b.cell_x == asked.cell_x && b.cell_y == asked.cell_y);
    });
    if (found == plot.record.buildings.end()) return "no building here";
    // The paint that is already there costs nothing, and the request still succeeds.
    const int64_t gold = found->paint_id == paint->id ? 0 : paint->price;
    if (Refused no = can_pay(*visitor.account, gold)) return no;
    visitor.account->gold -= gold;
    found->paint_id = paint->id;
    answer_change(town, visitor, plot, Say::paint_building_ok, &Property::buildings);
    return "";
}

}  // namespace

// Ties each kind of request to its handler. A handler returns "" when it is done, else the reason
// for refusing.
void add_paint(Requests& requests) {
    requests.on(Ask::paint_ground, &paint_ground);
    requests.on(Ask::paint_spray, &paint_spray);
    requests.on(Ask::erase_paint, &erase_paint);
    requests.on(Ask::paint_building, &paint_building);
}
