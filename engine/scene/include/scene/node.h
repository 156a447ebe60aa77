// Nodes: what the running scene is made of. A parent owns its children.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "core/lifetime.h"
#include "core/signal.h"
#include "core/value.h"
#include "scene/handle.h"

class Scene;
class Timed;
class Timer;
class Tween;
class View;

// A node lives, and can be measured, outside any scene too. Signals and tasks take it as their listener, and
// what is bound to it is dropped when it goes.
class Node {
public:
    using Id = std::uint64_t;

    explicit Node(std::string name = {});
    virtual ~Node();
    Node(const Node&) = delete;
    Node& operator=(const Node&) = delete;

    Id id() const { return _id; }  // never used again
    const std::string& name() const { return _name; }
    void set_name(std::string name) { _name = std::move(name); }
    operator const Lifetime&() const { return _life; }

    // What a node offers beyond its class: a small interface, found by a cast. Nothing when it does not.
    template <class T>
    T* offers() {
        return dynamic_cast<T*>(this);
    }
    template <class T>
    const T* offers() const {
        return dynamic_cast<const T*>(this);
    }

    Value marks;  // small notes that others leave on it

    // --- The family ---

    // In a running scene, the child's `on_enter` and `on_build` have run when this returns.
    template <class T>
    T& add(std::unique_ptr<T> child) {
        T& node = *child;
        _add(std::move(child), _children.size());
        return node;
    }
    template <class T>
    T& add_at(std::size_t place, std::unique_ptr<T> child) {
        T& node = *child;
        _add(std::move(child), place);
        return node;
    }
    template <class T, class... Args>
    T& make(Args&&... args) {
        return add(std::make_unique<T>(std::forward<Args>(args)...));
    }

    Node* parent() const { return _parent; }
    const std::vector<std::unique_ptr<Node>>& children() const { return _children; }
    std::size_t place() const;                           // among its siblings
    std::uint32_t tree_order() const { return _order; }  // as the scene last counted it: `Scene::count_order`
    void move_to_place(std::size_t place);
    bool is_under(const Node& other) const;  // at any depth; no node is under itself
    void move_under(Node& parent);           // stays in the scene: neither leaves nor enters

    Node* child(std::string_view name) const;  // the first of that name
    template <class T>
    T* child(std::string_view name) const {
        return dynamic_cast<T*>(child(name));
    }
    Node* find(std::string_view name) const;  // at any depth, depth first
    template <class T>
    T* first() const;  // of a type, depth first; never the node itself
    // Everything below, depth first. `visit` returns whether to go on below that node.
    void walk(const std::function<bool(Node&)>& visit) const;

    // --- The three ends ---

    void free_now();  // one without a parent is freed by whoever holds it
    // Valid until the frame's end, but handles and signals count it as gone at once. Outside a scene it is now.
    void free_later();
    bool going() const { return _going; }
    // See also `take_out` below, which frees nothing.

    // --- The scene ---

    Scene* scene() const { return _scene; }
    View* view() const { return _view; }  // whose world it stands in
    bool in_scene() const { return _scene != nullptr; }

    void join(std::string_view group);
    bool is_in(std::string_view group) const;

    void set_stepping(bool on);  // whether `on_step` runs each frame
    bool stepping() const { return _stepping; }
    void set_frozen(bool on);  // with all below it: no steps, tweens, timers or clips
    bool frozen() const { return _frozen || _frozen_above; }

    // Hidden while there is any reason for it. Reasons are bits that the callers agree on; the first is `set_visible`.
    void set_visible(bool on) { set_hidden(1, !on); }
    void set_hidden(std::uint32_t reason, bool on);
    bool visible() const { return _hidden == 0; }  // by itself
    bool shown() const { return _hidden == 0 && !_hidden_above; }
    Signal<bool>& shown_changed();  // also through an ancestor

    // --- Time: it all belongs to the node, waits while the node is out of the scene, and ends with it ---

    std::shared_ptr<Tween> tween();
    std::shared_ptr<Tween> tween(std::string_view name);  // stops the one that ran under that name
    std::shared_ptr<Timer> timer(std::function<void()> ring);
    std::shared_ptr<Timer> after(double seconds, std::function<void()> ring);
    std::shared_ptr<Timer> every(double seconds, std::function<void()> ring);
    void run(const std::shared_ptr<Timed>& timed);  // anything else that takes time
    void later(std::function<void()> call);         // at the end of this frame, in the order of the requests

protected:
    virtual void on_enter() {}  // each time it comes into a scene; parents first
    virtual void on_build() {}  // the first time only; children that came along first, so that they can be measured
    virtual void on_leave() {}  // still in the scene; parents first
    virtual void on_step(double seconds) { (void)seconds; }
    virtual void on_shown(bool shown) { (void)shown; }

    // For the engine's own kinds of nodes; the hooks above stay free for whoever derives from them.
    enum class Kind : unsigned char { PLAIN, SPATIAL, VIEW };
    Node(Kind kind, std::string name);
    void _drop_children();

private:
    friend class Node3D;
    friend class Scene;
    friend class Timed;
    friend class View;
    template <class T>
    friend std::unique_ptr<T> take_out(T& node);

    struct Extras;  // what few nodes have

    void _add(std::unique_ptr<Node> child, std::size_t place);
    std::unique_ptr<Node> _take_out();
    virtual void _moved_over() {}      // it, or a node above it, has another parent or place
    virtual void _hiding_changed() {}  // it was hidden or shown, by itself or with a node above it
    virtual void _world_changed(View* was) { (void)was; }
    virtual void _scene_changed(Scene* was) { (void)was; }
    View* _view_below();
    void _set_scene(Scene* scene);
    void _set_view(View* view);
    void _spread_moved_over();
    void _tell_children(void (Node::*what)());
    void _enter();
    void _build();
    void _leave();
    void _inherit();
    bool _tell_shown(bool on);
    void _set_going(bool going);
    Extras& _more();
    void _keep(const std::shared_ptr<Timed>& timed);
    void _forget(const Timed& timed);

    Lifetime _life;
    Id _id;
    std::string _name;
    Node* _parent = nullptr;
    Scene* _scene = nullptr;
    View* _view = nullptr;
    std::vector<std::unique_ptr<Node>> _children;
    std::unique_ptr<Extras> _extras;
    std::uint32_t _hidden = 0;
    std::uint32_t _order = 0;  // in the tree, as last counted by the scene
    std::uint32_t _step_place = 0;
    const Kind _kind = Kind::PLAIN;
    bool _hidden_above = false;
    bool _frozen = false;
    bool _frozen_above = false;
    bool _stepping = false;
    bool _entered = false;
    bool _built = false;
    bool _going = false;
};

// Out of its parent, whole and alive; its name is free again at once.
template <class T>
std::unique_ptr<T> take_out(T& node) {
    return std::unique_ptr<T>(static_cast<T*>(static_cast<Node&>(node)._take_out().release()));
}

template <class T>
T* Node::first() const {
    for (const auto& child : _children) {
        if (T* found = dynamic_cast<T*>(child.get())) return found;
        if (T* found = child->template first<T>()) return found;
    }
    return nullptr;
}
