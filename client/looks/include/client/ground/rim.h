// Where the ground ends: walls of rock that hang from its edge, liquid that pours over it, and the mist below.
#pragma once

#include <array>
#include <memory>
#include <string_view>
#include <vector>

#include "client/ground/lattice.h"
#include "scene/visual.h"

// A side of the ground that faces a hole or the world's edge.
struct RimSide {
    Cell cell;
    Step normal;  // out of the ground
    bool liquid = false;
    std::array<glm::vec3, GroundMesh::SUB + 1> top;  // from left to right, as seen from outside
};

namespace GroundMesh {

inline constexpr std::array<Step, 4> RIM_NORMALS = {Step{0, -1}, Step{1, 0}, Step{0, 1}, Step{-1, 0}};
std::vector<RimSide> rim_sides(const AreaGrid& grid, const Landforms& landforms, const CellRect& rect);

}  // namespace GroundMesh

struct MistSpot {
    glm::vec3 at;
    bool lava = false;
};

struct RimArrays {
    Surface rock;
    Surface falls;
    std::vector<MistSpot> mists;
    std::vector<RimSide> sides;
};

namespace GroundRim {

inline constexpr float SKIRT_DEPTH = 4.0f;
inline constexpr float ROOM_SKIRT_SHARE = 0.5f;  // a room's walls hang less deep
inline constexpr float SKIRT_TOP = -0.35f;       // of a box: below sunk liquids, above low ground
inline constexpr int MAX_FALL_MISTS = 3;         // over one area
inline constexpr float MIST_DROP = 0.66f;        // their share of the way down

// Pure; any thread.
RimArrays rim_arrays(const AreaGrid& grid, const Landforms& landforms, const CellRect& rect, float depth);
// Below the longest falls. Sides whose cell has lost its ground since have none.
std::vector<MistSpot> fall_mists(const std::vector<RimSide>& sides, const AreaGrid& grid, float depth);

float rim_depth_for(std::string_view enclosure);

// The rock comes first and the falls last, each only where there are any.
std::shared_ptr<Mesh> rim_mesh(RimArrays& rim, const std::shared_ptr<Material>& rock,
                               const std::shared_ptr<Material>& falls);
std::unique_ptr<Node3D> fall_mist(const MistSpot& spot);

// Of the islands seen beyond the edge: all rock, or a box where the ground has no hole.
std::shared_ptr<Mesh> island_rim(const AreaGrid& grid);
std::unique_ptr<MeshNode> ground_skirt(int width, int height);

}  // namespace GroundRim
