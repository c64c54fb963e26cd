/*
 * Passes the loader's questions to functions that the surrounding page has put on globalThis, and
 * reads their JSON answers. Downloads and syncs are started with one call and then followed by
 * asking for their status. can_download() has to be asked before start_download(), which calls the
 * page's function without looking whether it exists.
 */
#include "game/program_services/pack_page.h"

#include "base/json.h"

#include <emscripten.h>

#include <cstdlib>

// Each answers with text that the caller frees.
EM_JS(char*, tb_page_address, (), { return stringToNewUTF8(String(location.href)); });
EM_JS(char*, tb_download_status, (), { return stringToNewUTF8(globalThis.__tbDlStatusJson ? String(__tbDlStatusJson()) : ""); });
EM_JS(char*, tb_sync_status, (), { return stringToNewUTF8(globalThis.__tbSyncStatusJson ? String(__tbSyncStatusJson()) : ""); });

namespace pack_page {
namespace {

std::string taken(char* text) {
    std::string copy = text;
    std::free(text);
    return copy;
}

// A page without the status function answers "", which does not parse and gives an empty Json.
Json status_json(char* text) {
    Json status;
    if (!parse_json(taken(text), status)) return Json();
    return status;
}

}  // namespace

std::string base() {
    std::string address = taken(tb_page_address());
    if (!address.starts_with("http://") && !address.starts_with("https://")) return {};
    // The query goes first, since a slash in it would mislead the search below:
    // "play/index.html?from=a/b" becomes "play/".
    address = address.substr(0, address.find_first_of("?#"));
    return address.substr(0, address.rfind('/') + 1);
}

void set_downloading(bool on) {
    EM_ASM({ globalThis.__tbPackDownloading = !!$0; }, on);
}

bool can_download() {
    return EM_ASM_INT({ return typeof globalThis.__tbStartPackDownload == "function" ? 1 : 0; }) != 0;
}

void start_download(const std::string& url, const std::string& path) {
    EM_ASM({ __tbStartPackDownload(UTF8ToString($0), UTF8ToString($1)); }, url.c_str(), path.c_str());
}

Download download() {
    const Json status = status_json(tb_download_status());
    return {status["loaded"].whole(), status["total"].whole(), status["done"].flag(), status["ok"].flag(), status["error"].text()};
}

void start_sync() {
    EM_ASM({
        if (globalThis.__tbSyncFs) __tbSyncFs();
    });
}

bool synced() {
    const Json status = status_json(tb_sync_status());
    // No status object means there is nothing to wait for.
    return !status.is_object() || status["done"].flag();
}

}  // namespace pack_page
