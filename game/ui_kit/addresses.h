// Pages outside the game. Settings of the build: cmake --preset release -DTILLBROOK_TERMS_PAGE=https://...
#pragma once

#ifndef TILLBROOK_TERMS_PAGE
#define TILLBROOK_TERMS_PAGE "https://tillbrook.invalid/terms"
#endif
#ifndef TILLBROOK_COMMUNITY_PAGE
#define TILLBROOK_COMMUNITY_PAGE "https://tillbrook.invalid/community"
#endif
#ifndef TILLBROOK_BUG_REPORT_PAGE  // where players and makers talk about what does not work
#define TILLBROOK_BUG_REPORT_PAGE TILLBROOK_COMMUNITY_PAGE
#endif
#ifndef TILLBROOK_DOWNLOAD_PAGE
#define TILLBROOK_DOWNLOAD_PAGE "https://tillbrook.invalid/download"
#endif
