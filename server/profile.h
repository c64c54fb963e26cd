// What the answers say about a player, a plot and the town.
#pragma once

#include "server/town.h"

AnswerPatch profile(Town& town, const Visitor& visitor);  // all of it: "welcome" and "sync"
void add_server_figures(const Town& town, AnswerPatch& news);

// What most actions change. The answer to one begins with it.
AnswerPatch purse(const Account& me);

// What one bought or won, and the clothes that everybody has.
std::vector<Id> clothes_of(const Account& me);

// A plot with all that stands on it, or only what one sees from afar.
Patch<Property> whole_plot(const Plot& plot);
Patch<Property> plot_from_afar(const Plot& plot);
// Some lists of a plot; the receiver keeps the others.
template <class... Lists> Patch<Property> part_of_plot(const Plot& plot, Lists Property::*... lists) {
    Patch<Property> part;
    const Property& record = plot.record;
    part.set(&Property::slot_id, record.slot_id);
    part.set(&Property::detail_loaded, false);
    part.set(&Property::silo_used, record.silo_used);
    part.set(&Property::storage_used, record.storage_used);
    (part.set(lists, record.*lists), ...);
    return part;
}
// To all but the one who did it, and who has it in his answer.
void tell_plot(Town& town, Patch<Property> part, const Visitor* but);
// Only to whoever is near enough to see it: all others fetch the whole plot when they come.
void tell_near(Town& town, Patch<Property> part, const Visitor* but);
// Somebody changed a plot: keeps it, answers him with his purse and what changed, and tells the others.
template <class... Members>
void answer_change(Town& town, Visitor& visitor, Plot& plot, const Op<Answer>& op, Members Property::*... members) {
    town.keep(*visitor.account);
    town.keep(plot);
    plot.due = 0;
    AnswerPatch news = purse(*visitor.account);
    news.set(&Answer::property, part_of_plot(plot, members...));
    visitor.say(op, news);
    tell_near(town, part_of_plot(plot, members...), &visitor);
}
