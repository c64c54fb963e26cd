// BuildHUD: the panel of build mode along the lower edge: a catalog by tabs and categories, a search, the tools, the
// brush. Chosen a card or a tool, it draws back to a low bar, and the pointer has the ground. Tab opens and closes it.
#pragma once

#include "engine/gui/rich_text.h"
#include "engine/input/input.h"
#include "game/build_mode/build_cards.h"
#include "game/build_mode/build_mode.h"
#include "game/program_services/touch_input.h"

class BuildHUD : public GuiLayer {
public:
    BuildHUD();

    bool try_toggle();      // false: not here, or not now
    bool toggle_or_tell();  // likewise, and says so to whoever is elsewhere
    Id tab() const { return _tab; }
    void open_tab(Id tab);
    void lay_ready(Id item);  // it is chosen when build mode opens next
    void expand_catalog(bool on);
    bool compact() const;

private:
    struct Tools {
        Control* box;
        Button *rotate, *move, *remove, *brush;
    };
    void enter() override;
    void ready() override;
    void leave_tree() override;
    void frame(float delta_s) override;
    bool key(const InputEvent& event);
    void follow_mode();
    void point_at_hint();

    // build_hud_layout.cpp
    void build();
    void build_header(ColumnBox& rows);
    void build_brush_bar(ColumnBox& rows);
    void build_body(ColumnBox& rows);
    Tools build_tools(Node& parent, bool across);
    void fit();
    void restyle_tabs();
    void refresh_layout();

    // the catalog
    void fill_subcats();
    void choose_subcat(std::string_view subcat);
    // It was searched elsewhere and lies here; what he has seen there he does not mean.
    void mark_found(const std::string& sought, const std::vector<CatalogItem>& seen);
    void rebuild_items(bool keep_choice = false);
    void choose(const CatalogItem& item);
    void open_search(bool on);
    bool builds_beside() const;  // the whole catalog, what is marked in it
    bool has_ghost() const;

    // the tools
    void toggle_tool(BuildTool tool);
    void turn(bool quarter = false);
    Task turn_on();
    void next_brush();
    void brush_changed();

    // build_hud_texts.cpp
    void refresh_texts();
    CardLook look_of(const CatalogItem& item) const;
    std::string status() const;
    bool says_below() const { return _hint_below && !mode()->hint().empty(); }
    std::string paint_status(const std::string& name) const;
    Text default_hint() const;
    Text brush_name() const;

    BuildMode* mode() const { return BuildMode::of(this); }

    Id _tab = id("terrain"), _subcat_tab;
    std::string _subcat = "all", _query;
    Text _refusal, _said, _more;  // the last: where more lies of what is searched
    CatalogItem _chosen{ThumbKind::tile, PBC::TILE_SOIL}, _before_search;
    bool _expanded = true, _searching = false, _stale = false, _built = false, _carries = false, _hint_below = false, _points = false;
    bool _turned_on = false;  // by holding the button, whose release turns no further
    bool _guided = false;     // her card says what comes after the soil
    int _story_shown = -1;

    Panel* _root = nullptr;
    Button *_story = nullptr, *_catalog = nullptr, *_search = nullptr, *_shape = nullptr;
    TextField* _field = nullptr;
    Label *_hint = nullptr, *_leave_key = nullptr, *_size_text = nullptr, *_strength_text = nullptr;
    Control *_brush_bar = nullptr, *_body = nullptr, *_subcats = nullptr;
    RowBox* _subcat_row = nullptr;
    BuildCards* _cards = nullptr;
    RichText* _status = nullptr;
    Tools _column{}, _bar{};
    std::vector<std::pair<Id, Button*>> _tabs;
    std::vector<std::pair<std::string_view, Button*>> _subcat_buttons;
};
