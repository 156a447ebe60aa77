// What is seen for a moment and needs no care meanwhile: splashes, prints, sparks. Each is written once, and its shader
// tells by the clock how far it has got.
#pragma once

#include <memory>
#include <string>

#include "scene/visual.h"

class EffectSwarm;

// Seconds since the first of all that can be seen. With nothing left to see it stands still, and begins anew: numbers
// that only grow would make every motion jerk.
class EffectClock final : public Node3D {
public:
    explicit EffectClock(const Box& reach) : Node3D("effects"), _reach(reach) {}

    double now() const { return _now; }

    // For effects of one look, so many at a time. The shader is told the time as "now".
    EffectSwarm& add_swarm(const std::string& name, std::shared_ptr<Mesh> mesh, std::size_t places,
                           std::shared_ptr<ShaderMaterial> look);

private:
    void on_step(double seconds) override;

    const Box _reach;  // of all that is seen
    double _now = 0;
};

// Its places are dealt out in turn: the newest effect takes that of the oldest.
class EffectSwarm final : public MeshSwarm {
public:
    EffectSwarm(EffectClock& clock, std::shared_ptr<Mesh> mesh, std::size_t places,
                std::shared_ptr<ShaderMaterial> look);

    // `custom` in the shader is when it begins, and these three numbers.
    struct Effect {
        glm::mat4 place{1};
        glm::vec3 numbers{0};
        Colour colour{};
        double seconds = 1;  // that it is seen
        double delay = 0;
    };
    void add(const Effect& effect);
    void clear();

    std::size_t made() const { return _made; }
    bool is_seen() const { return _until > 0; }

private:
    friend class EffectClock;
    bool _go_on();  // whether anything is left to see
    void _tell_time();

    EffectClock& _clock;
    const std::shared_ptr<ShaderMaterial> _look;
    std::size_t _made = 0;
    double _until = 0;  // 0: nothing is seen
};
