/*
 * Keeps one sign for each cell with a mature fruit tree and shows it only while the fruit can be
 * picked. put and take change the list of signs; a look each second compares them with the plot's
 * record and reports what turned.
 */
#include "game/plots/ripe_fruit.h"

#include "engine/render/signs.h"
#include "game/common/session_service.h"
#include "game/ui_kit/icon_catalog.h"
#include "rules/crops.h"
#include "rules/plot_queries.h"
#include "session/world.h"

RipeFruit::RipeFruit(int slot_id) : Node3D("RipeFruit"), _slot_id(slot_id) {
    every(1, [this] { look(); });
}

void RipeFruit::put(const Tree& tree, const Vec3& top) {
    const Cell cell{tree.cell_x, tree.cell_y};
    // A tree put again, as after growing, replaces its old sign instead of getting a second one.
    take(cell);
    const CropCatalog::FruitTree* fruit = CropCatalog::fruit_def_for_kind(tree.tree_kind);
    const std::string path = fruit && tree.stage == TreeStage::mature ? IconCatalog::item_png_path(fruit->fruit_item.text) : "";
    if (path.empty()) return;
    auto* picture = add<Sprite3D>(path, 0.004f, "ReadyMarker");
    picture->set_position(top);
    _signs.push_back({cell, picture, ripe(cell)});
    picture->set_visible(_signs.back().ripe);
}

void RipeFruit::take(Cell cell) {
    std::erase_if(_signs, [&](const Sign& sign) {
        if (sign.cell != cell) return false;
        sign.picture->free();
        return true;
    });
}

bool RipeFruit::ripe(Cell cell) const {
    const GameNet* net = game_net_if_any(this);
    const Tree* tree = net ? PlotQueries::get_tree_at(net->property(_slot_id), cell.cell_x, cell.cell_y) : nullptr;
    const CropCatalog::FruitTree* fruit = tree ? CropCatalog::fruit_def_for_kind(tree->tree_kind) : nullptr;
    if (!fruit) return false;
    if (tree->stage != TreeStage::mature) return false;
    // A tree that was never picked is ripe at once. With a cooldown of 60, one picked at 1000 is
    // ripe again from 1060, by the server's clock.
    return tree->last_collect_at <= 0 ||
        net->world.get_server_time() - static_cast<double>(tree->last_collect_at) >= fruit->fruit_cooldown_sec;
}

void RipeFruit::look() {
    for (Sign& sign : _signs) {
        if (sign.ripe == ripe(sign.cell)) continue;
        sign.ripe = !sign.ripe;
        sign.picture->set_visible(sign.ripe);
        // Called while the loop walks _signs, so a listener must not put or take here.
        if (turned) turned(sign.cell, sign.ripe);
    }
}
