/*
 * Puts messages together and reads their op by working on the JSON text itself, with the op as the
 * first member, as in {"op":"ping"}.
 */
#include "records/messages/op.h"

template <> const RecordType& record_type<Nothing>() {
    static constexpr RecordType TYPE{"Nothing", {}};
    return TYPE;
}

std::string message_text(std::string_view op, std::string_view members) {
    std::string text;
    text.reserve(op.size() + members.size() + 10);
    text += "{\"op\":\"";
    text += op;
    text += '"';
    // "{}" has 2 characters; a longer object loses its "{" and brings its own "}", so {"qty":1}
    // ends as {"op":"shop_buy","qty":1}.
    if (members.size() > 2) {
        text += ',';
        members.remove_prefix(1);
        text += members;
    } else {
        text += '}';
    }
    return text;
}

std::string message_op(std::string_view message) {
    // Nearly every message begins with it; only a stranger's is searched whole.
    constexpr std::string_view USUAL = "{\"op\":\"";
    if (message.substr(0, USUAL.size()) == USUAL) {
        const std::string_view rest = message.substr(USUAL.size(), 64);
        // A backslash, or no closing quote within 64 bytes, leads to the full search below.
        const size_t end = rest.find_first_of("\"\\");
        if (end != std::string_view::npos && rest[end] == '"') return std::string(rest.substr(0, end));
    }
    return json_member_text(message, "op");
}
