// What players wear: the pieces of the five slots, whom each is offered to, and how a piece that is not made for
// the skeleton hangs on it. Dressing a figure is the figure's business.
#pragma once

#include "base/color.h"
#include "base/text.h"
#include "records/looks.h"

#include <span>
#include <vector>

enum class GearSlot : uint8_t { helmet, shirt, gloves, pants, shoes };

namespace ClothingCatalog {

struct GearDef {
    IdName gear;
    GearSlot slot;
    Gender gender;  // unknown: made for nobody in particular, worn by the female body
    int price;
    Color color;                    // of its tint, and of the box that stands in for a missing model
    const char* model = "";         // paths in the packaged data
    const char* model_female = "";  // worn by the female body instead
    bool keep_material = false;     // the model's own colours instead of the tint
    const char* albedo = "";        // replaces the model's colour texture
    Vec3 box{1, 1, 1};              // proportions of the stand-in
};

// How a piece hangs on the skeleton; centimetres.
struct SlotFit {
    GearSlot slot;
    const char* name;  // as it is sent: "helmet"
    std::span<const char* const> bones;
    Vec3 offset;
    Vec3 stretch;
    float height;            // that the piece is scaled to
    Id EquippedGear::*worn;  // its place in a loadout
};
std::span<const SlotFit> slots();                  // in the order of GearSlot
const char* bone_fallback(std::string_view bone);  // what stands in for a bone that a skeleton lacks; "" for none

std::span<const GearDef> all();
const GearDef* get_def(Id gear);  // nullptr: nothing to wear
int price(Id gear);               // 0 for what is free or unknown
Text display_name(Id gear);
Text slot_label(GearSlot slot);
bool is_free_default(Id gear);  // the starter clothes, which everybody owns

std::vector<Id> items_for_slot(GearSlot slot, Gender gender);  // sorted by id
// Takes off what the body cannot wear. The tool stays.
EquippedGear sanitize_loadout(const EquippedGear& loadout, Gender gender);

}  // namespace ClothingCatalog
