/*
 * Draws the ground in jobs, one at a time, and shows what they bring. Requests for changes, chunks
 * and lava meet in _submit, which merges them into _waiting; _start takes a batch from there,
 * _draw works it out without touching members, and _install shows it and starts the next batch.
 * begin must run before add_stages, which hands out the chunks that begin has put aside.
 */
#include "live_ground.h"

#include <algorithm>
#include <utility>

#include "client/ground/floor_parts.h"
#include "client/ground/ground_look.h"
#include "client/ground/packed_cells.h"

namespace {

constexpr std::size_t AT_ONCE = 36;  // chunks that stand within one frame

CellRect around(const std::vector<Cell>& cells) {
    // Needs at least one cell. Both ends count, hence the + 1 below: cells (2, 5) and (4, 3) give
    // x 2, y 3 and a size of 3 by 3.
    glm::ivec2 low(cells[0].x, cells[0].y), high = low;
    for (const Cell& cell : cells) {
        low = glm::min(low, glm::ivec2(cell.x, cell.y));
        high = glm::max(high, glm::ivec2(cell.x, cell.y));
    }
    return {low.x, low.y, high.x - low.x + 1, high.y - low.y + 1};
}

}  // namespace

LiveGround::LiveGround(AreaView& view) : _view(view), _chunks(view.make<GroundChunks>(view.grid(), view.paint())) {
    _chunks.depth = GroundRim::rim_depth_for(view.enclosure);
    _chunks.rock_material = GroundLook::skirt_material();
    _chunks.fall_material = GroundLook::fall_material_for(view.cells());
}

void LiveGround::begin(GroundStart start) {
    const AreaGrid& grid = *_view.grid();
    const auto keys = ChunkWork::chunks_by_distance(grid.width, grid.height, _view.arrival_cell);
    Request first;
    // The nearest chunk and its direct neighbours, nine at most, go first; the others keep their
    // order by distance.
    for (const ChunkKey& key : keys) (chebyshev(key, keys[0]) <= 1 ? first.keys : _rest).push_back(key);
    _submit(std::move(first), start.threaded);
}

void LiveGround::add_stages(std::vector<std::function<void()>>& stages) {
    if (AreaView::has_threads()) {
        if (!_rest.empty()) stages.emplace_back([this] { _submit({.keys = _rest}); });
    } else {
        // Without threads each chunk is a stage of its own, so the work is spread out in small
        // pieces.
        for (const ChunkKey& key : _rest) stages.emplace_back([this, key] { _submit({.keys = {key}}); });
    }
    stages.emplace_back([this] { _submit({.lava = true}); });
}

void LiveGround::repaint() { _chunks.repaint(_view.paint()); }

void LiveGround::redraw(std::vector<GroundChange> changes) { _submit({.changes = std::move(changes)}); }

void LiveGround::_submit(Request request, bool threaded) {
    if (!_waiting) _waiting = Request();
    _waiting->changes.insert(_waiting->changes.end(), request.changes.begin(), request.changes.end());
    _waiting->keys.insert(_waiting->keys.end(), request.keys.begin(), request.keys.end());
    _waiting->lava |= request.lava;
    if (!_busy) _start(threaded);
}

void LiveGround::_start(bool threaded) {
    if (!_waiting) return;
    ChunkJob job;
    // The job gets its own copy, as the view's grid may change while another thread draws.
    job.grid = _view.grid()->copy();
    job.changes = std::exchange(_waiting->changes, {});
    std::vector<ChunkKey>& keys = _waiting->keys;
    // Takes the oldest keys and leaves the others waiting: 100 keys go out as 36, 36 and 28.
    // Changes and the wish for lava go with the first of these jobs.
    const auto last = keys.begin() + static_cast<std::ptrdiff_t>(std::min(keys.size(), AT_ONCE));
    job.keys.assign(keys.begin(), last);
    keys.erase(keys.begin(), last);
    job.lava = std::exchange(_waiting->lava, false);
    job.landforms = _chunks.landforms();
    job.lattices = _chunks.lattices();
    job.depth = _chunks.depth;
    job.full = !GroundLook::USE_TEXTURED_GROUND;
    job.pack = _view.cells()->empty();
    if (keys.empty()) _waiting.reset();
    _busy = true;
    GroundMesh::PackedArea shown = GroundMesh::shown_in(_view.pictures());
    if (!threaded) return _install(_draw(std::move(job), shown));
    // The lambda moves the job out, so it can run just once; the shared pointer lets it be copied
    // without copying the job.
    const auto held = std::make_shared<ChunkJob>(std::move(job));
    _view.off_thread<Drawn>([held, shown = std::move(shown)] { return _draw(std::move(*held), shown); },
                            [this](Drawn drawn) { _install(std::move(drawn)); });
}

LiveGround::Drawn LiveGround::_draw(ChunkJob job, const GroundMesh::PackedArea& shown) {
    Drawn drawn{ChunkWork::work(std::move(job)), {}};
    const ChunkResult& result = drawn.result;
    // The job brings cells when it packed or changed them; otherwise those already shown are used.
    const GroundMesh::PackedArea& cells = result.cells.empty() ? shown : result.cells;
    for (const auto& [key, chunk] : result.chunks)
        drawn.floors.set(key, GroundMesh::in_parts(chunk.floor, cells, result.grid.width));
    return drawn;
}

void LiveGround::_install(Drawn drawn) {
    ChunkResult& result = drawn.result;
    // Cleared before the view is told anything, as its answer may be a new request that starts a
    // job at once. The last line checks again, so that two never run together.
    _busy = false;
    // Read before the install, so that ground_built is told once, when the first chunks stand.
    const bool was_ready = ready();
    if (!result.cells.empty()) _view.set_cells(std::move(result.cells));
    _chunks.install(result, drawn.floors);
    if (result.lava) _view.show_lava(*result.lava);
    if (!was_ready && ready()) _view.ground_built();
    if (!result.dirty.empty()) _view.tell_redrawn(around(result.dirty));
    if (!_busy) _start(true);
}
