/*
 * Measures the time from one frame to the next and logs a line when it exceeds 40 ms, with the
 * scene tree's timings, the drawing cost and the player's position. Lines are at least 800 ms
 * apart, so a run of slow frames doesn't flood the log.
 */
#include "game/program_services/frame_diag.h"

#include "base/log.h"
#include "base/text.h"
#include "base/time.h"
#include "engine/scene/node3d.h"
#include "engine/scene/scene_tree.h"

#include <algorithm>

namespace {

constexpr int64_t STALL_US = 40000;
constexpr int64_t COOLDOWN_MS = 800;

}  // namespace

FrameDiag::FrameDiag(Callback<DrawCost()> draw_cost)
    : Node("FrameDiag"), _draw_cost(std::move(draw_cost)), _frame_at_us(time_us()), _second_at_us(_frame_at_us) {
    set_mode(NodeMode::always);
    run_frames();
}

void FrameDiag::frame(float) {
    const int64_t now = time_us();
    const int64_t frame_us = now - _frame_at_us;
    _frame_at_us = now;
    ++_frames;
    if (now - _second_at_us >= 1000000) {
        // Divides by the time really passed, which is a little over a second: 57 frames in
        // 1,040,000 us give 54.
        _fps = static_cast<int>(_frames * 1000000ll / (now - _second_at_us));
        _frames = 0;
        _second_at_us = now;
    }
    if (frame_us <= STALL_US) return;
    const int64_t now_ms = now / 1000;
    // Zero means that no line was written yet, which is why the time stored below is at least 1.
    if (_line_at_ms != 0 && now_ms - _line_at_ms < COOLDOWN_MS) return;
    _line_at_ms = std::max<int64_t>(now_ms, 1);
    write_line(frame_us);
}

void FrameDiag::write_line(int64_t frame_us) {
    const SceneTree::Times& times = tree()->times();
    const DrawCost drawn = _draw_cost ? _draw_cost() : DrawCost();
    const Node3D* player = tree()->first<Node3D>(id("player"));
    // Without a player the line shows the origin.
    const Vec3 at = player ? player->world_position() : Vec3(0);
    // The planning is a part of the picture.
    last_line = format_text(
        "[frame-diag] stall=%dus net=%dms phys=%dms proc=%dms layout=%dms picture=%dms plan=%dms objs=%d fps=%d pos=(%s, %s, %s)",
        {frame_us, static_cast<int>(times.input_ms), static_cast<int>(times.steps_ms), static_cast<int>(times.frame_ms),
         static_cast<int>(times.layout_ms), static_cast<int>(times.picture_ms), static_cast<int>(drawn.setup_ms), drawn.objects, _fps, at.x,
         at.y, at.z});
    log_info("%s", last_line.c_str());
}
