// The ways to the places that many walk to: one field of directions for each target.
#pragma once

#include <cstddef>
#include <cstdint>
#include <deque>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "core/ordered_map.h"
#include "rules/world/area_grid.h"
#include "rules/world/cell.h"

// Fields follow the grid only when they are told to: after a change ask for `recompute_all` or `forget_ground`.
class FlowFieldManager {
public:
    // For each cell of a layer, row by row: the first step of the cheapest way to the target.
    using Field = std::vector<Way>;
    // The same, 1 where no way may lead. Empty: nothing is barred.
    using Mask = std::vector<std::uint8_t>;

    explicit FlowFieldManager(const AreaGrid& grid) : _grid(grid) {}

    void set_target(const std::string& id, const Cell& cell);
    void remove_target(const std::string& id);
    bool has_target(const std::string& id) const { return _target_cells.contains(id); }
    const Cell* target_cell(const std::string& id) const { return _target_cells.find(id); }
    std::vector<std::string> target_ids() const;
    std::size_t dirty_count() const { return _dirty_queue.size(); }
    void recompute_all();
    void forget_ground();

    // Works off what waits until the budget is spent, one field at least. How many it made.
    int process(std::int64_t budget_us);
    bool is_known(const std::string& id) const { return _fields.contains(id); }
    Way direction_at(const std::string& id, int x, int y) const;

    static Field compute(const AreaGrid& grid, const Cell& target);  // keeps out of deep water
    static Field compute(const AreaGrid& grid, const Cell& target, const Mask& mask);
    static Mask deep_mask(const AreaGrid& grid, int layer);

    std::int64_t fields_computed = 0;
    std::int64_t compute_usec_total = 0;

private:
    struct Layer;

    void _queue(const std::string& id);
    const Layer& _layer_now(int layer);

    const AreaGrid& _grid;
    OrderedMap<std::string, Cell> _target_cells;
    std::unordered_map<std::string, Field> _fields;
    std::deque<std::string> _dirty_queue;
    std::unordered_set<std::string> _dirty;  // what stands in the queue
    std::unordered_map<int, Mask> _deep;     // by layer
    std::unordered_map<int, std::shared_ptr<const Layer>> _layers;
};
