// Accounts and sessions: who one is, and that it is really him.
#include "server/sign_in.h"

#include "base/text.h"
#include "rules/accounts.h"
#include "rules/appearance.h"
#include "server/caves.h"
#include "server/community.h"
#include "server/keeper.h"
#include "server/life.h"
#include "server/market_memory.h"
#include "server/names.h"
#include "server/presence.h"
#include "server/profile.h"
#include "server/requests.h"
#include "server/secrets.h"
#include "server/settle.h"
#include "server/social.h"
#include "server/vehicles.h"

using namespace AccountRules;

namespace {

// Both limits are counted per address, not per line, so a new connection does not start afresh.
// Ten tries may come at once, then one every six seconds.
constexpr int MOST_WRONG_PASSWORDS = 10;
constexpr double WRONG_PASSWORD_S = 6;
// A family behind one address, but not a crowd that takes all land: what was taken and left alone is free after a week.
constexpr int MOST_REGISTRATIONS = 10;
constexpr double REGISTRATION_S = 3 * 3600;
constexpr double SILENCE_S = 20, HESITATION_S = 600;  // before the first word, and until one is signed in

// "" when an account of that name can be made.
std::string name_trouble(Town& town, const std::string& name, const std::string& email) {
    const size_t length = text_length(name);
    if (length < SHORTEST_NAME) return "too_short";
    if (length > LONGEST_NAME) return "too_long";
    if (has_odd_letter(name)) return "error";
    if (town.account_named(name)) return "taken";
    // The address is optional: an empty one passes both checks, so many accounts may have none.
    if (!email.empty() && !looks_like_email(email)) return "email_invalid";
    if (!email.empty() && town.account_with_email(email)) return "email_taken";
    return "";
}

}  // namespace

// Ties an account to a line, by whichever way the visitor proved himself. It keeps one rule: an
// account sits on one line at a time. So this line first drops any other account it held, and any
// other line drops this account, before the pointer is set. Callers check password, token and ban
// beforehand; nothing here does.
void sign_in(Town& town, Visitor& visitor, Account& account, const std::string& token, bool spectating) {
    if (visitor.account && visitor.account != &account) {
        garage_car(town, *visitor.account);
        sign_out(town, visitor);
    }
    if (Visitor* other = town.visitor(account.user_id); other && other != &visitor) {
        other->say(Say::session_kicked, Kick{"session_replaced"});
        // The other line must let go of the account before this one takes it, as sign_out still
        // works on the world through that line. Setting leaving only marks the line; it is not
        // removed here.
        sign_out(town, *other);
        other->leaving = true;
    }
    // In the lobby one is away as with a lost line: whoever loads the page anew finds the car where it stood.
    if (spectating) {
        leave_world(town, visitor);
        // A time already set stays, so going from offline to the lobby does not make the absence
        // look shorter.
        if (account.left_at <= 0) account.left_at = town.now();
    } else {
        // resettle runs while left_at still tells when the account left; clearing it first would
        // lose that.
        resettle(town, account);
        account.left_at = 0;
    }
    // Worked out before the next lines overwrite both values. Signing in again on the same line in
    // the same mode gives false, and friends are not told twice.
    const bool came = !visitor.account || visitor.spectating != spectating;  // also from the lobby
    visitor.account = &account;
    visitor.spectating = spectating;
    // The town keeps the key made from the token, while the client gets the token itself. resume
    // makes the key again to find the user.
    visitor.session = token_key(token);
    town.keep_session(visitor.session, account.user_id);
    // Account and mode are set by now, since enter_world gets nothing but the visitor to read them
    // from. A line still present is not entered a second time.
    if (!visitor.present) enter_world(town, visitor);
    visitor.say(Say::auth_ok, AuthOk{token, account.user_id, account.username, spectating});
    visitor.say(Say::welcome, profile(town, visitor));
    tell_bought(town, visitor);
    tell_caves(town, visitor);
    if (came) tell_friends(town, account);
}

namespace {

// Passwords take long on purpose. With strangers about, the town does not wait for them.
Refused think(Town& town, Visitor& visitor, Callback<void()> work, Callback<Refused()> then) {
    // Alone, the work runs at once and the caller gets the true answer. Otherwise the caller gets
    // no refusal yet, which means only that the job has started: the outcome reaches the client
    // through finish_thinking.
    if (town.options.only_here) {
        work();
        return then();
    }
    // One job per line, for there is one place for the job and one for its answer; a second would
    // overwrite the first.
    if (visitor.thinking) return "too many attempts, try later";
    // The work may touch nothing but what it captured. Whatever needs the town belongs in the
    // second callback, which finish_thinking runs later.
    visitor.thinking = start_job(std::move(work));
    visitor.then = [answer = std::move(then)] { return answer().text; };
    return "";
}

Refused log_in(Town& town, Visitor& visitor, const SignIn& asked) {
    if (asked.username.empty() || asked.password.empty()) return "username and password required";
    // The try is charged before the password is looked at and given back once it fits, so many
    // logins in a row cost nothing but wrong ones add up. Unknown names count as well.
    if (!town.addresses[visitor.from].wrong_passwords.allows(town.now(), MOST_WRONG_PASSWORDS, WRONG_PASSWORD_S))
        return "too many attempts, try later";
    Account* account = town.account_named(asked.username);
    // An unknown name, an overlong password and a wrong one get the same words. The overlong one
    // is turned down without being hashed.
    if (!account || asked.password.size() > LONGEST_PASSWORD) return "invalid credentials";
    // The job writes the result and the answer reads it later, when this function has long
    // returned; both closures share ownership of it.
    const auto fits = std::make_shared<bool>(false);
    return think(
        town, visitor, [fits, password = asked.password, hash = town.password(*account)] { *fits = password_fits(password, hash); },
        [&town, &visitor, user = account->user_id, fits, spectate = asked.lobby_spectate.value_or(false)]() -> Refused {
            Account* account = town.account(user);  // it may have gone meanwhile
            if (!*fits || !account) return "invalid credentials";
            town.addresses[visitor.from].wrong_passwords.give_back(WRONG_PASSWORD_S);
            // The ban is looked up after the password fits, so it is told to whoever knows the
            // password.
            if (const Refused no = still_banned(town, *account)) return no;
            sign_in(town, visitor, *account, new_token(), spectate);
            return "";
        });
}

// Turns the codes of name_trouble into the words of a registration. Length and odd letters have no
// words of their own here and end as "register failed"; check_username sends the bare code.
Refused refuse_name(Town& town, const Register& asked) {
    const std::string trouble = name_trouble(town, asked.username, asked.email);
    if (trouble == "taken") return "username taken";
    if (trouble == "email_taken") return "email taken";
    if (trouble == "email_invalid") return "invalid email";
    return trouble.empty() ? "" : "register failed";
}

Refused register_account(Town& town, Visitor& visitor, const Register& asked) {
    if (!asked.tos_accepted) return "must accept terms";
    if (asked.password.size() < SHORTEST_PASSWORD) return "password too short (min 4)";
    if (asked.password.size() > LONGEST_PASSWORD) return "register failed";
    // Names are checked before the limit is charged, so trying one taken name after another uses
    // up no registration. It is checked again after hashing.
    if (Refused no = refuse_name(town, asked)) return no;
    // A running job is tested first: a second click while the password is being hashed must not
    // cost another registration.
    if (visitor.thinking ||
        (!town.options.only_here && !town.addresses[visitor.from].registrations.allows(town.now(), MOST_REGISTRATIONS, REGISTRATION_S)))
        return "too many attempts, try later";
    const auto hash = std::make_shared<std::string>();
    return think(
        town, visitor, [hash, password = asked.password] { *hash = hash_password(password); },
        [&town, &visitor, hash, asked]() -> Refused {
            // An empty hash means that hashing failed; no account is made then.
            if (hash->empty()) return "register failed";
            if (Refused no = refuse_name(town, asked)) return no;  // somebody was quicker
            Account& account = town.add_account(asked.username, asked.email);
            town.set_password(account, std::move(*hash));
            account.gender = asked.character_gender == Gender::female ? Gender::female : Gender::male;
            account.appearance = AppearanceCatalog::sanitize(asked.appearance);
            // The newcomer is fitted out before sign_in, which sends the profile to the client.
            welcome_newcomer(town, account);
            sign_in(town, visitor, account, new_token(), false);
            return "";
        });
}

// Comes back with a token instead of a password, so there is no slow job. The ban is checked
// again, and the same token stays in use.
Refused resume(Town& town, Visitor& visitor, const Resume& asked) {
    if (asked.token.empty()) return "token required";
    Account* account = town.account(town.session_user(token_key(asked.token)));
    if (!account) return "session expired";
    if (const Refused no = still_banned(town, *account)) return no;
    sign_in(town, visitor, *account, asked.token, asked.lobby_spectate.value_or(false));
    return "";
}

Refused check_username(Town& town, Visitor& visitor, const CheckUsername& asked) {
    const std::string trouble = name_trouble(town, asked.username, asked.email);
    // Trouble with the name is the answer here and not a refusal, so the request itself succeeds
    // either way.
    visitor.say(Say::username_check, UsernameCheck{trouble.empty() ? "available" : trouble});
    return "";
}

// Whoever knows a name could take the account with it.
Refused reset_password(Town&, Visitor&, const SignIn&) { return "password reset disabled"; }

Refused log_out(Town& town, Visitor& visitor, const Nothing&) {
    if (visitor.account) {
        // The session must end before sign_out, which clears the key on the line. sign_out alone
        // leaves the session with the town, so its token can still be resumed.
        town.end_session(visitor.session);
        garage_car(town, *visitor.account);
    }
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

void sign_out(Town& town, Visitor& visitor) {
    if (!visitor.account) return;
    // The reference outlives the pointer cleared below. Friends are told last, when the line no
    // longer holds the account, so their new lists are built from the state after leaving.
    const Account& me = *visitor.account;
    leave_world(town, visitor);
    visitor.account = nullptr;
    visitor.session.clear();
    tell_friends(town, me);
}

// Handlers under on_anyone must cope with a line that has no account; sync goes through on, as it
// sends the visitor's profile.
void add_sign_in(Requests& requests) {
    requests.on_anyone(Ask::login, &log_in);
    requests.on_anyone(Ask::register_user, &register_account);
    requests.on_anyone(Ask::resume, &resume);
    requests.on_anyone(Ask::check_username, &check_username);
    requests.on_anyone(Ask::reset_password, &reset_password);
    requests.on_anyone(Ask::discord_login, &community_login);
    requests.on_anyone(Ask::logout, &log_out);
    requests.on_anyone(Ask::ping, &ping);
    requests.on(Ask::sync, &sync);
}

// Must be called again and again, or a job's answer never reaches its line. Job and callback are
// taken off the visitor before the callback runs, leaving the line ready for another. A line that
// is leaving gets no answer and is not signed in.
void finish_thinking(Town& town) {
    for (const auto& visitor : town.visitors) {
        if (!visitor->thinking || !visitor->thinking->done()) continue;
        visitor->thinking = nullptr;
        const auto then = std::exchange(visitor->then, nullptr);
        if (visitor->leaving) continue;
        if (const std::string refused = then(); !refused.empty()) visitor->say(Say::error, Refusal{refused});
    }
}

void turn_out_strangers(Town& town) {
    if (town.options.only_here) return;
    const double now = town.now();
    for (const auto& visitor : town.visitors) {
        if (visitor->account || !visitor->line) continue;
        // A line that came at 100 and stays silent goes after 120; one with spoke_at 110 and no
        // account goes after 710.
        if (now > (visitor->spoke_at > 0 ? visitor->spoke_at + HESITATION_S : visitor->came_at + SILENCE_S)) visitor->leaving = true;
    }
    // Who behaves is forgotten.
    if (town.addresses.size() > 1000)
        std::erase_if(town.addresses, [&](const auto& entry) {
            // An address goes once the latest of its three limits has run out. Dropping it sooner
            // would hand it a fresh allowance.
            const Town::Address& a = entry.second;
            return std::max({a.wrong_passwords.free_at, a.registrations.free_at, a.reports.free_at}) <= now;
        });
}
