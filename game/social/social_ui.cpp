/*
 * Joins the chat box and the friends panel in one layer and decides which of them has keyboard and
 * pointer. Keys, touch buttons and moves of the focus open and close them, and blocks_gameplay()
 * tells the rest of the game when to hold still. Chat from the session goes into the box and,
 * where the speaker has a figure, into a bubble on it. News of friends is told in the chat box,
 * which must therefore be made first.
 */
#include "game/social/social_ui.h"

#include "engine/gui/gui.h"
#include "game/common/driving.h"
#include "game/common/session_service.h"
#include "game/player/local_player.h"
#include "game/program_services/touch_input.h"
#include "game/social/avatar.h"
#include "game/social/chat_bubble.h"
#include "game/social/chat_words.h"
#include "game/social/friends_ui.h"
#include "game/social/remote_players.h"
#include "game/social/voice_talk_tag.h"
#include "game/ui_kit/display_settings.h"
#include "game/ui_kit/game_toast.h"
#include "game/ui_kit/game_ui_state.h"
#include "session/players.h"
#include "session/social.h"

namespace {

constexpr float NEARBY_M = 5.5f;
// For so many steps after a closing, blocks_gameplay() stays true.
constexpr int REST_STEPS = 2;

}  // namespace

SocialUI::SocialUI() : GuiLayer(14, "SocialUI") {
    make_chat();
    _friends = add<FriendsUI>();
    _friends->close_asked.connect(this, [this] { close_all(); });
    _friends->whisper_asked.connect(this, [this](const std::string& name) {
        leave_friends_for_chat();
        _chat->address(name);
    });
    _friends->ground_pressed.connect(this, [this](Vec2 at) {
        if (_chat->shown_on_screen() && _chat->screen_rect().contains(at)) leave_friends_for_chat();
    });
    _friends->opened.connect(this, [this] { fit(); });
    _friends->closed.connect(this, [this] { fit(); });
    run_frames();
    run_steps();
}

void SocialUI::make_chat() {
    _chat = add<ChatBox>();
    _chat->close_asked.connect(this, [this] { close_all(); });
    _chat->submitted.connect(this, [this] {
        // Put off until the box is through with its own submitting. If it is still open then, the
        // field gets the focus again for the next line.
        defer([this] {
            if (_chat->is_open()) open_chat();
        });
    });
}

void SocialUI::enter() {
    join(id("blocks_gameplay"));
    Input* input = tree()->service<Input>();
    if (!input) return;
    // Early: what opens the chat must not also make the player jump.
    input->listen(InputStage::early, this, [this](const InputEvent& event) { return open_key(event); });
    input->listen(
        InputStage::late, this, [this](const InputEvent& event) { return key(event); }, number());
}

void SocialUI::leave_tree() {
    if (Input* input = tree()->service<Input>()) input->stop_listening(this);
}

void SocialUI::ready() {
    if (Gui* gui = tree()->service<Gui>()) {
        gui->resized.connect(this, [this](Vec2) { fit(); });
        gui->focus_moved.connect(this, [this](Control*) { follow_focus(); });
    }
    if (auto* buttons = tree()->service<TouchInput>())
        buttons->pressed.connect(this, [this, buttons](TouchPress press) {
            // consume() is asked last, so a press that is not acted on here is not used up.
            if (press == TouchPress::friends && inside() && (friends_open() || !others_block()) && buttons->consume(press))
                show_friends(!friends_open());
        });
    GameNet* net = game_net_if_any(this);
    if (!net) return;
    net->social.chat_received.connect(
        this, [this](const std::string& channel, const std::string& from, const std::string& words, int64_t user, const Vec3& place) {
            if (inside()) hear(channel, from, words, user, place);
        });
    net->social.friends_changed.connect(this, [this] { tell_friends_news(); });
    net->refused.connect(this, [this](const std::string&) { _chat->put_back_unheard(); });
    net->online_changed.connect(this, [this](bool online) {
        if (!online) _chat->put_back_unheard();
    });
    // Read once at the start for what the session knew before the signal was connected.
    tell_friends_news();
}

// --- open and closed ---

bool SocialUI::friends_open() const { return _friends->is_open(); }

bool SocialUI::touch() const {
    const auto* buttons = tree() ? tree()->service<TouchInput>() : nullptr;
    return buttons && buttons->ui_active;
}

bool SocialUI::blocks_gameplay() const {
    // On a desktop an open chat alone does not stop the game, only one that has the keyboard. With
    // touch controls an open chat is enough.
    return _rest_steps > 0 || friends_open() || (_chat->is_open() && (touch() || _chat->has_keyboard()));
}

// This layer is in the blocking group itself, so its own blocking is ruled out first; otherwise an
// open friends panel would keep its own key from closing it.
bool SocialUI::others_block() const { return !blocks_gameplay() && GameUIState::blocks_gameplay(*tree()); }

void SocialUI::open_chat() {
    _chat->set_open(true);
    _chat->focus_field();
    if (Input* input = tree()->service<Input>()) input->set_mouse_mode(MouseMode::visible);
}

void SocialUI::leave_friends_for_chat() {
    _rest_steps = REST_STEPS;  // the pointer does not go back to the game between both
    _friends->close();
    open_chat();
}

void SocialUI::show_friends(bool on) {
    if (on) _friends->open();
    else _friends->close();
}

void SocialUI::close_all() {
    // The chat is closed before it gives up the field. Moving the focus calls follow_focus(),
    // which would otherwise find an open chat without keyboard and close it a second time.
    _chat->set_open(false);
    _friends->close();
    _chat->leave_field();
    GameUIState::restore_mouse_mode(*tree());
    _rest_steps = REST_STEPS;
}

void SocialUI::follow_focus() {
    if (!inside()) return;
    const bool inside_chat = _chat->has_keyboard();
    if (inside_chat && !_chat->is_open()) _chat->set_open(true);
    // On touch, or beside the open friends panel, the chat stays open without the focus. Elsewhere
    // losing the focus closes it and gives the pointer back.
    if (inside_chat || !_chat->is_open() || touch() || friends_open()) return;
    _chat->set_open(false);
    GameUIState::restore_mouse_mode(*tree());
}

float SocialUI::room_beside_friends() const {
    const Gui* gui = tree() ? tree()->service<Gui>() : nullptr;
    const Rect friends = gui && friends_open() ? _friends->frame_rect() : Rect();
    // What is left to the right of the panel: a screen 1280 wide with the panel at 200 and 700
    // wide leaves 380. A closed panel gives 0, as does one that reaches the edge.
    return friends.empty() ? 0 : std::max(0.0f, gui->size().x - friends.x - friends.w);
}

void SocialUI::fit() {
    _was_touch = touch();
    _beside = room_beside_friends();
    _chat->fit(_was_touch, _beside);
}

void SocialUI::frame(float delta_s) {
    keep_chat_bubbles_apart(*tree(), delta_s);
    set_shown(!GameUIState::keys_held(*tree()));  // while one builds, the panel lies there
    // A change between touch and mouse sends no signal here, so both values of the last fit() are
    // compared each frame.
    if (touch() != _was_touch || room_beside_friends() != _beside) fit();
}

void SocialUI::step(float) {
    if (_rest_steps > 0) --_rest_steps;
}

// --- keys ---

static bool is_enter(const InputEvent& event) { return !event.alt && (event.is_press(Key::enter) || event.is_press(Key::pad_enter)); }

bool SocialUI::open_key(const InputEvent& event) {
    // With the chat already open, Enter is left to key(), which submits the line.
    if (!is_enter(event) || _chat->is_open() || friends_open() || others_block()) return false;
    if (const Gui* gui = tree()->service<Gui>(); gui && gui->focused()) return false;  // a button's own key
    open_chat();
    return true;
}

bool SocialUI::key(const InputEvent& event) {
    const Gui* gui = tree()->service<Gui>();
    if (others_block()) return false;
    if (is_enter(event)) {
        if (_chat->is_open()) _chat->submit();
        else open_chat();
        return true;
    }
    if (_chat->is_open() && GameUIState::is_close_ui_pressed(event, gui)) {
        close_all();
        return true;
    }
    return event.is_press(Key::p) && !(gui && gui->typing()) && friends_key();
}

bool SocialUI::friends_key() {
    if (GameUIState::keys_held(*tree())) return false;
    Driving* driving = driving_of(*tree());
    // In a vehicle the same key first tries to put it away; only if that does not happen does the
    // panel open.
    if (driving && driving->driven_vehicle() && driving->put_away_here()) return true;
    show_friends(!friends_open());
    return true;
}

// --- what others say ---

void SocialUI::hear(const std::string& channel, const std::string& from, const std::string& words, int64_t user, const Vec3& place) {
    LocalPlayer* me = LocalPlayer::of(this);
    // Only this channel has a limit of distance, and only once there is a local player to measure
    // from.
    if (channel == "nearby" && me && glm::distance(me->world_position(), place) > NEARBY_M) return;
    const bool own = user != 0 && user == game_net(this).user_id();
    _chat->hear(channel, from, words, own);
    const auto* others = parent()->child<RemotePlayers>("RemotePlayers");
    // The own words find no avatar among the others and go to the local player. A speaker without
    // a figure is heard in the box alone.
    Node3D* speaker = others ? others->avatar(user) : nullptr;
    if (!speaker && own) speaker = me;
    if (speaker) show_chat_bubble(*speaker, words);
    if (own && channel == "nearby") tell_unheard(place);
}

// Names can be read from farther away than words are heard.
void SocialUI::tell_unheard(const Vec3& place) {
    float nearest = INFINITY;
    for (const auto& [user, other] : game_net(this).players.remote_players)
        nearest = std::min(nearest, glm::distance(other.position(), place));
    // Only for someone between the two distances: at 8 m he has not heard it, though his name may
    // be read. With nobody else there, nearest stays infinite and nothing is told.
    if (nearest > NEARBY_M && nearest < VoiceTalkTag::SEEN_M) toast(this, ToastKind::info, "ui.social.too_far");
}

// Whoever asks for a friendship is seen without opening the panel, also when it happened while one was away; and so is
// who has said yes.
void SocialUI::tell_friends_news() {
    const Social& social = game_net(this).social;
    const FriendRequest* newest = social.friend_requests.empty() ? nullptr : &social.friend_requests.back();
    // Asks only when the newest request comes from somebody else than before. If 9 asks after 7,
    // the question is about 9; if 9 is gone again, it is about 7; with none left, an empty text
    // takes its place.
    if (const int64_t asks = newest ? newest->from_user_id : 0; std::exchange(_asks, asks) != asks)
        _chat->ask(newest ? Text("ui.social.request_news", {one_line(newest->from_name)}) : Text());
    std::erase_if(_told_friends, [&](int64_t user) {  // who comes back is news again
        return std::none_of(social.friends.begin(), social.friends.end(), [user](const Friend& one) { return one.user_id == user; });
    });
    Text news;
    const bool first = !std::exchange(_knows_friends, true);
    // insert() stands first in the condition, so a friend is noted even when nothing is told, on
    // the first reading or with the panel open. Of several new ones only the last is named.
    for (const Friend& one : social.friends)
        if (_told_friends.insert(one.user_id).second && !first && !friends_open())
            news = {"ui.social.new_friend", {one_line(one.username)}};
    if (!news.empty()) _chat->tell_news(news);
}
