// What bodies with bones do now and then in place of walking: crawling out of the ground, and flopping about on dry
// land.
#pragma once

#include "client/bodies/body_mover.h"
#include "scene/node_3d.h"

// Out of the ground at one place, and up to the body's own.
class Emergence {
public:
    void begin(BodyMover& mover);  // from where it is
    void end() { _passed = SECONDS; }
    bool lasts() const { return _passed < SECONDS; }
    float step(BodyMover& mover, double seconds);  // gives how deep a grown person still is in the ground

private:
    static constexpr double SECONDS = 1.5;

    double _passed = SECONDS;
    glm::vec3 _from{0};
};

// On its side, in leaps, until it is told to stop.
void flop(Node3D& body, bool on, float size);
