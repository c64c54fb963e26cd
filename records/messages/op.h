// Messages on the line are JSON objects named by their "op"; there are no request numbers, an answer is known by its
// op alone. An Op ties such a name to the record that the message carries:
//
//   send(Ask::collect_animal, {slot_id, cell_x, cell_y});                    // client
//   on(Ask::collect_animal, [](const AtCell& asked) { ... });                // server
//
// requests.h has all that a client asks (Ask), news.h all that a server says (Say).
#pragma once

#include "base/json.h"

#include <string>

template <class Record> struct Op {
    IdName name;
    consteval Op(const char* text) : name(text) {}
    constexpr operator Id() const { return name; }
};

// A message without members beside its op.
struct Nothing {};
TB_RECORD(Nothing);

// The JSON text of one message. The members are an object's text: "{...}".
std::string message_text(std::string_view op, std::string_view members);

template <class Record> std::string message_text(const Op<Record>& op, const Record& record) {
    return message_text(op.name.text, write_json(record));
}
template <class Record> std::string message_text(const Op<Record>& op, const Patch<Record>& record) {
    return message_text(op.name.text, write_json(record));
}

// The "op" of a message, "" when there is none.
std::string message_op(std::string_view message);
