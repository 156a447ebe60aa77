/*
 * Turns the vertices and indices that build() makes from an area's cells into surfaces, and
 * surfaces into meshes. The full path smooths the normals and carries colours and uvs along, while
 * the lean one keeps positions and indices alone and leaves the normals to mesh_from_arrays.
 * Arrays and mesh are separate steps, which lets FloorCache run floor_work in a job and make the
 * mesh later, in poll().
 */
#include "client/ground/floor_arrays.h"

#include "client/ground/ground_look.h"
#include "client/ground/packed_cells.h"

namespace {

constexpr std::uint32_t UNUSED = 0xffffffff;

// Only the points that triangles use, in the order of their use.
template <class Add>
void keep_used(FloorArrays& floor, Surface& surface, const Add& add) {
    // The new place of each old point. Indices 7, 3, 7 become 0, 1, 0, and points 7 and 3 are kept
    // in that order.
    std::vector<std::uint32_t> place(floor.vertices.size(), UNUSED);
    for (std::uint32_t& index : floor.indices) {
        if (place[index] == UNUSED) {
            place[index] = static_cast<std::uint32_t>(surface.positions.size());
            surface.positions.push_back(floor.vertices[index]);
            // Gets the old index, so it must run before the index is overwritten. One call for
            // each kept position keeps the other arrays in step with it.
            add(index);
        }
        index = place[index];
    }
    surface.indices = std::move(floor.indices);
}

// Of each point, from all triangles around it.
std::vector<glm::vec3> smooth_normals(const std::vector<glm::vec3>& points, const std::vector<std::uint32_t>& corners) {
    std::vector<glm::vec3> normals(points.size(), glm::vec3(0));
    for (std::size_t i = 0; i < corners.size(); i += 3) {
        const glm::vec3 &a = points[corners[i]], &b = points[corners[i + 1]], &c = points[corners[i + 2]];
        const bool is_flat = a.y == b.y && b.y == c.y;  // as most are
        // With a length of one, each triangle counts alike whatever its size. A point between a
        // level triangle and one that faces (1, 0, 0) sums to (1, 1, 0) and ends near (0.71, 0.71,
        // 0).
        const glm::vec3 front = is_flat ? glm::vec3(0, 1, 0) : glm::normalize(glm::cross(c - a, b - a));
        for (std::size_t corner = i; corner < i + 3; ++corner) normals[corners[corner]] += front;
    }
    // A point that no triangle uses still has a sum of zero, which cannot be normalized.
    for (glm::vec3& normal : normals)
        if (normal != glm::vec3(0)) normal = glm::normalize(normal);
    return normals;
}

Surface smoothed(FloorArrays&& floor) {
    // Must come before keep_used, which renumbers the indices and moves them out of the floor.
    const std::vector<glm::vec3> normals = smooth_normals(floor.vertices, floor.indices);
    Surface surface;
    keep_used(floor, surface, [&](std::uint32_t index) {
        surface.normals.push_back(normals[index]);
        surface.colours.push_back(floor.colours[index]);
        surface.uvs.push_back(floor.uvs[index]);
    });
    return surface;
}

}  // namespace

Surface GroundMesh::ground_arrays(const AreaGrid& grid, const Landforms& landforms) {
    return smoothed(build(grid, landforms, whole(grid), true));
}

Surface GroundMesh::lean_arrays(const AreaGrid& grid, const Landforms& landforms) {
    return lean_arrays(grid, landforms, whole(grid));
}

Surface GroundMesh::lean_arrays(const AreaGrid& grid, const Landforms& landforms, const CellRect& rect) {
    FloorArrays floor = build(grid, landforms, rect, false);
    Surface surface;
    keep_used(floor, surface, [](std::uint32_t) {});
    return surface;
}

Surface GroundMesh::chunk_arrays(const AreaGrid& grid, const Landforms& landforms, const CellRect& rect, bool full) {
    FloorArrays floor = build(grid, landforms, rect, full);
    // Read before the floor is moved from.
    const std::size_t core = floor.core_indices;
    if (core == 0) return {};
    Surface surface;
    if (full) {
        surface = smoothed(std::move(floor));
        // The triangles after the core have done their part in the normals along its edge and are
        // cut off here. Their points stay in the arrays.
        surface.indices.resize(core);
    } else {
        surface.positions = std::move(floor.vertices);
        surface.uvs = std::move(floor.uvs);
        surface.indices = std::move(floor.indices);
    }
    return surface;
}

FloorWork GroundMesh::floor_work(const AreaGrid& grid) {
    const LandformParts landforms = landform_parts(grid);
    return {GroundLook::USE_TEXTURED_GROUND ? lean_arrays(grid, landforms) : ground_arrays(grid, landforms),
            pack(grid)};
}

std::shared_ptr<Mesh> GroundMesh::mesh_from_arrays(Surface arrays) {
    if (arrays.positions.empty()) return std::make_shared<Mesh>();
    if (arrays.normals.empty()) arrays.normals = smooth_normals(arrays.positions, arrays.indices);
    return Mesh::make(std::move(arrays));
}
