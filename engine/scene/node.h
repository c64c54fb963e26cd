// Node: a named part of the running program, with children, groups and a life in the tree.
// Parents own their children. free() takes a node out of tree, names and groups at once and destroys it at
// the frame's end; nothing else deletes a node. Keep nodes of others in Weak<T>.
//
// A node without frame or step work costs nothing per frame. Who wants some calls run_frames() or run_steps()
// (in the constructor, mostly) and overrides frame() or step().
#pragma once

#include "base/id.h"
#include "base/weak.h"
#include "engine/scene/task.h"
#include "engine/scene/tween.h"

#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

class SceneTree;

// clang-format off
enum class NodeMode : uint8_t {
    inherit,      // as the parent; the root runs while the game is not paused
    off,          // this node and all below it stand still, tweens, timers and tasks too
    always,       // also while the game is paused
};
// clang-format on

class Node : public Tracked {
public:
    explicit Node(std::string name = {}) : _name(std::move(name)) {}
    virtual ~Node();

    // --- family ---
    // Names are unique among siblings and kept byte for byte; a second "Barn" becomes "Barn2". Unnamed is fine.
    const std::string& name() const { return _name; }
    void set_name(std::string name);
    template <class T, class... Args> T* add(Args&&... args) { return add_child(std::make_unique<T>(std::forward<Args>(args)...)); }
    template <class T> T* add_child(std::unique_ptr<T> child) {
        T* pointer = child.get();
        insert(std::unique_ptr<Node>(std::move(child)), nullptr);
        return pointer;
    }
    Node* insert(std::unique_ptr<Node> child, Node* before);  // before nullptr: as the last
    void move_before(Node* sibling);                          // nullptr: to the end
    std::unique_ptr<Node> take_out();                         // alive, to be put back elsewhere
    void free();
    void free_children();
    bool leaving() const { return _leaving; }  // free() was called

    Node* parent() const { return _parent; }
    Node* first_child() const { return _first; }
    Node* next_sibling() const { return _next; }
    Node* previous_sibling() const { return _previous; }
    int child_count() const { return _count; }
    struct Children {
        struct Iterator {
            Node* node;
            Node* operator*() const { return node; }
            Iterator& operator++() {
                node = node->_next;
                return *this;
            }
            bool operator!=(const Iterator& o) const { return node != o.node; }
        };
        Node* first;
        Iterator begin() const { return {first}; }
        Iterator end() const { return {nullptr}; }
    };
    Children children() const { return {_first}; }  // adding while walking is fine, freeing the current one is not

    // --- looking things up; nullptr when missing or of another type ---
    Node* child(std::string_view name) const;  // constant time
    Node* at(std::string_view path) const;     // "Town/Center"
    Node* find(std::string_view name) const;   // first below, depth first
    template <class T> T* child(std::string_view name) const { return dynamic_cast<T*>(child(name)); }
    template <class T> T* at(std::string_view path) const { return dynamic_cast<T*>(at(path)); }
    template <class T> T* find(std::string_view name) const { return dynamic_cast<T*>(find(name)); }
    template <class T> T* find() const {
        for (Node* c = _first; c; c = c->_next) {
            if (T* t = dynamic_cast<T*>(c)) return t;
            if (T* t = c->find<T>()) return t;
        }
        return nullptr;
    }
    template <class T> T* above() const {  // nearest ancestor of that type
        for (Node* n = _parent; n; n = n->_parent)
            if (T* t = dynamic_cast<T*>(n)) return t;
        return nullptr;
    }
    bool is_below(const Node* ancestor) const;

    // --- tree, groups ---
    SceneTree* tree() const { return _tree; }  // nullptr while outside
    bool inside() const { return _tree != nullptr; }
    void join(Id group);
    void leave(Id group);
    bool in_group(Id group) const;

    // --- time ---
    NodeMode mode() const { return _mode; }
    void set_mode(NodeMode mode);
    bool running() const;                               // in the tree and not switched off or paused
    void run_frames(bool on = true, int priority = 0);  // lower priorities first, then tree order
    void run_steps(bool on = true, int priority = 0);

    // Replaces the task in that slot; `start({}, ...)` runs beside all others.
    void start(Id slot, Task task);
    void stop(Id slot);
    bool busy(Id slot) const;
    Tween& tween();  // see tween.h
    // Called once after the frame's updates, in the order of posting, unless the node is gone by then.
    void defer(Callback<void()> call);
    void after(float seconds, Callback<void()> call);  // both stop with the node
    void every(float seconds, Callback<void()> call);

protected:
    // For the engine's own classes, which pass the call on to their base; features use enter() and leave_tree().
    virtual void entering() {}
    virtual void left() {}

    virtual void enter() {}  // entering the tree: parent first
    virtual void ready() {}  // once in its life, children first
    virtual void frame(float delta_s) {}
    virtual void step(float delta_s) {}  // delta_s is 1/60
    virtual void leave_tree() {}         // leaving the tree: children first
    virtual void child_changed(Node* child, bool added) {}

private:
    friend class SceneTree;
    friend class Node3D;
    struct Names {
        std::unordered_map<std::string_view, Node*> by_name;
    };

    void detach();
    void name_uniquely(Node* child);
    void enter_tree(SceneTree* tree);
    void make_ready();
    void exit_tree();
    void refresh_off();
    // Now when inside the tree, else on entering it. Work for a slot of tasks can be called off until then.
    void with_tree(Callback<void(SceneTree&)> work, Id slot = {});

    std::string _name;
    Node *_parent = nullptr, *_first = nullptr, *_last = nullptr, *_next = nullptr, *_previous = nullptr;
    SceneTree* _tree = nullptr;
    std::unique_ptr<Names> _names;
    std::vector<Id> _groups;
    int64_t _place = 0;  // grows from sibling to sibling
    int32_t _count = 0;
    struct Waiting {
        Id slot;
        Callback<void(SceneTree&)> work;
    };
    std::vector<Waiting> _on_entering;
    int32_t _frame_index = -1, _step_index = -1;  // places in the tree's lists of work
    int16_t _frame_priority = 0, _step_priority = 0;
    bool _wants_frames = false, _wants_steps = false, _was_ready = false, _leaving = false;
    bool _off = false;    // this node or one above is switched off
    bool _is_3d = false;  // a Node3D, which is asked a thousand times a frame
    NodeMode _mode = NodeMode::inherit;
};
