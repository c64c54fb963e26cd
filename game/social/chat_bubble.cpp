#include "game/social/chat_bubble.h"

#include "engine/render/camera3d.h"
#include "engine/render/signs.h"
#include "engine/scene/scene_tree.h"
#include "game/social/avatar.h"
#include "game/social/chat_words.h"

#include <algorithm>

namespace {

constexpr size_t LONGEST = 48;  // signs
constexpr float SHOWN_S = 4, OVER_FEET_M = 2.3f;
constexpr float NEAREST_M = 0.3f, GAP = 0.004f;  // as a part of the distance

// A text as the eye sees it, for each metre of distance.
struct Seen {
    float x = 0, wide = 0, low = 0, high = 0, away = 0;

    Seen(const Label3D& text, const Vec3& lowest, const Mat4& to_eye) {
        const Vec3 at = transform_point(to_eye, lowest);
        away = -at.z;
        const Vec3 size = text.bounds().size() * text.scale().x / away;
        x = at.x / away;
        wide = size.x;
        low = at.y / away;
        high = low + size.y;
    }
    bool covers(const Seen& other) const {
        return std::fabs(x - other.x) < (wide + other.wide) / 2 && low < other.high + GAP && other.low < high + GAP;
    }
    void rise_over(const Seen& other) {
        const float foot = other.high + GAP;  // to the last bit what covers() asks for
        high += foot - low;
        low = foot;
    }
};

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
        set_text(Text::plain(std::string(text_start(one_line(words), LONGEST))));
        set_visible(true);
        start(id("hide"), hide_later());
    }
    uint64_t turn() const { return _turn; }

    Seen seen(const Mat4& to_eye) const { return {*this, foot(), to_eye}; }  // as it is just over its speaker
    void stand(const Seen& seen, float raised, const Vec3& up, float delta_s) {
        _raised = std::exchange(_fresh, false) ? raised : lerp(_raised, raised, 1 - std::exp(-delta_s * 12));
        set_world_position(foot() + up * ((_raised + (seen.high - seen.low) / 2) * seen.away));
    }

private:
    Vec3 foot() const {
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
    std::sort(bubbles.begin(), bubbles.end(), [](const ChatBubble* a, const ChatBubble* b) { return a->turn() < b->turn(); });

    const Mat4 to_eye = camera->view_matrix();
    std::vector<Seen> placed;
    for (const Node* node : tree.group(id("standing_words")))
        if (const auto* words = dynamic_cast<const Label3D*>(node); words && words->shown()) {
            const Vec3 half = camera->up() * (words->bounds().size().y * words->scale().y / 2);
            const float far_m = words->settings().far_m;  // 0: as far as one sees
            const Seen seen(*words, words->world_position() - half, to_eye);
            if (seen.away > NEAREST_M && (far_m == 0 || seen.away < far_m)) placed.push_back(seen);
        }
    for (ChatBubble* bubble : bubbles) {
        Seen seen = bubble->seen(to_eye);
        if (seen.away < NEAREST_M) continue;
        const float low = seen.low;
        for (size_t i = 0; i < placed.size(); ++i)
            if (seen.covers(placed[i])) {
                seen.rise_over(placed[i]);
                i = static_cast<size_t>(-1);  // perhaps into another one
            }
        placed.push_back(seen);
        bubble->stand(seen, seen.low - low, camera->up(), delta_s);
    }
}
