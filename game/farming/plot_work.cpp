/*
 * Lays the common ground for hand work on the plot: where the player stands, a gesture that is
 * also broadcast, and offers that hold either a deed or just a word. enter has to run before the
 * rest, because _player is null until then and the position lookups go through it. The pause
 * between warnings is kept per object, so one throttled warning also mutes the object's others.
 */
#include "game/farming/plot_work.h"

#include "base/duration.h"
#include "base/time.h"
#include "game/common/session_service.h"
#include "game/player/local_player.h"
#include "game/ui_kit/game_toast.h"
#include "game/ui_kit/uit.h"
#include "rules/plot_grid.h"
#include "session/notices.h"
#include "session/presence.h"

#include <cmath>
#include <utility>

static constexpr float WARN_PAUSE_S = 1.2f;

void PlotWork::enter() { _player = above<LocalPlayer>(); }

GameNet& PlotWork::net() const { return game_net(this); }

// Standing on the plot but beside its grid still gives a value, so check on_grid before using
// cell.
std::optional<OwnGround> PlotWork::own_ground() const {
    const int slot = MC::slot_at_world(_player->position());
    if (slot < 0 || !net().is_my_slot(slot)) return {};
    const Vec3 origin = net().plot_origin(slot);
    const Cell cell = PBC::world_to_cell(origin, _player->position());
    return OwnGround{slot, cell, origin, PBC::is_valid_cell(cell)};
}

float PlotWork::play(const char* clip, const Vec3& place) {
    const float length = _player->work(clip, place);
    net().presence.broadcast_action(clip);
    return length;
}

Vec3 PlotWork::middle_of(int slot, Cell cell) const {
    if (!PBC::is_valid_cell(cell)) return _player->position();
    Vec3 middle = net().plot_origin(slot) + PBC::cell_to_local(cell);
    middle.y = _player->position().y;
    return middle;
}

Offer PlotWork::warning(const char* key, bool throttled) {
    const auto say = [this, key, throttled] {
        // A throttled toast at 10.0 s mutes until 11.2 s; a muted press still counts as done.
        if (throttled && time_s() < _warned_until_s) return true;
        if (throttled) _warned_until_s = time_s() + WARN_PAUSE_S;
        toast(this, ToastKind::warn, key);
        return true;
    };
    return {.prompt = key, .deed = say, .only_tells = true};
}

Callback<bool()> PlotWork::in_vain(Callback<bool()> deed) const {
    return [this, deed = std::move(deed)] {
        net().notices.wait_is_read();
        return deed();
    };
}

Offer PlotWork::fetch(Id product, double left_s, Callback<bool()> deed) const {
    const Text name = UIT::item_label(product);
    if (left_s <= 0) return {{"ui.offer.fetch", {name}}, std::move(deed)};
    // Rounded up, so that 0.2 s left reads as 1 and not as 0.
    const std::string time = duration_text(static_cast<int64_t>(std::ceil(left_s)));
    return {.prompt = {"ui.offer.product_again", {name, time}}, .deed = in_vain(std::move(deed)), .only_tells = true};
}
