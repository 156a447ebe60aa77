/*
 * Holds the view of one area's ground and passes work on to whichever ground is in use: a live one
 * that can change, or a whole one built once. begin sets up the grid and the ground, and
 * deferred_stages hands out the remaining work in pieces, so that a caller can spread it over
 * time. Later changes go through apply_ground_changes, while tell_redrawn lets the overlays settle
 * on the new ground.
 */
#include "client/ground/area_view.h"

#include "client/ground/area_overlay.h"
#include "client/ground/ground_heights.h"
#include "client/ground/packed_cells.h"
#include "client/units.h"
#include "core/log.h"
#include "live_ground.h"
#include "scene/view.h"
#include "whole_ground.h"

bool AreaView::has_threads() {
    if (threads_override.value_or(::has_threads())) return true;
    static bool told = false;
    // exchange returns the old value, so the line is logged the first time only.
    if (!std::exchange(told, true))
        Log::line(
            "[area_view] no threads on this platform — the ground, the rim and the lava are built on the main thread");
    return false;
}

void AreaView::begin(std::shared_ptr<AreaGrid> grid, GroundStart start) {
    _grid = std::move(grid);
    if (ground_live) start = {.threaded = start.threaded};  // nothing was made ready for ground that changes
    // Given cells are shown at once. Otherwise they are packed here if a floor is already there or
    // if nobody else will bring them; when a thread or an awaited result will, packing is left to
    // it.
    if (!start.cells.empty())
        set_cells(std::move(start.cells));
    else if (start.floor || !(start.threaded || start.awaiting))
        set_cells(GroundMesh::pack(*_grid));
    // _whole is a second, non-owning pointer to what _ground owns. It has to be null while the
    // ground is live, as the methods for a whole floor test it.
    _whole = nullptr;
    if (ground_live)
        _ground = std::make_unique<LiveGround>(*this);
    else
        _ground.reset(_whole = new WholeGround(*this));
    _ground->begin(std::move(start));
}

std::vector<std::function<void()>> AreaView::deferred_stages() {
    std::vector<std::function<void()>> stages;
    if (!_ground) return stages;
    _ground->add_stages(stages);
    // The ground's stages come first, so that overlays are built after it. A handle is kept
    // instead of a pointer, because an overlay may be gone by the time its stage is run.
    for (const auto& child : children())
        if (child->offers<AreaOverlay>())
            stages.emplace_back([overlay = Handle<Node>(child.get())] {
                if (overlay) overlay->offers<AreaOverlay>()->build();
            });
    return stages;
}

void AreaView::build(std::shared_ptr<AreaGrid> grid) {
    begin(std::move(grid));
    for (const auto& stage : deferred_stages()) stage();
}

void AreaView::adopt_floor(std::shared_ptr<Mesh> floor, GroundMesh::PackedArea cells) {
    if (_whole) _whole->adopt_floor(std::move(floor), std::move(cells));
}

void AreaView::build_floor_off_thread() {
    if (_whole) _whole->build_off_thread();
}

std::shared_ptr<Mesh> AreaView::floor_mesh() const { return _whole ? _whole->floor_mesh() : nullptr; }

std::vector<GroundChange> AreaView::apply_ground_changes(const std::vector<int>& cells) {
    if (!_ground) return {};
    // Changes the grid in place and returns just the cells that really became different; with none
    // there is nothing to redraw.
    std::vector<GroundChange> changes = ChunkWork::apply_cells(*_grid, cells);
    if (!changes.empty()) _ground->redraw(changes);
    return changes;
}

GroundLook::FloorPaint AreaView::paint() const { return {_grid->width, _grid->height, _pictures}; }

void AreaView::repaint() {
    if (_ground) _ground->repaint();
}

void AreaView::regrow() {
    for (const auto& child : children())
        if (auto* const overlay = child->offers<AreaOverlay>()) overlay->regrow();
}

void AreaView::on_enter() { set_ground_animation(ground_animation); }

void AreaView::set_ground_animation(bool on) {
    ground_animation = on;
    // Before the view is entered there is nowhere to set this, so the wish is kept in
    // ground_animation and on_enter applies it.
    if (view()) view()->shared.set("animate", on ? 1 : 0);
}

void AreaView::set_cells(GroundMesh::PackedArea packed) {
    _pictures.show(_grid->width, _grid->height, std::move(packed));
}

void AreaView::show_lava(const LavaWork& lava) {
    // Emptied before the new lakes are entered, or a crater that has lost its lava would keep its
    // pool.
    _crater_pools.clear();
    for (const LavaWork::Lake& lake : lava.lakes) _crater_pools.set(lake.crater.key, lake.pool);
    if (lava.lakes.empty()) {
        if (_lava) _lava->free_now();
        return;
    }
    if (!_lava) _lava = make<LavaLakes>();
    _lava->show(lava);
}

glm::vec3 AreaView::thrown_from(const Cell& source) const {
    constexpr float ABOVE = 1;
    const glm::vec3* const pool = crater_pool({source.x, source.y});
    // Without a pool the start is 1 above the surface of the source cell.
    return pool ? *pool : Units::cell_to_world(source, GroundMesh::surface_height(*_grid, source) + ABOVE);
}

void AreaView::tell_redrawn(const CellRect& changed) {
    // Goes by index and asks for the size each round, so the loop stays valid if an overlay adds a
    // child while it is reseated.
    for (std::size_t i = 0; i < children().size(); ++i)
        if (auto* const overlay = children()[i]->offers<AreaOverlay>()) overlay->reseat(changed);
    // Told after the overlays, so listeners find them already in place.
    ground_redrawn(changed);
}
