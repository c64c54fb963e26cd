// links: tb_engine_gui
// What windows cost: building, laying out, scrolling and drawing a shop of 288 cards.
#include "engine/gui/gui.h"
#include "engine/gui/containers.h"
#include "engine/gui/shapes.h"
#include "engine/gui/text_controls.h"
#include "engine/scene/scene_tree.h"

#include <benchmark/benchmark.h>

namespace {

// Puts one shop window into a scene tree whose textures are bare numbers counting up from 1, so
// what is timed is the GUI's own work and no graphics driver. Each benchmark makes its own Shop
// and calls open() before its loop, since open() sets the window, scroll and price pointers that
// the loops work through.
struct NoTextures : CanvasTextures {
    TextureId last = 0;
    TextureId create(int, int, bool, bool) override { return ++last; }
    void write(TextureId, int, int, int, int, const void*) override {}
    void destroy(TextureId) override {}
};

// The order of the members matters: gui is built with textures, and as members are destroyed in
// reverse, textures outlives the tree.
struct Shop {
    NoTextures textures;
    SceneTree tree;
    Input& input = *tree.add_service<Input>();
    Gui& gui = *tree.add_service<Gui>(textures);
    std::shared_ptr<Image> icon = std::make_shared<Image>(Image{64, 64, std::vector<uint8_t>(64 * 64 * 4, 200)});
    Panel* window = nullptr;
    ScrollBox* scroll = nullptr;
    Label* price = nullptr;

    void open() {
        window = tree.root().add<Panel>("Shop");
        window->pin({0.5f, 0.5f}, {0, 0}, {1000, 640});
        scroll = window->add<ScrollBox>();
        auto* cards = scroll->add<GridBox>(6, Vec2(8, 8));
        const StyleBox box{.fill = Color(0.1f, 0.14f, 0.12f, 0.94f),
                           .border = {0.28f, 0.62f, 0.42f, 0.45f},
                           .border_width = 1,
                           .radius = 12,
                           .shadow = {0, 0, 0, 0.3f},
                           .shadow_size = 6,
                           .shadow_offset = {0, 2},
                           .margin = 8};
        for (int i = 0; i < 288; ++i) {
            auto* card = cards->add<Panel>(box);
            card->set_grow(1);
            auto* rows = card->add<ColumnBox>(4);
            rows->add<Picture>(icon)->set_min_size({48, 48});
            rows->add<Label>(Text::plain("Sunflower seed " + std::to_string(i)))->set_font_size(12);
            // Overwritten for each card, so after the loop price points at the label of card 287,
            // the last one.
            price = rows->add<Label>(Text::plain("1,250 gold"));
            rows->add<Button>(Text::plain("Buy"));
        }
    }
};

void build_288_cards(benchmark::State& state) {
    Shop shop;
    shop.open();
    shop.gui.draw();
    for (auto _ : state) {
        state.PauseTiming();
        // The old window goes, and the tree runs a frame, while the clock is paused. open() then
        // replaces all three pointers, so the next round frees the window built in this one.
        shop.window->free();
        shop.tree.run_frame(0);
        state.ResumeTiming();
        shop.open();
        shop.gui.lay_out();
    }
}
BENCHMARK(build_288_cards)->Unit(benchmark::kMillisecond);

void scroll_288_cards(benchmark::State& state) {
    Shop shop;
    shop.open();
    float y = 0;
    for (auto _ : state) {
        // The offset differs from the last one in every frame: 7, 14 and so on up to 2002, the
        // first value above 2000, then 0 and again 7.
        shop.scroll->set_offset({0, y = y > 2000 ? 0 : y + 7});
        shop.tree.run_frame(0);
        benchmark::DoNotOptimize(shop.gui.draw());
    }
    state.counters["calls"] = shop.gui.figures().batches;
}
BENCHMARK(scroll_288_cards)->Unit(benchmark::kMicrosecond);

void change_one_label(benchmark::State& state) {
    Shop shop;
    shop.open();
    shop.gui.draw();
    int i = 0;
    for (auto _ : state) {
        // The number grows each time, so the new text never equals the old one, and its length
        // changes too, as from "9 gold" to "10 gold".
        shop.price->set_text(Text::plain(std::to_string(++i) + " gold"));
        shop.gui.lay_out();
    }
    state.counters["arranged"] = shop.gui.figures().arranged;
}
BENCHMARK(change_one_label)->Unit(benchmark::kMicrosecond);

void still_screen(benchmark::State& state) {
    Shop shop;
    shop.open();
    shop.gui.draw();
    for (auto _ : state) {
        shop.tree.run_frame(0);
        benchmark::DoNotOptimize(shop.gui.draw());
    }
    state.counters["calls"] = shop.gui.figures().batches;
    state.counters["rebuilt"] = shop.gui.figures().drawn_layers;
}
BENCHMARK(still_screen)->Unit(benchmark::kMicrosecond);

}  // namespace
