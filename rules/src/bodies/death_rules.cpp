#include "rules/bodies/death_rules.h"

#include <algorithm>
#include <cstddef>
#include <tuple>

std::int64_t DeathRules::heal_every_ms(std::string_view pose) {
    if (pose == "seated") return HEAL_EVERY_MS / HEAL_SEATED_TIMES;
    return pose == "asleep" ? HEAL_EVERY_MS / HEAL_ASLEEP_TIMES : HEAL_EVERY_MS;
}

int DeathRules::healed_after(int hp, int hp_max, std::int64_t away_ms) {
    if (hp_max <= 0 || away_ms <= 0) return hp;
    return static_cast<int>(std::min<std::int64_t>(hp_max, hp + away_ms / HEAL_EVERY_MS));
}

std::vector<Cell> DeathRules::spill_cells(const AreaGrid& grid, const Cell& at, int count, const SpotSet& closed,
                                          const CellRect& within) {
    if (count <= 0) return {};
    const auto away = [&](const Cell& cell) {
        const Step way = cell - at;
        return way.dx * way.dx + way.dy * way.dy;
    };
    std::vector<Cell> ranked;
    for (int y = 0; y < grid.height; ++y)
        for (int x = 0; x < grid.width; ++x) {
            const Cell cell{x, y, at.layer};
            const bool usable = grid.is_walkable(cell) && !grid.is_portal(cell) && !closed.contains(cell);
            if (usable && (within.width <= 0 || within.holds(cell))) ranked.push_back(cell);
        }
    if (ranked.empty()) return {};
    std::sort(ranked.begin(), ranked.end(), [&](const Cell& a, const Cell& b) {
        return std::tuple(away(a), a.y, a.x) < std::tuple(away(b), b.y, b.x);
    });

    // A ring of equal distance is taken whole or not at all, as long as no cell is taken for nobody.
    const auto items = static_cast<std::size_t>(count);
    std::size_t cells = std::min(ranked.size(), (items + SPILL_PER_CELL - 1) / SPILL_PER_CELL);
    const int edge = away(ranked[cells - 1]);
    while (cells < ranked.size() && away(ranked[cells]) == edge) ++cells;
    cells = std::min(cells, items);

    std::vector<Cell> chosen;
    chosen.reserve(items);
    for (std::size_t i = 0; i < cells; ++i)
        chosen.insert(chosen.end(), items / cells + (i < items % cells ? 1 : 0), ranked[i]);
    return chosen;
}
