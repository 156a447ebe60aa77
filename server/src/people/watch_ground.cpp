#include "server/people/watch_ground.h"

#include <algorithm>

#include "rules/rounds/duel_rules.h"
#include "server/area_server.h"
#include "server/creatures/herd.h"

WatchGround::WatchGround(AreaServer& area)
    : region(WatcherRules::place_for_area(area.herd->own_slug()).region), _area(area) {
    const WatcherTable::Place& place = WatcherRules::place_for_area(area.herd->own_slug());
    _stand = place.stand;
    const auto watched = std::ranges::find(area.regions, region, &Region::id);
    if (watched != area.regions.end()) {
        arena = watched->rect;
        is_free_for_all = DuelRules::is_ffa(*watched);
    }
    for (int y = arena.y; y < arena.y + arena.height; ++y)
        for (int x = arena.x; x < arena.x + arena.width; ++x)
            if (!area.grid.is_walkable({x, y}) || area.grid.is_swim({x, y})) walls.insert({x, y});
    cells = WatcherRules::watch_cells(area.grid, arena, place);
}

const Cell& WatchGround::focus() {
    constexpr std::int64_t LOOKS_EVERY = 10;  // ticks
    if (_area.ticks < _next_look) return _focus;
    _next_look = _area.ticks + LOOKS_EVERY;
    std::vector<Cell> fighters;
    for (const auto& [id, body] : _area.entities)
        if (!body.account_id.empty() && arena.holds(body.grid_position)) fighters.push_back(body.grid_position);
    return _focus = WatcherRules::focus(arena, fighters);
}
