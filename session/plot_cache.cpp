/*
 * Keeps plots on disk, one compressed JSON file per slot, so that a known revision need not be
 * sent again. save_plot writes in a background job noted in _writing; settle waits for that job
 * and only then records the revision, which is why reading, asking and saving again all settle the
 * slot first. _revisions holds what is known for the current world, and set_world empties it.
 */
#include "session/plot_cache.h"

#include "base/compress.h"
#include "base/files.h"
#include "base/json.h"
#include "base/log.h"
#include "base/time.h"
#include "session/plot_mirror.h"

#include <algorithm>

struct CachedPlot {
    int32_t version = 0, slot_id = -1;
    std::string server;  // the world that counts the revisions
    int64_t revision = 0;
    double saved_at = 0;
    Property property;
};
TB_RECORD(CachedPlot);
TB_FIELDS(CachedPlot, TB_FIELD(version), TB_FIELD(slot_id), TB_FIELD(server), TB_FIELD(revision), TB_FIELD(saved_at), TB_FIELD(property))

namespace {

constexpr int VERSION = 1;
// 64u << 20 is 67108864, and it bounds both the packed file and the text unpacked from it.
constexpr size_t LARGEST_RECORD = 64u << 20;
std::string cache_folder() { return user_path("plot_cache/"); }

}  // namespace

void PlotCache::set_world(const std::string& name) {
    if (name == _world) return;
    // Has to run before the name changes: it still enters revisions of the old world, which the
    // clear below then removes. The files stay, but load_plot rejects a record whose server
    // differs.
    finish();
    _world = name;
    _revisions.clear();
}

std::string PlotCache::get_cache_path(int slot_id) { return cache_folder() + "plot_" + std::to_string(slot_id) + ".dat"; }

void PlotCache::finish() {
    while (!_writing.empty()) settle(_writing.begin()->first);
}

// Only what really lies on disk has a revision: the server sends nothing to whoever names a current one.
void PlotCache::settle(int slot_id) {
    const auto writing = _writing.find(slot_id);
    if (writing == _writing.end()) return;
    writing->second.job->finish();
    if (*writing->second.written) _revisions[slot_id] = writing->second.revision;
    _writing.erase(writing);
}

bool PlotCache::has_cache(int slot_id) {
    if (!PlotMirror::valid(slot_id)) return false;
    settle(slot_id);
    return file_exists(get_cache_path(slot_id));
}

int64_t PlotCache::get_plot_revision(int slot_id) {
    settle(slot_id);
    if (const auto known = _revisions.find(slot_id); known != _revisions.end()) return known->second;
    load_plot(slot_id);
    return _revisions.count(slot_id) ? _revisions[slot_id] : 0;
}

std::optional<Property> PlotCache::load_plot(int slot_id) {
    if (!has_cache(slot_id)) return {};
    const Stopwatch watch;
    // Noted before reading, so that a file that cannot be used counts as revision 0 and
    // get_plot_revision does not read it again on each call.
    _revisions[slot_id] = 0;
    const auto packed = read_file(get_cache_path(slot_id), LARGEST_RECORD);
    if (!packed) {
        log_warning("[PlotCache] Error abriendo caché para slot %d", slot_id);
        return {};
    }
    std::string text;
    CachedPlot cached;
    if (!zstd_unpack(*packed, text, LARGEST_RECORD) || !read_json(text, cached)) return {};
    if (cached.version != VERSION || cached.slot_id != slot_id || cached.server != _world) return {};
    Property& property = cached.property;
    if (property.slot_id != slot_id) return {};
    property.detail_loaded = true;
    if (property.revision == 0) property.revision = cached.revision;
    _revisions[slot_id] = cached.revision;
    log_info("[PlotCache] Slot %d cargado desde disco en %d ms (rev=%lld)", slot_id, static_cast<int>(watch.ms()),
             static_cast<long long>(cached.revision));
    return std::move(property);
}

void PlotCache::save_plot(int slot_id, const Property& record) {
    if (!PlotMirror::valid(slot_id) || record.slot_id != slot_id || !record.detail_loaded) return;
    settle(slot_id);  // the older record must not win
    CachedPlot cached{VERSION, slot_id, _world, record.revision, unix_time(), record};
    std::erase_if(cached.property.paint_stamps, [](const PaintStamp& stamp) { return stamp.id == 0; });
    // A record without a revision takes over the last one known for its slot: with 12 known, a 0
    // is saved as 12.
    if (const auto known = _revisions.find(slot_id); cached.revision == 0 && known != _revisions.end()) cached.revision = known->second;

    auto shared = std::make_shared<CachedPlot>(std::move(cached));
    auto written = std::make_shared<bool>(false);
    // The job owns all it needs through its captures and never touches the PlotCache. `written` is
    // read in settle only after the job has finished.
    JobPtr job = start_job(Callback<void()>([shared, written, folder = cache_folder(), path = get_cache_path(slot_id)] {
        if (!make_folders(folder)) log_warning("[PlotCache] No se pudo crear el directorio de caché: %s", folder.c_str());
        const FileResult result = write_file(path, zstd_pack(write_json(*shared)));
        if (!result) log_warning("[PlotCache] Error escribiendo caché para slot %d: %s", shared->slot_id, result.error.c_str());
        *written = bool(result);
    }));
    _writing[slot_id] = {std::move(job), shared->revision, std::move(written)};
}

void PlotCache::clear_cache(int slot_id) {
    // A write still running could bring a file back after its removal, so all of them end first. A
    // negative slot then clears the whole cache.
    finish();
    if (slot_id >= 0) {
        if (has_cache(slot_id)) remove_file(get_cache_path(slot_id));
        _revisions.erase(slot_id);
        return;
    }
    _revisions.clear();
    for (const std::string& name : list_folder(cache_folder()))
        if (name.ends_with(".dat") && !folder_exists(cache_folder() + name)) remove_file(cache_folder() + name);
    keep_user_files();
}
