#include "rules/world/flow_field_manager.h"

#include <algorithm>
#include <limits>

#include "core/clock.h"
#include "core/lists.h"

namespace {

using Field = FlowFieldManager::Field;
using Mask = FlowFieldManager::Mask;

constexpr int COST_ORTH = 10;
constexpr int COST_DIAG = 14;

struct Try {
    Step step;
    Way back;  // the way from there to here
};
// Which of two equal ways wins is settled by this order.
constexpr std::array<Try, 8> TRIES = {{{{0, -1}, Way::SOUTH},
                                       {{0, 1}, Way::NORTH},
                                       {{-1, 0}, Way::EAST},
                                       {{1, 0}, Way::WEST},
                                       {{1, -1}, Way::SOUTHWEST},
                                       {{-1, -1}, Way::SOUTHEAST},
                                       {{1, 1}, Way::NORTHWEST},
                                       {{-1, 1}, Way::NORTHEAST}}};

// Goes out from the target over one layer, which lies here inside a rim of closed cells: so the cost alone tells
// whether a cell can be entered, and nothing looks for the edge.
class Search {
public:
    Search(const AreaGrid& grid, int layer, const Mask& mask)
        : _grid(grid),
          _layer(layer),
          _stride(grid.width + 2),
          _best(static_cast<std::size_t>(_stride) * static_cast<std::size_t>(grid.height + 2), CLOSED),
          _squeeze(_best.size(), 0),
          _level(_best.size(), AreaGrid::LEVEL_NONE),
          _ways(_best.size(), Way::NONE) {
        for (int i = 0; i < 8; ++i) _offset[i] = TRIES[i].step.dy * _stride + TRIES[i].step.dx;
        for (int y = 0; y < grid.height; ++y) _read_row(y, mask);
    }

    Field from(const Cell& target) {
        const int start = (target.y + 1) * _stride + target.x + 1;
        _best[start] = 0;
        _put(start, 0);
        // Steps cost 14 at most: a bucket is empty again before its turn comes round.
        for (int cost = 0; _waiting > 0; ++cost) {
            std::vector<int>& bucket = _buckets[cost & 15];
            for (const int at : bucket)
                if (_best[at] == cost) _spread(at, cost);
            _waiting -= bucket.size();
            bucket.clear();
        }
        return _result();
    }

private:
    static constexpr int CLOSED = 0;
    static constexpr int FAR = std::numeric_limits<int>::max();

    void _read_row(int y, const Mask& mask) {
        const std::size_t in = _grid.index_of({0, y, _layer});
        const std::size_t of_layer = static_cast<std::size_t>(y) * static_cast<std::size_t>(_grid.width);
        const std::size_t out = static_cast<std::size_t>((y + 1) * _stride + 1);
        const std::size_t width = static_cast<std::size_t>(_grid.width);
        for (std::size_t x = 0; x < width; ++x) {
            const std::uint8_t code = _grid.cells[in + x];
            _best[out + x] = code == AreaGrid::CELL_WALKABLE || code == AreaGrid::CELL_PORTAL ? FAR : CLOSED;
            _squeeze[out + x] = code != AreaGrid::CELL_WALL && code != AreaGrid::CELL_TERRAIN_BLOCK;
            _level[out + x] = _grid.ramp_dirs[in + x] == AreaGrid::RAMP_NONE ? _grid.levels[in + x] : RAMP;
        }
        if (mask.empty()) return;
        for (std::size_t x = 0; x < width; ++x)
            if (mask[of_layer + x] == 1) _best[out + x] = CLOSED;
    }

    void _put(int at, int cost) {
        _buckets[cost & 15].push_back(at);
        ++_waiting;
    }

    void _spread(int at, int cost) {
        for (int i = 0; i < 4; ++i) {
            const int next = at + _offset[i];
            if (cost + COST_ORTH < _best[next] && _straight_levels_meet(next, at, i)) _take(next, cost + COST_ORTH, i);
        }
        const std::int8_t level = _level[at];
        if (level == RAMP) return;
        for (int i = 4; i < 8; ++i) {
            const int next = at + _offset[i];
            const int flank = at + TRIES[i].step.dx, other = next - TRIES[i].step.dx;
            if (cost + COST_DIAG < _best[next] && _level[next] == level && (_squeeze[flank] & _squeeze[other]) != 0 &&
                _level[flank] == level && _level[other] == level)
                _take(next, cost + COST_DIAG, i);
        }
    }

    bool _straight_levels_meet(int next, int at, int i) const {
        if (_level[next] != RAMP && _level[at] != RAMP) return _level[next] == _level[at];
        return _grid.step_levels_meet({next % _stride - 1, next / _stride - 1, _layer}, -TRIES[i].step);
    }

    void _take(int at, int cost, int i) {
        _best[at] = cost;
        _ways[at] = TRIES[i].back;
        _put(at, cost);
    }

    Field _result() const {
        Field field;
        field.reserve(static_cast<std::size_t>(_grid.width) * static_cast<std::size_t>(_grid.height));
        for (int y = 1; y <= _grid.height; ++y) {
            const auto row = _ways.begin() + y * _stride + 1;
            field.insert(field.end(), row, row + _grid.width);
        }
        return field;
    }

    static constexpr std::int8_t RAMP = AreaGrid::LEVEL_NONE;

    const AreaGrid& _grid;
    int _layer;
    int _stride;
    std::array<int, 8> _offset;
    std::vector<int> _best;  // the cost from here to the target
    std::vector<std::uint8_t> _squeeze;
    std::vector<std::int8_t> _level;
    std::vector<Way> _ways;
    std::array<std::vector<int>, 16> _buckets;
    std::size_t _waiting = 0;
};

}  // namespace

Field FlowFieldManager::compute(const AreaGrid& grid, const Cell& target) {
    return compute(grid, target, deep_mask(grid, target.layer));
}

Field FlowFieldManager::compute(const AreaGrid& grid, const Cell& target, const Mask& mask) {
    if (!grid.in_bounds(target))
        return Field(static_cast<std::size_t>(grid.width) * static_cast<std::size_t>(grid.height), Way::NONE);
    return Search(grid, target.layer, mask).from(target);
}

Mask FlowFieldManager::deep_mask(const AreaGrid& grid, int layer) {
    if (!grid.in_bounds({0, 0, layer})) return {};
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
    if (_dirty.erase(id) > 0) std::erase(_dirty_queue, id);
}

std::vector<std::string> FlowFieldManager::target_ids() const {
    std::vector<std::string> ids;
    for (const auto& [id, cell] : _target_cells) ids.push_back(id);
    return ids;
}

void FlowFieldManager::_queue(const std::string& id) {
    if (_dirty.insert(id).second) _dirty_queue.push_back(id);
}

void FlowFieldManager::recompute_all() {
    for (const auto& [id, cell] : _target_cells) _queue(id);
}

void FlowFieldManager::forget_ground() {
    _deep.clear();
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
        if (cell.x < 0) continue;

        const std::int64_t before = Clock::now_us();
        auto deep = _deep.find(cell.layer);
        if (deep == _deep.end()) deep = _deep.emplace(cell.layer, deep_mask(_grid, cell.layer)).first;
        _fields[id] = compute(_grid, cell, deep->second);
        const std::int64_t now = Clock::now_us();
        ++fields_computed;
        compute_usec_total += now - before;
        ++made;
        if (now - start >= budget_us) break;
    }
    return made;
}

Way FlowFieldManager::direction_at(const std::string& id, int x, int y) const {
    const auto field = _fields.find(id);
    if (field == _fields.end() || !_grid.in_bounds({x, y})) return Way::NONE;
    return field->second[_grid.index_of({x, y})];
}
