// StationWindow: a window of one building on the player's own plot, which is looked up anew whenever it is shown.
//
//   open_window(this, "CraftPotUI", StationWindow::visit(slot, building));
#pragma once

#include "game/services/service_window.h"
#include "records/plot.h"

class StationWindow : public ServiceWindow {
public:
    using ServiceWindow::ServiceWindow;
    static Visit visit(int slot_id, const Building& building);
    bool open_for(const Visit& visit) override;

protected:
    const Building* station() const;  // nullptr: it was taken away
    int slot() const { return _visit.slot; }

private:
    Visit _visit;
};
