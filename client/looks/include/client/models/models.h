// The models that the game builds itself, by the name that a kind's row gives.
#pragma once

#include <memory>
#include <string_view>

#include "core/colour.h"
#include "scene/node_3d.h"

// Every model stands with its feet on the origin and looks toward +z. What a model can do beyond being there is a small
// interface from model_parts.h.
namespace Models {

bool has(std::string_view name);
// In the colour of its kind; nothing when there is no such model. Equal ones share their meshes.
std::unique_ptr<Node3D> make(std::string_view name, const Colour& colour);
std::unique_ptr<Node3D> of_element(int kw);
std::unique_ptr<Node3D> of_spell(std::string_view spell);  // its scroll, in the colour of its nature

// Makes the meshes and pictures of all that the kinds' table and the faces' know, beside the frames of that node's
// scene, so that nobody's coming costs a frame.
void make_ahead(Node& owner);
bool are_being_made();

}  // namespace Models
