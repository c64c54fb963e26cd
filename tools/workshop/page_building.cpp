// What sits on or in a building: a lamp's lights, the mill's sails, what burns and simmers at the cooking pot.
#include "game/buildings/farm_building.h"
#include "game/buildings/light_rig.h"
#include "tools/workshop/page.h"

namespace {

// Keeps the one building that a page shows. The pointer is null until the first stand(), and
// bounds() and frame() read through it, as do the pages' handles; so show() has to come before
// them.
class BuildingPage : public Page {
protected:
    void stand(Stage& stage, Building record) {
        // The old building goes before the new one is added, so two never stand in the same place.
        if (_building) _building->free();
        _building = stage.world->add<FarmBuilding>(0, record, Standing{});
    }
    Box3 bounds() const override { return transform_box(_building->visual()->world_matrix(), _building->model_bounds()); }
    Mat4 frame() const { return _building->world_matrix(); }
    FarmBuilding* _building = nullptr;
};

// --- lamps ---

class LampPage : public BuildingPage {
public:
    std::string table() const override { return "buildings/light_rig_overrides.json"; }
    std::vector<std::string> things() const override {
        std::vector<std::string> all;
        for (const Id lamp : BuildingCatalog::light_ids()) all.emplace_back(lamp.text());
        return all;
    }
    void show(Stage& stage, const std::string& thing) override { stand(stage, {.building_id = Id::of(thing), .lit = stage.night()}); }
    // Only the lit flag differs, so the standing building follows a changed record instead of
    // being built again.
    void light(Stage& stage) override {
        Building now = _building->record();
        now.lit = stage.night();
        _building->follow(now);
    }

    // A lamp with lights of its own is returned as it is. With no list, or an empty one, it gets a
    // single omni light at the height, energy and range of the catalog, so there is something to
    // grab. Needs the lamp to stand already, for its def().
    Json whole(const Json& entry) const override {
        Json all = entry.is_object() ? entry : Json::object();
        if (all["lights"].size() > 0) return all;
        const BuildingDef& def = _building->def();
        Json lights = Json::list();
        lights.add(light_json("omni", {0, def.light_height, 0}, def.light_energy, def.light_range));
        all.set("lights", std::move(lights));
        return all;
    }
    // Gives a handle for each light and, right after it, one for its bulb if it has one. A spot
    // followed by a plain omni gives light 1, bulb 1, light 2: a handle's index is therefore not
    // the light's row, and `row` has to be used for that.
    std::vector<Handle> handles(const Json& whole) const override {
        std::vector<Handle> all;
        for (int i = 0; i < static_cast<int>(whole["lights"].size()); ++i) {
            const Json& light = whole["lights"][static_cast<size_t>(i)];
            const Handle& here = all.emplace_back(
                Handle{.name = "light " + std::to_string(i + 1), .list = "lights", .row = i, .turn = "rot_deg", .frame = frame()});
            // Where has_flare is not written, the type decides: a spot has a bulb, an omni has
            // none.
            if (!light["has_flare"].flag(light["type"].text() == "spot")) continue;
            // Worked out before the push_back below, which may move the handles in memory and
            // leave `here` pointing at nothing.
            const Mat4 of_light = in_world(here, light);
            // The same record as the light's, but other fields of it. Measured from the light, the
            // bulb goes along when the light is moved or turned.
            all.push_back({.name = "bulb " + std::to_string(i + 1),
                           .list = "lights",
                           .row = i,
                           .place = "flare_pos",
                           .turn = "flare_rot_deg",
                           .frame = of_light});
        }
        return all;
    }
    std::vector<Setting> settings() const override {
        return {{.label = "kind", .field = "type", .values = {Json("omni"), Json("spot")}, .of_record = true},
                {.label = "energy", .field = "energy", .usual = 4, .of_record = true},
                {.label = "range", .field = "range", .usual = 12, .of_record = true},
                {.label = "cone", .field = "spot_angle", .usual = 45, .of_record = true},
                {.label = "colour", .field = "color", .of_record = true, .several = {1, 0.92, 0.75}},
                {.label = "bulb", .field = "has_flare", .values = {Json(true), Json(false)}, .of_record = true},
                {.label = "its shape",
                 .field = "flare_mesh",
                 .values = {Json("box"), Json("capsule"), Json("sphere"), Json("cylinder")},
                 .of_record = true},
                {.label = "its size", .field = "flare_size", .of_record = true, .several = {0.62, 0.42, 0.05}}};
    }
    std::string add(Json& entry, const Handle* beside) const override {
        // Begins with the whole list: the first light added to a lamp that has none written also
        // writes down the catalog's, which would otherwise vanish as soon as the list is no longer
        // empty. The entry is set last, so a refusal leaves it untouched.
        Json lights = whole(entry)["lights"];
        if (lights.size() >= 8) return "a lamp has eight lights at most";
        if (beside) {
            Json light = lights[static_cast<size_t>(beside->row)];
            // A copy of the chosen light, 0.3 m higher so that the two can be told apart: y = 2.5
            // becomes 2.8. The empty Handle reads "pos" in metres, as the lights' own handles do.
            light.set("pos", vector_json(place_of({}, light).position + Vec3(0, 0.3f, 0), light["pos"]));
            lights.add(std::move(light));
        } else {
            // Each further light starts higher: 3.3 m with one there already, 3.6 m with two.
            lights.add(light_json("omni", {0, 3 + 0.3f * static_cast<float>(lights.size()), 0}, 8, 20));
        }
        entry.set("lights", std::move(lights));
        return "";
    }
    // Without any it shines as the catalog says.
    std::string remove(Json& entry, const Handle& handle) const override {
        // A bulb's handle has the row of its light, so removing by it takes the whole light. After
        // the last one an empty list is left, which whole() fills from the catalog again.
        entry.set("lights", without_row(whole(entry)["lights"], handle.row));
        return "";
    }

private:
    static Json light_json(const char* type, const Vec3& at, float energy, float range) {
        return Json::object({{"type", type}, {"pos", vector_json(at)}, {"energy", rounded(energy, 2)}, {"range", rounded(range, 2)}});
    }
};

// --- the mill ---

class MillPage : public BuildingPage {
public:
    std::string table() const override { return "buildings/windmill_cap_overrides.json"; }
    std::vector<std::string> things() const override { return {"building_windmill_l1"}; }
    std::string key(const std::string&) const override { return ""; }
    void show(Stage& stage, const std::string& thing) override { stand(stage, {.building_id = Id::of(thing)}); }
    Json whole(const Json& entry) const override {
        Json all = entry.is_object() ? entry : Json::object();
        if (!all.has("pos")) all.set("pos", vector_json({0, 6.5f, 0}));
        return all;
    }
    std::vector<Handle> handles(const Json&) const override {
        // Has no list, so the entry itself is the record. Measured from the building's visual,
        // where lamps and pot take the building's own matrix.
        return {{.name = "cap", .turn = "rot_deg", .size = "scale", .frame = _building->visual()->world_matrix()}};
    }
    // The first change writes the filled-in position too, even if the cap was only turned.
    Json begun(const Json&, const Json& whole, const Handle&) const override { return whole; }
};

// --- the pot ---

constexpr struct {
    // Both the key of the part's record in the entry and the name of its handle.
    const char* part;
    Vec3 usually;
    // The scale where the record has none. As the handle's usual_size it is also what put_at
    // leaves unwritten.
    float size;
} POT_PARTS[] = {
    {"logs", {0, 0.35f, 0}, 0.45f}, {"charcoal", {0, 0.35f, 0}, 0.45f}, {"fire", {0, 0.2f, 0}, 1}, {"liquid", {0, 1.15f, 0}, 0.55f}};

class PotPage : public BuildingPage {
public:
    std::string table() const override { return "buildings/craft_pot_fuel_overrides.json"; }
    std::vector<std::string> things() const override { return {"building_decor_craft_pot"}; }
    std::string key(const std::string&) const override { return ""; }
    void show(Stage& stage, const std::string& thing) override {
        stand(stage, {.building_id = Id::of(thing), .fuel_state = Id::of(_fuel), .craft_out_id = id("product_cheese_yellow")});
    }
    // Gives each part a record with a position and keeps what else was written. Sizes are not
    // filled in: place_of takes them from usual_size.
    Json whole(const Json& entry) const override {
        Json all = entry.is_object() ? entry : Json::object();
        for (const auto& part : POT_PARTS) {
            Json own = all[part.part].is_object() ? all[part.part] : Json::object();
            if (!own.has("pos")) own.set("pos", vector_json(part.usually));
            all.set(part.part, std::move(own));
        }
        return all;
    }
    std::vector<Handle> handles(const Json&) const override {
        std::vector<Handle> all;
        // A list without a row: the part's key leads straight to one record, not to a list of
        // them.
        for (const auto& part : POT_PARTS)
            all.push_back(
                {.name = part.part, .list = part.part, .turn = "rot_deg", .size = "scale", .usual_size = part.size, .frame = frame()});
        return all;
    }
    std::vector<Setting> settings() const override {
        return {{.label = "burns", .field = "fuel", .values = {Json("logs"), Json("charcoal")}, .of_stage = true},
                {.label = "its light", .field = "light_energy", .usual = 2.4, .of_record = true, .part = "fire"},
                {.label = "flames", .field = "quad_size", .of_record = true, .several = {0.7, 0.95}, .part = "fire"}};
    }
    // The fuel is the one setting of the stage here, so the field's name is not looked at. A
    // second such setting would have to be told apart in both methods.
    Json setting(const std::string&) const override { return _fuel; }
    // Only remembered; the pot burns it from the next show() on.
    void set(Stage&, const std::string&, const Json& value) override { _fuel = value.text(); }

private:
    std::string _fuel = "logs";
};

}  // namespace

// The page classes are local to this source, so these makers are the way to them from elsewhere.
std::unique_ptr<Page> make_lamp_page() { return std::make_unique<LampPage>(); }
std::unique_ptr<Page> make_mill_page() { return std::make_unique<MillPage>(); }
std::unique_ptr<Page> make_pot_page() { return std::make_unique<PotPage>(); }
