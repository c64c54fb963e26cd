// What the page around the browser build does for content packs: it downloads into its own file system, shows that
// it does, and keeps what came for the next visit. Other builds have no page, and everything here answers so.
#pragma once

#include <cstdint>
#include <string>

namespace pack_page {

// The page's folder, "https://farm.example/play/"; "" without a page.
std::string base();
void set_downloading(bool on);

struct Download {
    int64_t loaded = 0, total = 0;
    bool done = false, ok = false;
    std::string error;
};
bool can_download();
void start_download(const std::string& url, const std::string& path);
Download download();

void start_sync();
bool synced();

}  // namespace pack_page
