// Which system this build runs on.
#pragma once

struct Platform {
    const char* id;    // as the server and reports know it: "web", "android", "windows", "macos", "linux"
    const char* name;  // as a person writes it
};

#if defined(__EMSCRIPTEN__)
inline constexpr Platform PLATFORM{"web", "Web"};
#elif defined(__ANDROID__)
inline constexpr Platform PLATFORM{"android", "Android"};
#elif defined(_WIN32)
inline constexpr Platform PLATFORM{"windows", "Windows"};
#elif defined(__APPLE__)
inline constexpr Platform PLATFORM{"macos", "macOS"};
#elif defined(__linux__)
inline constexpr Platform PLATFORM{"linux", "Linux"};
#else
inline constexpr Platform PLATFORM{"other", "Other"};
#endif
