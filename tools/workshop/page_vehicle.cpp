// Lamps, wheels, seat and height of a vehicle.
#include "engine/render/model_instance.h"
#include "game/player/figure.h"
#include "game/vehicles/farm_vehicle.h"
#include "tools/workshop/page.h"

namespace {

// The limit holds for add() alone; an entry that already lists more lamps is not cut down.
constexpr int MOST_LAMPS = 8;

// Builds the chosen vehicle anew at each show() and keeps one wall for all of them. whole()
// completes an entry with what the rig has, handles() turns the rows of that result into things to
// grab, and add() and remove() write complete lamp lists back into the entry. Nearly everything
// reads _vehicle untested, so show() has to come first.
class VehiclePage : public Page {
public:
    std::string table() const override { return "vehicles/rig_overrides.json"; }
    std::vector<std::string> things() const override {
        std::vector<std::string> all;
        for (const Id vehicle : VehicleCatalog::all_ids()) all.emplace_back(vehicle.text());
        return all;
    }
    std::string about() const override {
        return "Lamps, wheels and the seat can be grabbed, and both sides move alike (Alt: one alone). Held by its middle with "
               "Shift, a lamp lies on what you point at. The wall shows where the light falls.";
    }

    void show(Stage& stage, const std::string& thing) override {
        if (_vehicle) _vehicle->free();
        _vehicle = stage.world->add<FarmVehicle>(FarmVehicle::Use::display, "Vehicle");
        _vehicle->setup(Id::of(thing));
        _vehicle->put_at(Vec3(0), 0, 0.0f);
        // A choice made on the panel goes before the vehicle's own show_driver. Until one is made,
        // each vehicle decides for itself.
        if (_driver_shown.value_or(_vehicle->rig().def.show_driver)) {
            auto* driver = _vehicle->look().add<PlayerVisual>("Driver");
            _vehicle->set_remote_driver(driver);
            driver->apply_gear({.shirt = id("shirt_plaid"), .pants = id("pants_blue"), .shoes = id("shoes_work")});
        }
        if (!_wall) {
            Material plaster;
            plaster.color = Color::hex(0x5c564a);
            _wall = stage.world->add<MeshInstance>(plane_mesh(12, 4, 60, 20), plaster, "Wall");  // lamps light its corners
            // A quarter turn about x takes what points up to -z. The wall stands at positive z, so
            // its upper side then looks back at the vehicle by the origin.
            _wall->set_rotation(glm::angleAxis(-PI / 2, Vec3(1, 0, 0)));
        }
        // Set on every show, because the distance depends on the vehicle: with a collision length
        // of 4 the wall stands at z = 4 / 2 + 7 = 9.
        _wall->set_position({0, 2, _vehicle->rig().def.collision_size.z / 2 + 7});
        // Last, because light() uses both the vehicle and the wall.
        light(stage);
    }
    void light(Stage& stage) override {
        _vehicle->look().light(stage.night());
        // The wall is there only at night, when the lamps have something to show on it.
        _wall->set_visible(stage.night());
    }
    Box3 bounds() const override { return transform_box(_vehicle->look().world_matrix(), _vehicle->look().bounds()); }

    const ModelInstance* body() const override { return _vehicle->look().body(); }

    Json whole(const Json& entry) const override {
        Json all = entry.is_object() ? entry : Json::object();
        const VehicleRig& rig = _vehicle->rig();
        // An entry that has the field keeps it, even as an empty list. Wheels are treated
        // differently below: there an empty list counts as missing and is filled from the rig,
        // provided the rig has wheels.
        if (!all.has("headlights")) {
            Json lamps = Json::list();
            for (const VehicleLamp& lamp : _vehicle->look().lamps()) lamps.add(Json::object({{"pos", vector_json(lamp.pos)}}));
            all.set("headlights", std::move(lamps));
        }
        if (all["wheels"].size() == 0 && !rig.wheels.empty()) {
            Json wheels = Json::list();
            for (const VehicleWheel& wheel : rig.wheels) {
                Json& row = wheels.add(Json::object({{"pos", vector_json(wheel.pos)}, {"steer", wheel.steer}}));
                // A scale of 1 is left unsaid: 1.0005 is within the tolerance and writes nothing,
                // while 1.25 is written.
                if (std::fabs(wheel.scale - 1) > 0.001f) row.set("scale", rounded(wheel.scale, 3));
            }
            all.set("wheels", std::move(wheels));
        }
        Vec3 seat = rig.def.seat_offset;
        // An offset shorter than 0.01 (its square below 0.0001) counts as not given. The seat then
        // sits in the middle at its height plus the body lift: 1.1 and 0.2 give (0, 1.3, 0).
        if (glm::dot(seat, seat) < 0.0001f) seat = {0, rig.def.seat_height + rig.def.body_lift, 0};
        if (!all.has("seat_offset")) all.set("seat_offset", vector_json(seat));
        return all;
    }
    std::vector<Handle> handles(const Json& whole) const override {
        // Without a model nobody sees what he fits.
        if (!_vehicle->look().body()) return {};
        const Mat4 chassis = _vehicle->look().world_matrix();
        std::vector<Handle> all;
        // Row i is the index into the list, while the name counts from 1, so row 0 is "lamp 1".
        // The handles are made from the completed record, so lamps that the entry does not list
        // yet can be grabbed too.
        for (int i = 0; i < static_cast<int>(whole["headlights"].size()); ++i)
            all.push_back({.name = "lamp " + std::to_string(i + 1),
                           .list = "headlights",
                           .row = i,
                           .turn = "rot",
                           .size = "scale",
                           .paired = true,
                           .frame = chassis});
        // Wheels that are a part of the body are not to be moved.
        for (int i = 0; !_vehicle->rig().wheels.empty() && i < static_cast<int>(whole["wheels"].size()); ++i)
            all.push_back({.name = "wheel " + std::to_string(i + 1),
                           .list = "wheels",
                           .row = i,
                           .size = "scale",
                           .unit = _vehicle->rig().def.visual_scale,
                           .paired = true,
                           .frame = chassis});
        // The seat is no row of a list: its place and turn are fields of the entry itself, and the
        // turn is kept in radians.
        all.push_back({.name = "seat", .place = "seat_offset", .turn = "seat_rotation", .radians = true, .frame = chassis});
        return all;
    }
    Json begun(const Json& entry, const Json& whole, const Handle& handle) const override {
        // Lists are copied by the base method. For the seat, which has no list, that method would
        // hand the entry back as it is, so the offset shown is written here first. A seat that is
        // only turned thereby keeps its place.
        if (!handle.list.empty() || entry.has("seat_offset")) return Page::begun(entry, whole, handle);
        Json begun = entry.is_object() ? entry : Json::object();
        begun.set("seat_offset", whole["seat_offset"]);
        return begun;
    }

    std::vector<Setting> settings() const override {
        const VehicleCatalog::VehicleDef& def = _vehicle->rig().def;
        std::vector<Json> shapes;
        for (const char* shape : {"sphere", "box", "capsule", "cylinder", "ring", "disc"}) shapes.emplace_back(shape);
        // The numbers in several say both how many a colour needs and which ones stand in for
        // those not given.
        return {{.label = "bulbs", .field = "headlight_shape", .values = std::move(shapes)},
                {.label = "its light", .field = "headlight_light_color", .several = {1, 0.94, 0.78}},
                {.label = "its glass", .field = "headlight_bulb_color", .several = {1, 0.95, 0.75}},
                {.label = "body lift", .field = "body_lift", .usual = def.body_lift},
                {.label = "above ground", .field = "ground_clearance", .usual = def.ground_clearance},
                {.label = "driver", .field = "driver", .values = {Json(true), Json(false)}, .of_stage = true}};
    }
    // The driver is the only setting of the stage here, so the name of the field is not looked at.
    // A second one would need a test here and in set().
    Json setting(const std::string&) const override { return _driver_shown.value_or(_vehicle->rig().def.show_driver); }
    // Takes effect at the next show(), which is where the driver is seated or left out.
    void set(Stage&, const std::string&, const Json& value) override { _driver_shown = value.flag(); }

    std::string add(Json& entry, const Handle* beside) const override {
        // Works on the completed record, so the first lamp added writes the rig's own lamps along
        // with it. The text returned is the reason for a refusal; an empty one means it is done.
        const Json all = whole(entry);
        // Seven lamps may become eight, but eight stay eight.
        if (all["headlights"].size() >= MOST_LAMPS) return "more lamps than that would light nothing";
        Json lamps = all["headlights"];
        const size_t from = beside && beside->list == "headlights" ? static_cast<size_t>(beside->row) : lamps.size() - 1;
        Json lamp = lamps[from];
        // The copy keeps the other fields of its model and moves 0.35 along x, so that the two do
        // not lie in one spot: a lamp at x = 0.5 gets a twin at 0.85.
        lamp.set("pos", vector_json(place_of({}, lamp).position + Vec3(0.35f, 0, 0), lamp["pos"]));
        lamps.add(std::move(lamp));
        entry.set("headlights", std::move(lamps));
        return "";
    }
    std::string remove(Json& entry, const Handle& handle) const override {
        if (handle.list != "headlights") return Page::remove(entry, handle);
        const Json all = whole(entry);
        // Two lamps may become one, but the last one cannot be removed.
        if (all["headlights"].size() < 2) return "the last headlight stays";
        // The completed list without that row is written, so the lamps that stay are kept even if
        // the entry never listed them.
        entry.set("headlights", without_row(all["headlights"], handle.row));
        return "";
    }

private:
    FarmVehicle* _vehicle = nullptr;
    MeshInstance* _wall = nullptr;
    std::optional<bool> _driver_shown;  // none: where players see him
};

}  // namespace

std::unique_ptr<Page> make_vehicle_page() { return std::make_unique<VehiclePage>(); }
