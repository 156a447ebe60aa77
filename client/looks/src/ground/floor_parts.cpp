#include "floor_parts.h"

#include <limits>

#include "client/ground/packed_cells.h"
#include "client/units.h"

namespace {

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

std::array<Surface, GroundMesh::PARTS> GroundMesh::parts_of(const Surface& floor, const Picture& cells,
                                                            const Picture& sides) {
    constexpr std::uint32_t UNUSED = std::numeric_limits<std::uint32_t>::max();
    std::array<Surface, PARTS> parts;
    std::array<std::vector<std::uint32_t>, PARTS> places;  // of the floor's points in each
    for (std::size_t i = 0; i < floor.indices.size(); i += 3) {
        const auto* const corners = &floor.indices[i];
        const glm::vec3 &a = floor.positions[corners[0]], &b = floor.positions[corners[1]],
                        &c = floor.positions[corners[2]];
        const bool is_flat = a.y == b.y && b.y == c.y;
        const FloorPart of = is_flat ? part_of(Units::cell_of((a + b + c) / 3.0f), cells, sides) : SHAPED;
        Surface& part = parts[of];
        places[of].resize(floor.positions.size(), UNUSED);
        for (const std::uint32_t* corner = corners; corner < corners + 3; ++corner) {
            std::uint32_t& place = places[of][*corner];
            if (place == UNUSED) {
                place = static_cast<std::uint32_t>(part.positions.size());
                part.positions.push_back(floor.positions[*corner]);
                if (of == SHAPED && !floor.normals.empty()) part.normals.push_back(floor.normals[*corner]);
            }
            part.indices.push_back(place);
        }
    }
    return parts;
}
