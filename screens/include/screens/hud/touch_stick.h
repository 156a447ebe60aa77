// The stick: it is there wherever a thumb comes down on the left of the screen. Pushed, the player walks; pushed beyond
// its ring, they run; and a short press is a tap on the world.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>

#include "client/control/control_mode.h"
#include "rules/world/cell.h"
#include "ui/control.h"

// It hears what no other control wanted, before the world does. Once it holds a finger it follows that anywhere, also
// while it is hidden.
class TouchStick final : public Control {
public:
    static constexpr float DEAD_ZONE_PX = 14;
    static constexpr float RUN_ENTER_PX = 80, RUN_EXIT_PX = 67.2f;  // from the centre
    static constexpr float STICK_TOP_PX = 66;                       // the player's health is above it
    static constexpr std::int64_t STICK_TAP_MAX_MS = 250;

    TouchStick();

    void set_mode(const ControlMode& mode);          // without a stick it hears nothing
    std::function<bool(const glm::vec2&)> on_thing;  // a tap there would be answered: the ring waits until it is none
    std::function<bool()> aims;                      // for a spell's spot: then any press is a tap unless it was pushed

    Signal<const glm::vec2&> stick_moved;  // from its centre; nothing in the dead zone, and at the end
    Signal<Way> direction_changed;         // on the screen; NONE at rest
    Signal<bool> run_held;
    Signal<const glm::vec2&> tapped;  // where the press was, on the screen

    bool owns_touch(int finger) const { return _finger == finger; }
    bool is_held() const { return _finger.has_value(); }
    bool shows_ring() const { return _ring; }
    const glm::vec2& centre() const { return _centre; }  // from its own top left
    void let_go();                                       // no tap
    void pose(Way way, bool runs, const glm::vec2& at);  // for pictures

    static Way direction_for(const glm::vec2& offset);
    static bool run_for_push(float distance, bool running);
    static bool in_stick_area(const glm::vec2& point, const glm::vec2& glass);

protected:
    void on_enter() override;
    void paint(Pen& pen) override;
    void on_step(double) override { ++_frames; }

private:
    void _press(ScreenEvent& event);
    void _watch(const ScreenEvent& event);
    void _push(const glm::vec2& offset);
    void _release(bool may_be_tap);
    void _show_ring(bool on);

    const ControlMode* _mode;
    std::optional<int> _finger;  // that holds it
    glm::vec2 _centre{0};
    glm::vec2 _offset{0};
    std::int64_t _down_ms = 0;
    int _frames = 0;       // since then
    bool _aimed = false;   // as it came down
    bool _pushed = false;  // once, since it came down
    bool _ring = false;
    Way _way = Way::NONE;
    bool _runs = false;
};
