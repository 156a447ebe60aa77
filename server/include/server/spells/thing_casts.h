// Spells that make something which then stands in the area: furniture, towers, sources, and creatures.
#pragma once

#include <string>
#include <variant>

#include "core/random.h"
#include "rules/spells/making_rules.h"
#include "server/spells/cast.h"

class AreaServer;

class ThingCasts {
public:
    explicit ThingCasts(AreaServer& area) : _area(area) {}

    Judged judge(const CastWish& wish);
    void carry_out(const PaidSpell& paid, const ThingCast& cast);

private:
    std::variant<Refusal, Cell> _aimed_cell(const CastWish& wish, const MakingRules::Place& place, Way facing) const;
    ComplexItem& _make(const PaidSpell& paid, const ThingCast& cast, const std::string& kind, const Cell& cell);

    AreaServer& _area;
    Random _random = Random::from_entropy();
};
