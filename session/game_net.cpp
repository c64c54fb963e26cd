/*
 * Builds the parts of the session, starts them, drives them once a frame and spreads each answer
 * over those it concerns. Whole profiles go through `apply_profile`, results of actions through
 * `on_action`, and both update the mirror before anything is announced. Work that should happen
 * once however many answers came is only flagged there and done in `poll`.
 */
#include "session/game_net.h"

#include "base/log.h"
#include "base/time.h"
#include "session/achievements.h"
#include "session/connection.h"
#include "session/deliveries.h"
#include "session/line.h"
#include "session/notices.h"
#include "session/pets.h"
#include "session/players.h"
#include "session/plots.h"
#include "session/presence.h"
#include "session/profile.h"
#include "session/social.h"
#include "session/telemetry.h"
#include "session/vehicles.h"
#include "session/world.h"

#include <algorithm>

namespace {

// Created on first use and kept until the program ends, because the line holds only a reference to
// it.
SocketMaker& real_network() {
    static SocketMaker maker;
    return maker;
}

}  // namespace

// Constructed while the references in GameNet are still unbound, so a part's constructor may keep
// `net` but must not reach other parts through it; that has to wait for `start`. The line comes
// first and is therefore destroyed last, after the parts that use it.
struct GameNet::Parts {
    Parts(GameNet& net, SocketMaker& sockets)
        : line(sockets),
          notices(net),
          connection(net),
          profile(net),
          plots(net),
          vehicles(net),
          pets(net),
          players(net),
          social(net),
          deliveries(net),
          achievements(net),
          world(net),
          presence(net),
          telemetry(net) {}
    Line line;
    Notices notices;
    Connection connection;
    Profile profile;
    Plots plots;
    Vehicles vehicles;
    Pets pets;
    Players players;
    Social social;
    Deliveries deliveries;
    Achievements achievements;
    World world;
    PresenceSender presence;
    Telemetry telemetry;
};

// `_parts` is declared before the references and so exists when they are bound to it; moving it
// below them in the class would break this. `options` is filled after the parts are built, so
// their constructors cannot read it.
GameNet::GameNet(const GameNetOptions& o)
    : _parts(std::make_unique<Parts>(*this, o.sockets ? *o.sockets : real_network())),
      line(_parts->line),
      notices(_parts->notices),
      connection(_parts->connection),
      profile(_parts->profile),
      plots(_parts->plots),
      vehicles(_parts->vehicles),
      pets(_parts->pets),
      players(_parts->players),
      social(_parts->social),
      deliveries(_parts->deliveries),
      achievements(_parts->achievements),
      world(_parts->world),
      presence(_parts->presence),
      telemetry(_parts->telemetry),
      me(_parts->profile),
      options(o) {}

// The body runs before any member is destroyed, so the plots can still reach the other parts while
// saving.
GameNet::~GameNet() { plots.save_due(time_s(), true); }

void GameNet::start() {
    online_changed.connect(this, [this](bool) { note_change(); });
    connection.start();
    profile.start();
    plots.start();
    vehicles.start();
    pets.start();
    players.start();
    social.start();
    deliveries.start();
    achievements.start();
    world.start();
    telemetry.start();
    // Registered after the parts' own handlers, and the line calls handlers of one op in order of
    // registration, so a part that listens to the same op hears it first. A second `start` would
    // register everything twice.
    for (const Op<Answer>& op : Say::ACTION_RESULTS) line.on(op, [this, name = op.name.id](AnswerPatch& news) { on_action(name, news); });
}

void GameNet::poll(double now_s) {
    // The first frame counts as 0 seconds, and so does a clock that steps back: 10.0 followed by
    // 10.5 gives 0.5, followed by 9.0 gives 0.
    const double delta_s = _last_poll_s < 0 ? 0 : std::max(0.0, now_s - _last_poll_s);
    _last_poll_s = now_s;
    const Stopwatch watch;
    presence.poll(delta_s);
    telemetry.poll(delta_s);
    connection.poll(delta_s);
    world.poll(now_s);
    plots.grow_trees(now_s);
    plots.flush_changes();
    // The flag is cleared before the calls, so a profile that arrives during them is kept for the
    // next frame. Several profiles in one frame lead to one round of notices.
    if (std::exchange(_profile_arrived, false)) {
        notices.for_power_debt();
        telemetry.maybe_upkeep_alert();
    }
    if (std::exchange(_welcomed, false)) telemetry.on_welcome();
    plots.save_due(now_s);
    if (line.take_news() || std::exchange(_changed, false)) changed();
    // The time includes the listeners to `changed`. It is measured in milliseconds and logged in
    // microseconds: 25.5 ms appears as 25500.
    if (watch.ms() > 20) log_info("[frame-diag] GameNet process slow=%d us", static_cast<int>(watch.ms() * 1000));
}

bool GameNet::is_online() const { return connection.is_online(); }
int64_t GameNet::user_id() const { return connection.user_id; }
const std::string& GameNet::username() const { return connection.username; }
int GameNet::my_slot() const { return plots.my_plot_slot_id(); }
bool GameNet::is_my_slot(int slot_id) const { return plots.is_my_slot(slot_id); }
const Property& GameNet::property(int slot_id) const { return plots.get_slot_property(slot_id); }
Vec3 GameNet::plot_origin(int slot_id) const { return plots.plot_origin(slot_id); }
double GameNet::server_time() const { return world.get_server_time(); }
void GameNet::request_sync() { connection.request_sync(); }
// Either is enough: a session that only spectates, or the login scene running. `Scene::none` does
// not count as the lobby.
bool GameNet::looks_on_from_lobby() const { return connection.lobby_spectate_mode || _scene == Scene::login; }

// The scene is stored first, so that telemetry finds the new one if it asks. The upkeep check also
// runs after a profile arrives, which covers both orders of scene and profile.
void GameNet::set_scene(Scene scene) {
    _scene = scene;
    telemetry.scene_changed();
    telemetry.maybe_upkeep_alert();
}

// The order matters: who hears one signal finds everything before it in the mirror.
void GameNet::apply_profile(AnswerPatch& news, bool is_welcome) {
    world.sync_clock(news.value.server_time);
    connection.apply_server_stats(news);
    news.take(&Answer::user_id, connection.user_id);
    news.take(&Answer::username, connection.username);
    profile.apply_account(news);
    plots.apply_all(news);
    achievements.apply_profile(news);
    vehicles.apply_profile(news);
    pets.apply(news);
    players.apply_list(news);
    profile.apply_person(news, is_welcome);
    world.apply_market(news);
    world.apply_state(news);
    social.apply_friends(news);
    profile.apply_quests(news);
    deliveries.apply(news);
    plots.mail_may_have_changed();
    _profile_arrived = true;
    // Joined with the old value, so a sync in the same frame does not wipe out a welcome that
    // `poll` has yet to handle.
    _welcomed = _welcomed || is_welcome;
}

// Deliveries are not touched here; the handlers for orders and claimed boxes call this and then
// apply the delivery themselves.
void GameNet::apply_action_result(Id op, AnswerPatch& news) {
    profile.apply_balance(news);
    profile.apply_inventory(news);
    plots.apply_changes(news);
    world.apply_market(news);
    profile.apply_quests(news);
    vehicles.apply_cargo(op, news);
}

void GameNet::on_action(Id op, AnswerPatch& news) {
    // Taken first, since the notice is given the state from before the result.
    const Notices::Before before{profile.gold, profile.inventory};
    apply_action_result(op, news);
    vehicles.apply_hitches(news);
    vehicles.apply_result(op, news);
    notices.for_action(op, news, before);
    action_ok(op, news);
    if (op == Say::paint_ok.name) plots.sprays_confirmed();
    if (op == Say::land_ok.name) plots.mail_may_have_changed();
}

void GameNet::reset_profile() {
    profile.reset();
    plots.reset();
    vehicles.reset();
    pets.reset();
    players.reset();
    social.reset();
    // Emptied directly instead of through `clear`, so no `delivery_changed` is told during a
    // reset.
    deliveries.active_deliveries.clear();
    achievements.reset();
    world.reset();
    connection.lobby_spectate_mode = false;
    connection.online_count = 0;
}
