/*
 * Finds where ground ends and hangs a wall from each such side. Sides come from rim_sides, which
 * samples the floor's own lattice for their upper edge; rim_arrays then sorts them into rock and
 * falls and picks places for mist, working on plain arrays. rim_mesh turns those arrays into
 * surfaces with materials and empties them as it goes, so it comes last. The skirt and the mist
 * nodes are made separately.
 */
#include "client/ground/rim.h"

#include <algorithm>
#include <map>
#include <tuple>

#include "client/ground/ground_look.h"
#include "client/homes/enclosures.h"
#include "client/world_look.h"
#include "rules/world/ground_types.h"
#include "scene/particles.h"
#include "scene/shapes.h"

namespace {

// The lattice line on which a side lies, and the first and last point along it.
std::array<glm::vec3, GroundMesh::SUB + 1> top_of(const AreaGrid& grid, const Landforms& landforms, const Cell& cell,
                                                  const Step& normal) {
    // The points run from left to right as seen from outside the ground, whichever way the side
    // faces. hang_wall relies on this for its winding: a southern side counts i upward with k, an
    // eastern one counts j downward through back.
    std::array<glm::vec3, GroundMesh::SUB + 1> top;
    const int west = cell.x * GroundMesh::SUB, north = cell.y * GroundMesh::SUB;
    for (int k = 0; k <= GroundMesh::SUB; ++k) {
        const int back = GroundMesh::SUB - k;
        const int i = normal.dx > 0 ? west + GroundMesh::SUB : normal.dx < 0 ? west : west + (normal.dy < 0 ? back : k);
        const int j = normal.dy > 0   ? north + GroundMesh::SUB
                      : normal.dy < 0 ? north
                                      : north + (normal.dx > 0 ? back : k);
        // Lattice lines are shared between cells: the east line of cell 2 is 2 * SUB + SUB, which
        // is also the west line of cell 3. Neighbouring sides therefore meet in the same point and
        // leave no gap.
        top[static_cast<std::size_t>(k)] = GroundMesh::floor_point(grid, landforms, i, j);
    }
    return top;
}

// Appends six corners for each of the SUB pieces of the upper edge, two triangles apiece. The foot
// is the lip moved straight down by depth, so it repeats the lip's rise and fall. The corner lists
// of the surface must grow together, which is why add pushes to each of them.
void hang_wall(Surface& to, const RimSide& side, const AreaGrid& grid, float depth) {
    const Colour colour = GroundMesh::cell_colour(grid, side.cell);
    const glm::vec3 normal(side.normal.dx, 0, side.normal.dy);
    // The middle of the cell as a share of the grid: cell 3 of a width of 10 gives 0.35. The half
    // keeps the value off the border between two cells.
    const glm::vec2 texel((static_cast<float>(side.cell.x) + 0.5f) / static_cast<float>(grid.width),
                          (static_cast<float>(side.cell.y) + 0.5f) / static_cast<float>(grid.height));
    const auto add = [&](const glm::vec3& lip, float down) {
        to.positions.push_back(lip - glm::vec3(0, depth * down, 0));
        to.normals.push_back(normal);
        to.colours.push_back(colour);
        // The first coordinate is the place in the world along the side, so a pattern runs on from
        // one cell to the next; the second goes from 0 at the lip to 1 at the foot, whatever the
        // depth.
        to.uvs.emplace_back(side.normal.dx == 0 ? lip.x : lip.z, down);
        to.uvs2.push_back(texel);
    };
    for (std::size_t k = 0; k < GroundMesh::SUB; ++k) {
        const glm::vec3 &a = side.top[k], &b = side.top[k + 1];
        // Both triangles go clockwise as seen from outside. Swapping corners in one of them would
        // turn it to face inward.
        add(a, 0), add(b, 0), add(a, 1);
        add(b, 0), add(b, 1), add(a, 1);
    }
}

// A straight, unbroken stretch of falls that pour the same way.
struct Run {
    // Borrowed from the list given to runs_of, which has to outlive the run and must not grow
    // meanwhile.
    std::vector<const RimSide*> sides;
};

std::vector<Run> runs_of(const std::vector<RimSide>& sides, const AreaGrid& grid) {
    // By the way out and the line of the grid; then by the place along it.
    std::map<std::tuple<int, int, int>, std::map<int, const RimSide*>> lines;
    for (const RimSide& side : sides) {
        if (!side.liquid || !grid.has_ground(side.cell)) continue;
        if (GroundTypes::is_mud(grid.ground_at(side.cell))) continue;  // mud throws none
        const bool upright = side.normal.dx != 0;
        // A side facing east or west lies on a line of constant x and is placed along it by y; for
        // the others it is the reverse. The inner map sorts by place, so the order of the given
        // sides doesn't matter.
        lines[{side.normal.dx, side.normal.dy, upright ? side.cell.x : side.cell.y}]
             [upright ? side.cell.y : side.cell.x] = &side;
    }
    std::vector<Run> runs;
    for (const auto& [line, places] : lines) {
        int last = std::numeric_limits<int>::min();
        for (const auto& [place, side] : places) {
            // A gap in the places opens a new run: 4, 5, 6, 9 give one run of three and one of a
            // single side. Resetting last for each line keeps falls on different lines apart, and
            // the first side has a run to go into before back() is called.
            if (last == std::numeric_limits<int>::min() || place != last + 1) runs.emplace_back();
            runs.back().sides.push_back(side);
            last = place;
        }
    }
    return runs;
}

}  // namespace

std::vector<RimSide> GroundMesh::rim_sides(const AreaGrid& grid, const Landforms& landforms, const CellRect& rect) {
    std::vector<RimSide> sides;
    const CellRect cells = clipped(rect, grid);
    for (int y = cells.y; y < cells.y + cells.height; ++y)
        for (int x = cells.x; x < cells.x + cells.width; ++x) {
            const Cell cell(x, y);
            if (!grid.has_ground(cell)) continue;
            for (const Step& normal : RIM_NORMALS)
                if (!grid.has_ground(cell + normal))
                    sides.push_back({cell, normal, grid.is_liquid(cell), top_of(grid, landforms, cell, normal)});
        }
    return sides;
}

RimArrays GroundRim::rim_arrays(const AreaGrid& grid, const Landforms& landforms, const CellRect& rect, float depth) {
    RimArrays rim;
    rim.sides = GroundMesh::rim_sides(grid, landforms, rect);
    // Mud counts as a fall here if the grid calls it liquid, although runs_of leaves it out when
    // mist is placed.
    for (const RimSide& side : rim.sides) hang_wall(side.liquid ? rim.falls : rim.rock, side, grid, depth);
    rim.mists = fall_mists(rim.sides, grid, depth);
    return rim;
}

std::vector<MistSpot> GroundRim::fall_mists(const std::vector<RimSide>& sides, const AreaGrid& grid, float depth) {
    std::vector<Run> runs = runs_of(sides, grid);
    // Longest first, so that the cut to MAX_FALL_MISTS drops the shortest runs.
    std::sort(runs.begin(), runs.end(), [](const Run& a, const Run& b) { return a.sides.size() > b.sides.size(); });
    if (runs.size() > MAX_FALL_MISTS) runs.resize(MAX_FALL_MISTS);
    std::vector<MistSpot> mists;
    for (const Run& run : runs) {
        // With five sides this is the third, with four also the third. A run is never empty, since
        // runs_of puts a side into each one it opens.
        const RimSide& middle = *run.sides[run.sides.size() / 2];
        const glm::vec3 lip = (middle.top.front() + middle.top.back()) * 0.5f;
        mists.push_back({lip - glm::vec3(0, depth * MIST_DROP, 0), grid.is_lava(middle.cell)});
    }
    return mists;
}

float GroundRim::rim_depth_for(std::string_view enclosure) {
    return Enclosures::is_room_kind(enclosure) ? SKIRT_DEPTH * ROOM_SKIRT_SHARE : SKIRT_DEPTH;
}

std::shared_ptr<Mesh> GroundRim::rim_mesh(RimArrays& rim, const std::shared_ptr<Material>& rock,
                                          const std::shared_ptr<Material>& falls) {
    const auto mesh = std::make_shared<Mesh>();
    // Pointers are paired here because the elements of an initializer list are const, and the
    // surfaces have to be moved from. Afterwards the caller's rock and falls are used up, while
    // sides and mists are still there.
    for (const auto& [surface, material] : {std::pair{&rim.rock, rock}, std::pair{&rim.falls, falls}}) {
        // Ground without falls, or without rock, gets no surface for it; with neither, the mesh
        // comes back without surfaces.
        if (surface->positions.empty()) continue;
        surface->material = material;
        mesh->add(std::move(*surface));
    }
    return mesh;
}

std::shared_ptr<Mesh> GroundRim::island_rim(const AreaGrid& grid) {
    RimArrays rim = rim_arrays(grid, GroundMesh::landform_parts(grid), GroundMesh::whole(grid), SKIRT_DEPTH);
    const auto rock = GroundLook::skirt_material();
    return rim_mesh(rim, rock, rock);
}

std::unique_ptr<MeshNode> GroundRim::ground_skirt(int width, int height) {
    const float w = static_cast<float>(width), h = static_cast<float>(height);
    auto skirt = std::make_unique<MeshNode>(Shapes::box({w, SKIRT_DEPTH, h}), GroundLook::skirt_material());
    skirt->set_name("skirt");
    // Cells are centred on whole numbers, so ten of them reach from -0.5 to 9.5 and their middle
    // is 4.5, which is (w - 1) / 2. Half the depth is taken off so that the upper face lies at
    // SKIRT_TOP.
    skirt->set_position({(w - 1) / 2, SKIRT_TOP - SKIRT_DEPTH / 2, (h - 1) / 2});
    return skirt;
}

std::unique_ptr<Node3D> GroundRim::fall_mist(const MistSpot& spot) {
    auto mist = std::make_unique<Particles>(GroundLook::soft_puff());
    mist->set_name("fall_mist");
    mist->material()->priority = WorldLook::BEFORE_THE_HOUR;
    mist->set_position(spot.at);
    mist->life = mist->head_start = 2.6f;
    mist->direction = {0, -1, 0};
    mist->spread = glm::radians(22.0f);
    mist->speed = {0.2f, 0.45f};
    mist->size = {0.7f, 1.1f};
    mist->set_growth({{0, 0.5f}, {1, 1.8f}});
    // Both sets of colours end with an alpha of 0, so a puff fades out instead of vanishing at
    // once; lava gives grey smoke, other liquids a pale spray.
    if (spot.lava)
        mist->set_colours({{0, {0.42f, 0.36f, 0.34f, 0.45f}}, {1, {0.5f, 0.48f, 0.48f, 0}}});
    else
        mist->set_colours({{0, {0.88f, 0.94f, 1, 0.4f}}, {1, {0.8f, 0.88f, 1, 0}}});
    return mist;
}
