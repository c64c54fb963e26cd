/*
 * Logs each pairing of `what` and cleaned name once. After 200 pairings it falls silent, so
 * neither the set nor the log can grow without end.
 */
#include "game/common/unknown_ids.h"

#include "base/log.h"
#include "base/text.h"

#include <set>
#include <string>

void warn_unknown(const char* what, std::string_view name) {
    constexpr size_t LONGEST = 64, MOST = 200;
    const std::string clean = clean_utf8(name);
    std::string shown;
    for (char c : text_start(clean, LONGEST))
        if (static_cast<unsigned char>(c) >= 32 && c != 127) shown += c;
    static std::set<std::string> told;
    if (told.size() >= MOST || !told.insert(std::string(what) + shown).second) return;
    log_warning("%s: %s", what, shown.c_str());
}
