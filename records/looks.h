// How a player looks. An empty id says nothing about its field; rules/appearance.h has the choices.
#pragma once

#include "base/fields.h"

enum class Gender : uint8_t { unknown, male, female };
TB_CHOICES(Gender, "", "male", "female")

struct Appearance {
    Id skin, face, hair_id, hair_color, shirt_tint, pants_tint;
    bool operator==(const Appearance&) const = default;
};
TB_RECORD(Appearance);

struct EquippedGear {
    Id helmet, shirt, gloves, pants, shoes;
    Id tool;  // in the hand
    bool operator==(const EquippedGear&) const = default;
};
TB_RECORD(EquippedGear);
