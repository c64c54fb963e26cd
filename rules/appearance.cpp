/*
 * Turns the ids of a look into colours, model paths and offsets, and prices the step from one look
 * to another. FIELDS drives the rules: its member pointers let sanitize, merge and change_lines
 * walk over a look without naming its fields, and shop_entries lists the same rows. What a choice
 * looks like stands in separate tables, searched by id. Looks are cleaned before they are compared
 * or priced, while the lookups of colours and paths cope with an unknown id by themselves.
 */
#include "rules/appearance.h"

#include "rules/id_table.h"

namespace AppearanceCatalog {
namespace {

// clang-format off
constexpr Choice SKINS[] = {
    {"fair"}, {"tan"}, {"warm"}, {"olive"}, {"deep"}, {"ebony"},
};
// clang-format on
// clang-format off
constexpr Choice FACES[] = {
    {"face_1"}, {"face_2"}, {"face_3"},
};
// clang-format on
// clang-format off
constexpr Choice HAIRS[] = {
    {"simple"}, {"long"}, {"buzzed"}, {"wave"},
};
// clang-format on
// clang-format off
constexpr Choice HAIR_COLORS[] = {
    {"black"}, {"brown"}, {"light_brown"}, {"blonde"}, {"platinum"}, {"red"}, {"auburn"}, {"gray"}, {"white"},
    {"pink"}, {"blue"}, {"green"}, {"purple"},
};
// clang-format on
// clang-format off
constexpr Choice CLOTH_TINTS[] = {
    {"none"}, {"white"}, {"red"}, {"orange"}, {"yellow"}, {"blue"}, {"navy"}, {"cyan"}, {"green"}, {"purple"},
    {"pink"}, {"brown"}, {"gray"}, {"black"},
};
// clang-format on

// clang-format off
constexpr Field FIELDS[] = {
    {&Appearance::skin, "skin", 5, id("tan"), SKINS},
    {&Appearance::face, "face", 5, id("face_1"), FACES},
    {&Appearance::hair_id, "hair_id", 7, id("simple"), HAIRS},
    {&Appearance::hair_color, "hair_color", 7, id("brown"), HAIR_COLORS},
    {&Appearance::shirt_tint, "shirt_tint", 10, id("none"), CLOTH_TINTS},
    {&Appearance::pants_tint, "pants_tint", 10, id("none"), CLOTH_TINTS},
};
// clang-format on

struct Tint {
    IdName id;
    Color color;
};
// clang-format off
constexpr Tint SKIN_COLORS[] = {
    {"fair", {1.18f, 1.08f, 1.02f}},
    {"tan", {1.0f, 0.94f, 0.88f}},
    {"warm", {0.88f, 0.68f, 0.52f}},
    {"olive", {0.78f, 0.72f, 0.52f}},
    {"deep", {0.52f, 0.36f, 0.28f}},
    {"ebony", {0.32f, 0.22f, 0.18f}},
};
// clang-format on
// clang-format off
constexpr Tint HAIR_TINTS[] = {
    {"black", {0.08f, 0.07f, 0.06f}},
    {"brown", {0.22f, 0.14f, 0.08f}},
    {"light_brown", {0.42f, 0.28f, 0.16f}},
    {"blonde", {0.88f, 0.74f, 0.42f}},
    {"platinum", {0.92f, 0.9f, 0.82f}},
    {"red", {0.58f, 0.22f, 0.12f}},
    {"auburn", {0.48f, 0.2f, 0.1f}},
    {"gray", {0.58f, 0.58f, 0.6f}},
    {"white", {0.92f, 0.92f, 0.94f}},
    {"pink", {0.95f, 0.45f, 0.7f}},
    {"blue", {0.28f, 0.42f, 0.95f}},
    {"green", {0.28f, 0.72f, 0.38f}},
    {"purple", {0.55f, 0.32f, 0.85f}},
};
// clang-format on
// clang-format off
constexpr Tint CLOTH_COLORS[] = {
    {"none", {1.0f, 1.0f, 1.0f}},
    {"white", {1.2f, 1.18f, 1.12f}},
    {"red", {1.2f, 0.32f, 0.28f}},
    {"orange", {1.15f, 0.55f, 0.22f}},
    {"yellow", {1.15f, 1.0f, 0.28f}},
    {"blue", {0.32f, 0.48f, 1.15f}},
    {"navy", {0.22f, 0.28f, 0.55f}},
    {"cyan", {0.28f, 0.85f, 0.95f}},
    {"green", {0.38f, 0.9f, 0.42f}},
    {"purple", {0.62f, 0.35f, 0.95f}},
    {"pink", {1.1f, 0.45f, 0.7f}},
    {"brown", {0.55f, 0.35f, 0.22f}},
    {"gray", {0.55f, 0.55f, 0.58f}},
    {"black", {0.32f, 0.32f, 0.35f}},
};
// clang-format on

struct Face {
    IdName id;
    const char* path;
};
// clang-format off
constexpr Face FACE_PATHS[] = {
    {"face_1", "assets/models/player/human_male_face_1.jpg"},
    {"face_2", "assets/models/player/human_male_face_2.jpg"},
    {"face_3", "assets/models/player/human_male_face_3.jpg"},
};
// clang-format on

struct Hair {
    IdName id;
    const char* male;
    const char* female;
    Vec3 female_offset;
    const char* detail = "";
};
// clang-format off
constexpr Hair HAIR_MODELS[] = {
    {"simple", "assets/models/player/hair/hair_simple.glb",
     "assets/models/player/velmora_base/hairstyles/Hair_SimpleParted.glb", {0.0f, -0.025f, -0.02f}},
    {"long", "assets/models/player/hair/hair_long.glb",
     "assets/models/player/velmora_base/hairstyles/Hair_Long.glb", {0.0f, 0.0f, 0.0f}},
    {"buzzed", "assets/models/player/hair/hair_buzzed.glb",
     "assets/models/player/velmora_base/hairstyles/Hair_Buzzed.glb", {0.0f, -0.025f, -0.02f}},
    {"wave", "assets/models/player/hair/hair_brown.glb",
     "assets/models/player/velmora_base/hairstyles/Hair_Long.glb", {0.0f, 0.0f, 0.0f}, "assets/models/player/hair/hair_brown_gray.jpg"},
};
// clang-format on

constexpr IdTable SKIN_BY_ID(SKIN_COLORS, &Tint::id);
constexpr IdTable HAIR_TINT_BY_ID(HAIR_TINTS, &Tint::id);
constexpr IdTable CLOTH_BY_ID(CLOTH_COLORS, &Tint::id);
constexpr IdTable FACE_BY_ID(FACE_PATHS, &Face::id);
constexpr IdTable HAIR_BY_ID(HAIR_MODELS, &Hair::id);
// The colour, face and hair tables repeat the ids of these lists, so registering the choices
// covers them. A choice added without a row in its table would be drawn like the standard one.
const RegisterIds NAMES[] = {
    {SKINS, &Choice::id}, {FACES, &Choice::id}, {HAIRS, &Choice::id}, {HAIR_COLORS, &Choice::id}, {CLOTH_TINTS, &Choice::id}};

// The row of the id, else that of the standard one.
template <class Table> const auto& row_of(const Table& table, Id id, Id standard) {
    // The standard id must have a row in the table, as its result is dereferenced without a test.
    const auto* row = table.find(id);
    return row ? *row : *table.find(standard);
}

// An id counts only for its own field: "navy" is offered for a shirt but not for hair.
bool offers(const Field& field, Id value) {
    for (const Choice& choice : field.choices)
        if (choice.id == value) return true;
    return false;
}

// How one field's choices are listed in the shop.
struct Group {
    // Keeps the rows of different fields apart where their choices share an id: "gray" becomes
    // "haircolor_gray", "shirt_tint_gray" and "pants_tint_gray".
    const char* row_prefix;
    const char* key_prefix;
    // Shirt and trousers take their colour names from the same keys, so a template has to say
    // which garment is meant.
    const char* template_key;  // "": the choice's name alone
    const char* desc_key;
};
// clang-format off
constexpr Group GROUPS[] = {
    {"skin_", "ui.appearance.skin.", "", "ui.appearance.desc.skin_tone"},
    {"face_", "ui.appearance.face.", "", "ui.appearance.desc.face"},
    {"hair_", "ui.appearance.hair.", "", "ui.appearance.desc.hair_style"},
    {"haircolor_", "ui.appearance.haircolor.", "", "ui.appearance.desc.hair_color"},
    {"shirt_tint_", "ui.appearance.cloth.", "ui.appearance.shop.shirt", "ui.appearance.desc.shirt_tint"},
    {"pants_tint_", "ui.appearance.cloth.", "ui.appearance.shop.pants", "ui.appearance.desc.pants_tint"},
};
// clang-format on
static_assert(std::size(GROUPS) == std::size(FIELDS));

}  // namespace

std::span<const Field> fields() { return FIELDS; }
// Whatever a fresh look lacks is filled in by sanitize, so the defaults are kept in one place, the
// standard column of FIELDS.
Appearance defaults() { return sanitize({}); }

// Each standard is itself among the choices of its field, so cleaning a look a second time changes
// nothing.
Appearance sanitize(const Appearance& raw) {
    Appearance clean = raw;
    for (const Field& field : FIELDS)
        if (!offers(field, raw.*field.member)) clean.*field.member = field.standard;
    return clean;
}

// The patch wins over the base before anything is checked. An unknown id in the patch therefore
// ends as the standard, not as the base's value: blonde hair patched with an id that is not
// offered turns brown.
Appearance merge(const Appearance& base, const Appearance& patch) {
    Appearance merged = base;
    for (const Field& field : FIELDS)
        if (patch.*field.member) merged.*field.member = patch.*field.member;
    return sanitize(merged);
}

Color skin_color(Id skin) { return row_of(SKIN_BY_ID, skin, id("tan")).color; }
Color hair_color(Id color) { return row_of(HAIR_TINT_BY_ID, color, id("brown")).color; }
Color cloth_tint(Id tint) { return row_of(CLOTH_BY_ID, tint, id("none")).color; }
const char* face_path(Id face) { return row_of(FACE_BY_ID, face, id("face_1")).path; }

// The two bodies fall back differently: an unknown hair gives the female the long model and the
// male the simple one. After sanitize this no longer matters, since an unknown hair has become
// "simple" for both.
const char* hair_path(Id hair, Gender gender) {
    return gender == Gender::female ? row_of(HAIR_BY_ID, hair, id("long")).female : row_of(HAIR_BY_ID, hair, id("simple")).male;
}

// Unlike the paths there is no standard row to fall back on: an unknown hair has no detail
// texture, like the rows that leave the column out.
const char* hair_detail_tex(Id hair) {
    const Hair* found = HAIR_BY_ID.find(hair);
    return found ? found->detail : "";
}

// The zero for an unknown hair matches hair_path, whose female fallback "long" has a zero offset
// as well.
Vec3 hair_offset(Id hair, Gender gender) {
    const Hair* found = HAIR_BY_ID.find(hair);
    return found && gender == Gender::female ? found->female_offset : Vec3(0);
}

std::vector<ChangeLine> change_lines(const Appearance& from, const Appearance& to) {
    // Both sides are cleaned first, so that replacing an empty or unknown id by its standard is
    // not charged: from an empty skin to "tan" gives no line.
    const Appearance before = sanitize(from), after = sanitize(to);
    std::vector<ChangeLine> lines;
    for (const Field& field : FIELDS)
        if (before.*field.member != after.*field.member)
            lines.push_back({&field, Text("ui.appearance.field." + std::string(field.name)), field.price});
    return lines;
}

// The price hangs on the field, not on the choice, and each changed field counts once. A new skin
// and a new hair style cost 5 + 7 = 12, a change of all six fields 44.
int change_cost(const Appearance& from, const Appearance& to) {
    int cost = 0;
    for (const ChangeLine& line : change_lines(from, to)) cost += line.price;
    return cost;
}

std::vector<ShopRow> shop_entries() {
    std::vector<ShopRow> rows;
    // Groups and fields are paired by position. The static_assert compares just their counts, so a
    // field that is moved or inserted needs its group at the same index.
    for (size_t i = 0; i < std::size(FIELDS); ++i) {
        const Group& group = GROUPS[i];
        for (const Choice& choice : FIELDS[i].choices) {
            const std::string value = choice.id.text;
            Text name(group.key_prefix + value);
            // The choice's name becomes the argument of the template, so the colour is translated
            // by itself and then set into the garment's phrase.
            if (*group.template_key) name = Text(group.template_key, {std::move(name)});
            // The row id serves the shop, the value goes into the look: row "hair_long" puts
            // "long" into hair_id. The price is the field's own, the same that change_lines
            // charges.
            rows.push_back({Id::of(group.row_prefix + value), std::move(name), group.desc_key, FIELDS[i].price, &FIELDS[i], choice.id});
        }
    }
    return rows;
}

}  // namespace AppearanceCatalog
