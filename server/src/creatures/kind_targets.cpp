#include "server/creatures/kind_targets.h"

#include <set>
#include <string>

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
        if (const ComplexItem* thing = first_of(area, kind))
            area.flow_fields.set_target("kind:" + kind, thing->grid_position);
        else
            area.flow_fields.remove_target("kind:" + kind);
    }
}
