// The small figure on top of a tower: it says which spell the tower casts.
#pragma once

#include <memory>
#include <string>

#include "client/models/mesh_kit.h"

namespace TowerHeads {

// Around the place where the tower holds it; one for each type of spell.
const std::shared_ptr<Mesh>& mesh_of(const std::string& type);
bool is_plain(std::string_view type);  // lightning's, which is no larger than it was drawn

// A ring that lies flat.
void torus(MeshBuilder& on, const glm::vec3& centre, float radius, float thick, int segments, int around,
           const Colour& colour);

}  // namespace TowerHeads
