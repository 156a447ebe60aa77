// Rings and drops, on water and on mud.
#pragma once

#include "client/effects/effect_clock.h"
#include "client/ground/ground_look.h"
#include "core/random.h"

class SceneDrawer;

// Points are places in the world, on the surface. What leads somewhere leans that way.
class WaterFx {
public:
    WaterFx(EffectClock& clock, GroundLook::CellPictures ground) : _clock(clock), _ground(std::move(ground)) {}

    static void warm_up(SceneDrawer& drawer);

    void ripple(const glm::vec3& at, bool big, double delay = 0, const glm::vec3& heading = {});
    void splash(const glm::vec3& at, bool big, bool mud = false, double delay = 0, const glm::vec3& heading = {});
    void drip(const glm::vec3& at, double delay = 0, const glm::vec3& heading = {});  // off a body that climbs out
    void plop(const glm::vec3& at);                                                   // of a thing that is dropped in
    void float_ring(const glm::vec3& at, float size, bool last = false);              // around a thing of so many cells
    void body_ring(const glm::vec3& at);                                              // around a swimmer
    void clear();

    const EffectSwarm* rings() const { return _rings.get(); }  // none before the first of them
    const EffectSwarm* drops() const { return _drops.get(); }

    struct Range {
        float least = 0, most = 0;
    };
    struct Throw {
        int drops = 0;
        Range up, out, size;  // cells a second, and cells
        Colour colour;
    };
    void throw_drops(const Throw& drops, const glm::vec3& at, double delay = 0, const glm::vec3& heading = {});

private:
    struct Ring {
        float radius = 0, seconds = 0, strength = 0;
        float start = 0;  // the share of its radius with which it opens
        float echo = 0;   // how much of a second ring follows inside
        Colour colour = FOAM;
    };
    void _ring(const Ring& ring, const glm::vec3& at, double delay = 0);
    float _any(const Range& range) { return static_cast<float>(_chance.real(range.least, range.most)); }

    static constexpr Colour FOAM{0.86f, 0.94f, 1};

    EffectClock& _clock;
    GroundLook::CellPictures _ground;  // rings end at the shore
    Handle<EffectSwarm> _rings, _drops;
    Random _chance{1};
};
