// Kinds without a model: a simple solid of the right size stands where they are, in their colour.
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "core/colour.h"
#include "scene/node_3d.h"

namespace StandIn {

bool has_model(std::string_view kind);
std::unique_ptr<Node3D> model_or_stand_in(std::string_view kind);
std::unique_ptr<Node3D> build(std::string_view kind);  // with its bottom on the origin

std::string shape_of(std::string_view kind);
Colour colour_of(std::string_view kind);
glm::vec3 size_of(std::string_view kind);

}  // namespace StandIn
