// Skin, face, hair and cloth colours that a player chooses from, what a change costs, and how looks from outside
// are cleaned: whatever a look holds, a figure can be built of the cleaned one.
#pragma once

#include "base/color.h"
#include "base/text.h"
#include "records/looks.h"

#include <array>
#include <span>
#include <vector>

namespace AppearanceCatalog {

// One of the six fields of a look, with its prices and what there is to choose.
struct Choice {
    IdName id;
};
struct Field {
    Id Appearance::*member;
    const char* name;  // as it is sent: "hair_color"
    int price;         // gold, of changing it
    Id standard;
    std::span<const Choice> choices;  // in the order in which they are offered
};
std::span<const Field> fields();

Appearance defaults();
// Replaces whatever is empty or unknown by its default.
Appearance sanitize(const Appearance& raw);
// The patch over the base; an empty id of the patch changes nothing.
Appearance merge(const Appearance& base, const Appearance& patch);

// Multipliers of the figure's own textures: some go above 1.
Color skin_color(Id skin);
Color hair_color(Id color);
Color cloth_tint(Id tint);

// Paths in the packaged data. Only the male body wears a face and a detail texture.
const char* face_path(Id face);
const char* hair_path(Id hair, Gender gender = Gender::male);
const char* hair_detail_tex(Id hair);  // "" for most
// Where the hair sits on its head, in metres.
Vec3 hair_offset(Id hair, Gender gender = Gender::male);

struct ChangeLine {
    const Field* field;
    Text name;
    int price;
};
std::vector<ChangeLine> change_lines(const Appearance& from, const Appearance& to);
int change_cost(const Appearance& from, const Appearance& to);

// A look in the clothes shop.
struct ShopRow {
    Id row;  // "hair_long"
    Text name, desc;
    int price;
    const Field* field;
    Id value;  // what the field becomes
};
std::vector<ShopRow> shop_entries();

}  // namespace AppearanceCatalog
