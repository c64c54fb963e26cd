// The last detailed record of each plot, on disk, so that a farm can be drawn at once and the server only sends what is
// newer. One compressed file a slot. What cannot be read, or comes from another server, counts as not there.
#pragma once

#include "base/jobs.h"
#include "records/plot.h"

#include <map>
#include <memory>
#include <optional>
#include <string>

class PlotCache {
public:
    ~PlotCache() { finish(); }
    void set_world(const std::string& name);  // revisions are counted by one world only

    static std::string get_cache_path(int slot_id);
    bool has_cache(int slot_id);             // a file is there, readable or not
    int64_t get_plot_revision(int slot_id);  // 0: nothing that could be shown
    std::optional<Property> load_plot(int slot_id);
    // Packed and written beside the game. Stubs are never kept, nor is paint that the server has not confirmed.
    void save_plot(int slot_id, const Property& record);
    void clear_cache(int slot_id = -1);  // -1: all
    void finish();                       // waits until all is on disk

private:
    struct Writing {
        JobPtr job;
        int64_t revision;
        std::shared_ptr<bool> written;  // for whoever has waited for the job
    };
    void settle(int slot_id);  // waits until the slot's file is as it will be

    std::string _world;
    std::map<int, int64_t> _revisions;  // of the files, as far as known
    std::map<int, Writing> _writing;
};
