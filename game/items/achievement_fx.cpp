#include "game/items/achievement_fx.h"

#include "base/files.h"
#include "base/json.h"
#include "base/log.h"
#include "base/time.h"
#include "engine/gui/gui.h"
#include "engine/resources/load.h"
#include "engine/resources/packaged.h"
#include "game/common/session_service.h"
#include "game/program_services/touch_input.h"
#include "game/ui_kit/game_toast.h"
#include "game/ui_kit/game_ui_state.h"
#include "game/ui_kit/widgets.h"
#include "rules/achievements.h"
#include "session/achievements.h"
#include "session/telemetry.h"

#include <algorithm>

namespace {

constexpr int CEREMONY_VERSION = 4;
constexpr size_t CATCHUP_SHOW_MAX = 6;
constexpr float CATCHUP_WAIT_S = 1.2f;
constexpr double LIVE_S = 2.4, CATCHUP_S = 1.5, READ_S = 0.7;

std::string seen_file(int64_t user) { return user_path("ach_fx_seen_" + std::to_string(user) + ".json"); }

// Words and pictures of known badges are the game's own, in the player's language; others show what the server says.
AchievementUnlockFX::Card card_of(Id badge, const std::string& label, const std::string& desc) {
    const AchievementCatalog::Achievement* def = AchievementCatalog::def_for(badge);
    if (def) return {badge, def->label, def->desc, def->icon};
    return {badge, Text::plain(label.empty() ? std::string(badge.text()) : clean_utf8(label)), Text::plain(clean_utf8(desc)), ""};
}

// On a phone messages stand where the card does, and keep their place.
Rect messages_in_the_way(SceneTree& tree) {
    const auto* toasts = UIT::small_screen() ? tree.service<GameToast>() : nullptr;
    return toasts ? toasts->taken() : Rect();
}

// Where what is to be read at the top ends: the compass, the picture behind the car or what the weather does, on a phone held
// upright all there is.
float reading_ends(SceneTree& tree) {
    const Gui* gui = tree.service<Gui>();
    const bool upright = gui && UIT::phone_upright(gui->size());
    const Rect told = messages_in_the_way(tree);
    float end = told.y + told.h;
    for (const auto& [name, counts] :
         {std::pair(id("hud_compass"), true), std::pair(id("rear_camera"), true), std::pair(id("event_tip"), true),
          std::pair(id("guide_card"), upright), std::pair(id("hud_right_column"), upright), std::pair(id("hud_deliveries"), upright)}) {
        const auto* control = counts ? tree.first<Control>(name) : nullptr;
        if (control && control->shown_on_screen()) end = std::max(end, control->screen_rect().y + control->screen_rect().h);
    }
    return end;
}

}  // namespace

AchievementUnlockFX::AchievementUnlockFX() : GuiLayer(220, "AchievementUnlockFX") {
    set_shown(false);
    set_mode(NodeMode::always);
}

void AchievementUnlockFX::enter() {
    GameNet* net = game_net_if_any(this);
    if (!net || net->achievements.achievement_unlocked.connected(this)) return;
    net->achievements.achievement_unlocked.connect(this, [this](const AchievementUnlocked& news) { earned(news); });
    net->achievements.catch_up.connect(this, [this] { defer([this] { catch_up(); }); });
    // Where the world holds the pointer the click is the card's and swings no axe. Whoever points at something, as when
    // building, gets what he clicks on, and the card goes.
    if (Input* input = tree()->service<Input>())
        input->listen(InputStage::early, this, [this, input](const InputEvent& event) {
            const bool taps = event.kind == RawEvent::Kind::touch && event.pressed;
            if (!shown() || !(taps || event.is_press(MouseButton::left))) return false;
            _skip = true;
            return input->mouse_captured() || _ground->shown();
        });
}

// As large as what stands over the world, whatever the screen's size is by now. A small one has its picture beside the words.
void AchievementUnlockFX::build(bool small) {
    const float size = UIT::hud_size() * (small ? 0.8f : 1);
    if (std::exchange(_made_for, size * UIT::ui_scale()) == size * UIT::ui_scale()) return;
    free_children();
    _ground = UIT::add_backdrop(*this);
    StyleBox glass = UIT::lobby_glass(24);
    glass.fill = UIT::black(0.92f);  // words of the world show through lighter glass
    glass.margin = UIT::px(small ? 10 : 18);
    _panel = add<Panel>(glass, "Card");
    _panel->join(id("badge_card"));
    _panel->set_pointer_mode(PointerMode::ignore);  // neither click nor finger is lost on it
    Node* inside = _panel;
    if (small) {
        inside = _panel->add<RowBox>(UIT::px(12));
        _icon = inside->add<Picture>();
    }
    auto* rows = inside->add<ColumnBox>(UIT::px(small ? 2 : 10));
    rows->set_grow(1);
    const auto line = [&](float letters, const Color& color) {
        Label* label = add_label(*rows, {}, letters * size, color);
        label->set_text_align(small ? TextAlign::start : TextAlign::center);
        label->set_wrap(true);
        return label;
    };
    line(15, UIT::C_LOBBY_GOLD)->set_text("ui.achv.unlocked");
    if (!small) _icon = rows->add<Picture>();
    _icon->set_align(Align::center, small ? Align::center : Align::start);
    _title = line(22, UIT::white());
    _title->set_face(FontFace::bold);
    _about = line(15, UIT::C_TEXT);
    _hint = line(13, UIT::C_MUTED);
}

// --- what comes ---

void AchievementUnlockFX::earned(const AchievementUnlocked& news) {
    if (const GameNet* net = game_net_if_any(this)) set_user(net->user_id());
    enqueue(card_of(news.achievement, news.label, news.desc));
}

void AchievementUnlockFX::enqueue(Card card) {
    if (!card.force && card.badge) {
        if (_seen.count(card.badge.text()) || !_queued.insert(card.badge).second) return;
    }
    _queue.push_back(std::move(card));
    if (inside() && !busy(id("play"))) start(id("play"), play());
}

void AchievementUnlockFX::catch_up() {
    GameNet& net = game_net(this);
    set_user(net.user_id());
    if (_user <= 0) return;
    if (net.achievements.ach_ceremony_v > _ceremony) {
        _ceremony = net.achievements.ach_ceremony_v;
        _seen_changed = true;
        save_seen();
    }
    if (_ceremony >= CEREMONY_VERSION) return net.achievements.send_ach_ceremony_done(CEREMONY_VERSION);
    if (busy(id("play")) || busy(id("catch_up")) || net.scene() != Scene::world || net.telemetry.is_world_loading()) return;

    std::vector<Card> cards;
    for (const bool crops : {false, true})
        for (const AchievementProgress& row : net.achievements.achievements)
            if (row.unlocked && row.id && row.id.text().starts_with("crop_") == crops && !_queued.count(row.id))
                cards.push_back(card_of(row.id, row.label, row.desc));
    if (cards.empty()) return ceremony_done();
    for (size_t i = CATCHUP_SHOW_MAX; i < cards.size(); ++i) _seen_changed |= _seen.emplace(cards[i].badge.text()).second;
    cards.resize(std::min(cards.size(), CATCHUP_SHOW_MAX));
    save_seen();
    start(id("catch_up"), [](AchievementUnlockFX* self, std::vector<Card> cards) -> Task {
        co_await seconds(CATCHUP_WAIT_S);
        if (game_net(self).scene() != Scene::world) co_return;  // the next visit begins anew
        self->ceremony_done();
        for (Card& card : cards) {
            card.catch_up = card.force = true;
            self->enqueue(card);
        }
    }(this, std::move(cards)));
}

void AchievementUnlockFX::ceremony_done() {
    if (_ceremony < CEREMONY_VERSION) {
        _ceremony = CEREMONY_VERSION;
        _seen_changed = true;
        save_seen();
    }
    game_net(this).achievements.send_ach_ceremony_done(CEREMONY_VERSION);
}

// --- showing ---

// Who reads a window or all tasks, or is in the lobby, reads on: the card waits.
bool AchievementUnlockFX::must_wait() const {
    const auto* tasks = tree()->first<Control>(id("quest_card"));
    return (tasks && tasks->shown_on_screen()) || GameUIState::blocks_gameplay(*tree()) || GameUIState::in_login_scene(*tree());
}

Task AchievementUnlockFX::play() {
    const Gui* gui = tree()->service<Gui>();
    if (UIT::small_screen()) co_await seconds(0.3f);  // what the deed brought is told first
    while (!_queue.empty()) {
        if (must_wait() || !messages_in_the_way(*tree()).empty()) {
            co_await next_frame();
            continue;
        }
        const Card card = std::move(_queue.front());
        _queue.pop_front();
        const bool small = !card.catch_up;  // it comes while one drives, sows or builds, and all that stays to be seen
        build(small);
        _title->set_text(card.title);
        _about->set_text(card.about.empty() ? Text() : Text::pattern("✓ %s", {card.about}));  // it is told as a task
        _icon->set_image(!card.icon.empty() && packaged().exists(card.icon) ? load<Image>(card.icon) : nullptr);
        const auto left = static_cast<int64_t>(_queue.size());
        _hint->set_shown(card.catch_up);
        _hint->set_text(left > 0 ? Text("ui.achv.click_next", {left}) : Text("ui.achv.click_close"));
        // What has just been earned happens in the world: it stays to be seen behind the card.
        _ground->set_shown(card.catch_up);
        // On a phone that lies on its side it fits between clock, tools and thumbs.
        const bool low = gui && UIT::phone_lies(gui->size());
        float below = small ? reading_ends(*tree()) : 0;
        // ... and on an upright phone beside the buttons.
        const auto* touch = tree()->service<TouchInput>();
        const float side = !touch || touch->room().hud_end <= 0 ? 0.5f : touch->left_handed ? 1.0f : 0.0f;
        const auto stand_below = [&] { _panel->pin({side, 0}, {(0.5f - side) * UIT::hud_px(28), below + UIT::px(10)}, {UIT::px(340), 0}); };
        _icon->set_min_size(Vec2(UIT::px(small ? 60 : low ? 72 : 112)));
        if (small) stand_below();
        else _panel->pin({0.5f, 0.5f}, {0, 0}, low ? Vec2(UIT::px(340), 0) : Vec2(UIT::px(420), UIT::px(300)));
        _skip = false;
        set_shown(true);
        _panel->tween().run(0.2f, Ease::quad_out, [panel = _panel](float t) {
            panel->set_opacity(std::min(1.0f, t * 1.33f));
            panel->set_scale(0.85f + 0.15f * t);
        });
        co_await seconds(0.2f);
        const double read = time_s() + READ_S, until = time_s() + (card.catch_up ? CATCHUP_S : LIVE_S);
        while (!_skip && time_s() < until && !must_wait()) {
            co_await next_frame();
            // The next task is told while one still reads of what the last one brought.
            if (const float ends = small ? reading_ends(*tree()) : 0; ends > below) {
                below = ends;
                stand_below();
            }
        }
        if (!_skip && time_s() < read) {  // a window has opened over it at once
            set_shown(false);
            _queue.push_front(card);
            continue;
        }
        if (card.badge && _user > 0) _seen_changed |= _seen.emplace(card.badge.text()).second;
        _queued.erase(card.badge);
        _panel->tween().run(0.15f, Ease::quad_out, [panel = _panel](float t) { panel->set_opacity(1 - t); });
        co_await seconds(0.15f);
        set_shown(false);
    }
    save_seen();
}

void AchievementUnlockFX::debug_show_sample() {
    for (const char* badge : {"first_sprout", "sow_100", "gold_10k"}) {
        Card card = card_of(Id::of(badge), "", "");
        card.catch_up = card.force = true;
        enqueue(std::move(card));
    }
}

// --- what was seen, kept for each player of this device ---

void AchievementUnlockFX::set_user(int64_t user_id) {
    if (user_id <= 0 || user_id == _user) return;
    save_seen();
    _user = user_id;
    _queue.clear();
    _queued.clear();
    stop(id("catch_up"));
    load_seen();
}

void AchievementUnlockFX::load_seen() {
    _seen.clear();
    _ceremony = 0;
    _seen_changed = false;
    const auto text = read_file(seen_file(_user));
    Json json;
    if (!text || !parse_json(*text, json) || !json.is_object()) return;
    _ceremony = static_cast<int>(std::clamp<int64_t>(json["ceremony_v"].whole(), 0, 1000));
    for (const Json& badge : json["ids"].items())
        if (!badge.text().empty()) _seen.insert(badge.text());
}

void AchievementUnlockFX::save_seen() {
    if (!std::exchange(_seen_changed, false) || _user <= 0) return;
    Json ids = Json::list();
    for (const std::string& badge : _seen) ids.add(badge);
    Json json = Json::object();
    json.set("ids", std::move(ids));
    json.set("ceremony_v", _ceremony);
    if (const FileResult result = write_file(seen_file(_user), json.str()); !result)
        log_warning("[achievements] what was shown is not kept: %s", result.error.c_str());
}
