// The ball of light that players are between areas: a warm core in two golden shells, with a trail behind it. While it
// waits, it beats like a heart.
#pragma once

#include <deque>
#include <memory>

#include "client/opening/opening_rules.h"
#include "scene/visual.h"

// The node itself stays at the world's origin, since the trail lies where the ball has been.
class LightBall final : public Node3D {
public:
    LightBall();

    void show(const glm::vec3& at);  // whole and still, whatever it was doing
    void hide();
    const glm::vec3& at() const { return _light.position(); }
    void move_to(const glm::vec3& at) { _light.set_position(at); }
    void fly_to(const glm::vec3& at);  // with a trail
    void shift(const glm::vec3& by);   // with all that it has left behind
    void grow(float share);            // from nothing to the whole ball

    // The first beat comes after the delay, of one beat at most. The last one plays out, unless it is to be still at
    // once.
    void beat(const OpeningRules::Beat& beat = OpeningRules::BEAT, double delay = 0);
    void end_beat();
    void be_still();
    bool beats() const { return _beats; }

    void burst(double seconds);  // and is gone
    void show_burst(float share);

private:
    void _fade(float alpha);
    void _set_phase(float phase);
    void _lay_trail();

    Node3D& _light;
    MeshNode* _core = nullptr;
    std::shared_ptr<ShaderMaterial> _halo, _glow, _ring_paint;
    MeshNode* _ring = nullptr;
    MeshSwarm* _trail = nullptr;
    std::deque<glm::vec3> _way;  // where it has been, the newest first

    bool _beats = false;
    double _period = 1;
    float _phase = 1;  // of the beat; 1 at rest
    std::shared_ptr<Tween> _beating, _bursting;
};
