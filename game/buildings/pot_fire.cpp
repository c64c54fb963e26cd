/*
 * Shows the burning fire of a cooking pot and derives its looks from the record. add_pot_fire()
 * hangs a PotFireView on a pot and hands it the record at once; follow() then builds the children
 * when a fire starts and frees them when it ends. While it burns, frame() turns the fire's age
 * into visible logs, charcoal and a number of puffs through age_of() and burn_at(), which keep no
 * state of their own. The view's copy of the record links the two: follow() compares against it
 * and frame() reads it.
 */
#include "game/buildings/pot_fire.h"

#include "base/fitted.h"
#include "base/time.h"
#include "engine/render/lights.h"
#include "engine/render/model_instance.h"
#include "engine/render/particles.h"
#include "engine/resources/load.h"
#include "game/buildings/building_part.h"
#include "game/buildings/light_pool.h"
#include "game/common/session_service.h"

namespace {

// Seconds after lighting, except BLINK_S, which is the length of one blink. Charcoal shows from 50
// s while the logs stay until 88 s, so for a while both lie there.
constexpr double SMOKE_FROM_S = 40, CHARCOAL_FROM_S = 50, LOGS_BLINK_FROM_S = 70, LOGS_GONE_S = 88, BLINK_S = 1.1;
constexpr const char *LOGS = "assets/models/farm/Props/crafting/wood_log_pile.glb",
                     *CHARCOAL = "assets/models/farm/Props/crafting/charcoal_logs.glb";

// clang-format off
constexpr struct { IdName product; PotFire::Broth broth; } BROTHS[] = {
    {"product_cheese_white", {{0.72f, 0.68f, 0.55f}, {0.92f, 0.9f, 0.82f}, {1.0f, 0.98f, 0.92f}}},
    {"product_yogurt", {{0.72f, 0.68f, 0.55f}, {0.92f, 0.9f, 0.82f}, {1.0f, 0.98f, 0.92f}}},
    {"product_cheese_yellow", {{0.75f, 0.35f, 0.08f}, {0.95f, 0.55f, 0.12f}, {1.0f, 0.78f, 0.35f}}},
    {"product_cheese_herb", {{0.28f, 0.42f, 0.18f}, {0.55f, 0.72f, 0.35f}, {0.85f, 0.92f, 0.55f}}},
    {"product_cheese_spicy", {{0.55f, 0.12f, 0.08f}, {0.9f, 0.28f, 0.12f}, {1.0f, 0.55f, 0.25f}}},
    {"product_butter", {{0.75f, 0.55f, 0.12f}, {0.98f, 0.82f, 0.28f}, {1.0f, 0.95f, 0.65f}}},
    {"product_yogurt_strawberry", {{0.55f, 0.12f, 0.22f}, {0.92f, 0.35f, 0.48f}, {1.0f, 0.7f, 0.78f}}},
    {"product_yogurt_banana", {{0.7f, 0.55f, 0.12f}, {0.95f, 0.85f, 0.35f}, {1.0f, 0.96f, 0.7f}}},
    {"product_yogurt_mango", {{0.8f, 0.4f, 0.05f}, {1.0f, 0.65f, 0.15f}, {1.0f, 0.85f, 0.45f}}},
    {"product_yogurt_grape", {{0.35f, 0.12f, 0.45f}, {0.65f, 0.35f, 0.75f}, {0.9f, 0.7f, 0.95f}}},
};
// For a product that has no row of its own above.
constexpr PotFire::Broth PLAIN{{0.55f, 0.48f, 0.38f}, {0.88f, 0.84f, 0.72f}, {1.0f, 0.96f, 0.88f}};
// For a pot whose record names no product.
constexpr PotFire::Broth WATER{{0.1f, 0.22f, 0.27f}, {0.2f, 0.38f, 0.44f}, {0.55f, 0.72f, 0.76f}};
// clang-format on

// Where something sits under or in the pot: usually as here, else as a developer placed it by eye.
struct Seat {
    // In the space of the view, as the seats become transforms of its direct children.
    Transform place;
    // Width and height of an upright flame card; like the energy below, it is used for the fire
    // alone.
    Vec2 flame{0.7f, 0.95f};
    float light_energy = 2.4f;
};
// Each value falls back by itself, so an entry with nothing but "pos" moves the thing and keeps
// its usual size. A "quad_size" with fewer than two numbers is passed over.
Seat seat_of(const char* what, const Vec3& usually, float scale) {
    const FittedTable table = fitted_table(PotFire::PATH);
    const Json& own = (*table)[what];
    Seat seat{{.position = usually, .scale = Vec3(scale)}};
    if (own.has("pos")) seat.place.position = fitted_vector(own["pos"]);
    seat.place.rotation = fitted_turn(own["rot_deg"]);
    if (own.has("scale")) seat.place.scale = Vec3(static_cast<float>(own["scale"].number(scale)));
    if (const Json& size = own["quad_size"]; size.size() >= 2) seat.flame = Vec2(size[0].number(), size[1].number());
    seat.light_energy = static_cast<float>(own["light_energy"].number(seat.light_energy));
    return seat;
}

// The liquid lies in the pot, and the rest below it, only while the fire burns.
class PotFireView : public BuildingPart {
public:
    PotFireView() : BuildingPart("CraftPotFire") {}
    // Can be called again with an unchanged record: nothing is rebuilt then.
    void follow(const Building& now) override;

private:
    void frame(float delta_s) override;
    void light_it();
    Node3D* add_fuel(const char* name, const char* what, const char* model);
    void add_flames(const Seat& seat);
    void add_smoke(const Vec3& at);
    void add_liquid();
    void color_liquid();
    // The age is taken against `lit_at`, so the server's clock comes first; the local one serves
    // where there is no session.
    double now() const {
        const GameNet* net = game_net_if_any(this);
        return net ? net->server_time() : unix_time();
    }

    // The record as last followed; at first an empty one, which counts as not burning.
    Building _pot;
    Node3D *_logs = nullptr, *_charcoal = nullptr;
    Particles* _smoke = nullptr;
    // Also the sign that a fire is built: follow() lights one only while this is null.
    MeshInstance* _liquid = nullptr;
};

// Compares the new record with the last one, so both answers and the change of product must be
// taken before `_pot` is overwritten. Building comes before run_frames(), because frame() uses the
// logs, the charcoal and the smoke without asking whether they exist.
void PotFireView::follow(const Building& now) {
    const auto lit = [](const Building& pot) { return pot.fuel_state && pot.fuel_state != id("none"); };
    const bool burnt = lit(_pot), burns = lit(now);
    const bool other_broth = now.craft_out_id != _pot.craft_out_id;
    _pot = now;
    if (burns && !_liquid) light_it();
    if (!burns && burnt) {
        // The children go together, so the pointers to them must be cleared with them; otherwise
        // the next fire would find `_liquid` set and not be built.
        free_children();
        _logs = _charcoal = nullptr;
        _smoke = nullptr;
        _liquid = nullptr;
    }
    // A disc that was just built has no material yet and needs one even when the product is the
    // same as before.
    if (_liquid && (other_broth || !burnt)) color_liquid();
    run_frames(burns);
}

// The smoke starts from where the fire was seated, so a fire that was moved by the table takes its
// smoke along.
void PotFireView::light_it() {
    _logs = add_fuel("FuelLogs", "logs", LOGS);
    _charcoal = add_fuel("FuelCharcoal", "charcoal", CHARCOAL);
    const Seat fire = seat_of("fire", {0, 0.2f, 0}, 1);
    add_flames(fire);
    add_smoke(fire.place.position + Vec3(0, 0.25f, 0));
    add_liquid();
}

// The models lie below their origin, as deep as the marker stands above the embers.
Node3D* PotFireView::add_fuel(const char* name, const char* what, const char* path) {
    // This node is returned even without a model, so frame() has something to show and hide.
    auto* fuel = add<Node3D>(name);
    // The scale also applies to the mesh below: its offset of 1 becomes 0.45, and with the usual
    // seat its origin lies at 0.35 + 0.45 = 0.8.
    fuel->set_transform(seat_of(what, {0, 0.35f, 0}, 0.45f).place);
    // Hidden until frame() has worked out what the age calls for.
    fuel->set_visible(false);
    const ModelPtr model = load<Model>(path);  // a missing one is told once
    if (!model->stand_in) fuel->add<ModelInstance>(model, "Mesh")->set_position({0, 1, 0});
    return fuel;
}

// Three upright cards cross at 0, 60 and 120 degrees, so that the flame has width from whichever
// side one looks; the fourth lies flat as the embers. The lamp and its pool of light hang on the
// same node and follow its seat.
void PotFireView::add_flames(const Seat& seat) {
    auto* fire = add<Node3D>("CraftFire");
    fire->set_transform(seat.place);
    Material look;
    look.shader = id("craft_fire");
    look.parameters = {{id("intensity"), Vec4(2.6f)}};
    // The cards are thin and seen from behind as well, hence both sides.
    look.unlit = look.both_sides = true;
    look.blend = Blend::additive;
    // Crossing cards that wrote depth would cut pieces out of one another.
    look.depth_write = look.fog = false;
    look.priority = 4;
    for (int i = 0; i < 4; ++i) {
        auto* card = fire->add<MeshInstance>(metre_quad());
        card->set_material(look);
        card->set_settings({.casts_shadow = false, .receives_shadow = false, .far_m = 70});
        const bool embers = i == 3;
        // With the usual height of 0.95 the middle lies at 0.399, so the lower edge dips about
        // 0.08 below the seat.
        card->set_position({0, embers ? 0.04f : seat.flame.y * 0.42f, 0});
        card->set_rotation(embers ? from_angles({-PI / 2, 0, 0}) : from_yaw(radians(60 * static_cast<float>(i))));
        card->set_scale(embers ? Vec3(seat.flame.x * 0.9f) : Vec3(seat.flame.x, seat.flame.y, 1));
    }
    auto* light = fire->add<Lamp>("Light");
    light->set_position({0, 0.35f, 0});
    light->color = {1, 0.5f, 0.18f};
    light->energy = seat.light_energy;
    light->range_m = 3.2f;
    light->attenuation = 1.4f;
    add_light_pool(*fire, light->color, 2.6f);
}

// The colours begin and end with an alpha of 0, so that a puff neither pops up nor vanishes at
// once.
void PotFireView::add_smoke(const Vec3& at) {
    _smoke = add<Particles>(ParticleStyle{.life_s = {2.8f, 2.8f},
                                          .extent = Vec3(0),
                                          .direction = {0.05f, 1, 0.02f},
                                          .spread = radians(18),
                                          .speed = {0.25f, 0.65f},
                                          .size = {0.12f, 0.32f},
                                          .damping = {0.1f, 0.35f},
                                          .gravity = {0, 0.35f, 0},
                                          .colors = {{0.35f, 0.35f, 0.38f, 0},
                                                     {0.2f, 0.2f, 0.22f, 0.3f},
                                                     {0.15f, 0.15f, 0.16f, 0.24f},
                                                     {0.1f, 0.1f, 0.11f, 0.17f},
                                                     {0.07f, 0.07f, 0.07f, 0.08f},
                                                     {0.05f, 0.05f, 0.05f, 0}},
                                          .sizes = {0.6f, 1.6f},
                                          .far_m = 60},
                            "CraftSmoke");
    _smoke->set_position(at);
    // A fresh fire has no smoke; frame() switches it on by age.
    _smoke->set_emitting(false);
}

void PotFireView::add_liquid() {
    // Made on first use and shared by the pots, which differ in material and transform alone.
    static const MeshPtr DISC = std::make_shared<MeshData>(cylinder_mesh(1, 1, 0.04f, 32));
    const Transform seat = seat_of("liquid", {0, 1.15f, 0}, 0.55f).place;
    _liquid = add<MeshInstance>(DISC, "CraftLiquid");
    // The scale widens or narrows the disc but leaves its thickness of 0.04 as it is.
    _liquid->set_transform({seat.position, seat.rotation, {seat.scale.x, 1, seat.scale.z}});
    _liquid->set_settings({.casts_shadow = false});
}

// Reads the product from `_pot`, so follow() must have stored the new record first.
void PotFireView::color_liquid() {
    const auto& [deep, middle, foam] = PotFire::broth_of(_pot.craft_out_id);
    Material look;
    look.shader = id("craft_liquid");
    look.parameters = {
        {id("color_deep"), Vec4(deep.rgb(), 1)}, {id("color_mid"), Vec4(middle.rgb(), 1)}, {id("color_foam"), Vec4(foam.rgb(), 1)}};
    _liquid->set_material(look);
}

// Runs while the fire burns. The smoke is touched on a change alone, and a count of 0 is not
// passed on but stops the emission instead.
void PotFireView::frame(float) {
    const PotFire::Burn burn = PotFire::burn_at(_pot.fuel_state, PotFire::age_of(_pot, now()));
    _logs->set_visible(burn.logs);
    _charcoal->set_visible(burn.charcoal);
    if (burn.smoke > 0 && burn.smoke != _smoke->style().count) _smoke->set_count(burn.smoke);
    if (_smoke->emitting() != (burn.smoke > 0)) _smoke->set_emitting(burn.smoke > 0);
}

}  // namespace

// Without a time of lighting, logs count as just lit and other fuel as 70 s old, which gives
// charcoal its smoke from the start. A clock that runs behind `lit_at` gives 0, not a negative
// age.
double PotFire::age_of(const Building& pot, double now) {
    if (pot.lit_at <= 0) return pot.fuel_state == id("logs") ? 0 : CHARCOAL_FROM_S + 20;
    return std::max(0.0, now - static_cast<double>(pot.lit_at));
}

// Charcoal as fuel shows no logs at any age, but its smoke waits for 40 s like that of logs.
PotFire::Burn PotFire::burn_at(Id fuel, double age_s) {
    const bool only_charcoal = fuel == id("charcoal");
    // From 70 s on the logs show for 0.55 s and hide for 0.55 s: seen at 70.3, hidden at 70.8,
    // seen again at 71.1.
    const bool seen = age_s < LOGS_BLINK_FROM_S || std::fmod(age_s - LOGS_BLINK_FROM_S, BLINK_S) < BLINK_S / 2;
    // The lower bound holds until 68 s, as 28 / 80 = 0.35. That makes 16 puffs from 40 s, 19 at 80
    // s (0.5) and 28 from 120 s on.
    const double thick = clamp((age_s - SMOKE_FROM_S) / 80, 0.35, 1.0);
    return {!only_charcoal && age_s < LOGS_GONE_S && seen, only_charcoal || age_s >= CHARCOAL_FROM_S,
            age_s < SMOKE_FROM_S ? 0 : static_cast<int>(10 + 18 * thick)};
}

// The result refers to constants, so callers may keep the reference.
const PotFire::Broth& PotFire::broth_of(Id product) {
    for (const auto& row : BROTHS)
        if (row.product == product) return row.broth;
    return product ? PLAIN : WATER;
}

// The first follow() is done here, so that a pot which already burns when it is built shows its
// fire.
void add_pot_fire(FarmBuilding& building) {
    if (building.def().craft_station == CraftStation::pot) building.add<PotFireView>()->follow(building.record());
}
