// A body's own steps, strokes and jumps: whether each may be, and all that comes of it.
#pragma once

#include <cstdint>

#include "rules/bodies/move_rules.h"
#include "rules/world/occupancy.h"
#include "server/bodies/pace.h"
#include "server/entity_table.h"

class AreaServer;
struct ComplexItem;
struct Intent;

class Steps {
public:
    explicit Steps(AreaServer& area) : _area(area) {}

    // False when it comes a little early, a leap before the body has landed or a move before its pace, and waits: the
    // line was faster than for the last one, or the area late.
    bool take(ComplexItem& body, const Intent& intent, Occupancy& occupied);
    // Everybody where the area allows it; elsewhere those who have learnt it.
    bool may_jump_here(const ComplexItem& body) const;

private:
    MoveRules::Mover _mover(const ComplexItem& body, const Pace& pace, bool was_running, std::int64_t now_ms) const;
    bool _is_barred(const ComplexItem& body, const MoveRules::Move& move) const;
    void _stand(ComplexItem& body, const Movement::Verdict& end, Occupancy& occupied) const;
    void _refuse(const ComplexItem& body, const Intent& intent, const MoveRules::Verdict& verdict);
    void _acknowledge(const ComplexItem& body, const Intent& intent, const Pace& pace);

    AreaServer& _area;
    EntityTable<Pace> _paces{_area};
};
