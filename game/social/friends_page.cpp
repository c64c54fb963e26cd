// The friends as a page.
#include "game/common/session_service.h"
#include "game/social/friends_ui.h"
#include "game/ui_kit/icon_catalog.h"
#include "session/social.h"

// Shows the friends window as a page: page_snapshot writes its state as JSON, and page_deed turns
// what is pressed there into requests to the session. Both lists are read afresh from the session
// for each snapshot, so the page holds no state of its own here beyond _sent, _back and _backs.
// Adding, removing and whispering go through the same methods as the window's own buttons. Names
// are cleaned as UTF-8 first, and an empty one becomes "?".
static std::string name_or_mark(const std::string& name) { return name.empty() ? "?" : clean_utf8(name); }

Json FriendsUI::page_snapshot() {
    Json requests = Json::list(), friends = Json::list();
    int online = 0;
    if (const GameNet* net = game_net_if_any(this)) {
        for (const FriendRequest& request : net->social.friend_requests) {
            // page_deed turns down ids of 0 and below, so such a row would have buttons that do
            // nothing.
            if (request.from_user_id <= 0) continue;
            Json& row = requests.add(Json::object());
            row.set("id", request.from_user_id);
            row.set("name", name_or_mark(request.from_name));
        }
        for (const Friend& one : net->social.friends) {
            if (one.user_id <= 0) continue;
            online += one.online;
            Json& row = friends.add(Json::object());
            row.set("id", one.user_id);
            row.set("name", name_or_mark(one.username));
            row.set("on", one.online);
        }
    }
    Json page = Json::object();
    page.set("head", page_picture(IconCatalog::hud_png_path("friends")));
    // Counts the rows written above, not the session's list, so that the badge agrees with what
    // the page shows.
    page.set("online", Text("ui.social.online_badge", {online, friends.size()}).str());
    // The sizes are read before the lists are moved into the page; afterwards they would be gone.
    page.set("req_n", requests.size());
    page.set("reqs", std::move(requests));
    page.set("friends", std::move(friends));
    page.set("sent", _sent);
    page.set("back", _back);
    // Grows with every name given back, so that the same name coming back twice can be told from
    // one that was already there.
    page.set("backs", _backs);
    page.set("copy",
             page_copy({{"title", "ui.social.friends"},
                        {"sub", "ui.social.friends_sub"},
                        {"add", "ui.social.add_friend"},
                        {"ph", "ui.social.user_ph"},
                        {"send", "ui.social.send_req"},
                        {"requests", "ui.social.requests"},
                        {"req_empty", "ui.social.req_empty"},
                        {"wants", "ui.social.wants_friend"},
                        {"my", "ui.social.my_friends"},
                        {"empty", "ui.social.friends_empty"},
                        {"accept", "ui.social.accept"},
                        {"reject", "ui.social.reject"},
                        {"remove", "ui.social.remove"},
                        {"playing", "ui.social.playing"},
                        {"offline", "ui.social.offline"},
                        {"close", "ui.page.close"},
                        {"hint", "ui.social.footer_hint"}}));
    return page;
}

void FriendsUI::page_deed(const PageDeed& deed) {
    GameNet* net = game_net_if_any(this);
    if (!net) return;
    const int64_t user = deed.number();
    // "add" carries a name and no id, so it has to come before the check of `user`. ask gives true
    // or false, so _sent grows by one just when a request went out.
    if (deed.command == "add") _sent += ask(deed.rest);
    else if (user <= 0) return;
    else if (deed.command == "ok") net->social.send_friend_accept(user);
    else if (deed.command == "no") net->social.send_friend_decline(user);
    else if (deed.command == "rm") remove(user);
    else if (deed.command == "whisper") whisper(user);
}
