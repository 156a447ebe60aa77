#include "server/creatures/load_population.h"

#include "core/log.h"
#include "server/area_server.h"
#include "server/creatures/beginnings.h"
#include "server/creatures/creatures.h"

void LoadPopulation::settle(AreaServer& area) {
    const AreaSettings& settings = area.settings;
    for (std::size_t i = 0; i < settings.castles.size(); ++i)
        area.flow_fields.set_target(Text::format("castle-%d", i), settings.castles[i]);
    if (settings.creatures <= 0) return;

    std::vector<Cell> points = settings.spawn_points;
    if (points.empty()) points.push_back({1, 1, 0});
    for (int i = 0; i < settings.creatures; ++i) {
        ComplexItem& creature = area.add(
            ComplexItem::creature(Text::format("creature-%d", i), points[static_cast<std::size_t>(i) % points.size()]));
        area.beginnings->place(creature);
        area.creatures->act_in(creature, 1 + i % settings.creature_interval_ticks);  // not all in one tick
    }
    Log::line("[world %s] spawned %d creatures across %d spawn point(s), %d castle target(s)", settings.area_id,
              settings.creatures, points.size(), settings.castles.size());
}
