// Accounts and sessions: who one is, and that it is really him.
#include "base/text.h"
#include "rules/appearance.h"
#include "server/life.h"
#include "server/presence.h"
#include "server/profile.h"
#include "server/requests.h"
#include "server/secrets.h"
#include "server/settle.h"
#include "server/social.h"

namespace {

constexpr size_t SHORTEST_NAME = 3, LONGEST_NAME = 20, SHORTEST_PASSWORD = 4, LONGEST_PASSWORD = 256, LONGEST_EMAIL = 120;
constexpr int MOST_WRONG_PASSWORDS = 10;
constexpr double WRONG_PASSWORD_SPAN_S = 60;

// Names are typed into chat commands, so they are one word.
bool has_odd_sign(std::string_view name) {
    for (size_t at = 0; at < name.size();) {
        const uint32_t sign = next_code_point(name, at);
        if (sign <= ' ' || sign == 0x7F || sign == 0xFFFD || sign == '[' || sign == ']' || (sign >= 0x2000 && sign < 0x2070)) return true;
    }
    return false;
}

bool looks_like_email(std::string_view email) {
    const size_t at = email.find('@'), dot = email.rfind('.');
    return at != std::string_view::npos && at > 0 && dot != std::string_view::npos && dot > at + 1 && dot + 1 < email.size() &&
        email.size() <= LONGEST_EMAIL && !has_odd_sign(email);
}

// "" when an account of that name can be made.
std::string name_trouble(Town& town, const std::string& name, const std::string& email) {
    const size_t length = text_length(name);
    if (length < SHORTEST_NAME) return "too_short";
    if (length > LONGEST_NAME) return "too_long";
    if (has_odd_sign(name)) return "error";
    if (town.account_named(name)) return "taken";
    if (!email.empty() && !looks_like_email(email)) return "email_invalid";
    if (!email.empty() && town.account_with_email(email)) return "email_taken";
    return "";
}

void sign_out(Town& town, Visitor& visitor) {
    if (!visitor.account) return;
    const Account& me = *visitor.account;
    leave_world(town, visitor);
    visitor.account = nullptr;
    visitor.session.clear();
    tell_friends(town, me);
}

void sign_in(Town& town, Visitor& visitor, Account& account, const std::string& token, bool spectating) {
    if (visitor.account && visitor.account != &account) sign_out(town, visitor);
    if (Visitor* other = town.visitor(account.user_id); other && other != &visitor) {
        other->say(Say::session_kicked, Kick{"session_replaced"});
        sign_out(town, *other);
        other->leaving = true;
    }
    if (spectating) leave_world(town, visitor);
    const bool came = !visitor.account;
    visitor.account = &account;
    visitor.spectating = spectating;
    visitor.session = token_key(token);
    town.keep_session(visitor.session, account.user_id);
    if (!visitor.present) enter_world(town, visitor);
    visitor.say(Say::auth_ok, AuthOk{token, account.user_id, account.username, spectating});
    visitor.say(Say::welcome, profile(town, visitor));
    if (came) tell_friends(town, account);
}

Refused log_in(Town& town, Visitor& visitor, const SignIn& asked) {
    if (asked.username.empty() || asked.password.empty()) return "username and password required";
    auto& tries = town.sign_in_tries[visitor.from];
    if (town.now() - tries.since > WRONG_PASSWORD_SPAN_S) tries = {0, town.now()};
    if (tries.wrong >= MOST_WRONG_PASSWORDS) return "too many attempts, try later";
    Account* account = town.account_named(asked.username);
    if (!account || asked.password.size() > LONGEST_PASSWORD || !password_fits(asked.password, town.password(*account))) {
        ++tries.wrong;
        return "invalid credentials";
    }
    sign_in(town, visitor, *account, new_token(), asked.lobby_spectate.value_or(false));
    return "";
}

Refused register_account(Town& town, Visitor& visitor, const Register& asked) {
    if (!asked.tos_accepted) return "must accept terms";
    if (asked.password.size() < SHORTEST_PASSWORD) return "password too short (min 4)";
    if (asked.password.size() > LONGEST_PASSWORD) return "register failed";
    const std::string trouble = name_trouble(town, asked.username, asked.email);
    if (trouble == "taken") return "username taken";
    if (trouble == "email_taken") return "email taken";
    if (trouble == "email_invalid") return "invalid email";
    if (!trouble.empty()) return "register failed";
    std::string hash = hash_password(asked.password);
    if (hash.empty()) return "register failed";

    Account& account = town.add_account(asked.username, asked.email);
    town.set_password(account, std::move(hash));
    account.gender = asked.character_gender == Gender::female ? Gender::female : Gender::male;
    account.appearance = AppearanceCatalog::sanitize(asked.appearance);
    welcome_newcomer(town, account);
    sign_in(town, visitor, account, new_token(), false);
    return "";
}

Refused resume(Town& town, Visitor& visitor, const Resume& asked) {
    if (asked.token.empty()) return "token required";
    Account* account = town.account(town.session_user(token_key(asked.token)));
    if (!account) return "session expired";
    sign_in(town, visitor, *account, asked.token, asked.lobby_spectate.value_or(false));
    return "";
}

Refused check_username(Town& town, Visitor& visitor, const CheckUsername& asked) {
    const std::string trouble = name_trouble(town, asked.username, asked.email);
    visitor.say(Say::username_check, UsernameCheck{trouble.empty() ? "available" : trouble});
    return "";
}

// Whoever knows a name could take the account with it.
Refused reset_password(Town&, Visitor&, const SignIn&) { return "password reset disabled"; }
Refused discord_login(Town&, Visitor&, const DiscordLogin&) { return "discord login unavailable"; }

Refused log_out(Town& town, Visitor& visitor, const Nothing&) {
    if (visitor.account) town.end_session(visitor.session);
    sign_out(town, visitor);
    visitor.say(Say::logout_ok, Nothing{});
    return "";
}

Refused ping(Town& town, Visitor& visitor, const Nothing&) {
    AnswerPatch news;
    add_server_figures(town, news);
    visitor.say(Say::pong, news);
    return "";
}

Refused sync(Town& town, Visitor& visitor, const Nothing&) {
    visitor.say(Say::sync, profile(town, visitor));
    return "";
}

}  // namespace

void add_sign_in(Requests& requests) {
    requests.on_anyone(Ask::login, &log_in);
    requests.on_anyone(Ask::register_user, &register_account);
    requests.on_anyone(Ask::resume, &resume);
    requests.on_anyone(Ask::check_username, &check_username);
    requests.on_anyone(Ask::reset_password, &reset_password);
    requests.on_anyone(Ask::discord_login, &discord_login);
    requests.on_anyone(Ask::logout, &log_out);
    requests.on_anyone(Ask::ping, &ping);
    requests.on(Ask::sync, &sync);
}
