// The shadow at a body's feet: a soft dark disc, since lights cast none.
#pragma once

#include <memory>

#include "scene/visual.h"

std::unique_ptr<MeshNode> blob_shadow(float radius);
