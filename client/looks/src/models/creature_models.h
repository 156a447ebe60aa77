// The creatures that the game builds itself.
#pragma once

#include <memory>

#include "core/colour.h"
#include "scene/node_3d.h"

namespace CreatureModels {

using Make = std::unique_ptr<Node3D>(const Colour& skin);

Make pond_frog, glombi, mud_monster, stone_golem;
Make fire_hound, fire_lizard, sand_lizard, frill_lizard;
Make bat, dragon, narwhal;

}  // namespace CreatureModels
