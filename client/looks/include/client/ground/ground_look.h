// What the ground is painted with. For the main loop alone.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "client/ground/floor_arrays.h"
#include "core/colour.h"
#include "rules/world/area_grid.h"
#include "scene/material.h"

class Mesh;
class MeshNode;
class SceneDrawer;

namespace GroundLook {

inline constexpr Colour LAVA_HOT{1.0f, 0.62f, 0.12f};
inline constexpr Colour LAVA_COLOUR{1.0f, 0.42f, 0.06f};
inline constexpr Colour LAVA_COOL{0.55f, 0.1f, 0.03f};
inline constexpr Colour LAVA_CRUST{0.5f, 0.12f, 0.03f};
inline constexpr Colour SKIRT_COLOUR{0.33f, 0.27f, 0.21f};  // rock

// Off: floors are plain and have the colours of their corners.
inline constexpr bool USE_TEXTURED_GROUND = true;

// For weak devices: the floors to come show one tile at each point.
inline bool simple = false;
// For those that miss pixels, too: of what grows on the ground, a third is drawn.
inline bool sparse = false;

// What the shaders know of an area, one texel for each cell; empty until it is shown one.
struct CellPictures {
    std::shared_ptr<Texture> cells = Texture::make({}, Texture::Sampling::NEAREST);   // as `GroundMesh::pack_cells`
    std::shared_ptr<Texture> sides = Texture::make({}, Texture::Sampling::NEAREST);   // as `GroundMesh::pack_sides`
    std::shared_ptr<Texture> liquids = Texture::make({}, Texture::Sampling::LINEAR);  // as `GroundMesh::pack_liquids`

    void show(int width, int height, GroundMesh::PackedArea packed);  // ignored when they are not as many
};

// What the floors of an area of that size are painted with. It finds the cell under a point by the point's place in the
// mesh, so a floor of places and indices alone will do, wherever it stands.
class FloorPaint {
public:
    FloorPaint(int width, int height, CellPictures pictures);
    void put_on(MeshNode& node, const std::shared_ptr<Mesh>& floor) const;  // which it leaves as it is
    void warm_up(SceneDrawer& drawer) const;

private:
    CellPictures _pictures;
    std::vector<std::shared_ptr<Material>> _materials;  // for the parts of a floor
};
std::shared_ptr<Material> fall_material_for(std::shared_ptr<Texture> cells);
std::shared_ptr<Material> skirt_material();  // rock that hangs below the ground, and lies in the dark farther down
// Marks what glows, which the hour's colours then leave alone. One for all.
const std::shared_ptr<Material>& glow_mask_material();

// Readies pictures and shaders, so that the first area doesn't wait for them.
void warm_up(SceneDrawer& drawer);

const std::shared_ptr<Texture>& noise();      // four kinds of soft unevenness, one for each channel
const std::shared_ptr<Texture>& soft_puff();  // of mist
const std::shared_ptr<Texture>& soft_disc();  // of smoke

}  // namespace GroundLook
