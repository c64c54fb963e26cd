/*
 * Stores which touch controls were moved and lays them over the preset's plan. load() fills the
 * members from the file, move() and forget_moved() change them in memory only, and save() writes
 * them back. A place is divided by the screen on its way in and multiplied by it again in now(),
 * which also keeps it on the screen and on the grid.
 */
#include "game/touch/touch_places.h"

#include "base/key_file.h"
#include "base/log.h"
#include "base/text.h"

#include <cstdio>

namespace {

// In the order of Thumb, whose value is the index here. The names are also keys in the file, so a
// changed name loses the places stored under it.
constexpr const char* NAMES[THUMBS] = {"MoveStick", "LookStick", "JumpBtn",     "SprintBtn", "InteractBtn", "MountBtn",
                                       "EatBtn",    "InvBtn",    "SpinBtn",     "ChatBtn",   "MenuBtn",     "BuildBtn",
                                       "MapBtn",    "RankBtn",   "FriendsBtn",  "HitchBtn",  "FieldBtn",    "SwapBtn",
                                       "SeedBtn",   "TowBtn",    "MechanicBtn", "VoiceBtn",  "StoreBtn"};
constexpr const char *LYING = "layout", *UPRIGHT = "layout_portrait";

// "0.5000,0.2500,64.0"; the side may be missing.
std::optional<ThumbPlace> read_place(Thumb thumb, std::string_view text) {
    double numbers[3] = {0, 0, is_stick(thumb) ? 112.0 : 50.0};
    size_t count = 0;
    for (; count < 3 && !text.empty(); ++count) {
        const size_t comma = std::min(text.find(','), text.size());
        // One unreadable or infinite number drops the whole entry, and the control follows the
        // preset again.
        if (!parse_number(trimmed(text.substr(0, comma)), numbers[count]) || !std::isfinite(numbers[count])) return {};
        text.remove_prefix(std::min(text.size(), comma + 1));
    }
    if (count < 2) return {};
    // Values out of range are pulled in: for a button "0.5,1.4,300" becomes the place (0.5, 1)
    // with side 160.
    return ThumbPlace{glm::clamp(Vec2(numbers[0], numbers[1]), Vec2(0), Vec2(1)), allowed_side(thumb, static_cast<float>(numbers[2]))};
}

}  // namespace

const char* TouchPlaces::name(Thumb thumb) { return NAMES[static_cast<size_t>(thumb)]; }

void TouchPlaces::load() {
    KeyFile file;
    file.load(user_path(PATH));
    _preset = thumb_preset_of(file.get("meta", "preset"));
    for (size_t i = 0; i < THUMBS; ++i) {
        _lying[i] = read_place(static_cast<Thumb>(i), file.get(LYING, NAMES[i]));
        _upright[i] = read_place(static_cast<Thumb>(i), file.get(UPRIGHT, NAMES[i]));
    }
}

void TouchPlaces::save() const {
    const std::string path = user_path(PATH);
    KeyFile file;
    // Read first, so that sections other than the ones written here stay in the file.
    file.load(path);
    file.set("meta", "preset", thumb_preset_text(_preset));
    for (const auto& [section, moved] : {std::pair(LYING, &_lying), std::pair(UPRIGHT, &_upright)}) {
        // Emptied before writing, or controls that are no longer moved would keep their old
        // entries.
        file.remove(section);
        for (size_t i = 0; i < THUMBS; ++i) {
            if (!(*moved)[i]) continue;
            const ThumbPlace& place = *(*moved)[i];
            char text[64];
            std::snprintf(text, sizeof text, "%.4f,%.4f,%.1f", place.at.x, place.at.y, place.side);
            file.set(section, NAMES[i], text);
        }
    }
    if (const FileResult result = file.save(path); !result) log_warning("[touch] %s was not kept: %s", PATH, result.error.c_str());
}

void TouchPlaces::forget_moved() { _lying = _upright = {}; }

void TouchPlaces::move(Thumb thumb, const ThumbPlace& place, Vec2 screen) {
    // The same test as in own(): a square screen counts as lying in both.
    Moved& moved = screen.x < screen.y ? _upright : _lying;
    // At least 1 on each axis, so a screen without size cannot cause a division by zero. On a
    // width of 1280, x 640 is kept as 0.5.
    moved[static_cast<size_t>(thumb)] = ThumbPlace{place.at / glm::max(screen, Vec2(1)), place.side};
}

ThumbPlaces TouchPlaces::now(const ThumbRoom& room) const {
    ThumbPlaces places = thumb_places(_preset, room);
    const Moved& moved = own(room.screen);
    for (size_t i = 0; i < THUMBS; ++i)
        if (moved[i]) places[i] = snapped({moved[i]->at * room.screen, moved[i]->side}, room.screen);
    return places;
}
