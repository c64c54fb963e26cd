/*
 * Draws two layers over a plot: the building grid, and a shade with lock signs over land that is
 * still closed. Geometry is made in draw() and made again when the open land changes; frame()
 * merely fits line widths, sign sizes and captions to the camera. The grid keeps a reference to
 * the locked overlay and takes the open land from it, so that overlay must outlive it and be
 * synced for the grid to follow. _lines and the instances in _drawn share their indices.
 */
#include "game/plots/plot_overlays.h"

#include "engine/input/input.h"
#include "engine/render/instance_store.h"
#include "engine/render/model_instance.h"
#include "engine/render/signs.h"
#include "engine/scene/scene_tree.h"
#include "game/common/session_service.h"
#include "game/player/local_player.h"
#include "game/plots/bare_earth.h"
#include "game/ui_kit/display_settings.h"
#include "game/ui_kit/game_ui_state.h"
#include "game/ui_kit/icon_catalog.h"
#include "game/ui_kit/word_room.h"
#include "rules/own_player.h"

#include <algorithm>

namespace {

constexpr float LINE_WIDTH = 0.022f, LINE_Y = PBC::PLOT_SURFACE_Y + 0.04f, LOCKED_Y = 0.143f;
constexpr float LEAST_PX = 1.2f;  // thinner lines miss pixels
constexpr float CLOSED = 0.25f;   // so strong are lines over closed land
constexpr float BORDER_WIDTH = 0.07f, BORDER_PX = 3;
constexpr Color BORDER_TINT{1, 0.82f, 0.3f};  // by night the shade over closed land is hardly seen
constexpr int MAX_SIGNS = 8;
constexpr float CAPTION_FAR_M = 14;       // farther away the lock says enough, and nobody can read
constexpr float SIGN_AT_M = 5.5f;         // nearer and farther it keeps the size on the screen that it has there
constexpr Vec2 WORDS_SEEN{0.27f, 0.05f};  // their size, for each metre of distance
constexpr Vec3 WORD_AT{0, 0.15f, 0};
constexpr float SIGN_MIDDLE = 0.35f, POINTED = 0.1f;  // between lock and word; so far beside it, for each metre of distance

Material glow(const Color& color) {
    Material look;
    look.color = color;
    look.emission = color.with_alpha(1);
    look.emission_energy = 0.85f;
    look.unlit = true;
    look.blend = Blend::blended;
    // One below the lock and the caption of the signs, which use OVER_GRID itself.
    look.priority = OVER_GRID - 1;
    return look;
}

// Flat pieces of one metre, to be stretched.
InstanceStore* add_flats(Node3D& under, const Material& look, const char* name) {
    // The mesh is made once and shared. Being 1 m wide, it takes the scale of an instance as its
    // size in metres.
    static const MeshPtr FLAT = std::make_shared<MeshData>(plane_mesh(1, 1));
    auto* flats = under.add<InstanceStore>(FLAT, std::vector<MeshPtr>{}, name);
    flats->set_material(look);
    flats->set_settings({.casts_shadow = false, .receives_shadow = false});
    return flats;
}

// From clear to dark, without an edge at either end, and soon: one must see which cells are closed.
std::shared_ptr<const Image> soft_edge() {
    static const auto EDGE = [] {
        auto image = std::make_shared<Image>(Image{32, 1, std::vector<uint8_t>(32 * 4, 255)});
        // Only the alpha varies. Texels 0 and 1 are fully clear and those from 13 on fully opaque,
        // because 1/31 lies below 0.04 and 13/31 above 0.4.
        for (int i = 0; i < 32; ++i)
            image->rgba[static_cast<size_t>(i) * 4 + 3] = static_cast<uint8_t>(255 * smoothstep(0.04f, 0.4f, static_cast<float>(i) / 31));
        return image;
    }();
    return EDGE;
}

// Level ground, dark in the middle and clear along its border: a cell fades where a neighbour is open. The middle needs
// no texture, which is a surface of its own: most of a farm lies under it.
MeshData soft_ground(const std::vector<Cell>& cells, const PlotExpansion::CellSet& open) {
    MeshData ground;
    std::vector<uint32_t> border;
    // A corner is shared by four cells, and one open cell among them makes it clear. Neighbouring
    // cells get the same answer for a shared corner, so the shade has no step between them.
    const auto dark = [&](int x, int y) {  // the corner before that cell
        for (const Cell near : CellRect{x - 1, y - 1, 2, 2})
            if (open.has(near.cell_x, near.cell_y)) return 0.0f;
        return 1.0f;
    };
    const auto corner = [&](const Vec3& at, float how_dark) {
        ground.positions.push_back(at);
        ground.normals.push_back({0, 1, 0});
        // Darkness is stored as the place along the soft_edge() image: 0.02 falls on a clear
        // texel, 0.98 on an opaque one.
        ground.uvs.push_back({lerp(0.02f, 0.98f, how_dark), 0.5f});
        return static_cast<uint32_t>(ground.positions.size() - 1);
    };
    const Vec3 step = PBC::cell_to_local(1, 1) - PBC::cell_to_local(0, 0);
    // The corners go round in one direction, so that all triangles built from them face the same
    // way.
    const IVec2 around[] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
    for (size_t i = 0; i < cells.size();) {
        const Cell cell = cells[i++];
        const auto place = [&](Vec2 cells_on) { return PBC::cell_to_local(cell) + step * Vec3(cells_on.x - 0.5f, 0, cells_on.y - 0.5f); };
        // Tests the two corners on the left side of column x. A cell is dark throughout when this
        // holds for its own column and for the next.
        const auto all_dark = [&](int x) { return dark(x, cell.cell_y) * dark(x, cell.cell_y + 1) > 0; };
        uint32_t corners[4];
        if (all_dark(cell.cell_x) && all_dark(cell.cell_x + 1)) {  // with its like beside it one piece
            int wide = 1;
            // Cells 3, 4 and 5 of a row, all dark, become one rectangle with wide = 3 that reaches
            // from the left side of 3 to the right side of 5. i moves along with wide, so the
            // joined cells are not visited again.
            while (i < cells.size() && cells[i].cell_y == cell.cell_y && cells[i].cell_x == cell.cell_x + wide &&
                   all_dark(cell.cell_x + wide + 1))
                ++i, ++wide;
            for (int c = 0; c < 4; ++c) corners[c] = corner(place({around[c].x * wide, around[c].y}), 1);
            for (const int c : {0, 1, 2, 0, 2, 3}) ground.indices.push_back(corners[c]);
            continue;
        }
        for (int c = 0; c < 4; ++c) corners[c] = corner(place(around[c]), dark(cell.cell_x + around[c].x, cell.cell_y + around[c].y));
        // Four triangles around a dark middle. With two triangles the fade would depend on which
        // way the diagonal runs, and a single clear corner would look different from cell to cell.
        const uint32_t middle = corner(PBC::cell_to_local(cell), 1);
        for (int c = 0; c < 4; ++c)
            for (const uint32_t at : {middle, corners[c], corners[(c + 1) % 4]}) border.push_back(at);
    }
    Material shade;
    shade.color = {0.12f, 0.15f, 0.11f, 0.26f};
    shade.blend = Blend::blended;
    shade.priority = SHADE_ORDER;
    shade.unlit = shade.both_sides = true;
    Material soft = shade;
    soft.image = soft_edge();
    // The border's indices are appended behind the inner ones and get a surface of their own. Two
    // dark rectangles and two border cells give 12 and 24 indices, so the surfaces start at 0 and
    // at 12.
    const auto inside = static_cast<uint32_t>(ground.indices.size());
    ground.indices.insert(ground.indices.end(), border.begin(), border.end());
    ground.materials = {shade, soft};
    ground.surfaces = {{0, inside, 0}, {inside, static_cast<uint32_t>(border.size()), 1}};
    ground.finish();
    return ground;
}

}  // namespace

PlotGridOverlay::PlotGridOverlay(const PlotLockedOverlay& land) : Node3D("PlotGridOverlay"), _land(land) {
    set_visible(false);
    draw();
}

void PlotGridOverlay::show_grid(bool on, bool with_edge) {
    set_visible(on);
    // Nothing is fitted to the camera while the grid is hidden; a change of land in the meantime
    // is noticed in the first frame after it is shown.
    run_frames(on);
    if (with_edge == _with_edge) return;
    _with_edge = with_edge;
    draw();
}

void PlotGridOverlay::add_line(const Vec3& middle, float length, bool along_x, bool border) {
    // Pieces longer than a cell belong to the grid over the plot and may be weakened. Those of one
    // cell, around open land and at the gate, keep full strength.
    const bool on_plot = length > PBC::CELL_SIZE;
    _lines.push_back({middle, length, along_x, border, on_plot ? strength_of(middle, along_x) : 1});
    // This place is provisional. frame() gives the instance its length and width, so a new line
    // has its proper size only after that.
    _drawn->add_place({middle});
}

float PlotGridOverlay::strength_of(const Vec3& middle, bool along_x) const {
    constexpr float ASIDE = PBC::CELL_SIZE / 2;
    // A grid piece is two cells long and has cells on both sides, so four cells touch it. The
    // probes go half a cell from its middle in both directions and land in the middle of each; a
    // single open one keeps the piece at full strength.
    for (const float along : {-ASIDE, ASIDE})
        for (const float across : {-ASIDE, ASIDE}) {
            const Cell cell = PBC::local_to_cell(middle + (along_x ? Vec3(along, 0, across) : Vec3(across, 0, along)));
            if (_open.has(cell.cell_x, cell.cell_y)) return 1;
        }
    return CLOSED;
}

void PlotGridOverlay::draw() {
    free_children();
    _drawn = add_flats(*this, glow({1, 0.92f, 0.42f, 0.88f}), "Lines");
    _lines.clear();
    // No camera is near infinity, so the next frame can't take its early return and sizes the new
    // lines even if the view has not moved.
    _seen_from = Vec3(INFINITY);
    constexpr float PIECE = 2 * PBC::CELL_SIZE;  // so that each has the width that fits its distance
    const float half = PBC::GRID_CELLS * PBC::CELL_SIZE / 2;
    for (int i = 0; i <= PBC::GRID_CELLS; ++i) {
        const float at = PBC::CELL_SIZE * static_cast<float>(i) - half;
        for (float from = -half; from < half; from += PIECE) {
            add_line({from + PIECE / 2, LINE_Y, at}, PIECE, true);
            add_line({at, LINE_Y, from + PIECE / 2}, PIECE, false);
        }
    }
    for (const Cell cell : CellRect{0, 0, PBC::GRID_CELLS, PBC::GRID_CELLS})
        for (const Cell out : {Cell{0, 1}, Cell{0, -1}, Cell{1, 0}, Cell{-1, 0}}) {
            // The border is drawn from the open side alone, so an edge between two cells gets one
            // border line and not two.
            if (!_open.has(cell.cell_x, cell.cell_y) || _open.has(cell.cell_x + out.cell_x, cell.cell_y + out.cell_y)) continue;
            const Vec3 aside = Vec3(out.cell_x, 0, out.cell_y) * (PBC::CELL_SIZE / 2);
            add_line(PBC::cell_to_local(cell) + aside + Vec3(0, LINE_Y, 0), PBC::CELL_SIZE, out.cell_x == 0, true);
        }
    if (!_with_edge) return;
    for (const int column : PBC::ENTRANCE_GATE_XS) {
        // The gate cells lie one row beyond the last row of the grid, so the loops above don't
        // reach them. Each is framed by four lines of its own.
        const Vec3 cell = PBC::cell_to_local(column, PBC::GRID_CELLS);
        for (const float side : {-0.5f, 0.5f}) {
            add_line({cell.x, LINE_Y, cell.z + side * PBC::CELL_SIZE}, PBC::CELL_SIZE, true);
            add_line({cell.x + side * PBC::CELL_SIZE, LINE_Y, cell.z}, PBC::CELL_SIZE, false);
        }
    }
}

void PlotGridOverlay::frame(float) {
    // Compared before the camera is looked at, because a redraw must be followed by the sizing
    // below.
    if (_open != _land.open_land()) {
        _open = _land.open_land();
        draw();
    }
    const Camera3D* eye = Camera3D::current_of(*tree());
    const auto* input = tree()->service<Input>();
    if (!eye || !input) return;
    const auto* display = tree()->service<DisplaySettings>();
    const Vec3 from = eye->world_position() - world_position(), way = eye->forward();
    // For a window 1080 pixels high, a world scale of 1 and a camera angle of 90 degrees this is
    // 1080 / (2 * 1) = 540 pixels.
    const float px = input->window_size().y * (display ? display->world_scale() : 1) / (2 * std::tan(eye->angle / 2));  // of 1 m at 1 m
    // Fitting all lines is work for each of them, so small movements are let pass. They add up
    // against the last fitted view and not the last frame, so a slow drift is caught too.
    if (glm::distance(from, _seen_from) < 0.2f && glm::distance(way, _seen_way) < 0.02f && px == _seen_px) return;
    _seen_from = from;
    _seen_way = way;
    _seen_px = px;
    for (size_t i = 0; i < _lines.size(); ++i) {
        const Line& line = _lines[i];
        const Vec3 away = line.middle - from;
        // The distance is measured square to the line. The height has a floor of 0.1 m because it
        // divides below, and an eye level with the ground would make the width infinite.
        const float across = line.along_x ? away.z : away.x, height = std::max(std::abs(away.y), 0.1f);
        const float depth = std::max(glm::dot(away, way), 0.0f);  // a line across the view is as wide at its ends as in the middle
        const float thin = line.border ? BORDER_WIDTH : LINE_WIDTH;
        // A flat strip looks narrower with depth and with a low view, by height / hypot(across,
        // height). With depth 10, across 8, height 6 and px 540 a grid line needs 1.2 * 10 * 10 /
        // (6 * 540) = 0.037 m to cover 1.2 pixels.
        const float least = (line.border ? BORDER_PX : LEAST_PX) * depth * std::hypot(across, height) / (height * px);
        // Half a cell is the most, or far lines would run together into a sheet. Border lines are
        // longer by their own width, so that two of them close the corner where they meet.
        const float width = std::clamp(least, thin, PBC::CELL_SIZE / 2), length = line.length + (line.border ? thin : 0);
        _drawn->set_place(static_cast<int>(i),
                          {line.middle, Quat(1, 0, 0, 0), {line.along_x ? length : width, 1, line.along_x ? width : length}});
        // A line made wider than it is fades in return, or far ones would look heavier than near
        // ones. 0.022 m widened to 0.037 m keeps sqrt(0.022 / 0.037) = 0.77 of its strength.
        // Borders keep their full colour.
        _drawn->set_tint(static_cast<int>(i),
                         line.border ? BORDER_TINT : Color().with_alpha(line.strength * std::sqrt(thin / std::max(least, thin))));
    }
}

PlotLockedOverlay::PlotLockedOverlay() : Node3D("PlotLockedOverlay") {
    set_visible(false);
    run_frames();
}

void PlotLockedOverlay::sync(const Property& plot, bool on) {
    // Only a plot that is owned and active shows closed land; for any other state the layer is
    // hidden whatever the caller asks.
    on = on && plot.state == SlotState::owned_active;
    set_visible(on);
    if (!on) return;
    const PlotExpansion::CellSet unlocked = PlotExpansion::unlocked_set(plot);
    // _drawn is needed for the first call: a plot with nothing unlocked would equal the initial
    // empty set and never be drawn.
    if (_drawn && unlocked == _unlocked) return;
    _unlocked = unlocked;
    _drawn = true;
    free_children();
    // These entries point to the children that were just freed, and frame() would follow them.
    _signs.clear();
    draw();
}

void PlotLockedOverlay::frame(float) {
    const Camera3D* eye = Camera3D::current_of(*tree());
    if (!eye || !shown() || _signs.empty()) return;
    const auto away = [from = eye->world_position()](const Sign& sign) { return glm::distance(from, sign.node->world_position()); };
    // Nearest first, because captions take their room on the screen in this order and a far one
    // must not push out a near one.
    std::sort(_signs.begin(), _signs.end(), [&](const Sign& a, const Sign& b) { return away(a) < away(b); });
    // Its words name a key: they are there where and when it does what they say. Until then they say from which level on.
    const LocalPlayer* player = LocalPlayer::of(this);
    const GameNet* net = game_net_if_any(this);
    // Out of reach of closed land, or while keys are held, the plot below is null. Then there is
    // no next pack either, and all captions are hidden while the locks stay.
    const bool beside = player && net && !GameUIState::keys_held(*tree()) &&
        PlotExpansion::beside_closed_land(_unlocked, PBC::world_to_cell(world_position(), player->position()));
    const Property* plot = beside ? &net->property(net->my_slot()) : nullptr;
    const PlotExpansion::Pack* next = plot ? PlotExpansion::next_available_pack(*plot) : nullptr;
    const int from_level = next ? PlotExpansion::land_from_level(*plot, net->me) : 0;
    // Level 0 stands for no level to wait for, and the words then offer the land itself.
    // offers_land() recognises the offer by this very text.
    const Text words = from_level ? Text("ui.shop.unlock_lv", {from_level}) : Text("ui.plot.unlock");
    WordRoom room(*tree(), *eye, {id("standing_words"), id("brief_words"), id("covers_world"), id("covers_words")});
    for (const Sign& sign : _signs) {
        // Growing with the distance keeps the size on the screen the same: at 11 m the scale is 2.
        // The limits are reached at about 1.4 m and 16.5 m; beyond them the sign grows or shrinks
        // with the view.
        sign.node->set_scale(clamp(away(sign) / SIGN_AT_M, 0.25f, 3.0f));
        // Above its word also for whoever looks down at it.
        if (sign.lock) sign.lock->set_position(WORD_AT + eye->up() * 0.4f);
        sign.caption->set_text(words);
        // take() is called only when there is a pack to offer, so captions that stay hidden claim
        // no room. The room grows with the distance as the sign does: at 10 m it is 2.7 m by 0.5
        // m.
        sign.caption->set_visible(next && room.take(sign.caption->world_position(), WORDS_SEEN * away(sign)));
    }
}

bool PlotLockedOverlay::offers_land(SceneTree& tree, const Camera3D::Ray& pointer) {
    return std::any_of(tree.group(id("lock_sign")).begin(), tree.group(id("lock_sign")).end(), [&](const Node* node) {
        const auto* sign = dynamic_cast<const Node3D*>(node);
        const auto* caption = sign ? sign->child<Label3D>("Caption") : nullptr;
        // The visible caption is the condition, so the answer follows what frame() last showed. A
        // caption that names a level is no offer.
        if (!caption || !caption->shown() || !(caption->text() == Text("ui.plot.unlock"))) return false;
        const Vec3 way = sign->world_position() + Vec3(0, SIGN_MIDDLE * sign->scale().y, 0) - pointer.from;
        const float away = glm::length(way);
        // The cross product is the distance of the sign from the pointer's line, provided that
        // pointer.way has length 1. At 8 m the pointer may miss by 0.8 m; the dot product rules
        // out signs behind it.
        return away < CAPTION_FAR_M && glm::dot(way, pointer.way) > 0 && glm::length(glm::cross(way, pointer.way)) < POINTED * away;
    });
}

void PlotLockedOverlay::draw() {
    std::vector<Cell> locked, frontier;
    for (const Cell cell : CellRect{0, 0, PBC::GRID_CELLS, PBC::GRID_CELLS}) {
        const int x = cell.cell_x, y = cell.cell_y;
        if (_unlocked.has(x, y)) continue;
        locked.push_back(cell);
        // A cell back from the border, where no building's wall cuts the words.
        for (const Cell out : {Cell{0, 1}, Cell{0, -1}, Cell{1, 0}, Cell{-1, 0}}) {
            // out points away from the open neighbour. For closed cell (5,3) beside open (4,3) it
            // is (1,0), so the sign moves back to (6,3), or stays on (5,3) if that one is open or
            // off the plot.
            if (!_unlocked.has(x - out.cell_x, y - out.cell_y)) continue;
            const Cell behind{x + out.cell_x, y + out.cell_y};
            frontier.push_back(PBC::is_valid_cell(behind) && !_unlocked.has(behind.cell_x, behind.cell_y) ? behind : cell);
            break;
        }
    }
    if (locked.empty()) return;
    auto* ground = add<MeshInstance>(std::make_shared<MeshData>(soft_ground(locked, _unlocked)), "LockedCells");
    ground->set_position({0, LOCKED_Y, 0});
    ground->set_settings({.casts_shadow = false, .receives_shadow = false});
    const auto above = [](const Cell& cell, float height) { return PBC::cell_to_local(cell) + Vec3(0, height, 0); };

    // No closed cell borders on an open one, for instance when nothing is unlocked yet. One sign
    // still tells that the land is closed.
    if (frontier.empty()) frontier.push_back(locked[0]);
    // Rounded up, so that there are never more than MAX_SIGNS. 20 places give (20 + 7) / 8 = 3,
    // hence signs at 0, 3, 6 and so on to 18, which makes 7 spread along the border.
    const size_t step = std::max<size_t>(1, (frontier.size() + MAX_SIGNS - 1) / MAX_SIGNS);
    for (size_t i = 0; i < frontier.size(); i += step) add_sign(above(frontier[i], 0.42f));
}

void PlotLockedOverlay::add_sign(const Vec3& at) {
    auto* sign = add<Node3D>("LockSign");
    sign->join(id("lock_sign"));
    sign->set_position(at);
    Sprite3D* icon = nullptr;
    // Without the picture the sign has its caption alone, and the lock in _signs stays null, which
    // frame() allows for.
    if (ImagePtr lock = IconCatalog::world_texture("lock")) {
        icon = sign->add<Sprite3D>("", 0.0065f, "Icon");
        icon->set_image(std::move(lock));
        icon->set_color({0.98f, 0.82f, 0.28f});
        icon->set_priority(OVER_GRID);
    }
    auto* caption = sign->add<Label3D>(
        Text("ui.plot.unlock"), LabelStyle{.size = 32, .outline = 10, .outline_color = {0.02f, 0.04f, 0.06f, 0.95f}, .priority = OVER_GRID},
        "Caption");
    caption->set_position(WORD_AT);
    DrawSettings near = caption->settings();
    // The same limit as in offers_land(), so that a caption too far away to be drawn can't be
    // pointed at.
    near.far_m = CAPTION_FAR_M;
    caption->set_settings(near);
    _signs.push_back({sign, icon, caption});
}
