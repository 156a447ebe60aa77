/*
 * Works out what has to be drawn anew after the ground has changed, and builds it chunk by chunk.
 * apply_cells writes changes into a grid and notes what was there before. work takes a job with
 * the changed grid, finds the cells whose shape is affected, sorts them into chunks and builds
 * floor, rim and glow for each. Landforms and lattices from earlier work are reused where they
 * still hold, and grid and changes go back to the caller in the result.
 */
#include "client/ground/chunk_work.h"

#include <algorithm>
#include <tuple>

#include "client/ground/floor_arrays.h"
#include "client/ground/packed_cells.h"
#include "rules/world/ground_types.h"

namespace {

constexpr float LIFT_TOLERANCE = 0.00001f;

bool is_lava_or_volcano(int kw) { return GroundTypes::is_lava(kw) || GroundTypes::is_volcano(kw); }

// Cells of one grid, each once, in the order in which they were marked.
class Marks {
public:
    // The index of the first cell one level up serves as the number of cells on the ground level.
    explicit Marks(const AreaGrid& grid) : _grid(grid), _marked(grid.index_of({0, 0, 1})) {}

    // Marks a square, cut off at the grid's edge: radius 1 covers 9 cells and radius 2 covers 25.
    // A cell marked before is not listed twice.
    void mark(const Cell& centre, int radius) {
        const CellRect around =
            GroundMesh::clipped({centre.x - radius, centre.y - radius, 2 * radius + 1, 2 * radius + 1}, _grid);
        for (int y = around.y; y < around.y + around.height; ++y)
            for (int x = around.x; x < around.x + around.width; ++x)
                if (auto&& marked = _marked[_grid.index_of({x, y})]; !marked) {
                    marked = true;
                    cells.emplace_back(x, y);
                }
    }
    std::vector<Cell> cells;

private:
    const AreaGrid& _grid;
    std::vector<bool> _marked;
};

// A ramp leans on its neighbours' levels, so what changes beside one reaches further.
bool near_ramp(const AreaGrid& grid, const GroundChange& change) {
    // The grid already holds the new ground, so a ramp that was just removed can only be seen in
    // the change itself.
    if (GroundTypes::is_ramp(change.was)) return true;
    for (int dy = -1; dy <= 1; ++dy)
        for (int dx = -1; dx <= 1; ++dx)
            if (GroundTypes::is_ramp(grid.ground_at({change.x + dx, change.y + dy}))) return true;
    return false;
}

// Groups may be numbered anew: only which cells belong together counts.
bool has_moved(const AreaGrid& grid, const Cell& cell, const Landforms& was, const Landforms& now) {
    const std::size_t at = grid.index_of(cell);
    if (std::abs(was.lifts[at] - now.lifts[at]) > LIFT_TOLERANCE) return true;
    if ((was.groups[at] >= 0) != (now.groups[at] >= 0)) return true;
    if (now.groups[at] < 0) return false;
    for (int dy = -1; dy <= 1; ++dy)
        for (int dx = -1; dx <= 1; ++dx) {
            const Cell next = cell + Step{dx, dy};
            if (!grid.in_bounds(next)) continue;
            const std::size_t beside = grid.index_of(next);
            // Two neighbours both in group 3 and later both in 7 have not moved; if they end up in
            // 7 and 8, they have been parted.
            if ((was.groups[beside] == was.groups[at]) != (now.groups[beside] == now.groups[at])) return true;
        }
    return false;
}

Surface lean_arrays(const AreaGrid& grid, const CellRect& rect, const ChunkLattice& lattice) {
    Surface surface;
    surface.indices = GroundMesh::cell_indices(grid, lattice.vertices, rect, rect);
    // A rect without triangles gives an empty surface, not one with vertices that nothing uses.
    if (surface.indices.empty()) return {};
    surface.positions = lattice.vertices;
    surface.uvs = lattice.uvs;
    return surface;
}

// With a stored lattice only the heights round the dirty cells are worked out again, on a copy,
// because the stored one is const and may be in use elsewhere. Without one the whole rect is
// built.
std::shared_ptr<const ChunkLattice> lattice_of(const AreaGrid& grid, const Landforms& landforms, const CellRect& rect,
                                               const ChunkLattice* stored, const std::vector<Cell>& dirty) {
    auto lattice = std::make_shared<ChunkLattice>();
    if (stored) {
        *lattice = *stored;
        GroundMesh::patch_heights(grid, landforms, lattice->vertices, rect, dirty);
    } else {
        FloorArrays floor = GroundMesh::build(grid, landforms, rect, false);
        *lattice = {std::move(floor.vertices), std::move(floor.uvs)};
    }
    return lattice;
}

}  // namespace

std::vector<CellRect> ChunkWork::chunk_rects(int width, int height) {
    std::vector<CellRect> rects;
    for (int y = 0; y < height; y += CHUNK)
        for (int x = 0; x < width; x += CHUNK) rects.push_back(chunk_rect(chunk_of({x, y}), width, height));
    return rects;
}

CellRect ChunkWork::chunk_rect(const ChunkKey& key, int width, int height) {
    const int x = key.x * CHUNK, y = key.y * CHUNK;
    // Chunks at the far edges are cut to the grid: if CHUNK were 16, a width of 40 would give 16,
    // 16 and 8.
    return {x, y, std::min(CHUNK, width - x), std::min(CHUNK, height - y)};
}

std::vector<ChunkKey> ChunkWork::chunks_by_distance(int width, int height, const Cell& cell) {
    std::vector<ChunkKey> keys;
    for (const CellRect& rect : chunk_rects(width, height)) keys.push_back(chunk_of({rect.x, rect.y}));
    // A cell outside the grid counts as the nearest one inside, so home is always a chunk that
    // exists.
    const ChunkKey home = chunk_of({std::clamp(cell.x, 0, width - 1), std::clamp(cell.y, 0, height - 1)});
    // Chunks equally far away are ordered by row and then by column, so the same input always
    // gives the same order.
    const auto order = [&](const ChunkKey& key) { return std::tuple(chebyshev(key, home), key.y, key.x); };
    std::sort(keys.begin(), keys.end(), [&](const ChunkKey& a, const ChunkKey& b) { return order(a) < order(b); });
    return keys;
}

std::vector<GroundChange> ChunkWork::apply_cells(AreaGrid& grid, const std::vector<int>& flat) {
    std::vector<GroundChange> changes;
    // Four numbers make a cell: level, x, y and the new ground, so 0, 3, 4, 7 puts 7 at (3, 4). An
    // incomplete group at the end is ignored.
    for (std::size_t i = 0; i + 3 < flat.size(); i += 4) {
        const Cell cell(flat[i + 1], flat[i + 2]);
        if (flat[i] != 0 || !grid.in_bounds(cell)) continue;
        const int was = grid.ground_at(cell), kw = flat[i + 3];
        // Ground that stays the same or that the grid refuses is not reported. A cell listed twice
        // is reported twice if it changes both times, the second time with the first one's ground
        // as was.
        if (was != kw && grid.set_ground(cell, kw)) changes.push_back({cell.x, cell.y, was, kw});
    }
    return changes;
}

std::vector<Cell> ChunkWork::dirty_cells(const AreaGrid& grid, const std::vector<GroundChange>& changes,
                                         const Landforms& was, const Landforms& now) {
    Marks marks(grid);
    for (const GroundChange& change : changes) marks.mark({change.x, change.y}, near_ramp(grid, change) ? 2 : 1);
    // A change to a landform can lift or regroup cells far from it, which the squares round the
    // changes would miss, so the whole grid is compared.
    if (was != now) {
        for (int y = 0; y < grid.height; ++y)
            for (int x = 0; x < grid.width; ++x)
                if (has_moved(grid, {x, y}, was, now)) marks.mark({x, y}, 1);
    }
    return std::move(marks.cells);
}

// The steps build on each other: landforms first, then the dirty cells, from these the chunks to
// draw, and last the arrays for each chunk.
ChunkResult ChunkWork::work(ChunkJob job) {
    ChunkResult result;
    const AreaGrid& grid = job.grid;
    const auto any_change = [&](bool (*of)(int)) {
        return std::any_of(job.changes.begin(), job.changes.end(),
                           [&](const GroundChange& change) { return of(change.was) || of(change.kw); });
    };
    // Landforms made for a grid of another size cannot be compared or reused, so they count as
    // none.
    const bool first = !job.landforms || !job.landforms->fit(grid);
    const bool shaped = first || any_change(GroundMesh::is_landform);
    std::optional<LandformParts> parts;
    result.landforms = job.landforms;
    if (shaped) {
        parts = GroundMesh::landform_parts(grid);
        result.landforms = std::make_shared<const Landforms>(*parts);
    }
    const Landforms& landforms = *result.landforms;
    // At first there is nothing older to compare with, so the new landforms stand on both sides
    // and only the surroundings of the changes become dirty.
    if (!job.changes.empty())
        result.dirty = dirty_cells(grid, job.changes, first ? landforms : *job.landforms, landforms);

    // Lava follows the shape of what holds it, and a crater's floor the ring around it.
    const bool lava = job.lava || any_change(is_lava_or_volcano) ||
                      std::any_of(result.dirty.begin(), result.dirty.end(),
                                  [&](const Cell& cell) { return GroundTypes::is_volcano(grid.ground_at(cell)); });

    OrderedMap<ChunkKey, std::vector<Cell>> to_draw;
    // Merely naming a chunk in to_draw, as the loops below do, has it drawn with no dirty cells,
    // so a stored lattice is used unpatched.
    for (const Cell& cell : result.dirty) to_draw[chunk_of(cell)].push_back(cell);
    // A flat cell's triangles follow the shape of those beside it.
    for (const Cell& cell : result.dirty)
        for (const Step& side : GroundMesh::RIM_NORMALS)
            if (const Cell next = cell + side; grid.has_ground(next)) to_draw[chunk_of(next)];
    // Shores of lava, and so its glow, change some cells away.
    constexpr int REACH = 5;
    // Looks at the 11 by 11 cells round each change and redraws the chunks of those that hold lava
    // now.
    for (const GroundChange& change : job.changes)
        for (int y = -REACH; y <= REACH; ++y)
            for (int x = -REACH; x <= REACH; ++x)
                if (const Cell near(change.x + x, change.y + y); grid.is_lava(near)) to_draw[chunk_of(near)];
    for (const ChunkKey& key : job.keys) {
        to_draw[key];
        // A chunk asked for by key is to be built from scratch, so its stored lattice must not be
        // found further down.
        job.lattices.erase(key);
    }
    std::vector<std::uint8_t> liquids;
    for (const auto& [key, dirty] : to_draw) {
        const CellRect rect = chunk_rect(key, grid.width, grid.height);
        ChunkDrawing& chunk = result.chunks[key];
        chunk.rim = GroundRim::rim_arrays(grid, landforms, rect, job.depth);
        chunk.glow = Lava::lava_mark_triangles(grid, landforms, rect, liquids);
        // A full drawing has complete floor arrays and leaves the lattice empty; the lean one
        // below shares its positions with the lattice, so that later work can patch it.
        if (job.full) {
            chunk.floor = GroundMesh::chunk_arrays(grid, landforms, rect, true);
            continue;
        }
        const auto* const stored = job.lattices.find(key);
        chunk.lattice = lattice_of(grid, landforms, rect, stored ? stored->get() : nullptr, dirty);
        chunk.floor = lean_arrays(grid, rect, *chunk.lattice);
    }

    // The parts exist only if the landforms were worked out above; otherwise the lava needs them
    // made now.
    if (lava) result.lava = Lava::lava_work(grid, parts ? *parts : GroundMesh::landform_parts(grid));
    if (job.pack || !job.changes.empty()) result.cells = GroundMesh::pack(grid);
    // Moved out last: grid refers to job.grid, and the changes are read up to here.
    result.changes = std::move(job.changes);
    result.grid = std::move(job.grid);
    return result;
}
