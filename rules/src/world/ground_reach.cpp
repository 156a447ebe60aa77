#include "rules/world/ground_reach.h"

#include <algorithm>
#include <array>
#include <cstdlib>

namespace {

constexpr std::array<Step, 4> STRAIGHT = {Step{1, 0}, {-1, 0}, {0, 1}, {0, -1}};
constexpr std::array<Step, 4> DIAGONAL = {Step{1, 1}, {1, -1}, {-1, 1}, {-1, -1}};

// One layer, with what a step asks of a cell in one place.
class Layer {
public:
    Layer(const AreaGrid& grid, int layer)
        : _grid(grid),
          _layer(layer),
          _ways(static_cast<std::size_t>(grid.width) * static_cast<std::size_t>(grid.height)) {
        const std::size_t first = grid.index_of({0, 0, layer});
        for (std::size_t i = 0; i < _ways.size(); ++i) {
            const std::size_t at = first + i;
            const std::uint8_t code = grid.cells[at];
            Way& way = _ways[i];
            way.open = code == AreaGrid::CELL_WALKABLE || code == AreaGrid::CELL_PORTAL;
            way.squeeze = way.open || code == AreaGrid::CELL_SOFT_BLOCK;
            way.level = grid.ramp_dirs[at] == AreaGrid::RAMP_NONE ? grid.levels[at] : AreaGrid::LEVEL_NONE;
        }
    }

    // Breadth first, to all that can be reached from a cell and has no label.
    void flood(const Cell& start, int label, GroundEditRules::ReachLabels& labels, std::vector<int>& queue) const {
        queue.clear();
        const auto enter = [&](int at) {
            labels[static_cast<std::size_t>(at)] = label;
            queue.push_back(at);
        };
        enter(start.y * _grid.width + start.x);
        for (std::size_t next = 0; next < queue.size(); ++next) {
            const int at = queue[next], x = at % _grid.width, y = at / _grid.width;
            const int level = _way(at).level;
            for (const Step& step : STRAIGHT) {
                if (!_holds(x + step.dx, y + step.dy)) continue;
                const int to = at + step.dy * _grid.width + step.dx;
                if (labels[static_cast<std::size_t>(to)] >= 0 || !_way(to).open) continue;
                const bool ramp = level == AreaGrid::LEVEL_NONE || _way(to).level == AreaGrid::LEVEL_NONE;
                if (ramp ? _grid.step_levels_meet({x, y, _layer}, step) : level == _way(to).level) enter(to);
            }
            if (level == AreaGrid::LEVEL_NONE) continue;
            for (const Step& step : DIAGONAL) {
                if (!_holds(x + step.dx, y + step.dy)) continue;
                const int to = at + step.dy * _grid.width + step.dx;
                if (labels[static_cast<std::size_t>(to)] >= 0 || !_way(to).open || _way(to).level != level) continue;
                const Way& beside = _way(at + step.dx);
                const Way& above = _way(at + step.dy * _grid.width);
                if (beside.squeeze && above.squeeze && beside.level == level && above.level == level) enter(to);
            }
        }
    }

private:
    struct Way {
        bool open = false;
        bool squeeze = false;  // a diagonal step may pass its corner
        std::int8_t level = 0;
    };

    bool _holds(int x, int y) const { return x >= 0 && y >= 0 && x < _grid.width && y < _grid.height; }
    const Way& _way(int at) const { return _ways[static_cast<std::size_t>(at)]; }

    const AreaGrid& _grid;
    int _layer;
    std::vector<Way> _ways;
};

}  // namespace

GroundEditRules::ReachLabels GroundEditRules::reach_labels(const AreaGrid& grid, int layer,
                                                           const std::vector<Cell>& starts) {
    ReachLabels labels(static_cast<std::size_t>(grid.width) * static_cast<std::size_t>(grid.height), -1);
    if (layer < 0 || layer >= grid.layers) return labels;
    const Layer ways(grid, layer);
    std::vector<int> queue;
    queue.reserve(labels.size());
    int groups = 0;
    for (const Cell& start : starts) {
        const Cell cell{start.x, start.y, layer};
        if (grid.is_walkable(cell) && label_at(grid, labels, cell) < 0) ways.flood(cell, groups++, labels, queue);
    }
    return labels;
}

int GroundEditRules::label_at(const AreaGrid& grid, const ReachLabels& labels, const Cell& cell) {
    if (!grid.in_bounds(cell)) return -1;
    const std::size_t at = grid.index_of({cell.x, cell.y, 0});
    return at < labels.size() ? labels[at] : -1;
}

GroundEditRules::LabelSet GroundEditRules::labels_of(const AreaGrid& grid, const ReachLabels& labels,
                                                     const std::vector<Cell>& cells) {
    LabelSet found;
    for (const Cell& cell : cells)
        if (const int label = label_at(grid, labels, cell); label >= 0) found.insert(label);
    return found;
}

bool GroundEditRules::step_ok(const AreaGrid& grid, const Cell& from, const Step& step) {
    if (!grid.is_walkable(from + step)) return false;
    if (step.diagonal() &&
        (!grid.permits_squeeze(from + Step{step.dx, 0}) || !grid.permits_squeeze(from + Step{0, step.dy})))
        return false;
    return grid.step_levels_meet(from, step);
}

bool GroundEditRules::same_walk(const AreaGrid& before, const AreaGrid& after, const std::vector<Cell>& changed) {
    const auto same = [&](const Cell& cell) {
        if (!before.in_bounds(cell)) return true;
        const std::size_t at = before.index_of(cell);
        return before.cells[at] == after.cells[at] && before.levels[at] == after.levels[at] &&
               before.ramp_dirs[at] == after.ramp_dirs[at];
    };
    return std::all_of(changed.begin(), changed.end(), [&](const Cell& cell) {
        return same(cell) &&
               std::all_of(STRAIGHT.begin(), STRAIGHT.end(), [&](const Step& step) { return same(cell + step); });
    });
}

std::optional<Cell> GroundEditRules::nearest_reaching(const AreaGrid& grid, const Cell& from, const ReachLabels& labels,
                                                      const LabelSet& doors, const CellSet& avoid, bool anywhere) {
    const auto will_do = [&](const Cell& cell) {
        return grid.is_walkable(cell) && !grid.is_portal(cell) && !grid.is_lava(cell) && !grid.is_swim(cell) &&
               !avoid.contains(cell) && (anywhere || doors.contains(label_at(grid, labels, cell)));
    };
    for (int ring = 1; ring <= std::max(grid.width, grid.height); ++ring) {
        std::optional<Cell> best;
        int best_away = 0;
        for (int dy = -ring; dy <= ring; ++dy)
            for (int dx = -ring; dx <= ring; dx += std::abs(dy) == ring ? 1 : 2 * ring) {
                const int away = dx * dx + dy * dy;
                const Cell cell = from + Step{dx, dy};
                if ((best && away >= best_away) || !will_do(cell)) continue;
                best = cell;
                best_away = away;
            }
        if (best) return best;
    }
    return std::nullopt;
}
