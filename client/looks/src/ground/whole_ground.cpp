/*
 * Draws an area's ground as one floor mesh and adds rim, lava and glow marks around it. The floor
 * is handed in, built at once or built off the thread, and ends up in _show. The other pieces go
 * through _work, which computes on a copy of the grid and installs the result in the view.
 * _drawings ties each result to the ground it was computed from, and redraw raises it.
 */
#include "whole_ground.h"

#include "client/ground/floor_arrays.h"
#include "client/ground/floor_parts.h"
#include "client/ground/ground_look.h"
#include "client/ground/packed_cells.h"

WholeGround::WholeGround(AreaView& view) : _view(view), _paint(view.paint()), _floor(view.make<MeshNode>("ground")) {}

// If start.awaiting is set and no floor is given, nothing happens here: the area stays without a
// floor until adopt_floor or redraw brings one.
void WholeGround::begin(GroundStart start) {
    if (start.floor)
        _show(std::move(start.floor));
    else if (start.threaded && !start.awaiting)
        build_off_thread();
    else if (!start.awaiting)
        _show(GroundMesh::mesh_from_arrays(GroundMesh::floor_work(*_view.grid()).arrays));
}

void WholeGround::_show(std::shared_ptr<Mesh> floor) {
    _mesh = std::move(floor);
    _paint.put_on(_floor, _mesh);
    // A floor with several surfaces, or with a named one, counts as already divided and is shown
    // as it is.
    const bool has_parts = _mesh->surfaces().size() != 1 || !_mesh->surfaces()[0].name.empty();
    if (has_parts || !GroundLook::USE_TEXTURED_GROUND || _view.cells()->empty()) return;
    _view.off_thread<std::shared_ptr<Mesh>>(
        [of = _mesh, packed = GroundMesh::shown_in(_view.pictures()), width = _view.grid()->width] {
            return GroundMesh::in_parts(of->surfaces()[0], packed, width);
        },
        [this, of = _mesh](const std::shared_ptr<Mesh>& parts) {
            // A newer floor may have been shown meanwhile, and its parts must not be overwritten.
            // The captured pointer keeps the old mesh alive, so a new one can't have the same
            // address.
            if (of == _mesh) _paint.put_on(_floor, parts);
        });
}

void WholeGround::repaint() {
    _paint = _view.paint();
    // Takes the mesh from the node, which may be the divided one; _mesh would bring back the
    // undivided floor.
    if (_mesh) _paint.put_on(_floor, _floor.mesh());
}

void WholeGround::add_stages(std::vector<std::function<void()>>& stages) {
    stages.emplace_back([this] { _build_rim(); });
    stages.emplace_back([this] { _build_mountains(); });
    stages.emplace_back([this] { _build_glow_marks(); });
}

// The job reads a copy, and newer ground overtakes it.
template <class T>
void WholeGround::_work(std::function<T(const AreaGrid&)> job, std::function<void(T)> install) {
    _view.off_thread<T>([job = std::move(job), grid = _view.grid()->copy()] { return job(grid); },
                        [this, drawing = _drawings, install = std::move(install)](T result) {
                            if (drawing == _drawings) install(std::move(result));
                        });
}

void WholeGround::build_off_thread() {
    if (_mesh) return;
    struct Floor {
        std::shared_ptr<Mesh> mesh;
        GroundMesh::PackedArea cells;
    };
    _work<Floor>(
        [](const AreaGrid& grid) {
            FloorWork work = GroundMesh::floor_work(grid);
            return Floor{GroundMesh::mesh_from_arrays(std::move(work.arrays)), std::move(work.cells)};
        },
        [this](Floor floor) { adopt_floor(std::move(floor.mesh), std::move(floor.cells)); });
}

void WholeGround::adopt_floor(std::shared_ptr<Mesh> floor, GroundMesh::PackedArea cells) {
    if (!floor || _mesh) return;
    // Must come before _show, which divides the floor only if the view has cells. Cells already
    // set are kept.
    if (_view.cells()->empty()) _view.set_cells(cells.empty() ? GroundMesh::pack(*_view.grid()) : std::move(cells));
    _show(std::move(floor));
    _view.ground_built();
}

void WholeGround::_build_rim() {
    _work<RimArrays>(
        [depth = GroundRim::rim_depth_for(_view.enclosure)](const AreaGrid& grid) {
            return GroundRim::rim_arrays(grid, GroundMesh::landform_parts(grid), GroundMesh::whole(grid), depth);
        },
        [this](RimArrays rim) {
            MeshNode& node = _view.make<MeshNode>("rim");
            node.set_mesh(
                GroundRim::rim_mesh(rim, GroundLook::skirt_material(), GroundLook::fall_material_for(_view.cells())));
            for (const MistSpot& spot : rim.mists) node.add(GroundRim::fall_mist(spot));
        });
}

void WholeGround::_build_mountains() {
    _work<LavaWork>([](const AreaGrid& grid) { return Lava::lava_work(grid, GroundMesh::landform_parts(grid)); },
                    [this](const LavaWork& lava) { _view.show_lava(lava); });
}

void WholeGround::_build_glow_marks() {
    _work<std::vector<glm::vec3>>(
        [](const AreaGrid& grid) {
            std::vector<std::uint8_t> liquids;
            return Lava::lava_mark_triangles(grid, GroundMesh::landform_parts(grid), GroundMesh::whole(grid), liquids);
        },
        [this](const std::vector<glm::vec3>& triangles) { Lava::add_glow_marks(_view, triangles); });
}

void WholeGround::redraw(std::vector<GroundChange>) {
    // Raised before anything is asked for again, so that rim, lava and marks still under way for
    // the old ground are dropped, while those begun below carry the new number.
    ++_drawings;
    for (const char* name : {"rim", "LavaGlowMark"})
        if (Node* const old = _view.child(name)) old->free_now();
    FloorWork work = GroundMesh::floor_work(*_view.grid());
    _view.set_cells(std::move(work.cells));
    _show(GroundMesh::mesh_from_arrays(std::move(work.arrays)));
    _build_rim();
    _build_mountains();
    _build_glow_marks();
    _view.tell_redrawn(GroundMesh::whole(*_view.grid()));
}
