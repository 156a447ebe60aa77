/*
 * Runs short effects on one shared clock: add writes an effect's begin time into a place of its
 * swarm, and the swarm's material is told the current time. Each add wakes the clock. A step
 * clears the swarms whose last effect is over and, when none is left running, sets the clock back
 * to zero and stops stepping.
 */
#include "client/effects/effect_clock.h"

#include <algorithm>

namespace {

constexpr glm::vec4 NEVER{-1000, 0, 0, 0};

}  // namespace

EffectSwarm& EffectClock::add_swarm(const std::string& name, std::shared_ptr<Mesh> mesh, std::size_t places,
                                    std::shared_ptr<ShaderMaterial> look) {
    auto& swarm = make<EffectSwarm>(*this, std::move(mesh), places, std::move(look));
    swarm.set_name(name);
    swarm.set_bounds(_reach);
    return swarm;
}

void EffectClock::on_step(double seconds) {
    _now += seconds;
    bool any = false;
    for (const auto& child : children()) {
        auto* const swarm = dynamic_cast<EffectSwarm*>(child.get());
        // Every swarm has to be asked, with no early way out, since _go_on also passes on the
        // time.
        any |= swarm && swarm->_go_on();
    }
    if (any) return;
    _now = 0;
    set_stepping(false);
}

EffectSwarm::EffectSwarm(EffectClock& clock, std::shared_ptr<Mesh> mesh, std::size_t places,
                         std::shared_ptr<ShaderMaterial> look)
    : MeshSwarm(std::move(mesh), places, look), _clock(clock), _look(std::move(look)) {
    clear();
}

bool EffectSwarm::_go_on() {
    if (_until > 0 && _until < _clock.now()) clear();
    if (_until > 0) _tell_time();
    return _until > 0;
}

void EffectSwarm::add(const Effect& effect) {
    // Places are reused in turn: with 4 of them the fifth effect overwrites the first, even if
    // that still runs.
    const std::size_t i = _made++ % count();
    const double begins = _clock.now() + effect.delay;
    place(i, effect.place);
    set_colour(i, effect.colour);
    set_custom(i, glm::vec4(begins, effect.numbers));
    _until = std::max(_until, begins + effect.seconds);
    _tell_time();
    set_visible(true);
    _clock.set_stepping(true);
}

void EffectSwarm::clear() {
    for (std::size_t i = 0; i < count(); ++i) set_custom(i, NEVER);
    _until = 0;
    set_visible(false);
}

void EffectSwarm::_tell_time() { _look->values.set("now", _clock.now()); }
