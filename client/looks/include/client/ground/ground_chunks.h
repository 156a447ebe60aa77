// The chunks of live ground that stand: each a node with its floor, its rim and its glow.
#pragma once

#include <memory>
#include <vector>

#include "client/ground/chunk_work.h"
#include "client/ground/ground_look.h"
#include "scene/handle.h"
#include "scene/visual.h"

// Their floors, in parts.
using ChunkFloors = OrderedMap<ChunkKey, std::shared_ptr<Mesh>>;

class GroundChunks final : public Node3D {
public:
    GroundChunks(std::shared_ptr<const AreaGrid> grid, GroundLook::FloorPaint paint)
        : Node3D("ground"), paint(std::move(paint)), _grid(std::move(grid)) {}

    GroundLook::FloorPaint paint;
    std::shared_ptr<Material> rock_material;
    std::shared_ptr<Material> fall_material;
    float depth = GroundRim::SKIRT_DEPTH;  // of the rim

    void install(ChunkResult& result, const ChunkFloors& floors);
    void repaint(GroundLook::FloorPaint with);

    const std::shared_ptr<const Landforms>& landforms() const { return _landforms; }  // none before the first chunk
    const ChunkLattices& lattices() const { return _lattices; }
    std::size_t chunk_count() const { return _chunks.size(); }
    bool complete() const;
    bool has_chunk(const ChunkKey& key) const { return _chunks.contains(key); }
    MeshNode* floor_of(const ChunkKey& key) const;  // none without ground
    std::size_t mist_count() const { return _mists ? _mists->children().size() : 0; }

private:
    void _install(const ChunkKey& key, ChunkDrawing& chunk, const std::shared_ptr<Mesh>& ground);
    void _redraw_mists();

    std::shared_ptr<const AreaGrid> _grid;
    std::shared_ptr<const Landforms> _landforms;
    ChunkLattices _lattices;
    OrderedMap<ChunkKey, Node3D*> _chunks;
    OrderedMap<ChunkKey, std::vector<RimSide>> _rim_sides;
    Handle<Node> _mists;
};
