/*
 * Leads each input event to the controls under it, to the focused control or to the listeners.
 * take() converts it to screen units and sorts it into keys, touches and pointer events. A press
 * fixes the chain of controls that hear it until it ends, and _presses holds these chains by
 * finger, with POINTER for the mouse. A press that moves far enough can turn into a drag, which
 * then swallows the pointer events. Handlers may free controls or change the presses, so chains
 * are copied and handles tested again after calls.
 */
#include "screen_input.h"

#include <algorithm>
#include <limits>

#include "control_extras.h"
#include "core/clock.h"
#include "scene/platform.h"
#include "screen_root.h"
#include "ui/label.h"
#include "ui/layouts.h"
#include "ui/scroller.h"

namespace {

// The world lies behind all layers.
int layer_of(const Node& node) {
    // The nearest layer above decides. A control outside of any layer counts as order 0, and a
    // node that is neither gets the lowest int, so that it is asked last.
    bool is_flat = false;
    for (const Node* above = &node; above; above = above->parent()) {
        if (const auto* const layer = dynamic_cast<const Layer*>(above)) return layer->order();
        is_flat |= dynamic_cast<const Control*>(above) != nullptr;
    }
    return is_flat ? 0 : std::numeric_limits<int>::min();
}

}  // namespace

ScreenInput::ScreenInput(Screen& screen) : _screen(screen) {
    Platform::current().focused.connect(_life, [this](bool focused) {
        if (focused) return;
        _keys.reset();
        _let_go();  // nobody tells what happens to them elsewhere
    });
}

void ScreenInput::take(const InputEvent& given) {
    ScreenEvent event(given);
    event.at /= _screen.scale();
    // The wheel counts notches and not pixels, so its way is not scaled. At a scale of 2, a
    // pointer move of 30 pixels becomes 15.
    if (event.type != InputEvent::Type::WHEEL) event.by /= _screen.scale();
    if (event.is_key()) return _key(event);
    if (!event.is_touch()) return _pointer(event);

    // The first finger is a pointer too. Both find the same control, whatever the touch brings about.
    std::optional<ScreenEvent> echo;
    Chain echoed;
    if (event.finger == 0) {
        using enum InputEvent::Type;
        echo = event;
        echo->echo = true;
        echo->type = event.type == TOUCH_DOWN ? POINTER_DOWN : event.type == TOUCH_MOVE ? POINTER_MOVE : POINTER_UP;
        if (echo->type != POINTER_MOVE) echo->button = PointerButton::LEFT;
        // Found before _touch() runs, because a handler there may open, move or free controls
        // under the finger.
        if (event.type == TOUCH_DOWN) echoed = _chain_at(event.at);
    }
    _touch(event);
    // A cancelled touch must not drop anything. The drag ends before the echo, which arrives as
    // POINTER_UP and would otherwise count as a drop.
    if (_drag && event.type == InputEvent::Type::TOUCH_CANCEL) _end_drag(event.at, false);
    if (echo) _pointer(*echo, event.type == InputEvent::Type::TOUCH_DOWN ? &echoed : nullptr);
}

// Climbs from the control at the point to its root. Those that ignore the pointer are left out,
// and after one that stops it only those that hear through are added. A deaf label in a stopping
// button in a scroller gives the button, then the scroller only if it hears through.
ScreenInput::Chain ScreenInput::_chain_at(const glm::vec2& point) const {
    Chain chain;
    bool is_stopped = false;
    for (Control* control = _screen.at(point); control; control = control->above()) {
        const bool hears = !is_stopped && control->pointer() != Control::Pointer::IGNORES;
        if (hears || control->hears_through()) chain.emplace_back(control);
        is_stopped |= hears && control->pointer() == Control::Pointer::STOPS;
    }
    return chain;
}

// What any control could hear is nothing for the world.
void ScreenInput::_deliver(const Chain& chain, ScreenEvent& event) {
    if (chain.empty()) return _offer_to_listeners(event);
    bool stops = false;
    for (const Handle<Control>& control : chain) {
        if (!control) {
            stops = true;  // what becomes of its press is nobody else's
            continue;
        }
        // After a stop, only touches and the wheel go on, and only to those that hear through;
        // this is how a scroller can follow a finger that went down on a button.
        if (stops && !(control->hears_through() && (event.is_touch() || event.type == InputEvent::Type::WHEEL)))
            continue;
        stops |= control->pointer() == Control::Pointer::STOPS;
        event.local = control->from_screen(event.at);
        // What was attached from outside hears first. It may take the event or free the control,
        // hence both tests in the next line.
        if (control->_extras) control->_extras->heard(event);
        if (control && !event.taken) control->on_hear(event);
        if (event.taken) return;
    }
}

void ScreenInput::_touch(ScreenEvent& event) {
    _screen.watched(event);
    if (event.type == InputEvent::Type::TOUCH_DOWN) {
        _hover(nullptr, event.at);
        // _cancel() tells the old holders but leaves the entry, which the next line replaces.
        _cancel(event.finger);  // its end was never told
        _presses[event.finger] = {_chain_at(event.at), event.at};
    }
    const auto press = _presses.find(event.finger);
    if (press == _presses.end()) return;
    // Copied, since the entry may be erased in the next line, and a handler may change it through
    // take_over().
    const Chain chain = press->second.heard_by;
    if (event.type == InputEvent::Type::TOUCH_UP || event.type == InputEvent::Type::TOUCH_CANCEL) _presses.erase(press);
    // Remembered before the handlers run, so that _leave_focus() can tell whether one of them has
    // moved the focus.
    const Handle<Control> focus = _screen._focus;
    _deliver(chain, event);
    if (event.presses()) _leave_focus(chain, focus);
}

void ScreenInput::_pointer(ScreenEvent& event, const Chain* echoed) {
    using enum InputEvent::Type;
    _screen.watched(event);
    if (_drag) {
        if (event.type == POINTER_MOVE) _move_drag(event.at);
        if (event.type == POINTER_UP && event.button == PointerButton::LEFT) {
            _presses.erase(POINTER);
            _end_drag(event.at, true);
        }
        return;
    }
    if (event.type == POINTER_DOWN) {
        Press& press = _presses[POINTER];
        // Only the first button looks for a chain. If the right one goes down while the left is
        // held, buttons is 2 and both go to the same controls until both are up.
        if (press.buttons == 0) press = {echoed ? *echoed : _chain_at(event.at), event.at};
        ++press.buttons;
        if (_tip) _tip->free_later();
        _tip = nullptr;
    }
    const auto press = _presses.find(POINTER);
    if (press == _presses.end()) {
        // The release of a press that is no longer known, such as one let go when the window lost
        // the focus, is nobody's.
        if (event.type == POINTER_UP) return;
        const Chain chain = _chain_at(event.at);
        if (event.type == POINTER_MOVE) _hover(chain.empty() ? nullptr : chain.front().get(), event.at);
        _deliver(chain, event);
        return;
    }
    if (event.type == POINTER_MOVE && _begin_drag(press->second, event)) return;
    // The wheel goes to what lies under the pointer even during a press; moves and releases stay
    // with the controls that got the press.
    const Chain chain = event.type == WHEEL ? _chain_at(event.at) : press->second.heard_by;
    if (event.type == POINTER_UP && --press->second.buttons <= 0) _presses.erase(press);
    const Handle<Control> focus = _screen._focus;
    _deliver(chain, event);
    if (event.presses()) _leave_focus(chain, focus);
    // During the press nothing was hovered anew, so this catches up. A finger leaves no pointer
    // behind, hence not for an echo.
    if (event.type == POINTER_UP && !event.echo) _hover(_screen.at(event.at), event.at);
}

// Each call starts the wait for the tip again and removes a tip that shows, even when the control
// stays the same; only the calls of on_pointer_over() depend on a change.
void ScreenInput::_hover(Control* control, const glm::vec2& at) {
    _over_at = at;
    if (_tip) _tip->free_later();
    _tip = nullptr;
    _over_since_ms = Clock::now_ms();
    if (_over == control) return;
    if (_over) _over->on_pointer_over(false);
    _over = control;
    if (_over) _over->on_pointer_over(true);
}

// Makes one control the only hearer of a press. It is taken out of the chain first, so that the
// cancel reaches just the others. The entry is then looked up again, since their handlers may have
// changed the map. For finger 0 the echoed press is marked too, so that no drag can start from it.
void ScreenInput::take_over(int finger, Control& control) {
    const auto press = _presses.find(finger);
    if (press == _presses.end()) return;
    std::erase_if(press->second.heard_by, [&control](const Handle<Control>& held) { return held == &control; });
    _cancel(finger);
    _presses[finger].heard_by = {Handle<Control>(control)};
    if (const auto pointer = _presses.find(POINTER); finger == 0 && pointer != _presses.end())
        pointer->second.dragged = true;
}

// Whoever holds the press hears that it came to nothing.
void ScreenInput::_cancel(int finger) {
    const auto press = _presses.find(finger);
    if (press == _presses.end()) return;
    // The pointer's press is cancelled by this touch event as well, with POINTER as its finger, so
    // handlers need only compare the finger.
    ScreenEvent event(InputEvent{InputEvent::Type::TOUCH_CANCEL});
    event.finger = finger;
    event.at = press->second.from;
    const Chain chain = press->second.heard_by;
    if (!chain.empty()) _deliver(chain, event);
}

void ScreenInput::_let_go() {
    if (_drag) _end_drag({}, false);
    // Starts from the beginning each time, since the handlers called by _cancel() may add or
    // remove presses and would spoil an iterator.
    while (!_presses.empty()) {
        const int finger = _presses.begin()->first;
        _cancel(finger);
        _presses.erase(finger);
    }
}

// --- Keys ---

void ScreenInput::_key(ScreenEvent& event) {
    using enum InputEvent::Type;
    // Of the window or the browser, unless somebody writes.
    const bool is_shortcut = event.type == KEY_DOWN && (event.control || event.alt || event.meta);
    // A shortcut never counts as held, but a release always clears the key, whatever else is down.
    if (event.type == KEY_DOWN && !is_shortcut) _keys.set(static_cast<std::size_t>(event.key));
    if (event.type == KEY_UP) _keys.reset(static_cast<std::size_t>(event.key));
    if (const Handle<Control> focus = _screen._focus; focus && focus->shown()) {
        if (focus->_extras) focus->_extras->heard(event);
        if (focus && !event.taken) focus->on_hear(event);
        // The focused control may use a shortcut, as for copying, but it goes no further than
        // that.
        if (event.taken || is_shortcut) return;
        if (event.key_pressed(Key::TAB)) return _focus_next(event.shift ? -1 : 1);
    }
    if (!is_shortcut) _offer_to_listeners(event);
}

void ScreenInput::set_focus(Control* control) {
    const Handle<Control> before = _screen._focus;
    if (before == control) return;
    // Set before anybody is told, so that handlers see the new state. If on_focus(false) moves the
    // focus again, the test below gives up and the later choice stays.
    _screen._focus = control;
    if (before) before->on_focus(false);
    if (!control || _screen._focus != control) return;
    Scroller::reveal(*control);
    control->on_focus(true);
}

// By a press elsewhere, unless that has given the focus on already.
void ScreenInput::_leave_focus(const Chain& pressed, const Handle<Control>& before) {
    // The focus stays if the press fell on the focused control, on something within it, or under a
    // control that keeps the focus, such as a button beside a field.
    if (!before || _screen._focus != before) return;
    for (const Control* control = pressed.empty() ? nullptr : pressed.front().get(); control;
         control = control->above())
        if (control == before.get() || control->_keeps_focus) return;
    set_focus(nullptr);
}

// Among those of the same root that nothing covers.
void ScreenInput::_focus_next(int step) {
    // Needs a focused control to start from; _key() calls it only while there is one.
    Control* root = _screen.focused();
    while (root->above()) root = root->above();
    std::vector<Control*> all;
    const auto gather = [&all](const auto& self, Control& control) -> void {
        if (!control.visible()) return;
        if (control.is_focusable() && !control.is_covered()) all.push_back(&control);
        for (Control* const inside : control.inside()) self(self, *inside);
    };
    gather(gather, *root);
    const auto at = std::find(all.begin(), all.end(), _screen.focused()) - all.begin();
    const auto count = static_cast<std::ptrdiff_t>(all.size());
    if (count == 0) return;
    // Adding count keeps the index from going below zero: of three, a step of -1 from 0 gives (0 -
    // 1 + 3) % 3 = 2, and a step of 1 from 2 gives 0.
    all[static_cast<std::size_t>((at + step + count) % count)]->focus();
}

void ScreenInput::listen(Node& node, std::function<void(ScreenEvent&)> hear) {
    // Listeners of freed nodes are dropped here, whenever a new one comes.
    std::erase_if(_listeners, [](const auto& listener) { return !listener->node; });
    _listeners.push_back(std::make_shared<Listener>(Listener{node, std::move(hear)}));
}

void ScreenInput::_offer_to_listeners(ScreenEvent& event) {
    if (event.presses()) set_focus(nullptr);
    struct Place {
        int layer;
        std::uint32_t order;
        std::size_t turn;                          // of those of one node
        std::shared_ptr<const Listener> listener;  // others may come while they are asked
    };
    std::vector<Place> places;
    // Renews the numbers that tree_order() returns below, so it has to come first.
    _screen._scene.count_order();
    for (const auto& listener : _listeners)
        if (const Node* const node = listener->node.get(); node && node->in_scene())
            places.push_back({layer_of(*node), node->tree_order(), places.size(), listener});
    // What is seen on top is asked first: the higher layer, then the later node in the tree.
    // Listeners of one node keep the order in which they came.
    std::sort(places.begin(), places.end(), [](const Place& a, const Place& b) {
        if (a.layer != b.layer) return a.layer > b.layer;
        return a.order != b.order ? a.order > b.order : a.turn < b.turn;
    });
    event.local = event.at;
    for (const Place& place : places) {
        if (event.taken) return;
        // Tested again, as an earlier listener may have freed this node.
        if (place.listener->node) place.listener->hear(event);
    }
}

// --- Carrying things ---

bool ScreenInput::_begin_drag(Press& press, const ScreenEvent& event) {
    constexpr float FAR_ENOUGH = 12;  // a scroller decides before
    if (press.dragged || glm::distance(press.from, event.at) < FAR_ENOUGH) return false;
    // Set before the sources are asked, so a press gets one try: if none gives a drag, later moves
    // go to the controls as usual.
    press.dragged = true;
    const Chain chain = press.heard_by;
    const glm::vec2 from = press.from;
    for (const Handle<Control>& control : chain) {
        auto* const source = control ? control->offers<DragSource>() : nullptr;
        if (!source) continue;
        // The source is asked about the point where the press began, not the one 12 units further
        // on.
        std::optional<Drag> drag = source->begin_drag(control->from_screen(from));
        if (!drag) continue;
        _cancel(POINTER);
        // A touch has two presses, its own and the echoed one, and the holders of both must hear
        // that nothing came of them. From here on the echo alone moves the drag.
        if (event.echo) _cancel(0);
        _presses.erase(0);
        _drag = std::move(drag);
        if (_drag->preview) {
            _drag->preview->set_deaf(true);
            _preview = _top().add(std::move(_drag->preview));
        }
        _move_drag(event.at);
        // A copy, since a target that is told may bring the drag to an end.
        const Value data = _drag->data;
        _tell_targets([&data](DropTarget& target) { target.on_drag(data); });
        _screen.drag_began(data);
        return true;
    }
    return false;
}

void ScreenInput::_move_drag(const glm::vec2& at) {
    // held_at is a share of the preview's size: at 0.5, a preview 80 wide with the pointer at 200
    // stands at 160.
    if (_preview) _preview->set_position(at - _preview->size() * _drag->held_at);
}

void ScreenInput::_end_drag(const glm::vec2& at, bool drops) {
    // Needs a drag. The state is cleared before any target is called, so that inside drop() no
    // drag is going on any more.
    const Value data = std::move(_drag->data);
    _drag.reset();
    if (_preview) _preview->free_later();
    _preview = nullptr;
    bool taken = false;
    for (Control* control = drops ? _screen.at(at) : nullptr; control && !taken; control = control->above()) {
        auto* const target = control->offers<DropTarget>();
        const glm::vec2 own = control->from_screen(at);
        if (!target || !target->accepts(data, own)) continue;
        taken = true;
        target->drop(data, own);
        // Leaves before the loop step, which would call above() on a control that drop() may have
        // freed.
        break;
    }
    // Hidden targets are told too, since one may have been hidden after it heard of the drag.
    _tell_targets([](DropTarget& target) { target.on_drag_end(); }, true);
    _screen.drag_ended(taken);
}

void ScreenInput::_tell_targets(const std::function<void(DropTarget&)>& tell, bool hidden_too) {
    // Gathered first and told afterwards, so that a target can change the tree without disturbing
    // the walk.
    std::vector<Handle<Control>> targets;
    const auto gather = [&targets, hidden_too](const auto& self, Control& control) -> void {
        if (!hidden_too && !control.visible()) return;
        if (control.offers<DropTarget>()) targets.emplace_back(control);
        for (Control* const inside : control.inside()) self(self, *inside);
    };
    for (const auto& root : _screen._roots) gather(gather, root->control);
    for (const Handle<Control>& control : targets)
        if (control) tell(*control->offers<DropTarget>());
}

// --- What lies over everything ---

Layer& ScreenInput::_top() {
    constexpr int TOPMOST = 1'000'000;
    if (!_top_layer) {
        _top_layer = _screen._scene.root().make<Layer>(TOPMOST, "Top");
        _top_layer->set_deaf(true);
    }
    return *_top_layer;
}

void ScreenInput::step() {
    constexpr std::int64_t REST_MS = 600;
    if (const Control* const focus = _screen.focused(); focus && (!focus->shown() || focus->is_covered()))
        set_focus(nullptr);
    // The control may have moved, or been covered, while the pointer stood still, so the point is
    // looked up anew.
    const bool is_seen = _over && _screen.at(_over_at) == _over.get();
    if (_tip && !is_seen) {
        _tip->free_later();
        _tip = nullptr;
    }
    if (is_seen && !_tip && _presses.empty() && Clock::now_ms() - _over_since_ms >= REST_MS) _show_tip();
}

void ScreenInput::_show_tip() {
    const Control* control = _over.get();
    while (control && control->tip().empty()) control = control->above();
    if (!control) return;
    auto& tip = _top().make<Panel>(_screen.tip_box);
    tip.make<Label>(control->tip(), _screen.tip_text);
    const glm::vec2 room = _screen.size() - tip.size();
    // Shown a little below and to the right, but kept on the screen: with a screen 800 wide and a
    // tip of 100, a pointer at 750 gives 762, cut to 700. The max keeps the upper bound from
    // falling below 0 for a tip larger than the screen.
    tip.set_position(glm::clamp(_over_at + glm::vec2(12, 18), glm::vec2(0), glm::max(room, 0.0f)));
    _tip = tip;
}
