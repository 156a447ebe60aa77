// What people wear and hold beside their clothes.
#pragma once

#include <memory>

#include "scene/mesh.h"
#include "scene/node_3d.h"

namespace PersonThings {

std::shared_ptr<Mesh> mitten();
std::shared_ptr<Mesh> stool();
std::shared_ptr<Mesh> quilt();  // over a sleeper, from the end of the bed

std::unique_ptr<Node3D> witch_hat(const Colour& robe);
std::unique_ptr<Node3D> wizard_hat(const Colour& robe);
std::unique_ptr<Node3D> sun_hat(const Colour& robe);
std::unique_ptr<Node3D> staff(const Colour& robe);
std::unique_ptr<Node3D> broom(const Colour& robe);

}  // namespace PersonThings
