// One opening, from Start until the player stands in the area. Where the ball and the camera are follows from the time,
// and from the feet as they stand at that moment.
#pragma once

#include <optional>

#include "client/opening/opening_rules.h"
#include "core/signal.h"

class OpeningScript {
public:
    using Phase = OpeningRules::Phase;

    Signal<Phase> phase_changed;

    void begin();
    void place_over(const glm::vec3& feet, float height);  // the ball hangs there, unless it is about to leave
    void descend();                                        // with the next beat
    void call_off();                                       // there is nothing to come down to any more
    void step(double seconds);

    Phase phase() const { return _phase; }
    OpeningRules::Shown shows() const { return OpeningRules::shown(_phase); }
    bool holding() const { return _phase == Phase::DISSOLVE || _phase == Phase::HOLD; }
    bool active() const { return _phase != Phase::DONE; }
    double since_start() const { return _time; }

    glm::vec3 ball(const glm::vec3& feet) const;
    CameraPose pose(const glm::vec3& feet, float zoom) const;

private:
    void _go_on();
    double _in_phase() const { return _time - _phase_began; }

    Phase _phase = Phase::DONE;
    double _time = 0;
    double _phase_began = 0;
    std::optional<double> _leaves_at;
    glm::vec3 _hold_at{0};
};
