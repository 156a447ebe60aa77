// What comes out of a cauldron: the spell that its brewer has found, what is left of one, or an accident.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "core/value.h"
#include "rules/spells/brew_rules.h"
#include "server/spells/brew.h"
#include "server/spells/refusal.h"
#include "server/spells/sides.h"

class AreaServer;
struct ComplexItem;

class BrewResults {
public:
    explicit BrewResults(AreaServer& area) : _area(area) {}

    // Everybody is told of it first.
    struct Outcome {
        Value told;
        std::function<void()> effect = [] {};
    };
    Outcome of(const Brew& brew, const EntityId& cauldron, const Cell& cell);

private:
    void _brew_spell(Outcome& outcome, const std::vector<Value>& receipts, const BrewRules::Reading& reading,
                     ComplexItem* brewer, const Cell& cell);
    std::optional<Refusal> _refusal(const ComplexItem* brewer, const std::string& spell) const;
    void _go_off(Outcome& outcome, const BrewRules::Reading& reading, const CastFrom& from);
    Value _blast(const CastFrom& from, const BrewRules::Accident& accident, std::vector<EntityId>& dead);
    bool _is_hurt(const CastFrom& from, const ComplexItem& body) const;
    Value _colour(ComplexItem& brewer, Delivery who, const BrewRules::Accident& accident);
    void _note(const Brew& brew, const Cell& cell, const Outcome& outcome);

    AreaServer& _area;
};
