#include "client/travel/island_build.h"

#include <utility>

#include "client/ground/chunk_work.h"
#include "client/ground/floor_parts.h"
#include "core/files.h"

namespace {

constexpr const char *ROCK = "rock", *FALLS = "falls";

void append(Surface& to, const Surface& piece) {
    const auto first = static_cast<std::uint32_t>(to.positions.size());
    to.positions.insert(to.positions.end(), piece.positions.begin(), piece.positions.end());
    for (const std::uint32_t index : piece.indices) to.indices.push_back(first + index);
}

}  // namespace

IslandBuild::IslandBuild(std::shared_ptr<const GroundPlan> plan, std::string file)
    : _plan(std::move(plan)), _file(std::move(file)) {}

bool IslandBuild::step() {
    if (!std::exchange(_has_read, true) && !_file.empty()) {
        _read();
        if (!_floor.positions.empty()) return false;
    }
    if (!_grid) {
        _grid = _plan->grid();
        _landforms = GroundMesh::landform_parts(*_grid);
        return true;
    }
    const std::vector<CellRect> pieces = ChunkWork::chunk_rects(_plan->width, _plan->height);
    if (_pieces < pieces.size()) {
        append(_floor, GroundMesh::lean_arrays(*_grid, _landforms, pieces[_pieces++]));
        return true;
    }
    if (_cells.empty()) {
        _cells = GroundMesh::pack(*_grid);
        return true;
    }
    if (!_parts) {
        _parts = GroundMesh::in_parts(_floor, _cells, _plan->width);
        return true;
    }
    _rim = GroundRim::rim_arrays(*_grid, _landforms, GroundMesh::whole(*_grid), GroundRim::SKIRT_DEPTH);
    if (!_file.empty()) _write();
    return false;
}

void IslandBuild::_read() {
    const auto file = PlayerFiles::read(_file);
    const auto island = file ? FloorCache::opened(file.content) : nullptr;
    if (!island || FloorCache::plan_of(*island) != *_plan) return;
    for (const Surface& surface : island->surfaces())
        (surface.name == ROCK ? _rim.rock : surface.name == FALLS ? _rim.falls : _floor) = surface;
    _cells = GroundMesh::pack(_plan->grid());
    _parts = GroundMesh::in_parts(_floor, _cells, _plan->width);
}

void IslandBuild::_write() const {
    Mesh island(_floor);
    for (const auto& [name, wall] : {std::pair{ROCK, &_rim.rock}, std::pair{FALLS, &_rim.falls}}) {
        if (wall->positions.empty()) continue;
        Surface surface = *wall;
        surface.name = name;
        island.add(std::move(surface));
    }
    PlayerFiles::write(_file, FloorCache::sealed(island, *_plan));
}

// It looks just like the area itself, so that nobody sees the one take the other's place.
std::shared_ptr<const BuiltIsland> IslandBuild::take() {
    auto island = std::make_shared<BuiltIsland>();
    island->floor = std::move(_parts);
    island->cells = std::move(_cells);
    island->pictures.show(_plan->width, _plan->height, island->cells);
    island->rim =
        GroundRim::rim_mesh(_rim, GroundLook::skirt_material(), GroundLook::fall_material_for(island->pictures.cells));
    return island;
}
