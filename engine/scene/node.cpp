/*
 * Keeps the family links, names and groups of nodes and carries them into and out of a SceneTree.
 * insert() links a child and, when the parent is inside, sends the subtree through enter_tree(),
 * parents first, then make_ready(), children first; detach() undoes this and serves both
 * take_out() and free(). Timers, tweens, tasks and deferred calls live in the tree, so with_tree()
 * holds such requests back in _on_entering while the node is outside. Child order is kept twice:
 * in the sibling links and in _place, which the tree compares when it sorts.
 */
#include "engine/scene/node.h"

#include "engine/scene/scene_tree.h"

#include <algorithm>

namespace {
constexpr int NAMED_FROM = 8;  // more children than this are found through a table
}

Node::~Node() {
    forget_handles();
    for (Node* c = _first; c;) {
        Node* next = c->_next;
        c->_parent = nullptr;
        delete c;
        c = next;
    }
}

// The child is not linked yet, so the lookup cannot meet the child itself. With "Barn" and "Barn2"
// taken, a new "Barn" tries "Barn2" and settles on "Barn3".
void Node::name_uniquely(Node* child) {
    if (child->_name.empty() || !this->child(child->_name)) return;
    const std::string base = child->_name;
    for (int n = 2; this->child(child->_name); ++n) child->_name = base + std::to_string(n);
}

void Node::set_name(std::string name) {
    if (name == _name) return;
    // The table's keys are views into the nodes' own strings, so the entry must go before _name
    // changes.
    if (_parent && _parent->_names) _parent->_names->by_name.erase(_name);
    _name.clear();
    Node* parent = _parent;
    if (parent) {
        // Out of the way while a free name is looked for.
        std::string wanted = std::move(name);
        const std::string base = wanted;
        for (int n = 2; !wanted.empty() && parent->child(wanted); ++n) wanted = base + std::to_string(n);
        _name = std::move(wanted);
        if (parent->_names && !_name.empty()) parent->_names->by_name[_name] = this;
    } else {
        _name = std::move(name);
    }
}

Node* Node::insert(std::unique_ptr<Node> owned, Node* before) {
    Node* child = owned.release();
    child->_leaving = false;  // freed while it was nobody's: it lives on with whoever adds it
    name_uniquely(child);
    child->_parent = this;
    Node* previous = before ? before->_previous : _last;
    child->_previous = previous;
    child->_next = before;
    (previous ? previous->_next : _first) = child;
    (before ? before->_previous : _last) = child;
    ++_count;
    // Places at the end are spaced 1024 apart to leave room. Inserting between 0 and 1024 gives
    // 512; before a first child at 0, low is -2048 and the result -1024.
    if (!before) {
        child->_place = previous ? previous->_place + 1024 : 0;
    } else {
        const int64_t low = previous ? previous->_place : before->_place - 2048;
        // A gap of 1 would halve to 0 and repeat the previous child's place, so then all siblings
        // are renumbered 1024, 2048 and so on, which keeps their order.
        if (before->_place - low > 1) {
            child->_place = low + (before->_place - low) / 2;
        } else {
            int64_t place = 0;  // no room left between the two
            for (Node* c = _first; c; c = c->_next) c->_place = place += 1024;
        }
    }
    if (_names) {
        if (!child->_name.empty()) _names->by_name[child->_name] = child;
    } else if (_count > NAMED_FROM) {
        // The ninth child brings the table, which must take in the eight before it; from then on
        // insert(), set_name() and detach() keep it up to date.
        _names = std::make_unique<Names>();
        for (Node* c = _first; c; c = c->_next)
            if (!c->_name.empty()) _names->by_name[c->_name] = c;
    }
    child_changed(child, true);
    if (_tree) {
        child->enter_tree(_tree);
        if (child->_tree) child->make_ready();
    }
    return child;
}

void Node::detach() {
    if (_tree) exit_tree();
    if (!_parent) return;
    Node* parent = _parent;
    if (parent->_names && !_name.empty()) parent->_names->by_name.erase(_name);
    (_previous ? _previous->_next : parent->_first) = _next;
    (_next ? _next->_previous : parent->_last) = _previous;
    --parent->_count;
    // The own links forward stay until the node is put somewhere else, so that a walk over the siblings goes on.
    _parent = nullptr;
    parent->child_changed(this, false);
}

void Node::move_before(Node* sibling) {
    // Also covers a last child sent to the end, where _next and sibling are both null. A given
    // sibling must have the same parent, whose list is spliced below.
    if (!_parent || sibling == this || _next == sibling) return;
    Node* parent = _parent;
    (_previous ? _previous->_next : parent->_first) = _next;
    (_next ? _next->_previous : parent->_last) = _previous;
    Node* previous = sibling ? sibling->_previous : parent->_last;
    _previous = previous;
    _next = sibling;
    (previous ? previous->_next : parent->_first) = this;
    (sibling ? sibling->_previous : parent->_last) = this;
    int64_t place = 0;
    for (Node* c = parent->_first; c; c = c->_next) c->_place = place += 1024;
    if (_tree) _tree->_frame_work.sorted = _tree->_step_work.sorted = false;
    parent->child_changed(this, false);
    parent->child_changed(this, true);
}

std::unique_ptr<Node> Node::take_out() {
    if (!_parent) return nullptr;
    detach();
    return std::unique_ptr<Node>(this);
}

void Node::free() {
    if (_leaving) return;
    SceneTree* tree = _tree;
    // A child can be outside while its parent is already inside, as during enter_tree(); an
    // ancestor's tree then still delays the destruction.
    for (const Node* n = this; !tree && n; n = n->_parent) tree = n->_tree;
    _leaving = true;
    if (!_parent) return;  // whoever holds it destroys it
    detach();
    // Inside a tree the node lives until destroy_freed(), so a method that frees its own node can
    // finish. Outside every tree a child is gone as soon as free() returns.
    if (tree) tree->_freed.emplace_back(this);
    else delete this;
}

void Node::free_children() {
    while (_last) _last->free();
}

Node* Node::child(std::string_view name) const {
    if (name.empty()) return nullptr;
    if (_names) {
        const auto found = _names->by_name.find(name);
        return found == _names->by_name.end() ? nullptr : found->second;
    }
    for (Node* c = _first; c; c = c->_next)
        if (c->_name == name) return c;
    return nullptr;
}

// "Town/Center" steps to Town, then to Center. An empty path gives this node, so a trailing slash
// changes nothing; a leading slash asks for an empty name and gives nullptr.
Node* Node::at(std::string_view path) const {
    const Node* node = this;
    while (node && !path.empty()) {
        const size_t slash = path.find('/');
        node = node->child(path.substr(0, slash));
        path = slash == std::string_view::npos ? std::string_view() : path.substr(slash + 1);
    }
    return const_cast<Node*>(node);
}

Node* Node::find(std::string_view name) const {
    for (Node* c = _first; c; c = c->_next) {
        if (c->_name == name) return c;
        if (Node* below = c->find(name)) return below;
    }
    return nullptr;
}

bool Node::is_below(const Node* ancestor) const {
    for (const Node* n = _parent; n; n = n->_parent)
        if (n == ancestor) return true;
    return false;
}

void Node::join(Id group) {
    if (in_group(group)) return;
    _groups.push_back(group);
    if (!_tree) return;
    SceneTree::Group& g = _tree->_groups[group];
    g.sorted = g.members.empty();
    g.members.push_back(this);
}

void Node::leave(Id group) {
    if (std::erase(_groups, group) && _tree) std::erase(_tree->_groups[group].members, this);
}

bool Node::in_group(Id group) const { return std::find(_groups.begin(), _groups.end(), group) != _groups.end(); }

void Node::set_mode(NodeMode mode) {
    _mode = mode;
    refresh_off();
}

void Node::refresh_off() {
    _off = _mode == NodeMode::off || (_parent && _parent->_off);
    for (Node* c = _first; c; c = c->_next) c->refresh_off();
}

// Off wins over always, even when the always node sits below the one switched off. The climb is
// made only while the game is paused.
bool Node::running() const {
    if (!_tree || _off) return false;
    if (!_tree->_paused) return true;
    for (const Node* n = this; n; n = n->_parent)
        if (n->_mode == NodeMode::always) return true;
    return false;
}

void Node::run_frames(bool on, int priority) {
    if (_tree && _wants_frames) _tree->_frame_work.remove(this);
    _wants_frames = on;
    _frame_priority = static_cast<int16_t>(priority);
    if (_tree && on) _tree->_frame_work.add(this);
}

void Node::run_steps(bool on, int priority) {
    if (_tree && _wants_steps) _tree->_step_work.remove(this);
    _wants_steps = on;
    _step_priority = static_cast<int16_t>(priority);
    if (_tree && on) _tree->_step_work.add(this);
}

void Node::enter_tree(SceneTree* tree) {
    _tree = tree;
    _off = _mode == NodeMode::off || (_parent && _parent->_off);
    for (Id group : _groups) {
        SceneTree::Group& g = tree->_groups[group];
        g.sorted = g.members.empty();
        g.members.push_back(this);
    }
    if (_wants_frames) tree->_frame_work.add(this);
    if (_wants_steps) tree->_step_work.add(this);
    entering();
    enter();
    if (_tree != tree) return;  // it left again, by its own hand
    tree->node_entered.emit(this);
    // Children added by enter() have already entered through insert() and are skipped. A handler
    // that takes this node out ends the walk.
    for (Node* c = _first; c && _tree == tree; c = c->_next)
        if (!c->_tree) c->enter_tree(tree);
}

void Node::make_ready() {
    for (Node* c = _first; c && _tree; c = c->_next)
        if (c->_tree) c->make_ready();
    if (!_tree) return;
    // Taking a node out and putting it back brings no second ready(), but work queued meanwhile
    // still runs.
    if (!_was_ready) {
        _was_ready = true;
        ready();
    }
    if (_on_entering.empty() || !_tree) return;
    // Moved out first: work that takes the node out may queue more, which must not grow the list
    // being walked.
    auto waiting = std::move(_on_entering);
    _on_entering.clear();
    for (Waiting& w : waiting)
        if (_tree) w.work(*_tree);
}

void Node::exit_tree() {
    for (Node* c = _last; c; c = c->_previous)
        if (c->_tree) c->exit_tree();
    // Both hooks run while _tree is still set. Node3D clears its world in left(), so leave_tree()
    // can still use it.
    leave_tree();
    left();
    SceneTree* tree = _tree;
    if (_wants_frames) tree->_frame_work.remove(this);
    if (_wants_steps) tree->_step_work.remove(this);
    for (Id group : _groups) std::erase(tree->_groups[group].members, this);
    _tree = nullptr;
}

void Node::with_tree(Callback<void(SceneTree&)> work, Id slot) {
    if (_tree) work(*_tree);
    else _on_entering.push_back({slot, std::move(work)});
}

// Inside the tree the task runs up to its first wait before start() returns. Outside, a second
// start() for the slot replaces the first: stop() erases what waits and queues itself, leaving one
// stop and one start.
void Node::start(Id slot, Task task) {
    stop(slot);
    auto shared = std::make_shared<Task>(std::move(task));
    with_tree([this, slot, shared](SceneTree& tree) { tree.begin_task(this, slot, std::move(*shared)); }, slot);
}

void Node::stop(Id slot) {
    if (!slot) return;
    std::erase_if(_on_entering, [&](const Waiting& waiting) { return waiting.slot == slot; });
    // Outside the tree its tasks sleep: they end before they would wake.
    with_tree(
        [this, slot](SceneTree& tree) {
        for (auto& task : tree._tasks)
            if (task->slot == slot && task->owner == this) task->over = true;
        },
        slot);
}

bool Node::busy(Id slot) const {
    if (!_tree) return false;
    return std::any_of(_tree->_tasks.begin(), _tree->_tasks.end(),
                       [&](const auto& task) { return !task->over && task->slot == slot && task->owner == this; });
}

Tween& Node::tween() {
    // On the heap, so that the returned reference stays good while the list of tweens grows or the
    // tween waits for the tree.
    auto owned = std::make_unique<Tween>();
    Tween& tween = *owned;
    if (_tree) {
        _tree->_tweens.push_back({this, std::move(owned)});
    } else {
        with_tree([this, t = std::move(owned)](SceneTree& tree) mutable { tree._tweens.push_back({this, std::move(t)}); });
    }
    return tween;
}

void Node::defer(Callback<void()> call) {
    if (_tree) _tree->defer(this, std::move(call));
    else with_tree([this, c = std::move(call)](SceneTree& tree) mutable { tree.defer(this, std::move(c)); });
}

void Node::after(float seconds, Callback<void()> call) {
    // A period of 0 ends the timer after one call; every() passes its seconds as both first delay
    // and period.
    with_tree([this, seconds, c = std::move(call)](SceneTree& tree) mutable { tree._timers.push_back({this, seconds, 0, std::move(c)}); });
}

void Node::every(float seconds, Callback<void()> call) {
    with_tree([this, seconds, c = std::move(call)](SceneTree& tree) mutable {
        tree._timers.push_back({this, seconds, seconds, std::move(c)});
    });
}
