/*
 * Builds a figure with a collision body and two labels above her head, and runs it from the
 * player's distance once a frame. Two countdowns link the methods: try_interact fills them,
 * directly and through say, and frame runs them down and chooses from them the animation and which
 * label shows. The tour window and the guide whose words she speaks are looked up in the scene at
 * each use, so no pointer to them is kept.
 */
#include "game/tutorial/tutorial_npc.h"

#include "base/flat.h"
#include "engine/physics/static_body.h"
#include "engine/render/camera3d.h"
#include "engine/render/signs.h"
#include "engine/resources/places.h"
#include "game/common/driving.h"
#include "game/common/session_service.h"
#include "game/common/things.h"
#include "game/player/local_player.h"
#include "game/tutorial/roads.h"
#include "game/tutorial/tutorial_guide.h"
#include "game/tutorial/tutorial_ui.h"
#include "game/ui_kit/uit.h"
#include "rules/own_player.h"

namespace {

// Between 7 and 8.5 m she no longer waves, yet an open tour stays, so one step back does not close
// it.
constexpr float WAVES_M = 7, LEAVES_M = WAVES_M + 1.5f, SEEN_M = 70, TALKS_S = 4, SAYS_S = 8, WORDS_Y = 2.6f;
constexpr float TALL_M = 1.79f, WIDE_M = 0.32f, IN_THE_WAY_M = 0.75f;

// Whether somebody there would hide the player from the camera.
bool hides(const Vec3& place, const Vec3& player, SceneTree& tree) {
    const Camera3D* camera = Camera3D::current_of(tree);
    if (!camera) return false;
    const Vec2 sight = xz(player - camera->world_position()), way = xz(place - camera->world_position());
    // The share of the way from camera to player at which she stands, seen from above: with him 10
    // m off and her 5 m along the same line it is 0.5, and she hides him. From 0.9 on she counts
    // as beside him. The lower bound keeps the division finite when the camera is right above him.
    const float along = glm::dot(way, sight) / std::max(glm::dot(sight, sight), 0.01f);
    return along > -0.2f && along < 0.9f && glm::distance(way, sight * along) < IN_THE_WAY_M;
}

}  // namespace

void add_guide(PlaceMakers& makers) {
    add_roads(makers);
    makers.attach("service", "guide", [](const PlaceRow&, Node3D& place) { place.add<TutorialNpc>(); });
}

TutorialNpc::TutorialNpc() : Node3D("TutorialNpc"), _figure(add<PlayerVisual>()) {
    _figure->apply_character_gender(Gender::female);
    _figure->apply_gear({.helmet = id("helmet_straw")});  // and what her body brings: white shirt, orange overalls
    add<StaticBody>(BodyLook{.thing = {.kind = static_cast<uint16_t>(ThingKind::person)}, .being = true},
                    capsule_shape(WIDE_M, TALL_M, {0, TALL_M / 2, 0}));
    _prompt = add<Label3D>("npc.guide.prompt", LabelStyle{.size = 22, .color = {1, 0.92f, 0.7f}, .outline = 6, .bold = true});
    _prompt->set_position({0, 2.35f, 0});
    UIT::apply_world_prompt_layer(_prompt);
    _prompt->set_visible(false);
    const LabelStyle letters{
        .size = 30, .color = {1, 1, 0.85f}, .outline = 6, .outline_color = {0.05f, 0.12f, 0.1f}, .bold = true, .max_width = 560};
    _words = add<Label3D>(Text(), letters);
    _words->set_position({0, WORDS_Y, 0});
    UIT::apply_world_prompt_layer(_words);
    _words->set_visible(false);
    run_frames();
}

void TutorialNpc::ready() {
    join(id("tutorial"));
    join(id("interactable"));
    _figure->reset_facing(Vec3(world_matrix()[2]));
    become(Doing::idling);
}

void TutorialNpc::become(Doing doing) {
    // frame calls this each time, so an action is started only on a change. _doing begins as
    // nothing, which lets the first call with idling through.
    if (_doing == doing) return;
    _doing = doing;
    if (doing == Doing::idling) _figure->clear_action();
    else _figure->play_action(doing == Doing::waving ? "Wave" : "Talk", true);
}

void TutorialNpc::frame(float delta_s) {
    const LocalPlayer* player = LocalPlayer::of(this);
    // Without a player the distance is infinite: nothing below then counts as near, and frame
    // returns before it would use the pointer.
    const float away = player ? glm::distance(player->world_position(), world_position()) : INFINITY;
    const bool hidden = player && away <= WAVES_M && hides(world_position(), player->world_position(), *tree());
    const bool hears = player && away <= interact_distance() && !player->is_driving();
    // Stepping out of reach or driving ends her words at once, not after their 8 s.
    if (!hears) _says_s = 0;
    _words->set_visible(_says_s > 0);
    _prompt->set_visible(hears && !hidden && _says_s <= 0);
    _figure->set_visible(!hidden);
    _figure->set_anim_tick(away <= SEEN_M ? 1 : 0);
    if (away > SEEN_M) return;
    if (away > LEAVES_M) {
        _talks_s = 0;
        if (auto* tour = tree()->scene()->child<TutorialUI>("TutorialUI")) tour->close();
    }
    _talks_s = std::max(_talks_s - delta_s, 0.0f);
    _says_s = std::max(_says_s - delta_s, 0.0f);
    const bool near = away <= WAVES_M;
    become(_talks_s > 0 ? Doing::talking : near ? Doing::waving : Doing::idling);
    const Vec3 way = near ? player->world_position() - world_position() : Vec3(0);
    _figure->set_locomotion({.face_dir = {way.x, 0, way.z}, .move_speed = 0});
}

void TutorialNpc::say(const std::string& words) {
    _words->set_text(Text::plain(words));
    _says_s = SAYS_S;
}

bool TutorialNpc::try_interact() {
    const GameNet* net = game_net_if_any(this);
    Node* scene = tree()->scene();
    auto* tour = scene->child<TutorialUI>("TutorialUI");
    auto* guide = scene->child<TutorialGuide>("TutorialGuide");
    // Checked before anything changes, so a failed try leaves both countdowns as they were.
    if (!net || !tour || !guide) return false;
    _talks_s = TALKS_S;
    // Whoever knows everything may look at the tour again.
    if (!net->me.tutorial_hud_done || net->me.active_quest.completed) tour->open();
    else say(guide->say_again());
    return true;
}
