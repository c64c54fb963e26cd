// Aiming at a place of one's own plot, as a hand does it: it turns the view until the place is in it and puts the
// pointer there.
#include "base/text.h"
#include "engine/gui/gui.h"
#include "engine/render/camera3d.h"
#include "rules/plot_grid.h"
#include "tools/drive/script.h"

// Works by trial: each round looks where the target falls on the screen, then either puts the
// pointer there or turns the view a little and lets the game run. It gives up after 60 rounds, 15
// s at 0.25 s each.
std::string Drive::aim(const Command& c) {
    double x = 0, y = 0, height = PBC::PLOT_SURFACE_Y;
    // Without a guide's place, "guide" fails as a number below and ends in "which cell?".
    const auto guide = c.words[1] == "guide" ? player().guide_place() : std::nullopt;
    if (!guide && (c.words.size() < 3 || !parse_number(c.words[1], x) || !parse_number(c.words[2], y))) return "which cell?";
    if (c.words.size() > 3 && !parse_number(c.words[3], height)) return "how high?";
    const int slot = player().net().my_slot();
    if (slot < 0) return "there is no own plot";
    const Vec3 corner = PBC::cell_to_local(0, 0);
    const Vec3 target = guide ? *guide
                              : player().net().plot_origin(slot) +
            Vec3(corner.x + static_cast<float>(x) * PBC::CELL_SIZE, static_cast<float>(height),
                 corner.z + static_cast<float>(y) * PBC::CELL_SIZE);
    const Vec2 size(player().client().window().size());
    const Gui& gui = player().client().gui();
    for (int round = 0; round < 60; ++round) {
        const Camera3D* camera = Camera3D::current_of(player().client().tree());
        if (!camera) return "there is no view";
        const Vec2 at = camera->to_screen(target, size) / size;
        const bool ahead = !camera->behind(target), in_view = ahead && at.x > 0.03f && at.x < 0.97f && at.y > 0.03f && at.y < 0.97f;
        // A control in front would take the pointer, so the view turns on until the spot is free.
        if (in_view && !gui.control_at(at * gui.size())) {
            player().move_pointer(at * size);
            run_for(0.1);
            return "";
        }
        // Toward the middle of the view, where no window is.
        const Vec3 way = target - camera->world_position();
        // The remainder picks the shorter way round: 350 degrees become -10.
        const float off = std::remainder(MC::compass_deg(way) - MC::compass_deg(camera->forward()), 360.0f);
        // Behind the camera the height on the screen means nothing, so it only turns sideways.
        const float up = !ahead || std::fabs(at.y - 0.45f) < 0.1f ? 0 : at.y < 0.45f ? 4.0f : -4.0f;
        player().turn({clamp(off, -30.0f, 30.0f), up});
        run_for(0.25);
    }
    return "it can't be brought into view from here";
}
