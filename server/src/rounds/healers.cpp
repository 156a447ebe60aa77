#include "server/rounds/healers.h"

#include "rules/things/kinds.h"
#include "server/area_server.h"
#include "server/bodies/bystanders.h"
#include "server/rounds/combat.h"
#include "server/spells/hits.h"
#include "server/spells/targets.h"

void Healers::mend(AreaServer& area, std::int64_t now_ms) {
    for (auto& [id, healer] : area.entities) {
        const auto& heals = Kinds::row(healer.kind).heals;
        if (!heals || !area.combat->is_ready(id, now_ms) || !Targets::is_one(area, healer)) continue;
        if (area.doing(id).statuses.holds(Statuses::FROZEN)) continue;
        SpellEffect mending;
        mending.heal = heals->amount;
        bool has_healed = false;
        for (ComplexItem* hurt : area.bystanders->around(healer.grid_position, heals->cells)) {
            const bool is_hostile =
                hurt->account_id.empty() && hurt->owner_account_id.empty() && Kinds::row(hurt->kind).is_hostile();
            if (hurt == &healer || hurt->is_whole() || is_hostile || !Targets::is_one(area, *hurt)) continue;
            const Hit hit = Hits::hit(area, *hurt, mending, {});
            if (hit.healed.value_or(0) <= 0) continue;
            area.combat->tell_bolt(id, "healing", hit);
            has_healed = true;
        }
        if (has_healed) area.combat->wait(id, heals->every_sec, now_ms);
    }
}
