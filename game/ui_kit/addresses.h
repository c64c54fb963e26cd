// Pages outside the game, as the list in the root's CMakeLists.txt sets them. What has no address is "", and no button
// leads there.
#pragma once

#ifndef TILLBROOK_TERMS_PAGE
#define TILLBROOK_TERMS_PAGE ""
#endif
#ifndef TILLBROOK_COMMUNITY_PAGE
#define TILLBROOK_COMMUNITY_PAGE ""
#endif
#ifndef TILLBROOK_BUG_REPORT_PAGE
#define TILLBROOK_BUG_REPORT_PAGE TILLBROOK_COMMUNITY_PAGE
#endif
#ifndef TILLBROOK_DOWNLOAD_PAGE
#define TILLBROOK_DOWNLOAD_PAGE ""
#endif

constexpr bool address_given(const char* address) { return *address != 0; }
