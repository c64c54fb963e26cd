/*
 * Tests where the touch controls lie on the screen, how a player's own layout is kept, and what
 * the stick returns. The places are computed from a preset and the room that the HUD leaves, so
 * most checks compare plain rectangles. Only the saving test touches the disk, in a folder of its
 * own.
 */
#include "game/touch/touch_places.h"
#include "game/touch/touch_stick.h"

#include "base/files.h"

#include <gtest/gtest.h>
#include <unistd.h>

namespace {

// The value of the enum is the index, so the order of Thumb and that of the places must stay the
// same.
const ThumbPlace& at(const ThumbPlaces& places, Thumb thumb) { return places[static_cast<size_t>(thumb)]; }

// The comparisons are strict, so squares that only share an edge do not overlap.
bool overlap(const ThumbPlace& a, const ThumbPlace& b) {
    return a.at.x < b.at.x + b.side && b.at.x < a.at.x + a.side && a.at.y < b.at.y + b.side && b.at.y < a.at.y + a.side;
}

// The process number keeps test runs at the same time apart. The folder has to outlive all loading
// and saving in the test, as it is deleted at the end of the scope.
struct Folder {
    const std::string path = "/tmp/tillbrook_test_touch_" + std::to_string(getpid()) + "/";
    Folder() { set_user_folder(path); }
    ~Folder() { remove_folder(path); }
};

}  // namespace

TEST(ThumbPlan, OnEveryScreenNoneLiesOnAnotherOrBesideIt) {
    // What the HUD leaves on each: lying and upright phones, a small one, a tablet, a desk.
    const ThumbRoom rooms[] = {{{844, 390}, {14, 84}, 170, 70}, {{844, 330}, {14, 84}, 170, 70},    {{390, 844}, {14, 84}, 0, 200},
                               {{360, 640}, {14, 84}, 0, 200},  {{1024, 768}, {14, 120}, 230, 100}, {{1920, 1080}, {334, 14}, 230, 100}};
    for (const ThumbRoom& room : rooms)
        for (const ThumbPreset preset : {ThumbPreset::right, ThumbPreset::left, ThumbPreset::compact}) {
            const ThumbPlaces places = thumb_places(preset, room);
            for (size_t i = 0; i < THUMBS; ++i) {
                const Thumb one = static_cast<Thumb>(i);
                const ThumbPlace& place = places[i];
                const std::string where = std::string(TouchPlaces::name(one)) + " at " + std::to_string(room.screen.x) + " " +
                    thumb_preset_text(preset);
                EXPECT_TRUE(place.at.x >= 0 && place.at.y >= 0 && place.at.x + place.side <= room.screen.x &&
                            place.at.y + place.side <= room.screen.y)
                    << where;
                EXPECT_GE(place.side, 40) << where;
                // The tool bar is 240 wide, in the middle of the lower edge. On 844 by 390 it
                // covers x from 302 to 542 and y from 314 on. As a place is square it reaches
                // below the screen, which does no harm here. Upright screens are not held to it.
                const ThumbPlace tools{{room.screen.x / 2 - 120, room.screen.y - 76}, 240};
                EXPECT_FALSE(room.screen.x > room.screen.y && overlap(place, tools)) << where << " over the tools";
                for (size_t k = 0; k < i; ++k) {
                    // Each pair is met once, with the later thumb as one, so these two are excused
                    // only against thumbs that come before them in the enum.
                    const bool in_turn = one == Thumb::tow || one == Thumb::mechanic;  // in place of hitching and field work
                    EXPECT_TRUE(in_turn || !overlap(place, places[k])) << where << " and " << TouchPlaces::name(static_cast<Thumb>(k));
                }
            }
        }
}

TEST(ThumbPlan, KeepsItsCornersAndMirrorsThem) {
    const ThumbRoom room{{1280, 720}, {334, 14}, 204, 0};
    const ThumbPlaces right = thumb_places(ThumbPreset::right, room), left = thumb_places(ThumbPreset::left, room);
    EXPECT_EQ(at(right, Thumb::move_stick), (ThumbPlace{{210, 720 - 14 - 112}, 112}));
    // Here x is 1280 - 14 - 50 = 1216 and y is 720 - 188 - 50 = 482: the gaps of 14 and 188 are
    // measured from the right and lower edges to the far side of the button.
    EXPECT_EQ(at(right, Thumb::interact), (ThumbPlace{{1280 - 14 - 50, 720 - 188 - 50}, 50}));
    EXPECT_EQ(at(right, Thumb::tow), at(right, Thumb::hitch));
    EXPECT_EQ(at(left, Thumb::look_stick).at.x, 14);
    EXPECT_EQ(at(left, Thumb::menu).at.x, 1280 - 334 - 50);
    EXPECT_EQ(at(thumb_places(ThumbPreset::compact, room), Thumb::jump), (ThumbPlace{{1280 - 8 - 44, 720 - 108 - 44}, 44}));
}

TEST(ThumbPlan, IsKeptForEachWayOfHoldingIt) {
    const Folder folder;
    const ThumbRoom lying{{844, 390}, {14, 84}, 170, 70}, upright{{390, 844}, {14, 84}, 0, 200};
    TouchPlaces mine;
    mine.load();
    EXPECT_EQ(mine.preset(), ThumbPreset::right) << "nothing was kept yet";
    mine.set_preset(ThumbPreset::left);
    mine.move(Thumb::jump, {{400, 200}, 90}, lying.screen);
    mine.save();

    // A second object is used so that the values must come from the file and not from memory.
    TouchPlaces later;
    later.load();
    EXPECT_EQ(later.preset(), ThumbPreset::left);
    EXPECT_EQ(at(later.now(lying), Thumb::jump), (ThumbPlace{{400, 200}, 90}));
    // The move was made on the lying screen, so the upright one still has the place of the preset.
    EXPECT_EQ(at(later.now(upright), Thumb::jump), at(thumb_places(ThumbPreset::left, upright), Thumb::jump)) << "turned";

    // Out of range, senseless or with the side missing.
    write_file(user_path(TouchPlaces::PATH),
               "[meta]\npreset=\"odd\"\n[layout]\nJumpBtn=\"7,nan,9\"\nEatBtn=\"3,0.5,900\"\nMapBtn=\"0.5,0.5\"\n");
    // This object still holds the left preset and the moved jump button, so loading must also
    // reset what the file does not validly give. The jump place with nan falls back to the preset,
    // the side of 900 is cut to 160, and the missing side becomes 50.
    later.load();
    EXPECT_EQ(later.preset(), ThumbPreset::right);
    EXPECT_EQ(at(later.now(lying), Thumb::jump), at(thumb_places(ThumbPreset::right, lying), Thumb::jump));
    EXPECT_EQ(at(later.now(lying), Thumb::eat).side, 160);
    EXPECT_EQ(at(later.now(lying), Thumb::map).side, 50);
}

TEST(TouchStick, RisesFromItsDeadZoneToTheRim) {
    const struct {
        Vec2 offset;
        float length;
    } cases[] = {{{7.5f, 0}, 0}, {{0, 26}, 0.4118f}, {{-52, 0}, 1}, {{90, 90}, 1}, {{0, 0}, 0}};
    for (const auto& c : cases) {
        const Vec2 value = TouchStick::value_of(c.offset, 52);
        EXPECT_NEAR(glm::length(value), c.length, 0.001f) << c.offset.x << " " << c.offset.y;
        if (c.length > 0) { EXPECT_GT(glm::dot(value, c.offset), 0); }
    }
}
