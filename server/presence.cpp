/*
 * Takes what clients report of their place and gestures, copies it into the visitor's figure and
 * hands that figure on to the others. enter_world has to come first, since it gives the figure the
 * id, name and look that later reports leave alone. A report beyond the allowance stays in the
 * figure, marked as untold, until tell_missed sends it. `present` turns true with the first
 * accepted report, and leave_world, which clears it, does nothing for a visitor who never got that
 * far.
 */
#include "server/presence.h"

#include "base/text.h"
#include "rules/vehicles.h"
#include "server/barter.h"
#include "server/profile.h"
#include "server/requests.h"
#include "server/social.h"
#include "server/vehicles.h"

#include <cmath>

namespace {

constexpr float EDGE_OF_WORLD = 4000;  // metres from the town's centre, in every direction
// Clients tell their place every 0.18 s, and gestures at once.
constexpr int MOST_MOVES = 10;
constexpr double MOVE_S = 0.1;

// NaN and infinity fail these comparisons too, so neither can get into a figure or an account.
bool believable(const Presence& asked) {
    const Vec3& at = asked.position;
    return std::abs(at.x) < EDGE_OF_WORLD && std::abs(at.y) < EDGE_OF_WORLD && std::abs(at.z) < EDGE_OF_WORLD;
}

// What others hear of it. The look travels only when it came: it is big and rarely changes.
Patch<RemotePlayer> as_seen(const RemotePlayer& figure, bool with_look) {
    Patch<RemotePlayer> news = Patch<RemotePlayer>::whole(figure);
    if (with_look) return news;
    const auto leave_out = [&](size_t offset) { news.seen.remove(record_type<RemotePlayer>().index_of_offset(offset)); };
    leave_out(Patch<RemotePlayer>::offset_of(&RemotePlayer::appearance));
    leave_out(Patch<RemotePlayer>::offset_of(&RemotePlayer::equipped_gear));
    return news;
}

// The look is the account's, whatever a client says about it.
void dress(Visitor& visitor) {
    visitor.figure.platform = visitor.platform;
    visitor.figure.character_gender = visitor.account->gender;
    visitor.figure.appearance = visitor.account->appearance;
    visitor.figure.equipped_gear = visitor.account->gear;
}

// A report that is not believable is dropped without an error: the empty text counts as "not
// refused", and the figure stays as it was.
Refused move(Town& town, Visitor& me, const Presence& asked) {
    if (!me.in_world() || !believable(asked)) return "";
    RemotePlayer& figure = me.figure;
    figure.x = asked.position.x;
    figure.y = asked.position.y;
    figure.z = asked.position.z;
    figure.rot_y = asked.rot_y;
    // Read before the next line overwrites it, or the moment of getting out would go unnoticed
    // below.
    const bool drove = figure.in_vehicle;
    // The client's word is not enough: when drive_to says no, the figure is on foot, and the
    // vehicle, the hitch and the field work are cleared further down.
    figure.in_vehicle = asked.in_vehicle && drive_to(town, *me.account, asked.vehicle_id, asked.position, asked.rot_y);
    figure.sprinting = asked.sprinting;
    figure.jumping = asked.jumping;
    figure.falling = asked.falling;
    figure.talking = asked.talking;
    figure.swimming = asked.swimming;
    figure.dive_pitch = asked.dive_pitch;
    figure.strafe_lean = asked.strafe_lean;
    figure.action_clip = text_start(asked.action_clip, 64);
    figure.action_seq = asked.action_seq;
    figure.creator_sing = me.account->is_admin ? text_start(asked.creator_sing, 16) : "";
    figure.vehicle_id = figure.in_vehicle ? asked.vehicle_id : Id{};
    figure.vehicle_steer = clamp(asked.vehicle_steer, -1.0f, 1.0f);
    figure.field_work = figure.in_vehicle && asked.field_work;
    figure.hitch_id = figure.in_vehicle ? asked.hitch_id : Id{};
    // Runs once at the end of a ride, not with each report on the road.
    if (drove && !figure.in_vehicle) {
        town.keep(*me.account);
        vehicles_changed(town);
    }
    // Others need the look with the first report, and again when the client sends one. What it
    // sent serves only as a sign, for dress puts in the account's look.
    const bool with_look = !me.present || asked.appearance || asked.equipped_gear;
    me.present = true;
    dress(me);
    if (me.moves.allows(town.now(), MOST_MOVES, MOVE_S)) tell_figure(town, me, with_look);
    else me.untold = true;
    return "";
}

}  // namespace

void add_presence(Requests& requests) { requests.on(Ask::presence, &move); }

void enter_world(Town& town, Visitor& visitor) {
    visitor.figure = {};
    visitor.figure.user_id = visitor.account->user_id;
    visitor.figure.username = visitor.account->username;
    dress(visitor);
}

void tell_figure(Town& town, const Visitor& of, bool with_look) {
    town.tell_all(message_text(Say::presence_update, as_seen(of.figure, with_look)), &of, !with_look);
}

void tell_missed(Town& town) {
    for (const auto& visitor : town.visitors) {
        // The flag is cleared even for one who has left meanwhile. The look goes along because
        // nobody noted whether the report held back had one.
        if (std::exchange(visitor->untold, false) && visitor->present) tell_figure(town, *visitor, true);
        // While his line is still behind, `missed` stays set and the next call tries again.
        if (!visitor->missed || !visitor->line || visitor->line->behind()) continue;
        visitor->missed = false;
        for (const auto& other : town.visitors)
            if (other->present && other != visitor) visitor->say(Say::presence_update, as_seen(other->figure, false));
    }
}

void remember_place(Town& town, const Visitor& visitor) {
    if (!visitor.present) return;
    Account& me = *visitor.account;
    // A copy, so that the step aside below changes only what is kept and not the figure that
    // others see.
    RemotePlayer figure = visitor.figure;
    if (figure.in_vehicle) {
        // He will stand beside it.
        const VehicleCatalog::VehicleDef* def = VehicleCatalog::get_def(figure.vehicle_id);
        // Turned with the vehicle, so it is always the same side of it. With a width of 2, which
        // also serves for an unknown vehicle, he stands 2 / 2 + 0.85 = 1.85 from its middle.
        const Vec3 aside = from_yaw(figure.rot_y) * Vec3((def ? def->collision_size.x : 2) / 2 + 0.85f, 0, 0);
        figure.x += aside.x;
        figure.z += aside.z;
        town.keep(me);  // the vehicle has moved, too
    }
    if (me.placed && me.x == figure.x && me.y == figure.y && me.z == figure.z) return;
    me.placed = true;
    me.x = figure.x;
    me.y = figure.y;
    me.z = figure.z;
    me.rot_y = figure.rot_y;
    town.keep(me);
}

void leave_world(Town& town, Visitor& visitor) {
    if (!visitor.present) return;
    // Has to come before `present` is cleared, as remember_place keeps nothing for one who is not
    // present.
    if (visitor.line) remember_place(town, visitor);
    visitor.present = false;
    end_barter_of(town, visitor.account->user_id, "disconnected");
    town.tell_all(message_text(Say::presence_leave, Leave{visitor.account->user_id}), &visitor);
}
