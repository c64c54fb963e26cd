// What lies around the game: the system's browser, the page that holds the browser build, the phone's activity.
#pragma once

#include "base/function.h"

#include <string>

namespace outside {

#ifdef __EMSCRIPTEN__
inline constexpr bool WEB = true;
#else
inline constexpr bool WEB = false;
#endif
#ifdef __ANDROID__
inline constexpr bool MOBILE = true;
#else
inline constexpr bool MOBILE = false;
#endif

// An address that has been checked, in the system's browser or in a new tab.
bool open_address(const std::string& address);

// In the browser: goes to the home page, which ends the game. False elsewhere, and where there is no page or no home.
bool leave_page(const std::string& home_page);

// In the browser: a file for the player, as a download. False elsewhere, where the user's folder is in reach.
bool hand_over(const std::string& name, const char* type, const std::string& content);

// --- the page's own ways; nothing happens without a page ---
void unlock_audio();            // after a press, which browsers ask for
void arm_voice();               // the same for the page's own voice chat
void install_fullscreen_key();  // F11 and Alt+Enter, which only the page may answer
void reload_page();             // which brings the newest version of the game
void toggle_page_fullscreen();
bool page_fullscreen();
bool page_can_fill_screen();                         // some phones' browsers never do
bool page_asked_for(const char* word);               // in its address, after the "?"
void tell_when_hidden(Callback<void(bool)> hidden);  // now when it is hidden already, then on every change

}  // namespace outside
