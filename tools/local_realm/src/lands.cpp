#include "local_realm/lands.h"

#include "core/text.h"
#include "local_realm/carrying.h"
#include "local_realm/homes.h"
#include "local_realm/local_realm.h"
#include "rules/homes/land_rules.h"

Carryable* Lands::_portal_of(const AccountId& owner, std::string_view kind) const {
    for (auto& [id, thing] : _realm.records.carryables)
        if (thing.kind == kind && thing.made_by == owner) return &thing;
    return nullptr;
}

void Lands::keep_open(const std::string& area_id, const WorldArea& area) {
    const AccountId owner = World::owner_of(area_id);
    for (const Value& placement : area.placements.items()) {
        const std::string& kind = text_of(placement, "objectKind");
        if (!LandRules::is_portal_kind(kind)) continue;
        const Cell at{int_of<int>(placement, "x"), int_of<int>(placement, "y")};
        Carryable* portal = _portal_of(owner, kind);
        if (!portal)
            _realm.carrying->make({.kind = kind, .area_id = area_id, .at = at, .made_by = owner});
        else if (_is_out_of_place(*portal))
            _realm.carrying->bring_back(*portal, {area_id, at});
    }
}

// The way out is of use only in its land. A place can be gone altogether.
bool Lands::_is_out_of_place(const Carryable& portal) const {
    const Account* holder = _realm.records.accounts.find(portal.holder);
    const std::string& area_id = holder ? holder->area_id : portal.area_id;
    if (portal.kind == WAY_OUT) return area_id != World::land_of(portal.made_by);
    return !holder && !_realm.homes->has(area_id);
}

std::string Lands::name_of(const AccountId& owner) const {
    const Account* account = _realm.records.accounts.find(owner);
    return Text::format("%s's Land", account ? account->display_name : "Nobody");
}

std::string Lands::label_of(const Carryable& thing) const {
    if (thing.kind == WAY_IN) return name_of(thing.made_by);
    if (thing.kind != WAY_OUT) return thing.label;
    const Carryable* way_in = way_in_to(thing.made_by);
    const WorldArea* outside = way_in ? _realm.world.find(way_in->area_id) : nullptr;
    return outside ? outside->name : "Home";
}
