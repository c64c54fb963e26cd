// Content packs: archives of models and places that may come after the program itself. This service knows which
// there are, brings what a phase of the game needs, checks and mounts it, and tells the loading screens how far it is.
// What the packaged data already holds is never fetched.
//
//   PackResult result;                                  // in a task of any node
//   co_await packs->ensure_for("play", &result);
//
// Calls are served one after the other. A call that fails can simply be made again: what has come stays.
#pragma once

#include "base/fields.h"
#include "base/json.h"
#include "base/text.h"
#include "engine/resources/load.h"
#include "engine/scene/node.h"
#include "net/http.h"

#include <set>

enum class PackResult : uint8_t { ok, no_such_pack, not_found, cannot_open, cannot_create, damaged, not_mounted };
Text pack_result_text(PackResult result);

struct PackInfo {
    std::string id, file;
    int64_t size = 0;                       // exact bytes; 0: not said, no test
    int64_t size_br = 0;                    // bytes on the line when sent compressed; 0: the same
    std::vector<std::string> required_for;  // "lobby", "play"
};
TB_RECORD(PackInfo);

struct PackManifest {
    std::string version;
    std::vector<PackInfo> packs;
};
TB_RECORD(PackManifest);

class PackLoader : public Node {
public:
    explicit PackLoader(HttpMaker* http = nullptr);  // nullptr: the real network

    // `result` must outlive the wait.
    Task ensure_for(std::string phase, PackResult* result);
    Task ensure(std::vector<std::string> ids, std::string phase, PackResult* result);
    std::vector<std::string> ids_for(std::string_view phase) const;
    bool is_loaded(const std::string& id) const { return _mounted.count(id) > 0; }
    bool is_available(const std::string& id) const;

    Signal<std::string, int64_t, int64_t> pack_progress;  // id; bytes done and all of them, over the whole call
    Signal<std::string, bool> pack_finished;
    Signal<std::string, int64_t, int64_t> phase_progress;
    Signal<std::string> pack_mounting;  // the picture stands still for a moment

    // Loads the models of a file of places into memory and keeps them, once per run.
    Task warm_scene(std::string places);
    bool warm_done = false;
    float warm_budget_ms = 8;  // of each frame, where there are no threads
    Signal<int, int> warm_progress;

    // Lines that tell how long entering the world takes.
    void begin_entering();
    void enter_mark(const char* phase) const;

private:
    struct Batch {
        int64_t done = 0, total = 1;
    };

    void read_manifest();
    void take_manifest(const Json& json);
    Task refresh_manifest();
    const PackInfo* find(std::string_view id) const;
    std::string url_of(const PackInfo& pack) const;
    void progress(const PackInfo& pack, int64_t loaded);

    // Parts of one call of ensure(); packs are named by copies, since a new manifest may replace the list.
    Task bring(std::string id, PackResult* result);
    Task download(PackInfo pack, PackResult* result);
    Task download_by_page(PackInfo pack, std::string url, PackResult* result);
    Task download_by_request(PackInfo pack, std::string url, PackResult* result);
    Task keep_for_next_visit();
    Task mount(PackInfo pack, std::string path, PackResult* result);

    HttpMaker _network;
    HttpMaker* _http;
    PackManifest _manifest;
    std::set<std::string> _mounted;
    Batch _batch;
    bool _ready = false, _busy = false, _warming = false;
    std::vector<Loading<Model>> _kept;
    int64_t _enter_at_ms = 0;  // 0: not entering
};
