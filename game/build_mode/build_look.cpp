/*
 * Works out on each look what the pointer means for the tool in hand, and shows it as a ghost with
 * a hint. look() clears the last answer, sends a ray from the pointer and then takes one of two
 * ways: what is to be taken or painted goes through look_for_thing() and show_pick(), what is to
 * be set down through look_for_room(), show_at() and tell_of(). They share _spot, _pick, _hint and
 * _warns, which hold for one look and are read by the panel's texts. The order counts: the ghost
 * has to be placed before its bounds are measured, and a later warning replaces an earlier one.
 */
#include "base/flat.h"
#include "engine/gui/gui.h"
#include "game/build_mode/build_catalog.h"
#include "game/build_mode/build_mode.h"
#include "game/build_mode/build_pointer.h"
#include "game/build_mode/outward_arrow.h"
#include "game/build_mode/sight.h"
#include "game/build_mode/truck_ring.h"
#include "game/build_mode/way_up.h"
#include "game/buildings/standing.h"
#include "game/common/session_service.h"
#include "game/player/local_player.h"
#include "game/plots/farm_plots.h"
#include "game/plots/placement_ghost.h"
#include "rules/building_diy.h"
#include "rules/building_doors.h"
#include "rules/error_texts.h"
#include "rules/own_player.h"
#include "rules/plot_expansion.h"
#include "rules/plot_queries.h"

#include <algorithm>
#include <utility>

// What the pointer means now, and what is shown of it.

constexpr float GROUND_PLAN = 0.06f, STILL_PX = 4;
// UNSEEN is a mark of this code's own, which why_not() turns into words before the text reaches
// ErrorI18n. NOT_INDOORS has no such case and is translated like the other refusals.
constexpr const char *UNSEEN = "unseen", *NOT_INDOORS = "va fuera de las casas listas";
constexpr std::string_view NOT_IN_BAG = "no tienes ese item";

// Left out are pieces of the kit, doors and whatever needs a frame: those belong at a wall, so a
// spot covered by the house is no mistake for them. tell_of() asks this before it refuses such a
// spot.
static bool is_small_decor(const BuildChoice& what) {
    if (what.kind != ThumbKind::building) return false;
    const BuildingDef& def = BuildingCatalog::def(what.item);
    return def.role == BuildingRole::decor && def.kit_piece == KitPiece::none && !def.house_door && !def.requires_door_frame;
}

// It stands anywhere on the plot, but not in a house that was bought whole.
static bool stays_outdoors(const BuildChoice& what) {
    // Things bound to a grid are ruled out first. What has no collision is left out as well, since
    // it can't get in the way of a house's walls.
    if (!what.is_free()) return false;
    const BuildingDef& def = BuildingCatalog::def(what.item);
    return !(def.place_zones & ZONE_HOUSE_INTERIOR) && def.kit_piece == KitPiece::none && !def.house_door && !def.requires_door_frame &&
        def.collision != BuildingCollision::none;
}

// The server has one word for closed land and for what needs a higher level.
Text BuildMode::why_not(const BuildSpot& spot) {
    // Turns the rule's refusal into advice that fits the place. The general cases of land come
    // first, then those that depend on what is held, and whatever is left over is translated as it
    // stands.
    const bool closed = !PlotExpansion::is_cell_unlocked(_deeds->plot(), spot.cell.cell_x, spot.cell.cell_y);
    // For a seed the refusal means closed land only if the cell is closed; on an open cell it
    // speaks of the seed's own level and goes on to the translation below. Having none in the bag
    // also gives way to closed land, because buying one would not help there.
    const bool closed_land = (spot.fits.why_not == std::string_view("aún no desbloqueada") && (closed || held().kind != ThumbKind::seed)) ||
        (spot.fits.why_not == NOT_IN_BAG && closed);
    if (closed_land) {
        // A level of 0 means that there is none to name, and the text without a number is used.
        const int from_level = PlotExpansion::land_from_level(_deeds->plot(), game_net(this).me);
        return from_level ? Text("ui.build.closed_until", {from_level}) : Text("ui.build.closed_land");
    }
    if (spot.fits.why_not == UNSEEN) return "ui.build.go_there";
    // The rule asks for a warehouse, but one stands on the plot already. So the thing has to go
    // into it, and telling him to build one would mislead.
    if (spot.fits.why_not == std::string_view("necesitas un almacén") && PlotQueries::has_building(_deeds->plot(), BuildingRole::warehouse))
        return "ui.build.into_warehouse";
    if (spot.fits.why_not == std::string_view("acercá al marco de la puerta") && held().kind == ThumbKind::building) {
        const BuildingCatalog::Buildings buildings = _deeds->plot().buildings;
        // Either sign is enough: a door socket of a bought house within 0.1 of the spot, or a spot
        // inside such a house's room. The wooden door is then the answer, before a missing frame
        // is thought of.
        const bool in_bought = BuildingCatalog::nearest_house_door_socket(buildings, spot.position, 0.1f) ||
            BuildingCatalog::bought_room(buildings, spot.position);
        if (in_bought) return "ui.build.wooden_door";
        if (BuildingCatalog::def(held().item).house_door) return "ui.build.frame_first";
    }
    if (held().kind == ThumbKind::implement && spot.fits.why_not == std::string_view("espacio ocupado")) return "ui.build.in_implement";
    // The cell counts as taken, but what lies there is a ground tile. He is told of that instead
    // of being left to look for a thing in the way.
    if (held().kind == ThumbKind::seed && spot.fits.why_not == std::string_view("espacio ocupado") &&
        PlotQueries::get_tile_layer(_deeds->plot(), spot.cell.cell_x, spot.cell.cell_y, TileLayer::ground))
        return "ui.build.tree_on_grass";
    if (spot.fits.why_not == std::string_view("coloca el animal dentro de un corral construido") ||
        spot.fits.why_not == std::string_view("este edificio no acepta ese animal")) {
        const Text home = wants_home();
        return home.empty() ? Text("ui.build.into_home", {BuildCatalog::home_of(held().item)}) : home;
    }
    return ErrorI18n::text(spot.fits.why_not);
}

// Empty means that nothing is missing: the choice is no animal, or a building that accepts it
// already stands. Otherwise the bag decides whether he is told to set up the home he carries or
// that he has none. Lines with an amount of 0 don't count as carried.
Text BuildMode::wants_home() const {
    if (_choice.kind != ThumbKind::animal) return {};
    const auto takes_it = [this](Id building) { return BuildingCatalog::accepts_animal(building, _choice.item); };
    const std::vector<Building>& built = _deeds->plot().buildings;
    if (std::any_of(built.begin(), built.end(), [&](const Building& one) { return takes_it(one.building_id); })) return {};
    const std::span<const ItemLine> bag = _deeds->player().inventory;
    const bool carried = std::any_of(bag.begin(), bag.end(), [&](const ItemLine& line) { return line.qty > 0 && takes_it(line.item_id); });
    return {carried ? "ui.build.home_in_bag" : "ui.build.no_home", {BuildCatalog::home_of(_choice.item)}};
}

// Both halves are needed: without _laid, a thing he never had would count as used up as well.
// look_for_room() uses this to hide the ghost instead of complaining right after the last one was
// set.
bool BuildMode::used_up() const { return _laid == held().item && !Placement::has_place_stock(_deeds->player(), held().item); }

// Who went upstairs builds there, not below his feet; who came down again, in the room that he is in.
void BuildMode::follow_feet() {
    // Positions on a plot are counted from its origin, so the origin is taken off before the
    // stories are asked for.
    const Vec3 feet = _player->position() - game_net(this).plot_origin(_slot);
    _highest_story = ::highest_story(_deeds->plot(), feet);
    // The story follows his feet only at the moment they change floors. Going from 0 to 1 sets it
    // to 1; if he then picks another story by hand, it stays while he walks about on the same
    // floor.
    if (const int underfoot = story_underfoot(_deeds->plot(), feet); std::exchange(_underfoot, underfoot) != underfoot)
        _story = _carried_story = underfoot;
    // The highest story may have sunk, for instance after a floor was taken away, and a story
    // above it could not be built on.
    _story = std::min(_story, _highest_story);
    _far_from_house = _highest_story == 0 && BuildingCatalog::diy_max_working_story(_deeds->plot().buildings) > 0;
}

// Whoever takes things away or up goes on where he has just built; else he is on a floor.
float BuildMode::view_rise() {
    static const BuildChoice ON_FLOOR{.kind = ThumbKind::building, .item = id("building_cozy_floor_01")};
    BuildPlace here = place();
    // Measured before here.story is overwritten, because what is carried goes by the story that
    // place() gave it. The greater of the two heights wins, so neither the thing in hand nor the
    // working story is hidden by a ceiling.
    const float carried = carries() ? height_over_ceiling(_in_hand, here) : 0;
    here.story = _story;
    return std::max(carried, height_over_ceiling(_tool == BuildTool::place || _keeps_view ? _choice : ON_FLOOR, here));
}

// What was taken up stays in its place, to be turned there, until the pointer moves. Then the pieces of a house go where that
// is, as new ones do, and so does what is taller than he is: held by its roof, a house would stand at his feet while he points
// far ahead.
void BuildMode::hold_in_place() {
    if (!_taken_at) return;
    // A hand's tremor of up to 4 pixels doesn't count as a move. Once the pointer has gone
    // further, _taken_at is cleared, and coming back to the same pixel does not bring the hold
    // back.
    const bool stays = carries() && glm::distance(*_taken_at, _pointer->pixel()) <= STILL_PX;
    const bool tall = _ghost->bounds().size().y > _player->height();
    if (stays) _grip = grip_of(*_deeds->in_hand());
    else if (tall || BuildingCatalog::def(_in_hand.item).kit_piece != KitPiece::none) _grip = Vec2(0);
    if (!stays) _taken_at.reset();
}

// Runs the whole search anew, so nothing from the last look may be left over. The feet and the
// camera come first, because the ray is to be sent from the view that belongs to this story.
void BuildMode::look() {
    follow_feet();
    _player->camera().look_from_above(view_rise());
    // show_pick() multiplies the scale it finds by a little less than 1. Without this reset the
    // ghost over an animal or a tile would shrink further with each look.
    _ghost_place->set_scale(1);
    _spot.reset();
    _pick = {};
    _hint = {};
    _warns = false;
    hold_in_place();
    const auto ray = _ghost_on ? this->ray() : std::nullopt;
    const bool paints = this->paints();
    const auto ground = ray ? ray->ground() : std::nullopt;
    const std::optional<Vec2> at = ground ? std::optional(Vec2(ground->x, ground->z)) : std::nullopt;
    _brush->show(paints ? at : std::nullopt, _slot, _choice.item, _tool == BuildTool::remove);
    // Paint goes down only while a stroke is on and the pointer meets the ground; at the sky the
    // stroke just pauses.
    if (_brush->painting() && at) _brush->stroke(*at);
    // Without a ray, what is carried still has to be seen somewhere, so it is shown where it was
    // taken up.
    if (!ray && carries()) return show_at(old_spot(), true);
    // The cell and spray brushes have already shown their mark on the ground and need no ghost.
    // The foundation brush goes on, because it paints a building, and that has to be found first.
    if (!ray || (paints && _brush->settings.tool != PaintCatalog::Tool::foundation)) return _ghost_place->set_visible(false);

    const bool takes = paints || _tool == BuildTool::remove || (_tool == BuildTool::move && !carries());
    return takes ? look_for_thing(*ray) : look_for_room(*ray);
}

void BuildMode::look_for_thing(const BuildRay& ray) {
    const Vec3 origin = game_net(this).plot_origin(_slot);
    const bool paints = this->paints();
    // _pick is still empty here, so show_pick() only hides the ghost and returns before it touches
    // the hint. The warning just given stays.
    if (!paints && Sight::implement_ahead(*_player, origin, ray)) {
        warn("ui.build.implement_stays");
        return show_pick(_pick);
    }
    const Building* aimed = Sight::building_ahead(*_player, _deeds->plot(), origin, ray);
    _pick = _tool == BuildTool::remove
        ? pick_to_delete(ray, _deeds->plot(), aimed, Sight::animal_near(*_player, _deeds->plot(), origin, ray))
        : pick_building(ray, _deeds->plot(), aimed);
    // Fresh paint is seen as it is.
    if (const Building* b = paints ? _pick.building() : nullptr) {
        // Three reasons leave nothing to paint: the building takes no paint, its sides are hidden,
        // or it has this very paint already. Only the hidden sides are worth a warning.
        const bool takes_paint = BuildingCatalog::def(b->building_id).paintable;
        const bool hidden = takes_paint && !shows_sides(*b, _deeds->plot().buildings);
        if (hidden) warn("ui.build.hidden_sides");
        if (hidden || !takes_paint || b->paint_id == _choice.item) _pick = {};
    }
    // Nothing can be taken here, but there may be something that looks as if it could. If there is
    // a reason why it stays, he reads it.
    if (!paints && !_pick)
        if (const Text why = stays_there(ray, _deeds->plot()); !why.empty()) warn(why);
    show_pick(_pick);
}

void BuildMode::look_for_room(const BuildRay& ray) {
    const Vec3 origin = game_net(this).plot_origin(_slot);
    const BuildChoice& what = held();
    BuildPlace where = place();
    // Only an animal goes by the building under the pointer, since its home has to accept it. For
    // the rest, aimed stays as place() gave it.
    if (what.kind == ThumbKind::animal) where.aimed = Sight::building_ahead(*_player, _deeds->plot(), origin, ray, true);
    // What was just taken up and neither turned nor lifted is still where it was, so its old spot
    // is used and no search could shift it. hold_in_place() keeps _taken_at only while something
    // is carried, and old_spot() relies on that.
    const bool untouched = _taken_at && !_in_hand.turned && _in_hand.lift <= 0;
    _spot = untouched ? old_spot() : find_spot(what, ray, where);
    // There is no spot at all, so there is no place to show a new piece. One that is carried goes
    // back to its old spot, marked as not fitting.
    if (!_spot) {
        warn(ErrorI18n::text("fuera de la parcela"));
        return carries() ? show_at(old_spot(), false) : _ghost_place->set_visible(false);
    }
    // What was just done here is no fault, though the same can't be done again.
    if (std::exchange(_answered, false)) _done_at = _spot->position;  // the pointer is where it pressed the button
    // The mark of the last deed holds within 0.05 of where it was done. A spot 0.2 further on
    // clears it, and refusals are told again.
    if (_done_at && glm::distance(*_done_at, _spot->position) > 0.05f) _done_at.reset();
    if (!_spot->fits && (_done_at || used_up())) return _ghost_place->set_visible(false);
    // What he doesn't have is told by the line that says where it is sold.
    if (!_spot->fits && _spot->fits.why_not != NOT_IN_BAG) warn(why_not(*_spot));
    if (const Text doubt = doubt_about(*_spot); !doubt.empty()) warn(doubt);
    // The doubt has to be known by now, because show_at() colours a fitting ghost by _warns. It
    // also has to come before tell_of(), which measures the ghost where it stands.
    show_at(*_spot, _spot->fits);
    tell_of(*_spot);
}

// It may be built so, but hardly anybody wants it.
Text BuildMode::doubt_about(const BuildSpot& spot) const {
    // Doubts are for buildings that the rules let through; a spot that is refused has its own
    // reason already. The first doubt found is the one told, and an empty text means none.
    if (!spot.fits) return {};
    if (held().kind != ThumbKind::building) return {};
    const BuildingCatalog::Buildings buildings = _deeds->plot().buildings;
    if (spot.half_in_air) return "ui.build.half_in_air";
    if (ends_at_ceiling(spot.record, buildings)) return "ui.build.ends_at_ceiling";
    if (begins_at_wall(spot.record, buildings)) return "ui.build.first_step";
    if (leads_nowhere(spot.record, buildings)) return "ui.build.last_step";
    if (closes_stairs(spot.record, buildings)) return "ui.build.closes_stairs";
    const bool frame = BuildingCatalog::def(held().item).kit_piece == KitPiece::door_frame;
    if (frame && !BuildingCatalog::nearest_cozy_frame_wall_socket(buildings, spot.position)) return "ui.build.loose_frame";
    return closed_above(spot.record, buildings) ? Text("ui.build.closed_above") : Text();
}

// What he should know of a place before he clicks.
void BuildMode::tell_of(const BuildSpot& spot) {
    const BuildChoice& what = held();
    // Taken from the ghost as show_at() has just placed it, in the world's coordinates and not the
    // plot's.
    const Box3 body = _ghost->bounds();
    // Who looks in through its door sees as little.
    const bool large = what.kind == ThumbKind::building && BuildingCatalog::needs_place_anchor_warning(what.item);
    const bool around = _ghost->surrounds(_player->camera().world_position()) ||
        (large && body.contains(_player->position() + Vec3(0, _player->height() / 2, 0)));
    const bool stairs = what.kind == ThumbKind::building && BuildingCatalog::def(what.item).role == BuildingRole::stairs;
    const bool from_room = stays_outdoors(what) &&
        BuildingCatalog::bought_room(_deeds->plot().buildings, _player->position() - game_net(this).plot_origin(_slot));
    // The spot passed in is _spot itself, so refuse_spot() changes spot.fits too. The tests below
    // then see a refused spot and don't put a friendly hint over the warning. A thing set back
    // where it stood is spared.
    if (spot.fits && !stands_as_before(spot) && meets_house(body)) refuse_spot(from_room ? NOT_INDOORS : "espacio ocupado");
    // Half the height is enough: of a thing from 0 to 3 high, the part up to 1.5 has to be in the
    // picture.
    const Box3 foot{body.low, {body.high.x, lerp(body.low.y, body.high.y, 0.5f), body.high.z}};  // a tall thing may leave it above
    const bool in_picture = Sight::in_picture(*_player, foot);
    if (spot.fits && _warns) {
        // That comes first.
    } else if (around && spot.fits) {
        _hint = "ui.build.around_you";
    } else if (!in_picture) {
        // Where the spot was refused, the reason is kept and wrapped in words saying that the
        // place is out of sight, so he learns both.
        if (spot.fits) _hint = "ui.build.out_of_view";
        else if (_warns) warn({"ui.build.unseen", {Text(_hint)}});
    } else if (const Sight::Cover cover = Sight::cover_of(*_player, body); cover != Sight::Cover::none) {
        // He points at the house's wall: the pot would stand in the grass behind it.
        if (spot.fits && cover == Sight::Cover::house && (from_room || is_small_decor(what))) refuse_spot(from_room ? NOT_INDOORS : UNSEEN);
        else if (spot.fits && what.kind != ThumbKind::animal) _hint = "ui.build.hidden";
        else if (stairs && !what.is_free()) warn("ui.build.other_side");
    } else if (spot.fits && stairs && BuildingCatalog::def(what.item).requires_diy_support) {
        _hint = "ui.build.indoor_stairs";
    } else if (spot.fits && what.kind == ThumbKind::building && BuildingCatalog::is_diy_floor(what.item) &&
               BuildingCatalog::diy_foundation_y_at(_deeds->plot().buildings, xz(spot.position)) < 0) {
        _hint = "ui.build.floor_on_grass";  // nothing can be put under it later
    }
    // Last of all, because refuse_spot() shows the ghost again and would set its scale back. A
    // thing 3 high is pressed to 0.18 and raised by OVER_SOIL_M so that the soil doesn't cover it.
    if (around) {  // whole, it would veil everything: its ground plan shows the place
        _ghost_place->set_scale({1, GROUND_PLAN, 1});
        _ghost_place->set_position(game_net(this).plot_origin(_slot) + spot.position + Vec3(0, OVER_SOIL_M, 0));
    }
}

// The body comes in the world's coordinates and the houses are kept in the plot's, so both corners
// are moved by the origin before they are compared.
bool BuildMode::meets_house(const Box3& body) const {
    const Vec3 origin = game_net(this).plot_origin(_slot);
    return stays_outdoors(held()) &&
        BuildingCatalog::reaches_into_bought(_deeds->plot().buildings, {body.low - origin, body.high - origin});
}

// What no rule forbids, but nobody wants.
void BuildMode::refuse_spot(const char* why_not) {
    // The refusal is written into the spot first, because why_not() reads it from there. The ghost
    // is then drawn again, as it was already shown as fitting.
    _spot->fits = why_not;
    warn(this->why_not(*_spot));
    show_at(*_spot, false);
}

// Needs something in hand, as the record is read without a test. Position, yaw and story are
// worked out anew from the record and the plot as it is now.
BuildSpot BuildMode::old_spot() const {
    const Building& was = *_deeds->in_hand();
    const Property& plot = _deeds->plot();
    const Standing stood = where_it_stands(was, plot.buildings, plot.tiles);
    return {.position = stood.position,
            .yaw = stood.yaw,
            .story = stood.story,
            .taller = stood.taller,
            .cell = {was.cell_x, was.cell_y},
            .record = was};
}

void BuildMode::show_at(const BuildSpot& spot, bool fits) {
    // The last argument marks a spot that fits but has a doubt against it. It can't be set
    // together with a refusal.
    _ghost->show(held().kind, held().item, fits, spot.story, fits && _warns);
    _outward->show_for(held().item);
    _truck_ring->show_for(held().item);
    _ghost_place->set_position(game_net(this).plot_origin(_slot) + spot.position);
    _ghost_place->set_yaw(spot.yaw);
    _ghost_place->set_scale({1, spot.taller, 1});
    _ghost_place->set_visible(true);
}

void BuildMode::warn(Text why) {
    _hint = std::move(why);
    _warns = true;
}

// Where it stands, in the colours of what a click does.
void BuildMode::show_pick(const BuildPick& pick) {
    const Property& plot = _deeds->plot();
    // The reason why the picked thing can't be taken, empty if it can. While placing or painting
    // nothing is taken away, so it isn't asked for.
    const Text held = _tool == BuildTool::place ? Text() : held_down_by(plot, pick);
    Vec3 at(0);
    float yaw = 0;
    _ghost_place->set_visible(bool(pick));
    _outward->set_visible(false);
    _truck_ring->set_visible(false);
    if (const Building* building = pick.building()) {
        // The plot's own record is looked up and preferred for working out where the building
        // stands. If none matches, the picked one serves.
        const auto own = std::find_if(plot.buildings.begin(), plot.buildings.end(),
                                      [&](const Building& b) { return same_record(b, *building); });
        const Standing stands = where_it_stands(own == plot.buildings.end() ? *building : *own, plot.buildings, plot.tiles);
        at = stands.position;
        yaw = stands.yaw;
        _ghost_place->set_scale({1, stands.taller, 1});
        _ghost->show(ThumbKind::building, building->building_id, held.empty(), stands.story);
    } else if (const Animal* animal = pick.animal()) {
        if (const FarmPlots* farms = FarmPlots::of(this)) at = farms->place_of(_slot, *animal) - game_net(this).plot_origin(_slot);
        at.y = PBC::PLOT_SURFACE_Y;
        _ghost->show(ThumbKind::animal, animal->animal_id, true);
    } else if (const Tile* tile = pick.tile()) {
        at = PBC::cell_to_local(tile->cell_x, tile->cell_y);
        if (tile->layer == TileLayer::wall) at.y = PBC::wall_base_y(plot.tiles, tile->cell_x, tile->cell_y);
        // The rotation counts quarter turns: 3 gives 270 degrees.
        yaw = radians(static_cast<float>(tile->rotation) * 90);
        _ghost->show(ThumbKind::tile, tile->tile_id, held.empty());
    }
    // The same to the eye, but a little before the thing itself: from afar the two would show in stripes.
    constexpr float NEARER_M = 0.04f;
    const Vec3 eye = _player->camera().world_position(), there = game_net(this).plot_origin(_slot) + at;
    // At 8 from the eye the share is 1 - 0.04 / 8 = 0.995. Position and scale shrink by the same
    // share towards the eye, so the picture stays the same. The distance counts as at least 1,
    // which keeps the share from falling below 0.96 and spares a division by zero.
    const float share = 1 - NEARER_M / std::max(glm::distance(eye, there), 1.0f);
    _ghost_place->set_position(lerp(eye, there, share));
    _ghost_place->set_scale(_ghost_place->scale() * share);
    _ghost_place->set_yaw(yaw);
    if (!pick) return;
    if (_ghost->surrounds(_player->camera().world_position())) _ghost_place->set_visible(false);  // the words say it
    // What holds the thing down comes before what a click would do, since the click won't do it.
    // While painting none of these lines applies, and the hint is left as it was.
    if (!held.empty()) warn(held);
    else if (_tool == BuildTool::remove && pick.animal()) warn({"ui.build.takes_animal", {pick.name()}});  // it does not come back
    else if (_tool == BuildTool::remove) _hint = {"ui.build.takes", {pick.name()}};
    else if (_tool == BuildTool::move) _hint = {"ui.build.lifts", {pick.name()}};
}
