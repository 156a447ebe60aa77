#include "server/creatures/kind_targets.h"

#include <set>
#include <string>

#include "rules/rounds/mini_game.h"
#include "rules/things/kinds.h"
#include "server/area_server.h"

ComplexItem* KindTargets::first_of(AreaServer& area, std::string_view kind) {
    for (auto& [id, thing] : area.entities)
        if (thing.kind == kind && thing.is_alive() && thing.owner_account_id.empty()) return &thing;
    return nullptr;
}

void KindTargets::keep(AreaServer& area) {
    static const std::set<std::string> SOUGHT = [] {
        std::set<std::string> sought;
        for (const std::string& kind : Kinds::all_kinds()) sought.insert(Kinds::row(kind).targets);
        sought.erase("");
        return sought;
    }();
    for (const std::string& kind : SOUGHT) {
        const std::string target = MiniGame::target_id_for_kind(kind);
        if (const ComplexItem* thing = first_of(area, kind))
            area.flow_fields.set_target(target, thing->grid_position);
        else
            area.flow_fields.remove_target(target);
    }
}
