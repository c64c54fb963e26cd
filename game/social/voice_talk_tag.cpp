/*
 * Puts a name label and a talking dot on a person's node as named children, so that repeated calls
 * find them again instead of adding more. apply() sets text, colour and height together; the two
 * ensure functions put their sign back at its resting height, so apply() has to add raised_m after
 * them.
 */
#include "game/social/voice_talk_tag.h"

#include "engine/resources/load.h"
#include "engine/resources/packaged.h"
#include "game/social/chat_words.h"

namespace {

const Vec3 TAG_POS(0, 2.05f, 0), DOT_POS(0, 2.28f, 0);
constexpr float DOT_WORLD_M = 0.1f;
constexpr const char* DOT_PATH = "assets/ui/icons/hud/talk_dot.png";
constexpr size_t LONGEST_NAME = 40;

}  // namespace

Label3D* VoiceTalkTag::ensure_tag(Node3D* person) {
    auto* tag = person->child<Label3D>("NameTag");
    if (!tag) {
        LabelStyle style{.size = 22, .outline = 6, .outline_color = {0.05f, 0.12f, 0.1f}, .bold = true, .grows_to = 3.5f};
        tag = person->add<Label3D>(Text(), style, "NameTag");
        tag->set_color(IDLE_COLOR);
        DrawSettings settings;
        settings.casts_shadow = false;
        settings.far_m = SEEN_M;
        settings.fade_m = 3;
        tag->set_settings(settings);
        tag->join(id("standing_words"));
    }
    tag->set_position(TAG_POS);
    return tag;
}

Sprite3D* VoiceTalkTag::ensure_dot(Node3D* person) {
    // Looked up once for the whole run: a picture missing at the first call stays missing, and
    // apply() then goes without a dot.
    static const std::shared_ptr<const Image> picture = packaged().exists(DOT_PATH) ? load<Image>(DOT_PATH) : nullptr;
    if (!picture) return nullptr;
    auto* dot = person->child<Sprite3D>("TalkDot");
    if (!dot) {
        // World size per pixel, so the dot keeps its width whatever the picture's: 0.1 / 50 =
        // 0.002 for 50 pixels.
        dot = person->add<Sprite3D>(DOT_PATH, DOT_WORLD_M / static_cast<float>(std::max(picture->width, 1)), "TalkDot");
        dot->set_visible(false);
    }
    dot->set_position(DOT_POS);
    return dot;
}

void VoiceTalkTag::apply(Node3D* person, std::string_view username, bool talking, float raised_m) {
    if (!person) return;
    const Vec3 raised(0, raised_m, 0);
    Label3D* tag = ensure_tag(person);
    tag->set_position(TAG_POS + raised);
    tag->set_text(Text::plain(username.empty() ? "?" : one_line(text_start(username, LONGEST_NAME))));
    tag->set_color(talking ? TALK_COLOR : IDLE_COLOR);
    // A tag that the caller has hidden comes back when its person talks; silence changes the
    // colour alone.
    if (talking) tag->set_visible(true);
    if (Sprite3D* dot = ensure_dot(person)) {
        dot->set_position(DOT_POS + raised);
        dot->set_visible(talking);
        if (talking) dot->set_color(TALK_COLOR);
    }
}
