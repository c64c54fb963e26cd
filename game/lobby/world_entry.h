// WorldEntry: what happens between the press on "enter" and the world's own scene. It brings the content that the world
// needs, beginning while the player is still in the lobby, and changes the scene unless the entry was cancelled.
#pragma once

#include "base/signal.h"
#include "base/text.h"
#include "game/program_services/pack_loader.h"

class LoadingOverlay;
class LobbyFlow;

class WorldEntry : public Node {
public:
    WorldEntry(LobbyFlow& flow, LoadingOverlay& overlay);  // both outlive it
    Signal<const Text&> download_told;                     // how far the one behind the lobby is; "": there is none

    Task ensure_packs(std::string phase, Text message, PackResult* result);  // under the loading screen

private:
    void ready() override;
    Task prefetch();
    Task go_in();
    void cancel();
    void show_progress(const std::string& pack, int64_t loaded, int64_t total);
    void show_download();

    LobbyFlow& _flow;
    LoadingOverlay& _overlay;
    int _percent = -1, _dots = 0;  // -1: nothing is downloaded behind the lobby
};

// world_load_fail.log keeps one line about the last entry that failed.
void note_failed_entry(const Text& why);
