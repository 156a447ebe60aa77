// The houses of an area: where they stand and who lives in them. Nothing else may stand on their sites.
#pragma once

#include "rules/homes/house_rules.h"
#include "server/feature.h"

class AreaServer;

class Houses final : public Feature {
public:
    explicit Houses(AreaServer& area);

    void hydrate(const Value& saved) { _take(saved["houses"]); }
    const House* at(const Cell& corner) const { return _houses.find(corner); }
    const HouseRules::Houses& all() const { return _houses; }
    bool is_reserved(const Cell& cell) const { return _reserved.contains(cell); }
    const CellSet& reserved() const { return _reserved; }

    void came_in(const Peer& peer, ComplexItem& body, const JoinGrant* grant) override;
    void add_to_welcome(const ComplexItem& body, RowWriter& welcome) const override;

private:
    HouseRules::Changes _take(const Value& rows);
    void _announce(const HouseRules::Changes& changes);

    AreaServer& _area;
    HouseRules::Houses _houses;
    CellSet _reserved;
};
