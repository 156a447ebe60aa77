/*
 * Turns the area grid into pictures of four bytes per cell. pack_cells writes type, variant, marks
 * and level, and pack_cell_into does the same for a single cell. From those bytes alone,
 * pack_sides works out how each cell meets its eight neighbours, and pack_liquids finds the water
 * colour in and around it. Both therefore have to be run again after a cell has changed, and a
 * change also reaches the cells next to it.
 */
#include "client/ground/packed_cells.h"

#include <array>

#include "core/colour.h"
#include "scene/space.h"

namespace {

// A cell as the shaders know it.
struct Packed {
    // The order matches the bytes that pack_cell_into writes, and at() fills the fields by
    // position.
    std::uint8_t type, variant, marks, level;

    bool is(GroundMesh::CellMark mark) const { return (marks & mark) != 0; }
    bool is_water() const { return is(GroundMesh::MARK_LIQUID) && family() == LAKE; }
    bool is_planks() const { return type == FIRE && variant == WIND; }
    // Its pattern runs on from cell to cell, and its edges are sharp.
    bool is_laid() const { return !is(GroundMesh::MARK_LIQUID) && type <= FIRE && variant > LAKE && variant < EARTH; }
    // Types other than FIRE and WIND all count as LAKE, so liquids of those types run into each
    // other.
    int family() const { return type == FIRE || type == WIND ? type : LAKE; }  // which don't mix
    glm::vec3 colour() const {
        static const auto colours = [] {
            std::array<glm::vec3, 64> all;
            // Grounds are numbered from 1 to 64, while places in the table run from 0 to 63.
            for (int kw = 1; kw <= 64; ++kw) {
                const Colour one = Colour::from_hex(GroundTypes::ground_of(kw).colour).value_or(Colour());
                all[place_of(GroundTypes::type_index(kw), GroundTypes::variant_index(kw))] = {one.r, one.g, one.b};
            }
            return all;
        }();
        return colours[place_of(type, variant)];
    }
    static std::size_t place_of(int type, int variant) { return static_cast<std::size_t>(variant * 8 + type); }
    int top() const { return level + (is(GroundMesh::MARK_MOUNTAIN) ? 1 : 0); }

    static constexpr std::uint8_t LAKE = 1, FIRE = 2, WIND = 4, EARTH = 7;  // columns and rows of the atlas
};
// Has the hole mark, so side_of reports a drop at the border and pack_liquids finds no water
// there.
constexpr Packed OUTSIDE{7, 7, GroundMesh::MARK_HOLE, GroundMesh::HOLE_LEVEL_BYTE};
// Straight neighbours take bits 0 to 3 and corners bits 4 to 7. Another order would change the
// meaning of the sides picture.
constexpr Step AROUND[] = {{-1, 0}, {1, 0}, {0, -1}, {0, 1}, {-1, -1}, {1, -1}, {-1, 1}, {1, 1}};

struct PackedCells {
    const std::vector<std::uint8_t>& bytes;
    int width, height;

    // Places outside the grid are allowed, so callers can ask for neighbours without checking the
    // border.
    Packed at(int x, int y) const {
        if (x < 0 || y < 0 || x >= width || y >= height) return OUTSIDE;
        const std::uint8_t* const texel = &bytes[static_cast<std::size_t>(y * width + x) * 4];
        return {texel[0], texel[1], texel[2], texel[3]};
    }
    template <class Work>
    void each(const Work& work) const {
        std::size_t at = 0;
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x, at += 4) work(x, y, at);
    }
};

// The four bits of one neighbour.
std::array<bool, 4> side_of(const Packed& own, const Packed& next) {
    // Leaves early because a hole carries the default ground's type, which would otherwise be
    // compared as if it were there.
    if (next.is(GroundMesh::MARK_HOLE)) return {false, true, false, false};
    const bool wet = own.is(GroundMesh::MARK_LIQUID), next_wet = next.is(GroundMesh::MARK_LIQUID);
    // With both cells on level 3 and a mountain on the neighbour, its top is 4, so it is higher
    // though the levels are equal.
    const bool lower = next.level<own.level, higher = next.top()> own.level;
    const bool ramp = own.is(GroundMesh::MARK_RAMP) || next.is(GroundMesh::MARK_RAMP);
    // A ramp on either side joins cells of different levels, so their grounds may blend across it.
    const bool meets = next.level == own.level || ramp;
    const bool mixes = wet && next_wet && own.family() == next.family();
    // Planks on the same level count as liquid running on, so no shore is drawn where it passes
    // under them.
    const bool runs_on = mixes || (next.is_planks() && next.level == own.level);  // below a bridge
    const bool is_shore = wet ? !runs_on && !lower && !(next_wet && own.type == Packed::WIND)
                              : next_wet && next.type == Packed::FIRE && next.level == own.level;
    const bool differs = next.type != own.type || next.variant != own.variant;
    // Only cells that meet can blend. Liquid and dry ground don't, whichever of the two is asked.
    const bool blends = meets && (wet ? mixes : !next_wet && !own.is_laid() && !next.is_laid());
    // The blend bit needs a difference too: two cells of the same type and variant have nothing to
    // blend.
    return {is_shore, lower && !next.is(GroundMesh::MARK_RAMP), higher, differs && blends};
}

}  // namespace

std::vector<std::uint8_t> GroundMesh::pack_cells(const AreaGrid& grid) {
    std::vector<std::uint8_t> bytes(static_cast<std::size_t>(grid.width) * static_cast<std::size_t>(grid.height) * 4);
    for (int y = 0; y < grid.height; ++y)
        for (int x = 0; x < grid.width; ++x) pack_cell_into(bytes, grid, {x, y});
    return bytes;
}

// bytes must have been made by pack_cells for a grid of the same size, as the texel is found by
// the cell's index.
void GroundMesh::pack_cell_into(std::vector<std::uint8_t>& bytes, const AreaGrid& grid, const Cell& cell) {
    if (!grid.in_bounds(cell)) return;
    std::uint8_t* const texel = &bytes[grid.index_of(cell) * 4];
    const int kw = grid.ground_at(cell);
    const int drawn = GroundTypes::has_ground(kw) ? kw : GroundTypes::DEFAULT_KW;
    texel[0] = static_cast<std::uint8_t>(GroundTypes::type_index(drawn));
    texel[1] = static_cast<std::uint8_t>(GroundTypes::variant_index(drawn));
    // Asks about the real ground, not the one put in its place, or holes would be packed as solid.
    if (!GroundTypes::has_ground(kw)) {
        texel[2] = MARK_HOLE;
        texel[3] = HOLE_LEVEL_BYTE;
        return;
    }
    // The marks are single bits and can be combined, such as a mountain with a ramp.
    texel[2] = static_cast<std::uint8_t>((GroundTypes::is_liquid(kw) ? MARK_LIQUID : 0) |
                                         (GroundTypes::is_mountain(kw) ? MARK_MOUNTAIN : 0) |
                                         (grid.ramp_dir_at(cell) != AreaGrid::RAMP_NONE ? MARK_RAMP : 0));
    texel[3] = static_cast<std::uint8_t>(grid.level_at(cell) + 1);
}

// The result has four bytes per cell, for shore, drop, higher and blend, with one bit for each
// neighbour. Drops to the west and east give 1 | 2 = 3 in the second byte.
std::vector<std::uint8_t> GroundMesh::pack_sides(const std::vector<std::uint8_t>& cells, int width, int height) {
    const PackedCells packed{cells, width, height};
    std::vector<std::uint8_t> sides(cells.size());
    packed.each([&](int x, int y, std::size_t at) {
        for (std::size_t i = 0; i < std::size(AROUND); ++i) {
            const std::array<bool, 4> bits = side_of(packed.at(x, y), packed.at(x + AROUND[i].dx, y + AROUND[i].dy));
            for (std::size_t k = 0; k < bits.size(); ++k)
                if (bits[k]) sides[at + k] = static_cast<std::uint8_t>(sides[at + k] | 1 << i);
        }
    });
    return sides;
}

// The first three bytes are a colour and the fourth tells how much water is near. Dry cells beside
// water get a colour too, though their fourth byte is 0.
std::vector<std::uint8_t> GroundMesh::pack_liquids(const std::vector<std::uint8_t>& cells, int width, int height) {
    const PackedCells packed{cells, width, height};
    std::vector<std::uint8_t> liquids(cells.size());
    packed.each([&](int x, int y, std::size_t at) {
        const Packed own = packed.at(x, y);
        glm::vec3 around(0);
        // Counts the neighbours for water cells as well, since the fourth byte needs it.
        int wet = 0;
        for (const Step& step : AROUND)
            if (const Packed next = packed.at(x + step.dx, y + step.dy); next.is_water()) {
                around += next.colour();
                ++wet;
            }
        if (own.is_water())
            around = own.colour();
        else if (wet > 0)
            around /= wet;
        // The half rounds to the nearest byte: 0.5 becomes 128 instead of 127.
        for (int i = 0; i < 3; ++i)
            liquids[at + static_cast<std::size_t>(i)] = static_cast<std::uint8_t>(around[i] * 255 + 0.5f);
        // Three neighbours of water give 95 + 60 = 155.
        liquids[at + 3] = own.is_water() ? static_cast<std::uint8_t>(95 + wet * 20) : 0;
    });
    return liquids;
}
