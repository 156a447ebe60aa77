// What flies through the air when a spell is cast: each look has a head of its own, and leaves something behind.
#pragma once

#include <string>

#include "client/spells/spell_looks.h"
#include "scene/handle.h"
#include "scene/node_3d.h"

class Particles;

class ShotModel final : public Node3D {
public:
    // `homes`: two lights circle about what seeks somebody.
    ShotModel(const SpellLook& look, std::string spell, bool homes = false);

    void fly_to(const glm::vec3& place);  // it looks where it goes
    void leave_trail(Node& in);           // before it is gone: what it left behind goes out where it is

protected:
    void on_build() override;

private:
    const std::string _spell;
    Handle<Particles> _trail;
};
