// Node3D: a node with a place in a World3D. Positions in metres, y up, front is +z at yaw 0.
// World3D: a world of things drawn, bodies, light and fog. The game has one, each preview stage its own;
// several cameras may look at the same. The engine's modules keep their part of a world in it (part<T>()).
#pragma once

#include "base/math.h"
#include "engine/scene/node.h"

#include <typeindex>

class World3D;

// What a thing in the world is, for whoever aims at it: filled by the feature that made it.
struct ThingRef {
    uint16_t kind = 0;  // 0: nothing in particular
    int16_t slot = -1;  // the plot it belongs to
    int16_t cell_x = -1, cell_y = -1;
    int64_t uid = 0;
    bool operator==(const ThingRef&) const = default;
};
enum class Surface : uint8_t { grass, hard, soil, water_bed };

class Node3D : public Node {
public:
    explicit Node3D(std::string name = {}) : Node(std::move(name)) { _is_3d = true; }

    const Transform& transform() const { return _local; }
    const Vec3& position() const { return _local.position; }
    const Quat& rotation() const { return _local.rotation; }
    const Vec3& scale() const { return _local.scale; }
    void set_transform(const Transform& t);
    void set_position(const Vec3& p);
    void set_rotation(const Quat& r);
    void set_angles(const Vec3& radians) { set_rotation(from_angles(radians)); }
    void set_yaw(float radians) { set_rotation(from_yaw(radians)); }
    void set_scale(const Vec3& s);
    void set_scale(float s) { set_scale(Vec3(s)); }

    const Mat4& world_matrix() const;  // renewed when asked for after a change
    Vec3 world_position() const { return Vec3(world_matrix()[3]); }
    Vec3 to_world(const Vec3& local) const { return transform_point(world_matrix(), local); }
    Vec3 to_local(const Vec3& world) const { return transform_point(glm::inverse(world_matrix()), world); }
    void set_world_position(const Vec3& p);
    void look_at(const Vec3& world_point);  // turns +z toward it
    // Stands in world coordinates whatever its parents do, and still ends with them.
    void set_independent(bool on);

    bool visible() const { return _visible; }  // its own switch
    void set_visible(bool on);
    bool shown() const { return _shown; }  // also those above it

    // Where this node belongs; nullptr outside the tree.
    World3D* world() const { return _world; }

protected:
    void entering() override;
    void left() override;
    // Called when the place in the world may have changed, once until world_matrix() is asked for again.
    virtual void moved() {}
    virtual void shown_changed() {}

private:
    void mark_moved();
    void refresh_shown(bool above);
    static Node3D* as_3d(Node* node) { return node && node->_is_3d ? static_cast<Node3D*>(node) : nullptr; }

    Transform _local;
    mutable Mat4 _matrix{1};
    World3D* _world = nullptr;
    Node3D* _above = nullptr;  // the parent when it is a Node3D
    mutable bool _stale = true;
    bool _visible = true, _shown = true, _independent = false;
    friend class World3D;
};

class World3D : public Node3D {
public:
    explicit World3D(std::string name = {}) : Node3D(std::move(name)) {}
    ~World3D() override;

    // The part of a module in this world, made when first asked for: `world->part<DrawWorld>()`.
    template <class T> T& part() {
        for (Part& p : _parts)
            if (p.type == typeid(T)) return *static_cast<T*>(p.object);
        T* made = new T(*this);
        _parts.push_back({typeid(T), made, [](void* object) { delete static_cast<T*>(object); }});
        return *made;
    }
    template <class T> T* part_if_any() const {
        for (const Part& p : _parts)
            if (p.type == typeid(T)) return static_cast<T*>(p.object);
        return nullptr;
    }

    bool covered = false;   // nobody can see it now: the window's picture goes without
    bool prepares = false;  // nobody sees it yet: only what its first picture will need is made

private:
    struct Part {
        std::type_index type;
        void* object;
        void (*destroy)(void*);
    };
    std::vector<Part> _parts;
};
