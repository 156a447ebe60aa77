#include "server/rounds/reward.h"

#include <algorithm>

#include "rules/rounds/mini_game.h"
#include "rules/things/kinds.h"
#include "rules/world/free_cells.h"
#include "server/area_server.h"
#include "server/things/ground_items.h"

void Reward::_lay(const Cell& cell, int kw, const Cell& from) {
    if (_items.empty()) _cell = cell;
    _items.set(_area.ground_items->lay(cell, kw, {.thrown_from = from, .fell = false}), kw);
}

std::size_t Reward::lay_beside(const ComplexItem& guarded, int kw) {
    const Cell& from = guarded.grid_position;
    if (kw > 0)
        _lay(FreeCells::free_cell_near(_area.grid, from, _area.occupied_cells(), {0, 1}).value_or(from), kw, from);
    return _items.size();
}

std::size_t Reward::burst_from(const ComplexItem& guarded, const std::vector<int>& kws) {
    constexpr int FARTHEST = 4;
    const Cell& from = guarded.grid_position;
    std::vector<Cell> cells;
    for (int ring = 1; ring <= FARTHEST && cells.empty(); ++ring)
        cells = MiniGame::spill_cells(_area.grid, from, _random, ring);
    for (const auto& [kw, cell] : MiniGame::spill_plan(kws, cells)) _lay(cell, kw, from);
    return _items.size();
}

std::size_t Reward::lay_loot(const ComplexItem& boss, const Cell& home) {
    constexpr int REACH = 6;
    constexpr std::size_t LEAST_CELLS = 8;
    const std::vector<int> kws = boss.loot.empty() ? roll(Kinds::row(boss.kind).spills) : boss.loot;
    if (kws.empty()) return 0;
    const std::size_t want = std::max(LEAST_CELLS, (kws.size() + 1) / 2);
    std::vector<Cell> cells = MiniGame::boss_spill_cells(_area.grid, boss.grid_position, REACH, want, _random);
    if (cells.empty()) cells = MiniGame::boss_spill_cells(_area.grid, home, REACH, want, _random);
    for (const auto& [kw, cell] : MiniGame::spill_plan(kws, cells))
        if (_area.ground_items->may_appear(kw)) _lay(cell, kw, boss.grid_position);
    return _items.size();
}

std::vector<int> Reward::roll(const Value& spills) { return MiniGame::spill_kws(spills, _random); }

bool Reward::takes_last(const std::vector<GroundItem>& lifted) {
    bool was_of_it = false;
    for (const GroundItem& item : lifted) was_of_it = _items.erase(item.id) || was_of_it;
    return was_of_it && _items.empty();
}

std::vector<int> Reward::left() const {
    std::vector<int> kws;
    for (const auto& [id, kw] : _items) kws.push_back(kw);
    return kws;
}

void Reward::forget() {
    _items.clear();
    _cell = {-1, -1};
}
