/*
 * Lets somebody sign in by agreeing on a page in the browser while the game waits. The first
 * request opens a visit with a token for the game and a code for the page; the page writes its
 * answer into the visit with that code, and a later request with the token collects it. Both sides
 * meet only in the town's list of visits, where an entry lives until it is collected or its time
 * is over.
 */
#include "server/community.h"

#include "base/text.h"
#include "rules/accounts.h"
#include "server/community_page.h"
#include "server/keeper.h"
#include "server/names.h"
#include "server/secrets.h"
#include "server/settle.h"
#include "server/sign_in.h"

#include <algorithm>

namespace {

// Seconds from opening a visit until it lapses, whether or not the page has answered.
constexpr double PATIENCE_S = 300;
// Compared after lapsed visits were cleared away, so only living ones count.
constexpr size_t MOST_WAITING = 100;

// Who comes for the first time gets an account without a password, and makes his character in the game.
Account* account_of(Town& town, const std::string& name) {
    // Found by the community name and not by the username, which may differ. Capitals do not
    // matter: Ana and ana reach the same account.
    for (const auto& [user, account] : town.accounts)
        if (!account->community.empty() && lower_case(account->community) == lower_case(name)) return account.get();
    std::string username = name;  // somebody else may be called so here
    // If Ana is taken, Ana2 is tried, then Ana3, until a name is free.
    for (int i = 2; town.account_named(username); ++i) username = name + std::to_string(i);
    Account& account = town.add_account(username, "");
    account.community = name;
    account.character_ready = false;
    welcome_newcomer(town, account);
    return &account;
}

}  // namespace

Refused community_login(Town& town, Visitor& visitor, const DiscordLogin& asked) {
    if (town.options.community_page.empty()) return "discord login unavailable";
    // Runs on every request, with or without a token, so a visit that has lapsed cannot be
    // collected below.
    std::erase_if(town.community, [&](const CommunityVisit& visit) { return visit.until <= town.now(); });
    if (!asked.token) {
        if (town.community.size() >= MOST_WAITING) return "too many attempts, try later";
        // The token goes to the game alone and the code into the address for the browser. The list
        // keeps the token only as its token_key, so a later token has to be turned into a key
        // before it is compared.
        const std::string token = new_token(), code = new_token().substr(0, 32);
        town.community.push_back({token_key(token), code, town.now() + PATIENCE_S});
        visitor.say(Say::discord_url, DiscordUrl{town.options.community_page + "?code=" + code, token});
        return "";
    }
    const auto visit = std::find_if(town.community.begin(), town.community.end(),
                                    [key = token_key(*asked.token)](const CommunityVisit& v) { return v.token_key == key; });
    if (visit == town.community.end()) return "discord login expired";
    // The visit stays in the list, so the game can ask again with the same token.
    if (visit->answer == CommunityVisit::Answer::none) {
        visitor.say(Say::discord_pending, Nothing{});
        return "";
    }
    // Copied because the erase ends the life of the entry. It goes before the answer is looked at,
    // so each answer counts once, even when it ends in a refusal or a ban.
    const CommunityVisit answered = *visit;
    town.community.erase(visit);
    if (answered.answer == CommunityVisit::Answer::refused) return "discord login cancelled";
    Account* account = account_of(town, answered.name);
    if (const Refused no = still_banned(town, *account)) return no;
    town.keep(*account);
    sign_in(town, visitor, *account, new_token(), true);
    return "";
}

// --- the page ---

std::string GameServer::community_code() const { return _town->community.empty() ? "" : _town->community.back().code; }

// The same address shows the page and takes its answer: without a form it asks, with one it
// decides. The code is then read from the form instead of the query.
std::string GameServer::community_page(std::string_view query, std::string_view form, std::string_view languages) {
    const std::string code = form_value(form.empty() ? query : form, "code");
    const auto show = [&](CommunityPage page) { return ::community_page(page, code, languages); };
    // A visit that was already answered is no longer found, so sending the form twice shows the
    // expired page and changes nothing.
    const auto visit = std::find_if(_town->community.begin(), _town->community.end(), [&](const CommunityVisit& v) {
        return v.code == code && v.until > _town->now() && v.answer == CommunityVisit::Answer::none;
    });
    if (visit == _town->community.end()) return show(CommunityPage::expired);
    if (form.empty()) return show(CommunityPage::asks);
    // Anything but a clear yes counts as a no, also a form without an answer.
    if (form_value(form, "answer") != "yes") {
        visit->answer = CommunityVisit::Answer::refused;
        return show(CommunityPage::refused);
    }
    const std::string name(trimmed(form_value(form, "name")));
    const size_t length = text_length(name);
    // Three letters are held back from the longest name for the number that account_of may append.
    // A wrong name leaves the visit unanswered, so he can try again until it lapses.
    if (length < AccountRules::SHORTEST_NAME || length > AccountRules::LONGEST_NAME - 3 || has_odd_letter(name))
        return show(CommunityPage::wrong_name);
    visit->answer = CommunityVisit::Answer::agreed;
    visit->name = name;
    return show(CommunityPage::agreed);
}
