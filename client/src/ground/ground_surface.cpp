/*
 * Answers how high the ground lies at a cell or between cells, how far a liquid reaches and where
 * the floor ends, and packs the grid into bytes for the shaders. Places are counted in cells, with
 * a cell's centre on the whole number, and each cell is cut into SUB steps whose lines form a
 * lattice. Packing goes in two stages: pack_cells reads the grid, then pack_sides and pack_liquids
 * read those bytes instead of the grid, so they must be given the same width and height.
 */
#include "client/ground/ground_surface.h"

#include <algorithm>
#include <cmath>

namespace {

// The lattice lines on both sides of a place along one axis of so many cells.
struct Between {
    int line;
    // How far the place lies from this line towards the next, from 0 to 1.
    float share;

    Between(float at, int cells) {
        // Cell 2 reaches from 1.5 to 2.5, hence the half. A place beyond the grid is drawn back to
        // its border.
        const int cell = std::clamp(static_cast<int>(std::floor(at + 0.5f)), 0, cells - 1);
        const float steps = std::clamp(at + 0.5f - static_cast<float>(cell), 0.0f, 1.0f) * GroundMesh::SUB;
        // On the far border steps equals SUB. Holding the step at SUB - 1 gives a share of 1, so
        // line + 1 stays on the lattice.
        const int step = std::min(static_cast<int>(steps), GroundMesh::SUB - 1);
        line = cell * GroundMesh::SUB + step;
        share = steps - static_cast<float>(step);
    }
};

// The lattice line on which a side lies, and the first and last point along it.
std::array<glm::vec3, GroundMesh::SUB + 1> top_of(const AreaGrid& grid, const Landforms& landforms, const Cell& cell,
                                                  const Step& normal) {
    std::array<glm::vec3, GroundMesh::SUB + 1> top;
    const int west = cell.x * GroundMesh::SUB, north = cell.y * GroundMesh::SUB;
    for (int k = 0; k <= GroundMesh::SUB; ++k) {
        // The sides run one way round the cell: west goes north to south, south goes west to east,
        // east goes south to north and north goes east to west. Each ends where the next begins.
        const int back = GroundMesh::SUB - k;
        const int i = normal.dx > 0 ? west + GroundMesh::SUB : normal.dx < 0 ? west : west + (normal.dy < 0 ? back : k);
        const int j = normal.dy > 0   ? north + GroundMesh::SUB
                      : normal.dy < 0 ? north
                                      : north + (normal.dx > 0 ? back : k);
        top[static_cast<std::size_t>(k)] = GroundMesh::floor_point(grid, landforms, i, j);
    }
    return top;
}

// A cell as the shaders know it.
struct Packed {
    // In the order of the four bytes of a texel. The level is one higher than in the grid.
    std::uint8_t type, variant, marks, level;

    bool is(GroundMesh::CellMark mark) const { return (marks & mark) != 0; }
    // A liquid of type FIRE or WIND is a family of its own and doesn't count as water.
    bool is_water() const { return is(GroundMesh::MARK_LIQUID) && family() == LAKE; }
    bool is_planks() const { return type == FIRE && variant == WIND; }
    // Its pattern runs on from cell to cell, and its edges are sharp.
    bool is_laid() const { return !is(GroundMesh::MARK_LIQUID) && type <= FIRE && variant > LAKE && variant < EARTH; }
    int family() const { return type == FIRE || type == WIND ? type : LAKE; }  // which don't mix
    glm::vec3 colour() const {
        static const auto colours = [] {
            // One colour for each pair of type and variant, filled on first use. A ground whose
            // colour can't be read gets the default one.
            std::array<glm::vec3, 64> all;
            for (int kw = 1; kw <= 64; ++kw) {
                const Colour one = Colour::from_hex(GroundTypes::ground_of(kw).colour).value_or(Colour());
                all[place_of(GroundTypes::type_index(kw), GroundTypes::variant_index(kw))] = {one.r, one.g, one.b};
            }
            return all;
        }();
        return colours[place_of(type, variant)];
    }
    // Eight types to a row: type 2 with variant 4 is place 34.
    static std::size_t place_of(int type, int variant) { return static_cast<std::size_t>(variant * 8 + type); }
    // A mountain counts as one level higher than the ground it stands on.
    int top() const { return level + (is(GroundMesh::MARK_MOUNTAIN) ? 1 : 0); }

    static constexpr std::uint8_t LAKE = 1, FIRE = 2, WIND = 4, EARTH = 7;  // columns and rows of the atlas
};
// What lies beyond the border counts as a hole, so the edge of the grid looks like a drop.
constexpr Packed OUTSIDE{7, 7, GroundMesh::MARK_HOLE, GroundMesh::HOLE_LEVEL_BYTE};
// The place in this list is the bit that pack_sides sets, so the order is part of the format: west
// is 1, east 2, north 4, south 8, and the corners follow.
constexpr Step AROUND[] = {{-1, 0}, {1, 0}, {0, -1}, {0, 1}, {-1, -1}, {1, -1}, {-1, 1}, {1, 1}};

struct PackedCells {
    const std::vector<std::uint8_t>& bytes;
    int width, height;

    Packed at(int x, int y) const {
        if (x < 0 || y < 0 || x >= width || y >= height) return OUTSIDE;
        const std::uint8_t* const texel = &bytes[static_cast<std::size_t>(y * width + x) * 4];
        return {texel[0], texel[1], texel[2], texel[3]};
    }
    template <class Work>
    void each(const Work& work) const {
        // Follows x and y in steps of four bytes, so work can write to the same texel of another
        // picture.
        std::size_t at = 0;
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x, at += 4) work(x, y, at);
    }
};

// The four bits of one neighbour.
std::array<bool, 4> side_of(const Packed& own, const Packed& next) {
    // A hole is a drop and nothing else, whatever type and level its bytes hold.
    if (next.is(GroundMesh::MARK_HOLE)) return {false, true, false, false};
    const bool wet = own.is(GroundMesh::MARK_LIQUID), next_wet = next.is(GroundMesh::MARK_LIQUID);
    // Lower compares the levels, but higher looks at the neighbour's top: a mountain on the same
    // level is higher without being lower for the other cell.
    const bool lower = next.level<own.level, higher = next.top()> own.level;
    const bool ramp = own.is(GroundMesh::MARK_RAMP) || next.is(GroundMesh::MARK_RAMP);
    const bool meets = next.level == own.level || ramp;
    const bool mixes = wet && next_wet && own.family() == next.family();
    const bool runs_on = mixes || (next.is_planks() && next.level == own.level);  // below a bridge
    // A liquid has a shore unless it runs on into the neighbour, falls to a lower one, or is of
    // type WIND beside another liquid. Dry ground has one only beside a liquid of type FIRE on its
    // own level.
    const bool is_shore = wet ? !runs_on && !lower && !(next_wet && own.type == Packed::WIND)
                              : next_wet && next.type == Packed::FIRE && next.level == own.level;
    const bool differs = next.type != own.type || next.variant != own.variant;
    // Liquids blend within their family. Dry grounds blend if neither is laid, since laid ones
    // keep sharp edges.
    const bool blends = meets && (wet ? mixes : !next_wet && !own.is_laid() && !next.is_laid());
    // Shore, drop, higher and blend, in the order of the bytes in the sides picture. The way down
    // to a ramp isn't a drop.
    return {is_shore, lower && !next.is(GroundMesh::MARK_RAMP), higher, differs && blends};
}

}  // namespace

float GroundMesh::surface_height(const AreaGrid& grid, const Cell& cell) {
    return cell_height_at(grid, cell, 0.5f, 0.5f);
}

// In a liquid, sink is added to the surface and wade taken off: with a sink of 0.5 and a wade of
// 0.2, one stands 0.3 above surface_height. Elsewhere both heights are the same.
float GroundMesh::standing_height(const AreaGrid& grid, const Cell& cell) {
    const Ground& ground = GroundTypes::ground_of(grid.ground_at(cell));
    const float surface = surface_height(grid, cell);
    return ground.kind == Ground::Kind::LIQUID ? surface + static_cast<float>(ground.sink - ground.wade) : surface;
}

// Blends the four lattice points around the place, first along x on two lines, then between those
// lines. With 1 in the west, 2 in the east and a share of 0.25, a line gives 1.25.
float GroundMesh::surface_at(const AreaGrid& grid, const Landforms& landforms, float x, float z) {
    const Between across(x, grid.width), down(z, grid.height);
    const auto along_x = [&](int j) {
        const float west = floor_height(grid, landforms, across.line, j);
        return west + (floor_height(grid, landforms, across.line + 1, j) - west) * across.share;
    };
    const float north = along_x(down.line);
    return north + (along_x(down.line + 1) - north) * down.share;
}

// Walks outwards from origin and gives the last distance that was still inside own and below the
// level. The result is 0.1 when even the first step fails. The step must be above zero for the
// walk to get on, and dir needs length 1 for the result to be a distance.
float GroundMesh::lake_edge(const AreaGrid& grid, const Landforms& landforms, const CellSet& own,
                            const glm::vec2& origin, const glm::vec2& dir, float level, float step, float max_r) {
    float edge = 0.1f;
    for (float r = step; r <= max_r; r += step) {
        const glm::vec2 at = origin + dir * r;
        if (!own.contains({static_cast<int>(std::round(at.x)), static_cast<int>(std::round(at.y))})) break;
        // A floor less than 0.01 below the level already counts as the bank.
        if (surface_at(grid, landforms, at.x, at.y) >= level - 0.01f) break;
        edge = r;
    }
    return edge;
}

// Gives one entry for each side where ground meets none, so a corner cell can appear twice. Only
// cells inside both rect and the grid are looked at.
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

std::vector<std::uint8_t> GroundMesh::pack_cells(const AreaGrid& grid) {
    std::vector<std::uint8_t> bytes(static_cast<std::size_t>(grid.width) * static_cast<std::size_t>(grid.height) * 4);
    for (int y = 0; y < grid.height; ++y)
        for (int x = 0; x < grid.width; ++x) pack_cell_into(bytes, grid, {x, y});
    return bytes;
}

// Renews one cell in bytes that already have the size of the whole grid. A cell outside is
// ignored.
void GroundMesh::pack_cell_into(std::vector<std::uint8_t>& bytes, const AreaGrid& grid, const Cell& cell) {
    if (!grid.in_bounds(cell)) return;
    std::uint8_t* const texel = &bytes[grid.index_of(cell) * 4];
    const int kw = grid.ground_at(cell);
    // A hole still gets the type and variant of the default ground. Its mark is what tells it
    // apart.
    const int drawn = GroundTypes::has_ground(kw) ? kw : GroundTypes::DEFAULT_KW;
    texel[0] = static_cast<std::uint8_t>(GroundTypes::type_index(drawn));
    texel[1] = static_cast<std::uint8_t>(GroundTypes::variant_index(drawn));
    if (!GroundTypes::has_ground(kw)) {
        texel[2] = MARK_HOLE;
        texel[3] = HOLE_LEVEL_BYTE;
        return;
    }
    texel[2] = static_cast<std::uint8_t>((GroundTypes::is_liquid(kw) ? MARK_LIQUID : 0) |
                                         (GroundTypes::is_mountain(kw) ? MARK_MOUNTAIN : 0) |
                                         (grid.ramp_dir_at(cell) != AreaGrid::RAMP_NONE ? MARK_RAMP : 0));
    // Level 0 is stored as 1. Comparisons between cells aren't changed by this, as the packed
    // levels are all shifted alike.
    texel[3] = static_cast<std::uint8_t>(grid.level_at(cell) + 1);
}

std::vector<std::uint8_t> GroundMesh::pack_sides(const std::vector<std::uint8_t>& cells, int width, int height) {
    const PackedCells packed{cells, width, height};
    std::vector<std::uint8_t> sides(cells.size());
    packed.each([&](int x, int y, std::size_t at) {
        for (std::size_t i = 0; i < std::size(AROUND); ++i) {
            const std::array<bool, 4> bits = side_of(packed.at(x, y), packed.at(x + AROUND[i].dx, y + AROUND[i].dy));
            // Byte k gathers one kind of side from all eight neighbours: a drop to the south sets
            // bit 3, which adds 8 to the second byte.
            for (std::size_t k = 0; k < bits.size(); ++k)
                if (bits[k]) sides[at + k] = static_cast<std::uint8_t>(sides[at + k] | 1 << i);
        }
    });
    return sides;
}

std::vector<std::uint8_t> GroundMesh::pack_liquids(const std::vector<std::uint8_t>& cells, int width, int height) {
    const PackedCells packed{cells, width, height};
    std::vector<std::uint8_t> liquids(cells.size());
    packed.each([&](int x, int y, std::size_t at) {
        const Packed own = packed.at(x, y);
        glm::vec3 around(0);
        int wet = 0;
        for (const Step& step : AROUND)
            if (const Packed next = packed.at(x + step.dx, y + step.dy); next.is_water()) {
                around += next.colour();
                ++wet;
            }
        // Water keeps its own colour. Dry ground takes the mean of the water around it, and stays
        // black if there is none.
        if (own.is_water())
            around = own.colour();
        else if (wet > 0)
            around /= wet;
        for (int i = 0; i < 3; ++i)
            liquids[at + static_cast<std::size_t>(i)] = static_cast<std::uint8_t>(around[i] * 255 + 0.5f);
        // Eight neighbours of water give 95 + 160 = 255, the most a byte can hold, and none gives
        // 95. So water is told from dry ground, which has 0.
        liquids[at + 3] = own.is_water() ? static_cast<std::uint8_t>(95 + wet * 20) : 0;
    });
    return liquids;
}
