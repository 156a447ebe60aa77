// The way that the player holds: with the keys, with the stick, or with a finger on the world. The body steps on along
// it for as long as it is held.
#pragma once

#include <optional>

#include <glm/vec2.hpp>

#include "client/control/octants.h"

class ClientMain;
class ChaseView;
struct ControlMode;

class Steering {
public:
    static constexpr double STEP_SEC = 0.08;     // between two steps, at least
    static constexpr double BLOCKED_SEC = 0.25;  // after one that led nowhere
    static constexpr int STEPS_PAST_DOORS = 8;   // with the push that came through one: then it means the next
    static constexpr float LEAD_CELLS = 0.35f;  // how far the body may be drawn behind its place when the next one goes
    static constexpr float PRESSED_SOONER_CELLS = 1.42f;  // one more, also aslant: a fresh press turns it at once

    Steering(ClientMain& client, const ControlMode& mode, const ChaseView& view)
        : _client(client), _mode(mode), _view(view) {}

    // Ways on the screen. What is pressed is worth a step, however soon it is let go.
    void press_keys(int octant);
    void hold_keys(int octant) { _keys = octant; }

    void push_stick(const glm::vec2& offset);  // from its centre: read through the camera, where that turns
    void hold_stick(Way way);                  // where it does not

    void hold_finger(const std::optional<glm::vec2>& at) { _finger = at; }
    void touch_ground() { _waited = BLOCKED_SEC; }  // a fresh touch steps at once

    void let_go();
    bool holds_any() const { return _held_way().has_value(); }
    bool is_stopped() const { return _octant != Octants::NONE && !_moved; }  // by what is in the way
    Way jump_way() const;

    void frame(double seconds);

    // How far the drawn body is behind the cell where it is to be.
    static float lead(const ClientMain& client);

private:
    struct Held {
        int octant;
        int lean;  // where to slide first when something is in the way
    };
    // As the hand knows it: a turning camera changes its way in the world.
    struct Push {
        double octant = Octants::NONE;  // of keys and stick
        std::optional<glm::vec2> finger;
    };
    Push _push() const;
    static bool _is_the_same(const Push& push, const Push& was);
    void _mind_doors();
    std::optional<Held> _held_way() const;
    std::optional<Held> _finger_way() const;
    void _aim_stick();
    Way _free_way(const Held& held) const;
    bool _step(Way way);

    ClientMain& _client;
    const ControlMode& _mode;
    const ChaseView& _view;
    int _keys = Octants::NONE;
    int _pressed = Octants::NONE;
    glm::vec2 _stick{0};
    int _stick_way = Octants::NONE;
    std::optional<glm::vec2> _finger;
    std::optional<Push> _through_door;  // that has lasted since before the arrival: it goes through no door near it
    int _steps_on = 0;                  // with that push
    int _octant = Octants::NONE;        // that was held in the last frame
    double _waited = 0;
    bool _moved = true;  // by the last step
};
