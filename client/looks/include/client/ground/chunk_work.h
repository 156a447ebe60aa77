// Live ground is drawn in chunks: which of them an edit reaches, and what a job draws of them. Any thread may work,
// on a grid of its own.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "client/ground/lava.h"
#include "client/ground/packed_cells.h"
#include "client/ground/rim.h"
#include "core/ordered_map.h"
#include "rules/world/area_grid.h"

// A cell of layer 0 whose ground is another now.
struct GroundChange {
    int x = 0, y = 0;
    int was = 0, kw = 0;
    friend bool operator==(const GroundChange&, const GroundChange&) = default;
};

// The column and row of a chunk.
using ChunkKey = Cell;

// The points of a chunk's floor, kept so that an edit only moves those that it reaches.
struct ChunkLattice {
    std::vector<glm::vec3> vertices;
    std::vector<glm::vec2> uvs;
};
using ChunkLattices = OrderedMap<ChunkKey, std::shared_ptr<const ChunkLattice>>;

struct ChunkDrawing {
    Surface floor;  // empty without ground
    RimArrays rim;
    std::vector<glm::vec3> glow;
    std::shared_ptr<const ChunkLattice> lattice;  // of a lean chunk
};

struct ChunkJob {
    AreaGrid grid;
    std::vector<GroundChange> changes;
    std::vector<ChunkKey> keys;                  // to be drawn whatever has changed
    std::shared_ptr<const Landforms> landforms;  // as they were drawn last
    ChunkLattices lattices;
    float depth = GroundRim::SKIRT_DEPTH;
    bool full = false;
    bool lava = false;  // draw the lakes, whatever has changed
    bool pack = false;  // the cells, whatever has changed
};

struct ChunkResult {
    OrderedMap<ChunkKey, ChunkDrawing> chunks;
    std::shared_ptr<const Landforms> landforms;
    std::optional<LavaWork> lava;  // of the whole area, when it is to be drawn again
    GroundMesh::PackedArea cells;  // when they are to be shown again
    std::vector<Cell> dirty;       // each once
    std::vector<GroundChange> changes;
    AreaGrid grid;
};

namespace ChunkWork {

inline constexpr int CHUNK = 8;  // cells along a side

std::vector<CellRect> chunk_rects(int width, int height);
constexpr ChunkKey chunk_of(const Cell& cell) { return {cell.x / CHUNK, cell.y / CHUNK}; }
CellRect chunk_rect(const ChunkKey& key, int width, int height);
// All of them, the nearest to a cell first.
std::vector<ChunkKey> chunks_by_distance(int width, int height, const Cell& cell);

// Layer, x, y and ground of each edit. What does not fit, or changes nothing, is passed over.
std::vector<GroundChange> apply_cells(AreaGrid& grid, const std::vector<int>& flat);

// The cells that look different since.
std::vector<Cell> dirty_cells(const AreaGrid& grid, const std::vector<GroundChange>& changes, const Landforms& was,
                              const Landforms& now);

ChunkResult work(ChunkJob job);

}  // namespace ChunkWork
