// Mountains, boulders and craters: how far they lift the ground.
#pragma once

#include <string>
#include <vector>

#include "core/colour.h"
#include "rules/world/area_grid.h"
#include "scene/space.h"

// What all that is drawn of one ground shares. One entry for each cell of layer 0.
struct Landforms {
    std::vector<float> lifts;
    std::vector<int> groups;  // the group of boulders that a cell belongs to, or -1

    bool fit(const AreaGrid& grid) const;
    friend bool operator==(const Landforms&, const Landforms&) = default;
};

struct CraterFloor {
    std::vector<Cell> cells;
    int stack = 0;
    float lift = 0;
};

struct LandformParts : Landforms {
    std::vector<int> stacks;
    std::vector<float> raw;  // the lifts before craters are sunk
    std::vector<CraterFloor> floors;
};

// Where a volcano's lava stands. Without a floor to hold it, its peak.
struct Crater {
    Cell key;
    std::vector<Cell> cells;  // of the whole volcano
    glm::vec2 centre{0};
    glm::vec2 origin{0};  // the cell of the floor that is nearest its middle
    std::vector<Cell> floor;
    float floor_y = 0;
    float rim_y = 0;
    float radius = 0;
    float extent = 0;
};

struct MountainInstance {
    int x = 0, y = 0;
    std::string shape;
    int stack = 0;
    int kw = 0;
    Colour colour;
    float surface = 0;  // without the lift
};

namespace GroundMesh {

inline constexpr int MAX_STACK = 50;

bool is_landform(int kw);
bool is_blocky(int kw);  // boulders

// Ground of one kind goes on from the first cell into the second, which may lie outside.
bool stacks_with(const AreaGrid& grid, const Cell& cell, const Cell& next);
// Steps from each mountain cell to the edge of its own ground; -1 where there is no mountain.
std::vector<int> stack_levels(const AreaGrid& grid);
std::vector<int> blocky_groups(const AreaGrid& grid);
std::vector<CraterFloor> crater_floors(const AreaGrid& grid, const std::vector<int>& stacks,
                                       const std::vector<float>& raw);
LandformParts landform_parts(const AreaGrid& grid);

std::vector<Crater> volcano_craters(const AreaGrid& grid, const LandformParts& parts);
std::vector<MountainInstance> mountain_instances(const AreaGrid& grid);

// How far a point of the lattice is lifted.
float vertex_lift(const AreaGrid& grid, const Landforms& landforms, int i, int j);

}  // namespace GroundMesh
