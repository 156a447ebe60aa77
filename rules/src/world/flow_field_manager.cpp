/*
 * Keeps for each target id a field of ways, one per cell of the target's layer, that lead step by
 * step towards the target. Setting a target or forgetting the ground only queues ids; process does
 * the searches within a time budget, and direction_at reads whatever field was finished last. The
 * static compute makes the same search at once without touching the queue. Packed layers and swim
 * masks are shared by all targets of a layer.
 */
#include "rules/world/flow_field_manager.h"

#include <algorithm>
#include <limits>

#include "core/clock.h"
#include "core/lists.h"
#include "rules/world/ground_types.h"
#include "rules/world/ways.h"

namespace {

using Field = FlowFieldManager::Field;
using Mask = FlowFieldManager::Mask;

// Ten times the length of a step, in whole numbers: 14 stands for the square root of 2. With 16
// buckets, no step may cost 16 or more, nor cost 0.
constexpr int COST_ORTH = 10;
constexpr int COST_DIAG = 14;

// Which of two equal roads wins is settled by this order.
constexpr std::array<Way, 8> OUTWARD = {Way::NORTH,     Way::SOUTH,     Way::WEST,      Way::EAST,
                                        Way::NORTHEAST, Way::NORTHWEST, Way::SOUTHEAST, Way::SOUTHWEST};

// Dijkstra's search with buckets, from the target over one layer. The cost alone tells whether a cell can still be
// entered.
class Search {
public:
    // Everything begins as CLOSED and only the rows read here are opened, so a place outside them
    // can't be entered.
    Search(const AreaGrid& grid, const Ways& ways, const Mask& mask)
        : _grid(grid), _ways(ways), _best(ways.size(), CLOSED), _back(ways.size(), Way::NONE) {
        for (int y = 0; y < grid.height; ++y) _read_row(y, mask);
    }

    // The target gets cost 0 even if it is barred or closed itself, so the search still starts
    // from it. A Search is good for one call, as _best and _back keep their results.
    Field from(const Cell& target) {
        const int start = _ways.place_of(target);
        _best[static_cast<std::size_t>(start)] = 0;
        _put(start, 0);
        // Steps cost 14 at most: a bucket is empty again before its turn comes round.
        for (int cost = 0; _waiting > 0; ++cost) {
            std::vector<int>& bucket = _buckets[cost & 15];
            // A place may wait more than once. If it was put in at 28 and later at 24, it spreads
            // at 24, and at 28 its best cost no longer matches. _spread adds 10 or 14, which never
            // lands in the bucket being walked, so the loop stays valid.
            for (const int place : bucket)
                if (_best[static_cast<std::size_t>(place)] == cost) _spread(place, cost);
            _waiting -= bucket.size();
            bucket.clear();
        }
        return _result();
    }

private:
    // Zero is less than any cost a step can reach, so the comparison in _spread turns down closed
    // cells without a test of their own.
    static constexpr int CLOSED = 0;
    static constexpr int FAR = std::numeric_limits<int>::max();

    void _read_row(int y, const Mask& mask) {
        const int first = _ways.place_of({0, y});
        const std::size_t of_layer = static_cast<std::size_t>(y) * static_cast<std::size_t>(_grid.width);
        for (int x = 0; x < _grid.width; ++x) {
            // The mask has no layer offset and is indexed by row and column alone. An empty mask
            // bars nothing.
            const bool is_barred = !mask.empty() && mask[of_layer + static_cast<std::size_t>(x)] == 1;
            if (!is_barred && _ways.is_open(first + x)) _best[static_cast<std::size_t>(first + x)] = FAR;
        }
    }

    void _put(int place, int cost) {
        _buckets[cost & 15].push_back(place);
        ++_waiting;
    }

    void _spread(int place, int cost) {
        for (const Way way : OUTWARD) {
            const int next = _ways.next(place, way), there = cost + (step_of(way).diagonal() ? COST_DIAG : COST_ORTH);
            if (there >= _best[static_cast<std::size_t>(next)] || !_ways.may_step(place, way)) continue;
            _best[static_cast<std::size_t>(next)] = there;
            // The search walks away from the target, so the way is turned round: a cell entered by
            // going NORTH gets SOUTH.
            _back[static_cast<std::size_t>(next)] = way_of(-step_of(way));
            _put(next, there);
        }
    }

    // Copies row by row, because places in Ways are numbered its own way while a field holds just
    // width times height entries. Cells that were not reached, and the target, keep Way::NONE.
    Field _result() const {
        Field field;
        field.reserve(static_cast<std::size_t>(_grid.width) * static_cast<std::size_t>(_grid.height));
        for (int y = 0; y < _grid.height; ++y) {
            const auto row = _back.begin() + _ways.place_of({0, y});
            field.insert(field.end(), row, row + _grid.width);
        }
        return field;
    }

    const AreaGrid& _grid;
    const Ways& _ways;
    std::vector<int> _best;  // the cost from here to the target
    std::vector<Way> _back;
    std::array<std::vector<int>, 16> _buckets;
    std::size_t _waiting = 0;
};

Field nowhere(const AreaGrid& grid) {
    return Field(static_cast<std::size_t>(grid.width) * static_cast<std::size_t>(grid.height), Way::NONE);
}

}  // namespace

// Packed once for all fields, until something changes in the grid.
struct FlowFieldManager::Layer {
    std::uint64_t version;
    Ways ways;
};

// The reference points into _layers and lasts until the layer is packed again or forgotten.
const FlowFieldManager::Layer& FlowFieldManager::_layer_now(int layer) {
    std::shared_ptr<const Layer>& known = _layers[layer];
    if (!known || known->version != _grid.version)
        known = std::make_shared<const Layer>(Layer{_grid.version, Ways(_grid, layer)});
    return *known;
}

Field FlowFieldManager::compute(const AreaGrid& grid, const Cell& target) {
    return compute(grid, target, deep_mask(grid, target.layer));
}

Field FlowFieldManager::compute(const AreaGrid& grid, const Cell& target, const Mask& mask) {
    if (!grid.in_bounds(target)) return nowhere(grid);
    return Search(grid, Ways(grid, target.layer), mask).from(target);
}

// An empty result means that nothing is barred, either because the layer does not exist or because
// it has no ground to swim in.
Mask FlowFieldManager::deep_mask(const AreaGrid& grid, int layer) {
    if (!grid.in_bounds({0, 0, layer})) return {};
    // A table asks GroundTypes once per kind of ground instead of once per cell. It has 256
    // entries so that every byte can index it; those outside 1 to 64 stay 0.
    std::array<std::uint8_t, 256> swum{};
    for (int kw = 1; kw <= 64; ++kw) swum[static_cast<std::size_t>(kw)] = GroundTypes::is_swim(kw) ? 1 : 0;

    const auto first = grid.ground.begin() + static_cast<std::ptrdiff_t>(grid.index_of({0, 0, layer}));
    Mask mask(static_cast<std::size_t>(grid.width) * static_cast<std::size_t>(grid.height));
    std::transform(first, first + static_cast<std::ptrdiff_t>(mask.size()), mask.begin(),
                   [&](std::uint8_t kw) { return swum[kw]; });
    if (!holds(mask, 1)) return {};
    return mask;
}

void FlowFieldManager::set_target(const std::string& id, const Cell& cell) {
    if (const Cell* now = _target_cells.find(id); now && *now == cell) return;
    _target_cells.set(id, cell);
    _queue(id);
}

void FlowFieldManager::remove_target(const std::string& id) {
    _target_cells.erase(id);
    _fields.erase(id);
    // process looks up each queued id without a check, so an id must leave the queue together with
    // its target.
    if (_dirty.erase(id) > 0) std::erase(_dirty_queue, id);
}

std::vector<std::string> FlowFieldManager::target_ids() const {
    std::vector<std::string> ids;
    for (const auto& [id, cell] : _target_cells) ids.push_back(id);
    return ids;
}

// _dirty holds the same ids as _dirty_queue and keeps an id from waiting twice. One that already
// waits keeps its turn.
void FlowFieldManager::_queue(const std::string& id) {
    if (_dirty.insert(id).second) _dirty_queue.push_back(id);
}

void FlowFieldManager::recompute_all() {
    for (const auto& [id, cell] : _target_cells) _queue(id);
}

// The masks in _deep carry no version, unlike the layers, so this is what makes them follow a
// change of ground.
void FlowFieldManager::forget_ground() {
    _deep.clear();
    _layers.clear();
    recompute_all();
}

int FlowFieldManager::process(std::int64_t budget_us) {
    if (_dirty_queue.empty()) return 0;
    const std::int64_t start = Clock::now_us();
    int made = 0;
    while (!_dirty_queue.empty()) {
        const std::string id = std::move(_dirty_queue.front());
        _dirty_queue.pop_front();
        _dirty.erase(id);
        const Cell& cell = *_target_cells.find(id);
        // A target with a negative x gets no search and is not counted; a field made earlier
        // stays.
        if (cell.x < 0) continue;

        const std::int64_t before = Clock::now_us();
        auto deep = _deep.find(cell.layer);
        if (deep == _deep.end()) deep = _deep.emplace(cell.layer, deep_mask(_grid, cell.layer)).first;
        _fields[id] = _grid.in_bounds(cell) ? Search(_grid, _layer_now(cell.layer).ways, deep->second).from(cell)
                                            : nowhere(_grid);
        const std::int64_t now = Clock::now_us();
        ++fields_computed;
        compute_usec_total += now - before;
        ++made;
        // Checked after the work, so even a budget of 0 finishes one field and the queue always
        // moves on.
        if (now - start >= budget_us) break;
    }
    return made;
}

Way FlowFieldManager::direction_at(const std::string& id, int x, int y) const {
    const auto field = _fields.find(id);
    if (field == _fields.end() || !_grid.in_bounds({x, y})) return Way::NONE;
    return field->second[_grid.index_of({x, y})];
}
