/*
 * Tests which model stands for each shop item and how its picture is drawn, shared and saved. The
 * ThumbModels tests only ask for models and compare paths, keys and parts. The Thumbnails tests
 * use Cards, a scrolling page in a hidden window, where frames must run until the background jobs
 * and the picture queue are empty before an image can be expected. The last test writes the pages
 * to files for a person to look at.
 */
#include "base/files.h"
#include "base/jobs.h"
#include "base/time.h"
#include "engine/gui/gui.h"
#include "engine/gui/gui_layer.h"
#include "engine/render/model_instance.h"
#include "engine/render/picture_queue.h"
#include "engine/render/renderer.h"
#include "engine/scene/scene_tree.h"
#include "engine/window/window.h"
#include "game/thumbnails/thumbnails.h"
#include "rules/animals.h"
#include "rules/building_catalog.h"
#include "rules/clothes.h"
#include "rules/crops.h"
#include "rules/implements.h"
#include "rules/plot_paints.h"
#include "rules/vehicles.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <set>
#include <thread>

// The same crop gives its late stage for crop_wheat@5 and its first for seed_wheat. A building has
// a model when it is bought but none when it is sold, and an unknown seed gives none instead of
// failing.
TEST(ThumbModels, ItemsAreShownByTheirModels) {
    using namespace Thumbnails;
    struct {
        ShopEntryIcon entry;
        const char* model;  // a part of its path; "": none
    } const cases[] = {
        {{.id = "crop_wheat@5", .buy_kind = "item"}, "WheatPlant_03"},    {{.id = "seed_wheat", .buy_kind = "item"}, "WheatPlant_01"},
        {{.item_id = "product_fuel", .buy_kind = "item"}, "Gas_01"},      {{.item_id = "tool_pickaxe", .buy_kind = "item"}, "pickaxe"},
        {{.item_id = "building_barn_l1", .buy_kind = "sell"}, ""},        {{.item_id = "seed_nothing", .buy_kind = "item"}, ""},
        {{.item_id = "animal_cow", .buy_kind = "item"}, "Cow"},           {{.item_id = "tile_soil", .buy_kind = "item"}, "grid_ground"},
        {{.item_id = "building_barn_l1", .buy_kind = "item"}, "Barn_02"}, {{.buy_kind = "appearance", .appearance_key = "skin"}, ""},
    };
    for (const auto& c : cases) {
        const auto model = model_of(c.entry);
        const std::string path = model ? model->path : "";
        // An empty entry in the table demands that there is no path at all; searching for an empty
        // text would succeed in any path.
        EXPECT_TRUE(*c.model ? path.find(c.model) != path.npos : path.empty()) << c.entry.id << c.entry.item_id << " " << path;
    }
}

// The order of the members matters, as they are destroyed in reverse: the tree, whose Gui refers
// to the renderer, goes first, then the renderer, and the window last.
struct Cards {
    static constexpr IVec2 SIZE{1280, 720};
    std::string error;
    std::unique_ptr<Window> window = Window::open({.size = SIZE, .hidden = true}, error);
    std::unique_ptr<Renderer> renderer = std::make_unique<Renderer>();
    SceneTree tree;
    Gui* gui;
    ScrollBox* scroll;
    FlowBox* cards;

    Cards() {
        tree.add_service<Input>()->push({.kind = RawEvent::Kind::window_size, .position = Vec2(SIZE), .scale = 1});
        gui = tree.add_service<Gui>(*renderer);
        Thumbnails::start(tree);
        scroll = tree.root().add<GuiLayer>(5)->add<ScrollBox>();
        scroll->fill_parent();
        cards = scroll->add<FlowBox>();
    }
    // The page owns the picture, so the pointer is good only while the card stays on it. It is
    // null if what was made is not a Picture.
    Picture* add(ThumbKind kind, Id item) { return dynamic_cast<Picture*>(cards->add_child(Thumbnails::make(kind, item, {152, 104}))); }
    void frame() {
        tree.run_frame(0.016f);
        renderer->draw_frame(tree, SIZE, gui->draw());
        // The pause gives the jobs on other threads time to get on between frames.
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
    void settle() {
        // One quiet frame is not enough, since a finished job may lead to new work in a later
        // frame; 20 in a row are asked for. The limit of 3000 frames ends the wait even if
        // something never finishes.
        for (int i = 0, quiet = 0; i < 3000 && quiet < 20; ++i) {
            frame();
            quiet = waiting_jobs() + tree.service<PictureQueue>()->waiting() > 0 ? 0 : quiet + 1;
        }
    }
};

TEST(ThumbModels, ClothOfAnotherColourIsAnotherPicture) {
    const auto brown = Thumbnails::model_of(ThumbKind::clothing, id("shirt_coffee")),
               plaid = Thumbnails::model_of(ThumbKind::clothing, id("shirt_plaid"));
    ASSERT_TRUE(brown && plaid);
    // The key is what tells pictures apart, so two shirts with the same key would be shown as one.
    EXPECT_NE(brown->key(), plaid->key());
    EXPECT_EQ(brown->companion(), "") << "the picture beside the model shows the other";
}

// The four bodies that a car is sold in lie in one model.
// Most of a woman's clothes have no model of their own.
TEST(ThumbModels, NoTwoGarmentsLookTheSame) {
    for (const Gender gender : {Gender::male, Gender::female}) {
        // The set starts anew for each gender, so a garment that both can wear is not taken for a
        // double.
        std::set<std::string> seen;
        for (const GearSlot slot : {GearSlot::helmet, GearSlot::shirt, GearSlot::gloves, GearSlot::pants, GearSlot::shoes})
            for (const Id gear : ClothingCatalog::items_for_slot(slot, gender)) {
                const auto model = Thumbnails::model_of(ThumbKind::clothing, gear);
                ASSERT_TRUE(model && model->exists()) << gear.text();
                // Inserting reports false when the key is already there, which means that an
                // earlier garment has the same look.
                EXPECT_TRUE(seen.insert(model->key()).second) << gear.text();
            }
    }
}

TEST(ThumbModels, ACarStandsInOneOfItsColours) {
    int colored = 0;
    for (const Id car : VehicleCatalog::all_ids()) {
        if (!VehicleCatalog::has_factory_colors(car)) continue;
        ++colored;
        const auto stage = Thumbnails::model_of(ThumbKind::vehicle, car)->stage();
        const auto* body = dynamic_cast<const ModelInstance*>(*stage->children().begin());
        std::set<std::string> shown;
        for (int part = 0; part < body->part_count(); ++part) {
            const std::string& name = body->model()->parts[part].name;
            // Parts of a colour end in _V and something more: a part named Door_V2 would add _V2.
            // Parts without such an ending belong to every colour and are passed over, and so are
            // hidden ones. One ending must remain, however many parts carry it.
            if (const size_t at = name.rfind("_V"); at != std::string::npos && body->part_shown(part)) shown.insert(name.substr(at));
        }
        EXPECT_EQ(shown.size(), 1u) << car.text();
    }
    // Without this the test would pass if no car had colours and the loop checked nothing.
    EXPECT_GT(colored, 0);
}

TEST(Thumbnails, ModelsAreDrawnWhenTheyAreSeen) {
    Cards page;
    std::vector<Picture*> pictures;
    // Each facility is added once, then the first one nine times more, so that pictures[0] is the
    // first facility and has copies on the page.
    for (int copy = 0; copy < 10; ++copy)
        for (const Id item : BuildingCatalog::facility_ids())
            if (copy == 0 || item == BuildingCatalog::facility_ids()[0]) pictures.push_back(page.add(ThumbKind::building, item));
    // At most 8 cards of 152 fit into the width of 1280, so the cows alone need 25 rows, or 2600
    // in height. The last one therefore lies far below the 720 that can be seen.
    for (int i = 0; i < 200; ++i) pictures.push_back(page.add(ThumbKind::animal, id("animal_cow")));
    page.settle();
    ASSERT_TRUE(pictures[0] && pictures[0]->image());
    EXPECT_FALSE(pictures.back()->image()) << "nobody has scrolled there yet";

    // It fills its frame, and is there at once from now on.
    const Image& image = *pictures[0]->image();
    EXPECT_GE(std::max(image.width, image.height), 150);
    int seen = 0;
    // The first row of the image is its top, and every fourth byte is the alpha, so this counts
    // the pixels there that are not fully clear.
    for (int x = 0; x < image.width; ++x) seen += image.rgba[size_t(x) * 4 + 3] > 0;
    EXPECT_GT(seen, 0) << "its highest row shows something";
    // No frame runs after this call, and the size asked for is another one, so the same image must
    // be handed out again without being drawn anew.
    const auto again = Thumbnails::make(ThumbKind::building, BuildingCatalog::facility_ids()[0], {112, 76});
    EXPECT_EQ(dynamic_cast<Picture&>(*again).image(), pictures[0]->image());
    // The 22 characters are just the length of the prefix; the encoded picture after it is not
    // compared.
    EXPECT_EQ(Thumbnails::png_address(*page.cards, ThumbKind::building, BuildingCatalog::facility_ids()[0]).substr(0, 22),
              "data:image/png;base64,");
}

// Every picture there is, for looking at them: set TILLBROOK_PICTURES to a folder.
TEST(Thumbnails, Sheet) {
    const char* folder = std::getenv("TILLBROOK_PICTURES");
    if (!folder) GTEST_SKIP();
    Cards page;
    // Paints go in without a model check. Of the other kinds, items without an existing model are
    // left out, so a gap in the catalog does not leave an empty card on the sheet.
    const auto add = [&](ThumbKind kind, auto ids) {
        for (const Id item : ids)
            if (const auto model = Thumbnails::model_of(kind, item); kind == ThumbKind::paint || (model && model->exists()))
                page.add(kind, item);
    };
    add(ThumbKind::building, BuildingCatalog::all_ids());
    add(ThumbKind::animal, AnimalCatalog::all_ids());
    add(ThumbKind::seed, CropCatalog::build_seed_ids());
    add(ThumbKind::implement, FarmImplementCatalog::all_ids());
    add(ThumbKind::vehicle, VehicleCatalog::all_ids());
    add(ThumbKind::tool, std::array{id("tool_axe"), id("tool_hammer"), id("tool_pickaxe"), id("tool_fuel_can")});
    for (const auto& gear : ClothingCatalog::all()) add(ThumbKind::clothing, std::array{Id(gear.gear)});
    for (const auto& paint : PaintCatalog::ground_paints()) add(ThumbKind::paint, std::array{paint.id});
    for (const auto& paint : PaintCatalog::foundation_paints()) add(ThumbKind::paint, std::array{paint.id});
    for (int number = 1;; ++number) {
        const Stopwatch watch;
        page.settle();
        std::printf("page %d: %.0f ms\n", number, watch.ms());
        const std::string path = std::string(folder) + "/thumbnails_" + std::to_string(number) + ".png";
        page.renderer->draw_frame(page.tree, Cards::SIZE, page.gui->draw());
        ASSERT_TRUE(write_file(path, png_bytes(page.renderer->read_picture(Cards::SIZE))));
        // The check comes after the writing, so the last page is saved too, and a sheet that needs
        // no scrolling still gives one file.
        if (page.scroll->offset().y >= page.scroll->most_offset().y) break;
        page.scroll->set_offset(page.scroll->offset() + Vec2(0, Cards::SIZE.y));
    }
}
