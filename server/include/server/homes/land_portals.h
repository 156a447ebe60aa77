// Portals to lands and out of them, where they stand. Whoever steps onto one goes through, and nothing destroys them:
// without its way out nobody leaves a land.
#pragma once

#include <optional>

#include "rules/world/spot.h"
#include "server/entity_table.h"
#include "server/feature.h"

class AreaServer;

class LandPortals final : public Feature {
public:
    explicit LandPortals(AreaServer& area) : _area(area) {}

    void note(const ComplexItem& thing);  // it stands here from now on
    const ComplexItem* at(const Cell& cell) const;
    SpotSet spots_on(int layer) const;

    // The way out never leaves its land in anybody's arms, as long as there is room for it.
    void stay_behind(const ComplexItem& carrier);
    // Those on ground where nobody can step on them any more stand beside it.
    void find_ground();

    void peer_gone(const Peer& peer) override;

private:
    std::optional<Cell> _place_near(const Cell& cell) const;

    AreaServer& _area;
    EntityTable<Cell> _standing{_area};
};
