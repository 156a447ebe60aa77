// Where spells are asked for: each cast is judged, paid for through the director, and then done on its own road.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/value.h"
#include "server/spells/cast.h"

class AreaServer;

class SpellDesk {
public:
    explicit SpellDesk(AreaServer& area);

    void cast(ComplexItem& caster, const std::string& spell, const Aim& aim = {});

    // By the spell's own road, whether it is cast or brewed.
    Judged judge(const CastWish& wish);
    void carry_out(const PaidSpell& paid, const Cast& cast);

    // Nothing when the caster is gone or dying.
    ComplexItem* caster_of(const PaidSpell& paid);
    void tell_done(const PaidSpell& paid, Value more);
    // What it cost is given back, but not to who is gone.
    void call_off(const PaidSpell& paid, const Refusal& why);
    void give_back(const PaidSpell& paid);
    void refuse(const PaidSpell& paid, const Refusal& why) { _refuse(paid.account, paid.spell, why); }

private:
    std::optional<Refusal> _refusal(const ComplexItem& caster, const std::string& spell) const;
    bool _knows(const ComplexItem& caster, const std::string& spell) const;
    void _pay_for(const CastWish& wish, Cast cast);
    void _tell(const AccountId& caster, const Value& cast_result);
    void _refuse(const AccountId& caster, const std::string& spell, const Refusal& refusal);

    AreaServer& _area;
};
