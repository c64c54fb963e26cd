// PlotFacilitiesUI: what the player's own land can become: its name, better pens and stores, another fence, more room.
// U opens it there, and marks what one stands in.
#pragma once

#include "game/services/service_window.h"
#include "records/plot.h"

#include <vector>

class OfferRow;

class GameNet;

// What [U] and the hand are for where somebody stands on his plot: a facility, "land" at closed land that he can buy, or
// nothing of these.
Id wanted_here(const GameNet& net, int slot, const Vec3& position);

class PlotFacilitiesUI : public ServiceWindow {
public:
    PlotFacilitiesUI();
    bool open_for(const Visit& visit) override;  // the detail "barn", "storage" or "silo" is marked, "land" shown
    void rename();

    bool prepare_tutorial_target(Id target, int count) override;  // the lots of land, by their ids
    Control* tutorial_target(Id target) override;

private:
    bool open_by_key() override;
    void build(ColumnBox& body) override;
    void build_name(ColumnBox& rows);
    void build_fences(ColumnBox& rows);
    void build_lots(ColumnBox& rows);
    void refresh() override;

    void refresh_name(const Property& plot);
    void refresh_facilities();
    void refresh_fences(const Property& plot);
    void refresh_lots(const Property& plot);

    int _slot = -1;
    Id _focus, _pens_picture;
    std::string _named;  // the name that the field was last given
    TextField* _name = nullptr;
    Button* _save = nullptr;
    ScrollBox* _scroll = nullptr;
    Label *_name_hint = nullptr, *_fence_now = nullptr, *_cells = nullptr, *_all_open = nullptr;
    std::vector<OfferRow*> _facilities, _fences, _lots;  // in the order of their tables
};
