/*
 * Opens addresses by starting xdg-open as a process of its own; everything that concerns a browser
 * page does nothing here or answers false. The callback given to tell_when_hidden() is never
 * called.
 */
#include "game/ui_kit/outside.h"

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <thread>

extern char** environ;

namespace outside {

// The address goes over as an argument; no shell reads it.
bool open_address(const std::string& address) {
    // The argument list takes pointers to writable characters, hence the copies, which must live
    // until the spawn call returns.
    std::string program = "xdg-open", copy = address;
    char* const arguments[] = {program.data(), copy.data(), nullptr};
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    posix_spawn_file_actions_addopen(&files, STDOUT_FILENO, "/dev/null", O_WRONLY, 0);
    posix_spawn_file_actions_addopen(&files, STDERR_FILENO, "/dev/null", O_WRONLY, 0);
    pid_t child = 0;
    const bool started = posix_spawnp(&child, arguments[0], &files, nullptr, arguments, environ) == 0;
    posix_spawn_file_actions_destroy(&files);
    // Somebody has to collect the ended child, or it stays behind as a zombie; a detached thread
    // does so without holding up the game. True therefore means that the program started, not that
    // a page opened.
    if (started) std::thread([child] { waitpid(child, nullptr, 0); }).detach();
    return started;
}

bool leave_page(const std::string&) { return false; }
bool hand_over(const std::string&, const char*, const std::string&) { return false; }
void unlock_audio() {}
void arm_voice() {}
void install_fullscreen_key() {}
void reload_page() {}
bool page_asked_for(const char*) { return false; }
void toggle_page_fullscreen() {}
bool page_can_fill_screen() { return false; }
bool page_fullscreen() { return false; }
void tell_when_hidden(Callback<void(bool)>) {}

}  // namespace outside
