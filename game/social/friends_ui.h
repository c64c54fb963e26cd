// FriendsUI: who is a friend, who wants to be one, and the field for asking somebody. It shows what the server last said;
// every button only asks. SocialUI opens it by P and owns it.
#pragma once

#include "game/common/has_page.h"
#include "game/ui_kit/game_window.h"
#include "records/player.h"

#include <optional>

class FriendRow;

class FriendsUI : public GameWindow, public HasPage {
public:
    FriendsUI();
    bool ask(std::string_view name);  // for a friendship; false: it did not go out
    void remove(int64_t user);        // from the friends
    void whisper(int64_t user);       // to a friend who is there
    void close_by_key() override { close_asked.emit(); }
    void close_by_ground(Vec2 at) override {
        ground_pressed.emit(at);
        close();
    }

    const char* page_name() const override { return "friends"; }
    Json page_snapshot() override;
    void page_deed(const PageDeed& deed) override;

    Signal<> close_asked;         // by the close key, which is meant for the chat, too
    Signal<Vec2> ground_pressed;  // there on the screen; it closes
    Signal<const std::string&> whisper_asked;

private:
    struct List {
        ColumnBox* rows = nullptr;
        Control* empty = nullptr;
        std::vector<FriendRow*> shown;
    };
    void build(ColumnBox& body) override;
    void refresh() override;
    void on_open() override;
    void ask_typed();
    void give_back();
    void tell_removed();
    List add_list(ColumnBox& body, const char* nobody);
    template <class Record> bool fill(List& list, const std::vector<Record>& records);

    TextField* _name = nullptr;
    std::string _back;  // whom nobody knew, to be mended
    int _backs = 0;
    std::string _asked;              // until the server has answered
    std::optional<Friend> _removed;  // likewise
    int _sent = 0;                   // requests from the page: it empties its field when one went out
    Label *_request_count = nullptr, *_online = nullptr;
    List _requests, _friends;
};
