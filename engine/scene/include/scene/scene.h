// The running scene: its root, and the order of a frame.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "core/signal.h"
#include "scene/input.h"
#include "scene/node.h"
#include "scene/tween.h"
#include "scene/view.h"

// Whoever draws the scene, and can read back what it drew.
class SceneDrawer {
public:
    virtual ~SceneDrawer() = default;
    virtual void draw(Scene& scene) = 0;
    virtual Picture read(const View& view) = 0;
    // Readies the shaders of a material, so that its first sight costs nothing.
    virtual void warm_up(const Material& material) = 0;
    // No graphics card helps: each pixel costs the processor's time.
    virtual bool uses_processor() const { return false; }
    Signal<> began_anew;  // on another device: pictures whose views are gone must be drawn again
};

// What moves once all tweens have had their turn: skeletons, and what goes by where they are.
class Animated {
public:
    virtual void play_clips(double seconds) { (void)seconds; }
    virtual void run_modifiers(double seconds) { (void)seconds; }
    virtual void move_attachments() {}
    virtual void settle(double seconds) { (void)seconds; }

protected:
    ~Animated() = default;
};

class Scene {
public:
    Scene();
    ~Scene();
    Scene(const Scene&) = delete;
    Scene& operator=(const Scene&) = delete;

    View& root() { return *_root; }
    Node* find(Node::Id id) const;
    std::vector<Node*> group(std::string_view name);            // in the tree's order
    void count_order();                                         // brings each node's `tree_order` up to date
    const std::vector<View*>& views() const { return _views; }  // all but the root, in no order

    // One frame, in this order:
    void frame(double seconds);
    Signal<> input_due;               // 1. the window tells what players did,
    Signal<const InputEvent&> input;  // and each event is heard in order
    Signal<> sockets_due;             // 2. what came from afar
                                      // 3. `on_step` of each node, parents first
                                      // 4. tasks that wait for the frame
                                      // 5. tweens and timers, in the order in which they began
                                      // 6. clips, 7. skeleton modifiers, 8. attachments, then particles and signs
    Signal<double> camera_due;        //    all is where it will be drawn, so that cameras can follow it
    Signal<> layout_due;              // 9. the 2D screen settles its sizes
                                      // 10. deferred calls in order, then those nodes go that are to be freed
    Signal<> draw_due;                // 11. before the drawer draws
    Signal<> drawn;                   // 12. none while the window is minimised, so give waits for it a time-out

    void put_in(InputEvent event) { _input.push_back(std::move(event)); }

    bool draws = true;                     // off while there is no window to draw to
    double time() const { return _time; }  // in seconds, all frames together

    void set_drawer(SceneDrawer* drawer) { _drawer = drawer; }
    SceneDrawer* drawer() const { return _drawer; }

    void add(Animated& animated) { _animated.push_back(&animated); }
    void remove(Animated& animated);

private:
    friend class Node;
    friend class Timed;

    void _count(Node& node, bool gathers);
    void _step_nodes(double seconds);
    void _advance_time(double seconds);
    void _animate(double seconds);
    void _free_going();

    std::unique_ptr<View> _root;
    std::unordered_map<Node::Id, Node*> _nodes;
    std::map<std::string, std::vector<Node*>, std::less<>> _groups;
    std::vector<InputEvent> _input;
    std::vector<View*> _views;
    std::vector<Node*> _steppers;  // in the tree's order; gaps where one left during the steps
    std::vector<std::shared_ptr<Timed>> _timed;
    std::vector<Animated*> _animated;
    std::vector<Node::Id> _going;
    SceneDrawer* _drawer = nullptr;
    std::uint64_t _frame_number = 0;
    double _time = 0;
    std::uint32_t _next_order = 0;
    bool _order_old = true;
    bool _steppers_old = true;
    bool _in_frame = false;
};
