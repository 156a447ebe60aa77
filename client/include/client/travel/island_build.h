// The ground of a neighbouring area as an island: worked out in small steps, on any thread, and kept on the device.
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "client/ground/floor_cache.h"
#include "client/ground/ground_look.h"
#include "client/ground/rim.h"

// What stands of a ground, wherever it is seen.
struct BuiltIsland {
    std::shared_ptr<Mesh> floor, rim;
    GroundMesh::PackedArea cells;
    GroundLook::CellPictures pictures;
};

class IslandBuild {
public:
    // The file may have been written by an earlier run; without a path, nothing is read or written.
    IslandBuild(std::shared_ptr<const GroundPlan> plan, std::string file);

    bool step();                                // whether there is more to do
    std::shared_ptr<const BuiltIsland> take();  // on the main loop, once it is done

private:
    void _read();
    void _write() const;

    std::shared_ptr<const GroundPlan> _plan;
    std::string _file;
    bool _has_read = false;
    std::optional<AreaGrid> _grid;
    Landforms _landforms;
    std::size_t _pieces = 0;  // that are done
    Surface _floor;
    std::shared_ptr<Mesh> _parts;  // of the floor
    RimArrays _rim;
    GroundMesh::PackedArea _cells;
};
