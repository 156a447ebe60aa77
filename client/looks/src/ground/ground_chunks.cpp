/*
 * Keeps the nodes of an area's floor chunk by chunk. install() takes a batch of finished drawings,
 * replaces the nodes under their keys and redraws the mists of the falls if the batch touches any.
 * The paint is kept for chunks that come later.
 */
#include "client/ground/ground_chunks.h"

#include "core/text.h"

// A chunk that is installed again replaces its entry, so the count grows only with new keys.
bool GroundChunks::complete() const {
    return _chunks.size() >= ChunkWork::chunk_rects(_grid->width, _grid->height).size();
}

MeshNode* GroundChunks::floor_of(const ChunkKey& key) const {
    Node3D* const* const chunk = _chunks.find(key);
    return chunk ? (*chunk)->child<MeshNode>("floor") : nullptr;
}

void GroundChunks::repaint(GroundLook::FloorPaint with) {
    paint = std::move(with);
    for (const auto& [key, chunk] : _chunks)
        if (MeshNode* const floor = floor_of(key)) paint.put_on(*floor, floor->mesh());
}

void GroundChunks::install(ChunkResult& result, const ChunkFloors& floors) {
    _landforms = result.landforms;
    bool pours_anew = false;
    for (auto& [key, chunk] : result.chunks) {
        // Looked up before the new sides replace the old ones. A chunk that has lost its falls
        // must redraw the mists as well, or the old ones would stay.
        const std::vector<RimSide>* const had = _rim_sides.find(key);
        pours_anew |= !chunk.rim.sides.empty() || (had && !had->empty());
        _rim_sides.set(key, std::move(chunk.rim.sides));
        // The floors must hold a mesh for each key of the result, as the pointer is not checked.
        _install(key, chunk, *floors.find(key));
    }
    if (pours_anew) _redraw_mists();
}

void GroundChunks::_install(const ChunkKey& key, ChunkDrawing& chunk, const std::shared_ptr<Mesh>& ground) {
    // The old node goes first, so no two nodes of one chunk stand in the scene together.
    if (Node3D* const* const old = _chunks.find(key)) (*old)->free_now();
    auto node = std::make_unique<Node3D>(Text::format("chunk_%d_%d", key.x, key.y));
    // A drawing without a lattice leaves the earlier one in place.
    if (chunk.lattice) _lattices.set(key, std::move(chunk.lattice));
    if (!ground->surfaces().empty()) paint.put_on(node->make<MeshNode>("floor"), ground);
    if (const auto rim = GroundRim::rim_mesh(chunk.rim, rock_material, fall_material); !rim->surfaces().empty())
        node->make<MeshNode>(rim).set_name("rim");
    Lava::add_glow_marks(*node, chunk.glow);
    _chunks.set(key, &add(std::move(node)));
}

// Of the whole area: a fall that runs over a chunk's edge is one.
void GroundChunks::_redraw_mists() {
    if (_mists) _mists->free_now();
    std::vector<RimSide> sides;
    for (const auto& [key, of_chunk] : _rim_sides) sides.insert(sides.end(), of_chunk.begin(), of_chunk.end());
    Node3D& mists = make<Node3D>("fall_mists");
    for (const MistSpot& spot : GroundRim::fall_mists(sides, *_grid, depth)) mists.add(GroundRim::fall_mist(spot));
    _mists = mists;
}
