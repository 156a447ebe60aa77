// What becomes of whoever and whatever is on ground that has changed.
#pragma once

#include <vector>

#include "rules/wire/ids.h"
#include "rules/world/cell.h"
#include "rules/world/ground_edit_rules.h"

class AreaServer;
struct ComplexItem;

class Settling {
public:
    explicit Settling(AreaServer& area) : _area(area) {}

    void after(const GroundEditRules::Plan& change);
    // All that was saved has settled already. The director's things can have come to stand there since.
    void wake(const CellSet& edited);
    void tick();  // what somebody had a hand on

private:
    void _settle_bodies(const GroundEditRules::Plan& change, const CellSet& changed);
    void _settle_things(const CellSet& changed);
    void _settle_pile(const Cell& cell);
    void _settle_thing(const ComplexItem& thing);
    void _settle_carryable(const ComplexItem& thing);

    AreaServer& _area;
    std::vector<EntityId> _held;
};
