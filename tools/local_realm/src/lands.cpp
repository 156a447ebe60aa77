#include "local_realm/lands.h"

#include <set>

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

// The way out must stand in its land: as that starts, nobody is there to hold it.
bool Lands::_is_out_of_place(const Carryable& portal) const {
    if (portal.kind == WAY_OUT) return portal.area_id != World::land_of(portal.made_by);
    return portal.holder.empty() && !_gets_to(portal.made_by, portal.area_id);
}

// By himself: outdoors, at home, and on lands whose own way in stands where he does. A place can be gone altogether.
bool Lands::_gets_to(const AccountId& who, std::string area_id) const {
    std::set<std::string> passed;  // lands can lead into each other
    while (area_id == World::land_of(World::owner_of(area_id)) && passed.insert(area_id).second) {
        const Carryable* way_in = way_in_to(World::owner_of(area_id));
        area_id = way_in ? way_in->area_id : "";
    }
    return _realm.homes->has(area_id) && (World::owner_of(area_id).empty() || area_id == World::home_of(who));
}

std::string Lands::name_of(const AccountId& owner) const {
    const Account* account = _realm.records.accounts.find(owner);
    return Text::format("%s's Land", account ? account->display_name : "Nobody");
}

// While somebody is in the land, its owner can take the way in elsewhere.
std::string Lands::label_of(const Carryable& thing) const {
    if (thing.kind == WAY_IN) return name_of(thing.made_by);
    return thing.kind == WAY_OUT ? "The Way Out" : thing.label;
}
