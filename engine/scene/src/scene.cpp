/*
 * Owns the tree of nodes and takes it through each frame in a fixed order: input, tasks, node
 * steps, timers, animation, layout, deferred work and freeing, then drawing. Code called on the
 * way may add or remove things, so the lists are walked by index, and entries that go are left as
 * gaps or sorted out later.
 */
#include "scene/scene.h"

#include <algorithm>

#include "core/deferred.h"
#include "core/task.h"
#include "scene/work.h"

Scene::Scene() : _root(std::make_unique<View>("Main")) {
    _root->_set_scene(this);
    _root->_enter();
    _root->_build();
}

// Timers are shared and may outlive the scene, so each is first told that it is no longer listed.
// The root leaves while it still has its scene, and the tree is gone before the members it may
// use.
Scene::~Scene() {
    for (const auto& timed : _timed) timed->_listed = false;
    _root->_leave();
    _root->_set_scene(nullptr);
    _root.reset();
    _timed.clear();
    Work::end_all();  // it may still read what goes with the program
}

Node* Scene::find(Node::Id id) const {
    const auto found = _nodes.find(id);
    return found == _nodes.end() ? nullptr : found->second;
}

std::vector<Node*> Scene::group(std::string_view name) {
    const auto found = _groups.find(name);
    if (found == _groups.end()) return {};
    count_order();
    std::vector<Node*> nodes = found->second;
    std::sort(nodes.begin(), nodes.end(), [](const Node* a, const Node* b) { return a->_order < b->_order; });
    return nodes;
}

// Numbers the tree only when it is marked as changed, each parent before its children, so that
// group() can sort by a plain number.
void Scene::count_order() {
    if (!_order_old) return;
    _next_order = 0;
    _count(*_root, false);
    _order_old = false;
}

void Scene::_count(Node& node, bool gathers) {
    node._order = _next_order++;
    if (gathers && node._stepping) {
        node._step_place = static_cast<std::uint32_t>(_steppers.size());
        _steppers.push_back(&node);
    }
    for (const auto& child : node._children) _count(*child, gathers);
}

void Scene::frame(double seconds) {
    ++_frame_number;
    _in_frame = true;
    _time += seconds;
    input_due();
    for (std::size_t i = 0; i < _input.size(); ++i) {
        // Moved out first, since a handler may add events and so make the list move in memory.
        // Those added are handled in this same frame.
        const InputEvent event = std::move(_input[i]);
        input(event);
    }
    _input.clear();
    sockets_due();
    Tasks::run_ready();
    _step_nodes(seconds);
    Tasks::run_frame();
    _advance_time(seconds);
    _animate(seconds);
    camera_due(seconds);
    layout_due();
    Deferred::run();
    _free_going();
    _in_frame = false;
    // Without drawing, the frame has still done all its steps above.
    if (!draws) return;
    draw_due();
    if (_drawer) _drawer->draw(*this);
    drawn();
    Tasks::run_ready();
}

void Scene::_step_nodes(double seconds) {
    if (_steppers_old) {
        _steppers.clear();
        _next_order = 0;
        // One walk renews both the order and the list of steppers, so both marks are cleared.
        _count(*_root, true);
        _order_old = _steppers_old = false;
    }
    // One that enters now begins with the next frame.
    for (std::size_t i = 0; i < _steppers.size(); ++i) {
        Node* const node = _steppers[i];
        if (!node) continue;
        if (!node->_stepping)
            _steppers_old = true;
        else if (!node->frozen() && !node->going())
            node->on_step(seconds);
    }
}

void Scene::_advance_time(double seconds) {
    // Taken beforehand, so timers added by a callback wait for the next frame. The shared pointer
    // in the loop keeps each alive while it advances.
    const std::size_t count = _timed.size();
    bool any_ended = false;
    for (std::size_t i = 0; i < count; ++i) {
        const std::shared_ptr<Timed> timed = _timed[i];
        // The owner's life is tested first, because _owner must not be touched once it has ended.
        const bool here = !timed->_owner_life.ended() && timed->_owner->_scene == this;
        if (here && timed->running() && timed->_begun_in != _frame_number && !timed->_owner->frozen())
            timed->_advance(seconds);
        any_ended = any_ended || !here || !timed->_running;
    }
    if (!any_ended) return;
    std::erase_if(_timed, [this](const std::shared_ptr<Timed>& timed) {
        const bool alive = !timed->_owner_life.ended();
        if (alive && timed->_running && timed->_owner->_scene == this) return false;
        timed->_listed = false;
        // A timer that still runs but whose owner left the scene is taken off the list without
        // being forgotten by its owner.
        if (alive && !timed->_running) timed->_owner->_forget(*timed);
        return true;
    });
}

void Scene::remove(Animated& animated) {
    // A gap, since it may go while they are run.
    std::replace(_animated.begin(), _animated.end(), &animated, static_cast<Animated*>(nullptr));
}

// Each pass goes over all before the next begins, so modifiers find the clips of all played, and
// attachments move only after the modifiers of all have run.
void Scene::_animate(double seconds) {
    std::erase(_animated, nullptr);
    for (std::size_t i = 0; i < _animated.size(); ++i)
        if (_animated[i]) _animated[i]->play_clips(seconds);
    for (std::size_t i = 0; i < _animated.size(); ++i)
        if (_animated[i]) _animated[i]->run_modifiers(seconds);
    for (std::size_t i = 0; i < _animated.size(); ++i)
        if (_animated[i]) _animated[i]->move_attachments();
    for (std::size_t i = 0; i < _animated.size(); ++i)
        if (_animated[i]) _animated[i]->settle(seconds);
}

void Scene::_free_going() {
    for (std::size_t i = 0; i < _going.size(); ++i) {
        // Kept by id because a node may already have been freed, for instance with its parent;
        // find() then gives null.
        Node* const node = find(_going[i]);
        if (node && node->_going) node->free_now();
    }
    _going.clear();
}
