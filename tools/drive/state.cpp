// What a driven player sees, has and does, by the names that `state`, `expect` and `wait` use.
#include "base/text.h"
#include "engine/physics/physics_world.h"
#include "engine/render/camera3d.h"
#include "engine/render/signs.h"
#include "game/animals/pet_manager.h"
#include "game/animals/wildlife.h"
#include "game/common/blocks_gameplay.h"
#include "game/player/local_player.h"
#include "game/plots/farm_plots.h"
#include "game/program_services/touch_input.h"
#include "game/world/event_fx.h"
#include "game/world/zone_ambience.h"
#include "rules/own_player.h"
#include "session/connection.h"
#include "tools/drive/player.h"

namespace {

// Two places are kept, so 1.2345 becomes 1.23 and a script can compare with short numbers.
double rounded(double v) { return static_cast<double>(round_half_away(v * 100)) / 100; }

// What stands written in the world where the player looks, unless it lies behind something solid.
void collect_signs(const Camera3D& camera, Vec2 picture, const Node& node, Json& signs) {
    // Looks at the children and then goes down into each, also below a sign that was left out
    // itself.
    for (Node* child : node.children()) {
        if (const auto* sign = dynamic_cast<const Label3D*>(child); sign && sign->shown() && !sign->text().empty()) {
            const Vec3 at = sign->world_position();
            const Vec2 pixel = camera.to_screen(at, picture);
            const bool inside = pixel.x >= 0 && pixel.y >= 0 && pixel.x < picture.x && pixel.y < picture.y;
            // A point behind the camera can also land inside the picture when projected, so that
            // is asked separately. The ray runs from the camera to the sign, and whatever it hits
            // in CAMERA_MASK hides the sign.
            if (inside && !camera.behind(at) && !PhysicsWorld::of(camera).ray(camera.world_position(), at, {CAMERA_MASK}))
                signs.add(sign->text().str());
        }
        collect_signs(camera, picture, *child, signs);
    }
}

// The first that fits is told, so a player under water "dives" even if he counts as swimming, and
// one who climbs does not "walk".
void tell_body(const LocalPlayer& body, Json& out) {
    out.set("does",
            body.is_underwater()     ? "dives"
                : body.is_swimming() ? "swims"
                : body.is_climbing() ? "climbs"
                : body.feet().moving ? "walks"
                                     : "stands");
    out.set("oxygen", rounded(body.water().oxygen()));
    if (const auto* weather = body.child<WorldEventFx>("WorldEventFx")) out.set("falls", weather->falls());
    if (const auto* air = body.child<ZoneAmbience>("ZoneAmbience")) out.set("sand", rounded(air->sand_weight()));
    out.set("flies", body.is_flying());
    out.set("stands", body.on_floor() && body.look().layer != 0);  // on something, and solid to others
}

// The order decides: a line that is to reconnect is "waiting" while its countdown is above 0, and
// "connecting" once it has run out.
const char* connection_of(const Connection& line) {
    if (line.state == ConnectionState::authenticated) return "online";
    if (line.is_reconnecting() && line.reconnect_in() > 0) return "waiting";
    return line.is_connecting() || line.is_reconnecting() ? "connecting" : "offline";
}

// The nearest is found by going through all of them; of two equally far the earlier stays. Without
// any beast x and z are left out, so a script that asks for "wild.x" learns that there is none.
Json beasts(const Wildlife& wildlife, const Vec3& from) {
    const Wildlife::Beast* nearest = nullptr;
    for (const Wildlife::Beast& beast : wildlife.beasts())
        if (!nearest || glm::distance(beast.place.at, from) < glm::distance(nearest->place.at, from)) nearest = &beast;
    Json out = Json::object();
    out.set("all", wildlife.beasts().size());
    out.set("seen", wildlife.seen_count());
    if (nearest) out.set("x", rounded(nearest->place.at.x)), out.set("z", rounded(nearest->place.at.z));
    return out;
}

// All by their owners, and what the player's own one does.
void tell_dogs(const PetManager* manager, const Vec3& from, Json& out) {
    // The names inside are the owners' numbers, as in "dogs.12.does". The player's own dog is told
    // a second time as "dog" and "dog_away", which are missing when he has none, while "dogs" is
    // there even if empty.
    Json dogs = Json::object();
    if (manager)
        for (const auto& [owner, pet] : manager->pets()) {
            Json& dog = dogs.set(std::to_string(owner), Json::object());
            dog.set("x", rounded(pet->position().x));
            dog.set("z", rounded(pet->position().z));
            dog.set("does", pet->doing());
            if (pet == manager->local_pet())
                out.set("dog", pet->doing()), out.set("dog_away", rounded(glm::distance(pet->position(), from)));
        }
    out.set("dogs", std::move(dogs));
}

// Which windows are open, and every text that can be read.
void read_screen(Node& node, Json& windows, Json& texts) {
    // A layer or control that is not shown ends its whole branch, so nothing below it is read.
    // Texts come in the order of the tree, a parent before its children.
    if (const auto* layer = dynamic_cast<GuiLayer*>(&node); layer && !layer->shown()) return;
    if (auto* window = dynamic_cast<BlocksGameplay*>(&node); window && window->blocks_gameplay()) windows.add(node.name());
    if (auto* control = dynamic_cast<Control*>(&node)) {
        if (!control->shown()) return;
        if (std::string text = control->spoken(); !text.empty()) texts.add(std::move(text));
    }
    for (Node* child : node.children()) read_screen(*child, windows, texts);
}

}  // namespace

// Builds everything anew at each call. Parts that do not exist now, such as the position, the
// thumbs or the guide, are left out and not filled with zeros, so asking for them fails in
// value().
Json DrivenPlayer::state() {
    const GameNet& n = net();
    Node* running = _client->tree().scene();
    Json out = Json::object();
    out.set("scene", scene());
    PlayerPose at;
    if (pose(at)) {
        Json& place = out.set("position", Json::object());
        for (int i = 0; i < 3; ++i) place.set(std::string(1, "xyz"[i]), rounded(at.position[i]));
        out.set("yaw", rounded(degrees(at.rot_y)));
    }
    if (const LocalPlayer* body = LocalPlayer::of(running)) tell_body(*body, out);
    out.set("connection", connection_of(n.connection));
    out.set("gold", n.me.gold);
    out.set("xp", n.me.xp);
    out.set("level", n.me.level);
    Json& bag = out.set("inventory", Json::object());
    // Holds only what is in the bag; value() answers 0 for other items.
    for (const ItemLine& line : n.me.inventory) bag.set(line.item_id.text(), line.qty);
    out.set("my_plot", n.my_slot());
    if (const auto* touch = _client->tree().service<TouchInput>()) {
        Json& thumbs = out.set("thumbs", Json::object());
        thumbs.set("shown", touch->ui_active);
        thumbs.set("walks", rounded(glm::length(touch->move_vector)));
        thumbs.set("brakes", touch->jump_held);
    }
    if (const auto* wildlife = running ? running->child<Wildlife>("Wildlife") : nullptr) out.set("wild", beasts(*wildlife, at.position));
    tell_dogs(PetManager::of(running), at.position, out);
    if (const auto place = guide_place()) {
        Json& guide = out.set("guide", Json::object());
        guide.set("step", n.me.active_quest.trigger);
        guide.set("x", rounded(place->x));
        guide.set("z", rounded(place->z));
    }
    Json windows = Json::list(), texts = Json::list();
    // The layout is brought up to date before the tree is read. What the page around the game
    // shows is added to the same two lists, so a script need not know which of them shows a text.
    _client->gui().lay_out();
    read_screen(_client->tree().root(), windows, texts);
    const Json page_texts = in_page({"texts"}), page_windows = in_page({"windows"});
    for (const Json& text : page_texts.items()) texts.add(text);
    for (const Json& window : page_windows.items()) windows.add(window);
    out.set("windows", std::move(windows));
    out.set("texts", std::move(texts));
    tell_costs(out);
    return out;
}

// What stands before the first point of a name: "inventory" of "inventory.seed_wheat".
bool DrivenPlayer::first_value(std::string_view name, Json& out) {
    // The whole state is built last, for names that nothing above answers, because it walks the
    // entire screen and `wait` may ask in every frame.
    if (mirrored_value(net(), name, out)) return true;
    SceneTree& tree = _client->tree();
    // The comma makes this two steps: out is set, then true is returned.
    if (name == "language") return out = translations().language(), true;
    if (name == "signs") {
        out = Json::list();
        if (const Camera3D* camera = Camera3D::current_of(tree)) collect_signs(*camera, Vec2(_settings.size), tree.root(), out);
        return true;
    }
    if (name == "farms_unfinished") {
        const FarmPlots* farms = FarmPlots::of(&tree.root());
        // Without farm plots the name counts as unknown, which is not the same as 0 unfinished
        // ones.
        if (farms) out = farms->unfinished();
        return farms;
    }
    // When frames are not drawn there are no fresh figures of drawing, so one picture is made
    // before they are read.
    if (!_settings.draw && (name == "draw_calls" || name == "triangles")) picture();
    const Json all = state();
    out = all[name];
    return all.has(name);
}

// Goes down a name point by point. For "inventory.seed_wheat" first_value() gives the bag, and the
// loop then takes "seed_wheat" out of it; if it is not in there but is a known item, the answer is
// 0. "texts.count" is the length of the list and "texts.0" its first entry. A part that fits
// nothing ends it with false.
bool DrivenPlayer::value(std::string_view name, Json& out) {
    size_t dot = name.find('.');
    const bool bag = name.substr(0, dot) == "inventory";
    bool of_list = false;
    if (!first_value(name.substr(0, dot), out)) return false;
    while (dot != std::string_view::npos) {
        name.remove_prefix(dot + 1);
        dot = name.find('.');
        const std::string_view part = name.substr(0, dot);
        double index = 0;
        Json next;
        // row tells that out was itself taken from a list. In "list.0.word" it is false at "0",
        // where out is still the list, and true at "word". Only there may a building's missing
        // entry be read as false.
        const bool row = std::exchange(of_list, out.is_list());
        if (out.is_list() && part == "count") next = out.size();
        else if (out.is_list() && parse_number(part, index) && index >= 0 && index < static_cast<double>(out.size()))
            next = out[static_cast<size_t>(index)];
        else if (out.has(part)) next = out[part];
        else if (bag && !Id{hash_text(part)}.text().empty()) next = 0;                        // an item of which there is none
        else if (row && out.is_object() && record_type<Building>().find(part)) next = false;  // it says only what is not as usual
        else return false;
        // next is a value of its own because it comes from inside out, which is overwritten here.
        out = std::move(next);
    }
    return true;
}
