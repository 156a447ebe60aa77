// Tells a tap from a hold, a drag, a pinch and a double tap. It knows nothing of what lies under the finger.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <utility>
#include <vector>

#include <glm/vec2.hpp>

#include "client/control/control_mode.h"
#include "core/signal.h"

class Gestures {
public:
    // Fingers are counted from 0.
    static constexpr int LEFT_BUTTON = -1, RIGHT_BUTTON = -2;

    static constexpr std::int64_t TAP_MS = 250;  // the longest press of a finger that is a tap
    static constexpr std::int64_t DOUBLE_TAP_GAP_MS = 300;
    static constexpr float SLOP_PX = 80;

    static bool was_a_tap(std::int64_t down_ms, std::int64_t up_ms, const glm::vec2& down_at, const glm::vec2& up_at,
                          std::int64_t max_ms = TAP_MS, float slop = SLOP_PX);
    static bool is_double_tap(std::int64_t now_ms, std::int64_t last_up_ms, const glm::vec2& at,
                              const glm::vec2& last_up_at, std::int64_t gap_ms = DOUBLE_TAP_GAP_MS,
                              float slop = SLOP_PX);

    // Whether a press is a tap however long it was. A mouse and whoever aims may take their time, and slow frames keep
    // back that a finger has long gone.
    static bool may_last(int pointer, int frames, bool aims);

    using Ground = ControlMode::Ground;
    explicit Gestures(const ControlMode& mode) : _mode(mode) {}

    std::function<bool(const glm::vec2&)> answers_taps;  // something stands there that does
    std::function<bool()> aims;                          // for a spot: then any press is a tap, however long
    std::function<bool(const glm::vec2&)> may_drag;      // a press there may turn the view; the right button always may

    void press(int pointer, const glm::vec2& at, std::int64_t now_ms);
    void move(int pointer, const glm::vec2& at, const glm::vec2& by);
    void release(int pointer, const glm::vec2& at, std::int64_t now_ms);
    void frame(std::int64_t now_ms);  // a press that lasts is no tap
    void let_go();                    // of everything, as if no finger were there

    const std::optional<glm::vec2>& held() const { return _held; }
    bool may_be_tap() const { return _may_be_tap.has_value(); }  // as long as it is pressed
    bool dragging() const { return _drag && _drag->moves; }

    Signal<const glm::vec2&> tapped;  // where it was pressed
    Signal<> missed_tap;              // it might have been one, but was too long or slid away
    Signal<const glm::vec2&> hold_began;
    Signal<const glm::vec2&> pressed_ground;  // it is no tap on a thing
    Signal<const glm::vec2&> dragged;         // by how much
    Signal<bool> run_wished;                  // tap, then press and hold
    Signal<float> pinched;                    // how much farther the fingers are apart, as a factor

private:
    struct Press {
        int pointer;
        glm::vec2 at;
        std::int64_t ms;
        int frames = 0;  // since then
    };
    struct Drag {
        int pointer;
        glm::vec2 from;
        bool moves = false;
    };

    std::int64_t _patience_ms(const Press& press, std::int64_t now_ms) const;
    glm::vec2* _finger(int pointer);
    void _press_ground(int pointer, glm::vec2 at);
    void _end_run();
    void _drop_one_finger_gestures();
    void _pinch();

    const ControlMode& _mode;
    std::vector<std::pair<int, glm::vec2>> _fingers;  // in the order in which they came down
    std::optional<Press> _may_be_tap;
    std::optional<Drag> _drag;
    std::optional<glm::vec2> _held;
    int _holder = 0;
    float _pinch_distance = 0;

    std::optional<Press> _last_press;
    std::optional<Press> _last_tap;  // its release
    std::optional<int> _runner;
};
