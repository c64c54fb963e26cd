/*
 * Shows the whole valley in a window, north up, with the player, pins for task, home and vehicles,
 * and the names of places. While it is open, a task lays everything out anew each frame from two
 * values, the ground point in the middle and the metres a unit stands for; a drag changes the
 * middle and leaves the rest to the next frame. Player, pins and names claim their room in that
 * order in one list of rectangles, so the later ones give way. The picture is held only while the
 * window is open.
 */
#include "game/map/world_map_view.h"

#include "base/flat.h"
#include "engine/gui/painter.h"
#include "engine/gui/shapes.h"
#include "game/common/driving.h"
#include "game/common/session_service.h"
#include "game/map/valley.h"
#include "game/ui_kit/icon_catalog.h"
#include "game/ui_kit/widgets.h"
#include "rules/map.h"
#include "session/game_net.h"
#include "session/vehicles.h"

#include <algorithm>

namespace {

constexpr const char* PICTURE = "assets/terrain/valley_map.png";
// WORLD_M is the side of the square picture, HEIGHT_M and ACROSS_M the least that must fit on the
// screen, FARTHEST_M how far a hand may move the middle from the town.
constexpr float WORLD_M = 4096, HEIGHT_M = 2300, ACROSS_M = 2800, FARTHEST_M = 280;
constexpr float WHOLE_SCREEN = 10000, MARKER = 30;
constexpr Color MEADOW{0.5f, 0.64f, 0.34f};   // until the picture is there
constexpr Color BEYOND{0.19f, 0.27f, 0.14f};  // a wide screen shows more than the valley
constexpr int LINES = 8;                      // so many half lines a name moves at most

Rect around(Vec2 middle, float side) { return {middle.x - side / 2, middle.y - side / 2, side, side}; }

bool is_free(const std::vector<Rect>& taken, const Rect& rect) {
    return std::none_of(taken.begin(), taken.end(), [&](const Rect& other) { return !other.intersection(rect).empty(); });
}

// A pin that would cover the player, who is the first, or another pin stands beside its place, on its own side of him, and
// leaves enough of its thread to be seen.
Vec2 find_side(std::vector<Rect>& taken, Vec2 place, float side) {
    const Rect& player = taken.front();
    const Vec2 away = place - Vec2(player.x + player.w / 2, player.y + player.h / 2);
    // Starts in the direction away from the player. A pin that lies on him has no clear direction
    // and starts upward, which is -PI / 2 as y grows downward.
    const float first = glm::length(away) > player.w / 2 ? std::atan2(away.y, away.x) : -PI / 2, thread = side / 3;
    for (int ring = 0; ring < 9; ++ring)
        for (int turn = 0; turn < (ring ? 8 : 1); ++turn) {
            // Turns fan out to both sides of the first angle: 0, -45, 45, -90, 90, -135, 135 and
            // -180 degrees. Ring 0 is the place itself and needs one try.
            const float angle = first + static_cast<float>(turn % 2 ? -(turn + 1) / 2 : turn / 2) * PI / 4;
            const Vec2 middle = place + static_cast<float>(ring) * thread * Vec2(std::cos(angle), std::sin(angle));
            // Away from its place a pin is tested with a margin, so a gap stays beside it, but it
            // claims its bare size.
            if (!is_free(taken, around(middle, ring ? side + thread : side))) continue;
            taken.push_back(around(middle, side));
            return middle;
        }
    // After eight full rings it stays on its place and may cover something.
    taken.push_back(around(place, side));
    return place;
}

// What would cover the player, a pin or another name goes above or below, no further than it must.
Vec2 find_room(std::vector<Rect>& taken, Vec2 name, Vec2 size) {
    Rect rect;
    for (int step = 0; step < 2 * LINES; ++step) {
        // For a height of 20 the steps are 0, -10, 10, -20, 20 and so on, up to 80 above. If none
        // is free, the last one tried is kept, so the name may overlap.
        const float off = static_cast<float>((step + 1) / 2) * size.y / 2;
        rect = {name.x - size.x / 2, name.y - size.y / 2 + (step % 2 ? -off : off), size.x, size.y};
        if (is_free(taken, rect)) break;
    }
    taken.push_back(rect);
    return {rect.x + size.x / 2, rect.y + size.y / 2};
}

}  // namespace

class ValleyPicture : public Control {
public:
    void set_image(ImagePtr image) {
        _image = std::move(image);
        redraw();
    }
    bool empty() const { return !_image; }

protected:
    void draw(Painter& painter) override {
        const Vec2 size = own_size();
        if (_image) painter.image(_image, {0, 0, size.x, size.y});
        else painter.rect({0, 0, size.x, size.y}, MEADOW);
        painter.line({{0, 0}, {size.x, 0}, size, {0, size.y}}, UIT::px(2), UIT::black(0.5f), true);
    }

private:
    ImagePtr _image;
};

// From each pin that had to make room to the place it means.
class PinThreads : public Control {
public:
    using Threads = std::vector<std::pair<Vec2, Vec2>>;
    void show(Threads threads) {
        // Called every frame; the same threads again need no redraw.
        if (threads == _threads) return;
        _threads = std::move(threads);
        redraw();
    }

private:
    void draw(Painter& painter) override {
        for (const auto& [place, pin] : _threads) {
            // The dark line and disc are wider than the gold ones that follow, which leaves a rim
            // around the gold.
            painter.line(place, pin, UIT::px(4), UIT::black(0.6f));
            painter.disc(place, UIT::px(5), UIT::black(0.6f));
            painter.line(place, pin, UIT::px(2), UIT::C_GOLD);
            painter.disc(place, UIT::px(3.5f), UIT::C_GOLD);
        }
    }
    Threads _threads;
};

WorldMapView::WorldMapView()
    : GameWindow("WorldMapView",
                 {.title = "ui.map.title",
                  .width = WHOLE_SCREEN,
                  .height = WHOLE_SCREEN,
                  .layer = 28,
                  .close_on_ground = true,
                  .own_key = Key::m,
                  .own_touch = TouchPress::map}) {}

void WorldMapView::build(ColumnBox& body) {
    RowBox& row = head_row(body);
    _place = add_label(row, {}, 16, UIT::C_TEXT);
    _place->set_grow(1);
    const auto* touch = tree()->service<TouchInput>();
    if (!touch || !touch->device_wants_touch()) add_label(row, "ui.map.hint", 15, UIT::C_MUTED);

    auto* frame = body.add<Panel>(StyleBox{.fill = BEYOND, .border = UIT::black(0.6f), .border_width = 1, .radius = 8}, "Area");
    frame->set_grow(1, 1);
    _area = frame->add<Control>();
    _area->set_clipping(true);
    _area->set_pointer_mode(PointerMode::take);
    _area->set_pointer_shape(PointerShape::move);
    _area->set_pointer_handler([this](const PointerEvent& event) { return drag(event); });
    _picture = _area->add<ValleyPicture>();
    _threads = _area->add<PinThreads>();
    // Makes its coordinates the same as those of the area, in which the ends of the threads are
    // given.
    _threads->fill_parent();
    // Where the guide leads, home, and the vehicles that wait somewhere: the names make room for them.
    _task = add_pin(UIT::chrome_texture("hud_quest_mark.png"));  // as beside each task
    _task->set_name("Task");
    _home = add_pin(IconCatalog::hud_texture("tab_houses"));
    for (Panel*& machine : _machines) machine = add_pin(IconCatalog::hud_texture("car"));
    _vehicle = add_pin(IconCatalog::hud_texture("car"));
    // Filled in the order of PLACES, on which show_names relies when it pairs them by index.
    _names.clear();
    for (const valley::Place& place : valley::PLACES)
        _names.push_back(valley::add_name(*_area, place.name, static_cast<float>(UIT::pxi(18))));
    _marker = _area->add<MapMarker>(UIT::px(MARKER));
    Label* north = valley::add_name(*_area, Text::plain("N"), static_cast<float>(UIT::pxi(22)));
    north->pin({0.5f, 0}, {0, UIT::px(8)});
}

Panel* WorldMapView::add_pin(ImagePtr icon) {
    auto* pin = _area->add<Panel>(
        StyleBox{.fill = {0.06f, 0.14f, 0.1f, 0.95f}, .border = UIT::C_GOLD, .border_width = 2, .radius = 8, .margin = UIT::px(3)});
    // A drag that begins on a pin must still reach the area.
    pin->set_pointer_mode(PointerMode::ignore);
    pin->add<Picture>(std::move(icon))->set_min_size(Vec2(UIT::px(24)));
    return pin;
}

void WorldMapView::on_open() {
    _drawn = load_later<Image>(PICTURE);
    _middle = nearest_middle();
    // The release may have been missed if the map was closed during a drag.
    _held = false;
    start(id("follow"), follow());
}

// It is larger than all other pictures together.
void WorldMapView::on_close() {
    // Stopped first, or the task could put the picture back. Control, handle and cache each let go
    // of it below.
    stop(id("follow"));
    _picture->set_image(nullptr);
    _drawn = {};
    forget_loaded<Image>(PICTURE);
}

Task WorldMapView::follow() {
    while (true) {
        // Before the first wait, so that nothing is shown unplaced.
        show_now();
        co_await next_frame();
        // The picture is large: it comes after the window.
        if (_picture->empty() && _drawn.ready()) _picture->set_image(_drawn.get());
    }
}

// Lake and mines are on it however one holds the screen.
float WorldMapView::metres_a_unit() const {
    const Vec2 size = glm::max(_area->size(), Vec2(1));
    // The larger scale wins, so both lengths fit: an area of 1400 by 1000 needs 2.3 for the height
    // and 2 for the width, and at 2.3 it shows 3220 m across. The lower limit of 1 above avoids
    // dividing by zero before there is a size.
    return std::max(HEIGHT_M / size.y, ACROSS_M / size.x);
}

// As near to the town as one still sees oneself.
Vec2 WorldMapView::nearest_middle() const {
    const Vec2 room = glm::max(_area->size() / 2.0f - Vec2(UIT::px(1.5f * MARKER)), Vec2(0)) * metres_a_unit();
    const Vec2 me = valley::player_now(this).at;
    // Keeps the town in the middle until the player would come too near the edge. In that area the
    // room across is (700 - 45) * 2.3 = 1506.5 m at a scale of 1: at x = 1000 the middle stays 0,
    // at x = 2000 it becomes 493.5.
    return glm::clamp(Vec2(0), me - room, me + room);
}

Vec2 WorldMapView::on_area(Vec2 point) const { return _area->size() / 2.0f + valley::on_map(point - _middle) / metres_a_unit(); }

void WorldMapView::show_now() {
    // The greatest x and z are the north-western corner, which is the upper left one here.
    const Vec2 corner = on_area({WORLD_M / 2, WORLD_M / 2});
    const float side = WORLD_M / metres_a_unit();
    _picture->place({corner.x, corner.y, side, side});
    const valley::Seen player = valley::player_now(this);
    const Vec2 me = on_area(player.at), way = valley::on_map(player.way);
    valley::center(*_marker, me);
    // Zero points up and the angle grows to the right, as point() expects; looking east gives {1,
    // 0} and a quarter turn.
    _marker->point(std::atan2(way.x, -way.y));

    // The player goes in first, as find_side reads him from the front of the list.
    std::vector<Rect> taken{around(me, UIT::px(MARKER))};
    show_pins(taken);
    show_names(taken);
    _place->set_text(Text::pattern("X %d  ·  Z %d", {std::lround(player.at.x), std::lround(player.at.y)}));
}

void WorldMapView::show_pins(std::vector<Rect>& taken) {
    PinThreads::Threads threads;
    const auto stick = [&](Panel* pin, Vec2 point) {
        // The width of the home pin serves for each of them, as add_pin builds them alike.
        const Vec2 place = on_area(point), middle = find_side(taken, place, _home->min_size().x);
        valley::center(*pin, middle);
        if (middle != place) threads.emplace_back(place, middle);
    };
    const auto* task = tree()->first<Node3D>(id("guide_pin"));
    _task->set_shown(task && task->shown());
    if (_task->shown()) stick(_task, xz(task->world_position()));
    const GameNet* net = game_net_if_any(this);
    const int slot = net ? net->my_slot() : MC::NO_SLOT;
    _home->set_shown(slot >= 0);
    if (slot >= 0) stick(_home, xz(MC::slot_to_world(slot)));
    const Driving* driving = driving_of(*tree());
    // While the player drives, his marker already shows where the vehicle is.
    const Node3D* vehicle = driving && !driving->driven_vehicle() ? driving->own_vehicle() : nullptr;
    _vehicle->set_shown(vehicle);
    if (vehicle) stick(_vehicle, xz(vehicle->world_position()));
    for (size_t i = 0; i < _machines.size(); ++i) {
        // A pin beyond the end of the list gets null and is hidden; vehicles beyond the number of
        // pins are not shown.
        const FarmParked* left = net && i < net->vehicles.farm_park.size() ? &net->vehicles.farm_park[i] : nullptr;
        const bool away = left && MC::slot_at_world({left->x, left->y, left->z}) != slot;  // those at home stand under its pin
        _machines[i]->set_shown(away);
        if (away) stick(_machines[i], {left->x, left->z});
    }
    _threads->show(std::move(threads));
}

void WorldMapView::show_names(std::vector<Rect>& taken) {
    std::vector<Vec2> at;
    for (const valley::Place& place : valley::PLACES) at.push_back(on_area(place.at));
    // On a small map neighbours make room for each other.
    for (size_t i = 0; i < at.size(); ++i)
        for (size_t k = 0; k < i; ++k) {
            const Vec2 least = (_names[i]->min_size() + _names[k]->min_size()) / 2.0f, apart = at[i] - at[k];
            // Widths of 100 and 80 need 90 between the middles, plus a gap of 8. At 60 apart 38
            // are lacking, so each moves 19 outward.
            const float lacking = least.x + UIT::px(8) - std::fabs(apart.x);
            if (lacking <= 0 || std::fabs(apart.y) >= least.y) continue;
            const float push = std::copysign(lacking / 2, apart.x);
            at[i].x += push;
            at[k].x -= push;
        }
    const Vec2 middle = _area->size() / 2.0f;
    for (size_t i = 0; i < at.size(); ++i) {
        // What is on the map can be read, also at its edge.
        const Vec2 size = _names[i]->min_size(), room = middle - size / 2.0f;
        // Asks about the place itself, not its shifted name. A place outside keeps its name out
        // there, where it is clipped, and claims no room from the names one can read.
        const bool seen = glm::all(glm::lessThan(glm::abs(on_area(valley::PLACES[i].at) - middle), middle));
        const Vec2 name = seen ? find_room(taken, glm::clamp(at[i], middle - room, middle + room), size) : at[i];
        valley::center(*_names[i], name);
    }
}

// The map goes with the hand.
bool WorldMapView::drag(const PointerEvent& event) {
    using Kind = PointerEvent::Kind;
    // Another mouse button does not move the map.
    if (event.kind == Kind::press) _held = event.button == MouseButton::left || event.finger >= 0;
    if (event.kind == Kind::release || event.kind == Kind::cancel) _held = false;
    if (event.kind == Kind::move && _held) {
        const Vec2 own = nearest_middle();
        // No change of sign is needed: a hand going right raises x, which is west, so the ground
        // follows it. The limits are 280 m around the town, widened to take in the middle that
        // shows the player, so a drag never jumps when he is far out.
        _middle = glm::clamp(_middle + event.motion * metres_a_unit(), glm::min(own, Vec2(-FARTHEST_M)), glm::max(own, Vec2(FARTHEST_M)));
    }
    // The wheel is left for others to handle.
    return event.kind != Kind::wheel;
}
