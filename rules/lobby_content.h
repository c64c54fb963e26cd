// What the lobby tells: the game's version, the featured story, the slides, what is new and what comes next.
#pragma once

#include "base/color.h"
#include "base/text.h"

#include <span>
#include <vector>

namespace LobbyContent {

// "v1.0.17", from version.json in the packaged data, read at the first call; "v0.0.0" when it says nothing.
const std::string& game_version();
std::string read_version(const std::string& path);

struct Story {
    const char* icon_key;  // of a HUD icon, "" for none
    Text badge, title, body, cta_hint;
    Color accent;
};
Story featured();
std::vector<Story> hero_slides();  // the last one is about the newest version

struct Line {
    const char* icon_key;
    const char* title_key;
    const char* desc_key = "";
};
std::span<const Line> highlights();
std::span<const Line> coming_soon();

struct PatchNote {
    const char* ver;
    const char* text_key;  // "" for old notes, which stay in Spanish
    const char* text = "";
};
std::span<const PatchNote> patch_notes();          // newest first
std::span<const PatchNote> patch_notes_visible();  // as many as the lobby lists
Text note_text(const PatchNote& note);

}  // namespace LobbyContent
