// What bodies and floating things leave on water and ground for a moment: rings, splashes, and the prints of muddy
// feet.
#pragma once

#include <optional>

#include "client/effects/footprints.h"
#include "client/effects/water_fx.h"

class AreaView;
class ClientMain;
struct BodyStep;
struct MudPrint;

class GroundEffects {
public:
    explicit GroundEffects(ClientMain& client);

    void lie_in(AreaView& view, EffectClock& clock);  // as soon as that one is drawn

    WaterFx* water() { return _clock ? &*_water : nullptr; }  // none while no area is drawn
    Footprints* prints() { return _clock ? &*_prints : nullptr; }

private:
    void _hear_step(const BodyStep& step);
    void _splash_in(const BodyStep& step, bool big);
    void _go_on_swimming(const BodyStep& step);
    void _climb_out(const BodyStep& step);
    void _ripple_behind(const BodyStep& step, bool big);
    void _print(const MudPrint& print);
    bool _is_seen(const glm::vec3& at) const;
    glm::vec3 _surface(const Cell& cell) const;

    ClientMain& _client;
    Handle<EffectClock> _clock;
    std::optional<WaterFx> _water;
    std::optional<Footprints> _prints;
};
