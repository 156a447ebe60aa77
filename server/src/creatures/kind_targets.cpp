#include "server/creatures/kind_targets.h"

#include <set>
#include <string>

#include "rules/things/kinds.h"
#include "server/area_server.h"

namespace {

const ComplexItem* first_of(const AreaServer& area, const std::string& kind) {
    for (const auto& [id, thing] : area.entities)
        if (thing.kind == kind && thing.is_alive() && thing.owner_account_id.empty()) return &thing;
    return nullptr;
}

}  // namespace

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
