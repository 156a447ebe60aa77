// The mark of what the player has chosen: each mesh once more, grown and seen from inside, so that a rim shows.
#pragma once

#include <memory>
#include <vector>

#include "scene/visual.h"

namespace Outline3D {

inline constexpr float GROW = 0.07f;   // the rim, in the world
inline constexpr float DEEPER = 0.4f;  // than it stands, so that no rim shows between the parts of one body
using Shells = std::vector<Handle<Node>>;

// Of all that is shown at and below the node. Thin pieces get none.
Shells apply(Node& root, float grow = GROW, const Colour& colour = {1, 1, 1});
// The same for things: their shells are larger by a factor, so that flat sides have a rim too.
Shells apply_scaled(Node& root, float scale);
// Each mesh once more in that paint.
Shells cover(Node& root, const std::shared_ptr<Material>& paint);
// Written into the depth alone, before anything of the body is drawn: what is clear hides what lies behind it.
const std::shared_ptr<Material>& veil();
void clear(Shells& shells);

std::shared_ptr<Material> material(float grow = GROW, const Colour& colour = {1, 1, 1}, float deeper = DEEPER);
bool thin(const Visual& mesh);
bool is_light(const Visual& mesh);      // in the air: no part of the thing itself
float world_scale(const Node3D& node);  // its greatest

}  // namespace Outline3D
