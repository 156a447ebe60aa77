#include "client/ground/floor_arrays.h"

#include <algorithm>
#include <array>

#include "client/ground/ground_heights.h"
#include "client/ground/ground_look.h"
#include "client/ground/packed_cells.h"

namespace {

constexpr std::uint32_t UNUSED = 0xffffffff;

// Only the points that triangles use, in the order of their use.
template <class Add>
void keep_used(FloorArrays& floor, Surface& surface, const Add& add) {
    std::vector<std::uint32_t> place(floor.vertices.size(), UNUSED);
    for (std::uint32_t& index : floor.indices) {
        if (place[index] == UNUSED) {
            place[index] = static_cast<std::uint32_t>(surface.positions.size());
            surface.positions.push_back(floor.vertices[index]);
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
        const glm::vec3 front = is_flat ? glm::vec3(0, 1, 0) : glm::normalize(glm::cross(c - a, b - a));
        for (std::size_t corner = i; corner < i + 3; ++corner) normals[corners[corner]] += front;
    }
    for (glm::vec3& normal : normals)
        if (normal != glm::vec3(0)) normal = glm::normalize(normal);
    return normals;
}

Surface smoothed(FloorArrays&& floor) {
    const std::vector<glm::vec3> normals = smooth_normals(floor.vertices, floor.indices);
    Surface surface;
    keep_used(floor, surface, [&](std::uint32_t index) {
        surface.normals.push_back(normals[index]);
        surface.colours.push_back(floor.colours[index]);
        surface.uvs.push_back(floor.uvs[index]);
    });
    return surface;
}

// Of a packed cell. Paths lie in the same column.
bool is_meadow(const std::uint8_t* cell) { return cell[0] == 7 && cell[1] > 1; }

// Of the flat triangles of a cell.
GroundMesh::FloorPart part_of(const Cell& cell, const Picture& cells, const Picture& sides) {
    const auto bytes_of = [&](const Picture& picture, const Cell& of) {
        return &picture.bytes()[static_cast<std::size_t>(of.y * cells.width() + of.x) * 4];
    };
    const std::uint8_t *const own = bytes_of(cells, cell), *const side = bytes_of(sides, cell);
    if (own[2] != 0 || side[0] != 0) return GroundMesh::SHAPED;
    bool among_its_like = side[1] == 0 && side[2] == 0;
    for (std::size_t i = 0; i < std::size(GroundMesh::AROUND); ++i) {
        const Cell next = cell + GroundMesh::AROUND[i];
        if (next.x < 0 || next.y < 0 || next.x >= cells.width() || next.y >= cells.height()) continue;
        const std::uint8_t* const other = bytes_of(cells, next);
        // A pixel on the border may be looked up beyond it, where only the whole shader knows a bank from water.
        if ((other[2] & GroundMesh::MARK_LIQUID) != 0) return GroundMesh::SHAPED;
        among_its_like &= (side[3] >> i & 1) == 0 && other[0] == own[0] && (is_meadow(own) || other[1] == own[1]);
    }
    return among_its_like ? GroundMesh::PLAIN : GroundMesh::LEVEL;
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
    const std::size_t core = floor.core_indices;
    if (core == 0) return {};
    Surface surface;
    if (full) {
        surface = smoothed(std::move(floor));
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

GroundMesh::FloorParts<Surface> GroundMesh::parts_of(const Surface& floor, const Picture& cells, const Picture& sides) {
    FloorParts<FloorArrays> arrays;
    for (std::size_t i = 0; i < floor.indices.size(); i += 3) {
        const auto* const corners = &floor.indices[i];
        const glm::vec3 &a = floor.positions[corners[0]], &b = floor.positions[corners[1]],
                        &c = floor.positions[corners[2]];
        const bool flat = a.y == b.y && b.y == c.y;
        auto& to = arrays[flat ? part_of(Units::cell_of((a + b + c) / 3.0f), cells, sides) : SHAPED].indices;
        to.insert(to.end(), corners, corners + 3);
    }
    FloorParts<Surface> parts;
    for (std::size_t i = 0; i < parts.size(); ++i) {
        arrays[i].vertices = floor.positions;
        keep_used(arrays[i], parts[i], [&](std::uint32_t index) {
            if (i == SHAPED && !floor.normals.empty()) parts[i].normals.push_back(floor.normals[index]);
        });
    }
    return parts;
}

std::shared_ptr<Mesh> GroundMesh::mesh_from_arrays(Surface arrays) {
    if (arrays.positions.empty()) return std::make_shared<Mesh>();
    if (arrays.normals.empty()) arrays.normals = smooth_normals(arrays.positions, arrays.indices);
    return Mesh::make(std::move(arrays));
}
