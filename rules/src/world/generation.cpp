/*
 * Works out what sheds elements and where they may land. Ground is gathered into connected groups,
 * while things and creatures take their settings from their row in Kinds, with a placed thing's
 * own block laid over them. For the cells of such a source, the landing and counting functions
 * then look at the surroundings through one shared walk. Nothing is stored between calls; the grid
 * and the lying_at callback supply the state.
 */
#include "rules/world/generation.h"

#include <algorithm>
#include <array>

#include "rules/things/kinds.h"
#include "rules/things/placement_rules.h"
#include "rules/world/ground_types.h"

namespace {

constexpr std::array<Step, 8> AROUND = {Step{-1, -1}, {0, -1}, {1, -1}, {-1, 0}, {1, 0}, {-1, 1}, {0, 1}, {1, 1}};

// Flood fill: each group is one kind of ground whose cells touch, diagonally too. A kind with
// scatter above 0 goes to the scattering groups and any other generating kind to the patches, so
// no cell is in both.
std::vector<Generation::Group> groups_of(const AreaGrid& grid, int layer, bool scattering) {
    std::vector<Generation::Group> groups;
    if (layer < 0 || layer >= grid.layers) return groups;
    std::vector<bool> taken(grid.cells.size());
    const auto wanted = [&](int kw) {
        const std::optional<Generates>& generates = GroundTypes::generates_of(kw);
        return generates && (generates->scatter > 0) == scattering;
    };

    for (Cell first{0, 0, layer}; first.y < grid.height; ++first.y)
        for (first.x = 0; first.x < grid.width; ++first.x) {
            const int kw = grid.ground_at(first);
            if (taken[grid.index_of(first)] || !wanted(kw)) continue;
            Generation::Group group{kw, layer, {}, *GroundTypes::generates_of(kw)};
            std::vector<Cell> open{first};
            // Marked when it is put on the stack, not when taken off, or a cell with several
            // neighbours in the group would be added more than once.
            taken[grid.index_of(first)] = true;
            while (!open.empty()) {
                const Cell cell = open.back();
                open.pop_back();
                group.cells.push_back(cell);
                for (const Step& step : AROUND) {
                    const Cell next = cell + step;
                    if (!grid.in_bounds(next) || taken[grid.index_of(next)] || grid.ground_at(next) != kw) continue;
                    taken[grid.index_of(next)] = true;
                    open.push_back(next);
                }
            }
            groups.push_back(std::move(group));
        }
    return groups;
}

// Every cell of the grid within the radius of any of the cells, once.
template <class Visit>
void visit_near(const AreaGrid& grid, const std::vector<Cell>& cells, int radius, Visit&& visit) {
    // Keeps the sums below from overflowing when the data gives a huge radius.
    radius = std::min(radius, AreaGrid::MAX_SIDE);
    // The squares around neighbouring cells overlap; without this, count_on_ground would count the
    // same things several times. The radius reaches equally far diagonally, so radius 1 around one
    // cell visits 9 cells, the cell itself included.
    std::vector<bool> seen(grid.cells.size());
    for (const Cell& cell : cells)
        for (int y = std::max(0, cell.y - radius); y <= std::min(grid.height - 1, cell.y + radius); ++y)
            for (int x = std::max(0, cell.x - radius); x <= std::min(grid.width - 1, cell.x + radius); ++x) {
                const Cell near{x, y, cell.layer};
                if (!grid.in_bounds(near) || seen[grid.index_of(near)]) continue;
                seen[grid.index_of(near)] = true;
                visit(near);
            }
}

}  // namespace

std::vector<Generation::Group> Generation::scatter_groups(const AreaGrid& grid, int layer) {
    return groups_of(grid, layer, true);
}

std::vector<Generation::Group> Generation::patch_groups(const AreaGrid& grid, int layer) {
    return groups_of(grid, layer, false);
}

std::optional<Generation::Source> Generation::object_generator(std::string_view kind, const Cell& anchor,
                                                               const Value& own) {
    const std::optional<Generates>& usual = Kinds::row(kind).generates;
    // The thing's own block counts only if its kind generates at all; it can't turn another kind
    // into a generator.
    const Generates generates = usual ? usual->with(own) : Generates();
    if (generates.kw == 0) return std::nullopt;
    return Source{anchor, generates, PlacementRules::cells_of(kind, anchor)};
}

std::vector<Generation::Source> Generation::object_generators(std::string_view kind, const Cell& anchor,
                                                              const Value& own) {
    std::vector<Source> sources;
    if (auto main = object_generator(kind, anchor, own)) sources.push_back(std::move(*main));
    // The further generators of a kind come from its row alone, untouched by the thing's own
    // block, and they remain even if the main one is missing.
    for (const Generates& generates : Kinds::row(kind).also_generates)
        if (generates.kw > 0) sources.push_back({anchor, generates, PlacementRules::cells_of(kind, anchor)});
    return sources;
}

// Starts from blank settings, so the answer is what the placed thing itself names and not the
// usual element of its kind.
int Generation::placed_sheds(std::string_view kind, const Value& own) {
    return Kinds::row(kind).generates ? Generates().with(own).kw : 0;
}

std::optional<Generates> Generation::creature_shed_block(std::string_view kind) {
    const KindRow& row = Kinds::row(kind);
    if (row.family != Family::CREATURE || !row.generates || row.generates->kw == 0) return std::nullopt;
    Generates generates = *row.generates;
    // A creature's limit is lifted to at least 1, so a row with a max of 0 still lets one lie.
    generates.max = std::max(1, generates.max);
    return generates;
}

int Generation::pick_kw(const Generates& generates, double roll) {
    // With instead_one_in at 4 the limit is 0.25: a roll of 0.2 gives the other element, 0.25 the
    // usual one. Demanding at least 1 also keeps a zero out of the division.
    const bool other = generates.instead_kw > 0 && generates.instead_one_in >= 1 && roll < 1 / generates.instead_one_in;
    return other ? generates.instead_kw : generates.kw;
}

bool Generation::may_shed_under(const AreaGrid& grid, const Cell& cell) {
    return grid.has_ground(cell) && grid.is_walkable(cell) && !grid.is_portal(cell) && !grid.is_liquid(cell);
}

// The mean may fall outside the group, in the hollow of a ring for example, so the nearest real
// cell is taken. For x of 0, 1 and 5 in one row the mean is 2 and the cell at 1 wins. Of equally
// near cells the first in the list wins.
std::optional<Cell> Generation::centre_of(const std::vector<Cell>& cells) {
    if (cells.empty()) return std::nullopt;
    Offset mean;
    for (const Cell& cell : cells) {
        mean.x += cell.x;
        mean.y += cell.y;
    }
    mean.x /= static_cast<double>(cells.size());
    mean.y /= static_cast<double>(cells.size());
    const auto away = [&](const Cell& cell) {
        const double dx = cell.x - mean.x, dy = cell.y - mean.y;
        return dx * dx + dy * dy;
    };
    return *std::min_element(cells.begin(), cells.end(),
                             [&](const Cell& a, const Cell& b) { return away(a) < away(b); });
}

std::vector<Cell> Generation::landing_cells(const AreaGrid& grid, const std::vector<Cell>& cells, int radius,
                                            const LyingAt& lying_at, int most_per_cell) {
    const CellSet source(cells.begin(), cells.end());
    std::vector<Cell> landing;
    visit_near(grid, cells, radius, [&](const Cell& cell) {
        // Cells of the source itself are left out, and lying_at is asked last, only for cells that
        // passed the other tests.
        if (!source.contains(cell) && grid.is_walkable(cell) && !grid.is_portal(cell) && lying_at(cell) < most_per_cell)
            landing.push_back(cell);
    });
    // visit_near goes in the order of the source cells; sorting by row and column makes the result
    // independent of it.
    std::sort(landing.begin(), landing.end(),
              [](const Cell& a, const Cell& b) { return a.y != b.y ? a.y < b.y : a.x < b.x; });
    return landing;
}

int Generation::count_on_ground(const AreaGrid& grid, const std::vector<Cell>& cells, int radius,
                                const LyingAt& lying_at) {
    int count = 0;
    // Counts on every cell in reach, even on the source and where nobody can walk, unlike
    // landing_cells.
    visit_near(grid, cells, radius, [&](const Cell& cell) { count += lying_at(cell); });
    return count;
}
