// Gizmo: arrows, rings and a knob around the chosen handle, always of one size on the screen. It says what a hand would grab
// and where a drag puts it; it changes nothing itself.
#pragma once

#include "engine/render/camera3d.h"
#include "engine/render/model_instance.h"

class Gizmo : public Node3D {
public:
    // clang-format off
    enum class Part : uint8_t {
        none,
        middle,                     // in the picture's plane
        move_x, move_y, move_z,
        turn_x, turn_y, turn_z,
        size,
    };
    // clang-format on

    static constexpr uint32_t LAYER = layer(19);  // what is drawn for the hand alone; previews leave it out

    Gizmo();
    struct Can {
        bool move = false, turn = false, scale = false;
    };
    // `at`: where the thing is, its axes those of what it is measured from.
    void place(const Camera3D& eye, const Transform& at, const Can& can);
    void light_up(Part part);

    Part part_at(const Camera3D& eye, Vec2 picture, Vec2 pointer) const;
    // Where the thing is after the pointer went from one place to the other with that part held.
    static Transform dragged(const Camera3D& eye, Vec2 picture, const Transform& start, Part part, Vec2 from, Vec2 to);

private:
    MeshInstance* add_part(Part part, MeshData mesh, const Color& color);
    Vec3 knob() const;

    struct Shown {
        Part part;
        MeshInstance* mesh;
        Color color;
    };
    std::vector<Shown> _parts;
    Transform _at;
    Can _can;
    float _size = 1;
    Part _lit = Part::none;
};
