#include "server/spells/towers.h"

#include "core/clock.h"
#include "server/area_server.h"
#include "server/bodies/kills.h"

void Towers::fall_when_due(AreaServer& area) {
    const std::int64_t now_ms = Clock::wall_ms();
    for (auto& [id, thing] : area.entities)
        if (thing.tower_spec && TowerRules::expired(thing.tower_spec, now_ms)) Kills::kill(area, thing, "expired");
}
