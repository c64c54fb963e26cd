#include "server/requests.h"

#include "base/text.h"

const Requests& all_requests() {
    static const Requests requests = [] {
        Requests r;
        add_sign_in(r);
        add_looks(r);
        add_presence(r);
        add_social(r);
        add_land(r);
        add_farming(r);
        add_building(r);
        add_yard(r);
        add_goods(r);
        add_achievements(r);
        add_telemetry(r);
        return r;
    }();
    return requests;
}

void Requests::answer(Town& town, Visitor& visitor, std::string_view text) const {
    const std::string op = message_op(text);
    const auto found = _answerers.find(hash_text(op));
    Refused refused;
    if (op.empty()) refused = "invalid json";
    else if (found == _answerers.end()) refused = "unknown op: " + std::string(text_start(clean_utf8(op), 40));
    else if (found->second.signed_in && !visitor.account) refused = "not authenticated";
    else refused = found->second.run(town, visitor, text);
    if (!refused.empty()) visitor.say(Say::error, Refusal{refused});
}
