// HillRock: one hill of the mines as plain data: its rock, what was dug out of it, how much light reaches each hollow,
// and from these the triangles of its parts. No node and no picture: HillView shows it.
//
// Facets come from smooth values: a cell knows how far its middle lies from the nearest face of the rock, so that a face
// through many cells is drawn as the one plane it is. Around dug cells the corners are moved a little, as chiselled.
#pragma once

#include "base/color.h"
#include "engine/models/model.h"
#include "rules/mines.h"

#include <array>
#include <bitset>

class HillRock {
public:
    // A part is a square of the hill, from below its floor to above its top.
    static constexpr int PART = 8, PARTS_A_SIDE = Mines::SIDE / PART, PARTS = PARTS_A_SIDE * PARTS_A_SIDE;
    static constexpr float FLOOR_LIFT = 0.05f;  // of the halls' floor above the meadow's ground

    explicit HillRock(const Mines::Hill& hill) : hill(hill), _rock(Mines::CELLS + BELOW) {}
    const Mines::Hill& hill;

    // Works out how the hill was made, a slice at a time. True when it is done; nothing else may be asked before.
    bool prepare();

    // From now on exactly these cells are dug; numbers that mean no rock are nothing. False: they were already.
    bool set_dug(std::span<const int32_t> cells);
    bool hollow(int cell) const { return _rock[static_cast<size_t>(cell) + BELOW] < 0; }
    // For somebody whose feet are there, in the hill's metres: none when he has room, else the nearest place to stand.
    std::optional<Vec3> nearest_room(const Vec3& feet) const;

    // Parts whose triangles no longer fit what they show: those with another form first, then those with other light.
    // -1: none.
    int changed_part(bool in_form_only = false) const;
    bool changed_in_form(int part) const { return _other_form[static_cast<size_t>(part)]; }
    // The part as it is now. Without triangles where nothing is to be seen.
    MeshData draw_part(int part);

private:
    static constexpr int LAYER = Mines::SIDE * Mines::SIDE, BELOW = LAYER;  // one layer lies under the floor

    float rock(int x, int y, int z) const;
    float light(int x, int y, int z) const;
    void spread_light();
    void mark_around(int cell, std::bitset<PARTS>& parts) const;

    struct Corner {
        Vec3 place{0};
        float light = 1;
        bool outside = false;
    };
    Corner corner_at(int x, int y, int z) const;
    Color color_at(const Corner& corner, const Vec3& normal) const;
    void add_face(MeshData& mesh, const std::array<Corner, 4>& corners) const;

    std::vector<float> _rock;  // metres to the nearest face, at most 1; negative in the open
    std::bitset<Mines::CELLS> _open_air, _dug;
    std::vector<uint8_t> _way_out;  // cells from a hollow to the open air
    std::bitset<PARTS> _other_form, _other_light;
    int _prepared = 0;
};
