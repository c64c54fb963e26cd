/*
 * Tells the model of the cap by the end of its path, and gives its place on the tower from a table
 * fitted by eye, with usual values for what the table lacks.
 */
#include "game/buildings/windmill_cap.h"

#include "base/fitted.h"

bool WindmillCap::is_cap_path(std::string_view path) { return path.ends_with("Windmill_02.glb"); }

Transform WindmillCap::place() {
    const FittedTable table = fitted_table(PATH);
    const Vec3 usually(0, 6.5f, 0), scale(static_cast<float>((*table)["scale"].number(1)));
    // A scale that is no finite number drops the whole entry, its position and turn included.
    if (!finite(scale)) return {.position = usually};
    return {table->has("pos") ? fitted_vector((*table)["pos"]) : usually, fitted_turn((*table)["rot_deg"]), scale};
}
