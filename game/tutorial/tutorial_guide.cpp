#include "game/tutorial/tutorial_guide.h"

#include "base/flat.h"
#include "engine/gui/gui.h"
#include "engine/gui/rich_text.h"
#include "engine/render/camera3d.h"
#include "game/build_mode/spots.h"
#include "game/common/driving.h"
#include "game/common/session_service.h"
#include "game/program_services/game_locale.h"
#include "game/tutorial/screen_arrow.h"
#include "game/tutorial/spotlight.h"
#include "game/tutorial/tutorial_complete.h"
#include "game/tutorial/tutorial_pin.h"
#include "game/tutorial/tutorial_ui.h"
#include "game/tutorial/waypoints.h"
#include "game/ui_kit/display_settings.h"
#include "game/ui_kit/game_ui_state.h"
#include "game/ui_kit/toast_spot.h"
#include "rules/crops.h"
#include "rules/map.h"
#include "session/connection.h"
#include "session/profile.h"

namespace {

constexpr int LAYER = 29;
constexpr float LOOKS_EVERY_S = 0.5f;  // for beds that have changed
constexpr float ARRIVED_M = 28, ASKS_AGAIN_S = 3;
constexpr float READ_S = 12;  // then the card on an upright phone folds
constexpr float WAITS_M = 15;
constexpr float WORDS_M = 1.4f;  // those that stand above the guide and above each counter in town

// What the window is asked for; the server names the first thing of a step.
Id target_of(const Quest& quest) {
    if (quest.trigger == "buy_axe_tree" && quest.progress >= 1) return id("seed_tree");
    if (quest.trigger == "buy_seed") return id("seed_wheat");
    if (quest.trigger == "buy_soil") return id("tile_soil");
    if (quest.trigger == "spawn_vehicle") return id("spawn");
    return Id::of(quest.spotlight_target);
}
int count_of(const Quest& quest) {
    return quest.trigger == "buy_seed" || quest.trigger == "buy_soil" ? std::max(1, quest.need - quest.progress) : 1;
}

bool has_room_for_tree(const GameNet& net, const Vec3& feet) {
    const int slot = net.my_slot();
    const BuildPlace here{.plot = net.property(slot),
                          .player = net.profile.view(),
                          .feet = feet - net.plot_origin(slot),
                          .level = static_cast<int>(net.me.level)};
    return !living_places({.kind = ThumbKind::seed, .item = CropCatalog::LUMBER_TREE.seed}, here).empty();
}

constexpr float THUMB_ROW = 56;

}  // namespace

TutorialGuide::TutorialGuide() : GuiLayer(LAYER, "TutorialGuide"), _spotlight(add<Spotlight>(LAYER)), _arrow(add<ScreenArrow>(LAYER)) {
    run_frames();
}

void TutorialGuide::build() {
    if (_card) _card->free();
    _card = add<Panel>(StyleBox{}, "GuideCard");
    _card->set_pointer_mode(PointerMode::ignore);
    _card->join(id("guide_card"));
    _card->join(id("covers_world"));
    place_card();
    auto* rows = _card->add<ColumnBox>(UIT::hud_px(6));
    _title = UIT::apply_hud_label(rows->add<Label>(), false, 16);
    _title->set_text_color({1, 0.9f, 0.6f});
    _title->set_face(FontFace::bold);
    _title->set_wrap(true);
    _body = UIT::apply_hud_label(rows->add<RichText>(), false, 13);
    _card->set_shown(false);
    _words = {};
    _stale = true;
}

// At the right, unless buttons for thumbs stand there. Then it lies over the task's bubble, which says less; on a phone held
// upright below the HUD, and beside the needs while one builds, since the buttons are gone then.
void TutorialGuide::place_card() {
    const auto* touch = tree()->service<TouchInput>();
    const Gui* gui = tree()->service<Gui>();
    const float width = UIT::hud_px(340), edge = UIT::hud_px(10);
    const bool over_bubble = touch && touch->ui_active && gui;
    _card->set_box({.fill = {0.05f, 0.11f, 0.08f, over_bubble ? 1 : 0.92f},
                    .border = UIT::C_GOLD,
                    .border_width = 2,
                    .radius = 12,
                    .margin = {UIT::hud_px(16), UIT::hud_px(12)}});
    if (!over_bubble) return _card->pin({1, 0.38f}, {-UIT::hud_px(20), 0}, {width, 0});
    const TouchInput::Room& room = touch->room();
    const bool upright = room.hud_end > 0, right = touch->left_handed != upright;
    const float top = upright ? room.hud_end : room.row.y + THUMB_ROW;
    if (const Rect free = upright && _builds ? room_beside_needs(*tree()) : Rect(); !free.empty())
        return _card->pin({0, 0}, {free.x + edge, free.y}, {free.w - 2 * edge, 0});
    _card->pin({right ? 1.0f : 0.0f, 0}, {right ? -edge : edge, top}, {upright ? gui->size().x - 2 * edge : width, 0});
}

void TutorialGuide::ready() {
    build();
    if (auto* touch = tree()->service<TouchInput>()) {
        touch->hands_changed.connect(this, [this] { place_card(); });
        touch->room_changed.connect(this, [this] {
            place_card();
            show_words();
        });
    }
    if (auto* settings = tree()->service<DisplaySettings>()) settings->resolution_changed.connect(this, [this](IVec2) { build(); });
    if (auto* locale = tree()->service<GameLocale>()) locale->locale_changed.connect(this, [this](const std::string&) { _stale = true; });
    defer([this] { _pin = tree()->scene()->add<TutorialPin>(); });
    GameNet* net = game_net_if_any(this);
    if (!net) return;
    // The first news came in the lobby already.
    _quest = net->me.active_quest;
    net->profile.quest_changed.connect(this, [this](const Quest& quest) { follow(quest); });
    net->profile.tutorial_bridge.connect(this, [this](const Text&) { say_again(); });
    every(LOOKS_EVERY_S, [this] { _stale = true; });
}

// A step that is done closes the window that it needed. Soil and seeds are bought in one visit.
void TutorialGuide::follow(const Quest& quest) {
    const Quest before = std::exchange(_quest, quest);
    _anew |= before.trigger != quest.trigger;
    if (!inside()) return;  // the world is set aside while he is in the lobby
    _stale = true;
    _prepared.clear();
    _arrival_wait_s = 0;
    if (before.trigger != quest.trigger && !(before.trigger == "buy_soil" && quest.trigger == "buy_seed"))
        if (auto* window = tree()->scene()->child<GameWindow>(before.spotlight_ui)) window->close();
    if (!quest.completed || before.completed || before.empty()) return;
    defer([this] { tree()->scene()->add<TutorialComplete>()->open(); });
}

void TutorialGuide::refresh(const GameNet& net) {
    _leads = net.is_online() && !_quest.completed && (!_quest.empty() || !net.me.tutorial_hud_done);
    if (!_leads) return _place.reset();
    const bool met = net.me.tutorial_hud_done && _quest.trigger != "meet_npc" && _quest.waypoint != "guide_npc";
    _place = met ? waypoint_of(*this, _quest, std::exchange(_anew, false) ? std::nullopt : _place) : guide_place(*this);
    // What grows says how long it takes.
    const bool grows = _quest.trigger == "harvest" || _quest.trigger == "tree_chop";
    const bool wordless = _quest.waypoint == "own_plot" && !grows && _quest.trigger != "plot_expand";  // a lock has words
    _words_m = met && wordless ? 0 : WORDS_M;
    _waits = met && still_grows(net, _quest);
    const Node3D* vehicle = driven_vehicle(*tree());
    const Node3D* who = vehicle ? vehicle : tree()->first<Node3D>(id("player"));
    const bool home = who && net.is_my_slot(MC::slot_at_world(who->world_position()));
    const bool builds = GameUIState::keys_held(*tree()), plants = builds && home && _quest.trigger == "tree_plant";
    GuideWords words = guide_words(_quest, met,
                                   {.drives = vehicle != nullptr,
                                    .home = home,
                                    .builds = builds,
                                    .near = !who || !_place || flat_distance(who->world_position(), *_place) <= SEED_REACH_M,
                                    .plants = plants && has_room_for_tree(net, who->world_position()),
                                    .laid = !has_soil_to_lay(net),
                                    .grown = met && grows && !_waits,
                                    .armed = net.me.has_axe()});
    if (words == _words) return;
    if (words.body != _words.body) _shown_s = 0;
    _words = std::move(words);
    show_words();
}

// On a phone held upright she says only what to press once the rest was read, and at once on a short one: the task's name
// stands in its bubble, and below are buttons or what he looks at.
bool TutorialGuide::brief() const {
    constexpr float SHORT = 700;
    const Gui* gui = tree()->service<Gui>();
    return gui && UIT::phone_upright(gui->size()) && (gui->size().y < SHORT || _shown_s > READ_S);
}

void TutorialGuide::show_words() {
    const size_t how = _words.body.find('\n');
    const bool only_how = brief() && how != std::string::npos;
    _title->set_shown(!only_how);
    _title->set_text(Text::plain(_words.title));
    _body->set_marked(Text::plain(only_how ? _words.body.substr(how + 1) : _words.body));
}

void TutorialGuide::frame(float delta_s) {
    GameNet* net = game_net_if_any(this);
    if (!net) return;
    const bool looks = std::exchange(_stale, false);
    if (looks) refresh(*net);
    GameWindow* window = _leads ? GameWindow::uppermost(*tree()) : nullptr;
    // Whoever reads all tasks reads this one there.
    const auto* tasks = tree()->first<Control>(id("quest_card"));
    const bool another = window != _window.get(), free = _leads && !window && !(tasks && tasks->shown());
    if (looks || another) help_in(window);
    // Whoever drives backward on an upright phone looks there.
    const auto* rear = tree()->first<Control>(id("rear_camera"));
    const auto* touch = tree()->service<TouchInput>();
    const bool looks_back = rear && rear->shown_on_screen() && touch && touch->ui_active && touch->room().hud_end > 0;
    const bool covers = covers_building();
    _card->set_shown(free && !covers && !looks_back);
    const bool was_brief = brief(), builds = GameUIState::keys_held(*tree()), began = builds != _builds;
    _builds = builds;
    if (_card->shown()) _shown_s += delta_s;
    _stale |= began;
    _anew |= began && builds;  // there are other panels now
    if (began || brief() != was_brief) {
        place_card();
        show_words();
    }
    // Whoever waits beside what grows needs no arrow to it, and reads how long it takes.
    const Node3D* player = tree()->first<Node3D>(id("player"));
    const bool waits = _waits && _place && player && glm::distance(player->world_position(), *_place) < WAITS_M;
    _way = _place ? std::optional(way_to(*this, *_place)) : std::nullopt;
    _arrow->point_at(free && !covers && !waits ? _way : std::nullopt, _way == _place ? _words_m : 0,
                     _card->shown() ? _card->screen_rect() : Rect());
    // The tour has the screen for itself.
    const bool tour = window && dynamic_cast<TutorialUI*>(window);
    if (TutorialPin* pin = _pin.get(); pin && (looks || another)) pin->point_at(tour ? std::nullopt : _place, _words_m > 0);
    if (_leads && !window) tell_arrival(*net, delta_s);
    if (_frames) _spotlight->shine_on(window->tutorial_target(target_of(_quest)), window->frame_rect());
}

// Whoever builds looks for the place, and on a low screen the panel to build with needs the room while it shows everything.
bool TutorialGuide::covers_building() const {
    if (!GameUIState::keys_held(*tree())) return false;
    const Rect card = _card->screen_rect();
    const auto* touch = tree()->service<TouchInput>();
    const bool upright = touch && touch->ui_active && touch->room().hud_end > 0;  // there it lies higher than what one builds on
    const Camera3D* camera = upright ? nullptr : Camera3D::current_of(*tree());
    if (camera && _place && !camera->behind(*_place) && card.contains(camera->to_screen(*_place, tree()->service<Gui>()->size())))
        return true;
    const auto* panel = tree()->first<Control>(id("build_bar"));
    return panel && panel->shown_on_screen() && panel->screen_rect().y < card.y + card.h;
}

// In the window that the step needs she names what to press; in any other only the step, so that nobody forgets it.
void TutorialGuide::help_in(GameWindow* window) {
    GameWindow* before = _window.get();
    if (before && before != window) before->set_guide_line({});
    if (before != window) _prepared.clear();
    _window = window;
    const bool needed = window && !_quest.spotlight_ui.empty() && window->name() == _quest.spotlight_ui;
    // A shop and a buyer choose the goods themselves.
    _frames = needed && window->name() != "UnifiedShopUI" && window->name() != "TruckCargoUI";
    if (!_frames) _spotlight->shine_on(nullptr, {});
    if (!window) return;
    if (!needed) return window->set_guide_line(window->number() < LAYER ? Text::plain(_words.title) : Text());
    const Id target = target_of(_quest);
    const std::string wanted = _quest.trigger + " " + std::string(target.text()) + " " + std::to_string(_quest.progress);
    if (std::exchange(_prepared, wanted) != wanted) {
        window->set_guide_line(Text::plain(_words.title));  // it takes room, and what is scrolled to shall stay in sight
        _there = window->prepare_tutorial_target(target, count_of(_quest));
    }
    if (!_there) return window->set_guide_line(Text::plain(_words.title));
    window->set_guide_line(window_words(_quest, window->tutorial_target(target) != nullptr));
}

// The server looks for itself where he is, and may have missed his last steps.
void TutorialGuide::tell_arrival(GameNet& net, float delta_s) {
    _arrival_wait_s -= delta_s;
    if (_quest.trigger != "arrive_plot" || !_place || _arrival_wait_s > 0) return;
    const Node3D* vehicle = driven_vehicle(*tree());
    const Node3D* who = vehicle ? vehicle : tree()->first<Node3D>(id("player"));
    if (!who || glm::distance(who->world_position(), *_place) > ARRIVED_M) return;
    _arrival_wait_s = ASKS_AGAIN_S;
    net.profile.tutorial_arrive();
}

std::string TutorialGuide::say_again() {
    _stale = true;
    _shown_s = 0;
    _card->tween().run(0.5f, Ease::cubic_out, [card = _card](float t) { card->set_scale(1 + 0.12f * std::sin(PI * t)); });
    return _words.spoken;
}
