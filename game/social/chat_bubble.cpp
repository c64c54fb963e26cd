/*
 * Hangs a label over a speaker's head and keeps the labels of neighbours from covering each other.
 * show_chat_bubble finds or makes the speaker's bubble and gives it the next number of a counter
 * shared by all speakers. keep_chat_bubbles_apart sorts the visible bubbles by that number and
 * lets them take room in turn, so it has to run again whenever people or the camera move.
 */
#include "game/social/chat_bubble.h"

#include "engine/render/camera3d.h"
#include "engine/render/signs.h"
#include "engine/scene/scene_tree.h"
#include "game/social/avatar.h"
#include "game/social/chat_words.h"
#include "game/ui_kit/word_room.h"

#include <algorithm>

namespace {

constexpr float SHOWN_S = 4, OVER_FEET_M = 2.3f;

class ChatBubble : public Label3D {
public:
    ChatBubble()
        : Label3D({},
                  {.size = 20,
                   .outline = 6,
                   .outline_color = {0.05f, 0.12f, 0.1f},
                   .bold = true,
                   .depth_test = false,
                   .priority = 1,
                   .max_width = 280,
                   .grows_to = 3.5f},
                  "ChatBubble") {
        set_color({1, 1, 0.85f});
        set_position({0, OVER_FEET_M, 0});
        DrawSettings settings;
        settings.casts_shadow = false;
        set_settings(settings);
        join(id("chat_bubble"));
    }

    void say(std::string_view words, uint64_t turn) {
        _turn = turn;
        _fresh = true;
        // Cleaned before it is cut, so that the cut works on valid UTF-8 without line breaks.
        set_text(Text::plain(std::string(text_start(one_line(words), LONGEST_BUBBLE))));
        set_visible(true);
        start(id("hide"), hide_later());
    }
    uint64_t turn() const { return _turn; }

    void stand(WordRoom& room, const Vec3& up, float delta_s) {
        const Vec2 size = size_of_words(*this);
        const float raised = room.take_above(foot(), size);
        // The first pass after new words jumps straight to the free height. Later passes ease
        // towards it by 1 - exp(-12 * delta_s), about 18 % of the gap at 1/60 s, so that the pace
        // does not hang on the frame rate.
        _raised = std::exchange(_fresh, false) ? raised : lerp(_raised, raised, 1 - std::exp(-delta_s * 12));
        // Half the height is added so that the lower edge, not the middle, lies _raised above
        // foot(). The way goes along the camera's up, so bubbles part on the screen from a steep
        // view, too.
        set_world_position(foot() + up * (_raised + size.y / 2));
    }

private:
    Vec3 foot() const {
        // The parent has to be a Node3D; show_chat_bubble sees to that by the type of `person`.
        const auto* speaker = dynamic_cast<const Node3D*>(parent());
        const auto* other = dynamic_cast<const Avatar*>(parent());
        return speaker->world_position() + Vec3(0, OVER_FEET_M + (other ? other->raised_m() : 0), 0);
    }
    Task hide_later() {
        co_await seconds(SHOWN_S);
        set_visible(false);
    }
    uint64_t _turn = 0;
    float _raised = 0;
    bool _fresh = true;
};

}  // namespace

void show_chat_bubble(Node3D& person, std::string_view words) {
    static uint64_t said = 0;
    auto* bubble = person.child<ChatBubble>("ChatBubble");
    if (!bubble) bubble = person.add<ChatBubble>();
    bubble->say(words, ++said);
}

// Whoever speaks later gives way upward, and so does everybody to names and to what a place offers.
void keep_chat_bubbles_apart(SceneTree& tree, float delta_s) {
    const Camera3D* camera = Camera3D::current_of(tree);
    std::vector<ChatBubble*> bubbles;
    for (Node* node : tree.group(id("chat_bubble")))
        if (auto* bubble = dynamic_cast<ChatBubble*>(node); bubble && bubble->shown()) bubbles.push_back(bubble);
    if (!camera || bubbles.empty()) return;
    // Two bubbles never share a number, so the order is the same in every frame and they do not
    // swap places.
    std::sort(bubbles.begin(), bubbles.end(), [](const ChatBubble* a, const ChatBubble* b) { return a->turn() < b->turn(); });

    WordRoom room(tree, *camera, {id("standing_words")});
    for (ChatBubble* bubble : bubbles) bubble->stand(room, camera->up(), delta_s);
}
