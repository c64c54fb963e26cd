// How clients fare, and what players write to whoever runs the town.
#include "base/text.h"
#include "server/requests.h"

#include <algorithm>

namespace {

constexpr size_t LONGEST_REPORT = 4000;
constexpr int MOST_STARS = 5;

// Whatever the client says, the platform ends up as one of two values: anything other than "web"
// counts as desktop.
Refused client_info(Town&, Visitor& me, const ClientInfo& asked) {
    me.platform = asked.kind == "web" ? "web" : "desktop";
    return "";
}

// Accepts the record and does nothing with it, so these requests succeed without leaving a trace
// in the town.
template <class Record> Refused heard(Town&, Visitor&, const Record&) { return ""; }

Refused bug_report(Town& town, Visitor& me, const BugReport& asked) {
    const std::string clean = clean_utf8(asked.text);
    const std::string text(text_start(clean, LONGEST_REPORT));
    // Looks at the text after cleaning and cutting, so a report whose kept part is blank is
    // refused as well.
    if (text.find_first_not_of(" \t\r\n") == std::string::npos) return "escribe el bug";
    town.keep_report("bug", write_json(Letter{me.account->user_id, 0, text}));
    me.say(Say::bug_report_ok, Nothing{});
    return "";
}

Refused review(Town& town, Visitor& me, const Review& asked) {
    // Refused before anything changes, so the account's earlier stars stay. An empty comment is
    // allowed, unlike an empty bug report.
    if (asked.stars < 1 || asked.stars > MOST_STARS) return "elige de 1 a 5 estrellas";
    // The account holds the latest stars alone, while each accepted review hands its own letter to
    // keep_report.
    me.account->stars = asked.stars;
    town.keep(*me.account);
    const std::string comment = clean_utf8(asked.comment);
    town.keep_report("review", write_json(Letter{me.account->user_id, asked.stars, std::string(text_start(comment, LONGEST_REPORT))}));
    AnswerPatch news;
    news.set(&Answer::stars, me.account->stars);
    me.say(Say::review_ok, news);
    return "";
}

}  // namespace

void add_telemetry(Requests& requests) {
    requests.on(Ask::client_info, &client_info);
    requests.on(Ask::client_perf, &heard<ClientPerf>);
    requests.on(Ask::client_screen, &heard<ClientScreen>);
    requests.on(Ask::client_ui, &heard<ClientUi>);
    requests.on(Ask::client_ftue, &heard<ClientFtue>);
    requests.on(Ask::bug_report, &bug_report);
    requests.on(Ask::review_submit, &review);
}
