#include "game/social/chat_bubble.h"

#include "engine/render/signs.h"
#include "game/social/chat_words.h"

namespace {

constexpr size_t LONGEST = 48;  // signs
constexpr float SHOWN_S = 4;

Task hide_later(Label3D* bubble) {
    co_await seconds(SHOWN_S);
    bubble->set_visible(false);
}

}  // namespace

void show_chat_bubble(Node3D& person, std::string_view words) {
    auto* bubble = person.child<Label3D>("ChatBubble");
    if (!bubble) {
        const LabelStyle style{
            .size = 20, .outline = 4, .outline_color = {0.05f, 0.12f, 0.1f}, .depth_test = false, .priority = 1, .grows_to = 3.5f};
        bubble = person.add<Label3D>(Text(), style, "ChatBubble");
        bubble->set_color({1, 1, 0.85f});
        bubble->set_position({0, 2.35f, 0});
        bubble->set_offset({0, 10});  // grows away from the name
        DrawSettings settings;
        settings.casts_shadow = false;
        bubble->set_settings(settings);
    }
    bubble->set_text(Text::plain(std::string(text_start(one_line(words), LONGEST))));
    bubble->set_visible(true);
    bubble->start(id("hide"), hide_later(bubble));
}
