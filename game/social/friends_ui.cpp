/*
 * Builds the friends window and keeps its rows in step with the session's lists. Presses only send
 * requests; when the lists change, refresh sets the counts and has fill bring the rows up to date,
 * a few new ones at a time. A FriendRow keeps the id it was made with and calls back into
 * FriendsUI for removing and whispering. _asked and _removed remember what was sent until the
 * session's signals settle it, and the toasts are made from them.
 */
#include "game/social/friends_ui.h"

#include "engine/gui/gui.h"
#include "game/common/session_service.h"
#include "game/social/chat_words.h"
#include "game/ui_kit/game_toast.h"
#include "game/ui_kit/widgets.h"
#include "session/social.h"

#include <algorithm>

// One person for its whole life, so that no button ever means somebody else than when it was pressed.
class FriendRow : public Panel {
public:
    FriendRow(const FriendRequest& request, FriendsUI&) : FriendRow(request.from_user_id, "avatar_farmer", request.from_name) {
        _state->set_text("ui.social.wants_friend");
        add_deed("ui.social.accept", ButtonLook::primary, &Social::send_friend_accept);
        add_deed("ui.social.reject", ButtonLook::secondary, &Social::send_friend_decline);
    }
    FriendRow(const Friend& one, FriendsUI& window) : FriendRow(one.user_id, "avatar_friend", one.username) {
        _dot = _badge->add<Panel>(StyleBox{.fill = UIT::C_HUD_ACCENT, .border = UIT::black(0.6f), .border_width = 1, .radius = 99},
                                  "Online");
        _dot->pin({1, 1}, {0, 0}, Vec2(UIT::px(11)));
        // The window may be held by reference because the rows live inside it.
        Button* remove = add_button(*_row, "ui.social.remove", ButtonLook::secondary, [this, &window] { window.remove(_user); });
        remove->set_align(Align::end, Align::center);
        remove->set_opacity(0.75f);
        remove->hover_changed.connect(remove, [remove](bool on) { remove->set_opacity(on ? 1 : 0.75f); });
        set_pointer_shape(PointerShape::hand);
        clicked.connect(this, [this, &window] { window.whisper(_user); });
        // Comes last, since show writes to _dot, which is null until this constructor has made it.
        show(one);
    }
    // Compares with the name as it was told, not with the label, which may show "?" or cleaned
    // words. A new name therefore makes a new row.
    bool is_of(const FriendRequest& request) const { return request.from_user_id == _user && request.from_name == _told_name; }
    bool is_of(const Friend& one) const { return one.user_id == _user && one.username == _told_name; }
    // Nothing in a request's row changes while it lives: another id or name fails is_of and gets
    // another row. _dot stays null here.
    void show(const FriendRequest&) {}
    void show(const Friend& one) {
        _name->set_text_color(one.online ? UIT::white() : UIT::C_MUTED);
        _state->set_text(one.online ? "ui.social.playing" : "ui.social.offline");
        _dot->set_shown(one.online);
    }

private:
    FriendRow(int64_t user, const char* icon, const std::string& name)
        : Panel(UIT::friends_row_card(), "Friend" + std::to_string(user)), _user(user), _told_name(name) {
        StyleBox lit = UIT::friends_row_card();
        lit.fill = UIT::C_HUD_ACCENT.with_alpha(0.14f);
        // `lit` is caught as a copy, since the local one ends with the constructor.
        hover_changed.connect(this, [this, lit](bool on) { set_box(on ? lit : UIT::friends_row_card()); });
        _row = add<RowBox>(UIT::px(10));
        _badge = _row->add<Control>();
        _badge->set_min_size(Vec2(UIT::px(40)));
        _badge->set_align(Align::start, Align::center);
        auto* ring = _badge->add<Panel>(StyleBox{.fill = UIT::black(0.35f), .border = UIT::white(0.15f), .border_width = 1, .radius = 99});
        // Lets the pointer through, so that the ring does not take the hover and the click that
        // are meant for the row.
        ring->set_pointer_mode(PointerMode::ignore);
        ring->fill_parent();
        add_hud_icon(*ring, icon, 34);
        auto* words = _row->add<ColumnBox>(UIT::px(1));
        words->set_grow(1);
        words->set_align(Align::fill, Align::center);
        // Text::plain, because a bare string stands for a text key here, and a name must not be
        // looked up as one.
        _name = add_label(*words, Text::plain(name.empty() ? "?" : one_line(name)), 15, UIT::white());
        _name->set_face(FontFace::bold);
        _name->set_ellipsis(true);
        _state = add_label(*words, {}, 12, UIT::C_MUTED);
        _state->set_ellipsis(true);
    }
    void add_deed(const char* text, ButtonLook look, void (Social::*deed)(int64_t)) {
        // The session is asked for at the press, not when the row is made, as it may be gone by
        // then. `deed` is the method of Social to call, so accepting and rejecting share this
        // code.
        Button* button = add_button(*_row, text, look, [this, deed] {
            if (GameNet* net = game_net_if_any(this); net && _user > 0) (net->social.*deed)(_user);
        });
        button->set_align(Align::end, Align::center);
    }

    int64_t _user;
    std::string _told_name;
    RowBox* _row;
    Control* _badge;
    Label *_name, *_state;
    Panel* _dot = nullptr;
};

namespace {

constexpr int NEW_ROWS = 8;  // in one frame: the window is there at once, whatever there is to show

// Gives back the label that changes later: the count where there is one, otherwise the title.
Label* add_section(ColumnBox& body, const char* title, bool accent, Text count = {}) {
    auto* row = body.add<RowBox>(UIT::px(8));
    Label* name = add_label(*row, Text(title).upper(), 12, UIT::C_LOBBY_TAN);
    name->set_face(FontFace::bold);
    if (count.empty()) return name;
    Label* label = add_label(*row->add<Panel>(UIT::friends_badge(accent)), std::move(count), 11);
    label->set_text_color(accent ? UIT::C_HUD_ACCENT : UIT::C_MUTED);
    return label;
}

}  // namespace

FriendsUI::FriendsUI()
    : GameWindow("FriendsUI",
                 {.title = "ui.social.friends", .icon = "friends", .width = 480, .height = 600, .layer = 17, .close_on_ground = true}) {}

// Sets the pointers that refresh and ask_typed work with. The first paragraph and the footer go
// into `body` itself and stay in view; all between them lies in the scroll box.
void FriendsUI::build(ColumnBox& body) {
    add_paragraph(body, "ui.social.friends_sub");
    auto* scroll = body.add<ScrollBox>();
    UIT::apply_v_scroll(scroll);
    scroll->set_grow(1, 1);
    auto* parts = scroll->add<ColumnBox>(UIT::px(10));
    add_section(*parts, "ui.social.add_friend", false);
    auto* asking = parts->add<RowBox>(UIT::px(8));
    _name = UIT::apply_field(asking->add<TextField>("ui.social.user_ph", "FriendName"));
    _name->set_grow(1);
    _name->entered.connect(this, [this](const std::string&) { ask_typed(); });
    add_button(*asking, "ui.social.send_req", ButtonLook::gold, [this] { ask_typed(); });
    _request_count = add_section(*parts, "ui.social.requests", true, Text::plain("0"));
    _requests = add_list(*parts, "ui.social.req_empty");
    _online = add_section(*parts, "ui.social.my_friends", false, {"ui.social.online_badge", {0, 0}});
    _friends = add_list(*parts, "ui.social.friends_empty");
    add_paragraph(body, "ui.social.footer_hint", 12)->set_text_align(TextAlign::center);
}

FriendsUI::List FriendsUI::add_list(ColumnBox& body, const char* nobody) {
    List list;
    list.empty = body.add<Panel>(UIT::friends_empty_box());
    add_paragraph(*list.empty, nobody)->set_text_align(TextAlign::center);
    list.rows = body.add<ColumnBox>(UIT::px(6));
    return list;
}

void FriendsUI::on_open() {
    if (GameNet* net = game_net_if_any(this)) {
        refresh_on(net->social.friends_changed);
        // The window may open many times but must connect once, or every toast would come twice.
        // The two signals are connected together, so looking at one is enough.
        if (!net->refused.connected(this)) {
            net->refused.connect(this, [this](const std::string&) { give_back(); });
            net->social.friends_changed.connect(this, [this] {
                tell_removed();
                // The first change of the lists after a request counts as its answer. _asked is
                // emptied in the same step, so later changes do not tell of it again.
                if (const std::string name = std::exchange(_asked, {}); !name.empty())
                    toast(this, ToastKind::success, {"ui.social.req_sent", {name}});
            });
        }
        // Asked for after connecting, so that the answer finds its listeners.
        net->social.request_friends_list();
    }
}

// False: more rows are to come.
template <class Record> bool FriendsUI::fill(List& list, const std::vector<Record>& records) {
    // Rows stay as long as they match the records from the top; from the first difference on they
    // are made anew. With A, B, C shown and A, C told, `same` is 1: B and C are freed, and C gets
    // a new row. This keeps the order of the records without moving rows about.
    size_t same = 0;
    while (same < std::min(records.size(), list.shown.size()) && list.shown[same]->is_of(records[same])) ++same;
    // Freed before the resize below, which forgets the pointers.
    for (size_t i = same; i < list.shown.size(); ++i) list.shown[i]->free();
    list.shown.resize(same);
    for (size_t i = 0; i < same; ++i) list.shown[i]->show(records[i]);
    // With 20 records and nothing shown, three calls make 8, 8 and 4 rows. The earlier ones match
    // on the next call and are kept, and the third gives true.
    for (size_t i = same; i < std::min(records.size(), same + NEW_ROWS); ++i)
        list.shown.push_back(list.rows->add<FriendRow>(records[i], *this));
    // Goes by the records, not the rows, so that the words for an empty list do not show while
    // rows are still to come.
    list.empty->set_shown(records.empty());
    return list.shown.size() == records.size();
}

void FriendsUI::refresh() {
    const GameNet* net = game_net_if_any(this);
    if (!net) return;
    const std::vector<Friend>& friends = net->social.friends;
    // Counted over the whole list, so the badge is right from the first frame, before all rows are
    // there.
    const auto online = std::count_if(friends.begin(), friends.end(), [](const Friend& one) { return one.online; });
    _request_count->set_text(Text::plain(std::to_string(net->social.friend_requests.size())));
    _online->set_text({"ui.social.online_badge", {online, friends.size()}});
    const bool requests_done = fill(_requests, net->social.friend_requests);
    // fill stands on the left of the ||, so the friends get their rows in this frame even when the
    // requests are not done yet.
    if (!fill(_friends, friends) || !requests_done) refresh_soon();
}

void FriendsUI::ask_typed() {
    // When nothing went out, the typed name stays in the field.
    if (!ask(_name->text())) return;
    _name->set_text("");
    if (Gui* gui = _name->gui()) gui->set_focus(nullptr);  // the keys that close the window are letters
}

// A name that nobody has is most often mistyped: it can be mended.
void FriendsUI::give_back() {
    // A refusal without a request under way has nothing to give back.
    if (_asked.empty()) return;
    _back = std::exchange(_asked, {});
    ++_backs;
    // A name that is being typed by now is not overwritten. _name is null until build has run, but
    // _back is kept for the page all the same.
    if (_name && _name->text().empty()) _name->set_text(_back);
    refresh_soon();
}

void FriendsUI::remove(int64_t user) {
    GameNet* net = game_net_if_any(this);
    if (!net || user <= 0) return;
    for (const Friend& one : net->social.friends)
        if (one.user_id == user) _removed = one;
    net->social.send_friend_remove(user);
}

void FriendsUI::whisper(int64_t user) {
    const GameNet* net = game_net_if_any(this);
    if (!net || user <= 0) return;
    for (const Friend& one : net->social.friends) {
        if (one.user_id != user) continue;
        if (!one.online) return toast(this, ToastKind::warn, "err.player_offline");
        return whisper_asked.emit(std::string(one.username));  // the list may change meanwhile
    }
}

// It takes one press, so that it is said who went: he can be asked again.
void FriendsUI::tell_removed() {
    // Runs at every change of the lists. While he is still among the friends, the change was about
    // something else and _removed waits on.
    if (!_removed) return;
    for (const Friend& one : game_net(this).social.friends)
        if (one.user_id == _removed->user_id) return;
    toast(this, ToastKind::info, {"ui.social.removed", {one_line(_removed->username)}});
    _removed.reset();
}

bool FriendsUI::ask(std::string_view typed) {
    const std::string name(trimmed(typed));
    GameNet* net = game_net_if_any(this);
    if (name.empty() || !net || !net->social.send_friend_request(name)) return false;
    // Remembered only once the request went out; a later one takes its place, so one name at a
    // time can be given back.
    _asked = name;
    return true;
}
