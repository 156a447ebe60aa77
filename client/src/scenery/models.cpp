#include "client/scenery/models.h"

bool Models::has(std::string_view /*name*/) { return false; }

std::unique_ptr<Node3D> Models::make(std::string_view /*name*/, const Colour& /*colour*/) { return nullptr; }
