/*
 * Holds hunger and stamina for the rest of the player's code. Values from the profile overwrite
 * both, and between them frame() lets stamina fall or recover. Eating only sends a request: hunger
 * changes when the answer arrives through take_values().
 */
#include "game/player/vitals.h"

#include "game/common/session_service.h"
#include "game/player/local_player.h"
#include "game/ui_kit/game_toast.h"
#include "rules/meals.h"
#include "rules/vitals.h"
#include "session/presence.h"
#include "session/profile.h"

#include <algorithm>

void Vitals::enter() {
    GameNet* net = game_net_if_any(this);
    if (!net) return;
    take_values(net->me.hunger, net->me.stamina);
    // Let go of first, so that entering the tree again does not leave two connections.
    net->profile.vitals_changed.disconnect(this);
    net->profile.vitals_changed.connect(this, &Vitals::take_values);
}

void Vitals::take_values(float new_hunger, float new_stamina) {
    hunger = clamp(new_hunger, 0.0f, 100.0f);
    stamina = clamp(new_stamina, 0.0f, 100.0f);
    vitals_changed(hunger, stamina);
}

void Vitals::frame(float delta_s) {
    // Counts down the pause after a meal, during which try_eat() refuses.
    _eat_wait = std::max(0.0f, _eat_wait - delta_s);
    const auto* player = dynamic_cast<const LocalPlayer*>(parent());
    if (player && player->is_sprinting()) stamina = std::max(0.0f, stamina - VitalRules::SPRINT_TIRES * delta_s);
    else stamina = std::min(100.0f, stamina + VitalRules::REST_GIVES * delta_s);
}

bool Vitals::try_eat(Id food) {
    GameNet* net = game_net_if_any(this);
    if (_eat_wait > 0 || !net || !net->is_online()) return false;
    auto* player = dynamic_cast<LocalPlayer*>(parent());
    if (player && (player->is_driving() || player->is_sitting())) {
        toast(this, ToastKind::info, "ui.vitals.on_foot");
        return false;
    }
    const OwnPlayer& me = net->me;
    // A crop that the current quest still needs is held back, depending on how many he has.
    const auto kept_for_lesson = [&](Id item) {
        const int64_t held = me.inventory_qty(item);
        return held > 0 && MealCatalog::tutorial_crop_eat_blocked(me.active_quest, item, held);
    };
    // A food that is not named, not held, not edible or kept for the lesson is no failure: the
    // best one in the bag takes its place.
    if (!food || me.inventory_qty(food) <= 0 || !MealCatalog::is_edible(food) || kept_for_lesson(food))
        food = MealCatalog::pick_best_food(me.inventory, me.active_quest);
    if (!food) {
        // With nothing left to eat, tells apart an empty bag from crops that are being saved.
        const bool lesson = kept_for_lesson(id("crop_wheat")) || kept_for_lesson(id("crop_corn"));
        toast(this, ToastKind::warn, lesson ? Text("ui.vitals.keep_wheat") : Text("ui.vitals.no_food"));
        return false;
    }
    net->profile.request_eat(food);
    float length = 0.8f;
    if (player) {
        // He stands still as long as the figure's action plays, but at least 0.6 s, and the same
        // length keeps him from eating again.
        length = std::max(player->figure().play_action("Drink"), 0.6f);
        player->lock_movement(length);
    }
    _eat_wait = length;
    net->presence.broadcast_action("Drink");
    return true;
}
