// links: tb_game_tutorial
// What the newcomers' guide costs each frame: nothing to lead, card and arrow while one turns, and a framed button.
#include "engine/render/camera3d.h"
#include "game/tutorial/tutorial_guide.h"
#include "game/ui_kit/game_window.h"
#include "game/ui_kit/widgets.h"
#include "session/profile.h"
#include "tests/game_ui_kit/kit.h"

#include <benchmark/benchmark.h>

namespace {

// Times whole frames of a scene whose profile holds a tutorial quest, with and without a
// TutorialGuide in it. Play prepares the player, the place and the quest before the guide is
// added. Then turning() moves the camera before each picture, while in_a_window() opens an Office,
// whose name and the quest's spotlight_ui are the same. Office answers every target id with the
// one button that build() makes, so the target is null until the window has been built.
struct Office : GameWindow {
    Office() : GameWindow("RealtorUI", {.title = "x", .width = 400, .height = 300}) {}
    void build(ColumnBox& body) override {
        button = add_button(body, Text::plain("Buy"), ButtonLook::primary, [] {});
    }
    bool prepare_tutorial_target(Id, int) override { return true; }
    Control* tutorial_target(Id) override { return button; }
    Button* button = nullptr;
};

struct Play : Kit {
    World3D& world = *tree.scene()->add<World3D>();
    Camera3D& camera = *world.add<Camera3D>();
    Node3D& counter = *tree.scene()->add<Node3D>("ManualLayout");
    explicit Play(const char* trigger) {
        world.add<Node3D>("Player")->join(id("player"));
        auto* place =
            counter.add<Node3D>("Town")->add<Node3D>("Buildings")->add<Node3D>("CityHall_032")->add<Node3D>("CityHall_CheckPoint");
        place->set_position({0, 0, -40});
        camera.make_current();
        sign_in();
        net.profile.tutorial_hud_done = true;
        // An empty trigger marks the quest as completed: "land" starts with a letter, so completed
        // is false, while "" starts with the closing zero, so it is true.
        net.profile.active_quest = {.quest_id = "tutorial",
                                    .trigger = trigger,
                                    .completed = !*trigger,
                                    .waypoint = "city_hall",
                                    .spotlight_ui = "RealtorUI",
                                    .spotlight_target = "buy_land"};
    }
    void picture() {
        frame(0.016f);
        benchmark::DoNotOptimize(gui.draw().size());
    }
};

// While one turns. Without her: what the others cost above that is hers.
void turning(benchmark::State& state, const char* trigger, bool guided) {
    Play play(trigger);
    if (guided) play.tree.scene()->add<TutorialGuide>();
    float turn = 0;
    for (auto _ : state) {
        // A hundredth of a radian a frame, so no two neighbouring pictures share a view; a full
        // turn takes about 628 frames.
        play.camera.set_yaw(turn += 0.01f);
        play.picture();
    }
}

void in_a_window(benchmark::State& state) {
    Play play("land");
    if (state.range(0)) play.tree.scene()->add<TutorialGuide>();
    play.tree.scene()->add<Office>()->open();
    // Runs before the loop, to keep the first work after opening out of the timing.
    play.pass(1);
    for (auto _ : state) play.picture();
}

BENCHMARK_CAPTURE(turning, without_her, "land", false);
BENCHMARK_CAPTURE(turning, all_done, "", true);
BENCHMARK_CAPTURE(turning, led, "land", true);
BENCHMARK(in_a_window)->Arg(0)->Arg(1);

}  // namespace
