// Fire. What burns on does so until its owner frees it; what flares up for a moment frees itself.
#pragma once

#include <memory>

#include "scene/particles.h"

std::unique_ptr<Particles> looping_flames();  // they stay where they rose, so that who runs leaves them behind
std::unique_ptr<Particles> death_burst();     // of somebody in lava

// Of something that burns up, of that size.
std::unique_ptr<Particles> burn_flames(float size);
std::unique_ptr<Particles> burn_smoke();

std::unique_ptr<Particles> eruption_sparks();  // out of a crater
