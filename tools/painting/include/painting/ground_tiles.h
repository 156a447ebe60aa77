// The pictures of the grounds.
#pragma once

#include "rules/world/ground_types.h"
#include "scene/picture.h"

// How the ground of an element looks from above, in its own colour. It repeats without a seam.
Picture paint_ground(const Element& element);
Picture paint_cliff();
