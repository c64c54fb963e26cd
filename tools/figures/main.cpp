// Draws the game's people as the game itself shows them, into PNG files:
//
//   build/figures clips [CLIP ...]      four moments of each clip, both bodies
//   build/figures wardrobe              each garment, hair style and tool, from before and behind
//   build/figures hats                  each hair style below each hat, from four sides
//   build/figures film                  one person sets off, walks, sprints, jumps and stops
//   build/figures street                a hundred players on the town's square; says what a frame costs
//   build/figures --light dusk --size 1600x900 --out /tmp/figures clips Walk
#include "base/files.h"
#include "base/log.h"
#include "base/time.h"
#include "engine/render/camera3d.h"
#include "engine/render/lights.h"
#include "engine/render/model_instance.h"
#include "engine/render/renderer.h"
#include "engine/render/signs.h"
#include "engine/resources/load.h"
#include "engine/scene/scene_tree.h"
#include "engine/window/window.h"
#include "game/player/figure.h"
#include "game/world/sun.h"
#include "game/world/world_scene.h"
#include "rules/appearance.h"
#include "rules/clothes.h"
#include "tools/figures/crowd.h"
#include "tools/stage/sheet.h"
#include "tools/stage/stage.h"

#include <cstdio>

namespace {

// A scene of its own: a tree, the stage built in it and the people put there. The draw functions
// below make one, place people, aim the camera and hand it to Picture::draw. Members are built in
// the order they stand here, so the tree has to come before the stage that is made from it, and
// the stage before the world and camera pointers read from it.
struct FigureStage {
    SceneTree tree;
    Stage stage{tree};
    World3D* world = stage.world;
    Camera3D* camera = stage.camera;
    std::vector<PlayerVisual*> people;

    explicit FigureStage(const std::string& light) { stage.light(light); }
    // People are kept in the order they came: draw_film steers each by index, and draw_wardrobe
    // turns them all round between its two pictures.
    PlayerVisual* person(Gender gender, const Vec3& place, float yaw = 0) { return people.emplace_back(stage.person(gender, place, yaw)); }
    void look(const Vec3& eye, const Vec3& at) { stage.look(eye, at); }
    // Time passes in steps of a thirtieth of a second, so run(1) is about thirty frames of the
    // whole tree and not one long jump.
    void run(float seconds) {
        for (float t = 0; t < seconds; t += 1 / 30.0f) tree.run_frame(1 / 30.0f);
    }
};

// Keeps references, so the renderer and window in main have to outlive it. Drawing and saving are
// separate steps because several pictures may go onto one sheet before a file is written.
struct Picture {
    Renderer& renderer;
    Window& window;
    IVec2 size;
    std::string folder;
    // One picture of what stands on the stage.
    Image draw(FigureStage& stage) {
        // Four frames of zero seconds: what has been loaded can reach the tree and the renderer,
        // while no time passes for the people on the stage. The picture read back is the last of
        // the four.
        for (int frame = 0; frame < 4; ++frame) {
            // Collects at least once, then again until no job waits, so the frame below is not
            // drawn while something is still loading.
            do collect_jobs();
            while (waiting_jobs() > 0);
            stage.tree.run_frame(0);
            renderer.draw_frame(stage.tree, size, {});
        }
        return renderer.read_picture(size);
    }
    void save(const Image& image, const std::string& name) {
        make_folders(folder);
        // A failed write is reported and the program goes on, so the line of figures is printed in
        // that case too.
        if (const FileResult kept = write_file(folder + "/" + name + ".png", png_bytes(image)); !kept)
            std::fprintf(stderr, "%s\n", kept.error.c_str());
        // These figures belong to the renderer's latest frame. For a sheet of several pictures
        // they tell of the last one drawn, not of the whole sheet.
        const RenderFigures& f = renderer.figures();
        std::printf("%s/%s.png  %d objects, %d triangles, %d calls, %.1f ms\n", folder.c_str(), name.c_str(), f.objects, f.triangles,
                    f.draw_calls, static_cast<double>(f.draw_ms));
    }
};

// A row for each clip: four moments of the man dressed, then of the woman.
void draw_clips(Picture& picture, const std::string& light, const std::vector<std::string>& names) {
    std::vector<Image> pictures;
    // In the choice of height below, Sitting_Exit has to be asked for first, since it also starts
    // with "Sitting" and would otherwise be lifted by 0.48.
    for (const std::string& name : names) {
        // Clips on a seat or in the water have their origin there.
        const float up = name == "Sitting_Exit"                ? 0
            : name.starts_with("Sitting") || name == "Driving" ? 0.48f
            : name.starts_with("Swim")                         ? 1.3f
                                                               : 0;
        FigureStage stage(light);
        float length = 0;
        for (int i = 0; i < 8; ++i) {
            const Gender gender = i < 4 ? Gender::male : Gender::female;
            // The eight stand evenly about the middle: i = 0 at x = -4.025, i = 7 at x = 4.025.
            // All are turned by the same 35 degrees, so the poses can be compared.
            PlayerVisual* figure = stage.person(gender, {(static_cast<float>(i) - 3.5f) * 1.15f, up, 0}, radians(35));
            ClipPlayer& clips = figure->rig()->clips();
            // The first library wins where both have a clip of this name. The second is taken
            // without a check of its own.
            const std::string key = (clips.has("ual1/" + name) ? "ual1/" : "ual2/") + name;
            // The order matters: a clip has to be playing before its length can be asked and a
            // moment chosen. No blending, or the pose would be mixed with the one before; paused,
            // so that it stays at that moment; pose_now then puts the bones there at once.
            clips.play(key, {.loop = ClipLoop::always, .blend_s = 0});
            clips.pause();
            length = clips.length();
            // Moments at 0, 1/4, 1/2 and 3/4 of the clip. The end itself is left out, as in a loop
            // it looks like the start.
            clips.jump_to(length * static_cast<float>(i % 4) / 4);
            figure->rig()->pose_now();
        }
        stage.world->add<Label3D>(Text::plain(name), LabelStyle{.size = 36, .outline = 6})->set_position({-3.6f, 2.2f, 0});
        constexpr float ROW_M = 9.4f;  // all eight of them in the picture, whatever its shape
        stage.camera->angle = radians(12);
        // How many metres wide the view is for each metre of distance. At 1600x700 and 12 degrees
        // that is about 0.48, so 9.4 m need about 19.6 m of distance. Very wide pictures would
        // bring the camera closer, but 13 m is the least.
        const float wide = 2 * std::tan(stage.camera->angle / 2) * static_cast<float>(picture.size.x) / static_cast<float>(picture.size.y);
        stage.look({0, 2.2f, std::max(13.0f, ROW_M / wide)}, {0, 1.05f, 0});
        pictures.push_back(picture.draw(stage));
    }
    picture.save(sheet_of(pictures, pictures.size() > 5 ? 2 : 1), "clips_" + light);
}

void draw_hats(Picture& picture, const std::string& light) {
    std::vector<Image> pictures;
    const auto styles = AppearanceCatalog::fields()[2].choices;
    for (Gender gender : {Gender::male, Gender::female})
        for (Id hat : ClothingCatalog::items_for_slot(GearSlot::helmet, gender))
            for (size_t first = 0; first < styles.size(); first += 2) {
                // Each picture has one hat and two hair styles: the first four people wear
                // styles[first], the other four the next one, each style seen from the four angles
                // in SIDES.
                FigureStage stage(light);
                for (size_t i = 0; i < 8; ++i) {
                    constexpr float SIDES[] = {20, 90, 180, -60};
                    PlayerVisual* figure = stage.person(gender, {(static_cast<float>(i) - 3.5f) * 0.72f, 0, 0}, radians(SIDES[i % 4]));
                    figure->apply_gear({.helmet = hat});
                    figure->apply_appearance({.hair_id = styles[first + i / 4].id, .hair_color = id("red")});
                }
                stage.run(1);
                const float shape = static_cast<float>(picture.size.y) / static_cast<float>(picture.size.x);
                // Half the height seen at 20 m is 3 m times the picture's height over its width,
                // so half the width is always 3 m. The row is 7 * 0.72 = 5.04 m between its
                // outermost people and fits into those 6 m whatever the picture's shape.
                stage.camera->angle = 2 * std::atan(3.0f / 20 * shape);
                stage.look({0, 2.1f, 20}, {0, 1.5f, 0});
                pictures.push_back(picture.draw(stage));
            }
    picture.save(sheet_of(pictures, 1), "hats_" + light);
}

void draw_wardrobe(Picture& picture, const std::string& light) {
    for (Gender gender : {Gender::male, Gender::female}) {
        FigureStage stage(light);
        int count = 0;
        // Puts the next person into rows of ten, each row 2.7 m behind the one before. Odd rows
        // are shifted by half a place, so that people look through the gaps: i = 13 stands at x =
        // -0.955, z = -2.7. Neighbours are turned 25 degrees to either side in turn.
        auto next = [&] {
            const int i = count++;
            PlayerVisual* figure = stage.person(
                gender, {(static_cast<float>(i % 10) - 4.5f) * 0.95f + (i / 10 % 2 ? 0.47f : 0), 0, -2.7f * static_cast<float>(i / 10)},
                radians(i % 2 ? -25 : 25));
            figure->set_locomotion({});
            return figure;
        };
        next()->apply_gear({});
        for (const ClothingCatalog::SlotFit& slot : ClothingCatalog::slots())
            for (Id gear : ClothingCatalog::items_for_slot(slot.slot, gender)) {
                // A fresh set for each person, with just this one garment. The slot says through
                // its member pointer which field the garment goes into, so a new slot needs no
                // change here.
                EquippedGear worn;
                worn.*slot.worn = gear;
                next()->apply_gear(worn);
            }
        const char* hair[] = {"black", "blonde", "red", "pink"};
        int color = 0;
        for (const AppearanceCatalog::Choice& style : AppearanceCatalog::fields()[2].choices) {
            PlayerVisual* figure = next();
            // Initialisers in braces run from left to right, so the skin still reads the index
            // that the hair color uses and then counts up. The second style, for example, gets
            // skin 1 and blonde hair.
            figure->apply_appearance({.skin = AppearanceCatalog::fields()[0].choices[static_cast<size_t>(color)].id,
                                      .hair_id = style.id,
                                      .hair_color = Id::of(hair[color++])});
        }
        for (Id tool : {id("tool_axe"), id("tool_hammer"), id("tool_pickaxe"), id("tool_fuel_can")}) {
            PlayerVisual* figure = next();
            figure->apply_tool(tool);
        }
        stage.run(1);
        stage.camera->angle = radians(12);
        // Half the depth of all rows, as the camera aims at the middle of the crowd. With 25
        // people the last row is number 2, at z = -5.4, and the middle is at -2.7.
        const float middle = -1.35f * static_cast<float>((count - 1) / 10);
        stage.look(Vec3(0, 0.85f + 15.5f, middle + 22), {0, 0.85f, middle});
        const std::string name = std::string("wardrobe_") + (gender == Gender::male ? "men_" : "women_") + light;
        picture.save(picture.draw(stage), name);
        // Turns the people and not the camera, so light, framing and places stay the same in both
        // pictures.
        for (PlayerVisual* figure : stage.people) figure->set_rotation(figure->transform().rotation * from_yaw(PI));
        picture.save(picture.draw(stage), name + "_behind");
    }
}

// Each tool at rest and at work, from two sides.
void draw_tools(Picture& picture, const std::string& light) {
    const std::pair<Id, const char*> tools[] = {{id("tool_axe"), "ual2/TreeChopping"},
                                                {id("tool_hammer"), "ual2/TreeChopping"},
                                                {id("tool_pickaxe"), "ual2/Mining"},
                                                {id("tool_fuel_can"), "ual2/Farm_Watering"}};
    FigureStage stage(light);
    // Sixteen people at steps of 0.76 end at x = 5.7, so the whole row lies evenly about the
    // middle.
    float x = -5.7f;
    for (const auto& [tool, clip] : tools)
        for (int i = 0; i < 4; ++i, x += 0.76f) {
            PlayerVisual* figure = stage.person(Gender::male, {x, 0, 0}, radians(i % 2 ? 70 : 10));
            figure->apply_tool(tool);
            // This moves the whole tree, so people placed earlier go through it as well. It comes
            // before the clip is chosen, so the chosen moment is not moved on by it.
            stage.run(0.3f);
            ClipPlayer& clips = figure->rig()->clips();
            clips.play(i < 2 ? "ual1/Idle" : clip, {.blend_s = 0});
            clips.pause();
            // The first two people idle, the other two work: i = 2 at a quarter of the clip, i = 3
            // at 0.4 of it. Odd ones are turned by 70 degrees, even ones by 10.
            clips.jump_to(clips.length() * (i == 2 ? 0.25f : 0.4f));
            figure->rig()->pose_now();
        }
    stage.camera->angle = radians(12);
    stage.look({0, 1.9f, 14}, {0, 0.95f, 0});
    picture.save(picture.draw(stage), "tools_" + light);
}

// One person many times: sets off, walks, sprints, jumps and stops, a picture every eighth of a second.
void draw_film(Picture& picture, const std::string& light) {
    // Twenty people live through the same run, and person i is halted after i * 8 steps. Person
    // 10, for instance, gets its last orders in step 79, at about 1.32 s, just as the jump begins.
    constexpr int PICTURES = 20, STEPS = 8;
    FigureStage stage(light);
    std::vector<float> x(PICTURES), speed(PICTURES);
    for (int i = 0; i < PICTURES; ++i) {
        PlayerVisual* figure = stage.person(Gender::male, {0, 0, 0});
        figure->set_turning(true);
        figure->reset_facing({0, 0, 1});
        figure->set_locomotion({});
        figure->configure_jump(0.52f, figure->get_jump_duration());
    }
    for (int step = 0; step < PICTURES * STEPS; ++step) {
        const float t = static_cast<float>(step) / 60;
        for (size_t i = 0; i < PICTURES; ++i) {
            PlayerVisual* figure = stage.people[i];
            // From this step on the person gets no more orders or places, though the tree goes on
            // for the others. Person 0 is halted before its first order and shows the start.
            if (step == static_cast<int>(i) * STEPS) figure->set_anim_tick(0);
            if (step >= static_cast<int>(i) * STEPS) continue;
            const bool moves = t > 0.1f && t < 2.1f, sprints = moves && t > 0.7f, flies = t > 1.3f && t < 1.82f;
            // Step 79 is the first with t above 1.3, as 78 / 60 is exactly the limit. The jump has
            // to start once and in the same step in which flies turns true, so a change of the
            // times above needs a change of this number.
            if (flies && step == 79) figure->start_jump();
            figure->set_locomotion(
                {.moving = moves, .sprinting = sprints, .face_dir = {1, 0, 0}, .airborne = flies, .move_speed = speed[i]});
            // Speed follows what the figure allows: none while it is still locked in setting off
            // for a sprint, 7.3 once it is ready for that speed, and 2.8 until then. It changes by
            // 0.5 in a step, so walking speed is reached from rest in six.
            const float wanted = !moves || figure->is_sprint_enter_locked() ? 0 : sprints && figure->is_sprint_speed_ready() ? 7.3f : 2.8f;
            speed[i] = move_toward(speed[i], wanted, 30.0f / 60);
            x[i] += speed[i] / 60;
            const float air = t - 1.3f;
            // A throw that starts and lands at height 0 after 0.52 s, the time also given to
            // configure_jump. It is highest halfway: 26 * 0.26 * 0.26 / 2, about 0.88 m.
            figure->set_position({x[i], flies ? 26 * air * (0.52f - air) / 2 : 0, 0});
        }
        stage.tree.run_frame(STEP_S);
    }
    // Apart from each other, whatever the way between them was.
    for (int i = 0; i < PICTURES; ++i) {
        PlayerVisual* figure = stage.people[static_cast<size_t>(i)];
        // Only x and the row are new. The height of the jump is kept and added to the row's, so
        // those in flight still hang in the air. The first ten moments make the upper row.
        figure->set_position({(static_cast<float>(i % 10) - 4.5f) * 1.2f, figure->position().y + (i < 10 ? 2.6f : 0), 0});
    }
    stage.camera->angle = radians(12);
    stage.look({0, 2.6f, 25}, {0, 2.3f, 0});
    picture.save(picture.draw(stage), "film_" + light);
}

void draw_heads(Picture& picture, const std::string& light) {
    FigureStage stage(light);
    for (int i = 0; i < 8; ++i) {
        PlayerVisual* figure = stage.person(i < 4 ? Gender::male : Gender::female, {(static_cast<float>(i) - 3.5f) * 0.5f, 0, 0},
                                            radians(25));
        const auto fields = AppearanceCatalog::fields();
        const size_t n = static_cast<size_t>(i);
        // The remainders go round at different lengths, so the mixtures vary: person 6 has skin 0,
        // face 0 and hair style 2. The hair color is not wrapped, so each of the eight takes
        // another entry.
        figure->apply_appearance({.skin = fields[0].choices[n % 6].id,
                                  .face = fields[1].choices[n % 3].id,
                                  .hair_id = fields[2].choices[n % 4].id,
                                  .hair_color = fields[3].choices[n].id});
    }
    stage.camera->angle = radians(12);
    stage.look({0, 1.6f, 7.4f}, {0, 1.3f, 0});
    picture.save(picture.draw(stage), "heads_" + light);
}

void draw_street(Picture& picture, const std::string& light) {
    SceneTree tree;
    WorldScene* scene = nullptr;
    {
        // The pointer is taken before the scene is handed over, since the unique_ptr is empty
        // after the move while the scene itself stays where it is.
        auto made = std::make_unique<WorldScene>(true);
        scene = made.get();
        tree.set_scene(std::move(made));
    }
    auto* camera = scene->add<Camera3D>("Camera");
    camera->angle = radians(55);
    camera->set_position({4, 8.6f, 21});
    camera->look_at({0, 6.6f, -4});
    camera->make_current();
    // The scene gets ready over several frames, with jobs collected in between. The hour is held
    // and the crowd made only when it says it is aligned.
    while (!scene->aligned()) {
        collect_jobs();
        tree.run_frame(STEP_S);
    }
    scene->sun().hold_hour(light == "dusk" ? 18 : 12);
    Crowd crowd(tree, *scene, 100, {0, 6, -5});
    float work_ms = 0, plan_ms = 0, draw_ms = 0;
    constexpr int FIRST = 260, LAST = FIRST + 30;  // the light fades and pictures load before
    for (int i = 0; i < LAST; ++i) {
        do collect_jobs();
        while (waiting_jobs() > 0);
        // Started after the jobs are done, so loading in the background does not count as work of
        // the frame.
        Stopwatch watch;
        crowd.frame(STEP_S);
        if (i >= FIRST) work_ms += static_cast<float>(watch.ms());
        // While warming up, one frame in eight is drawn, which is enough to bring pictures in and
        // saves time. From frame 260 on each of the thirty is drawn and counted.
        if (i < FIRST && i % 8) continue;
        picture.renderer.draw_frame(tree, picture.size, {});
        if (i < FIRST) continue;
        plan_ms += picture.renderer.figures().plan_ms;
        draw_ms += picture.renderer.figures().draw_ms;
    }
    picture.save(picture.renderer.read_picture(picture.size), "street_" + light);
    constexpr float FRAMES = LAST - FIRST;
    std::printf("a frame: people and tree %.2f ms, plan %.2f ms, picture %.1f ms\n", static_cast<double>(work_ms / FRAMES),
                static_cast<double>(plan_ms / FRAMES), static_cast<double>(draw_ms / FRAMES));
}

}  // namespace

int main(int count, char** arguments) {
    std::string light = "noon", folder = "/tmp/figures", what = "wardrobe";
    IVec2 size{1600, 700};
    std::vector<std::string> names;
    // An option with a value takes the next argument and steps over it; as the last argument it
    // gets an empty text. A word that is neither an option nor a kind of picture is taken as a
    // clip's name, so "clips Walk" draws just that one.
    for (int i = 1; i < count; ++i) {
        const std::string a = arguments[i], next = i + 1 < count ? arguments[i + 1] : "";
        if (a == "--light") light = next, ++i;
        else if (a == "--out") folder = next, ++i;
        else if (a == "--size") std::sscanf(next.c_str(), "%dx%d", &size.x, &size.y), ++i;
        else if (a == "clips" || a == "wardrobe" || a == "heads" || a == "hats" || a == "tools" || a == "film" || a == "street") what = a;
        else names.push_back(a);
    }
    std::string error;
    const auto window = Window::open({.size = size, .hidden = true}, error);
    if (!window) {
        std::fprintf(stderr, "%s\n", error.c_str());
        return 1;
    }
    Renderer renderer;
    renderer.set_settings({.samples = 4});
    Picture picture{renderer, *window, size, folder};
    // Without names, all clips of both libraries are taken, in the order of the files.
    if (names.empty())
        for (const char* library : {"ual1/UAL1", "ual2/UAL2"})
            for (const auto& clip : load<Model>(std::string("assets/animations/velmora/") + library + ".glb")->clips)
                names.push_back(clip->name);
    if (what == "clips") draw_clips(picture, light, names);
    else if (what == "heads") draw_heads(picture, light);
    else if (what == "hats") draw_hats(picture, light);
    else if (what == "tools") draw_tools(picture, light);
    else if (what == "film") draw_film(picture, light);
    else if (what == "street") draw_street(picture, light);
    else draw_wardrobe(picture, light);
    return 0;
}
