// Offers: what the interact key would do now. One ordered list serves the key, the touch button and the hint on the
// screen, so that what is shown is what happens. Features add their steps with a number that says where they stand.
//
//   WorldInteract::of(this)->offers.add_step(OfferStep::bench, [this]() -> std::optional<Offer> {
//       if (!bench_in_reach()) return {};
//       return Offer{"ui.offer.sit", [this] { return sit(); }};
//   });
#pragma once

#include "base/function.h"
#include "base/text.h"

#include <optional>
#include <vector>

// The order in which steps are asked. Leave gaps in between as they are.
enum class OfferStep : int {
    stand_up = 10,
    fuel_can = 20,
    own_store = 25,  // at the wheel
    driving = 30,
    delivery_box = 35,
    bench = 40,
    mailbox = 50,
    door = 60,
    fruit = 70,
    station = 75,
    own_plot = 80,
    town = 90,
    garage = 100,
    vehicle = 110,
    other_player = 115,
    rock = 117,
    inside_store = 118,
    water = 119,
    pet = 120,
    closed_land = 125,
    wild_tree = 130
};

struct Offer {
    Text prompt;                 // "" when there is nothing worth a hint
    Callback<bool()> deed;       // false: it refused, and the next step is asked
    bool ends_chain = false;     // even when it refuses, nobody else is asked
    bool only_tells = false;     // the prompt says what is missing; the key can do nothing yet
    bool gives_way = false;      // only for want of anything better, as one without a prompt
    Callback<bool()> by_hand{};  // another key does it; where there are no keys, the hand
    bool on_button = false;      // a button on the screen says the same: no hint repeats it
};

// The one rule for whoever chooses among several: what can be done at once comes before what only tells, and that before what
// gives way. Among equals the one that was asked first.
class BestOffer {
public:
    bool add(std::optional<Offer> next);  // true: no later one is better
    std::optional<Offer> take() { return std::move(_best); }

private:
    std::optional<Offer> _best;
};

class Offers {
public:
    using Step = Callback<std::optional<Offer>()>;
    void add_step(OfferStep place, Step step);
    // The best that applies now.
    std::optional<Offer> now() const;
    // What the interact key does beside that: now() tells of another key first where this one only gives way.
    std::optional<Offer> by_interact_key() const;
    // What a key of its own does here, "[F] ...", beside what is `told` already.
    std::optional<Offer> by_own_key(const Text& told) const;
    // Does it. False when nobody had anything to do.
    bool take() const;

private:
    struct Row {
        OfferStep place;
        Step step;
    };
    std::vector<Row> _rows;
};
