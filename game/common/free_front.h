// What stands free before a house - a post, an awning, a porch, the gable over an open front - is a part of its model whose
// name begins with "Fades": the house stays, and these let the player shine through.
#pragma once

#include "engine/render/model_instance.h"

inline bool stands_before(const ModelPart& part) { return part.name.starts_with("Fades"); }

inline void let_front_give_way(ModelInstance& house) {
    for (int part = 0; part < house.part_count(); ++part) {
        if (!stands_before(house.model()->parts[part])) continue;
        DrawSettings how = house.settings(part);
        how.gives_way = true;
        house.set_settings(how, part);
    }
}
