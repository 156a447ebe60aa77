// A body's own steps, strokes and jumps: what each costs, and whether it may be.
#pragma once

#include <cstdint>
#include <string_view>

#include "rules/bodies/swim_rules.h"
#include "rules/world/cell.h"
#include "rules/world/occupancy.h"
#include "server/bodies/pace.h"
#include "server/entity_table.h"

class AreaServer;
struct ComplexItem;
struct Intent;

class Steps {
public:
    explicit Steps(AreaServer& area) : _area(area) {}

    void take(ComplexItem& body, const Intent& intent, Occupancy& occupied);
    // Everybody where the area allows it; elsewhere those who have learnt it.
    bool may_jump_here(const ComplexItem& body) const;

private:
    // What a body is about to do, before anybody has judged it.
    struct Attempt {
        const Intent& intent;
        Cell from, landing;
        bool flies = false;
        Pace::Move move;
        SwimRules::CarriedFate carried;  // into the water, with it
    };
    struct Refusal {
        std::string_view reason, message;
    };
    Attempt _attempt(const ComplexItem& body, const Intent& intent, bool can_run) const;
    Refusal _judge(const ComplexItem& body, const Attempt& attempt, const Pace& pace, std::int64_t now_ms) const;
    std::string_view _move(ComplexItem& body, const Attempt& attempt, Occupancy& occupied);
    void _acknowledge(const ComplexItem& body, const Intent& intent, const Pace& pace);

    AreaServer& _area;
    EntityTable<Pace> _paces{_area};
};
