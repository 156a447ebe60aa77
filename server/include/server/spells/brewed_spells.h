// The spell that each player has brewed last, which they may keep.
#pragma once

#include <string>

#include "rules/spells/spells.h"
#include "server/entity_table.h"
#include "server/feature.h"

class AreaServer;
struct Peer;

class BrewedSpells final : public Feature {
public:
    explicit BrewedSpells(AreaServer& area);

    struct Brewed {
        std::string spell;
        WildFills fills;
    };
    void note(const EntityId& brewer, Brewed brewed);
    void forget(const EntityId& brewer) { _last.erase(brewer); }

    void welcomed(Peer& peer, ComplexItem& body) override;

private:
    void _handle_keep(Peer& peer, const std::string& spell);

    AreaServer& _area;
    EntityTable<Brewed> _last{_area};
};
