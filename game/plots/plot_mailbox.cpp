/*
 * Stands for one plot's letterbox and decides when the interact key belongs to it. The flag and
 * lid follow from _has_mail and _reading, which session news and the open window change before
 * calling refresh(). preferred() weighs the player's own box against delivery boxes, beds, benches
 * and doors nearby. The floating prompt asks it on a timer, so prompt and key follow the same
 * choice.
 */
#include "game/plots/plot_mailbox.h"

#include "engine/render/signs.h"
#include "engine/resources/load.h"
#include "game/buildings/plot_door.h"
#include "game/common/bench_seat.h"
#include "game/common/looked_at.h"
#include "game/common/openings.h"
#include "game/common/session_service.h"
#include "game/plots/delivery_box.h"
#include "game/ui_kit/game_window.h"
#include "rules/crops.h"
#include "rules/own_player.h"
#include "rules/plot_grid.h"
#include "session/plots.h"

namespace {

constexpr const char *MODEL = "assets/models/props/mailbox_complete.glb", *WINDOW = "NewspaperUI";
constexpr float FLAG_UP_DEG = -85, LID_OPEN_DEG = 55, LOOK_EVERY_S = 0.15f, AS_NEAR_M = 0.4f;

void turn_part(ModelInstance& model, const char* name, float degrees) {
    const int part = model.part(name);
    if (part < 0) return;
    Transform turned = model.part_transform(part);
    // The angle replaces the rotation and is not added to it, so repeated calls don't turn the
    // part further. The part keeps its place, and a model without that part stays as it is.
    turned.rotation = from_angles({radians(degrees), 0, 0});
    model.set_part_transform(part, turned);
}

// Whoever stands on a bed that can be harvested or sown came for that.
bool bed_waits(const GameNet& net, const Vec3& here) {
    const int slot = net.my_slot();
    const Cell cell = PBC::world_to_cell(net.plot_origin(slot), here);
    const Tile* tile = PBC::is_valid_cell(cell) ? net.plots.get_tile(slot, cell.cell_x, cell.cell_y) : nullptr;
    // A crop still growing needs nothing, so it does not hold the key. Any later stage counts as
    // waiting, and an empty bed does so when it is soil and the player owns a seed for it.
    if (!tile || tile->crop_stage == CropStage::seedling || tile->crop_stage == CropStage::growing) return false;
    return tile->crop_stage != CropStage::none ||
        (tile->tile_id == PBC::TILE_SOIL && CropCatalog::first_owned_ground_seed(net.me.preferred_seed, net.me.inventory));
}

}  // namespace

PlotMailbox::PlotMailbox(int slot_id) : Node3D("Mailbox"), _slot_id(slot_id), _model(add<ModelInstance>(load<Model>(MODEL), "Visual")) {
    join(id("mailbox"));
    join(id("interactable"));
    _prompt = add<Label3D>(
        Text{}, LabelStyle{.size = 20, .metres_per_pixel = 0.0055f, .color = {1, 0.95f, 0.75f}, .outline = 6, .bold = true}, "Prompt");
    _prompt->set_position({0, 1.55f, 0.35f});
    _prompt->set_visible(false);
    UIT::apply_world_prompt_layer(_prompt);
    every(LOOK_EVERY_S, [this] { refresh_prompt(); });
}

void PlotMailbox::enter() {
    GameNet* net = game_net_if_any(this);
    if (!net) return;
    // Read anew on each entry, since the mail may have changed while the box was out of the tree.
    _has_mail = net->plots.plot_has_mail(_slot_id);
    // The box may enter more than once; without this test each entry would add another handler.
    if (!net->plots.plot_mail_changed.connected(this))
        net->plots.plot_mail_changed.connect(this, [this](int slot_id, bool has_mail) {
            if (slot_id != _slot_id) return;
            _has_mail = has_mail;
            refresh();
        });
    refresh();
}

PlotMailbox* PlotMailbox::of_slot(SceneTree& tree, int slot_id) {
    for (Node* node : tree.group(id("mailbox")))
        if (auto* mailbox = dynamic_cast<PlotMailbox*>(node); mailbox && mailbox->_slot_id == slot_id) return mailbox;
    return nullptr;
}

void PlotMailbox::set_lid_open(bool open) {
    _reading = open;
    refresh();
}

void PlotMailbox::refresh() {
    turn_part(*_model, "Mailbox_03", _has_mail ? FLAG_UP_DEG : 0);
    // The lid has two reasons to be open. Closing the window therefore shuts it only if no mail is
    // left, while the flag follows the mail alone.
    turn_part(*_model, "Mailbox_02", _has_mail || _reading ? LID_OPEN_DEG : 0);
}

void PlotMailbox::refresh_prompt() {
    // The owner test comes first, so that the boxes of other plots skip the search in preferred().
    const bool on = interact_distance() > 0 && preferred(*tree()) == this;
    if (on) _prompt->set_text(interact_prompt());
    _prompt->set_visible(on);
}

Text PlotMailbox::interact_prompt() const { return _has_mail ? "ui.mailbox.new" : "ui.mailbox.paper"; }

float PlotMailbox::interact_distance() const {
    const GameNet* net = game_net_if_any(this);
    // -1 is less than any distance, so preferred() rejects a box that is not the player's or has
    // no window to open.
    return net && net->is_my_slot(_slot_id) && find_window(this, WINDOW) ? REACH_M : -1;
}

bool PlotMailbox::try_interact() {
    // When the window does not open, the lid stays as it was and the key press counts as unused.
    if (!open_window(this, WINDOW, {.slot = _slot_id, .place = this})) return false;
    set_lid_open(true);
    if (auto* window = dynamic_cast<GameWindow*>(find_window(this, WINDOW)))
        window->closed.connect_once(this, [this] { set_lid_open(false); });
    return true;
}

PlotMailbox* PlotMailbox::preferred(SceneTree& tree) {
    const auto* player = tree.first<Node3D>(id("player"));
    const GameNet* net = player ? game_net_if_any(player) : nullptr;
    PlotMailbox* mailbox = net ? of_slot(tree, net->my_slot()) : nullptr;
    if (!mailbox) return nullptr;
    const Vec3 here = player->world_position(), box = mailbox->world_position();
    const float away = glm::distance(here, box);
    // These go first whatever the player looks at: a delivery box in reach, or a bed under his
    // feet that waits for him.
    if (away > mailbox->interact_distance() || DeliveryBox::nearest(tree, here) || bed_waits(*net, here)) return nullptr;
    for (Node* node : tree.group(id("bench")))
        if (const auto* seat = dynamic_cast<BenchSeat*>(node); seat && glm::distance(here, seat->world_position()) < BenchSeat::REACH_M &&
            looked_at(tree, here, seat->world_position()) >= looked_at(tree, here, box))
            return nullptr;
    const PlotDoor* door = PlotDoor::nearest(tree, here);
    if (!door) return mailbox;
    const Vec3 leaf = door->building().world_position();
    const float further = glm::distance(here, leaf) - away;
    // Clearly different distances decide by themselves: the door at 3 m and the box at 2 m give 1,
    // so the box wins. At 2.3 m and 2 m the difference is within 0.4, and the view decides below,
    // with a tie going to the box.
    if (std::fabs(further) > AS_NEAR_M) return further > 0 ? mailbox : nullptr;
    return looked_at(tree, here, box) >= looked_at(tree, here, leaf) ? mailbox : nullptr;
}
