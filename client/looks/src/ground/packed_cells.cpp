/*
 * Turns the grid into byte textures of four bytes per cell. pack_cells writes type, variant, marks
 * and level; the other two work from those bytes alone. pack_sides compares each cell with its
 * eight neighbours and stores four yes-or-no answers for each, and pack_liquids stores a water
 * colour and how wet it is, from which the shore is drawn.
 */
#include "client/ground/packed_cells.h"

#include <algorithm>
#include <array>
#include <cstring>

#include "core/colour.h"
#include "rules/world/ground_types.h"
#include "scene/space.h"

namespace {

// A cell as the shaders know it.
struct Packed {
    std::uint8_t type, variant, marks, level;

    bool is(GroundMesh::CellMark mark) const { return (marks & mark) != 0; }
    bool is_water() const { return is(GroundMesh::MARK_LIQUID) && family() == LAKE; }
    bool is_planks() const { return type == FIRE && variant == WIND; }
    // Its pattern runs on from cell to cell, and its edges are sharp.
    bool is_laid() const { return !is(GroundMesh::MARK_LIQUID) && type <= FIRE && variant > LAKE && variant < EARTH; }
    bool is_path() const { return variant <= LAKE && (type <= LAKE || type == EARTH); }
    int family() const { return type == FIRE || type == WIND ? type : LAKE; }  // which don't mix
    glm::vec3 colour() const {
        // Built at the first call and kept, so that hex colours aren't read again for each cell.
        static const auto colours = [] {
            std::array<glm::vec3, 64> all;
            for (int kw = 1; kw <= 64; ++kw) {
                const Colour one = Colour::from_hex(GroundTypes::ground_of(kw).colour).value_or(Colour());
                all[place_of(GroundTypes::type_index(kw), GroundTypes::variant_index(kw))] = {one.r, one.g, one.b};
            }
            return all;
        }();
        return colours[place_of(type, variant)];
    }
    static std::size_t place_of(int type, int variant) { return static_cast<std::size_t>(variant * 8 + type); }
    // A mountain counts as one level higher than the ground it stands on.
    int top() const { return level + (is(GroundMesh::MARK_MOUNTAIN) ? 1 : 0); }

    static constexpr std::uint8_t LAKE = 1, FIRE = 2, WIND = 4, EARTH = 7;  // columns and rows of the atlas
};
// What lies beyond the grid is treated as a hole, so the area's border looks like the brink of
// one.
constexpr Packed OUTSIDE{7, 7, GroundMesh::MARK_HOLE, GroundMesh::HOLE_LEVEL_BYTE};
using GroundMesh::AROUND;

struct PackedCells {
    // A reference, so the bytes must outlive this.
    const std::vector<std::uint8_t>& bytes;
    int width, height;

    Packed at(int x, int y) const {
        if (x < 0 || y < 0 || x >= width || y >= height) return OUTSIDE;
        const std::uint8_t* const texel = &bytes[static_cast<std::size_t>(y * width + x) * 4];
        return {texel[0], texel[1], texel[2], texel[3]};
    }
    bool is_liquid(std::size_t at) const { return (bytes[at + 2] & GroundMesh::MARK_LIQUID) != 0; }
    // All around it lies the same, and it has no marks.
    bool is_plain(int x, int y, std::size_t at) const {
        // Cells on the border have neighbours outside, and the comparison below would read past
        // the bytes.
        if (x == 0 || y == 0 || x == width - 1 || y == height - 1 || bytes[at + 2] != 0) return false;
        const std::uint8_t* const own = &bytes[at];
        const auto is_like = [own, line = width * 4](int rows) {
            return std::memcmp(own + rows * line - 4, own, 4) == 0 && std::memcmp(own + rows * line, own, 4) == 0 &&
                   std::memcmp(own + rows * line + 4, own, 4) == 0;
        };
        return is_like(-1) && is_like(0) && is_like(1);
    }
    template <class Work>
    void each(const Work& work) const {
        // Runs along with x and y, row by row, as the bytes lie; at / 4 is the cell's index.
        std::size_t at = 0;
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x, at += 4) work(x, y, at);
    }
};

// Meadows are one ground, whatever grows there.
bool is_alike(const Packed& own, const Packed& next) {
    // Without marks it is enough that both are paths or both aren't; with marks the variants must
    // match.
    return next.type == own.type && next.level == own.level &&
           (own.marks == 0 ? next.is_path() == own.is_path() : next.variant == own.variant);
}

// The four bits of one neighbour.
std::array<bool, 4> side_of(const Packed& own, const Packed& next) {
    const bool wet = own.is(GroundMesh::MARK_LIQUID), next_wet = next.is(GroundMesh::MARK_LIQUID);
    // Towards a hole dry ground has just a drop, and liquid has nothing, not even a shore.
    if (next.is(GroundMesh::MARK_HOLE)) return {false, !wet, false, false};
    // Not opposites: beside a mountain on the same level, next is higher, as its top counts.
    const bool lower = next.level<own.level, higher = next.top()> own.level;
    const bool ramp = own.is(GroundMesh::MARK_RAMP) || next.is(GroundMesh::MARK_RAMP);
    // A ramp on either side joins ground of different levels.
    const bool meets = next.level == own.level || ramp;
    const bool mixes = wet && next_wet && own.family() == next.family();
    const bool runs_on = mixes || (next.is_planks() && next.level == own.level);  // below a bridge
    // Liquid has a shore where it neither runs on nor falls lower, except WIND beside another
    // liquid. Dry ground has one just beside FIRE liquid on its own level.
    const bool is_shore = wet ? !runs_on && !lower && !(next_wet && own.type == Packed::WIND)
                              : next_wet && next.type == Packed::FIRE && next.level == own.level;
    const bool is_other = wet && next_wet && is_shore;
    const bool is_rock = next.is(GroundMesh::MARK_MOUNTAIN) && !own.is(GroundMesh::MARK_MOUNTAIN);  // it ends there
    const bool blends = meets && !is_rock && (wet ? mixes : !next_wet && !own.is_laid() && !next.is_laid());
    return {is_shore, wet ? is_other : lower && !next.is(GroundMesh::MARK_RAMP), higher,
            blends && !is_alike(own, next)};
}

// How wet it is around each cell. Where that is SHORE, the shore is drawn: it doesn't follow the corners of cells, but
// runs through liquid alone, and never across the middle of a cell.
class Wetness {
public:
    // The order matters: mark what is wet, blur it, raise the wet cells to their minimum, then
    // press down the dry ones near them. The last step relies on the final values of the wet
    // cells.
    explicit Wetness(const PackedCells& packed)
        : _width(packed.width), _height(packed.height), _is_wet(packed.bytes.size() / 4), _all(_is_wet.size()) {
        packed.each([&](int x, int y, std::size_t at) {
            if (packed.is_liquid(at)) _flood(packed, x, y);
        });
        // The blur goes across and then down with shares that add up to 16 each way, so a cell
        // with liquid all around gets 256. At the border the outermost cells are repeated.
        std::vector<int> across(_all.size());
        packed.each([&](int x, int y, std::size_t at) {
            for (int i = 0; i < 5; ++i) across[at / 4] += SHARES[i] * _is_wet[_index(x + i - 2, y)];
        });
        packed.each([&](int x, int y, std::size_t at) {
            int& own = _all[at / 4];
            for (int i = 0; i < 5; ++i) own += SHARES[i] * across[_index(x, y + i - 2)];
            // A long stream one cell wide blurs to just 6 * 16 = 96, below SHORE, and would vanish
            // without these minimums.
            if (_is_wet[at / 4]) own = std::max(own, !packed.is_liquid(at) ? OPENING : _is_pool(x, y) ? POOL : STREAM);
        });
        packed.each([&](int x, int y, std::size_t at) {
            // Reads wet neighbours and writes dry cells, so the order of cells doesn't matter.
            if (_all[at / 4] > 0 && !_is_wet[at / 4]) _keep_dry(_all[at / 4], x, y);
        });
    }

    bool is_far_from_any(std::size_t cell) const { return _all[cell] == 0; }
    // From 0 to 255; SHORE is 179.
    std::uint8_t byte(std::size_t cell) const {
        // The shift makes room for dry cells below 0: -128 becomes 0, 0 becomes 85, POOL becomes
        // 187.
        return static_cast<std::uint8_t>((std::clamp(_all[cell], -128, 254) + 128) * 2 / 3);
    }

private:
    static constexpr int SHARES[] = {1, 4, 6, 4, 1}, SHORE = 141;
    static constexpr int POOL = 153, STREAM = 185, OPENING = 217;  // liquid is at least so wet

    std::size_t _index(int x, int y) const {
        return static_cast<std::size_t>(std::clamp(y, 0, _height - 1) * _width + std::clamp(x, 0, _width - 1));
    }
    // It runs on below bridges, and over edges.
    void _flood(const PackedCells& packed, int x, int y) {
        _is_wet[_index(x, y)] = 1;
        for (std::size_t i = 0; i < 4; ++i) {
            const int to_x = x + AROUND[i].dx, to_y = y + AROUND[i].dy;
            // No shore towards a neighbour means that the liquid goes on there. This reaches one
            // cell far, as just cells with liquid of their own flood.
            if (!side_of(packed.at(x, y), packed.at(to_x, to_y))[0]) _is_wet[_index(to_x, to_y)] = 1;
        }
    }
    bool _is_pool(int x, int y) const {
        // From the fifth on, the steps are the corners. One wet corner with both sides next to it
        // makes a wet block of two by two.
        return std::any_of(AROUND + 4, std::end(AROUND), [&](const Step& step) {
            return _is_wet[_index(x + step.dx, y)] && _is_wet[_index(x, y + step.dy)] &&
                   _is_wet[_index(x + step.dx, y + step.dy)];
        });
    }
    // So dry that the shore keeps off its sides and its corners.
    void _keep_dry(int& own, int x, int y) const {
        // Keeps the middle of the cell dry even where much liquid around it has raised the blur.
        own = std::min(own, SHORE - 25);
        for (const Step& step : AROUND) {
            const std::size_t next = _index(x + step.dx, y + step.dy);
            if (!_is_wet[next]) continue;
            const std::size_t beside = _index(x + step.dx, y), along = _index(x, y + step.dy);
            // Keeps 2 * own + 3 * next within 5 * SHORE, so on the line between the centres the
            // shore lies at least 0.6 of the way over, inside the liquid. A neighbour of 185
            // allows 75.
            if (step.dx == 0 || step.dy == 0)
                own = std::min(own, (5 * SHORE - 3 * _all[next]) / 2);
            else if (_is_wet[beside] && _is_wet[along])
                own = std::min(own, 4 * SHORE - _all[next] - _all[beside] - _all[along]);
        }
    }

    const int _width, _height;
    // _all takes its size from _is_wet, so it has to be declared after it.
    std::vector<std::uint8_t> _is_wet;
    std::vector<int> _all;
};

}  // namespace

GroundMesh::PackedArea GroundMesh::pack(const AreaGrid& grid) {
    std::vector<std::uint8_t> cells = pack_cells(grid), sides = pack_sides(cells, grid.width, grid.height),
                              liquids = pack_liquids(cells, grid.width, grid.height);
    return {std::move(cells), std::move(sides), std::move(liquids)};
}

std::vector<std::uint8_t> GroundMesh::pack_cells(const AreaGrid& grid) {
    std::vector<std::uint8_t> bytes(static_cast<std::size_t>(grid.width) * static_cast<std::size_t>(grid.height) * 4);
    for (int y = 0; y < grid.height; ++y)
        for (int x = 0; x < grid.width; ++x) pack_cell_into(bytes, grid, {x, y});
    return bytes;
}

void GroundMesh::pack_cell_into(std::vector<std::uint8_t>& bytes, const AreaGrid& grid, const Cell& cell) {
    // Cells outside are skipped, so a caller may pass any neighbour; the bytes must already have
    // the grid's size.
    if (!grid.in_bounds(cell)) return;
    std::uint8_t* const texel = &bytes[grid.index_of(cell) * 4];
    const int kw = grid.ground_at(cell);
    const int drawn = GroundTypes::has_ground(kw) ? kw : GroundTypes::DEFAULT_KW;
    texel[0] = static_cast<std::uint8_t>(GroundTypes::type_index(drawn));
    texel[1] = static_cast<std::uint8_t>(GroundTypes::variant_index(drawn));
    // A hole keeps the default ground's type and variant, but it has no other mark and a level of
    // its own.
    if (!GroundTypes::has_ground(kw)) {
        texel[2] = MARK_HOLE;
        texel[3] = HOLE_LEVEL_BYTE;
        return;
    }
    texel[2] = static_cast<std::uint8_t>((GroundTypes::is_liquid(kw) ? MARK_LIQUID : 0) |
                                         (GroundTypes::is_mountain(kw) ? MARK_MOUNTAIN : 0) |
                                         (grid.ramp_dir_at(cell) != AreaGrid::RAMP_NONE ? MARK_RAMP : 0));
    // Stored one higher than in the grid, which leaves comparisons between cells unchanged.
    texel[3] = static_cast<std::uint8_t>(grid.level_at(cell) + 1);
}

std::vector<std::uint8_t> GroundMesh::pack_sides(const std::vector<std::uint8_t>& cells, int width, int height) {
    const PackedCells packed{cells, width, height};
    std::vector<std::uint8_t> sides(cells.size());
    packed.each([&](int x, int y, std::size_t at) {
        // Its bits would all be 0, as they already are.
        if (packed.is_plain(x, y, at)) return;
        const Packed own = packed.at(x, y);
        // The four sides come before the corners, as a corner reads the blend bits its sides have
        // just set: corner 5 looks at sides 1 and 2.
        for (std::size_t i = 0; i < std::size(AROUND); ++i) {
            const Packed next = packed.at(x + AROUND[i].dx, y + AROUND[i].dy);
            std::array<bool, 4> bits = side_of(own, next);
            // What mixes with neither goes on as the side beside it, or borders would bend there.
            if (i >= 4 && !is_alike(own, next)) bits[3] |= (sides[at + 3] & (1 << i % 2 | 4 << (i - 4) / 2)) != 0;
            // Each answer has its own byte, and within it bit i stands for neighbour i.
            for (std::size_t k = 0; k < bits.size(); ++k)
                if (bits[k]) sides[at + k] = static_cast<std::uint8_t>(sides[at + k] | 1 << i);
        }
    });
    return sides;
}

std::vector<std::uint8_t> GroundMesh::pack_liquids(const std::vector<std::uint8_t>& cells, int width, int height) {
    const PackedCells packed{cells, width, height};
    std::vector<std::uint8_t> liquids(cells.size());
    const Wetness wetness(packed);
    packed.each([&](int x, int y, std::size_t at) {
        // Written before the early return, as dry cells far from liquid need their wetness too;
        // just their colour stays 0.
        liquids[at + 3] = wetness.byte(at / 4);
        if (wetness.is_far_from_any(at / 4)) return;
        const Packed own = packed.at(x, y);
        // Water keeps its own colour. Other cells take the mean of the water around them, so the
        // colour carries on past the shore: reds of 0.2 and 0.6 give 0.4, stored as 102.
        glm::vec3 around(0);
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
        for (int i = 0; i < 3; ++i)
            liquids[at + static_cast<std::size_t>(i)] = static_cast<std::uint8_t>(around[i] * 255 + 0.5f);
    });
    return liquids;
}
