/*
 * Turns one hill, the cells dug out of it and its light into triangles. prepare fills a grid of
 * distances and must have returned true before the rest is of use; set_dug then changes single
 * cells. Both let spread_light count the steps from hollows to the open air. Changed parts are
 * marked in two sets, form and light, which changed_part reads and draw_part clears. A drawn part
 * has a face wherever rock meets hollow, with corners smoothed over eight cells.
 */
#include "game/caves/hill_rock.h"

#include "base/color.h"
#include "base/random.h"

#include <algorithm>
#include <cmath>

using Mines::HIGH, Mines::SIDE, Mines::cell_number;

namespace {

constexpr uint8_t NO_WAY = 255;
constexpr float LEAST_LIGHT = 0.5f, LIGHT_LOST = 0.045f;  // a cell farther in
constexpr float CHISELLED_M = 0.17f;

const Color DARK_STONE = Color::hex(0x5f6468), LIGHT_STONE = Color::hex(0xb0b4b3), MOSS = Color::hex(0x5d8a43), WARM = Color::hex(0x9c8468);

// A number from -1 to 1 made from place and seed alone. Parts drawn at different times thus move a
// corner they share to the same spot, and no gap opens between them.
float jitter(int x, int y, int z, uint32_t seed) {
    uint32_t h = seed ^ static_cast<uint32_t>(x) * 0x27D4EB2Du ^ static_cast<uint32_t>(y) * 0x165667B1u ^
        static_cast<uint32_t>(z) * 0x9E3779B1u;
    h = (h ^ (h >> 15)) * 0x85EBCA6Bu;
    h = (h ^ (h >> 13)) * 0xC2B2AE35u;
    return static_cast<float>((h ^ (h >> 16)) & 0xffff) / 32767.5f - 1;
}

uint32_t packed(const Color& c) {
    const auto byte = [](float v) { return static_cast<uint32_t>(clamp(v, 0.0f, 1.0f) * 255 + 0.5f); };
    return 0xff000000u | byte(c.b) << 16 | byte(c.g) << 8 | byte(c.r);
}

}  // namespace

// Each call fills one layer, from -1 up to HIGH - 1, so it takes HIGH + 1 calls. Light waits for
// the last layer, as the ways out may lead through any height.
bool HillRock::prepare() {
    if (_prepared > HIGH) return true;
    const int y = _prepared - 1;  // the layer below the floor repeats the hill's outline there, without its halls
    for (int z = 0; z < SIDE; ++z)
        for (int x = 0; x < SIDE; ++x) {
            const Vec3 middle = Vec3(x, std::max(y, 0), z) + 0.5f;
            const float outside = Mines::outside_by(hill, middle);
            const float rock = y < 0 || outside > 1 ? -outside : Mines::rock_around(hill, middle);
            _rock[static_cast<size_t>(BELOW + cell_number(x, y, z))] = clamp(rock, -1.0f, 1.0f);
            if (y >= 0) _open_air[static_cast<size_t>(cell_number(x, y, z))] = outside >= 0;
        }
    if (++_prepared <= HIGH) return false;
    spread_light();
    _other_form.set();
    return true;
}

// Beyond the sides and above the top all is open. Deeper than the one stored layer all is rock, so
// that feet which sank there count as stuck in nearest_room.
float HillRock::rock(int x, int y, int z) const {
    if (x < 0 || z < 0 || x >= SIDE || z >= SIDE || y >= HIGH) return -1;
    if (y < -1) return 1;
    return _rock[static_cast<size_t>(BELOW + cell_number(x, y, z))];
}

// Four steps in leave 0.82; from the 12th on it stays at 0.5, as it does for hollows without a way
// out.
float HillRock::light(int x, int y, int z) const {
    if (x < 0 || z < 0 || x >= SIDE || z >= SIDE || y >= HIGH || y < 0) return 1;
    const uint8_t way = _way_out[static_cast<size_t>(cell_number(x, y, z))];
    return std::max(LEAST_LIGHT, 1 - LIGHT_LOST * static_cast<float>(way));
}

// A corner is made from eight cells, so a changed cell can alter faces of the part next door. With
// x at 7 the columns 6 and 8 are looked at and parts 0 and 1 along x are marked; with x at 3, only
// part 0.
void HillRock::mark_around(int cell, std::bitset<PARTS>& parts) const {
    const int x = cell % SIDE, z = cell / SIDE % SIDE;
    for (const int dz : {-1, 1})
        for (const int dx : {-1, 1}) {
            const int px = clamp(x + dx, 0, SIDE - 1) / PART, pz = clamp(z + dz, 0, SIDE - 1) / PART;
            parts.set(static_cast<size_t>(pz * PARTS_A_SIDE + px));
        }
}

bool HillRock::set_dug(std::span<const int32_t> cells) {
    std::bitset<Mines::CELLS> wanted;
    for (const int32_t cell : cells)
        if (cell >= 0 && cell < Mines::CELLS && (_dug[static_cast<size_t>(cell)] || Mines::diggable(hill, cell)))
            wanted.set(static_cast<size_t>(cell));
    // Holds cells newly dug and cells to be filled again alike, for the list is the whole state
    // and not an addition. Only these get a new distance: -1, or the one of the undug hill.
    const auto changed = wanted ^ _dug;
    if (changed.none()) return false;
    for (int cell = 0; cell < Mines::CELLS; ++cell) {
        if (!changed[static_cast<size_t>(cell)]) continue;
        const bool dug = wanted[static_cast<size_t>(cell)];
        _rock[static_cast<size_t>(BELOW + cell)] = dug ? -1 : clamp(Mines::rock_around(hill, Mines::cell_middle(cell)), -1.0f, 1.0f);
        mark_around(cell, _other_form);
    }
    _dug = wanted;
    spread_light();
    return true;
}

std::optional<Vec3> HillRock::nearest_room(const Vec3& feet) const {
    const auto roomy = [&](int x, int y, int z) { return rock(x, y, z) < 0 && rock(x, y + 1, z) < 0; };
    const auto cell = [](float at) { return static_cast<int>(std::floor(at)); };
    // Beside a wall the middle of one's cell may lie in the rock, but not deep. Half a metre up, for floors are rough.
    constexpr float DEEP_M = 0.5f;
    const int x = cell(feet.x), y = cell(feet.y + 0.5f), z = cell(feet.z);
    if (rock(x, y, z) < DEEP_M && rock(x, y + 1, z) < DEEP_M) return {};
    std::optional<Vec3> best;
    float nearest = 1e9f;
    for (int y = 0; y < HIGH - 1; ++y)
        for (int z = 0; z < SIDE; ++z)
            for (int x = 0; x < SIDE; ++x) {
                const Vec3 place = Vec3(x, y, z) + Vec3(0.5f, 0, 0.5f);
                const float away = glm::distance(place, feet);
                // There must be rock beneath. On the lowest layer this leaves only cells within
                // the hill's outline, since the layer below has rock just there; the ground around
                // the hill is not offered.
                if (away >= nearest || !roomy(x, y, z) || rock(x, y - 1, z) < 0) continue;
                nearest = away;
                best = place;
            }
    return best;
}

// Each hollow gets its light from the open air by the shortest way through other hollows.
void HillRock::spread_light() {
    std::vector<uint8_t> way(Mines::CELLS, NO_WAY);
    std::vector<int> reached;
    reached.reserve(4096);
    const auto neighbours = [](int cell, auto&& visit) {
        const int x = cell % SIDE, z = cell / SIDE % SIDE, y = cell / LAYER;
        if (x > 0) visit(cell - 1);
        if (x < SIDE - 1) visit(cell + 1);
        if (z > 0) visit(cell - SIDE);
        if (z < SIDE - 1) visit(cell + SIDE);
        if (y > 0) visit(cell - LAYER);
        if (y < HIGH - 1) visit(cell + LAYER);
    };
    // Open cells count 0 steps, but only hollows beside them enter the list. An open cell whose
    // turn has not come still reads NO_WAY, hence the question to _open_air.
    for (int cell = 0; cell < Mines::CELLS; ++cell) {
        if (!_open_air[static_cast<size_t>(cell)]) continue;
        way[static_cast<size_t>(cell)] = 0;
        neighbours(cell, [&](int next) {
            if (_open_air[static_cast<size_t>(next)] || !hollow(next) || way[static_cast<size_t>(next)] != NO_WAY) return;
            way[static_cast<size_t>(next)] = 1;
            reached.push_back(next);
        });
    }
    // Nearest first, so the first number a hollow gets is its smallest. The list grows meanwhile,
    // which is why the loop goes by index.
    for (size_t i = 0; i < reached.size(); ++i) {
        const uint8_t here = way[static_cast<size_t>(reached[i])];
        // 254 is the largest way that differs from NO_WAY. Whatever follows in the list is no
        // nearer, so the search can end.
        if (here + 1 >= NO_WAY) break;
        neighbours(reached[i], [&](int next) {
            if (!hollow(next) || way[static_cast<size_t>(next)] != NO_WAY) return;
            way[static_cast<size_t>(next)] = static_cast<uint8_t>(here + 1);
            reached.push_back(next);
        });
    }
    // Light is averaged at the corners, so neighbouring parts are marked too. On the first call
    // _way_out is still empty and nothing is marked here.
    for (size_t i = 0; i < _way_out.size(); ++i)
        if (_way_out[i] != way[i]) mark_around(static_cast<int>(i), _other_light);
    _way_out = std::move(way);
}

int HillRock::changed_part(bool in_form_only) const {
    for (const auto* parts : {&_other_form, &_other_light}) {
        if (in_form_only && parts == &_other_light) break;
        for (int part = 0; part < PARTS; ++part)
            if ((*parts)[static_cast<size_t>(part)]) return part;
    }
    return -1;
}

// The corner among eight cells: amid the places where the rock's face crosses the lines between their middles.
HillRock::Corner HillRock::corner_at(int x, int y, int z) const {
    // Bit 0 of a cell's number is its step in x, bit 1 in z, bit 2 in y. The pairs are the edges
    // of a cube: 2 and 3 differ in x, 1 and 5 in y.
    static constexpr int EDGES[12][2] = {{0, 1}, {2, 3}, {4, 5}, {6, 7}, {0, 2}, {1, 3}, {4, 6}, {5, 7}, {0, 4}, {1, 5}, {2, 6}, {3, 7}};
    float values[8];
    Corner corner;
    float hollows = 0, shine = 0;
    bool chiselled = false;
    for (int i = 0; i < 8; ++i) {
        const int cx = x + (i & 1), cz = z + (i >> 1 & 1), cy = y + (i >> 2);
        values[i] = rock(cx, cy, cz);
        if (values[i] >= 0 || cy < 0) continue;
        ++hollows;
        shine += light(cx, cy, cz);
        if (cx < 0 || cz < 0 || cx >= SIDE || cz >= SIDE || cy >= HIGH) {
            corner.outside = true;
            continue;
        }
        const auto cell = static_cast<size_t>(cell_number(cx, cy, cz));
        corner.outside = corner.outside || _open_air[cell];
        chiselled = chiselled || _dug[cell];
    }
    corner.light = hollows > 0 ? shine / hollows : 1;
    Vec3 sum(0);
    float count = 0;
    for (int e = 0; e < 12; ++e) {
        const int a = EDGES[e][0], b = EDGES[e][1];
        if (y < 0 && a < 4) continue;  // at the foot only what stands on the floor counts
        if ((values[a] < 0) == (values[b] < 0)) continue;
        // Where the distance passes zero: 0.2 in the rock and -0.6 in the hollow give a quarter of
        // the way. The signs differ here, so the divisor is never zero.
        const float share = values[a] / (values[a] - values[b]);
        const Vec3 from(a & 1, a >> 2, a >> 1 & 1), to(b & 1, b >> 2, b >> 1 & 1);
        sum += from + (to - from) * share;
        ++count;
    }
    const Vec3 cell = Vec3(x, y, z) + 0.5f;
    corner.place = cell + (count > 0 ? sum / count : Vec3(0.5f));
    if (chiselled) corner.place += Vec3(jitter(x, y, z, 1), y < 0 ? 0 : jitter(x, y, z, 2), jitter(x, y, z, 3)) * CHISELLED_M;
    // The floor is level; outside the rock goes into the ground.
    if (y < 0) corner.place.y = corner.outside ? -0.3f : FLOOR_LIFT;
    return corner;
}

// Smooth over each face of the rock: lighter where it looks up, darker at the foot, with moss above.
Color HillRock::color_at(const Corner& corner, const Vec3& normal) const {
    const Vec3& p = corner.place;
    float tone = 0.4f + 0.24f * normal.y + 0.2f * smooth_noise(11, p.x * 0.13f + p.y * 0.21f, p.z * 0.13f - p.y * 0.17f);
    if (corner.outside) tone += 0.2f * jitter(Mines::face_at(hill, p), 0, 0, 5);
    Color stone = DARK_STONE.lerp(LIGHT_STONE, clamp(tone, 0.0f, 1.0f));
    if (!corner.outside) return stone.lerp(WARM, 0.3f) * corner.light;
    // At 6.5 m with normal.y 0.75 these are 0.5 and 0.65, which makes 0.325 moss. Up to 3 m, or
    // with normal.y up to 0.5, there is none.
    const float high = clamp((p.y - 3) / 7, 0.0f, 1.0f), level = clamp((normal.y - 0.5f) * 2.6f, 0.0f, 0.9f);
    return stone.darkened(0.28f * (1 - clamp(p.y / 4, 0.0f, 1.0f))).lerp(MOSS, level * high) * corner.light;
}

void HillRock::add_face(MeshData& mesh, const std::array<Corner, 4>& c) const {
    // The cross of the diagonals gives a normal even when the four corners are not in one plane.
    // Corners that have run together give almost no length to divide by, so that face is left out.
    const Vec3 across = glm::cross(c[2].place - c[0].place, c[3].place - c[1].place);
    const float area = glm::length(across);
    if (area < 1e-5f) return;
    const Vec3 normal = across / area;
    const auto first = static_cast<uint32_t>(mesh.positions.size());
    for (const Corner& corner : c) {
        mesh.positions.push_back(corner.place);
        mesh.normals.push_back(normal);
        mesh.colors.push_back(packed(color_at(corner, normal)));
    }
    // Folded along the shorter way.
    const bool other = glm::distance(c[0].place, c[2].place) > glm::distance(c[1].place, c[3].place);
    for (const uint32_t i : other ? std::array<uint32_t, 6>{1, 2, 3, 1, 3, 0} : std::array<uint32_t, 6>{0, 1, 2, 0, 2, 3})
        mesh.indices.push_back(first + i);
}

// A face stands between every two neighbours of which one is rock; its corners lie amid the cells around.
MeshData HillRock::draw_part(int part) {
    _other_form.reset(static_cast<size_t>(part));
    _other_light.reset(static_cast<size_t>(part));
    MeshData mesh;
    const int from_x = part % PARTS_A_SIDE * PART, from_z = part / PARTS_A_SIDE * PART;
    // Each cell looks only towards +x, +z and +y, so a face between two parts is drawn once, by
    // the part on its lower side. Layer -1 looks only up, which gives the halls their floor.
    for (int y = -1; y < HIGH; ++y)
        for (int z = from_z; z < from_z + PART; ++z)
            for (int x = from_x; x < from_x + PART; ++x) {
                const bool here = rock(x, y, z) < 0;
                if (y >= 0 && here != (rock(x + 1, y, z) < 0)) {
                    std::array<Corner, 4> c{corner_at(x, y - 1, z - 1), corner_at(x, y, z - 1), corner_at(x, y, z), corner_at(x, y - 1, z)};
                    // Turns the face round, so that its normal points into the hollow on this
                    // side.
                    if (here) std::swap(c[1], c[3]);
                    add_face(mesh, c);
                }
                if (y >= 0 && here != (rock(x, y, z + 1) < 0)) {
                    std::array<Corner, 4> c{corner_at(x - 1, y - 1, z), corner_at(x, y - 1, z), corner_at(x, y, z), corner_at(x - 1, y, z)};
                    if (here) std::swap(c[1], c[3]);
                    add_face(mesh, c);
                }
                if (here != (rock(x, y + 1, z) < 0)) {
                    std::array<Corner, 4> c{corner_at(x - 1, y, z - 1), corner_at(x - 1, y, z), corner_at(x, y, z), corner_at(x, y, z - 1)};
                    if (here) std::swap(c[1], c[3]);
                    add_face(mesh, c);
                }
            }
    if (!mesh.indices.empty()) {
        mesh.surfaces.push_back({0, static_cast<uint32_t>(mesh.indices.size()), -1});
        mesh.finish();
    }
    return mesh;
}
