// Spells that change the ground, wherever their caster points.
#pragma once

#include "server/spells/cast.h"

class AreaServer;

class GroundCasts {
public:
    explicit GroundCasts(AreaServer& area) : _area(area) {}

    Judged judge(const CastWish& wish);
    void carry_out(const PaidSpell& paid, const GroundCast& cast);  // whether its caster is there still or not

private:
    std::variant<Refusal, Cell> _aimed_cell(const CastWish& wish) const;
    void _announce(const PaidSpell& paid, const std::string& cast_id, const Cell& centre, std::size_t cells);

    AreaServer& _area;
};
