// What lies on the water: it stands where a wader's feet would be, and lifts itself to the surface.
#pragma once

#include "scene/visual.h"

// Its place decides how it is turned, and whether it flowers.
class LilyPad final : public Node3D {
public:
    LilyPad();
    static float surface_lift();

protected:
    void on_enter() override;

private:
    void _settle();
};

class Frogspawn final : public Node3D {
public:
    Frogspawn();
};
