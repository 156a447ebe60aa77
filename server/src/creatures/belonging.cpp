#include "server/creatures/belonging.h"

#include "core/log.h"
#include "rules/homes/land_rules.h"
#include "server/area_server.h"
#include "server/creatures/beginnings.h"
#include "server/creatures/swimmers.h"

void Belonging::give(AreaServer& area, ComplexItem& creature, const AccountId& maker) {
    if (maker.empty()) return;
    creature.owner_account_id = maker;
    creature.becomes_made();
    if (LandRules::is_owner(area.config.land_of, maker)) return area.beginnings->belong(creature);
    follow(area, creature);
    area.swimmers->make_room();
}

void Belonging::follow(AreaServer& area, ComplexItem& creature) {
    for (auto& [id, other] : area.entities) {
        if (!other.is_pet || other.owner_account_id != creature.owner_account_id || id == creature.id) continue;
        other.is_pet = false;
        area.beginnings->belong(other);
        Log::line("[world %s] %s stops following %s and drifts", area.settings.area_id, id, creature.owner_account_id);
    }
    creature.is_pet = true;
    area.beginnings->belong(creature);
}
