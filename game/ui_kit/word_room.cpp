/*
 * Finds out whether words at a place in the world would overlap others in the camera's picture,
 * and how far to raise them if so. Texts and panels become rectangles divided by their distance,
 * so that near and far ones compare directly. The constructor fills the list from the groups;
 * take() and take_above() test against it and add what they place, so whoever asks first keeps his
 * spot.
 */
#include "game/ui_kit/word_room.h"

#include "engine/gui/gui.h"
#include "engine/render/camera3d.h"
#include "engine/render/signs.h"
#include "engine/scene/scene_tree.h"

#include <algorithm>
#include <cmath>

constexpr float NEAREST_M = 0.3f, GAP = 0.004f;  // as a part of the distance

Vec2 size_of_words(const Label3D& words) { return Vec2(words.bounds().size()) * glm::length(Vec3(words.world_matrix()[0])); }

WordRoom::WordRoom(SceneTree& tree, const Camera3D& eye, std::initializer_list<Id> groups) : _to_eye(eye.view_matrix()), _up(eye.up()) {
    for (const Id group : groups)
        for (const Node* node : tree.group(group)) {
            if (const auto* panel = dynamic_cast<const Control*>(node)) take_panel(*panel, eye);
            const auto* words = dynamic_cast<const Label3D*>(node);
            const Vec2 size = words && words->shown() ? size_of_words(*words) : Vec2(0);
            if (size.y <= 0) continue;
            const float far_m = words->settings().far_m;  // 0: as far as one sees
            const Seen there = seen(words->world_position() - _up * (size.y / 2), size);
            if (there.away > NEAREST_M && (far_m == 0 || there.away < far_m)) _taken.push_back(there);
        }
}

void WordRoom::take_panel(const Control& panel, const Camera3D& eye) {
    const Gui* gui = panel.tree()->service<Gui>();
    if (!gui || !panel.shown_on_screen()) return;
    const Vec2 middle = gui->size() / 2.0f;
    // Turns pixels into the measure that seen() gives: with an angle of 90 degrees and a screen
    // 1080 high, a pixel is 1/540 and the top edge lies at 1. Screen y runs down, so low and high
    // are turned round below.
    const float unit = std::tan(eye.angle / 2) / middle.y;
    const Rect at = panel.screen_rect();
    _taken.push_back({(at.x + at.w / 2 - middle.x) * unit, at.w * unit, (middle.y - at.y - at.h) * unit, (middle.y - at.y) * unit, 1});
}

WordRoom::Seen WordRoom::seen(const Vec3& foot, const Vec2& size_m) const {
    const Vec3 at = transform_point(_to_eye, foot);
    const float away = -at.z, low = at.y / away;
    return {at.x / away, size_m.x / away, low, low + size_m.y / away, away};
}

bool WordRoom::Seen::covers(const Seen& other) const {
    return std::fabs(x - other.x) < (wide + other.wide) / 2 && low < other.high + GAP && other.low < high + GAP;
}

bool WordRoom::take(const Vec3& middle, const Vec2& size_m) {
    const Seen words = seen(middle - _up * (size_m.y / 2), size_m);
    if (words.away < NEAREST_M) return true;  // nobody sees them
    if (std::any_of(_taken.begin(), _taken.end(), [&](const Seen& other) { return words.covers(other); })) return false;
    _taken.push_back(words);
    return true;
}

// Lifts the words over each one they overlap until none is left. With low 0.10, high 0.14 and
// another that reaches up to 0.12, low becomes 0.124; at 10 m that gives 0.24 m.
float WordRoom::take_above(const Vec3& foot, const Vec2& size_m) {
    Seen words = seen(foot, size_m);
    if (words.away < NEAREST_M) return 0;
    const float from = words.low;
    for (size_t i = 0; i < _taken.size(); ++i)
        if (words.covers(_taken[i])) {
            const float low = _taken[i].high + GAP;  // to the last bit what covers() asks for
            words.high += low - words.low;
            words.low = low;
            // The loop's ++i wraps this to 0, so all are tested again. It ends because low rises
            // with each hit.
            i = static_cast<size_t>(-1);  // perhaps into another one
        }
    _taken.push_back(words);
    return (words.low - from) * words.away;
}
