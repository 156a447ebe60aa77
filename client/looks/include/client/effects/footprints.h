// Muddy footprints, and the dots behind whoever is made of mud. They fade by themselves.
#pragma once

#include "client/effects/effect_clock.h"
#include "core/random.h"

class SceneDrawer;

class Footprints {
public:
    static constexpr float DOT_STRENGTH = 0.7f;

    explicit Footprints(EffectClock& clock) : _clock(clock) {}

    static void warm_up(SceneDrawer& drawer);

    // Beside the way, on the side of that foot: 1 or −1.
    void leave(const glm::vec3& at, const glm::vec3& heading, double mud, int foot, double delay = 0);
    void leave_dot(const glm::vec3& at, float strength = DOT_STRENGTH, double delay = 0);

    const EffectSwarm* prints() const { return _prints.get(); }  // none before the first

private:
    void _leave(const glm::mat4& place, float strength, bool is_dot, double delay);

    EffectClock& _clock;
    Handle<EffectSwarm> _prints;
    Random _chance{1};
};
