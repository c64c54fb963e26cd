// Which function answers which request. An answer is what the function says to the visitor; a refusal is the text
// that it returns, which the visitor gets as an error.
#pragma once

#include "records/messages/requests.h"
#include "server/town.h"

#include <functional>
#include <string>
#include <unordered_map>

// Why a request was refused; "" when it was not.
using Refused = std::string;

class Requests {
public:
    // For whoever is signed in.
    template <class Record> void on(const Op<Record>& op, Refused (*answer)(Town&, Visitor&, const Record&)) { add(op, answer, true); }
    // For anybody who has a line.
    template <class Record> void on_anyone(const Op<Record>& op, Refused (*answer)(Town&, Visitor&, const Record&)) {
        add(op, answer, false);
    }

    void answer(Town& town, Visitor& visitor, std::string_view text) const;

private:
    struct Answerer {
        std::function<Refused(Town&, Visitor&, std::string_view text)> run;
        bool signed_in;
    };
    template <class Record> void add(const Op<Record>& op, Refused (*answer)(Town&, Visitor&, const Record&), bool signed_in) {
        _answerers[Id(op).hash] = {[answer](Town& town, Visitor& visitor, std::string_view text) -> Refused {
                                       Record asked;
                                       if (!read_json(text, asked)) return "invalid json";
                                       return answer(town, visitor, asked);
                                   },
                                   signed_in};
    }
    std::unordered_map<uint32_t, Answerer> _answerers;
};

// The families of requests, each in a source of its own.
void add_sign_in(Requests&);
void add_looks(Requests&);
void add_presence(Requests&);
void add_social(Requests&);
void add_land(Requests&);
void add_farming(Requests&);
void add_building(Requests&);
void add_yard(Requests&);
void add_goods(Requests&);
void add_achievements(Requests&);
void add_telemetry(Requests&);
const Requests& all_requests();
