/*
 * Builds the panels drawn over the world, divides the screen among them and keeps them current.
 * The constructor and ready() make the controls, and build() runs again when the resolution or the
 * kind of input changes. Session signals only set _stale; the next frame() then calls refresh(),
 * which fills the panels and ends in arrange(). After that, frame() places what depends on
 * controls made elsewhere: the quest card, the deliveries and the hint above the dashboard. Keys
 * come through a listener that enter() adds and leave_tree() removes.
 */
#include "game/hud/session_hud.h"

#include "base/log.h"
#include "base/time.h"
#include "engine/gui/gui.h"
#include "game/common/session_service.h"
#include "game/hud/delivery_banner.h"
#include "game/hud/hint_pill.h"
#include "game/hud/hud_looks.h"
#include "game/hud/player_badge.h"
#include "game/hud/quest_bubble.h"
#include "game/hud/tool_hotbar.h"
#include "game/hud/vitals_frame.h"
#include "game/hud/world_bar.h"
#include "game/player/local_player.h"
#include "game/program_services/game_locale.h"
#include "game/program_services/touch_input.h"
#include "game/ui_kit/display_settings.h"
#include "game/ui_kit/gains.h"
#include "game/ui_kit/game_toast.h"
#include "game/ui_kit/game_ui_state.h"
#include "game/ui_kit/game_window.h"
#include "rules/map.h"
#include "session/connection.h"
#include "session/plots.h"
#include "session/profile.h"
#include "session/world.h"

constexpr float PING_EVERY_S = 5, EDGE = 10, TOP = 6, SLOW_MS = 15, THUMB_EDGE = 14, ABOVE_TOOLS = 246;
constexpr float LEAST_WIDTH = 780;  // for badge, compass and needs beside each other
constexpr Vec2 THUMB_ROW{5 * 56, 50};
constexpr float GUIDE_CARD = 142, FIVE_ROWS = 5 * 56 + 126;  // with the stick below them

SessionHUD::SessionHUD() : GuiLayer(10, "SessionHUD") {
    run_frames();
    build();
}

// Sizes are fixed when a control is made: another resolution makes them all anew.
void SessionHUD::build() {
    // The signals of badge, bubble and needs belong to the controls freed here, so they are
    // connected again on every build. What ready() connects belongs to services that outlive a
    // build and must not be repeated here.
    free_children();
    _stale = true;
    _built_for_thumbs = thumbs();
    _badge = add<PlayerBadge>();
    _badge->pin({0, 0}, {UIT::hud_px(EDGE), UIT::hud_px(TOP)});
    _badge->spins_pressed.connect(this, [this] {
        if (auto* wheel = dynamic_cast<GameWindow*>(tree()->scene()->child("SpinUI"))) wheel->open();
    });
    _bubble = add<QuestBubble>();
    _bubble->clicked.connect(this, [this] { toggle_quest_modal(); });

    _world = add<WorldBar>();

    _right = add<ColumnBox>(UIT::hud_px(6), "HudRightDelivery");
    _right->join(id("hud_right_column"));
    _vitals = _right->add<VitalsFrame>();
    _vitals->resized.connect(this, [this] { arrange(); });
    // Beside the look stick stand buttons.
    _deliveries = thumbs() ? add<DeliveryBanner>() : _right->add<DeliveryBanner>();
    for (Control* c : {static_cast<Control*>(_vitals), static_cast<Control*>(_deliveries)}) c->set_align(Align::end, Align::start);

    _hint = add<HintPill>();
    _card = add<QuestCard>();
    if (const auto* settings = tree() ? tree()->service<DisplaySettings>() : nullptr) _vitals->set_status_shown(settings->show_fps);
    arrange();
}

bool SessionHUD::thumbs() const {
    const auto* touch = tree() ? tree()->service<TouchInput>() : nullptr;
    return touch && touch->ui_active;
}

bool SessionHUD::guided() const {
    const GameNet* net = game_net_if_any(this);
    // A task that is not completed counts, and so does having none while the tutorial is
    // unfinished. A completed task counts in neither case.
    return net && !net->me.active_quest.completed && (!net->me.active_quest.empty() || !net->me.tutorial_hud_done);
}

// Under the badge stands the next task, and before it the row of windows where there are buttons for thumbs. What is too
// narrow for badge, compass and needs beside each other has the needs below.
void SessionHUD::arrange() {
    const Gui* gui = tree() ? tree()->service<Gui>() : nullptr;
    auto* touch = tree() ? tree()->service<TouchInput>() : nullptr;
    // Without a Gui there is no size to divide. ready() arranges again once the tree is there.
    if (!gui) return;
    const float edge = UIT::hud_px(EDGE), top = UIT::hud_px(TOP), gap = UIT::hud_px(4);
    const Vec2 badge = _badge->full_size(), needs = _vitals->min_size();
    const bool narrow = gui->size().x < UIT::hud_px(LEAST_WIDTH), left_handed = touch && touch->left_handed;
    // Side is the anchor of what stands at the walking hand's edge (0 left, 1 right), and inward
    // turns an offset so that it points into the screen from there.
    const float side = left_handed ? 1.0f : 0.0f, inward = left_handed ? -1.0f : 1.0f;

    // From here on, below is the running lower end of what is already placed in the badge's
    // column. Each step reads it and may push it down, so the order of the steps matters.
    float below = top + badge.y + gap;
    _world->set_narrow(narrow);
    if (narrow) _world->pin({1, 0}, {-edge, top});
    else _world->pin({0.5f, 0}, {0, top});
    TouchInput::Room room;
    room.row = {badge.x + 2 * edge, THUMB_EDGE};
    // The thumb row stands beside the badge only if it ends before the centred world bar begins.
    // With a screen 1280 wide and a bar of 300, 490 is free on the left; the row takes 280, so
    // badge and edges must stay under 210.
    const bool beside = !narrow && room.row.x + THUMB_ROW.x < (gui->size().x - _world->min_size().x) / 2;
    if (thumbs() && !beside) {
        // On a wide screen the needs stay at the right, where the left-handed have their row and
        // task: these begin below the needs instead of below the badge.
        if (left_handed && !narrow) below = top + needs.y + gap;
        room.row = {THUMB_EDGE, below};
        below += THUMB_ROW.y + gap;
    }
    // On a narrow screen the bubble shares its line with the needs: it gets the width they leave
    // and at least is told their height. Elsewhere its width is not bounded.
    _bubble->fit({narrow ? gui->size().x - 2 * edge - needs.x - gap : INFINITY, narrow ? needs.y : 0});
    _bubble->name_key(!thumbs() && !UIT::small_screen());
    const bool apart = narrow || (thumbs() && !beside);
    _bubble->pin({apart ? side : 0, 0}, {(apart ? inward : 1) * edge, below});
    // When narrow, the needs take the side opposite the task; otherwise they are at the right.
    const float needs_side = narrow ? 1 - side : 1.0f, needs_top = narrow ? below : top;
    const bool row_is_free = _builds && thumbs() && narrow;  // there they hide less of the ground
    // While building on a narrow touch screen the needs move up to where the thumb row began,
    // which is higher by the row's 50 and the gap.
    _right->pin({needs_side, 0}, {needs_side > 0 ? -edge : edge, row_is_free ? room.row.y : needs_top});
    // Above zero only with thumbs on a narrow screen. place_deliveries() takes that as its sign to
    // place the banner itself.
    _needs_end = thumbs() && narrow ? needs_top + needs.y + gap : 0;
    if (thumbs() && !narrow) _deliveries->pin({0.5f, 0}, {0, top + _world->min_size().y + gap});
    place_deliveries();
    // The pad keeps clear of whatever stands above it: the badge for the left-handed on a wide
    // screen, the needs otherwise.
    room.pad_top = left_handed && !narrow ? top + badge.y + gap : needs_top + needs.y + gap;
    room.hud_end = narrow ? below + std::max(_bubble->min_size().y, needs.y) + gap : 0;
    // There stands the guide's card: the buttons keep below it, if the uppermost find room between the sticks.
    const float below_card = room.hud_end + UIT::hud_px(GUIDE_CARD) + gap;
    // FIVE_ROWS is 406: on a screen 800 high the card must end above 394, or the buttons stay
    // where they were.
    if (thumbs() && narrow && guided() && gui->size().y - below_card > FIVE_ROWS) room.pad_top = below_card;
    if (touch) {
        // This room was begun empty, so the map's edge is carried over from the one in force;
        // otherwise it would be lost with each arrange.
        room.map_edge = touch->room().map_edge;
        touch->leave_room(room);
    }
    if (thumbs() && narrow) _hint->stand_at({side, 1}, {inward * THUMB_EDGE, -ABOVE_TOOLS});
    else _hint->stand_at({0.5f, 1}, {0, -std::max(ToolHotbar::clearance_above_bottom(gui, true), _dashboard) - UIT::hud_px(8)});
}

void SessionHUD::ready() {
    if (GameNet* net = game_net_if_any(this)) follow(*net);
    if (auto* toasts = tree()->service<GameToast>()) toasts->gains().hold_ended.connect(this, [this] { _stale = true; });
    if (auto* locale = tree()->service<GameLocale>()) locale->locale_changed.connect(this, [this](const std::string&) { _stale = true; });
    // In the constructor there may have been no tree to ask, and thumbs() then says false. The
    // controls for thumbs are therefore made here.
    if (thumbs()) build();
    else arrange();
    if (Gui* gui = tree()->service<Gui>()) gui->resized.connect(this, [this](Vec2) { arrange(); });
    if (auto* touch = tree()->service<TouchInput>())
        touch->hands_changed.connect(this, [this] {
            // Another kind of input changes which parent the deliveries have, so everything is
            // made anew; another leading hand only moves things.
            if (thumbs() != _built_for_thumbs) build();
            else arrange();
        });
    if (auto* settings = tree()->service<DisplaySettings>()) {
        _vitals->set_status_shown(settings->show_fps);
        settings->show_fps_changed.connect(this, [this](bool on) { _vitals->set_status_shown(on); });
        settings->resolution_changed.connect(this, [this](IVec2) { build(); });
    }
}

void SessionHUD::follow(GameNet& net) {
    // Takes signals with whatever arguments and drops these. However many fire between two frames,
    // they cost one refresh.
    const auto mark_on = [this](auto&... signals) { (signals.connect(this, [this](auto&&...) { _stale = true; }), ...); };
    mark_on(net.told_anew, net.online_changed, net.action_ok, net.world.world_state_changed, net.world.restart_announced,
            net.world.restart_cancelled, net.plots.property_changed, net.profile.gold_changed, net.profile.xp_changed,
            net.profile.spins_changed, net.profile.level_up, net.profile.quest_changed, net.profile.daily_quests_changed);
    // Online without a single known plot slot means there is nothing to show yet, so the state is
    // asked for.
    if (net.is_online() && net.plots.slots().empty()) net.request_sync();
    every(PING_EVERY_S, [&net] { net.connection.ping(); });
    every(1, [this, &net] { _world->refresh(net); });  // minutes and seconds run
}

void SessionHUD::enter() {
    if (auto* input = tree()->service<Input>())
        input->listen(InputStage::late, this, [this](const InputEvent& event) { return key(event); });
}
void SessionHUD::leave_tree() {
    if (auto* input = tree()->service<Input>()) input->stop_listening(this);
}

void SessionHUD::frame(float delta_s) {
    GameNet* net = game_net_if_any(this);
    if (!net) return;
    const Stopwatch work;
    // The mark is cleared before the work, so one that is set during refresh() holds for the next
    // frame.
    if (std::exchange(_stale, false)) refresh(*net);
    const bool builds = GameUIState::keys_held(*tree());
    // The new value is stored before arrange() runs, because arrange() reads _builds to place the
    // needs.
    if (std::exchange(_builds, builds) != builds) arrange();
    const bool hidden = UIT::small_screen() && builds;  // the panel to build with lies there
    // Opacity alone would leave an unseen bubble that still takes presses, so both change
    // together.
    _bubble->set_opacity(hidden ? 0 : 1);
    _bubble->set_pointer_mode(hidden ? PointerMode::ignore : PointerMode::take);
    // Who builds means no ground behind them.
    for (Control* panel :
         {static_cast<Control*>(_badge), static_cast<Control*>(_world), static_cast<Control*>(_vitals), static_cast<Control*>(_deliveries)})
        panel->set_pointer_mode(builds ? PointerMode::take : PointerMode::ignore);
    place_card(builds);
    turn_compass();
    stay_above_dashboard();
    _hint->update(delta_s);
    _vitals->update(*net, delta_s);
    _deliveries->update(*net, delta_s);
    // The guide's card can come, go or grow without a signal to this class, so the place is worked
    // out anew in each frame while the banner shows.
    if (_deliveries->shown()) place_deliveries();
    if (work.ms() > SLOW_MS) log_info("[frame-diag] session_hud slow=%.0fus", work.ms() * 1000);
}

void SessionHUD::refresh(GameNet& net) {
    _badge->refresh(net);
    _bubble->refresh(net);
    _card->refresh(net);
    _vitals->refresh(net);
    _world->refresh(net);
    arrange();  // there may be more needs to show
}

// It is taller while it counts a harvest, and most of all when it offers help.
void SessionHUD::stay_above_dashboard() {
    const auto* board = thumbs() ? nullptr : tree()->first<Control>(id("dashboard"));
    // Measured from the lower edge: a board whose top is at 900 on a screen 1080 high gives 180.
    // With thumbs, or with no board on screen, it is 0 and the hotbar alone decides.
    const float height = board && board->shown_on_screen() ? board->gui()->size().y - board->screen_rect().y : 0;
    if (std::exchange(_dashboard, height) != height) arrange();
}

// In the middle, above the panel to build with. Whoever drives backward reads below what he sees behind him; on a phone that
// lies on its side there is room only beside it, where the next task stands.
void SessionHUD::place_card(bool builds) {
    if (!_card->shown()) return;
    const Vec2 screen = tree()->service<Gui>()->size();
    const auto* rear = tree()->first<Control>(id("rear_camera"));
    // While building, the card gets only the upper 62 percent: 620 of a height of 1000.
    if (!rear || !rear->shown_on_screen()) return _card->stand_in({0, 0, screen.x, screen.y * (builds ? 0.62f : 1)});
    const Rect seen = rear->screen_rect();
    const float gap = UIT::hud_px(8), height = _card->height();
    // Centred unless the picture reaches into it. On a screen 800 high a card of 300 would begin
    // at 250; a picture with its gap ending at 288 moves it down to 288.
    if (!UIT::phone_lies(screen)) return _card->stand_in({0, std::max(seen.y + seen.h + gap, (screen.y - height) / 2), screen.x, height});
    const auto* touch = tree()->service<TouchInput>();
    const float from = touch && touch->left_handed ? seen.x + seen.w + gap : 0;
    // The same width serves both sides, which holds as long as the picture stands in the middle of
    // the screen.
    _card->stand_in({from, UIT::hud_px(TOP) + _badge->full_size().y + gap, seen.x - gap, height});
}

// On a phone held upright the newcomers' guide speaks below the needs, too: then what is on the way stands below her.
void SessionHUD::place_deliveries() {
    // Beyond this line thumbs() was true when arrange() ran, which is why the touch service is
    // used below without a check.
    if (_needs_end <= 0) return;
    const auto* guide = tree()->first<Control>(id("guide_card"));
    // With no guide on screen the empty rectangle ends at 0, and the end of the needs wins below.
    const Rect read = guide && guide->shown_on_screen() ? guide->screen_rect() : Rect();
    const float edge = UIT::hud_px(EDGE), side = tree()->service<TouchInput>()->left_handed ? 1.0f : 0.0f;
    _deliveries->pin({side, 0}, {side > 0 ? -edge : edge, std::max(_needs_end, read.y + read.h + UIT::hud_px(4))});
}

void SessionHUD::turn_compass() {
    const LocalPlayer* player = LocalPlayer::of(this);
    if (!player) return;
    const Vec3 way = player->is_driving() ? player->ahead() : player->camera().forward();
    // The limit is for the squared length, so a level part shorter than 0.01 gives no direction.
    // The compass then keeps its last one.
    if (way.x * way.x + way.z * way.z < 0.0001f) return;  // straight down
    _world->compass().set_state(MC::compass_deg(way), {player->position().x, player->position().z});
}

// --- tasks ---

bool SessionHUD::key(const InputEvent& event) {
    // A window above it closes first.
    if (_card->is_open() && !GameUIState::blocks_gameplay(*tree()) && GameUIState::is_close_ui_pressed(event, tree()->service<Gui>())) {
        _card->close();
        return true;
    }
    const GameNet* net = game_net_if_any(this);
    if (!event.is_press(Key::j) || !net || !net->is_online()) return false;
    // An open card may still be closed with the key while a window blocks play; only opening is
    // barred.
    if (!_card->is_open() && GameUIState::blocks_gameplay(*tree())) return false;  // it would open below the window
    toggle_quest_modal();
    return true;
}

void SessionHUD::toggle_quest_modal() { _card->is_open() ? _card->close() : _card->open(); }
void SessionHUD::open_quest_modal() { _card->open(); }

std::string SessionHUD::get_hints_text() const { return _hint->hint().str(); }
