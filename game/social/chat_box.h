// ChatBox: the field for talking at the lower right, with the log of what was said. Closed it is a hint and the field.
// It decides what a typed line is and keeps every line until the server has heard it. SocialUI owns it.
#pragma once

#include "engine/gui/containers.h"
#include "engine/gui/rich_text.h"
#include "engine/gui/text_controls.h"
#include "engine/gui/text_field.h"
#include "game/social/chat_words.h"

class GameNet;

class ChatBox : public Panel {
public:
    ChatBox();

    bool is_open() const { return _open; }
    bool has_keyboard() const;  // the field, or a line that is being copied
    bool typing() const { return _field && _field->focused(); }
    void set_open(bool on);
    void focus_field() { _field->focus(); }
    void leave_field();
    // Touch has buttons for what keys do elsewhere, and shows the chat also beside the open panel of friends: `beside` is the
    // room there, 0 while it is closed.
    void fit(bool touch, float beside);

    void address(const std::string& name);  // what stands in the field becomes a whisper to him
    void submit();                          // what stands in the field
    void hear(const std::string& channel, const std::string& from, const std::string& words, bool own);
    void tell_news(const Text& news);  // about friends
    void ask(const Text& request);     // is told, and stays in the hint's place until it is answered: {}
    void put_back_unheard();           // the server refused it, or the line was lost before it came there

    Signal<> close_asked;  // an empty line, or the close button
    Signal<> submitted;

private:
    void enter() override;
    void build();
    void build_channels();
    RichText* add_line(const std::string& marked);
    // For those who look elsewhere: takes the hint's place for some seconds.
    void tell(Text news);
    void show_news(Text news);
    RichText* log(std::string_view color, const std::string& words);
    bool send(GameNet& net, const ChatLine& line);
    bool command(GameNet* net, const ChatLine& line, const std::string& typed);
    Task rest_after_news();
    void rest();

    bool _open = false, _touch = false, _to_town = false;
    bool _for_me = false;  // what stands in the hint's place now
    float _beside = 0;
    Text _request;
    std::string _unheard;  // sent, its echo has not come yet

    Label* _hint = nullptr;
    RowBox *_channels = nullptr, *_typing_row = nullptr;
    ScrollBox* _log = nullptr;
    ColumnBox* _log_lines = nullptr;
    TextField* _field = nullptr;
    Button* _send = nullptr;
    ButtonGroup _chosen;
};
