/*
 * Offers the nearest door within reach to the interact key and carries out the press. A press
 * swings the door here first and then tells the server, once for each leaf that moved. Partner
 * leaves are found through the group "plot_door", which PlotDoor joins by itself.
 */
#include "game/buildings/door_keys.h"

#include "game/buildings/plot_door.h"
#include "game/common/session_service.h"
#include "game/player/local_player.h"
#include "game/player/world_interact.h"
#include "game/ui_kit/game_toast.h"
#include "session/plots.h"

void DoorKeys::ready() {
    WorldInteract::of(this)->offers.add_step(OfferStep::door, [this]() -> std::optional<Offer> {
        PlotDoor* door = PlotDoor::nearest(*tree(), LocalPlayer::of(this)->position());
        const GameNet* net = game_net_if_any(this);
        if (!door || !net) return {};
        // A gate also answers whoever stands before the plot.
        if (!net->is_my_slot(door->building().slot_id()))
            return Offer{{}, [this] {
                             // The press counts as handled although no door moves; the offer
                             // itself carries an empty text.
                             toast(this, ToastKind::info, "ui.toast.hint.not_your_plot");
                             return true;
                         }};
        // The door may be gone by the time the key is pressed, so the offer holds it weakly and
        // then reports false.
        return Offer{door->is_open() ? Text("ui.offer.close_door") : Text("ui.offer.open_door"),
                     [this, held = Weak<PlotDoor>(door)] { return held && turn(*held); }};
    });
}

// It swings at once, and with it whatever else would close that way. The server keeps what stands open.
bool DoorKeys::turn(PlotDoor& door) {
    const bool open = !door.is_open();
    for (Node* node : tree()->group(id("plot_door"))) {
        auto* leaf = dynamic_cast<PlotDoor*>(node);
        // Leaves that already stand as wanted are left out, since the server call is a toggle and
        // would turn them back.
        if (!leaf || leaf->is_open() == open || (leaf != &door && !door.swings_with(*leaf))) continue;
        leaf->set_open(open);
        const Building& record = leaf->building().record();
        game_net(this).plots.toggle_door(leaf->building().slot_id(), record.cell_x, record.cell_y, record.place_uid, record.building_id);
    }
    return true;
}
