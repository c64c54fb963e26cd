// Small things for yard, house and warehouse. The order of the rows is the order in the shop.
#include "rules/building_tables.h"
#include "rules/plot_grid.h"

namespace {

// A gate's two wings together are narrower than the arch they hang in.
constexpr float WIDE_ARCH_SPAN = PBC::gate_width_m() * 1.25f;
// The factor 0.5 gives each of the two wings half of the arch, and 0.8 then trims it to leave a
// gap. With a plot gate of 4 m the arch is 5 m and a wing 2 m, so the pair covers 4 m of the 5.
// The factors multiply out to half the plot gate's width for a wing, so a change to the 1.25 above
// moves arch and wings together.
constexpr float WIDE_GATE_SPAN = WIDE_ARCH_SPAN * 0.5f * 0.8f;

// Turns a shape, which says how a kind of thing behaves, into one shop record by stamping the five
// fields that differ from row to row. The shape arrives as a copy, so one call such as
// prop(DecorCat::bags) can be repeated for many rows without them sharing anything. A row that
// names no level gets unlock level 1; the price has no default and must be given.
constexpr BuildingDef row(BuildingDef shape, IdName id, std::string_view label, std::string_view model, int price, int unlock_level = 1) {
    // These five assignments replace whatever the shape held, so a shape gains nothing by setting
    // them itself. Everything else, from role and collision to extents, passes through untouched.
    shape.id = id;
    // Label and model are views that own no text. The tables pass string literals, which live as
    // long as the program; a view of a temporary string would be left dangling in the record.
    shape.label = label;
    shape.model = model;
    shape.price = price;
    // Most rows rely on the default of 1. A row that opens later gives the level as its last
    // argument, as the sewing table does with 3 after its price of 5500.
    shape.unlock_level = unlock_level;
    return shape;
}

// Makes a one-off change to a finished record while keeping it a single constant expression, which
// the constexpr tables need. It is a template because every lambda has a type of its own. Wrapped
// around row or sized, it runs last and so has the final word: the pergola gets scale 1.8 from
// yard_set, and its lambda then makes that 5.5.
template <class Change> constexpr BuildingDef with(BuildingDef def, Change change) {
    // The change must take its argument by reference, as the lambdas in the tables do. One that
    // took it by value would edit a second copy and its work would be lost without an error.
    change(def);
    return def;
}

// Sets scale and placing extents together, since nothing works one out from the other. It
// overwrites earlier values, so shapes can be nested and the outermost call wins: kitchen wraps
// furniture and turns its 1.0, 0.6, 0.6 into 1.8, 0.9, 0.4.
constexpr BuildingDef sized(BuildingDef def, float scale, float half_w, float half_d) {
    // Changing the scale alone later does not carry the extents along. The clay oven row lowers
    // its scale from 1.8 to 1.1 and keeps the 0.75 by 0.75 of yard_set, while the hammock row
    // restates all three values.
    def.scale = Vec3(scale);
    // The extents are halves, measured from the middle to each side, so 0.7 stands for 1.4 across.
    // They are separate from body_half, which some shapes set to different numbers.
    def.place_half_w = half_w;
    def.place_half_d = half_d;
    return def;
}

// The root of every shape in these tables: fences, arches, furniture, plants and the rest call it,
// directly or through another shape, and then override what differs. A change here therefore
// reaches all records that do not set the field again. Fields not named here keep the defaults of
// BuildingDef.
constexpr BuildingDef prop(DecorCat cat) {
    BuildingDef def;
    // Furniture and the plant shapes replace this role after calling prop. The role is also what
    // decides whether a building wears and needs repair, so moving a shape to another role can
    // change more than its listing.
    def.role = BuildingRole::decor;
    // The category is what the decor subcategories file things under, and it is independent of the
    // role. A chair made with prop(DecorCat::furniture) is listed as furniture yet keeps the decor
    // role.
    def.decor_cat = cat;
    // Collision follows the model's mesh unless a shape says otherwise. The vegetation shape is
    // the one that does, with none or a box.
    def.collision = BuildingCollision::mesh;
    // No shape or row below changes this, so everything in these tables is placed freely.
    def.placement_mode = PlaceMode::free;
    // The ceiling of 3.0 suits most props; the few large pieces raise it in their own rows, the
    // pergola to 4.0 and the waterfalls to 5.0 or 5.5.
    def.max_place_y = 3.0f;
    return def;
}

// The general fence, described by its two end points in the piece's own coordinates, with the
// origin where the piece is placed. The ends are stated by hand and not read from the model, so a
// new model needs matching numbers here or its ends will not agree with what is drawn.
constexpr BuildingDef fence(Vec2 from, Vec2 to) {
    BuildingDef def = prop(DecorCat::fences);
    // The order of the arguments is kept: slot 0 is the first point, slot 1 the second. For a
    // straight piece that means the negative end comes first.
    def.fence_ends[0] = from;
    def.fence_ends[1] = to;
    return def;
}
// A straight piece centred on its origin along the first axis: a length of 2.4 gives the ends
// (-1.2, 0) and (1.2, 0). The two braced pairs select the overload with two points, which is why
// that one has to be declared above. The length is the full one, while most other sizes here are
// halves.
constexpr BuildingDef fence(float length_m) { return fence({-length_m / 2, 0}, {length_m / 2, 0}); }
constexpr BuildingDef fence_corner() { return fence({-1.04f, 0.96f}, {0.96f, -1.04f}); }

// The standing frame, and also the starting point of its gates. A span of 0 means that no width is
// asked for, which the ordinary arches use; the wide ones pass WIDE_ARCH_SPAN with the same model
// files, so one model serves two records.
constexpr BuildingDef arch(float span_m = 0.0f) {
    BuildingDef def = prop(DecorCat::arches);
    // Set for frames and gates alike, because arch_gate builds on this shape and does not clear
    // it.
    def.edge_overhang = true;
    // The counterpart of requires_door_frame in arch_gate: this side offers the frame, the other
    // asks for one.
    def.door_frame = true;
    // The 0 of an ordinary arch is stored as it is, with no fallback, unlike in body_half below.
    // Code that reads this field has to treat 0 as no span given.
    def.target_span_m = span_m;
    // A height that happens to equal the fallback width in the next statement. The two numbers are
    // independent, so changing one does not call for changing the other.
    def.tall_m = 3.1f;
    // Half sizes again: without a span the width falls back to 3.1, giving 1.55 by 0.3, a body 3.1
    // wide and 0.6 deep. A span of 5 gives 2.5 by 0.3, so the depth stays the same however wide
    // the arch is.
    def.body_half = {(span_m > 0 ? span_m : 3.1f) / 2, 0.3f};
    return def;
}

// One wing of a gate, made by taking an arch and undoing what belongs to the frame. It keeps the
// category, the overhang, the height limit and the span. A full gate is two records, one for each
// side, and the span passed in is that of a single wing: WIDE_GATE_SPAN and not WIDE_ARCH_SPAN.
constexpr BuildingDef arch_gate(DoorHinge hinge, float open_sign, float span_m = 0.0f) {
    BuildingDef def = arch(span_m);
    // Has to be cleared after the call to arch, or the wing would itself count as a frame in which
    // a gate can hang.
    def.door_frame = false;
    def.tall_m = 0;  // as high as a fence
    // Drops the outline that arch worked out from the span. For a wide wing the span lives on in
    // target_span_m alone.
    def.body_half = {};
    // This and the next flag belong together: the wing can be worked as a door, and it needs a
    // frame to be placed in.
    def.interactive_door = true;
    def.requires_door_frame = true;
    // Names the side on which the wing hangs, and the model is set on that hinge instead of being
    // centred. A model whose hinge is on the other side needs the other value.
    def.door_hinge = hinge;
    // The sign of the opening turn has to fit the hinge. In the tables min_x always goes with 1.0
    // and max_x with -1.0, so the two wings of a pair turn in opposite senses; with equal signs
    // they would swing to different sides of the arch.
    def.door_open_sign = open_sign;
    return def;
}

// The common size for the larger garden and fountain models. Grill, smoker and workbench use it
// unchanged, while the other rows override at least the scale, so a new value here affects some
// rows fully, some in part and some not at all.
constexpr BuildingDef yard_set(DecorCat cat) { return sized(prop(cat), 1.8f, 0.75f, 0.75f); }

// The shape shared by the work stations and the warehouse fridges; what makes each of them work is
// added in its row. Pot and sewing table name a station and a checkpoint 1.1 in front of the
// origin along z. The fridges instead set a cold tier, their own extents and the warehouse as
// their zone, without which they would not be bound to it.
constexpr BuildingDef crafting() { return sized(prop(DecorCat::crafting), 1.8f, 0.7f, 0.7f); }

// Indoor furniture with its own role, not to be confused with prop(DecorCat::furniture), which
// shares the category but keeps the decor role and has no house limit. The category is a parameter
// so that kitchen can be listed apart and still behave as furniture.
constexpr BuildingDef furniture(DecorCat cat = DecorCat::furniture) {
    BuildingDef def = sized(prop(cat), 1.0f, 0.6f, 0.6f);
    // Replaces the decor role from prop, so it has to follow that call. The same holds for the
    // zone below.
    def.role = BuildingRole::furniture;
    // Assigned and not added, so the house interior is the one zone allowed. Beds and kitchen
    // pieces inherit this.
    def.place_zones = ZONE_HOUSE_INTERIOR;
    // A body 1.3 wide and 0.84 deep, while the placing extents are a square of 1.2 by 1.2. The two
    // are set apart on purpose of use, so adjusting one leaves the other as it was.
    def.body_half = {0.65f, 0.42f};
    return def;
}

constexpr BuildingDef bed(float half_length = 1.02f) {
    BuildingDef def = furniture();
    // The width is fixed at twice 0.9, or 1.8, for single, bunk and double beds alike; the length
    // is the part a row can choose.
    def.body_half = {0.9f, half_length};
    return def;
}

// Built from the inside out: furniture gives role, zone and body, sized replaces its scale and
// extents, and the lambda replaces its body last. Nesting the calls in another order would let the
// values of furniture win again.
constexpr BuildingDef kitchen() {
    // The body reaches a little beyond the placing extents: 0.93 against 0.9 in width and 0.44
    // against 0.4 in depth. These are separate figures, so a new size means editing both groups.
    return with(sized(furniture(DecorCat::kitchen), 1.8f, 0.9f, 0.4f), [](BuildingDef& d) { d.body_half = {0.93f, 0.44f}; });
}

// Potted plants and vases for the house. It starts from prop and not from furniture, so it takes
// the plant role and category and has to set the house zone itself. Collision stays that of the
// mesh, unlike garden vegetation, which defaults to none.
constexpr BuildingDef indoor_plant() {
    BuildingDef def = sized(prop(DecorCat::plants), 1.0f, 0.3f, 0.3f);
    // Garden vegetation has this role too. What tells the two apart is the category, plants or
    // garden, and the limit to the house interior.
    def.role = BuildingRole::plant;
    def.place_zones = ZONE_HOUSE_INTERIOR;
    // The body, 0.84 square, is wider than the placing square of 0.6. The leaves may thus count
    // for more room than the spot the plant is placed by.
    def.body_half = {0.42f, 0.42f};
    return def;
}

// The base of the six garden shapes below, which differ in scale, extents and collision alone.
// Without a last argument a plant has no collision; solid ones must ask for a box. No zone is set,
// so the default of BuildingDef applies and not the house limit of the indoor plants.
constexpr BuildingDef vegetation(float scale, float half_w, float half_d, BuildingCollision collision = BuildingCollision::none) {
    BuildingDef def = sized(prop(DecorCat::garden), scale, half_w, half_d);
    def.role = BuildingRole::plant;
    // Replaces the mesh collision that prop sets. This runs for every garden plant, so even the
    // default of none is an active choice and not an unset field.
    def.collision = collision;
    return def;
}

// The smallest placing square of the garden shapes, 0.4 across, used for the first grasses at the
// model's own scale.
constexpr BuildingDef tuft() { return vegetation(1.0f, 0.2f, 0.2f); }
// Serves flowers and mushrooms as well as herbs, so a change for one of these groups touches all
// three.
constexpr BuildingDef herb() { return vegetation(3.0f, 0.25f, 0.25f); }
// The same scale as herb, but with a larger square, 0.7 across, and a box collision, since a pot
// is a solid object.
constexpr BuildingDef flower_pot() { return vegetation(3.0f, 0.35f, 0.35f, BuildingCollision::box); }
// The smallest scale goes with the largest extents, 3.2 by 1.4 across. Scales are multipliers for
// models of different native size, so they cannot be compared between shapes, and the extents must
// be chosen for each.
constexpr BuildingDef ivy() { return vegetation(0.45f, 1.6f, 0.7f); }
// Used for ferns, bamboo and the newer grasses. It shares the scale of bush but has a narrower
// square, 0.5 across, and no collision.
constexpr BuildingDef shrub() { return vegetation(1.5f, 0.25f, 0.25f); }
// The wider partner of shrub: 0.9 across and with a box collision. Moving a row from one to the
// other therefore changes whether the plant blocks, not just its size.
constexpr BuildingDef bush() { return vegetation(1.5f, 0.45f, 0.45f, BuildingCollision::box); }

// clang-format off
constexpr BuildingDef FARM_PROPS[] = {
    row(arch(), "building_decor_arch_01", "Arco I", "Props/Arch_01.glb", 1325),
    row(arch(), "building_decor_arch_02", "Arco II", "Props/Arch_02.glb", 1425),
    row(arch_gate(DoorHinge::min_x, 1.0f), "building_decor_arch_03", "Puerta arco III", "Props/Arch_03.glb", 1550),
    row(arch_gate(DoorHinge::max_x, -1.0f), "building_decor_arch_04", "Puerta arco IV", "Props/Arch_04.glb", 1600),
    row(arch(WIDE_ARCH_SPAN), "building_decor_arch_wide_01", "Arco I ancho", "Props/Arch_01.glb", 1675),
    row(arch(WIDE_ARCH_SPAN), "building_decor_arch_wide_02", "Arco II ancho", "Props/Arch_02.glb", 1775),
    row(arch_gate(DoorHinge::min_x, 1.0f, WIDE_GATE_SPAN), "building_decor_arch_wide_03", "Puerta arco III ancha", "Props/Arch_03.glb", 1925),
    row(arch_gate(DoorHinge::max_x, -1.0f, WIDE_GATE_SPAN), "building_decor_arch_wide_04", "Puerta arco IV ancha", "Props/Arch_04.glb", 2050),
    row(prop(DecorCat::bags), "building_decor_bag_01", "Bolsa I", "Props/Bag_01.glb", 220),
    row(prop(DecorCat::bags), "building_decor_bag_02", "Bolsa II", "Props/Bag_02.glb", 240),
    row(prop(DecorCat::bags), "building_decor_bag_03", "Bolsa III", "Props/Bag_03.glb", 260),
    row(prop(DecorCat::bags), "building_decor_bag_04", "Bolsa IV", "Props/Bag_04.glb", 290),
    row(prop(DecorCat::bags), "building_decor_bag_05", "Bolsa V", "Props/Bag_05.glb", 320),
    row(prop(DecorCat::barrels), "building_decor_barrel_01", "Barril I", "Props/Barrel_01.glb", 550),
    row(prop(DecorCat::barrels), "building_decor_barrel_02", "Barril II", "Props/Barrel_02.glb", 600),
    row(prop(DecorCat::barrels), "building_decor_barrel_03", "Barril III", "Props/Barrel_03.glb", 650),
    row(prop(DecorCat::barrels), "building_decor_barrel_04", "Barril IV", "Props/Barrel_04.glb", 700),
    row(prop(DecorCat::barrels), "building_decor_water_barrel_01", "Barril de agua", "Buildings/WaterBarrel_01.glb", 900),
    row(prop(DecorCat::boxes), "building_decor_basket_01", "Cesta I", "Props/Basket_01.glb", 330),
    row(prop(DecorCat::boxes), "building_decor_basket_02", "Cesta II", "Props/Basket_02.glb", 360),
    row(prop(DecorCat::garden), "building_decor_beehive_01", "Colmena", "Props/BeeHive_01.glb", 1500),
    row(prop(DecorCat::furniture), "building_decor_bench_01", "Banco", "Props/Bench_01.glb", 1125),
    row(prop(DecorCat::boxes), "building_decor_box_01", "Caja I", "Props/Box_01.glb", 300),
    row(prop(DecorCat::boxes), "building_decor_box_02", "Caja II", "Props/Box_02.glb", 320),
    row(prop(DecorCat::boxes), "building_decor_box_03", "Caja III", "Props/Box_03.glb", 340),
    row(prop(DecorCat::boxes), "building_decor_box_04", "Caja IV", "Props/Box_04.glb", 360),
    row(prop(DecorCat::boxes), "building_decor_box_05", "Caja V", "Props/Box_05.glb", 380),
    row(prop(DecorCat::boxes), "building_decor_box_06", "Caja VI", "Props/Box_06.glb", 400),
    row(prop(DecorCat::boxes), "building_decor_box_07", "Caja VII", "Props/Box_07.glb", 420),
    with(row(prop(DecorCat::boxes), "building_decor_bucket_01", "Balde", "Props/Bucket_01.glb", 500), [](BuildingDef& d) { d.extra_model = "Props/Bucket_02.glb"; }),
    row(prop(DecorCat::furniture), "building_decor_chair_01", "Silla", "Props/Chair_01.glb", 800),
    row(fence(2.4f), "building_decor_fence_01", "Cerca I", "Props/Fence_01.glb", 420),
    row(fence(2.4f), "building_decor_fence_02", "Cerca II", "Props/Fence_02.glb", 440),
    row(fence(2.4f), "building_decor_fence_03", "Cerca III", "Props/Fence_03.glb", 460),
    row(fence(2.4f), "building_decor_fence_white_01", "Cerca rústica blanca I", "Props/Fence_white_01.glb", 480),
    row(fence(2.4f), "building_decor_fence_white_02", "Cerca rústica blanca II", "Props/Fence_white_02.glb", 500),
    row(fence(2.0f), "building_decor_md_fence_06", "Muro de bloques I", "Props/medieval/Fence_06.glb", 850),
    row(fence(2.0f), "building_decor_md_fence_07", "Muro de bloques II", "Props/medieval/Fence_07.glb", 900),
    row(fence(3.0f), "building_decor_cc_fence_01", "Cerca blanca I", "Props/city/Fence_01.glb", 520),
    row(fence(3.0f), "building_decor_cc_fence_02", "Cerca blanca II", "Props/city/Fence_02.glb", 540),
    row(fence(3.0f), "building_decor_cc_fence_03", "Cerca marrón I", "Props/city/Fence_03.glb", 560),
    row(fence(3.0f), "building_decor_cc_fence_04", "Cerca marrón II", "Props/city/Fence_04.glb", 580),
    row(fence(2.5f), "building_decor_mp_fence_01", "Cerca de tablas I", "Props/megapolis/Fence_01.glb", 600),
    row(fence(2.5f), "building_decor_mp_fence_02", "Cerca de tablas II", "Props/megapolis/Fence_02.glb", 620),
    row(fence(2.5f), "building_decor_mp_fence_03", "Cerca de tablas III", "Props/megapolis/Fence_03.glb", 640),
    row(fence(2.5f), "building_decor_mp_fence_04", "Cerca de tablas blanca I", "Props/megapolis/Fence_04.glb", 660),
    row(fence(2.5f), "building_decor_mp_fence_05", "Cerca de tablas blanca II", "Props/megapolis/Fence_05.glb", 680),
    row(fence(2.5f), "building_decor_mp_fence_06", "Cerca de tablas blanca III", "Props/megapolis/Fence_06.glb", 700),
    row(fence(2.0f), "building_decor_tc_fence_03", "Reja tropical II", "Props/tropical_city/Fence_straight_02.glb", 900),
    row(fence_corner(), "building_decor_tc_fence_04", "Esquina reja tropical II", "Props/tropical_city/Fence_corner_02.glb", 950),
    row(fence(2.0f), "building_decor_tc_fence_05", "Reja tropical", "Props/tropical_city/Fence_straight.glb", 850),
    row(fence_corner(), "building_decor_tc_fence_06", "Esquina reja tropical", "Props/tropical_city/Fence_corner.glb", 900),
    row(furniture(), "building_decor_md_bar_01", "Barra I", "Props/medieval/BarCounter_01.glb", 2200),
    row(furniture(), "building_decor_md_bar_02", "Barra II", "Props/medieval/BarCounter_02.glb", 2400),
    row(furniture(), "building_decor_md_bar_03", "Barra III", "Props/medieval/BarCounter_03.glb", 2600),
    row(furniture(), "building_decor_md_furn_01", "Mueble I", "Props/medieval/Furniture_01.glb", 2000),
    row(furniture(), "building_decor_md_furn_02", "Mueble II", "Props/medieval/Furniture_02.glb", 2100),
    row(furniture(), "building_decor_md_furn_04", "Mueble III", "Props/medieval/Furniture_04.glb", 1900),
    row(furniture(), "building_decor_md_furn_05", "Mueble IV", "Props/medieval/Furniture_05.glb", 2200),
    row(kitchen(), "building_decor_tk_fridge_01", "Nevera", "Props/kitchen/refrigerator_kithen.glb", 5400),
    row(kitchen(), "building_decor_tk_sink_01", "Fregadero de cocina", "Props/kitchen/wooden_kitchen_sink.glb", 3900),
    row(kitchen(), "building_decor_tk_stove_01", "Cocina a leña", "Props/kitchen/wood_stove.glb", 4800),
    row(kitchen(), "building_decor_tk_shelf_01", "Estantería de cocina", "Props/kitchen/wooden_kitchen_shelf_house.glb", 3350),
    row(kitchen(), "building_decor_tk_sideboard_01", "Aparador de madera", "Props/kitchen/wooden_sideboard_house.glb", 4200),
    with(row(crafting(), "building_decor_craft_pot", "Olla de cocina", "Props/crafting/cauldron.glb", 4500, 3), [](BuildingDef& d) { d.craft_station = CraftStation::pot; d.checkpoint_offset = Vec3(0.0f, 0.0f, 1.1f); }),
    with(row(crafting(), "building_decor_craft_table", "Mesa de costura", "Props/crafting/vintage_sewing.glb", 5500, 3), [](BuildingDef& d) { d.craft_station = CraftStation::sewing; d.checkpoint_offset = Vec3(0.0f, 0.0f, 1.1f); }),
    with(row(crafting(), "building_decor_wh_fridge_s", "Nevera de almacén (solo dentro)", "Props/crafting/small_fridge.glb", 8500, 4), [](BuildingDef& d) { d.place_zones = ZONE_WAREHOUSE_INTERIOR; d.place_half_w = 0.9f; d.place_half_d = 0.47f; d.cold_tier = FridgeTier::hours; }),
    with(row(crafting(), "building_decor_wh_fridge_l", "Cámara fría industrial (solo dentro)", "Props/crafting/industrial_metal_fridge.glb", 30000, 6), [](BuildingDef& d) { d.place_zones = ZONE_WAREHOUSE_INTERIOR; d.place_half_w = 0.9f; d.place_half_d = 0.46f; d.cold_tier = FridgeTier::days; }),
    row(prop(DecorCat::garden), "building_decor_fire_01", "Fogata", "Props/Fire_01.glb", 1500),
    row(yard_set(DecorCat::garden), "building_decor_bbq_grill", "Parrilla", "Props/decoration/barbecue_grill.glb", 3800),
    row(yard_set(DecorCat::garden), "building_decor_bbq_smoker", "Ahumador", "Props/decoration/barbecue_smoker.glb", 4900),
    with(row(yard_set(DecorCat::garden), "building_decor_bbq_brick", "Parrilla de ladrillo", "Props/decoration/brick_barbecue_grill.glb", 7800), [](BuildingDef& d) { d.scale = Vec3(2.15f); d.place_half_w = 0.9f; d.place_half_d = 0.9f; }),
    with(row(yard_set(DecorCat::garden), "building_decor_yd_clay_oven", "Horno de barro", "Props/decoration/earthen_clay_oven_w_base.glb", 6400), [](BuildingDef& d) { d.scale = Vec3(1.1f); }),
    with(row(yard_set(DecorCat::garden), "building_decor_yd_hammock", "Hamaca", "Props/decoration/hammock_stilized.glb", 3200), [](BuildingDef& d) { d.scale = Vec3(2.15f); d.place_half_w = 0.9f; d.place_half_d = 0.9f; }),
    with(row(yard_set(DecorCat::garden), "building_decor_yd_picnic", "Mesa de picnic", "Props/decoration/wooden_picnic_table.glb", 2900), [](BuildingDef& d) { d.scale = Vec3(2.15f); d.place_half_w = 0.9f; d.place_half_d = 0.9f; }),
    with(row(yard_set(DecorCat::garden), "building_decor_yd_pergola", "Pérgola de madera", "Props/decoration/wooden_pergola.glb", 11450), [](BuildingDef& d) { d.scale = Vec3(5.5f); d.footprint_w = 3; d.footprint_h = 3; d.place_half_w = 2.75f; d.place_half_d = 2.55f; d.max_place_y = 4.0f; d.tall_m = 3.1f; }),
    with(row(yard_set(DecorCat::garden), "building_decor_yd_swing", "Columpio de madera", "Props/decoration/wooden_swing.glb", 4500), [](BuildingDef& d) { d.scale = Vec3(2.55f); d.place_half_w = 1.05f; d.place_half_d = 1.05f; }),
    row(yard_set(DecorCat::garden), "building_decor_yd_workbench", "Banco de trabajo", "Props/decoration/wooden_workbench.glb", 3600),
    with(row(yard_set(DecorCat::fountains), "building_decor_yd_waterfall_01", "Cascada de roca I", "Props/decoration/yd_waterfall_01.glb", 10500, 3), [](BuildingDef& d) { d.scale = Vec3(3.5f); d.footprint_w = 2; d.footprint_h = 2; d.place_half_w = 1.6f; d.place_half_d = 1.7f; d.max_place_y = 5.0f; }),
    with(row(yard_set(DecorCat::fountains), "building_decor_yd_waterfall_02", "Cascada de roca II", "Props/decoration/yd_waterfall_02.glb", 15500, 4), [](BuildingDef& d) { d.scale = Vec3(4.5f); d.footprint_w = 2; d.footprint_h = 2; d.place_half_w = 1.9f; d.place_half_d = 2.1f; d.max_place_y = 5.5f; d.tall_m = 4.6f; }),
    with(row(yard_set(DecorCat::fountains), "building_decor_yd_waterfall_03", "Cascada de roca III", "Props/decoration/yd_waterfall_03.glb", 18500, 5), [](BuildingDef& d) { d.scale = Vec3(6.5f); d.footprint_w = 3; d.footprint_h = 2; d.place_half_w = 3.2f; d.place_half_d = 2.2f; d.max_place_y = 5.0f; }),
    row(prop(DecorCat::garden), "building_decor_hay_01", "Paca de heno I", "Props/Hay_01.glb", 350),
    row(prop(DecorCat::garden), "building_decor_hay_02", "Paca de heno II", "Props/Hay_02.glb", 380),
    row(prop(DecorCat::garden), "building_decor_logs_01", "Troncos", "Props/Logs_01.glb", 450),
    with(row(prop(DecorCat::market), "building_decor_market_roof_01", "Techo de puesto", "Props/Market_Roof_01.glb", 1925), [](BuildingDef& d) { d.scale = Vec3(1.5f); d.footprint_w = 2; d.footprint_h = 2; }),
    row(prop(DecorCat::market), "building_decor_market_table_01", "Mesa de puesto", "Props/Market_Table_01.glb", 1200),
    row(prop(DecorCat::boxes), "building_decor_pallet_01", "Palet", "Props/Pallet_01.glb", 360),
    row(prop(DecorCat::signs), "building_decor_pointer_01", "Señal I", "Props/Pointer_01.glb", 420),
    row(prop(DecorCat::signs), "building_decor_pointer_02", "Señal II", "Props/Pointer_02.glb", 450),
    row(prop(DecorCat::signs), "building_decor_pointer_03", "Señal III", "Props/Pointer_03.glb", 470),
    row(prop(DecorCat::signs), "building_decor_pointer_04", "Señal IV", "Props/Pointer_04.glb", 500),
    row(prop(DecorCat::tools), "building_decor_rake_01", "Rastrillo I", "Props/Rake_01.glb", 330),
    row(prop(DecorCat::tools), "building_decor_rake_02", "Rastrillo II", "Props/Rake_02.glb", 360),
    row(prop(DecorCat::garden), "building_decor_scarecrow_01", "Espantapájaros I", "Props/Scarecrow_01.glb", 750),
    row(prop(DecorCat::garden), "building_decor_scarecrow_02", "Espantapájaros II", "Props/Scarecrow_02.glb", 850),
    row(prop(DecorCat::furniture), "building_decor_shelving_01", "Estantería", "Props/Shelving_01.glb", 1450),
    row(prop(DecorCat::tools), "building_decor_shovel_01", "Pala", "Props/Shovel_01.glb", 330),
    row(prop(DecorCat::paths), "building_decor_stairs_prop_01", "Escalinata (prop)", "Props/Stairs_01.glb", 800),
    row(prop(DecorCat::furniture), "building_decor_table_01", "Mesa", "Props/Table_01.glb", 1050),
    row(prop(DecorCat::paths), "building_decor_tile_01", "Baldosa I", "Props/Tile_01.glb", 200),
    row(prop(DecorCat::paths), "building_decor_tile_02", "Baldosa II", "Props/Tile_02.glb", 210),
    row(prop(DecorCat::paths), "building_decor_tile_03", "Baldosa III", "Props/Tile_03.glb", 220),
    row(prop(DecorCat::paths), "building_decor_tile_04", "Baldosa IV", "Props/Tile_04.glb", 230),
    row(prop(DecorCat::paths), "building_decor_tile_05", "Baldosa V", "Props/Tile_05.glb", 250),
    row(prop(DecorCat::furniture), "building_decor_toilet_01", "Letrina I", "Props/Toilet_01.glb", 1750),
    row(prop(DecorCat::furniture), "building_decor_toilet_02", "Letrina II", "Props/Toilet_02_door.glb", 1925),
    row(prop(DecorCat::garden), "building_decor_water_01", "Tina de agua I", "Props/Water_01.glb", 650),
    row(prop(DecorCat::garden), "building_decor_water_02", "Tina de agua II", "Props/Water_02.glb", 750),
    row(prop(DecorCat::garden), "building_decor_watering_can_01", "Regadera I", "Props/WateringCan_01.glb", 250),
    row(prop(DecorCat::garden), "building_decor_watering_can_02", "Regadera II", "Props/WateringCan_02.glb", 280),
    row(prop(DecorCat::garden), "building_decor_well_01", "Pozo", "Props/Well_01.glb", 2800),
};
// clang-format on

// clang-format off
constexpr BuildingDef FANTASY[] = {
    row(prop(DecorCat::furniture), "building_decor_fv_shelving_01", "Estantería fantasy", "Props/fantasy/Shelving_01.glb", 1525),
    row(prop(DecorCat::furniture), "building_decor_fv_table_01", "Mesa fantasy I", "Props/fantasy/Table_01.glb", 2000),
    row(prop(DecorCat::furniture), "building_decor_fv_table_02", "Mesa fantasy II", "Props/fantasy/Table_02.glb", 2250),
    row(prop(DecorCat::furniture), "building_decor_fv_table_03", "Mesa fantasy III", "Props/fantasy/Table_03.glb", 2500),
    row(prop(DecorCat::paths), "building_decor_fv_tile_01", "Baldosa fantasy I", "Props/fantasy/Tile_01.glb", 350),
    row(prop(DecorCat::paths), "building_decor_fv_tile_02", "Baldosa fantasy II", "Props/fantasy/Tile_02.glb", 370),
    row(prop(DecorCat::paths), "building_decor_fv_tile_03", "Baldosa fantasy III", "Props/fantasy/Tile_03.glb", 390),
    row(prop(DecorCat::paths), "building_decor_fv_tile_04", "Baldosa fantasy IV", "Props/fantasy/Tile_04.glb", 410),
    row(prop(DecorCat::paths), "building_decor_fv_tile_05", "Baldosa fantasy V", "Props/fantasy/Tile_05.glb", 440),
    row(prop(DecorCat::tools), "building_decor_fv_tools_03", "Herramientas fantasy I", "Props/fantasy/Tools_03.glb", 500),
    row(prop(DecorCat::tools), "building_decor_fv_tools_04", "Herramientas fantasy II", "Props/fantasy/Tools_04.glb", 500),
    row(prop(DecorCat::garden), "building_decor_fv_well_01", "Pozo fantasy", "Props/fantasy/Well_01.glb", 4900),
    row(bed(), "building_decor_fv_bed_01", "Cama I", "Props/fantasy/Bed_01.glb", 2000),
    row(bed(), "building_decor_fv_bed_02", "Cama II", "Props/fantasy/Bed_02.glb", 2400),
    row(prop(DecorCat::tools), "building_decor_fv_blacksmith_01", "Forja I", "Props/fantasy/Blacksmith_01.glb", 1925),
    row(prop(DecorCat::tools), "building_decor_fv_blacksmith_02", "Forja II", "Props/fantasy/Blacksmith_02.glb", 2300),
    row(prop(DecorCat::boxes), "building_decor_fv_bucket_01", "Balde fantasy", "Props/fantasy/Bucket_01.glb", 420),
    row(prop(DecorCat::garden), "building_decor_fv_fire_01", "Fogata fantasy", "Props/fantasy/Fire_01.glb", 2250),
    row(prop(DecorCat::garden), "building_decor_fv_hay_01", "Heno fantasy I", "Props/fantasy/Hay_01.glb", 600),
    row(prop(DecorCat::garden), "building_decor_fv_hay_02", "Heno fantasy II", "Props/fantasy/Hay_02.glb", 650),
    row(prop(DecorCat::garden), "building_decor_fv_hay_03", "Heno fantasy III", "Props/fantasy/Hay_03.glb", 700),
    row(prop(DecorCat::market), "building_decor_fv_market_01", "Puesto fantasy I", "Props/fantasy/Market_01.glb", 1800),
    row(prop(DecorCat::market), "building_decor_fv_market_02", "Puesto fantasy II", "Props/fantasy/Market_02.glb", 1800),
    row(prop(DecorCat::market), "building_decor_fv_market_03", "Puesto fantasy III", "Props/fantasy/Market_03.glb", 1800),
    row(prop(DecorCat::market), "building_decor_fv_market_04", "Puesto fantasy IV", "Props/fantasy/Market_04.glb", 1800),
    row(prop(DecorCat::signs), "building_decor_fv_pointer_01", "Señal fantasy I", "Props/fantasy/Pointer_01.glb", 725),
    row(prop(DecorCat::signs), "building_decor_fv_pointer_02", "Señal fantasy II", "Props/fantasy/Pointer_02.glb", 775),
    row(prop(DecorCat::signs), "building_decor_fv_pointer_03", "Señal fantasy III", "Props/fantasy/Pointer_03.glb", 850),
    row(prop(DecorCat::furniture), "building_decor_fv_rug_01", "Alfombra I", "Props/fantasy/Rug_01.glb", 600),
    row(prop(DecorCat::furniture), "building_decor_fv_rug_02", "Alfombra II", "Props/fantasy/Rug_02.glb", 650),
    row(prop(DecorCat::furniture), "building_decor_fv_rug_03", "Alfombra III", "Props/fantasy/Rug_03.glb", 725),
    row(prop(DecorCat::market), "building_decor_fv_cart_01", "Carreta I", "Props/fantasy/Cart_01.glb", 1675),
    row(prop(DecorCat::market), "building_decor_fv_cart_02", "Carreta II", "Props/fantasy/Cart_02.glb", 1925),
};
// clang-format on

// clang-format off
constexpr BuildingDef BEDS[] = {
    row(bed(), "building_decor_dg_bed_05", "Litera I", "Props/dungeon/Bed_05.glb", 2800),
    row(bed(), "building_decor_dg_bed_06", "Litera II", "Props/dungeon/Bed_06.glb", 3100),
    row(bed(1.19f), "building_decor_dg_bed_07", "Cama matrimonial I", "Props/dungeon/Bed_07.glb", 3500),
    row(bed(1.06f), "building_decor_dg_bed_08", "Cama matrimonial II", "Props/dungeon/Bed_08.glb", 3900),
};
// clang-format on

// clang-format off
constexpr BuildingDef ROCKS[] = {
    with(row(prop(DecorCat::rocks), "building_decor_dg_rock_01", "Roca dungeon I", "Props/rocks/dg_rock_01.glb", 480), [](BuildingDef& d) { d.place_half_w = 0.55f; d.place_half_d = 0.55f; d.scale = Vec3(70.0f); }),
    with(row(prop(DecorCat::rocks), "building_decor_dg_rock_02", "Roca dungeon II", "Props/rocks/dg_rock_02.glb", 520), [](BuildingDef& d) { d.place_half_w = 0.55f; d.place_half_d = 0.55f; d.scale = Vec3(70.0f); }),
    row(prop(DecorCat::rocks), "building_decor_fa_rock_01", "Roca arena I", "Props/rocks/fa_rock_01.glb", 420),
    row(prop(DecorCat::rocks), "building_decor_fa_rock_02", "Roca arena II", "Props/rocks/fa_rock_02.glb", 450),
    row(prop(DecorCat::rocks), "building_decor_fa_rock_04", "Roca arena III", "Props/rocks/fa_rock_04.glb", 480),
    row(prop(DecorCat::rocks), "building_decor_fa_rock_05", "Roca arena IV", "Props/rocks/fa_rock_05.glb", 510),
    row(prop(DecorCat::rocks), "building_decor_fa2_rock_01", "Roca arena2 I", "Props/rocks/fa2_rock_01.glb", 540),
    row(prop(DecorCat::rocks), "building_decor_fa2_rock_02", "Roca arena2 II", "Props/rocks/fa2_rock_02.glb", 570),
    row(prop(DecorCat::rocks), "building_decor_fa2_rock_03", "Roca arena2 III", "Props/rocks/fa2_rock_03.glb", 600),
    row(prop(DecorCat::rocks), "building_decor_fm_rock_04", "Roca granja", "Props/rocks/fm_rock_04.glb", 500),
    row(prop(DecorCat::rocks), "building_decor_fvill_rock_07", "Roca aldea I", "Props/rocks/fvill_rock_07.glb", 620),
    row(prop(DecorCat::rocks), "building_decor_fvill_rock_08", "Roca aldea II", "Props/rocks/fvill_rock_08.glb", 660),
    row(prop(DecorCat::rocks), "building_decor_fvill_rock_09", "Roca aldea III", "Props/rocks/fvill_rock_09.glb", 700),
};
// clang-format on

// clang-format off
constexpr BuildingDef INDOOR_PLANTS[] = {
    row(indoor_plant(), "building_decor_ci_plant_01", "Planta I", "Props/plants/SM_Plants_Plant_01.glb", 350),
    row(indoor_plant(), "building_decor_ci_plant_04", "Planta II", "Props/plants/SM_Plants_Plant_04.glb", 360),
    row(indoor_plant(), "building_decor_ci_plant_05", "Planta III", "Props/plants/SM_Plants_Plant_05.glb", 370),
    row(indoor_plant(), "building_decor_ci_plant_06", "Planta IV", "Props/plants/SM_Plants_Plant_06.glb", 380),
    row(indoor_plant(), "building_decor_ci_plant_07", "Planta V", "Props/plants/SM_Plants_Plant_07.glb", 390),
    row(indoor_plant(), "building_decor_ci_plant_10", "Planta VI", "Props/plants/SM_Plants_Plant_10.glb", 400),
    row(indoor_plant(), "building_decor_ci_plant_12", "Planta VII", "Props/plants/SM_Plants_Plant_12.glb", 400),
    row(indoor_plant(), "building_decor_ci_plant_15", "Planta VIII", "Props/plants/SM_Plants_Plant_15.glb", 410),
    row(indoor_plant(), "building_decor_ci_plant_17", "Planta IX", "Props/plants/SM_Plants_Plant_17.glb", 410),
    row(indoor_plant(), "building_decor_ci_plant_20", "Planta X", "Props/plants/SM_Plants_Plant_20.glb", 420),
    row(indoor_plant(), "building_decor_ci_plant_21", "Planta XI", "Props/plants/SM_Plants_Plant_21.glb", 420),
    row(indoor_plant(), "building_decor_ci_plant_22", "Planta XII", "Props/plants/SM_Plants_Plant_22.glb", 430),
    row(indoor_plant(), "building_decor_ci_plant_23", "Planta XIII", "Props/plants/SM_Plants_Plant_23.glb", 430),
    row(indoor_plant(), "building_decor_ci_plant_24", "Planta XIV", "Props/plants/SM_Plants_Plant_24.glb", 440),
    row(indoor_plant(), "building_decor_ci_plant_25", "Planta XV", "Props/plants/SM_Plants_Plant_25.glb", 450),
    row(indoor_plant(), "building_decor_of_plant_01", "Planta oficina I", "Props/plants/office/Plant_01.glb", 460),
    row(indoor_plant(), "building_decor_of_plant_02", "Planta oficina II", "Props/plants/office/Plant_02.glb", 470),
    row(indoor_plant(), "building_decor_of_plant_03", "Planta oficina III", "Props/plants/office/Plant_03.glb", 480),
    row(indoor_plant(), "building_decor_of_plant_04", "Planta oficina IV", "Props/plants/office/Plant_04.glb", 490),
    row(indoor_plant(), "building_decor_of_plant_05", "Planta oficina V", "Props/plants/office/Plant_05.glb", 500),
    row(indoor_plant(), "building_decor_of_plant_06", "Planta oficina VI", "Props/plants/office/Plant_06.glb", 510),
    row(indoor_plant(), "building_decor_of_plant_07", "Planta oficina VII", "Props/plants/office/Plant_07.glb", 520),
    row(indoor_plant(), "building_decor_of_plant_08", "Planta oficina VIII", "Props/plants/office/Plant_08.glb", 530),
    row(indoor_plant(), "building_decor_of_vase_01", "Jarrón I", "Props/plants/office/Vase_01.glb", 560),
    row(indoor_plant(), "building_decor_of_vase_02", "Jarrón II", "Props/plants/office/Vase_02.glb", 600),
};
// clang-format on

// clang-format off
constexpr BuildingDef VEGETATION[] = {
    row(tuft(), "building_decor_veg_grass_01", "Grama I", "assets/On_build/decoration/vegetation/Grass_01.glb", 175),
    row(tuft(), "building_decor_veg_grass_02", "Grama II", "assets/On_build/decoration/vegetation/Grass_02.glb", 185),
    row(tuft(), "building_decor_veg_grass_03", "Grama III", "assets/On_build/decoration/vegetation/Grass_03.glb", 190),
    row(tuft(), "building_decor_veg_grass_03w", "Grama III (viento)", "assets/On_build/decoration/vegetation/grass_03.2.glb", 200),
    row(herb(), "building_decor_veg_herb_01", "Hierba I", "assets/On_build/decoration/vegetation/Plant_01.glb", 220),
    row(herb(), "building_decor_veg_herb_02", "Hierba II", "assets/On_build/decoration/vegetation/Plant_02.glb", 225),
    row(herb(), "building_decor_veg_herb_03", "Hierba III", "assets/On_build/decoration/vegetation/Plant_03.glb", 230),
    row(herb(), "building_decor_veg_herb_04", "Hierba IV", "assets/On_build/decoration/vegetation/Plant_04.glb", 240),
    row(herb(), "building_decor_veg_herb_04b", "Hierba IV-B", "assets/On_build/decoration/vegetation/Plant_04.2.glb", 250),
    row(herb(), "building_decor_veg_herb_05", "Hierba V", "assets/On_build/decoration/vegetation/Plant_05.glb", 255),
    row(herb(), "building_decor_veg_herb_05b", "Hierba V-B", "assets/On_build/decoration/vegetation/Plant_05.2.glb", 260),
    row(herb(), "building_decor_veg_herb_09", "Hierba IX", "assets/On_build/decoration/vegetation/Plant_09.glb", 265),
    row(herb(), "building_decor_veg_herb_09b", "Hierba IX-B", "assets/On_build/decoration/vegetation/Plant_09.2.glb", 270),
    row(herb(), "building_decor_veg_herb_10", "Hierba X", "assets/On_build/decoration/vegetation/Plant_10.glb", 275),
    row(herb(), "building_decor_veg_herb_10b", "Hierba X-B", "assets/On_build/decoration/vegetation/Plant_10.2.glb", 280),
    row(herb(), "building_decor_veg_herb_11", "Hierba XI", "assets/On_build/decoration/vegetation/Plant_11.glb", 285),
    row(herb(), "building_decor_veg_herb_12", "Hierba XII", "assets/On_build/decoration/vegetation/Plant_12.glb", 290),
    row(herb(), "building_decor_veg_flower_01", "Flor I", "assets/On_build/decoration/vegetation/Flower_01.glb", 240),
    row(herb(), "building_decor_veg_flower_02", "Flor II", "assets/On_build/decoration/vegetation/Flower_02.glb", 250),
    row(herb(), "building_decor_veg_flower_03", "Flor III", "assets/On_build/decoration/vegetation/Flower_03.glb", 260),
    row(herb(), "building_decor_veg_flower_04", "Flor IV", "assets/On_build/decoration/vegetation/Flower_04.glb", 270),
    row(herb(), "building_decor_veg_flower_05", "Flor V", "assets/On_build/decoration/vegetation/Flower_05.glb", 280),
    row(herb(), "building_decor_veg_flower_06", "Flor VI", "assets/On_build/decoration/vegetation/Flower_06.glb", 290),
    row(flower_pot(), "building_decor_veg_pot_01", "Maceta I", "assets/On_build/decoration/vegetation/FlowerPot_01.glb", 320),
    row(flower_pot(), "building_decor_veg_pot_02", "Maceta II", "assets/On_build/decoration/vegetation/FlowerPot_02.glb", 330),
    row(flower_pot(), "building_decor_veg_pot_03", "Maceta III", "assets/On_build/decoration/vegetation/FlowerPot_03.glb", 340),
    row(flower_pot(), "building_decor_veg_pot_04", "Maceta IV", "assets/On_build/decoration/vegetation/FlowerPot_04.glb", 350),
    row(flower_pot(), "building_decor_veg_pot_05", "Maceta V", "assets/On_build/decoration/vegetation/FlowerPot_05.glb", 360),
    row(flower_pot(), "building_decor_veg_pot_06", "Maceta VI", "assets/On_build/decoration/vegetation/FlowerPot_06.glb", 370),
    row(flower_pot(), "building_decor_veg_pot_07", "Maceta VII", "assets/On_build/decoration/vegetation/FlowerPot_07.glb", 380),
    row(ivy(), "building_decor_veg_ivy_01", "Hiedra I", "assets/On_build/decoration/vegetation/Ivy_01.glb", 300),
    row(ivy(), "building_decor_veg_ivy_02", "Hiedra II", "assets/On_build/decoration/vegetation/Ivy_02.glb", 310),
    row(ivy(), "building_decor_veg_ivy_03", "Hiedra III", "assets/On_build/decoration/vegetation/Ivy_03.glb", 320),
    row(ivy(), "building_decor_veg_ivy_04", "Hiedra IV", "assets/On_build/decoration/vegetation/Ivy_04.glb", 330),
    row(ivy(), "building_decor_veg_ivy_05", "Hiedra V", "assets/On_build/decoration/vegetation/Ivy_05.glb", 340),
    row(ivy(), "building_decor_veg_ivy_06", "Hiedra VI", "assets/On_build/decoration/vegetation/Ivy_06.glb", 350),
    row(herb(), "building_decor_veg_mush_01", "Seta I", "assets/On_build/decoration/vegetation/Mushroom_01.glb", 200),
    row(herb(), "building_decor_veg_mush_02", "Seta II", "assets/On_build/decoration/vegetation/Mushroom_02.glb", 210),
    row(herb(), "building_decor_veg_mush_03", "Seta III", "assets/On_build/decoration/vegetation/Mushroom_03.glb", 220),
    row(herb(), "building_decor_veg_mush_04", "Seta IV", "assets/On_build/decoration/vegetation/Mushroom_04.glb", 230),
    row(herb(), "building_decor_veg_mush_05", "Seta V", "assets/On_build/decoration/vegetation/Mushroom_05.glb", 240),
    row(herb(), "building_decor_veg_mush_06", "Seta VI", "assets/On_build/decoration/vegetation/Mushroom_06.glb", 250),
    row(bush(), "building_decor_veg_t_bush", "Arbusto", "assets/models/decor/vegetation/bush.glb", 380),
    row(bush(), "building_decor_veg_t_flower_bush", "Arbusto con flores", "assets/models/decor/vegetation/flower_bush.glb", 420),
    row(bush(), "building_decor_veg_t_spherical", "Arbusto redondo", "assets/models/decor/vegetation/spherical_bush.glb", 400),
    row(shrub(), "building_decor_veg_t_fern", "Helecho", "assets/models/decor/vegetation/fern.glb", 300),
    row(shrub(), "building_decor_veg_t_flowering", "Planta florida", "assets/models/decor/vegetation/flowering_plant.glb", 340),
    row(shrub(), "building_decor_veg_t_leaf", "Planta de hoja", "assets/models/decor/vegetation/plant_leaf.glb", 320),
    row(shrub(), "building_decor_veg_t_grass_new", "Grama nueva", "assets/models/decor/vegetation/grass_new.glb", 200),
    row(shrub(), "building_decor_veg_t_grass_tuft", "Mata de grama", "assets/models/decor/vegetation/grass_tuft.glb", 210),
    row(shrub(), "building_decor_veg_t_bamboo_01", "Bambú I", "assets/models/decor/vegetation/bamboo_01.glb", 480),
    row(shrub(), "building_decor_veg_t_bamboo_02", "Bambú II", "assets/models/decor/vegetation/bamboo_02.glb", 520),
};
// clang-format on
}  // namespace

namespace building_tables {

// The tables have internal linkage, so these functions are how other files reach them. The span
// takes its length from the array, so a new row needs no count to be updated, and it stays valid
// for the whole run because the array is static. Despite the name, this table also holds kitchen
// pieces, crafting stations and fridges.
std::span<const BuildingDef> farm_props() { return FARM_PROPS; }
// Its rows carry ordinary categories such as paths or market, and no field set here marks them as
// fantasy. Membership in this table, apart from the spelling of the id, is what sets them apart,
// so moving a row to another table loses that.
std::span<const BuildingDef> fantasy() { return FANTASY; }
// Not every bed: two more stand in the fantasy table. All of them come from the bed shape, so that
// is the place for a change meant for all.
std::span<const BuildingDef> beds() { return BEDS; }
// The first two models need a scale of 70 and their own extents of 0.55, set in their rows. The
// others keep the default scale, so copying a row as a template means checking which kind of model
// it is.
std::span<const BuildingDef> rocks() { return ROCKS; }
// Every row uses indoor_plant without an override, so the shape alone decides how all of them
// behave, vases included.
std::span<const BuildingDef> indoor_plants() { return INDOOR_PLANTS; }
// This has the same name as the shape above but lives in another namespace and takes no arguments,
// so the two do not clash. The model paths of this table start at assets/, unlike the shorter ones
// of the other tables, and a new row should follow the form used by its neighbours.
std::span<const BuildingDef> vegetation() { return VEGETATION; }

}  // namespace building_tables
