/*
 * Builds the lobby's controls and rebuilds them when the window calls for another arrangement. The
 * constructor adds what outlives a rebuild: the backdrop, the loading layer and the connections to
 * the flow. build() makes the pages, the banner and the creator, first from enter() and later from
 * frame(), and opens the page kept in _tab. Signals about size only set _outgrown, and the next
 * frame acts on it. The pointers to the pages' controls are set by build(), so enter() has to run
 * before ready() and frame().
 */
#include "game/lobby/lobby_scene.h"

#include "engine/gui/gui.h"
#include "engine/scene/scene_tree.h"
#include "game/lobby/character_creator.h"
#include "game/lobby/collection_page.h"
#include "game/lobby/hero_rail.h"
#include "game/lobby/live_views.h"
#include "game/lobby/news_rail.h"
#include "game/lobby/play_panel.h"
#include "game/lobby/settings_page.h"
#include "game/lobby/town_backdrop.h"
#include "game/lobby/update_modal.h"
#include "game/lobby/welcome_modal.h"
#include "game/lobby/world_entry.h"
#include "game/ui_kit/display_settings.h"
#include "game/ui_kit/loading_overlay.h"
#include "game/ui_kit/outside.h"
#include "rules/lobby_content.h"

// Lengths before scaling, times in seconds. The two ROOM_FOR_ limits are compared with the window
// divided by the interface scale.
constexpr float PANEL_W = 456, NAV_W = 300, LEAST_W = 980, SMALL_NAV_W = 190, BANNER_W = 900, SMALL_BANNER_W = 620, NEWS_H = 168,
                ROOM_FOR_VIEWS = 1700, ROOM_FOR_NEWS = 1000, BANNER_S = 6, BANNER_FADE_S = 0.35f;

LobbyScene::LobbyScene(GameNet& net, LoginPrefs& prefs) : Control("Lobby"), _net(net), _prefs(prefs), _flow(net, prefs) {
    fill_parent();
    _town = add<TownBackdrop>();
    auto* overlay = add<GuiLayer>(23, "Loading")->add<LoadingOverlay>();
    // _download is read through this on each call, so the text lands in the label of the latest
    // build.
    add<WorldEntry>(_flow, *overlay)->download_told.connect(this, [this](const Text& how_far) {
        _download->set_shown(!how_far.empty());
        _download->set_text(how_far);
    });
    // The backdrop is made once and not rebuilt, so its bare pointer may be held here.
    _flow.entry_begun.connect([town = _town] { town->set_shown(false); });  // the world needs the time
    _flow.entry_cancelled.connect([town = _town] { town->set_shown(true); });
    _flow.greeted.connect(this, &LobbyScene::greet);
    _flow.update_wanted.connect(this, &LobbyScene::show_update);
    run_frames();
}

// Anew for another size of the window; what was typed and chosen lies in the flow.
void LobbyScene::build() {
    // The tween's steps hold the old banner's bare pointer, so it has to stop before that banner
    // is freed.
    if (_banner_life) _banner_life->stop();
    for (Control* old : {static_cast<Control*>(_main), static_cast<Control*>(_banner)})
        if (old) old->free();
    // The creator lies beside _main and not in it, for refresh() hides _main at the character step
    // and would hide the creator with it.
    if (_creator) _creator->free();
    build_main();
    build_banner();
    _creator = add<CharacterCreator>(_flow, _small && _upright);
    // Both read controls made above, so they come last.
    show_tab(_tab);
    refresh();
}

LobbyScene::Room LobbyScene::room_beside() const {
    // Without a gui the size is zero and neither fits. A window of 1920 x 1080 at scale 1 has room
    // for both; at scale 1.25 it counts as 1536 x 864 and has room for none.
    const Vec2 room = gui() ? gui()->size() / UIT::ui_scale() : Vec2(0);
    return {room.x >= ROOM_FOR_VIEWS, room.y >= ROOM_FOR_NEWS};
}

// A narrow window of a large screen is arranged as a phone is.
bool LobbyScene::small() const { return UIT::small_screen() || (gui() && gui()->size().x < UIT::px(LEAST_W)); }
bool LobbyScene::upright() const { return gui() && gui()->size().x < gui()->size().y; }

void LobbyScene::build_main() {
    // Kept as the shape this build was made for; ready() compares later sizes with it.
    _small = small();
    _upright = upright();
    const bool stacked = _small && _upright;
    _main = add<MarginBox>(_small ? Sides(UIT::px(16), UIT::px(12)) : Sides(UIT::px(34), UIT::px(24), UIT::px(34), UIT::px(12)), "Main");
    _main->fill_parent();
    auto* rows = _main->add<ColumnBox>(UIT::px(8));
    Container* row = rows;
    // When stacked, row stays the outer column, so the navigation lies above the page instead of
    // beside it.
    if (!stacked) {
        row = rows->add<RowBox>(UIT::px(_small ? 18 : 34));
        row->set_grow(1, 1);
    }
    _nav = row->add<SideNav>(stacked ? SideNav::Shape::row : _small ? SideNav::Shape::low : SideNav::Shape::whole);
    if (!stacked) _nav->set_min_width(UIT::px(_small ? SMALL_NAV_W : NAV_W));
    _nav->picked.connect(this, &LobbyScene::show_tab);
    auto* middle = row->add<ColumnBox>(UIT::px(10));
    middle->set_grow(1, 1);
    build_badge(*middle);
    build_play_page(*middle);
    auto* collection = middle->add<CollectionPage>(_net);
    collection->set_grow(1, 1);
    _pages[static_cast<size_t>(MenuTab::collection)] = collection;
    auto* settings = middle->add<SettingsPage>(_net);
    settings->set_grow(1, 1);
    _pages[static_cast<size_t>(MenuTab::settings)] = settings;

    _download = add_label(*rows, {}, 14, UIT::C_LOBBY_TAN);
    _download->set_shown(false);
    _version = add_label(*rows, {"ui.lobby.footer", {LobbyContent::game_version()}}, 14, UIT::C_LOBBY_MUTED);
    for (Label* label : {_download, _version}) label->set_text_align(TextAlign::center);
}

void LobbyScene::build_badge(Node& rows) {
    _badge = rows.add<Panel>(UIT::lobby_user_pill(), "UserBadge");
    _badge->set_align(Align::end, Align::start);
    auto* row = _badge->add<RowBox>(UIT::px(12));
    auto* texts = row->add<ColumnBox>(0);
    add_label(*texts, "ui.lobby.connected_as", 13, UIT::C_LOBBY_MUTED)->set_text_align(TextAlign::end);
    _name = add_label(*texts, Text::plain("—"), 18, UIT::C_LOBBY_CREAM);
    _name->set_face(FontFace::bold);
    _name->set_text_align(TextAlign::end);
    auto* avatar = row->add<Panel>(StyleBox{.fill = UIT::C_LOBBY_BROWN, .border = UIT::C_LOBBY_TAN, .border_width = 2, .radius = 999});
    avatar->set_min_size(Vec2(UIT::px(44)));
    avatar->set_align(Align::center, Align::center);
}

// On a small screen the news give way first, then the live views, never the form.
void LobbyScene::build_play_page(Node& pages) {
    if (_small) {
        auto* page = UIT::apply_v_scroll(pages.add<ScrollBox>("PlayPage"), UIT::C_LOBBY_TAN);
        page->set_grow(1, 1);
        _pages[static_cast<size_t>(MenuTab::play)] = page;
        auto* column = page->add<ColumnBox>(UIT::px(10), "PlayColumn");
        column->set_content_align(Align::center);
        _play = column->add<PlayPanel>(_flow, !_upright);
        return;
    }
    // Remembered so that a resize rebuilds only when one of the two limits is crossed.
    _room = room_beside();
    auto* page = pages.add<ColumnBox>(UIT::px(12), "PlayPage");
    page->set_grow(1, 1);
    _pages[static_cast<size_t>(MenuTab::play)] = page;
    auto* row = page->add<RowBox>(UIT::px(30));
    row->set_grow(1, 1);
    auto* hero = row->add<HeroRail>();
    hero->set_grow(1);
    hero->set_align(Align::fill, Align::end);
    auto* column = row->add<ColumnBox>(UIT::px(10), "PlayColumn");
    column->set_min_width(UIT::px(PANEL_W));
    column->set_align(Align::fill, Align::center);
    _play = column->add<PlayPanel>(_flow);
    if (_room.for_views) row->add<LiveViews>(*_town, _net)->set_align(Align::fill, Align::center);
    if (_room.for_news) page->add<NewsRail>()->set_min_height(UIT::px(NEWS_H));
}

// At the top of every page, where nothing has to make room for it; on an upright phone the pages' signs are there.
void LobbyScene::build_banner() {
    _banner = add<Panel>(StyleBox{.fill = {0.04f, 0.12f, 0.07f, 0.82f},
                                  .border = UIT::C_ONLINE.with_alpha(0.55f),
                                  .border_width = 1,
                                  .radius = 12,
                                  .margin = {UIT::px(16), UIT::px(10)}},
                         "Banner");
    const bool below = _small && _upright;
    // Hangs 24 below the top edge, or 24 above the bottom on an upright phone. A narrow window
    // caps the width: at scale 1 a small one 600 wide gives min(620, 600 - 32) = 568.
    _banner->pin({0.5f, below ? 1.0f : 0.0f}, {0, UIT::px(below ? -24 : 24)},
                 {std::min(UIT::px(_small ? SMALL_BANNER_W : BANNER_W), gui() ? gui()->size().x - UIT::px(32) : INFINITY), 0});
    _banner->set_pointer_mode(PointerMode::ignore);
    _banner->set_shown(false);
    _greeting = add_paragraph(*_banner, {}, 15, UIT::C_ONLINE);
    _greeting->set_text_align(TextAlign::center);
}

// What there is room for is known from here on.
void LobbyScene::enter() {
    // A second entry must neither build again nor connect refresh() twice. The connection follows
    // the build because refresh() reads the new controls.
    if (_main) return;
    build();
    _flow.changed.connect(this, &LobbyScene::refresh);
}

void LobbyScene::ready() {
    _play->take_keyboard();
    if (auto* settings = tree()->service<DisplaySettings>())
        settings->resolution_changed.connect(this, [this](IVec2) { _outgrown = true; });
    // A phone that is turned; its keyboard changes only the height. A window that fills the screen some frames after it
    // was told to has room for more.
    if (gui())
        gui()->resized.connect(this, [this, width = gui()->size().x](Vec2 size) mutable {
            // True for any change of width, narrower too. A keyboard that shrinks 400 x 800 to 400
            // x 380 makes upright() false but leaves the width, so the orientation is not looked
            // at; turning to 800 x 400 changes both and rebuilds.
            const bool wider = std::exchange(width, size.x) != size.x;
            // Or-ed in, so a later resize cannot take back a rebuild still due.
            _outgrown |= small() != _small || (_small ? wider && upright() != _upright : room_beside() != _room);
        });
    if (!_prefs.welcome_dismissed) defer([this] { welcome(); });
    // A page may open the microphone only after a press.
    if (Input* input = outside::WEB ? tree()->service<Input>() : nullptr)
        input->listen(InputStage::early, this, [this](const InputEvent& event) {
            // The exchange runs only on a press, so a release leaves the flag alone and just the
            // first press arms the voice.
            if (event.pressed && !std::exchange(_voice_armed, true)) outside::arm_voice();
            return false;
        });
}

void LobbyScene::frame(float delta_s) {
    // Several changes between two frames cost one rebuild, and no control is freed inside the
    // signal that asked for it.
    if (std::exchange(_outgrown, false)) {
        build();
        if (!_small) _play->take_keyboard();  // whoever was writing goes on
    }
    _flow.poll(delta_s);
}

void LobbyScene::show_tab(MenuTab tab) {
    _tab = tab;
    _nav->show_tab(tab);
    // Walks all three pages, so build_main() must have filled each slot first.
    for (size_t i = 0; i < _pages.size(); ++i) _pages[i]->set_shown(i == static_cast<size_t>(tab));
    _version->set_shown(tab == MenuTab::play && !_small);
}

void LobbyScene::refresh() {
    _main->set_shown(_flow.step() != RegisterStep::character);
    _badge->set_shown(_flow.has_session());
    if (const std::string& name = _net.username(); !name.empty()) _name->set_text(Text::plain(name));
    // Only hides: greet() alone brings the banner up, and it ends early when the session goes or
    // the flow starts to wait.
    if (!_flow.has_session() || _flow.busy()) _banner->set_shown(false);
}

void LobbyScene::greet(const Text& text) {
    // An earlier greeting's tween would go on to hide the new one, and may have left the banner
    // half faded, hence the opacity set below.
    if (_banner_life) _banner_life->stop();
    _greeting->set_text(text);
    _banner->set_shown(true);
    _banner->set_opacity(1);
    Tween& life = tween();
    _banner_life = &life;
    life.run(
            BANNER_FADE_S, Ease::linear, [banner = _banner](float t) { banner->set_opacity(1 - t); }, BANNER_S)
        .on_end([banner = _banner] { banner->set_shown(false); });
}

void LobbyScene::welcome() {
    auto* modal = add<WelcomeModal>();
    modal->closed.connect(this, [this](bool for_good) {
        if (for_good) _prefs.dismiss_welcome();
        // Deferred because take_keyboard() does nothing while the focus is on another layer, as it
        // is while the modal holds it.
        defer([this] { _play->take_keyboard(); });
    });
}

// One at a time; one that insists takes the place of one that does not.
void LobbyScene::show_update(const std::string& version, bool force) {
    // A forced modal is never replaced, and a plain one gives way only to a forced one. Once the
    // modal is gone the weak pointer is empty and the next call shows one again.
    if (_update && (_update->forced() || !force)) return;
    if (_update) _update->free();
    _update = add<UpdateModal>(version, force);
}
