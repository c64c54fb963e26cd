// SceneTree: the running program. Its root holds the services, which live for the whole run, and the current scene.
//
// One frame, in this order: input and network (Phase::before) - fixed steps of 1/60 s, none to four - frame
// updates - tweens, timers, tasks - deferred calls until none is left - poses - attachments - layout - picture -
// destruction of what was freed. Everything runs on the main thread; only defer_from_anywhere may be called from others.
#pragma once

#include "base/time.h"
#include "engine/scene/node.h"

#include <memory>
#include <mutex>
#include <typeindex>
#include <vector>

enum class Phase : uint8_t { before, after_steps, poses, attachments, layout, picture, end };
constexpr float STEP_S = 1.0f / 60.0f;

class SceneTree {
public:
    SceneTree();
    ~SceneTree();
    SceneTree(const SceneTree&) = delete;

    Node& root() { return *_root; }

    // --- services: nodes below the root that callers find by type ---
    template <class T, class... Args> T* add_service(Args&&... args) {
        T* service = _root->add<T>(std::forward<Args>(args)...);
        _services.emplace_back(std::type_index(typeid(T)), service);
        return service;
    }
    template <class T> T* service() const {
        for (const auto& [type, node] : _services)
            if (type == typeid(T)) return static_cast<T*>(node.get());
        return nullptr;
    }

    // --- scenes ---
    Node* scene() const { return _scene.get(); }
    void set_scene(std::unique_ptr<Node> scene);  // frees the old one
    std::unique_ptr<Node> take_scene();           // alive and standing still, to be put back later

    // --- groups ---
    const std::vector<Node*>& group(Id name);  // in tree order; valid until somebody joins or leaves
    template <class T> T* first(Id name) {
        for (Node* n : group(name))
            if (T* t = dynamic_cast<T*>(n)) return t;
        return nullptr;
    }
    bool has_group(Id name) { return !group(name).empty(); }

    // --- time ---
    void run_frame(float delta_s);
    void set_paused(bool on) { _paused = on; }
    bool paused() const { return _paused; }
    void set_speed(float factor) { _speed = factor; }
    float step_fraction() const { return _fraction; }  // how far the picture lies between the last two steps
    uint64_t frame_number() const { return _frame_number; }
    uint64_t step_number() const { return _step_number; }
    void picture_drawn();  // told by the renderer after each picture
    // Farms, caves, new land: what can wait does a little each frame, and goes on while there is time. All take theirs from
    // one share of the frame, so that several side by side don't make it a long one.
    bool has_time() const { return _share_watch.ms() < _share_ms; }
    void share(double ms) {  // from now on, until the frame ends
        _share_watch.restart();
        _share_ms = ms;
    }

    void defer(Node* owner, Callback<void()> call);  // owner nullptr: always runs
    void defer_from_anywhere(Callback<void()> call);
    void run_deferred();
    // Work of the engine's own modules at its place in the frame.
    void on_phase(Phase phase, Callback<void(float)> work) { _phases.push_back({phase, std::move(work)}); }

    Signal<Node*> node_entered;
    Signal<> scene_changed;

    // What the latest run of each part of a frame took, for the stall lines.
    struct Times {
        float input_ms = 0, steps_ms = 0, frame_ms = 0, layout_ms = 0, picture_ms = 0;
    };
    const Times& times() const { return _times; }

private:
    friend class Node;
    struct Group {
        std::vector<Node*> members;
        bool sorted = true;
    };
    struct Deferred {
        Weak<Node> owner;
        bool owned;
        Callback<void()> call;
    };
    struct Timer {
        Weak<Node> owner;
        float left, period;
        Callback<void()> call;
    };
    struct RunningTask {
        Weak<Node> owner;
        Id slot;
        Task task;
        TaskRun run;
        bool busy = false, over = false;  // busy: its code is running now, so it cannot be destroyed yet
    };
    struct RunningTween {
        Weak<Node> owner;
        std::unique_ptr<Tween> tween;
    };
    struct PhaseWork {
        Phase phase;
        Callback<void(float)> work;
    };

    // Nodes with work of one kind. A node that leaves in the middle of a walk leaves a hole behind.
    struct WorkList {
        std::vector<Node*> nodes;
        int32_t Node::*index;
        int16_t Node::*priority;
        bool sorted = true;
        void add(Node* node);
        void remove(Node* node);
        void sort();
    };

    void tell_endless(const Deferred& call);
    static bool comes_before(const Node* a, const Node* b);
    void run_work(WorkList& list, void (Node::*work)(float), float delta_s);
    void run_phase(Phase phase, float delta_s);
    void run_tweens(float delta_s);
    void run_timers(float delta_s);
    void run_tasks(WaitFor moment, float delta_s);
    void resume(RunningTask& task);
    void begin_task(Node* owner, Id slot, Task task);
    void destroy_freed();

    std::unique_ptr<Node> _root;
    Weak<Node> _scene;
    std::vector<std::pair<std::type_index, Weak<Node>>> _services;
    std::unordered_map<Id, Group> _groups;
    WorkList _frame_work{{}, &Node::_frame_index, &Node::_frame_priority}, _step_work{{}, &Node::_step_index, &Node::_step_priority};
    std::vector<Deferred> _deferred, _deferred_now;
    std::vector<Timer> _timers;
    std::vector<std::unique_ptr<RunningTask>> _tasks;
    std::vector<RunningTween> _tweens;
    std::vector<PhaseWork> _phases;
    std::vector<std::unique_ptr<Node>> _freed;
    std::mutex _foreign_lock;
    std::vector<Callback<void()>> _foreign;
    float _left_over = 0, _fraction = 0, _speed = 1;
    Stopwatch _share_watch;
    double _share_ms = 0;
    uint64_t _frame_number = 0, _step_number = 0;
    int _pictures = 0;
    bool _paused = false, _told_endless = false;
    Times _times;
};
