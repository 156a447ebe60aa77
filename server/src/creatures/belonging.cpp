#include "server/creatures/belonging.h"

#include <algorithm>
#include <map>
#include <ranges>
#include <vector>

#include "core/log.h"
#include "rules/homes/land_rules.h"
#include "server/area_server.h"
#include "server/creatures/beginnings.h"

void Belonging::give(AreaServer& area, ComplexItem& creature, const AccountId& maker) {
    if (maker.empty()) return;
    creature.owner_account_id = maker;
    creature.becomes_made();
    if (LandRules::is_owner(area.config.land_of, maker)) return area.beginnings->belong(creature);
    follow(area, creature);
    make_room(area);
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

void Belonging::make_room(AreaServer& area) {
    constexpr std::size_t MOST = 40;
    if (!area.config.land_of.empty()) return;  // there it is up to the owner
    std::vector<EntityId> strays;
    std::map<AccountId, int> has;
    for (const auto& [id, creature] : area.entities) {
        if (!creature.is_creature() || creature.owner_account_id.empty() || creature.is_pet) continue;
        strays.push_back(id);
        ++has[creature.owner_account_id];
    }
    while (strays.size() > MOST) {
        const int most = std::ranges::max(has | std::views::values);
        const auto oldest = std::ranges::find_if(
            strays, [&](const EntityId& id) { return has[area.find(id)->owner_account_id] == most; });
        --has[area.find(*oldest)->owner_account_id];
        area.remove(*oldest);
        strays.erase(oldest);
    }
}
