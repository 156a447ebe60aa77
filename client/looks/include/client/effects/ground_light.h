// The light that lies on the ground around lamps, fires, windows and spells. It is seen in rooms, and at night.
#pragma once

#include <memory>

#include "scene/camera.h"
#include "scene/visual.h"

namespace GroundLight {

std::unique_ptr<MeshNode> make(const Colour& colour, float reach);
std::unique_ptr<MeshNode> of(const Node& model);      // nothing, unless it shines
std::unique_ptr<MeshSwarm> swarm(std::size_t count);  // each reaches one unit, unless it is placed larger
bool is_one(const Visual& visual);

// How strongly all of them shine on what that camera sees. At 0 nothing is drawn.
void set_strength(Camera& camera, float strength);

}  // namespace GroundLight
