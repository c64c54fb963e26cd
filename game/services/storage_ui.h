// StorageUI: what lies in the warehouse or the silo, how full it is, and how well it keeps things cold. One takes out
// here; storing is done at the door.
//
//   open_window(this, "StorageUI", {.slot = slot, .detail = "silo"});       // anything else: the warehouse
#pragma once

#include "game/common/has_page.h"
#include "game/services/service_window.h"

#include <vector>

class Chip;

class StorageUI : public ServiceWindow, public HasPage {
public:
    StorageUI();
    bool open_for(const Visit& visit) override;
    void take(Id item, int64_t qty);
    void take_all(Id item);  // what the bag has room for

    const char* page_name() const override { return "storage"; }
    Json page_snapshot() override;
    void page_deed(const PageDeed& deed) override;

private:
    class Row;
    void build(ColumnBox& body) override;
    void refresh() override;
    Id picture() const;
    Text keeps() const;
    Text hint() const;
    void refresh_card();
    void refresh_rows();

    int _slot = -1;
    bool _silo = false;
    Label *_about = nullptr, *_hint = nullptr, *_room = nullptr, *_kinds = nullptr, *_cold = nullptr, *_empty = nullptr;
    ProgressBar* _bar = nullptr;
    Panel* _badge = nullptr;
    ColumnBox* _list = nullptr;
    std::vector<Row*> _rows;  // one for each kind, in the order in which they came
};
