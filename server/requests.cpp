#include "server/requests.h"

#include "base/text.h"
#include "server/guide.h"

const Requests& all_requests() {
    static const Requests requests = [] {
        Requests r;
#define TB_ADD(add) add(r);
        TB_REQUEST_FAMILIES(TB_ADD)
#undef TB_ADD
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
    if (refused) visitor.say(Say::error, Refusal{refused.text});
    // Any of them may have changed what a newcomer has, but for the many that only tell where he is.
    if (visitor.account && found != _answerers.end() && found->first != Id(Ask::presence).hash) guide_on(town, visitor);
}
