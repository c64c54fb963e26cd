/*
 * Lets the player fell trees blow by blow. click() finds the plot underfoot, tree_aimed_at() picks
 * the tree, and strike() starts the swing and plans the hit for the moment the blade lands; only
 * then is chop_tree() called. The answer comes back through action_ok to on_answer(), which shows
 * the wood gained and the fall. Two countdowns run in frame(): _wait spaces the blows, and
 * _warn_left spaces the messages and also ends a held click.
 */
#include "game/farming/chopping.h"

#include "base/flat.h"
#include "engine/input/input.h"
#include "engine/physics/physics_world.h"
#include "engine/render/camera3d.h"
#include "game/common/session_service.h"
#include "game/effects/hit_feedback.h"
#include "game/effects/sfx.h"
#include "game/player/local_player.h"
#include "game/player/world_interact.h"
#include "game/plots/farm_plots.h"
#include "game/plots/plot_interior.h"
#include "rules/own_player.h"
#include "rules/plot_grid.h"
#include "rules/trees.h"
#include "session/plots.h"
#include "session/presence.h"

#include <algorithm>
#include <utility>

namespace {

constexpr float COOLDOWN_S = 1, HIT_RATIO = 0.42f, HIT_WITHOUT_CLIP_S = 0.4f, WARN_PAUSE_S = 3;
constexpr float WORDS_ABOVE_M = 0.85f, WILD_TREE_M = 2;

}  // namespace

void Chopping::enter() {
    _player = above<LocalPlayer>();
    WorldInteract* interact = WorldInteract::of(this);
    GameNet* net = game_net_if_any(this);
    // _listening is set only once both services are there, so a later entry can make up for one
    // without them, while a second entry does not register the steps twice.
    if (!interact || !net || std::exchange(_listening, true)) return;
    WoodChipFx::warmup(_player);
    interact->add_click(
        ClickStep::chop, [this] { return click(); }, [this] { return go_on(); });
    interact->offers.add_step(OfferStep::wild_tree, [this]() -> std::optional<Offer> {
        if (!game_net(this).me.has_axe() || MC::slot_at_world(_player->position()) >= 0) return {};
        return Offer{{}, [this] {
                         explain_wild_tree();
                         return false;  // the tree stays
                     }};
    });
    net->action_ok.connect(this, [this](Id op, const AnswerPatch& news) {
        if (op == Say::tree_chop_ok && inside()) on_answer(news);
    });
}

void Chopping::frame(float delta_s) {
    _wait = std::max(0.0f, _wait - delta_s);
    _warn_left = std::max(0.0f, _warn_left - delta_s);
    // He sees the tree that he is about to fell.
    if (!_player) return;
    const GameNet* net = game_net_if_any(this);
    // NO_SLOT must be negative: slot >= 0 in the next line is what tells that net is not null.
    const int slot = net && net->me.has_axe() ? MC::slot_at_world(_player->position()) : MC::NO_SLOT;
    const auto cell = slot >= 0 && net->is_my_slot(slot) ? tree_aimed_at(slot) : std::nullopt;
    _player->camera().aims_at = cell ? std::optional(trunk(slot, *cell) + Vec3(0, WoodChipFx::HIT_HEIGHT_M, 0)) : std::nullopt;
}

Vec3 Chopping::trunk(int slot, Cell cell) const {
    Vec3 at = game_net(this).plot_origin(slot) + PBC::cell_to_local(cell);
    at.y = _player->position().y;
    return at;
}

bool Chopping::click() {
    GameNet& net = game_net(this);
    if (!net.is_online() || !net.me.has_axe()) return false;
    const int slot = MC::slot_at_world(_player->position());
    if (slot < 0) explain_wild_tree();
    const auto cell = slot < 0 ? std::nullopt : tree_aimed_at(slot);
    if (!cell) return false;
    // Tested after the tree, so that a click at nothing is not claimed during the cooldown.
    if (_wait > 0) return true;  // held from now on, the next blow follows this one
    if (net.is_my_slot(slot)) return strike(slot, *cell);
    say(ToastKind::info, "ui.toast.hint.not_your_plot");
    return true;  // he has his answer
}

// Who keeps pressing hears it again, but not at every press.
void Chopping::say(ToastKind kind, const char* text) {
    if (_warn_left > 0) return;
    toast(this, kind, text);
    _warn_left = WARN_PAUSE_S;
}

void Chopping::explain_wild_tree() {
    const Vec3 chest = _player->position() + Vec3(0, 1, 0);
    for (const BodyHit& near : PhysicsWorld::of(*_player).touching(chest, WILD_TREE_M, {.except = {_player}}, 8))
        for (const Node* node : {static_cast<const Node*>(near.node), static_cast<const Node*>(near.node->parent())})
            if (node && node->in_group(id("wild_trees"))) return say(ToastKind::info, "ui.interact.wild_tree");
}

// Of the trees in reach the one that is aimed at most closely.
std::optional<Cell> Chopping::tree_aimed_at(int slot) const {
    const GameNet& net = game_net(this);
    const auto* input = tree()->service<Input>();
    const WorldInteract* interact = WorldInteract::of(this);
    if (!input || !interact) return {};
    const Camera3D::Ray ray = _player->camera().ray(interact->aim_point(), input->window_size());
    const float ground = net.plot_origin(slot).y + PBC::PLOT_SURFACE_Y;
    Vec3 aim = _player->position() + _player->ahead() * 1.5f;
    // Where the look meets the plot's surface: from 3 m above it with way.y = -0.5 the factor is
    // -3 / -0.5 = 6. A level or rising look does not meet it ahead, so the point 1.5 m before the
    // player stays, and a division by almost nothing is avoided.
    if (ray.way.y < -1e-4f) aim = ray.from + ray.way * ((ground - ray.from.y) / ray.way.y);
    // A flat look meets the ground far behind the trunk: then the way before the player counts.
    if (flat_distance(aim, _player->position()) > AIM_M) {
        const Vec3 way(ray.way.x, 0, ray.way.z);
        aim = _player->position() + way * (2 / std::max(0.01f, glm::length(way)));
    }
    std::optional<Cell> best;
    // Starting at AIM_M makes it a limit too: a tree 6 m or more from the aim is not taken, and of
    // two equally near the first stays.
    float nearest = AIM_M;
    for (const Tree& tree : net.property(slot).trees) {
        // Young lumber trees are let through, so that strike() can say why they are not felled.
        if (TreeCatalog::is_fruit_kind(tree.tree_kind) || !PBC::is_valid_cell(tree.cell_x, tree.cell_y)) continue;
        const Vec3 at = trunk(slot, {tree.cell_x, tree.cell_y});
        if (flat_distance(at, _player->position()) > REACH_M || flat_distance(at, aim) >= nearest) continue;
        nearest = flat_distance(at, aim);
        best = Cell{tree.cell_x, tree.cell_y};
    }
    return best;
}

// Held down, the blade also finds the next tree on the way; what was said ends it.
bool Chopping::go_on() {
    // A miss does not end the hold: with the axe owned and no message pending, it lasts until a
    // tree comes in reach.
    if (_wait > 0 || click()) return true;
    return _warn_left <= 0 && game_net(this).me.has_axe();
}

bool Chopping::may_go_on() {
    const OwnPlayer& me = game_net(this).me;
    if (me.carry_weight_used() + TreeCatalog::WOOD_OF_BLOW <= me.carry_capacity()) return true;
    say(ToastKind::warn, "ui.interact.bag_full");
    return false;
}

// Axe, cooldown and ownership of the plot are for the caller to check, as click() does. Checked
// here, before anything moves, is that the tree exists and is mature and that the wood of a blow
// fits the bag.
bool Chopping::strike(int slot, Cell cell) {
    GameNet& net = game_net(this);
    const Tree* tree = net.plots.get_tree_at(slot, cell.cell_x, cell.cell_y);
    if (!tree) return false;
    if (tree->stage != TreeStage::mature) {
        say(ToastKind::warn, "ui.interact.tree_not_mature");
        return false;
    }
    if (!may_go_on()) return false;
    const Vec3 at = trunk(slot, cell);
    const float length = _player->work("TreeChopping", at);
    net.presence.broadcast_action("TreeChopping");
    // A clip of 2 s gives 2.05 s, one of 0.5 s the full second. The hit, at 0.84 s or 0.21 s, thus
    // falls before the next blow can start.
    _wait = std::max(length + 0.05f, COOLDOWN_S);
    after(length > 0.05f ? length * HIT_RATIO : HIT_WITHOUT_CLIP_S, [this, slot, cell, at] {
        GameNet& net = game_net(this);
        if (!net.is_online()) return;  // no chips without wood
        play_sfx(*_player, SFX_HAMMER);
        WoodChipFx::spawn(_player, at + Vec3(0, WoodChipFx::HIT_HEIGHT_M, 0));
        HitFeedback::trigger_impact(&_player->figure(), nullptr, HitFeedback::TRAUMA, 0.05f, 0);
        FarmPlots* farms = FarmPlots::of(this);
        if (PlotSite* site = farms ? farms->site(slot) : nullptr; site && site->interior()) site->interior()->shake_tree(cell);
        net.plots.chop_tree(slot, cell.cell_x, cell.cell_y);
    });
    return true;
}

void Chopping::on_answer(const AnswerPatch& news) {
    const TreeChange& tree = news.value.tree_patch.value;
    if (!news.has(&Answer::tree_patch) || tree.slot_id < 0 || tree.cell_x < 0 || tree.cell_y < 0) return;
    const Vec3 at = trunk(tree.slot_id, {tree.cell_x, tree.cell_y}) + Vec3(0, WoodChipFx::HIT_HEIGHT_M, 0);
    // An answer without an amount counts as 5; an amount of 0 shows no words.
    const int64_t wood = news.has(&Answer::qty) ? news.value.qty : 5;
    if (wood > 0) FloatingTextFx::spawn(_player, at + Vec3(0, WORDS_ABOVE_M, 0), Text("ui.interact.wood_gained", {wood}));
    // The point already includes HIT_HEIGHT_M, so that is taken off again and the chips of the
    // fall start FALL_HEIGHT_M above what trunk() gave.
    if (news.has(&Answer::wood_left) && news.value.wood_left <= 0)
        WoodChipFx::spawn(_player, at + Vec3(0, WoodChipFx::FALL_HEIGHT_M - WoodChipFx::HIT_HEIGHT_M, 0), true);
}
