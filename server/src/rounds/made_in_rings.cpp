#include "server/rounds/made_in_rings.h"

#include "core/log.h"
#include "rules/rounds/duel_rules.h"
#include "server/area_server.h"
#include "server/bodies/kills.h"

void MadeInRings::note(const ComplexItem& thing) {
    const Region* region = _area.region_at(thing.grid_position);
    if (region && DuelRules::is_duel(*region)) _regions.set(thing.id, region->id);
}

void MadeInRings::clear(const std::string& region) {
    int gone = 0;
    for (const auto& [id, made_in] : _regions) {
        if (made_in != region) continue;
        ComplexItem& thing = *_area.find(id);
        _regions.erase(id);
        if (thing.is_pet) continue;
        Kills::kill(_area, thing, "reset");
        ++gone;
    }
    if (gone > 0) Log::line("[world %s] arena %s reset: %d made thing(s) gone", _area.settings.area_id, region, gone);
}
