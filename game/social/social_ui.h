// SocialUI: talking by text, and the panel of friends. It owns both and the keys that open and close them: Enter, P, X.
#pragma once

#include "engine/gui/gui_layer.h"
#include "game/common/blocks_gameplay.h"
#include "game/social/chat_box.h"

#include <set>

class FriendsUI;
struct InputEvent;

class SocialUI : public GuiLayer, public BlocksGameplay {
public:
    SocialUI();

    void open_chat();  // with the keyboard in it
    void show_friends(bool on);
    bool friends_open() const;
    void close_all();
    ChatBox& chat() { return *_chat; }

    bool blocks_gameplay() const override;

private:
    void enter() override;
    void ready() override;
    void leave_tree() override;
    void step(float delta_s) override;
    void frame(float delta_s) override;
    bool open_key(const InputEvent& event);
    bool key(const InputEvent& event);
    bool friends_key();
    bool others_block() const;
    bool touch() const;
    void fit();
    float room_beside_friends() const;  // to the right of their panel; 0 while it is closed
    void follow_focus();
    void make_chat();
    void leave_friends_for_chat();
    void hear(const std::string& channel, const std::string& from, const std::string& words, int64_t user, const Vec3& place);
    void tell_unheard(const Vec3& place);
    void tell_friends_news();

    ChatBox* _chat = nullptr;
    FriendsUI* _friends;
    int _rest_steps = 0;  // the press that closed all does nothing in the world
    bool _was_touch = false;
    float _beside = 0;
    std::set<int64_t> _told_friends;
    int64_t _asks = 0;            // whose request is shown
    bool _knows_friends = false;  // those he had before
};
