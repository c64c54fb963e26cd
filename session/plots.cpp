// The mirror of the plots: what messages change in it, and how changes are told and kept.
#include "session/plots.h"

#include "base/log.h"
#include "base/time.h"
#include "rules/newspaper.h"
#include "session/connection.h"
#include "session/game_net.h"
#include "session/line.h"
#include "session/plot_cache.h"
#include "session/plot_mirror.h"
#include "session/world.h"

#include <algorithm>

namespace {

// Seconds. The first counts from the last save_due() of the same slot, the second from the last
// look at the trees.
constexpr double SAVE_INTERVAL_S = 2, TREES_EVERY_S = 1;

FieldSet only(size_t field) {
    FieldSet set;
    set.add(field);
    return set;
}

}  // namespace

Plots::Plots(GameNet& net) : _net(net), _mirror(std::make_unique<PlotMirror>()), _cache(std::make_unique<PlotCache>()) {}
// Defined here because the header only declares PlotMirror and PlotCache, and unique_ptr needs the
// full types to delete them.
Plots::~Plots() = default;

void Plots::start() {
    _net.line.on(Say::property_update, [this](AnswerPatch& news) {
        // The record goes first, so that the tile changes of the same message land on top of it.
        if (news.value.property.seen.any()) merge(news.value.property);
        apply_tiles(news.value.tile_patches);
    });
    _net.line.on(Say::tick_plot_ok, [this](AnswerPatch& news) {
        if (news.value.property.seen.any()) merge(news.value.property);
    });
    _net.line.on(Say::property_not_modified, [this](const Patch<SlotNews>& news) {
        const int slot_id = news.value.slot_id;
        if (!PlotMirror::valid(slot_id)) return;
        // The mirror holds the cached record by the time the signal goes out, while
        // property_changed for it waits for flush_changes().
        show_cached(slot_id);  // the revision that we named may have been the cache's
        property_not_modified(slot_id);
    });
    _net.line.on(Say::newspaper_ok, [this](const AnswerPatch& news) {
        news.take(&Answer::newspaper_last_read, newspaper_last_read);
        refresh_newspaper_mail();
    });
    // When this fires, sprays still waiting for an answer are taken back from the picture.
    _net.line.dropped.connect([this] { forget_sprays(); });
}

// Takes a full list of plots. Without one, only the newspaper's mark is read and everything that
// waits stays. Plots are not marked dirty here, so no property_changed follows from this call.
void Plots::apply_all(AnswerPatch& news) {
    news.take(&Answer::newspaper_last_read, newspaper_last_read);
    if (!news.has(&Answer::properties)) return;
    // What waited to be told or kept is of the old records; views look at everything anew.
    _dirty.clear();
    _save_due.clear();
    _sprayed.clear();
    _mirror->replace_all(news.value.properties);
}

// Works from the large to the small: record, single tile, tile list, tree. Each step notes its
// delta before it marks the slot dirty, because note_delta() takes a slot that isn't dirty as the
// start of a new count; the other way round, fields of an already announced change would be
// counted again.
void Plots::apply_changes(AnswerPatch& news) {
    if (news.value.property.seen.any()) merge(news.value.property);
    if (news.has(&Answer::tile_patch) && PlotMirror::valid(news.value.tile_patch.slot_id)) {
        const TileChange& change = news.value.tile_patch;
        note_delta(change.slot_id, only(property_field(&Property::tiles)));
        if (_mirror->change_tile(change)) mark_dirty(change.slot_id);
    }
    apply_tiles(news.value.tile_patches);
    if (news.has(&Answer::tree_patch) && PlotMirror::valid(news.value.tree_patch.value.slot_id)) {
        const int slot_id = news.value.tree_patch.value.slot_id;
        note_delta(slot_id, only(property_field(&Property::trees)));
        if (_mirror->change_tree(news.value.tree_patch)) mark_dirty(slot_id);
    }
}

// The first change names the slot for the whole list.
void Plots::apply_tiles(const std::vector<TileChange>& changes) {
    if (changes.empty() || !PlotMirror::valid(changes[0].slot_id)) return;
    const int slot_id = changes[0].slot_id;
    note_delta(slot_id, only(property_field(&Property::tiles)));
    const PlotMirror::Batch batch = _mirror->change_tiles(slot_id, changes);
    if (batch.announce) mark_dirty(slot_id);
    // Asks with false, since the revision we hold may well be current although a tile is missing;
    // the usual request could then be left out.
    if (batch.missing) fetch_plot(slot_id, false);
}

// Merges a record from the server and notes what it touched. A whole record goes to the disk at
// once, whoever owns the plot, without waiting for save_due().
void Plots::merge(Patch<Property>& record) {
    const int slot_id = record.value.slot_id;
    if (!PlotMirror::valid(slot_id)) return;
    const Stopwatch watch;
    const bool whole = record.has(&Property::detail_loaded) && record.value.detail_loaded;
    note_delta(slot_id, record.seen);
    _mirror->merge(record);
    // The record is read back from the mirror, as the merge has moved the lists out of the
    // message.
    if (whole) _cache->save_plot(slot_id, get_slot_property(slot_id));
    mark_dirty(slot_id);
    if (watch.ms() > 5) log_info("[patch] slot=%d merge=%.1f ms", slot_id, watch.ms());
}

// Fills a slot from the disk when its interior is not yet held; with the interior there, or
// without a readable file, nothing happens.
void Plots::show_cached(int slot_id) {
    if (!PlotMirror::valid(slot_id)) return;
    if (_mirror->holds(slot_id) && get_slot_property(slot_id).detail_loaded) return;
    std::optional<Property> cached = _cache->load_plot(slot_id);
    if (!cached) return;
    // The server's summary is newer than the disk: owner, name and state stay as it told them.
    const bool known = _mirror->holds(slot_id);
    Patch<Property> record = Patch<Property>::whole(std::move(*cached));
    if (known) {
        for (const size_t field :
             {property_field(&Property::state), property_field(&Property::owner_id), property_field(&Property::display_name),
              property_field(&Property::name_changed_at), property_field(&Property::fence_style)})
            record.seen.remove(field);
    }
    note_delta(slot_id, record.seen);
    // Goes straight to the mirror and not through Plots::merge(), which could write to the disk
    // what was just read from it.
    _mirror->merge(record);
    mark_dirty(slot_id);
}

bool Plots::is_dirty(int slot_id) const { return std::find(_dirty.begin(), _dirty.end(), slot_id) != _dirty.end(); }
// A slot stands in the list once, at the place of its first change, so it is announced once
// however often it changes.
void Plots::mark_dirty(int slot_id) {
    if (!is_dirty(slot_id)) _dirty.push_back(slot_id);
}

// Several changes before one announcement count together, or a view that updates only its trees would miss a tile.
void Plots::note_delta(int slot_id, FieldSet fields) {
    // Trees and then tiles in one frame give a delta of both, and neither is_trees_only_delta()
    // nor is_tiles_only_delta() is true. If the slot isn't dirty, the old delta was already told
    // and is overwritten.
    if (is_dirty(slot_id))
        for (size_t i = 0; i < fields.bits.size(); ++i) fields.bits[i] |= _delta[slot_id].bits[i];
    _delta[slot_id] = fields;
}

// Paced by the caller's clock, but growth is reckoned in server time, in which planted_at is
// given.
void Plots::grow_trees(double now_s) {
    if (now_s < _trees_due_s) return;
    _trees_due_s = now_s + TREES_EVERY_S;
    const double server_now = _net.world.get_server_time();
    // The list may be walked while trees grow: the slots in it are held, and writable() adds to
    // the order only for those that are not.
    for (const int slot_id : _mirror->slots()) {
        if (!_mirror->grow_trees(slot_id, server_now)) continue;
        note_delta(slot_id, only(property_field(&Property::trees)));
        mark_dirty(slot_id);
    }
}

void Plots::flush_changes() {
    if (std::exchange(_refresh_mail, false)) refresh_newspaper_mail();
    // The list is taken out first, so what listeners change while it is walked is gathered for the
    // next call.
    const std::vector<int> changed = std::exchange(_dirty, {});
    for (const int slot_id : changed) {
        if (!_mirror->holds(slot_id)) continue;
        // emplace leaves a due time that is already set, so steady changes can't put off the save.
        // Saved at 10.0 and changed at 10.5, the plot is due at 12.0, and a change at 11 doesn't
        // move that. A slot not saved before gets 0 and is due at once.
        if (is_my_slot(slot_id) && get_slot_property(slot_id).detail_loaded)
            _save_due.emplace(slot_id, _saved_at.count(slot_id) ? _saved_at[slot_id] + SAVE_INTERVAL_S : 0);
        // While this pointer is held, a write makes a copy, and the record given to the listeners
        // stays as it is.
        const PlotPtr held = plot(slot_id);  // listeners may change the plot
        property_changed(held->record);
    }
}

// Writes the plots whose time has come, or with all every one that waits. What is written is the
// state of the mirror now, not that of the change which queued it.
void Plots::save_due(double now_s, bool all) {
    for (auto it = _save_due.begin(); it != _save_due.end();) {
        if (!all && it->second > now_s) {
            ++it;
            continue;
        }
        _saved_at[it->first] = now_s;
        if (_mirror->holds(it->first)) _cache->save_plot(it->first, get_slot_property(it->first));
        it = _save_due.erase(it);
    }
}

// What waits refers to plots that the mirror no longer holds, so it goes with them. Nothing is
// announced.
void Plots::reset() {
    _mirror->clear();
    _dirty.clear();
    _save_due.clear();
    _sprayed.clear();
}

// --- Paint that the server has not confirmed ---

void Plots::apply_paint_stamps_local(int slot_id, const std::vector<PaintStamp>& stamps) {
    if (!PlotMirror::valid(slot_id) || stamps.empty()) return;
    _mirror->add_stamps(slot_id, stamps);
    note_delta(slot_id, only(property_field(&Property::paint_stamps)));
    // Noted once for each slot, however many sprays follow, so that forget_sprays() knows where to
    // look.
    if (std::find(_sprayed.begin(), _sprayed.end(), slot_id) == _sprayed.end()) _sprayed.push_back(slot_id);
    mark_dirty(slot_id);
}

void Plots::forget_sprays() {
    for (const int slot_id : std::exchange(_sprayed, {})) {
        // A whole record may have replaced the stamps in the meantime; then there is nothing to
        // drop and nothing to announce.
        if (!_mirror->drop_unconfirmed_stamps(slot_id)) continue;
        note_delta(slot_id, only(property_field(&Property::paint_stamps)));
        mark_dirty(slot_id);
    }
}

// --- What the latest change touched ---

bool Plots::only_delta(int slot_id, std::initializer_list<size_t> fields) const {
    if (!PlotMirror::valid(slot_id)) return false;
    FieldSet rest = _delta[slot_id];
    // The slot number and the detail flag say nothing about what must be redrawn, so they don't
    // count.
    rest.remove(property_field(&Property::slot_id));
    rest.remove(property_field(&Property::detail_loaded));
    // A delta with nothing else in it answers false, or a view would take it for a change of its
    // own fields. With slot_id and paints noted and both paint fields allowed, paints is left here
    // and then removed, which gives true.
    if (!rest.any()) return false;
    for (const size_t field : fields) rest.remove(field);
    return !rest.any();
}

bool Plots::is_paint_only_delta(int slot_id) const {
    return only_delta(slot_id, {property_field(&Property::paints), property_field(&Property::paint_stamps)});
}
bool Plots::is_trees_only_delta(int slot_id) const { return only_delta(slot_id, {property_field(&Property::trees)}); }
bool Plots::is_tiles_only_delta(int slot_id) const { return only_delta(slot_id, {property_field(&Property::tiles)}); }

// --- Mail: the own mailbox shows that the newspaper is unread ---

void Plots::set_plot_mail(int slot_id, bool has_mail) {
    // The signal goes out only when the state turns, so refresh_newspaper_mail() may be called as
    // often as one likes.
    if (plot_has_mail(slot_id) == has_mail) return;
    if (has_mail) _plot_mail.insert(slot_id);
    else _plot_mail.erase(slot_id);
    plot_mail_changed(slot_id, has_mail);
}

// The stock is passed as a pointer into the session's world, so the result must not be kept longer
// than that world lives.
NewspaperCatalog::World Plots::newspaper_world() const {
    const World& world = _net.world;
    return {.event = world.world_event,
            .hour = world.game_hour,
            .phase = world.world_phase,
            .online = _net.connection.online_count,
            .server_time = static_cast<int64_t>(world.get_server_time()),
            .stock = &world.market_stock};
}

void Plots::refresh_newspaper_mail() {
    const std::string edition = NewspaperCatalog::edition_id(newspaper_world());
    const int mine = my_plot_slot_id();
    // Walks a copy, because set_plot_mail() erases from _plot_mail. This also clears the mailbox
    // of a plot that is no longer ours.
    for (const int slot_id : std::set<int>(_plot_mail))
        if (slot_id != mine) set_plot_mail(slot_id, false);
    // Unread means that there is an edition and it is not the one last read. A player without a
    // plot has no mailbox to mark.
    if (mine >= 0) set_plot_mail(mine, !edition.empty() && edition != newspaper_last_read);
}

void Plots::mark_newspaper_read(const std::string& edition_id) {
    const std::string edition(trimmed(edition_id));
    if (edition.empty()) return;
    // Set before the request is sent, so the mailbox empties at once and doesn't wait for the
    // answer. An id of nothing but blanks has already been turned away.
    newspaper_last_read = edition;
    refresh_newspaper_mail();
    _net.line.send(Ask::newspaper_read, {edition});
}
