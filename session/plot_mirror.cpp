/*
 * Keeps the present version of each plot and gives every change a revision number, so that views
 * can tell which plot, list or row to rebuild. Readers share immutable versions through plot().
 * Each method that changes a plot goes through writable(), which copies the version first if
 * somebody still holds it. Messages arrive through replace_all() and merge(), which weigh whole
 * lists against the old ones, or through the smaller change methods, which touch single rows. Each
 * list has its RowMarks beside it, and their rows must stay as long as the list and in its order.
 */
#include "session/plot_mirror.h"

#include "rules/plot_grid.h"
#include "rules/trees.h"

#include <algorithm>
#include <unordered_map>

namespace {

constexpr size_t CELLS = size_t(PBC::GRID_CELLS) * PBC::GRID_CELLS;

// The ground and the other layer lie one after the other, each row by row. Cell and layer must be
// valid, since nothing is checked here.
size_t place_of(int cell_x, int cell_y, TileLayer layer) {
    return size_t(layer) * CELLS + size_t(cell_y) * PBC::GRID_CELLS + size_t(cell_x);
}

// x fills bits 0 to 15, y bits 16 to 31, and the rest starts at bit 32. The cast to 16 bits keeps
// the sign of a negative x from spilling over the other parts.
uint64_t cell_key(int x, int y, uint64_t more = 0) { return uint64_t(uint16_t(x)) | uint64_t(uint16_t(y)) << 16 | more << 32; }

// Turns a cell into a row number without a search. A plot without tiles keeps an empty index,
// which saves memory and which tile_index() answers with -1. Rows are stored as int16_t, hence the
// bound on i.
void index_tiles(HeldPlot& plot) {
    const std::vector<Tile>& tiles = plot.record.tiles;
    plot.tile_places.clear();
    if (tiles.empty()) return;
    plot.tile_places.assign(CELLS * 2, -1);
    for (size_t i = 0; i < tiles.size() && i < INT16_MAX; ++i) {
        if (!PBC::is_valid_cell(tiles[i].cell_x, tiles[i].cell_y)) continue;
        int16_t& place = plot.tile_places[place_of(tiles[i].cell_x, tiles[i].cell_y, tiles[i].layer)];
        // Of several tiles on one cell and layer the first in the list is the one found.
        if (place < 0) place = static_cast<int16_t>(i);
    }
}

}  // namespace

// Row keys tell which old row a new one continues, not whether it is equal; compare() checks the
// contents afterwards.
uint64_t row_key(const Tile& t) { return cell_key(t.cell_x, t.cell_y, uint64_t(t.layer)); }
// Equal walls stand on the four sides of a cell, and over each other.
uint64_t row_key(const Building& b) {
    if (b.place_uid) return uint64_t(b.place_uid) ^ 1ull << 63;
    // Height counts in quarter units: 2.5 gives 10, and the clamp keeps it at 200 or less, so that
    // it fits the byte above cell_y. The side goes into the bits above cell_x: cell 5 with
    // rotation 3 gives 5 + 768 = 773.
    const int side = b.rotation & 3, height = static_cast<int>(std::lround(clamp(b.pos_y, 0.0f, 50.0f) * 4));
    return cell_key((b.cell_x & 0xFF) | side << 8, (b.cell_y & 0xFF) | height << 8, b.building_id.hash);
}
uint64_t row_key(const Tree& t) { return cell_key(t.cell_x, t.cell_y); }
// Animals may share a cell, so their place in the stack belongs to the key.
uint64_t row_key(const Animal& a) { return cell_key(a.cell_x, a.cell_y, uint32_t(a.stack_idx)); }
uint64_t row_key(const Implement& i) { return uint64_t(i.place_uid); }
uint64_t row_key(const Paint& p) { return cell_key(p.cell_x, p.cell_y); }
// Unconfirmed stamps all have id 0 and so share one key. That costs at most a fresh mark, because
// a mark is only kept when the contents agree too.
uint64_t row_key(const PaintStamp& s) { return uint64_t(s.id); }

// Answers -1 for an empty index, a cell outside the grid or a cell without a tile, so callers need
// no check of their own.
int HeldPlot::tile_index(int cell_x, int cell_y, TileLayer layer) const {
    return tile_places.empty() || !PBC::is_valid_cell(cell_x, cell_y) ? -1 : tile_places[place_of(cell_x, cell_y, layer)];
}

const Tile* HeldPlot::tile_at(int cell_x, int cell_y, TileLayer layer) const {
    const int row = tile_index(cell_x, cell_y, layer);
    return row < 0 ? nullptr : &record.tiles[row];
}

// The reference is to the mirror's own slot and shows the next version after a write. Whoever
// needs one version to stay as it is must copy the pointer.
const PlotPtr& PlotMirror::plot(int slot_id) const {
    static const PlotPtr NONE = std::make_shared<HeldPlot>();
    return holds(slot_id) ? _plots[slot_id] : NONE;
}

// Slot must be valid. An unheld one gets an empty record and goes to the end of the order. Because
// a shared version is replaced by a copy, anything taken from plot() before this call may belong
// to the old version; row numbers stay right, references may not.
HeldPlot& PlotMirror::writable(int slot_id) {
    PlotPtr& plot = _plots[slot_id];
    if (!plot) {
        auto fresh = std::make_shared<HeldPlot>();
        fresh->record.slot_id = slot_id;
        plot = std::move(fresh);
        _order.push_back(slot_id);
    } else if (plot.use_count() > 1) {
        plot = std::make_shared<HeldPlot>(*plot);
    }
    return const_cast<HeldPlot&>(*plot);  // all of them are made here, and none of them const
}

// Carries old marks over to rows that are unchanged and gives the others one common fresh
// revision. Say A, B, C have marks 4, 5, 6 and now A, C come with fresh 9: A keeps 4, C is looked
// up and keeps 6, and the list gets 9 because its length differs. The marks must have one row for
// each row of the old list.
template <class Row> RowMarks PlotMirror::compare(const std::vector<Row>& was, const RowMarks& marks, const std::vector<Row>& now) {
    RowMarks result;
    const uint32_t fresh = next();
    result.rows.assign(now.size(), fresh);
    // A list mark of 0 means that the list was not yet told; even an empty one then gets a fresh
    // revision.
    bool same = was.size() == now.size() && marks.list != 0;
    // Lists mostly come in their old order; only otherwise are the old rows looked up.
    std::unordered_map<uint64_t, size_t> places;
    for (size_t i = 0; i < now.size() && !was.empty(); ++i) {
        size_t old = i;
        if (i >= was.size() || row_key(was[i]) != row_key(now[i])) {
            // The table is built at the first row out of place, once for the call. emplace keeps
            // the first of several rows with the same key.
            if (places.empty())
                for (size_t n = 0; n < was.size(); ++n) places.emplace(row_key(was[n]), n);
            const auto found = places.find(row_key(now[i]));
            if (found == places.end()) {
                same = false;
                continue;
            }
            old = found->second;
        }
        if (same_record(was[old], now[i], true)) result.rows[i] = marks.rows[old];
        else same = false;
    }
    result.list = same ? marks.list : fresh;
    return result;
}

// Compares before moving, since the old list is needed for it. The plot's own revision is left to
// the caller.
template <class Row>
void PlotMirror::replace(HeldPlot& plot, RowMarks HeldPlot::*marks, std::vector<Row> Property::*list, std::vector<Row>&& now) {
    plot.*marks = compare(plot.record.*list, plot.*marks, now);
    plot.record.*list = std::move(now);
}

// Lays a message over the held plot, field by field as far as the message names them. The lists
// are moved out, so the caller must not read them from the message afterwards; its seen set stays
// untouched.
void PlotMirror::merge(Patch<Property>& incoming) {
    Property& news = incoming.value;
    if (!valid(news.slot_id)) return;
    // Must be asked before writable(), which makes the slot held.
    const bool known = holds(news.slot_id);
    HeldPlot& plot = writable(news.slot_id);
    FieldSet seen = incoming.seen;
    const bool whole = incoming.has(&Property::detail_loaded) && news.detail_loaded;
    // A summary must not turn a detailed plot back into a stub.
    if (known && plot.record.detail_loaded && !news.detail_loaded) seen.remove(property_field(&Property::detail_loaded));
    // The interior stays as old as it is, whatever revision a summary names.
    if (known && plot.record.detail_loaded && !whole) seen.remove(property_field(&Property::revision));

    // A record with its interior says so of every list; one without leaves them as they are.
    const auto take = [&](RowMarks HeldPlot::*marks, auto list, bool emptied) {
        const size_t field = property_field(list);
        // A list is replaced when it is named, when a whole record leaves it out and so means it
        // empty, or when the plot is new, which gives every list its first mark. Implements are
        // the exception: a whole record that leaves them out keeps the held ones.
        if (seen.has(field) || (whole && emptied) || !known) replace(plot, marks, list, std::move(news.*list));
        // Without this, apply_seen below would work on the list that has just been moved from.
        seen.remove(field);
    };
    const uint32_t tiles_before = plot.tiles.list;
    take(&HeldPlot::tiles, &Property::tiles, true);
    if (plot.tiles.list != tiles_before) index_tiles(plot);
    take(&HeldPlot::buildings, &Property::buildings, true);
    take(&HeldPlot::trees, &Property::trees, true);
    take(&HeldPlot::animals, &Property::animals, true);
    take(&HeldPlot::implements, &Property::implements, false);
    take(&HeldPlot::paints, &Property::paints, true);
    take(&HeldPlot::paint_stamps, &Property::paint_stamps, true);

    if (incoming.has(&Property::stored) || (known && whole)) {
        plot.stored_known = true;
        seen.add(property_field(&Property::stored));
    }
    // For a known plot both amounts are taken from the message even if it doesn't name them.
    if (known) {
        seen.add(property_field(&Property::silo_used));
        seen.add(property_field(&Property::storage_used));
    }
    if (apply_seen(record_type<Property>(), &news, seen, &plot.record) || !known) plot.rest = next();
    // Moves with each merge, even if no field differs; the marks of the lists and of the rest tell
    // what did.
    plot.revision = next();
}

// Builds the town anew: plots that are not among the records are gone, and one told only in
// summary loses the interior it had. Each record is merged into an empty plot, then its lists are
// compared with the old version to win back their marks.
void PlotMirror::replace_all(std::vector<Patch<Property>>& records) {
    const auto old = std::move(_plots);
    _plots = {};
    _order.clear();
    for (Patch<Property>& record : records) {
        const int slot_id = record.value.slot_id;
        if (!valid(slot_id)) continue;
        // Emptying the slot makes merge() treat the later record as new, so nothing of the earlier
        // one shines through, and its place in the order is the later one.
        if (holds(slot_id)) {  // told twice: the later one counts
            _plots[slot_id] = nullptr;
            std::erase(_order, slot_id);
        }
        merge(record);
        if (!old[slot_id]) continue;
        // Rows that look as before keep their revisions, so that views have nothing to rebuild.
        HeldPlot& plot = writable(slot_id);
        const HeldPlot& was = *old[slot_id];
        const auto keep = [&](RowMarks HeldPlot::*marks, auto list) {
            plot.*marks = compare(was.record.*list, was.*marks, plot.record.*list);
        };
        keep(&HeldPlot::tiles, &Property::tiles);
        keep(&HeldPlot::buildings, &Property::buildings);
        keep(&HeldPlot::trees, &Property::trees);
        keep(&HeldPlot::animals, &Property::animals);
        keep(&HeldPlot::implements, &Property::implements);
        keep(&HeldPlot::paints, &Property::paints);
        keep(&HeldPlot::paint_stamps, &Property::paint_stamps);
    }
}

// The revision counter runs on, so a plot that comes later can't repeat a number that a view
// remembers.
void PlotMirror::clear() {
    _plots = {};
    _order.clear();
}

// Gives plot, list and row the same new number. The row must already have its mark; whoever
// appends a row pushes a 0 first.
void PlotMirror::touch(HeldPlot& plot, RowMarks& marks, size_t row) {
    plot.revision = marks.list = next();
    marks.rows[row] = marks.list;
}

void PlotMirror::put_tile(HeldPlot& plot, const TileChange& change, int row) {
    Tile& tile = plot.record.tiles[row];
    // A change without a tile id concerns the crop only and leaves the ground as it is.
    const Id tile_id = change.tile_id ? change.tile_id : tile.tile_id;
    if (tile.tile_id == tile_id && tile.crop_type == change.crop_type && tile.crop_stage == change.crop_stage &&
        tile.planted_at == change.planted_at)
        return;
    tile.tile_id = tile_id;
    tile.crop_type = change.crop_type;
    tile.crop_stage = change.crop_stage;
    tile.planted_at = change.planted_at;
    touch(plot, plot.tiles, row);
}

// The tile id is cleared so that put_tile() changes only the crop. True means the cell is known,
// even if the crop was already as told.
bool PlotMirror::change_tile(const TileChange& change) {
    const int row = plot(change.slot_id)->tile_index(change.cell_x, change.cell_y, TileLayer::ground);
    if (row < 0) return false;
    TileChange crop = change;
    crop.tile_id = {};
    put_tile(writable(change.slot_id), crop, row);
    return true;
}

// All changes go to slot_id, whatever slot they name themselves. A cell without a ground tile gets
// a new one if the change brings a tile id; else it is reported as missing.
PlotMirror::Batch PlotMirror::change_tiles(int slot_id, const std::vector<TileChange>& changes) {
    // A stub has no tiles to change; they come with its detail.
    if (!holds(slot_id) || !plot(slot_id)->record.detail_loaded) return {};
    HeldPlot& plot = writable(slot_id);
    Batch batch{.announce = true};
    for (const TileChange& change : changes) {
        const int row = plot.tile_index(change.cell_x, change.cell_y, TileLayer::ground);
        if (row >= 0) {
            put_tile(plot, change, row);
        } else if (!change.tile_id || !PBC::is_valid_cell(change.cell_x, change.cell_y) || plot.record.tiles.size() >= INT16_MAX) {
            batch.missing = true;
        } else {
            if (plot.tile_places.empty()) plot.tile_places.assign(CELLS * 2, -1);
            const size_t at = plot.record.tiles.size();
            plot.record.tiles.push_back({.cell_x = change.cell_x,
                                         .cell_y = change.cell_y,
                                         .tile_id = change.tile_id,
                                         .crop_type = change.crop_type,
                                         .crop_stage = change.crop_stage,
                                         .planted_at = change.planted_at});
            plot.tiles.rows.push_back(0);
            // Indexed at once, so that a later change of the same batch finds this tile instead of
            // adding a second. With 120 tiles before, the new one is row 120.
            plot.tile_places[place_of(change.cell_x, change.cell_y, TileLayer::ground)] = static_cast<int16_t>(at);
            touch(plot, plot.tiles, at);
        }
    }
    return batch;
}

// Removing a tree that isn't there counts as done and answers true. An unknown cell gets a new
// tree, and change.take then fills in the fields.
bool PlotMirror::change_tree(const Patch<TreeChange>& change) {
    const TreeChange& news = change.value;
    if (!holds(news.slot_id) || !plot(news.slot_id)->record.detail_loaded) return false;
    HeldPlot& plot = writable(news.slot_id);
    std::vector<Tree>& trees = plot.record.trees;
    auto tree = std::find_if(trees.begin(), trees.end(), [&](const Tree& t) { return t.cell_x == news.cell_x && t.cell_y == news.cell_y; });
    if (news.remove) {
        if (tree == trees.end()) return true;
        // The mark goes first, because its place is reckoned from the iterator, which the erase of
        // the tree makes invalid.
        plot.trees.rows.erase(plot.trees.rows.begin() + (tree - trees.begin()));
        trees.erase(tree);
        plot.revision = plot.trees.list = next();
        return true;
    }
    if (tree == trees.end()) {
        if (!PBC::is_valid_cell(news.cell_x, news.cell_y)) return false;
        trees.push_back({.cell_x = news.cell_x, .cell_y = news.cell_y});
        plot.trees.rows.push_back(0);
        // push_back may have moved the list, so the iterator is taken anew.
        tree = trees.end() - 1;
    }
    change.take(&TreeChange::stage, tree->stage);
    change.take(&TreeChange::tree_kind, tree->tree_kind);
    change.take(&TreeChange::planted_at, tree->planted_at);
    change.take(&TreeChange::wood_left, tree->wood_left);
    change.take(&TreeChange::last_collect_at, tree->last_collect_at);
    touch(plot, plot.trees, tree - trees.begin());
    return true;
}

bool PlotMirror::grow_trees(int slot_id, double now) {
    bool grew = false;
    // The plot is asked for anew in each round, since writable() may have put a copy in its place.
    // A plot where nothing grows is not copied.
    for (size_t i = 0; i < plot(slot_id)->record.trees.size(); ++i) {
        const Tree& tree = plot(slot_id)->record.trees[i];
        if (tree.stage == TreeStage::mature || tree.planted_at <= 0) continue;
        const TreeStage stage = TreeCatalog::stage_for_elapsed(now - static_cast<double>(tree.planted_at), tree.tree_kind);
        // Stages only go up here; a clock that lags behind the server's word can't shrink a tree.
        if (stage <= tree.stage) continue;
        HeldPlot& grown = writable(slot_id);
        grown.record.trees[i].stage = stage;
        touch(grown, grown.trees, i);
        grew = true;
    }
    return grew;
}

void PlotMirror::add_stamps(int slot_id, const std::vector<PaintStamp>& stamps) {
    if (!valid(slot_id) || stamps.empty()) return;
    HeldPlot& plot = writable(slot_id);
    for (PaintStamp stamp : stamps) {
        // Id 0 is the sign of unconfirmed paint by which drop_unconfirmed_stamps() finds it. The
        // stamp is a copy, so the caller's list keeps its ids.
        stamp.id = 0;
        plot.record.paint_stamps.push_back(stamp);
        plot.paint_stamps.rows.push_back(0);
        touch(plot, plot.paint_stamps, plot.record.paint_stamps.size() - 1);
    }
}

bool PlotMirror::drop_unconfirmed_stamps(int slot_id) {
    const auto unconfirmed = [](const PaintStamp& stamp) { return stamp.id == 0; };
    const std::vector<PaintStamp>& held = plot(slot_id)->record.paint_stamps;
    if (std::none_of(held.begin(), held.end(), unconfirmed)) return false;
    HeldPlot& plot = writable(slot_id);
    // Filtered in a copy, because replace() needs the old list to compare with. From ids 7, 0, 9
    // remain 7 and 9, both with their marks, while the list gets a new one.
    std::vector<PaintStamp> confirmed = plot.record.paint_stamps;
    std::erase_if(confirmed, unconfirmed);
    replace(plot, &HeldPlot::paint_stamps, &Property::paint_stamps, std::move(confirmed));
    plot.revision = next();
    return true;
}
