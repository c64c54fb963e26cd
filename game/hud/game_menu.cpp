/*
 * Opens the pause window on the close key and fills it with three tabbed pages and a row of ways
 * out. A page is made the first time that page() is asked for it, and its pointer is kept in
 * _made; show_page() swaps the visible one, and refresh() passes on to the page in view alone.
 * While the window is open, a task asks for a refresh each second. Closing ends that task, writes
 * slider changes still waiting and stops a microphone test.
 */
#include "game/hud/game_menu.h"

#include "game/common/session_service.h"
#include "game/hud/menu_game_page.h"
#include "game/hud/menu_keys_page.h"
#include "game/hud/report_window.h"
#include "game/program_services/touch_input.h"
#include "game/ui_kit/fold_box.h"
#include "game/ui_kit/game_ui_state.h"
#include "game/ui_kit/mic_test.h"
#include "game/ui_kit/settings_rows.h"
#include "session/connection.h"
#include "session/telemetry.h"

namespace {

constexpr int AFTER_ALL_WINDOWS = -1000;
// In the order of Page, as an index here is cast to a Page and back: "controls" is 1, which is
// Page::keys. A tab added here needs its place in the enum and in _made too.
constexpr Id TABS[] = {id("game"), id("controls"), id("settings")};

}  // namespace

GameMenu::GameMenu()
    : GameWindow(
          "GameMenu",
          {.title = "ui.menu.title", .width = 1000, .height = 760, .layer = 20, .close_on_ground = true, .own_touch = TouchPress::menu}) {}

void GameMenu::enter() {
    Input* input = tree()->service<Input>();
    if (!input) return;
    _listening = input->listen(
        InputStage::late, this,
        [this](const InputEvent& event) {
        // While the menu is open this handler turns the key down, so that closing is left to
        // others.
        if (is_open() || !GameUIState::is_close_ui_pressed(event, tree()->service<Gui>())) return false;
        open();
        return true;
        },
        AFTER_ALL_WINDOWS);
}

void GameMenu::leave_tree() {
    // The listener holds this, so it has to go before the menu does.
    if (Input* input = tree()->service<Input>()) input->stop_listening(_listening);
    GameWindow::leave_tree();
}

// --- building ---

void GameMenu::build(ColumnBox& body) {
    _tabs = (low() ? static_cast<Node&>(head_row(body)) : body).add<TabRow>();
    _tabs->set_align(Align::center, Align::start);
    _tabs->add_tab(TABS[0], "ui.menu.tab.game");
    _tabs->add_tab(TABS[1], "ui.menu.tab.controls");
    _tabs->add_tab(TABS[2], "ui.menu.tab.options");
    _tabs->choose(TABS[static_cast<size_t>(_page)]);
    _tabs->picked.connect(this, [this](Id tab) { show_page(static_cast<Page>(std::find(TABS, std::end(TABS), tab) - TABS)); });
    _pages = body.add<Container>("Pages");
    _pages->set_grow(1, 1);
    // page() hands back whatever _made holds, so old entries have to go before it is called, or
    // the new _pages would stay empty.
    std::fill(std::begin(_made), std::end(_made), nullptr);
    _game = nullptr;
    _picture = _sound = nullptr;
    page(_page);
    build_ways_out(body);
}

void GameMenu::build_ways_out(ColumnBox& body) {
    Container* row = nullptr;
    if (UIT::small_screen()) {
        auto* ways = body.add<FlowBox>(Vec2(UIT::px(8)), "Foot");
        ways->set_content_align(Align::center);
        row = ways;
    } else {
        row = body.add<RowBox>(UIT::px(10), "WaysOut");
    }
    const auto add_way = [&](const char* name, const char* text, ButtonLook look, Callback<void()> deed) {
        Button* button = add_button(*row, text, look, std::move(deed));
        button->set_name(name);
        button->set_grow(1);
        button->set_font_size(static_cast<float>(UIT::pxi(15)));
    };
    add_way("CloseBtn", "ui.menu.continue", ButtonLook::gold, [this] { close(); });
    add_way("BugBtn", "ui.menu.report_bugs", ButtonLook::wood, [this] { report_bug(); });
    add_way("LobbyBtn", "ui.menu.exit_lobby", ButtonLook::wood, [this] { leave_for_lobby(); });
    add_way("ExitBtn", "ui.menu.exit", ButtonLook::danger, [this] { UIT::exit_game(*tree()); });
}

Control* GameMenu::page(Page which) {
    Control*& made = _made[static_cast<size_t>(which)];
    if (made) return made;
    auto* scroll = UIT::apply_v_scroll(_pages->add<ScrollBox>());
    made = scroll;
    // Only the current page starts visible; page_deed() and mic_test() may have another one made
    // behind it.
    made->set_shown(which == _page);
    if (which == Page::game) {
        _game = scroll->add<MenuGamePage>();
        _game->left.connect(this, [this] { close(); });
    } else if (which == Page::keys) {
        _keys = scroll->add<MenuKeysPage>();
    } else {
        auto* cards = scroll->add<FoldBox>(UIT::px(14));
        // Both pointers are set in one go, so a non-null _sound tells elsewhere that the settings
        // page exists.
        for (SettingsRows** rows : {&_picture, &_sound}) {
            auto* card = cards->add<Panel>(UIT::pause_wood_card());
            card->set_grow(1);
            *rows = card->add<SettingsRows>(rows == &_picture ? SettingsRows::Group::picture : SettingsRows::Group::sound);
        }
    }
    return made;
}

void GameMenu::show_page(Page which) {
    if (which == _page) return;
    // Fetched before _page changes. The new page is asked for after the change, so page() makes it
    // visible, and refresh() finds its pointers set.
    Control* before = page(_page);
    _page = which;
    Control* now = page(which);
    refresh();
    before->set_shown(false);
    now->set_shown(true);
    now->set_opacity(0);
    now->tween().run(0.2f, Ease::cubic_out, [now](float t) {
        now->set_opacity(t);
        now->set_scale(0.97f + 0.03f * t);
    });
}

// --- showing ---

void GameMenu::refresh() {
    if (_page == Page::game) _game->refresh();
    if (_page == Page::keys) _keys->refresh();
    if (_page != Page::settings) return;
    _picture->refresh();
    _sound->refresh();
}

void GameMenu::on_open() {
    if (GameNet* net = game_net_if_any(this)) net->telemetry.report_ui("menu", "game_menu");
    start(id("clock"), follow_clock());
}

void GameMenu::on_close() {
    stop(id("clock"));
    save_amounts();
    // mic_test() would make the settings page if there were none, hence the look at _sound.
    if (_sound) mic_test().stop_test();
}

// Events run out, and the hour turns.
Task GameMenu::follow_clock() {
    while (true) {
        co_await seconds(1);
        refresh_soon();
    }
}

ReportWindow& GameMenu::report() {
    auto* report = child<ReportWindow>("ReportWindow");
    return report ? *report : *add<ReportWindow>();
}

void GameMenu::report_bug() {
    game_net(this).telemetry.report_ui("menu", "bug_report");
    report().open();
}

void GameMenu::leave_for_lobby() {
    close();
    game_net(this).telemetry.report_ui("menu", "return_lobby");
    game_net(this).connection.return_to_lobby();
}
