/*
 * Implements the node tree: who owns whom, how nodes enter and leave a scene, and what they
 * inherit from above. A parent owns its children, while parent, view and scene are plain pointers
 * that _add, _take_out and move_under keep in step. Entering registers the whole subtree with the
 * scene first, then calls on_enter from the top down and on_build from the bottom up. Hooks may
 * change the tree while it is being told, so _tell_children and _life guard against nodes that
 * move or vanish. Tweens and timers are kept by their owner and listed with its scene while it is
 * in one.
 */
#include "scene/node.h"

#include <algorithm>

#include "core/deferred.h"
#include "core/lists.h"
#include "scene/scene.h"
#include "scene/tween.h"
#include "scene/view.h"

// Rarely needed state, made by _more on first use so that simple nodes don't pay for it. Reading
// code checks _extras for null instead of creating it.
struct Node::Extras {
    Signal<bool> shown_changed;
    std::vector<std::string> groups;
    std::vector<std::shared_ptr<Timed>> timed;  // what runs
    std::vector<std::pair<std::string, std::weak_ptr<Tween>>> named_tweens;
};

namespace {
Node::Id next_id = 1;
}

Node::Node(std::string name) : Node(Kind::PLAIN, std::move(name)) {}

Node::Node(Kind kind, std::string name) : _id(next_id++), _name(std::move(name)), _kind(kind) {}

Node::~Node() {
    // Ended before the children go, so whoever watches this life already finds it over while they
    // are destroyed.
    _life.end();
    _drop_children();
}

void Node::_drop_children() {
    while (!_children.empty()) {
        // The child is moved out and off the list before its destructor runs, so that destructor
        // never meets a half-dead entry among its siblings. The last child goes first.
        const std::unique_ptr<Node> last = std::move(_children.back());
        _children.pop_back();
    }
}

Node::Extras& Node::_more() {
    if (!_extras) _extras = std::make_unique<Extras>();
    return *_extras;
}

// --- The family ---

void Node::_add(std::unique_ptr<Node> child, std::size_t place) {
    Node& node = *child;
    place = std::min(place, _children.size());
    _children.insert(_children.begin() + static_cast<std::ptrdiff_t>(place), std::move(child));
    node._parent = this;
    node._inherit();
    node._spread_moved_over();
    node._set_view(_view_below());
    // Outside a scene no hook is called; that waits until this node or one above it is added to a
    // scene.
    if (!_scene) return;
    // The whole subtree is registered before the first on_enter, so a hook can already reach all
    // of it through the scene.
    node._set_scene(_scene);
    node._enter();
    node._build();
}

std::unique_ptr<Node> Node::_take_out() {
    if (!_parent) return nullptr;
    if (_scene) {
        // The hooks run while the subtree is still registered, so on_leave can use the scene.
        _leave();
        _set_scene(nullptr);
    }
    auto& siblings = _parent->_children;
    const auto at = std::find_if(siblings.begin(), siblings.end(), [this](const auto& node) { return &*node == this; });
    // Ownership has to be taken first, as erasing the entry would otherwise destroy this node.
    std::unique_ptr<Node> self = std::move(*at);
    siblings.erase(at);
    _parent = nullptr;
    // A node taken out after free_later is no longer marked as going, nor are its children.
    if (_going) _set_going(false);
    _set_view(nullptr);
    _inherit();
    _spread_moved_over();
    return self;
}

void Node::move_under(Node& parent) {
    // Moving under itself or one of its own descendants would cut a loop off from the tree.
    if (!_parent || &parent == _parent || &parent == this || parent.is_under(*this)) return;
    // Between scenes the node leaves and enters with all hooks; within one scene it just changes
    // parents, and neither on_leave nor on_enter is called.
    if (parent._scene != _scene) {
        parent._add(_take_out(), parent._children.size());
        return;
    }
    auto& siblings = _parent->_children;
    const auto at = std::find_if(siblings.begin(), siblings.end(), [this](const auto& node) { return &*node == this; });
    // The two lists are different, since the current parent was ruled out above, so the push
    // leaves the iterator valid.
    parent._children.push_back(std::move(*at));
    siblings.erase(at);
    _parent = &parent;
    if (_scene) _scene->_order_old = _scene->_steppers_old = true;
    _set_view(parent._view_below());
    _inherit();
    _spread_moved_over();
}

std::size_t Node::place() const {
    if (!_parent) return 0;
    const auto& siblings = _parent->_children;
    return static_cast<std::size_t>(
        std::find_if(siblings.begin(), siblings.end(), [this](const auto& node) { return &*node == this; }) -
        siblings.begin());
}

void Node::move_to_place(std::size_t place) {
    if (!_parent) return;
    auto& siblings = _parent->_children;
    const auto from = siblings.begin() + static_cast<std::ptrdiff_t>(this->place());
    // The node itself is among its siblings, so their number is at least 1 and the subtraction
    // can't wrap.
    const auto to = siblings.begin() + static_cast<std::ptrdiff_t>(std::min(place, siblings.size() - 1));
    // In a, b, c, d, moving a to place 2 gives b, c, a, d; moving d to place 1 takes the next line
    // and gives a, d, b, c. The others keep their order.
    if (from < to) std::rotate(from, from + 1, to + 1);
    if (to < from) std::rotate(to, from, from + 1);
    if (_scene) _scene->_order_old = _scene->_steppers_old = true;
    if (from != to) _spread_moved_over();
}

bool Node::is_under(const Node& other) const {
    for (const Node* node = _parent; node; node = node->_parent)
        if (node == &other) return true;
    return false;
}

Node* Node::child(std::string_view name) const {
    for (const auto& node : _children)
        if (node->_name == name) return node.get();
    return nullptr;
}

// Goes depth first: a child's whole subtree is searched before its next sibling, so a deep match
// can win over a shallow one further on.
Node* Node::find(std::string_view name) const {
    for (const auto& node : _children) {
        if (node->_name == name) return node.get();
        if (Node* found = node->find(name)) return found;
    }
    return nullptr;
}

void Node::walk(const std::function<bool(Node&)>& visit) const {
    // What visit returns decides whether the walk goes below that node. The lists are walked
    // directly, so visit must not add or remove children in them.
    for (const auto& node : _children)
        if (visit(*node)) node->walk(visit);
}

// --- The three ends ---

void Node::free_now() {
    // Holds the node until the end of this function, so it must not be touched after the call. A
    // node without a parent is owned elsewhere and is left alone.
    const std::unique_ptr<Node> self = _take_out();
    if (self) _set_going(true);
}

void Node::free_later() {
    if (_going) return;
    if (!_scene) return free_now();
    _set_going(true);
    // The scene gets the id rather than a pointer, so nothing dangles if the node is destroyed
    // sooner.
    _scene->_going.push_back(_id);
}

void Node::_set_going(bool going) {
    // The life ends as soon as the node is marked, not when it is destroyed, and the same goes for
    // everything below it.
    if (going && !_going) _life.end();
    _going = going;
    for (const auto& node : _children) node->_set_going(going);
}

// --- The scene ---

View* Node::_view_below() { return _kind == Kind::VIEW ? static_cast<View*>(this) : _view; }

void Node::_set_view(View* view) {
    if (view == _view) return;
    View* const was = std::exchange(_view, view);
    _world_changed(was);
    // Nodes below a view belong to that view, so a change above doesn't reach them.
    if (_kind == Kind::VIEW) return;
    for (const auto& node : _children) node->_set_view(view);
}

void Node::_set_scene(Scene* scene) {
    Scene* const was = _scene;
    if (_scene) {
        _scene->_nodes.erase(_id);
        if (_kind == Kind::VIEW) std::erase(_scene->_views, static_cast<View*>(this));
        _scene->_order_old = _scene->_steppers_old = true;
        // The entry is emptied, not erased, so the places of the other steppers stay right. The
        // comparison guards against a place that is out of date.
        if (_step_place < _scene->_steppers.size() && _scene->_steppers[_step_place] == this)
            _scene->_steppers[_step_place] = nullptr;
        if (_extras) {
            for (const std::string& group : _extras->groups) std::erase(_scene->_groups[group], this);
            for (const auto& timed : _extras->timed)
                if (timed->_only_in_scene) timed->_running = false;
        }
    }
    _scene = scene;
    if (_scene) {
        _scene->_nodes.emplace(_id, this);
        if (_kind == Kind::VIEW && _parent) _scene->_views.push_back(static_cast<View*>(this));
        _scene->_order_old = true;
        if (_stepping) _scene->_steppers_old = true;
        if (_extras) {
            for (const std::string& group : _extras->groups) _scene->_groups[group].push_back(this);
            for (const auto& timed : _extras->timed)
                if (timed->_running) timed->_begin();
        }
    }
    _scene_changed(was);
    for (const auto& node : _children) node->_set_scene(scene);
}

// Whoever hears of it may add and take out nodes, this one too. Those that were told hear nothing twice, so the walk
// begins anew where one has moved.
void Node::_tell_children(void (Node::*what)()) {
    // Copied beforehand, because a call may destroy this node and its members must not be read
    // after that.
    const auto life = _life.watch();
    const Scene* const scene = _scene;
    const Id id = _id;
    for (std::size_t i = 0; i < _children.size();) {
        Node* const node = _children[i].get();
        (node->*what)();
        if (life.ended() && !(scene && scene->find(id))) return;  // who is freed later is still there
        // If the first of a, b, c takes itself out, b has moved into its slot, and going on at 1
        // would skip it. Starting again at 0 is harmless, as told nodes return at once.
        const bool moved = i >= _children.size() || _children[i].get() != node;
        i = moved ? 0 : i + 1;
    }
}

void Node::_enter() {
    if (_entered || !_scene) return;
    // Set before the hook, so that a walk begun from within on_enter doesn't call it a second
    // time.
    _entered = true;
    on_enter();
    _tell_children(&Node::_enter);
}

void Node::_build() {
    // The children come first, so on_build finds them built. _leave does not clear _built, so a
    // node that enters again gets on_enter but not another on_build.
    _tell_children(&Node::_build);
    if (_built || !_scene) return;
    _built = true;
    on_build();
}

void Node::_leave() {
    if (!_entered) return;
    on_leave();
    _entered = false;
    _tell_children(&Node::_leave);
}

void Node::join(std::string_view group) {
    if (is_in(group)) return;
    _more().groups.emplace_back(group);
    if (_scene) _scene->_groups[std::string(group)].push_back(this);
}

bool Node::is_in(std::string_view group) const { return _extras && holds(_extras->groups, group); }

void Node::set_stepping(bool on) {
    if (on == _stepping) return;
    _stepping = on;
    // Switching off does not mark the list as out of date, it just clears the flag.
    if (_scene && on) _scene->_steppers_old = true;
}

void Node::set_frozen(bool on) {
    _frozen = on;
    // Children fetch the new state from their parent themselves, and the walk stops wherever
    // nothing changes.
    _tell_children(&Node::_inherit);
}

void Node::set_hidden(std::uint32_t reason, bool on) {
    const bool was_visible = visible(), was = shown();
    // Reasons are bits that add up: with 1 and 2 set _hidden is 3, and taking back 1 leaves 2, so
    // the node stays hidden.
    _hidden = on ? _hidden | reason : _hidden & ~reason;
    const bool is = shown();
    if (was_visible != visible()) _hiding_changed();
    if (was != is && _tell_shown(is)) _tell_children(&Node::_inherit);
}

// Whether it is still there: who hears of it may free it.
bool Node::_tell_shown(bool on) {
    const auto life = _life.watch();
    on_shown(on);
    if (!life.ended() && _extras) _extras->shown_changed(on);
    return !life.ended();
}

void Node::_inherit() {
    const bool was_shown = shown(), was_frozen = frozen();
    _hidden_above = _parent && !_parent->shown();
    _frozen_above = _parent && _parent->frozen();
    const bool is_shown = shown();
    if (was_shown != is_shown) {
        _hiding_changed();
        // A listener may have freed this node, in which case no member may be read any more.
        if (!_tell_shown(is_shown)) return;
    }
    if (was_shown != is_shown || was_frozen != frozen()) _tell_children(&Node::_inherit);
}

void Node::_spread_moved_over() {
    _moved_over();
    if (_kind == Kind::VIEW) return;
    for (const auto& node : _children) node->_spread_moved_over();
}

Signal<bool>& Node::shown_changed() { return _more().shown_changed; }

// --- Time ---

void Node::_keep(const std::shared_ptr<Timed>& timed) {
    // The plain pointer is usable only while the watched life has not ended, so the two are set
    // together.
    timed->_owner = this;
    timed->_owner_life = _life.watch();
}

void Node::_forget(const Timed& timed) {
    std::erase_if(_more().timed, [&timed](const auto& kept) { return kept.get() == &timed; });
}

void Node::run(const std::shared_ptr<Timed>& timed) {
    _keep(timed);
    timed->_begin();
}

std::shared_ptr<Tween> Node::tween() {
    const auto tween = std::make_shared<Tween>();
    run(tween);
    return tween;
}

std::shared_ptr<Tween> Node::tween(std::string_view name) {
    auto& named = _more().named_tweens;
    // Stops a running tween of the same name, so two never drive the same thing at once, and
    // clears out entries that are gone or finished. The weak pointers keep no tween alive.
    std::erase_if(named, [name](auto& entry) {
        const auto old = entry.second.lock();
        if (old && entry.first == name) old->stop();
        return !old || !old->_running;
    });
    const auto made = tween();
    named.emplace_back(name, made);
    return made;
}

std::shared_ptr<Timer> Node::timer(std::function<void()> ring) {
    const auto timer = std::make_shared<Timer>(std::move(ring));
    _keep(timer);
    // Not started yet and not in the node's list either, so the caller has to hold on to it until
    // start.
    return timer;
}

std::shared_ptr<Timer> Node::after(double seconds, std::function<void()> ring) {
    const auto made = timer(std::move(ring));
    made->start(seconds);
    return made;
}

std::shared_ptr<Timer> Node::every(double seconds, std::function<void()> ring) {
    const auto made = timer(std::move(ring));
    made->start(seconds, true);
    return made;
}

void Node::later(std::function<void()> call) { Deferred::call(_life, std::move(call)); }

void Timed::_begin() {
    // Marked before any check, so something begun outside a scene is picked up by _set_scene when
    // its owner enters one.
    _running = true;
    if (_owner_life.ended() || !_owner) return;
    auto& kept = _owner->_more().timed;
    const auto self = shared_from_this();
    // The owner's list keeps it alive while it runs, even if the caller drops its pointer.
    add_once(kept, self);
    Scene* const scene = _owner->_scene;
    if (!scene) return;
    _begun_in = scene->_in_frame ? scene->_frame_number : 0;
    // Beginning again while still listed must not add a second entry to the scene.
    if (!_listed) scene->_timed.push_back(self);
    _listed = true;
}
