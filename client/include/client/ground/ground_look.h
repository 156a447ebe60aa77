// What the ground is painted with. For the main loop alone.
#pragma once

#include <memory>

#include "core/colour.h"
#include "rules/world/area_grid.h"
#include "scene/material.h"

class SceneDrawer;

namespace GroundLook {

inline constexpr Colour LAVA_HOT{1.0f, 0.62f, 0.12f};
inline constexpr Colour LAVA_COLOUR{1.0f, 0.42f, 0.06f};
inline constexpr Colour LAVA_COOL{0.55f, 0.1f, 0.03f};
inline constexpr Colour LAVA_CRUST{0.5f, 0.12f, 0.03f};
inline constexpr Colour SKIRT_COLOUR{0.33f, 0.27f, 0.21f};  // rock

// Off: floors are plain and have the colours of their corners.
inline constexpr bool USE_TEXTURED_GROUND = true;

// For one texel for each cell, as `GroundMesh::pack_cells` has them; still empty.
std::shared_ptr<Texture> cells_texture();

// The floor of an area of that size. It finds the cell under a point by the point's place in the mesh, so a floor of
// places and indices alone will do, wherever it stands.
std::shared_ptr<Material> ground_material_for(int width, int height, bool animate, std::shared_ptr<Texture> cells);
std::shared_ptr<Material> fall_material_for(bool animate, std::shared_ptr<Texture> cells);
std::shared_ptr<Material> skirt_material();
// Marks what glows, which the hour's colours then leave alone. One for all.
const std::shared_ptr<Material>& glow_mask_material();

void set_animated(Material* material, bool on);

// Readies pictures and shaders, so that the first area doesn't wait for them.
void warm_up(SceneDrawer& drawer);

const std::shared_ptr<Texture>& soft_puff();  // of mist
const std::shared_ptr<Texture>& soft_disc();  // of smoke

}  // namespace GroundLook
