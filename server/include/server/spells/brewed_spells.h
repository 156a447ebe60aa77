// The spell that each player has brewed last, which they may keep.
#pragma once

#include <string>
#include <unordered_map>

#include "core/value.h"
#include "rules/spells/spells.h"
#include "server/feature.h"

class AreaServer;

class BrewedSpells final : public Feature {
public:
    explicit BrewedSpells(AreaServer& area);

    struct Brewed {
        std::string spell;
        WildFills fills;
    };
    void note(const EntityId& brewer, Brewed brewed);
    void forget(const EntityId& brewer);

    void peer_gone(const Peer& peer) override;

private:
    void _handle_keep(Peer& peer, const std::string& spell);

    AreaServer& _area;
    std::unordered_map<PeerId, Brewed> _last;
};
