// links: tb_game_ui_kit
// What a player waits for: a window, a dialog, a toast. And what the game asks several times a frame.
#include "game/ui_kit/confirm_overlay.h"
#include "game/ui_kit/game_ui_state.h"
#include "game/ui_kit/game_window.h"
#include "game/ui_kit/widgets.h"
#include "tests/game_ui_kit/kit.h"

#include <benchmark/benchmark.h>

namespace {

// As much as the fullest windows show: tabs, sixty items, a list of rows.
class FullWindow : public GameWindow {
public:
    FullWindow() : GameWindow("Full", {.title = "ui.inv.cat.other", .width = 1180, .height = 760, .once = true}) {}

private:
    // Nested from the outside in: tabs on top, below them a row with the grid on the left and the
    // scrolled list on the right. The row and the scroll area are told to grow, the grid is not.
    void build(ColumnBox& body) override {
        auto* tabs = body.add<TabRow>();
        for (const char* name : {"seeds", "tools", "materials", "buildings", "animals", "products"})
            tabs->add_tab(Id::of(name), Text("ui.inv.cat." + std::string(name)), "cat_" + std::string(name));
        auto* columns = body.add<RowBox>(12.0f);
        columns->set_grow(1, 1);
        auto* items = columns->add<GridBox>(10, Vec2(6));
        // Amounts run from 1 to 60. Each third slot, beginning with the first, has no rarity, so
        // 40 of the 60 are drawn as rare.
        for (int i = 0; i < 60; ++i) items->add<ItemSlot>(60.0f)->show_item(id("seed_wheat"), i + 1, i % 3 ? "rare" : "");
        auto* area = UIT::apply_v_scroll(columns->add<ScrollBox>());
        area->set_grow(1, 1);
        auto* rows = area->add<ColumnBox>(6.0f);
        for (int i = 0; i < 20; ++i) {
            auto* row = rows->add<Panel>(UIT::friends_row_card())->add<RowBox>(8.0f);
            add_hud_icon(*row, "friends", 22);
            add_label(*row, Text::plain("Neighbour " + std::to_string(i)))->set_grow(1);
            add_button(*row, "ui.close", ButtonLook::secondary, {});
        }
    }
};

// From the call to the triangles of its first visible picture.
template <class Open> void opening(benchmark::State& state, Open open) {
    Kit kit;
    for (auto _ : state) {
        // What is opened comes back as a node to be freed, or as null where the caller has none to
        // give.
        Node* opened = open(kit);
        kit.frame();
        benchmark::DoNotOptimize(kit.gui.draw().size());
        state.PauseTiming();
        if (opened) opened->free();
        // Time passes outside the measurement, so that what this round set going does not run on
        // into the next one.
        kit.pass(4);
        state.ResumeTiming();
    }
}

void full_window(benchmark::State& state) {
    // A new window is added in each round, since the one before was freed. Building its contents
    // is therefore part of the time.
    opening(state, [](Kit& kit) {
        auto* window = kit.tree.scene()->add<FullWindow>();
        window->open();
        return window;
    });
}
void dialog(benchmark::State& state) {
    opening(state, [](Kit& kit) {
        // The dialog's node goes back to the caller, which frees it without any answer being
        // given.
        return show_confirm(kit.toasts,
                            {.title = "ui.inv.discard_title",
                             .text = "ui.review.body",
                             .ok = "ui.inv.discard_ok",
                             .cancel = "ui.inv.discard_cancel",
                             .item = id("seed_wheat")},
                            {});
    });
}
void one_toast(benchmark::State& state) {
    opening(state, [](Kit& kit) {
        kit.toasts.success(Text::plain("Harvested 12 wheat"));
        // There is no node to free here; the toast has only the passing time between rounds to go
        // away.
        return static_cast<Node*>(nullptr);
    });
}

void blocks_gameplay(benchmark::State& state) {
    Kit kit;
    auto* window = kit.tree.scene()->add<FullWindow>();
    // The window stands in the tree in both runs and only its being open differs. No frame runs
    // inside the loop, so the question alone is timed.
    if (state.range(0)) window->open();
    for (auto _ : state) benchmark::DoNotOptimize(GameUIState::blocks_gameplay(kit.tree));
}

BENCHMARK(full_window)->Unit(benchmark::kMillisecond);
BENCHMARK(dialog)->Unit(benchmark::kMillisecond);
BENCHMARK(one_toast)->Unit(benchmark::kMillisecond);
BENCHMARK(blocks_gameplay)->ArgName("open")->Arg(0)->Arg(1);

}  // namespace
