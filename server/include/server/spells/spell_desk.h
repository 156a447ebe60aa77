// Where spells are asked for: each cast is judged, paid for, and then done.
#pragma once

#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "core/value.h"
#include "server/names.h"
#include "server/spells/battle_casts.h"
#include "server/spells/refusal.h"

class AreaServer;

class SpellDesk {
public:
    explicit SpellDesk(AreaServer& area);

    void cast(ComplexItem& caster, const std::string& spell);  // for a player, or for who casts by itself
    void tell(const AccountId& caster, const Value& cast_result);

private:
    // What is done once it is paid for.
    using Cast = std::variant<BattleCast>;
    std::optional<Refusal> _refusal(ComplexItem& caster, const std::string& spell) const;
    bool _knows(const ComplexItem& caster, const std::string& spell) const;
    void _pay_for(ComplexItem& caster, const std::string& spell, const std::vector<int>& recipe, Cast cast);
    void _do(const AccountId& caster, const std::string& spell, const Cast& cast);

    AreaServer& _area;
};
