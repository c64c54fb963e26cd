// How an implement hangs on the machine that pulls or carries it.
#include "game/vehicles/farm_vehicle.h"
#include "rules/implements.h"
#include "tools/workshop/page.h"

namespace {

// One display vehicle stands on the stage at a time: show() frees the previous one, sets up the
// next and keeps the implement's definition in _def. The other methods read _host and _def without
// testing them, so show() has to run before bounds(), whole() or handles().
class ImplementPage : public Page {
public:
    std::string table() const override { return "vehicles/implement_hitch_overrides.json"; }
    std::vector<std::string> things() const override {
        std::vector<std::string> all;
        for (const Id implement : FarmImplementCatalog::all_ids()) all.emplace_back(implement.text());
        return all;
    }

    void show(Stage& stage, const std::string& thing) override {
        const FarmImplementCatalog::ImplementDef& def = *FarmImplementCatalog::built_in(Id::of(thing));
        if (_host) _host->free();
        _host = stage.world->add<FarmVehicle>(FarmVehicle::Use::display, "Host");
        // Implements with the harvester mount go on the blue harvester; every other mount goes on
        // the blue tractor.
        _host->setup(def.mount == FarmImplementCatalog::Mount::harvester ? id("harvester_blue") : id("tractor_blue"));
        _host->put_at(Vec3(0), 0, 0.0f);
        _host->set_implement(def.implement);
        _def = FarmImplementCatalog::get_def(def.implement);
    }
    Box3 bounds() const override {
        Box3 both = transform_box(_host->look().world_matrix(), _host->look().bounds());
        // The implement counts only if the model has a child of that name; otherwise the box is
        // that of the host alone.
        if (const auto* hung = _host->look().child<ModelInstance>("HitchImplement")) both.add(hung->world_bounds());
        return both;
    }

    // As the game shows it, with nothing added to the height any more.
    Json whole(const Json& entry) const override {
        Json all = entry.is_object() ? entry : Json::object();
        // The lift is folded into the offset: a y of 0.5 with a hitch_lift of 0.2 becomes 0.7. The
        // lift is then set to 0 below, or it would count twice.
        all.set("offset", vector_json(_def->offset + Vec3(0, _def->hitch_lift, 0), all["offset"]));
        if (!all.has("rotation")) all.set("rotation", vector_json(_def->rotation));
        all.set("hitch_lift", 0);
        all.set("ground_scale", rounded(_def->ground_scale, 3));
        all.set("ground_y", 0.02);
        return all;
    }
    std::vector<Handle> handles(const Json&) const override {
        return {{.name = "hitch",
                 .place = "offset",
                 .turn = "rotation",
                 .size = "ground_scale",
                 .radians = true,
                 .usual_size = 3,
                 .size_always = true,
                 .frame = _host->look().world_matrix()}};
    }
    // The first change takes over the whole record, because the raised offset and the zeroed
    // hitch_lift belong together.
    Json begun(const Json&, const Json& whole, const Handle&) const override { return whole; }

private:
    FarmVehicle* _host = nullptr;
    std::optional<FarmImplementCatalog::ImplementDef> _def;
};

}  // namespace

std::unique_ptr<Page> make_implement_page() { return std::make_unique<ImplementPage>(); }
