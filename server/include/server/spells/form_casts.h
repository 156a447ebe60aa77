// Spells that turn their caster into something else.
#pragma once

#include "server/spells/cast.h"

class AreaServer;

class FormCasts {
public:
    explicit FormCasts(AreaServer& area) : _area(area) {}

    Judged judge(const CastWish& wish);
    void carry_out(const PaidSpell& paid, const FormCast& cast);

private:
    AreaServer& _area;
};
