// Every style and control of the house on a few pages, at the three sizes and in the three languages of the game.
// Set TILLBROOK_PICTURES to a folder to look at them. Those in pictures/ say what they should look like; after a
// wanted change TILLBROOK_KEEP_PICTURES=1 takes them anew.
#include "engine/models/scale_image.h"
#include "engine/resources/load.h"
#include "game/ui_kit/confirm_overlay.h"
#include "game/ui_kit/game_window.h"
#include "game/ui_kit/loading_overlay.h"
#include "game/ui_kit/review_prompt.h"
#include "game/ui_kit/widgets.h"
#include "tests/game_ui_kit/kit.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace {

// The path is relative, so the test finds its pictures only when it runs from the folder that
// holds tests/.
constexpr const char* KEPT = "tests/game_ui_kit/pictures/";

// The name may be a bare pointer because BOX fills it with a string literal, which outlives the
// list.
struct NamedBox {
    const char* name;
    StyleBox box;
};
// Writes a style once and uses it twice, as caption and as call: BOX(hud_pill()) becomes {
// "hud_pill()", UIT::hud_pill() }. The prefix reaches only the outer call, so a colour among the
// arguments needs its own UIT::.
#define BOX(call) \
    { #call, UIT::call }

// The order here is the order in the grid. A new entry in the middle moves all cells after it and
// so changes much of the kept picture, while one at the end moves the fewest.
std::vector<NamedBox> all_boxes() {
    return {
        BOX(hud_glass()),
        BOX(hud_glass_dark()),
        BOX(hud_farm_panel()),
        BOX(hud_farm_chip()),
        BOX(hud_farm_wood_tray()),
        BOX(hud_avatar_ring()),
        BOX(hud_farm_player_badge()),
        BOX(hud_xp_bar_bg()),
        BOX(hud_xp_bar_fill()),
        BOX(hud_pill()),
        BOX(hud_hotbar_dock()),
        BOX(toast_chip(UIT::C_ONLINE)),
        BOX(toast_chip_lobby(UIT::C_GOLD)),
        BOX(hud_hotbar_slot()),
        BOX(hud_hotbar_slot(true)),
        BOX(hud_kbd()),
        BOX(lobby_glass()),
        BOX(lobby_nav_active()),
        BOX(lobby_nav_idle()),
        BOX(lobby_nav_hover()),
        BOX(lobby_server_selected()),
        BOX(lobby_server_idle()),
        BOX(lobby_play_btn()),
        BOX(lobby_play_btn_hover()),
        BOX(lobby_primary_btn()),
        BOX(lobby_discord_btn()),
        BOX(lobby_discord_btn_hover()),
        BOX(lobby_discord_btn_pressed()),
        BOX(lobby_user_pill()),
        BOX(lobby_nav_icon_active()),
        BOX(lobby_nav_icon_idle()),
        BOX(pause_glass(24, 12)),
        BOX(pause_menu_panel()),
        BOX(pause_inner_panel()),
        BOX(pause_inset().value_or(StyleBox())),
        BOX(pause_event_card()),
        BOX(pause_event_card(false)),
        BOX(pause_wood_card()),
        BOX(pause_resume_btn()),
        BOX(pause_resume_btn_hover()),
        BOX(pause_secondary_btn()),
        BOX(pause_secondary_btn_hover()),
        BOX(pause_quit_btn()),
        BOX(pause_quit_btn_hover()),
        BOX(pause_hints_box()),
        BOX(pause_card_header()),
        BOX(pause_parchment()),
        BOX(pause_gold_chip()),
        BOX(pause_key_badge()),
        BOX(pause_ctrl_row()),
        BOX(pause_ctrl_row_hover()),
        BOX(build_glass_bar()),
        BOX(build_tab_btn(true)),
        BOX(build_tab_btn(false)),
        BOX(build_catalog_slot(true)),
        BOX(build_catalog_slot()),
        BOX(build_catalog_slot(false, false)),
        BOX(friends_badge()),
        BOX(friends_badge(false)),
        BOX(friends_empty_box()),
        BOX(friends_row_card()),
        BOX(friends_icon_btn()),
        BOX(friends_icon_btn(true, true)),
        BOX(friends_close_btn()),
        BOX(loading_card()),
        BOX(loading_logo_glow()),
        BOX(loading_bar_track()),
        BOX(loading_bar_fill()),
        BOX(card()),
        BOX(hud_bar()),
        BOX(hint_bar()),
        BOX(badge()),
        BOX(slot_btn()),
        BOX(slot_btn(true)),
        BOX(btn_secondary()),
        BOX(btn_secondary_hover()),
        BOX(btn_primary()),
        BOX(btn_primary_hover()),
        BOX(btn_ghost()),
        BOX(inv_slot()),
        BOX(inv_slot(true)),
        BOX(inv_rarity_slot("")),
        BOX(inv_rarity_slot("uncommon")),
        BOX(inv_rarity_slot("rare")),
        BOX(inv_rarity_slot("epic", true)),
        BOX(inv_filter_tab(true)),
        BOX(inv_filter_tab(false)),
        BOX(inv_inspector_panel()),
        BOX(inv_row()),
        BOX(dock_panel()),
    };
}

// The world behind, as far as light and dark go.
void add_meadow(Kit& kit) {
    // Sky and grass meet at 0.45 of the height, so the two anchors must change together. The pages
    // that use the meadow add it before anything else, so that it lies behind what they show.
    // Glass styles need such a ground of light and dark to be judged.
    auto* sky = kit.add<ColorRect>(Color());
    sky->set_gradient(Color::hex(0x6fb0dc), Color::hex(0xd4e8dc));
    sky->set_anchors({0, 0, 1, 0.45f});
    auto* grass = kit.add<ColorRect>(Color());
    grass->set_gradient(Color::hex(0x93c25c), Color::hex(0x3f6b34));
    grass->set_anchors({0, 0.45f, 1, 1});
}

// Ten cells to a row, each with the style above its caption. The panels grow with the cell, so the
// whole list shares the screen however long it gets.
void build_boxes(Kit& kit) {
    add_meadow(kit);
    auto* grid = kit.add<GridBox>(10, Vec2(14, 12));
    grid->fill_parent(18);
    for (const NamedBox& row : all_boxes()) {
        auto* cell = grid->add<ColumnBox>(2.0f);
        cell->set_grow(1, 1);
        auto* panel = cell->add<Panel>(row.box);
        panel->set_min_size({60, 34});
        panel->set_grow(1, 1);
        auto* name = cell->add<Label>(Text::plain(row.name));
        name->set_font_size(9);
        // Many captions are longer than their cell and end in dots. That is why this page is
        // marked as having no texts and skips the check for room.
        name->set_ellipsis(true);
        name->set_text_color(UIT::white());
        name->set_outline(UIT::black(0.7f), 2);
    }
}

// A window with one example of many controls side by side. Most of its words are keys that the
// chosen language translates, so their length differs from picture to picture; those given as
// Text::plain stay the same.
class Sampler : public GameWindow {
public:
    Sampler() : GameWindow("Sampler", {.title = "ui.settings.resolution", .icon = "settings", .width = 1180, .height = 760}) {}

private:
    // The tabs take their own height, and the row of three columns grows into what is left of the
    // body.
    void build(ColumnBox& body) override {
        auto* tabs = body.add<TabRow>();
        tabs->add_tab(id("seeds"), "ui.inv.cat.seeds", "cat_seeds");
        tabs->add_tab(id("tools"), "ui.inv.cat.tools", "cat_tools");
        tabs->add_tab(id("animals"), "ui.inv.cat.animals", "cat_animals");
        tabs->add_tab(id("products"), "ui.inv.cat.products", "cat_products");
        auto* columns = body.add<RowBox>(UIT::px(20));
        columns->set_grow(1, 1);
        fill_left(*columns->add<ColumnBox>(UIT::px(10)));
        fill_middle(*columns->add<ColumnBox>(UIT::px(10)));
        fill_right(*columns->add<ColumnBox>(UIT::px(10)));
    }

    // The looks of a button one below the other. The empty callbacks make them do nothing, and two
    // looks are shown disabled as well, since being disabled changes the picture.
    void fill_left(ColumnBox& column) {
        column.set_grow(1);
        column.add_child(UIT::section_label("ui.settings.scale_title"));
        add_button(column, "ui.restart.keep_playing", ButtonLook::primary, {});
        add_button(column, "ui.review.later", ButtonLook::secondary, {});
        add_button(column, "ui.review.later", ButtonLook::secondary, {})->set_disabled(true);
        add_button(column, "ui.restart.ok", ButtonLook::gold, {});
        add_button(column, "ui.restart.ok", ButtonLook::gold, {})->set_disabled(true);
        add_button(column, "ui.inv.discard_cancel", ButtonLook::wood, {});
        add_button(column, "ui.inv.discard_ok", ButtonLook::danger, {});
        add_button(column, "ui.review.send", ButtonLook::lobby, {});
        add_button(column, "ui.restart.keep_playing", ButtonLook::play, {});
    }

    void fill_middle(ColumnBox& column) {
        // Slightly wider than its neighbours, which grow by 1.
        column.set_grow(1.2f);
        add_paragraph(column, "ui.settings.web_res_hint");
        auto* chips = column.add<ChipRow>();
        chips->add<Chip>("gold", Text::plain(grouped(1234567)), UIT::C_GOLD);
        chips->add<Chip>("star", Text::plain("12"));
        chips->add<Chip>("box", Text::plain("30 / 60"));
        chips->add<Chip>("fuel", Text::plain("12 L"), UIT::C_HUD_WARN);
        UIT::apply_field(column.add<TextField>("ui.review.comment_ph"));
        // The text has letters with accents, so a font without them would show in the picture.
        UIT::apply_field(column.add<TextField>())->set_text("Ñandú 12");
        auto* options = UIT::apply_option(column.add<DropDown>());
        options->add_choice("ui.settings.res_fullscreen");
        options->select(0);
        // The start is counted back from the present moment. A fixed time would let the bar stand
        // elsewhere on each day the picture is taken.
        column.add<TimedBar>()->run(600, static_cast<int64_t>(unix_time()) - 380);
        auto* slots = column.add<FlowBox>(Vec2(UIT::px(8)));
        constexpr const char* RARITIES[] = {"", "uncommon", "rare", "epic"};
        constexpr const char* ITEMS[] = {"seed_wheat", "crop_tomato", "tool_axe",       "product_milk",
                                         "item_wood",  "animal_hen",  "dish_apple_pie", "seed_carrot"};
        // Eight items share four rarities by i % 4, so each rarity comes twice. The amounts run
        // from 0 to 259 to show none, two and three digits. Only slot 5 has the last flag set:
        // animal_hen, 185 of them, uncommon.
        for (int i = 0; i < 8; ++i) slots->add<ItemSlot>(64.0f)->show_item(Id::of(ITEMS[i]), i * 37, RARITIES[i % 4], i == 5);
    }

    void fill_right(ColumnBox& column) {
        column.set_grow(1);
        auto* list = UIT::apply_list(column.add<ListBox>());
        for (const char* key : {"ui.inv.cat.seeds", "ui.inv.cat.tools", "ui.inv.cat.materials", "ui.inv.cat.buildings"})
            list->add_choice(key);
        // The index refers to the choices added just before, so this marks the tools; it has to
        // come after the loop.
        list->select(1);
        auto* area = UIT::apply_v_scroll(column.add<ScrollBox>());
        area->set_grow(1, 1);
        auto* rows = area->add<ColumnBox>(UIT::px(6));
        // Nine rows in a box that scrolls: those outside its view are no fault, and expect_room
        // does not follow them there. The second row wears the hover style, as no pointer is there
        // to cause it.
        for (int i = 0; i < 9; ++i) {
            auto* row = rows->add<Panel>(i == 1 ? UIT::pause_ctrl_row_hover() : UIT::friends_row_card());
            auto* line = row->add<RowBox>(UIT::px(8));
            add_hud_icon(*line, "friends", 22);
            add_label(*line, Text::plain("Vecina " + std::to_string(i + 1)))->set_grow(1);
            // Rows 1, 4 and 7 say "12 m" and the others show a dot, so both kinds of ending are in
            // the picture.
            add_label(*line, Text::plain(i % 3 ? "•" : "12 m"), 12, UIT::C_ONLINE);
        }
    }
};

void build_window(Kit& kit) {
    add_meadow(kit);
    // The window is opened first and the three kinds of toast are sent after it, so that both are
    // seen together.
    kit.tree.scene()->add<Sampler>()->open();
    kit.toasts.info("ui.settings.res_recommended");
    kit.toasts.success("ui.audio.on");
    kit.toasts.warn("ui.audio.off");
}

void build_review(Kit& kit) {
    add_meadow(kit);
    kit.tree.scene()->add<ReviewPrompt>()->open();
    // The hand presses a control by its name, so the prompt must be open before. The picture then
    // shows a rating already chosen.
    kit.hand.press("star4");
}

void build_confirm(Kit& kit) {
    add_meadow(kit);
    // The question goes on a layer of its own, above the meadow. Its text is put together from an
    // item's label and a number, so the check for room covers the filled-in sentence and not just
    // the pattern.
    show_confirm(*kit.add<GuiLayer>(30),
                 {.title = "ui.inv.discard_title",
                  .text = Text("ui.inv.discard_confirm", {UIT::item_label(id("seed_wheat")), 12}),
                  .ok = "ui.inv.discard_ok",
                  .cancel = "ui.inv.discard_cancel",
                  .item = id("seed_wheat")},
                 {});
}

void build_restart(Kit& kit) {
    add_meadow(kit);
    // Lies 340 seconds ahead of now, for the same reason as the bar in the window: the remaining
    // time must look alike on each run.
    kit.toasts.show_restart(static_cast<int64_t>(unix_time()) + 340);
}

void build_loading(Kit& kit) {
    auto* overlay = kit.add<LoadingOverlay>();
    overlay->show_loading();
    // About 60 percent of the download, so that both the filled part and the empty track of the
    // bar can be seen.
    overlay->set_download_progress(31'400'000, 52'428'800);
}

// One picture page: build fills an empty kit, and has_texts decides whether the room is checked
// and whether the page is taken three times or once.
struct Page {
    const char* name;
    void (*build)(Kit&);
    bool has_texts = true;
};
// The names become part of the file names. Whoever renames a page has to take its kept pictures
// anew, or take() finds none.
constexpr Page PAGES[] = {{"boxes", build_boxes, false}, {"window", build_window},   {"review", build_review},
                          {"confirm", build_confirm},    {"restart", build_restart}, {"loading", build_loading}};

// Whatever says something has the room it needs, within the screen.
void expect_room(const Control& control, const Rect& screen, const std::string& where) {
    // What is hidden is passed over together with all it contains, as its place on the screen
    // means nothing.
    if (!control.shown()) return;
    const Rect at = control.screen_rect();
    if (const std::string text = control.spoken(); !text.empty()) {
        // Half a pixel is allowed for rounding. A control narrower than its least size would cut
        // its words off.
        EXPECT_GE(at.w + 0.5f, control.min_size().x) << where << ": " << text;
        // The part on the screen must be as wide as the control itself. One of 100 pixels that
        // starts at 1200 on a screen of 1280 keeps only 80 and fails.
        EXPECT_EQ(screen.intersection(at).w, at.w) << where << ": " << text;
        EXPECT_EQ(screen.intersection(at).h, at.h) << where << ": " << text;
    }
    // The box itself has been checked by now; only its contents are left out.
    if (dynamic_cast<const ScrollBox*>(&control)) return;  // there it may lie outside
    for (const Control* child : control.controls()) expect_room(*child, screen, where);
}

// How far two pictures lie apart on average, 0 to 255.
double difference(const Image& a, const Image& b) {
    // Pictures of different size count as wholly different. The loop below also relies on this, as
    // it uses the length of a for both.
    if (a.width != b.width || a.height != b.height) return 255;
    double sum = 0;
    for (size_t i = 0; i < a.rgba.size(); ++i) sum += std::abs(int(a.rgba[i]) - int(b.rgba[i]));
    // The average runs over all four channels of all pixels. A change of 40 in the three colours
    // of a twentieth of the picture gives only 1.5, so small changes do not reach the limit in
    // take().
    return sum / static_cast<double>(a.rgba.size());
}

// Builds one page, checks its room, draws it and compares it with the kept one. The checks that
// end it early return from here only, so the gallery goes on with the next picture.
void take(const Page& page, float scale, const std::string& language) {
    Kit kit({1280, 720}, scale);
    // The language has to be set before the page is built, so that its texts are measured and
    // drawn in it from the start.
    kit.tree.add_service<GameLocale>()->set_locale(language, false);
    page.build(kit);
    // Gives layout and opening movements time to settle before anything is measured or drawn.
    kit.pass(0.6f);
    // Yields names such as window_68_es. Rounding matters because 0.68f is not exactly 0.68, and
    // cutting off the decimals could give a neighbouring number.
    const std::string name = std::string(page.name) + "_" + std::to_string(std::lround(scale * 100)) + "_" + language;
    if (page.has_texts)
        for (Node* root : kit.tree.group(id("gui_roots")))
            if (const auto* control = dynamic_cast<const Control*>(root))
                expect_room(*control, {0, 0, kit.gui.size().x, kit.gui.size().y}, name);

    const Image picture = kit.picture();
    // Written in full size and before any comparison, so the picture is there to look at even when
    // the test then fails.
    if (const char* folder = std::getenv("TILLBROOK_PICTURES")) write_png(picture, std::string(folder) + "/" + name + ".png");
    // Half as wide and half as high, which leaves a quarter of the pixels to keep. The kept file
    // and the new picture must both be this size, or difference() answers 255.
    const Image small = scaled_down(picture, picture.width / 2, picture.height / 2);
    const std::string kept = KEPT + name + ".png";
    // Only whether the variable exists counts, not its value: 0 switches it on as well. In such a
    // run the file read below is the one just written, so the comparison says nothing about the
    // look before.
    if (std::getenv("TILLBROOK_KEEP_PICTURES")) {
        make_folders(KEPT);
        EXPECT_TRUE(write_png(small, kept));
    }
    const auto bytes = read_file(kept);
    ASSERT_TRUE(bytes) << kept << " is missing";
    std::string error;
    // The kept file is decoded from PNG again, and a file that cannot be read ends the check with
    // the reason in error.
    const auto before = ResourceKind<Image>::read(*bytes, kept, error);
    ASSERT_TRUE(before) << error;
    EXPECT_LT(difference(*before, small), 4) << name << " looks different: see TILLBROOK_PICTURES";
}

// Each language at one size, each size in one language.
TEST(Gallery, LooksAsKeptAndCutsNoTextOff) {
    // Five pages with texts at three pictures each and the boxes once make sixteen. Each of them
    // needs its kept file, so a new size, language or page calls for a run with
    // TILLBROOK_KEEP_PICTURES.
    for (const Page& page : PAGES) {
        if (!page.has_texts) {
            take(page, 0.8f, "es");
            continue;
        }
        take(page, 0.68f, "es");
        take(page, 0.8f, "en");
        take(page, 0.88f, "pt");
    }
}

}  // namespace
