/*
 * Owns the root and drives everything below it, one run_frame() at a time: fixed steps, then frame
 * work, tweens, timers and tasks, then deferred calls, layout and picture, and last the
 * destruction of freed nodes. Nodes register themselves in work lists and groups, which are sorted
 * only when next used. Callbacks may add or remove entries while a list is walked, so the loops
 * over work, tweens, timers and tasks go by index, fix their count at the start and leave removal
 * to a later sweep.
 */
#include "engine/scene/scene_tree.h"

#include "base/log.h"
#include "base/time.h"

#include <algorithm>

namespace {
constexpr int MOST_STEPS = 4, MOST_DEFERRED_ROUNDS = 100;
constexpr double USUAL_SHARE_MS = 3;
}

SceneTree::SceneTree() : _root(std::make_unique<Node>("root")) {
    _root->enter_tree(this);
    _root->make_ready();
}

SceneTree::~SceneTree() {
    // Nodes leave while the lists still exist; tasks and calls are then dropped before the nodes
    // that they may refer to.
    _root->exit_tree();
    _tasks.clear();
    _tweens.clear();
    _timers.clear();
    _deferred.clear();
    _freed.clear();
    _root.reset();
}

void SceneTree::WorkList::add(Node* node) {
    if (node->*index >= 0) return;
    node->*index = static_cast<int32_t>(nodes.size());
    nodes.push_back(node);
    sorted = false;
}

// The slot is emptied rather than erased, so that a run_work() in progress keeps its positions;
// sort() closes the gaps and renumbers.
void SceneTree::WorkList::remove(Node* node) {
    if (node->*index < 0) return;
    nodes[node->*index] = nullptr;
    node->*index = -1;
    sorted = false;
}

void SceneTree::WorkList::sort() {
    if (sorted) return;
    std::erase(nodes, nullptr);
    std::sort(nodes.begin(), nodes.end(), [this](const Node* a, const Node* b) {
        return a->*priority != b->*priority ? a->*priority < b->*priority : comes_before(a, b);
    });
    for (size_t i = 0; i < nodes.size(); ++i) nodes[i]->*index = static_cast<int32_t>(i);
    sorted = true;
}

bool SceneTree::comes_before(const Node* a, const Node* b) {
    if (a == b) return false;
    auto depth = [](const Node* n) {
        int d = 0;
        for (; n->_parent; n = n->_parent) ++d;
        return d;
    };
    const int da = depth(a), db = depth(b);
    // Lifts the deeper node to the other's level: from depths 3 and 1, a climbs twice. Then both
    // climb until they share a parent, where _place decides.
    for (int i = da; i > db; --i) a = a->_parent;
    for (int i = db; i > da; --i) b = b->_parent;
    if (a == b) return da < db;  // an ancestor comes before what is below it
    while (a->_parent != b->_parent) {
        a = a->_parent;
        b = b->_parent;
    }
    return a->_place < b->_place;
}

const std::vector<Node*>& SceneTree::group(Id name) {
    Group& g = _groups[name];
    if (!g.sorted) {
        std::sort(g.members.begin(), g.members.end(), comes_before);
        g.sorted = true;
    }
    return g.members;
}

void SceneTree::set_scene(std::unique_ptr<Node> scene) {
    if (_scene) _scene->free();
    _scene = scene.get();
    if (scene) _root->insert(std::move(scene), nullptr);
    scene_changed.emit();
}

std::unique_ptr<Node> SceneTree::take_scene() {
    if (!_scene) return nullptr;
    auto scene = _scene->take_out();
    _scene = nullptr;
    return scene;
}

void SceneTree::run_work(WorkList& list, void (Node::*work)(float), float delta_s) {
    list.sort();
    // Nodes added during the run come after count and wait for the next one. running() is asked at
    // each turn, so an earlier node can switch off a later one.
    const size_t count = list.nodes.size();
    for (size_t i = 0; i < count && i < list.nodes.size(); ++i) {
        Node* node = list.nodes[i];
        if (node && node->running()) (node->*work)(delta_s);
    }
}

void SceneTree::run_phase(Phase phase, float delta_s) {
    for (size_t i = 0; i < _phases.size(); ++i)
        if (_phases[i].phase == phase) _phases[i].work(delta_s);
}

void SceneTree::run_frame(float real_delta_s) {
    const float delta_s = real_delta_s * _speed;
    ++_frame_number;
    share(USUAL_SHARE_MS);
    Stopwatch watch;
    run_phase(Phase::before, real_delta_s);
    _times.input_ms = static_cast<float>(watch.ms());

    watch.restart();
    // Four steps a frame at most, more when sped up: speed 2 allows 8, speed 0.5 still 4.
    const int most = std::max(MOST_STEPS, static_cast<int>(MOST_STEPS * _speed));
    _left_over += delta_s;
    // With steps of 1/60 s, a frame of 0.04 s runs two and keeps about 0.0067 s, so _fraction
    // becomes 0.4. The 0.999 lets a step run when rounding leaves the sum a hair short, and max()
    // then keeps the remainder from going below zero.
    for (int n = 0; _left_over >= STEP_S * 0.999f; ++n) {
        if (n == most) {
            _left_over = 0;  // too slow a machine: the world goes slower rather than ever later
            break;
        }
        _left_over = std::max(0.0f, _left_over - STEP_S);
        ++_step_number;
        run_work(_step_work, &Node::step, STEP_S);
        run_tasks(WaitFor::step, STEP_S);
        run_phase(Phase::after_steps, STEP_S);
    }
    _fraction = _left_over / STEP_S;
    _times.steps_ms = static_cast<float>(watch.ms());

    watch.restart();
    run_work(_frame_work, &Node::frame, delta_s);
    run_tweens(delta_s);
    run_timers(delta_s);
    run_tasks(WaitFor::frame, delta_s);
    _times.frame_ms = static_cast<float>(watch.ms());

    watch.restart();
    run_deferred();
    run_phase(Phase::poses, delta_s);
    run_phase(Phase::attachments, delta_s);
    run_phase(Phase::layout, delta_s);
    // Once more, because the phases above may post calls whose effects belong in this frame's
    // picture.
    run_deferred();
    _times.layout_ms = static_cast<float>(watch.ms());

    watch.restart();
    run_phase(Phase::picture, delta_s);
    run_phase(Phase::end, delta_s);
    destroy_freed();
    _times.picture_ms = static_cast<float>(watch.ms());
}

void SceneTree::picture_drawn() { ++_pictures; }

// Records whether there was an owner, because a dead one also reads as nullptr: an unowned call
// runs, a call whose owner is gone does not.
void SceneTree::defer(Node* owner, Callback<void()> call) { _deferred.push_back({owner, owner != nullptr, std::move(call)}); }

void SceneTree::defer_from_anywhere(Callback<void()> call) {
    std::lock_guard lock(_foreign_lock);
    _foreign.push_back(std::move(call));
}

void SceneTree::tell_endless(const Deferred& call) {
    if (_told_endless) return;
    _told_endless = true;
    const Node* owner = call.owner.get();
    log_error("[frame] deferred calls of %s never end", owner && !owner->name().empty() ? owner->name().c_str() : "a node without a name");
}

void SceneTree::run_deferred() {
    {
        // Calls from other threads are only taken over here; they run below, after the lock is
        // released, on the thread that runs the frame.
        std::lock_guard lock(_foreign_lock);
        for (auto& call : _foreign) _deferred.push_back({nullptr, false, std::move(call)});
        _foreign.clear();
    }
    int rounds = 0;
    do {
        while (!_deferred.empty()) {
            // Somebody's call posts the next one, and that the next. The rest waits for the next frame.
            if (++rounds > MOST_DEFERRED_ROUNDS) return tell_endless(_deferred.front());
            // Calls posted from now on land in the emptied _deferred, not in the list being
            // walked. Each swap is one round, and 100 are allowed per run.
            std::swap(_deferred, _deferred_now);
            for (Deferred& d : _deferred_now) {
                if (!d.owned) d.call();
                else if (Node* owner = d.owner.get(); owner && !owner->leaving()) d.call();
            }
            _deferred_now.clear();
        }
        run_tasks(WaitFor::deferred, 0);
    } while (!_deferred.empty());
}

void SceneTree::run_tweens(float delta_s) {
    const size_t count = _tweens.size();
    bool any_over = false;
    for (size_t i = 0; i < count; ++i) {
        Node* owner = _tweens[i].owner.get();
        if (!owner || owner->leaving()) {
            any_over = true;
            _tweens[i].tween->stop();
            continue;
        }
        if (!owner->running()) continue;
        Tween* tween = _tweens[i].tween.get();  // the list may grow while it runs
        if (!tween->running() || !tween->advance(delta_s)) any_over = true;
    }
    if (any_over) std::erase_if(_tweens, [](const RunningTween& t) { return !t.tween->running(); });
}

void SceneTree::run_timers(float delta_s) {
    const size_t count = _timers.size();
    bool any_over = false;
    for (size_t i = 0; i < count; ++i) {
        Node* owner = _timers[i].owner.get();
        if (!owner || owner->leaving()) {
            _timers[i].call = nullptr;
            any_over = true;
            continue;
        }
        if (!owner->running() || (_timers[i].left -= delta_s) > 0) continue;
        // Taken out while it runs, because the call may add timers and so move the list's storage.
        Callback<void()> call = std::move(_timers[i].call);
        call();
        if (_timers[i].period > 0) {
            // Adding to the overrun keeps the rhythm: with a period of 1 s and left at -0.02, the
            // next call is due in 0.98 s. A delay longer than a period is not made up call by
            // call; left becomes 0 and one call follows in the next frame.
            _timers[i].left = std::max(_timers[i].left + _timers[i].period, 0.0f);
            _timers[i].call = std::move(call);
        } else {
            any_over = true;
        }
    }
    if (any_over) std::erase_if(_timers, [](const Timer& t) { return !t.call; });
}

void SceneTree::begin_task(Node* owner, Id slot, Task task) {
    if (!task.handle()) return;
    auto running = std::make_unique<RunningTask>();
    running->owner = owner;
    running->slot = slot;
    running->task = std::move(task);
    running->run.innermost = running->task.handle();
    // The promise keeps this address, which holds because RunningTask lives on the heap while
    // _tasks may grow.
    running->task.handle().promise().run = &running->run;
    RunningTask& ref = *running;
    _tasks.push_back(std::move(running));
    resume(ref);
}

void SceneTree::resume(RunningTask& task) {
    // Marks a coroutine that is on the call stack, which the sweeps must not destroy even if it
    // stops its own slot.
    task.busy = true;
    do {
        task.run.wait = {};
        task.run.innermost.resume();
        // Without a wait the task has begun or ended another one, and goes on at once.
    } while (task.run.innermost && task.run.wait.kind == WaitFor::nothing && !task.over);
    task.busy = false;
    if (!task.run.innermost) task.over = true;
}

void SceneTree::run_tasks(WaitFor moment, float delta_s) {
    const size_t count = _tasks.size();
    bool any_over = false;
    const int pictures = moment == WaitFor::frame ? std::exchange(_pictures, 0) : 0;
    for (size_t i = 0; i < count; ++i) {
        RunningTask& task = *_tasks[i];
        Node* owner = task.owner.get();
        if (!owner || owner->leaving()) task.over = true;
        if (task.over) {
            any_over = true;
            continue;
        }
        if (task.busy || !owner->running()) continue;
        Wait& wait = task.run.wait;
        bool due = false;
        // A count of 3 is due at the third matching moment; 0 and 1 both mean the next.
        if (wait.kind == moment) due = --wait.count <= 0;
        else if (moment == WaitFor::frame && wait.kind == WaitFor::seconds) due = (wait.seconds -= delta_s) <= 0;
        else if (moment == WaitFor::frame && wait.kind == WaitFor::drawn) due = (wait.count -= pictures) <= 0;
        else if (moment == WaitFor::frame && wait.kind == WaitFor::signal) due = *wait.told;
        if (due) resume(task);
        any_over = any_over || task.over;
    }
    if (any_over) std::erase_if(_tasks, [](const auto& t) { return t->over && !t->busy; });
}

void SceneTree::destroy_freed() {
    if (_freed.empty()) return;
    // Tasks first: what they hold may still speak to their node.
    auto gone = [](const Weak<Node>& owner) {
        // free() marks only the node it is called on, so owners further down climb to the top of
        // their branch. A branch taken out alive has a top that is not leaving, and keeps its
        // sleeping tasks.
        const Node* top = owner.get();
        while (top && top->parent()) top = top->parent();
        return !top || top->leaving();
    };
    std::erase_if(_tasks, [&](const auto& t) { return !t->busy && gone(t->owner); });
    std::erase_if(_tweens, [&](const RunningTween& t) { return gone(t.owner); });
    std::erase_if(_timers, [&](const Timer& t) { return gone(t.owner); });
    while (!_freed.empty()) {
        // Destructors may free further nodes; these land in the emptied _freed and get another
        // pass.
        auto nodes = std::move(_freed);
        _freed.clear();
    }
}
