/*
 * Answers where there is no page: base() is empty, and synced() is true so nobody waits.
 */
#include "game/program_services/pack_page.h"

namespace pack_page {

std::string base() { return {}; }
void set_downloading(bool) {}
bool can_download() { return false; }
void start_download(const std::string&, const std::string&) {}
Download download() { return {}; }
void start_sync() {}
bool synced() { return true; }

}  // namespace pack_page
