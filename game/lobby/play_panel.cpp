/*
 * Shows the form, the server's figures and the buttons. Typing goes straight into the flow's form
 * and the buttons call the flow; its changed signal, the ping and the server's statistics come
 * back through refresh_soon(), which gathers them into one refresh(). The controls are made once,
 * and refresh() then shows or hides them for signing in, registering or an open session. _bound
 * ties each field to its member of the form and sets the order in which the keyboard visits them.
 */
#include "game/lobby/play_panel.h"

#include "engine/gui/gui.h"
#include "game/common/session_service.h"
#include "game/lobby/community_sign_in.h"
#include "game/lobby/lobby_widgets.h"
#include "game/ui_kit/ping_color.h"
#include "rules/map.h"
#include "session/connection.h"

namespace {

constexpr float TEXT = 19, SMALL = 16;

// Also takes the red box of a mistake off again, by applying the usual look anew.
TextField* dress(TextField* field) {
    UIT::apply_field(field)->set_font_size(static_cast<float>(UIT::pxi(TEXT)));
    return field;
}

}  // namespace

// low is for little height: fields in two columns, the ways in on one line, and no title or
// separator.
PlayPanel::PlayPanel(LobbyFlow& flow, bool low) : Panel("PlayPanel"), _flow(flow) {
    StyleBox glass = UIT::lobby_glass(18);
    glass.fill = {0.03f, 0.055f, 0.042f, 0.8f};
    glass.margin = {UIT::px(24), UIT::px(20)};
    set_box(glass);
    auto* rows = add<ColumnBox>(UIT::px(12));
    build_server(*rows, low);
    if (!low) rows->add<Separator>();
    build_form(*rows, low);
    build_buttons(*rows, low);
    _status = add_paragraph(*rows, "ui.lobby.status.connect", SMALL, UIT::C_LOBBY_MUTED);
    _status->set_name("Status");
    _status->set_text_align(TextAlign::center);
}

void PlayPanel::build_server(Node& rows, bool low) {
    auto* title = add_label(rows, "ui.lobby.connect_title", 16, UIT::C_LOBBY_GOLD);
    title->set_face(FontFace::bold);
    title->set_shown(!low);
    auto* names = rows.add<ColumnBox>(UIT::px(2));
    _server = add_label(*names, "ui.lobby.server_name", 24, UIT::C_LOBBY_CREAM);
    _server->set_face(FontFace::bold);
    _server->set_ellipsis(true);
    add_label(*names, "ui.lobby.server_official", SMALL, UIT::C_LOBBY_MUTED)->set_shown(!low);
    StyleBox chosen = UIT::lobby_server_selected();
    chosen.border_width = 1;
    chosen.margin = {UIT::px(14), UIT::px(9)};
    _figures = rows.add<Panel>(chosen);
    auto* figures = _figures->add<FlowBox>(Vec2(UIT::px(18), UIT::px(2)));
    _registered = add_label(*figures, {}, SMALL, UIT::C_TEXT);
    _online = add_label(*figures, {}, SMALL, UIT::C_TEXT);
    _ping = add_label(*figures, {}, SMALL, UIT::C_MUTED);
}

// value names the form's member that the field writes and refresh() reads back, as
// &LoginForm::email.
PlayPanel::Row PlayPanel::add_row(Node& rows, const char* name, const char* caption, const char* placeholder, std::string LoginForm::*value,
                                  bool secret) {
    Row row{};
    auto* all = rows.add<ColumnBox>(UIT::px(6));
    all->set_grow(1);
    row.all = all;
    add_label(*all, caption, SMALL, UIT::C_LOBBY_TAN);
    row.field = dress(all->add<TextField>(Text(placeholder), name));
    row.field->set_min_height(UIT::px(42));
    row.field->set_secret(secret);
    row.field->set_greatest_length(256);
    if (secret) row.field->set_keyboard(KeyboardKind::password);
    row.field->changed.connect(this, [this, value](const std::string& text) {
        _flow.form.*value = text;
        // Typing in any field clears the mark, not just in the marked one.
        if (_mistaken) dress(std::exchange(_mistaken, nullptr));
    });
    row.field->entered.connect(this, [this, field = row.field](const std::string&) { next_field(field); });
    _bound.emplace_back(row.field, value);
    return row;
}

void PlayPanel::build_form(Node& rows, bool low) {
    _fields = rows.add<ColumnBox>(UIT::px(6), "Fields");
    auto* grid = _fields->add<GridBox>(low ? 2 : 1, Vec2(UIT::px(14), UIT::px(6)));
    // The rows go into _bound in this order, which next_field() and take_keyboard() follow.
    _user = add_row(*grid, "User", "ui.lobby.user", "ui.lobby.user_ph", &LoginForm::username, false);
    _email = add_row(*grid, "Email", "ui.lobby.email", "ui.lobby.email_ph", &LoginForm::email, false);
    _email.field->set_keyboard(KeyboardKind::email);
    _password = add_row(*grid, "Password", "ui.lobby.password", "••••••••", &LoginForm::password, true);
    _again = add_row(*grid, "PasswordAgain", "ui.lobby.password_confirm", "ui.lobby.password_confirm_ph", &LoginForm::password_again, true);

    auto* checks = _fields->add<RowBox>(UIT::px(18));
    _show = add_lobby_check(*checks, "Show", "ui.lobby.show", UIT::C_LOBBY_MUTED);
    _show->toggled.connect(this, [this](bool on) {
        _password.field->set_secret(!on);
        _again.field->set_secret(!on);
    });
    _remember = add_lobby_check(*checks, "Remember", "ui.lobby.remember", UIT::C_LOBBY_MUTED);
    _remember->toggled.connect(this, [this](bool on) { _flow.form.remember = on; });
}

void PlayPanel::build_buttons(Node& rows, bool low) {
    auto* line = low ? rows.add<RowBox>(UIT::px(10)) : nullptr;  // all ways in stay in sight
    Node& ways = line ? *static_cast<Node*>(line) : rows;
    _play = add_button(ways, "ui.lobby.enter_world", ButtonLook::play, [this] { _flow.press_play(); });
    _play->set_name("Play");
    _play->set_min_height(UIT::px(58));
    // Beside _actions, which grows by 1, it takes two shares of the spare width when low.
    _play->set_grow(2);

    _actions = ways.add<RowBox>(UIT::px(10));
    _actions->set_grow(1);
    // Shown only while registering, so it leads back to signing in; the large button does the
    // signing in itself.
    _sign_in = add_button(*_actions, "ui.lobby.login", ButtonLook::secondary, [this] { _flow.press_have_account(); });
    _register = add_button(*_actions, "ui.lobby.register", ButtonLook::primary, [this] { _flow.press_register(); });
    _sign_in->set_name("SignIn");
    _register->set_name("Register");
    for (Button* button : {_sign_in, _register}) {
        button->set_grow(1);
        button->set_min_height(UIT::px(46));
        button->set_font_size(static_cast<float>(UIT::pxi(TEXT - 2)));
    }
    _forgot = rows.add<Button>("ui.lobby.forgot");
    _forgot->set_flat(true);
    _forgot->set_focusable(false);
    _forgot->set_box(StyleBox::none());
    _forgot->set_box(ControlState::hover, StyleBox::none());
    _forgot->set_box(ControlState::pressed, StyleBox::none());
    _forgot->set_font_size(static_cast<float>(UIT::pxi(SMALL)));
    _forgot->set_text_color(UIT::C_LOBBY_MUTED);
    _forgot->set_text_color(ControlState::hover, UIT::C_LOBBY_GOLD);
    _forgot->set_text_color(ControlState::pressed, UIT::C_LOBBY_GOLD);
    _forgot->set_align(Align::center, Align::start);
    _forgot->pressed.connect(this, [this] { _flow.forgot_password(); });
    _community = rows.add<CommunitySignIn>(_flow);
    _log_out = add_button(rows, "ui.lobby.logout", ButtonLook::secondary, [this] { _flow.log_out(); });
    _log_out->set_name("LogOut");
    _log_out->set_min_height(UIT::px(46));
    _log_out->set_font_size(static_cast<float>(UIT::pxi(TEXT - 2)));
}

void PlayPanel::ready() {
    Connection& connection = game_net(this).connection;
    _flow.changed.connect(this, &PlayPanel::refresh_soon);
    _flow.mistaken.connect(this, &PlayPanel::mark_mistake);
    connection.ping_updated.connect(this, [this](int) { refresh_soon(); });
    connection.server_stats_updated.connect(this, &PlayPanel::refresh_soon);
    // No signal need have come yet; this takes over what the flow already holds, as after a
    // rebuild of the lobby.
    refresh();
}

void PlayPanel::refresh_soon() {
    // The first signal sets the flag and defers; others before the refresh runs find it set and
    // return.
    if (std::exchange(_refresh_due, true)) return;
    defer([this] { refresh(); });
}

void PlayPanel::refresh() {
    // Cleared first, so a signal that comes during the refresh asks for another.
    _refresh_due = false;
    const bool session = _flow.has_session(), signing_up = _flow.signing_up();
    // The exchange stands first so that the mode is remembered even when nothing is marked. A mark
    // made in one mode must not stay in the other.
    if (std::exchange(_signed_up, signing_up) != signing_up && _mistaken) dress(std::exchange(_mistaken, nullptr));
    // Writes only where the texts differ, which leaves the field being typed in alone: its text is
    // already in the form.
    for (const auto& [field, value] : _bound)
        if (field->text() != _flow.form.*value) field->set_text(_flow.form.*value);
    // Set without the signal, which would write the same value back into the form.
    _remember->set_on_silently(_flow.form.remember);

    for (Control* control : std::initializer_list<Control*>{_fields, _actions}) control->set_shown(!session);
    for (const Row& row : {_email, _again}) row.all->set_shown(signing_up);
    _forgot->set_shown(!session && !signing_up);
    _community->set_shown(!session && !signing_up);
    _figures->set_shown(!signing_up);  // one thing at a time, and room for four fields
    _log_out->set_shown(session);
    _play->set_text(signing_up ? "ui.lobby.make_character" : "ui.lobby.enter_world");
    _register->set_shown(!signing_up);  // the large button does it now
    _sign_in->set_shown(signing_up);    // and else it signs in

    const bool busy = _flow.busy();
    for (Button* button : {_sign_in, _register, _play}) button->set_disabled(busy);
    // The flow decides this apart from busy, so a wait need not lock it.
    _log_out->set_disabled(!_flow.may_log_out());
    _status->set_text(_flow.status());
    refresh_server();
    // Only a change of mode moves the focus; a refresh for the ping must not pull the cursor away
    // from someone typing. It comes last because take_keyboard() asks which fields are shown.
    if (signing_up != std::exchange(_was_signing_up, signing_up) || session != std::exchange(_had_session, session)) take_keyboard();
}

void PlayPanel::refresh_server() {
    const Connection& c = game_net(this).connection;
    // A limit of zero or less counts as unknown, and SLOT_COUNT stands in.
    const int most = c.max_players > 0 ? c.max_players : MC::SLOT_COUNT;
    _server->set_text(c.server_name.empty() ? Text("ui.lobby.server_name") : Text::plain(c.server_name));
    if (c.is_socket_open()) {
        _registered->set_text({"ui.lobby.registered", {c.registered_count, most}});
        _online->set_text({"ui.lobby.online", {c.online_count, most}});
        // Below zero means not measured yet, while 0 ms is shown as a true figure.
        _ping->set_text(c.ping_ms >= 0 ? Text("ui.lobby.ping", {c.ping_ms}) : Text("ui.lobby.ping_dots"));
        _ping->set_text_color(c.ping_ms >= 0 ? ping_color(c.ping_ms) : UIT::C_LOBBY_MUTED);
    } else {
        // Dots while a connection is being made, dashes when none is; the limit shows either way.
        const bool soon = c.is_connecting();
        _registered->set_text({soon ? "ui.lobby.registered_dots" : "ui.lobby.registered_dash", {most}});
        _online->set_text({soon ? "ui.lobby.online_dots" : "ui.lobby.online_dash", {most}});
        _ping->set_text(soon ? "ui.lobby.ping_dots" : "ui.lobby.ping_dash");
        _ping->set_text_color(soon ? UIT::C_LOBBY_MUTED : UIT::C_MUTED);
    }
}

// Enter goes on to the next field that is still empty, and from the last one to the deed.
void PlayPanel::next_field(const TextField* after) {
    // Searches from the first field on, so it may also lead back to an earlier one. With a name
    // and no password Enter goes to the password; with both filled it falls through to
    // press_play(). Hidden rows do not count, nor does the field Enter was pressed in, even when
    // empty.
    for (const auto& [field, value] : _bound)
        if (field != after && field->shown_on_screen() && field->text().empty()) return field->focus();
    _flow.press_play();
}

// The field turns red and has the cursor.
void PlayPanel::mark_mistake(FormField where) {
    // Indexed by FormField, so the order must match it; terms has no field here and returns before
    // the lookup.
    TextField* const fields[] = {_user.field, _email.field, _password.field, _again.field};
    if (where == FormField::terms) return;  // on the character's page
    if (_mistaken) dress(_mistaken);
    _mistaken = fields[static_cast<size_t>(where)];
    StyleBox box = UIT::inv_row();
    box.border = UIT::C_HUD_WARN;
    box.border_width = 2;
    // Both states, since the field gets the focus on the next line and must still show the mark
    // after losing it.
    for (const ControlState state : {ControlState::normal, ControlState::focus}) _mistaken->set_box(state, box);
    _mistaken->focus();
}

void PlayPanel::take_keyboard() {
    if (const Control* now = gui() ? gui()->focused() : nullptr; now && now->layer() != layer()) return;  // a modal has it
    // The fields are hidden then, so the large button gets the focus.
    if (_flow.has_session() && gui()) return gui()->set_focus(_play, false);
    // With a remembered name the cursor lands in the password; with nothing left empty, the focus
    // goes to the large button.
    for (const auto& [field, value] : _bound)
        if (field->shown_on_screen() && field->text().empty()) return field->focus();
    _play->focus();
}
