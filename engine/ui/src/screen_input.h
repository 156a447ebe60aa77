// The road of what players do: watchers, controls, and then whoever listens for what nobody took.
#pragma once

#include <bitset>
#include <map>

#include "ui/dragging.h"
#include "ui/screen.h"

class ScreenInput {
public:
    static constexpr int POINTER = -1;  // among the fingers

    explicit ScreenInput(Screen& screen);

    void take(const InputEvent& event);
    void step();  // once a frame
    void listen(Node& node, std::function<void(ScreenEvent&)> hear);
    void set_focus(Control* control);
    bool is_down(Key key) const { return _keys[static_cast<std::size_t>(key)]; }
    bool is_dragging() const { return _drag.has_value(); }
    void take_over(int finger, Control& control);

private:
    using Chain = std::vector<Handle<Control>>;  // who hears an event, in turn

    // A finger that is down, or the pointer while a button is.
    struct Press {
        Chain heard_by;
        glm::vec2 from{0};
        int buttons = 0;
        bool dragged = false;  // or it can't be any more
    };
    struct Listener {
        Handle<Node> node;
        std::function<void(ScreenEvent&)> hear;
    };

    Chain _chain_at(const glm::vec2& point) const;
    void _touch(ScreenEvent& event);
    void _pointer(ScreenEvent& event, const Chain* echoed = nullptr);
    void _key(ScreenEvent& event);
    void _deliver(const Chain& chain, ScreenEvent& event);
    void _offer_to_listeners(ScreenEvent& event);
    void _cancel(int finger);
    void _let_go();  // of all that is held
    void _focus_next(int step);
    void _leave_focus(const Chain& pressed, const Handle<Control>& before);
    void _hover(Control* control, const glm::vec2& at);

    bool _begin_drag(Press& press, const ScreenEvent& event);
    void _move_drag(const glm::vec2& at);
    void _end_drag(const glm::vec2& at, bool drops);
    void _tell_targets(const std::function<void(DropTarget&)>& tell, bool hidden_too = false);
    Layer& _top();
    void _show_tip();

    Screen& _screen;
    std::map<int, Press> _presses;
    std::vector<std::shared_ptr<Listener>> _listeners;
    std::bitset<static_cast<std::size_t>(Key::COUNT)> _keys;
    Handle<Control> _over;  // the pointer rests on it
    glm::vec2 _over_at{0};
    std::int64_t _over_since_ms = 0;
    std::optional<Drag> _drag;
    Handle<Control> _preview;
    Handle<Control> _tip;
    Handle<Layer> _top_layer;
    Lifetime _life;
};
