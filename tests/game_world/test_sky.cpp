/*
 * Reads sky, fog and sunlight as a list of numbers and compares such lists, to check that the look
 * follows from hour and event and changes smoothly. Weather holds a scene with just an environment
 * and a sun; hold_hour sets the goal and the frames run by pass carry the look there. A Weather
 * built with an hour shows the finished look without a frame, and so serves as the measure for one
 * that had to change.
 */
#include "engine/scene/scene_tree.h"
#include "game/world/sun.h"
#include "game/world/world_environment.h"
#include "rules/world_time.h"

#include <gtest/gtest.h>

namespace {

// Sun and sky alone, hour by hour.
struct Weather {
    SceneTree tree;
    WorldEnvironment* sky;
    Sun* sun;

    explicit Weather(int hour, Id event = {}) {
        auto world = std::make_unique<World3D>();
        sky = world->add<WorldEnvironment>();
        sun = world->add<Sun>(*sky);
        // Set before the tree takes the scene, so the look is there from the start and no change
        // has to run.
        sun->hold_hour(hour, event);
        tree.set_scene(std::move(world));
    }
    void pass(float seconds_long) {
        for (float t = 0; t < seconds_long; t += 0.05f) tree.run_frame(0.05f);
    }
    // 3.5 s have to be enough for a whole change: the caller compares the result with a fresh sky
    // to within 0.0001.
    void become(int hour, Id event = {}) {
        sun->hold_hour(hour, event);
        pass(3.5f);
    }
    // What the eye sees of the sky and its light.
    std::vector<float> seen() const {
        const Environment& e = sky->env();
        const SkyLook& l = e.sky_look;
        // Values of very different kinds stand in one list, and its order must be the same on both
        // sides, since difference compares by place. Star brightness counts as 0 when there are no
        // stars, because nobody could see it differ.
        std::vector<float> values{e.exposure,
                                  e.ambient_energy,
                                  e.ambient_sky_share,
                                  e.fog_sky,
                                  sun->light().energy,
                                  l.energy,
                                  l.clouds,
                                  l.clouds_weight,
                                  l.galaxy_amount,
                                  l.sparkle_amount,
                                  l.star_density > 0 ? l.star_brightness : 0,
                                  l.sun_intensity};
        for (const Color& c : {l.top_color, l.horizon_color, l.ground_color, e.fog_color, e.ambient_color, sun->light().color})
            values.insert(values.end(), {c.r, c.g, c.b});
        return values;
    }
};

// The largest single deviation, not a sum, so one value that jumps is not hidden by many that
// stay. The second list must be at least as long as the first.
float difference(const std::vector<float>& a, const std::vector<float>& b) {
    float most = 0;
    for (size_t i = 0; i < a.size(); ++i) most = std::max(most, std::fabs(a[i] - b[i]));
    return most;
}

}  // namespace

// Whoever enters sees at once what those see who were there all the time, whatever came before.
TEST(Sky, depends_on_hour_and_event_alone) {
    // The same sky lives through all 36 pairs of hour and event, so whatever an earlier one left
    // behind would show in a later comparison.
    Weather old(9);
    const Id events[] = {{}, id("drought"), id("rain"), id("festival"), id("shortage"), id("abundance")};
    for (const int hour : {12, 15, 19, 22, 3, 6})
        for (const Id event : events) {
            old.become(hour, event);
            EXPECT_LT(difference(old.seen(), Weather(hour, event).seen()), 1e-4f) << hour << " " << event.c_str();
        }
}

TEST(Sky, never_jumps) {
    Weather w(18);
    auto before = w.seen();
    const std::pair<int, Id> changes[] = {{19, {}},        {20, {}},        {21, id("drought")}, {21, {}},
                                          {5, id("rain")}, {6, id("rain")}, {6, id("festival")}, {14, {}}};
    for (const auto& [hour, event] : changes) {
        w.sun->hold_hour(hour, event);
        // 50 frames of 0.05 s are 2.5 s, less than the 3.5 s that become allows.
        for (int frame = 0; frame < 50; ++frame) {  // the next change comes before this one is over
            w.pass(0.05f);
            const auto now = w.seen();
            // Compared with the frame before, not with the start: a long way is fine as long as no
            // single step reaches 0.12.
            ASSERT_LT(difference(before, now), 0.12f) << hour << " " << event.c_str() << " frame " << frame;
            before = now;
        }
    }
}

TEST(Sky, a_view_with_an_hour_of_its_own_has_it_at_once) {
    // Starts from hour -1 and gets its real hour two frames later; a single frame must then bring
    // the finished look, without the slow change that other hours go through.
    Weather view(-1);
    view.pass(0.1f);
    view.sun->hold_hour(18);
    view.pass(0.05f);
    EXPECT_LT(difference(view.seen(), Weather(18).seen()), 1e-4f);
}

TEST(Sky, sand_hangs_in_the_fog_of_the_hour_and_leaves_it_as_it_was) {
    Weather w(23);
    const Color night = w.sky->env().fog_color;
    w.sky->set_sand_haze_blend(0.5f);
    EXPECT_LT(w.sky->env().fog_color.r, 0.45f);  // half sand, half night: not bright
    w.sky->set_sand_haze_blend(0);
    // Exact equality: the haze must be mixed in from the untouched night colour each time, as
    // taking it out again by arithmetic could leave a rounding error.
    EXPECT_EQ(w.sky->env().fog_color, night);
}
