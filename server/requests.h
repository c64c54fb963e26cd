// Which function answers which request. An answer is what the function says to the visitor; a refusal is the text
// that it returns, which the visitor gets as an error.
#pragma once

#include "records/messages/requests.h"
#include "server/town.h"

#include <functional>
#include <string>
#include <unordered_map>

// Why a request was refused; "" when it was not.
struct Refused {
    Refused(const char* why = "") : text(why) {}
    Refused(std::string why) : text(std::move(why)) {}
    explicit operator bool() const { return !text.empty(); }
    std::string text;
};

class Requests {
public:
    // For whoever is signed in.
    template <class Record> void on(const Op<Record>& op, Refused (*answer)(Town&, Visitor&, const Record&)) {
        add<Record>(op, answer, true);
    }
    // For the owner of the plot that is asked about; all others get the sentence.
    template <class Record>
    void on(const Op<Record>& op, Refused (*answer)(Town&, Visitor&, Plot&, const Record&), const char* others = "not your active plot") {
        const auto of_owner = [answer, others](Town& town, Visitor& visitor, const Record& asked) -> Refused {
            Plot* plot = town.active_plot(*visitor.account, asked.slot_id);
            return plot ? answer(town, visitor, *plot, asked) : others;
        };
        add<Record>(op, of_owner, true);
    }
    // For anybody who has a line.
    template <class Record> void on_anyone(const Op<Record>& op, Refused (*answer)(Town&, Visitor&, const Record&)) {
        add<Record>(op, answer, false);
    }

    void answer(Town& town, Visitor& visitor, std::string_view text) const;

private:
    struct Answerer {
        std::function<Refused(Town&, Visitor&, std::string_view text)> run;
        bool signed_in;
    };
    template <class Record, class Answer> void add(const Op<Record>& op, Answer answer, bool signed_in) {
        _answerers[Id(op).hash] = {[answer](Town& town, Visitor& visitor, std::string_view text) -> Refused {
                                       Record asked;
                                       if (!read_json(text, asked)) return "invalid json";
                                       return answer(town, visitor, asked);
                                   },
                                   signed_in};
    }
    std::unordered_map<uint32_t, Answerer> _answerers;
};
const Requests& all_requests();

// The families of requests. Each stands in a source of its own, which defines its function and is listed here.
// clang-format off
#define TB_REQUEST_FAMILIES(FAMILY) \
    FAMILY(add_achievements) \
    FAMILY(add_barter) \
    FAMILY(add_building) \
    FAMILY(add_cargo) \
    FAMILY(add_caves) \
    FAMILY(add_crafts) \
    FAMILY(add_deliveries) \
    FAMILY(add_farming) \
    FAMILY(add_field_work) \
    FAMILY(add_goods) \
    FAMILY(add_guide) \
    FAMILY(add_keeper) \
    FAMILY(add_land) \
    FAMILY(add_looks) \
    FAMILY(add_power) \
    FAMILY(add_paint) \
    FAMILY(add_pet_requests) \
    FAMILY(add_presence) \
    FAMILY(add_shops) \
    FAMILY(add_sign_in) \
    FAMILY(add_social) \
    FAMILY(add_telemetry) \
    FAMILY(add_upkeep) \
    FAMILY(add_wheel) \
    FAMILY(add_vehicle_care) \
    FAMILY(add_vehicle_requests) \
    FAMILY(add_voice) \
    FAMILY(add_yard)
// clang-format on
#define TB_DECLARE(add) void add(Requests& requests);
TB_REQUEST_FAMILIES(TB_DECLARE)
#undef TB_DECLARE
