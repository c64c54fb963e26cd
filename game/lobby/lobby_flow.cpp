/*
 * Leads the player from the sign-in form through registration and the character into the world.
 * `_waiting` names the one answer that is due and `_step` the place in registration; the press
 * methods set them and send a request, and the connection's signals move them on. poll() has to be
 * called regularly: it notices lost lines and silent servers, speaks held-back errors, and signs
 * in quietly to look on. on_authenticated() is where the ways meet, and it decides by `_waiting`
 * whether the player goes on into the world.
 */
#include "game/lobby/lobby_flow.h"

#include "rules/accounts.h"
#include "rules/appearance.h"
#include "rules/error_texts.h"
#include "session/connection.h"
#include "session/notices.h"
#include "session/plots.h"
#include "session/profile.h"
#include "session/telemetry.h"

#include <algorithm>

namespace {

constexpr double ANSWER_LIMIT_S = 15, PING_EVERY_S = 5, LONGEST_RETRY_S = 30;

}  // namespace

LobbyFlow::LobbyFlow(GameNet& net, LoginPrefs& prefs)
    : form(prefs, net.connection.username), look(AppearanceCatalog::defaults()), _net(net) {
    // The password may arrive after the flow is gone, hence the weak reference.
    prefs.read_password([self = Weak<LobbyFlow>(this)](const std::string& password) {
        if (self && self->form.fill_in(password)) self->changed();
    });

    Connection& c = connection();
    c.authenticated.connect(this, [this](int64_t, const std::string&, int64_t) { on_authenticated(); });
    c.username_checked.connect(this, &LobbyFlow::on_username_checked);
    net.refused.connect(this, &LobbyFlow::on_error);
    c.session_kicked.connect(this, [this](const std::string& reason) {
        // Kept for end_session(), which lets the remembered account come back after a restart.
        _town_restarts = reason == "server_restart";
        if (reason == "session_replaced") _sent_out = "ui.toast.kicked_replaced";
    });
    c.logged_out.connect(this, [this] { end_session(); });
    net.online_changed.connect(this, [this](bool) { changed(); });
    c.reconnect_counts_down.connect(this, [this](int) { changed(); });
    net.telemetry.version_mismatch.connect(this, [this](const std::string& version, bool force) { update_wanted(version, force); });
    net.notices.raised.connect(this, [this](const Notice& notice) {
        // Somebody has already told the player of an error, so the one held back for poll() is
        // dropped.
        if (notice.kind == Notice::Kind::error) _unsaid = {};
    });
}

bool LobbyFlow::has_session() const { return !connection().session_token.empty(); }
// A reconnect can go on for long, so it does not keep the player from signing out.
bool LobbyFlow::may_log_out() const { return !busy() || connection().is_reconnecting(); }
bool LobbyFlow::looks_on() const { return connection().is_online() && connection().lobby_spectate_mode; }

Text LobbyFlow::status() const {
    // The order matters: a pending answer comes before the open form, and that before the state of
    // the session.
    switch (_waiting) {
    case Waiting::sign_in: return "ui.lobby.status.connecting";
    case Waiting::name_check: return "ui.lobby.status.checking_user";
    case Waiting::registration: return "ui.char.status_creating";
    case Waiting::completion: return "ui.char.status_saving";
    case Waiting::session: return connection().is_online() ? "ui.lobby.status.entering" : "ui.lobby.status.resuming";
    case Waiting::world: return "ui.lobby.status.entering";
    case Waiting::nothing: break;
    }
    if (_step == RegisterStep::character) return _finishing ? "ui.char.status_before" : "ui.char.status_pick";
    if (_signing_up) return "ui.lobby.status.confirm_pass";
    if (!_outside.empty()) return _outside;
    if (_asked_to_look_on && !connection().is_online()) return "ui.lobby.status.connecting";
    if (!has_session()) return _sent_out.empty() ? "ui.lobby.status.connect" : _sent_out;
    const std::string& name = connection().username;
    if (connection().is_online() && !_net.me.character_ready) return "ui.lobby.status.create_char";
    if (looks_on()) return {"ui.lobby.status.spectate", {name}};
    if (connection().is_online()) return "ui.lobby.status.ready_play";
    return name.empty() ? Text("ui.lobby.status.ready") : Text("ui.lobby.status.welcome", {name});
}

void LobbyFlow::wait_outside(Text why) {
    // Callers may repeat themselves; only a new text tells the listeners.
    if (_outside == why) return;
    _outside = std::move(why);
    changed();
}

void LobbyFlow::wait_for(Waiting what) {
    _waiting = what;
    // Cleared for each new wait, so a caller that wants to go on into the world sets it after this
    // call.
    _enters_then = false;
    _answer_left = ANSWER_LIMIT_S;
    // Asking for anything by hand lifts the ban on signing in by itself that end_session() may
    // have set.
    _stay_signed_out = false;
    changed();
}

void LobbyFlow::stop_waiting() {
    if (_step == RegisterStep::checking) _step = RegisterStep::none;
    // `_waiting` is already cleared when entry_cancelled goes out, so its listeners find the flow
    // free.
    if (std::exchange(_waiting, Waiting::nothing) == Waiting::world) {
        _net.telemetry.world_loading_ended();
        entry_cancelled();
    }
    changed();
}

void LobbyFlow::poll(double delta_s) {
    // One poll after on_error() held it back, unless another error was raised in between.
    if (!_unsaid.empty()) _net.notices.error(std::exchange(_unsaid, {}));

    const Connection& c = connection();
    const bool gone = !c.is_socket_open() && !c.is_connecting() && !c.is_reconnecting();
    // Entry into the world is left alone here; the other waits end, as no answer can come any
    // more.
    if (gone && busy() && _waiting != Waiting::world) line_lost();
    if (gone) _asked_to_look_on = false;

    // The session watches over sign-ins itself.
    if (c.is_socket_open() && (_waiting == Waiting::name_check || _waiting == Waiting::completion)) {
        _answer_left -= delta_s;
        if (_answer_left <= 0) {
            stop_waiting();
            _net.notices.error(ErrorI18n::text("auth timeout"));
        }
    }
    // Zero while the line is closed, so the first poll after it opens sends a ping at once.
    _ping_left = c.is_socket_open() ? _ping_left - delta_s : 0;
    if (c.is_socket_open() && _ping_left <= 0) {
        _ping_left = PING_EVERY_S;
        connection().ping();
    }
    look_on_if_due(delta_s);
}

void LobbyFlow::line_lost() {
    // The request may have reached the server although its answer did not; on_error() uses this
    // when the name turns out to be taken at the next try.
    _may_be_registered |= _waiting == Waiting::registration;
    stop_waiting();
    _net.notices.error("ui.lobby.err.no_server");
}

// --- Looking on ---

// A known account signs in by itself, and without one the line opens, to show how the server fares. Tries come ever
// more rarely while nobody answers.
void LobbyFlow::look_on_if_due(double delta_s) {
    Connection& c = connection();
    if (busy() || _asked_to_look_on || looks_on() || c.is_connecting() || c.is_reconnecting()) return;
    // Nothing is tried behind the player's back while they fill in a registration or make a
    // character.
    const bool by_itself = !_stay_signed_out && !_signing_up && _step == RegisterStep::none;
    const bool by_token = has_session() && by_itself;
    const std::string* by_password = !has_session() && by_itself ? form.known_password() : nullptr;
    // The line is open and there is nothing to sign in with, so the waits start small again next
    // time.
    if (c.is_socket_open() && !by_token && !by_password) {
        _tries = 0;
        _retry_left = 0;
        return;
    }
    _retry_left -= delta_s;
    if (_retry_left > 0) return;
    // The waits are 2, 4, 8 and 16 s, then 30, since 32 is cut to the limit; the inner min keeps
    // the shift from growing with the tries.
    _retry_left = std::min(LONGEST_RETRY_S, 2.0 * (1 << std::min(_tries, 4)));
    // True on the second try alone, so one lost try stays quiet and a long outage is told once.
    if (_tries++ == 1) _net.notices.warn("ui.lobby.err.no_server");
    // Marks a quiet sign-in, whose failure on_error() does not announce. A bare connection is not
    // marked, as no sign-in answers it.
    _asked_to_look_on = by_token || by_password;
    if (by_token) c.ensure_lobby_spectate();
    else if (by_password) c.login_user(form.username, *by_password, true);
    else c.connect_to_server();
    changed();
}

// --- Signing in ---

void LobbyFlow::press_play() {
    if (busy()) return;
    if (has_session()) enter();
    else if (_step == RegisterStep::character) confirm_character();
    else if (_signing_up) press_register();
    else {
        press_sign_in();
        // press_sign_in() may have refused the form, and then nothing is under way; it also
        // cleared this flag through wait_for().
        _enters_then = busy();
    }
}

void LobbyFlow::press_sign_in() {
    if (busy()) return;
    _signing_up = false;
    _step = RegisterStep::none;
    changed();
    if (const auto mistake = form.mistake_in_sign_in()) return refuse(*mistake);
    form.sent();
    wait_for(Waiting::sign_in);
    connection().login_user(form.username, form.password, true);
}

void LobbyFlow::press_register() {
    if (busy()) return;
    // The first press only opens the field for the repeated password; the next one checks the form
    // and sends it.
    if (!_signing_up) {
        _signing_up = true;
        form.password_again.clear();
        return changed();
    }
    if (const auto mistake = form.mistake_in_registration()) return refuse(*mistake);
    _step = RegisterStep::checking;
    wait_for(Waiting::name_check);
    connection().check_username(form.username, form.email);
}

void LobbyFlow::press_have_account() {
    if (busy()) return;
    _signing_up = false;
    changed();
}

void LobbyFlow::refuse(const FormMistake& mistake) {
    _net.notices.error(mistake.why);
    mistaken(mistake.field);
}

void LobbyFlow::on_username_checked(bool available, const std::string& reason) {
    // An answer that comes after the player has left the check, or after it timed out, is ignored.
    if (_step != RegisterStep::checking) return;
    stop_waiting();
    if (!available) return refuse(SignInForm::refused_name(reason));
    // The name is free, so no earlier registration can have gone through under it.
    _may_be_registered = false;
    _net.notices.success({"ui.char.available", {form.username}});
    open_creator(false);
}

void LobbyFlow::forgot_password() { _net.notices.warn("err.password_reset_disabled"); }

// --- The character ---

void LobbyFlow::open_creator(bool finishing) {
    _step = RegisterStep::character;
    // Finishing means the account exists but lacks its character: the look starts from the stored
    // one and is saved to the profile. Otherwise the account is made together with the look.
    _finishing = finishing;
    terms_accepted = false;
    look = finishing ? AppearanceCatalog::sanitize(_net.me.appearance) : AppearanceCatalog::defaults();
    if (finishing) gender = _net.me.character_gender == Gender::female ? Gender::female : Gender::male;
    changed();
}

void LobbyFlow::confirm_character() {
    if (busy() || _step != RegisterStep::character) return;
    // Terms are asked for only where an account is about to be made.
    if (!_finishing && !terms_accepted) return refuse({FormField::terms, "ui.char.tos_need"});
    look = AppearanceCatalog::sanitize(look);
    if (_finishing) {
        wait_for(Waiting::completion);
        return _net.profile.complete_character(gender, look);
    }
    form.sent();
    wait_for(Waiting::registration);
    connection().register_user(form.username, form.password, gender, look, true, AccountRules::TERMS_VERSION, form.email);
}

void LobbyFlow::back_from_character() {
    if (busy()) return;
    _step = RegisterStep::none;
    _signing_up = false;
    // An account that exists keeps its session and is only reminded; a new one is given up, and
    // the gender goes back to its default.
    if (std::exchange(_finishing, false)) {
        _net.notices.warn("ui.lobby.toast.char_pending");
    } else {
        gender = Gender::male;
        _net.notices.success("ui.lobby.toast.register_cancel");
    }
    changed();
}

// --- Into the world ---

bool LobbyFlow::refuse_old_client() {
    if (!_net.telemetry.update_blocked) return false;
    stop_waiting();
    _net.notices.error("ui.lobby.err.update_client");
    update_wanted(_net.telemetry.server_game_version, true);
    return true;
}

void LobbyFlow::enter() {
    if (refuse_old_client()) return;
    Connection& c = connection();
    // The character comes first, even when the session is already a full one.
    if (c.is_online() && !_net.me.character_ready) return open_creator(true);
    if (c.is_online() && !c.lobby_spectate_mode) return begin_entry();
    // A connection under way is not started twice; on_authenticated() finds the wait for the
    // session and carries on from there.
    const bool on_its_way = c.is_connecting() || c.is_reconnecting();
    wait_for(Waiting::session);
    if (!on_its_way) c.resume_session(false);
}

void LobbyFlow::begin_entry() {
    _step = RegisterStep::none;
    _finishing = false;
    // Set before entry_begun goes out, so a listener that fails at once can call entry_failed()
    // and find the wait to end.
    wait_for(Waiting::world);
    _net.telemetry.report_ftue("loading_start");
    entry_begun();
}

void LobbyFlow::entry_failed() {
    if (_waiting == Waiting::world) stop_waiting();
}

void LobbyFlow::on_authenticated() {
    _sent_out = {};
    _asked_to_look_on = false;
    _tries = 0;
    _retry_left = 0;
    _signing_up = false;
    // Only a password that was just sent from the form is confirmed, not a session resumed by its
    // token.
    if (_waiting == Waiting::sign_in || _waiting == Waiting::registration) form.accepted();
    greet();

    // Worked out here, before the calls below change `_waiting`. A plain sign-in stays in the
    // lobby unless play was pressed.
    const bool enters = _waiting == Waiting::registration || _waiting == Waiting::completion || _waiting == Waiting::session ||
        (_waiting == Waiting::sign_in && _enters_then);
    if (_waiting == Waiting::world) {
        if (looks_on()) connection().resume_session(false);  // asked for before the entry began
        return;
    }
    if (_finishing && _net.me.character_ready) {
        _finishing = false;
        _net.notices.success("ui.lobby.toast.char_ready");
    }
    // A character still to be finished keeps its page open.
    if (!_finishing) _step = RegisterStep::none;
    if (!enters) return stop_waiting();
    if (refuse_old_client()) return;
    if (!_net.me.character_ready) {
        stop_waiting();
        // While finishing, the creator is open already; opening it again would throw away the
        // choices made in it.
        if (!_finishing) open_creator(true);
        return;
    }
    if (!looks_on()) return begin_entry();
    // The session only looks on, so a full one is asked for; its answer comes back through this
    // method and then reaches begin_entry().
    wait_for(Waiting::session);
    connection().resume_session(false);
}

void LobbyFlow::greet() {
    // Once per session: signing in again on the way from looking on to playing brings no second
    // banner, and end_session() clears the mark.
    if (std::exchange(_greeted, true)) return;
    const std::vector<int>& slots = _net.plots.slots();
    const auto free_plots = std::count_if(slots.begin(), slots.end(),
                                          [&](int slot) { return _net.plots.get_slot_state(slot) == SlotState::vacant; });
    std::vector<TextArg> parts{Text("ui.lobby.banner.welcome", {connection().username}), Text("ui.lobby.banner.gold", {_net.me.gold}),
                               Text("ui.lobby.banner.inventory", {_net.me.inventory.size()}),
                               Text("ui.lobby.banner.free_plots", {free_plots})};
    if (const int64_t seeds = _net.me.inventory_qty(id("seed_wheat"))) parts.push_back(Text("ui.lobby.banner.seeds", {seeds}));
    // The pattern needs one %s per part, so it grows with the list: four parts, or five when there
    // are seeds.
    std::string pattern = "%s";
    for (size_t i = 1; i < parts.size(); ++i) pattern += "  ·  %s";
    greeted(Text::pattern(pattern, std::move(parts)));
}

// --- How it ends ---

void LobbyFlow::log_out() {
    if (!may_log_out()) return;
    connection().logout();
    _net.notices.info("ui.lobby.toast.session_closed");
    changed();
}

void LobbyFlow::end_session() {
    // Who signed out or was sent out stays out: two devices would otherwise send each other out for ever. A session
    // that was merely too old leaves the line open, and a remembered account signs in again; so it does when the town
    // is back after a restart.
    _stay_signed_out = !connection().is_socket_open() && !std::exchange(_town_restarts, false);
    _step = RegisterStep::none;
    _finishing = _greeted = _asked_to_look_on = false;
    if (!form.remember) form.password.clear();
    stop_waiting();
}

void LobbyFlow::on_error(const std::string& text) {
    if (!connection().is_socket_open()) return;  // poll() sees lines that are gone
    const bool refused = text != "auth timeout";
    // Nobody asked for this sign-in, so its failure brings no notice.
    if (_waiting == Waiting::nothing && std::exchange(_asked_to_look_on, false)) {
        if (refused && !has_session()) form.forget_known_password(text == "invalid credentials");  // it is not tried again
        return changed();
    }
    // The name is taken perhaps by the player's own earlier try, whose answer was lost. The mark
    // is used up here, so a wrong password does not lead round in a circle.
    if (_waiting == Waiting::registration && text == "username taken" && std::exchange(_may_be_registered, false)) {
        wait_for(Waiting::sign_in);  // it is theirs, if the password fits
        _enters_then = true;
        return connection().login_user(form.username, form.password, true);
    }
    // Held until the next poll(), since the session may raise its own error for the same cause.
    _unsaid = ErrorI18n::text(text);  // unless the session does so at once
    // An error on the way into the world does not end the entry here; entry_failed() does that.
    if (_waiting == Waiting::world) return;
    // Whatever the server has against the account is mended in the form; a silent server only asks for patience.
    if (refused && _waiting == Waiting::registration) {
        _step = RegisterStep::none;
        _signing_up = true;
    }
    // A registration that got no answer in time may still have been carried out.
    _may_be_registered |= !refused && _waiting == Waiting::registration;
    stop_waiting();
    if (text == "invalid credentials") mistaken(FormField::password);
    else if (text == "username taken") mistaken(FormField::username);
}
