// Flames that burn until their owner frees them. They stay where they rose, so that who runs leaves them behind.
#pragma once

#include <memory>

#include "scene/particles.h"

std::unique_ptr<Particles> looping_flames();
