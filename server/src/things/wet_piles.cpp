#include "server/things/wet_piles.h"

#include <vector>

#include "core/clock.h"
#include "core/log.h"
#include "rules/things/pickup_rules.h"
#include "server/area_server.h"
#include "server/things/floats.h"
#include "server/things/ground_items.h"

void WetPiles::check(const Cell& cell) {
    const bool is_wet = SwimRules::swims_at(_area.grid, cell, _area.floats->decks());
    if (is_wet && !_until_ms.contains(cell) && !_area.ground_items->at(cell).empty())
        _until_ms.set(cell, Clock::now_ms() + Floats::LASTS_MS);
}

void WetPiles::sink_due() {
    const std::int64_t now_ms = Clock::now_ms();
    for (const auto& [cell, until_ms] : _until_ms) {
        // The pile can be gone by now, or the water under it.
        const bool is_wet = !_area.ground_items->at(cell).empty() && _area.grid.is_swim(cell);
        if (is_wet && now_ms < until_ms) continue;
        _until_ms.erase(cell);
        if (!is_wet) continue;
        std::vector<int> kws;
        for (const GroundItem& item : _area.ground_items->lift(cell)) kws.push_back(item.kw);
        for (const PickupRules::Group& group : PickupRules::group_by_element(kws))
            _area.outbox.to_all("sank", Value::object({{"x", cell.x},
                                                       {"y", cell.y},
                                                       {"layer", cell.layer},
                                                       {"kw", group.kw},
                                                       {"count", group.count},
                                                       {"loot", true}}));
        Log::line("[world %s] %d thing(s) sank at %d,%d", _area.settings.area_id, kws.size(), cell.x, cell.y);
    }
}
