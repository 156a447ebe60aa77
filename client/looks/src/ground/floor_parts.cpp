/*
 * Sorts the triangles of a floor into parts by what it takes to paint them. CellParts reads the
 * packed bytes of a cell and its neighbours and names one part for its level triangles and one for
 * its sloping ones. FlatSteps gathers the level ones on a fine grid and merges equal steps into
 * large rectangles. in_parts() first assigns and gathers, then copies the triangles that were not
 * gathered whole, and at last adds the rectangles.
 */
#include "client/ground/floor_parts.h"

#include <algorithm>
#include <array>
#include <limits>
#include <optional>

#include "client/ground/floor_arrays.h"
#include "client/ground/lattice.h"
#include "client/units.h"

namespace {

// A packed cell, as the shaders know it.
struct Packed {
    const std::uint8_t* bytes;
    bool is(GroundMesh::CellMark mark) const { return (bytes[2] & mark) != 0; }
    bool is_water() const { return bytes[0] != 2 && bytes[0] != 4; }  // of what flows: neither lava nor mud
};

// Where the triangles of one cell belong.
struct CellParts {
    // ANY remains wherever the cases below settle on nothing narrower.
    GroundMesh::FloorPart sloping = GroundMesh::ANY, flat = GroundMesh::ANY;
    int marks = 0;  // the neighbours that are seen on it, by their bits

    CellParts(const Cell& cell, const GroundMesh::PackedArea& packed, int width) {
        using enum GroundMesh::FloorPart;
        // Four bytes for each cell, row by row. In an area 10 wide, cell (3, 2) begins at byte 92.
        const auto at = [&](const Cell& of) { return static_cast<std::size_t>(of.y * width + of.x) * 4; };
        const Packed own{&packed.cells[at(cell)]};
        const std::uint8_t* const side = &packed.sides[at(cell)];
        bool is_water = own.is_water();
        marks = side[1] | side[2] | side[3];
        for (std::size_t i = 0; i < std::size(GroundMesh::AROUND); ++i) {
            const Cell next = cell + GroundMesh::AROUND[i];
            // The first three tests must precede at(), which would turn a negative place into a
            // huge one or run into the next row. The last one catches rows below the area.
            if (next.x < 0 || next.y < 0 || next.x >= width || at(next) >= packed.cells.size()) continue;
            const Packed other{&packed.cells[at(next)]};
            // Lava or mud next to a cell takes it out of WATER, even if the cell itself is water.
            is_water &= !other.is(GroundMesh::MARK_LIQUID) || other.is_water();
            // A pixel on the border may be looked up beyond it.
            if (other.is(GroundMesh::MARK_LIQUID) || other.is(GroundMesh::MARK_MOUNTAIN)) marks |= 1 << i;
        }
        if (own.is(GroundMesh::MARK_MOUNTAIN)) {
            sloping = flat = STEEP;
        } else if (own.is(GroundMesh::MARK_LIQUID)) {
            if (is_water) flat = WATER;
            // Slopes of a liquid cell share its flat part only if this side byte is empty;
            // otherwise they stay ANY.
            if (side[2] == 0) sloping = flat;
        } else if (side[0] == 0) {  // else lava lights it
            sloping = STEEP;
            flat = LEVEL;
        }
    }

    // In one quarter of it.
    GroundMesh::FloorPart flat_at(bool is_right, bool is_low) const {
        // Picks the three neighbours that touch the quarter: one of bits 0 and 1, one of bits 2
        // and 3, and one of the corner bits 4 to 7. Right and not low gives 2 | 4 | 32 = 38. If
        // none of them is marked, LEVEL becomes PLAIN.
        const int near = 1 << is_right | 4 << is_low | 16 << (is_right + 2 * is_low);
        return flat == GroundMesh::LEVEL && (marks & near) == 0 ? GroundMesh::PLAIN : flat;
    }
};

// What is flat, in the steps of the lattice. All that lies side by side in one part and at one height is drawn
// together: without a graphics card, small triangles take longer than the paint on them.
class FlatSteps {
public:
    // The grid spans the box around the points, so the floor must have at least one. Rounding
    // keeps a small error in the floats from losing a row.
    explicit FlatSteps(const Surface& floor) {
        glm::vec2 low(std::numeric_limits<float>::max()), high(-low);
        for (const glm::vec3& point : floor.positions) {
            low = glm::min(low, glm::vec2(point.x, point.z));
            high = glm::max(high, glm::vec2(point.x, point.z));
        }
        _from = low;
        _size = glm::ivec2(glm::round((high - low) * STEPS));
        _all.resize(static_cast<std::size_t>(_size.x * _size.y));
    }

    void add(const glm::vec3& a, const glm::vec3& b, const glm::vec3& c, const CellParts& parts) {
        const glm::vec3 middle = (a + b + c) / 3.0f;
        glm::ivec2 at((glm::vec2(middle.x, middle.z) - _from) * STEPS);
        // The area of the triangle, counted in steps. Half of one step gives 0.5, while half of a
        // cell with SUB steps to a side gives SUB * SUB / 2.
        const float steps = std::abs((b.x - a.x) * (c.z - a.z) - (b.z - a.z) * (c.x - a.x)) / 2 * STEPS * STEPS;
        const bool is_half_a_step = steps < 0.75f;  // else all of its cell is flat
        const int reach = is_half_a_step ? 1 : GroundMesh::SUB;
        // Goes back to the first step of the cell for a large triangle; for a small one, nothing
        // changes.
        at = at / reach * reach;
        // The first large triangle has already filled its whole cell, so the second one ends here.
        if (_at(at.x, at.y).halves == 2) return;
        for (int y = at.y; y < at.y + reach; ++y)
            for (int x = at.x; x < at.x + reach; ++x) {
                Step& step = _at(x, y);
                const bool is_right = x % GroundMesh::SUB >= GroundMesh::SUB / 2,
                           is_low = y % GroundMesh::SUB >= GroundMesh::SUB / 2;
                // Small triangles count up from 0 to 2. The old count is read before the step is
                // overwritten.
                step = {a.y, parts.flat_at(is_right, is_low),
                        static_cast<std::uint8_t>(is_half_a_step ? step.halves + 1 : 2)};
            }
    }
    // False where just one half of a step is flat; in_parts() then draws that triangle as it is.
    bool holds(const glm::vec3& point) {
        const glm::ivec2 at((glm::vec2(point.x, point.z) - _from) * STEPS);
        return _at(at.x, at.y).halves == 2;
    }

    // Each rectangle grows to the right first and then down, as long as whole rows are equal. Six
    // equal steps, three across and two down, become 2 triangles instead of 12.
    void draw(std::array<Surface, GroundMesh::PARTS>& parts) {
        for (int y = 0; y < _size.y; ++y)
            for (int x = 0; x < _size.x; ++x) {
                // A copy, since the step in the grid is cleared before its height and part are
                // used.
                const Step step = _at(x, y);
                if (step.halves != 2) continue;
                int across = 1, down = 1;
                while (x + across < _size.x && _at(x + across, y) == step) ++across;
                while (y + down < _size.y && std::all_of(
                                                 &_at(x, y + down), &_at(x, y + down) + across,
                                                 [&](const Step& other) { return other == step; }))
                    ++down;
                // Cleared steps have no halves, so the loop passes over them and nothing is drawn
                // twice.
                for (int row = y; row < y + down; ++row) std::fill_n(&_at(x, row), across, Step());
                _draw(parts[step.part], {x, y, across, down}, step.height);
            }
    }

private:
    static constexpr float STEPS = GroundMesh::SUB;  // of a cell's side

    struct Step {
        float height = 0;
        GroundMesh::FloorPart part = GroundMesh::ANY;
        std::uint8_t halves = 0;  // that are flat
        bool operator==(const Step&) const = default;
    };
    Step& _at(int x, int y) { return _all[static_cast<std::size_t>(y * _size.x + x)]; }

    void _draw(Surface& part, const CellRect& steps, float height) const {
        constexpr float OVERLAP = 0.004f;  // or the sky would shine through where others have more corners
        const glm::vec2 from = _from + glm::vec2(steps.x, steps.y) / STEPS,
                        to = from + glm::vec2(steps.width, steps.height) / STEPS;
        const auto first = static_cast<std::uint32_t>(part.positions.size());
        for (const float z : {from.y - OVERLAP, to.y + OVERLAP})
            for (const float x : {from.x - OVERLAP, to.x + OVERLAP}) part.positions.emplace_back(x, height, z);
        // Corners 0 and 1 lie on the near z, 2 and 3 on the far one. This order turns both
        // triangles upwards, by the same rule as smooth_normals().
        for (const std::uint32_t corner : {0, 1, 2, 1, 3, 2}) part.indices.push_back(first + corner);
    }

    glm::vec2 _from;
    glm::ivec2 _size;
    std::vector<Step> _all;
};

}  // namespace

GroundMesh::PackedArea GroundMesh::shown_in(const GroundLook::CellPictures& pictures) {
    return {pictures.cells->picture().bytes(), pictures.sides->picture().bytes(), {}};
}

// The floor may come with or without normals. Parts without a single point are left out of the
// mesh, so a part has to be found by its name and not by its number.
std::shared_ptr<Mesh> GroundMesh::in_parts(const Surface& floor, const PackedArea& packed, int width) {
    auto drawn = std::make_shared<Mesh>();
    if (floor.positions.empty()) return drawn;
    const auto corner = [&](std::size_t i) -> const glm::vec3& { return floor.positions[floor.indices[i]]; };
    const auto middle = [&](std::size_t i) { return (corner(i) + corner(i + 1) + corner(i + 2)) / 3.0f; };
    FlatSteps flat(floor);
    std::vector<FloorPart> part_at(floor.indices.size() / 3);
    std::vector<bool> is_flat(part_at.size());
    std::array<std::size_t, PARTS> counts{};
    std::optional<CellParts> here;
    Cell cell;
    for (std::size_t i = 0; i < floor.indices.size(); i += 3) {
        // The middle lies within the cell, whereas corners may lie on a border between two. The
        // bytes are read again only when the cell changes from one triangle to the next.
        if (const Cell of = Units::cell_of(middle(i)); !here || of != cell) here.emplace(cell = of, packed, width);
        const bool is_level = corner(i).y == corner(i + 1).y && corner(i).y == corner(i + 2).y;
        const FloorPart part = part_at[i / 3] = is_level ? here->flat : here->sloping;
        // STEEP stays out of the rectangles, because its points need normals and rectangles have
        // none.
        is_flat[i / 3] = is_level && part != STEEP;
        if (is_flat[i / 3]) flat.add(corner(i), corner(i + 1), corner(i + 2), *here);
        ++counts[part];
    }

    std::shared_ptr<Mesh> smoothed;
    // Smoothed over the whole floor before it is split, so that the light does not break at the
    // edge of a part. The pointer must outlive the reference to its normals below.
    if (counts[STEEP] > 0 && floor.normals.empty()) smoothed = mesh_from_arrays(floor);
    const std::vector<glm::vec3>& normals = smoothed ? smoothed->surfaces()[0].normals : floor.normals;

    constexpr std::uint32_t UNUSED = std::numeric_limits<std::uint32_t>::max();
    std::array<std::vector<std::uint32_t>, PARTS> places;  // of the floor's points in each part
    std::array<Surface, PARTS> parts;
    for (std::size_t i = 0; i < parts.size(); ++i) {
        if (counts[i] == 0) continue;
        places[i].resize(floor.positions.size(), UNUSED);
        // Room for the most that may come, as triangles held by a rectangle are counted too. PLAIN
        // has a count of zero here and is filled by draw() alone.
        parts[i].indices.reserve(counts[i] * 3);
    }
    for (std::size_t i = 0; i < floor.indices.size(); i += 3) {
        if (is_flat[i / 3] && flat.holds(middle(i))) continue;
        const FloorPart of = part_at[i / 3];
        Surface& part = parts[of];
        for (std::size_t k = i; k < i + 3; ++k) {
            // A point is copied once into each part that uses it, so parts share no points and
            // each counts its own from zero.
            std::uint32_t& place = places[of][floor.indices[k]];
            if (place == UNUSED) {
                place = static_cast<std::uint32_t>(part.positions.size());
                part.positions.push_back(corner(k));
                if (of == STEEP) part.normals.push_back(normals[floor.indices[k]]);
            }
            part.indices.push_back(place);
        }
    }
    flat.draw(parts);
    for (std::size_t i = 0; i < parts.size(); ++i) {
        parts[i].name = PART_NAMES[i];
        if (!parts[i].positions.empty()) drawn->add(std::move(parts[i]));
    }
    return drawn;
}
