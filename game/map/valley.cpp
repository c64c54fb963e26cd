/*
 * Gives the maps their shared geometry: named places, the player's position and heading on the
 * ground, and the turn from ground to map directions. It also places names and draws the player's
 * arrow.
 */
#include "game/map/valley.h"

#include "engine/gui/painter.h"
#include "game/player/local_player.h"
#include "game/ui_kit/widgets.h"
#include "rules/map.h"

namespace {
constexpr float QUARTER = MC::RING_INNER + 2.5f * MC::CELL_PITCH;  // the middle of a quarter's fields
}

// As +x is west, the north-western quarter has both coordinates positive. The world map pairs its
// labels with these by index.
const std::array<valley::Place, 7> valley::PLACES{{
    {"ui.map.poi.town", {0, 0}},
    {"ui.map.poi.nw", {QUARTER, QUARTER}},
    {"ui.map.poi.ne", {-QUARTER, QUARTER}},
    {"ui.map.poi.sw", {QUARTER, -QUARTER}},
    {"ui.map.poi.se", {-QUARTER, -QUARTER}},
    {"ui.map.poi.lake", MC::LAKE_CENTER},
    {"ui.map.poi.mines", {-1300, -670}},
}};

const valley::Place& valley::nearest_place(Vec2 point) {
    return *std::min_element(PLACES.begin(), PLACES.end(),
                             [&](const Place& a, const Place& b) { return glm::distance(a.at, point) < glm::distance(b.at, point); });
}

valley::Seen valley::player_now(const Node* from) {
    const LocalPlayer* player = LocalPlayer::of(from);
    if (!player) return {};
    const Vec3 at = player->world_position();
    Vec3 way = player->is_driving() ? player->ahead() : player->camera().forward();
    // Looking straight down leaves no direction on the ground, and normalizing a zero vector would
    // give NaN.
    if (way.x * way.x + way.z * way.z < 0.0001f) way = player->ahead();  // straight down
    return {{at.x, at.z}, glm::normalize(Vec2(way.x, way.z))};
}

Vec2 valley::on_map(Vec2 from_middle, Vec2 way) {
    // With way {0, 1}, right is {-1, 0}: a point at (-100, 50) lands at {100, -50}, right and up,
    // since y grows downward.
    const Vec2 right{-way.y, way.x};
    return {glm::dot(from_middle, right), -glm::dot(from_middle, way)};
}

Label* valley::add_name(Control& map, Text text, float size) {
    Label* label = add_label(map, std::move(text), 14, {0.98f, 0.94f, 0.78f, 0.95f});
    label->set_font_size(size);
    label->set_face(FontFace::bold);
    label->set_outline(UIT::black(0.85f), 2);
    return label;
}

void valley::center(Control& what, Vec2 middle) {
    const Vec2 size = what.min_size(), corner = glm::round(middle - size / 2.0f);
    what.place({corner.x, corner.y, size.x, size.y});
}

Vec2 valley::clear_of(Vec2 marker, float marker_size, Vec2 name, Vec2 name_size) {
    // A marker of 30 and a name of 80 by 20 need 55 across or 25 down between their middles. With
    // less in both, the name goes 25 above the marker and keeps its x.
    const Vec2 apart = glm::abs(name - marker), least = (name_size + marker_size) / 2.0f;
    return apart.x >= least.x || apart.y >= least.y ? name : Vec2(name.x, marker.y - least.y);
}

MapMarker::MapMarker(float size) : Control("Marker") { set_min_size(Vec2(size)); }

void MapMarker::point(float radians) {
    // Measured from the last drawn turn, so slow turning adds up and is drawn in the end.
    if (std::fabs(radians - _turn) < 0.01f) return;
    _turn = radians;
    redraw();
}

void MapMarker::draw(Painter& painter) {
    const Vec2 middle = own_size() / 2.0f;
    // The arrow is laid out on a grid 22 wide, whatever the control's size.
    const float unit = own_size().x / 22;
    const auto turned = [&](float x, float y) {
        return middle + unit * Vec2(x * std::cos(_turn) - y * std::sin(_turn), x * std::sin(_turn) + y * std::cos(_turn));
    };
    painter.polygon({turned(0, -11), turned(9, 10), turned(0, 5.5f), turned(-9, 10)}, UIT::black(0.6f));
    painter.polygon({turned(0, -8.5f), turned(6.7f, 7.6f), turned(0, 4), turned(-6.7f, 7.6f)}, {0.35f, 0.95f, 0.52f});
}
