// People: how a tool lies in the hand, and whatever a figure can wear, hold and do.
#include "engine/animation/rig.h"
#include "engine/render/model_instance.h"
#include "game/player/figure.h"
#include "game/player/held_tool.h"
#include "game/player/tool_catalog.h"
#include "rules/appearance.h"
#include "rules/clothes.h"
#include "tools/workshop/page.h"

namespace {

// Shared by both pages below: the things of HandPage and the tool choices of FigurePage.
constexpr const char* TOOLS[] = {"tool_axe", "tool_hammer", "tool_pickaxe", "tool_fuel_can"};

// The clip of that name, whichever library has it; at its first frame, or running.
void pose(PlayerVisual& figure, const std::string& name, bool runs) {
    // A figure without a rig is left as it is, and so is one whose libraries both lack the clip.
    // The libraries are tried in order, so a clip found in "ual1/" hides one of the same name in
    // "ual2/".
    Rig* rig = figure.rig();
    if (!rig) return;
    for (const char* library : {"ual1/", "ual2/"})
        if (rig->clips().has(library + name)) {
            // No blend time, so nothing of the previous clip is mixed into a pose that may be
            // paused on the next line.
            rig->clips().play(library + name, {.loop = ClipLoop::always, .blend_s = 0});
            if (!runs) rig->clips().pause();
            rig->pose_now();
            return;
        }
}

// Shows one tool in the hand of a figure that is made once and then reused. show() sets _figure
// and _held, which bounds() and handles() read untested, so it has to come first. set() merely
// stores the pose and whether it moves; the figure changes when show() next passes them to pose().
class HandPage : public Page {
public:
    std::string table() const override { return "tools/grip_overrides.json"; }
    std::vector<std::string> things() const override { return {std::begin(TOOLS), std::end(TOOLS)}; }
    std::string about() const override { return "What is fitted here goes over what the recipe of the grips has worked out."; }
    void show(Stage& stage, const std::string& thing) override {
        _tool = Id::of(thing);
        if (!_figure) _figure = stage.person(Gender::male, Vec3(0));
        // As the hand holds it at once, without growing into it.
        if (_held) _held->free();
        const ToolGrip& grip = *ToolCatalog::def(_tool);
        BoneAttachment* hand = _figure->rig()->attach(grip.bone);
        // If the rig gives nothing for the bone the grip names, the catalog's fallback bone is
        // tried. Its result is dereferenced at once, so the fallback has to exist on this rig.
        if (!hand) hand = _figure->rig()->attach(ClothingCatalog::bone_fallback(grip.bone));
        _held = put_in_hand(*hand, grip);
        pose(*_figure, _pose, _runs);
    }
    Box3 bounds() const override {
        // Column 3 of a world matrix is its translation, here the place of the hand. A hand at
        // (0.3, 1, 0.1) gives a box from (-0.2, 0.5, -0.4) to (0.8, 1.5, 0.6). Without a parent, a
        // point one unit above the origin is used.
        const Vec3 hand = _held->parent() ? Vec3(dynamic_cast<Node3D*>(_held->parent())->world_matrix()[3]) : Vec3(0, 1, 0);
        return {hand - Vec3(0.5f), hand + Vec3(0.5f)};
    }
    Json whole(const Json& entry) const override {
        Json all = entry.is_object() ? entry : Json::object();
        const ToolGrip& grip = *ToolCatalog::def(_tool);
        // What the entry already holds wins; the catalog's grip only fills in the missing fields.
        if (!all.has("offset")) all.set("offset", vector_json(grip.offset, Json::object()));
        if (!all.has("rotation_deg")) all.set("rotation_deg", vector_json(grip.rotation_deg, Json::object()));
        return all;
    }
    std::vector<Handle> handles(const Json&) const override {
        // The frame is that of the node the tool hangs on, so the offset is measured from the hand
        // and not from the stage.
        return {
            {.name = "tool", .place = "offset", .turn = "rotation_deg", .frame = dynamic_cast<Node3D*>(_held->parent())->world_matrix()}};
    }
    // Offset and rotation are written together at the first change, even if only one of them was
    // moved.
    Json begun(const Json&, const Json& whole, const Handle&) const override { return whole; }
    std::vector<Setting> settings() const override {
        // The length belongs to the entry. The two settings marked of_stage live in this page's
        // own fields and go through setting() and set().
        return {{.label = "length, cm", .field = "target_cm", .usual = ToolCatalog::def(_tool)->target_cm},
                {.label = "pose",
                 .field = "pose",
                 .values = {Json("Idle"), Json("TreeChopping"), Json("Mining"), Json("Farm_Watering"), Json("Walk"), Json("Sprint")},
                 .of_stage = true},
                {.label = "moves", .field = "moves", .values = {Json(false), Json(true)}, .of_stage = true}};
    }
    // Any field but "pose" is answered as "moves", so a further stage setting needs a branch of
    // its own both here and in set().
    Json setting(const std::string& field) const override { return field == "pose" ? Json(_pose) : Json(_runs); }
    void set(Stage&, const std::string& field, const Json& value) override {
        if (field == "pose") _pose = value.text();
        else _runs = value.flag();
    }

private:
    PlayerVisual* _figure = nullptr;
    ModelInstance* _held = nullptr;
    Id _tool;
    std::string _pose = "Idle";
    bool _runs = false;
};

// A dressing room without a table of its own: each of its settings is marked of_stage and kept in
// _gear, _look, _tool and _clip. set() writes these members, show() puts them on the figure and
// setting() reads them back. settings() needs the figure, so show() has to run before it.
class FigurePage : public Page {
public:
    std::vector<std::string> things() const override { return {"male", "female"}; }
    void show(Stage& stage, const std::string& thing) override {
        const Gender gender = thing == "female" ? Gender::female : Gender::male;
        if (!_figure) _figure = stage.person(gender, Vec3(0));
        // Applied on every show, because the figure is reused: stage.person() gets the gender only
        // the first time, and a later switch between male and female depends on this call.
        _figure->apply_character_gender(gender);
        // The sanitized loadout is put on but not stored back in _gear, so setting() goes on
        // reporting what was chosen.
        _figure->apply_gear(ClothingCatalog::sanitize_loadout(_gear, gender));
        _figure->apply_appearance(_look);
        _figure->apply_tool(_tool);
        pose(*_figure, _clip, true);
    }
    Box3 bounds() const override { return {{-0.6f, 0, -0.6f}, {0.6f, 1.8f, 0.6f}}; }
    std::vector<Setting> settings() const override {
        std::vector<Setting> all;
        Setting clips{.label = "clip", .field = "clip", .of_stage = true};
        // The clips of both libraries end up in one list, those of "ual1" first.
        for (const char* library : {"ual1", "ual2"})
            for (const std::string& clip : _figure->rig()->clips().clip_names(library)) clips.values.emplace_back(clip);
        all.push_back(std::move(clips));
        Setting tools{.label = "tool", .field = "tool", .values = {Json("")}, .of_stage = true};
        for (const char* tool : TOOLS) tools.values.emplace_back(tool);
        all.push_back(std::move(tools));
        for (const auto& slot : ClothingCatalog::slots()) {
            Setting garments{.label = slot.name, .field = slot.name, .values = {Json("")}, .of_stage = true};
            // Only garments for the gender the figure has now are offered, so the choices are
            // right only after show() has applied it.
            for (const Id garment : ClothingCatalog::items_for_slot(slot.slot, _figure->character_gender()))
                garments.values.emplace_back(garment.text());
            all.push_back(std::move(garments));
        }
        for (const auto& field : AppearanceCatalog::fields()) {
            Setting looks{.label = field.name, .field = field.name, .of_stage = true};
            for (const auto& choice : field.choices) looks.values.emplace_back(choice.id.text);
            all.push_back(std::move(looks));
        }
        return all;
    }
    Json setting(const std::string& field) const override {
        if (field == "clip") return _clip;
        if (field == "tool") return _tool.text();
        // slot.worn is a pointer to a member of EquippedGear, so the catalog itself says which
        // field a slot reads. A slot added there works here and in set() without new code; the
        // rows of the appearance work the same way. A name that nothing matches gives an empty
        // Json.
        for (const auto& slot : ClothingCatalog::slots())
            if (field == slot.name) return (_gear.*slot.worn).text();
        for (const auto& row : AppearanceCatalog::fields())
            if (field == row.name) return (_look.*row.member).text();
        return {};
    }
    void set(Stage&, const std::string& field, const Json& value) override {
        // Only the members change here; the figure follows at the next show().
        if (field == "clip") _clip = value.text();
        if (field == "tool") _tool = Id::of(value.text());
        for (const auto& slot : ClothingCatalog::slots())
            if (field == slot.name) _gear.*slot.worn = Id::of(value.text());
        for (const auto& row : AppearanceCatalog::fields())
            if (field == row.name) _look.*row.member = Id::of(value.text());
    }

private:
    PlayerVisual* _figure = nullptr;
    EquippedGear _gear{.shirt = id("shirt_plaid"), .pants = id("pants_blue"), .shoes = id("shoes_work")};
    Appearance _look = AppearanceCatalog::defaults();
    Id _tool;
    // Without the name of a library, as pose() puts that in front itself.
    std::string _clip = "Idle";
};

}  // namespace

std::unique_ptr<Page> make_hand_page() { return std::make_unique<HandPage>(); }
std::unique_ptr<Page> make_figure_page() { return std::make_unique<FigurePage>(); }
